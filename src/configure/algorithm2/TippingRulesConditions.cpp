// What a seed could tip about.

#include <algorithm>
#include <iterator>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Stopwatch.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ProfileTippingConditions.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/TippingCondition.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/InfoCollector.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Turns a seed into the list of conditions about which it could tip, without making a rule itself.
// A profile or sketch entity is handed to ProfileTippingConditions; a model entity is spread over
// the members that GetMembers lets through, and each goes through a chain of cases: the end of a
// directed distance, a cylinder that keeps its height, one beside such a cylinder, and last the
// tangent relations. The relations and the geometric find both give groups of identical pairs, one
// group for each neighbour. The queries at the end build on this: one collects conditions for the
// faces at a vertex, the other takes a finished condition and looks for a selection on its
// support.
TippingRules::Conditions TippingRules::CollectTippingConditions(const RefDefPair& seed) {
  if (BaseOf(interaction_).IsProfileOrSketchEntity(seed.entity))
    return ProfileTippingConditions(manager_).Collect(seed);
  return CollectTippingConditionsForIdenticalClassSeed(seed);
}

// One that is in no class is a class of its own.
TippingRules::Conditions TippingRules::CollectTippingConditionsForIdenticalClassSeed(const RefDefPair& seed) {
  Conditions conditions;
  // The members' conditions are strung together with no check for equal ones.
  // ProcessTippingConditions does that later, when it passes over pairs that compare equal.
  for (const RefDefPair& member : GetMembers(seed)) {
    std::ranges::move(CollectTippingConditionsForModelSeed(member), std::back_inserter(conditions));
  }
  return conditions;
}

// A face tips about what is tangent to it: without a relation that says so there is nothing. A cylinder that keeps its
// height does so about one of its ends, and the next one, which goes on from it, about its far end.
TippingRules::Conditions TippingRules::CollectTippingConditionsForModelSeed(const RefDefPair& seed) {
  // The special cases come first and return by themselves, so a seed that a directed distance
  // locates gets no tangent conditions on top, even when the distance yields nothing.
  if (EntityIsLocatedByDirectedDistance(seed)) {
    return CollectTippingConditionsForDirectedDistanceEnd(
        seed, FindReference(seed)->GetRelationsOfType(QOR::RelationTypeDirectedDistance, false));
  }
  int heightEdge = 0;
  // This is the flag that HasKeptHeight reads, but here the edge that runs along the height is
  // wanted too. Once the flag is set, the seed never gets as far as the tangent relations.
  if (manager_.GetEntityRecordFlag(seed.entity, nullptr, &heightEdge, nullptr)) {
    if (const int beyond = manager_.Profiles().GetCylinderBeyondHeight(seed.entity, heightEdge)) {
      // The face beyond is given as a tangent and not as a plain neighbour.
      // ProcessTippingCondition sends a flagged seed to ProcessPivotTipping just when its
      // condition is about tangents.
      return {TippingCondition::AboutTangents(seed, {{beyond, nullptr}})};
    }
    const std::vector<int> ends = kernel_.EdgeGetVertices(heightEdge);
    // An edge without two usable ends gives no place to tip about, and the answer is an empty
    // list. Otherwise the first end is taken.
    if (ends.size() != 2 || !ends.front() || !ends.back()) return {};
    return {TippingCondition::AboutNeighbour(seed, ends.front())};
  }
  // Zero means that no such cylinder is next to the seed, and the search goes on to the
  // tangencies.
  if (const int end = manager_.Profiles().FindEndBeyondHeight(seed.entity)) {
    return {TippingCondition::AboutNeighbour(seed, end)};
  }
  bool isHead = false;
  // The lookup is made for isHead alone. It decides in IsTangentForTipping whether relations with
  // loops or free geometry count.
  manager_.Relations().RefDefPairGetUsingIdenticalClass(seed, &isHead);
  Conditions conditions;
  // Each tangent neighbour makes a condition of its own, with everything identical to it inside.
  // Two neighbours thus give two conditions, which later compete for the seed.
  for (Pairs& pivots : CollectTangentPivots(seed, isHead)) {
    conditions.push_back(TippingCondition::AboutTangents(seed, std::move(pivots)));
  }
  return conditions;
}

