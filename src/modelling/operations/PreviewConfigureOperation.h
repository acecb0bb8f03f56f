/*
 * Declares an operation around one seed edge that only adds points to a 2D solver and leaves its
 * solve and drag steps without effect.
 */
#pragma once

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class GNode;

// Is configured to show what an edit would reach, and never solved.
class PreviewConfigureOperation : public Operation {
 public:
  PreviewConfigureOperation(Interaction* interaction, const RefDefPair& seed);

  QOR::OperationType GetType() const override;
  bool AddLateSolverData(Solver& solver) override;
  bool GetSolveParameters(bool& isDrag, DimSysTransformData& transform, bool& solveFlag, bool& useTransform) override;
  QOR::ResultType StepDragLinear(const Vec& position) override;
  void GetSeedData(RefDefPairs& seeds) override;
  RefDefPairs GetVertexRefDefPairs() const;

 private:
  bool AddRoundEdge(Solver& solver, std::vector<GNode*>& nodes) const;

  // Fixed for the operation's life; the vertices are derived from it on each call.
  const RefDefPair seed_;
};

}  // namespace VOVERAD019
