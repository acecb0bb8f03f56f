/*
 * Cuts faces and wire edges by tool surfaces and makes one body of wires and vertices from what
 * they have in common. MakeSection hands first the faces and then the wires to a Sectioner, which
 * only collects curve pieces and points; Finish must come last, as it alone creates the body.
 * Pieces and their sources grow in step, so one index names a piece, its source and the wire edge
 * made from it.
 */
#include "kernel/operations/Section.h"

#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/operations/Imprint.h"
#include "kernel/operations/Wire.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Relink.h"
#include "kernel/topology/Shells.h"

namespace kernel {
namespace {

// A stretch of a curve within a face, or along one of its edges.
struct Clipped {
  Interval within;
  // 0 where the stretch runs through the inside of the face.
  int edge = 0;
};

// Cuts the curve wherever it meets the boundary and keeps the stretches that the face holds.
// Between neighbouring cuts the curve does not cross the boundary, so the middle of a stretch
// speaks for all of it.
std::vector<Clipped> ClipToFace(const Model& model, int face, const Curve& curve, const Interval& within) {
  const Boundary boundary = BoundaryOf(model, face);
  const Range range = curve.Parameters();
  const bool isWholeTurn = range.periodic && within.Length() > range.Length() - kAngular;
  std::vector<double> cuts;
  for (const Arc& arc : boundary.near(curve.Bounds(within).Grown(kLinear)))
    for (const CurvesHit& hit : IntersectCurves(curve, within, *arc.curve, arc.within)) cuts.push_back(hit.ta);
  std::ranges::sort(cuts);
  // A closed curve has no ends of its own, so its first crossing also serves as the last, one turn
  // on. With a period of 2π and crossings at 1 and 4 the cuts are 1, 4 and 1 + 2π: two pieces, the
  // second running across the seam.
  if (isWholeTurn && !cuts.empty()) {
    cuts.push_back(cuts.front() + range.Length());
  } else {
    // Without any crossing this leaves the whole interval as one piece.
    cuts.insert(cuts.begin(), within.low);
    cuts.push_back(within.high);
  }

  const Face& record = model.Get<Face>(face);
  const SurfacePtr surface = SurfaceOf(model, record);
  std::vector<Clipped> pieces;
  for (std::size_t i = 1; i < cuts.size(); ++i) {
    const Interval piece{cuts[i - 1], cuts[i]};
    // Where the curve passes through a corner, both arcs there report it, and the sliver between
    // the two hits is no piece.
    if (!curve.IsLonger(piece, 2 * kLinear)) continue;
    const Holding holding = HoldingOf(*surface, record.forward, boundary, curve.Point(piece.Middle()));
    if (holding) pieces.push_back({piece, holding.place == Holding::In ? 0 : holding.edge});
  }
  return pieces;
}

class Sectioner {
 public:
  explicit Sectioner(std::span<const SurfacePtr> tools) : tools_(tools) {}

  // One that lies in a tool leaves nothing itself: its edges are left of the faces beside it. False without a surface.
  bool CutFace(int face) {
    const SurfacePtr surface = SurfaceOf(model_, model_.Get<Face>(face));
    if (!surface) return false;
    // Surfaces can go on without end, so their meeting is sought only around the face.
    const Box box = BoxOfFace(model_, face).Grown(kBeyond);
    for (const SurfacePtr& tool : tools_) {
      const Meeting meeting = IntersectSurfaces(surface, tool, box);
      for (const MeetingPiece& piece : meeting.pieces) {
        if (!piece.curve) continue;
        for (const Clipped& part : ClipToFace(model_, face, *piece.curve, piece.interval)) {
          // A stretch along an edge counts even where the surfaces just touch; inside the face a
          // mere touch parts nothing and is dropped.
          if (part.edge) {
            AddEdge(part.edge);
          } else if (!piece.touches) {
            Add(face, {piece.curve, part.within});
          }
        }
      }
    }
    return true;
  }

  // An edge that lies in a tool is taken whole, any other gives the points where it passes
  // through. One without a curve is passed over, not refused as a face without a surface is.
  void CutWire(int edge) {
    const Arc arc = ArcOf(model_, edge);
    if (!arc.curve) return;
    for (const SurfacePtr& tool : tools_) {
      if (LiesOn(*arc.curve, arc.within, *tool)) {
        AddEdge(edge);
        continue;
      }
      for (const CurveHit& hit : IntersectCurve(*arc.curve, arc.within, *tool)) points_.push_back({edge, hit.point});
    }
  }

