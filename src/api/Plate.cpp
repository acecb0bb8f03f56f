#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "interaction/Interaction.h"
#include "sheetmetal/PlateOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Planes or cylinders that no plate has yet.
bool AreLayers(const EntryScope& entry, const std::vector<int>& first, const std::vector<int>& second) {
  if (first.empty() || second.empty()) return false;
  BXUtils& kernel = entry->GetBXUtils();
  const EntityClass surface = kernel.EntityGetGeometryClass(first.front());
  const auto isFit = [&](int face) {
    return kernel.EntityIsFace(face) && kernel.EntityGetGeometryClass(face) == surface && !entry->FaceGetPlate(face);
  };
  return (surface == EntityClass::Plane || surface == EntityClass::Cylinder) && std::ranges::all_of(first, isFit) &&
         std::ranges::all_of(second, isFit);
}

}  // namespace

int CreatePlateOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<PlateOptions>(handle, result); }

int MakePlate(EntryHandle& handle, int identifier, const Array<int>& firstSideFaces, const Array<int>& secondSideFaces,
              double, const Array<int>& borderFaces, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(firstSideFaces, secondSideFaces, borderFaces);
  if (!entry) return 0;
  const std::vector<int> first = FromHost(firstSideFaces), second = FromHost(secondSideFaces);
  if (!AreLayers(entry, first, second)) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  const Version version = entry->GetInterfaceVersion();
  const int plate = KYMUtils::MakePlate(version, first, second, identifier, &result);
  if (plate && borderFaces.GetSize() > 0) {
    KYMUtils::AddPlateBorderFaces(version, plate, FromHost(borderFaces), &result);
  }
  return plate;
}

int BodyGetPlatesById(EntryHandle& handle, int body, int identifier, Array<int>* plates, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const std::vector<int> found =
      QORBody::FromTag(body).FindPlatesById(entry->GetInterfaceVersion(), identifier, &result);
  ToHost(found, plates);
  return static_cast<int>(found.size());
}

}  // namespace VOVERAD019::Implementation
