// Finds for a configure, each from some seeds.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"
#include "relations/RelationClassFinder.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {
namespace {

// What is tied by its place tells its smooth neighbours at any level.
int LeastLevelOf(RelationFinder::Search search, int level) {
  using Search = RelationFinder::Search;
  // At level 3, for example, OfTied and OfCarriers give 1, while another search keeps 3.
  return search == Search::OfTied || search == Search::OfCarriers ? 1 : level;
}

}  // namespace

// The vary input stays empty when nothing is wanted, and then nothing else is gathered.
void RelationFinder::StartFromSeeds(int level, const Pairs& seeds, RelationFinderInfo& info, Search search) const {
  info.SetLevel(level, LeastLevelOf(search, level));
  // Only these three inputs are emptied here. Nothing here clears the visited input or the
  // relations already found, which later steps go on reading from the same info.
  info.GetVaryInput().ClearData();
  info.GetEnvironmentInput().ClearData();
  info.GetNextVaryInput().ClearData();
  if (IsAnythingWanted(LeastLevelOf(search, level))) info.GetVaryInput().GenerateInitialJXMVaryArray(seeds);
}

// Most are edges and vertices of a face, and nothing is asked of these.
RelationFinder::Pairs RelationFinder::SelectAskedAbout(int level, const Pairs& seeds) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  Pairs selected;
  // AreEdgesWanted is asked once, in the capture. Vertices are dropped at any level, edges only
  // where the level does not want them, and the order of the seeds is kept.
  std::ranges::copy_if(
      seeds, std::back_inserter(selected), [&, areEdgesWanted = AreEdgesWanted(level)](const RefDefPair& seed) {
        return !kernel.EntityIsVertex(seed.entity) && (areEdgesWanted || !kernel.EntityIsEdge(seed.entity));
      });
  return selected;
}

