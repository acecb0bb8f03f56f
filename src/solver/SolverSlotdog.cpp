/*
 * Ties the faces that meet at a slot's tangent edges and lays construction lines square to them.
 * The solver keeps one object per slot index, made on first request, and the constructor does all
 * the work: tangent bonds first, then the end lines. Those lines are filed by edge, for
 * GetTangentEndLines to hand out.
 */
#include "solver/SolverSlotdog.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "sheetmetal/Slotdog.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
SolverSlotdog* Solver::GetOrMakeSolverSlotdog(const Slotdog& slotdog) {
  // A reference into the map, so the assignment below fills the entry itself. Later calls with the
  // same index get the first object.
  std::unique_ptr<SolverSlotdog>& made = slotdogs_[slotdog.GetIndex()];
  if (!made) made = std::make_unique<SolverSlotdog>(*this, slotdog);
  return made.get();
}

SolverSlotdog* Solver::GetSolverSlotdog(const Slotdog& slotdog) const {
  return FindOrNull(slotdogs_, slotdog.GetIndex());
}

SolverSlotdog::SolverSlotdog(Solver& solver, const Slotdog& slotdog) : solver_(solver), index_(slotdog.GetIndex()) {
  const std::vector<int>& edges = slotdog.GetTangentEdges();
  AddTangentBonds(edges);
  // The first side touches the ends at the first two edges, the second side at the others.
  for (const std::size_t i : {0, 2}) {
    // The three lists run in parallel, and edges and directions must reach as far as the
    // positions. With two positions only index 0 gives a line.
    if (i >= slotdog.GetEdgePositions().size()) continue;
    AddTangentEndLine(edges[i], slotdog.GetEdgePositions()[i], slotdog.GetEdgeDirections()[i]);
  }
}

void SolverSlotdog::AddTangentBonds(const std::vector<int>& edges) {
  for (const int edge : edges) {
    const std::vector<int> faces = BXUtils().EdgeGetFaces(edge);
    // A tangent bond needs a face on either side of the edge.
    if (faces.size() < 2) continue;
    TypedBond::Add(DimSysDTypeTangent, {solver_.GetOrMakeGeometry({faces[0], nullptr}, true, false),
                                        solver_.GetOrMakeGeometry({faces[1], nullptr}, true, false)});
  }
}

void SolverSlotdog::AddTangentEndLine(int edge, const Vec& position, const Dir& direction) {
  const std::vector<int> faces = BXUtils().EdgeGetFaces(edge);
  if (faces.size() < 2) return;
  GeometryDefinition shape;
  shape.position = position;
  shape.axis = direction;
  GeometryBase* const line = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, shape, true);
  if (!line) return;
  endLines_[edge] = line;
  line->AddUser(this);
  // Faces that are tangent at the edge share their normal there, so one line can be square to
  // both.
  for (const int face : {faces[0], faces[1]}) {
    TypedBond::Add(DimSysDTypePerpendicular, {solver_.GetOrMakeGeometry({face, nullptr}, true, false), line});
  }
}

std::vector<GeometryBase*> SolverSlotdog::GetTangentEndLines() const {
  std::vector<GeometryBase*> lines;
  // The order is by ascending edge number, not by side: lines at edges 40 and 12 come out as 12,
  // 40.
  for (const auto& [edge, line] : endLines_) lines.push_back(line);
  return lines;
}

}  // namespace VOVERAD019
