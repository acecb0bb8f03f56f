/*
 * Works out how the parts of a sheet metal body relate: which feature sits on the bend between two
 * plates, which faces form a border or a shell, and how plates compare in length. Plates are
 * explored through their joints, with AskNeighbours as the common step for the neighbour list and
 * the dominant side. Shell tests read both faces into ShellSide records first and then compare
 * pure geometry. Tag 0 means that nothing was found, and optional output pointers may be null.
 */
#include <algorithm>
#include <cmath>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

// How plates, joints, complex features and faces hang together.
namespace VOVERAD019 {

namespace {

// A joint of a plate, and the plate across it.
struct Neighbour {
  KernelTag joint = 0;
  KernelTag plate = 0;
};

// Goes from the plate to its joints and from each joint to the plate on its far side. It stops at
// the first failure, but neighbours gathered until then stay in the list, so callers must look at
// the returned result. Two plates that share two joints yield two entries.
QOR::ResultType AskNeighbours(QOR::Version version, KernelTag plate, std::vector<Neighbour>& neighbours) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  const KernelTags joints = KYMUtils::AskPlateJoints(version, plate, &result);
  for (const KernelTag joint : joints) {
    KernelTag first = 0;
    KernelTag second = 0;
    KYMUtils::AskJointPlates(version, joint, &first, &second, &result);
    if (result != QOR::ResultTypeSuccess) break;
    // A joint names its plates in either order. For plate 7, both the pairs 7, 9 and 9, 7 give 9.
    neighbours.push_back({joint, first == plate ? second : first});
  }
  return result;
}

// How far a plate reaches away from a bend.
double ExtentFromAxis(QOR::Version version, KernelTag plate, const GeometryDefinition& bend) {
  const KernelTags layers = KYMUtils::AskPlateLayerFaces(version, plate);
  GeometryDefinition layer;
  BXUtils bx;
  // Without a layer face, or without geometry for it, the extent is 0. Only the first layer face
  // is measured.
  if (layers.empty() || bx.EntityGetGeometryDefinition(layers.front(), layer) == EntityClass::None) return 0;
  const Dir away = GetNormalDir(bend.axis, layer.axis);
  double extent = 0;
  // Measures each vertex against the plane through the bend's position with the normal found above
  // and keeps the largest distance. Vertices at 2, 10 and 35 give 35; starting from 0 keeps the
  // extent from being negative.
  for (const KernelTag vertex : bx.FaceGetVertices(layers.front())) {
    extent = std::max(extent, DistancePointToPlane(bx.VertexGetPosition(vertex), bend.position, away));
  }
  return extent;
}

// Collects the neighbours of all layer faces into one set, so a face that touches several layers
// counts once.
KernelTagSet FacesAroundPlate(QOR::Version version, KernelTag plate) {
  const KernelTags layers = KYMUtils::AskPlateLayerFaces(version, plate);
  KernelTagSet faces;
  for (const KernelTag layer : layers) faces.merge(BXUtils().FaceCollectAdjacentFaces(layer));
  return faces;
}

// The plate and the next one reach equally far from the bend between them, or the plate less.
bool IsNotLonger(double extent, double otherExtent) { return !IsLessLinear(otherExtent, extent); }

// Two faces as the sides of a shell: curved ones look away from each other, the smaller one inwards.

struct ShellSide {
  EntityClass entityClass = EntityClass::None;
  GeometryDefinition geometry;
  // True when the face looks the way its surface's own normal does; false when it is reversed.
  bool isForward = false;
  std::pair<bool, bool> periodicity;
};

ShellSide ReadSide(KernelTag face) {
  BXUtils bx;
  ShellSide side;
  side.entityClass = bx.EntityGetGeometryDefinition(face, side.geometry);
  side.isForward = bx.TopolGetGeometrySense(face);
  side.periodicity = bx.FaceGetPeriodicity(face);
  return side;
}

// The face normals must oppose each other, and the second plane must lie behind the first face.
// With a at height 2 looking up and b at 0 looking down, a distance of 2 carries a's point down to
// 0, onto b. If the two looked towards each other, the same step would lead away from b and the
// test fails.
bool ArePlanesShellLike(const ShellSide& a, const ShellSide& b, double& thickness) {
  const Dir normal = a.isForward ? a.geometry.axis : -a.geometry.axis;
  const Dir otherNormal = b.isForward ? b.geometry.axis : -b.geometry.axis;
  if (!AreDirsEqual(normal, -otherNormal)) return false;
  thickness = DistancePointToPlane(a.geometry.position, b.geometry.position, b.geometry.axis);
  return IsPointOnPlane(a.geometry.position - thickness * Vec(normal), b.geometry.position, b.geometry.axis);
}

// Needs equal half angles and axes that point the same way; the caller has already made sure that
// the axes coincide. The apex is found by going back from the position: radius 10 at 45 degrees
// puts it 10 behind.
bool AreConesShellLike(const ShellSide& a, const ShellSide& b, double& thickness) {
  if (!IsEqualLinear(a.geometry.halfAngle, b.geometry.halfAngle)) return false;
  if (!AreDirsEqual(a.geometry.axis, b.geometry.axis)) return false;
  const auto apex = [](const GeometryDefinition& cone) {
    return cone.position - cone.radius / std::tan(cone.halfAngle) * Vec(cone.axis);
  };
  // The cone whose apex lies further along the axis is the inner one.
  const double ahead = DotProduct(apex(b.geometry) - apex(a.geometry), a.geometry.axis);
  // Cones with a common apex are the same cone, which has no inner side to choose, so they are
  // refused.
  if (IsZeroLinear(ahead)) return false;
  // The gap along the axis is turned into the distance square to the walls: apexes 4 apart at a
  // half angle of 30 degrees give a thickness of 2.
  thickness = std::abs(ahead) * std::sin(a.geometry.halfAngle);
  const ShellSide& inner = ahead > 0 ? b : a;
  return !inner.isForward;
}

// Cylinders and spheres compare their radii. Tori must agree in the large radius first, and the
// small radii then take its place. Radii 5 and 3 give thickness 2, and the face of radius 3 must
// be the reversed one. Equal radii are accepted with a thickness of about 0, unlike cones with a
// common apex.
bool AreRoundFacesShellLike(const ShellSide& a, const ShellSide& b, double& thickness) {
  double radius = a.geometry.radius;
  double otherRadius = b.geometry.radius;
  if (a.entityClass == EntityClass::Torus) {
    if (!IsEqualLinear(radius, otherRadius)) return false;
    radius = a.geometry.minorRadius;
    otherRadius = b.geometry.minorRadius;
  }
  thickness = std::abs(radius - otherRadius);
  if (IsEqualLinear(radius, otherRadius)) return true;
  return !(radius < otherRadius ? a : b).isForward;
}

}  // namespace

