/*
 * Copies, sweeps, thickens and trims sheet bodies. Apart from ConnectedSets, which just walks the
 * model, each operation reads faces with their edges and vertices into a Net, changes that, and
 * writes it back with Commit. Within a net, items refer to each other by index, with -1 for no
 * vertex; new items get their tags from Commit, so tags are collected after it. Thickening runs
 * through two helpers: Lifter moves one edge along the normals, and Thickener puts the moved edges
 * together to a closed solid.
 */
#include "kernel/operations/Sheet.h"

#include <map>
#include <set>

#include "kernel/model/Call.h"
#include "kernel/operations/Pieces.h"
#include "kernel/topology/Net.h"

namespace kernel {
namespace {

// All faces, edges and vertices of a body without solid parts.
Net ReadBody(int body) {
  const Model& model = TheModel();
  const Body& record = model.Get<Body>(body);
  // Starts from what the faces reach and then adds the rest, which is loose vertices and edges
  // without faces.
  Net net = ReadNet(TagsOf(model, kFaces, record));
  // Set here so that the net has its body even when there are no faces to read.
  net.body = body;
  const std::set<int> read(net.read.begin(), net.read.end());
  // From the tag of a vertex to its index. Loose vertices must be entered before the edges, which
  // look up their ends here.
  std::map<int, int> numbers;
  for (std::size_t i = 0; i < net.vertices.size(); ++i) numbers[net.vertices[i].tag] = static_cast<int>(i);
  const auto add = [&](auto& items, auto item) {
    net.read.push_back(item.tag);
    items.push_back(std::move(item));
    return static_cast<int>(items.size()) - 1;
  };
  for (const int vertex : Items(model, kVertices, record))
    if (!read.contains(vertex))
      numbers[vertex] = add(net.vertices, Net::Vertex{.tag = vertex, .point = PointOf(model, vertex)});
  for (const int edge : Items(model, kEdges, record)) {
    if (read.contains(edge)) continue;
    const Edge& e = model.Get<Edge>(edge);
    const auto at = [&](int side) { return e.ends[side].vertex ? numbers.at(e.ends[side].vertex) : -1; };
    add(net.edges, Net::Edge{.tag = edge,
                             .curve = CurveOf(model, e),
                             .forward = e.forward,
                             .t0 = e.t0,
                             .t1 = e.t1,
                             .start = at(0),
                             .end = at(1),
                             .wire = true});
  }
  return net;
}

int AddVertex(Net& net, const Vec3& p) {
  net.vertices.push_back({.point = p});
  return static_cast<int>(net.vertices.size()) - 1;
}
// The direction has unit length, so the parameter at the far end is the distance. The two vertices
// must lie apart, or there is no direction.
int AddLine(Net& net, int from, int to) {
  const Vec3 a = net.vertices[from].point, b = net.vertices[to].point;
  net.edges.push_back({.curve = MakeLine(a, Unit(b - a)), .t1 = Distance(a, b), .start = from, .end = to});
  return static_cast<int>(net.edges.size()) - 1;
}
// Takes the parameter range and the direction from the other edge, so the given curve must run
// through the same parameters as the old one. Tag 0 marks the edge as new.
int AddEdge(Net& net, const Net::Edge& like, CurvePtr curve, int start, int end) {
  Net::Edge edge = like;
  edge.tag = 0, edge.fixed = false, edge.wire = false, edge.from.clear();
  edge.curve = std::move(curve), edge.start = start, edge.end = end;
  net.edges.push_back(std::move(edge));
  return static_cast<int>(net.edges.size()) - 1;
}

// Between an edge and its moved copy, with the sides from the one to the other where the edge has ends. Seen against
// the normal the first edge runs with the face on its left.
void AddWall(Net& net, SurfacePtr surface, int first, int second, const int sides[2], const Vec3& up) {
  Require(surface != nullptr, BX::Error::CannotDo);
  const Arc arc = ArcOf(net, {first, true});
  const double t = arc.within.Middle();
  // With the edge along x and the path along z, the wall looks towards -y. The surface may have
  // its own normal on either side, so the two are compared at the middle of the edge to set the
  // sense of the face.
  const Vec3 normal = Cross(arc.Tangent(t), up);
  Net::Face face;
  face.forward = Dot(surface->Normal(surface->Nearest(arc.curve->Point(t))), normal) > 0;
  face.surface = std::move(surface);
  // A ring has no ends to join by sides: the wall is then a band with two loops that run opposite
  // ways. Otherwise one loop goes along the first edge, up the side at its end, back along the
  // second and down the side at its start.
  if (sides[0] < 0) {
    face.loops = {{.fins = {{first, true}}}, {.fins = {{second, false}}}};
  } else {
    face.loops = {{.fins = {{first, true}, {sides[1], true}, {second, false}, {sides[0], false}}}};
  }
  net.faces.push_back(std::move(face));
}

void Commit(Net& net) { Require(bool(CommitNet(net)), BX::Error::CannotDo); }

// The places at a distance along the normals of a surface beside an edge, and the wall that the normals draw. Known
// where the normals stay parallel, round an axis, and along a round wall that is cut aslant.
class Lifter {
 public:
  // Compares the normal at the start with those at four more places on the edge, to find which of
  // the three known cases holds. If none does, the edge cannot be lifted and the whole operation
  // is refused.
  Lifter(const CurvePtr& curve, const Interval& within, const Patch& face) : curve_(curve), within_(within) {
    const auto normalAt = [&](double share) { return face.NormalAt(curve->Point(within.At(share))); };
    normal_ = normalAt(0);
    if (const Circle* circle = As<Circle>(curve)) frame_ = &circle->frame;
    if (const Ellipse* ellipse = As<Ellipse>(curve); ellipse && As<Cylinder>(face.surface)) {
      isOval_ = true;
      // At 0 and a quarter turn, the ends of the long and the short radius.
      for (int i = 0; i < 2; ++i) ovalNormals_[i] = face.NormalAt(ellipse->Point(i * kPi / 2));
    }
    for (const double share : {0.27, 0.5, 0.81, 1.0}) {
      const Vec3 normal = normalAt(share);
      isParallel_ = isParallel_ && Distance(normal, normal_) < 1e-10;
      // Round means that the normal keeps its shares away from, round and along the axis while it
      // turns with the circle, as on a cone or a sphere cut square to the axis.
      isRound_ = isRound_ && frame_ && Distance(Split(within.At(share), normal), Split(within.low, normal_)) < 1e-10;
    }
    split_ = frame_ ? Split(within.low, normal_) : Vec3{};
    start_ = curve->Point(within.low);
    Require(isParallel_ || isRound_ || isOval_, BX::Error::CannotDo);
  }

