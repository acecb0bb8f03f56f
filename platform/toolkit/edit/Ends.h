// The open ends of a tool. A pad that was level with two sides of its plate has no faces of its own there: they are
// made where it is put elsewhere.
#pragma once

#include <optional>
#include <vector>

#include "kernel/geometry/Box.h"
#include "toolkit/change/Around.h"

namespace toolkit {

// Closes an open boundary, as a hole runs, by plane faces that meet as those beside the tool did. The faces of the tool
// come first in the net and fill the box, those of the body stand behind them. Answers the planes in which the tool has
// ended; any other face is there only for the time being, as that between a bend and its plate. None where nothing
// tells how it has ended.
std::optional<std::vector<kernel::SurfacePtr>> CloseEnd(Net& net, std::size_t toolFaces, const kernel::Box& room,
                                                        const std::vector<Net::Fin>& boundary);

}  // namespace toolkit
