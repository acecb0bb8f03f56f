#include "toolkit/edit/Ends.h"

#include <algorithm>
#include <optional>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/edit/Covers.h"

namespace toolkit {

using namespace kernel;

namespace {

using Fins = std::vector<Net::Fin>;

constexpr int kUnknown = -1;

class End {
 public:
  End(Net& net, std::size_t toolFaces, const Box& room, const Fins& boundary)
      : net_(net), toolFaces_(toolFaces), around_(net) {
    std::vector<int> planes;
    for (std::size_t i = 0; i < boundary.size(); ++i) planes.push_back(PlaneAtTurn(boundary, i));
    for (std::size_t i = 0; i < boundary.size(); ++i)
      if (planes[i] == kUnknown) planes[i] = PlaneAlong(boundary[i], room);
    for (std::size_t i = 0; i < boundary.size(); ++i) stretches_.push_back({{boundary[i]}, planes[i]});
    Unite();
  }

  std::optional<std::vector<SurfacePtr>> Close() {
    const std::vector<SurfacePtr> ends = planes_;
    if (stretches_.size() < 2) return {};  // it stood in one plane, which is not here
    while (stretches_.size() > 1)
      if (!CutOff()) return {};
    return CoverRim(net_, stretches_[0].fins) ? std::optional(ends) : std::nullopt;
  }

 private:
  // Edges in a row that ended at one face.
  struct Stretch {
    Fins fins;
    int plane;
  };

  void Unite() {
    for (std::size_t i = 0; i < stretches_.size() && stretches_.size() > 1;) {
      const std::size_t next = (i + 1) % stretches_.size();
      if (stretches_[i].plane == kUnknown || stretches_[i].plane != stretches_[next].plane) {
        ++i;
        continue;
      }
      Fins& fins = stretches_[i].fins;
      fins.insert(fins.end(), stretches_[next].fins.begin(), stretches_[next].fins.end());
      stretches_.erase(stretches_.begin() + static_cast<std::ptrdiff_t>(next));
      if (next < i) --i;
    }
  }

  int ToolFaceAt(const Net::Fin& fin) const {
    const auto [left, right] = around_.sides[fin.edge];
    return std::max(left, right);
  }
  bool LiesIn(const Fins& fins, const Surface& plane) const {
    return std::ranges::all_of(fins, [&](const Net::Fin& fin) {
      const Arc arc = ArcOf(net_, fin);
      return LiesOn(*arc.curve, arc.within, plane);
    });
  }
  // A face of the tool does not end where it runs along a plane.
  bool EndsAt(const Net::Fin& fin, const Surface& plane) const {
    const Arc arc = ArcOf(net_, fin);
    const Vec3 p = arc.curve->Point(arc.within.Middle());
    const Vec3 outward = OutwardAt(net_.faces[ToolFaceAt(fin)], p);
    return LiesIn({fin}, plane) && Length(Cross(outward, plane.Normal({}))) > kSmooth;
  }
  int Add(const SurfacePtr& plane) {
    const auto known = std::ranges::find_if(
        planes_, [&](const SurfacePtr& other) { return Coincident(*plane, *other) != Facing::No; });
    if (known != planes_.end()) return static_cast<int>(known - planes_.begin());
    planes_.push_back(plane);
    return static_cast<int>(planes_.size()) - 1;
  }

  // Where the boundary goes on to the next face of the tool it still runs along the same one beside it.
  int PlaneAtTurn(const Fins& boundary, std::size_t i) {
    const std::size_t count = boundary.size();
    const Arc own = ArcOf(net_, boundary[i]);
    for (const std::size_t next : {(i + 1) % count, (i + count - 1) % count}) {
      if (ToolFaceAt(boundary[i]) == ToolFaceAt(boundary[next])) continue;
      const Arc other = ArcOf(net_, boundary[next]);
      const auto along = [](const Arc& arc) { return arc.Tangent(arc.within.Middle()); };
      const auto bend = [&](const Arc& arc) { return Cross(arc.Tangent(arc.within.low), along(arc)); };
      for (const Vec3& normal : {bend(own), bend(other), Cross(along(own), along(other))}) {
        if (Length(normal) < kSmooth) continue;
        const SurfacePtr plane = MakePlane(Frame(own.Start(), Unit(normal)));
        if (EndsAt(boundary[i], *plane) && EndsAt(boundary[next], *plane)) return Add(plane);
      }
    }
    return kUnknown;
  }
  // One edge alone is level with what lies there.
  int PlaneAlong(const Net::Fin& fin, const Box& room) {
    for (const SurfacePtr& plane : planes_)
      if (EndsAt(fin, *plane)) return Add(plane);
    for (std::size_t i = toolFaces_; i < net_.faces.size(); ++i) {
      const SurfacePtr& surface = net_.faces[i].surface;
      if (As<Plane>(surface) && EndsAt(fin, *surface) && BoxOf(PatchOf(net_, static_cast<int>(i))).Meets(room))
        return Add(surface);
    }
    return kUnknown;
  }

  // How the faces beside the one over a stretch meet: straight between its ends, or at a corner.
  struct Joint {
    std::optional<Vec3> corner = {};
    SurfacePtr plane = nullptr;  // in which those beside it lie, where nothing else has told that
  };
  using Join = std::optional<Joint> (End::*)(const Stretch&, const Stretch&, const Stretch&) const;

