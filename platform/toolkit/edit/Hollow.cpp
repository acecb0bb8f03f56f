// A solid made hollow: its faces offset outwards and inwards are the two sides of a wall.
#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Contents.h"
#include "kernel/operations/Imprint.h"
#include "kernel/operations/Pieces.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/FaceChange.h"
#include "toolkit/change/building/Untangling.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/change/wishes/Wholes.h"
#include "toolkit/edit/Removal.h"
#include "toolkit/edit/RemovalParts.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"
#include "toolkit/limits.h"
#include "toolkit/shells.h"

namespace toolkit {
namespace {

using namespace kernel;

std::vector<int> FacesOf(int body) { return TagsOf(TheModel(), kFaces, TheModel().Get<Body>(body)); }

// Distances of single faces over that of all.
std::map<int, double> Distances(const std::vector<int>& faces, double all, int count, const int* own,
                                const double* values) {
  // Every face starts with the common distance and the single values then replace it. With all = 2
  // and a value of 5 for face 7, face 7 gets 5 and the others keep 2. A tag given twice keeps its
  // last value.
  std::map<int, double> distances;
  for (const int face : faces) distances[face] = all;
  for (int i = 0; i < count; ++i) {
    // Without this check the line below would quietly add an entry for a face of another body.
    Require(distances.contains(own[i]), KYM::Error::WrongEntity);
    distances[own[i]] = values[i];
  }
  return distances;
}

bool IsAny(const std::vector<double>& distances) {
  return std::ranges::any_of(distances, [](double distance) { return distance != 0; });
}

// Moves the faces of a body along their normals; those without a distance stay.
void Offset(const std::vector<int>& faces, const std::vector<double>& distances, double tolerance,
            const KYM_BODY_hollow_o_s& options, Tracker& tracker, int step = KYM::OffsetStep::None,
            int clashes = KYM::DistantClashes::Refuse) {
  KYM_FACE_change_offset_o_s way;
  way.step = step;
  // wishes holds pointers into this vector and each change may point to way, so the vector gets
  // its full size at once, and both must live until ChangeFaces returns.
  std::vector<KYM_FACE_change_s> changes(faces.size());
  Wishes wishes;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (!TheModel().IsLive(faces[i])) continue;  // a fillet thinner than the wall
    wishes[faces[i]] = &changes[i];
    // A live face without a distance is still among the wishes, with a change left at its
    // defaults. OffsetAlone differs here: it leaves such faces out.
    if (distances[i] == 0) continue;
    changes[i].token = KYM::Change::Offset;
    changes[i].distance = distances[i];
    changes[i].options = &way;
  }
  KYM_FACE_change_o_s rules;
  rules.growingFaces = options.growingFaces;
  rules.clash = options.clash, rules.context = options.context, rules.name = options.name;
  rules.distantClashes = clashes;
  ChangeFaces(wishes, tolerance, rules, tracker);
}

// Those that come to each other, as between two pockets or bosses, become one.
void OffsetWalls(const std::vector<int>& faces, const std::vector<double>& distances, double tolerance,
                 const KYM_BODY_hollow_o_s& options, Tracker& tracker) {
  try {
    Offset(faces, distances, tolerance, options, tracker);
  } catch (const Refusal& refusal) {
    // Only a refusal that is not for good is worth the second attempt, which differs from the
    // first in nothing but how distant clashes are treated.
    if (refusal.isForGood) throw;
    Offset(faces, distances, tolerance, options, tracker, KYM::OffsetStep::None, KYM::DistantClashes::Repair);
  }
}

// How far each face goes together with the others. No offset of a fillet touches two walls that go by different
// distances: all that lead smoothly into each other go alike there, once each has gone the rest of its way alone.
std::vector<double> WaysTogether(const std::vector<int>& faces, const std::vector<double>& distances, double all) {
  std::map<int, double> ways;
  std::vector<int> moving;
  for (std::size_t i = 0; i < faces.size(); ++i)
    if (distances[i] != 0 && TheModel().IsLive(faces[i])) ways[faces[i]] = distances[i], moving.push_back(faces[i]);
  // Reading begin() needs no check for an empty map, as all_of then never calls this.
  const auto isEven = [&ways](const auto& way) { return way.second == ways.begin()->second; };
  // Returning the distances unchanged tells MoveWalls that no separate first step is needed.
  if (std::ranges::all_of(ways, isEven)) return distances;

  const Net net = ReadShape(moving);
  const Around around(net);
  const auto wayOf = [&](int face) { return ways.find(net.faces[face].tag); };
  // Groups grow over smooth edges and only through faces that have a way, so wayOf can be
  // dereferenced for each member below.
  const auto goesOn = [&](int edge, int face) {
    return wayOf(face) != ways.end() && (edge < 0 || IsSmooth(net, around, edge));
  };
  std::set<int> seen;
  for (int face = 0; face < static_cast<int>(net.faces.size()); ++face) {
    if (seen.contains(face)) continue;
    const std::set<int> smooth = ConnectedFaces(net, around.sides, {face}, goesOn);
    const auto goesAlike = [&](int other) { return wayOf(other)->second == wayOf(face)->second; };
    // One differing member puts the whole group on the common distance. With all = -2 and a group
    // of -2, -2 and -5, all three get -2 here, and MoveWalls finds the missing -3 of the last as
    // its way alone.
    if (!std::ranges::all_of(smooth, goesAlike))
      for (const int other : smooth) wayOf(other)->second = all;
    seen.insert(smooth.begin(), smooth.end());
  }
  std::vector<double> together = distances;
  for (std::size_t i = 0; i < faces.size(); ++i)
    if (const auto way = ways.find(faces[i]); way != ways.end()) together[i] = way->second;
  return together;
}

// The faces with a distance, and the fillets that lead from them to the others. One that has a distance itself gets
// another radius.
void OffsetAlone(const std::vector<int>& faces, const std::vector<double>& distances, double tolerance,
                 const KYM_BODY_hollow_o_s& options, Tracker& tracker) {
  static const KYM_FACE_change_s kFollow{.token = KYM::Change::Blend};
  std::vector<KYM_FACE_change_s> changes(faces.size());
  std::vector<KYM_FACE_change_blend_o_s> rolls(faces.size());
  BlendFinder finder(kLinear);
  Wishes wishes, fillets;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (distances[i] == 0 || !TheModel().IsLive(faces[i])) continue;
    wishes[faces[i]] = &changes[i];
    if (const BlendShape* const fillet = finder.Find(faces[i])) {
      // A convex fillet grows when it moves outwards and a concave one shrinks. At a distance of
      // 2, a convex radius of 3 becomes 5 and a concave one becomes 1. A concave radius of 1 would
      // become -1 and is held at 0.
      rolls[i].radius = std::max(fillet->radius + (fillet->isConcave ? -1 : 1) * distances[i], 0.0);
      changes[i].token = KYM::Change::Blend, changes[i].options = &rolls[i];
      continue;
    }
    changes[i].token = KYM::Change::Offset, changes[i].distance = distances[i];
    for (const int fillet : finder.RestingOn(faces[i])) fillets[fillet] = &kFollow;
  }
  // merge does not replace what is there already, so a fillet with a distance of its own keeps its
  // new radius instead of merely following its neighbour.
  wishes.merge(fillets);
  KYM_FACE_change_o_s rules;
  rules.clash = options.clash, rules.context = options.context, rules.name = options.name;
  ChangeFaces(wishes, tolerance, rules, tracker);
}

