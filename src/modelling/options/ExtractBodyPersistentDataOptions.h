#pragma once

#include <set>

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct ExtractRelationsOptions;

struct ExtractBodyPersistentDataSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeExtractBodyPersistentDataOptions;
  static constexpr const char* kElement = "ExtractBodyPersistentDataOptions";

  bool storeRelations = true;
  std::set<QOR::BodyPersistentDataType> retained;  // stay on the body

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const ExtractBodyPersistentDataSettings&, int) const { return 0; }

  ExtractRelationsOptions GetKYMOptions() const;
};

// What becomes of the toolkit's relations when they are taken off a body.
class ExtractBodyPersistentDataOptions
    : public OptionsObject<ExtractBodyPersistentDataOptions, ExtractBodyPersistentDataSettings> {
 public:
  explicit ExtractBodyPersistentDataOptions(Interaction* interaction) : OptionsObject(interaction) {}

  void SetStoreRelations(bool store) { EditSettings().storeRelations = store; }  // not undone
  bool GetRetainDataType(QOR::BodyPersistentDataType type) const { return GetSettings().retained.contains(type); }
  void SetRetainDataType(QOR::BodyPersistentDataType type, bool retain);
};

}  // namespace VOVERAD019
