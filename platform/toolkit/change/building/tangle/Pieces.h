// The curves along which the faces of a tangled body may end, cut wherever something crosses them.
#pragma once

#include <compare>
#include <vector>

#include "kernel/topology/BoxGrid.h"
#include "toolkit/change/building/tangle/Tangle.h"

namespace toolkit {

// The way in which a piece bounds a side of a sheet.
struct Use {
  Tangle::Side side;
  bool forward;  // its fin runs along the curve
  auto operator<=>(const Use&) const = default;
};

struct Piece {
  kernel::CurvePtr curve;
  kernel::Interval within;
  int edge;     // -1: of none
  bool isSeam;  // it parted faces of one surface before the change, too, and goes on doing so
  std::vector<int> sheets;
  int start, end;                // vertices; -1 twice: a ring
  std::vector<Use> before = {};  // of the edge
  std::vector<Use> uses = {};
  kernel::Box box = {};
};
using Pieces = std::vector<Piece>;

// The vertices of a net, and those that cuts add to it.
class Corners {
 public:
  Corners(kernel::Net& net, double near);

  const kernel::Vec3& PlaceOf(int vertex) const { return net_.vertices[vertex].point; }
  void Move(int vertex, const kernel::Vec3& p) { net_.vertices[vertex].point = p; }
  std::vector<int> Near(const kernel::Vec3& p, double within) const;
  // Where several have come to lie on each other that of the body stands for all, and one in use for those that went.
  int At(const kernel::Vec3& p);
  // A vertex that has lost all its edges is none of the body any more.
  bool IsCut(int vertex) const { return vertex >= given_ || (vertex >= 0 && !isUsed_[vertex]); }

 private:
  kernel::Net& net_;
  const int given_;
  kernel::BoxGrid grid_;
  std::vector<char> isUsed_;  // by given vertex
};

struct CutPieces {
  Pieces all;   // the edges come first
  Pieces calm;  // edges that lie clear of all that moved: they bound what they did
};
CutPieces CutIntoPieces(const Tangle& tangle, const kernel::Net& net, Corners& corners);

// Which faces end at each piece. Those that bound none go, and two are one where nothing else meets them.
void FindUses(const Tangle& tangle, Pieces& pieces);
void JoinPieces(Pieces& pieces, const Corners& corners);
// Cuts nearer than places are told apart have become one, also some that nothing needs now. What ends there says where
// it lies.
void PlaceCorners(Pieces& pieces, Corners& corners);

// How far a curve goes while its parameter grows by one.
double SpeedOf(const kernel::Curve& curve, double t);

// Makes the faces of the net anew from all pieces, and says which they are. False where one has no room.
bool RemakeFaces(kernel::Net& net, const Tangle& tangle, const Pieces& pieces);

}  // namespace toolkit