// Serves for one run on one body. The constructor checks the options before anything is changed.
// Run then fills the maps on the way, and Relate, at the end, reads what MoveWalls, NamePieces and
// Join have left in them.
class Hollow {
 public:
  Hollow(int body, const KYM_BODY_hollow_o_s& options) : body_(body), faces_(FacesOf(body)) {
    Require(TheModel().Get<Body>(body).type == BX::BodyType::Solid, KYM::Error::WrongEntity);
    Require(options.localCount == 0 || options.localKind == KYM::LocalFaces::None, KYM::Error::CannotRebuild);
    pierced_.insert(options.pierced, options.pierced + options.piercedCount);
    for (const int face : pierced_) Require(TheModel().Get<Face>(face).body == body, KYM::Error::WrongEntity);
  }

  // Two bodies are at work: a copy whose faces go inwards, and the body itself, whose faces go
  // outwards. Join then puts the copy's faces, turned round, into the body. Pierced faces have no
  // way of their own, as no wall is to stand there.
  void Run(double outwards, double inwards, double tolerance, const KYM_BODY_hollow_o_s& options, Tracker& tracker) {
    const auto out = Distances(faces_, outwards, options.outwardCount, options.outward, options.outwardOffsets);
    const auto in = Distances(faces_, inwards, options.inwardCount, options.inward, options.inwardOffsets);
    std::vector<double> ways[2];
    for (const int face : faces_) {
      const bool isPierced = pierced_.contains(face);
      ways[0].push_back(isPierced ? 0 : out.at(face));
      ways[1].push_back(isPierced ? 0 : -in.at(face));
      // Only the sum must be positive. Outwards 1 and inwards 2 give a wall of 3, and outwards -1
      // with inwards 3 gives one of 2, both sides of which lie within the old face.
      thickness_[face] = out.at(face) + in.at(face);
      Require(isPierced || thickness_[face] > kLinear, KYM::Error::Clash);
    }
    const int inside = CopyBody(body_, TheModel().Get<Body>(body_).partition);
    const std::vector<int> copies = FacesOf(inside);
    // Copies and originals are paired by their place in the two lists, so both must have the same
    // order. This has to come before the first change to the copy, which may remove or split
    // faces.
    for (std::size_t i = 0; i < faces_.size(); ++i) sources_[copies[i]] = faces_[i];
    Tracker ofCopy;
    // An opening that ends in fillets would lie beyond the insides of these. It goes inwards with them, and comes up
    // again between straight sides.
    std::vector<double> back(faces_.size());
    for (std::size_t i = 0; i < faces_.size(); ++i)
      if (pierced_.contains(faces_[i]) && EndsInFillets(faces_[i])) back[i] = in.at(faces_[i]), ways[1][i] = -back[i];
    if (IsAny(ways[1])) {
      std::map<int, double> depths;
      // Depths count inwards as positive, the ways outwards, hence the sign.
      for (std::size_t i = 0; i < copies.size(); ++i) depths[copies[i]] = -ways[1][i];
      RemoveThinBosses(copies, depths);
      MoveWalls(copies, ways[1], -inwards, tolerance, options, ofCopy);
      // A split may have given the copy faces that sources_ does not know. They need their source
      // before Join, or they would count as belonging to no wall.
      NamePieces(FacesOf(inside));
    }
    if (IsAny(back)) Offset(copies, back, tolerance, options, ofCopy, KYM::OffsetStep::OnSmoothEdges);
    if (IsAny(ways[0])) MoveWalls(faces_, ways[0], outwards, tolerance, options, tracker);
    // Counted after the outward move and before Join, so that only pieces that come from the
    // opening make the two numbers differ.
    const std::size_t pieces = PiecesOf(body_).size();
    Join(inside, tracker);
    Require(PiecesOf(body_).size() == pieces, KYM::Error::Clash);  // a boss would float over the opening
    // Join reads its shape from the copy, which therefore has to live until here.
    EraseEntity(inside);
    Relate(tolerance);
  }