  SectionBody Finish(int partition) {
    SectionBody section;
    if (pieces_.empty() && points_.empty()) return section;
    Model& model = TheModel();
    // Only points were found: the body starts empty, and VertexAt fills it below.
    if (pieces_.empty()) {
      Body record;
      record.type = BX::BodyType::Minimum;
      section.body = model.Create(partition, 0, record);
    } else {
      // Has to come before MakeWire, which joins only ends that are within kLinear of each other.
      JoinLines();
      const WireBody wire = MakeWire(pieces_, kLinear, partition);
      section.body = wire.body;
      for (std::size_t i = 0; i < sources_.size(); ++i) section.map.push_back({sources_[i], wire.edges[i]});
    }
    // After the wires, so that a point on one of their ends takes the vertex already there.
    for (const auto& [edge, place] : points_) section.map.push_back({edge, VertexAt(section.body, place)});
    Require(RenewShells(section.body), BX::Error::CannotDo);
    return section;
  }

 private:
  void Add(int source, CurvePiece piece) {
    sources_.push_back(source);
    pieces_.push_back(std::move(piece));
  }
  // What a face lies off its place is more where a tool runs nearly along it: lines end where what meets them does.
  void JoinLines() {
    constexpr double kFar = 100 * kLinear;
    std::vector<Vec3> ends;
    BoxGrid places(CellSizeFor(pieces_));  // of these
    // Gives p itself if a known end is within kLinear, otherwise the nearest known end closer than
    // kFar, and p again if there is none.
    const auto meet = [&](const Vec3& p) {
      const Vec3* nearest = &p;
      for (const int end : places.Meeting(Box::Around(p, kFar))) {
        const double way = Distance(ends[end], p);
        if (way < kLinear) return p;
        if (way < kFar && (nearest == &p || way < Distance(*nearest, p))) nearest = &ends[end];
      }
      return *nearest;
    };
    // Curves go first and keep their ends; lines then move theirs to these or to the ends of
    // earlier lines.
    for (const bool areLines : {false, true})
      for (CurvePiece& piece : pieces_) {
        if ((As<Line>(piece.curve) != nullptr) != areLines) continue;
        const Vec3 from = piece.curve->Point(piece.interval.low), to = piece.curve->Point(piece.interval.high);
        const Vec3 start = areLines ? meet(from) : from, end = areLines ? meet(to) : to;
        const double length = Distance(start, end);
        // A line is measured by length, so the new one runs from 0 to the distance between its
        // ends.
        if ((start != from || end != to) && length > kFar)
          piece = {MakeLine(start, (end - start) / length), {0, length}};
        for (const Vec3& p : {start, end}) places.Put(int(ends.size()), Box::Around(p, 0)), ends.push_back(p);
      }
  }
  // Where one of two faces lies in a tool, too, it is the other one that is cut.
  void AddEdge(int edge) {
    // Both faces beside an edge, and several tools, can report it; it is added once.
    if (!taken_.insert(edge).second) return;
    const Edge& record = model_.Get<Edge>(edge);
    std::vector<int> faces;
    for (const int fin : FinsOn(model_, record)) faces.push_back(FaceOf(model_, model_.Get<Fin>(fin)));
    const bool isBesideTool = std::erase_if(faces, [this](int face) { return LiesInTool(face); }) > 0;
    Add(isBesideTool && faces.size() == 1 ? faces[0] : edge, {CurveOf(model_, record), {record.t0, record.t1}});
  }
  bool LiesInTool(int face) const {
    const SurfacePtr& surface = SurfaceOf(model_, model_.Get<Face>(face));
    return surface && std::ranges::any_of(tools_, [&](const SurfacePtr& tool) { return LiesOn(*surface, *tool); });
  }
  int VertexAt(int body, const Vec3& place) const {
    for (const int vertex : Items(model_, kVertices, model_.Get<Body>(body)))
      if (Distance(PointOf(model_, vertex), place) <= 2 * kLinear) return vertex;
    return CreateVertex(body, place);
  }

  const Model& model_ = TheModel();
  std::span<const SurfacePtr> tools_;
  std::vector<int> sources_;
  std::vector<CurvePiece> pieces_;
  // Wire edges and the places where they pass through a tool.
  std::vector<std::pair<int, Vec3>> points_;
  std::set<int> taken_;  // edges that lie in a tool
};

}  // namespace

// The new body goes to the partition of the first face, or of the first wire if there are no
// faces. A refused face returns before Finish, so no body has been created by then.
SectionBody MakeSection(std::span<const int> faces, std::span<const int> wires, std::span<const SurfacePtr> tools) {
  Sectioner sectioner(tools);
  for (const int face : faces)
    if (!sectioner.CutFace(face)) return {.isRefused = true};
  for (const int wire : wires) sectioner.CutWire(wire);
  const int some = !faces.empty() ? faces[0] : !wires.empty() ? wires[0] : 0;
  return some ? sectioner.Finish(TheModel().Head(some)->partition) : SectionBody();
}

}  // namespace kernel