// Of the planes at the point, the one that the distance runs across.
TippingRules::Conditions TippingRules::CollectTippingConditionsForDirectedDistanceEnd(
    const RefDefPair& seed, const std::vector<Relation*>& distances) {
  const Reference* const end = FindReference(seed);
  // The faces depend on the point and not on the distance, so they are gathered once for all
  // distances.
  const Pairs faces = GetFacesAtPoint(seed);
  Conditions conditions;
  for (const Relation* const distance : distances) {
    const ReferenceBase* const direction = distance->GetReference(2);
    // The third reference of a directed distance gives its direction. Without one there is nothing
    // to measure the planes against.
    if (distance->HasEndData(end) || !direction) continue;
    const Dir across = GeometryData(direction->GetRefDefPair()).GetDirection();
    // The limit starts just below 45 degrees and drops to each angle that is accepted. With planes
    // at 30 and 10 degrees to the direction the second is chosen; one at 60 degrees never is, and
    // a plane at exactly 45 is left out too.
    double smallest = std::numbers::pi / 4 - AngularTolerance;
    int chosen = 0;
    for (const RefDefPair& face : faces) {
      if (kernel_.EntityGetGeometryClass(face.entity) != EntityClass::Plane) continue;
      const double angle = AbsoluteMinRadAngleBetweenDirs(GeometryData(face).GetDirection(), across);
      // At equal angles the face that came first stays, so the order from GetFacesAtPoint settles
      // a tie.
      if (angle >= smallest) continue;
      smallest = angle;
      chosen = face.entity;
    }
    if (chosen) conditions.push_back(TippingCondition::AboutNeighbour(seed, chosen));
  }
  // These are the directions of all directed distances that the operation changes, whether they
  // end at this seed or not. Every condition gets the same list.
  Pairs changed;
  for (const Relation* const relation : manager_.GetOperationsManager()->GetRelationsToChange()) {
    if (relation->GetRelationType() == QOR::RelationTypeDirectedDistance && relation->GetReference(2)) {
      changed.push_back(relation->GetReference(2)->GetRefDefPair());
    }
  }
  for (TippingCondition& condition : conditions) condition.referenceEntities = changed;
  return conditions;
}

// Those of the vertex, or those that define the virtual one.
TippingRules::Pairs TippingRules::GetFacesAtPoint(const RefDefPair& point) const {
  Pairs faces;
  const auto add = [&](const RefDefPair& face) {
    // A face that several virtual vertices share is listed once, at its first place.
    if (std::ranges::count(faces, face) == 0) faces.push_back(face);
  };
  if (kernel_.EntityIsVertex(point.entity)) {
    for (const int face : kernel_.VertexGetFaces(point.entity)) add({face, point.instance});
    return faces;
  }
  std::vector<VirtualVertex*> vertices;
  const Reference* const reference = FindReference(point);
  // The call also fills the list of vertices. A point that stands for no virtual vertex has no
  // faces here, and so its distances give no condition.
  if (!reference || !reference->IsVirtualVertexPointReference(vertices)) return faces;
  for (const VirtualVertex* const vertex : vertices) {
    for (const Reference* const defining : vertex->GetDefiningReferenceArray()) {
      // The instance of the point goes before that of the defining reference, so that the faces
      // are read where the point is. Only a point without an instance leaves the reference its
      // own.
      add({defining->GetEntityTag(), point.instance ? point.instance : defining->GetInstance()});
    }
  }
  return faces;
}

// Next to a cylinder that keeps its height there is no pivot.
std::vector<TippingRules::Pairs> TippingRules::CollectTangentPivots(const RefDefPair& seed, bool isHead) {
  const Reference* const reference = FindReference(seed);
  std::vector<Pairs> pivots;
  const EquivalenceClass* const own = manager_.Relations().RefDefPairGetUsingIdenticalClass(seed);
  // The class is asked as well as the seed, since one identical member with a kept height is
  // enough to rule out every pivot.
  if (!reference || HasKeptHeight({seed}) || (own && HasKeptHeight(own->GetAllReferences()))) return pivots;
  for (const Relation* const relation : reference->GetRelations()) {
    if (!IsTangentForTipping(*relation, isHead)) continue;
    const std::vector<EquivalenceClass*> classes = relation->IsBetweenEquivalenceClasses();
    // Between classes the seed's own class tells which end is its own, as the relation may refer
    // to another member. Between single entities the reference itself tells. If the seed is at end
    // 0, the pivot is taken from end 1, and the other way round.
    const bool isFirst = classes.empty() ? relation->GetReference(0) == reference : classes.front() == own;
    Pairs pivot = {relation->GetReference(isFirst ? 1 : 0)->GetRefDefPair()};
    if (!classes.empty()) {
      std::ranges::copy(classes[isFirst ? 1 : 0]->GetMembersIncludingRedundantForIdenticalECOnly(),
                        std::back_inserter(pivot));
    }
    // A neighbour that keeps its height drops out alone; the other tangencies stay.
    if (!HasKeptHeight(pivot)) pivots.push_back(std::move(pivot));
  }
  return pivots;
}