  // The moved curve keeps the parameters of the old one, so that the edge can go on with its t0
  // and t1.
  CurvePtr At(double distance) const {
    if (distance == 0) return curve_;
    if (isParallel_) return curve_->Transformed(Transform::Translation(distance * normal_));
    if (isOval_) return OvalAt(distance);
    // The outward share of the normal changes the radius, the share along the axis moves the
    // centre. With radius 5, shares 0.6 and 0.8 and distance 10, the circle gets radius 11 and
    // moves by 8. The share round the axis is 0, since the normal of a face stands square to a
    // circle lying in it. Inwards the radius may shrink to nothing, which is refused.
    const double radius = As<Circle>(curve_)->radius + distance * split_.x;
    Require(radius > kLinear, BX::Error::CannotDo);
    return MakeCircle(frame_->MovedTo(frame_->At(0, 0, distance * split_.z)), radius);
  }
  // Between the places at two distances.
  SurfacePtr Wall(double front, double back) const {
    if (isParallel_) return MakeSwept(curve_, normal_);
    if (isOval_) return MakeRuled(*At(front), within_, *At(back), within_);
    // The line along the first normal, spun round the axis: flat where the normals point straight
    // out, a cone where they lean.
    return MakeSpun(MakeLine(start_, normal_), frame_->origin, frame_->z);
  }

 private:
  // Away from the axis, round it, along it.
  Vec3 Split(double t, const Vec3& normal) const {
    const Vec3 out = frame_->Around(t);
    return {Dot(normal, out), Dot(normal, Cross(frame_->z, out)), Dot(normal, frame_->z)};
  }
  // The normals of the cylinder turn evenly along the ellipse, so that its radii just grow by them.
  CurvePtr OvalAt(double distance) const {
    const Ellipse& old = *As<Ellipse>(curve_);
    // The normal at t is the first one times cos t plus the second times sin t, just as the
    // ellipse is made from its two radii. Adding the distance to each radius therefore moves every
    // point along its own normal.
    const Vec3 major = old.major * old.frame.x + distance * ovalNormals_[0];
    const Vec3 minor = old.minor * old.frame.y + distance * ovalNormals_[1];
    // The short radius is that of the cylinder: with radius 2, a distance of -2 or beyond would
    // reach the axis or turn the ellipse inside out.
    Require(Dot(minor, old.frame.y) > kLinear, BX::Error::CannotDo);
    return MakeEllipse({old.frame.origin, Cross(major, minor), major}, Length(major), Length(minor));
  }

