/*
 * Enters faces that the toolkit has just made into the under sets of the blends they were made
 * for. The tracking records are first gathered into lists of new faces by old face, and each old
 * face is then looked up as a blend, which gets its whole list as one side. The blends are changed
 * in place, and the first failure ends the matching.
 */
#include "features/blends/MissingBlendUnders.h"

#include <algorithm>
#include <map>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"

namespace VOVERAD019 {
namespace {

using Faces = std::vector<int>;

std::map<int, Faces> NewFacesByBlend(const KYM_ENTITY_track_r_s& tracking) {
  std::map<int, Faces> faces;
  for (int i = 0; i < tracking.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = tracking.records[i];
    // Only creations of one face from one face say clearly which blend the new face belongs to.
    // Several such records for a blend add up to one list.
    if (record.type != KYM::Track::Created || record.oldCount != 1 || record.newCount != 1) continue;
    faces[record.oldEntities[0]].push_back(record.newEntities[0]);
  }
  return faces;
}

// What a face of a construction body covers on its main body.
Faces CoveredFaces(QOR::Version version, int face) {
  const QORBody body = QORBody::QORBodyOfEntity(face), mainBody = body.GetMainBody(version);
  Faces covered;
  if (mainBody == body) return covered;
  covered = KYMUtils::AskCoincidentFaces(version, face);
  std::erase_if(covered, [&](int other) { return QORBody::QORBodyOfEntity(other) != mainBody; });
  return covered;
}

bool GiveUnders(QOR::Version version, BlendDataUnit& blend, const Faces& newFaces) {
  // A side that holds just a 0 is an under not yet known, and the first such side is filled.
  auto side = std::ranges::find(blend.unders, Faces{0});
  if (side == blend.unders.end()) {
    // The first new face speaks for the whole list, which is never empty because entries are made
    // only by adding a face.
    const Faces covered = CoveredFaces(version, newFaces.front());
    side = std::ranges::find_if(
        blend.unders, [&](const Faces& faces) { return std::ranges::find_first_of(faces, covered) != faces.end(); });
  }
  if (side == blend.unders.end()) return false;
  *side = newFaces;
  return true;
}

}  // namespace

bool MatchNotchBlendsToMissingUnders(QOR::Version version, std::vector<BlendDataUnit>& blends,
                                     const KYMEntityTrackInfo& tracking) {
  // Without this, the test over an empty map below would come out true.
  if (tracking.held.count == 0) return false;
  std::map<int, BlendDataUnit*> blendOf;
  for (BlendDataUnit& blend : blends) blendOf[blend.blendFace] = &blend;
  return std::ranges::all_of(NewFacesByBlend(tracking.held), [&](const auto& made) {
    const auto& [face, newFaces] = made;
    const auto blend = blendOf.find(face);
    return blend != blendOf.end() && GiveUnders(version, *blend->second, newFaces);
  });
}

}  // namespace VOVERAD019
