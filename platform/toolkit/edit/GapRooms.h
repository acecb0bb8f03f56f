// A gap at which many faces end, as that of a slot that a groove and a rib cross. All surfaces there part its room, and
// each piece of that is material or not as a whole: the faces that stay say so.
#pragma once

#include <optional>
#include <span>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

// The solid without some of its faces, all others going on until they meet. None where they do not.
std::optional<Net> CloseRooms(int body, std::span<const int> faces);

}  // namespace toolkit
