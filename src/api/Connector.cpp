#include "api/Connector.h"

#include "api/OptionEntries.h"

namespace VOVERAD019::Implementation {

QOR_OPTION(Interaction, ConnectorAxisType, ConnectorAxisType, ConnectorAxisTypeDefault)

int BodyFindJointsById(EntryHandle& handle, int body, int identifier, Array<int>* joints, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  std::vector<int> found;
  const int count = QORBody::FromTag(body).FindJointsById(entry->GetInterfaceVersion(), identifier,
                                                          joints ? &found : nullptr, &result);
  ToHost(found, joints);
  return count;
}

}  // namespace VOVERAD019::Implementation
