#pragma once

#include "geometry/Vec.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class Geometry;
class GeometryBase;
class Instance;
class LoopGeometry;
class Node;
class RTNode;
class RuleNode;

// Answers the library's questions on behalf of the solver while it autodefines, configures, evaluates and finds. False
// stops what it is doing.
class DimSysUserExtension {
 public:
  virtual ~DimSysUserExtension() = default;

  // A geometry is about to move: what else does it take along, and which conditions hold for it?
  virtual bool AddSupportsForRTNode(RTNode* node) = 0;
  virtual bool AddSupportsForLoopGeometry(LoopGeometry* geometry) = 0;
  virtual bool AddSupportsForGeometry(Geometry* geometry) = 0;
  virtual bool AddSupportsForGeometryBase(GeometryBase* geometry) = 0;
  virtual bool AddDirectConditionsForGeometry(Geometry* geometry) = 0;
  virtual bool AddDirectConditionsForGeometryBase(GeometryBase* geometry) = 0;

  // True when it was recorded.
  virtual bool GeometryAdded(GeometryBase* geometry) = 0;

  // Rules, one after the other; null when there is none left.
  virtual RuleNode* NextRule() = 0;
  virtual void RuleAssessmentBegin() = 0;
  virtual void RuleAssessmentEnd() = 0;

  virtual bool ShouldContinue(DimSysAbortCode code) = 0;
  // Null when the entity has no node.
  virtual Geometry* FindGeometryNode(int entity, Instance* instance) = 0;
  // Before a curve enters the library: the points and conditions that the host has put on it.
  virtual bool CollectAdditionalCurveData(Geometry* curve) = 0;
  // Of a face or edge, where it lies and about what it turns.
  virtual Vec FindMiddle(int entity) = 0;
  // An arc that closes the way between its sides, and whether it keeps its radius when one of them moves; or one that
  // rounds a corner about a bore, at the end of an ear or not.
  enum class RoundEnd { None, Open, Firm, Eye, EndOfEar };
  virtual RoundEnd FindRoundEnd(int entity) = 0;
  // Of a cone that meets another one.
  virtual bool IsChamfer(int face) = 0;
};

}  // namespace VOVERAD019
