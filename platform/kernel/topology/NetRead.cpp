/*
 * Reads faces of one body from the model into a net whose faces, edges and vertices refer to each
 * other by index, along with the loops that touch them at an edge or a corner. Reader walks from
 * the given faces to their loops and the loops around, then flags what still has loops outside the
 * net. NetPlaces keeps the indices by tag and the tags already read, so that a net can be extended
 * again. The later functions turn net faces into arcs and patches, and take loops of a partly read
 * face from the model.
 */
#include <algorithm>
#include <cassert>
#include <set>
#include <utility>

#include "kernel/model/Call.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"

namespace kernel {
namespace {

// Call Read before Flag or FlagAll: the flags depend on which loops have been read by then.
class Reader {
 public:
  Reader(Net& net, NetPlaces& places) : net_(net), places_(places) {}

  void Read(std::span<const int> faces) {
    std::vector<int> loops;
    // The given faces get their places before any loop brings in a neighbour, so in a new net they
    // come first. ReadCopies relies on that.
    for (const int face : faces) {
      const int body = model_.Get<Face>(face).body;
      if (net_.body == 0) net_.body = body;
      Require(net_.body == body);
      if (!places_.read.contains(face)) FaceAt(face);  // one that was taken out of the net does not come back
      if (const int* place = places_.faces.Find(face)) growth_.faces.push_back(*place);
    }
    for (const int face : faces)
      for (const int loop : Items(model_, kLoops, model_.Get<Face>(face))) {
        loops.push_back(loop);
        ReadLoop(loop);
      }
    // Only loops of the given faces are listed, so reading goes one step outwards and does not
    // spread over the whole body.
    for (const int loop : loops) ReadAround(loop);
  }

  // Tells what has loops outside the net. That changes only where some were read.
  NetGrowth Flag() {
    // Edges go before vertices, because FlagVertex uses the `fixed` of edges that are in the net.
    for (const int edge : growth_.edges) FlagEdge(net_.edges[edge]);
    for (const int vertex : growth_.vertices) FlagVertex(net_.vertices[vertex]);
    for (const int face : growth_.faces) FlagFace(net_.faces[face]);
    return std::move(growth_);
  }
  void FlagAll() {
    for (Net::Edge& edge : net_.edges) FlagEdge(edge);
    for (Net::Vertex& vertex : net_.vertices) FlagVertex(vertex);
    for (Net::Face& face : net_.faces) FlagFace(face);
  }

 private:
  // The item's place in the net; a new one is filled by `fill` and counts as read.
  template <class Item, class Fill>
  int At(int tag, std::vector<Item>& items, TagNumbers& numbers, const Fill& fill) {
    if (const int* known = numbers.Find(tag)) return *known;
    Item item;
    item.tag = tag;
    fill(item);
    Note(tag);
    const int index = static_cast<int>(items.size());
    items.push_back(std::move(item));
    numbers.Add(tag, index);
    return index;
  }
  // Keeps both records of read tags alike. False for a known tag, which is how ReadLoop avoids
  // adding a loop twice.
  bool Note(int tag) {
    if (!places_.read.Add(tag)) return false;
    net_.read.push_back(tag);
    return true;
  }

  int VertexAt(int tag) {
    // No vertex becomes -1, since 0 is a valid index.
    if (tag == 0) return -1;
    return At(tag, net_.vertices, places_.vertices, [&](Net::Vertex& vertex) { vertex.point = PointOf(model_, tag); });
  }
  int EdgeAt(int tag) {
    return At(tag, net_.edges, places_.edges, [&](Net::Edge& edge) {
      const Edge& record = model_.Get<Edge>(tag);
      edge.curve = CurveOf(model_, record);
      edge.forward = record.forward, edge.t0 = record.t0, edge.t1 = record.t1;
      edge.start = VertexAt(record.ends[0].vertex), edge.end = VertexAt(record.ends[1].vertex);
    });
  }
  int FaceAt(int tag) {
    return At(tag, net_.faces, places_.faces, [&](Net::Face& face) {
      const Face& record = model_.Get<Face>(tag);
      face.surface = SurfaceOf(model_, record), face.forward = record.forward;
    });
  }

