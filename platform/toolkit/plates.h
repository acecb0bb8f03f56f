// Plates and joints. A joint has the two plates as members, so it goes where they go.
#pragma once

namespace toolkit {

namespace PlatePart {
enum : int { First = 1, Second, Border };
}

}  // namespace toolkit
