#pragma once

#include <vector>

namespace VOVERAD019 {

class Instance;
class WireDrawing;

// An instance of a wire places the whole drawing that the wire belongs to. Drawings come and go after their instances:
// then these look up anew what they place.
std::vector<Instance*> FindInstancesOf(const WireDrawing& drawing);
void PlaceAnew(const std::vector<Instance*>& instances);

}  // namespace VOVERAD019