  // A newly read loop can change the flags of its edges, their ends, its own vertex and its face,
  // so these go into the growth even if the net had them before. Repeated entries do no harm, as
  // flagging just computes the same again.
  void ReadLoop(int tag) {
    if (!Note(tag)) return;
    const Loop& record = model_.Get<Loop>(tag);
    Net::Loop loop;
    loop.tag = tag;
    for (const int fin : FinsIn(model_, record)) {
      const Fin& f = model_.Get<Fin>(fin);
      const int edge = EdgeAt(f.edge);
      loop.fins.push_back({edge, f.forward});
      growth_.edges.push_back(edge);
      AddVertex(net_.edges[edge].start), AddVertex(net_.edges[edge].end);
    }
    loop.vertex = VertexAt(record.vertex);
    AddVertex(loop.vertex);
    const int face = FaceAt(record.face);
    growth_.faces.push_back(face);
    net_.faces[face].loops.push_back(std::move(loop));
  }
  void AddVertex(int vertex) {
    if (vertex >= 0) growth_.vertices.push_back(vertex);
  }

  void ReadAround(int loop) {
    for (const int fin : FinsIn(model_, model_.Get<Loop>(loop))) {
      const Edge& edge = model_.Get<Edge>(model_.Get<Fin>(fin).edge);
      ReadLoopsAt(edge);
      // The other edges at each end bring in loops that touch this one only at a corner.
      for (const auto& end : edge.ends)
        if (end.vertex)
          for (const EdgeEnd other : EndsAt(model_, model_.Get<Vertex>(end.vertex)))
            ReadLoopsAt(model_.Get<Edge>(EdgeOf(other)));
    }
  }
  void ReadLoopsAt(const Edge& edge) {
    for (const int fin : FinsOn(model_, edge)) ReadLoop(model_.Get<Fin>(fin).loop);
  }

  // An edge between loops 5 and 9 gives true as long as just one of them is read.
  bool BoundsOther(int edge) const {
    for (const int fin : FinsOn(model_, model_.Get<Edge>(edge)))
      if (!places_.read.contains(model_.Get<Fin>(fin).loop)) return true;
    return false;
  }
  void FlagEdge(Net::Edge& edge) const { edge.fixed = edge.tag && BoundsOther(edge.tag); }
  // A vertex is fixed if an edge at it was never read or bounds an unread loop. An edge that was
  // read but is no longer in the net has no flag to use, so its fins are looked up in the model.
  void FlagVertex(Net::Vertex& vertex) const {
    const auto isOutside = [&](int edge) {
      const int* known = places_.edges.Find(edge);
      return known ? net_.edges[*known].fixed : !places_.read.contains(edge) || BoundsOther(edge);
    };
    vertex.fixed = false;
    if (vertex.tag == 0) return;
    for (const EdgeEnd end : EndsAt(model_, model_.Get<Vertex>(vertex.tag)))
      vertex.fixed = vertex.fixed || isOutside(EdgeOf(end));
  }
  // One unread loop is enough to make a face not whole. A face without a tag has nothing in the
  // model and counts as whole.
  void FlagFace(Net::Face& face) const {
    face.whole = true;
    if (face.tag == 0) return;
    for (const int loop : Items(model_, kLoops, model_.Get<Face>(face.tag))) {
      face.whole = places_.read.contains(loop);
      if (!face.whole) break;
    }
  }

