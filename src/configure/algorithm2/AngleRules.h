#pragma once

#include "configure/algorithm2/ConfigureStep.h"
#include "geometry/Vec.h"

namespace VOVERAD019 {

class Relation;

// Rules for angles that the staged operations change: the ends turn about the line in which they meet.
class AngleRules : public ConfigureStep {
 public:
  explicit AngleRules(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void DefineRulesForChangedAngles();
  void RecordRotationPoints();  // for the host's test harness, once the library has configured

 private:
  bool DefinePlanarAngleRelationRules(Relation& relation);  // false when no connector could be held
  void DefineAngleRelationRules(Relation& relation);

  // Where an end turns, and the rule that holds it there.
  struct RotationPoint {
    Vec position;
    Instance* instance = nullptr;
    int rulePosition = -1;
  };
  std::vector<RotationPoint> rotationPoints_;
};

}  // namespace VOVERAD019