 private:
  // Goes in two steps where distances differ within a smooth group: first each face by what sets
  // it apart, then all by the common way. If that is refused, though not for good, the distances
  // are tried directly in a single step.
  void MoveWalls(const std::vector<int>& faces, const std::vector<double>& distances, double all, double tolerance,
                 const KYM_BODY_hollow_o_s& options, Tracker& tracker) {
    const std::vector<double> together = WaysTogether(faces, distances, all);
    const auto inTwo = [&](Tracker& told) {
      std::vector<double> alone(distances.size());
      std::vector<int> thinWalls;
      BlendFinder finder(kLinear);
      for (std::size_t i = 0; i < distances.size(); ++i) {
        alone[i] = distances[i] - together[i];
        // Opposite signs mean a wall thinner than the common one. For a distance of -1 and a
        // common way of -3, the face first goes +2 and then -3. For -5 it goes -2 and then -3,
        // with no turning back.
        const bool isThin = alone[i] * together[i] < 0 && TheModel().IsLive(faces[i]);
        // Fillets are not watched, since OffsetAlone may bring their radius down to 0. They have
        // to be looked up before that step changes them.
        if (isThin && !finder.Find(faces[i])) thinWalls.push_back(faces[i]);
      }
      OffsetAlone(faces, alone, tolerance, options, told);
      // These have gone the other way, where they may have closed a narrow gap.
      Require(std::ranges::all_of(thinWalls, [](int face) { return TheModel().IsLive(face); }), KYM::Error::Clash);
      if (IsAny(together)) OffsetWalls(faces, together, tolerance, options, told);
    };
    if (together != distances) {
      const std::optional<Refusal> refusal = TryChange(tracker, inTwo);
      // Set only when the two steps have succeeded, and kept if the other side of the wall goes
      // evenly. Relate then measures each wall before it states a thickness.
      isUneven_ |= !refusal;
      if (!refusal) return;
      if (refusal->isForGood) throw *refusal;
    }
    OffsetWalls(faces, distances, tolerance, options, tracker);
  }

