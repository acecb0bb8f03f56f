#pragma once

#include <vector>

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct EditChamfersSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeEditChamfersOptions;
  static constexpr const char* kElement = "EditChamfersOptions";

  std::vector<int> rechamferFaces;  // further chamfers that are made again
  std::vector<int> reblendFaces;
  bool maintainShell = true;  // faces that keep their distance from the chamfers go along

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const EditChamfersSettings& other, int mode) const;
};

// What goes along when the host changes chamfers.
class EditChamfersOptions : public OptionsObject<EditChamfersOptions, EditChamfersSettings> {
 public:
  explicit EditChamfersOptions(Interaction* interaction) : OptionsObject(interaction) {}

  template <class T>
  void Set(T EditChamfersSettings::*setting, const T& value) {
    if (GetSettings().*setting != value) ChangeSettings().*setting = value;
  }
};

}  // namespace VOVERAD019
