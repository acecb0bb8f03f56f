#include "kernel/operations/Wire.h"

#include "kernel/geometries.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Lists.h"
#include "kernel/net.h"
#include "kernel/topology/BoxGrid.h"
#include "kernel/topology/Shells.h"

namespace kernel {

namespace {

// Vertices by their position.
class Corners {
 public:
  Corners(Net& net, double tolerance, double cellSize) : net_(net), tolerance_(tolerance), places_(cellSize) {}
  int At(const Vec3& p) {
    for (const int near : places_.Meeting(Box::Around(p, tolerance_)))
      if (Distance(net_.vertices[near].point, p) <= tolerance_) return near;
    const int vertex = static_cast<int>(net_.vertices.size());
    net_.vertices.emplace_back().point = p;
    places_.Put(vertex, Box::Around(p, 0));
    return vertex;
  }

 private:
  Net& net_;
  double tolerance_;
  BoxGrid places_;
};

// Puts an orphan in the place of the record that the net made for its value.
void UseOrphan(Model& model, int edge, int orphan) {
  const int made = model.Get<Edge>(edge).curve;
  if (made == orphan) return;
  const Geometry& own = model.Get<Geometry>(orphan);
  const Geometry& copy = model.Get<Geometry>(made);
  if (own.body != 0 || own.partition != copy.partition) return;
  const int body = copy.body;
  const std::vector<int> users = TagsOf(model, kEdgesOnCurve, copy);
  PlaceGeometry(orphan, body);
  for (const int user : users) {
    Remove(model, kEdgesOnCurve, made, user);
    Append(model, kEdgesOnCurve, orphan, user);
    model.Edit<Edge>(user).curve = orphan;
  }
  model.Erase(made);
}

}  // namespace

double CellSizeFor(std::span<const CurvePiece> pieces) {
  std::vector<double> lengths;
  for (const CurvePiece& piece : pieces)
    lengths.push_back(Distance(piece.curve->Point(piece.interval.low), piece.curve->Point(piece.interval.high)));
  return BoxGrid::CellSizeFor(std::move(lengths));
}

WireBody MakeWire(std::span<const CurvePiece> pieces, double tolerance, int partition) {
  for (const CurvePiece& piece : pieces) Require(piece.interval.low < piece.interval.high);
  Net net;
  net.type = BX::BodyType::Wire;
  net.partition = partition;
  const double reach = std::max(tolerance, kLinear);
  Corners corners(net, reach, std::max(CellSizeFor(pieces), 4 * reach));  // circles have no length between their ends
  for (const CurvePiece& piece : pieces) {
    Net::Edge edge;
    edge.curve = piece.curve;
    edge.t0 = piece.interval.low, edge.t1 = piece.interval.high;
    edge.start = corners.At(edge.curve->Point(edge.t0));
    edge.end = corners.At(edge.curve->Point(edge.t1));
    net.edges.push_back(std::move(edge));
  }
  Require(bool(CommitNet(net)), BX::Error::CannotDo);
  WireBody wire{net.body, {}};
  for (const Net::Edge& edge : net.edges) wire.edges.push_back(edge.tag);
  return wire;
}

WireBody MakeWire(std::span<const int> curves, std::span<const Interval> intervals, double tolerance, bool general) {
  std::vector<CurvePiece> pieces;
  for (std::size_t i = 0; i < curves.size(); ++i) pieces.push_back({CurvePtrAt(curves[i]), intervals[i]});
  const WireBody wire = MakeWire(pieces, tolerance);

  Model& model = TheModel();
  const int type = TypeOfContent(wire.body);
  Require(general || type == BX::BodyType::Wire, BX::Error::CannotDo);
  model.Edit<Body>(wire.body).type = type;
  for (std::size_t i = 0; i < curves.size(); ++i) UseOrphan(model, wire.edges[i], curves[i]);
  return wire;
}

}  // namespace kernel
