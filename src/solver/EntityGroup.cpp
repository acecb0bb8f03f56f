/*
 * Builds the sets through which a list of entities moves as one. CreateEntityGroup detaches shared
 * geometries, validates the members, makes a global set if they have no common part, and then
 * gives each instance a set in the part's coordinates, tied to the global one through the star of
 * the part. The solver's table of groups by pair is shared state: sets of earlier groups with the
 * same entities are found there and united with the new ones. The behaviours that Validate records
 * decide later how a set is tied, so it has to run first.
 */
#include "solver/EntityGroup.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/BodyStar.h"
#include "solver/Solver.h"
#include "solver/StarElement.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/EntityMiddle.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

Set* SetOf(const GeometryBase* geometry) { return geometry ? geometry->GetSet() : nullptr; }

// Stands for the set wherever one is remembered: SetOf on this geometry finds the set that it is
// in by then.
GeometryBase* FirstOf(const Set* set) {
  return set && !set->GetGeometry().empty() ? *set->GetGeometry().begin() : nullptr;
}

// A geometry that free ones share gets one of its own, so that a group moves only its members.
void DetachSharedGeometries(Interaction& interaction, Solver& solver, const EntityGroup::Members& members) {
  for (const auto& [pair, behaviour] : members) {
    if (!BXUtils().EntityIsFaceEdgeOrVertex(pair.entity) ||
        BaseOf(interaction).EntityIsProfileOrSketchVertex(pair.entity)) {
      continue;
    }
    // A pair without geometry shares nothing yet and needs no detaching.
    if (solver.FindGeometry(pair, false)) solver.DetachEquivalentEntity(pair);
  }
}

// A set turns about the middle of its members. In which order they came does not count, nor in its rounding.
GPoint* MakePointInTheMiddle(Solver& solver, const EntityGroup::PairSet& members, bool isSeenInPart) {
  const KnownMiddles known;
  Vec sum;
  for (const auto& [entity, instance] : members) {
    const Vec middle = FindMiddleOfEntity(entity, solver.GetInteraction());
    // For a set of a part the middles stay in the part's own coordinates. For the global set they
    // are moved by the transform of the instance, so that members of different instances can be
    // averaged.
    sum += instance && !isSeenInPart ? instance->GetXform() * middle : middle;
  }
  // Divides by the count, so the members must not be empty. Two middles at x = 0 and x = 4 give a
  // point at x = 2.
  return GPoint::Create(solver.GetDimSys(), sum / static_cast<double>(members.size()));
}

}  // namespace

EntityGroup::EntityGroup(Solver& solver, const Members& members) : solver_(solver), members_(members) {
  // An entity listed in two instances keeps the first of them, as try_emplace does not overwrite.
  for (const RefDefBehaviourPair& member : members) instances_.try_emplace(member.pair.entity, member.pair.instance);
}

EntityGroup::~EntityGroup() = default;

std::unique_ptr<EntityGroup> EntityGroup::CreateEntityGroup(Interaction* interaction, Solver& solver,
                                                            const Members& members, bool isScalable,
                                                            GeometryBase* construction, QOR::ResultType* result) {
  // Returns null so that a refusal fits in one statement. The code is dropped when the caller
  // passed no place for it.
  const auto answer = [result](QOR::ResultType code) {
    if (result) *result = code;
    return nullptr;
  };
  answer({});
  if (!interaction) return answer(QOR::ResultTypeNotFound);
  // Has to come before Validate, which also judges the geometries that share a set with a member.
  DetachSharedGeometries(*interaction, solver, members);

  std::unique_ptr<EntityGroup> group(new EntityGroup(solver, members));
  QORPart commonPart;
  if (!group->Validate(interaction, commonPart)) return answer(QOR::ResultTypeGroupInvalid);
  const bool hasInstance = std::ranges::any_of(members, [](const auto& member) { return member.pair.instance; });
  // Only members outside instances can scale. An error that the solver already holds stops the
  // group as well, before any set is made.
  if ((isScalable && hasInstance) || solver.GetSolverResult()) return answer(QOR::ResultTypeFailed);

  // The common part is null when the members lie in instances, or when all are free.
  if (commonPart.IsNull()) group->MakeGlobalSet();
  group->AddMembers(interaction, isScalable, construction);
  // From here on the group is returned even if the solver has an error, so the caller has to look
  // at the code and not just for null.
  answer(solver.GetSolverResult());
  return group;
}

