#pragma once

namespace QS3X160000 {

class Component;

// Whether the directions that the conditions ask for contradict each other wherever the bodies go: then no way to begin
// leads anywhere. A proof, and no search: not all that contradict each other are found.
bool DoDirectionsContradict(const Component& component);

}  // namespace QS3X160000
