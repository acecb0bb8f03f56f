#pragma once

#include <array>
#include <map>

#include "features/clones/BodyInstanceManager.h"

namespace VOVERAD019 {

// Where an edge is sure to be found again, however long it is: at one of its ends, at the centre of a ring, or at the
// point of a line that is the nearest to the model's origin.
struct EdgeMark {
  enum class Kind { End, Centre, Line };
  Kind kind = Kind::End;
  Vec place;
  Dir direction;  // of a line

  Vec Find(const Xform& transform) const;  // where it is after a move
};

// All edges of placed bodies, by their marks.
class PlacedEdgeIndex {
 public:
  struct Circle {
    PlacedEntity edge;
    Vec centre;
    double radius;
  };

  PlacedEdgeIndex(const BodyInstanceManager& bodies, QOR::Version version);

  static std::vector<EdgeMark> GetMarks(const BodyInstanceManager& bodies, const PlacedEntity& edge);
  std::vector<PlacedEntity> FindAt(const Vec& place) const;  // and close by
  const std::vector<Circle>& GetCircles() const { return circles_; }

 private:
  using Cell = std::array<long long, 3>;
  static Cell CellOf(const Vec& place);

  std::map<Cell, std::vector<PlacedEntity>> edges_;
  std::vector<Circle> circles_;
};

}  // namespace VOVERAD019
