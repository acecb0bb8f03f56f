// What an equivalence class becomes in the constraint model.

#include "solver/SolverEquivalenceClass.h"

#include <algorithm>
#include <unordered_set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/geometry/GeometryData.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"

namespace VOVERAD019 {
namespace {

// The shape matters only for classes of the same shape: cones share their half angle, other shapes
// their radius. Types not listed, such as identical, same plane and same projection, fall to
// coincident.
DimSysDType GetBondType(QOR::EquivalenceClassType type, EntityClass shape) {
  switch (type) {
    case QOR::EquivalenceClassTypeSameAxis:
    case QOR::EquivalenceClassTypeSameCentre:
      return DimSysDTypeConcentric;
    case QOR::EquivalenceClassTypeSameDirection:
      return DimSysDTypeParallel;
    case QOR::EquivalenceClassTypeSameShape:
      return shape == EntityClass::Cone ? DimSysDTypeEqualHalfAngle : DimSysDTypeEqualRadius;
    default:
      return DimSysDTypeCoincident;
  }
}

// What of a geometry the members of a class have in common.
GeometrySubtype GetSubtype(QOR::EquivalenceClassType type, DimSysGType geometry) {
  switch (type) {
    case QOR::EquivalenceClassTypeSamePlane: {
      // A circle or torus takes part by the plane it lies in, so that a circle and a planar face
      // in one class are compared plane with plane. Other geometry is used as it is.
      const bool isRound = geometry == DimSysGTypeCircle || geometry == DimSysGTypeTorus;
      return isRound ? GeometrySubtype::Plane : GeometrySubtype::Whole;
    }
    case QOR::EquivalenceClassTypeSameCentre:
    case QOR::EquivalenceClassTypeSameProjection: {
      // A point has no separate centre to construct, and a sphere is taken whole as well. Others,
      // such as a circle, are replaced by their centre.
      const bool isCentre = geometry == DimSysGTypePoint || geometry == DimSysGTypeSphere;
      return isCentre ? GeometrySubtype::Whole : GeometrySubtype::Centre;
    }
    default:
      return GeometrySubtype::Whole;
  }
}

EntityClass GetShape(const EquivalenceClass& equivalenceClass) {
  GeometryDefinition definition;
  return equivalenceClass.GetGeometryDefinition(definition);
}

// Whether it is more than a class of which all members are let go.
bool HoldsAnything(const FoundDataManager& found, const Object* object) {
  const auto* const shared = ObjectCast<EquivalenceClass>(object);
  // Goes down through nested classes, so a class whose only member is an emptied class holds
  // nothing either. Something that is not a class always counts. A class without members does not,
  // since any_of over an empty range is false. The nesting must be free of cycles for this to end.
  return !shared || std::ranges::any_of(shared->GetMembers(), [&](const Object* member) {
    return !found.IsMembershipRelaxed(member, shared) && HoldsAnything(found, member);
  });
}

// Heads of classes that a find has made one with this one. What is about them may be in the model already.
std::vector<Reference*> GetTakenOverHeads(const Reference& head) {
  Interaction* const interaction = head.GetInteraction();
  const NonPersistentObjectManager& objects = BaseOf(interaction)->GetNonPersistentObjectManager();
  std::vector<Reference*> heads;
  if (!objects.HasPreFindObjects()) return heads;
  for (const Reference* const end : Reference::FindInteractionReferences(interaction, head.GetEntityTag())) {
    for (Relation* const relation : end->GetRelations()) {
      // Each relation at the head is compared with its own state from before the find. A relation
      // without such a state is passed over.
      const auto* const before = dynamic_cast<const Relation*>(objects.GetPreFindObject(relation));
      if (!before) continue;
      // The two states may differ in their number of references, so only positions present in both
      // are compared.
      for (int i = 0; i < std::min(before->GetNumReferences(), relation->GetNumReferences()); ++i) {
        // Only a position that has moved to this head counts. If position 1 pointed at X before
        // and points at the head now, X is looked up by its tag and becomes a taken-over head. Two
        // relations moved from X list it twice, and ExpandMembers removes the repeat.
        if (relation->GetReference(i) != end || before->GetReference(i) == end) continue;
        Reference* const old =
            BaseOf(interaction)->FindInReferenceMap(before->GetReference(i)->GetEntityTag(), nullptr);
        if (old) heads.push_back(old);
      }
    }
  }
  return heads;
}

// The groups that the edit has taken the class apart into; null when it has not.
const SolverEquivalenceClass::Groups* FindGroups(EquivalenceClass& equivalenceClass) {
  UpdateManager* const update = BaseOf(equivalenceClass.GetInteraction())->GetUpdateManager();
  if (!update) return nullptr;
  const auto& groups = update->GetOverdefiningRelationsAndECs().relaxGroups;
  const auto known = groups.find(&equivalenceClass);
  return known == groups.end() ? nullptr : &known->second;
}

}  // namespace

SolverEquivalenceClass::SolverEquivalenceClass(Solver& solver, EquivalenceClass& equivalenceClass)
    : solver_(solver), class_(equivalenceClass) {}

std::unique_ptr<SolverEquivalenceClass> SolverEquivalenceClass::Create(Solver& solver,
                                                                       EquivalenceClass& equivalenceClass) {
  std::unique_ptr<SolverEquivalenceClass> made(new SolverEquivalenceClass(solver, equivalenceClass));
  if (made->Build()) return made;
  // Writes the general code only if building has not left a more specific one.
  if (solver.GetSolverResult() == QOR::ResultTypeSuccess) solver.SetSolveResult(QOR::ResultTypeNotAllowed);
  return nullptr;
}

std::unique_ptr<SolverEquivalenceClass> SolverEquivalenceClass::CreateOfMembers(Solver& solver,
                                                                                EquivalenceClass& equivalenceClass,
                                                                                const std::vector<Object*>& members) {
  // The members are used as given: no head is put in front, relaxed memberships are not looked at
  // and repeats stay. The representative is not filled in, and this method sets no result code
  // when it returns null.
  std::unique_ptr<SolverEquivalenceClass> made(new SolverEquivalenceClass(solver, equivalenceClass));
  return made->MakeGeometries(members, made->geometries_) && made->BindMembers(made->geometries_) ? std::move(made)
                                                                                                  : nullptr;
}

// The head leads, so that what is related to it is related to the members. A curve without a simple shape cannot.
bool SolverEquivalenceClass::Build() {
  const QOR::EquivalenceClassType type = class_.GetClassType();
  // A range test, so it depends on the order of the enumerators: types placed between these two
  // are let through.
  if (type < QOR::EquivalenceClassTypeIdentical || type > QOR::EquivalenceClassTypeSameProjection) return false;
  // Groups take the place of the ordinary build altogether, so the steps below see only a class
  // that is still in one piece.
  if (const Groups* const groups = FindGroups(class_)) return BuildGroups(*groups);
  std::vector<Object*> members = ExpandMembers(class_.GetMembers());
  // A class that has no members to begin with fails here, unlike one whose members are all let go.
  if (members.empty()) return !class_.GetMembers().empty();  // all are let go: it holds nothing
  if (class_.GetHeadReference() && !EquivalenceClass::IsBcurveEntityClass(GetShape(class_))) {
    std::vector<Object*> withHead = class_.GetMembers();
    // Put in front because the sort in ExpandMembers is stable: the head stays ahead of references
    // of its own rank, though a reference that the operation replaces still comes before it.
    withHead.insert(withHead.begin(), class_.GetHeadReference());
    std::ranges::copy(GetTakenOverHeads(*class_.GetHeadReference()), std::back_inserter(withHead));
    members = ExpandMembers(withHead);
  }
  // The front member gives the representative, and its geometry normally becomes the anchor of the
  // bonds. Each step runs only if the one before succeeded, so nothing is bound after a geometry
  // could not be made.
  return FindRepresentative(members.front()) && MakeGeometries(members, geometries_) && BindMembers(geometries_);
}

bool SolverEquivalenceClass::BuildGroups(const Groups& groups) {
  // Must be set before the first BindMembers, because BindToProjectionPlane reads it to decide
  // what to do with a group of one.
  groups_ = groups;
  Geometries first;
  for (const std::vector<Object*>& group : groups) {
    Geometries geometries;
    // Each group is bound within itself only. MakeGeometries can succeed with an empty list when
    // it skips curves, hence the separate test before front is used below.
    if (!MakeGeometries(ExpandMembers(group), geometries) || geometries.empty() || !BindMembers(geometries)) {
      return false;
    }
    first.push_back(geometries.front());
    geometries_.insert(geometries_.end(), geometries.begin(), geometries.end());
  }
  if (first.empty()) return false;

  // With a head, the representative is the head's own geometry. Without one, the class's tag
  // stands in for an entity, and the geometry is the projection plane or a proxy made for the
  // class.
  if (Reference* const head = class_.GetHeadReference()) {
    representative_.pair = head->GetRefDefPair();
    representative_.geometry = solver_.GetOrMakeGeometry(head);
  } else {
    const bool isProjection = class_.GetClassType() == QOR::EquivalenceClassTypeSameProjection;
    representative_.pair = {class_.GetTag(), nullptr};
    representative_.geometry =
        isProjection ? solver_.GetOrMakeSameProjectionPlane(&class_) : solver_.MakeProxyGeometry(&class_);
  }
  if (!representative_.geometry) return false;
  // Projection classes stop here without soft bonds, so GetSoftBonds answers false for them.
  if (class_.GetClassType() == QOR::EquivalenceClassTypeSameProjection) return true;

  // What holds on to the class holds on to the first group.
  if (!BindAll(representative_.geometry, {first.front()}, bonds_)) return false;
  // For groups A, B and C, D of a class that is not a projection, A-B and C-D are bound above, the
  // representative is bound to A, and A-C becomes the one soft bond. Keeping these ties apart lets
  // a caller tell them from the bonds inside the groups.
  const bool isTied = BindAll(first.front(), {first.begin() + 1, first.end()}, softBonds_);
  // Soft bonds are listed among all bonds too, so the configured and status answers take them into
  // account. This happens even when tying stopped half way.
  bonds_.insert(bonds_.end(), softBonds_.begin(), softBonds_.end());
  return isTied;
}

// What takes part, each object once: first what the operation replaces, then other references, then classes.
std::vector<Object*> SolverEquivalenceClass::ExpandMembers(const std::vector<Object*>& members) const {
  Interaction* const interaction = class_.GetInteraction();
  const FoundDataManager& found = BaseOf(interaction)->GetFoundDataManager();
  const bool isAnyRelaxed = found.CanAnyBeRelaxed();
  std::vector<Object*> expanded;
  // A member that a find has taken out of another class brings the head of that one along. Where it is still in there,
  // that class ties the two.
  const auto add = [&](Object* member) {
    EquivalenceClass* const other =
        BaseOf(interaction)->GetNonPersistentObjectManager().FindFoundEquivalenceClassOfType(member, &class_);
    Reference* const head = other && other != &class_ ? other->GetHeadReference() : nullptr;
    if (head) expanded.push_back(head);
    // If X came from a class with head H and is still a member there, only H goes in. If X has
    // left that class, both H and X go in.
    if (!head || !other->HasMember(member)) expanded.push_back(member);
  };
  for (Object* const member : members) {
    // The head is not subject to relaxing, so it stays even when its membership is marked as let
    // go.
    if (member != class_.GetHeadReference() && found.IsMembershipRelaxed(member, &class_)) continue;
    const auto* const nested = ObjectCast<EquivalenceClass>(member);
    if (HoldsAnything(found, member)) add(member);
    if (!nested || !isAnyRelaxed) continue;
    // What has left the class in between is still a member of this one.
    for (Object* const inner : nested->GetAllMembers()) {
      const bool isMember = found.IsMembershipRelaxed(inner, nested) && !found.IsMembershipRelaxed(inner, &class_);
      if (isMember && HoldsAnything(found, inner)) add(inner);
    }
  }
  if (expanded.size() < 2) return expanded;
  std::unordered_set<const Object*> known;
  // The set remembers what has been met, so an object reached both directly and through a nested
  // class or a taken-over head is kept once.
  std::erase_if(expanded, [&known](const Object* object) { return !known.insert(object).second; });
  const auto rank = [this](const Object* object) {
    const auto* const reference = ObjectCast<Reference>(object);
    if (!reference) return 2;
    return solver_.GetReplacementEntity(reference->GetEntityTag()) ? 0 : 1;
  };
  // Order has consequences, since the front object is the one the class is represented by. A
  // nested class K, a plain reference R and a replaced reference P come out as P, R, K, and
  // objects of equal rank keep their order.
  std::ranges::stable_sort(expanded, {}, rank);
  return expanded;
}

bool SolverEquivalenceClass::FindRepresentative(Object* member) {
  if (const auto* const reference = ObjectCast<Reference>(member)) {
    representative_.pair = reference->GetRefDefPair();
    DimSysGType geometry{};
    const EntityClass shape = BXUtils().EntityGetGeometryClass(representative_.pair.entity);
    // An entity whose shape has no counterpart among the library's geometry types cannot represent
    // the class, and the build fails.
    if (!Geometry::ConvertClassToGType(shape, &geometry)) return false;
    representative_.subtype = GetSubtype(class_.GetClassType(), geometry);
    return true;
  }
  const auto* const seen = ObjectCast<EquivalenceClassReference>(member);
  auto* const nested = seen ? seen->GetEquivalenceClass() : ObjectCast<EquivalenceClass>(member);
  // The nested class has to be in the solver before its representative can be copied. The copy
  // includes the geometry, which is set when the nested class was built from groups.
  if (!nested || !solver_.AddEquivalenceClass(nested, false)) return false;
  const SolverEquivalenceClass* const known = solver_.FindSolverEquivalenceClass(nested);
  if (!known || !known->GetRepresentative(representative_)) return false;
  // The entity stays that of the nested class, but it is seen through the instance of the
  // reference to that class.
  if (seen && seen->GetInstance()) representative_.pair.instance = seen->GetInstance();
  return true;
}

// Geometries.

GeometryBase* SolverEquivalenceClass::ConstructGeometryBySubtype(Solver& solver, QOR::EquivalenceClassType type,
                                                                 Object* member) {
  GeometryBase* const geometry = solver.GetOrMakeEquivalenceClassGeometry(member);
  DimSysGType kind{};
  if (!geometry || !geometry->GetGType(kind)) return nullptr;
  const GeometrySubtype subtype = GetSubtype(type, kind);
  const auto* const entity = dynamic_cast<const Geometry*>(geometry);
  if (subtype == GeometrySubtype::Whole) return geometry;
  // Geometry of an entity gets its part by the entity and instance pair. Other geometry, such as
  // that of a class, goes through the second route below.
  if (entity) {
    std::vector<GeometryBase*> made;
    return solver.GetOrMakeConstructionGeometry(subtype, entity->GetRefDefPair(), made) ? made.front() : nullptr;
  }
  GeometryBase* main = nullptr;
  std::vector<GeometryBase*> others;
  if (!solver.MakeConstructionGeometryBasedonGeometrySubtype(geometry, subtype, main, others)) return nullptr;
  // The second route may succeed without a main geometry, and then the geometry itself is used.
  return main ? main : geometry;
}

// A cut that is kept in shape is compared where its sheet is flat.
GeometryBase* SolverEquivalenceClass::MakeMemberGeometry(Object* member) const {
  GeometryBase* const geometry = ConstructGeometryBySubtype(solver_, class_.GetClassType(), member);
  WrapCut* cut = nullptr;
  const auto* const reference = ObjectCast<Reference>(member);
  // The call also fills in the cut. Members that are not references, and classes that do not
  // belong to a cut, keep their ordinary geometry.
  if (!geometry || !reference || !class_.IsWrapCutClass(&cut)) return geometry;
  SolverWrapCut* const flattened = solver_.Sheetmetal().FindSolverWrapCut(cut);
  return flattened ? flattened->GetOrMakeGeometryForBXEntityInFlattenedSpace(reference->GetEntityTag(), geometry)
                   : geometry;
}

bool SolverEquivalenceClass::MakeGeometries(const std::vector<Object*>& members, Geometries& geometries) {
  // Sharing needs at least two members. Other classes get one geometry per member, apart from the
  // curves skipped below.
  const bool canShare = members.size() > 1 && class_.IsIdenticalClass() && !class_.IsDangling();
  if (canShare) return ShareIdenticalGeometries(members, geometries);
  for (Object* const member : members) {
    // A curve that keeps its height stands in the model by its ends.
    const auto* const curve = ObjectCast<Reference>(member);
    // A skipped curve is no failure, so the list can come out shorter than the members, or even
    // empty.
    if (curve && solver_.IsHeightLockedBcurveEdge(curve->GetEntityTag())) continue;
    GeometryBase* const geometry = MakeMemberGeometry(member);
    if (!geometry) return false;
    geometry->AddToQuaSen();
    geometries.push_back(geometry);
  }
  return true;
}

// Members that lie on one surface or curve, and that nothing else has brought into the model, need no bond: they are
// one geometry.
bool SolverEquivalenceClass::ShareIdenticalGeometries(const std::vector<Object*>& members, Geometries& geometries) {
  std::vector<std::pair<GeometryData, Geometry*>> shared;
  const bool isFlattened = class_.IsWrapCutClass();
  for (Object* const member : members) {
    const auto* const reference = ObjectCast<Reference>(member);
    if (!reference) return false;
    const RefDefPair pair = reference->GetRefDefPair();
    // Only a member without an instance, outside a cut class, is compared by its geometry data.
    // The others get a geometry of their own.
    const bool canShare = !isFlattened && !pair.instance && solver_.CanRefDefPairBeEquivalenceMember(pair);
    const GeometryData data = canShare ? GeometryData(pair) : GeometryData();
    if (canShare && solver_.CanAddRefDefPair(pair)) {
      // With identical A, B and C that are all new to the model, A gets a geometry, B and C are
      // attached to it, and no bond is made. If B is in the model already, it keeps its own
      // geometry, C is attached to A, and BindMembers adds the one bond A-B.
      const auto known = std::ranges::find_if(
          shared, [&](const auto& entry) { return GeometryData::AreGeometriesIdentical(entry.first, data); });
      if (known != shared.end()) {
        solver_.AttachEquivalentEntity(pair.entity, known->second);
        continue;
      }
    }
    GeometryBase* const geometry = MakeMemberGeometry(member);
    if (!geometry) return false;
    geometry->AddToQuaSen();
    geometries.push_back(geometry);
    auto* const own = dynamic_cast<Geometry*>(geometry);
    // A member that could not be attached because it was in the model already is still entered
    // here, so that later members can be attached to it.
    if (canShare && own) shared.emplace_back(data, own);
  }
  return true;
}

// Bonds.

bool SolverEquivalenceClass::BindMembers(const Geometries& geometries) {
  if (class_.GetClassType() == QOR::EquivalenceClassTypeSameProjection) return BindToProjectionPlane(geometries);
  // The bonds form a star around the front geometry: four geometries get three bonds, not one for
  // each pair. A single one needs none.
  return geometries.size() < 2 || BindAll(geometries.front(), {geometries.begin() + 1, geometries.end()}, bonds_);
}

// The plane keeps its direction and goes where the members go.
bool SolverEquivalenceClass::BindToProjectionPlane(const Geometries& geometries) {
  // In a class taken into groups, a group of one is left free of the plane. A class in one piece
  // binds even a single member to it.
  if (!groups_.empty() && geometries.size() < 2) return true;
  GeometryBase* const plane = solver_.GetOrMakeSameProjectionPlane(&class_);
  GeometryBase* const direction = solver_.GetOrMakeFixedPlane(class_.GetSameProjectionDirection());
  return plane && Bind(DimSysDTypeParallel, direction, plane, bonds_) && BindAll(plane, geometries, bonds_);
}

bool SolverEquivalenceClass::BindAll(GeometryBase* anchor, const Geometries& geometries, std::vector<Bond*>& bonds) {
  const EntityClass shape = GetShape(class_);
  const DimSysDType type = GetBondType(class_.GetClassType(), shape);
  // A torus has two radii, so each member needs a second bond for the minor one: three tori get
  // four bonds.
  const bool hasMinorRadius =
      class_.GetClassType() == QOR::EquivalenceClassTypeSameShape && shape == EntityClass::Torus;
  return std::ranges::all_of(geometries, [&](GeometryBase* geometry) {
    // Two members can lead to the same geometry, and a head can be the anchor itself; neither is
    // bound to itself. The walk stops at the first bond that fails, and those made before it stay
    // in the list.
    return geometry == anchor ||
           (Bind(type, anchor, geometry, bonds) && (!hasMinorRadius || Bind(type, anchor, geometry, bonds, true)));
  });
}

bool SolverEquivalenceClass::Bind(DimSysDType type, GeometryBase* first, GeometryBase* second,
                                  std::vector<Bond*>& bonds, bool isMinorRadius) {
  TypedBond* const bond = TypedBond::Create(solver_.GetDimSys(), type, first, second);
  if (isMinorRadius) {
    // Both sides are switched, because the bond has to compare minor radius with minor radius.
    bond->SetEqualRadiusMinorRadiusForGeom(0);
    bond->SetEqualRadiusMinorRadiusForGeom(1);
  }
  if (!bond->AddToQuaSen()) return false;
  // Recorded only once the library has taken it, so a refused bond does not enter the list.
  bonds.push_back(bond);
  return true;
}

void SolverEquivalenceClass::AddMember(GeometryBase* geometry, TypedBond* bond) {
  // Only takes note of a bond and geometry that the caller has made. Nothing is added to the
  // library here and repeats are not looked for.
  bonds_.push_back(bond);
  geometries_.push_back(geometry);
}

// A head that the class was built with is bound already.
bool SolverEquivalenceClass::AddHeadReference() {
  Reference* const head = class_.GetHeadReference();
  // Without geometries there is nothing to tie the head to, and without a head nothing to tie;
  // both count as success.
  if (geometries_.empty() || !head) return true;
  GeometryBase* const geometry = solver_.GetOrMakeGeometry(head);
  if (!geometry) return false;
  if (std::ranges::find(geometries_, geometry) != geometries_.end()) return true;
  geometry->AddToQuaSen();
  const bool isProjection = class_.GetClassType() == QOR::EquivalenceClassTypeSameProjection;
  // Members of a projection class are tied to the plane and not to each other, so a late head has
  // to go there as well.
  GeometryBase* const anchor = isProjection ? solver_.GetOrMakeSameProjectionPlane(&class_) : geometries_.front();
  if (!BindAll(anchor, {geometry}, bonds_)) return false;
  geometries_.push_back(geometry);
  return true;
}

// Answers.

bool SolverEquivalenceClass::GetSoftBonds(std::vector<Bond*>& bonds, Groups& groups) const {
  // Both outputs are left untouched when there are no soft bonds.
  if (softBonds_.empty()) return false;
  bonds = softBonds_;
  groups = groups_;
  return true;
}

bool SolverEquivalenceClass::GetRepresentative(EquivalenceClassRepresentative& representative) const {
  representative = representative_;
  // The output is written in either case; an entity of zero means that no representative was
  // found.
  return representative_.pair.entity != 0;
}

GeometryBase* SolverEquivalenceClass::GetRepresentativeGeometry() const {
  // One set for groups, or copied from a nested class, goes before the first geometry of this
  // class.
  if (representative_.geometry) return representative_.geometry;
  return geometries_.empty() ? nullptr : geometries_.front();
}

bool SolverEquivalenceClass::IsConfigured(bool& configured) const {
  configured = false;
  // The return value tells whether there is an answer, and the argument holds it. Without bonds
  // the first geometry speaks for the class; without geometries too, nothing is known.
  if (bonds_.empty()) {
    if (geometries_.empty()) return false;
    configured = geometries_.front()->IsConfigured();
    return true;
  }
  // One configured bond is enough. Failing that, a geometry whose input status reads not solved
  // also makes the class count as configured.
  configured = std::ranges::any_of(bonds_, &Bond::IsConfigured) ||
               std::ranges::any_of(geometries_, [](const GeometryBase* geometry) {
                 QOR::SolveStatus status = QOR::SolveStatusUnset;
                 return geometry->UpdateInputStatus(status) && status == QOR::SolveStatusNotSolved;
               });
  return true;
}

bool SolverEquivalenceClass::ComputeSolveStatus(bool areMembersFixed, QOR::SolveStatus& status) const {
  const bool isInModel = !geometries_.empty() && geometries_.front()->DoesQuaSenNodeExist();
  // Without bonds, a class whose first geometry is in the model gives unset and true, and one that
  // is not gives not solved and false.
  status = bonds_.empty() && !isInModel ? QOR::SolveStatusNotSolved : QOR::SolveStatusUnset;
  bool isKnown = isInModel;
  if (!bonds_.empty()) {
    std::vector<Bond*> bonds;
    std::vector<GNode*> nodes;
    isKnown = solver_.ExtractNodesForSolveStatus(bonds_, {geometries_.begin(), geometries_.end()}, bonds, nodes, status,
                                                 true) &&
              solver_.ExtractSolveStatusFromInputStatus(bonds, nodes, status, true);
  }
  // Comes last so that it overrides whatever was worked out above: with fixed members the answer
  // is solved and known, even for a class that is not in the model.
  if (areMembersFixed) status = QOR::SolveStatusSolved;
  return isKnown || areMembersFixed;
}

}  // namespace VOVERAD019
