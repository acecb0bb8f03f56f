#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "configure/SheetMetalRecords.h"
#include "sheetmetal/ContourFlangeBendPositioner.h"
#include "sheetmetal/ContourFlangeCornerUpdateHelper.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

class GNode;
class Interaction;
class Reference;
class Solver;

// After a solve, moves what the solver does not hold of a contour flange: the faces that close its plates at the bends,
// its corners and the bends themselves. The solver has the first column; the others are copies of it.
class FlangeFollower {
 public:
  using Corners = ContourFlangeCornerUpdateHelper::Corners;
  using HealFaces = std::map<int, std::vector<std::pair<int, FlangePosition>>>;  // by plate, with the bend's position

  struct Surroundings {
    UpdateManager& update;
    Interaction& interaction;
    Solver& solver;
    const SheetMetalRecords& records;
    const HealFaces& healFaces;
    const Corners& editedCorners;
    const std::set<int>& editedPlates;  // of the corners
  };

  FlangeFollower(const Surroundings& surroundings, ContourFlange& flange, SolvedChanges& changes);

  void FollowSolve();
  // New places of vertices of bends.
  const std::map<int, Vec>& GetVertexPositions() const { return vertexPositions_; }
  // New curves of edges of bends, and whether the edge runs against its curve.
  const std::map<int, std::pair<int, bool>>& GetEdgeCurves() const { return edgeCurves_; }

 private:
  friend class UpdateManagerTester;

  using Positioner = ContourFlangeBendPositioner;
  using Plane = Positioner::Plane;
  using HealPlaneMoves = ContourFlangeCornerUpdateHelper::HealPlaneMoves;

  int GetPlate(int column, int row) const;  // the base plate stands in row -1
  std::vector<int> GetHealFaces(int column, int row, std::optional<int> bendRow) const;
  std::optional<Xform> GetMoveOf(int face) const;
  void Move(int face, const Xform& move);

  void MoveFacesOfStar();
  HealPlaneMoves FindHealPlaneMoves(bool& isInSolver) const;
  GNode* FindHealPlane(int plate, int joint) const;
  void MoveHealFacesLikeFirstColumn();
  void MoveHealFacesWithPlates();

  bool HasEditedPlate() const;
  void MoveCorners(const HealPlaneMoves& moves, EntityChangesForUpdate& changes);
  std::vector<Positioner::Change<int>> FindNearFaces() const;
  int FindNearFace(int row, bool isAfter) const;  // 0 for none
  std::array<Corner*, 2> FindCornersOfBend(int column, int row, int bend) const;

  void PositionBend(int column, int row, const std::vector<Positioner::Change<int>>& nearFaces,
                    const std::map<Corner*, double>& gapSizes);
  bool MustPositionBend(int bend, int masterBend) const;
  Positioner::MasterColumnBendData MeasureMasterBend(const Connector& connector, int row,
                                                     const std::vector<Positioner::Change<int>>& nearFaces) const;
  Plane MovedNearFace(int face, int plate) const;
  void ReplaceFace(int face, int replacement, const std::function<std::pair<int, bool>(int)>& takeGeometry);

  const Surroundings around_;
  ContourFlange& flange_;
  SolvedChanges& changes_;
  const QORBody body_;
  std::map<int, Vec> vertexPositions_;
  std::map<int, std::pair<int, bool>> edgeCurves_;
};

}  // namespace VOVERAD019
