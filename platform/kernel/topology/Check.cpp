/*
 * Looks for defects in edges, curves and bodies and reports each as a fault with a state, an
 * entity and, where one is known, a place. A body is checked in stages: its edges one by one, then
 * the net of its faces, then whether pieces of a solid overlap, and last whether the solid is
 * inside out. A stage runs only when those before it found nothing. The last two send lines
 * through faces and ask whether the first crossing leaves the material.
 */
#include "kernel/topology/Check.h"

#include <map>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"

namespace kernel {
namespace {

BX_FAULT_s FaultAt(int state, int entity, const Vec3& p = {}, int entity2 = 0) {
  return {state, entity, entity2, {{p.x, p.y, p.z}}};
}

int StateOf(NetFault fault) {
  switch (fault) {
    case NetFault::OpenLoop:
      return BX::Fault::OpenLoop;
    case NetFault::BadUse:
      return BX::Fault::BadUse;
    case NetFault::OffGeometry:
      return BX::Fault::EdgeOffSurface;
    case NetFault::Degenerate:
      return BX::Fault::NoLength;
    case NetFault::NoArea:
      return BX::Fault::DegenerateFace;
    case NetFault::Crossing:
      return BX::Fault::Crossing;
    case NetFault::Piercing:
      return BX::Fault::Piercing;
    // Any kind without a case of its own ends here too, so a new one needs a case above to be told
    // apart.
    default:
      return BX::Fault::InsideOut;
  }
}
bool IsAtFace(NetFault fault) {
  // Tells what the index in a NetResult counts: faces for these kinds, edges for the others.
  // CheckBody picks the list by it.
  return fault == NetFault::OpenLoop || fault == NetFault::NoArea || fault == NetFault::InsideOut;
}

}  // namespace

// Gives one fault at most, the first found. The order matters: the curve must be there before its
// range is read, and the range must be in order before an arc is made of it.
std::vector<BX_FAULT_s> CheckEdge(int edge) {
  const Model& model = TheModel();
  const Edge& record = model.Get<Edge>(edge);
  const CurvePtr& curve = CurveOf(model, record);
  const int ends[2] = {record.ends[0].vertex, record.ends[1].vertex};
  const Vec3 place = ends[0] ? PointOf(model, ends[0]) : Vec3{};
  if (!curve) return {FaultAt(BX::Fault::NoCurve, edge, place)};
  // An edge with one vertex at both ends, or with none (0 and 0), is closed, and its ends may well
  // coincide.
  const bool isOpen = ends[0] != ends[1];
  if (isOpen && SamePoint(place, PointOf(model, ends[1]))) return {FaultAt(BX::Fault::NoLength, edge, place)};
  const Range range = curve->Parameters();
  // On a periodic curve with a range of 6, an edge from 1 to 8 spans 7 and is refused, while one
  // from 4 to 9 may run across the seam.
  const bool isWound = range.periodic && record.t1 - record.t0 > range.Length() + kLinear;  // more than once round
  if (record.t0 > record.t1 || isWound) return {FaultAt(BX::Fault::WrongOrder, edge, place)};
  const Arc arc = ArcOf(model, edge);
  if (!curve->IsLonger(arc.within, kLinear)) return {FaultAt(BX::Fault::NoLength, edge, arc.Start())};
  for (int side = 0; side < 2; ++side) {
    const Vec3 p = side == 0 ? arc.Start() : arc.End();
    // The loosest of the three decides: with precisions of 0.01 for the edge and 0.02 for the
    // vertex, a vertex 0.015 away still passes. An end without a vertex adds nothing and is not
    // tested.
    const double room = std::max({kLinear, record.precision, ends[side] ? model.Get<Vertex>(ends[side]).precision : 0});
    if (ends[side] && Distance(PointOf(model, ends[side]), p) > room)
      return {FaultAt(BX::Fault::VertexOffCurve, edge, p, ends[side])};
  }
  return {};
}

namespace {

// Where the curve stands still.
std::optional<Vec3> CuspOf(const Curve& curve, const std::vector<double>& steps) {
  const Interval within{steps.front(), steps.back()};
  const double length = curve.ArcLength(within);
  // Written as a negation so that a length that is not a number counts as none; the same holds for
  // the speed below.
  if (!(length > kLinear)) return curve.Point(within.low);
  for (std::size_t i = 1; i + 1 < steps.size(); ++i) {
    Vec3 d[2];
    curve.Evaluate(steps[i], 1, d);
    // Compares the speed with the mean one, so that the scale of the parameter does not matter: a
    // length of 10 over a parameter range of 2 means 5, and a speed of 5 * kLinear or less counts
    // as standing still.
    if (!IsFinite(d[0]) || !(Length(d[1]) * within.Length() > kLinear * length)) return d[0];
  }
  return std::nullopt;
}

// Compares pieces between steps pair by pair. Neighbours share a step and would always meet there,
// so they are left out: of four pieces, 0 is compared with 2 and 3, and 1 with 3.
std::optional<Vec3> SelfCrossingOf(const Curve& curve, const std::vector<double>& steps) {
  std::vector<Interval> pieces;
  std::vector<Box> boxes;
  for (std::size_t i = 1; i < steps.size(); ++i) {
    pieces.push_back({steps[i - 1], steps[i]});
    boxes.push_back(curve.Bounds(pieces.back()).Grown(kLinear));
  }
  const Vec3 start = curve.Point(steps.front());
  const bool closes = SamePoint(start, curve.Point(steps.back()));
  for (std::size_t i = 0; i < pieces.size(); ++i)
    for (std::size_t k = i + 2; k < pieces.size(); ++k) {
      if (!boxes[i].Meets(boxes[k])) continue;
      for (const CurvesHit& hit : IntersectCurves(curve, pieces[i], curve, pieces[k])) {
        // On a closed curve the first and last pieces are neighbours as well. Only their meeting
        // at the start is excused; a hit elsewhere between them is a crossing.
        const bool isJoint = closes && i == 0 && k + 1 == pieces.size() && Distance(hit.point, start) < 2 * kLinear;
        if (!isJoint) return hit.point;
      }
    }
  return std::nullopt;
}

}  // namespace

std::vector<BX_FAULT_s> CheckGeometry(int geometry) {
  const CurvePtr* curve = std::get_if<CurvePtr>(&TheModel().Get<Geometry>(geometry).value);
  // Surfaces and curves of other classes are not looked into and give no fault.
  if (!curve || ((*curve)->Class() != BX_CLASS_bcurve && (*curve)->Class() != BX_CLASS_icurve)) return {};
  const std::vector<double> steps = (*curve)->Steps((*curve)->Parameters());
  std::optional<Vec3> place = CuspOf(**curve, steps);
  if (!place) place = SelfCrossingOf(**curve, steps);
  if (!place) return {};
  return {FaultAt(BX::Fault::BadGeometry, geometry, *place)};
}

namespace {

// Whether a way through a face leaves the material first: one from behind the face to its front, or from a height over
// it to its back. None when no way tells, or the face has no place within its loops.
std::optional<bool> LeavesFirst(const Nearby& nearby, int face, double height) {
  const Patch patch = PatchOf(TheModel(), face);
  const auto inside = InteriorPoint(patch);
  if (!inside) return std::nullopt;
  const Frame frame(*inside, patch.NormalAt(*inside));
  // The straight way comes first. The leaning ones are tried only while LeavesAhead gives no
  // answer.
  for (const Vec3& to : {Vec3{0, 0, 1}, Vec3{0.31, 0.17, 1}, Vec3{-0.23, 0.41, 1}, Vec3{0.11, -0.37, 1}}) {
    const Vec3 way = Unit(frame.At(to) - *inside);
    // The line runs through the inside point either way: a height of 5 starts 5 in front and goes
    // back, one of -0.1 starts 0.1 behind and goes forward.
    const Line line(*inside + height * way, height < 0 ? way : -way);
    if (const auto leaves = LeavesAhead(nearby, line, face)) return leaves;
  }
  return std::nullopt;
}

// Who comes from far away to a face comes into the material first.
bool HoldsMaterial(const Nearby& nearby, int face) {
  // No two places in the bounds lie further apart than their diagonal, so one more than that
  // starts outside the whole body. Without an answer the material counts as held.
  return !LeavesFirst(nearby, face, nearby.Bounds().Diagonal() + 1).value_or(false);
}

// Of a solid: what hangs together is a piece.
class Pieces {
 public:
  explicit Pieces(int body) : nearby_(Nearby::Of(body)) {}

