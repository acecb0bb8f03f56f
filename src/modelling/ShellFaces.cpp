/*
 * Hollows a body to a given wall thickness, and tests whether faces keep such a wall. IsShellBody
 * asks IsShellFace for the faces of the body, which compares the toolkit's offset data with the
 * measured distance and the surfaces on both sides.
 */
#include "modelling/ShellFaces.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/Model.h"
#include "modelling/options/ShellOptions.h"

namespace VOVERAD019 {
namespace {

// Other surfaces are as far apart as the toolkit has made them.
bool CanMeasure(EntityClass surface) {
  return surface == EntityClass::Plane || surface == EntityClass::Cylinder || surface == EntityClass::Cone ||
         surface == EntityClass::Sphere;
}

bool IsFaceAtThickness(BXUtils& kernel, int face, int otherFace, double thickness) {
  // A surface that cannot be measured passes, so the thickness from the offset data stands for it.
  if (!CanMeasure(kernel.EntityGetGeometryClass(face))) return true;
  double measured = 0;
  return KYMUtils::AreFacesShellLike(face, otherFace, measured) && IsEqualLinear(measured, thickness);
}

bool LieOnOneSurface(BXUtils& kernel, const std::vector<int>& faces) {
  if (faces.empty()) return true;
  bool sense = true;
  const int surface = kernel.TopolGetOrientedGeometry(faces.front(), sense);
  return std::ranges::all_of(faces, [&](int face) {
    bool itsSense = true;
    // The sense must agree as well, since two faces on one surface may look opposite ways.
    return kernel.TopolGetOrientedGeometry(face, itsSense) == surface && itsSense == sense;
  });
}

}  // namespace

QOR::ResultType ShellBody(Interaction* interaction, const QORBody& body, double thickness,
                          const ShellOptions& options) {
  double outwards = 0, inwards = 0;
  switch (options.GetSettings().type) {
    case QOR::ShellTypeInwards:
      inwards = thickness;
      break;
    case QOR::ShellTypeOutwards:
      outwards = thickness;
      break;
    case QOR::ShellTypeSymmetric:
      // A thickness of 4 gives 2 outwards and 2 inwards, so the full wall is still 4.
      outwards = inwards = thickness / 2;
      break;
    default:
      // Returns before the body is touched.
      return QOR::ResultTypeShellTypeUnknown;
  }
  return ConvertKYMErrorToResult(
      Model::BodyHollow(interaction, body, outwards, inwards, options.GetSettings().GetKYMOptions()));
}

bool IsShellFace(Interaction* interaction, int face) {
  QOROffsetData offset;
  if (!BaseOf(interaction)->Model()->FaceGetOpposedOffsetData(face, offset)) return true;
  // A thickness below the tolerance is no wall.
  if (offset.thickness < LinearTolerance) return false;
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const std::vector<int>& across = offset.GetSideAcross(face);
  // Each face across must be at the thickness, and the faces on either side must share one
  // surface, so a wall with a step on one side fails.
  return std::ranges::all_of(across,
                             [&](int other) { return IsFaceAtThickness(kernel, face, other, offset.thickness); }) &&
         LieOnOneSurface(kernel, across) && LieOnOneSurface(kernel, offset.GetSideOf(face));
}

bool IsShellBody(Interaction* interaction, const QORBody& body) {
  // Stops at the first face that fails. A body without faces passes.
  return std::ranges::all_of(body.GetFaces(BaseOf(interaction)->GetInterfaceVersion()),
                             [&](int face) { return IsShellFace(interaction, face); });
}

}  // namespace VOVERAD019
