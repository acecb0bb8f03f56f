/*
 * Writes, reads, compares and replaces the choice of faces and bodies to which a cut is confined.
 * One function serves writing and reading, so its steps must fit both directions. The object's
 * type tells the two kinds of options apart and travels as a usage text, from which reading sets
 * it again.
 */
#include "sheetmetal/SectionGenerateGeometryOptions.h"

#include <algorithm>
#include <memory>
#include <set>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/StaticData.h"

namespace VOVERAD019 {
namespace {

constexpr char kForAdding[] = "AddGeometry";
constexpr char kForGenerating[] = "GenerateGeometry";

}  // namespace

// Bodies that are gone are not written.
bool SectionGenerateGeometrySettings::DoIO(SnapshotXMLIO& io) {
  int faceCount = static_cast<int>(faces.size());
  // Must agree with the loop below, which skips bodies that are gone: of three bodies with one
  // gone, the count is 2 and two elements follow.
  int bodyCount = static_cast<int>(std::ranges::count_if(partBodies, &QORBody::IsValid));
  if (!io.DoIO("faceCount", faceCount) || !io.DoIO("bodyCount", bodyCount) ||
      !io.DoIOEntityTagArray("FaceEntry", faces, true)) {
    return false;
  }
  // When reading, the elements that are there set the size of the list, not the count read above,
  // and the loop then fills each entry.
  if (io.IsReading()) partBodies.assign(io.GetChildElementCount("BodyEntry"), {});
  return std::ranges::all_of(partBodies, [&io](QORBody& body) {
    int id = 0, index = 0;
    if (!io.IsReading()) {
      if (!body.IsValid()) return true;
      if (!io.GetBodyIdFromBody(body, id, index)) return false;
    }
    const SnapshotXMLElementScope element(io, "BodyEntry");
    if (!element || !io.DoIOIDReference("bodyId", id) || !io.DoIO("bodyIndex", index)) return false;
    if (io.IsReading()) io.GetBodyFromBodyId(body, id, index);
    return body.IsNotNull();
  });
}

int SectionGenerateGeometrySettings::Compare(const SectionGenerateGeometrySettings& other, int) const {
  const int difference = CompareEntityTagArrays(faces, other.faces, true);
  return difference ? difference : static_cast<int>(partBodies.size()) - static_cast<int>(other.partBodies.size());
}

SectionGenerateGeometryOptions* SectionGenerateGeometryOptions::Create(Interaction* interaction, bool isForAdding) {
  std::unique_ptr<SectionGenerateGeometryOptions> options(new SectionGenerateGeometryOptions(interaction));
  if (isForAdding) options->SetType(QOR::ObjectTypeSectionAddGeometryOptions);
  options->NotifyCreated();
  return options.release();
}

void SectionGenerateGeometryOptions::SetPartBodies(const std::vector<QORBody>& bodies) {
  // The set both sorts and drops repeats, so the same choice given in another order leads to the
  // same list.
  const std::set<QORBody> sorted(bodies.begin(), bodies.end());
  ChangeSettings().partBodies.assign(sorted.begin(), sorted.end());
}

void SectionGenerateGeometryOptions::SwapToAlternate() {
  SectionGenerateGeometrySettings& settings = ChangeSettings();
  for (QORBody& body : settings.partBodies) {
    if (const QORBody alternate = GetAlternateBody(body); alternate.IsNotNull()) body = alternate;
  }
  // Has to come before the faces are collected anew: without a callback the new list would stay
  // empty and wipe out the choice.
  if (!QOR::StaticData::GetGetAlternateEntitiesCallback()) return;
  BXUtils kernel;
  std::vector<int> alternates, swapped;
  for (const int face : settings.faces) {
    // A face that has died gets no place in the new list, while a living one may bring in several
    // alternates.
    if (!kernel.EntityIsValid(face)) continue;
    QOR::StaticData::GetAlternateEntities(face, kernel.EntityAskKernelClass(face), alternates);
    swapped.insert(swapped.end(), alternates.begin(), alternates.end());
  }
  settings.faces = swapped;
}

bool SectionGenerateGeometryOptions::DoIOSettings(SnapshotXMLIO& io) {
  std::string usage = GetType() == QOR::ObjectTypeSectionAddGeometryOptions ? kForAdding : kForGenerating;
  io.DoIO("usage", usage);
  if (usage == kForAdding) SetType(QOR::ObjectTypeSectionAddGeometryOptions);
  if (OptionsObject::DoIOSettings(io)) return true;
  if (io.IsReading()) io.SetError(GetId(), SnapshotXMLErrorCode::MissingBody);
  return false;
}

}  // namespace VOVERAD019