QORPart EntityGroup::PartOf(Interaction* interaction, const RefDefPair& member) const {
  return member.instance ? member.instance->GetQORPart() : QORPart(interaction, member.entity);
}

bool EntityGroup::IsPositioning(const QORPart& part) const {
  const std::vector<QORBody>& bodies = part.GetParentBodies();
  // The first body can speak for the part, because Validate records one behaviour for all bodies
  // of a part.
  const auto behaviour = bodies.empty() ? behaviours_.end() : behaviours_.find(bodies.front());
  return behaviour != behaviours_.end() && behaviour->second == QOR::ReferenceBehaviourPositioning;
}

bool EntityGroup::Validate(Interaction* interaction, QORPart& commonPart) {
  if (members_.empty()) return false;
  // Takes the part of the first member that has one and passes over free geometry. A member in an
  // instance ends the search with a null part.
  for (const auto& [pair, behaviour] : members_) {
    commonPart = pair.instance ? QORPart() : QORPart(interaction, pair.entity);
    if (pair.instance || commonPart.IsNotNull()) break;
  }

  // One body is either shaped or positioned, with all bodies of its part.
  const auto agrees = [&](const QORBody& body, QOR::ReferenceBehaviour behaviour) {
    // The first member of a body fixes the behaviour for all bodies of its part, and a later one
    // that differs makes the group invalid. A null body records nothing.
    if (const auto known = behaviours_.find(body); known != behaviours_.end()) return known->second == behaviour;
    if (body.IsNotNull()) {
      for (const QORBody& parent : QORPart(interaction, body, false).GetParentBodies()) behaviours_[parent] = behaviour;
    }
    return true;
  };
  for (const auto& [pair, behaviour] : members_) {
    BXUtils kernel;
    if (!kernel.EntityIsValid(pair.entity)) return false;
    // What is no face, edge, vertex or geometry has no shape of its own, and can only be placed.
    const bool hasShape = kernel.EntityIsFaceEdgeOrVertex(pair.entity) || kernel.EntityIsGeometry(pair.entity);
    if (!hasShape && behaviour == QOR::ReferenceBehaviourModelling) return false;
    if (!agrees(BaseOf(interaction)->EntityGetParentBody(pair.entity), behaviour)) return false;

    // What is already in one set with a member will move along, so the bodies of those neighbours
    // have to agree too. The member's own entity, construction geometry and bodies that are not
    // seen are passed over.
    if (const Set* const set = SetOf(solver_.FindGeometry(pair, false))) {
      for (const GeometryBase* const other : set->GetGeometry()) {
        const auto* const geometry = dynamic_cast<const Geometry*>(other);
        if (!geometry || geometry->GetEntityTag() == pair.entity) continue;
        const QORBody body = BaseOf(interaction)->EntityGetParentBody(geometry->GetEntityTag());
        if (!BaseOf(interaction)->IsSeenBody(body)) continue;
        QOR::ReferenceBehaviour theirs = QOR::ReferenceBehaviourModelling;
        Reference::FindBehaviourForEntity(interaction, geometry->GetEntityTag(), theirs);
        if (!agrees(body, theirs)) return false;
      }
    }
    const QORPart part = pair.instance ? QORPart() : QORPart(interaction, pair.entity);
    const bool isFree = !pair.instance && part.IsNull();
    // Free geometry goes with any part. A member in an instance has a null part here, so it cannot
    // be mixed with members of a part outside instances, nor can members of two parts.
    if (!isFree && !(part == commonPart)) return false;
  }
  return true;
}

