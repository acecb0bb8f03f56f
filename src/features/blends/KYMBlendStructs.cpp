/*
 * Converts blends between the units that the features use and the plain records of the toolkit, in
 * both directions. Reading copies the toolkit's arrays into vectors, so the units do not depend on
 * the results afterwards. Writing fills records with bare pointers into lists that the writing
 * object owns, so that object has to live as long as the records are in use.
 */
#include "features/blends/KYMBlendStructs.h"

#include "adaptors/toolkit/ToolkitList.h"

namespace VOVERAD019 {
namespace {

// Also stands for an orientation that is neither in front nor behind.
constexpr int kNoSide = 0;

int ToKYM(QOR::BlendOrientationType type) {
  if (type == QOR::BlendOrientationTypeInFront) return KYM::BlendSide::InFront;
  return type == QOR::BlendOrientationTypeBehind ? KYM::BlendSide::Behind : kNoSide;
}

QOR::BlendOrientationType OrientationFromKYM(int side) {
  if (side == KYM::BlendSide::InFront) return QOR::BlendOrientationTypeInFront;
  return side == KYM::BlendSide::Behind ? QOR::BlendOrientationTypeBehind : QOR::BlendOrientationTypeUnknown;
}

int ToKYM(QOR::BlendConvexityType type) {
  if (type == QOR::BlendConvexityTypeConcave) return KYM::Convexity::Concave;
  return type == QOR::BlendConvexityTypeConvex ? KYM::Convexity::Convex : KYM::Convexity::Any;
}

QOR::BlendConvexityType ConvexityFromKYM(int convexity) {
  if (convexity == KYM::Convexity::Concave) return QOR::BlendConvexityTypeConcave;
  return convexity == KYM::Convexity::Convex ? QOR::BlendConvexityTypeConvex : QOR::BlendConvexityTypeAny;
}

// One for each under set, as the toolkit reads them; none when the blend has none.
std::vector<int> GetOrientations(const BlendDataUnit& blend) {
  std::vector<int> orientations;
  for (const QOR::BlendOrientationType type : blend.orientationTypes) orientations.push_back(ToKYM(type));
  // The toolkit reads one orientation for each under set, so missing ones are filled up and
  // surplus ones cut off: one orientation with two under sets becomes two entries, the second
  // without a side. An empty list stays empty.
  if (!orientations.empty()) orientations.resize(blend.unders.size(), kNoSide);
  return orientations;
}

}  // namespace

BlendDataUnit::BlendDataUnit(int face, const KYM_blend_data_s& data)
    : blendFace(face),
      parameterType(data.parameterType == KYM::BlendParameters::FaceOffsets ? QOR::BlendParameterTypeFaceOffset
                                                                            : QOR::BlendParameterTypeNone),
      parameters(data.parameters, data.parameters + data.parameterCount),
      convexityType(ConvexityFromKYM(data.convexity)) {
  for (int i = 0; i < data.underCount; ++i) {
    const BX_ENTITY_array_s& side = data.unders[i];
    unders.emplace_back(side.array, side.array + side.count);
    // Orientations are optional; without them the list stays empty, not filled with unknowns.
    if (data.orientations) orientationTypes.push_back(OrientationFromKYM(data.orientations[i]));
  }
}

void BlendChainDataUnit::AddKYMBlendChains(const KYMIdentifyBlendsResults& results) {
  for (int i = 0; i < results.held.count; ++i) {
    const BX_ENTITY_array_s* const faces = results.GetBlendFaces(i);
    const KYM_blend_data_array_s* const details = results.GetBlendDetails(i);
    Chain chain;
    // When either array is missing, the chain stays empty. The details are read by the index of
    // the faces, so there must be at least as many of them.
    for (int j = 0; faces && details && j < faces->count; ++j) {
      chain.emplace_back(faces->array[j], details->records[j]);
    }
    Add(std::move(chain));
  }
}

KYMBlendStructs::KYMBlendStructs(const std::vector<BlendDataUnit>& blends) {
  lists_.reserve(blends.size());  // the records point into them
  for (const BlendDataUnit& blend : blends) {
    // Works on a copy of the blend, so the pointers do not depend on the caller's list.
    Lists& lists = lists_.emplace_back(Lists{blend, {}, GetOrientations(blend)});
    // The list of sides has to be complete before the record takes its address, because adding to
    // it can move it.
    for (std::vector<int>& side : lists.blend.unders) lists.unders.push_back({ToolkitList(side), int(side.size())});
    const bool isFaceOffset = blend.parameterType == QOR::BlendParameterTypeFaceOffset;
    faces_.push_back(blend.blendFace);
    records_.push_back({.underCount = int(lists.unders.size()),
                        .unders = ToolkitList(lists.unders),
                        .orientations = ToolkitList(lists.orientations),
                        .parameterType = isFaceOffset ? KYM::BlendParameters::FaceOffsets : KYM::BlendParameters::None,
                        .parameterCount = int(lists.blend.parameters.size()),
                        .parameters = ToolkitList(lists.blend.parameters),
                        .convexity = ToKYM(blend.convexityType)});
  }
}

KYMBlendChange::KYMBlendChange(const BlendDataUnit& blend) : orientations_(GetOrientations(blend)) {
  // Other parameters leave the radius at 0, which keeps the blend's present one.
  const bool hasRadius = blend.parameterType == QOR::BlendParameterTypeFaceOffset && blend.parameters.size() == 2;
  if (hasRadius) radius_ = blend.parameters.front();
  // One face speaks for each side. An empty side gives 0 and keeps its place, so that unders and
  // orientations stay in step.
  for (const std::vector<int>& side : blend.unders) unders_.push_back(side.empty() ? 0 : side.front());
}

KYM_FACE_change_blend_o_s KYMBlendChange::GetOptions() {
  return {.radius = radius_,
          .underCount = int(unders_.size()),
          .unders = ToolkitList(unders_),
          .orientations = ToolkitList(orientations_)};
}

}  // namespace VOVERAD019
