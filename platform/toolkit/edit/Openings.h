// What goes through the foot of a tool and on to an opening in its top or its floor, as the bore of a hub does.
#pragma once

#include "toolkit/edit/Trace.h"

namespace toolkit {

// A loop in the face of the body on which the tool stands. Its walls are to end at the opening instead: they have an
// edge there for each one here.
struct Passage {
  OpenLoop opening;
  int loop = 0;
  std::vector<int> edges = {};  // of the loop, by tags, in the order of the opening
  std::vector<int> walls = {};  // the face beyond each edge
};

// What stands in the way of a foot: the loops of its face within a way of the tool's boundary over the body.
std::vector<int> LoopsWithin(const Way& foot);
std::optional<Passage> FindPassage(const Net& tool, const OpenLoop& opening, const std::vector<int>& loops);

}  // namespace toolkit