  // One stretch gets a face of its own, and those beside it go on along that. Of several the one that adds least.
  bool CutOff() {
    const std::size_t count = stretches_.size();
    for (const Join join : {&End::JoinInPlane, &End::JoinAtCorner, &End::JoinInNewPlane}) {
      std::optional<Joint> best;
      std::size_t place = 0;
      double least = kEndless;
      for (std::size_t i = 0; i < count; ++i) {
        const Stretch& cut = stretches_[i];
        if (cut.plane == kUnknown) continue;
        const auto joint = (this->*join)(stretches_[(i + count - 1) % count], cut, stretches_[(i + 1) % count]);
        if (!joint) continue;
        const Vec3 from = FromOf(cut), to = ToOf(cut), corner = joint->corner.value_or(from);
        const double length = Distance(from, corner) + Distance(corner, to);
        if (length < least - kLinear) least = length, place = i, best = joint;
      }
      if (best) return Cover(place, *best);
    }
    return false;
  }

  std::optional<Joint> JoinInPlane(const Stretch& before, const Stretch&, const Stretch& after) const {
    const bool isOne = &before == &after || (before.plane != kUnknown && before.plane == after.plane);
    return isOne ? std::optional(Joint()) : std::nullopt;
  }
  std::optional<Joint> JoinAtCorner(const Stretch& before, const Stretch& cut, const Stretch& after) const {
    if (before.plane == kUnknown || after.plane == kUnknown) return {};
    const Frame &a = FrameOf(before), &b = FrameOf(cut), &c = FrameOf(after);
    const double turn = Dot(a.z, Cross(b.z, c.z));
    if (std::abs(turn) < kSmooth) return {};
    const auto part = [turn](const Frame& own, const Frame& next, const Frame& last) {
      return Dot(own.origin, own.z) / turn * Cross(next.z, last.z);
    };
    return Joint{part(a, b, c) + part(b, c, a) + part(c, a, b)};
  }
  // Two edges that no face of the body is level with end in one plane all the same, as those of a bend.
  std::optional<Joint> JoinInNewPlane(const Stretch& before, const Stretch& cut, const Stretch& after) const {
    const Arc beside = ArcOf(net_, before.fins.back());
    const Vec3 normal = Cross(ToOf(cut) - FromOf(cut), beside.Tangent(beside.within.Middle()));
    if (Length(normal) < kLinear) return {};
    const SurfacePtr plane = MakePlane(Frame(FromOf(cut), Unit(normal)));
    return LiesIn(before.fins, *plane) && LiesIn(after.fins, *plane) ? std::optional(Joint{{}, plane}) : std::nullopt;
  }

  const Vec3& FromOf(const Stretch& stretch) const { return PointAt(EndOf(net_, stretch.fins.back())); }
  const Vec3& ToOf(const Stretch& stretch) const { return PointAt(StartOf(net_, stretch.fins.front())); }
  const Frame& FrameOf(const Stretch& stretch) const { return As<Plane>(planes_[stretch.plane])->frame; }
  const Vec3& PointAt(int vertex) const { return net_.vertices[vertex].point; }
  std::optional<Net::Fin> LineBetween(int from, int to) {
    const Vec3 way = PointAt(to) - PointAt(from);
    if (from == to || Length(way) < kLinear) return {};
    Net::Edge line{.curve = MakeLine(PointAt(from), Unit(way)), .start = from, .end = to};
    line.t1 = Length(way);
    net_.edges.push_back(line);
    return Net::Fin{static_cast<int>(net_.edges.size()) - 1, true};
  }
  bool Cover(std::size_t place, const Joint& joint) {
    const std::size_t count = stretches_.size();
    Stretch &before = stretches_[(place + count - 1) % count], &after = stretches_[(place + 1) % count];
    if (joint.plane) {
      before.plane = after.plane = static_cast<int>(planes_.size());
      planes_.push_back(joint.plane);
    }
    Fins rim = stretches_[place].fins;
    const int from = EndOf(net_, rim.back()), to = StartOf(net_, rim.front());
    int corner = from;
    if (joint.corner && !SamePoint(*joint.corner, PointAt(from))) {
      corner = SamePoint(*joint.corner, PointAt(to)) ? to : static_cast<int>(net_.vertices.size());
      if (corner != to) net_.vertices.push_back({.point = *joint.corner});
    }
    if (const auto line = LineBetween(from, corner)) {
      rim.push_back(*line);
      after.fins.insert(after.fins.begin(), {line->edge, false});
    }
    if (const auto line = LineBetween(corner, to)) {
      rim.push_back(*line);
      before.fins.push_back({line->edge, false});
    }
    stretches_.erase(stretches_.begin() + static_cast<std::ptrdiff_t>(place));
    Unite();
    return CoverRim(net_, rim);
  }

  Net& net_;
  const std::size_t toolFaces_;
  const Around around_;
  std::vector<SurfacePtr> planes_;
  std::vector<Stretch> stretches_;
};

}  // namespace

std::optional<std::vector<SurfacePtr>> CloseEnd(Net& net, std::size_t toolFaces, const Box& room,
                                                const Fins& boundary) {
  return End(net, toolFaces, room, boundary).Close();
}

}  // namespace toolkit
