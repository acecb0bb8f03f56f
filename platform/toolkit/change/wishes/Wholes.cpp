#include "toolkit/change/wishes/Wholes.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "kernel/model/Call.h"
#include "kernel/operations/Imprint.h"
#include "kernel/operations/Redundant.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Clusters.h"
#include "toolkit/change/reading/Objection.h"
#include "toolkit/change/wishes/ItemFates.h"
#include "toolkit/change/wishes/PiecesOfFace.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

std::vector<int> FacesOn(int edge) {
  const Model& model = TheModel();
  std::vector<int> faces;
  for (const int fin : FinsOn(model, model.Get<Edge>(edge))) faces.push_back(FaceOf(model, model.Get<Fin>(fin)));
  return faces;
}

// Whether it lies between two pieces of one face.
bool PartsPieces(int edge) {
  if (!IsRedundantEdge(edge)) return false;
  const std::vector<int> sides = FacesOn(edge);
  return sides[0] != sides[1] && StandAlike(sides[0], sides[1]);
}

// Where a round face that closes meets itself, from rim to rim. We need no such edge, but other systems do.
bool IsSeam(int edge) {
  const Model& model = TheModel();
  const std::vector<int> sides = FacesOn(edge);
  if (sides.size() != 2 || sides[0] != sides[1] || As<Plane>(SurfaceOf(model, model.Get<Face>(sides[0])))) return false;
  const auto endsAtOther = [&](const Edge::End& end) {
    if (end.vertex)
      for (const EdgeEnd other : EndsAt(model, model.Get<Vertex>(end.vertex)))
        if (EdgeOf(other) != edge) return true;
    return false;
  };
  return std::ranges::all_of(model.Get<Edge>(edge).ends, endsAtOther);
}

// What parts round faces, or closes them, for nothing.
template <class Faces>
std::set<int> LinesOn(const Faces& faces, bool (*isOne)(int)) {
  const Model& model = TheModel();
  std::set<int> lines;
  for (const int face : faces) {
    if (As<Plane>(SurfaceOf(model, model.Get<Face>(face)))) continue;
    for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
      for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
        if (const int edge = model.Get<Fin>(fin).edge; isOne(edge)) lines.insert(edge);
  }
  return lines;
}
bool IsNeedless(int edge) { return IsSeam(edge) || PartsPieces(edge); }

// Those of the faces and of their neighbours, and what ends at these: between them it may part what lies beyond. Who
// has parted one round face so has parted all, and any may be reached.
std::set<int> EdgesAround(std::span<const int> faces) {
  const Model& model = TheModel();
  std::set<int> edges;
  for (const Net::Face& face : ReadShape(faces).faces)
    for (const int loop : Items(model, kLoops, model.Get<Face>(face.tag)))
      for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
        const int edge = model.Get<Fin>(fin).edge;
        edges.insert(edge);
        for (const Edge::End& end : model.Get<Edge>(edge).ends)
          if (end.vertex)
            for (const EdgeEnd other : EndsAt(model, model.Get<Vertex>(end.vertex))) edges.insert(EdgeOf(other));
      }
  std::set<int> beside;
  for (const int edge : edges)
    for (const int face : FacesOn(edge)) beside.insert(face);
  if (LinesOn(beside, IsNeedless).empty()) return edges;
  edges.merge(LinesOn(Items(model, kFaces, model.Get<Body>(model.Get<Face>(faces[0]).body)), IsNeedless));
  return edges;
}

// What parts the faces and edges of a body for nothing is taken out for the time of a change, which is then written to
// the body as it was: so all that went with it is still there.
class Wholes {
 public:
  Wholes(const std::set<int>& edges, const std::function<bool(int, int)>& mayJoin) {
    const Model& model = TheModel();
    std::set<int> near;
    Clusters clusters;
    for (const int edge : edges) {
      const std::vector<int> sides = FacesOn(edge);
      const std::size_t before = spare_.size();
      for (const Edge::End& end : model.Get<Edge>(edge).ends)
        if (end.vertex && IsRedundantVertex(end.vertex)) spare_.insert(end.vertex);
      if (IsNeedless(edge) && mayJoin(sides[0], sides[1])) {
        spare_.insert(edge);
        clusters.Join(sides[0], sides[1]);
      }
      if (spare_.size() > before) near.insert(sides.begin(), sides.end());
    }
    if (spare_.empty()) return;
    near_.assign(near.begin(), near.end());
    before_ = ReadShape(near_);
    sides_ = SidesOf(before_);
    std::map<int, Group> groups;
    for (std::size_t i = 0; i < near_.size(); ++i) groups[clusters.Of(near_[i])].pieces.push_back(static_cast<int>(i));
    for (std::size_t i = 0; i < before_.edges.size(); ++i)
      if (spare_.contains(before_.edges[i].tag))
        groups[clusters.Of(before_.faces[sides_[i].left].tag)].seams.push_back(static_cast<int>(i));
    for (auto& [leader, group] : groups)
      if (!group.seams.empty()) groups_.push_back(std::move(group));
  }

