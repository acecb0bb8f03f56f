/*
 * Reads faces into a net that has all its geometry, and lists what lies around each edge and
 * vertex. Around holds indices into the net it was built from, so it has to be built again once
 * the net has grown.
 */
#include "toolkit/change/Around.h"

#include <algorithm>

#include "toolkit/frame.h"

namespace toolkit {

Net ReadShape(std::span<const int> faces) {
  Net net;
  ExtendShape(net, faces);
  return net;
}

void ExtendShape(Net& net, std::span<const int> faces) {
  // The sizes before the net grows, so that only what is added gets checked for missing surfaces
  // and curves.
  const auto face = static_cast<std::ptrdiff_t>(net.faces.size()), edge = static_cast<std::ptrdiff_t>(net.edges.size());
  ExtendNet(net, faces);
  const bool isWhole =
      std::all_of(net.faces.begin() + face, net.faces.end(), [](const auto& f) { return f.surface; }) &&
      std::all_of(net.edges.begin() + edge, net.edges.end(), [](const auto& e) { return e.curve; });
  Require(isWhole, KYM::Error::CannotRebuild);
}

Around::Around(const Net& net) : sides(net.edges.size()), edges(net.vertices.size()), faces(net.vertices.size()) {
  const auto add = [](std::vector<int>& list, int item) {
    if (std::find(list.begin(), list.end(), item) == list.end()) list.push_back(item);
  };
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    for (const Net::Loop& loop : net.faces[i].loops) {
      if (loop.vertex >= 0) add(faces[loop.vertex], face);
      for (const Net::Fin& fin : loop.fins) {
        (fin.forward ? sides[fin.edge].left : sides[fin.edge].right) = face;
        for (const int vertex : {net.edges[fin.edge].start, net.edges[fin.edge].end}) {
          // An edge without an end vertex has nothing to list here, though its sides are set
          // above.
          if (vertex < 0) continue;
          add(edges[vertex], fin.edge);
          add(faces[vertex], face);
        }
      }
    }
  }
}

}  // namespace toolkit
