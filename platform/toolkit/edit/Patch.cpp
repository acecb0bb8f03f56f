#include <algorithm>

#include "kernel/topology/Nearby.h"
#include "toolkit/change/Targets.h"
#include "toolkit/edit/Tool.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"

namespace toolkit {

using namespace kernel;

// The body first grows over the sheet, which then cuts it.
void PatchFaces(std::span<const int> faces, int sheet, double tolerance, Tracker& tracker) {
  const Model& model = TheModel();
  const int body = model.Get<Face>(faces[0]).body;
  const Target first = AsItIs(faces[0]);
  Box box;
  for (const int face : Items(model, kFaces, model.Get<Body>(sheet))) box.Add(BoxOfFace(model, face));
  std::vector<KYM_FACE_change_s> changes;
  std::vector<int> changeOf;
  for (const int face : faces) {
    const Target old = AsItIs(face);
    double height = 0;
    for (int i = 0; i < 8; ++i) {
      const Vec3 corner{i & 1 ? box.low.x : box.high.x, i & 2 ? box.low.y : box.high.y, i & 4 ? box.low.z : box.high.z};
      height = std::max(height, (old.forward ? 1 : -1) * old.surface->Height(corner));
    }
    changeOf.push_back(static_cast<int>(changes.size()));
    KYM_FACE_change_s& change = changes.emplace_back();
    change.token = KYM::Change::Offset;
    change.distance = height + 0.1 * box.Diagonal();
  }
  const int count = static_cast<int>(faces.size());
  KYM_ENTITY_track_r_s tracking;
  const int code =
      KYM_FACE_change(count, faces.data(), changeOf.data(), count, changes.data(), tolerance, nullptr, &tracking);
  Require(code == KYM::Error::Ok, code);
  tracker.Add(tracking);
  KYM_ENTITY_track_r_f(&tracking);

  const int some = model.Get<Body>(sheet).faces.first;
  const Target cover = AsItIs(some);
  const Vec3 p = BoxOfFace(model, some).Centre();
  const auto normal = [&](const Target& face) {
    return (face.forward ? 1 : -1) * face.surface->Normal(face.surface->Nearest(p));
  };
  PasteFaces(body, sheet, Dot(normal(first), normal(cover)) < 0, tracker);
  for (const int face : faces) Require(!model.IsLive(face), KYM::Error::CannotRebuild);
}

}  // namespace toolkit
