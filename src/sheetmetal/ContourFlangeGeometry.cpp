// Where the columns of a contour flange stand, and how they lie to each other.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {

// The line has no ends yet. There is none for a column out of range or where the two planes do not
// cross.
std::optional<ContourFlange::BaseLine> ContourFlange::FindBaseLine(int column) const {
  if (column < 0 || column >= GetColumnCount()) return std::nullopt;
  const OutwardPlane first = ReadOutwardPlane(GetColumnReferences(column).front()->GetEntityTag());
  const OutwardPlane base = ReadOutwardPlane(GetBaseFaceForColumn(column));
  BaseLine line;
  if (!IntersectPlanes(first.position, first.normal, base.position, base.normal, &line.point, &line.direction)) {
    return std::nullopt;
  }
  return line;
}

// Columns on a single base share its face, so only their first rows can tell them apart. With
// several bases it is the base faces that differ.
std::pair<int, int> ContourFlange::GetFacesAtSymmetryPlane(int column, int next) const {
  const auto faceOf = [this](int i) {
    return IsSingleBasePlateContourFlange() ? GetColumnReferences(i).front()->GetEntityTag() : GetBaseFaceForColumn(i);
  };
  return {faceOf(column), faceOf(next)};
}

std::optional<OutwardPlane> ContourFlange::CalculateSymmetryPlane(int column, int next) const {
  const auto [face, nextFace] = GetFacesAtSymmetryPlane(column, next);
  const OutwardPlane a = ReadOutwardPlane(face), b = ReadOutwardPlane(nextFace);
  OutwardPlane between;
  if (!IntersectPlanes(a.position, a.normal, b.position, b.normal, &between.position)) return std::nullopt;
  // The difference of two outward unit normals halves the angle between the faces. Normals (1, 0,
  // 0) and (0, 1, 0) give the direction (-1, 1, 0), which is the plane x = y through the line
  // where the faces cross.
  between.normal = Dir(b.normal - a.normal);
  const auto line = FindBaseLine(column);
  // A plane along which the base line runs cannot end the column.
  if (line && AreDirsPerpendicular(line->direction, between.normal)) return std::nullopt;
  Vec inside;
  BXUtils().FaceFindInteriorVector(face, inside);
  // Turns the normal away from the inside of the column's face, towards the neighbour. FindOpenEnd
  // relies on this sense to tell the two sides apart.
  if (DotProduct(between.normal, between.position - inside) <= 0) between.normal = -between.normal;
  return between;
}

// Without a neighbour there: at the vertex that lies farthest from the one on the other side.
std::optional<OutwardPlane> ContourFlange::FindOpenEnd(int column, int neighbour) const {
  const auto line = FindBaseLine(column);
  const auto between = CalculateSymmetryPlane(column, neighbour);
  Vec other;
  if (!line || !between ||
      !IntersectLineWithPlane(line->point, line->direction, between->position, between->normal, &other)) {
    return std::nullopt;
  }
  BXUtils kernel;
  Vec end = other;
  double farthest = 0;
  // Looks through all rows, because a higher plate may reach further out than the first.
  for (int row = 0; row < GetNumRows(); ++row) {
    for (const int face : AskLayerFaces(GetPlate(column, row))) {
      for (const int vertex : kernel.FaceGetVertices(face)) {
        const Vec foot = ProjectPointOnLine(kernel.VertexGetPosition(vertex), line->point, line->direction);
        const double distance = DistanceBetweenPoints(foot, other);
        // Feet on the neighbour's side of the plane do not count. With the plane met at 0 and the
        // column on the negative side, feet at 3, -40 and -55 give the end at -55.
        if (DotProduct(foot - between->position, between->normal) >= 0 || distance <= farthest) continue;
        end = foot;
        farthest = distance;
      }
    }
  }
  // The normal points outwards, away from the neighbour. Without a foot on the column's own side
  // there is no direction to take, hence no plane.
  return farthest > 0 ? std::optional(OutwardPlane{end, Dir(end - other)}) : std::nullopt;
}

