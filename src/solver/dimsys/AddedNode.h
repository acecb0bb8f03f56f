#pragma once

namespace VOVERAD019 {

// A new node, put into the library at once. None stays none.
template <class Kind>
Kind* Added(Kind* node) {
  if (node) node->AddToQuaSen();
  return node;
}

}  // namespace VOVERAD019