  const CurvePtr curve_;
  const Interval within_;
  // Points into the circle that curve_ holds; null for other curves.
  const Frame* frame_ = nullptr;
  Vec3 normal_, split_, start_, ovalNormals_[2];  // the last where the ellipse is farthest from its middle, and nearest
  // A circle in a plane is both parallel and round; At and Wall ask for parallel first.
  bool isParallel_ = true, isRound_ = true, isOval_ = false;
};

// A sheet and its two offsets, in one net.
class Thickener {
 public:
  // Both distances count along the face normals, so the one behind is negative: front 3 and back 2
  // become 3 and -2.
  Thickener(int body, double front, double back) : net_(ReadBody(body)), distances_{front, -back} {}

  void Run() {
    Require(!net_.faces.empty(), BX::Error::CannotDo);
    // The sheet as it was. All lifting starts from this copy, because net_ already gets moved
    // curves and points while other faces still need the old ones. Indices of old items agree in
    // both.
    const Net sheet = net_;
    // -1 stands for not lifted yet.
    vertices_.resize(sheet.vertices.size(), {-1, -1});
    edges_.resize(sheet.edges.size(), {-1, -1});
    // The sheet's own faces, edges and vertices become the front.
    for (std::size_t i = 0; i < sheet.faces.size(); ++i)
      for (const Net::Loop& loop : sheet.faces[i].loops)
        for (const Net::Fin& fin : loop.fins) Lift(sheet, static_cast<int>(i), fin.edge);
    // Needs the edges behind, which Lift must have made for all faces. The walls come last, as
    // only then is it known how many fins use each edge.
    for (std::size_t i = 0; i < sheet.faces.size(); ++i) AddSides(sheet.faces[i], static_cast<int>(i));
    AddWalls(sheet);

    Model& model = TheModel();
    model.Modify<Body>(net_.body).type = BX::BodyType::Solid;
    Commit(net_);
  }

 private:
  void Lift(const Net& sheet, int face, int edge) {
    const Net::Edge& old = sheet.edges[edge];
    const Patch patch = PatchOf(sheet, face);
    // Counts fins, so a seam that one face uses twice is not taken for an open edge.
    ++uses_[edge];
    const Lifter lifter(old.curve, {old.t0, old.t1}, patch);
    const CurvePtr front = lifter.At(distances_[0]), back = lifter.At(distances_[1]);
    Require(front && back, BX::Error::CannotDo);
    const Arc moved{front.get(), {old.t0, old.t1}, old.forward, 0};
    // Lifted before, from another fin: only the ends are compared. Two flat faces at a right
    // angle, lifted by 1 in front, would take their common edge to places about 1.41 apart, and
    // are refused.
    if (edges_[edge][1] >= 0) {
      // The second face must lift the edge to the same place.
      Require(SamePoint(moved.Start(), ArcOf(net_, {edge, true}).Start()) &&
                  SamePoint(moved.End(), ArcOf(net_, {edge, true}).End()),
              BX::Error::CannotDo);
      return;
    }
    // The first fin to reach the edge draws the wall; AddWalls uses it only if the edge stays
    // open.
    if (!walls_.contains(edge)) walls_[edge] = lifter.Wall(distances_[0], distances_[1]);
    const auto lifted = [&](int vertex, bool atStart) {
      if (vertex < 0) return std::array{-1, -1};
      const Arc behind{back.get(), {old.t0, old.t1}, old.forward, 0};
      const Vec3 p = atStart ? moved.Start() : moved.End(), q = atStart ? behind.Start() : behind.End();
      // The first edge to reach a vertex moves it to the front and adds its partner behind. Later
      // edges must arrive at the same front place.
      if (vertices_[vertex][1] < 0) {
        net_.vertices[vertex].point = p;
        vertices_[vertex] = {vertex, AddVertex(net_, q)};
      }
      Require(SamePoint(net_.vertices[vertex].point, p), BX::Error::CannotDo);
      return vertices_[vertex];
    };
    const auto start = lifted(old.start, true), end = lifted(old.end, false);
    // The old edge becomes the front one and keeps its index; only the one behind is new.
    net_.edges[edge].curve = front;
    edges_[edge] = {edge, AddEdge(net_, old, back, start[1], end[1])};
  }

