#pragma once

#include <vector>

namespace VOVERAD019 {

// How a plate that was found follows an edit.
struct PlateFoundData {
  std::vector<int> rigidThicknessFaces;  // they move as one with the plate
  std::vector<int> otherThicknessFaces;  // they only stay upright on its layers
  bool wasFoundViaLayerFace = false;
};

}  // namespace VOVERAD019
