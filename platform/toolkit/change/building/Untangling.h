// Puts a body right whose faces have moved into or out of each other: a boss into another one or beyond the rim of its
// plate, a pocket through a side.
#pragma once

#include <functional>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

// The net holds a whole body; each face and edge stands in its place, but some cross. Cuts them where they meet and
// keeps what bounds the material. All that faces have come to and gone from lies in the box: nothing changes beyond.
// False when that does not work out. Of two faces, by their tags, that may not become one each keeps its place where
// they have come to lie on one surface.
bool Untangle(Net& net, const kernel::Box& way, const std::function<bool(int, int)>& mayBeOne = {});

}  // namespace toolkit
