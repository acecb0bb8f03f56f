// Sizes of faces and the parts their loops play.
#pragma once

#include <array>
#include <span>

#include "kernel/topology/Patch.h"

namespace kernel {

// Amount, and its first and second moments about an origin: area of a face, or the share that a face has in the
// volume of a solid.
struct Moments {
  double amount = 0;
  Vec3 first;
  double xx = 0, yy = 0, zz = 0, xy = 0, yz = 0, zx = 0;
  Moments& operator+=(const Moments&);
};
// About an origin near the face or the solid, for accuracy.
Moments AreaOf(const Patch& patch, const Vec3& origin = {});
double SizeOf(const Patch& patch);  // the area alone, which a cylinder mostly tells at once
Moments VolumeUnder(const Patch& patch, const Vec3& origin);

// How often a loop goes round in each direction of the parameters, and the area it encloses in their plane:
// above 0 where the face lies within.
struct Sweep {
  double uTurns = 0, vTurns = 0, area = 0;
  bool Winds() const { return std::abs(uTurns) > 0.5 || std::abs(vTurns) > 0.5; }
  bool IsHole() const { return !Winds() && area < 0; }
  bool IsOuter() const { return !Winds() && area > 0; }
};
Sweep SweepOf(const Patch& patch, const std::vector<Arc>& loop);
std::vector<Sweep> SweepsOf(const Patch& patch);  // on a sphere all about one pair of poles
// The surface of a patch with parameters that behave along its boundary: a sphere may get other poles.
struct Steady {
  explicit Steady(const Patch& patch);
  const SurfacePtr sphere;  // null: the surface is the patch's own
  const Surface& surface;
};
Sweep SweepOn(const Surface& surface, bool forward, const std::vector<Arc>& loop);
int LoopTypeOf(const Patch& patch, const std::vector<Arc>& loop, bool isOnly);  // BX::LoopType
// Whether the loops enclose the face: winding ones and poles cancel, one outer loop runs the right way.
bool IsEnclosed(const Patch& patch, std::span<const Sweep> sweeps);

// Tight round the loops. A periodic direction may run beyond the base period, never over more than one.
UvBox UvBoxOf(const Patch& patch);

// Whether it needs no boundary: round both ways, or from pole to pole.
bool Closes(const Surface& surface);

// A line runs through every point of the surface, so that what lies farthest or nearest is found on the edges too.
bool IsRuled(const Surface& surface);

// The point farthest along the first direction, ties decided by the next ones.
struct Peak {
  Vec3 point;
  int edge = 0;  // as its arc names it; 0: inside the face
  bool isSet = false;
};
Peak PeakOf(const Patch& patch, const std::array<Vec3, 3>& directions);

// Boxes are measured in the axes of a frame, of things as they lie after a transform.
struct View {
  Frame frame;
  Transform moved;
  bool IsPlain() const;    // along the axes, as it lies
  Vec3 Axis(int i) const;  // where the thing must be farthest to be so along the frame's axis
  Vec3 Local(const Vec3& p) const { return frame.Local(moved.Point(p)); }
};
Box BoxOf(const Patch& patch, const View& view = {});
Box BoxOf(const Curve& curve, const Interval& within, const View& view = {});
// Where faces of one surface may reach beyond the boxes of their edges.
class Peaks {
 public:
  explicit Peaks(const Surface& surface, const View& view = {});
  void AddTo(Box& box, const Patch& patch) const;

 private:
  const View view_;
  std::vector<Vec3> places_;
};

// By the material side at the middle of the arc, which is a fin of the first patch. BX::Convexity
int ConvexityOf(const Patch& first, const Patch& second, const Arc& arc, double angularTolerance);

}  // namespace kernel
