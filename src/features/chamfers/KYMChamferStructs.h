#pragma once

#include <vector>

#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"

namespace VOVERAD019 {

class ChamferDataUnit;

// A chamfer as the toolkit takes it.
class KYMChamferStruct {
 public:
  explicit KYMChamferStruct(const ChamferDescription& chamfer);
  KYMChamferStruct(const KYMChamferStruct&) = delete;
  KYMChamferStruct& operator=(const KYMChamferStruct&) = delete;
  KYM_chamfer_data_s GetRecord();  // it points into this object

 private:
  ChamferDescription chamfer_;
  std::vector<BX_ENTITY_array_s> unders_;
};

// What a change of faces is told of a chamfer.
class KYMChamferChange {
 public:
  explicit KYMChamferChange(const ChamferDataUnit& chamfer);
  KYM_FACE_change_blend_o_s GetOptions();  // they point into this object

 private:
  ChamferDescription chamfer_;
  std::vector<int> unders_;
};

}  // namespace VOVERAD019
