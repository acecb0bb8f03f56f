/*
 * Remembers several faces of one surface as a small net of their own, and tells later which of
 * them a place belonged to and where the lines between them run over a changed face. The
 * constructor copies the pieces, and Follow moves the copy as a whole to where the changed faces
 * lie. At, MiddleOf and SeamOver answer for the position reached so far, so Follow has to come
 * before them. Pieces and seams are known by their order in the lists given to the constructor.
 * The surface of the first piece stands for all, so there must be at least one.
 */
#include "toolkit/change/wishes/PiecesOfFace.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

PiecesOfFace::PiecesOfFace(const Net& before, std::span<const int> pieces, std::span<const int> seams) {
  // An edge that two pieces share is copied once, so that both still refer to the same one.
  // Vertices are not copied, and the corners named in the edges still count in the old net.
  std::map<int, int> places;  // of the edges
  for (const int piece : pieces) {
    Net::Face& face = net_.faces.emplace_back(before.faces[piece]);
    for (Net::Loop& loop : face.loops)
      for (Net::Fin& fin : loop.fins) {
        const auto [place, isNew] = places.try_emplace(fin.edge, static_cast<int>(net_.edges.size()));
        if (isNew) net_.edges.push_back(before.edges[fin.edge]);
        fin.edge = place->second;
      }
  }
  // A seam that borders none of the pieces makes at() throw.
  for (const int seam : seams) seams_.push_back(places.at(seam));
}

void PiecesOfFace::Follow(const Net& now, std::span<const int> parts, std::vector<Transform> ways) {
  std::vector<Vec3> was;
  std::vector<Arc> rim;
  Box old, there;
  for (std::size_t i = 0; i < net_.edges.size(); ++i) {
    // The outer rim alone is compared, since a seam between pieces that became one has no edge
    // there to match.
    if (std::ranges::count(seams_, static_cast<int>(i)) > 0) continue;
    const Arc arc = ArcOf(net_, {static_cast<int>(i), true});
    old.Add(arc.curve->Bounds(arc.within));
    was.insert(was.end(), {arc.Start(), arc.curve->Point(arc.within.Middle())});
  }
  for (const int part : parts)
    for (const std::vector<Arc>& loop : PatchOf(now, part).loops)
      for (const Arc& arc : loop) rim.push_back(arc), there.Add(arc.curve->Bounds(arc.within));
  if (rim.empty() || was.empty()) return;
  // Staying put comes first, and min_element keeps the first of equals, so the pieces do not move
  // unless that brings a gain. The shift between the centres of the boxes helps where no given way
  // fits.
  ways.insert(ways.begin(), {Transform(), Transform::Translation(there.Centre() - old.Centre())});
  // Adds up how far the start and the middle of the old rim edges lie from the nearest point of
  // the rim there. A sum of 0 means that these samples fit exactly.
  const auto awayAfter = [&](const Transform& way) {
    double away = 0;
    for (const Vec3& place : was) {
      const Vec3 p = way.Point(place);
      double least = kEndless;
      for (const Arc& arc : rim)
        least = std::min(least, Distance(p, arc.curve->Point(arc.curve->Nearest(p, arc.within))));
      away += least;
    }
    return away;
  };
  const Transform way = *std::ranges::min_element(ways, {}, awayAfter);
  if (way.IsIdentity()) return;
  for (Net::Face& face : net_.faces) face.surface = face.surface->Transformed(way);
  for (Net::Edge& edge : net_.edges) edge.curve = edge.curve->Transformed(way);
}

int PiecesOfFace::At(const Vec3& place) const {
  const Surface& surface = *net_.faces[0].surface;
  // Brought onto the surface first, since the places that SeamOver asks about lie a little beside
  // it where it is curved.
  const Vec3 p = surface.Point(surface.Nearest(place));
  int nearest = 0;
  double least = kEndless;
  for (std::size_t i = 0; i < net_.faces.size(); ++i) {
    const Patch patch = PatchOf(net_, static_cast<int>(i));
    if (HoldingOf(patch, p).place == Holding::In) return static_cast<int>(i);
    for (const std::vector<Arc>& loop : patch.loops)
      for (const Arc& arc : loop) {
        const double distance = Distance(p, arc.curve->Point(arc.curve->Nearest(p, arc.within)));
        // A later piece has to be nearer by more than the tolerance, so of two pieces equally near
        // the lower number wins.
        if (distance < least - kLinear) least = distance, nearest = static_cast<int>(i);
      }
  }
  return nearest;
}