  // Whether two faces back to back leave no room between their insides.
  static bool IsThin(const std::vector<int>& boss, const std::map<int, double>& depths) {
    const Model& model = TheModel();
    // From a point inside each face a line runs into the material, as deep as both insides
    // together. If it meets a face of the boss that looks the other way, the insides would touch
    // or cross. With depths of 2 and 2, a rib 3 thick is thin and one 5 thick is not.
    return std::ranges::any_of(boss, [&](int face) {
      const Patch patch = kernel::PatchOf(model, face);
      const std::optional<Vec3> p = InteriorPoint(patch);
      if (!p) return false;
      const Line inwards(*p, -1 * patch.NormalAt(*p));
      return std::ranges::any_of(boss, [&](int other) {
        // Starting at kNear keeps the line from meeting the face it starts on. Where neither face
        // moves, the interval is empty and the pair is passed over.
        const Interval room{kNear, depths.at(face) + depths.at(other)};
        if (room.low >= room.high) return false;
        const Patch beyond = kernel::PatchOf(model, other);
        return std::ranges::any_of(IntersectCurve(inwards, room, *beyond.surface), [&](const CurveHit& hit) {
          return HoldingOf(beyond, hit.point) && Dot(beyond.NormalAt(hit.point), patch.NormalAt(*p)) < 0;
        });
      });
    });
  }

  // What is thinner than its walls stays solid, and the hollow passes under it.
  void RemoveThinBosses(const std::vector<int>& faces, const std::map<int, double>& depths) const {
    std::vector<std::vector<int>> bosses;
    for (const int face : faces) {
      const Target under = AsItIs(face);
      if (!As<Plane>(under.surface)) continue;
      for (std::vector<int>& feature : FeaturesIn(std::array{face})) {
        const Vec3 middle = BoxOfFace(TheModel(), feature.front()).Centre();
        // The middle of the feature's first face decides. Above the plane the feature is a boss,
        // while pockets lie below it and are left alone.
        if (HeightOver(under, middle) > kLinear) bosses.push_back(std::move(feature));
      }
    }
    std::ranges::stable_sort(bosses, {}, &std::vector<int>::size);  // those on top of others first
    Tracker removed;
    for (std::vector<int>& boss : bosses) {
      // Removing an earlier boss may have taken faces that a larger one lists too.
      std::erase_if(boss, [](int face) { return !TheModel().IsLive(face); });
      const bool isOpen = std::ranges::any_of(boss, [&](int face) { return pierced_.contains(sources_.at(face)); });
      if (!boss.empty() && !isOpen && IsThin(boss, depths))
        RemoveFaces(boss, {.withDependentBlends = false, .mayCap = false}, removed);
    }
  }

  // A smooth edge leads to a face that moves inwards.
  bool EndsInFillets(int face) const {
    const Net net = ReadShape(std::vector{face});
    const Around around(net);
    if (!As<Plane>(net.faces[0].surface)) return false;
    for (const Net::Loop& loop : net.faces[0].loops)
      for (const Net::Fin& fin : loop.fins) {
        // The face asked about has index 0 in this net, so a value above 0 is a real neighbour:
        // neither the face itself nor a missing side.
        const int other = around.sides[fin.edge].Other(0);
        if (other > 0 && !pierced_.contains(net.faces[other].tag) && IsSmooth(net, around, fin.edge)) return true;
      }
    return false;
  }

