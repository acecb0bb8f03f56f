#pragma once

#include "features/blends/KYMBlendStructs.h"
#include "modelling/options/DeleteFacesOptions.h"

namespace VOVERAD019 {

// How faces are deleted, as the toolkit takes it. The record points into this object and into the settings.
class KYMDeleteFacesOptions {
 public:
  explicit KYMDeleteFacesOptions(const DeleteFacesSettings& settings);
  KYMDeleteFacesOptions(const KYMDeleteFacesOptions&) = delete;
  KYMDeleteFacesOptions& operator=(const KYMDeleteFacesOptions&) = delete;

  KYM_FACE_delete_o_s GetOptions() const;

 private:
  const DeleteFacesSettings& settings_;
  const KYMBlendStructs blends_;
  std::vector<KYM_blend_delete_caps_s> caps_;
  std::vector<BX_ENTITY_array_s> cappedFaces_;
};

}  // namespace VOVERAD019
