#pragma once

#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "geometry/Xform.h"
#include "solver/SolverConstruction.h"
#include "solver/Star.h"
#include "solver/StarElement.h"

namespace VOVERAD019 {

class ContourFlange;
class GeometryBase;
class GLine;
class GNode;
class Plate2;

// Columns of a contour flange that move alike: the solver moves the first one, and the others follow it.
class ContourFlangeStar : public Star, public SolverConstruction {
 public:
  ContourFlangeStar(Solver& solver, ContourFlange& flange);
  ~ContourFlangeStar() override;
  bool AddSupports(GNode* node) override;
  bool AddDirectConditions(GNode*) override { return true; }

  StarElement* GetStarCentre() const override { return elements_.front().get(); }
  // A plate, or what is on top of a column: the row after the last.
  void AddPosition(int column, int row);
  void AddLinkedEntityPair(int master, int other, int column);
  const std::set<std::pair<int, int>>& GetAddedPositions() const { return addedPositions_; }

  // Faces that follow a solved row without being in the solver.
  struct FollowingFace {
    int face = 0;
    Xform transform;
    bool isOnTop = false;
  };
  std::vector<FollowingFace> DeterminePostSolveFacesToTransform() const;

 private:
  StarElement& GetOrMakeElement(int column);
  Plate2* FindPlate(int column, int row) const;
  void AddPlatePosition(int column, int row);
  void AddTopRowPosition(int column);
  void MakeTopRowConstruction();
  bool LooksLikeTopOfFirst(int column, const GeometryBase& top) const;
  GeometryBase* MakeCylinderLike(const GeometryBase& master, GeometryBase& other, const StarElement& element) const;
  GNode* FindRowGeometry(int row) const;

  ContourFlange& flange_;
  std::vector<std::unique_ptr<StarElement>> elements_;  // by column
  GLine* baseLine_;                                     // along the base edge of the first column, fixed
  GeometryBase* topRowConstruction_ = nullptr;          // for all that is on top
  std::set<std::pair<int, int>> addedPositions_;
};

}  // namespace VOVERAD019