  // The inner faces look into the hollow, also those that close it where it is to open. They name what they copy.
  void Join(int inside, Tracker& tracker) {
    Net net = ReadShape(FacesOf(body_)), inner = ReadShape(FacesOf(inside));
    // After Append this number parts the edges: those of the body lie below it and those of the
    // copy from it onwards. JoinOpenings relies on that.
    const int edges = static_cast<int>(net.edges.size());
    for (Net::Vertex& vertex : inner.vertices) vertex.tag = 0;
    for (Net::Edge& edge : inner.edges) edge.tag = 0;
    for (Net::Face& face : inner.faces) {
      // The copy's parts enter the body as new ones, without tags. Only the old tag of the face
      // lives on, in from, where SourceOf looks it up.
      face.from = {std::exchange(face.tag, 0)};
      face.forward = !face.forward;
      for (Net::Loop& loop : face.loops) {
        loop.tag = 0;
        // Turning a face round takes all of this: its side, the order of its fins and the
        // direction of each. With the order alone reversed, one fin would no longer end where the
        // next begins.
        std::ranges::reverse(loop.fins);
        for (Net::Fin& fin : loop.fins) fin.forward = !fin.forward;
      }
    }
    Append(net, inner);
    const std::function<bool(Net&)> ways[] = {
        [&](Net& opened) { return OpenWithin(opened, edges); },
        [&](Net& opened) { return Untangle(opened, MouthsOf(opened)); },
        [&](Net& opened) { return PartRimsAlike(opened) && Untangle(opened, MouthsOf(opened)); },
    };
    // any_of stops at the first way that succeeds, which matters because Commit then has changed
    // the model. Each attempt works on its own copy of the net, so a failed one leaves nothing to
    // the next.
    const bool isOpen = std::ranges::any_of(ways, [&](const auto& open) { return Commit(net, open, tracker); });
    Require(isOpen, KYM::Error::Clash);
  }
  // Gives 0 where there is no source. As sources_ is keyed by faces of the copy, faces of the body
  // itself give 0 as well.
  int SourceOf(const Net::Face& face) const {
    const auto known = face.from.empty() ? sources_.end() : sources_.find(face.from.front());
    return known == sources_.end() ? 0 : known->second;
  }

  bool Commit(Net net, const std::function<bool(Net&)>& open, Tracker& tracker) {
    try {
      if (!open(net)) return false;
    } catch (const Refusal&) {
      return false;
    }
    // Packing comes before the sources are listed, because these are matched to the faces by index
    // after the commit.
    net = Packed(net);
    std::vector<int> sources;  // of the walls
    for (Net::Face& face : net.faces) {
      const int source = SourceOf(face);
      // What is left of a closing face belongs to no wall. With 0 it stays out of inner_, and so
      // out of the relations.
      sources.push_back(pierced_.contains(source) ? 0 : source);
      face.from.clear();
    }
    AlignNewPlanes(net);
    NetResult result = CommitNet(net);
    if (!result) return false;
    std::map<int, int> sourceOf;
    // Filled only once the commit has succeeded, so a failed way leaves no faces behind in inner_.
    for (std::size_t i = 0; i < sources.size(); ++i)
      if (sources[i]) inner_[sources[i]].push_back(net.faces[i].tag), sourceOf[net.faces[i].tag] = sources[i];
    for (Event& event : result.events) {
      if (event.kind != EventKind::Created) continue;
      const auto wall = sourceOf.find(event.after[0]);
      // A new inner face is reported as coming from the outer face across the wall.
      if (wall != sourceOf.end()) event.before = {wall->second};
    }
    tracker.Add(result.events);
    return true;
  }

