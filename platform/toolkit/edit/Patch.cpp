#include <algorithm>

#include "kernel/topology/Nearby.h"
#include "toolkit/change/FaceChange.h"
#include "toolkit/edit/Tool.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

// The body first grows over the sheet, which then cuts it.
void PatchFaces(std::span<const int> faces, int sheet, double tolerance, Tracker& tracker) {
  const Model& model = TheModel();
  const int body = model.Get<Face>(faces[0]).body;
  const Target first = AsItIs(faces[0]);
  Box box;
  for (const int face : Items(model, kFaces, model.Get<Body>(sheet))) box.Add(BoxOfFace(model, face));
  std::vector<KYM_FACE_change_s> changes(faces.size());
  Wishes wishes;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    const Target old = AsItIs(faces[i]);
    double height = 0;
    for (int k = 0; k < 8; ++k) {
      const Vec3 corner{k & 1 ? box.low.x : box.high.x, k & 2 ? box.low.y : box.high.y, k & 4 ? box.low.z : box.high.z};
      height = std::max(height, (old.forward ? 1 : -1) * old.surface->Height(corner));
    }
    changes[i].token = KYM::Change::Offset;
    changes[i].distance = height + 0.1 * box.Diagonal();
    wishes[faces[i]] = &changes[i];
  }
  KYM_FACE_change_o_s rules;
  rules.growingFaces = KYM::GrowingFaces::Fail;  // what stands on the faces would be lost
  ChangeFaces(wishes, tolerance, rules, tracker);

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
