#pragma once

#include <functional>
#include <vector>

#include "constraints/newton.h"

// What an answer leaves open is settled in steps. `move` makes the same motion again from where the bodies stand.
namespace QS3X160000 {

// Whether there are corners; or nothing but edges in a plane that stands still, beside the one thing that is dragged.
bool IsDrawing(const Component& component);

// Weights leave everyone a share of the motion. Who can do without stays where he is, unless all together go farther
// for that, or a joint opens much farther. So does what only gets another size, when others go hardly farther for that,
// or much less than it would. A row keeps its spacing, and a plate turns about its bend, where that can stay.
Component::State HoldWhoNeedNotMove(Component& component, const std::vector<Body>& start,
                                    const std::function<Component::State()>& move);
// A line that has the choice shifts rather than turns, as long as nobody goes farther for that.
Component::State KeepDirections(Component& component, std::vector<Body> start,
                                const std::function<Component::State()>& move);
// Where the solve ends, what is round goes where it belongs, as far as that moves no other face, nor edge of a drawing.
Component::State GoHome(Component& component, Newton& newton, const std::vector<Body>& start);

}  // namespace QS3X160000