  const Model& model_ = TheModel();
  Net& net_;
  NetPlaces& places_;
  NetGrowth growth_;
};

template <class Item>
void Number(const std::vector<Item>& items, TagNumbers& numbers) {
  for (std::size_t i = 0; i < items.size(); ++i) numbers.Add(items[i].tag, static_cast<int>(i));
}

}  // namespace

void RefuseIndex() {
  assert(!"an item of this net");
  Refuse(BX::Error::CannotDo);
}

Net ReadNet(std::span<const int> faces) {
  const Model& model = TheModel();
  const std::uint64_t version = faces.empty() ? 0 : model.VersionOf(model.Get<Face>(faces[0]).body);
  // Each step of a drag reads what the last one did.
  static struct {
    std::uint64_t version = 0;
    std::vector<int> faces;
    Net net;
  } last;
  // The faces must also match in order, since indices in the net follow it. The caller gets a
  // copy, so its changes do not reach the kept net.
  if (version != 0 && version == last.version && std::ranges::equal(faces, last.faces)) return last.net;
  Net net;
  ExtendNet(net, faces);
  if (version != 0) last = {version, {faces.begin(), faces.end()}, net};
  return net;
}

Net ReadCopies(std::span<const int> faces) {
  Net net = ReadNet(faces);
  // Cuts off the neighbours behind the given faces. The set counts repeated faces once: 7, 7, 9
  // keep two. Edges and vertices stay, so the indices in the fins still hold.
  net.faces.resize(std::set<int>(faces.begin(), faces.end()).size());
  // The partition has to be taken before the body is set to 0.
  net.partition = TheModel().Get<Body>(net.body).partition;
  net.body = 0, net.type = BX::BodyType::Sheet;
  net.read.clear();
  const auto turnIntoCopy = [](auto& items) {
    // The old tag moves into `from`, so the copy is new to the model but still tells its origin.
    for (auto& item : items) item.from = {std::exchange(item.tag, 0)};
  };
  turnIntoCopy(net.faces), turnIntoCopy(net.edges), turnIntoCopy(net.vertices);
  for (Net::Edge& edge : net.edges) edge.fixed = false;
  for (Net::Vertex& vertex : net.vertices) vertex.fixed = false;
  for (Net::Face& face : net.faces)
    for (Net::Loop& loop : face.loops) loop.tag = 0;
  return net;
}

NetPlaces::NetPlaces(const Net& net) {
  for (const int tag : net.read) read.Add(tag);
  Number(net.vertices, vertices);
  Number(net.edges, edges);
  Number(net.faces, faces);
}

// Flags only what this reading touched; `places` must belong to this net and be kept in step with
// it between calls.
NetGrowth ExtendNet(Net& net, std::span<const int> faces, NetPlaces& places) {
  Reader reader(net, places);
  reader.Read(faces);
  return reader.Flag();
}

void ExtendNet(Net& net, std::span<const int> faces) {
  NetPlaces places(net);
  Reader reader(net, places);
  reader.Read(faces);
  reader.FlagAll();
}

// The arc runs along its curve when edge and fin agree, even if both are reversed. Edges count
// from 1 here, so edge 0 becomes 1 and stays apart from the negative numbers in BoundaryOf.
Arc ArcOf(const Net& net, const Net::Fin& fin) {
  const Net::Edge& edge = net.edges[fin.edge];
  return {edge.curve.get(), {edge.t0, edge.t1}, edge.forward == fin.forward, fin.edge + 1};
}

// Curves and surface are passed as plain pointers, so the net must keep them alive while the patch
// is used.
Patch PatchOf(const Net& net, int face) {
  const Net::Face& f = net.faces[face];
  Patch patch{f.surface.get(), f.forward, {}};
  patch.loops.reserve(f.loops.size());
  for (const Net::Loop& loop : f.loops) {
    std::vector<Arc>& arcs = patch.loops.emplace_back();
    arcs.reserve(loop.fins.size());
    for (const Net::Fin& fin : loop.fins) arcs.push_back(ArcOf(net, fin));
  }
  return patch;
}

// `read` may be null for a whole face only.
Boundary BoundaryOf(const Net& net, int face, const TagSet& read) {
  const Net::Face& f = net.faces[face];
  if (f.whole) return Boundary::Of(PatchOf(net, face));

  const Model& model = TheModel();
  const auto unreadArc = [&model](int edge, const Fin& fin) {
    Arc arc = ArcOf(model, edge, fin.forward);
    arc.edge = -edge;
    return arc;
  };
  // Up to 64 loops are gathered at once. At the 65th the count passes the limit, `all` is dropped,
  // and arcs are fetched by box on demand.
  constexpr int kFew = 64;
  int loops = 0;
  Patch all = PatchOf(net, face);
  for (const int loop : Items(model, kLoops, model.Get<Face>(f.tag))) {
    if (++loops > kFew) break;
    if (read->contains(loop)) continue;
    std::vector<Arc>& arcs = all.loops.emplace_back();
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
      const Fin& record = model.Get<Fin>(fin);
      arcs.push_back(unreadArc(record.edge, record));
    }
  }
  if (loops <= kFew) return Boundary::Of(all);

  const Boundary own = Boundary::Of(PatchOf(net, face));
  // Curves in the net may reach beyond the face's box in the model, so their bounds are added.
  Box reach = Nearby::Of(net.body).BoxOf(f.tag);
  for (const Arc& arc : own.near(own.reach)) reach.Add(arc.curve->Bounds(arc.within));
  return {[own, &model, unreadArc, read, tag = f.tag](const Box& box) {
            std::vector<Arc> arcs = own.near(box);
            for (const int edge : EdgesNear(tag, box))
              for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
                const Fin& record = model.Get<Fin>(fin);
                // Read loops are left to the net, even if it has since dropped them. The face is
                // compared because an edge also has fins of its neighbours.
                if (!read->contains(record.loop) && FaceOf(model, record) == tag)
                  arcs.push_back(unreadArc(edge, record));
              }
            return arcs;
          },
          reach};
}

bool Contains(const Net& net, int face, const Vec3& point) {
  const Net::Face& f = net.faces[face];
  const TagSet read = f.whole ? nullptr : ReadTags(net);  // of a whole one there is nothing else to read
  return bool(HoldingOf(*f.surface, f.forward, BoundaryOf(net, face, read), point));
}

}  // namespace kernel