bool TippingRules::HasKeptHeight(const Pairs& pairs) const {
  return std::ranges::any_of(pairs, [this](const RefDefPair& pair) {
    return manager_.GetEntityRecordFlag(pair.entity, nullptr, nullptr, nullptr);
  });
}

// One between the heads of the classes that the two are in says the same.
bool TippingRules::EquivalentECRelationExists(const Relation& relation) {
  const Reference* heads[2] = {};
  for (int i = 0; i < 2; ++i) {
    const std::vector<EquivalenceClass*> parents = EquivalenceClassMemberAnalyser::GetParents(relation.GetReference(i));
    // Both ends have to be in an identical class. If one is not, no relation between heads can
    // stand for this one, and it counts by itself.
    if (parents.empty() || !parents.front()->IsIdenticalClass()) return false;
    heads[i] = parents.front()->GetHeadReference();
  }
  // Tangency has no direction, so a relation that names the heads in the opposite order counts as
  // well.
  return heads[0] && heads[1] && std::ranges::any_of(heads[0]->GetRelations(), [&](const Relation* other) {
           return other->GetRelationType() == QOR::RelationTypeTangent &&
                  ((other->GetReference(0) == heads[0] && other->GetReference(1) == heads[1]) ||
                   (other->GetReference(0) == heads[1] && other->GetReference(1) == heads[0]));
         });
}

// What the staged operation makes or lets go of does not count, nor do relations of free geometry but for heads. And no
// face tips about another piece of itself.
bool TippingRules::IsTangentForTipping(const Relation& relation, bool isHead) const {
  // The type is tested first, so the later tests, which compare ends 0 and 1, deal with a tangency
  // only. Any one of these reasons is enough to drop the relation.
  if (relation.GetRelationType() != QOR::RelationTypeTangent || !relation.IsReferenceCombinationValid() ||
      manager_.IsRelationRelaxed(&relation) || manager_.Relations().AutoRelaxIncludesRelation(&relation) ||
      manager_.GetOperationsManager()->IsRelationOrEquivalenceClassBeingAdded(&relation) ||
      EquivalentECRelationExists(relation) ||
      kernel_.EntitiesAreCoincident(relation.GetReference(0)->GetEntityTag(),
                                    relation.GetReference(1)->GetEntityTag())) {
    return false;
  }
  return isHead || std::ranges::none_of(relation.GetReferences(), [this](const ReferenceBase* reference) {
           return reference->IsLoopReference() || kernel_.EntityIsGeometry(reference->GetEntityTag());
         });
}

// Tangencies so plain that no relation was made of them.
std::vector<TippingRules::Pairs> TippingRules::FindTangentAtEdgePivots(const RefDefPair& seed) {
  std::vector<Pairs> pivots;
  const GeometricFindOptions* const options = BaseOf(interaction_).GetGeometricFindOptions();
  // If the find works in another way, or its options do not ask for this kind of tangency, the
  // answer is empty and no search is run.
  if (manager_.GetGeometricFindAlgorithm() != QOR::GeometricFindAlgorithmEquivalenceClassBased || !options ||
      !options->IsRelationshipTypeDesired(QOR::GeometricFindRelationshipTypeTangentAtEdge)) {
    return pivots;
  }
  // A reblend is no pivot unless it is impure. One suitable pair is enough to keep the whole
  // group, with its other pairs.
  const auto isPivot = [this](const RefDefPair& pair) {
    return kernel_.EntityIsTopology(pair.entity) &&
           (!manager_.IsReblend(pair.entity) || manager_.Purity().QueryEntityImpurity(pair.entity));
  };
  // One search answers for everything it sees as identical. With members A, B and C, where the
  // search from A finds B alike, B is skipped and only C is searched again.
  std::set<RefDefPair, RefDefPairLessThan> visited;
  for (const RefDefPair& member : manager_.Relations().RefDefPairGetIdenticalMembers(seed)) {
    if (!visited.insert(member).second) continue;
    const Stopwatch stopwatch;
    RelationshipFinder::Relationships found;
    const bool isDone = BaseOf(interaction_)
                            .GetRelationshipFinder()
                            .FindGeometricRelationships(member, manager_.IsInitialSeedEntity(member.entity), found);
    if (!isDone) manager_.SetConfigureResult(QOR::ResultTypeAborted);
    BaseOf(interaction_).GetInfoCollector().IncrementC2GeometricFindTime(stopwatch.TimeElapsedSeconds());
    const auto identical =
        std::ranges::find(found, QOR::GeometricFindRelationshipTypeIdentical, &FoundRelationship::GetType);
    // Without the group of what is identical, the seed's own end of a tangency could not be told
    // from the other.
    if (identical == found.end()) continue;
    const Pairs alike = (*identical)->GetMemberRefDefPairs();
    visited.insert(alike.begin(), alike.end());
    for (const FoundRelationship* const relationship : found) {
      if (relationship->GetType() != QOR::GeometricFindRelationshipTypeTangentAtEdge || !relationship->IsRedundant()) {
        continue;
      }
      // The other end is the one that shares no pair with the seed's group. A tangency where both
      // ends touch that group has none and is passed over.
      const auto isOther = [&](const FoundRelationshipMember& end) {
        return std::ranges::none_of(end.GetRefDefPairs(),
                                    [&](const RefDefPair& pair) { return std::ranges::count(alike, pair) > 0; });
      };
      const auto other = std::ranges::find_if(relationship->GetMembers(), isOther);
      if (other == relationship->GetMembers().end()) continue;
      Pairs pivot = other->GetRefDefPairs();
      if (std::ranges::any_of(pivot, isPivot)) pivots.push_back(std::move(pivot));
    }
  }
  return pivots;
}

