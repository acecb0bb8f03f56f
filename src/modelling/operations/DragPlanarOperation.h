#pragma once

#include <array>

#include "modelling/operations/DragOperation.h"

namespace VOVERAD019 {

// Moves the selection in a plane. Positions beside the plane count by their projections.
class DragPlanarOperation : public DragOperation {
 public:
  DragPlanarOperation(Interaction* interaction, const Vec& point, const Vec& normal, const Vec& position);

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  GeometryBase* MakeRigidGroupConstruction(Solver& solver, const std::vector<RefDefBehaviourPair>& items) override;
  void ResetConfigure() override;
  void SetupForSolve(Solver& solver) override;
  bool GetSolveParameters(bool& isDrag, DimSysTransformData& transform, bool& solveFlag, bool& useTransform) override;
  bool IsDrivenByBonds() const override { return axes_[0].plane && axes_[1].plane; }
  void SetNodesForBetweenStatusCheck(Solver& solver) override;
  bool ComputeSelectionSolveStatus(QOR::SolveStatus& status) override;
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) override;

  QOR::ResultType StepDragLinear(const Vec& position) override;
  QOR::ResultType GetNewDragPosition(Vec& position) const override;
  QOR::ResultType GetDirection(Vec& direction) const override;
  QOR::ResultType GetStartPosition(Vec& position) const override;
  QOR::ResultType GetPosition(Vec& position) const override;
  // Of the planes from which the library measures the drag; 5 without them.
  QOR::ResultType GetConstructionPlaneNormals(Vec& first, Vec& second) const;

  void SetFixedLineSelectionFailure() { hasFixedLineSelectionFailed_ = true; }

  const Vec& TestGetCurrentPos() const { return positions_.GetCurrent(); }
  const Vec& TestGetNewDragPos() const { return positions_.GetNew(); }
  const Vec& TestGetOperationStartPos() const { return positions_.GetStart(); }

 protected:
  bool AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) override;
  void KeepBonds(const std::vector<Bond*>& bonds) override;

 private:
  // One of the two distances that place the selection in the plane.
  struct Axis {
    DragBond bond;
    GeometryBase* plane = nullptr;  // from which it is measured
  };

  const Vec point_;
  const Dir normal_;
  DragSteps<Vec> positions_;
  std::array<Axis, 2> axes_;                  // both or none
  bool hasFixedLineSelectionFailed_ = false;  // in the last configure
};

}  // namespace VOVERAD019
