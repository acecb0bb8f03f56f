#pragma once

#include <string>

#include "relations/records/RuleData.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class Solver;

// One rule that a configure proposes to the solver, by value: what it says, and how the configure came by it.
class ConfigureRule : public RuleData {
 public:
  using Pairs = std::vector<RefDefPair>;

  // How far the solver has come with a rule.
  enum RuleSolverStatus : int {
    NotAdded,
    NotBuilt,
    Built,
    Removed,  // with the geometry that it held
    Taken,    // it takes part in the configure
  };

  explicit ConfigureRule(const RuleData& data) : RuleData(data) {}
  ConfigureRule(QOR::RuleType type, const Pairs& pairs, const Vec& direction = {}, int foundLevel = -1,
                CSysRuleType cSysRuleType = CsysNone, PatternRuleType patternRuleType = PatternNone)
      : RuleData(type, pairs, direction, cSysRuleType, patternRuleType), foundLevel(foundLevel) {}

  bool isUserDefined = false;
  bool wasFound = true;  // a user-defined one: again, by this configure
  int foundLevel = -1;
  bool isExternallyVisible = true;  // the host gets a persistent rule for it
  bool isAutoRelaxed = false;

  const RuleData& GetRuleData() const { return *this; }
  // Of its pairs, which must be there.
  const RefDefPair& GetRefDefPair(int index = 0) const { return refDefPairs.at(index).first; }
  int GetBXEntity(int index = 0) const { return GetRefDefPair(index).entity; }
  Instance* GetInstance() const { return GetRefDefPair().instance; }
  Pairs GetPairs() const;

  // As the solver has it. Without one it is neither added, imposed nor solved.
  RuleSolverStatus GetConfigureRuleStatus(const Solver* solver) const;
  void SetConfigureRuleStatus(Solver* solver, RuleSolverStatus status) const;
  DimSysRuleStatus GetRuleImposedStatus(const Solver* solver) const;
  bool ShouldAddToSolver(const Solver& solver) const;  // it was found, and the solver does not have it
  bool WasSolved(const Solver* solver) const;          // it holds, if only because others make it hold

  // How it was found does not count here, nor does any flag for the order of rules.
  bool operator==(const ConfigureRule& other) const;

  // One line for a log: type, entities, and what is special to its kind.
  std::string GetRuleConfigureRuleString(QOR::Version version) const;

  // The special kinds. Most are not for the host. [ConfigureRuleKinds.cpp]
  static ConfigureRule CreateAutoRelaxHardOrtholockingRule(const RefDefPair& pair, QOR::RuleType type,
                                                           const Vec* direction);
  static ConfigureRule CreateDNMAxisLockingCompositeRule(const Pairs& pairs);
  static ConfigureRule CreateDNMEntityForVertexTippingRule(int entity);
  static ConfigureRule CreateDNMRigidFeatureUnderRule(int under, int otherUnder);
  static ConfigureRule CreateDNRGeneralCornerRowConnectorPlane(const std::pair<int, int>& connectors);
  static ConfigureRule CreateDoNotMoveConnectorRule(int connector);
  static ConfigureRule CreateDoNotMoveSetRule(const Pairs& pairs);
  // The members are other rules of the configure, by their position.
  static ConfigureRule CreateDualConditionTippingCompositeRule(const Pairs& pairs, const std::vector<int>& members);
  static ConfigureRule CreateKeepCurveHeightRule(const RefDefPair& curve, int end1, int end2);
  static ConfigureRule CreateKeepCylinderHeightRule(const RefDefPair& cylinder, int end1, int end2);
  static ConfigureRule CreateKeepEllipseShapeRule(const RefDefPair& ellipse);
  static ConfigureRule CreateKeepProfileVertexRigidToEdgeRule(int vertex, int edge);
  static ConfigureRule CreateKeepRigidFeatureUnderRule(int under, int otherUnder);
  static ConfigureRule CreateKeepThicknessFaceRigidToConnectorRule(const Pairs& pairs, int connector, int wrapCut);
  static ConfigureRule CreateKeepThicknessFaceRigidToPlateRule(const Pairs& pairs);
  static ConfigureRule CreateKeepWrapCutRigidToConnectorRule(int wrapCut, int connector);
  static ConfigureRule CreateOffsetRelationValueRule(Relation* relation, const BondEnds& ends);
  static ConfigureRule CreatePlateFullWidthRule(int face1, int face2);
  static ConfigureRule CreateScaleCylinderRule(const RefDefPair& cylinder, int end1, int end2);
  static ConfigureRule CreateSelfSymmetryRuleForSameProjection(const Pairs& pairs, QOR::RuleType type);
  static ConfigureRule CreateSoftEquivalenceClassRule(EquivalenceClass* equivalenceClass, const Pairs& pairs,
                                                      const std::vector<Object*>& usingObjects, std::size_t bondGroup);
  static ConfigureRule CreateSoftRelationRule(Relation* relation);
};

// Rules that say the same are one.
struct ConfigureRuleLessThan {
  bool operator()(const ConfigureRule& a, const ConfigureRule& b) const { return a.LessThan(b); }
};
struct ConfigureRuleLessThanSoftCompare {
  bool operator()(const ConfigureRule& a, const ConfigureRule& b) const { return a.LessThanIgnoringHardFlag(b); }
};

}  // namespace VOVERAD019
