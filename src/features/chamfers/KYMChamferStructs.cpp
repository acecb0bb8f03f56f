/*
 * Turns a ChamferDescription into the plain records the toolkit reads, one for labelling a face
 * and one for changing faces. Each class keeps its own copy of the description and builds its list
 * of unders in the constructor, so that the getters only hand out counts and pointers. The object
 * must therefore outlive the record it gave.
 */
#include "features/chamfers/KYMChamferStructs.h"

#include "adaptors/toolkit/ToolkitList.h"
#include "features/chamfers/ChamferDataUnit.h"

namespace VOVERAD019 {
namespace {

// The toolkit reads an orientation for each side, or none.
ChamferDescription WithAllOrientations(ChamferDescription chamfer) {
  // Three unders with two orientations get Either as the third; an empty list stays empty, which
  // means none.
  if (!chamfer.orientations.empty()) chamfer.orientations.resize(chamfer.unders.size(), KYM::BlendSide::Either);
  return chamfer;
}

}  // namespace

KYMChamferStruct::KYMChamferStruct(const ChamferDescription& chamfer) : chamfer_(WithAllOrientations(chamfer)) {
  // The lists must point into chamfer_, not into the argument, which may be gone by the time the
  // record is read.
  for (std::vector<int>& side : chamfer_.unders) unders_.push_back({ToolkitList(side), static_cast<int>(side.size())});
}

KYM_chamfer_data_s KYMChamferStruct::GetRecord() {
  return {.underCount = static_cast<int>(unders_.size()),
          .unders = ToolkitList(unders_),
          .orientations = ToolkitList(chamfer_.orientations),
          .parameterType = chamfer_.parameterType,
          .parameterCount = static_cast<int>(chamfer_.parameters.size()),
          .parameters = ToolkitList(chamfer_.parameters)};
}

KYMChamferChange::KYMChamferChange(const ChamferDataUnit& chamfer)
    : chamfer_(WithAllOrientations(chamfer.GetKYMChamferData())) {
  // Only the first face of a side is passed on. An empty side gives 0 rather than being skipped,
  // so that unders and orientations keep the same index.
  for (const std::vector<int>& side : chamfer_.unders) unders_.push_back(side.empty() ? 0 : side.front());
  if (chamfer_.parameters.empty()) chamfer_.parameterType = KYM::BlendParameters::None;
}

KYM_FACE_change_blend_o_s KYMChamferChange::GetOptions() {
  return {.underCount = static_cast<int>(unders_.size()),
          .unders = ToolkitList(unders_),
          .orientations = ToolkitList(chamfer_.orientations),
          .form = KYM::CrossSection::Chamfer,
          .parameterType = chamfer_.parameterType,
          .parameterCount = static_cast<int>(chamfer_.parameters.size()),
          .parameters = ToolkitList(chamfer_.parameters)};
}

}  // namespace VOVERAD019
