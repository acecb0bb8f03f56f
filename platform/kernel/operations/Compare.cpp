/*
 * Finds where two bodies differ by pairing their faces, then edges, then vertices. Each sort is
 * listed as candidates with a build number and a box; Match looks for partners of equal build
 * whose boxes agree within kNear, and a comparison for that sort measures the finer deviations
 * against kLinear. Pairs without a difference are not told, and what finds no partner is told with
 * 0 on the other side. The model is only read.
 */
#include "kernel/operations/Compare.h"

#include <algorithm>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Walk.h"

namespace kernel {

namespace {

constexpr double kNear = 1e-3;  // what lies farther apart are two things, not one that differs

// An entity as a partner is looked for: of the same build and in the same place.
struct Candidate {
  int tag = 0;
  // Made from counts of what bounds or uses the entity. Partners must have the same number, which
  // alone does not make them alike.
  int build = 0;
  Box box;
  bool isTaken = false;
};

// The corners are compared by their distance, not axis by axis. An empty first box matches only
// another empty one.
bool IsSamePlace(const Box& a, const Box& b) {
  return a.IsEmpty() ? b.IsEmpty() : Distance(a.low, b.low) <= kNear && Distance(a.high, b.high) <= kNear;
}

int CountOf(const auto& items) {
  int count = 0;
  for ([[maybe_unused]] const int item : items) ++count;
  return count;
}

std::vector<Candidate> FacesOf(const Model& model, int body) {
  std::vector<Candidate> faces;
  for (const int tag : Items(model, kFaces, model.Get<Body>(body))) {
    int fins = 0, loops = 0;
    for (const int loop : Items(model, kLoops, model.Get<Face>(tag))) {
      ++loops;
      fins += CountOf(FinsIn(model, model.Get<Loop>(loop)));
    }
    // A face with four fins in one loop gets 4 + 1 = 5; a hole bounded by a single fin makes it 5
    // + 2 = 7.
    faces.push_back({tag, fins + loops, BoxOfFace(model, tag)});
  }
  return faces;
}

std::vector<Candidate> EdgesOf(const Model& model, int body) {
  std::vector<Candidate> edges;
  for (const int tag : Items(model, kEdges, model.Get<Body>(body))) {
    const Edge& edge = model.Get<Edge>(tag);
    // 0 for a ring, 1 for an edge that closes at one vertex, 2 for two vertices.
    const int ends = edge.ends[0].vertex == 0 ? 0 : edge.ends[0].vertex == edge.ends[1].vertex ? 1 : 2;
    Box box = BoxOfEdge(model, tag);
    for (const Edge::End& end : edge.ends) {
      // Without a curve, the vertices tell where the edge lies.
      if (end.vertex && !edge.curve) box.Add(PointOf(model, end.vertex));
    }
    // Ends stay below 3, so the sum keeps both counts apart: two fins and two vertices give 8, a
    // ring with two fins 6.
    edges.push_back({tag, 3 * CountOf(FinsOn(model, edge)) + ends, box});
  }
  return edges;
}

std::vector<Candidate> VerticesOf(const Model& model, int body) {
  std::vector<Candidate> vertices;
  for (const int tag : Items(model, kVertices, model.Get<Body>(body))) {
    const Vec3 p = PointOf(model, tag);
    // An edge that starts and ends at this vertex counts twice. The box is the point itself.
    vertices.push_back({tag, CountOf(EndsAt(model, model.Get<Vertex>(tag))), {p, p}});
  }
  return vertices;
}

// How far the first lies off the second, at some of its points.
double DeviationOf(const Arc& a, const Arc& b) {
  double deviation = 0;
  for (const double share : {0.0, 0.21, 0.5, 0.83, 1.0}) {
    const Vec3 p = a.curve->Point(a.within.At(share));
    // Looking for the nearest point makes the result independent of the direction and the
    // parameters of the second curve.
    deviation = std::max(deviation, Distance(p, b.curve->Point(b.curve->Nearest(p, b.within))));
  }
  return deviation;
}

// Opposed means that the normals of the faces, not of their surfaces, point to different sides.
struct SurfaceDeviation {
  double distance = 0;
  bool isOpposed = false;
};
SurfaceDeviation DeviationOf(const Patch& a, const Patch& b) {
  // A face that is not forward turns its surface's normal round. With agreeing surface normals,
  // faces are opposed if just one is forward; with opposite ones, if both or neither are.
  const auto isOpposed = [&](bool normalsAgree) { return (a.forward == b.forward) != normalsAgree; };
  // Surfaces that coincide need no sampling, only the question of their sides.
  if (const Facing facing = Coincident(*a.surface, *b.surface); facing != Facing::No) {
    return {0, isOpposed(facing == Facing::Same)};
  }
  const UvBox box = UvBoxOf(a);
  SurfaceDeviation deviation;
  for (const double u : {0.1, 0.5, 0.9}) {
    for (const double v : {0.1, 0.5, 0.9}) {
      const Uv at{box.u.At(u), box.v.At(v)};
      Vec3 normal;
      // Heights on either side count alike, and the largest of the nine is kept.
      deviation.distance = std::max(deviation.distance, std::abs(b.surface->Height(a.surface->Point(at), &normal)));
      deviation.isOpposed = isOpposed(Dot(normal, a.surface->Normal(at)) > 0);
    }
  }
  return deviation;
}

// Good for one Run, which moves the collected pairs out.
class Comparison {
 public:
  Comparison(int a, int b, int maxPairs) : a_(a), b_(b), maxPairs_(maxPairs) {}

