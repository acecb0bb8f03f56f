#pragma once

#include <memory>
#include <set>
#include <vector>

#include "geometry/Vec.h"
#include "solver/SolverConstruction.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class Bond;
class Dir;
class GeometryBase;
class Profile;
class Solver;
class TypedBond;

// An edge or vertex of a profile that scales with the model: it keeps its direction, and what it measures from the
// scale centre, or as a radius, follows the solver's scale.
class SolverScaledEntity : public SolverConstruction {
 public:
  // Null for a curve that cannot scale.
  static std::unique_ptr<SolverScaledEntity> Create(Solver& solver, int entity, const Vec& scaleCentre);
  ~SolverScaledEntity() override = default;

  bool AddSupports(GNode* node) override;
  bool AddDirectConditions(GNode* node) override;
  std::vector<Bond*> GetScalingBonds() const { return scalingBonds_; }  // that make it follow the scale
  const Vec& GetStart() const { return start_; }                        // of a vertex, before the drag

 private:
  friend class SolverTester;

  SolverScaledEntity(Solver& solver, int entity, const Vec& scaleCentre);

  void ConstrainCircle();
  void ConstrainLine(GeometryBase* line, bool isLinked);  // to something else that scales: its distance is free
  void ConstrainPoint(GeometryBase* point);
  GeometryBase* MakeFixedLine(const Dir& direction);  // through the centre
  void AddScalingBond(TypedBond* bond, double value);
  GeometryBase* GetGeometry();

  Solver& solver_;
  const int entity_;
  const Vec scaleCentre_;
  Vec start_;
  std::vector<Bond*> scalingBonds_;
  std::set<GNode*, NodePtrLessThan> constructions_;
};

}  // namespace VOVERAD019
