/*
 * Finds geometric relations between entities, answers questions about offset and shell faces, and
 * hands out or clears what the finds have recorded. The algorithm in the entry's find options
 * decides which finder does the work: the relation based one has its own RelationFinder, while the
 * equivalence class based one goes through RelationshipFinder and the entry's object manager.
 * Clearing and listing look at the option as it is when they are called, so they reach only the
 * record of the algorithm then chosen. The face questions do not depend on that option.
 */
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "configure/ConfigureManagerBase.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Part.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundRelationshipInformation.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInputData.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019::Implementation {
namespace {

// Of each group the first tag says where the others are seen.
RelationFinderInputData ReadGroups(const EntryScope& entry, const Array<Array<int>>& groups) {
  RelationFinderInputData input(entry);
  for (const std::vector<int>& group : FromHost(groups)) {
    // An empty group has no first tag, and reading front() or begin() + 1 of it would be
    // undefined.
    if (group.empty()) continue;
    // The group {7, 41, 42} means entities 41 and 42 as seen in 7. A group of one tag passes on an
    // empty list of entities.
    const std::vector<int> entities(group.begin() + 1, group.end());
    // The order of the attempts matters: an instance is tried first, then a part, and a tag that
    // is neither is taken as a body without a further check.
    if (auto* const instance = entry.Get<VOVERAD019::Instance>(group.front())) {
      input.AddEntities(instance, entities);
    } else if (auto* const part = entry.Get<VOVERAD019::Part>(group.front())) {
      input.AddFromPart(QORPart(part), entities);
    } else {
      input.AddFromBody(QORBody::FromTag(group.front()), entities);
    }
  }
  return input;
}

// As the face sees them.
void GetSides(const QOROffsetData& offset, int face, Array<int>& side1, Array<int>& side2) {
  // The sides are chosen relative to the face asked about, so side1 is the side of that face and
  // side2 the one across from it, however the offset itself orders them.
  ToHost(offset.GetSideOf(face), &side1);
  ToHost(offset.GetSideAcross(face), &side2);
}

}  // namespace

void FindGeometricRelations(EntryHandle& handle, const Array<Array<int>>& seeds, const Array<Array<int>>& targets,
                            ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsCalledBack()) return;
  if (entry->GetProfileSolverType() == ProfileSolverType2D) return entry.Refuse(ResultTypeNotAllowed);
  const GeometricFindOptions& options = *entry->GetGeometricFindOptions();
  const GeometricFindAlgorithm algorithm = options.GetGeometricFindAlgorithm();
  // With no algorithm chosen the call ends quietly and leaves the result alone. The second test
  // gets the result, so it can say for itself why the options are fixed.
  if (algorithm == GeometricFindAlgorithmNone || entry->OptionsCannotBeChanged(result)) return;
  if (algorithm == GeometricFindAlgorithmRelationBased) {
    // The seeds are what may vary and the targets are the environment; swapping the two arguments
    // changes the question.
    RelationFinderInputData vary = ReadGroups(entry, seeds);
    RelationFinderInputData environment = ReadGroups(entry, targets);
    result = entry->RunRelationFinder(vary, environment);
    return;
  }
  RelationshipFinder& finder = entry->GetRelationshipFinder();
  using Input = RelationshipFinder::InputFromFindGeometricRelations;
  // Classes that a find has made with other options would count as known.
  if (!finder.HasFoundWith(options)) entry->ClearAndDestroyFoundRelationships(true);
  // Comes after the test above, which asks about the options of earlier finds, and before the
  // search, which is to run with the present ones.
  finder.Initialise(options);
  result = finder.FindGeometricRelationships(Input(entry, FromHost(seeds)), Input(entry, FromHost(targets)),
                                             options.GetCreateRelations(), true);
}

// Only while the host constructs a complex feature for a configure.
bool FindGeometricRelationsFromEntity(EntryHandle& handle, int entity, int instanceTag, long long, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return false;
  VOVERAD019::Instance* instance = nullptr;
  // Zero means that the entity is given without an instance; the finder then gets a null instance.
  if (instanceTag) {
    instance = entry.Find<VOVERAD019::Instance>(instanceTag, ResultTypeFailed);
    // The entity must lie in the part that the instance shows, otherwise the two do not describe
    // one thing and the call is refused.
    if (instance && !(instance->GetQORPart() == QORPart(entry, entity))) entry.Refuse(ResultTypeNotFound);
  }
  // Gathers the refusals of the block above in one place, and also stops on a failure that the
  // host handed in.
  if (result) return false;
  RelationshipFinder& finder = entry->GetRelationshipFinder();
  const ConfigureManagerBase* const configure = finder.GetConfigureManager();
  const GeometricFindAlgorithm algorithm = entry->GetGeometricFindOptions()->GetGeometricFindAlgorithm();
  // All of these must hold: the equivalence class algorithm, a configure in progress that the
  // finder knows, its construction callback running, and no callback about found relationships.
  // The null test stands before the use of configure.
  if (algorithm != GeometricFindAlgorithmEquivalenceClassBased || !configure ||
      !configure->IsCPFConstructionCallbackInProgress() || FoundRelationshipInformation::IsInCallback(*entry)) {
    entry.Refuse(ResultTypeNotAllowed);
    return false;
  }
  InfoCollector& collector = entry->GetInfoCollector();
  const Stopwatch stopwatch;
  bool isPure = false;
  {
    // The inner block ends the timer's life right after the check, so the bookkeeping below is not
    // counted in its stage.
    const StageTimer timer(collector, InfoCollectorType::FindGeometricRelationsFromEntity);
    isPure = finder.CheckGeometricPurity({entity, instance}, configure->IsInitialSeedEntity(entity), result);
  }
  // The same stopwatch feeds two totals, the general one for geometric finds and the one for this
  // call, so the two overlap and should not be added up.
  collector.IncrementC2GeometricFindTime(stopwatch.TimeElapsedSeconds());
  collector.IncrementFindGeometricRelationshipsFromEntityTime(stopwatch.TimeElapsedSeconds());
  // The answer is the reverse of the check: true tells the host that the entity is not pure.
  return !isPure;
}