  // Returns a face at fault, or 0. Only pieces that reach into the box around the given faces and
  // the box before are asked.
  int FindOverlap(std::span<const int> faces, const Box& before) const {
    Box way = before;
    for (const int face : faces) way.Add(nearby_.BoxOf(face));
    std::map<int, int> asked;  // a face of each piece there: what no other one comes near to lies in them as a whole
    for (const int face : nearby_.Faces(way.Grown(kLinear))) asked.try_emplace(PieceOf(face), face);
    for (const int face : faces) {
      const std::vector<int> near = nearby_.Faces(nearby_.BoxOf(face).Grown(kLinear));
      const auto isOther = [&](int other) { return PieceOf(other) != PieceOf(face); };
      // A face with no other piece near may stand for its whole piece, and replaces the one chosen
      // above. One with another piece near speaks only for itself and is asked at once.
      if (std::ranges::none_of(near, isOther))
        asked[PieceOf(face)] = face;
      else if (LooksIntoMaterial(face))
        return face;
    }
    for (const auto& [piece, face] : asked)
      if (LooksIntoMaterial(face) || !HoldsMaterial(nearby_, face)) return face;
    return 0;
  }

 private:
  // The shell that looks at the material.
  int PieceOf(int face) const { return model_.Get<Face>(face).shells[1]; }

