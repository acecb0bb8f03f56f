#include "toolkit/change/ways/Fates.h"

#include <algorithm>
#include <array>
#include <utility>

#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Foreseen.h"

namespace toolkit {

using namespace kernel;

bool IsRoundEnd(const Shape& shape, int end, int wall) {
  const std::vector<Net::Loop>& loops = shape.before.faces[end].loops;
  return shape.IsChanged(end) && As<Plane>(shape.before.faces[end].surface) &&
         !As<Plane>(shape.before.faces[wall].surface) && loops.size() == 1 && loops[0].fins.size() == 1;
}

Fates::Fates(Shape& shape, const Gone& gone, const Net& left) : shape_(shape), gone_(gone), net_(left), around_(left) {
  for (const Net::Face& face : net_.faces) {
    Add(face.tag, face);
    if (face.tag == 0)
      for (const int tag : face.from) Add(tag, face);
  }
}

void Fates::Add(int tag, const Net::Face& face) {
  Under& under = unders_[tag];
  under.faces.push_back(&face);
  for (const Net::Loop& loop : face.loops) under.edgeCount += loop.fins.size();
}

bool Fates::IsLeft(int tag) const { return std::ranges::count(net_.faces, tag, &Net::Face::tag) > 0; }

bool Fates::HasTurned(int tag) const {
  const auto face = std::ranges::find(net_.faces, tag, &Net::Face::tag);
  return face != net_.faces.end() && face->forward != shape_.wished.faces[shape_.Read(tag)].forward;
}

// Whether the faces on which a blend rested still meet, and as they did: what filled the foot of a boss does not round
// the mouth of the pocket that it has become.
bool Fates::HasPlaceFor(const BlendRecipe& recipe) const {
  if (recipe.unders.empty()) return true;  // a patch is where the others meet
  std::vector<const Under*> unders;
  for (const int tag : recipe.unders)
    if (const auto under = unders_.find(tag); under != unders_.end()) unders.push_back(&under->second);
  if (unders.size() < 2) return false;
  // What lies between two of them bounds another one than that with the most edges, too.
  std::iter_swap(unders.begin(), std::ranges::max_element(unders, {}, &Under::edgeCount));
  const auto isPlace = [&](const Net::Fin& fin) {
    const auto [left, right] = around_.sides[fin.edge];
    return recipe.LiesBetween(net_, left, right) && IsConvex(net_, around_, fin.edge) != recipe.isFilled;
  };
  return std::any_of(unders.begin() + 1, unders.end(), [&](const Under* under) {
    return std::ranges::any_of(under->faces,
                               [&](const Net::Face* face) { return std::ranges::any_of(FinsRound(*face), isPlace); });
  });
}

// The only face that bounds another one; 0 where there are several.
int Fates::OnlyNeighbourOf(int tag) const {
  std::set<int> beside;
  for (int face = 0; face < std::ssize(net_.faces); ++face)
    if (net_.faces[face].tag == tag)
      for (const Net::Fin& fin : FinsRound(net_.faces[face])) beside.insert(around_.sides[fin.edge].Other(face));
  return beside.size() == 1 && *beside.begin() >= 0 ? net_.faces[*beside.begin()].tag : 0;
}

// A face on which a fillet rested may have given way to another one on its surface, or to that round which the end goes
// now.
void Fates::FindUnders(BlendRecipe& recipe) const {
  for (int& under : recipe.unders) {
    const int old = IsLeft(under) ? -1 : shape_.Read(under);
    for (std::size_t i = 0; i < net_.faces.size() && old >= 0; ++i) {
      if (FacingOf(net_.faces[i], shape_.wished.faces[old]) != Facing::Same) continue;
      const int given = std::exchange(under, net_.faces[i].tag);
      if (HasPlaceFor(recipe)) break;
      under = given;
    }
  }
  for (std::size_t i = 0; i < recipe.unders.size() && recipe.unders.size() == 2; ++i) {
    int &wall = recipe.unders[i], end = recipe.unders[1 - i];
    if (IsLeft(wall) || !IsLeft(end) || !IsRoundEnd(shape_, shape_.Read(end), shape_.Read(wall))) continue;
    if (const int now = OnlyNeighbourOf(end)) wall = now;
  }
}

bool Fates::DidMeet(int standing, int other) const {
  return shape_.FacesRound({shape_.Read(standing)}).contains(shape_.Read(other)) ||
         std::ranges::any_of(gone_.all, [&](const BlendRecipe& known) {
           return std::ranges::count(known.unders, other) > 0 && std::ranges::count(known.unders, standing) > 0;
         });
}

// Whether a sharp edge that a blend would lie on holds a place.
bool Fates::IsEdgeOf(const BlendRecipe& recipe, const Vec3& p) const {
  for (int edge = 0; edge < std::ssize(net_.edges); ++edge) {
    const auto& [left, right] = around_.sides[edge];
    if (!recipe.LiesBetween(net_, left, right)) continue;
    const Arc arc = ArcOf(net_, {edge, true});
    if (Distance(p, arc.curve->Point(arc.curve->Nearest(p, arc.within))) < kLinear) return true;
  }
  return false;
}

// What had broken the edge between a level that stays and something that stood there, where that stands on another
// level now. It comes there in place of what is gone of that edge, but not on what had been sharp.
std::optional<BlendRecipe> Fates::OnOtherLevel(BlendRecipe recipe) const {
  if (recipe.unders.size() != 2) return std::nullopt;
  for (const int i : {0, 1}) {
    const int level = shape_.Find(recipe.unders[i]), standing = recipe.unders[1 - i];
    if (level < 0 || shape_.IsChanged(level) || !As<Plane>(shape_.before.faces[level].surface)) continue;
    const Net::Face from = shape_.before.faces[level];
    for (int edge = 0; edge < std::ssize(net_.edges); ++edge) {
      const auto& [left, right] = around_.sides[edge];
      if (left < 0 || right < 0 || (net_.faces[left].tag != standing && net_.faces[right].tag != standing)) continue;
      const bool isLeft = net_.faces[left].tag == standing;
      const Net::Face &stands = net_.faces[isLeft ? left : right], &now = net_.faces[isLeft ? right : left];
      if (!now.tag || !As<Plane>(now.surface) || !AreLevels(from, net_, static_cast<int>(&now - net_.faces.data())))
        continue;
      const auto didMeet = [&](int tag) { return DidMeet(tag, now.tag); };
      if (didMeet(standing) || std::ranges::any_of(stands.from, didMeet)) continue;
      const Vec3 way = HeightOver(from, now.surface->Point({})) * OutwardAt(from, {});
      const Arc arc = ArcOf(net_, {edge, true});
      if (IsEdgeOf(recipe, arc.curve->Point(arc.within.Middle()) - way)) continue;
      recipe.unders[i] = now.tag, recipe.place += way;
      if (recipe.surface) recipe.surface = recipe.surface->Transformed(Transform::Translation(way));
      return recipe;
    }
  }
  return std::nullopt;
}

std::vector<Returning> Fates::Of(BlendRecipe recipe) const {
  const auto isChanged = [&](int under) { return shape_.Find(under) >= 0 && shape_.IsChanged(shape_.Find(under)); };
  const bool mayLeave = gone_.broken.contains(recipe.tag) || std::ranges::any_of(recipe.unders, isChanged);
  // A fillet between faces that have turned their outside in does so, too.
  if (!recipe.unders.empty() && std::ranges::all_of(recipe.unders, [&](int under) { return HasTurned(under); }))
    recipe.isFilled = !recipe.isFilled;
  FindUnders(recipe);
  const bool stays = HasPlaceFor(recipe);
  std::vector<Returning> fates;
  if (stays) fates.push_back({recipe, Fate::Stays});
  if (std::optional<BlendRecipe> there = mayLeave ? OnOtherLevel(recipe) : std::nullopt; there && HasPlaceFor(*there)) {
    if (stays) there->tag = 0;
    fates.push_back({*there, Fate::There});
  }
  return fates.empty() ? std::vector{Returning{recipe, Fate::Lost}} : fates;
}

bool Fates::TakesIn(const BlendRecipe& other, const BlendRecipe& lost) const {
  if (other.tag == lost.tag || other.radius != lost.radius || other.isFilled != lost.isFilled ||
      other.unders.size() != 2 || lost.unders.size() != 2)
    return false;
  const auto areLevels = [&](int under, int its) {
    const int from = shape_.Find(under), to = shape_.Find(its);
    return from >= 0 && to >= 0 && As<Plane>(shape_.before.faces[from].surface) &&
           As<Plane>(shape_.before.faces[to].surface) && AreLevels(shape_.before.faces[from], shape_.before, to);
  };
  for (const int i : {0, 1})
    for (const int k : {0, 1})
      if (lost.unders[i] == other.unders[k] && areLevels(lost.unders[1 - i], other.unders[1 - k])) return true;
  return false;
}

}  // namespace toolkit
