/*
 * Keeps what one run of the relation finder has to remember from level to level, and answers from
 * it what is fixed, what is a chamfer and what was found before. The constructor reads the options
 * of the host once, in the form in which they are handed to the constraint library. After that the
 * questions go two ways: to the configure manager where there is one, and otherwise to the sets of
 * this object or to the model. Found relations gather while the levels run, and CreateRelations
 * makes relations of them at the end.
 */
#include "relations/RelationFinderInfo.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019 {

RelationFinderInfo::RelationFinderInfo(Interaction* interaction, ConfigureManagerBase* configureManager)
    : interaction_(interaction),
      configureManager_(configureManager),
      varyInput_(interaction),
      environmentInput_(interaction),
      visitedInput_(interaction),
      nextVaryInput_(interaction),
      foundRelations_(interaction),
      clusters_(interaction) {
  const GeometricFindOptions& options = *BaseOf(interaction)->GetGeometricFindOptions();
  for (const Reference* const plane : options.GetSymmetryPlanes()) {
    // The library gets a symmetry plane as its surface, but a coplaxis reference below as the
    // entity itself.
    const int surface = BaseOf(interaction)->GetBXUtils().EntityGetGeometry(plane->GetEntityTag());
    options_.symmetryPlanes.push_back({surface, plane->GetInstance()});
  }
  for (const Reference* const reference : options.GetCoplaxisReferences()) {
    options_.coplaxisReferences.push_back({reference->GetEntityTag(), reference->GetInstance()});
  }
  options_.similarMatchAxes = options.GetSimilarMatchAxes();
  options_.symmetryExact = options.GetSymmetryMatchExact();
}

// Fixed.

bool RelationFinderInfo::IsFixed(const RefDefPair& pair) const {
  // AddFixedEntity stores pairs without an instance, so in a run of its own only the body level is
  // held to be fixed.
  return configureManager_ ? configureManager_->IsRefDefPairFixed(pair) : fixedEntities_.contains(pair);
}

bool RelationFinderInfo::IsAxisFixed(const RefDefPair& pair) const {
  return configureManager_ && configureManager_->IsRefDefPairAxisFixed(pair);
}

RelationFinderInfo::PairSet RelationFinderInfo::GetFixedRefDefPairs() const {
  if (!configureManager_) return fixedEntities_;
  std::vector<RefDefPair> pairs;
  configureManager_->GetFixedRefDefPairs(pairs);
  return {pairs.begin(), pairs.end()};
}

// What was found.

bool RelationFinderInfo::IsMember(QOR::RelationType type, const RefDefPair& pair) const {
  // Looked up with find, since indexing would add an empty set for a type that was never met.
  const auto members = members_.find(type);
  return members != members_.end() && members->second.contains(pair);
}

void RelationFinderInfo::AddAcceptedEntities(const FoundRelationData& relation) {
  if (!relation.IsWanted()) return;
  for (const RefDefPair& end : relation.GetEnds()) {
    // An end that is not used has entity 0, which must not count as accepted.
    if (end.entity) acceptedEntities_.insert(end.entity);
  }
}

bool RelationFinderInfo::FaceIsChamfer(int face) const {
  return configureManager_ ? configureManager_->IsChamfer(face) : BaseOf(interaction_)->Model()->FaceIsChamfer(face);
}

bool RelationFinderInfo::FaceClusterHasChamfer(int face) {
  return std::ranges::any_of(clusters_.GetClusterFaces(face), [this](int other) { return FaceIsChamfer(other); });
}

bool RelationFinderInfo::IsEquivalentToRelaxedRelation(const FoundRelationData& relation) {
  // Without a manager nothing is relaxed, and the clusters are not even searched.
  return configureManager_ &&
         std::ranges::any_of(relation.FindExistingRelations(clusters_),
                             [this](Relation* existing) { return configureManager_->IsRelationRelaxed(existing); });
}

QOR::ResultType RelationFinderInfo::CreateRelations(std::vector<Relation*>* relations) {
  return foundRelations_.CreateRelations(clusters_, relations);
}

}  // namespace VOVERAD019
