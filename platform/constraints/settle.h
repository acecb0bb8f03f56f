#pragma once

#include <functional>
#include <vector>

#include "constraints/newton.h"

// What an answer leaves open is settled in steps. `move` makes the same motion again from where the bodies stand; `off`
// is how far something was from its place at first.
namespace QS3X160000 {

// Weights leave everyone a share of the motion. Who can do without stays where he is, unless that costs more: first a
// hole or boss by itself goes to what would take others along, then what only gets another size stays, a plate turns
// about its bend, and a row keeps its spacing.
Component::State HoldWhoNeedNotMove(Component& component, const std::vector<Body>& start, double off,
                                    const std::function<Component::State()>& move);
// A line that has the choice shifts rather than turns, unless that costs more.
Component::State KeepDirections(Component& component, std::vector<Body> start, double off,
                                const std::function<Component::State()>& move);
// Where the solve ends, what is round goes where it belongs, as far as that moves no other face, nor edge of a drawing.
Component::State GoHome(Component& component, Newton& newton, const std::vector<Body>& start);

}  // namespace QS3X160000