// Complex features and joints: the feature lies on the bend that the joint makes.

KernelTag KYMUtils::GetComplexFeatureJoiningPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate,
                                                   Parameters& parameters, KernelTag* innerBendFace,
                                                   KernelTag* outerBendFace) {
  // The two output faces are written only when a feature is returned, so on 0 the caller's
  // variables keep their values.
  KernelTag inner = 0;
  KernelTag outer = 0;
  KernelTags contactEdges;
  FindBendFacesOfPlates(version, plate, otherPlate, inner, outer, contactEdges);
  if (inner == 0 || outer == 0) return 0;
  KernelTags onInner;
  KernelTags onOuter;
  AskTopolFeaturesOfType(version, inner, KYM::FeatureType::Complex, parameters, onInner);
  AskTopolFeaturesOfType(version, outer, KYM::FeatureType::Complex, parameters, onOuter);
  // Both bend faces must carry exactly one complex feature, and the same one. Two on the inner
  // face, or a different one on the outer, leave the answer ambiguous and give 0.
  if (onInner.size() != 1 || onInner != onOuter) return 0;
  if (innerBendFace) *innerBendFace = inner;
  if (outerBendFace) *outerBendFace = outer;
  return onInner.front();
}

// Goes from the joint to its two plates and from these to the feature on their bend.
// DetermineConnectorForCPF takes the opposite way.
KernelTag KYMUtils::DetermineCPFForConnector(KernelTag joint, Parameters& parameters) {
  KernelTag first = 0;
  KernelTag second = 0;
  AskJointPlates(parameters.GetVersion(), joint, &first, &second);
  return GetComplexFeatureJoiningPlates(parameters.GetVersion(), first, second, parameters);
}

