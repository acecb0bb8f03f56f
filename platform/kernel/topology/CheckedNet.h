// What the checks of a net ask of it again and again, each worked out once.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "kernel/topology/Net.h"

namespace kernel {

// Curves that run into one vertex stay close beside it, the longer the smaller their angle.
bool IsAt(const Vec3& end, const Vec3& hit, double sine);
bool IsOn(int edge, int face);  // as the model has it

class CheckedNet {
 public:
  // A face to be pierced: one of the net, or one of the body that was not read.
  struct Wall {
    SurfacePtr surface;
    bool forward;
    Boundary boundary;
  };
  CheckedNet(const Net& net, const NetChanges& changes);

  const Net& net;
  const NetChanges& changes;
  const int type;  // of the body
  const TagSet read;
  NetResult result;  // the first fault
  NetResult& Fail(NetFault fault, int at);

  const Box& BoxOfEdge(int edge);
  Box BoxOfArc(const Arc& arc);  // also of one that was not read
  const Wall& WallOf(int face);
  // The loops of a face that were read, each with the face.
  std::span<const std::array<int, 2>> OldLoopsOf(int face) const;

  bool HasGrown(int edge) const { return changes.edges[edge] == NetChanges::Grown; }
  // Where a changed edge came to lie: that of one on its old curve is where it grew, and may be empty.
  Box NewPlaceOf(int edge);
  // Over what the changed edges of a face went: each has its own place, and one that only grew or shrank went over
  // nothing but the stretch at its end.
  const std::vector<Box>& PlacesOfChange(int face);

 private:
  std::vector<Box> FindPlacesOfChange(int face);

  const Model& model_;
  std::vector<std::array<int, 2>> oldLoops_;  // those that were read, behind their faces: these may have far more
  TagNumbers owners_;                         // of loops, in the net
  std::vector<Box> boxes_;                    // of the edges, when asked
  std::vector<std::optional<Wall>> walls_;    // by face, when asked
  std::vector<std::optional<std::vector<Box>>> places_;
};

}  // namespace kernel