void EntityGroup::MakeGlobalSet() {
  for (const auto& [pair, behaviour] : members_) {
    // Members of a body outside instances need no set in the assembly. Free geometry does not
    // settle this, so the loop goes on to the first member that does.
    if (!pair.instance && QORBody::QORBodyOfEntity(pair.entity).IsNotNull()) return;
    if (pair.instance) break;
  }

  std::set<Set*, NodePtrLessThan> sets;
  const auto& groups = solver_.GetEntityGroups();
  const bool isPlaced = std::ranges::any_of(members_, [](const auto& member) { return member.pair.instance; });
  for (const auto& [pair, behaviour] : members_) {
    if (const auto known = groups.find(pair); known != groups.end() && !known->second.empty()) {
      const EntityGroup& group = *known->second.front();
      // An earlier group with the same pair already has a set that must move with this one. It is
      // the global one if this group has members in instances, otherwise the one outside them.
      if (Set* const set = isPlaced ? group.GetGlobalSet() : group.GetSetOutsideInstances()) sets.insert(set);
    }
    if (behaviour == QOR::ReferenceBehaviourPositioning && pair.instance) {
      if (BodyStar* const star = solver_.GetBodyStar(pair.instance->GetQORPart())) {
        // A positioned instance moves as a whole, so its main set is to become one with the global
        // set.
        star->MakePositioning(pair.instance);
        if (Set* const set = star->GetMainSet(pair.instance)) sets.insert(set);
      }
    }
  }
  // The first in node order takes in the others, which makes the choice independent of the order
  // of the members. A new set is made only when none was found.
  globalSet_ = sets.empty() ? Set::Create(solver_.GetDimSys(), true, false) : *sets.begin();
  for (Set* const set : sets) solver_.UnionSets(globalSet_, set);
  globalSet_->AddUser(this);
}

void EntityGroup::AddMembers(Interaction* interaction, bool isScalable, GeometryBase* construction) {
  std::set<const Profile*> profiles;
  bool hasMemberOfBody = false;
  for (const RefDefBehaviourPair& member : members_) {
    const RefDefPair& pair = member.pair;
    const bool isFree = !pair.instance && !QORBody::QORBodyOfEntity(pair.entity).IsNotNull();
    if (!isFree) {
      hasMemberOfBody = true;
      const QORPart part = PartOf(interaction, pair);
      // MakeBodyLevelSet takes in all members of the instance at once, so the later members of
      // that instance should find the set here instead of making another.
      Set* set = GetBodyLevelSet(pair.instance);
      const bool isNew = !set;
      if (isNew) {
        set = MakeBodyLevelSet(interaction, pair.instance, part, isScalable);
        if (!set || !set->DoesQuaSenNodeExist()) {
          // The remaining members are left out, and the code reaches the caller through the
          // solver's result.
          solver_.SetSolveResult(QOR::ResultTypeNotAllowed);
          break;
        }
      }
      // A set without geometry could not be named by FirstOf, so it gets the given construction,
      // if there is one, and a point in the middle.
      if (set->GetGeometry().empty()) {
        if (construction) AddConstruction(construction, *set);
        PairSet together = GetRefDefPairs();
        // Only members of the same instance count for this middle, which is taken in the
        // coordinates of the part.
        std::erase_if(together, [&](const RefDefPair& other) { return other.instance != pair.instance; });
        AddConstruction(MakePointInTheMiddle(solver_, together, true), *set);
      }
      // Filled at the first member that is not free. Its middle is that of all members, in the
      // coordinates of the assembly.
      if (globalSet_ && globalSet_->GetGeometry().empty()) {
        AddConstruction(MakePointInTheMiddle(solver_, GetRefDefPairs(), false), *globalSet_);
      }
      if (globalSet_) TieToGlobalSet(member, part, *set);
      // Recorded after the set has been given geometry, as FirstOf would give null before.
      if (isNew) bodyLevelGeometries_[pair.instance] = FirstOf(set);
      // The insert succeeds once per profile, so several members of one profile link its plane a
      // single time.
      if (Profile* const profile = part.GetProfile(); profile && profiles.insert(profile).second) {
        solver_.LinkSetToProfilePlane(set, profile);
      }
    }
    if (!globalSet_) continue;
    if (Geometry* const geometry = solver_.FindGeometry(pair, false)) {
      solver_.UnionGeometryWithSet(globalSet_, geometry);
    }
    // Entered under the pair with its instance, where MakeGlobalSet of a later group looks.
    // MakeBodyLevelSet makes its own entries under a null instance.
    solver_.GetEntityGroups()[pair].push_back(this);
  }
  if (!globalSet_) return;

  // With free members alone the loop adds no point, and if none of them had a geometry either, the
  // set still needs one to be named by.
  if (!hasMemberOfBody && globalSet_->GetGeometry().empty()) {
    AddConstruction(GPoint::Create(solver_.GetDimSys(), {}), *globalSet_);
  }
  globalGeometry_ = FirstOf(globalSet_);
}

