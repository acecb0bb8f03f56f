// Adaptive lift: the neighbours of a flat face that is moved stay attached to its edges and tip about a point far away.

#include <algorithm>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "modelling/operations/Operation.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// Builds the solver's constructions in two passes that share linesOnFaces_. AttachNeighbours ties
// lines that move with the group to the flat faces beside it and notes them for each neighbour.
// AddTippingPoints must run after it, as it measures from these lines to find the corner that each
// neighbour can turn about. Blends and chamfers are looked through in both: the flat faces behind
// them count, and the line where these would meet stands for the lost edge.
struct Line {
  Vec position;
  Dir direction;
};

// Serves one group: the lines collected are kept, so a second call of AttachNeighbours would add
// to those of the first.
class AdaptiveLifter {
 public:
  AdaptiveLifter(Interaction& interaction, Solver& solver, std::function<bool(int)> isMoving)
      : interaction_(interaction), kernel_(interaction.GetBXUtils()), solver_(solver), isMoving_(std::move(isMoving)) {}

  // Ties them to lines that move with the group. Answers them.
  std::vector<int> AttachNeighbours(const EntityGroup& group) {
    // A neighbour of two moved faces is listed twice, once for each.
    std::vector<int> neighbours;
    for (const auto& [pair, behaviour] : group.GetMembers()) {
      Set* const set = IsHeldByFeature(pair.entity) ? nullptr : group.GetBodyLevelSet(pair.instance);
      if (!set || behaviour == QOR::ReferenceBehaviourPositioning || !kernel_.FaceIsPlanar(pair.entity)) continue;
      const std::vector<int> adjacent = kernel_.FaceGetAdjacentFaces(pair.entity);
      // The set makes sure that a face is attached once for each moved face, for Attach goes
      // through all their common edges by itself.
      for (const int face : std::set<int>(adjacent.begin(), adjacent.end())) {
        if (isMoving_(face) || IsHeldByFeature(face)) continue;
        if (const int neighbour = Attach(pair.entity, face, *set)) neighbours.push_back(neighbour);
      }
    }
    return neighbours;
  }

  // One for each neighbour that has any. Appends those that tip. False when all lie on the edges that move.
  bool AddTippingPoints(std::vector<int>& tippingFaces) {
    for (const auto& [face, lines] : linesOnFaces_) {
      const Pivot* best = nullptr;
      double farthest = 0;
      const std::vector<Pivot> pivots = FindPivots(face);
      for (const Pivot& pivot : pivots) {
        for (const Line& line : lines) {
          const double distance = DistancePointToLine(pivot.position, line.position, line.direction);
          // Starting from 0 and asking for more, this leaves out corners that lie on the lines.
          // For a line at y = 0 and corners at y = 0, 4 and 7, the one at 7 is taken; of equals
          // the first stays.
          if (distance <= farthest) continue;
          farthest = distance;
          best = &pivot;
        }
      }
      if (best && AddPivot(face, *best)) tippingFaces.push_back(face);
      // There are corners, but each lies on the moving lines. A neighbour with no corners at all
      // is passed over instead and does not fail the lift.
      if (!best && !pivots.empty()) return false;
    }
    return true;
  }

 private:
  struct Pivot {
    Vec position;
    int roundFace = 0;  // that is fixed instead, when the neighbour runs into it smoothly
  };
  // What a blend or a chamfer between two flat faces replaces: their common edge.
  struct SharpEdge {
    int first = 0;
    int second = 0;
    Line line;
  };

  bool IsHeldByFeature(int face) { return interaction_.Model()->TopolHasAssociatedNonVariationalComplexFeature(face); }

  bool FindUnders(int face, std::vector<std::vector<int>>& unders) {
    // Callers use one vector for several faces, so what the last one left is cleared first.
    unders.clear();
    return interaction_.FindTerminalUndersOfBlendOrChamfer(face, 3, unders);
  }

  std::optional<SharpEdge> FindSharpEdge(const std::vector<std::vector<int>>& unders) {
    // Just one face on either side is accepted; with more there would be no single edge to
    // restore.
    if (unders.size() != 2 || unders[0].size() != 1 || unders[1].size() != 1) return std::nullopt;
    SharpEdge edge{unders[0].front(), unders[1].front(), {}};
    GeometryDefinition first, second;
    const bool areFlat = kernel_.EntityGetGeometryDefinition(edge.first, first) == EntityClass::Plane &&
                         kernel_.EntityGetGeometryDefinition(edge.second, second) == EntityClass::Plane;
    const bool doMeet = areFlat && IntersectPlanes(first.position, first.axis, second.position, second.axis,
                                                   &edge.line.position, &edge.line.direction);
    return doMeet ? std::optional(edge) : std::nullopt;
  }

