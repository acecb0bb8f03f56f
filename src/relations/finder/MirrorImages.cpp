/*
 * Tells whether two faces or two edges are images of each other in one mirror plane. Faces are
 * tested by their sense, then their boxes and, if they are planes across the mirror, their outer
 * loops; edges by their ends and middles. An empty answer means that the kernel could not supply
 * what was needed, which is not the same as false. The underlying surfaces and curves themselves
 * are not compared for shape here.
 */
#include "relations/finder/MirrorImages.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

constexpr double kExactPrecision = 0.5 * LinearTolerance;  // of a vertex that is not tolerant

Vec Place(const Vec& position, const Instance* instance) {
  return instance ? instance->GetXform() * position : position;
}

std::vector<EntityClass> GetCurveClasses(const KernelTags& fins) {
  BXUtils kernel;
  std::vector<EntityClass> classes;
  // One class for each fin, in the order of the loop, so that an index means the same place here
  // as among the corners.
  for (const int fin : fins) classes.push_back(kernel.EntityGetGeometryClass(kernel.FinGetEdge(fin)));
  return classes;
}

}  // namespace

MirrorImages::MirrorImages(const GeometryData& plane) : point_(plane.GetPosition()), normal_(plane.GetDirection()) {}

bool MirrorImages::Corner::Meets(const Corner& other) const {
  if (precision <= kExactPrecision && other.precision <= kExactPrecision)
    return ArePositionsCoincident(position, other.position);
  // The coarser of the two precisions decides, but never less than LinearTolerance. Where that is
  // smaller, precisions of 0.01 and 0.002 let corners meet that are less than 0.01 apart.
  return (position - other.position).Length() < std::max({precision, other.precision, LinearTolerance});
}

std::vector<MirrorImages::Corner> MirrorImages::GetCorners(const std::vector<int>& vertices, const Instance* instance) {
  BXUtils kernel;
  std::vector<Corner> corners;
  for (const int vertex : vertices) {
    // The precision is preset, so a vertex counts as exact if the next call writes none.
    Corner corner{Place(kernel.VertexGetPosition(vertex), instance), kExactPrecision};
    kernel.VertexGetPrecision(vertex, corner.precision);
    corners.push_back(corner);
  }
  return corners;
}

// Mirroring keeps distances, so the precision stays valid for the image.
MirrorImages::Corner MirrorImages::Mirror(const Corner& corner) const {
  return {corner.position.MirrorInPlane(point_, normal_), corner.precision};
}

MirrorImages::Answer MirrorImages::AreFaces(const GeometryData& first, const GeometryData& second) const {
  const RefDefPair& firstFace = first.GetRefDefPair();
  const RefDefPair& secondFace = second.GetRefDefPair();
  // Each further test runs only after a true. A false or an empty answer is passed on as it is.
  Answer answer = AreAligned(first, second);
  if (answer == true) answer = HaveMirroredBoxes(firstFace, secondFace);
  // Planes across the mirror are their own images: only their outlines tell where the faces lie.
  const auto isAcross = [this](const GeometryData& data) {
    return data.GetType() == QOR::GeometricFindGeometryTypePlane &&
           AreDirsPerpendicular(data.GetOrientedNormal(), normal_);
  };
  if (answer == true && isAcross(first) && isAcross(second)) answer = HaveMirroredOuterLoops(firstFace, secondFace);
  return answer;
}

MirrorImages::Answer MirrorImages::AreAligned(const GeometryData& first, const GeometryData& second) const {
  // The normal must match in sense too: a plane facing the opposite way bounds material on the
  // other side.
  if (first.GetType() == QOR::GeometricFindGeometryTypePlane)
    return AreDirsEqual(MirrorDir(first.GetOrientedNormal(), normal_), second.GetOrientedNormal());
  BXUtils kernel;
  bool firstSense = false, secondSense = false;
  if (!kernel.TopolGetOrientedGeometry(first.GetRefDefPair().entity, firstSense) ||
      !kernel.TopolGetOrientedGeometry(second.GetRefDefPair().entity, secondSense))
    return {};
  // Both faces must run with their surfaces, or both against them. Otherwise a boss could pass as
  // the image of a hole with the same radius.
  return firstSense == secondSense;
}

MirrorImages::Answer MirrorImages::HaveMirroredBoxes(const RefDefPair& first, const RefDefPair& second) const {
  const std::optional<AlignedBox> firstBox = GetBoxAlongPlane(first);
  const std::optional<AlignedBox> secondBox = GetBoxAlongPlane(second);
  if (!firstBox || !secondBox) return {};
  const auto& [low, high] = *firstBox;
  // The third axis of the box runs along the mirror's normal, measured from the mirror. The image
  // therefore negates z and swaps its limits: 2 to 5 becomes -5 to -2.
  return BoxesCoincide({{low.x, low.y, -high.z}, {high.x, high.y, -low.z}}, *secondBox);
}

std::optional<AlignedBox> MirrorImages::GetBoxAlongPlane(const RefDefPair& face) const {
  // The box is measured in the part, so the mirror is taken there. The perpendicular is chosen
  // before the transform and so is the same direction in space for both faces; one chosen in each
  // part could differ, and the boxes could not be compared.
  const Xform toPart = face.instance ? face.instance->GetXform().Inverse() : Xform();
  AlignedBox box;
  if (!BXUtils().TopolFindNonAlignedBox(face.entity, 0, toPart * point_, toPart * normal_,
                                        toPart * GetArbitraryPerpendicularDir(normal_), box))
    return {};
  return box;
}