std::optional<OutwardPlane> ContourFlange::CalculateEndPlane(int column, bool isAfter) const {
  const int count = GetColumnCount(), neighbour = isAfter ? column + 1 : column - 1;
  if (column < 0 || column >= count) return std::nullopt;
  const bool isOpen = GetIsOpen() && (neighbour < 0 || neighbour >= count);
  // For an open end, 2 * column - neighbour is the neighbour on the other side: column 0 with -1
  // gives 1, column 3 of four with 4 gives 2. On a closed flange adding the count before the
  // remainder turns -1 into 3.
  return isOpen ? FindOpenEnd(column, 2 * column - neighbour)
                : CalculateSymmetryPlane(column, (neighbour + count) % count);
}

std::optional<ContourFlange::BaseEdge> ContourFlange::FindBaseEdge(int column) const {
  const auto line = FindBaseLine(column);
  const auto before = CalculateEndPlane(column, false), after = CalculateEndPlane(column, true);
  const bool isOuter = GetIsOpen() && (column == 0 || column + 1 == GetColumnCount());
  // An outer column of an open flange must have both planes or neither. The others may do with
  // one, and take the missing end from their plate.
  if (!line || (isOuter && before.has_value() != after.has_value())) return std::nullopt;
  // There is no plane between columns that face each other across the base, or stand in one plane: there they end where
  // their plates do.
  const auto plate = before && after ? std::nullopt : FindEdgeOfPlate(column, *line);
  // GoesBackwards calls this method again, but only for columns that have a plane at one end at
  // least. Those do not reach this branch, so the calls cannot go round in a circle.
  if (!before && !after)
    return plate && GoesBackwards() ? BaseEdge{plate->end, plate->start, -plate->direction} : plate;
  Vec start, end;
  // A missing plane counts as met and leaves its place to be filled in below.
  const auto isMet = [&](const std::optional<OutwardPlane>& plane, Vec& place) {
    return !plane || IntersectLineWithPlane(line->point, line->direction, plane->position, plane->normal, &place);
  };
  if (!isMet(before, start) || !isMet(after, end) || (!plate && !(before && after))) return std::nullopt;
  // The end of the plate that lies farther from the known point. With a plate from 0 to 100 and
  // the known end at 98, the other one is at 0.
  const auto beyond = [&](const Vec& p) {
    return DistanceBetweenPoints(plate->start, p) < DistanceBetweenPoints(plate->end, p) ? plate->end : plate->start;
  };
  if (!before) start = beyond(end);
  if (!after) end = beyond(start);
  // Two ends in one place would leave no direction for the edge.
  if (ArePositionsCoincident(start, end)) return std::nullopt;
  return BaseEdge{start, end, Dir(end - start)};
}

// Along the base, with that on one side for all columns.
std::optional<ContourFlange::BaseEdge> ContourFlange::FindEdgeOfPlate(int column, const BaseLine& line) const {
  // The sense comes from the two outward normals, base first, and not from the line passed in,
  // which only supplies the origin.
  const Dir along = GetNormalDir(ReadOutwardPlane(GetBaseFaceForColumn(column)).normal,
                                 ReadOutwardPlane(GetColumnReferences(column).front()->GetEntityTag()).normal);
  std::vector<double> places;
  for (const int face : AskLayerFaces(GetPlate(column, 0)))
    for (const int vertex : BXUtils().FaceGetVertices(face))
      places.push_back(DotProduct(BXUtils().VertexGetPosition(vertex) - line.point, along));
  if (places.empty()) return std::nullopt;
  // Places -10, 0 and 90 along the line give an edge from -10 to 90.
  const auto [low, high] = std::ranges::minmax(places);
  return BaseEdge{line.point + along * low, line.point + along * high, along};
}

// Whether the columns follow each other against the sense of the edges of their plates. Those that have a plane between
// them tell it.
bool ContourFlange::GoesBackwards() const {
  for (int column = 0; column < GetColumnCount(); ++column) {
    // Skipping columns without any plane also keeps FindBaseEdge from calling back here.
    if (!CalculateEndPlane(column, false) && !CalculateEndPlane(column, true)) continue;
    const auto line = FindBaseLine(column);
    const auto edge = FindBaseEdge(column), plate = line ? FindEdgeOfPlate(column, *line) : std::nullopt;
    // The first column with a plane decides for the whole flange. If its edge cannot be found, the
    // answer is false.
    return edge && plate && DotProduct(edge->direction, plate->direction) < 0;
  }
  return false;
}

