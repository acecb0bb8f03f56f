#pragma once

#include <vector>

#include "features/blends/BlendDataUnit.h"
#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct DeleteFacesSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeDeleteFacesOptions;
  static constexpr const char* kElement = "DeleteFacesOptions";

  // What a blend ends at when its end goes.
  struct BlendCap {
    int blend = 0;  // one of the blend faces
    int cappingEntity = 0;
    bool isKept = false;
  };

  bool allowNegated = false;
  bool reportMethods = false;
  QOR::DeleteFacesOptionsHealAction healAction = QOR::DeleteFacesOptionsHealActionAuto;
  QOR::BlendRecognitionMethod blendRecognitionMethod = QOR::BlendRecognitionMethodNormal;
  bool includeDependentBlends = true;
  std::vector<int> blendFaces;
  std::vector<int> mappings;  // each with its method
  std::vector<int> methods;
  std::vector<BlendCap> blendCaps;
  std::vector<int> cappingSurfaces;
  std::vector<std::vector<int>> cappedFaces;  // by each surface
  std::vector<BlendDataUnit> blendData;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const DeleteFacesSettings& other, int mode) const;
};

// How faces are deleted, and what becomes of the hole and of the blends around it.
class DeleteFacesOptions : public OptionsObject<DeleteFacesOptions, DeleteFacesSettings> {
 public:
  explicit DeleteFacesOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // The bodies of blends are known to the interaction from now on.
  void SetBlendFaces(const std::vector<int>& faces);
  void SetBlendCaps(const std::vector<DeleteFacesSettings::BlendCap>& caps);
  // False, and no change, when only one of the lists is empty.
  bool SetMappings(const std::vector<int>& mappings, const std::vector<int>& methods);
  // False, and no change, unless there is a list of faces for each surface.
  bool SetCappingSurfaces(const std::vector<int>& surfaces, const std::vector<std::vector<int>>& cappedFaces);
};

}  // namespace VOVERAD019
