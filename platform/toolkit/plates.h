// Plates and joints. A joint has the two plates as members, so it goes where they go.
#pragma once

#include <span>

namespace toolkit {

namespace PlatePart {
enum : int { First = 1, Second, Border };
}

// A plate's first side is the one that leads: where the faces are just the second side of a plate, its sides change
// places.
void LetLead(std::span<const int> faces);
// Whether they are sides of plates with a joint between them.
bool AreJoined(int face, int other);

}  // namespace toolkit