  bool IsEmpty() const { return spare_.empty(); }
  std::vector<Event> Join() {
    std::vector<Event> events = DeleteRedundant(std::vector<int>(spare_.begin(), spare_.end()));
    for (const Event& event : events)
      if (event.kind == EventKind::Merged)
        for (const int tag : event.before) joined_.Join(tag, event.after[0]), wasJoined_.insert(tag);
    return events;
  }

  // All that has become of the body.
  void ReadOutcome(const Tracker& told) {
    reached_.insert(near_.begin(), near_.end());
    for (const Event& event : told.Events()) {
      if (event.entityClass == BX_CLASS_face)
        for (const std::vector<int>* faces : {&event.before, &event.after})
          reached_.insert(faces->begin(), faces->end());
      for (const int tag : event.after)
        for (const int source : event.before)
          if (source != tag) sources_[tag].push_back(source);
    }
    now_ = ReadShape(LiveOf(reached_));
  }

  std::vector<Event> Write(const WholeChange& change) {
    for (const Net::Edge& edge : now_.edges) names_.insert(edge.tag);
    for (const Net::Vertex& vertex : now_.vertices) names_.insert(vertex.tag);
    std::unordered_map<int, std::vector<int>> parts;  // by what they came from
    for (std::size_t i = 0; i < now_.faces.size(); ++i) {
      const int face = static_cast<int>(i), tag = now_.faces[i].tag;
      parts[tag].push_back(face);
      if (const auto sources = sources_.find(tag); sources != sources_.end())
        for (const int source : sources->second) parts[source].push_back(face);
    }
    for (const Group& group : groups_) {
      std::set<int> own;
      for (const int piece : group.pieces)
        if (const auto found = parts.find(before_.faces[piece].tag); found != parts.end())
          own.insert(found->second.begin(), found->second.end());
      if (!own.empty()) Part(group, {own.begin(), own.end()}, change);
    }
    PartEdges();
    NameOthers();
    const Net old = ReadShape(LiveOf(reached_));
    now_.read = old.read;
    const std::set<int> items = ItemsOf(old.read);
    NetResult result = CommitNet(now_);
    Require(bool(result), KYM::Error::BadResult, "the pieces of a face do not part again");
    DropSpent(items);
    return std::move(result.events);
  }

 private:
  // The pieces of one face and the edges between them, by their places in the net.
  struct Group {
    std::vector<int> pieces, seams;
  };

  static std::vector<int> LiveOf(const std::set<int>& faces) {
    std::vector<int> live;
    std::ranges::copy_if(faces, std::back_inserter(live), [](int face) { return TheModel().IsLive(face); });
    return live;
  }

  void Part(const Group& group, std::vector<int> parts, const WholeChange& change) {
    PiecesOfFace old(before_, group.pieces, group.seams);
    std::vector<Transform> ways;
    for (const int piece : group.pieces)
      if (const auto motion = change.motionOf ? change.motionOf(before_.faces[piece].tag) : std::nullopt)
        ways.push_back(*motion);
    old.Follow(now_, parts, ways);
    std::vector<int> unnamed;  // edges along the seams
    for (std::size_t i = 0; i < group.seams.size(); ++i) Cut(parts, old, static_cast<int>(i), group.seams[i], unnamed);

    // Each piece goes on in the first part that lies where it did. What others have run over is one with the rest.
    std::set<int> left(group.pieces.begin(), group.pieces.end());
    for (const int part : parts) {
      const int piece = PieceOf(part, group.pieces, old), tag = before_.faces[piece].tag;
      const bool isFirst = left.erase(piece) > 0;
      now_.faces[part].tag = isFirst ? tag : 0;
      now_.faces[part].from = isFirst ? std::vector<int>() : std::vector{tag};
    }
    for (const int piece : left) now_.faces[parts[0]].from.push_back(before_.faces[piece].tag);
  }