KernelTag KYMUtils::DetermineConnectorForCPF(KernelTag feature, Parameters& parameters, KernelTags* plates) {
  const QOR::Version version = parameters.GetVersion();
  const KernelTags layers = FindLayerFacesOfFeature(version, feature, parameters);
  KernelTags met;
  for (const KernelTag layer : layers) {
    const KernelTag plate = AskFacePlate(version, layer);
    // Layer faces without a plate are skipped and repeated plates dropped: plates 4, 4, 0, 6
    // become 4, 6. Only a feature that meets exactly two plates can belong to a joint.
    if (plate != 0 && !Contains(met, plate)) met.push_back(plate);
  }
  if (met.size() != 2) return 0;
  // Filled before the joint is looked up, so the plates can be set although the returned joint is
  // 0.
  if (plates) *plates = met;
  KernelTag joint = 0;
  FindJointBetweenPlates(version, met[0], met[1], &joint);
  return joint;
}

bool KYMUtils::TopolHasComplexFeature(QOR::Version version, KernelTag topol) {
  return TopolHasFeatureOfType(version, topol, KYM::FeatureType::Complex);
}

// Faces.

KernelTags KYMUtils::FindSupportingPlateFaces(QOR::Version version, KernelTag face) {
  // A set, because offset faces and the border walk below can reach the same face more than once.
  // The order of the answer is therefore the set's, not that of the walk.
  KernelTagSet found;
  BXUtils bx;
  KernelTags first;
  KernelTags second;
  const bool isFace = bx.EntityIsFace(face);
  // When offset faces are found, the two sides they form make up the start of the answer.
  // Otherwise, and for a tag that is not a face, it starts with the given tag alone.
  if (isFace && FindOffsetFaces(version, face, &first, &second)) {
    found.insert(first.begin(), first.end());
    found.insert(second.begin(), second.end());
  } else {
    found.insert(face);
  }

  // A border goes on beyond the bends beside it, and beyond what lies next to these.
  if (isFace && IsBorderFace(version, face)) {
    const auto collectBorders = [&](KernelTag bend) {
      for (const KernelTag next : bx.FaceGetAdjacentFaces(bend)) {
        if (IsBorderFace(version, next)) found.insert(next);
      }
    };
    const auto bendsBeside = [&](KernelTag beside) {
      KernelTags bends = bx.FaceGetAdjacentFaces(beside);
      // A neighbour counts as a bend when it carries a complex feature.
      std::erase_if(bends, [&](KernelTag next) { return !TopolHasComplexFeature(version, next); });
      return bends;
    };
    // The walk goes two bends deep and no further. With the face beside bend B and B beside bend
    // C, borders next to B and to C are added, but not those at a bend reached only through C.
    for (const KernelTag bend : bendsBeside(face)) {
      collectBorders(bend);
      std::ranges::for_each(bendsBeside(bend), collectBorders);
    }
  }
  return {found.begin(), found.end()};
}

