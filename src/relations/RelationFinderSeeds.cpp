// Finds for a configure, each from some seeds.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"
#include "relations/RelationClassFinder.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {

// The vary input stays empty when nothing is wanted, and then nothing else is gathered.
void RelationFinder::StartFromSeeds(int level, const Pairs& seeds, RelationFinderInfo& info) const {
  info.SetLevel(level);
  info.GetVaryInput().ClearData();
  info.GetEnvironmentInput().ClearData();
  info.GetNextVaryInput().ClearData();
  info.GetBlendSearch() = {};
  if (IsAnythingWanted(level)) info.GetVaryInput().GenerateInitialJXMVaryArray(seeds);
}

QOR::ResultType RelationFinder::ExpandSeeds(int level, const Pairs& seeds, RelationFinderInfo& info,
                                            std::vector<Relation*>& relations) {
  StartFromSeeds(level, seeds, info);
  if (info.GetVaryInput().IsEmpty()) return {};
  QOR::ResultType result = FindPartnersOfSeeds(info);
  if (!result) result = FindRelationsToPartners(info);
  if (result) return result;

  if (!info.GetNextVaryInput().IsEmpty()) {
    info.GetVaryInput() = info.GetNextVaryInput();
    info.GetEnvironmentInput().ClearData();
    FoundRelationDataArray found(interaction_);
    result = FindTangentRelationsWithin(info, found);
    info.GetFoundRelations().Append(found);
    if (result) return result;
  }
  return info.CreateRelations(&relations);
}

// Faces that lie in a seed's plane or mirror it are dragged with it.
QOR::ResultType RelationFinder::FindPartnersOfSeeds(RelationFinderInfo& info) {
  const QOR::ResultType gathered = info.GetEnvironmentInput().GenerateInitialJXMEnvironmentArray(&info.GetVaryInput());
  if (!SetupFindOptions(Search::SeedExpansion, info.GetLevel())) return gathered;

  FoundRelationDataArray found(interaction_);
  if (!FindRigidBodyRelations(info, found)) return QOR::ResultTypeFailed;
  info.GetVisitedInput().MergeEntities(info.GetVaryInput(), info.GetFixedRefDefPairs());
  if (const QOR::ResultType result = ProcessFoundRelations(info, found, true)) return result;
  info.GetFoundRelations().Append(found);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType RelationFinder::FindRelationsToPartners(RelationFinderInfo& info) {
  if (info.GetNextVaryInput().IsEmpty()) return QOR::ResultTypeSuccess;
  info.GetEnvironmentInput() = info.GetNextVaryInput();
  if (!SetupFindOptions(Search::All, info.GetLevel())) return QOR::ResultTypeSuccess;

  FoundRelationDataArray found(interaction_);
  if (!FindRigidBodyRelations(info, found)) return QOR::ResultTypeFailed;
  const QOR::ResultType result = ProcessFoundRelations(info, found, false);
  info.GetFoundRelations().Append(found);
  return result;
}

QOR::ResultType RelationFinder::FindTangentRelationsWithin(RelationFinderInfo& info, FoundRelationDataArray& found) {
  if (!SetupFindOptions(Search::Tangent, info.GetLevel())) return QOR::ResultTypeSuccess;
  if (!FindRigidBodyTangentRelations(info, found)) return QOR::ResultTypeFailed;
  return ProcessTangentFoundRelations(info, found, 0);
}

QOR::ResultType RelationFinder::FindRelationsForSeeds(int level, Search search, const Pairs& seeds,
                                                      RelationFinderInfo& info, std::vector<Relation*>& relations,
                                                      std::vector<int>& deferredFaces) {
  StartFromSeeds(level, seeds, info);
  info.GetDeferredEntities().clear();
  if (info.GetVaryInput().IsEmpty()) return {};
  QOR::ResultType result = info.GetEnvironmentInput().GenerateInitialJXMEnvironmentArray(&info.GetVaryInput());
  if (!result) result = FindRelationsAtLevel(search, info);
  if (!result) result = info.CreateRelations(&relations);
  if (result) return result;
  TakeDeferredFaces(info, deferredFaces);
  return {};
}

void RelationFinder::TakeDeferredFaces(RelationFinderInfo& info, std::vector<int>& deferredFaces) {
  for (const int face : info.GetDeferredEntities()) {
    if (std::ranges::find(deferredFaces, face) == deferredFaces.end()) deferredFaces.push_back(face);
    info.AddExcludedEntity(face);
  }
}

// What they are compared with is gathered once for all of a part.
QOR::ResultType RelationFinder::FindRelationsForEachSeed(int level, const Pairs& seeds, RelationFinderInfo& info,
                                                         std::vector<Relation*>& relations,
                                                         std::vector<int>& deferredFaces) {
  StartFromSeeds(level, seeds, info);
  Pairs varied = info.GetVaryInput().GetEntities();
  // Most are edges and vertices of a face, and nothing is asked of these.
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::erase_if(varied, [&, areEdgesWanted = AreEdgesWanted(level)](const RefDefPair& seed) {
    return kernel.EntityIsVertex(seed.entity) || (!areEdgesWanted && kernel.EntityIsEdge(seed.entity));
  });
  QORPart part;
  for (const RefDefPair& seed : varied) {
    info.GetVaryInput().ClearData();
    info.GetNextVaryInput().ClearData();
    info.GetDeferredEntities().clear();
    info.GetVaryInput().AddEntity(seed);
    if (const QORPart own(interaction_, seed.entity); own.IsNull() || !(own == part)) {
      part = own;
      info.GetBlendSearch() = {};
      info.GetEnvironmentInput().ClearData();
      const QOR::ResultType gathered =
          info.GetEnvironmentInput().GenerateInitialJXMEnvironmentArray(&info.GetVaryInput());
      if (gathered) return gathered;
    }
    if (const QOR::ResultType result = FindRelationsAtLevel(Search::All, info)) return result;
    TakeDeferredFaces(info, deferredFaces);
  }
  return info.CreateRelations(&relations);
}

QOR::ResultType RelationFinder::FindEquivalentRelationsForSeeds(int level, const Pairs& seeds, RelationFinderInfo& info,
                                                                std::vector<Relation*>& relations) {
  StartFromSeeds(level, seeds, info);
  if (info.GetVaryInput().IsEmpty()) return {};
  FoundRelationDataArray found(interaction_);
  QOR::ResultType result = FindTangentRelationsWithin(info, found);
  if (!result) result = RelationClassFinder(interaction_).FindEquivalentRelationsWithin(level, seeds, info, found);
  info.GetFoundRelations().Append(found);
  return result ? result : info.CreateRelations(&relations);
}

}  // namespace VOVERAD019
