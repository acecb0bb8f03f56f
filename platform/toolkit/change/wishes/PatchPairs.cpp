/*
 * Matches the faces of a body that are patched from one sheet with the faces of that sheet, and
 * replaces their separate wishes by a common one that names the pairs. The constructor groups the
 * wishes by body and sheet. PairUp then tries where the named pairs lead, next the order of the
 * faces, and last the nearness of like faces. A single motion that carries the faces onto their
 * partners confirms the first two guesses; pairs found by nearness stand without one. SetMotions
 * later hands the motion to the targets. The wishes point into pairings_, so this object has to
 * outlive their use.
 */
#include "toolkit/change/wishes/PatchPairs.h"

#include <algorithm>
#include <set>
#include <typeinfo>

#include "kernel/topology/Nearby.h"
#include "toolkit/frame.h"

namespace toolkit {
namespace {

using namespace kernel;

// The distance serves to sort in FindPairs; pairs found in other ways carry 0.
struct Pair {
  double distance;
  int sheetFace, modelFace;
};

// Faces of one kind that look the same way, or opposite ways where the sheet is turned.
bool Alike(int face, int other, bool isTurned) {
  const Target a = AsItIs(face), b = AsItIs(other);
  const Surface &own = *a.surface, &its = *b.surface;
  if (typeid(own) != typeid(its)) return false;
  const auto *plane = As<Plane>(own), *otherPlane = As<Plane>(its);
  const bool isSame = a.forward == b.forward;
  // Surfaces other than planes are judged by their flags alone.
  if (!plane || !otherPlane) return isSame != isTurned;
  const double along = Dot(plane->frame.z, otherPlane->frame.z);
  // Flags that differ reverse the sign once, and a turned sheet reverses it again. The planes need
  // not be parallel, as long as they look roughly the same way.
  return (isSame != isTurned ? along : -along) > kAngular;
}

// The nearest ones first; empty unless every face finds its own.
std::vector<Pair> FindPairs(const std::vector<int>& faces, const std::vector<int>& sheetFaces, bool isTurned) {
  const Model& model = TheModel();
  std::vector<Pair> possible, chosen;
  for (const int face : faces)
    for (const int other : sheetFaces)
      if (Alike(face, other, isTurned))
        possible.push_back({Distance(BoxOfFace(model, face).Centre(), BoxOfFace(model, other).Centre()), other, face});
  // The nearest pair is settled first and not reconsidered. With A to X at 1, A to Y and B to X at
  // 2, and B to Y at 9, A takes X and B is left with Y. Equal distances keep the order of the
  // faces.
  std::ranges::stable_sort(possible, {}, &Pair::distance);
  // Faces of the body and of the sheet are numbered in one model, so one set can hold both.
  std::set<int> taken;
  for (const Pair& pair : possible) {
    if (taken.contains(pair.sheetFace) || taken.contains(pair.modelFace)) continue;
    taken.insert({pair.sheetFace, pair.modelFace});
    chosen.push_back(pair);
  }
  if (chosen.size() < faces.size()) chosen.clear();
  return chosen;
}

// Points into the surface, which the caller has to keep alive meanwhile. Null for kinds other than
// planes and cylinders.
const Frame* FrameOf(const Surface& surface) {
  if (const auto* plane = As<Plane>(surface)) return &plane->frame;
  const auto* cylinder = As<Cylinder>(surface);
  return cylinder ? &cylinder->frame : nullptr;
}

// x, y and z are where the axes of space go when one frame is laid on the other, and as columns of
// the matrix they make the turn. The turn alone leaves the origin of the first frame somewhere
// else, so a shift follows that brings it onto the second.
Transform Between(const Frame& from, const Frame& to) {
  Transform turn;
  const Vec3 x = to.At(from.Turned({1, 0, 0})) - to.origin, y = to.At(from.Turned({0, 1, 0})) - to.origin,
             z = to.At(from.Turned({0, 0, 1})) - to.origin;
  const double rows[3][3] = {{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}};
  for (int i = 0; i < 3; ++i) std::copy_n(rows[i], 3, turn.m[i]);
  return turn.Then(Transform::Translation(to.origin - turn.Point(from.origin)));
}

// That carries each face to its partner.
std::optional<Transform> MotionOf(const std::vector<Pair>& pairs) {
  // This compares surfaces, not outlines, and accepts those that face opposite ways, so a sheet
  // that is turned over can pass.
  const auto carriesAll = [&pairs](const Transform& motion) {
    return std::ranges::all_of(pairs, [&motion](const Pair& pair) {
      const Target from = AsItIs(pair.modelFace), to = AsItIs(pair.sheetFace);
      const Surface &own = *from.surface, &its = *to.surface;
      return typeid(own) == typeid(its) && Coincident(*own.Transformed(motion), its) != Facing::No;
    });
  };
  // A pair proposes its frame laid on the other one, if both have frames, and then a shift between
  // the centres of their boxes. The first motion that suits all the pairs is returned. An empty
  // list gives none.
  for (const Pair& pair : pairs) {
    const SurfacePtr from = AsItIs(pair.modelFace).surface, to = AsItIs(pair.sheetFace).surface;
    const Frame *own = FrameOf(*from), *its = FrameOf(*to);
    if (own && its)
      if (const Transform motion = Between(*own, *its); carriesAll(motion)) return motion;
    const Model& model = TheModel();
    const Vec3 way = BoxOfFace(model, pair.sheetFace).Centre() - BoxOfFace(model, pair.modelFace).Centre();
    if (const Transform motion = Transform::Translation(way); carriesAll(motion)) return motion;
  }
  return {};
}

// Partners for the faces where the others went; empty unless every face finds one.
std::vector<Pair> FollowOthers(const std::vector<Pair>& others, const std::vector<int>& faces,
                               std::vector<int> sheetFaces) {
  std::vector<Pair> pairs;
  const std::optional<Transform> motion = MotionOf(others);
  // Without a motion the loop runs over nothing, and the result is empty.
  for (const int face : motion ? faces : std::vector<int>()) {
    const SurfacePtr there = AsItIs(face).surface->Transformed(*motion);
    const auto found = std::ranges::find_if(
        sheetFaces, [&](int other) { return Coincident(*there, *AsItIs(other).surface) != Facing::No; });
    if (found == sheetFaces.end()) return {};
    pairs.push_back({0, *found, face});
    // The list is a copy, so a partner can be struck off and not found twice without changing the
    // caller's list.
    sheetFaces.erase(found);
  }
  return pairs;
}

// The partner that the patch names for a face, 0 for none.
int PartnerOf(int face, const KYM_FACE_change_s& patch) {
  const auto& options = OptionsOf<KYM_FACE_change_patch_o_s>(patch);
  if (options.pairing != KYM::PatchPairing::Given) return 0;
  // The two arrays run in step: a face and its partner have the same index.
  const std::span faces(options.modelFaces, static_cast<std::size_t>(options.pairCount));
  const auto found = std::ranges::find(faces, face);
  return found == faces.end() ? 0 : options.sheetFaces[found - faces.begin()];
}

}  // namespace

PatchPairs::PatchPairs(Wishes& wishes) {
  std::map<std::pair<int, int>, std::map<int, int>> groups;  // by body and sheet
  for (const auto& [face, wish] : wishes)
    if (wish->token == KYM::Change::Patch)
      groups[{TheModel().Get<Face>(face).body, wish->sheet}][face] = PartnerOf(face, *wish);
  // A face that is alone in its group keeps the wish it came with.
  for (const auto& [place, partners] : groups)
    if (partners.size() > 1) PairUp(partners, place.second, wishes);
}

void PatchPairs::PairUp(const std::map<int, int>& partners, int sheet, Wishes& wishes) {
  std::vector<int> faces, sheetFaces = FacesOfSheet(sheet);
  std::vector<Pair> named;
  for (const auto& [face, partner] : partners) {
    if (partner == 0) {
      faces.push_back(face);
    } else {
      named.push_back({0, partner, face});
      std::erase(sheetFaces, partner);
    }
  }
  // The counts must agree once named partners are taken out, or the wishes stay as they are. If
  // two of three faces name the same partner in a sheet of three, two sheet faces are left for one
  // face, and nothing is paired.
  if (sheetFaces.size() != faces.size()) return;
  const auto withNamed = [&named](std::vector<Pair> pairs) {
    pairs.insert(pairs.end(), named.begin(), named.end());
    return pairs;
  };
  // This gives a partner to each face or to none, so the loop below either adds nothing or pairs
  // the faces purely by their order.
  std::vector<Pair> pairs = FollowOthers(named, faces, sheetFaces);
  // A copy has its faces in the same order.
  for (std::size_t i = pairs.size(); i < faces.size(); ++i) pairs.push_back({0, sheetFaces[i], faces[i]});
  std::optional<Transform> motion = MotionOf(withNamed(pairs));
  // The order did not fit a moved copy, so nearness decides, first for a sheet that looks the same
  // way and then for one turned over. The motion may still be none afterwards.
  if (!motion) {
    pairs = FindPairs(faces, sheetFaces, false);
    if (pairs.empty()) pairs = FindPairs(faces, sheetFaces, true);
    if (pairs.size() < faces.size()) return;
    motion = MotionOf(withNamed(pairs));
  }
  pairs = withNamed(std::move(pairs));

  // A deque leaves its elements in place when it grows at the end, so addresses already given to
  // the wishes stay valid.
  Pairing& pairing = pairings_.emplace_back();
  for (const Pair& pair : pairs) {
    pairing.sheetFaces.push_back(pair.sheetFace);
    pairing.modelFaces.push_back(pair.modelFace);
    wishes[pair.modelFace] = &pairing.change;
  }
  pairing.options.pairing = KYM::PatchPairing::Given;
  pairing.options.pairCount = static_cast<int>(pairs.size());
  // Taken once the lists are full, since adding to them could move their storage.
  pairing.options.sheetFaces = pairing.sheetFaces.data();
  pairing.options.modelFaces = pairing.modelFaces.data();
  pairing.change.token = KYM::Change::Patch;
  pairing.change.sheet = sheet;
  pairing.change.options = &pairing.options;
  pairing.motion = motion;
}

void PatchPairs::SetMotions(std::map<int, Target>& targets) const {
  for (const Pairing& pairing : pairings_)
    for (const int face : pairing.modelFaces) {
      if (!pairing.motion) continue;
      const Target old = AsItIs(face);
      Target& target = targets.at(face);
      // The target's flag is set from the old one, and reversed if the carried surface and the new
      // one face opposite ways. The outside of the face thus stays outside. The face must already
      // have a target.
      const bool isOpposed = Coincident(*old.surface->Transformed(*pairing.motion), *target.surface) == Facing::Opposed;
      target.forward = old.forward != isOpposed;
      target.motion = pairing.motion;
    }
}

}  // namespace toolkit