std::unique_ptr<EntityGroup> EntityGroup::CreateConstructionGeometryRigidEntityGroup(Solver& solver,
                                                                                     GeometryBase* geometry) {
  // The geometry must not be null, since its set is asked for. One that stands for an entity, or
  // is in a set already, is refused.
  if (dynamic_cast<const Geometry*>(geometry) || geometry->GetSet()) return nullptr;
  // The group has no members, so it skips validation and is not entered in the solver's table of
  // groups.
  std::unique_ptr<EntityGroup> group(new EntityGroup(solver, {}));
  Set* const set = Set::Create(solver.GetDimSys(), true, false);
  set->AddGeometry(geometry);
  set->AddUser(group.get());
  group->bodyLevelGeometries_[nullptr] = geometry;
  return group;
}

void EntityGroup::AddConstruction(GeometryBase* geometry, Set& set) {
  // The geometry has to be in the dimension system before the set takes it.
  geometry->AddToQuaSen();
  constructions_.push_back(geometry);
  set.AddGeometry(geometry);
}

void EntityGroup::TieToGlobalSet(const RefDefBehaviourPair& member, const QORPart& part, Set& bodyLevelSet) {
  const BodyStar* const star = solver_.GetBodyStar(part);
  StarElement* const element = star ? star->GetStarElement(member.pair.instance) : nullptr;
  // Without a star, or an element for the instance, there is nothing to tie through and the set
  // stays as it is.
  if (!element) return;
  StarElement::Lines lines = star->GetStarCentre()->GetFrame();
  // A positioned part keeps its shape, so its main set can simply become one with the global set.
  // A part that is shaped gets orientation lines between the two sets instead.
  if (IsPositioning(part)) {
    solver_.UnionSets(globalSet_, element->GetMainSet());
  } else {
    element->GetOrMakeOrientationLinesForSets(&bodyLevelSet, globalSet_, &lines, nullptr);
  }
  // The lines start as the frame of the centre, and the call above may put others in their place.
  orientations_[member.pair.instance] = {lines.first, lines.second};
}

Set* EntityGroup::MakeBodyLevelSet(Interaction* interaction, Instance* instance, const QORPart& part, bool isScalable) {
  std::map<int, GeometryBase*> rigid, scalable;  // by entity, what names the set that it is in already
  std::set<Set*, NodePtrLessThan> sets;
  std::vector<int> entities;
  auto& groups = solver_.GetEntityGroups();
  for (const auto& [pair, behaviour] : members_) {
    const int entity = pair.entity;
    const QORPart own(interaction, entity);  // free geometry has none, and goes with the others
    // Free geometry counts as a member of the part when there is no instance, so that it moves
    // with the part's own set.
    const bool matches = pair.instance == instance && (own == part || (!instance && own.IsNull()));
    if (matches) {
      entities.push_back(entity);
      (isScalable ? scalable : rigid).emplace(entity, nullptr);
    } else if (pair.instance == instance && QORBody::QORBodyOfEntity(entity).IsNotNull()) {
      return nullptr;  // the kernel has told of another part than before
    }
    // Looked up under a null instance whatever the member has, because that is how this method
    // enters its groups below.
    if (const auto known = groups.find({entity, nullptr}); known != groups.end()) {
      for (const EntityGroup* const group : known->second) {
        Set* const set = matches ? group->GetBodyLevelSetForEnt(entity) : group->GetBodyLevelSet(instance);
        if (!set) continue;
        if (matches) {
          (set->IsRigid() ? rigid : scalable)[entity] = FirstOf(set);
        } else {
          // A member of another instance or part adds nothing of its own, but if an earlier group
          // of it has a set in this instance, the two have to move together.
          sets.insert(set);
        }
      }
    }
    if (const Set* const set = matches ? SetOf(solver_.FindGeometry({entity, nullptr}, false)) : nullptr) {
      GeometryBase*& geometry = (set->IsRigid() ? rigid : scalable)[entity];
      // A set found through an earlier group goes first; the geometry's own set fills in only
      // where none was named.
      if (!geometry) geometry = FirstOf(set);
    }
  }
  const BodyStar* const star = solver_.GetBodyStar(part);
  // In a positioned part the set is united with the main set of the centre, so that the whole part
  // goes along.
  if (star && IsPositioning(part)) sets.insert(star->GetMainSet(nullptr));

  // The kind that is asked for goes first: its sets are united, while those of the other kind only
  // get copies.
  Set* const set = isScalable ? MergeSets(sets, scalable, rigid, true) : MergeSets(sets, rigid, scalable, false);
  if (std::ranges::find(set->GetUsers(), this) == set->GetUsers().end()) set->AddUser(this);
  for (const int entity : entities) {
    Geometry* const geometry = solver_.FindGeometry({entity, nullptr}, false);
    // Geometry in a set of the other kind stays where it is, and is tied to this one by the copy
    // from AddScalingCopy.
    if (geometry && (!geometry->GetSet() || geometry->GetSet()->IsScalable() == isScalable)) {
      solver_.UnionGeometryWithSet(set, geometry);
    }
    groups[{entity, nullptr}].push_back(this);
  }
  return set;
}

