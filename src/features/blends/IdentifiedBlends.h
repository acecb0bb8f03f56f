#pragma once

#include <map>
#include <vector>

#include "features/blends/BlendDataUnit.h"

namespace VOVERAD019 {

// What the identification of blends has found for one question.
struct IdentifiedBlends {
  struct Blend {
    int face;
    double radius;
  };

  std::vector<Blend> blends;                   // each once, in the order found
  BlendChainDataUnit chains;                   // of these blends
  std::map<int, std::vector<int>> dependents;  // labelled blends around each under, which the toolkit left out

  bool Contains(int face) const { return chains.GetAllBlendFaces().contains(face); }
  std::vector<int> GetFaces() const {
    std::vector<int> faces;
    for (const Blend& blend : blends) faces.push_back(blend.face);
    return faces;
  }
};

}  // namespace VOVERAD019
