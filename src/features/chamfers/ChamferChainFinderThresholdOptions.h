#pragma once

#include <map>
#include <optional>

#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

class Interaction;
class Profile;
struct EntityIdentifyChamfersOptions;

// What a chamfer must be like to count in one search for chains. Values below 0 ask for nothing.
class ChamferChainFinderThresholdOptions {
 public:
  struct Range {
    std::optional<double> low, high;
  };

  explicit ChamferChainFinderThresholdOptions(Interaction& interaction) : interaction_(interaction) {}
  ChamferChainFinderThresholdOptions(Interaction& interaction, const EntityIdentifyChamfersOptions& options);

  // Whether a chamfer must run along its unders, and for how much of its length.
  bool GetEdgeFaceRatioThresholdShouldApply() const { return appliesEdgeFaceRatio_; }
  void SetEdgeFaceRatioThresholdShouldApply(bool value) { appliesEdgeFaceRatio_ = value; }
  double GetEdgeFaceRatioThresholdMinimumValue() const { return 0.9; }

  // The angle between a chamfer's unders, and its sizes.
  void SetOptionalThresholdUnderAngleRange(double low, double high) { underAngle_ = MakeRange(low, high); }
  const Range& GetOptionalThresholdUnderAngleRange() const { return underAngle_; }
  void SetOptionalThresholdOffsetRange(double low, double high) { offset_ = MakeRange(low, high); }
  const Range& GetOptionalThresholdOffsetRange() const { return offset_; }

  std::optional<double> minimumUnderRatio;  // how far an under reaches, by the size of the chamfer

  // The longest side of a box around it, 0 for none. The wires of a profile count as one.
  double GetBodySize(const QORBody& body);
  double PrecalculateBodySizeForProfile(const Profile& profile);

 private:
  static Range MakeRange(double low, double high);

  Interaction& interaction_;
  bool appliesEdgeFaceRatio_ = true;
  Range underAngle_, offset_;
  std::map<QORBody, double> bodySizes_;
};

}  // namespace VOVERAD019
