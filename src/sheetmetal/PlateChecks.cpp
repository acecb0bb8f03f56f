/*
 * The check sorts the layer faces of a plate into two sides, then tests that each side is one
 * surface, that the two sides lie apart by the plate's thickness, and that the border faces stand
 * square to the first side. Each stage relies on the one before, so a failure mostly ends the
 * check early. The result is false as soon as one finding was told.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {
namespace {

constexpr int kMixedLayers = 8, kUnevenLayer = 9, kWrongThickness = 10, kSlantedBorder = 12;

struct Shape : GeometryDefinition {
  // The call returns the class of the surface and also fills the inherited position, axis and
  // radius, which already exist when the members are set up.
  explicit Shape(int face) : face(face), surface(BXUtils().EntityGetGeometryDefinition(face, *this)) {}

  int face;
  EntityClass surface;
};

bool IsSquareTo(const Shape& layer, int border) {
  const Shape shape(border);
  // On a flat layer, a plane must be perpendicular and a cylinder must have its axis along the
  // layer's normal. Borders of other classes pass.
  if (layer.surface == EntityClass::Plane) {
    return shape.surface == EntityClass::Plane      ? AreDirsPerpendicular(shape.axis, layer.axis)
           : shape.surface == EntityClass::Cylinder ? AreDirsParallel(shape.axis, layer.axis)
                                                    : true;
  }
  // On a rolled layer only planes pass: those square to the axis, as at the ends of a tube, or
  // those that contain the axis.
  return shape.surface == EntityClass::Plane && (AreDirsParallel(shape.axis, layer.axis) ||
                                                 IsLineInPlane(layer.position, layer.axis, shape.position, shape.axis));
}

}  // namespace

bool CheckPlateForInvalidities(Interaction* interaction, int plate, int* count, std::vector<int>* entities,
                               std::vector<QOR::InvalidityType>* types) {
  bool isSound = true;
  const auto tell = [&](int entity, int code) {
    Interaction::AddInvalidEntity(count, entities, nullptr, entity, code);
    if (types) types->push_back(QOR::InvalidityType(code));
    isSound = false;
  };
  const QOR::Version version = interaction->GetInterfaceVersion();
  std::vector<int> sides[2];
  KYMUtils::AskPlateLayerFacesBySide(version, plate, &sides[0], &sides[1]);
  // Both sides need a face, because the front of each is read next.
  if (sides[0].empty() || sides[1].empty()) {
    tell(plate, kMixedLayers);
    return isSound;
  }
  const Shape first(sides[0].front()), second(sides[1].front());
  const bool isFlat = first.surface == EntityClass::Plane;
  if (first.surface != second.surface || (!isFlat && first.surface != EntityClass::Cylinder)) {
    tell(plate, kMixedLayers);
    return isSound;
  }

  // A flat layer lies in one plane. A rolled one is looked at further when it does not fit.
  for (const std::vector<int>& side : sides) {
    const Shape lead(side.front());
    for (std::size_t i = 1; i < side.size(); ++i) {
      const Shape shape(side[i]);
      if (shape.surface != lead.surface) {
        tell(plate, kMixedLayers);
        return isSound;
      }
      const bool isEven = isFlat ? ArePlanesCoincident(shape.position, shape.axis, lead.position, lead.axis)
                                 : AreCylindersCoincident(shape.position, shape.axis, shape.radius, lead.position,
                                                          lead.axis, lead.radius);
      // A flat plate stops at its first uneven face. A rolled one goes on, so several faces may be
      // told and the thickness is still tested.
      if (isEven) continue;
      tell(side[i], kUnevenLayer);
      if (isFlat) return isSound;
    }
  }

  const double thickness = KYMUtils::AskPlateThickness(version, plate);
  // Rolled sides must share their axis, and their radii must differ by the thickness: radii of 12
  // and 10 fit a thickness of 2. Flat sides must be parallel at that distance.
  const bool isThickness =
      isFlat ? AreDirsParallel(first.axis, second.axis) &&
                   IsEqualLinear(DistancePointToPlane(first.position, second.position, second.axis), thickness)
             : AreLinesCoincident(first.position, first.axis, second.position, second.axis) &&
                   IsEqualLinear(std::abs(first.radius - second.radius), thickness);
  if (!isThickness) {
    tell(plate, kWrongThickness);
    return isSound;
  }
  for (const int border : KYMUtils::AskPlateBorderFaces(version, plate)) {
    if (!IsSquareTo(first, border)) tell(border, kSlantedBorder);
  }
  return isSound;
}

}  // namespace VOVERAD019