  std::vector<UnequalPair> Run() {
    // Bodies of different type are told as one more pair; their parts are compared all the same.
    if (model_.Get<Body>(a_).type != model_.Get<Body>(b_).type) Tell(a_, b_, {Structure(a_, b_)});
    Match(&FacesOf, [this](int a, int b) { return Faces(a, b); });
    Match(&EdgesOf, [this](int a, int b) { return Edges(a, b); });
    Match(&VerticesOf, [this](int a, int b) { return Vertices(a, b); });
    return std::move(pairs_);
  }

 private:
  using Differences = std::vector<BX_COMPARE_difference_s>;

  static BX_COMPARE_difference_s Structure(int a, int b) { return {BX::Difference::Structure, a, 0, b, 0}; }
  // With a limit of 0 or less it is full from the start, and the answer is empty.
  bool IsFull() const { return static_cast<int>(pairs_.size()) >= maxPairs_; }
  // The limit counts pairs: one pair may carry several differences.
  void Tell(int a, int b, Differences differences) {
    if (!differences.empty() && !IsFull()) pairs_.push_back({a, b, std::move(differences)});
  }

  // Of several that fit, the first with the least to tell is the partner.
  template <class Compare>
  void Match(std::vector<Candidate> (*listOf)(const Model&, int), const Compare& compare) {
    if (IsFull()) return;
    std::vector<Candidate> others = listOf(model_, b_);
    const auto order = [](const Candidate& c) { return std::pair(c.build, c.box.low.x); };
    // Sorted by build, then by the low x of the box, so that a binary search finds the few worth a
    // look. The sort is stable: equals keep the order of the body's list.
    std::ranges::stable_sort(others, {}, order);
    for (const Candidate& own : listOf(model_, a_)) {
      Candidate* partner = nullptr;
      Differences least;
      // For build 5 and low x = 2, the search runs from (5, 1.999) to (5, 2.001).
      const std::pair from(own.build, own.box.low.x - kNear), to(own.build, own.box.low.x + kNear);
      for (auto other = std::ranges::lower_bound(others, from, {}, order); other != others.end(); ++other) {
        if (order(*other) > to) break;
        if (other->isTaken || !IsSamePlace(own.box, other->box)) continue;
        Differences differences = compare(own.tag, other->tag);
        // An equally good one does not displace the partner found earlier.
        if (partner && WorstOf(differences) >= WorstOf(least)) continue;
        partner = &*other;
        least = std::move(differences);
        if (least.empty()) break;
      }
      // Taken at once, so that two entities of the first body never share a partner.
      if (partner) partner->isTaken = true;
      Tell(own.tag, partner ? partner->tag : 0, partner ? least : Differences{Structure(own.tag, 0)});
      if (IsFull()) return;
    }
    // Back from the search order to ascending tags, in which the leftovers of the second body are
    // told.
    std::ranges::sort(others, {}, &Candidate::tag);
    for (const Candidate& other : others) {
      if (!other.isTaken) Tell(0, other.tag, {Structure(0, other.tag)});
    }
  }
  // A difference in structure outweighs measured ones, so such a partner is kept only if no other
  // fits better. No differences give 0.
  static double WorstOf(const Differences& differences) {
    double worst = 0;
    for (const BX_COMPARE_difference_s& difference : differences) {
      worst = std::max(worst, difference.type == BX::Difference::Structure ? kEndless : difference.value);
    }
    return worst;
  }

  Differences Faces(int a, int b) const {
    const Patch first = PatchOf(model_, a), second = PatchOf(model_, b);
    if (!first.surface || !second.surface) {
      // Two faces without a surface are equal here; if just one lacks it, there is nothing to
      // measure.
      return first.surface == second.surface ? Differences() : Differences{Structure(a, b)};
    }
    const auto [distance, isOpposed] = DeviationOf(first, second);
    Differences differences;
    if (isOpposed) differences.push_back(Structure(a, b));
    if (distance > kLinear) {
      differences.push_back(
          {BX::Difference::Surfaces, model_.Get<Face>(a).surface, distance, model_.Get<Face>(b).surface, 0});
    }
    return differences;
  }

  Differences Edges(int a, int b) const {
    const Edge &first = model_.Get<Edge>(a), &second = model_.Get<Edge>(b);
    Differences differences = Precisions(a, first.precision, b, second.precision);
    const Arc arc = ArcOf(model_, a), other = ArcOf(model_, b);
    // True when exactly one of the two has a curve. The distance then stays 0, so that no
    // deviation of curves is told as well.
    if (!arc.curve != !other.curve) differences.push_back(Structure(a, b));
    const double distance = arc.curve && other.curve ? DeviationOf(arc, other) : 0;
    if (distance > kLinear) differences.push_back({BX::Difference::Curves, first.curve, distance, second.curve, 0});
    return differences;
  }

  Differences Vertices(int a, int b) const {
    const Vertex &first = model_.Get<Vertex>(a), &second = model_.Get<Vertex>(b);
    Differences differences = Precisions(a, first.precision, b, second.precision);
    const double distance = Distance(PointOf(model_, a), PointOf(model_, b));
    // The pair names the vertices, the difference names their points.
    if (distance > kLinear) differences.push_back({BX::Difference::Points, first.point, distance, second.point, 0});
    return differences;
  }

  static Differences Precisions(int a, double first, int b, double second) {
    // An exact edge, with precision 0, equals one whose precision is at most kLinear.
    if (std::abs(first - second) <= kLinear) return {};
    return {{BX::Difference::Precisions, a, first, b, second}};
  }

  const Model& model_ = TheModel();
  int a_, b_, maxPairs_;
  std::vector<UnequalPair> pairs_;
};

}  // namespace

std::vector<UnequalPair> CompareBodies(int a, int b, int maxPairs) { return Comparison(a, b, maxPairs).Run(); }

}  // namespace kernel