  // That which had most of the edges round a part, else that which lay there.
  int PieceOf(int part, const std::vector<int>& pieces, const PiecesOfFace& old) const {
    const auto edgesOf = [this](const Net& net, int face) {
      std::set<int> edges;
      for (const Net::Loop& loop : net.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          if (const int tag = net.edges[fin.edge].tag; tag && !wasJoined_.contains(tag)) edges.insert(tag);
      return edges;
    };
    const std::set<int> own = edgesOf(now_, part);
    std::ptrdiff_t most = 0;
    int best = -1;
    for (const int piece : pieces) {
      const std::set<int> its = edgesOf(before_, piece);
      const auto common = std::ranges::count_if(own, [&](int tag) { return its.contains(tag); });
      if (common >= most) best = common > most ? piece : -1, most = common;
    }
    if (best >= 0) return best;
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(now_, part));
    return pieces[inside ? old.At(*inside) : 0];
  }

  // One line may have parted a face in several places, each with a seam of its own.
  void Cut(std::vector<int>& parts, const PiecesOfFace& old, int number, int seam, std::vector<int>& unnamed) {
    CurvePtr line;
    for (std::size_t i = 0; i < parts.size(); ++i) {
      const std::optional<PiecesOfFace::Seam> held = BetweenCorners(seam, *now_.faces[parts[i]].surface);
      const auto [curve, places] = held ? *held : old.SeamOver(now_, parts[i], number);
      if (curve) line = curve;
      for (const Interval& within : places) {
        const auto part = std::ranges::find_if(parts, [&, &line = *curve](int face) {
          return HoldingOf(PatchOf(now_, face), line.Point(within.Middle())).place == Holding::In;
        });
        if (part == parts.end()) continue;
        const std::size_t count = now_.faces.size();
        const std::vector<int> added = ImprintCurve(now_, *part, curve, within);
        for (std::size_t k = count; k < now_.faces.size(); ++k) parts.push_back(static_cast<int>(k));
        if (!added.empty()) unnamed.push_back(added[0]);
      }
    }
    const Vec3 was = old.MiddleOf(number);
    int nearest = -1;
    double least = kEndless;
    for (const int edge : unnamed) {
      const Vec3 p = now_.edges[edge].curve->Point(IntervalOf(now_.edges[edge]).Middle());
      if (!line || !SamePoint(p, line->Point(line->Nearest(p))) || Distance(p, was) >= least) continue;
      nearest = edge, least = Distance(p, was);
    }
    if (nearest < 0) return;
    NameSeam(now_.edges[nearest], before_.edges[seam]);
    std::erase(unnamed, nearest);
  }
  // Where a line led from corner to corner, and they are still there.
  std::optional<PiecesOfFace::Seam> BetweenCorners(int seam, const Surface& surface) const {
    const Net::Edge& was = before_.edges[seam];
    if (was.start < 0 || !As<Line>(was.curve) || !As<Plane>(surface)) return std::nullopt;
    const int tags[] = {before_.vertices[was.start].tag, before_.vertices[was.end].tag};
    if (!names_.contains(tags[0]) || !names_.contains(tags[1])) return std::nullopt;
    const Vec3 start = std::ranges::find(now_.vertices, tags[0], &Net::Vertex::tag)->point;
    const Vec3 end = std::ranges::find(now_.vertices, tags[1], &Net::Vertex::tag)->point;
    if (SamePoint(start, end)) return std::nullopt;
    return PiecesOfFace::Seam{MakeLine(start, Unit(end - start)), {{0, Distance(start, end)}}};
  }

