#include <algorithm>

#include "kernel/model/Contents.h"
#include "kernel/topology/Nearby.h"
#include "toolkit/change/FaceChange.h"
#include "toolkit/edit/Removal.h"
#include "toolkit/edit/RemovalParts.h"
#include "toolkit/edit/Tool.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

// The body grows over the sheet.
void GrowOver(std::span<const int> faces, int sheet, double tolerance, Tracker& tracker) {
  const Model& model = TheModel();
  Box box;
  for (const int face : FacesOfSheet(sheet)) box.Add(BoxOfFace(model, face));
  std::vector<KYM_FACE_change_s> changes(faces.size());
  Wishes wishes;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    const Target old = AsItIs(faces[i]);
    double height = 0;
    for (int k = 0; k < 8; ++k) {
      const Vec3 corner{k & 1 ? box.low.x : box.high.x, k & 2 ? box.low.y : box.high.y, k & 4 ? box.low.z : box.high.z};
      height = std::max(height, HeightOver(old, corner));
    }
    changes[i].token = KYM::Change::Offset;
    changes[i].distance = height + 0.1 * box.Diagonal();
    wishes[faces[i]] = &changes[i];
  }
  KYM_FACE_change_o_s rules;
  rules.growingFaces = KYM::GrowingFaces::Fail;  // what stands on the faces would be lost
  ChangeFaces(wishes, tolerance, rules, tracker);
}

// Then the sheet cuts it. Faces that lack a side, as those of a pocket at the end of its body, cannot grow: there the
// body closes first.
void CoverFaces(std::span<const int> faces, int sheet, double tolerance, Tracker& tracker) {
  const Model& model = TheModel();
  const int body = model.Get<Face>(faces[0]).body, firstCover = FacesOfSheet(sheet)[0];
  const Vec3 p = BoxOfFace(model, firstCover).Centre();
  const bool isTurned = Dot(OutwardAt(AsItIs(faces[0]), p), OutwardAt(AsItIs(firstCover), p)) < 0;
  try {
    ChangeScope attempt;
    Tracker outcome = tracker;
    GrowOver(faces, sheet, tolerance, outcome);
    PasteFaces(body, sheet, isTurned, outcome);
    for (const int face : faces) Require(!model.IsLive(face), KYM::Error::CannotRebuild);
    attempt.Keep();
    tracker = std::move(outcome);
  } catch (const Refusal& refusal) {
    if (refusal.code != KYM::Error::Clash) throw;
    RemoveFaces(faces, {.withDependentBlends = false, .mayCap = false}, tracker);
    PasteAcross(body, sheet, isTurned, tracker);
  }
}

}  // namespace

// What stands in the faces is taken out first, and comes back on the sheet.
void PatchFaces(std::span<const int> faces, int sheet, double tolerance, Tracker& tracker) {
  const int body = TheModel().Get<Face>(faces[0]).body;
  std::vector<int> features;
  std::map<int, int> sources;  // by copy
  const RemovalRules rules{KYM::Heal::CloseOrCap, false, {}, false};
  for (const std::vector<int>& feature : FeaturesIn(faces)) {
    std::vector<Event> copied;
    ToolMemory memory;
    features.push_back(CopyFaces(feature, memory, copied));
    for (const Event& event : copied)
      if (!event.before.empty()) sources[event.after[0]] = event.before[0];
    RemoveFaces(feature, rules, tracker);
  }
  CoverFaces(faces, sheet, tolerance, tracker);
  for (const int feature : features) {
    PasteFaces(body, feature, false, tracker, sources);
    EraseEntity(feature);
  }
}

}  // namespace toolkit
