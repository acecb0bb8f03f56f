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

// The body first grows over the sheet, which then cuts it.
void CoverFaces(std::span<const int> faces, int sheet, double tolerance, Tracker& tracker) {
  const Model& model = TheModel();
  const int body = model.Get<Face>(faces[0]).body;
  const Target first = AsItIs(faces[0]);
  Box box;
  const std::vector<int> covers = FacesOfSheet(sheet);
  for (const int face : covers) box.Add(BoxOfFace(model, face));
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

  const Target cover = AsItIs(covers[0]);
  const Vec3 p = BoxOfFace(model, covers[0]).Centre();
  PasteFaces(body, sheet, Dot(OutwardAt(first, p), OutwardAt(cover, p)) < 0, tracker);
  for (const int face : faces) Require(!model.IsLive(face), KYM::Error::CannotRebuild);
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
