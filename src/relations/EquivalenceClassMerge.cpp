/*
 * Merges two classes of one type, splits members off into a new one, and keeps the geometry behind
 * the head reference in step with the members. Merge goes from outside to inside: first the
 * classes that contain the other class, then the relations on its head, then its members. The head
 * is made when GetOrMakeHeadReference first needs it. When members change shape, FollowMembers
 * makes new geometry and gives its tag to the references of the old one, so that relations keep
 * the same references.
 */
#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/CurveDescriptor.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"
#include "relations/MovedRelation.h"
#include "relations/Relation.h"
#include "relations/records/HelpData.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "update/tracking/TrackingData.h"

// Classes that become one, and one that becomes two; and the common geometry, which relations hold on to.

namespace VOVERAD019 {
namespace {

constexpr auto kClassNotEvaluated = QOR::InvalidityType(33);
constexpr auto kClassNotSatisfied = QOR::InvalidityType(34);

QOR::ReferenceHalfSpaceType Opposite(QOR::ReferenceHalfSpaceType halfSpace) {
  switch (halfSpace) {
    case QOR::ReferenceHalfSpaceTypePositive:
      return QOR::ReferenceHalfSpaceTypeNegative;
    case QOR::ReferenceHalfSpaceTypeNegative:
      return QOR::ReferenceHalfSpaceTypePositive;
    default:
      return halfSpace;
  }
}

// An offset curve is nothing without its base, so the copy gets one of its own.
int CopyOffsetCurve(BXUtils& kernel, int entity, const QORBody& body) {
  // Distance and side are asked for again from the ultimate base, because the copy is joined to a
  // copy of that base and not to a curve in between. If a copy or the join fails, what was made is
  // deleted, and 0 tells the caller that there is no geometry.
  const int curve = kernel.EntityGetGeometry(entity);
  OffsetCurveData data;
  int base = 0;
  if (!kernel.EntityGetOffsetCurveData(curve, data) ||
      !kernel.OffsetCurveGetUltimateBase(curve, base, &data.distance, &data.side) || !base) {
    return 0;
  }
  const int copy = kernel.GeometryCopy(curve, &body);
  const int copiedBase = kernel.GeometryCopy(kernel.EntityGetGeometry(base), &body);
  if (copy) kernel.OffsetCurveSetData(copy, data.distance, data.side, data.approximate);
  if (copy && copiedBase && kernel.OffsetCurveGroupJoin(copiedBase, copy)) return copy;
  if (copy) kernel.EntityDelete(copy);
  if (copiedBase) kernel.EntityDelete(copiedBase);
  return 0;
}

// With the base that only it has.
void DestroyCommonGeometry(Interaction* interaction, int geometry) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  int base = 0;
  if (kernel.EntityIsLabelledOffsetCurve(geometry) && kernel.OffsetCurveGetBaseEntity(geometry, base)) {
    Reference::DestroyInteractionReferences(interaction, base);
  }
  Reference::DestroyInteractionReferences(interaction, geometry);
}

bool IsSameGeometry(EntityClass kind, const GeometryDefinition& a, const GeometryDefinition& b) {
  // Kinds without a case are compared by position, axis and both radii, so a field that a kind
  // does not use has to be alike on both sides.
  switch (kind) {
    case EntityClass::Plane:
      return ArePlanesCoincident(a.position, a.axis, b.position, b.axis);
    case EntityClass::Line:
      return AreLinesCoincident(a.position, a.axis, b.position, b.axis);
    case EntityClass::Cylinder:
      return AreCylindersCoincident(a.position, a.axis, a.radius, b.position, b.axis, b.radius);
    case EntityClass::Cone:
      return AreConesCoincident(a.position, a.axis, a.halfAngle, a.radius, b.position, b.axis, b.halfAngle, b.radius);
    default:
      return ArePositionsCoincident(a.position, b.position) && AreDirsParallel(a.axis, b.axis) &&
             IsEqualLinear(a.radius, b.radius) && IsEqualLinear(a.minorRadius, b.minorRadius);
  }
}

}  // namespace

