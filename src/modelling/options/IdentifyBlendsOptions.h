#pragma once

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct KYMIdentifyBlendsOptions;

struct IdentifyBlendsSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeIdentifyBlendsOptions;
  static constexpr const char* kElement = "IdentifyBlendsOptions";

  bool identifyLabelledBlends = true;
  bool identifyUnLabelledBlends = true;  // known by their geometry alone
  bool useRadiusRatioForMutualDependency = false;
  QOR::IdentifyBlendsOptimiseChainType optimiseChainType = QOR::IdentifyBlendsOptimiseChainTypeNo;
  QOR::BlendRecognitionMethod blendRecognitionMethod = QOR::BlendRecognitionMethodNormal;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const IdentifyBlendsSettings& other, int mode) const;
  bool operator==(const IdentifyBlendsSettings& other) const = default;
};

// How the host wants blends to be identified.
class IdentifyBlendsOptions : public OptionsObject<IdentifyBlendsOptions, IdentifyBlendsSettings> {
 public:
  explicit IdentifyBlendsOptions(Interaction* interaction) : OptionsObject(interaction) {}

  template <class T>
  void Set(T IdentifyBlendsSettings::*setting, T value) {
    if (GetSettings().*setting != value) ChangeSettings().*setting = value;
  }
  // Leaves what the host has no say in.
  void GetOptions(KYMIdentifyBlendsOptions& options) const;
};

}  // namespace VOVERAD019
