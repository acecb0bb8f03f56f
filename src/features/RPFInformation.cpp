/*
 * Gathers and checks the host's answer about the tool body for one feature. The target feature has
 * to be set first, since its labels and counts are what the tool is checked against; the tool body
 * comes next and brings its own labels, and only then can labels be paired, as both ends must be
 * known. Everything lies in one State struct, so copying and restoring take it whole. The setters
 * and clearing methods here call NotifyModified before they write.
 */
#include "features/RPFInformation.h"

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

RPFInformation::RPFInformation(Interaction* interaction, bool mayChangeFaceCount)
    : Object(interaction, QOR::ObjectTypeRPFInformation) {
  state_.mayChangeFaceCount = mayChangeFaceCount;
}

RPFInformation* RPFInformation::Create(Interaction* interaction, bool mayChangeFaceCount) {
  auto* const information = new RPFInformation(interaction, mayChangeFaceCount);
  // Comes after construction is complete. Copies made by Clone do not pass through here.
  information->NotifyCreated();
  return information;
}

RollableReference RPFInformation::Clone() const { return FillCopy(new RPFInformation(nullptr, false)); }

void RPFInformation::CopyStateTo(RollableEntity& target) const {
  Object::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<RPFInformation*>(&target)) copy->state_ = state_;
}

void RPFInformation::RestoreStateFrom(const RollableEntity& source) {
  Object::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const RPFInformation*>(&source)) state_ = copy->state_;
}

void RPFInformation::SetTargetFeature(int feature) {
  // Setting the same feature again neither notifies nor reads its labels anew.
  if (feature == state_.targetFeature) return;
  NotifyModified();
  state_.targetFeature = feature;
  if (feature) state_.targetLabels = GetLabels(feature);
}

// Those of its siblings too.
std::set<int> RPFInformation::GetLabels(int feature) const {
  std::vector<int> topologies, labels;
  KYMUtils::AskFeatureTopols(feature, *BaseOf(GetInteraction())->GetFeatureMultipleBodyParameters(feature), topologies,
                             labels);
  // The set merges equal labels, which is what lets SetToolBody detect them by comparing sizes.
  return {labels.begin(), labels.end()};
}