// Works in three passes: the seeds against their surroundings, the seeds against the partners this
// gave, then tangency among the partners alone. Relations are created once, at the end, so a pass
// that fails on the way returns before any is created.
QOR::ResultType RelationFinder::ExpandSeeds(int level, const Pairs& seeds, RelationFinderInfo& info,
                                            std::vector<Relation*>& relations) {
  StartFromSeeds(level, seeds, info);
  if (info.GetVaryInput().IsEmpty()) return {};
  info.GetBlendSearch().StartAnew();
  QOR::ResultType result = FindPartnersOfSeeds(info);
  if (!result) result = FindRelationsToPartners(info);
  if (result) return result;

  if (!info.GetNextVaryInput().IsEmpty()) {
    // The partners take the place of the seeds only now, because FindRelationsToPartners still
    // needs the seeds as vary input. The environment is emptied to keep the tangent search among
    // the partners.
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
  const SearchOptions options = SetupFindOptions(Search::SeedExpansion, info.GetLevel());
  if (!options.isAnythingWanted) return gathered;

  FoundRelationDataArray found(interaction_);
  if (!FindRigidBodyRelations(options, info, found)) return QOR::ResultTypeFailed;
  info.GetVisitedInput().MergeEntities(info.GetVaryInput(), info.GetFixedRefDefPairs());
  if (const QOR::ResultType result = ProcessFoundRelations(info, found, true)) return result;
  info.GetFoundRelations().Append(found);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType RelationFinder::FindRelationsToPartners(RelationFinderInfo& info) {
  if (info.GetNextVaryInput().IsEmpty()) return QOR::ResultTypeSuccess;
  // The vary input still holds the seeds, so with the partners as environment this pass compares
  // seeds with partners and nothing else.
  info.GetEnvironmentInput() = info.GetNextVaryInput();
  const SearchOptions options = SetupFindOptions(Search::All, info.GetLevel());
  if (!options.isAnythingWanted) return QOR::ResultTypeSuccess;

  FoundRelationDataArray found(interaction_);
  if (!FindRigidBodyRelations(options, info, found)) return QOR::ResultTypeFailed;
  const QOR::ResultType result = ProcessFoundRelations(info, found, false);
  info.GetFoundRelations().Append(found);
  return result;
}

// Both callers come here with an empty environment, which confines the search to the vary input.
// If no tangency is wanted, the array stays as it was and the result is success.
QOR::ResultType RelationFinder::FindTangentRelationsWithin(RelationFinderInfo& info, FoundRelationDataArray& found) {
  const SearchOptions options = SetupFindOptions(Search::Tangent, info.GetLevel());
  if (!options.isAnythingWanted) return QOR::ResultTypeSuccess;
  if (!FindRigidBodyTangentRelations(options, info, found)) return QOR::ResultTypeFailed;
  return ProcessTangentFoundRelations(info, found, 0);
}

QOR::ResultType RelationFinder::FindRelationsForSeeds(int level, Search search, const Pairs& seeds,
                                                      RelationFinderInfo& info, std::vector<Relation*>& relations,
                                                      std::vector<int>& deferredFaces) {
  // The filter needs the least level worked out here, while StartFromSeeds takes the plain level
  // and derives the least one itself. For OfTied at level 3, edges are therefore kept or dropped
  // by what level 1 wants.
  StartFromSeeds(level, SelectAskedAbout(LeastLevelOf(search, level), seeds), info, search);
  // Cleared before the early return, so that an empty search does not leave the deferred entities
  // of an earlier one behind.
  info.GetDeferredEntities().clear();
  if (info.GetVaryInput().IsEmpty()) return {};
  QOR::ResultType result = info.GetEnvironmentInput().GenerateInitialJXMEnvironmentArray(&info.GetVaryInput());
  // Must follow the gathering of the environment, whose entities it takes.
  info.GetBlendSearch().StartAt(level, info.GetEnvironmentInput().GetEntities());
  if (!result) result = FindRelationsAtLevel(search, info);
  if (!result) result = info.CreateRelations(&relations);
  if (result) return result;
  // Reached only after the relations were created, so a failed search hands over no faces and
  // excludes none.
  TakeDeferredFaces(info, deferredFaces);
  return {};
}

void RelationFinder::TakeDeferredFaces(RelationFinderInfo& info, std::vector<int>& deferredFaces) {
  for (const int face : info.GetDeferredEntities()) {
    // The list keeps its order and gains no duplicates: with 4 and 7 listed, deferred 7 and 9 give
    // 4, 7, 9. The exclusion below is made for 7 as well, and FindCandidatesBeyond takes another
    // path for an excluded face when there is a configure manager.
    if (std::ranges::find(deferredFaces, face) == deferredFaces.end()) deferredFaces.push_back(face);
    info.AddExcludedEntity(face);
  }
}

QOR::ResultType RelationFinder::FindRelationsForEachSeed(int level, const Pairs& seeds, RelationFinderInfo& info,
                                                         std::vector<Relation*>& relations,
                                                         std::vector<int>& deferredFaces) {
  StartFromSeeds(level, SelectAskedAbout(level, seeds), info);
  // A copy is needed, because FindRelationsForEachOf empties the vary input and refills it with
  // one seed at a time while this loop still walks the seeds.
  const Pairs varied = info.GetVaryInput().GetEntities();
  for (auto first = varied.begin(); first != varied.end();) {
    const QORPart part(interaction_, first->entity);
    const auto isInPart = [&](const RefDefPair& seed) {
      // Without the null test, two seeds that belong to no part could compare equal and be
      // searched together.
      return !part.IsNull() && QORPart(interaction_, seed.entity) == part;
    };
    // A batch is a run of neighbouring seeds of one part, cut off at kMostTogether. Were that 4,
    // five seeds of one part and then one of another would go as 4, 1 and 1. The search for the
    // end starts behind the first seed, so a batch has at least one and the loop moves on.
    const auto most = std::min<std::ptrdiff_t>(varied.end() - first, BlendSearch::kMostTogether);
    const auto last = std::find_if_not(first + 1, first + most, isInPart);
    if (const QOR::ResultType result = FindRelationsForEachOf({first, last}, info, deferredFaces)) return result;
    first = last;
  }
  return info.CreateRelations(&relations);
}

// They are compared with the same, and so searched together, with all that the judging of each will ask about.
QOR::ResultType RelationFinder::FindRelationsForEachOf(const Pairs& seedsOfPart, RelationFinderInfo& info,
                                                       std::vector<int>& deferredFaces) {
  RelationFinderInputData all(interaction_);
  for (const RefDefPair& seed : seedsOfPart) all.AddEntity(seed);
  info.GetEnvironmentInput().ClearData();
  const QOR::ResultType gathered = info.GetEnvironmentInput().GenerateInitialJXMEnvironmentArray(&all);
  info.GetBlendSearch().StartAt(info.GetLevel(), info.GetEnvironmentInput().GetEntities());
  const SearchOptions options = SetupFindOptions(Search::All, info.GetLevel());
  if (gathered || !options.isAnythingWanted) return gathered;
  // The types are set with a copy, so the environment kept in the info stays as it was gathered.
  RelationFinderInputData environment = info.GetEnvironmentInput();
  SetInputEnvironmentTypes(options, all, environment);
  auto found = SearchForEach(options, all, environment, info.GetVisitedInput(), info);
  if (!found) return QOR::ResultTypeFailed;

  // All blends are announced and all tangencies collected before the first seed is judged, so that
  // one call to SearchBeyond can serve the whole batch. FindTangentAtEdgeRelations then finds
  // those faces already known and need not search again.
  std::vector<FoundRelationData> tangencies;
  for (const auto& [seed, relationships] : *found) {
    for (const JXMFoundRelationship& relationship : relationships) {
      const FoundRelationData relation(interaction_, relationship, info.GetLevel());
      if (relation.MayBringBlendAlong()) AnnounceBlend(relation, info.GetBlendSearch());
      if (relation.IsTangentBetweenAdjacentFaces()) tangencies.push_back(relation);
    }
  }
  SearchBeyond(tangencies, info);

  for (const RefDefPair& seed : seedsOfPart) {
    // The state of the previous seed is dropped here, while the visited input stays and carries
    // over to the seeds that follow.
    info.GetVaryInput().ClearData();
    info.GetVaryInput().AddEntity(seed);
    info.GetNextVaryInput().ClearData();
    info.GetDeferredEntities().clear();
    FoundRelationDataArray ofSeed(interaction_);
    // A seed without relationships gets an empty list from the index operator and is still judged.
    for (const JXMFoundRelationship& relationship : (*found)[seed.entity]) {
      // Asked again here, since the search saw the visited input as it was before any seed of the
      // batch was judged.
      const bool isVisited = info.GetVisitedInput().Contains(PairOf(relationship.ends[1]));
      if (!isVisited) AddValid(relationship, info.GetLevel(), ofSeed);
    }
    // What was found for a seed is released once it has been read, so the same seed coming twice
    // in a batch would have nothing left the second time.
    found->erase(seed.entity);
    if (const QOR::ResultType result = JudgeLevel(ofSeed, info)) return result;
    // Has to happen within the loop, because the next round clears the deferred entities. The
    // faces excluded here are already excluded when the next seed is judged.
    TakeDeferredFaces(info, deferredFaces);
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType RelationFinder::FindEquivalentRelationsForSeeds(int level, const Pairs& seeds, RelationFinderInfo& info,
                                                                std::vector<Relation*>& relations) {
  StartFromSeeds(level, seeds, info);
  if (info.GetVaryInput().IsEmpty()) return {};
  FoundRelationDataArray found(interaction_);
  QOR::ResultType result = FindTangentRelationsWithin(info, found);
  // The tangencies come first, because the class finder receives the same array and can build on
  // them.
  if (!result) result = RelationClassFinder(interaction_).FindEquivalentRelationsWithin(level, seeds, info, found);
  info.GetFoundRelations().Append(found);
  return result ? result : info.CreateRelations(&relations);
}

}  // namespace VOVERAD019