bool MoveRelation(Relation& relation, Reference* from, Reference* to, bool isIdentical) {
  if (std::ranges::count(relation.GetReferences(), to)) return true;
  GeometryDefinition old, now;
  BXUtils().EntityGetGeometryDefinition(from->GetEntityTag(), old);
  const EntityClass kind = BXUtils().EntityGetGeometryDefinition(to->GetEntityTag(), now);
  // Axes (0, 0, 1) and (0, 0, -1) give -1, so the new geometry is turned. In an identical class a
  // turned plane shows in the sense of an offset relation, other turned geometry in the half
  // space.
  const bool isTurned = DotProduct(old.axis, now.axis) < 0;
  const bool isFlippedPlane = isTurned && kind == EntityClass::Plane;

  bool sense = relation.GetReferenceSense(from);
  if (isIdentical && isFlippedPlane && relation.GetRelationType() == QOR::RelationTypeOffset) sense = !sense;
  // Subtype, help data and half space pass over only in an identical class; elsewhere the subtype
  // becomes the boundary one and the other two start empty.
  const QOR::RelationSubtype subtype = isIdentical ? relation.GetRelationSubtype(from) : QOR::RelationSubtypeBoundary;
  const HelpData* const oldHelp = isIdentical ? relation.GetReferenceHelpData(from) : nullptr;
  // Copied before the swap, as the pointer leads to data for the old reference that may be gone
  // afterwards.
  const std::optional<HelpData> help = oldHelp ? std::optional(*oldHelp) : std::nullopt;
  QOR::ReferenceHalfSpaceType halfSpace{};
  if (isIdentical) halfSpace = relation.GetReferenceHalfSpace(from);
  if (isTurned && !isFlippedPlane) halfSpace = Opposite(halfSpace);

  if (!relation.SwapReference(from, to)) return false;
  relation.SetReferenceSense(to, sense, false);
  relation.SetRelationSubtype(to, subtype, false);
  if (halfSpace != QOR::ReferenceHalfSpaceType{}) relation.SetReferenceHalfSpace(to, halfSpace, false);
  if (help) {
    // Setting help data measures the relation again. If it was told 10 and measures 9.8, it would
    // be left with 9.8 without this.
    const double told = relation.GetValue();
    relation.SetReferenceHelpData(to, *help);  // measures
    relation.SetValue(told);
  }
  return true;
}

// The head.

Reference* EquivalenceClass::GetOrMakeHeadReference() {
  if (fields_.head) return fields_.head;
  GeometryDefinition shape;
  CurveDescriptor curve;
  const EntityClass kind = GetGeometryDefinition(shape, &curve);
  if (kind == EntityClass{}) return nullptr;
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  const RefDefPair shown = GetRepresentativeRefDef();
  // Asked a second time because the call above may have made the head; going on would overwrite it
  // and leave its geometry without an owner.
  if (fields_.head) return fields_.head;  // to relax what is unsupported can find relations of this class
  // What is seen in an instance stands in the assembly, and belongs to no body.
  const QORBody body = shown.instance ? QORBody() : BaseOf(GetInteraction())->EntityGetParentBody(shown.entity);
  const int partition = kernel.EntityGetPartition(shown.entity);
  int geometry = 0;
  // Must be tested before IsBcurveEntityClass, which is true for offset curves too and would lead
  // to a curve without a base.
  if (kind == EntityClass::OffsetCurve) {
    geometry = CopyOffsetCurve(kernel, shown.entity, body);
  } else if (IsBcurveEntityClass(kind)) {
    geometry = curve.CreateCurve(body, partition, &kernel);
  } else {
    geometry = kernel.GeometryCreate(kind, partition, &body, &shape.position, &shape.axis, &shape.radius,
                                     &shape.halfAngle, &shape.minorRadius, &shape.refDirection);
  }
  if (!geometry) return nullptr;
  NotifyModified();
  fields_.head = Reference::Create(GetInteraction(), geometry, nullptr);
  if (fields_.head) {
    fields_.head->AddUsingObject(this);
  } else {
    kernel.EntityDelete(geometry);
  }
  return fields_.head;
}

void EquivalenceClass::DeleteHeadReference() {
  if (!fields_.head) return;
  NotifyModified();
  // The tag is read and the user taken off while the head is there, since DestroyCommonGeometry
  // destroys the references to that geometry, the head among them.
  const int geometry = fields_.head->GetEntityTag();
  fields_.head->RemoveUsingObject(this);
  fields_.head = nullptr;
  DestroyCommonGeometry(GetInteraction(), geometry);
}

// Takes in conics and offset curves as well: the kinds whose common geometry follows the curve of
// a member and not a measured GeometryDefinition.
bool EquivalenceClass::IsBcurveEntityClass(EntityClass kind) {
  return kind == EntityClass::Bcurve || kind == EntityClass::Conic || kind == EntityClass::OffsetCurve;
}

