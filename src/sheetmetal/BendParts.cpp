/*
 * Sorts the faces and edges of a bend by plate, cylinder and end, and tells which joint a round
 * face closes as a hem and which of its plates is the base. FindBendParts runs a PartFinder once:
 * it picks the two cylinders, then their edges along the plates, then the end faces, and gives
 * nothing unless the required places are filled. The ends are judged against the cylinders and a
 * middle point, so they must come last. The hem functions stand apart: FindHemOfBend yields the
 * kind of joint that FindBaseOfHem takes.
 */
#include "sheetmetal/BendParts.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {
namespace {

// Keeps references to the planes and the direction, which must outlive it. The parts are filled in
// and not reset, so one finder serves one Find.
class PartFinder {
 public:
  PartFinder(const Two<OutwardPlane>& planes, const Dir& along) : planes_(planes), along_(along) {}

  std::optional<BendParts> Find(const std::vector<int>& faces) {
    std::vector<std::pair<double, int>> cylinders;
    for (const int face : faces) {
      if (kernel_.FaceIsCylindrical(face)) cylinders.emplace_back(kernel_.EntityGetRadius(face), face);
    }
    if (cylinders.size() != 2) return std::nullopt;
    // Pairs sort by radius first, so the smaller cylinder becomes the inner one: radii 5 and 3 put
    // the face with 3 at index 0.
    std::ranges::sort(cylinders);
    parts_.cylinders = {cylinders[0].second, cylinders[1].second};
    for (int i = 0; i < 2; ++i) {
      // The second pass overwrites the point of the first, so the one on the outer cylinder
      // remains for AddEnd.
      kernel_.FaceFindInteriorVector(parts_.cylinders[i], middle_);
      for (const int edge : kernel_.FaceGetEdges(parts_.cylinders[i])) {
        if (const auto plate = FindPlate(edge)) parts_.plateEdges[*plate][i] = edge;
      }
    }
    for (const int face : faces) {
      if (!std::ranges::count(parts_.cylinders, face)) AddEnd(face);
    }
    return IsWhole() ? std::optional(parts_) : std::nullopt;
  }

 private:
  // Of a straight edge in its plane.
  std::optional<int> FindPlate(int edge) {
    GeometryDefinition line;
    if (kernel_.EntityGetGeometryDefinition(edge, line) != EntityClass::Line) return std::nullopt;
    // A line that lies in both planes goes to plate 0.
    for (int plate = 0; plate < 2; ++plate) {
      if (IsLineInPlane(line.position, line.axis, planes_[plate].position, planes_[plate].normal)) return plate;
    }
    return std::nullopt;
  }

  // Other faces, where a plate would go on, touch the cylinders along straight edges alone.
  void AddEnd(int face) {
    const std::set<int> onInner = kernel_.FaceGetEdgeSet(parts_.cylinders[0]);
    const std::set<int> onOuter = kernel_.FaceGetEdgeSet(parts_.cylinders[1]);
    Two<int> arcs{}, cross{};
    int middle = 0;
    for (const int edge : kernel_.FaceGetEdges(face)) {
      const auto plate = FindPlate(edge);
      // A straight edge shared with a cylinder marks the face as a plate going on, not as an end.
      if (plate && (onInner.contains(edge) || onOuter.contains(edge))) return;
      if (onInner.contains(edge)) {
        arcs[0] = edge;
      } else if (onOuter.contains(edge)) {
        arcs[1] = edge;
      } else if (plate) {
        cross[*plate] = edge;
      } else {
        // An edge on neither cylinder and in neither plane is where the two parts of a divided end
        // meet.
        middle = edge;
      }
    }
    if (!arcs[0] || !arcs[1]) return;
    Vec inside;
    kernel_.FaceFindInteriorVector(face, inside);
    // The sign tells the end. With the direction along z and the middle at z = 5, a face at z = 10
    // gives 5 and is end 1; one at z = 0 gives -5 and is end 0.
    const int end = DotProduct(inside - middle_, along_) > 0 ? 1 : 0;
    for (int plate = 0; plate < 2; ++plate) {
      // An undivided end has a cross edge for both plates and is entered twice; a part of a
      // divided one fills only its own plate.
      if (!cross[plate]) continue;
      parts_.ends[end][plate] = face;
      parts_.crossEdges[end][plate] = cross[plate];
      parts_.arcs[end][plate] = arcs;
    }
    if (middle) parts_.middles[end] = middle;
  }

  bool IsWhole() const {
    for (int i = 0; i < 2; ++i) {
      for (int j = 0; j < 2; ++j) {
        if (!parts_.plateEdges[i][j] || !parts_.ends[i][j] || !parts_.crossEdges[i][j]) return false;
      }
    }
    // Either both ends are divided or neither is; one alone is refused.
    return !parts_.middles[0] == !parts_.middles[1];
  }

  BXUtils kernel_;
  const Two<OutwardPlane>& planes_;
  const Dir& along_;
  Vec middle_;  // a point of the bend between its ends
  BendParts parts_;
};

// The area of a plate and of all that hangs on it, but for what does so by the other one.
double MeasureSide(QOR::Version version, int plate, int other) {
  double area = 0;
  std::vector<int> plates = {other, plate};
  // Starting at 1 leaves out the area of the other plate, while its place in the list keeps the
  // walk from crossing it. The list grows as it is walked, hence the index, and the count below
  // keeps a plate from being entered twice.
  for (std::size_t i = 1; i < plates.size(); ++i) {
    for (const int face : KYMUtils::AskPlateLayerFaces(version, plates[i])) {
      double more = 0;
      if (BXUtils().EntityGetMassProperty(face, more, 1)) area += more;
    }
    for (const int next : KYMUtils::GetPlatePlateConnectorTree(version, plates[i])) {
      if (!std::ranges::count(plates, next)) plates.push_back(next);
    }
  }
  return area;
}

}  // namespace

std::optional<BendParts> FindBendParts(const std::vector<int>& faces, const Two<OutwardPlane>& planes,
                                       const Dir& along) {
  return PartFinder(planes, along).Find(faces);
}

int FindHemOfBend(QOR::Version version, int face) {
  BXUtils kernel;
  if (!kernel.FaceIsCylindrical(face)) return 0;
  std::set<int> plates;
  for (const int beside : kernel.FaceGetAdjacentFaces(face)) {
    if (KYMUtils::IsLayerFace(version, beside)) plates.insert(KYMUtils::AskFacePlate(version, beside));
  }
  int joint = 0;
  // The order matters: the joint is filled in by the second test and used by the third. It may be
  // set even when the third fails, hence the choice below.
  const bool isHem = plates.size() == 2 &&
                     KYMUtils::FindJointBetweenPlates(version, *plates.begin(), *plates.rbegin(), &joint) &&
                     KYMUtils::IsJointParallel(version, joint);
  return isHem ? joint : 0;
}

int FindBaseOfHem(QOR::Version version, int hem) {
  // Keeps rounding from deciding between equal sides. Against 100 for the first, the second needs
  // more than 100.0001, so 100.00005 still gives the first.
  constexpr double kClearlyMore = 1 + 1e-6;
  int plates[2] = {};
  KYMUtils::AskJointPlates(version, hem, &plates[0], &plates[1]);
  const bool isSecond =
      MeasureSide(version, plates[1], plates[0]) > kClearlyMore * MeasureSide(version, plates[0], plates[1]);
  return plates[isSecond ? 1 : 0];
}

}  // namespace VOVERAD019
