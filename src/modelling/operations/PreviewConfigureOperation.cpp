/*
 * Sets up a solver around one seed edge without moving anything. In a 2D profile the geometries of
 * the edge's vertices, and for a circle or an ellipse some extra points and the centre, go to the
 * dimension system as one desired translation along the Z axis. The solve and drag calls are
 * answered with constants.
 */
#include "modelling/operations/PreviewConfigureOperation.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

PreviewConfigureOperation::PreviewConfigureOperation(Interaction* interaction, const RefDefPair& seed)
    : Operation(interaction), seed_(seed) {}

QOR::OperationType PreviewConfigureOperation::GetType() const { return QOR::OperationTypePreviewConfigure; }

// An edge closed in itself has no vertices, so the list can be empty. The kernel is asked about
// the bare entity, so the vertices take over the seed's instance.
std::vector<RefDefPair> PreviewConfigureOperation::GetVertexRefDefPairs() const {
  RefDefPairs vertices;
  for (const int vertex : BaseOf(interaction_)->GetBXUtils().EdgeGetVertices(seed_.entity)) {
    vertices.push_back({vertex, seed_.instance});
  }
  return vertices;
}

// In a plane the edge is pulled by its points, as far as the dimension system offers that.
bool PreviewConfigureOperation::AddLateSolverData(Solver& solver) {
  if (BaseOf(interaction_)->GetProfileSolverType() != QOR::ProfileSolverType2D) return true;
  std::vector<GNode*> nodes;
  for (const RefDefPair& vertex : GetVertexRefDefPairs()) {
    if (Geometry* const geometry = solver.GetOrMakeGeometry(vertex, true, false)) nodes.push_back(geometry);
  }
  // Has to come before the test for empty nodes: a full circle brings no vertices and gets its
  // points here.
  if (!AddRoundEdge(solver, nodes)) return false;
  std::vector<Bond*> bonds;
  return nodes.empty() || solver.GetDimSys().AddDesiredLinearTranslate(nodes, GetZAxisDir(), bonds);
}

// Vertices alone do not hold a circle or an ellipse: it gets the points that are missing, and its centre.
bool PreviewConfigureOperation::AddRoundEdge(Solver& solver, std::vector<GNode*>& nodes) const {
  GeometryDefinition shape;
  const EntityClass kind = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(seed_.entity, shape);
  if (kind != EntityClass::Circle && kind != EntityClass::Ellipse) return true;
  // Counted before points are added. A full circle about the origin with refDirection (1,0,0) and
  // radius 5 gets (5,0,0). A full ellipse with axis (0,0,1) and minorRadius 3 gets (0,3,0) as
  // well; with one vertex it gets just that second point, with two neither.
  const std::size_t vertexCount = nodes.size();
  std::vector<Vec> points;
  if (vertexCount == 0) points.push_back(shape.position + shape.refDirection * shape.radius);
  if (kind == EntityClass::Ellipse && vertexCount < 2) {
    points.push_back(shape.position + CrossProduct(shape.axis, shape.refDirection) * shape.minorRadius);
  }

  Geometry* const edge = solver.GetOrMakeGeometry(seed_, true, false);
  const Xform* const placement = XformOf(seed_.instance);
  for (const Vec& place : points) {
    GPoint* const point = GPoint::Create(solver.GetDimSys(), place, placement);
    if (!point->AddToQuaSen()) return false;
    // Ties the point to the curve; without the bond it could be pulled away from the edge it
    // stands for.
    TypedBond* const bond = TypedBond::Create(solver.GetDimSys(), DimSysDTypeCoincident, edge, point);
    if (!bond || !bond->AddToQuaSen()) return false;
    nodes.push_back(point);
  }
  Geometry* entity = nullptr;
  GeometryBase* centre = nullptr;
  std::vector<GeometryBase*> others;
  // An arc with both vertices gets its centre too.
  if (!solver.GetOrMakeSubtypeConstructionGeometries(GeometrySubtype::Centre, seed_, entity, centre, others) ||
      !centre) {
    return false;
  }
  nodes.push_back(centre);
  return true;
}

bool PreviewConfigureOperation::GetSolveParameters(bool&, DimSysTransformData&, bool&, bool&) { return false; }

QOR::ResultType PreviewConfigureOperation::StepDragLinear(const Vec&) { return QOR::ResultTypeSuccess; }

void PreviewConfigureOperation::GetSeedData(RefDefPairs& seeds) { seeds.push_back(seed_); }

}  // namespace VOVERAD019