// Use thickness only when the answer is true: some tests write it before they refuse. Planes leave
// early because their own test judges senses by the normals.
bool KYMUtils::AreFacesShellLike(KernelTag face, KernelTag otherFace, double& thickness) {
  const ShellSide a = ReadSide(face);
  const ShellSide b = ReadSide(otherFace);
  if (a.entityClass != b.entityClass) return false;
  if (a.entityClass == EntityClass::Plane) return ArePlanesShellLike(a, b, thickness);

  // Curved sides must look opposite ways and close up alike, so a full cylinder does not pair with
  // a part of one.
  if (a.isForward == b.isForward || a.periodicity != b.periodicity) return false;
  // A cylinder's or cone's position may lie anywhere along its axis, so the common axis is enough
  // there. Tori need the common centre too, or two shifted along one axis would pass.
  const bool areCoaxial =
      AreLinesCoincident(a.geometry.position, a.geometry.axis, b.geometry.position, b.geometry.axis);
  const bool areConcentric = ArePositionsCoincident(a.geometry.position, b.geometry.position);
  switch (a.entityClass) {
    case EntityClass::Cylinder:
      return areCoaxial && AreRoundFacesShellLike(a, b, thickness);
    case EntityClass::Sphere:
      return areConcentric && AreRoundFacesShellLike(a, b, thickness);
    case EntityClass::Torus:
      return areCoaxial && areConcentric && AreRoundFacesShellLike(a, b, thickness);
    case EntityClass::Cone:
      return areCoaxial && AreConesShellLike(a, b, thickness);
    default:
      return false;
  }
}

// Returns the toolkit's raw error code. Both lists are overwritten even when the call fails.
int KYMUtils::FaceFindShellSides(KernelTag face, KernelTags& first, KernelTags& second, double& thickness) {
  KernelArray<int> sides[2];
  const int error =
      KYM_FACE_find_shell_sides(face, &sides[0].count, &sides[0].array, &sides[1].count, &sides[1].array, &thickness);
  first = sides[0].ToVector();
  second = sides[1].ToVector();
  return error;
}

// Plates and their neighbours.

KernelTags KYMUtils::GetPlatePlateConnectorTree(QOR::Version version, KernelTag plate, Result* result) {
  // Lists the direct neighbours only, one per joint. On failure the list is empty, not the part
  // gathered so far.
  std::vector<Neighbour> found;
  const Result outcome = AskNeighbours(version, plate, found);
  SetResult(result, outcome);
  if (outcome != QOR::ResultTypeSuccess) return {};
  KernelTags neighbours;
  std::ranges::transform(found, std::back_inserter(neighbours), &Neighbour::plate);
  return neighbours;
}

Vec KYMUtils::PlateGetInsidePlane(QOR::Version version, KernelTag plate, Vec* position, Result* result,
                                  bool firstSide) {
  // Cleared first, so a failure never leaves an old position behind.
  if (position) *position = {};
  KernelTags sides[2];
  Result outcome = QOR::ResultTypeSuccess;
  AskPlateLayerFacesBySide(version, plate, &sides[0], &sides[1], &outcome);
  SetResult(result, outcome);
  if (outcome != QOR::ResultTypeSuccess) return {};

  BXUtils bx;
  const KernelTags& chosen = sides[firstSide ? 0 : 1];
  const EntityClass entityClass = chosen.empty() ? EntityClass::None : bx.EntityGetGeometryClass(chosen.front());
  const auto isSame = [&](KernelTag layer) { return bx.EntityGetGeometryClass(layer) == entityClass; };
  // All layer faces on both sides must share the class of the first chosen one, either plane or
  // cylinder. An empty chosen side counts as class None and ends here as not found.
  if ((entityClass != EntityClass::Plane && entityClass != EntityClass::Cylinder) ||
      !std::ranges::all_of(sides[0], isSame) || !std::ranges::all_of(sides[1], isSame)) {
    SetResult(result, QOR::ResultTypeNotFound);
    return {};
  }
  GeometryDefinition layer;
  bx.EntityGetGeometryDefinition(chosen.front(), layer);
  if (position) *position = layer.position;
  // What the vector means depends on the plate: the face normal for a flat one, the cylinder's
  // axis for a curved one.
  return entityClass == EntityClass::Plane ? bx.FaceGetPlaneNormal(chosen.front()) : layer.axis;
}

