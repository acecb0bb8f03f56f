#pragma once

#include <span>

namespace kernel {

// Makes shells and regions of a body follow from its faces, edges and vertices. What is found again by its first face
// keeps its tag; the region outside comes first. Needed only when faces or edges were joined or parted.
// False when a solid's normals point into it; one in a single piece is only asked when faces of it were turned.
// The type of a body that is no solid follows its content.
bool RenewShells(int body, bool hasTurned = false);

// Whether edges lead from each of some faces to all others. Costs what lies between them, not the body.
bool HangTogether(std::span<const int> faces);

// BX::BodyType. An unbranched piece of edges is a wire, a lone vertex a minimum body; what is mixed or empty general.
int TypeOfContent(int body);

// Whether a body was made general though it has sheets alone, which need not know of each other. Reading it and
// changing it leave it so.
bool HoldsLooseSheets(int body);

}  // namespace kernel
