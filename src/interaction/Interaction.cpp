/*
 * Builds and takes down an interaction, and makes and deletes the kernel items behind entity tags.
 * The base constructor makes its managers unattached; the derived constructor then gets a tag,
 * starts rollback and tracking, and connects the managers that need the interaction. Destroy stops
 * tracking and rollback, and the destructor clears finders, objects and tag before it deletes the
 * partition. trackingManager_ doubles as a sign of state: while it is null, DeleteEntityTag leaves
 * the items alone.
 */
#include "interaction/Interaction.h"

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/InfoCollector.h"
#include "diagnostics/TestAttributeCollector.h"
#include "diagnostics/UnitAccessData.h"
#include "host/StaticData.h"
#include "interaction/InteractionState.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/SolutionChangeDataRollable.h"
#include "update/UpdateManager.h"
#include "update/tracking/RollbackManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {

// TaggedEntity gets a null interaction because this object is one itself; GetInteraction is
// overridden to answer with the object.
InteractionBase::InteractionBase(QOR::Version version)
    : TaggedEntity(nullptr, QOR::ObjectTypeInteraction),
      state_(std::make_unique<InteractionState>()),
      kernel_(std::make_unique<BXUtils>()),
      infoCollector_(std::make_unique<InfoCollector>()),
      unitAccessData_(std::make_unique<UnitAccessData>()),
      selectionManager_(std::make_unique<SelectionManager>()),
      foundDataManager_(std::make_unique<FoundDataManager>()),
      nonPersistentObjects_(std::make_unique<NonPersistentObjectManager>()),
      relationFinder_(std::make_unique<RelationFinder>()),
      relationshipFinder_(std::make_unique<RelationshipFinder>()),
      profileModelUtils_(std::make_unique<ProfileModelUtils>()) {
  state_->version = version;
}

// Defaulted here and not in the class, since the types held by unique_ptr must be complete where
// they are deleted.
InteractionBase::~InteractionBase() = default;

// Converting to the base needs the full class; code that has only a forward declaration of
// Interaction can call this.
InteractionBase* BaseOf(Interaction* interaction) { return interaction; }
const InteractionBase* BaseOf(const Interaction* interaction) { return interaction; }

Interaction::Interaction(QOR::Version version) : InteractionBase(version) {
  KYMUtils::ResetFindRPFSiblingFeaturesTimer();
  // A tag of 0 throws nothing: construction goes on, and only the test attributes further down are
  // left out.
  SetTag(CreateEntityTag(this));

  // Each of these reports its own making to the ones before it.
  EnableRollback();
  trackingManager_ = std::make_unique<TrackingManager>(*this);
  NotifyCreated();
  tagManager_.reset(new TagManager(this));
  cachedSolutionChangeData_.reset(new SolutionChangeDataRollable(this));
  relationFinder_->SetInteraction(this);
  nonPersistentObjects_->SetInteraction(this);
  relationshipFinder_->SetInteraction(this);
  geometricFindOptions_.reset(new GeometricFindOptions(this));
  configureOptions_.reset(new ConfigureOptions(this));
  operationsManager_ = std::make_unique<OperationsManager>(this);
  selectionManager_->Initialise(this);
  profileModelUtils_->Initialise(this);
  foundDataManager_->SetInteraction(this);

  if (GetTag()) {
    const bool isTested = QOR::StaticData::GetCurrentTestNameIsAvailable();
    isCollectingTestAttributes_ = TestAttributeCollector::GetOrMakeTestAttributeCollector(
        isTested ? QOR::StaticData::GetCurrentTestName() : "",
        isTested ? QOR::StaticData::GetCurrentTestLocation() : "");
    IncrementTestAttribute("InteractionCount");
  }
  TagManager::AddThisUnitInteraction(this);  // last: nobody is to find one that could not be made
}

void Interaction::Destroy() {
  // Nothing of what goes now is to be recorded, and the log holds references on objects and on this.
  trackingManager_.reset();
  DisableRollback();
  TaggedEntity::Destroy();
}

Interaction::~Interaction() {
  updateManager_.reset();
  operationsManager_.reset();
  // The flag stays false when the tag was 0, so only an interaction that obtained the collector
  // releases it.
  if (isCollectingTestAttributes_) TestAttributeCollector::Get()->Release();
  TagManager::RemoveThisUnitInteraction(this);
  relationFinder_->Clear(false);
  nonPersistentObjects_->Clear(false);
  relationshipFinder_->ClearFoundRelationships();
  AnswerScope::TidyUp([this] { DestroyOwnObjects(); });
  // Without memory to take the others out of what they belong to, they just go.
  while (tagManager_->GetNumTaggedEnts() > 0) {
    // Copied by value, because the entry leaves the list before the object is released.
    const auto [tag, object] = tagManager_->GetTaggedEntities().back();
    tagManager_->RemoveTaggedEntity(tag);
    object->Release();
  }
  AnswerScope::TidyUp([this] { DeleteReferenceGroupsOfSeenBodies(); });
  AnswerScope::TidyUp([this] { DeleteOwnCornerFeatures(); });
  cachedSolutionChangeData_.reset();
  DeleteTag();
  // After the objects and the tag, whose items may lie in this partition.
  if (partition_) kernel_->PartitionDelete(partition_);
  DeleteModelDataCache();
}

// Answers 0 when there is no partition or it cannot be made current; callers have to check for it.
int InteractionBase::CreateEntityTag(void* object) {
  if (!GetQORPartition(true)) return 0;  // in any other partition the item would roll with the model
  const CurrentPartitionSwitch own(partition_);
  return own.IsThere() ? kernel_->AppitemCreate(object) : 0;
}

void InteractionBase::DeleteEntityTag(int tag) {
  if (!trackingManager_) return;  // the interaction ends, and all items go with its partition
  if (isDeferringDeletions_) {
    try {
      // The item lives on in the kernel while its tag waits here. Only when the list cannot grow
      // does control fall through to the immediate deletion.
      pendingAppitems_.push_back(tag);
      return;
    } catch (const std::bad_alloc&) {  // at once, then: objects end here
    }
  }
  kernel_->AppitemDelete(tag);
}

}  // namespace VOVERAD019