bool KYMUtils::GetPlateExtentsFromBend(QOR::Version version, KernelTag plate, KernelTag otherPlate,
                                       std::pair<double, double>& extents, Result* result) {
  SetResult(result, QOR::ResultTypeSuccess);
  BXUtils bx;
  const KernelTagSet around = FacesAroundPlate(version, plate);
  const KernelTagSet aroundOther = FacesAroundPlate(version, otherPlate);
  GeometryDefinition bend;
  bool isBent = false;
  // The bend is a cylindrical face that touches layers of both plates. If several qualify, the
  // last one met supplies the axis.
  for (const KernelTag face : around) {
    if (!aroundOther.contains(face) || !bx.FaceIsCylindrical(face)) continue;
    isBent = true;
    bx.EntityGetGeometryDefinition(face, bend);
  }
  // Without a common bend the extents stay untouched and the result still reads success; the
  // return value tells.
  if (!isBent) return false;
  extents = {ExtentFromAxis(version, plate, bend), ExtentFromAxis(version, otherPlate, bend)};
  return true;
}

bool KYMUtils::CalculateDominantPlateSide(QOR::Version version, KernelTag plate, Result* result) {
  SetResult(result, QOR::ResultTypeSuccess);
  std::vector<Neighbour> neighbours;
  Result outcome = AskNeighbours(version, plate, neighbours);
  const auto isNotParallel = [&](const Neighbour& n) { return !IsJointParallel(version, n.joint); };
  // Comes before the check of the outcome, so one joint that is not parallel settles the answer as
  // false even when the neighbour list is incomplete.
  if (std::ranges::any_of(neighbours, isNotParallel)) return false;
  if (outcome != QOR::ResultTypeSuccess) {
    SetResult(result, outcome);
    return true;
  }

  std::pair<double, double> extents;
  const auto isNotLongerThan = [&](const Neighbour& n) {
    return GetPlateExtentsFromBend(version, plate, n.plate, extents) && IsNotLonger(extents.first, extents.second);
  };
  // Between two neighbours it is enough not to be longer than one of them: 20 against 30 passes,
  // 40 against 30 does not. No neighbours, or more than two, give false.
  if (neighbours.size() == 2) return std::ranges::any_of(neighbours, isNotLongerThan);
  if (neighbours.size() != 1) return false;

  // At the end of a row the plate beyond the neighbour counts too.
  const Neighbour next = neighbours.front();
  std::vector<Neighbour> beyond;
  outcome = AskNeighbours(version, next.plate, beyond);
  if (outcome != QOR::ResultTypeSuccess) {
    SetResult(result, outcome);
    return true;
  }
  // In a row of just two plates the direct comparison decides. A neighbour with more than two
  // joints gives true without measuring.
  if (beyond.size() == 1) return isNotLongerThan(next);
  if (beyond.size() != 2) return true;
  // Of the neighbour's two joints, takes the one that does not lead back. With joints 11 and 12
  // and next.joint 11, the entry of 12 is chosen.
  const Neighbour last = beyond[beyond[0].joint == next.joint ? 1 : 0];
  std::pair<double, double> lastExtents;
  if (isNotParallel(last)) return true;
  if (!GetPlateExtentsFromBend(version, plate, next.plate, extents)) return false;
  if (!GetPlateExtentsFromBend(version, next.plate, last.plate, lastExtents)) return false;
  // The plate and its neighbour are measured from their common bend, the last plate from the bend
  // beyond. With 20 for the plate, 15 for the neighbour and 25 for the last one, the second
  // comparison makes it true.
  return IsNotLonger(extents.first, extents.second) || IsNotLonger(extents.first, lastExtents.second);
}

}  // namespace VOVERAD019
