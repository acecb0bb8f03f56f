// What round faces are related to, asked for many at once.

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "relations/BlendSearch.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {
namespace {

constexpr std::size_t kSearchedTogether = 128;  // bounds what is found at a time

}  // namespace

// A relation to a blend counts only between cylinders: other blends are left out. Bodies give way to their faces.
RelationFinderInputData RelationFinder::GetSurroundingsOfBlends(const RelationFinderInputData& environment) const {
  RelationFinderInputData surroundings(interaction_);
  BXUtils& kernel = interaction_->GetBXUtils();
  double radius = 0;
  for (const RefDefPair& pair : environment.GetEntities()) {
    if (kernel.EntityGetClass(pair.entity) != EntityClass::Body) {
      surroundings.AddEntity(pair);
      continue;
    }
    for (const int face : QORBody::FromTag(pair.entity).GetFaces(interaction_->GetInterfaceVersion(), true)) {
      const bool isOtherBlend = IsGeneralSurfaceFace(face) && interaction_->Model()->EntityGetBlendRadius(face, radius);
      if (!isOtherBlend) surroundings.AddEntity({face, pair.instance});
    }
  }
  return surroundings;
}

void RelationFinder::FindRelationsOfBlend(int face, RelationFinderInfo& info, BlendSearch& search,
                                          FoundRelationDataArray& found) {
  const RelationFinderInputData& visited = info.GetVisitedInput();
  RelationFinderInputData vary(interaction_);
  vary.AddInstancedEntity(face, info.GetEnvironmentInput(), visited);
  if (vary.IsEmpty()) return;
  if (const auto known = search.known.find(face);
      known == search.known.end() || known->second.from != vary.GetEntities()) {
    std::vector<int> faces{face};
    const auto self = std::ranges::find(search.faces, face);
    for (auto next = self; next != search.faces.end() && faces.size() < kSearchedTogether; ++next) {
      if (next != self) faces.push_back(*next);
    }
    SearchAround(faces, info, search);
  }
  for (const JXMFoundRelationship& relationship : search.known[face].found) {
    if (visited.Contains(PairOf(relationship.ends[1]))) continue;
    const FoundRelationData relation(interaction_, relationship, info.GetLevel());
    if (IsValidReferenceCombination(relation)) found.Add(relation);
  }
  search.known.erase(face);
}

// The first face, and those others that stand where it does.
void RelationFinder::SearchAround(const std::vector<int>& faces, RelationFinderInfo& info, BlendSearch& search) {
  if (!search.surroundings) search.surroundings = GetSurroundingsOfBlends(info.GetEnvironmentInput());
  RelationFinderInputData all(interaction_), environment = *search.surroundings;
  search.known.clear();
  std::optional<RelationFinderInputData::Level> levelOfFirst;
  for (const int face : faces) {
    RelationFinderInputData vary(interaction_);
    vary.AddInstancedEntity(face, info.GetEnvironmentInput(), info.GetVisitedInput());
    if (!levelOfFirst) levelOfFirst = vary.GetEnvironmentType();
    if (vary.GetEnvironmentType() != *levelOfFirst) continue;
    search.known[face].from = vary.GetEntities();
    for (const RefDefPair& pair : vary.GetEntities()) all.AddEntity(pair);
  }
  SetInputEnvironmentTypes(all, environment);

  DimSys& dimSys = interaction_->GetSolver()->GetDimSys();
  for (const bool isWithin : {false, true}) {
    JXMFindRelationsOptions options = info.GetFindRelationsOptions();
    options.within = isWithin;
    std::vector<JXMFoundRelationship> found;
    dimSys.FindRelationships(PointersOf(all), PointersOf(environment), PointersOf(info.GetVisitedInput()), options,
                             info.GetLevel(), found);
    for (JXMFoundRelationship& relationship : found) {
      if (relationship.ends[0].entity == relationship.ends[1].entity) continue;
      search.known[relationship.ends[0].entity].found.push_back(relationship);
      if (!isWithin) continue;
      std::swap(relationship.ends[0], relationship.ends[1]);
      search.known[relationship.ends[0].entity].found.push_back(relationship);
    }
  }
}

}  // namespace VOVERAD019
