/*
 * Sorts the faces near a change into sheets, one for each surface they share, and answers from
 * them what lies at a place. Whether a face belongs somewhere is asked of the material on both
 * sides, not of the old outlines; those tell which old face covered the place. The constructor
 * fills the sheets first, since the reaches are built from them.
 */
#include "toolkit/change/building/tangle/Tangle.h"

#include <algorithm>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Around.h"

namespace toolkit {

using namespace kernel;

// For a body 100 across and a way of 10, near_ is 0.001 * min(100, 30) = 0.03, and the way grows
// by 0.3. Each of these members is computed from earlier ones, so their order of declaration
// matters.
Tangle::Tangle(const Net& net, const Box& way, const std::function<bool(int, int)>& mayBeOne)
    : net_(net),
      mayBeOne_(mayBeOne),
      depths_(net),
      near_(std::max(1e-3 * std::min(depths_.All().Diagonal(), 3 * way.Diagonal()), kSame)),
      way_(way.Grown(10 * near_)),
      toes_(FindToes(net, depths_, way_)),
      sides_(net.faces.size()) {
  for (const Net::Face& face : net.faces) tags_.push_back(face.tag);
  // Must come before the sorting, which leaves out faces that do not meet the way.
  for (const Toe& toe : toes_) way_.Add(toe.box.Grown(near_));
  SortIntoSheets();
  FindReaches();
}

// Faces that lie clear of all that moved stay as they are, and take no part.
void Tangle::SortIntoSheets() {
  for (int i = 0; i < std::ssize(net_.faces); ++i) {
    if (!depths_.BoxOfFace(i).Meets(way_)) continue;
    const SurfacePtr& surface = net_.faces[i].surface;
    auto sheet = std::ranges::find_if(
        sheets_, [&](const Sheet& known) { return Coincident(*known.surface, *surface) != Facing::No; });
    if (sheet == sheets_.end()) sheet = sheets_.insert(sheets_.end(), {surface, {}, {}});
    sheet->faces.push_back(i);
    sheet->box.Add(depths_.BoxOfFace(i));
    // Surfaces that face opposite ways share a sheet, so each face notes whether it looks along
    // the sheet's surface or against it.
    const bool isFront = FacingOf({.surface = sheet->surface}, net_.faces[i]) == Facing::Same;
    sides_[i] = {static_cast<int>(sheet - sheets_.begin()), isFront};
  }
  // Where two lie on each other that of the body stays.
  for (Sheet& sheet : sheets_)
    std::ranges::stable_partition(sheet.faces, [&](int face) { return net_.faces[face].tag != 0; });
}

// Beside a fillet that may hang over a rim the faces reach as far as it does: there they may end it.
void Tangle::FindReaches() {
  const auto isPart = [&](int face) {
    return std::ranges::any_of(
        toes_, [&](const Toe& toe) { return toe.face == face || std::ranges::count(toe.unders, face); });
  };
  for (int face = 0; face < std::ssize(net_.faces); ++face) {
    const int sheet = sides_[face].sheet;
    const Box& box = depths_.BoxOfFace(face);
    // Faces without a sheet get an entry too, so that the index stays the number of the face.
    reaches_.push_back(box);
    if (sheet < 0) continue;
    for (Toe& toe : toes_) {
      if (!toe.box.Meets(box)) continue;
      reaches_.back().Add(toe.box);
      if (!isPart(face)) toe.sides.push_back(sheets_[sheet].surface);
    }
    sheets_[sheet].box.Add(reaches_.back());
  }
  std::vector<double> sizes;
  for (const Box& reach : reaches_) sizes.push_back(reach.Diagonal());
  reachesAt_ = BoxGrid(BoxGrid::CellSizeFor(sizes));
  for (int face = 0; face < std::ssize(net_.faces); ++face)
    if (sides_[face].sheet >= 0) reachesAt_.Put(face, reaches_[face]);
}

std::vector<int> Tangle::SheetsOf(const Curve& curve, const Interval& within) const {
  const Box bounds = curve.Bounds(within).Grown(kSame);
  std::vector<int> sheets;
  for (int i = 0; i < std::ssize(sheets_); ++i)
    if (sheets_[i].box.Meets(bounds) && LiesOn(curve, within, *sheets_[i].surface)) sheets.push_back(i);
  return sheets;
}

bool Tangle::IsNearToe(const Vec3& p) const {
  return std::ranges::any_of(toes_, [&](const Toe& toe) { return toe.Holds(p); });
}

// Near a toe the box alone decides, because there a face may have to go on beyond its old outline.
bool Tangle::MayReach(int face, const Vec3& p) const {
  if (!reaches_[face].Grown(kSame).Contains(p)) return false;
  return IsNearToe(p) || depths_.CoverAt(face, p) != 0 || depths_.IsAtRim(face, p, kSame);
}

int Tangle::CoverAt(int face, const Vec3& p) const {
  return depths_.BoxOfFace(face).Grown(kSame).Contains(p) ? depths_.CoverAt(face, p) : 0;
}

// Covers are summed with their sign, so an outline turned inside out can cancel another face.
int Tangle::CoverOf(Side side, const Vec3& p) const {
  int cover = 0;
  for (const int face : sheets_[side.sheet].faces)
    if (sides_[face] == side) cover += CoverAt(face, p);
  return cover;
}

bool Tangle::MustPart(int face, int other) const {
  return mayBeOne_ && tags_[face] && tags_[other] && !mayBeOne_(tags_[face], tags_[other]);
}

// The first face that covers the place holds it, and tagged ones come first. A smaller one takes
// over only if the two must stay apart, as a small face lying within a large one. -1 where none
// covers it.
int Tangle::HolderOf(Side side, const Vec3& p) const {
  const auto sizeOf = [this](int face) { return depths_.BoxOfFace(face).Diagonal(); };
  int holder = -1;
  for (const int face : sheets_[side.sheet].faces)
    if (sides_[face] == side && CoverAt(face, p) > 0 &&
        (holder < 0 || (sizeOf(face) < sizeOf(holder) && MustPart(holder, face))))
      holder = face;
  return holder;
}

bool Tangle::PartsFaces(Side side, const Vec3& p, const Vec3& q) const {
  if (!mayBeOne_ || sheets_[side.sheet].faces.size() < 2) return false;
  const int face = HolderOf(side, p), other = HolderOf(side, q);
  return face >= 0 && other >= 0 && face != other && MustPart(face, other);
}

// Whether a place in the material is only filled by a fillet that has gone over the rim of what it rests on.
bool Tangle::HangsOver(const Vec3& p) const {
  // The place must lie behind the fillet's face, over a covered part of it, and before all faces
  // it rests on, with at least one of those turned inside out below.
  return std::ranges::any_of(toes_, [&](const Toe& toe) {
    if (!toe.Holds(p) || SideOf(net_.faces[toe.face], p) > 0) return false;
    const auto footOn = [&](int face) { return toe.FootOf(p, *net_.faces[face].surface); };
    if (depths_.CoverAt(toe.face, footOn(toe.face)) <= 0) return false;
    const auto isBefore = [&](int under) { return SideOf(net_.faces[under], p) > 0; };
    const auto isOver = [&](int under) { return CoverOf(sides_[under], footOn(under)) < 0; };
    return std::ranges::all_of(toe.unders, isBefore) && std::ranges::any_of(toe.unders, isOver);
  });
}

bool Tangle::IsMaterial(const Vec3& p) const {
  // At depth 2 something besides the fillet fills the place, so overhang matters only at depth 1.
  const int depth = depths_.At(p);
  return depth > 1 || (depth == 1 && !HangsOver(p));
}

// 1 where material lies only behind the normal, -1 where only before it, 0 where both sides are
// alike: a plate's top gives 1, but 0 under a boss standing on it.
int Tangle::FaceAt(const Vec3& p, const Vec3& normal) const {
  const double little = kSame;
  return IsMaterial(p - little * normal) - IsMaterial(p + little * normal);
}

}  // namespace toolkit
