#pragma once

#include <map>
#include <set>
#include <utility>

#include "configure/algorithm2/ConfigureStep.h"
#include "geometry/Dir.h"

namespace VOVERAD019 {

// Two bends that end beside each other, on one plate: the thickness face between their ends keeps the plate as wide as
// it is.
class PlateWidths : public ConfigureStep {
 public:
  explicit PlateWidths(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void ProcessCPFForPlateWidth(int feature);
  bool IsPlateWidthThicknessFace(int face);

 private:
  friend class ConfigureManager2Tester;

  // What is worked out from the end caps of two bends. 0 for none.
  struct PlateWidthConfiguration {
    int basePlate = 0;
    int intersectionEdge = 0;
    std::pair<int, int> endCaps;
    std::pair<int, int> thicknessFaceCandidates;  // one at each end cap

    bool HasAThicknessFace() const { return thicknessFaceCandidates.first || thicknessFaceCandidates.second; }
  };
  struct BendEnds {
    std::set<int> caps;
    Dir axis;
  };

  const BendEnds& GetBendEndCapsForCPF(int feature);  // no caps when it is no bend
  void ProcessBendEndCapForPlateWidth(int feature, int endCap);
  std::vector<PlateWidthConfiguration> FindPlateWidthConfigurationsForEndCap(int feature, int endCap);
  const PlateWidthConfiguration& FindPlateWidthConfigurationForAdjacentEndCaps(int endCap, int otherCap);
  int FindThicknessFaceCandidate(int feature, int endCap);
  bool LooksLikeEndCap(int face, int endCap, const Dir& axis) const;
  void DetermineThicknessFaceCandidatesForPlateWidth(PlateWidthConfiguration& configuration);
  bool IsCandidateOfOtherBend(int candidate, int endCap);
  int GetPlateAcross(int endCap, int basePlate) const;
  bool ContinuesPlate(int candidate, int plate) const;
  void DefineKeepFullWidthPlateRules(const PlateWidthConfiguration& configuration);
  bool DetermineWidthOfThicknessFace(int face);

  std::map<int, BendEnds> bendEnds_;  // by feature
  std::map<std::pair<int, int>, PlateWidthConfiguration> configurations_;
  std::map<int, bool> thicknessFaces_;  // the first answer stands
  std::set<int> processedFeatures_;
  std::set<int> processedEndCaps_;
};

}  // namespace VOVERAD019