bool MirrorImages::BoxesCoincide(const AlignedBox& a, const AlignedBox& b) {
  // The boxes need to agree only roughly. With diagonals of 20 and 30, each coordinate may differ
  // by less than 2; LinearTolerance is the least for tiny boxes.
  const double diagonal = std::min((a.high - a.low).Length(), (b.high - b.low).Length());
  const double tolerance = std::max(0.1 * diagonal, LinearTolerance);
  const auto areNear = [&](const Vec& p, const Vec& q) {
    return std::abs(p.x - q.x) < tolerance && std::abs(p.y - q.y) < tolerance && std::abs(p.z - q.z) < tolerance;
  };
  return areNear(a.low, b.low) && areNear(a.high, b.high);
}

// The image of a loop runs the other way round.
MirrorImages::Answer MirrorImages::HaveMirroredOuterLoops(const RefDefPair& first, const RefDefPair& second) const {
  BXUtils kernel;
  KernelTag firstLoop = 0, secondLoop = 0;
  if (!kernel.FaceFindOuterLoop(first.entity, firstLoop) || !kernel.FaceFindOuterLoop(second.entity, secondLoop))
    return {};
  const std::vector<EntityClass> firstCurves = GetCurveClasses(kernel.LoopGetFins(firstLoop));
  const std::vector<EntityClass> secondCurves = GetCurveClasses(kernel.LoopGetFins(secondLoop));
  if (firstCurves.size() != secondCurves.size()) return false;
  // A loop of one curve, such as a full circle, gives no sequence of corners to match. AreFaces
  // has compared the boxes by then, so the class is enough.
  if (firstCurves.size() < 2) return firstCurves == secondCurves;

  // The curve at an index leaves the corner of that index.
  const std::vector<Corner> corners = GetCorners(kernel.LoopGetVertices(firstLoop), first.instance);
  const std::vector<Corner> images = GetCorners(kernel.LoopGetVertices(secondLoop), second.instance);
  const std::size_t count = firstCurves.size();
  if (corners.size() != count || images.size() != count) return false;
  const auto isImageFrom = [&](std::size_t start) {
    for (std::size_t i = 0; i < count; ++i) {
      // The index runs backwards from start: with 4 corners and start 1, corners 0, 1, 2, 3 go to
      // 1, 0, 3, 2. Adding count keeps the unsigned value from wrapping. Curve 0 joins corners 0
      // and 1, so its image joins 1 and 0 and leaves corner 0, which is one before image.
      const std::size_t image = (start + count - i) % count;
      if (!Mirror(corners[i]).Meets(images[image]) || firstCurves[i] != secondCurves[(image + count - 1) % count])
        return false;
    }
    return true;
  };
  // The two loops may begin at unrelated corners, so each corner of the second is tried as the
  // image of corner 0.
  for (std::size_t start = 0; start < count; ++start)
    if (isImageFrom(start)) return true;
  return false;
}

MirrorImages::Answer MirrorImages::AreEdges(const GeometryData& first, const GeometryData& second) const {
  BXUtils kernel;
  const auto getEnds = [&](const RefDefPair& edge) {
    KernelTags vertices = kernel.EdgeGetVertices(edge.entity);
    // Zero tags are no vertices. A closed edge that names one vertex twice is then counted as
    // having one end.
    std::erase(vertices, 0);
    if (vertices.size() == 2 && vertices[0] == vertices[1]) vertices.pop_back();
    return GetCorners(vertices, edge.instance);
  };
  const RefDefPair& firstEdge = first.GetRefDefPair();
  const RefDefPair& secondEdge = second.GetRefDefPair();
  const std::vector<Corner> ends = getEnds(firstEdge);
  const std::vector<Corner> images = getEnds(secondEdge);
  if (ends.size() != images.size()) return false;
  // Closed edges end here: equal numbers of ends are enough, and nothing is said about where their
  // curves lie.
  if (ends.size() != 2) return true;

  const auto areImages = [&](int start, int end) {
    return Mirror(ends[0]).Meets(images[start]) && Mirror(ends[1]).Meets(images[end]);
  };
  // The two edges may run in either direction, so both pairings of the ends are tried.
  if (!areImages(0, 1) && !areImages(1, 0)) return false;
  if (first.GetType() == QOR::GeometricFindGeometryTypeLine) return true;
  // Two arcs of one circle have the same ends.
  Vec firstMiddle, secondMiddle;
  // A quarter of a circle and the remaining three quarters share their ends, but their middles lie
  // on opposite sides. Without both middles the question stays open.
  if (!kernel.EdgeGetMidPosition(firstEdge.entity, firstMiddle) ||
      !kernel.EdgeGetMidPosition(secondEdge.entity, secondMiddle))
    return {};
  return ArePositionsCoincident(Place(firstMiddle, firstEdge.instance).MirrorInPlane(point_, normal_),
                                Place(secondMiddle, secondEdge.instance));
}

}  // namespace VOVERAD019
