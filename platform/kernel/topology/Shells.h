#pragma once

namespace kernel {

// Makes shells and regions of a body follow from its faces, edges and vertices. What is found again by its first face
// keeps its tag; the region outside comes first. Needed only when faces or edges were joined or parted.
// False when a solid's normals point into it.
bool RenewShells(int body);

}  // namespace kernel