// On a surface that may be another one now; null where it is not known how it would run.
CurvePtr PiecesOfFace::CurveOn(const SurfacePtr& surface, int seam) const {
  const Net::Edge& edge = net_.edges[seams_[seam]];
  const Interval within{edge.t0, edge.t1};
  if (LiesOn(*edge.curve, within, *surface)) return edge.curve;
  const Vec3 p = edge.curve->Point(within.Middle());
  const Surface& old = *net_.faces[0].surface;
  // The surface has changed under the seam, so the seam is cut anew by a surface that stands
  // across the old one. For a line this is the plane through it and the old normal, for a circle
  // on a plane the cylinder over it, and for a circle on another surface the plane of the circle.
  SurfacePtr across;
  if (As<Line>(edge.curve))
    across = MakePlane({p, Cross(old.Normal(old.Nearest(p)), edge.curve->Tangent(within.Middle()))});
  else if (const auto* circle = As<Circle>(edge.curve))
    across = As<Plane>(old) ? MakeCylinder(circle->frame, circle->radius) : MakePlane(circle->frame);
  if (!across) return nullptr;
  // The branch nearest to the old middle counts; null when the surfaces do not meet in a curve.
  CurvePtr nearest;
  double least = kEndless;
  for (const MeetingPiece& piece : IntersectSurfaces(surface, across).pieces) {
    if (!piece.curve) continue;
    const double distance = Distance(p, piece.curve->Point(piece.curve->Nearest(p)));
    if (distance < least) least = distance, nearest = piece.curve;
  }
  return nearest;
}

bool PiecesOfFace::MeetsItself(int seam) const {
  return std::ranges::any_of(net_.faces, [&](const Net::Face& face) {
    // A piece that closes on itself, such as a full tube slit along one line, has the seam in its
    // loops twice, once for each side.
    std::ptrdiff_t sides = 0;
    for (const Net::Loop& loop : face.loops) sides += std::ranges::count(loop.fins, seams_[seam], &Net::Fin::edge);
    return sides == 2;
  });
}

Vec3 PiecesOfFace::MiddleOf(int seam) const {
  const Net::Edge& edge = net_.edges[seams_[seam]];
  return edge.curve->Point(IntervalOf(edge).Middle());
}

PiecesOfFace::Seam PiecesOfFace::SeamOver(const Net& now, int part, int seam) const {
  Seam line{CurveOn(now.faces[part].surface, seam), {}};
  if (!line.curve) return line;
  const Curve& curve = *line.curve;
  const Patch patch = PatchOf(now, part);
  const Box box = BoxOf(patch);
  const Range range = curve.Parameters();
  const double reach = box.Diagonal() + 1, middle = curve.Nearest(box.Centre());
  // An endless curve is limited to a stretch about its point nearest to the centre of the box, by
  // the diagonal and 1 more each way.
  const Interval all =
      std::isfinite(range.Length()) ? Interval{range.low, range.high} : Interval{middle - reach, middle + reach};
  struct Cut {
    double t;
    std::size_t loop;
  };
  std::vector<Cut> cuts;
  for (std::size_t i = 0; i < patch.loops.size(); ++i)
    for (const Arc& arc : patch.loops[i])
      for (const CurvesHit& hit : IntersectCurves(curve, all, *arc.curve, arc.within)) cuts.push_back({hit.ta, i});
  std::ranges::sort(cuts, {}, &Cut::t);
  // A closed curve that does not meet the rim counts as one full round. Otherwise the first cut is
  // repeated a period later to close the last stretch: cuts at 1 and 4 with a period of 6 give 1
  // to 4 and 4 to 7.
  if (range.periodic && cuts.empty())
    cuts = {{range.low, 0}, {range.high, 0}};
  else if (range.periodic)
    cuts.push_back({cuts.front().t + range.Length(), cuts.front().loop});

  for (std::size_t i = 1; i < cuts.size(); ++i) {
    const Interval within{cuts[i - 1].t, cuts[i].t};
    const double room = curve.ArcLength(within);
    // Two arcs that meet in a corner can both be hit there, which leaves a stretch of no length
    // between the cuts. Stretches over holes or outside the rim drop out as well.
    if (room < kNear || HoldingOf(patch, curve.Point(within.Middle())).place != Holding::In) continue;
    if (MeetsItself(seam)) {
      // A stretch that returns to the loop it came from, such as one beside a notch, does not lead
      // from one rim to another.
      if (cuts[i - 1].loop != cuts[i].loop) line.places.push_back(within);
      continue;
    }
    // Looks to both sides by a hundredth of the stretch, 0.5 for a length of 50, and asks whether
    // different pieces lay there. One hit among the five places is enough, since the seam may have
    // parted pieces along some of the stretch and not the rest.
    const auto isBetween = [&](double share) {
      const double t = within.At(share);
      const Vec3 p = curve.Point(t), aside = 0.01 * room * Cross(patch.NormalAt(p), curve.Tangent(t));
      return At(p + aside) != At(p - aside);
    };
    if (std::ranges::any_of(std::array{0.5, 0.05, 0.95, 0.2, 0.8}, isBetween)) line.places.push_back(within);
  }
  if (MeetsItself(seam) && range.periodic && line.places.size() > 1) {  // a circle comes back on the far side of a ball
    // The stretch whose middle is nearest to that of the old seam is kept.
    const Vec3 was = MiddleOf(seam);
    const auto awayFrom = [&](const Interval& within) { return Distance(was, curve.Point(within.Middle())); };
    line.places = {*std::ranges::min_element(line.places, {}, awayFrom)};
  }
  return line;
}

}  // namespace toolkit