  // Mostly the rim of the hollow is a hole in a pierced face.
  bool OpenWithin(Net& net, int firstInner) const {
    // Takes the copy's closing faces out and gives their fins to the pierced face of the body. In
    // a box open at the top, the four fins of the inner top join the four of the outer one, and
    // Reloop makes an outline and a hole of the eight.
    std::map<int, std::vector<Net::Fin>> rims;  // by pierced face
    for (std::size_t i = 0; i < net.faces.size(); ++i) {
      const int source = SourceOf(net.faces[i]);
      if (!pierced_.contains(source)) continue;
      for (const Net::Loop& loop : net.faces[i].loops)
        rims[source].insert(rims[source].end(), loop.fins.begin(), loop.fins.end());
      TakeOut(net, static_cast<int>(i));
    }
    const std::set<int> gone = JoinOpenings(net, rims, firstInner);
    for (const auto& [tag, rim] : rims) {
      std::vector<Net::Fin> fins = rim;
      const auto face = std::ranges::find(net.faces, tag, &Net::Face::tag);
      // The outward move may have used up the pierced face. The next way is then tried.
      if (face == net.faces.end()) return false;
      for (const Net::Loop& loop : face->loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
      std::erase_if(fins, [&](const Net::Fin& fin) { return gone.contains(fin.edge); });
      Reloop(net, static_cast<int>(face - net.faces.begin()), fins);
    }
    return true;
  }
  // The tag finds a pierced face of the body, the source its counterpart from the copy.
  bool IsMouth(const Net::Face& face) const { return pierced_.contains(face.tag) || pierced_.contains(SourceOf(face)); }
  // Where a rim of the hollow lies in one of the body, the seams of their round walls may end at other places: both
  // part at all of them. False when they do already.
  bool PartRimsAlike(Net& net) const {
    const std::size_t before = net.edges.size();
    std::vector<int> rims;
    std::set<int> vertices;
    for (const Net::Face& face : net.faces) {
      if (!IsMouth(face)) continue;
      for (const Net::Loop& loop : face.loops)
        for (const Net::Fin& fin : loop.fins) {
          rims.push_back(fin.edge);
          vertices.insert({net.edges[fin.edge].start, net.edges[fin.edge].end});
        }
    }
    // A closed edge without vertices has put -1 here, which is no index.
    vertices.erase(-1);
    for (const int vertex : vertices)
      for (std::size_t i = 0; i < rims.size(); ++i) {
        const Net::Edge& edge = net.edges[rims[i]];
        const Vec3 p = net.vertices[vertex].point;
        const double t = edge.curve->Nearest(p, {edge.t0, edge.t1});
        const auto isAt = [&](int end) { return end >= 0 && SamePoint(net.vertices[end].point, p); };
        if (!SamePoint(edge.curve->Point(t), p) || isAt(edge.start) || isAt(edge.end)) continue;
        const std::size_t count = net.edges.size();
        SplitEdge(net, rims[i], t);
        if (net.edges.size() > count) rims.push_back(static_cast<int>(count));
      }
    return net.edges.size() > before;
  }
  // Else the hollow reaches beyond it, and what lies between the two is cut.
  Box MouthsOf(const Net& net) const {
    Box mouths;
    for (std::size_t i = 0; i < net.faces.size(); ++i)
      if (IsMouth(net.faces[i])) mouths.Add(BoxOf(PatchOf(net, static_cast<int>(i))));
    return mouths;
  }

  // Where two pierced faces meet their rims run along the outer edge. That piece of it goes, with the edge of the rims.
  static std::set<int> JoinOpenings(Net& net, const std::map<int, std::vector<Net::Fin>>& rims, int firstInner) {
    // Parts split off below get indexes from here on, and they belong to outer edges. With 12
    // edges each, 0 to 11 are the body's, 12 to 23 the copy's, and 24 onwards such parts.
    const int behindInner = static_cast<int>(net.edges.size());
    const auto outerEdgeThrough = [&](const Vec3& p, const Vec3& q) {
      const auto holds = [](const Net::Edge& edge, const Vec3& place) {
        return Distance(edge.curve->Point(edge.curve->Nearest(place, {edge.t0, edge.t1})), place) < kNear;
      };
      for (int i = 0; i < static_cast<int>(net.edges.size()); ++i)
        if ((i < firstInner || i >= behindInner) && holds(net.edges[i], p) && holds(net.edges[i], q)) return i;
      Refuse(KYM::Error::Clash);
    };
    std::map<int, int> uses;
    for (const auto& [face, rim] : rims)
      for (const Net::Fin& fin : rim) ++uses[fin.edge];
    std::set<int> gone;
    for (const auto& [index, count] : uses) {
      // An edge used twice lies between two pierced faces, once in the rim of each.
      if (count < 2) continue;
      // Taken as a copy, since SplitEdge may add to net.edges and move them.
      const Net::Edge rim = net.edges[index];
      Require(rim.start >= 0, KYM::Error::Clash);
      const Vec3 middle = rim.curve->Point((rim.t0 + rim.t1) / 2);
      for (const int inner : {rim.start, rim.end}) {
        const Vec3 p = net.vertices[inner].point;
        const int edge = outerEdgeThrough(p, middle);
        // The outer edge is parted where the rim begins and where it ends, and the copy's edges
        // are hung onto the new vertices. With an outer edge from 0 to 10 and a rim from 1 to 9,
        // the cuts are at 1 and 9.
        const int outer = SplitEdge(net, edge, net.edges[edge].curve->Nearest(p));
        for (Net::Edge& other : net.edges)
          for (int* end : {&other.start, &other.end})
            if (*end == inner) *end = outer;
      }
      gone.insert(index);
      // Only after both cuts does the middle lie on just the piece between them, 1 to 9 in that
      // example.
      gone.insert(outerEdgeThrough(middle, middle));
    }
    return gone;
  }

  // What a face of the copy has lost copies the same face as that.
  void NamePieces(const std::vector<int>& faces) {
    // Matching goes by the names known before, so a piece named in this loop is no pattern for the
    // next.
    const std::map<int, int> known = sources_;
    for (const int face : faces) {
      if (known.contains(face)) continue;
      const auto whole = std::ranges::find_if(
          known, [&](const auto& copy) { return TheModel().IsLive(copy.first) && IsOneSurface(copy.first, face); });
      if (whole != known.end()) sources_[face] = whole->second;
    }
  }
  static bool IsOneSurface(int face, int other) {
    const auto read = [](int tag) {
      const Target target = AsItIs(tag);
      return Net::Face{.surface = target.surface, .forward = target.forward};
    };
    return FacingOf(read(face), read(other)) == Facing::Same;
  }

  bool IsAsThickAsTold(int face, int across, double tolerance) const {
    // Both the search and the comparison allow at least kFit, so a tolerance of 0 does not demand
    // exact equality.
    const auto offset = OffsetBetween(face, across, KYM::Alignment::Opposed, std::max(tolerance, kFit));
    return offset && std::abs(*offset - thickness_.at(face)) <= std::max(tolerance, kFit);
  }

  // Each side of a wall may have come into pieces, and the halves of a bore keep their thickness as one.
  void Relate(double tolerance) const {
    // What remains after these loops are outer faces that came into being during the change. Each
    // is later given to the first wall whose surface it shares.
    std::set<int> pieces;
    for (const int face : FacesOf(body_)) pieces.insert(face);
    for (const int face : faces_) pieces.erase(face);
    for (const auto& [outer, inner] : inner_)
      for (const int face : inner) pieces.erase(face);
    // The lists are worked on as a copy, because halves of a bore are emptied into each other
    // below.
    std::map<int, std::vector<int>> inner = inner_, outer;
    std::vector<KYM_offset_relation_s> relations;
    for (auto& [face, across] : inner) {
      if (!TheModel().IsLive(face) || across.empty()) continue;
      if (isUneven_ && !IsAsThickAsTold(face, across.front(), tolerance)) continue;
      std::vector<int>& side = outer[face] = {face};
      for (const int half : PiecesOfRound(face)) {
        const auto other = inner.find(half);
        if (half == face || other == inner.end() || thickness_.at(half) != thickness_.at(face)) continue;
        side.push_back(half);
        across.insert(across.end(), other->second.begin(), other->second.end());
        // Emptied, so that this half is skipped when its own turn comes and no face is related
        // twice.
        other->second.clear();
      }
      std::ranges::copy_if(pieces, std::back_inserter(side), [&](int piece) { return IsOneSurface(face, piece); });
      for (const int piece : side) pieces.erase(piece);
      // The relation keeps bare pointers into the vectors held by outer and inner. Adding further
      // entries to a map does not move these, and both maps live until the call below has
      // returned.
      relations.push_back({side.data(), static_cast<int>(side.size()), across.data(), static_cast<int>(across.size()),
                           thickness_.at(face), KYM::Dominance::None});
    }
    KYM_BODY_make_offset_o_s options;
    options.tolerance = options.maximumDeviation = tolerance;
    const int code = KYM_BODY_make_offset(body_, static_cast<int>(relations.size()), relations.data(), &options);
    Require(code == KYM::Error::Ok, code);
  }

  const int body_;
  const std::vector<int> faces_;
  std::set<int> pierced_;
  std::map<int, double> thickness_;
  bool isUneven_ = false;                  // what leads from one thickness to another has none
  std::map<int, int> sources_;             // faces of the copy that becomes the hollow
  std::map<int, std::vector<int>> inner_;  // by outer face
};

}  // namespace
}  // namespace toolkit

using namespace toolkit;

int KYM_BODY_hollow(int body, double outwards, double inwards, double tolerance, const KYM_BODY_hollow_o_s* options,
                    KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_BODY_hollow",
      [&] {
        Tracker tracker;
        const KYM_BODY_hollow_o_s chosen = kernel::Chosen(options);
        Hollow(body, chosen).Run(outwards, inwards, tolerance, chosen, tracker);
        // Reached only if Run has not thrown, so a refused change hands out no tracking here.
        tracker.Give(tracking);
      },
      body, outwards, inwards);
}
