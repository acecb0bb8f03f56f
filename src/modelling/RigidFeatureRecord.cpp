/*
 * Has the host build the tool body of a rigid feature, and takes that body down again.
 * AskHostForToolBody prefers the replacement callback to the procedure callback, and both ways
 * fill the same record. The record can hold a body or mapping data after a failure too, so
 * EndToolBody belongs after a failed request as well as a successful one.
 */
#include "modelling/RigidFeatureRecord.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/RPFInformation.h"
#include "host/Callbacks.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"
#include "modelling/MappingData.h"

namespace VOVERAD019 {
namespace {

QOR::ResultType AskForReplacement(Interaction& interaction, int feature, bool isReplaced, RigidFeatureRecord& record) {
  InteractionBase& base = BaseOf(interaction);
  RPFInformation* const information = RPFInformation::Create(&interaction, isReplaced);
  information->SetTargetFeature(feature);
  const QOR::FeatureProcedureCallbackStatus status = base.GetReplaceToolBodyCallback()(
      base.GetTag(), feature, QORBody::BodyTagOfEntity(feature), KYMUtils::AskFeatureIdentifier(feature),
      base.GetQORPartition(true), information->GetTag());
  // Read before Destroy ends the information, and whatever the status, so that a body made before
  // a failure still reaches EndToolBody.
  record = {.data = {.targetLabelToolShell = information->GetTargetLabelToolShells(),
                     .targetToToolLabel = information->GetTargetToToolLabels()},
            .toolBody = information->GetToolBody(),
            .forceRecreate = information->GetForceRemoveRecreate()};
  information->Destroy();
  return status == QOR::FeatureProcedureCallbackStatusSuccess ? QOR::ResultTypeSuccess
                                                              : QOR::ResultTypeFeatureCallbackFailed;
}

QOR::ResultType AskForProcedure(Interaction& interaction, int feature, RigidFeatureRecord& record) {
  InteractionBase& base = BaseOf(interaction);
  const int partition = base.GetQORPartition(true);
  // The tag is in the record before the host is called, so EndToolBody can look up the mapping
  // data even if the host fails.
  record = {.data = {.mappingData = MappingData::Create(&interaction)->GetTag()}};
  int toolBody = 0;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  base.GetFeatureProcedureCallback()(base.GetTag(), feature, partition, toolBody, record.data.mappingData, result);
  // Without a body the host's own result stands, so success with a null tool body is a possible
  // answer.
  if (!QORBody::FromTag(toolBody).IsBody()) return result;
  record.toolBody = QORBody::FromTag(toolBody);
  // A body in another partition turns success into failure, while an error from the host is passed
  // on as it is. The body stays in the record for EndToolBody.
  if (!result && record.toolBody.GetPartition() != partition) return QOR::ResultTypeFailed;
  return result;
}

}  // namespace

QOR::ResultType AskHostForToolBody(Interaction& interaction, int feature, bool isReplaced, RigidFeatureRecord& record) {
  // Cleared first, so that no former answer outlives the early return below.
  record = {};
  InteractionBase& base = BaseOf(interaction);
  const bool isReplacement = base.GetReplaceToolBodyCallback();
  if (!isReplacement && !base.GetFeatureProcedureCallback()) return QOR::ResultTypeNoFeatureCallback;
  BXUtils& kernel = base.GetBXUtils();
  const int partition = kernel.SessionGetCurrentPartition();
  const QOR::ResultType result = isReplacement ? AskForReplacement(interaction, feature, isReplaced, record)
                                               : AskForProcedure(interaction, feature, record);
  kernel.PartitionSetCurrent(partition);  // the host may have left another one
  return result;
}

void EndToolBody(Interaction& interaction, RigidFeatureRecord& record) {
  InteractionBase& base = BaseOf(interaction);
  if (record.toolBody.IsBody()) record.toolBody.Delete(base.GetInterfaceVersion());
  // The replacement way sets no mapping data, so finding none is no error.
  TaggedEntity* const mapping = base.GetTagManager()->FindTaggedEntityFromTag(record.data.mappingData);
  if (mapping) mapping->Destroy();
  record = {};
}

}  // namespace VOVERAD019
