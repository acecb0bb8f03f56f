#pragma once

#include <map>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

// What stands for the edges and vertices of profiles while these have faces.
struct ProfileMappingData {
  std::map<int, int> faceOfEdge, edgeOfFace;                // swept from each other
  std::map<int, int> sweptEdgeOfVertex, vertexOfSweptEdge;  // swept from each other
  std::map<int, int> oppositeEdges;                         // at the far ends of the faces
  std::map<int, int> profileEntityOfFarEnd;                 // of far edges and vertices

  // A wire that was swept, whole or after it was taken out of the profile's body.
  struct SweptBody {
    QORBody source;
    QORBody swept;
    int sourceType = 0;                          // of the kernel
    std::vector<std::pair<int, int>> separated;  // vertices that were one: the old one, and the new one
    std::vector<std::pair<int, int>> detached;   // those that need not come together again
  };
  std::vector<SweptBody> sweptBodies;

  bool IsEmpty() const { return faceOfEdge.empty(); }
};

}  // namespace VOVERAD019
