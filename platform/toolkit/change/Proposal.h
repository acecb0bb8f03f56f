// What may become of the faces that a change has reached, where not everything finds its place as it stands.
#pragma once

#include <set>
#include <vector>

#include "toolkit/change/Blends.h"
#include "toolkit/change/Gaps.h"
#include "toolkit/change/Placement.h"
#include "toolkit/change/Shape.h"

namespace toolkit {

// Faces and edges by their places in a shape.
struct Proposal {
  Gaps::Taken taken = {};                              // they go out, and the others close the gap
  std::set<int> turned = {};                           // their outside becomes their inside
  std::set<int> opened = {};                           // of holes that had been cut open: made again, closed all round
  std::vector<std::vector<BlendRecipe>> recipes = {};  // of blends that are made again at the end, group by group

  // What led to it.
  std::set<int> overrun = {};  // others went over them on their way
  std::set<int> spent = {};    // they moved until nothing was left of them
  std::set<int> fillets = {};  // they went, and came back where they had a place
  bool givesBack = false;      // what moved gives back the places that it had cut open, or covered
  bool isCut = false;          // all faces were cut where they meet, so that each went wherever its surface did

  // Edges and vertices between faces that stay go alone when they did not find their place.
  void TakePlaceless(const Shape& shape, const Faults& faults);
};

}  // namespace toolkit
