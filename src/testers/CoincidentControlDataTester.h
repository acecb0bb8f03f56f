/*
 * Lets tests set up CoincidentControlData and ask whether given blends or chamfers can be
 * configured together. The two validity checks build a temporary from the faces, so nothing is
 * carried from one check to the next, while the two rule functions work on the rules_ cache of the
 * data handed in.
 */
#pragma once

#include <vector>

#include "configure/CoincidentControlData.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

class CoincidentControlDataTester {
 public:
  using Sides = std::vector<std::vector<int>>;

  static void SetCoincidentFaces(CoincidentControlData& data, const std::vector<int>& faces) { data.faces_ = faces; }

  // What a finish rests on, and whether several rest on the same two sides.
  static Sides GetFacesetsOfBlend(Interaction& interaction, int blend) {
    Sides sides;
    BaseOf(interaction).Model()->EntityGetBlendUnders(blend, sides);
    return sides;
  }
  static Sides GetFacesetsOfChamfer(Interaction& interaction, int chamfer) {
    Sides sides;
    BaseOf(interaction).Model()->EntityGetChamferUnders(chamfer, &sides);
    return sides;
  }
  static bool AreBlendUndersValid(Interaction& interaction, const std::vector<int>& blends) {
    return CoincidentControlData(blends).AreFacesValidForConfigure(&interaction);
  }
  static bool AreChamferUndersValid(Interaction& interaction, const std::vector<int>& chamfers) {
    return CoincidentControlData(chamfers).AreFacesValidForConfigure(&interaction);
  }

  // The rule that stands for its type on all faces.
  static void AddExistingRuleOfTypeToCache(CoincidentControlData& data, QOR::RuleType type, const ConfigureRule& rule) {
    // A second rule of the same type replaces the first, as the cache keeps one rule for a type.
    data.rules_.rules_.insert_or_assign(type, rule);
  }
  static bool CheckClusterCacheForRuleOfType(const CoincidentControlData& data, QOR::RuleType type,
                                             ConfigureRule& found) {
    const auto rule = data.rules_.rules_.find(type);
    // With no rule of that type, found keeps whatever the caller had in it.
    if (rule == data.rules_.rules_.end()) return false;
    found = rule->second;
    return true;
  }
};

}  // namespace VOVERAD019