  // Behind a blend or a chamfer lies the neighbour proper. 0 for one that cannot tip.
  int Attach(int moved, int face, Set& set) {
    std::vector<std::vector<int>> unders;
    if (FindUnders(face, unders)) {
      const std::optional<SharpEdge> edge = FindSharpEdge(unders);
      // The blend must belong to the moved face. One that joins two other faces and merely touches
      // it gives no line to hold on to.
      if (!edge || (moved != edge->first && moved != edge->second)) return 0;
      const int other = moved == edge->first ? edge->second : edge->first;
      // The caller has tested only the blend, so the face behind it is tested here.
      if (IsHeldByFeature(other)) return 0;
      AddLine(edge->line, other, set);
      return other;
    }
    if (!kernel_.FaceIsPlanar(face)) return 0;
    for (const int edge : kernel_.FacesGetCommonEdges(face, moved)) {
      GeometryDefinition shape;
      if (kernel_.EntityGetGeometryDefinition(edge, shape) == EntityClass::Line) {
        AddLine({shape.position, shape.axis}, face, set);
      }
    }
    return face;
  }

  void AddLine(const Line& line, int face, Set& set) {
    GLine* const construction = GLine::Create(set.GetDimSys(), line.position, line.direction);
    construction->AddToQuaSen();
    // United with the set of the moved face, the line goes where the group goes. The bond below
    // keeps it in the plane of the neighbour, which has to follow.
    solver_.UnionGeometryWithSet(&set, construction);
    Geometry* const geometry = FindOrPlaceGeometry(face);
    // Without geometry in the solver the neighbour gets no bond, and no line is noted, so
    // AddTippingPoints does not look at it for this line.
    if (!geometry) return;
    interaction_.GetUnitAccessData().adaptiveLiftNeighbourEntities.emplace_back(face, 0);
    linesOnFaces_[face].push_back(line);
    TypedBond::Create(set.GetDimSys(), DimSysDTypeCoincident, construction, geometry)->AddToQuaSen();
  }

  Geometry* FindOrPlaceGeometry(int face) {
    const RefDefPair pair = {face, nullptr};
    // The entity is added only when the solver does not know it yet. The second search can still
    // find nothing, so callers have to test for null.
    if (!solver_.FindGeometry(pair, false)) solver_.AddEntityToBodyStarMap(face);
    Geometry* const geometry = solver_.FindGeometry(pair, false);
    if (geometry) geometry->AddToQuaSen();
    return geometry;
  }

  // Corners away from all that moves, and those that blends have cut off.
  std::vector<Pivot> FindPivots(int face) {
    std::vector<Pivot> pivots;
    std::map<int, std::set<int>> cornersOfBlends;
    std::vector<std::vector<int>> unders;
    for (const int corner : kernel_.FaceGetVertices(face)) {
      const std::vector<int> around = kernel_.VertexGetFaces(corner);
      // A corner that touches a moving or a held face cannot serve as a resting point, whatever
      // its other faces are.
      if (std::ranges::any_of(around, [this](int other) { return isMoving_(other) || IsHeldByFeature(other); }))
        continue;
      Pivot pivot;
      bool isSharp = true;
      for (const int other : around) {
        if (other == face) continue;
        if (FindUnders(other, unders)) {
          isSharp = false;
          // Such a corner is only where the blend ends. It is kept under its blend, so that each
          // blend is worked out once, with all its corners at this face.
          cornersOfBlends[other].insert(corner);
        } else if (kernel_.EntityGetGeometryClass(other) == EntityClass::Cylinder &&
                   kernel_.FacesMeetSmoothlyAtVertex(corner, face, other)) {
          // The corner stays a candidate, but if it is chosen, AddPivot fixes this cylinder
          // instead of the point.
          pivot.roundFace = other;
        }
      }
      if (isSharp && kernel_.VertexGetPoint(corner, pivot.position)) pivots.push_back(pivot);
    }
    for (const auto& [blend, corners] : cornersOfBlends) AddPivotsOfBlend(face, blend, corners, pivots);
    return pivots;
  }

