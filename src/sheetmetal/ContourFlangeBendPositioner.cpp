/*
 * Carries the solved bend of the first column over to another column, builds that shape as
 * separate tool bodies and pairs their faces, edges and vertices with those of the bend in the
 * model. DetermineReplacementTopols runs the steps in a fixed order: transform and normal, states
 * before and after, ends, tools, present parts, matching. Later steps read what earlier ones left
 * in place_, normal_, ends_ and along_. The maps are filled in the last step, so they stay empty
 * when an earlier one fails. They refer to bodies held in tools_, which the destructor deletes.
 */
#include "sheetmetal/ContourFlangeBendPositioner.h"

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {
namespace {

using Positioner = ContourFlangeBendPositioner;

double DistanceToAxis(const Vec& p, const Positioner::Cylinder& cylinder) {
  // Equal to the radius when the point lies on the cylinder, which is how DivideEnd tells arcs
  // from other sides.
  return DistancePointToLine(p, cylinder.position, cylinder.axis);
}

Dir RayTo(const Vec& p, const Positioner::Cylinder& cylinder) {
  // Direction square to the axis, so it tells the angle of a point around the bend whatever its
  // place along it. A point on the axis has none.
  return Dir(p - ProjectPointOnLine(p, cylinder.position, cylinder.axis));
}

// From a point of the surface, whether the kernel divides the face across its thickness along u or along v.
bool DivideEnd(int face, const Two<Positioner::Cylinder>& cylinders) {
  BXUtils kernel;
  UVBox box;
  Vec side;
  if (!kernel.FaceGetUVBox(face, box)) return false;
  const double u = (box.uLow + box.uHigh) / 2, v = (box.vLow + box.vHigh) / 2;
  // Takes the middle of the side at vLow. With radii 2 and 3, a distance of 2 or 3 means that this
  // side follows an arc, so the cut across the thickness is at constant u; a distance of 2.5 means
  // that it crosses the thickness itself, so the cut is at constant v.
  if (!kernel.SurfaceEvaluateAtUV(kernel.EntityGetGeometry(face), {u, box.vLow}, side)) return false;
  const bool runsAlongU = std::ranges::any_of(cylinders, [&](const Positioner::Cylinder& cylinder) {
    return IsEqualLinear(DistanceToAxis(side, cylinder), cylinder.radius);
  });
  std::vector<int> edges;
  return kernel.FaceSplitAtParam(face, runsAlongU ? u : v, runsAlongU ? BX::ParamDirection::U : BX::ParamDirection::V,
                                 nullptr, &edges) &&
         edges.size() == 1;
}

}  // namespace

ContourFlangeBendPositioner::ContourFlangeBendPositioner(ContourFlange& flange, int column, int row, int bend,
                                                         const MasterColumnBendData& master,
                                                         const std::array<double, 2>& gaps)
    : flange_(flange), column_(column), row_(row), bend_(bend), master_(master), gaps_(gaps) {}

// Deletion asks the flange for its version, so the flange must outlive the positioner.
ContourFlangeBendPositioner::~ContourFlangeBendPositioner() {
  AnswerScope::TidyUp([this] {
    for (QORBody& tool : tools_) {
      if (tool.IsBody()) tool.Delete(flange_.GetVersion());
    }
  });
}

bool ContourFlangeBendPositioner::DetermineReplacementTopols() {
  const int bend = GetEditedEntity(bend_);
  if (row_ < 1 || !bend || !flange_.CalculateColumnXform(column_, place_)) return false;
  Xform next;
  flange_.CalculateColumnXform(1, next);
  const CurrentPartitionSwitch partition(flange_.GetBody().GetPartition());
  const Dir axis = master_.cylinders[1].after.axis;
  // The axis of the first column and the same axis carried to the second one span the plane of the
  // bends; axes along x and y give a normal along z. place_ then turns it to this column.
  normal_ = place_ * GetNormalDir(axis, next * axis);

  const State before = MakeState(false), after = MakeState(true);
  // Tools are made before the present parts are sought, because that search may split faces of the
  // model and should not do so for a bend that cannot be built. It also needs along_, which
  // FindEnds sets.
  const auto tools = FindEnds(after) ? MakeTools(after) : std::nullopt;
  const auto present = tools ? FindPresentParts(bend, before, after.IsDivided()) : std::nullopt;
  if (!present) return false;
  Match(*present, before, *tools, after);
  return true;
}

// A plate that lies in the plane of the bends touches both cylinders there, and goes by the other one.
ContourFlangeBendPositioner::State ContourFlangeBendPositioner::MakeState(bool isAfter) const {
  State state;
  Two<bool> isLevel{};
  for (int i = 0; i < 2; ++i) {
    const Cylinder& cylinder = isAfter ? master_.cylinders[i].after : master_.cylinders[i].before;
    const Plane& heal = isAfter ? master_.healPlanes[i].after : master_.healPlanes[i].before;
    // Everything known of the first column is moved to this one; the radius stays.
    state.cylinders[i] = {place_ * cylinder.position, place_ * cylinder.axis, cylinder.radius};
    state.planes[i] = {place_ * heal.position, place_ * heal.normal};
  }
  const Cylinder& inner = state.cylinders[0];
  for (int i = 0; i < 2; ++i) {
    const Plane& master = isAfter ? master_.nearFaces[i].after : master_.nearFaces[i].before;
    const Plane near = {place_ * master.position, place_ * master.normal};
    // The foot of the perpendicular from the axis to the near face is where a plane that touches
    // the cylinder meets it, so the ray points to where the plate begins.
    state.rays[i] = Dir(ProjectPointOnPlane(inner.position, near.position, near.normal) - inner.position);
    // With radii 2 and 3, a near face 2 from the axis runs into the inner cylinder and one 3 away
    // into the outer one.
    state.isNearInner[i] =
        IsEqualLinear(DistancePointToPlane(inner.position, near.position, near.normal), inner.radius);
    isLevel[i] = AreDirsParallel(near.normal, normal_);
  }
  // A level plate takes the answer of the other one, so it cannot make the bend divided.
  if (isLevel[0]) {
    state.isNearInner[0] = state.isNearInner[1];
  } else if (isLevel[1]) {
    state.isNearInner[1] = state.isNearInner[0];
  }
  return state;
}

bool ContourFlangeBendPositioner::FindEnds(const State& after) {
  const auto& [position, axis, radius] = after.cylinders[1];
  Two<Vec> points;
  for (int i = 0; i < 2; ++i) {
    const auto end = flange_.CalculateEndPlane(column_, i == 1);
    if (!end) return false;
    // The normal looks out of the bend, so subtracting shortens it: an end at x = 100 with normal
    // +x and a gap of 1.5 moves to 98.5.
    ends_[i] = {end->position - gaps_[i] * end->normal, end->normal};
    if (!IntersectLineWithPlane(position, axis, ends_[i].position, ends_[i].normal, &points[i])) return false;
  }
  // Without length there is no direction to take. along_ runs from the end before to the end
  // after, whichever way the axis points.
  if (ArePositionsCoincident(points[0], points[1])) return false;
  along_ = Dir(points[1] - points[0]);
  return true;
}

std::optional<Two<BendParts>> ContourFlangeBendPositioner::MakeTools(const State& after) {
  if (!after.IsDivided()) {
    // Both plates have the same near cylinder here, so either number would do. The tool is
    // returned twice so that Match can index by plate.
    const auto tool = MakeTool(after, 1, after.planes, after.rays);
    return tool ? std::optional(Two<BendParts>{*tool, *tool}) : std::nullopt;
  }
  // The layer that is near changes where the bend runs through the plane of all bends of the row.
  const Cylinder& cylinder = after.cylinders[1];
  // The normal is turned to the side on which the bend lies. With rays at 30 and 120 degrees and
  // the normal at 90, the low tool spans 30 to 90 and the high one 90 to 120; a normal at 270 is
  // flipped first.
  const Dir middle = DotProduct(normal_, after.rays[0] + after.rays[1]) < 0 ? -normal_ : normal_;
  const Plane between = {cylinder.position, GetNormalDir(cylinder.axis, middle)};
  const auto low = MakeTool(after, 0, {after.planes[0], between}, {after.rays[0], middle});
  const auto high = low ? MakeTool(after, 1, {between, after.planes[1]}, {middle, after.rays[1]}) : std::nullopt;
  return high ? std::optional(Two<BendParts>{*low, *high}) : std::nullopt;
}

// Out of a round bar that reaches beyond both ends.
std::optional<BendParts> ContourFlangeBendPositioner::MakeTool(const State& after, int plate, const Two<Plane>& planes,
                                                               const Two<Dir>& rays) {
  // The bar has the radius of the near cylinder, and the ends are cut on it, so the gap is kept on
  // the layer where corners measure it.
  const bool isInner = after.isNearInner[plate];
  const auto& [position, axis, radius] = after.cylinders[isInner ? 0 : 1];
  const double thickness = after.cylinders[1].radius - after.cylinders[0].radius;
  Two<Vec> reached;
  for (int i = 0; i < 2; ++i) {
    const double cosine = std::abs(DotProduct(ends_[i].normal, along_));
    if (!IntersectLineWithPlane(position, axis, ends_[i].position, ends_[i].normal, &reached[i])) return std::nullopt;
    // A slanted end plane reaches radius * tan(angle) past its point on the axis, which is less
    // than the length added here. For radius 3 and 60 degrees that is about 5.2 against 9.
    reached[i] += (i == 0 ? -1 : 1) * radius * (1 + 1 / cosine) * along_;
  }
  const Vec middle = rays[0] + rays[1];
  // Opposite rays cancel out and leave no middle to tell the bend from the rest of the bar.
  if (IsZeroLengthVec(middle) || thickness <= LinearTolerance) return std::nullopt;
  const Dir ray(middle);
  const QORBody bar =
      QORBody::CreateSolidCylinder(reached[0], along_, -ray, radius, DistanceBetweenPoints(reached[0], reached[1]));
  if (!bar.IsNotNull()) return std::nullopt;
  // Kept before the next step can fail, so that the destructor finds it.
  tools_.push_back(bar);
  for (const Plane& cut : {ends_[0], ends_[1], planes[0], planes[1]}) {
    const TemporaryKernelEntity plane(EntityClass::Plane, &cut.position, &cut.normal);
    if (!bar.ImprintPlane(plane.tag())) return std::nullopt;
  }

  BXUtils kernel;
  const QOR::Version version = flange_.GetVersion();
  for (const int face : bar.GetFaces(version)) {
    Vec inside;
    const std::set<int> beside = kernel.FaceGetAdjacentFaceSet(face);
    // Pieces beyond the ends touch the flat caps of the bar; those between the two cuts touch
    // none.
    const bool isBetweenEnds = kernel.FaceIsCylindrical(face) && std::ranges::none_of(beside, [&](int neighbour) {
                                 return kernel.FaceIsPlanar(neighbour);
                               });
    if (!isBetweenEnds || !kernel.FaceFindInteriorVector(face, inside)) continue;
    // Keeps the piece no farther from the middle than the first ray. With rays at 0 and 90 degrees
    // the limit is cos 45, about 0.71; a piece around 225 degrees gives about -1.
    if (DotProduct(RayTo(inside, after.cylinders[1]), ray) < DotProduct(rays[0], ray)) continue;
    const QORBody tool = QORBody::MakeSheetBodyFromFaces(face);
    if (!tool.IsNotNull()) return std::nullopt;
    tools_.push_back(tool);
    // Grows away from the near cylinder: with radii 2 and 3, outwards from 2 or inwards from 3.
    if (!tool.Thicken(isInner ? thickness : 0, isInner ? 0 : thickness, LinearTolerance)) return std::nullopt;
    return FindBendParts(tool.GetFaces(version), planes, along_);
  }
  return std::nullopt;
}

// Ends that are whole and must not be stay divided only when both can be.
std::optional<BendParts> ContourFlangeBendPositioner::FindPresentParts(int bend, const State& before,
                                                                       bool mustBeDivided) const {
  const auto find = [&] {
    std::vector<int> faces;
    KYMUtils::AskFeatureTopolList(bend, *BaseOf(flange_.GetInteraction())->GetFeatureMultipleBodyParameters(bend),
                                  faces);
    return FindBendParts(faces, before.planes, along_);
  };
  auto parts = find();
  if (!parts || !mustBeDivided || parts->IsDivided()) return parts;
  BXUtils kernel;
  // The first end may split and the second fail, so the mark lets both be undone together. The
  // tools already exist by now, and going back does not take them away.
  const int mark = kernel.PartitionMakePmark(QORBody::QORBodyOfEntity(parts->cylinders[0]).GetPartition());
  const bool isDivided =
      DivideEnd(parts->ends[0][0], before.cylinders) && DivideEnd(parts->ends[1][0], before.cylinders);
  // Splitting changes the faces of the bend, so its parts are looked up again.
  parts = isDivided ? find() : std::nullopt;
  if (parts && !parts->IsDivided()) parts.reset();
  if (!parts) kernel.PmarkGoto(mark);
  kernel.PmarkDelete(mark);
  return parts;
}

void ContourFlangeBendPositioner::Match(const BendParts& present, const State& before, const Two<BendParts>& tools,
                                        const State& after) {
  BXUtils kernel;
  const auto add = [&](int edge, int tool, const auto& keyBefore, const auto& keyAfter) {
    const auto runsUp = [&](int of, const auto& key) {
      const std::vector<Vec> points = kernel.EdgeGetVertexPoints(of);
      return points.size() == 2 && key(points[0]) < key(points[1]);
    };
    // An edge is reversed when it and its partner run in opposite senses by the same measure: one
    // from distance 2 to 3 and the other from 3 to 2 gives true. The keys differ because the bend
    // may have moved between the states.
    edges_[edge] = {tool, runsUp(edge, keyBefore) != runsUp(tool, keyAfter)};
  };
  const auto alongAxis = [this](const Vec& p) { return DotProduct(p, along_); };
  const auto outwards = [](const State& state) {
    return [&state](const Vec& p) { return DistanceToAxis(p, state.cylinders[0]); };
  };
  const auto fromLowPlate = [](const State& state) {
    // The negative cosine of the angle from the first plate's ray rises from -1 at the plate to 0
    // at 90 degrees, so it orders the ends of an arc up to half a turn.
    return [&state](const Vec& p) { return -DotProduct(RayTo(p, state.cylinders[0]), state.rays[0]); };
  };
  for (int plate = 0; plate < 2; ++plate) {
    const BendParts& tool = tools[plate];
    for (int i = 0; i < 2; ++i) {  // a cylinder, or an end
      // In a divided bend each cylinder comes from the tool made on it: with near sides inner and
      // outer, the first tool gives the inner face and the second the outer one. Undivided tools
      // are the same, so writing twice does no harm.
      if (after.isNearInner[plate] == (i == 0) || !after.IsDivided()) faces_[present.cylinders[i]] = tool.cylinders[i];
      faces_[present.ends[i][plate]] = tool.ends[i][plate];
      add(present.plateEdges[plate][i], tool.plateEdges[plate][i], alongAxis, alongAxis);
      add(present.crossEdges[i][plate], tool.crossEdges[i][plate], outwards(before), outwards(after));
      for (int cylinder = 0; cylinder < 2; ++cylinder) {
        add(present.arcs[i][plate][cylinder], tool.arcs[i][plate][cylinder], fromLowPlate(before), fromLowPlate(after));
      }
    }
  }
  if (!after.IsDivided()) return;
  for (int end = 0; end < 2; ++end) {
    // The low tool ends at the dividing plane, so its second cross edge is the partner of the edge
    // that splits this end.
    const int middle = present.middles[end], tool = tools[0].crossEdges[end][1];
    add(middle, tool, outwards(before), outwards(after));
    std::vector<int> from = kernel.EdgeGetVertices(middle), to = kernel.EdgeGetVertices(tool);
    // Reads the reversal that was just stored. Turning the list round puts vertices of the same
    // distance from the axis at the same place.
    if (edges_[middle].second) std::ranges::reverse(to);
    for (std::size_t i = 0; i < std::min(from.size(), to.size()); ++i) vertices_[from[i]] = to[i];
  }
}

}  // namespace VOVERAD019
