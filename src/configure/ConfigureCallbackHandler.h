#pragma once

namespace VOVERAD019 {

class DimSysUserCurveData;
class Loop;
class RuleNode;
struct RefDefPair;

// Answers the library while it configures: what else moves, and which rules are to be tried.
class ConfigureCallbackHandler {
 public:
  virtual ~ConfigureCallbackHandler() = default;

  virtual bool AddSupportsFromLoop(Loop& loop) = 0;
  // The points of the curve that are entities, and the conditions there.
  virtual void CollectAdditionalCurveData(const RefDefPair& curve, DimSysUserCurveData& data) = 0;
  virtual RuleNode* NextRule() = 0;  // null when there is none left
  virtual void RuleAssessmentBegin() = 0;
  virtual void RuleAssessmentEnd() = 0;
};

}  // namespace VOVERAD019
