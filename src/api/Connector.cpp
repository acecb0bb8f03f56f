#include "api/Entries.h"
#include "api/OptionEntries.h"
#include "api/OptionsObjects.h"
#include "interaction/Interaction.h"
#include "sheetmetal/ConnectorOptions.h"

namespace VOVERAD019::Implementation {
namespace {

const OptionsFields<ConnectorOptions> kFields = {ResultTypeFailed};

}  // namespace

QOR_OPTION(Interaction, ConnectorAxisType, ConnectorAxisType, ConnectorAxisTypeDefault)

int BodyFindJointsById(EntryHandle& handle, int body, int identifier, Array<int>* joints, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const std::vector<int> found =
      QORBody::FromTag(body).FindJointsById(entry->GetInterfaceVersion(), identifier, &result);
  ToHost(found, joints);
  return static_cast<int>(found.size());
}

int CreateConnectorOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ConnectorOptions>(handle, result);
}

void ConnectorOptionsSetAxisOffset(EntryHandle& handle, int options, double offset, ResultType& result) {
  ChangeOptions<ConnectorOptions>(handle, result, options, ResultTypeFailed,
                                  [offset](ConnectorOptions& found) { found.SetAxisOffset(offset); });
}

double ConnectorOptionsGetAxisOffset(EntryHandle& handle, int options, ResultType& result) {
  return kFields.Get(handle, options, &ConnectorSettings::axisOffset, 0, result);
}

void ConnectorOptionsSetAxisType(EntryHandle& handle, int options, ConnectorAxisType type, ResultType& result) {
  ChangeOptions<ConnectorOptions>(handle, result, options, ResultTypeFailed,
                                  [&](ConnectorOptions& found) { result = found.SetAxisType(type); });
}

ConnectorAxisType ConnectorOptionsGetAxisType(EntryHandle& handle, int options, ResultType& result) {
  return kFields.Get(handle, options, &ConnectorSettings::axisType, ConnectorAxisTypeDefault, result);
}

}  // namespace VOVERAD019::Implementation