  bool Take(int& tag, int name) {
    if (tag || !names_.insert(name).second) return false;
    tag = name;
    return true;
  }
  void NameSeam(Net::Edge& edge, const Net::Edge& was) {
    Take(edge.tag, was.tag);
    if (edge.start < 0 || was.start < 0) return;
    Net::Vertex *start = &now_.vertices[edge.start], *end = &now_.vertices[edge.end];
    const Net::Vertex &first = before_.vertices[was.start], &last = before_.vertices[was.end];
    const auto apart = [&] { return Distance(start->point, first.point) + Distance(end->point, last.point); };
    const double straight = apart();
    std::swap(start, end);
    if (apart() > straight) std::swap(start, end);
    Take(start->tag, first.tag), Take(end->tag, last.tag);
  }

  // What an edge was while nothing lay in pieces, or came from.
  int FamilyOf(const Net::Edge& edge) {
    const int tag = edge.tag || edge.from.empty() ? edge.tag : edge.from[0];
    return wasJoined_.contains(tag) ? joined_.Of(tag) : 0;
  }

  // Vertices that had parted an edge alone do so again, if they still lie amid it. Its pieces get their names by what
  // lies around them.
  void PartEdges() {
    std::map<int, std::vector<int>> olds, parts;
    for (std::size_t i = 0; i < before_.edges.size(); ++i)
      if (const int family = FamilyOf(before_.edges[i])) olds[family].push_back(static_cast<int>(i));
    for (std::size_t i = 0; i < now_.edges.size(); ++i)
      if (const int family = FamilyOf(now_.edges[i])) parts[family].push_back(static_cast<int>(i));
    for (auto& [family, own] : parts)
      for (const int old : olds[family])
        for (const int vertex : {before_.edges[old].start, before_.edges[old].end})
          if (vertex >= 0 && spare_.contains(before_.vertices[vertex].tag)) PartAt(before_.vertices[vertex], own);
    const std::vector<Around::Sides> sides = SidesOf(now_);
    for (auto& [family, own] : parts) NameParts(own, sides, olds[family]);
  }
  void PartAt(const Net::Vertex& old, std::vector<int>& parts) {
    if (names_.contains(old.tag)) return;
    int nearest = -1;
    double at = 0, least = kEndless;
    for (const int part : parts) {
      const Net::Edge& edge = now_.edges[part];
      const double t = edge.curve->Nearest(old.point, {edge.t0, edge.t1});
      const double distance = Distance(old.point, edge.curve->Point(t));
      const bool isAmid = edge.start < 0 || std::min(t - edge.t0, edge.t1 - t) > 100 * kLinear;
      if (!edge.fixed && isAmid && distance < least) least = distance, nearest = part, at = t;
    }
    if (nearest < 0) return;
    const std::size_t edges = now_.edges.size();
    Take(now_.vertices[SplitEdge(now_, nearest, at)].tag, old.tag);
    if (now_.edges.size() > edges) parts.push_back(static_cast<int>(edges));
  }
  void NameParts(std::vector<int> parts, const std::vector<Around::Sides>& sides, std::vector<int> olds) {
    const auto around = [](const Net& net, const Around::Sides& beside, const Net::Edge& edge) {
      std::set<int> tags;
      for (const int face : {beside.left, beside.right})
        if (face >= 0) tags.insert(net.faces[face].tag);
      for (const int vertex : {edge.start, edge.end})
        if (vertex >= 0) tags.insert(net.vertices[vertex].tag);
      tags.erase(0);
      return tags;
    };
    if (olds.empty()) return;
    const int source = before_.edges[olds[0]].tag;
    while (!parts.empty()) {
      std::size_t best = 0, its = 0;
      std::ptrdiff_t most = -1;
      for (std::size_t i = 0; i < parts.size(); ++i)
        for (std::size_t k = 0; k < olds.size(); ++k) {
          const std::set<int> one = around(now_, sides[parts[i]], now_.edges[parts[i]]);
          const std::set<int> other = around(before_, sides_[olds[k]], before_.edges[olds[k]]);
          const auto common = std::ranges::count_if(one, [&](int tag) { return other.contains(tag); });
          if (common > most) most = common, best = i, its = k;
        }
      Net::Edge& edge = now_.edges[parts[best]];
      edge.tag = olds.empty() ? 0 : before_.edges[olds[its]].tag;
      edge.from = olds.empty() ? std::vector{source} : std::vector<int>();
      parts.erase(parts.begin() + static_cast<std::ptrdiff_t>(best));
      if (!olds.empty()) olds.erase(olds.begin() + static_cast<std::ptrdiff_t>(its));
    }
  }

