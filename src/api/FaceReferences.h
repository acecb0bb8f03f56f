#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;

// For entries that give faces to a feature, which knows them better: nothing refers to the faces any longer, nor to
// their edges and vertices.
void DestroyReferencesOfFaces(Interaction* interaction, const std::vector<int>& faces);

}  // namespace VOVERAD019