// Offsets.

bool FindOffsetFaces(EntryHandle& handle, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                     OffsetDominanceType* dominance, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  if (!entry) return false;
  QOROffsetData offset;
  const bool isFound = entry->Model()->FaceGetOpposedOffsetData(face, offset);
  // The outputs are written whether or not an offset was found, so the caller must go by the
  // returned value and not by thickness or the lists.
  GetSides(offset, face, side1, side2);
  thickness = offset.thickness;
  if (dominance) *dominance = offset.dominanceType;
  return isFound;
}

bool FindFaceOffsetFaces(EntryHandle& handle, int face, Array<int>& side1, Array<int>& side2, double* thickness,
                         ResultType& result) {
  double unwanted = 0;
  // Both branches are variables, so the reference binds to the host's own double when there is one
  // and the answer lands there directly. Without one, the local takes a value that nobody reads.
  return FindOffsetFaces(handle, face, side1, side2, thickness ? *thickness : unwanted, nullptr, result);
}

// Appended.
int FindOffsetFacesClusters(EntryHandle& handle, int face, int kernelTag, Array<OffsetClusterData>* clusters,
                            ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face, kernelTag);
  if (!entry) return 0;
  std::vector<QOROffsetData> offsets;
  entry->Model()->FaceGetOffsetData(face, offsets);
  for (const QOROffsetData& offset : offsets) {
    // Without a list the loop is left at once, but the count below is still right, so a host can
    // ask for the number alone.
    if (!clusters) break;
    OffsetClusterData cluster;
    GetSides(offset, face, cluster.side1Faces, cluster.side2Faces);
    cluster.thickness = offset.thickness;
    cluster.dominanceType = offset.dominanceType;
    cluster.alignmentType = offset.alignmentType;
    clusters->Add(cluster);
  }
  // The number of offsets of this face, not the length of the list: with 2 clusters already there
  // and 3 found, the answer is 3 and the list has 5.
  return static_cast<int>(offsets.size());
}

void FindShellSideFaces(EntryHandle& handle, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                        ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  if (!entry) return;
  std::vector<int> sides[2];
  // Set before the search, so a thickness from an earlier call cannot be taken for an answer if
  // the search writes none.
  thickness = -1;
  const bool isFound =
      KYMUtils::FaceFindShellSides(face, sides[0], sides[1], thickness) == 0 && !(sides[0].empty() && sides[1].empty());
  // Success needs a zero return and at least one face on either side. The result is written in
  // both cases, replacing whatever was there, and on failure the two side lists are not touched.
  result = isFound ? ResultTypeSuccess : ResultTypeFailed;
  if (!isFound) return;
  ToHost(sides[0], &side1);
  ToHost(sides[1], &side2);
}

// What was found.

void ClearFoundRelationships(EntryHandle& handle, bool destroyCreatedObjects, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsCalledBack()) return;
  // An edit needs what its configure has found.
  if (destroyCreatedObjects && entry->ConfigureHasBeenAttempted()) return entry.Refuse(ResultTypeConfigureAttempted);
  const GeometricFindAlgorithm algorithm = entry->GetGeometricFindOptions()->GetGeometricFindAlgorithm();
  // With neither algorithm chosen nothing is cleared. What the other algorithm recorded is also
  // left in place, since only the present option is looked at.
  if (algorithm == GeometricFindAlgorithmRelationBased) {
    entry->GetRelationFinder().Clear(destroyCreatedObjects);
  } else if (algorithm == GeometricFindAlgorithmEquivalenceClassBased) {
    entry->ClearAndDestroyFoundRelationships(destroyCreatedObjects);
  }
}

// Each way of finding keeps its own record. Appended.
int GetFoundRelations(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  std::vector<int> found;
  const GeometricFindAlgorithm algorithm = entry->GetGeometricFindOptions()->GetGeometricFindAlgorithm();
  if (algorithm == GeometricFindAlgorithmRelationBased) {
    for (const auto& [relation, level] : entry->GetRelationFinder().GetFoundRelations())
      found.push_back(TagOf(relation));
  } else if (algorithm == GeometricFindAlgorithmEquivalenceClassBased) {
    for (const auto& [object, level] : entry->GetNonPersistentObjectManager().GetFoundLevels()) {
      const auto* const shared = dynamic_cast<VOVERAD019::EquivalenceClass*>(object);
      // A class without members has been merged into another and must not be listed. The cast
      // gives null for an object that is no class, and such an object counts only if it is a
      // relation: a class with 2 members, an empty class and a relation give 2 tags.
      const bool isMergedAway = shared && shared->GetMembers().empty();
      if ((shared && !isMergedAway) || object->GetType() == ObjectTypeRelation) found.push_back(TagOf(object));
    }
  }
  AppendToHost(found, tags);
  return static_cast<int>(found.size());
}

int GetFoundRelationLevel(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return 0;
  auto* const relation = entry.Find<VOVERAD019::Relation>(object, ResultTypeNotAllowed);
  // The level comes from the relation finder's record whatever algorithm is chosen, and that
  // lookup gets the result so that it can report on its own. Zero is also the answer when the tag
  // names no relation.
  return relation ? entry->GetRelationFinder().GetFoundRelationLevel(relation, &result) : 0;
}

}  // namespace VOVERAD019::Implementation