  // What the change has made is new to the body as it was, and what it took in may have a name again.
  void NameOthers() {
    const Model& model = TheModel();
    std::set<int> named;
    const auto name = [&](auto& items) {
      for (auto& item : items) {
        if (const auto sources = sources_.find(item.tag); item.tag && sources != sources_.end())
          std::ranges::copy_if(sources->second, std::back_inserter(item.from),
                               [&](int source) { return model.IsLive(source); });
        if (!model.IsLive(item.tag)) item.tag = 0;
        named.insert(item.tag);
      }
    };
    name(now_.faces), name(now_.edges), name(now_.vertices);
    for (Net::Face& face : now_.faces)
      for (Net::Loop& loop : face.loops)
        if (!model.IsLive(loop.tag)) loop.tag = 0;
    const auto release = [&](auto& items) {
      for (auto& item : items)
        if (item.tag) std::erase_if(item.from, [&](int source) { return named.contains(source); });
    };
    release(now_.faces), release(now_.edges), release(now_.vertices);
  }

  std::set<int> spare_;               // edges between pieces, and vertices that part an edge
  std::vector<int> near_;             // the faces beside them
  Net before_;                        // with those first
  std::vector<Around::Sides> sides_;  // there, by edge
  std::vector<Group> groups_;
  Clusters joined_;          // what was one while nothing lay in pieces
  std::set<int> wasJoined_;  // all of that
  std::set<int> reached_;    // faces
  Net now_;
  std::unordered_map<int, std::vector<int>> sources_;  // what entities came from, or took in
  std::set<int> names_;                                // of its edges and vertices
};

bool AreInOneBody(std::span<const int> faces) {
  const auto bodyOf = [](int face) { return TheModel().Get<Face>(face).body; };
  return std::ranges::all_of(faces, [&](int face) { return bodyOf(face) == bodyOf(faces[0]); });
}

}  // namespace

bool IsPiece(int face) {
  const Model& model = TheModel();
  for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
      if (const int edge = model.Get<Fin>(fin).edge; IsRedundantEdge(edge) && !IsSeam(edge)) return true;
  return false;
}

bool HaveSeams(std::span<const int> faces) { return !LinesOn(faces, IsSeam).empty(); }

// A flat face can turn about the edge that parts it, and a cylinder or a cone can bend where it is cut across. What is
// cut lengthwise, as a bore in halves, can only stay one.
std::vector<int> PiecesOfRound(int face) {
  const Model& model = TheModel();
  std::vector<int> pieces{face};
  const SurfacePtr surface = SurfaceOf(model, model.Get<Face>(face));
  if (!surface || As<Plane>(surface)) return pieces;
  const bool mayBend = As<Cylinder>(surface) || As<Cone>(surface);
  for (std::size_t i = 0; i < pieces.size(); ++i)
    for (const int loop : Items(model, kLoops, model.Get<Face>(pieces[i])))
      for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
        const int edge = model.Get<Fin>(fin).edge;
        if (mayBend && !As<Line>(CurveOf(model, model.Get<Edge>(edge)))) continue;
        if (!PartsPieces(edge)) continue;
        for (const int side : FacesOn(edge))
          if (std::ranges::find(pieces, side) == pieces.end()) pieces.push_back(side);
      }
  return pieces;
}

bool ChangeAsWhole(std::span<const int> faces, const WholeChange& change, Tracker& tracker) {
  if (!AreInOneBody(faces)) return false;
  Wholes wholes(change.joins == Joins::OwnSeams ? LinesOn(faces, IsSeam) : EdgesAround(faces), change.mayJoin);
  if (wholes.IsEmpty()) return false;
  try {
    ChangeScope trial;  // the pieces are still there when it is over
    Tracker told;
    const std::vector<Event> joined = wholes.Join();
    told.Add(joined);
    change.run(joined, told);
    wholes.ReadOutcome(told);
  } catch (const Refusal& refusal) {
    if (refusal.code != BX::Error::WrongEntity) throw;
    return false;  // the caller names a piece or its rim
  }
  try {
    ChangeScope scope;
    tracker.Add(wholes.Write(change));
    scope.Keep();
    return true;
  } catch (const Refusal&) {
    return false;
  }
}

}  // namespace toolkit