void EquivalenceClass::UpdateCommonCurve() {
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  const int old = fields_.head && IsIdenticalClass() ? fields_.head->GetEntityTag() : 0;
  if (!old || !IsBcurveEntityClass(kernel.EntityGetClass(old))) return;
  const FoundDataManager& found = BaseOf(GetInteraction())->GetFoundDataManager();
  const auto leads = [&](const Object* member) {
    const auto* const reference = ObjectCast<Reference>(member);
    return reference && !reference->GetInstance() && !reference->GetIsDangling() &&
           !found.IsMembershipRelaxed(member, this);
  };
  const auto leader = std::ranges::find_if(fields_.members, leads);
  if (leader == fields_.members.end()) return;
  const int entity = static_cast<const Reference*>(*leader)->GetEntityTag();
  const CurveDescriptor curve(entity);
  if (curve == CurveDescriptor(old)) return;
  const QORBody body = QORBody::QORBodyOfEntity(old);
  const bool isOffset = kernel.EntityIsLabelledOffsetCurve(entity);
  const int made = isOffset ? CopyOffsetCurve(kernel, entity, body) : curve.CreateCurve(body, 0, &kernel);
  if (made) ReplaceCommonGeometry(made);
}

void EquivalenceClass::ReplaceCommonGeometry(int geometry) {
  const int old = fields_.head->GetEntityTag();
  // References get the new tag first. The other way round, destroying the old geometry would take
  // the head and the references of the relations with it.
  for (Reference* const reference : Reference::FindInteractionReferences(GetInteraction(), old)) {
    reference->ReplaceEntityTag(geometry);
  }
  DestroyCommonGeometry(GetInteraction(), old);
}

void EquivalenceClass::FollowMembers() {
  if (!fields_.head) return;
  UpdateCommonCurve();
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  // Read after UpdateCommonCurve, which may have replaced the geometry and its tag.
  const int old = fields_.head->GetEntityTag();
  // If common points along (0, 0, 1) and the members now measure (0, 0, -1), now is turned back
  // below. A cone is left out, as its axis also tells which way it opens.
  GeometryDefinition common, now;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(old, common);
  if (IsBcurveEntityClass(kind) || Measure(nullptr, now, nullptr) != kind || IsSameGeometry(kind, common, now)) return;
  // Relations know the directions by the old one.
  if (kind != EntityClass::Cone && DotProduct(common.axis, now.axis) < 0) now.axis = -now.axis;
  const QORBody body = QORBody::QORBodyOfEntity(old);
  const int made = kernel.GeometryCreate(kind, kernel.EntityGetPartition(old), &body, &now.position, &now.axis,
                                         &now.radius, &now.halfAngle, &now.minorRadius, &now.refDirection);
  if (made) ReplaceCommonGeometry(made);
}

// Merging.

bool EquivalenceClass::Merge(EquivalenceClass* other, QOR::ResultType& result) {
  result = QOR::ResultTypeFailed;
  if (!other || other == this || other->fields_.type != fields_.type) return false;
  result = QOR::ResultTypeSuccess;
  if (other->fields_.members.empty() && !other->fields_.head) return true;
  NotifyModified();
  // Both steps come while the other class still has its members. A failure returns before a member
  // has moved, but parents and relations changed up to then stay changed.
  if (!TakeOverParents(*other) || !TakeOverRelations(*other, result)) {
    result = QOR::ResultTypeFailed;
    return false;
  }
  const std::set<const Object*> known(fields_.members.begin(), fields_.members.end());
  // Walks a copy, as RemoveMember changes the vector. With a and b here and b and c there, b just
  // leaves the other class and c comes over.
  for (Object* const member : std::vector(other->fields_.members)) {
    other->RemoveMember(member);
    if (!known.contains(member)) AddMember(member);
  }
  if (TrackingManager* const tracking = BaseOf(GetInteraction())->GetTrackingManager()) {
    TrackingData* const record = TrackingData::CreateQORData(*tracking, QOR::TrackingDataTypeMerged);
    record->AddOldTag(other->GetTag());
    record->AddOldTag(GetTag());
    record->AddNewTag(GetTag());
  }
  return true;
}

