/*
 * Judges whether the cylinders of a bend feature still fit the plates they join, and reports one
 * fault at most per call. The faces are first sorted by plate and layer. Only when that gives the
 * full pattern of four sides is each side tested, in map order, and the first that fails ends the
 * check. A side passes when its cylinders share one axis and radius and touch the face of that
 * plate's layer.
 */
#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "sheetmetal/BendConstruction.h"

namespace VOVERAD019 {
namespace {

// Zero means no fault, so a Fault can be tested like a bool. The other numbers leave this code
// unchanged, as the code of the invalid entity and cast to QOR::InvalidityType, so renumbering
// them changes what callers get.
enum Fault { kNone, kUnevenBend = 13, kSlantedPlate = 15, kSlantedRoll = 16, kWrongDistance = 17 };

using PlateSide = std::pair<int, int>;  // 1 is the first layer

struct BendFaces {
  // Four keys are two plates times two layers.
  std::map<PlateSide, std::set<int>> cylinders;
  std::set<int> plates;

  // A bend touches both layers of two plates. What does not is looked at no further.
  bool IsComplete() const { return cylinders.size() == 4 && plates.size() == 2; }
};

BendFaces CollectBendFacesByPlateSide(QOR::Version version, const std::vector<int>& faces) {
  BXUtils kernel;
  BendFaces bend;
  for (const int face : faces) {
    const EntityClass surface = kernel.EntityGetGeometryClass(face);
    // One torus empties the result, so IsComplete fails and the feature goes unchecked.
    if (surface == EntityClass::Torus) return {};
    const std::vector<int> neighbours =
        surface == EntityClass::Cylinder ? kernel.FaceGetAdjacentFaces(face) : std::vector<int>();
    // Faces that are no cylinders have an empty list and drop out here too.
    if (neighbours.size() < 2) continue;
    for (const int neighbour : neighbours) {
      const int plate = KYMUtils::AskFacePlate(version, neighbour);
      if (!plate) continue;
      // The plate counts before the layer test. A third plate that is touched on another of its
      // faces makes the bend incomplete.
      bend.plates.insert(plate);
      if (!KYMUtils::IsLayerFace(version, neighbour)) continue;
      bend.cylinders[{plate, KYMUtils::IsFaceOnFirstLayer(version, neighbour, plate) ? 1 : 2}].insert(face);
    }
  }
  return bend;
}

Fault FindFault(QOR::Version version, const PlateSide& side, const std::set<int>& cylinders) {
  BXUtils kernel;
  GeometryDefinition bend;
  // The set holds at least one cylinder, as its key came into being with an insert. The first is
  // the measure for the rest.
  kernel.EntityGetGeometryDefinition(*cylinders.begin(), bend);
  for (const int cylinder : cylinders) {
    GeometryDefinition other;
    kernel.EntityGetGeometryDefinition(cylinder, other);
    if (!AreLinesCoincident(bend.position, bend.axis, other.position, other.axis) ||
        !IsEqualLinear(bend.radius, other.radius)) {
      return kUnevenBend;
    }
  }
  std::vector<int> layers[2];
  KYMUtils::AskPlateLayerFacesBySide(version, side.first, &layers[0], &layers[1]);
  GeometryDefinition layer;
  const int face = layers[side.second - 1].front();
  if (kernel.EntityGetGeometryDefinition(face, layer) == EntityClass::Plane) {
    if (!AreDirsPerpendicular(bend.axis, layer.axis)) return kSlantedPlate;
    // A cylinder of radius 3 touches a flat layer when its axis runs 3 away from the plane.
    const double distance = DistancePointToPlane(bend.position, layer.position, layer.axis);
    return IsEqualLinear(distance, bend.radius) ? kNone : kWrongDistance;
  }
  if (!AreDirsParallel(bend.axis, layer.axis)) return kSlantedRoll;
  const double distance = DistanceBetweenLines(bend.position, bend.axis, layer.position, layer.axis);
  // Parallel cylinders touch from outside at the sum of their radii or from inside at the
  // difference: with 3 and 10, at 13 or at 7.
  const bool isTouching = IsEqualLinear(distance, bend.radius + layer.radius) ||
                          IsEqualLinear(distance, std::abs(bend.radius - layer.radius));
  return isTouching ? kNone : kWrongDistance;
}

}  // namespace

void BendConstruction::CheckBendFeatureInvalidities(Interaction* interaction, int feature,
                                                    FeatureMultipleBodyParameters& parameters, int* count,
                                                    std::vector<int>* entities,
                                                    std::vector<QOR::InvalidityType>* types) {
  const QOR::Version version = interaction->GetInterfaceVersion();
  std::vector<int> faces;
  KYMUtils::CollectNotVariationalTopols(version, feature, parameters, faces);
  const BendFaces bend = CollectBendFacesByPlateSide(version, faces);
  if (!bend.IsComplete()) return;
  for (const auto& [side, cylinders] : bend.cylinders) {
    const Fault fault = FindFault(version, side, cylinders);
    if (!fault) continue;
    Interaction::AddInvalidEntity(count, entities, nullptr, feature, fault);
    if (types) types->push_back(QOR::InvalidityType(fault));
    return;
  }
}

}  // namespace VOVERAD019
