/*
 * Answers the host's questions about one entity: its behaviour, related features, place in a
 * plate, and movement in the last solve. Apart from the movement query, each call opens an
 * EntryScope, passes the tag to See, and goes on only if the entry is still usable. The feature
 * queries share one helper and differ in the KYMUtils function they hand to it.
 */
#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "geometry/Xform.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "solver/SolutionChangeData.h"

namespace VOVERAD019::Implementation {
namespace {

using FeatureQuestion = decltype(KYMUtils::AskTopolFeatures);

// FeatureQuestion is a function type, hence the pointer here. Whatever is passed must have exactly
// the signature of AskTopolFeatures, as AskDependentFeatures does.
void GetFeatures(const EntryScope& entry, int entity, FeatureQuestion* ask, Array<int>& tags) {
  std::vector<int> features;
  if (!ask(entry->GetInterfaceVersion(), entity, *entry->GetFeatureMultipleBodyParameters(entity), features)) {
    entry.Refuse(ResultTypeFailed);
  }
  ToHost(features, &tags);
}

}  // namespace

ReferenceBehaviour EntityGetBehaviour(EntryHandle& handle, int entity, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  // The value returned if the entry is unusable, or if the search leaves behaviour alone.
  ReferenceBehaviour behaviour = ReferenceBehaviourModelling;
  if (entry) VOVERAD019::Reference::FindBehaviourForEntity(entry, entity, behaviour);
  return behaviour;
}

// Features that it belongs to, and features that rest on it.

void TopolGetFeatures(EntryHandle& handle, int topology, Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(topology);
  if (!entry) return;
  // Has to be a named local: it lives until the function returns and so spans the query below,
  // whereas an unnamed temporary would be destroyed at the end of this line.
  const FilterCornerCPFs filter(*entry, true);
  GetFeatures(entry, topology, KYMUtils::AskTopolFeatures, tags);
}

void EntityGetDependentFeatures(EntryHandle& handle, int entity, Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (entry) GetFeatures(entry, entity, KYMUtils::AskDependentFeatures, tags);
}

// Its place in a plate.

int FaceGetPlate(EntryHandle& handle, int face, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  return entry ? KYMUtils::AskFacePlate(entry->GetInterfaceVersion(), face, &result) : 0;
}

bool FaceIsThicknessFace(EntryHandle& handle, int face, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  // A false answer can also mean that the entry was unusable, so result has to be read with it.
  return entry && KYMUtils::IsBorderFace(entry->GetInterfaceVersion(), face, &result);
}

bool FaceIsLayerFace(EntryHandle& handle, int face, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  return entry && KYMUtils::IsLayerFace(entry->GetInterfaceVersion(), face, &result);
}

// How the last solve has moved an entity or a relation; the identity for what stood still.
bool SolutionGetEntityTransform(EntryHandle& handle, int entityOrRelation, double (*transform)[4], ResultType& result) {
  const EntryScope entry(handle, result);
  // Set before anything can fail, so the caller's transform is filled even when the entry is
  // unusable.
  KernelMatrix matrix = Xform().ToKernelTransform();
  bool isMoved = false;
  if (entry) {
    const SolutionChangeData& changes = entry->GetCachedSolutionChangeData();
    SolutionChangeData copy;
    const bool isSolved = !changes.IsEmpty() || entry->GetCopyOfCachedSolutionChangeData(copy);
    if (!isSolved) entry.Refuse(ResultTypeNotFound);
    auto* const relation = entry.Get<VOVERAD019::Relation>(entityOrRelation);
    // The tag is tried as an entity first. Only if that finds no movement, and the tag names a
    // relation, is the relation asked, so a matrix found for the entity is not overwritten.
    isMoved = changes.IsEntityTransformed(entityOrRelation, &matrix) ||
              (relation && changes.IsObjectTransformed(relation, &matrix));
  }
  // Writes the matrix as one flat run across the rows, so element 5 lands in transform[1][1]. A
  // null transform skips this and leaves just the yes or no.
  if (transform) std::ranges::copy(matrix, &transform[0][0]);
  return isMoved;
}

}  // namespace VOVERAD019::Implementation
