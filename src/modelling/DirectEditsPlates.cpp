/*
 * Makes a plate from two sets of faces that lie a thickness apart, flat or bent round a cylinder.
 * DoMakePlate first refuses faces that cannot form a plate, then ties the sides with an offset
 * relation and makes the plate within one run of ModelChange. Border faces are added to the
 * finished plate last.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/DirectEdits.h"
#include "modelling/ModelChange.h"

namespace VOVERAD019 {
namespace {

// The border of a bend runs along its axis or straight across.
bool BordersRoundPlate(BXUtils& kernel, int face, const GeometryDefinition& bend) {
  // Filled by the geometry query in the return statement, so that query must stay ahead of the
  // direction tests. For a bend along z through the origin, the plane z = 3 passes as straight
  // across and x = 0 passes because it holds the axis, while x = 5 fails.
  GeometryDefinition border;
  return kernel.EntityIsFace(face) && kernel.EntityGetGeometryDefinition(face, border) == EntityClass::Plane &&
         (AreDirsParallel(border.axis, bend.axis) ||
          IsLineInPlane(bend.position, bend.axis, border.position, border.axis));
}

// Planes or cylinders that no plate has yet.
bool CanMakePlate(Interaction& interaction, const std::vector<int>& firstSide, const std::vector<int>& secondSide,
                  const std::vector<int>& border) {
  if (firstSide.empty() || secondSide.empty()) return false;
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  GeometryDefinition bend;
  // The first face sets the kind of surface for both sides, so a plane facing a cylinder is
  // refused. Its definition also supplies the axis against which the borders are tested.
  const EntityClass surface = kernel.EntityGetGeometryDefinition(firstSide.front(), bend);
  const auto isFree = [&](int face) {
    return kernel.EntityIsFace(face) && kernel.EntityGetGeometryClass(face) == surface &&
           !BaseOf(interaction).Model()->FaceGetPlate(face);
  };
  if (!std::ranges::all_of(firstSide, isFree) || !std::ranges::all_of(secondSide, isFree)) return false;
  // Borders are tested only for bent plates. For flat ones this check does not look at them.
  return surface == EntityClass::Plane ||
         (surface == EntityClass::Cylinder &&
          std::ranges::all_of(border, [&](int face) { return BordersRoundPlate(kernel, face, bend); }));
}

}  // namespace

QOR::ResultType DoMakePlate(Interaction* interaction, int identifier, const std::vector<int>& firstSide,
                            const std::vector<int>& secondSide, double thickness, const std::vector<int>& border,
                            int& plate) {
  // Cleared first, so that a refused call leaves no old tag with the caller.
  plate = 0;
  if (!CanMakePlate(*interaction, firstSide, secondSide, border)) return QOR::ResultTypeNotFound;
  for (const auto* faces : {&firstSide, &secondSide, &border}) {
    if (std::ranges::any_of(*faces, [&](int face) {
          return BaseOf(interaction)->Model()->TopolHasNonVariationalComplexFeature(face);
        })) {
      return QOR::ResultTypeTopologyExcluded;
    }
  }

  const QOR::Version version = BaseOf(interaction)->GetInterfaceVersion();
  const double tolerance = BaseOf(interaction)->GetModellingTolerance();
  // The thickness becomes the offset between the sides, and the first side dominates.
  const KYMOffsetData apart{
      .first = firstSide, .second = secondSide, .offset = thickness, .dominance = KYM::Dominance::First};
  const QORBody body = BaseOf(interaction)->EntityGetParentBody(firstSide.front());
  // The sides must be tied before the plate is made from them. The 0 for success and 1 for failure
  // match the way the result of RunByMarks is read, and a plate tag of 0 counts as failure.
  const auto make = [&] {
    if (body.MakeOffsetRelations(version, {apart}, tolerance, tolerance, nullptr)) {
      plate = KYMUtils::MakePlate(version, firstSide, secondSide, identifier);
    }
    return plate ? 0 : 1;
  };
  if (ModelChange::RunByMarks(interaction, {body}, make, {})) return QOR::ResultTypeFailed;

  QOR::ResultType result = QOR::ResultTypeSuccess;
  // Needs the tag of the finished plate, so it follows the run. From here on only the border
  // decides the result.
  if (!border.empty()) KYMUtils::AddPlateBorderFaces(version, plate, border, &result);
  return result;
}

}  // namespace VOVERAD019
