// What a change has left of the faces and edges that it reached, and where that stands in the new body.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "kernel/topology/Inside.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

class Survivors {
 public:
  // They stand where they stood while a net is worked on. Where it was cut they are known by their tags.
  Survivors(const Shape& shape, const Net& after);

  const Net& after;
  const std::vector<Around::Sides> sides;  // there, by edge

  // The place of an old one; -1: it is gone.
  int FaceOf(int old) const { return faces_[old]; }
  int EdgeOf(int old) const { return edges_[old]; }
  bool IsGone(int old) const { return faces_[old] < 0; }
  // The old edge that stands at a place; -1: it is new.
  int OldEdge(int edge) const { return oldEdges_[edge]; }
  // Where a point lies in a face as that is now.
  kernel::Holding HoldingOf(int face, const kernel::Vec3& p) const;

 private:
  std::vector<int> faces_, edges_, oldEdges_;
  mutable std::map<int, kernel::Boundary> boundaries_;  // of the faces that were asked about
};

// The old faces that cutting a body where they meet has turned inside out; -1 for any that had not been read.
std::set<int> FindTurned(const Shape& shape, const Net& cut);

}  // namespace toolkit