Set* EntityGroup::MergeSets(std::set<Set*, NodePtrLessThan>& sets, const std::map<int, GeometryBase*>& ofKind,
                            const std::map<int, GeometryBase*>& ofOtherKind, bool isScalable) {
  for (const auto& [entity, geometry] : ofKind) {
    if (Set* const set = SetOf(geometry)) sets.insert(set);
  }
  // As with the global set, the first in node order takes in the others, and a new set is made
  // only if there is none.
  Set* const result = sets.empty() ? Set::Create(solver_.GetDimSys(), true, isScalable) : *sets.begin();
  for (Set* const set : sets) solver_.UnionSets(result, set);
  // Runs after the union, so that copies go into the final set. Only entities that stand in both
  // maps need one.
  for (const auto& [entity, geometry] : ofKind) {
    const auto other = ofOtherKind.find(entity);
    if (other == ofOtherKind.end()) continue;
    if (Set* const otherSet = SetOf(other->second)) AddScalingCopy(entity, *result, *otherSet);
  }
  return result;
}

// What is in a rigid and in a scalable set is there twice, as two coincident geometries.
void EntityGroup::AddScalingCopy(int entity, Set& result, Set& other) {
  const auto refuse = [this] { solver_.SetSolveResult(QOR::ResultTypeFailed); };
  Geometry* const geometry = solver_.GetOrMakeGeometry({entity, nullptr}, true, false);
  if (!geometry) return refuse();
  geometry->AddToQuaSen();

  // The copy goes to whichever of the two sets the geometry is not in. A geometry in no set joins
  // the result, so its copy goes to the other; one that is in the other sends its copy to the
  // result. In a third set it fits neither, and is refused.
  Set* target = &other;
  if (!geometry->GetSet()) {
    result.AddGeometry(geometry);
  } else if (geometry->GetSet() == &other) {
    target = &result;
  } else if (geometry->GetSet() != &result) {
    return refuse();
  }

  // A copy made for an earlier group is used again, so that a geometry has a single partner.
  GeometryBase* copy = geometry->GetCoiGeomForScaling();
  if (!copy) {
    copy = solver_.ConstructGeometryCopy(geometry, nullptr);
    if (!copy) return refuse();
    DimSysGType type{};
    // The bond keeps the two at the same place. It is left out for offset curves, and when the
    // type cannot be told.
    if (geometry->GetGType(type) && type != DimSysGTypeOffsetCurve) {
      TypedBond::Add(DimSysDTypeCoincident, {geometry, copy});
    }
    geometry->SetCoiGeomForScaling(copy);
    // Linked both ways, so that either of the two leads to the other.
    copy->SetCoiGeomForScaling(geometry);
  }
  solver_.UnionGeometryWithSet(target, copy);
}

}  // namespace VOVERAD019
