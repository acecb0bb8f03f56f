/*
 * Declares the object that passes the constraint library's callbacks on to one solver, covering
 * supports and conditions for geometry, the next rule, whether to continue, and shape questions
 * such as round ends and chamfers.
 */
#pragma once

#include "solver/dimsys/DimSysUserExtension.h"

namespace VOVERAD019 {

class Solver;

// Hands the library's questions to the solver, and through it to whoever configures. The host may stop each of them.
class SolverDimSysExtension : public DimSysUserExtension {
 public:
  explicit SolverDimSysExtension(Solver& solver) : solver_(solver) {}
  ~SolverDimSysExtension() override;

  bool AddSupportsForRTNode(RTNode* node) override;
  bool AddSupportsForLoopGeometry(LoopGeometry* geometry) override;
  bool AddSupportsForGeometry(Geometry* geometry) override;
  bool AddSupportsForGeometryBase(GeometryBase* geometry) override;
  bool AddDirectConditionsForGeometry(Geometry* geometry) override;
  bool AddDirectConditionsForGeometryBase(GeometryBase* geometry) override;
  bool GeometryAdded(GeometryBase* geometry) override;
  RuleNode* NextRule() override;
  void RuleAssessmentBegin() override;
  void RuleAssessmentEnd() override;
  bool ShouldContinue(DimSysAbortCode code) override;
  Geometry* FindGeometryNode(int entity, Instance* instance) override;
  bool CollectAdditionalCurveData(Geometry* curve) override;
  Vec FindMiddle(int entity) override;
  RoundEnd FindRoundEnd(int entity) override;
  bool IsChamfer(int face) override;

 private:
  // Held by reference and not owned, so the solver must outlive this object. A reference member
  // cannot be pointed elsewhere, which also rules out copy assignment.
  Solver& solver_;
};

}  // namespace VOVERAD019
