#pragma once

#include <array>
#include <map>
#include <utility>

#include "geometry/Dir.h"
#include "geometry/Vec.h"
#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {

class Connector;
class ContourFlange;

// Makes a bend of one column anew where the solved bend of the first column leads to.
class ContourFlangeBendPositioner {
 public:
  using Plane = OutwardPlane;
  struct Cylinder {
    Vec position;
    Dir axis;
    double radius = 0;
  };
  template <class Value>
  struct Change {
    Value before, after;
  };
  // What the solve has done to the bend of the first column. Of plates: the one before the bend, then the one after it.
  struct MasterColumnBendData {
    const Connector* connector = nullptr;
    std::array<Change<Plane>, 2> healPlanes;
    std::array<Change<Cylinder>, 2> cylinders;  // inner, then outer
    std::array<Change<Plane>, 2> nearFaces;     // of the layers that corners measure their gap on
  };

  // The gaps are those of the corners before and after the column.
  ContourFlangeBendPositioner(ContourFlange& flange, int column, int row, int bend, const MasterColumnBendData& master,
                              const std::array<double, 2>& gaps);
  ~ContourFlangeBendPositioner();
  ContourFlangeBendPositioner(const ContourFlangeBendPositioner&) = delete;
  ContourFlangeBendPositioner& operator=(const ContourFlangeBendPositioner&) = delete;

  // False when the bend cannot stand there; nothing is replaced then.
  bool DetermineReplacementTopols();
  // Entities of tool bodies, which go with the positioner, by those that get their shape.
  const std::map<int, int>& GetReplacementFaces() const;
  const std::map<int, std::pair<int, bool>>& GetReplacementEdgesAndReversals() const;
  const std::map<int, int>& GetReplacementVertices() const;
};

}  // namespace VOVERAD019
