#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/Names.h"
#include "solver/SolverConstruction.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class Bond;
class Dir;
class GeometryBase;
class GeometryChangeForUpdate;
class Solver;

// A B-curve of a profile that keeps its height over its chord. The library cannot hold such a shape, so points at the
// ends, the chord and tangents stand for it, and what refers to the curve refers to them. Each is made when it is first
// asked for. An end is named by its vertex, or by one of another edge at the same place.
class SolverHeightLockedBcurve : public SolverConstruction {
 public:
  SolverHeightLockedBcurve(Solver& solver, int edge) : solver_(solver), edge_(edge) {}
  ~SolverHeightLockedBcurve() override = default;

  int GetEdge() const { return edge_; }
  std::vector<int> GetEndVertices() const;  // that have a point, ascending
  // Null for a vertex that does not end the curve. A point that is no vertex stands for itself.
  GeometryBase* GetOrMakeVertexControlPointGeom(int point);
  GeometryBase* GetOrMakeTangentGeomAtVertexPosition(int vertex);  // null also without a profile
  std::vector<GeometryBase*> CollectTangentGeometries() const;     // by ascending vertex

  bool AddSupports(GNode* node) override;
  bool AddDirectConditions(GNode* node) override;

  // False when that cannot be told.
  bool IsAbleToMove(bool& able) const;
  bool IsConfigured(bool& configured) const;
  // What a solve has done to the ends. False when they have not moved.
  bool SetupGeometryChangeForKYM(GeometryChangeForUpdate& change) const;

 private:
  friend class SolverTester;

  void MakeChord();
  bool GetTangentIntoEdge(int vertex, Dir& tangent) const;
  GeometryBase* AddConstruction(GeometryBase* geometry);
  Bond* MakeCoincident(GeometryBase* first, GeometryBase* second);  // null when it cannot be made

  Solver& solver_;
  const int edge_;
  std::map<int, GeometryBase*> ends_;  // by vertex, as the next
  std::map<int, GeometryBase*> tangents_;
  std::vector<Bond*> bonds_;
  std::set<GNode*, NodePtrLessThan> constructions_;
};

}  // namespace VOVERAD019