// Parents of one type in one instance become one themselves; the others get this class in the place of the other one.
bool EquivalenceClass::TakeOverParents(EquivalenceClass& other) {
  std::vector<std::pair<EquivalenceClass*, Instance*>> theirs = other.GetParents();
  // With this class in plane class P and the other in plane class Q and axis class A, P takes in
  // Q, and A gets this class in place of the other. Merging P and Q does the same for their own
  // parents, and so on upwards.
  for (const auto& [parent, instance] : GetParents()) {
    const auto partner = std::ranges::find_if(theirs, [&](const auto& candidate) {
      return candidate.second == instance && candidate.first->fields_.type == parent->fields_.type;
    });
    if (partner == theirs.end()) continue;
    QOR::ResultType ignored{};
    if (partner->first != parent) parent->Merge(partner->first, ignored);
    theirs.erase(partner);
  }
  bool isDone = true;
  for (const auto& [parent, instance] : theirs) {
    Object* old = &other;
    Object* replacement = this;
    if (instance) {
      QOR::ResultType ignored{};
      // The member of the parent is the class as seen in the instance, so both sides of the
      // replacement need that form.
      old = EquivalenceClassReference::Create(GetInteraction(), &other, instance, &ignored);
      replacement = EquivalenceClassReference::Create(GetInteraction(), this, instance, &ignored);
    }
    // The call comes before isDone in the condition, so a parent that failed does not keep the
    // next from being tried.
    isDone = parent->ReplaceMember(old, replacement) && isDone;
  }
  return isDone;
}

bool EquivalenceClass::TakeOverRelations(EquivalenceClass& other, QOR::ResultType& result) {
  if (!other.fields_.head) return true;
  const int entity = other.fields_.head->GetEntityTag();
  for (Reference* const from : Reference::FindInteractionReferences(GetInteraction(), entity)) {
    if (from->GetRelationCount() == 0) continue;
    if (!GetOrMakeHeadReference()) {
      result = QOR::ResultTypeFailed;
      return false;
    }
    // A reference to the old head can be one seen in an instance. It is matched by the new head in
    // the same instance, or the relation would lose its placement.
    Reference* const to = from->GetInstance()
                              ? Reference::Create(GetInteraction(), fields_.head->GetEntityTag(), from->GetInstance())
                              : fields_.head;
    for (Relation* const relation : from->GetRelations()) {
      if (!MoveRelation(*relation, from, to, IsIdenticalClass())) return false;
    }
  }
  return true;
}

// All or nothing.
EquivalenceClass* EquivalenceClass::Split(const std::vector<Object*>& members, QOR::ResultType& result) {
  result = QOR::ResultTypeFailed;
  if (members.empty()) return nullptr;
  // Checked before the first removal, so a wrong member changes nothing.
  if (!std::ranges::all_of(members, [this](const Object* member) { return HasMember(member); })) return nullptr;
  std::vector<Object*> moved;
  std::ranges::copy_if(members, std::back_inserter(moved), [this](Object* member) { return RemoveMember(member); });
  EquivalenceClass* const made = Create(GetInteraction(), fields_.type, moved, result);
  for (Object* const user : std::vector(fields_.users)) {
    if (auto* const parent = ObjectCast<EquivalenceClass>(user)) parent->AddMember(made);
  }
  return made;
}

// One that is in a class already brings that class along.
bool EquivalenceClass::SwapReference(ReferenceBase* old, ReferenceBase* replacement) {
  if (!HasMember(old)) return false;
  EquivalenceClass* const other = replacement->GetEquivalenceClass(0);
  if (!other) return ReplaceMember(old, replacement);
  // With a and b here, swapping a for x from a class of x and y gives b, x and y, as the other
  // class is merged in whole. If x is in this class already, removing a is enough.
  RemoveMember(old);
  QOR::ResultType ignored{};
  return other == this || Merge(other, ignored);
}

bool EquivalenceClass::IsValidAndSatisfied(std::vector<int>& entities, std::vector<QOR::InvalidityType>& types) {
  std::vector<TaggedEntity*> invalid;
  bool isSatisfied = false;
  // The solver is asked only about a class that passes the validity check; otherwise the answer is
  // false with what the check found. A class that is not satisfied adds one entry to both lists,
  // which keeps them in step.
  if (CheckValidity(invalid, types)) {
    const QOR::Version version = BaseOf(GetInteraction())->GetInterfaceVersion();
    TemporarySolver solver(GetInteraction(), GetQS3XVersion(version, QOR::InterfaceManager::GetCurrentVersion()));
    const bool isMeasured = solver.IsValidAndSatisfied(*this, isSatisfied, nullptr);
    if (!isSatisfied) {
      invalid.push_back(this);
      types.push_back(isMeasured ? kClassNotSatisfied : kClassNotEvaluated);
    }
  }
  for (const TaggedEntity* const entity : invalid) entities.push_back(entity->GetTag());
  return isSatisfied;
}

}  // namespace VOVERAD019
