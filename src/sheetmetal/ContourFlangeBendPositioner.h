#pragma once

#include <array>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Xform.h"
#include "sheetmetal/BendParts.h"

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
  const std::map<int, int>& GetReplacementFaces() const { return faces_; }
  const std::map<int, std::pair<int, bool>>& GetReplacementEdgesAndReversals() const { return edges_; }
  const std::map<int, int>& GetReplacementVertices() const { return vertices_; }

 private:
  friend class ContourFlangeBendPositionerTester;

  // A bend of the column, before the solve or after it.
  struct State {
    Two<Cylinder> cylinders;
    Two<Plane> planes;        // in which the plates go on
    Two<Dir> rays;            // from the axis to where they begin
    Two<bool> isNearInner{};  // whether the near layer of a plate runs into the inner cylinder

    bool IsDivided() const { return isNearInner[0] != isNearInner[1]; }
  };
  State MakeState(bool isAfter) const;
  bool FindEnds(const State& after);
  // Of the bend between two planes, made on the cylinder that the near layer of a plate runs into.
  std::optional<BendParts> MakeTool(const State& after, int plate, const Two<Plane>& planes, const Two<Dir>& rays);
  std::optional<Two<BendParts>> MakeTools(const State& after);  // one for each plate, or the same twice
  std::optional<BendParts> FindPresentParts(int bend, const State& before, bool mustBeDivided) const;
  void Match(const BendParts& present, const State& before, const Two<BendParts>& tools, const State& after);

  ContourFlange& flange_;
  const int column_;
  const int row_;
  const int bend_;
  const MasterColumnBendData master_;
  const std::array<double, 2> gaps_;
  Xform place_;      // of the column, seen from the first one
  Dir normal_;       // of the plane in which the bends of the row lie
  Two<Plane> ends_;  // of the new bend, looking out of it
  Dir along_;
  std::vector<QORBody> tools_;
  std::map<int, int> faces_;
  std::map<int, std::pair<int, bool>> edges_;
  std::map<int, int> vertices_;
};

}  // namespace VOVERAD019