QOR::ResultType RPFInformation::SetToolBody(const QORBody& tool) {
  int toolFeature = 0;
  // Success is the zero code, so any refusal leaves here, before the notification and the first
  // write.
  if (const QOR::ResultType refusal = CheckToolBody(tool, toolFeature)) return refusal;
  InteractionBase& interaction = *BaseOf(GetInteraction());
  NotifyModified();
  state_.toolLabels = GetLabels(toolFeature);
  const int topologies = KYMUtils::AskFeatureTopolsWithRoles(interaction.GetInterfaceVersion(), toolFeature,
                                                             *interaction.GetFeatureMultipleBodyParameters(tool),
                                                             nullptr, nullptr, nullptr);
  // Each topology needs a label of its own. If two of 6 topologies share one, the set holds 5 and
  // the tool is refused.
  if (static_cast<int>(state_.toolLabels.size()) != topologies) {
    state_.toolLabels.clear();
    return QOR::ResultTypeLabelUnknown;
  }
  state_.toolBody = tool;
  interaction.BodyAdded(tool);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType RPFInformation::CheckToolBody(const QORBody& tool, int& toolFeature) const {
  InteractionBase& interaction = *BaseOf(GetInteraction());
  const QOR::Version version = interaction.GetInterfaceVersion();
  if (!tool.IsBody() || tool.GetPartition() != interaction.GetQORPartition(true) || !tool.IsSheetBody()) {
    return QOR::ResultTypeGeometryUnfit;
  }
  FeatureMultipleBodyParameters& toolSiblings = *interaction.GetFeatureMultipleBodyParameters(tool);
  std::vector<int> features;
  tool.FindFeatures(0, toolSiblings, features);
  const int target = state_.targetFeature;
  // The size is tested first, so front() is never called on an empty list. The features are
  // matched by their identifiers, not by the integers that refer to them.
  if (features.size() != 1 ||
      KYMUtils::AskFeatureIdentifier(features.front()) != KYMUtils::AskFeatureIdentifier(target)) {
    return QOR::ResultTypeTooManyLabels;
  }
  toolFeature = features.front();

  int topologies = 0, unders = 0, toolTopologies = 0, toolUnders = 0;
  KYMUtils::AskFeatureCanonicalCounts(version, target, *interaction.GetFeatureMultipleBodyParameters(target),
                                      topologies, unders);
  KYMUtils::AskFeatureCanonicalCounts(version, toolFeature, toolSiblings, toolTopologies, toolUnders);
  // Only this test depends on the flag: a target with 4 topologies and a tool with 6 pass when the
  // face count may change. The unders must agree in either case.
  if (!state_.mayChangeFaceCount && topologies != toolTopologies) return QOR::ResultTypeLabelCountWrong;
  if (unders != toolUnders) return QOR::ResultTypeUndersInvalid;
  // A sheet that is not a single region can still pass if the feature accounts for all its faces:
  // 6 topologies fit a body of 6 faces, but not one of 7.
  const bool isWhole =
      tool.IsSingleRegionSheet(version) || toolTopologies == static_cast<int>(tool.GetFaces(version).size());
  return isWhole ? QOR::ResultTypeSuccess : QOR::ResultTypeGeometryUnfit;
}

QOR::ResultType RPFInformation::SetTargetToToolLabelRelationship(int targetLabel, int toolLabel,
                                                                 QOR::RPFLabelRelationshipType type) {
  if (!state_.targetLabels.contains(targetLabel) || !state_.toolLabels.contains(toolLabel)) {
    return QOR::ResultTypeLabelUnknown;
  }
  if (type != QOR::RPFLabelRelationshipTypeSame) return QOR::ResultTypeNotAllowed;
  NotifyModified();
  // emplace keeps an existing entry: after (3, 10), a call with (3, 12) leaves 10 in place and
  // answers Repeated. Only the target label is unique, so several of them may share a tool label.
  const bool isNew = state_.targetToToolLabel.emplace(targetLabel, toolLabel).second;
  return isNew ? QOR::ResultTypeSuccess : QOR::ResultTypeRepeated;
}

void RPFInformation::ClearRelationshipData() {
  NotifyModified();
  state_.targetToToolLabel.clear();
}

QOR::ResultType RPFInformation::SetTargetLabelToolShell(int label, int shell) {
  // Only the label is checked; the shell is stored as given.
  if (!state_.targetLabels.contains(label)) return QOR::ResultTypeLabelUnknown;
  NotifyModified();
  const bool isNew = state_.targetLabelToolShell.emplace(label, shell).second;
  return isNew ? QOR::ResultTypeSuccess : QOR::ResultTypeRepeated;
}

void RPFInformation::ClearShellData() {
  NotifyModified();
  state_.targetLabelToolShell.clear();
}

int RPFInformation::GetTargetToToolLabelRelationship(int targetLabel, QOR::RPFLabelRelationshipType& type,
                                                     QOR::ResultType& result) const {
  const auto found = state_.targetToToolLabel.find(targetLabel);
  result = found == state_.targetToToolLabel.end() ? QOR::ResultTypeNotFound : QOR::ResultTypeSuccess;
  // Without an entry the caller's type stays as it was.
  if (result) return 0;
  type = {};
  return found->second;
}

int RPFInformation::GetTargetLabelToolShell(int label, QOR::ResultType& result) const {
  const auto found = state_.targetLabelToolShell.find(label);
  result = found == state_.targetLabelToolShell.end() ? QOR::ResultTypeNotFound : QOR::ResultTypeSuccess;
  return result ? 0 : found->second;
}

void RPFInformation::Clear() {
  NotifyModified();
  // The right side is built before the assignment, so the flag is read from the old state and
  // survives. All else returns to its default, forceRemoveRecreate included.
  state_ = {.mayChangeFaceCount = state_.mayChangeFaceCount};
}

}  // namespace VOVERAD019
