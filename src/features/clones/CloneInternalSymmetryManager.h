#pragma once

#include <optional>

#include "features/clones/CloneMatch.h"
#include "features/clones/CloneSampleFeatureCsysManager.h"

namespace VOVERAD019 {

class CloneSampleFeature;

// Symmetries about other axes than the main one count in assemblies.
enum class CloneInternalSymmetryType { AboutAxis, AboutCentre };

// What the sample and all of its copies have in common: how each can be described.
struct CloneInternalSymmetryFeatureData {
  Vec origin;
  Dir zAxis;
  Dir xAxis;
  std::vector<Dir> xAxes;
  std::vector<Dir> zAxes;
  std::vector<Xform> transforms;
  std::vector<std::vector<int>> permutations;  // the place of the face onto which each one falls
};

// What may be chosen freely for a copy, so that neighbouring ones can be told alike.
struct CloneNormalisationData {
  bool originCouldBeNormalised = true;  // along the sweep direction
  bool isReversible = false;
  Xform reversal;
  std::vector<int> reversalPermutation;
};

// Concludes from the ways in which a sample lies on itself how it is described: from an axis of symmetry, if it has
// one.
class CloneInternalSymmetryManager {
 public:
  CloneInternalSymmetryManager(const CloneSampleFeature& sample, CloneInternalSymmetryFeatureData& data,
                               CloneNormalisationData& normalisation)
      : sample_(sample), data_(data), normalisation_(normalisation) {}

  // False when the sample has no frame. The symmetries are those that move it.
  bool PopulateFeatureData(const std::vector<CloneMatch>& symmetries);

 private:
  friend class CloneSampleFeatureTester;

  // A line about which the sample may be turned.
  struct RotationAxis {
    Dir direction;
    Vec point;
    std::vector<std::size_t> symmetries;
  };
  using Axes = std::vector<RotationAxis>;
  using Symmetries = std::vector<CloneMatch>;

  static Axes GetRotationAxes(const Symmetries& symmetries);
  void DescribeSingleFace();
  void DescribeFaces(const Symmetries& symmetries);
  Dir OrientHalfTurn(const Dir& axis) const;
  void FindReversal(const Axes& axes, const Symmetries& symmetries);
  std::vector<std::size_t> FindFrameSymmetries(const Axes& axes, const Symmetries& symmetries);
  std::optional<Vec> FindCommonCentre(const Axes& axes, const RotationAxis* main, const Symmetries& symmetries) const;
  void ChooseXAxis();
  bool CalculateAndSetCoordSystemForNonRotationalSample();
  std::vector<int> GetPermutation(const CloneMatch& match) const;

  const CloneSampleFeature& sample_;
  CloneInternalSymmetryFeatureData& data_;
  CloneNormalisationData& normalisation_;
  CloneCoordinateSystem frame_;  // on which the search stands
};

}  // namespace VOVERAD019
