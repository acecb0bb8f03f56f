#include "modelling/options/ExtractBodyPersistentDataOptions.h"

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {

bool ExtractBodyPersistentDataSettings::DoIO(SnapshotXMLIO& io) {
  bool store = storeRelations;
  if (!io.DoIO("storeRelations", store, true)) return false;
  std::vector<QOR::BodyPersistentDataType> types(retained.begin(), retained.end());
  if (io.IsReading()) types.resize(io.GetChildElementCount("RetainDataType"));
  for (QOR::BodyPersistentDataType& type : types) {
    const SnapshotXMLElementScope element(io, "RetainDataType");
    if (!element || !io.DoIOEnum("dataType", type)) return false;
  }
  retained = {types.begin(), types.end()};
  storeRelations = store;
  return true;
}

ExtractRelationsOptions ExtractBodyPersistentDataSettings::GetKYMOptions() const {
  ExtractRelationsOptions options{.store = storeRelations, .keptTypes = {}};
  for (const QOR::BodyPersistentDataType type : retained) options.keptTypes.push_back(int(KYM::Relation::Blend) + type);
  return options;
}

void ExtractBodyPersistentDataOptions::SetRetainDataType(QOR::BodyPersistentDataType type, bool retain) {
  if (retain == GetRetainDataType(type)) return;
  if (retain) {
    ChangeSettings().retained.insert(type);
  } else {
    ChangeSettings().retained.erase(type);
  }
}

}  // namespace VOVERAD019
