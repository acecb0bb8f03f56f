// What round faces are related to, asked for many at once.

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "relations/BlendSearch.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {
namespace {

constexpr std::size_t kMostKept = 64;  // longer answers cost as much to keep as to find again

}  // namespace

// A face that is no blend is remembered too, as an empty optional, so the model is asked once for
// each face during a search.
std::optional<double> RelationFinder::GetBlendRadius(int face, BlendSearch& search) const {
  const auto [known, isNew] = search.radii.try_emplace(face);
  double radius = 0;
  if (isNew && interaction_->Model()->EntityGetBlendRadius(face, radius)) known->second = radius;
  return known->second;
}

// A relation to a blend counts only between cylinders of different sizes: other blends are left out. Bodies give way to
// their faces.
const RelationFinderInputData& RelationFinder::GetSurroundingsOfBlends(double radius,
                                                                       const RelationFinderInputData& environment,
                                                                       BlendSearch& search) const {
  // The radius is the whole key, so one BlendSearch has to stay with one environment: another one
  // would be given the set made from the first.
  if (const auto known = search.surroundings.find(radius); known != search.surroundings.end()) return known->second;
  RelationFinderInputData surroundings(interaction_);
  for (const RefDefPair& pair : environment.GetEntities()) {
    if (interaction_->GetBXUtils().EntityGetClass(pair.entity) != EntityClass::Body) {
      // What is not a body goes in untested, blends included. Only faces reached through a body
      // are sifted below.
      surroundings.AddEntity(pair);
      continue;
    }
    for (const int face : QORBody::FromTag(pair.entity).GetFaces(interaction_->GetInterfaceVersion(), true)) {
      const std::optional<double> own = GetBlendRadius(face, search);
      // With radius 5, a blend face of radius 5 is left out, while a cylinder of radius 3 stays.
      // Radius 0 leaves out no size, only blends on general surfaces.
      const bool isLeftOut = own && (IsGeneralSurfaceFace(face) || (radius && IsEqualLinear(*own, radius)));
      if (!isLeftOut) surroundings.AddEntity({face, pair.instance});
    }
  }
  return search.surroundings.emplace(radius, std::move(surroundings)).first->second;
}

void RelationFinder::FindRelationsOfBlend(int face, RelationFinderInfo& info, BlendSearch& search,
                                          FoundRelationDataArray& found) {
  const RelationFinderInputData& visited = info.GetVisitedInput();
  RelationFinderInputData vary(interaction_);
  vary.AddInstancedEntity(face, info.GetEnvironmentInput(), visited);
  if (vary.IsEmpty()) return;
  // This reference is read again after SearchAround, which fills this entry and adds others, so
  // the map must keep its elements in place.
  BlendSearch::Answer& answer = search.known[face];
  // A new entry has an empty origin list, which differs from the non-empty vary, so it is searched
  // for as well.
  if (answer.isForgotten || answer.from != vary.GetEntities()) {
    const SearchOptions options = SetupFindOptions(Search::BlendCheck, info.GetLevel());
    if (!options.isAnythingWanted) return;
    SearchAround(face, options, info, search);
  }
  for (const JXMFoundRelationship& relationship : answer.found) {
    // The answer may come from an earlier search for another blend, with more visited since then.
    // Such ends are passed over here but stay in the kept answer.
    if (!visited.Contains(PairOf(relationship.ends[1]))) AddValid(relationship, info.GetLevel(), found);
  }
  // An answer of 65 relations is handed out and then dropped, one of 64 is kept. The entry
  // remains, so later searches for other blends do not take this face along.
  if (answer.found.size() > kMostKept) answer = {.isForgotten = true};
}

void RelationFinder::AnnounceBlend(const FoundRelationData& relation, BlendSearch& search) const {
  const int face = relation.GetToEntity();
  if (interaction_->GetBXUtils().TopolGetGeometryClass(face) == EntityClass::Cylinder) search.Announce(face);
}

// The face, and the next ones that are as large and stand where it does. A host that accepts relations itself is told
// of those between them, too.
void RelationFinder::SearchAround(int face, const SearchOptions& options, RelationFinderInfo& info,
                                  BlendSearch& search) {
  const std::optional<double> radius = GetBlendRadius(face, search);
  const bool isHostAsked = interaction_->GetGeometricFindOptions()->GetFindAcceptRelationCallback();
  // At 0 the equal blends stay in the surroundings, so that relations between them can be found
  // for the host.
  const double leftOut = isHostAsked ? 0 : radius.value_or(0);
  const RelationFinderInputData& surroundings = GetSurroundingsOfBlends(leftOut, info.GetEnvironmentInput(), search);
  RelationFinderInputData all(interaction_);
  std::optional<RelationFinderInputData::Level> levelOfFirst;
  const auto add = [&](int blend) {
    RelationFinderInputData vary(interaction_);
    vary.AddInstancedEntity(blend, info.GetEnvironmentInput(), info.GetVisitedInput());
    if (!levelOfFirst) levelOfFirst = vary.GetEnvironmentType();
    // A blend of another environment type gets no entry in known, so it is still searched for when
    // its own turn comes.
    if (vary.GetEnvironmentType() != *levelOfFirst) return;
    // Written before the search, so a blend without any result counts as answered, with an empty
    // list.
    search.known[blend] = {vary.GetEntities(), {}};
    for (const RefDefPair& pair : vary.GetEntities()) all.AddEntity(pair);
  };
  add(face);
  auto next = std::ranges::find(search.faces, face);
  // A face missing from the list is searched for alone. The limit counts instanced entities and is
  // tested before each blend, so the last one may exceed it.
  for (; next != search.faces.end() && all.GetEntities().size() < BlendSearch::kMostTogether; ++next) {
    if (!search.known.contains(*next) && GetBlendRadius(*next, search) == radius) add(*next);
  }
  const RelationFinderInputData* environment = &surroundings;
  RelationFinderInputData ofOneLevel(interaction_);
  if (surroundings.HasInstances() || all.HasInstances()) {
    // The shared surroundings are kept for later searches, so the types are set on a copy.
    ofOneLevel = surroundings;
    SetInputEnvironmentTypes(options, all, ofOneLevel);
    environment = &ofOneLevel;
  }
  const bool isAmongThem = leftOut == 0;  // blends of one size, or none of them
  if (auto found = SearchForEach(options, all, *environment, info.GetVisitedInput(), info, isAmongThem)) {
    for (auto& [blend, relationships] : *found) search.known[blend].found = std::move(relationships);
  }
}

}  // namespace VOVERAD019