  void AddSides(const Net::Face& old, int index) {
    Net::Face behind;
    // An offset goes along the normal of the surface, which is opposite to that of the face if the
    // face is not forward. There a front distance of 3 becomes an offset of -3.
    const double sense = old.forward ? 1 : -1;
    behind.surface = distances_[1] == 0 ? old.surface : MakeOffset(old.surface, sense * distances_[1]);
    // Looks the other way than the front, so that the solid lies between the two.
    behind.forward = !old.forward;
    if (distances_[0] != 0) net_.faces[index].surface = MakeOffset(old.surface, sense * distances_[0]);
    Require(behind.surface && net_.faces[index].surface, BX::Error::CannotDo);
    for (const Net::Loop& loop : old.loops) {
      Require(!loop.fins.empty(), BX::Error::CannotDo);  // an apex has no normal
      Net::Loop turned;
      // Putting each fin first reverses the order: a, b, c become c, b, a, each turned and moved
      // to its edge behind. This keeps the face on the left of its fins.
      for (const Net::Fin& fin : loop.fins)
        turned.fins.insert(turned.fins.begin(), {edges_[fin.edge][1], !fin.forward});
      behind.loops.push_back(std::move(turned));
    }
    net_.faces.push_back(std::move(behind));
  }

  // Along each open edge.
  void AddWalls(const Net& sheet) {
    std::map<int, int> sides;  // by vertex, from the front to the back
    // Two walls that meet at a vertex must share one line there, or the solid would be open along
    // it. The line is made when first asked for.
    const auto sideAt = [&](int vertex) {
      if (vertex < 0) return -1;
      const auto known = sides.find(vertex);
      if (known != sides.end()) return known->second;
      return sides[vertex] = AddLine(net_, vertices_[vertex][0], vertices_[vertex][1]);
    };
    for (const Net::Face& face : sheet.faces)
      for (const Net::Loop& loop : face.loops)
        for (const Net::Fin& fin : loop.fins) {
          // Edges with more than one fin lie inside the sheet and need no wall.
          if (uses_[fin.edge] != 1) continue;
          const Net::Edge& old = sheet.edges[fin.edge];
          const Arc arc = ArcOf(sheet, fin);
          const double t = arc.within.Middle();
          const Vec3 up = Patch{face.surface.get(), face.forward, {}}.NormalAt(arc.curve->Point(t));
          // The wall looks away from the sheet, which lies to the left of the fin.
          const Vec3 outwards = Cross(arc.Tangent(t), up);
          Net::Face wall;
          wall.surface = walls_[fin.edge];
          Require(wall.surface != nullptr, BX::Error::CannotDo);
          wall.forward = Dot(wall.surface->Normal(wall.surface->Nearest(arc.curve->Point(t))), outwards) > 0;
          // The wall uses the front edge against the fin of the front face, and the back edge
          // against that of the face behind, so each of these edges is used once each way.
          const int front = edges_[fin.edge][0], back = edges_[fin.edge][1];
          if (old.start < 0) {
            wall.loops = {{.fins = {{front, !fin.forward}}}, {.fins = {{back, fin.forward}}}};
          } else {
            // Start and end as the fin runs, not as the edge does.
            const int from = sideAt(fin.forward ? old.start : old.end), to = sideAt(fin.forward ? old.end : old.start);
            wall.loops = {{.fins = {{front, !fin.forward}, {from, true}, {back, fin.forward}, {to, false}}}};
          }
          net_.faces.push_back(std::move(wall));
        }
  }