  // From close behind it, so that what lies on it is met too.
  bool LooksIntoMaterial(int face) const { return LeavesFirst(nearby_, face, -100 * kLinear).value_or(false); }

  const Model& model_ = TheModel();
  const Nearby& nearby_;
};

}  // namespace

int CountShells(int body) {
  const Model& model = TheModel();
  int shells = 0;
  for (const int region : Items(model, kRegions, model.Get<Body>(body)))
    for ([[maybe_unused]] const int shell : Items(model, kShells, model.Get<Region>(region))) ++shells;
  return shells;
}

// A face has a shell on each side, so a solid with one closed skin counts 2, and a second skin
// makes it 4.
bool IsInOnePiece(int body) { return CountShells(body) <= 2; }

int FindOverlap(int body, std::span<const int> faces, const Box& before) {
  const bool isSolid = TheModel().Get<Body>(body).type == BX::BodyType::Solid;
  return isSolid && !IsInOnePiece(body) ? Pieces(body).FindOverlap(faces, before) : 0;
}

bool HoldsMaterial(int solid) {
  const Model& model = TheModel();
  int face = model.Get<Body>(solid).faces.first;
  for (const int other : Items(model, kFaces, model.Get<Body>(solid))) {
    const List& loops = model.Get<Face>(other).loops;
    // First and last are equal for a single loop and for none. When every face has more, the first
    // face of the body is used.
    if (loops.first != loops.last) continue;  // a place on one with many holes takes long to find
    face = other;
    break;
  }
  return face == 0 || HoldsMaterial(Nearby::Of(solid), face);
}

// A most of 0 or less sets no limit. It bounds the edge faults only; the later stages add one at
// most.
std::vector<BX_FAULT_s> CheckBody(int body, int most) {
  const Model& model = TheModel();
  const Body& record = model.Get<Body>(body);
  std::vector<BX_FAULT_s> faults;
  for (const int edge : Items(model, kEdges, record)) {
    for (const BX_FAULT_s& fault : CheckEdge(edge)) {
      // A vertex that moved away is off all its edges.
      const bool isNew = fault.entity2 == 0 || std::none_of(faults.begin(), faults.end(), [&](const BX_FAULT_s& other) {
                           return other.entity2 == fault.entity2;
                         });
      // When three edges end at a vertex that moved, only the first of them is reported. Faults
      // without a second entity are all kept.
      if (isNew) faults.push_back(fault);
    }
    if (most > 0 && static_cast<int>(faults.size()) >= most) return faults;
  }
  // A body without faces is done here, as there is no net to read.
  if (!faults.empty() || !record.faces.first) return faults;

  const Net net = ReadNet(TagsOf(model, kFaces, record));
  NetChanges changes(net);
  changes.edges.assign(changes.edges.size(), NetChanges::Other);  // so that all of it is looked at
  changes.faces.assign(changes.faces.size(), true);
  changes.surfaces.assign(changes.surfaces.size(), true);
  std::vector<int> faces;
  for (std::size_t i = 0; i < net.faces.size(); ++i) faces.push_back(static_cast<int>(i));
  const NetResult result = CheckNet(net, changes, faces);
  if (!result) {
    const int entity = IsAtFace(result.fault) ? net.faces[result.at].tag : net.edges[result.at].tag;
    // No point is handed on, so the place in the fault stays at the origin.
    faults.push_back(FaultAt(StateOf(result.fault), entity));
  } else if (const int face = FindOverlap(body, TagsOf(model, kFaces, record))) {
    faults.push_back(FaultAt(BX::Fault::InsideOut, face));
  } else if (record.type == BX::BodyType::Solid && !HoldsMaterial(body)) {
    // The solid as a whole is at fault, so its first face stands for it, whichever face was asked.
    faults.push_back(FaultAt(BX::Fault::InsideOut, record.faces.first));
  }
  return faults;
}

}  // namespace kernel