TippingRules::Pairs TippingRules::CollectTrueMembers(const EquivalenceClass& identical) const {
  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  Pairs pairs;
  for (Object* const member : identical.GetMembers()) {
    // Each membership is judged in the class that holds it: here the outer one, and below the
    // nested one for its own members.
    if (found.IsMembershipRelaxed(member, &identical)) continue;
    if (auto* const reference = dynamic_cast<Reference*>(member)) {
      std::ranges::copy(identical.GetRedundantMembersOfReference(reference), std::back_inserter(pairs));
    } else if (const auto* const seen = dynamic_cast<const EquivalenceClassReference*>(member)) {
      const EquivalenceClass& nested = *seen->GetEquivalenceClass();
      for (const Object* const inner : nested.GetMembers()) {
        const auto* const entity = dynamic_cast<const Reference*>(inner);
        if (entity && !found.IsMembershipRelaxed(inner, &nested)) {
          // The entity comes from the nested class but the instance from the reference to that
          // class, since this is where its members are seen from here.
          pairs.push_back({entity->GetEntityTag(), seen->GetInstance()});
        }
      }
    }
  }
  return pairs;
}

// Blends of faces are judged by the face change.
bool TippingRules::IsLoneTangentTippingVertex(int vertex) {
  const std::vector<int> faces = kernel_.VertexGetFaces(vertex);
  // These tests settle the matter for the whole vertex before any find is run for a face.
  if (QORBody::QORBodyOfEntity(vertex).IsConstructionBody(manager_.GetVersion()) ||
      BaseOf(interaction_).Model()->EntityIsChamfer(vertex) ||
      std::ranges::any_of(faces, [this](int face) { return manager_.IsReblend(face); })) {
    return false;
  }
  return std::ranges::any_of(faces, [this](int face) {
    // The find comes before the lookup, as it is what brings the classes of the face in. A face
    // that has no identical class even then counts as not tipping.
    manager_.Find().FindEquivalenceClassesAndRelations({{face, nullptr}});
    const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass({face, nullptr});
    const Reference* const head = identical ? identical->GetHeadReference() : nullptr;
    if (!head) return false;
    const Conditions conditions = CollectTippingConditions(head->GetRefDefPair());
    // Two tangent neighbours make two conditions and so the answer is no for that face. One face
    // that passes is enough, and those after it are not searched.
    return conditions.size() == 1 && conditions.front().IsAboutTangents();
  });
}

bool TippingRules::IsSupportHeldBySelection(const TippingCondition& condition) {
  const auto isHeld = [this](int entity) {
    return manager_.IsInitialSeedEntity(entity) || manager_.IsRigidlySelectedOrMadeRigid({entity, nullptr});
  };
  const Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers(condition.supporting);
  // The neighbour is asked first, then everything identical to the support. A selected point of a
  // virtual vertex on one of these holds the support just as a selected face does.
  return isHeld(condition.neighbour) || std::ranges::any_of(members, [&](const RefDefPair& member) {
           const Reference* const reference = FindReference(member);
           return isHeld(member.entity) ||
                  (reference && std::ranges::any_of(reference->GetVirtualVertices(), [&](const VirtualVertex* vertex) {
                     return isHeld(vertex->GetVirtualPointEntityTag());
                   }));
         });
}

}  // namespace VOVERAD019