  Net net_;
  const double distances_[2];                         // along the normals
  std::vector<std::array<int, 2>> vertices_, edges_;  // in front and behind
  std::map<int, int> uses_;                           // of edges, by faces
  std::map<int, SurfacePtr> walls_;
};

// Edges that meet head on would give walls which look to opposite sides. Tells for each edge whether its wall must be
// turned for them to make one sheet; where more than two meet, there is none.
std::vector<bool> FindTurnedWalls(const Net& wire) {
  struct End {
    int edge;
    bool isStart;
  };
  std::map<int, std::vector<End>> ends;  // by vertex
  const int count = static_cast<int>(wire.edges.size());
  for (int i = 0; i < count; ++i) {
    // Rings without vertices are gathered under -1, which the walk below leaves out.
    ends[wire.edges[i].start].push_back({i, true});
    ends[wire.edges[i].end].push_back({i, false});
  }
  std::vector<bool> turned(count), seen(count);
  // The first edge of each chain keeps its side, and the others follow from it.
  for (int first = 0; first < count; ++first) {
    if (seen[first]) continue;
    std::vector<int> open = {first};
    seen[first] = true;
    while (!open.empty()) {
      const int edge = open.back();
      open.pop_back();
      for (const bool isStart : {true, false}) {
        const int vertex = isStart ? wire.edges[edge].start : wire.edges[edge].end;
        // Nothing passes through a free end or a branch, so what lies beyond a branch may settle
        // its side on its own.
        if (vertex < 0 || ends[vertex].size() != 2) continue;
        for (const End& other : ends[vertex]) {
          if (seen[other.edge]) continue;
          seen[other.edge] = true;
          // Edges that meet start to end agree; two starts or two ends at one vertex call for
          // opposite turns. If edges 0 and 1 both end at a vertex and 0 is not turned, 1 is.
          turned[other.edge] = turned[edge] != (other.isStart == isStart);
          open.push_back(other.edge);
        }
      }
    }
  }
  return turned;
}

// Turning the normal alone would put the face on the wrong side of its fins, so the loops are run
// backwards as well.
void TurnRound(Net::Face& face) {
  face.forward = !face.forward;
  for (Net::Loop& loop : face.loops) {
    std::ranges::reverse(loop.fins);
    for (Net::Fin& fin : loop.fins) fin.forward = !fin.forward;
  }
}

}  // namespace

SheetCopy CopyAsSheet(std::span<const int> faces) {
  Require(!faces.empty());
  Net net = ReadCopies(faces);

  SheetCopy copy;
  std::vector<int> sources;
  // Noted before Commit, by index, to be paired with the new tags afterwards.
  for (const Net::Edge& edge : net.edges) sources.push_back(edge.from[0]);
  std::vector<int> faceSources;
  for (const Net::Face& face : net.faces) faceSources.push_back(face.from[0]);
  Commit(net);
  copy.body = net.body;
  for (std::size_t i = 0; i < net.faces.size(); ++i) copy.faces.push_back({faceSources[i], net.faces[i].tag});
  // Edges that have no tag after Commit get no pair.
  for (std::size_t i = 0; i < net.edges.size(); ++i)
    if (net.edges[i].tag) copy.edges.push_back({sources[i], net.edges[i].tag});
  return copy;
}

std::vector<std::vector<int>> ConnectedSets(std::span<const int> faces) {
  const Model& model = TheModel();
  // Given faces that belong to no set yet. Taking a face out both claims it and keeps the walk
  // from entering it again. Other faces are never entered, so two that hang together only through
  // a face not given end up in separate sets.
  std::set<int> left(faces.begin(), faces.end());
  std::vector<std::vector<int>> sets;
  for (const int first : faces) {
    if (!left.erase(first)) continue;
    std::set<int> found = {first};
    std::vector<int> open = {first};
    while (!open.empty()) {
      const int face = open.back();
      open.pop_back();
      for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
        for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
          for (const int other : FinsOn(model, model.Get<Edge>(model.Get<Fin>(fin).edge))) {
            const int next = FaceOf(model, model.Get<Fin>(other));
            if (left.erase(next)) found.insert(next), open.push_back(next);
          }
    }
    std::vector<int>& set = sets.emplace_back();
    // Puts the set in the order given; a face listed twice appears once.
    for (const int face : faces)
      if (found.erase(face)) set.push_back(face);
  }
  return sets;
}

std::vector<TagPair> SweepWire(int body, const Vec3& path) {
  Net net = ReadBody(body);
  // Every edge must be free to take a face, so a body that already has faces is refused, as is a
  // path too short to draw any.
  Require(net.faces.empty() && !net.edges.empty() && Length(path) > kLinear, BX::Error::CannotDo);
  const Transform shift = Transform::Translation(path);
  // Counted beforehand, since the net grows in the loops below.
  const std::size_t edges = net.edges.size(), vertices = net.vertices.size();
  const std::vector<bool> turned = FindTurnedWalls(net);
  std::vector<int> far, laterals;
  // One far vertex and one side line for each vertex, with the same index in both lists, so that
  // walls which meet there share the line.
  for (std::size_t i = 0; i < vertices; ++i) {
    far.push_back(AddVertex(net, net.vertices[i].point + path));
    laterals.push_back(AddLine(net, static_cast<int>(i), far.back()));
  }
  for (std::size_t i = 0; i < edges; ++i) {
    // A copy, since adding edges can move the stored ones.
    const Net::Edge base = net.edges[i];
    Require(base.curve != nullptr, BX::Error::CannotDo);
    const auto at = [&](const std::vector<int>& of, int vertex) { return vertex < 0 ? -1 : of[vertex]; };
    const int top = AddEdge(net, base, base.curve->Transformed(shift), at(far, base.start), at(far, base.end));
    const int sides[2] = {at(laterals, base.start), at(laterals, base.end)};
    // Adds exactly one face per edge to a net that had none, so face i belongs to edge i. The
    // pairs at the end rely on this.
    AddWall(net, MakeSwept(base.curve, Unit(path)), static_cast<int>(i), top, sides, path);
    if (turned[i]) TurnRound(net.faces.back());
    // It bounds a face now.
    net.edges[i].wire = false;
  }
  Commit(net);
  std::vector<TagPair> pairs;
  for (std::size_t i = 0; i < edges; ++i) pairs.push_back({net.edges[i].tag, net.faces[i].tag});
  return pairs;
}

void ThickenSheet(int body, double front, double back) {
  // One distance may be 0, and that side then keeps its surface, but together they must exceed the
  // tolerance.
  Require(front >= 0 && back >= 0 && front + back > kLinear && std::isfinite(front + back));
  Require(TheModel().Get<Body>(body).type == BX::BodyType::Sheet, BX::Error::CannotDo);
  Thickener(body, front, back).Run();
}

std::vector<int> DeleteFromSheet(std::span<const int> faces) {
  if (faces.empty()) return {};
  const Model& model = TheModel();
  Net net = ReadNet(faces);
  // Taken before anything changes, for TakeOutParts to compare with.
  const std::vector<Piece> before = PiecesOf(net.body);
  // Taking a face off a solid region would leave it open.
  for (const int region : Items(model, kRegions, model.Get<Body>(net.body)))
    Require(!model.Get<Region>(region).solid, BX::Error::CannotDo);
  const std::set<int> gone(faces.begin(), faces.end());
  // The given faces stand first in the net, followed by others that were read with them. The set
  // counts distinct ones: 7, 7 and 9 remove two.
  net.faces.erase(net.faces.begin(), net.faces.begin() + static_cast<std::ptrdiff_t>(gone.size()));
  std::set<int> used;
  for (const Net::Face& face : net.faces)
    for (const Net::Loop& loop : face.loops)
      for (const Net::Fin& fin : loop.fins) used.insert(fin.edge);
  // An edge that no remaining face uses is kept as a wire. Fixed edges are left as they are.
  for (std::size_t i = 0; i < net.edges.size(); ++i)
    if (!net.edges[i].fixed && !used.contains(static_cast<int>(i))) net.edges[i].wire = true;
  Commit(net);
  if (!model.Get<Body>(net.body).faces.first) return {};  // its wires stay together
  return TakeOutParts(net.body, before);
}

void DeleteHoles(std::span<const int> loops) {
  const Model& model = TheModel();
  // Grouped so that a face with several holes is read and written once. All loops are checked
  // before the first face changes.
  std::map<int, std::set<int>> holes;  // by face
  for (const int loop : loops) {
    holes[model.Get<Loop>(loop).face].insert(loop);
    const int type = TypeOfLoop(model, loop);
    Require(type == BX::LoopType::Inner || type == BX::LoopType::Vertex, BX::Error::CannotDo);
  }
  for (const auto& [face, own] : holes) {
    Net net = ReadNet({&face, 1});
    // The face whose holes go is the first in its net; those after it are read along with it.
    std::erase_if(net.faces[0].loops, [&](const Net::Loop& loop) { return own.contains(loop.tag); });
    // A face that fills a hole goes on using its edges: then the sheet would cover itself.
    for (std::size_t i = 1; i < net.faces.size(); ++i)
      for (const Net::Loop& loop : net.faces[i].loops)
        for (const Net::Fin& fin : loop.fins)
          for (const int other : FinsOn(model, model.Get<Edge>(net.edges[fin.edge].tag)))
            Require(!own.contains(model.Get<Fin>(other).loop), BX::Error::CannotDo);
    Commit(net);
  }
}

}  // namespace kernel
