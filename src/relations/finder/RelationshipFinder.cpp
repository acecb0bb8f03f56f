/*
 * Prepares an interaction's relationship finder for a find and settles whether earlier results
 * survive into it. The constructor and SetInteraction tie the geometric finder and the redundant
 * data manager to this object. Initialise then weighs the new options against the known ones, adds
 * the wish of the update manager, and hands one verdict to both helpers, so that they forget or
 * keep together. A QuestionOfNow exchanges the geometric finder for a temporary one during its
 * lifetime.
 */
#include "relations/finder/RelationshipFinder.h"

#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

RelationshipFinder::RelationshipFinder()
    : geometricFinder_(std::make_unique<GeometricFinder>()),
      redundantDataManager_(std::make_unique<RedundantDataManager>()),
      knownOptions_(std::make_unique<GeometricFindOptions>(nullptr)) {
  geometricFinder_->SetRelationshipFinder(this);
}

RelationshipFinder::~RelationshipFinder() = default;

void RelationshipFinder::SetInteraction(Interaction* interaction) {
  interaction_ = interaction;
  geometricFinder_->SetInteraction(interaction);
  redundantDataManager_->SetInteraction(interaction);
}

bool RelationshipFinder::IsInteractionsOwn() const {
  // A finder can have an interaction without being the one that the interaction hands out; it then
  // leaves the found levels and the update manager's flag alone.
  return interaction_ && &interaction_->GetRelationshipFinder() == this;
}

// Undo can take back what was told.
void RelationshipFinder::SetRollableState(const RollableState& state) {
  rollable_ = state;
  configureWalks_ = {};
}

// What earlier finds have found is kept for the same options, unless the update manager has asked for a fresh start.
void RelationshipFinder::Initialise(const GeometricFindOptions& options, bool findsObjects) {
  options_ = &options;
  configureSeeds_ = {};
  if (IsInteractionsOwn() && findsObjects) {
    NonPersistentObjectManager& objects = interaction_->GetNonPersistentObjectManager();
    objects.ClearFoundLevels();
    objects.AddPreFindObjects();
  }
  SetRollableState({});
  redundantPairOwners_.clear();

  // The comparison must come before CopyTo, which overwrites the known options; afterwards they
  // would match whatever was asked.
  bool clear = !HasFoundWith(options);
  options.CopyTo(*knownOptions_);
  if (interaction_ && (interaction_->GetUpdateManager() || interaction_->CreateUpdateManager())) {
    UpdateManager& updates = *interaction_->GetUpdateManager();
    clear |= updates.GetClearGeometricFinderCacheBeforeConfigure();
    // A search for what was missed knows nothing yet; the wish is for the interaction's own finder.
    if (IsInteractionsOwn()) updates.SetClearGeometricFinderCacheBeforeConfigure(false);
  }
  geometricFinder_->Initialise(clear, options_);
  redundantDataManager_->Initialise(geometricFinder_.get(), clear);
}

bool RelationshipFinder::HasFoundWith(const GeometricFindOptions& options) const {
  return knownOptions_->HasChoicesOf(options);
}

void RelationshipFinder::ClearFoundRelationships() {
  configureWalks_ = {};
  geometricFinder_->Clear();
  redundantDataManager_->Clear();
  redundantPairOwners_.clear();
}

RelationshipFinder::QuestionOfNow::QuestionOfNow(RelationshipFinder& finder)
    : finder_(finder), known_(std::make_unique<GeometricFinder>(finder.interaction_, true, true)) {
  known_->SetRelationshipFinder(&finder);
  // After this swap known_ holds the earlier finder, and whoever asks for the geometric finder
  // gets the fresh one.
  finder_.geometricFinder_.swap(known_);
}

// Swapping again restores the earlier finder; the temporary one then dies with known_.
RelationshipFinder::QuestionOfNow::~QuestionOfNow() { finder_.geometricFinder_.swap(known_); }

bool RelationshipFinder::DoIO(SnapshotXMLIO& io, bool& isPresent) {
  const SnapshotXMLElementScope element(io, "RelationshipFinder");
  isPresent = static_cast<bool>(element);
  // A missing element is no failure when reading, but it is one when writing.
  return isPresent ? interaction_->GetNonPersistentObjectManager().DoIOContents(io) : io.IsReading();
}

}  // namespace VOVERAD019