bool ContourFlange::CalculateBaseEdge(int column, Vec& start, Dir& direction) const {
  const auto edge = FindBaseEdge(column);
  if (!edge) return false;
  start = edge->start;
  direction = edge->direction;
  return true;
}

// From column to column, so that a flange that goes once round does not turn over on the way.
bool ContourFlange::CalculateColumnXform(int column, Xform& transform) const {
  if (column < 0 || column >= GetColumnCount()) return false;
  Vec onPlane;
  Dir hint;
  CalculateContourFlangePlane(onPlane, hint);
  Xform found;
  std::optional<BaseEdge> previous;
  // Column 0 is the master, so for it the loop does not run and the transform stays as
  // constructed.
  for (int i = 0; column > 0 && i <= column; ++i) {
    const auto edge = FindBaseEdge(i);
    if (!edge) return false;
    if (previous) {
      Xform step;
      // Two opposite directions fix no axis of rotation between them, so the normal of the flange
      // plane goes along as a hint.
      step.rotation.SetRotationBetween(previous->direction, edge->direction, &hint);
      const auto middleOf = [](const BaseEdge& e) { return (e.start + e.end) / 2; };
      // Brings the middle of the previous edge onto the middle of this one. If the rotation takes
      // (50, 0, 0) to (0, 50, 0) and the new middle is (100, 50, 0), the translation is (100, 0,
      // 0).
      step.translation = middleOf(*edge) - step.rotation * middleOf(*previous);
      found = Xform(step, found);
    }
    previous = edge;
  }
  transform = found;
  return true;
}

void ContourFlange::CalculateContourFlangePlane(Vec& position, Dir& normal) const {
  const OutwardPlane base = ReadOutwardPlane(GetBaseFaceForColumn(0));
  position = base.position;
  normal = base.normal;
  if (IsSingleBasePlateContourFlange()) return;
  Dir first;
  CalculateBaseEdge(0, position, first);
  normal = GetNormalDir(base.normal, first);
  // Where its bases lean, each column sees another plane. All their edges lie in one, or it halves what they see.
  Vec all = normal;
  for (int column = 1; column < GetColumnCount(); ++column) {
    Vec start;
    Dir along;
    if (!CalculateBaseEdge(column, start, along)) continue;
    if (!AreDirsParallel(first, along)) {
      // Two edges that are not parallel fix the plane by themselves. Its normal is turned to the
      // side of the first column's, so that the order of the edges does not flip it.
      const Dir across = GetNormalDir(first, along);
      normal = DotProduct(across, normal) < 0 ? -across : across;
      return;
    }
    // Parallel edges leave the plane open, so the normals are added up: (0, 0, 1) and (1, 0, 0)
    // lead to the direction (1, 0, 1) halfway.
    all = all + GetNormalDir(ReadOutwardPlane(GetBaseFaceForColumn(column)).normal, along);
  }
  // Normals that cancel each other out leave that of the first column in force.
  if (!all.IsZero()) normal = Dir(all);
}

bool ContourFlange::GetMasterColumnTopRowThicknessPosition(Vec& position, Dir& normal) const {
  const std::vector<References>& tops = GetTopRowThicknessFaces();
  // Columns may have no top faces, so the first one that has some is used.
  const auto top = std::ranges::find_if(tops, [](const References& faces) { return !faces.empty(); });
  if (top == tops.end()) return false;
  const OutwardPlane plane = ReadOutwardPlane(top->front()->GetEntityTag());
  Xform place;
  if (!CalculateColumnXform(static_cast<int>(top - tops.begin()), place)) return false;
  // The transform leads from the first column to the one found, so its inverse carries the plane
  // back to the first.
  const Xform back = place.Inverse();
  position = back * plane.position;
  normal = back * plane.normal;
  return true;
}

}  // namespace VOVERAD019
