// What may become of the faces that a change has reached, where not everything finds its place as it stands.
#pragma once

#include <set>
#include <vector>

#include "toolkit/change/building/Gaps.h"
#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/placing/Placement.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// Faces and edges by their places in a shape.
struct Proposal {
  Gaps::Taken taken = {};                              // they go out, and the others close the gap
  std::set<int> turned = {};                           // their outside becomes their inside
  std::set<int> opened = {};                           // of holes that had been cut open: made again, closed all round
  std::vector<std::vector<BlendRecipe>> recipes = {};  // of blends that are made again at the end, group by group

  // Whether nothing but blends goes out: the others change as if these had never been there.
  bool TakesBlendsAlone(const Blends& blends, const Shape& shape) const;
  // Edges and vertices between faces that stay go alone when they did not find their place.
  void TakePlaceless(const Shape& shape, const Faults& faults);
};

}  // namespace toolkit
