#include "api/EntryScope.h"

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "api/HostCall.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {

EntryScope::EntryScope(const QOR::EntryHandle& handle, QOR::ResultType& result, QOR::ResultType withoutInteraction)
    : interaction_(HostCall::FindInteraction(handle.interactionTag)),
      result_(&result),
      keepsTrackingData_(handle.keepTrackingData) {
  if (!interaction_) Refuse(withoutInteraction);
  Begin(handle);
}

EntryScope::EntryScope(const QOR::EntryHandle& handle)
    : interaction_(HostCall::FindInteraction(handle.interactionTag)),
      result_(nullptr),
      keepsTrackingData_(handle.keepTrackingData) {
  Begin(handle);
}

void EntryScope::Begin(const QOR::EntryHandle& handle) {
  if (!interaction_) return;
  HostCall::Concerns(interaction_);
  QOR::StaticData::SetCodePositionReached(QOR::CodePositionEntry);
  BaseOf(interaction_)->GetTrackingManager()->BeginTrackingScope(!handle.keepTrackingData, handle.trackCall);
}

EntryScope::~EntryScope() {
  given_.resize(givenBefore_);
  if (!interaction_) return;
  TrackingManager& tracking = *BaseOf(interaction_)->GetTrackingManager();
  AnswerScope::TidyUp([&] { tracking.EndTrackingScope(); });
  if (tracking.IsInteractionOver()) {
    HostCall::Forget(interaction_);
    BaseOf(interaction_)->Destroy();
  }
}

bool EntryScope::IsStaged() const {
  const bool isStaged = BaseOf(interaction_)->IsOperationSet();
  if (isStaged) Refuse(QOR::ResultTypeOperationStaged);
  return isStaged;
}

bool EntryScope::IsCalledBack() const {
  const bool isCalledBack = BaseOf(interaction_)->GetTrackingManager()->IsCalledBack();
  if (isCalledBack) Refuse(QOR::ResultTypeNotAllowed);
  return isCalledBack;
}

bool EntryScope::IsGiven(const OptionsObjectBase& options) { return std::ranges::count(given_, &options) > 0; }

Interaction* FindInteraction(const QOR::Interface& iface, QOR::ResultType& result) {
  Interaction* const interaction = HostCall::FindInteraction(iface.GetTag());
  if (!interaction) result = QOR::ResultTypeNotFound;
  return interaction;
}

}  // namespace VOVERAD019
