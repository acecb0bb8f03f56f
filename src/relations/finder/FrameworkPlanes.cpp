/*
 * Builds the plane in which found axes lie, together with the relations and rules that hold it. A
 * work record gathers the axes as references, and during a configure it grows for as long as the
 * planes it meets lead to further axes. Planes already at that place are merged into one;
 * otherwise a new one is created. The plane then gets its directions and after them its members,
 * as both kinds of relation need its reference. A failure ends the work with false, whereas a
 * plane that need not be made is a success with nothing added.
 */
#include <algorithm>

#include "configure/ConfigureManagerBase.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/RelationDefData.h"
#include "relations/finder/FrameworkObjects.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"

// Axes that lie in one plane: the plane, what gives it its direction, and the relations that tie all to it.

namespace VOVERAD019 {
namespace {

// Both kinds of relation made here, perpendicular for directions and coincident for axes, use
// value 0 and the boundary subtype at both ends.
RelationDefData Define(QOR::RelationType type, ReferenceBase* first, ReferenceBase* second) {
  RelationDefData definition(type, 0);
  definition.SetReferencesAndSubtypes({{first, QOR::RelationSubtypeBoundary}, {second, QOR::RelationSubtypeBoundary}});
  return definition;
}

}  // namespace

bool FrameworkObjects::CreateOrGetCoplaxisPlane(FoundRelationship& relationship, Results& results) {
  const Pairs& directions = relationship.GetAuxiliarRefDefPairArray();
  // Without a direction there is nothing to orient a plane by, so the relationship succeeds with
  // no objects. Auxiliary geometry that is no plane is a failure instead, because position and
  // direction are read from it further on.
  if (directions.empty()) return true;
  if (relationship.GetAuxiliaryGeometry().GetType() != QOR::GeometricFindGeometryTypePlane) {
    return Fail(QOR::ResultTypeFailed);
  }
  FoundRelationshipWorkRecord record(relationship);
  const Planes existing = GrowCoplaxisPlaneMembers(record);
  Results made;
  CoplaxisPlane* plane = nullptr;
  if (!CreateOrMergeCoplaxisPlane(record, existing, made, plane)) return false;
  // Null after a success means that the relationship is redundant and met no plane to join.
  if (!plane) return true;
  made.objects.push_back(plane);
  if (!CreateCoplaxisDirectionRelations(*plane, directions, made)) return false;
  if (!CreateCoplaxisMemberRelations(*plane, record, made)) return false;

  // Nothing is handed out until all relations exist. The relationships drawn into the record share
  // the same objects, so CreateOrGetRelationObjects returns at once when it comes to one of them
  // later. Only the rules go back through results, as the objects have been given out here.
  RecordCreated(made.created);
  for (FoundRelationship* const contributor : record.relationships) contributor->AddFrameworkObjects(made.objects);
  results.rules = std::move(made.rules);
  return true;
}

// Members.

// While an operation is configured, the planes that it meets bring in what their axes are related to.
FrameworkObjects::Planes FrameworkObjects::GrowCoplaxisPlaneMembers(FoundRelationshipWorkRecord& record) {
  const GeometryData& shape = record.origin.GetAuxiliaryGeometry();
  Planes existing;
  // Each round first takes the whole batch out of the record, so that members queued by
  // CompletePlaneMembers form the next batch instead of changing the one being iterated.
  while (!record.pendingMembers.empty()) {
    CoplaxisPlane::References added;
    for (const FoundRelationshipMember& member : std::exchange(record.pendingMembers, {})) {
      if (!member.IsEffective() && !IsMemberOfExistingPlane(member, shape)) continue;
      Reference* const reference = GetOrCreateMemberReference(member, &record.createdMemberObjects);
      // The tag has to be tested before AddMemberObject makes the reference known. With A and B
      // known and B and C pending, only C is added, and only its planes are looked up.
      if (reference && !record.knownMemberObjects.contains(reference->GetTag())) added.push_back(reference);
      if (reference) record.AddMemberObject(reference);
      std::ranges::copy(member.GetRefDefPairs(), std::back_inserter(record.coveredPairs));
    }
    for (CoplaxisPlane* const plane :
         CoplaxisPlane::FindPlanesOfMembers(added, shape.GetPosition(), shape.GetDirection())) {
      if (std::ranges::find(existing, plane) == existing.end()) existing.push_back(plane);
    }
    // Outside a configure a single round is made, with just the members that the relationship came
    // with.
    if (!finder_.GetConfigureManager()) break;
    CompletePlaneMembers(record, existing);
  }
  return existing;
}

// Redundant axes join only a plane that was there before the find.
bool FrameworkObjects::IsMemberOfExistingPlane(const FoundRelationshipMember& member, const GeometryData& shape) const {
  const NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  CoplaxisPlane::References heads;
  for (const Object* const object : FindExistingObjectsForMember(member)) {
    const auto* const existing = ObjectCast<EquivalenceClass>(object);
    Reference* const head = existing ? existing->GetHeadReference() : nullptr;
    if (head && objects.GetPreFindObject(head)) heads.push_back(head);
  }
  return std::ranges::any_of(CoplaxisPlane::FindPlanesOfMembers(heads, shape.GetPosition(), shape.GetDirection()),
                             [&objects](CoplaxisPlane* plane) { return objects.GetPreFindObject(plane); });
}

void FrameworkObjects::CompletePlaneMembers(FoundRelationshipWorkRecord& record, const Planes& planes) {
  Pairs present;
  for (const CoplaxisPlane* const plane : planes) {
    for (const ReferenceBase* const member : plane->GetMemberReferences()) {
      // The class is looked up without an instance, while the plane may hold its head within one.
      // The pairs of the class therefore take over the member's instance: for a head in instance
      // I, (e1, null) and (e2, null) become (e1, I) and (e2, I). Members that are not the head of
      // an axis class are passed over.
      const Reference* const own = BaseOf(interaction_)->FindInReferenceMap(member->GetEntityTag(), nullptr);
      EquivalenceClass* axis = nullptr;
      if (!own || !own->IsEquivalenceClassHeadReference(&axis)) continue;
      if (axis->GetClassType() != QOR::EquivalenceClassTypeSameAxis) continue;
      for (RefDefPair pair : axis->GetAllReferences()) {
        if (member->GetInstance()) pair.instance = member->GetInstance();
        present.push_back(pair);
      }
    }
  }
  GeometricFinder& finder = *finder_.GetGeometricFinder();
  const Pairs& directions = record.origin.GetAuxiliarRefDefPairArray();
  // Only pairs that the record does not cover yet are worth a seed. Redundancy is brought up to
  // date after each one, before its relationships are read, since the next round asks their
  // members whether they are effective.
  for (const RefDefPair& pair : record.CollectUncovered(present)) {
    finder.CompleteSeed(pair, GeometricFinder::LevelOne::Off);
    finder_.UpdateRedundantData();
    for (FoundRelationship* const found :
         finder.GetFoundData().GetFoundRelationships(pair, QOR::GeometricFindRelationshipTypeCoplaxis)) {
      // Identical geometry alone is not enough: the two must also share at least one direction
      // pair, otherwise they are different planes that happen to coincide.
      const bool isSamePlane =
          GeometryData::AreGeometriesIdentical(found->GetAuxiliaryGeometry(), record.origin.GetAuxiliaryGeometry()) &&
          std::ranges::any_of(found->GetAuxiliarRefDefPairArray(), [&](const RefDefPair& own) {
            return std::ranges::find(directions, own) != directions.end();
          });
      if (isSamePlane && !std::ranges::count(record.relationships, found)) record.AddRelationship(*found);
    }
  }
}

// The plane.

bool FrameworkObjects::CreateOrMergeCoplaxisPlane(FoundRelationshipWorkRecord& record, const Planes& existing,
                                                  Results& results, CoplaxisPlane*& plane) {
  // The first plane found survives and takes in the others. Nothing goes into results.created
  // here, so a plane that was merely found is not recorded as new.
  if (!existing.empty()) {
    plane = existing.front();
    for (CoplaxisPlane* const other : existing) {
      if (other == plane) continue;
      plane->Merge(*other);
      record.AddMemberObject(other->GetPlaneReference());  // after the edit it holds its own axes again
    }
    return true;
  }
  // A redundant relationship may join a plane but not start one. The references made for it are
  // destroyed, and plane stays null to tell the caller so.
  if (record.origin.IsRedundant()) {
    record.DestroyCreatedMemberObjects();
    return true;
  }
  const GeometryData& shape = record.origin.GetAuxiliaryGeometry();
  CoplaxisPlane::References directions;
  for (const RefDefPair& pair : record.origin.GetAuxiliarRefDefPairArray()) {
    directions.push_back(Reference::Create(interaction_, pair.entity, pair.instance));
  }
  // Create puts its own code in result_, which is why false is returned below without a call of
  // Fail.
  plane = CoplaxisPlane::Create(interaction_, directions, shape.GetPosition(), shape.GetDirection(), result_);
  if (!plane) {
    record.DestroyCreatedMemberObjects();
    return false;
  }
  results.created.push_back(plane);
  return true;
}

// Directions.

bool FrameworkObjects::IsCoplaxisDirectionFixed(const RefDefPair& pair) const {
  // Fixed by the configure or by an existing fixed relation. When no definition can be formed from
  // the pair, it counts as not fixed.
  ConfigureManagerBase* const configure = finder_.GetConfigureManager();
  if (configure && configure->IsRefDefPairFixed(pair)) return true;
  RelationDefData definition(QOR::RelationTypeFixed, 0);
  return definition.SetReferencesAndSubtypes(*interaction_, {{pair, QOR::RelationSubtypeBoundary}}) &&
         !Relation::FindEquivalentRelations(definition, nullptr).empty();
}

// Of fixed ones that are not parallel the plane cannot be perpendicular to all, once something moves.
FrameworkObjects::Pairs FrameworkObjects::FindConflictingDirections(const Pairs& directions) const {
  Pairs fixed;
  if (!finder_.GetConfigureManager()) return fixed;
  std::ranges::copy_if(directions, std::back_inserter(fixed),
                       [this](const RefDefPair& pair) { return IsCoplaxisDirectionFixed(pair); });
  Pairs conflicting;
  // A direction enters at most one conflicting pair. With fixed A = (0,0,1), B = (0,0,1) and C =
  // (1,0,0), A and B are parallel, A and C conflict, and B against C is skipped because C is
  // already listed. The result is A and C, and B keeps its perpendicular relation.
  for (auto first = fixed.begin(); first != fixed.end(); ++first) {
    for (auto second = std::next(first); second != fixed.end(); ++second) {
      if (std::ranges::count(conflicting, *first) || std::ranges::count(conflicting, *second)) continue;
      if (AreDirsParallel(GeometryData(*first).GetDirection(), GeometryData(*second).GetDirection())) continue;
      conflicting.push_back(*first);
      conflicting.push_back(*second);
    }
  }
  return conflicting;
}

bool FrameworkObjects::CreateCoplaxisDirectionRelations(CoplaxisPlane& plane, const Pairs& directions,
                                                        Results& results) {
  Reference* const planeReference = plane.GetPlaneReference();
  const Pairs conflicting = FindConflictingDirections(directions);
  for (const RefDefPair& pair : directions) {
    Reference* const direction = Reference::Create(interaction_, pair.entity, pair.instance);
    if (!std::ranges::count(plane.GetDirectionReferences(), direction)) plane.AddDirectionReference(direction);
    const RelationDefData definition = Define(QOR::RelationTypePerpendicular, planeReference, direction);
    // A conflicting direction gets a relative angle rule in place of the relation, and the rule
    // may be relaxed. If the perpendicular relation exists already, it is found and used like that
    // of the other directions.
    if (std::ranges::count(conflicting, pair) && Relation::FindEquivalentRelations(definition, nullptr).empty()) {
      ConfigureRule rule(QOR::RuleTypeRelativeAngle, {planeReference->GetRefDefPair()},
                         GeometryData(pair).GetDirection());
      rule.isAutoRelaxed = true;
      results.rules.emplace_back(ConfigureRuleCluster::CoplaxisPlane, std::vector{rule});
      continue;
    }
    Relation* relation = nullptr;
    if (!FindOrCreateRelation(definition, results, relation)) return false;
  }
  return true;
}

bool FrameworkObjects::CreateCoplaxisMemberRelations(CoplaxisPlane& plane, FoundRelationshipWorkRecord& record,
                                                     Results& results) {
  // Axes that the plane held before are added too, so that after a merge they are all tied to the
  // surviving plane. The cast below relies on memberObjects holding nothing but references, which
  // is what this function and the growing and merging steps put in. The first failure stops the
  // rest.
  for (ReferenceBase* const member : plane.GetMemberReferences()) record.AddMemberObject(member);
  return std::ranges::all_of(record.memberObjects, [&](Object* member) {
    Relation* relation = nullptr;
    return FindOrCreateRelation(
        Define(QOR::RelationTypeCoincident, plane.GetPlaneReference(), static_cast<ReferenceBase*>(member)), results,
        relation);
  });
}

}  // namespace VOVERAD019
