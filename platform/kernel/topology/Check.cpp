#include "kernel/topology/Check.h"

#include "kernel/topology/Net.h"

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
    default:
      return BX::Fault::InsideOut;
  }
}
bool IsAtFace(NetFault fault) {
  return fault == NetFault::OpenLoop || fault == NetFault::NoArea || fault == NetFault::InsideOut;
}

}  // namespace

std::vector<BX_FAULT_s> CheckEdge(int edge) {
  const Model& model = TheModel();
  const Edge& record = model.Get<Edge>(edge);
  const CurvePtr curve = CurveOf(model, record);
  const int ends[2] = {record.ends[0].vertex, record.ends[1].vertex};
  const Vec3 place = ends[0] ? PointOf(model, ends[0]) : Vec3{};
  if (!curve) return {FaultAt(BX::Fault::NoCurve, edge, place)};
  const bool isOpen = ends[0] != ends[1];
  if (isOpen && SamePoint(place, PointOf(model, ends[1]))) return {FaultAt(BX::Fault::NoLength, edge, place)};
  if (record.t0 > record.t1) return {FaultAt(BX::Fault::WrongOrder, edge, place)};
  const Arc arc = ArcOf(model, edge);
  if (!(curve->ArcLength(arc.within) > kLinear)) return {FaultAt(BX::Fault::NoLength, edge, arc.Start())};
  for (int side = 0; side < 2; ++side) {
    const Vec3 p = side == 0 ? arc.Start() : arc.End();
    const double room = std::max({kLinear, record.precision, ends[side] ? model.Get<Vertex>(ends[side]).precision : 0});
    if (ends[side] && Distance(PointOf(model, ends[side]), p) > room)
      return {FaultAt(BX::Fault::VertexOffCurve, edge, p, ends[side])};
  }
  return {};
}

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
      if (isNew) faults.push_back(fault);
    }
    if (most > 0 && static_cast<int>(faults.size()) >= most) return faults;
  }
  if (!faults.empty() || !record.faces.first) return faults;

  const Net net = ReadNet(TagsOf(model, kFaces, record));
  NetChanges changes(net);
  changes.edges.assign(changes.edges.size(), true);  // so that all of it is looked at
  changes.faces.assign(changes.faces.size(), true);
  std::vector<int> faces;
  for (std::size_t i = 0; i < net.faces.size(); ++i) faces.push_back(static_cast<int>(i));
  const NetResult result = CheckNet(net, changes, faces);
  if (!result) {
    const int entity = IsAtFace(result.fault) ? net.faces[result.at].tag : net.edges[result.at].tag;
    faults.push_back(FaultAt(StateOf(result.fault), entity));
  }
  return faults;
}

}  // namespace kernel
