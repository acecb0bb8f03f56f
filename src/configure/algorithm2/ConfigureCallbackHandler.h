#pragma once

namespace VOVERAD019 {

class Connector;
class ContourFlange;
class DimSysUserCurveData;
class Instance;
class Loop;
class Pattern;
class Plate2;
class RuleNode;
struct RefDefPair;

// Answers the library while it configures: what else moves, and which rules are to be tried.
class ConfigureCallbackHandler {
 public:
  virtual ~ConfigureCallbackHandler() = default;

  // Each adds to the solver what the thing hangs on. False stops the configure.
  virtual bool AddSupportsFromRefDefPair(const RefDefPair& pair) = 0;
  virtual bool AddSupportsFromInstance(Instance& instance) = 0;
  virtual bool AddSupportsFromFacePatternOccurrence(Pattern& pattern, int occurrence) = 0;
  virtual bool AddSupportsFromLoop(Loop& loop) = 0;
  virtual bool AddSupportsFromConnector(Connector& connector) = 0;
  virtual bool AddSupportsFromPlateDirectionGeometry(Plate2& plate) = 0;
  virtual bool AddSupportsFromPlateConnectorGeometry(Plate2& plate, int connector) = 0;
  // Without a plate: of the faces on top of the flange.
  virtual bool AddSupportsFromCFConstructionGeometry(Plate2* plate, ContourFlange& flange) = 0;
  virtual bool AddDirectConditionsFromRefDefPair(const RefDefPair& pair) = 0;  // only what acts on the entity itself
  // The points of the curve that are entities, and the conditions there.
  virtual void CollectAdditionalCurveData(const RefDefPair& curve, DimSysUserCurveData& data) = 0;
  virtual RuleNode* NextRule() = 0;  // null when there is none left
  virtual void RuleAssessmentBegin() = 0;
  virtual void RuleAssessmentEnd() = 0;
};

}  // namespace VOVERAD019
