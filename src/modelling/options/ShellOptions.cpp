/*
 * Holds which faces of a body are opened, treated locally or offset on their own when it is
 * hollowed out, and turns that into snapshot elements, a sort order and the toolkit's record. The
 * setters replace whole lists through ChangeSettings and then tell the interaction which faces it
 * has to know. GetKYMOptions builds a record that points into those same lists, so the settings
 * must outlive it and stay unchanged while the toolkit reads.
 */
#include "modelling/options/ShellOptions.h"

#include <array>

#include "adaptors/toolkit/ToolkitList.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "common/Comparison.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Only faces that can be named are written, and no offsets of zero.
bool DoIOFaceOffsets(SnapshotXMLIO& io, const char* name, ShellSettings::FaceOffsets& list) {
  if (io.IsReading()) {
    // Reading has to make the slots first, since the loop below runs over them: three child
    // elements give three faces and three offsets of 0, which are then filled in place.
    list.faces.assign(io.GetChildElementCount(name), 0);
    list.offsets.assign(list.faces.size(), 0);
  }
  for (std::size_t i = 0; i < list.faces.size(); ++i) {
    if (!io.IsReading() && !io.CanNameEntity(list.faces[i])) continue;
    const SnapshotXMLElementScope element(io, name);
    if (!element || !io.DoIOEntityTag(list.faces[i], nullptr)) return false;
    // A zero offset is written as a face without a value, so on reading the 0 assigned above has
    // to stand for a value that is absent.
    if ((io.IsReading() || list.offsets[i] != 0) && !io.DoIO("offsetValue", list.offsets[i])) return false;
  }
  return true;
}

// Any type other than Add and Exclude ends as None, a newly added one too.
int KYMLocalKind(QOR::ShellLocalFaceType type) {
  if (type == QOR::ShellLocalFaceTypeAdd) return KYM::LocalFaces::Add;
  return type == QOR::ShellLocalFaceTypeExclude ? KYM::LocalFaces::Exclude : KYM::LocalFaces::None;
}

}  // namespace

bool ShellSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIOEnum("shellType", type) && io.DoIOEnum("localFaceType", localFaceType) &&
         io.DoIOEntityTagArray("PierceFace", pierceFaces) && io.DoIOEntityTagArray("LocalFace", localFaces) &&
         DoIOFaceOffsets(io, "OffsetInFace", inwards) && DoIOFaceOffsets(io, "OffsetOutFace", outwards);
}

// The first difference decides: type, then local face type, then the four counts from left to
// right. Counts of 2, 0, 1, 0 against 2, 1, 0, 0 give -1 by the second. The offset values
// themselves do not enter.
int ShellSettings::Compare(const ShellSettings& other, int) const {
  if (type != other.type) return CompareNumbers(type, other.type);
  if (localFaceType != other.localFaceType) return CompareNumbers(localFaceType, other.localFaceType);
  const auto lengths = [](const ShellSettings& settings) {
    return std::array{CountLiving(settings.pierceFaces), CountLiving(settings.localFaces),
                      CountLiving(settings.inwards.faces), CountLiving(settings.outwards.faces)};
  };
  const auto mine = lengths(*this), theirs = lengths(other);
  return mine == theirs ? 0 : mine < theirs ? -1 : 1;
}

KYM_BODY_hollow_o_s ShellSettings::GetKYMOptions() const {
  // Each count comes from the same vector as its pointer, so changing a list afterwards makes both
  // stale.
  return {.piercedCount = static_cast<int>(pierceFaces.size()),
          .pierced = ToolkitList(pierceFaces),
          .outwardCount = static_cast<int>(outwards.faces.size()),
          .outward = ToolkitList(outwards.faces),
          .outwardOffsets = ToolkitList(outwards.offsets),
          .inwardCount = static_cast<int>(inwards.faces.size()),
          .inward = ToolkitList(inwards.faces),
          .inwardOffsets = ToolkitList(inwards.offsets),
          .localKind = KYMLocalKind(localFaceType),
          .localCount = static_cast<int>(localFaces.size()),
          .local = ToolkitList(localFaces)};
}

void ShellOptions::SetPierceFaces(const std::vector<int>& faces) {
  ChangeSettings().pierceFaces = faces;
  BaseOf(GetInteraction())->EntitiesSeen(faces);
}

void ShellOptions::SetLocalFaces(const std::vector<int>& faces, QOR::ShellLocalFaceType type) {
  ShellSettings& settings = ChangeSettings();
  settings.localFaces = faces;
  settings.localFaceType = type;
  BaseOf(GetInteraction())->EntitiesSeen(faces);
}

bool ShellOptions::SetOffsetInFaces(const std::vector<int>& faces, const std::vector<double>& offsets) {
  return SetFaceOffsets(&ShellSettings::inwards, faces, offsets);
}

bool ShellOptions::SetOffsetOutFaces(const std::vector<int>& faces, const std::vector<double>& offsets) {
  return SetFaceOffsets(&ShellSettings::outwards, faces, offsets);
}

bool ShellOptions::SetFaceOffsets(ShellSettings::FaceOffsets ShellSettings::*list, const std::vector<int>& faces,
                                  const std::vector<double>& offsets) {
  // Checked before ChangeSettings, so a refused call touches nothing: two faces with one offset
  // return false. Two empty lists pass and clear what was set.
  if (faces.size() != offsets.size()) return false;
  ChangeSettings().*list = {faces, offsets};
  BaseOf(GetInteraction())->EntitiesSeen(faces);
  return true;
}

}  // namespace VOVERAD019
