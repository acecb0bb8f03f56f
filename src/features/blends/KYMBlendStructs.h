#pragma once

#include <vector>

#include "adaptors/toolkit/ToolkitResults.h"
#include "features/blends/BlendDataUnit.h"

namespace VOVERAD019 {

// Blends as the toolkit takes them. The records point into this object.
class KYMBlendStructs {
 public:
  explicit KYMBlendStructs(const std::vector<BlendDataUnit>& blends);
  KYMBlendStructs(const KYMBlendStructs&) = delete;
  KYMBlendStructs& operator=(const KYMBlendStructs&) = delete;

  const std::vector<int>& GetBlendFaces() const { return faces_; }
  const std::vector<KYM_blend_data_s>& GetRecords() const { return records_; }

 private:
  struct Lists {
    BlendDataUnit blend;
    std::vector<BX_ENTITY_array_s> unders;
    std::vector<int> orientations;
  };

  std::vector<Lists> lists_;
  std::vector<int> faces_;
  std::vector<KYM_blend_data_s> records_;
};

// What a change of faces is told of a blend.
class KYMBlendChange {
 public:
  explicit KYMBlendChange(const BlendDataUnit& blend);
  KYM_FACE_change_blend_o_s GetOptions();  // they point into this object

 private:
  double radius_ = 0;  // 0: as it is
  std::vector<int> unders_;
  std::vector<int> orientations_;
};

}  // namespace VOVERAD019
