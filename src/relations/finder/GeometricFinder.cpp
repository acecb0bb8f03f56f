/*
 * Governs the life of a finder: it builds the cache and the finders for single types, readies them
 * for each find, empties them and answers questions about what the cache holds. Initialise has to
 * run with options before a find, and runs from the constructor when there is an interaction.
 * Clear and Initialise both keep the present scope, which a raw pointer into the map of scopes
 * refers to.
 */
#include "relations/finder/GeometricFinder.h"

#include <algorithm>

#include "interaction/Interaction.h"
#include "relations/FoundRelationshipInformation.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/CoplaxisFinder.h"
#include "relations/finder/GeometricFinderBodies.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/LiesOnFinder.h"
#include "relations/finder/OffsetFinder.h"
#include "relations/finder/RelationQuery.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/SymmetryFinder.h"
#include "relations/finder/TangentAtEdgeFinder.h"

namespace VOVERAD019 {

GeometricFinder::GeometricFinder(Interaction* interaction, bool excludesEditedPatterns, bool isTemporary)
    : interaction_(interaction),
      cache_(std::make_unique<GeometricFinderCache>(interaction)),
      isTemporary_(isTemporary),
      excludesEditedPatterns_(excludesEditedPatterns),
      scope_(&scopes_[{}]),
      coplaxisFinder_(std::make_unique<CoplaxisFinder>(*this)),
      symmetryFinder_(std::make_unique<SymmetryFinder>(*this)),
      tangentAtEdgeFinder_(std::make_unique<TangentAtEdgeFinder>(*this)),
      offsetFinder_(std::make_unique<OffsetFinder>(*this)),
      liesOnFinder_(std::make_unique<LiesOnFinder>(*this)) {
  // This waits for the body because Initialise uses the cache and all the finders built above.
  // Without an interaction the options stay null until someone calls Initialise.
  if (interaction_) Initialise(false, interaction_->GetGeometricFindOptions());
}

GeometricFinder::~GeometricFinder() {
  FoundRelationshipInformation* const information =
      interaction_ ? BaseOf(interaction_)->GetFoundRelationshipInformation() : nullptr;
  // The information of the interaction may still refer to this finder and would be left with a
  // dangling pointer.
  if (information) information->ForgetGeometricFinder(this);
}

void GeometricFinder::SetInteraction(Interaction* interaction) {
  interaction_ = interaction;
  cache_->SetInteraction(interaction);
}

void GeometricFinder::Initialise(bool clear, const GeometricFindOptions* options) {
  if (clear) Clear();
  // The options must not be null, as they are dereferenced below.
  options_ = options;
  // Entries are told apart by address, and the present one must survive, or the pointer to it
  // would dangle. Erasing others leaves it in place, since map nodes do not move.
  std::erase_if(scopes_, [this](const auto& entry) { return &entry.second != scope_; });
  scope_->reachable.clear();
  // Setup does nothing while the level stays the same, so without this reset new options would go
  // unnoticed if the level was On before.
  levelOne_.reset();
  SetupFindOptions(LevelOne::On);

  coplaxisFinder_->Initialise();
  symmetryFinder_->Initialise(*options_);
  tangentAtEdgeFinder_->Clear();
  offsetFinder_->Initialise(*options_);
  liesOnFinder_->Clear();

  cache_->ClearFoundObjects();
  // With nothing left in the cache, the information of the interaction is dropped too, but a
  // temporary finder leaves it alone.
  if (cache_->GetFoundRelationships().empty() && !isTemporary_ && interaction_) {
    interaction_->DestroyFoundRelationshipInformation();
  }
}

void GeometricFinder::Clear() {
  cache_->Clear();
  bodyEntities_.clear();
  std::erase_if(scopes_, [this](const auto& entry) { return &entry.second != scope_; });
  *scope_ = {};  // made anew, it would take memory, and interactions end through here
  bodyOfEntity_.clear();

  coplaxisFinder_->Clear();
  symmetryFinder_->Clear();
  tangentAtEdgeFinder_->Clear();
  offsetFinder_->Clear();
  liesOnFinder_->Clear();

  // An interaction can be served by other finders than its own; clearing one of those must not
  // destroy the information.
  const bool isInteractionsOwn = interaction_ && interaction_->GetRelationshipFinder().GetGeometricFinder() == this;
  if (isInteractionsOwn) interaction_->DestroyFoundRelationshipInformation();
}

void GeometricFinder::ClearFoundObjects() { cache_->ClearFoundObjects(); }

RelationQuery* GeometricFinder::GetRelationQuery() {
  // Made on first demand and then kept. A call without an interaction stores nothing, so a later
  // one can still succeed.
  if (!relationQuery_ && interaction_) relationQuery_ = std::make_unique<RelationQuery>(interaction_);
  return relationQuery_.get();
}

const GeometricFinder::Relationships& GeometricFinder::GetFoundRelationships() const {
  return cache_->GetFoundRelationships();
}

GeometricFinder::Relationships GeometricFinder::GetRejectedFoundRelationships(const RefDefPair& pair) const {
  const FoundRelationshipData* const record = cache_->GetFoundRelationshipData(pair);
  // A pair without a record gives an empty list, the same as one with nothing rejected.
  return record ? record->GetRejectedRelationships() : Relationships();
}

bool GeometricFinder::IsRefDefPairCompleted(const RefDefPair& pair) const {
  return cache_->IsRefDefPairCompleted(pair);
}

bool GeometricFinder::IsRefDefPairCompletedForRelationshipType(const RefDefPair& pair, Type type) const {
  return cache_->IsRefDefPairCompletedForRelationshipType(pair, type);
}

bool GeometricFinder::AreMembersInRejectedRelationshipOfType(const FoundRelationshipMember& a,
                                                             const FoundRelationshipMember& b, Type type) const {
  // The first pair of a member stands for all of it; a member without pairs has no rejected
  // relationships, so the answer is false.
  const auto getRejected = [this](const FoundRelationshipMember& member) {
    const Pairs pairs = member.GetRefDefPairs();
    return pairs.empty() ? Relationships() : GetRejectedFoundRelationships(pairs.front());
  };
  const Relationships others = getRejected(b);
  // Both members must be in the very same relationship, compared by pointer. If a was rejected in
  // R1 and R2, and b in R2 and R3, only R2 counts, and only if it has the wanted type.
  return std::ranges::any_of(getRejected(a), [&](FoundRelationship* relationship) {
    return relationship->GetType() == type && std::ranges::find(others, relationship) != others.end();
  });
}

}  // namespace VOVERAD019
