#include "toolkit/change/ways/Foreseen.h"

#include "toolkit/change/Parting.h"

namespace toolkit {

std::optional<Net> ForeseeWithout(const std::set<int>& tags, Net body, const RebuildOptions& options) {
  std::vector<int> going;
  for (int face = 0; face < std::ssize(body.faces); ++face)
    if (tags.contains(body.faces[face].tag)) going.push_back(face);
  Rebuild off(std::move(body), options);
  for (const int face : going) off.Remove(face);
  const std::optional<Rebuild::Foreseen> closed = off.Foresee();
  return closed ? std::optional(closed->body) : std::nullopt;
}

std::optional<Rebuild::Foreseen> ForeseeChange(const Case& change, Net sharp) {
  const Shape& shape = change.shape;
  const Blends& blends = change.task.blends;
  Motions motions(sharp.faces.size());
  std::vector<int> places(sharp.faces.size());  // in the shape, by face; what was not read there has not changed
  for (std::size_t i = 0; i < sharp.faces.size(); ++i) {
    places[i] = shape.Find(sharp.faces[i].tag);
    if (places[i] >= 0 && !blends.Has(places[i])) motions[i] = shape.motions[places[i]];
  }
  PartFromRims(sharp, motions);
  Rebuild there(std::move(sharp), change.task.options);
  there.SetForeseen();
  for (std::size_t i = 0; i < places.size(); ++i) {
    const int face = static_cast<int>(i), old = places[i];
    if (old < 0) continue;
    if (blends.Has(old)) {
      there.SetBlend(face, blends.WishOf(old));
    } else if (shape.IsChanged(old)) {
      there.SetSurface(face, shape.wished.faces[old].surface, shape.wished.faces[old].forward);
      if (motions[i]) there.SetMotion(face, *motions[i]);
    }
  }
  return there.Foresee();
}

}  // namespace toolkit
