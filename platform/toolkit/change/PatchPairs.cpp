/*
 * Where several faces of one body are to be patched from the same sheet and no pairing was given,
 * this settles which face of the sheet goes to which of the body. The wishes are first grouped by
 * body and sheet; each group that can be paired completely then shares one change with the pairs
 * spelled out. Otherwise its wishes stay as they were.
 */
#include "toolkit/change/PatchPairs.h"

#include <algorithm>
#include <typeinfo>

#include "kernel/topology/Nearby.h"
#include "kernel/topology/Walk.h"
#include "toolkit/frame.h"

namespace toolkit {
namespace {

using namespace kernel;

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
  if (!plane || !otherPlane) return isSame != isTurned;
  const double along = Dot(plane->frame.z, otherPlane->frame.z);
  // The normals of the frames count together with the forward flags: planes whose frames and flags
  // are both opposite still look the same way, as along is negative and gets turned round.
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
  std::ranges::stable_sort(possible, {}, &Pair::distance);
  for (const Pair& pair : possible) {
    const auto isTaken = [&](const Pair& known) {
      return known.sheetFace == pair.sheetFace || known.modelFace == pair.modelFace;
    };
    if (std::ranges::none_of(chosen, isTaken)) chosen.push_back(pair);
  }
  // A partial pairing is of no use, so the caller gets none and can try the sheet turned round.
  if (chosen.size() < faces.size()) chosen.clear();
  return chosen;
}

bool IsFree(const KYM_FACE_change_s& patch) {
  return Chosen(static_cast<const KYM_FACE_change_patch_o_s*>(patch.options)).pairing != KYM::PatchPairing::Given;
}

}  // namespace

PatchPairs::PatchPairs(Wishes& wishes) {
  std::map<std::pair<int, int>, std::vector<int>> groups;  // by body and sheet
  for (const auto& [face, wish] : wishes)
    if (wish->token == KYM::Change::Patch && IsFree(*wish))
      groups[{TheModel().Get<Face>(face).body, wish->sheet}].push_back(face);
  for (const auto& [place, faces] : groups)
    if (faces.size() > 1) PairUp(faces, place.second, wishes);
}

void PatchPairs::PairUp(const std::vector<int>& faces, int sheet, Wishes& wishes) {
  std::vector<int> sheetFaces;
  for (const int face : Items(TheModel(), kFaces, TheModel().Get<Body>(sheet))) sheetFaces.push_back(face);
  if (sheetFaces.size() != faces.size()) return;
  std::vector<Pair> pairs = FindPairs(faces, sheetFaces, false);
  if (pairs.empty()) pairs = FindPairs(faces, sheetFaces, true);
  if (pairs.empty()) return;

  // The wishes keep pointers to the change in this element, and the change to its options. So
  // pairings_ must not move its elements as it grows, and has to live for as long as the wishes
  // are used.
  Pairing& pairing = pairings_.emplace_back();
  for (const Pair& pair : pairs) {
    pairing.sheetFaces.push_back(pair.sheetFace);
    pairing.modelFaces.push_back(pair.modelFace);
    wishes[pair.modelFace] = &pairing.change;
  }
  pairing.options.pairing = KYM::PatchPairing::Given;
  pairing.options.pairCount = static_cast<int>(pairs.size());
  // Taken only now that both lists are full, since adding to a vector may move its data. Entries
  // at the same place in the two lists form a pair.
  pairing.options.sheetFaces = pairing.sheetFaces.data();
  pairing.options.modelFaces = pairing.modelFaces.data();
  pairing.change.token = KYM::Change::Patch;
  pairing.change.sheet = sheet;
  pairing.change.options = &pairing.options;
}

}  // namespace toolkit
