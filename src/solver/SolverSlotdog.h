#pragma once

#include <map>
#include <set>
#include <vector>

#include "solver/SolverConstruction.h"
#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {

class Dir;
class GeometryBase;
class Slotdog;
class Solver;
struct Vec;

// Holds a slot together: its sides touch its ends. Each side has a line square to it, where it touches the first end; a
// rule keeps the two parallel, and so the sides.
class SolverSlotdog : public SolverConstruction {
 public:
  SolverSlotdog(Solver& solver, const Slotdog& slotdog);
  ~SolverSlotdog() override = default;

  int GetIdentifier() const { return index_; }
  std::vector<GeometryBase*> GetTangentEndLines() const;  // by their edges
  bool AddSupports(GNode*) override { return true; }
  bool AddDirectConditions(GNode*) override { return true; }

 private:
  void AddTangentBonds(const std::vector<int>& edges);
  void AddTangentEndLine(int edge, const Vec& position, const Dir& direction);

  Solver& solver_;
  const int index_;                        // of the slot, among all that were found
  std::map<int, GeometryBase*> endLines_;  // by edge
};

}  // namespace VOVERAD019
