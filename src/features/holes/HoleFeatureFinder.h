#pragma once

#include <vector>

#include "features/FeatureFindOptions.h"
#include "features/holes/HoleFeatureDataUnit.h"
#include "host/Result.h"

namespace VOVERAD019 {

class Interaction;
class QORBody;

// Finds the holes of bodies by their shape. Through holes that join the same two faces start at the same one, where
// nothing speaks for the other end.
class HoleFeatureFinder {
 public:
  HoleFeatureFinder(Interaction& interaction, const FindGeometricHoleFeaturesSettings& settings);

  // Bodies that cannot be searched and holes that cannot be described are left out, and the result says so.
  std::vector<HoleFeatureDataUnit> FindHoles(const std::vector<QORBody>& bodies, QOR::ResultType& result) const;

 private:
  bool FindHolesOnBody(const QORBody& body, std::vector<HoleFeatureDataUnit>& holes) const;
  bool HoleMatchesSeeds(const HoleFeatureDataUnit& hole) const;
  void MakeUndersConsistent(std::vector<HoleFeatureDataUnit>& holes) const;

  Interaction& interaction_;
  const FindGeometricHoleFeaturesSettings& settings_;
  const std::set<int> seedFaces_, seedUnders_;
};

}  // namespace VOVERAD019
