// Which faces and edges of a body lie where. Boxes are kept from question to question; only those of entities that
// were written in between are made anew.
#pragma once

#include "kernel/topology/BoxGrid.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Walk.h"

namespace kernel {

class Nearby {
 public:
  // The index of a body, made at the first question and up to date. Good until the model is written.
  static Nearby& Of(int body);

  // Tags whose boxes meet the given one, ascending.
  std::vector<int> Faces(const Box& box) const { return faces_.Meeting(box); }
  std::vector<int> Edges(const Box& box) const { return edges_.Meeting(box); }
  Box BoxOf(int faceOrEdge) const;
  // Round all that has stood in the body since the first question.
  const Box& Bounds() const { return faces_.Bounds(); }

 private:
  friend class NearbyKeeper;
  explicit Nearby(int body);
  void Put(int faceOrEdge);
  void Remove(int faceOrEdge);

  BoxGrid faces_{1}, edges_{1};
};

// By place where the face has many loops.
Boundary BoundaryOf(const Model& model, int face);

// Round a face or an edge, tight for analytic ones; empty for an edge without a curve.
Box BoxOfFace(const Model& model, int face, const View& view = {});
Box BoxOfEdge(const Model& model, int edge, const View& view = {});

}  // namespace kernel
