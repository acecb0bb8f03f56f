#pragma once

#include <vector>

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct CutSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeCutOptions;
  static constexpr const char* kElement = "CutOptions";

  bool reportMethods = false;
  std::vector<int> mappings;  // each with its method
  std::vector<int> methods;
  QOR::CutOptionsHealAction healAction = QOR::CutOptionsHealActionAuto;
  bool includeDependentBlends = true;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const CutSettings& other, int mode) const;
};

// How faces are cut out of a body.
class CutOptions : public OptionsObject<CutOptions, CutSettings> {
 public:
  explicit CutOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // False, and no change, when only one of the lists is empty.
  bool SetMappings(const std::vector<int>& mappings, const std::vector<int>& methods);
  void SetHealAction(QOR::CutOptionsHealAction action);  // unknown ones change nothing
};

}  // namespace VOVERAD019
