#pragma once

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct IdentifyChamfersSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeIdentifyChamfersOptions;
  static constexpr const char* kElement = "IdentifyChamfersOptions";

  bool identifyLabelledChamfers = true;
  bool identifyUnlabelledChamfers = false;  // known by their geometry alone

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const IdentifyChamfersSettings& other, int) const { return *this != other; }
  bool operator==(const IdentifyChamfersSettings& other) const = default;
};

// How the host wants chamfers to be identified.
class IdentifyChamfersOptions : public OptionsObject<IdentifyChamfersOptions, IdentifyChamfersSettings> {
 public:
  explicit IdentifyChamfersOptions(Interaction* interaction) : OptionsObject(interaction) {}

  void Set(bool IdentifyChamfersSettings::*setting, bool value) {
    if (GetSettings().*setting != value) ChangeSettings().*setting = value;
  }
};

}  // namespace VOVERAD019
