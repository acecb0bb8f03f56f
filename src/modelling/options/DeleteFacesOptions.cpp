#include "modelling/options/DeleteFacesOptions.h"

#include <algorithm>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

using BlendCap = DeleteFacesSettings::BlendCap;

constexpr char kKept[] = "KYM_blend_delete_keep_yes_c";
constexpr char kNotKept[] = "KYM_blend_delete_keep_no_c";

// Entities that are gone are written as none.
bool DoIOEntity(SnapshotXMLIO& io, const char* name, int& entity) {
  int named = io.IsReading() || BXUtils().EntityIsValid(entity) ? entity : 0;
  const bool isDone = io.DoIOEntityTag(named, name, true);  // a free surface is in no body
  if (io.IsReading()) entity = named;
  return isDone;
}

bool DoIOBlendCap(SnapshotXMLIO& io, BlendCap& cap) {
  std::string keep = cap.isKept ? kKept : kNotKept;
  if (!DoIOEntity(io, "blend", cap.blend) || !DoIOEntity(io, "cappingEntity", cap.cappingEntity) ||
      !io.DoIO("deletetype", keep)) {
    return false;
  }
  cap.isKept = keep == kKept;
  return cap.isKept || keep == kNotKept;
}

// Where a copy of the model agrees, tags do not.

int IdentifierOf(int entity) { return BXUtils().EntityGetIdentifier(entity); }

bool AreEqual(const BlendCap& a, const BlendCap& b) {
  const auto key = [](const BlendCap& cap) {
    return std::tuple(IdentifierOf(cap.blend), IdentifierOf(cap.cappingEntity), cap.isKept);
  };
  return key(a) == key(b);
}

bool AreBlendsEqual(BlendDataUnit a, BlendDataUnit b) {
  for (BlendDataUnit* const blend : {&a, &b}) {
    blend->blendFace = IdentifierOf(blend->blendFace);
    for (std::vector<int>& side : blend->unders) std::ranges::transform(side, side.begin(), IdentifierOf);
  }
  return a == b;
}

}  // namespace

bool DeleteFacesSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("allowNegated", allowNegated) && io.DoIOEnum("healAction", healAction) &&
         io.DoIOEnum("BlendRecognitionMethod", blendRecognitionMethod) &&
         io.DoIOEntityTagArray("blendFaces", blendFaces) && io.DoIO("reportMethods", reportMethods) &&
         io.DoIOIntegerList("mappings", mappings) && io.DoIOIntegerList("methods", methods) &&
         io.DoIOList("blendCap", blendCaps, [&io](BlendCap& cap) { return DoIOBlendCap(io, cap); }) &&
         io.DoIO("includeDependentBlends", includeDependentBlends, true) &&
         io.DoIOEntityTagArray("cappingSurfaces", cappingSurfaces, true) &&  // each has its list of faces
         io.DoIOEntityTagArrayArray("cappedFacesArray", "cappedFaces", cappedFaces) &&
         io.DoIOList("blendDataUnitVector", blendData, [&io](BlendDataUnit& blend) { return blend.DoIO(io); });
}

int DeleteFacesSettings::Compare(const DeleteFacesSettings& other, int) const {
  const auto scalars = [](const DeleteFacesSettings& s) {
    return std::tuple(s.allowNegated, s.reportMethods, s.healAction, s.blendRecognitionMethod,
                      s.includeDependentBlends);
  };
  if (scalars(*this) != scalars(other)) return scalars(*this) < scalars(other) ? -1 : 1;
  if (const int difference = CompareEntityTagArrays(blendFaces, other.blendFaces, true)) return difference;
  if (const int difference = CompareIntArray(mappings, other.mappings, true)) return difference;
  if (const int difference = CompareIntArray(methods, other.methods, true)) return difference;
  if (!std::ranges::equal(blendCaps, other.blendCaps, AreEqual)) return 1;
  if (const int difference = CompareEntityTagArrays(cappingSurfaces, other.cappingSurfaces, true)) return difference;
  if (const int difference = CompareEntityTagArrayArrays(cappedFaces, other.cappedFaces)) return difference;
  return std::ranges::equal(blendData, other.blendData, AreBlendsEqual) ? 0 : 1;
}

void DeleteFacesOptions::SetBlendFaces(const std::vector<int>& faces) {
  ChangeSettings().blendFaces = faces;
  BaseOf(GetInteraction())->EntitiesSeen(faces);
}

void DeleteFacesOptions::SetBlendCaps(const std::vector<BlendCap>& caps) {
  ChangeSettings().blendCaps = caps;
  for (const BlendCap& cap : caps) BaseOf(GetInteraction())->EntitySeen(cap.blend);
}

bool DeleteFacesOptions::SetMappings(const std::vector<int>& mappings, const std::vector<int>& methods) {
  if (mappings.empty() != methods.empty()) return false;
  DeleteFacesSettings& settings = ChangeSettings();
  settings.mappings = mappings;
  settings.methods = methods;
  return true;
}

bool DeleteFacesOptions::SetCappingSurfaces(const std::vector<int>& surfaces,
                                            const std::vector<std::vector<int>>& cappedFaces) {
  if (surfaces.size() != cappedFaces.size()) return false;
  DeleteFacesSettings& settings = ChangeSettings();
  settings.cappingSurfaces = surfaces;
  settings.cappedFaces = cappedFaces;
  return true;
}

}  // namespace VOVERAD019
