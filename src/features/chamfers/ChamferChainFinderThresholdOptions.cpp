/*
 * Turns the numbers of the options into limits that may be absent, and measures how large bodies
 * are. Sizes are kept by body for as long as the object lives, so the bodies must not change
 * during the search.
 */
#include "features/chamfers/ChamferChainFinderThresholdOptions.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "geometry/AlignedBox.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

// 0 is a real limit, while -1 gives none.
std::optional<double> OptionalFrom(double value) {
  return IsNonNegativeLinear(value) ? std::optional(value) : std::nullopt;
}

double LongestSide(const AlignedBox& box) {
  const Vec extent = box.high - box.low;
  return std::max({extent.x, extent.y, extent.z});
}

}  // namespace

ChamferChainFinderThresholdOptions::ChamferChainFinderThresholdOptions(Interaction& interaction,
                                                                       const EntityIdentifyChamfersOptions& options)
    : minimumUnderRatio(OptionalFrom(options.minimumUnderRatio)), interaction_(interaction) {
  SetOptionalThresholdUnderAngleRange(options.underAngleLow, options.underAngleHigh);
  SetOptionalThresholdOffsetRange(options.offsetLow, options.offsetHigh);
}

// Each end stands alone: -1 and 5 give a range without a low end and with a high end of 5.
ChamferChainFinderThresholdOptions::Range ChamferChainFinderThresholdOptions::MakeRange(double low, double high) {
  return {OptionalFrom(low), OptionalFrom(high)};
}

double ChamferChainFinderThresholdOptions::GetBodySize(const QORBody& body) {
  if (const auto known = bodySizes_.find(body); known != bodySizes_.end()) return known->second;
  if (const Profile* const profile = BaseOf(interaction_).GetProfile(body, false)) {
    return PrecalculateBodySizeForProfile(*profile);
  }
  AlignedBox box;
  // A failed measurement is stored as 0 and not tried again.
  return bodySizes_[body] = BXUtils().TopolGetBox(body.tag(), box) ? LongestSide(box) : 0;
}

double ChamferChainFinderThresholdOptions::PrecalculateBodySizeForProfile(const Profile& profile) {
  Vec position;
  Dir normal, xDirection;
  profile.GetPlaneDefinition(position, normal, xDirection);
  KernelTags wires;
  for (const QORBody& body : profile.GetWireBodies()) wires.push_back(body.tag());
  AlignedBox box;
  // The box follows the axes of the profile, so the size does not depend on how the profile lies
  // in the model.
  const bool isFound = BXUtils().TopolsFindNonAlignedBox(wires, 0, position, normal, xDirection, box);
  const double size = isFound ? LongestSide(box) : 0;
  // Stored under each wire, so GetBodySize finds it at once for the other wires.
  for (const QORBody& body : profile.GetWireBodies()) bodySizes_[body] = size;
  return size;
}

}  // namespace VOVERAD019