  void AddPivotsOfBlend(int face, int blend, const std::set<int>& corners, std::vector<Pivot>& pivots) {
    std::vector<std::vector<int>> unders;
    // The answer needs no test, as FindPivots lists only faces for which the same search
    // succeeded.
    FindUnders(blend, unders);
    const std::optional<SharpEdge> edge = FindSharpEdge(unders);
    if (!edge || isMoving_(edge->first) || isMoving_(edge->second)) return;
    const auto& [position, direction] = edge->line;
    Vec point;
    // The blend runs along a side of this face, so its corners are moved out to the lost edge. If
    // that lies at y = 10 along x, a corner at (5, 8, 0) gives (5, 10, 0).
    if (face == edge->first || face == edge->second) {
      for (const int corner : corners) {
        if (kernel_.VertexGetPoint(corner, point)) pivots.push_back({ProjectPointOnLine(point, position, direction)});
      }
      return;
    }
    // Here the blend ends at the face instead, and the lost edge meets its plane in one point: the
    // corner as it would be without the blend. It is added once, however many corners the blend
    // has here.
    GeometryDefinition plane;
    kernel_.EntityGetGeometryDefinition(face, plane);
    if (IntersectLineWithPlane(position, direction, plane.position, plane.axis, &point)) pivots.push_back({point});
  }

  // Whether the face tips about a point.
  bool AddPivot(int face, const Pivot& pivot) {
    if (pivot.roundFace) {
      if (Geometry* const round = FindOrPlaceGeometry(pivot.roundFace)) round->Fix(true);
      // The neighbour is held through the round face, so it is not reported as one that tips.
      return false;
    }
    Geometry* const geometry = FindOrPlaceGeometry(face);
    if (!geometry) return false;
    interaction_.GetUnitAccessData().adaptiveLiftTippingPoints.emplace_back(pivot.position, 0);
    GPoint* const point = GPoint::Create(geometry->GetDimSys(), pivot.position);
    point->AddToQuaSen();
    // The point is fixed and the plane has to pass through it, while the lines on the other side
    // move. This is what makes the face tip and not move as a whole.
    point->Fix(true);
    TypedBond::Create(geometry->GetDimSys(), DimSysDTypeCoincident, point, geometry)->AddToQuaSen();
    return true;
  }

  Interaction& interaction_;
  BXUtils& kernel_;
  Solver& solver_;
  const std::function<bool(int)> isMoving_;
  std::map<int, std::vector<Line>> linesOnFaces_;
};

}  // namespace

// Tells what counts as moving: members of the rigid groups and whatever is selected. Only tags are
// compared, not instances.
bool Operation::IsAdaptiveLiftSeedEntity(int entity) {
  const std::vector<Reference*>& selected = interaction_->GetSelectionManager().GetFilteredSelectedReferences();
  return multipleRigidGroupEntities_.contains(entity) ||
         std::ranges::any_of(selected, [entity](const Reference* one) { return one->GetEntityTag() == entity; });
}

bool Operation::MakeAdaptiveLiftConstructions(Solver& solver, EntityGroup* group) {
  AdaptiveLifter lifter(*interaction_, solver, [this](int entity) { return IsAdaptiveLiftSeedEntity(entity); });
  for (const int face : lifter.AttachNeighbours(*group)) lift_.neighbourSeeds.push_back({face, nullptr});
  std::vector<int> tippingFaces;
  const bool canAllTip = lifter.AddTippingPoints(tippingFaces);
  // Those found before a failure are noted as well, for the answer is given only afterwards.
  for (const int face : tippingFaces) lift_.potentialTippingFaces.insert({face, nullptr});
  return canAllTip;
}

bool Operation::MakeAdaptiveLiftConstructionsForGroups(Solver& solver) {
  // With profiles there is nothing to construct, which counts as success. The seeds of an earlier
  // call stay in this case.
  if (!interaction_->GetProfiles().empty()) return true;
  // Cleared once for all groups, since each group appends its own; clearing for each would keep
  // only the last.
  lift_.neighbourSeeds.clear();
  // Stops at the first group that cannot tip, so the groups after it get no constructions.
  return std::ranges::all_of(multipleRigidGroups_,
                             [&](EntityGroup* group) { return MakeAdaptiveLiftConstructions(solver, group); });
}

}  // namespace VOVERAD019
