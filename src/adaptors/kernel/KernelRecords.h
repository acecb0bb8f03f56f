#pragma once

#include <array>
#include <string>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/Interval.h"
#include "geometry/Xform.h"

// The small records in which BXUtils hands out what the kernel knows. None holds anything of the kernel's.
namespace VOVERAD019 {

// What defines an analytic geometry. Each kind fills the fields that it has.
struct GeometryDefinition {
  KernelTag geometry = 0;
  Vec position;  // a centre for round things
  Dir axis;      // a line's direction, a plane's normal
  Dir refDirection;
  double radius = 0;  // a torus' major radius, an ellipse's radius along the reference direction
  double minorRadius = 0;
  double halfAngle = 0;
};

// A box along axes of its own.
struct NonAlignedBox {
  Vec location;
  std::array<Dir, 3> axes;
  std::array<double, 3> extents = {};
};

struct SurfaceDiscontinuities {
  std::vector<double> u;
  std::vector<double> v;
};

// Where two surfaces meet. The curves are new and belong to nobody.
struct SurfaceIntersections {
  struct Curve {
    KernelTag curve = 0;
    Interval interval;
  };
  std::vector<Curve> curves;
  std::vector<Vec> points;  // that lie on no curve
};

struct AttributeDefinition {
  struct Field {
    std::string name;
    int type = 0;
  };
  std::string name;
  int attributeClass = 0;
  std::vector<int> ownerClasses;  // of the kernel
  std::vector<Field> fields;
};

// Called after the model changed, to read only. The other entity: the new piece, the one merged away, the copy.
struct AttributeCallbacks {
  using Function = void (*)(KernelTag owner, KernelTag attrib, KernelTag attdef, KernelTag other);
  Function split = nullptr;
  Function merge = nullptr;
  Function remove = nullptr;
  Function copy = nullptr;
};

// Which of the callbacks are on.
struct AttributeEvents {
  bool split = false;
  bool merge = false;
  bool remove = false;
  bool copy = false;
};

// What became of entities in a change: old tags in, new tags out. The type is the kernel's.
struct TrackRecord {
  int type = 0;
  KernelTags inputs;
  std::vector<int> inputClasses;
  KernelTags outputs;
};

struct TopolLocalResult {
  int status = 0;
  KernelTag faultyTopol = 0;

  bool IsAccepted() const;
};

// A hole as the kernel sees it. The axis runs from the opening into the material.
struct HoleDetail {
  struct Segment {
    int type = 0;
    double depth = 0;
    double value = 0;     // a radius or an angle
    KernelTag group = 0;  // the segment's faces, then their surface; the caller's to delete
  };
  Vec origin;
  Dir axis;
  Dir refDirection;
  double depth = 0;
  KernelTag profile = 0;
  std::vector<Segment> segments;
};

struct KernelVersion {
  int major = 0;
  int minor = 0;
  int build = 0;
};

// Control points, divided by their weights, with v running fastest. Every knot is repeated by its multiplicity.
struct BsurfDef {
  int uDegree = 0;
  int vDegree = 0;
  int uCount = 0;
  int vCount = 0;
  std::vector<Vec> controlPoints;
  std::vector<double> weights;  // 1 where the surface is not rational
  std::vector<double> uKnots;
  std::vector<double> vKnots;
};

// A curve that keeps a distance from its base. Side 0 lies towards Z x tangent, side 1 opposite.
struct OffsetCurveData {
  KernelTag base = 0;
  double distance = 0;
  int side = 0;
  bool approximate = false;  // the kernel's curve only comes near the offset
};

// The tie between an offset curve and its base.
struct OffsetCurveGroupRecord {
  KernelTag base = 0;
  KernelTag offsetCurve = 0;
  KernelTag group = 0;
};

// The whole content of one label, to be carried to another entity.
struct LabelledDataRecord {
  KernelTag attdef = 0;
  std::vector<int> version;
  std::vector<int> integers;
  std::vector<double> doubles;
  std::string text;
};

}  // namespace VOVERAD019
