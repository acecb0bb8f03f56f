// Where the open boundary of a tool meets the faces of a body.
#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "kernel/topology/Patch.h"
#include "toolkit/change/reading/Around.h"

namespace toolkit {

using kernel::CurvePtr;
using kernel::Vec3;

// A stretch of the new boundary: it lies on one face of the tool and on one of the body.
struct Leg {
  int toolFace = 0;  // its place in the tool's net
  int face = 0;      // tag
  CurvePtr curve;
  double from = 0, to = 0;  // parameters in the direction of the way, which falls against the curve
  Vec3 end;
  int crossed = 0;  // the body's edge at its end, by tag; 0: it ends within the face
  int corner = -1;  // the tool's vertex there
};
inline kernel::Arc ArcOf(const Leg& leg) {
  return {leg.curve.get(), {std::min(leg.from, leg.to), std::max(leg.from, leg.to)}, leg.to > leg.from, 0};
}
// A closed way round, or one leg that is a ring.
using Way = std::vector<Leg>;
inline bool StaysInside(const Way& way) {
  return std::ranges::all_of(way, [](const Leg& leg) { return leg.crossed == 0; });
}

// Edges with one face only, that one on their left, one after the other.
using OpenLoop = std::vector<Net::Fin>;
std::vector<OpenLoop> OpenLoopsOf(const Net& tool);
// The same as holes in the faces on which the tool stands.
std::vector<OpenLoop> HolesFor(const Net& tool);

class Tracer {
 public:
  // The tool stands where it is to be pasted.
  Tracer(const Net& tool, int body);
  // None when the loop does not find the body.
  std::optional<Way> WayOf(const OpenLoop& loop) const;
  // Whether its walls go round a hollow.
  bool IsHollow(const OpenLoop& loop) const {
    const auto known = isHollow_.find(loop[0].edge);
    return known != isHollow_.end() && known->second;
  }

 private:
  struct Place {
    int face = 0;  // tag
    Vec3 point;
  };
  void FindHollows(const std::vector<OpenLoop>& loops);
  std::optional<bool> GoesOn(const OpenLoop& rim, const Vec3& p) const;
  std::optional<Place> CornerAt(const OpenLoop& rim, int vertex) const;
  std::optional<Place> PlaceNear(const OpenLoop& rim, const Vec3& p) const;
  // The direction of a loop where it is nearest to a point: a slanted face meets the tool far from where it ended.
  Vec3 AlongLoop(const OpenLoop& loop, const Vec3& p) const;
  // From a place along a face of the tool to a point; without one, until an edge is crossed or the ring closes. Answers
  // the place behind.
  std::optional<Place> Follow(int toolFace, Place at, const Vec3* to, const Vec3& ahead, Way& way) const;
  std::optional<Leg> Step(int toolFace, const Place& at, const Vec3* to, const Vec3& ahead) const;
  std::optional<Place> Behind(int toolFace, const Leg& leg, const Vec3* to) const;
  bool Holds(int face, const Vec3& p) const;
  double DistanceToRim(int toolFace, const Vec3& p) const;
  int FaceOfFin(const Net::Fin& fin) const {
    return fin.forward ? around_.sides[fin.edge].left : around_.sides[fin.edge].right;
  }

  const Net& tool_;
  const int body_;
  const Around around_;
  double size_ = 0;
  std::vector<double> reaches_;           // within which a place is sought, one after the other
  std::map<int, std::vector<int>> rims_;  // open edges, by face
  std::map<int, bool> isHollow_;          // by the first edge of an open loop at which walls end
};

}  // namespace toolkit
