// A tool's faces pasted into a body: their boundary is drawn on the body, what lies within goes, and the rest is
// joined.
#include <map>
#include <set>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/operations/Imprint.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Shells.h"
#include "kernel/topology/Touches.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/FaceChange.h"
#include "toolkit/change/reading/Depths.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/reading/Objection.h"
#include "toolkit/change/wishes/ItemFates.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/change/wishes/Wholes.h"
#include "toolkit/copies.h"
#include "toolkit/edit/InPlace.h"
#include "toolkit/edit/Laying.h"
#include "toolkit/edit/Openings.h"
#include "toolkit/edit/Tool.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/limits.h"

namespace toolkit {
namespace {

using namespace kernel;
using Fins = std::vector<Net::Fin>;

class Paste {
 public:
  Paste(int target, int tool, const Transform* motion, int type) : target_(target), type_(type) {
    ReadTool(tool, motion);
  }

  // A closed tool has material or a hollow within, which is told to be added or to be taken away.
  bool IsClosed() const { return OpenLoopsOf(net_).empty(); }
  void TurnAsWished() {
    if (type_ == KYM::PasteType::AsRemembered) return;
    if ((VolumeOf(net_) > 0) != (type_ == KYM::PasteType::Add)) Turn();
  }

  void Turn() {
    TurnLoops();
    for (Net::Face& face : net_.faces) face.forward = !face.forward;
  }

  // What parts a face or an edge of the tool for nothing has no place of its own on the body. False when there is none.
  bool DropNeedless() {
    const auto isNeedless = [this](const Around::Sides& beside) {
      const auto [left, right] = beside;
      if (left < 0 || right < 0) return false;
      return left == right ? !As<Plane>(net_.faces[left].surface)
                           : FacingOf(net_.faces[left], net_.faces[right]) == Facing::Same;
    };
    std::vector<Around::Sides> sides = SidesOf(net_);
    const bool isInPieces = std::ranges::any_of(sides, isNeedless);
    for (std::size_t i = 0; i < sides.size(); ++i)
      if (isNeedless(sides[i])) JoinFaces(net_, static_cast<int>(i)), sides = SidesOf(net_);
    net_ = Packed(net_);
    toolFaces_ = static_cast<int>(net_.faces.size());
    return DropNeedlessCorners() || isInPieces;
  }

  // What lies there already stays as it is.
  std::optional<std::map<int, int>> FindInPlace() const { return toolkit::FindInPlace(net_, target_); }

  // What was level with a side of its body gets a face there: always, or only where it is level with none of this one.
  // False when there is none.
  bool CloseSides() { return CloseSidesUnlessLevelWith(0); }
  bool CloseSidesNotLevel() { return CloseSidesUnlessLevelWith(target_); }

  // Follows the boundary of the tool over the body.
  void Trace() {
    const bool isSolid = VolumeOf(net_) > 0;
    const Tracer tracer(net_, target_);
    const std::vector<OpenLoop> loops = OpenLoopsOf(net_);
    std::vector<std::optional<Way>> found;
    std::vector<std::vector<int>> within;  // each way: what may go on through the tool
    for (const OpenLoop& loop : loops) {
      found.push_back(tracer.WayOf(loop));
      within.push_back(found.back() ? LoopsWithin(*found.back()) : std::vector<int>());
    }
    std::vector<Way> ways;
    std::vector<Passage> passages;
    for (std::size_t i = 0; i < loops.size(); ++i) {
      std::optional<Passage> passage;
      for (std::size_t k = 0; k < loops.size() && !passage; ++k)
        if (k != i) passage = FindPassage(net_, loops[i], within[k]);
      Require(passage || found[i], KYM::Error::Clash,
              "the boundary of what is pasted does not reach the body all round");
      if (passage)
        passages.push_back(*passage);
      else
        ways.push_back(*found[i]);
    }
    // What stands out may be level with other faces, and lead into those.
    const auto standsOut = [this](const Way& way) {
      return std::ranges::any_of(way, [this](const Leg& leg) { return RiseAt(leg) > kSmooth; });
    };
    const bool isAsWished = type_ == KYM::PasteType::AsRemembered || ways.empty() ||
                            std::ranges::any_of(ways, standsOut) == (type_ == KYM::PasteType::Add);
    Require(isAsWished, KYM::Error::Clash, "what is pasted lies on the other side of the body's faces");
    for (const Passage& passage : passages) Lengthen(passage);
    const auto goesOn = [&](int loop) { return std::ranges::count(passages, loop, &Passage::loop) > 0; };
    for (const Way& way : ways)
      if (Parts(way)) {
        Require(IsHeldByAnother(way, ways), KYM::Error::Clash, "what is pasted would part a face of the body",
                {way[0].face});
        parted_.insert(way[0].face);
      } else if (LeadsIn(way) && !std::ranges::all_of(LoopsWithin(way), goesOn)) {
        parted_.insert(way[0].face);  // what stood there goes
      }
    for (const Way& way : ways) Draw(way);
    const Around untrimmed(net_);
    TrimTool(ways);
    DropLooseSeams(untrimmed);
    // What is joined takes nothing away: what is taller than it stays.
    const bool isJoined =
        isSolid && !ways.empty() && std::ranges::none_of(ways, [this](const Way& way) { return LeadsIn(way); });
    if (CutTarget()) mostLost_ = isJoined ? 0 : RoomOfTool();
  }

  // Joins a tool to a body that is open where the tool is: there they get the same edges.
  void Close() {
    const std::map<int, int> rim = RimOfTarget();
    Require(!rim.empty() && type_ == KYM::PasteType::AsRemembered, KYM::Error::Clash);
    std::set<int> beside;
    for (const auto& [edge, face] : rim) beside.insert(face);
    const std::vector<OpenLoop> loops = OpenLoopsOf(net_);
    const auto own = static_cast<std::ptrdiff_t>(net_.edges.size());
    ExtendShape(net_, std::vector<int>(beside.begin(), beside.end()));
    const std::vector<Around::Sides> sides = SidesOf(net_);
    std::map<int, Net::Fin> inPlaceOf;  // by edge of the tool
    for (const OpenLoop& loop : loops)
      for (const Net::Fin& fin : loop) {
        const auto meets = [&](const Net::Edge& edge) {
          return rim.contains(edge.tag) && Coincide(edge, net_.edges[fin.edge]);
        };
        const auto to = std::find_if(net_.edges.begin() + own, net_.edges.end(), meets);
        Require(to != net_.edges.end(), KYM::Error::Clash);
        const int edge = static_cast<int>(to - net_.edges.begin());
        const Net::Fin other{edge, sides[edge].left < 0};
        inPlaceOf[fin.edge] = other;
        if (to->start < 0) continue;
        merged_[StartOf(net_, fin)] = StartOf(net_, other), merged_[EndOf(net_, fin)] = EndOf(net_, other);
      }
    for (int i = 0; i < toolFaces_; ++i)
      for (Net::Loop& loop : net_.faces[i].loops)
        for (Net::Fin& fin : loop.fins)
          if (const auto other = inPlaceOf.find(fin.edge); other != inPlaceOf.end())
            fin = other->second;
          else
            FitEnds(fin.edge);
  }

  // Leaves a closed tool where it is, beside the body or within its material. They do not touch.
  void StandApart() { Require(IsApart(), KYM::Error::Clash); }

  // Where material touches the body in corners alone, both stay as they are.
  void Touch() { Require(VolumeOf(net_) > 0, KYM::Error::Clash); }

  // Stands the tool on the body as it is.
  void Lay() {
    if (!IsClosed()) mostLost_ = RoomOfTool();
    Require(LayOnBody(net_, turns_, target_, type_), KYM::Error::Clash);
  }

  // The same with hollows that have first been led out of the body, where it is thicker than what they came from, and
  // with what stands out led down to it, where it is thinner.
  void LeadOut() {
    const Tracer tracer(net_, target_);
    const Box room = BoxOfTool();
    Box all = room;
    for (const int face : TagsOf(TheModel(), kFaces, TheModel().Get<Body>(target_)))
      all.Add(BoxOfFace(TheModel(), face));
    bool isOther = false, isAdded = false;
    for (const OpenLoop& loop : OpenLoopsOf(net_)) {
      const auto way = WayOut(net_, loop);
      if (!way) continue;
      const bool isHollow = tracer.IsHollow(loop);
      const auto by = isHollow ? all.Diagonal() : GapBefore(net_, loop, *way, target_, all.Diagonal());
      if (by && *by < kLinear) continue;
      Require(by && toolkit::LeadOut(net_, loop, *by * *way), KYM::Error::Clash);
      isOther = true, isAdded = isAdded || !isHollow;
    }
    Require(isOther && type_ != (isAdded ? KYM::PasteType::Subtract : KYM::PasteType::Add), KYM::Error::Clash);
    Lay();
    // Behind a gap there may be another wall, and a floor may lie beyond the body.
    std::set<int> own, reached, left;
    for (int i = 0; i < std::ssize(net_.faces); ++i)
      if (IsCopy(net_.faces[i])) {
        own.insert(i);
        left.insert(net_.faces[i].from.front());
        if (BoxOf(PatchOf(net_, i)).Meets(room)) reached.insert(i);
      }
    reached = ConnectedFaces(net_, SidesOf(net_), reached, [&](int, int face) { return own.contains(face); });
    Require(reached == own && left.size() == sources_.size(), KYM::Error::Clash);
  }

  void Write(Tracker& tracker) {
    Net packed = Packed(net_);
    std::vector<std::pair<int, std::size_t>> places;  // faces of the tool, each with a piece that is left of it
    for (std::size_t i = 0; i < packed.faces.size(); ++i)
      if (IsCopy(packed.faces[i])) places.emplace_back(packed.faces[i].from.front(), i);
    CopyRule rule;
    rule.allGroups = true;
    const std::set<int> items = ItemsOf(packed.read);
    const int newest = TheModel().HighestTag();
    const double before = mostLost_ ? VolumeOfTarget() : 0;
    AlignNewPlanes(packed);
    const NetResult result = CommitNet(packed, rule);
    Require(bool(result), KYM::Error::Clash,
            result || !IsApart() ? "what is pasted does not close the body"
                                 : "what is pasted lies where there is nothing to join or to take away");
    Require(!mostLost_ || before - VolumeOfTarget() < *mostLost_ + kLinear, KYM::Error::Clash,
            "what is pasted would take more of the body away than its own room");
    if (TheModel().Get<Body>(target_).type == BX::BodyType::Sheet && RimOfTarget().empty() && HoldsMaterial(target_)) {
      TheModel().Modify<Body>(target_).type = BX::BodyType::Solid;
      Require(RenewShells(target_), KYM::Error::Clash);
    }
    DropSpent(items);
    SettleCopies(target_, result.events, newest, true, keepsLessenedFeatures_);
    std::vector<int> own;
    for (const auto& [source, place] : places) {
      own.push_back(packed.faces[place].tag);
      copies_.emplace(source, own.back());
    }
    const int overlap = FindOverlap(target_, own);
    Require(overlap == 0, KYM::Error::Clash, "what is pasted would run into the body", {overlap});
    Require(!withoutTouch_ || !TouchOthers(target_, own, *withoutTouch_), KYM::Error::Clash,
            "what is pasted would only touch the body somewhere");
    std::vector<Event> events = result.events;
    for (Event& event : events) {
      if (event.kind != EventKind::Created || event.before.empty()) continue;
      if (const auto source = places_.find(event.before[0]); source != places_.end())
        event.kind = EventKind::Replaced, event.before = {source->second};
    }
    tracker.Add(std::move(events));
  }
  // Refuses a body that comes to touch itself where the tool is.
  void ForbidTouching() { withoutTouch_ = BoxOfTool(); }
  // Features of the tool stay with what of them lies in the body.
  void KeepLessenedFeatures() { keepsLessenedFeatures_ = true; }
  // Entities of the tool, each with one that went from the body and comes back with it.
  void SetPlaces(const std::map<int, int>& places) { places_ = places; }
  Rims HowItRan() const { return rims_; }
  const std::map<int, int>& CopiesOfTool() const { return copies_; }  // by face of the tool

 private:
  bool IsApart() const { return FacesNear(target_, BoxOfTool().Grown(kNear)).empty(); }

  bool CloseSidesUnlessLevelWith(int body) {
    bool isOther = false;
    for (const Fins& hole : HolesFor(net_))
      if (toolkit::CloseSides(net_, turns_, hole, body)) isOther = true;
    toolFaces_ = static_cast<int>(net_.faces.size());
    return isOther;
  }

  // Where the way runs beyond the tool's own rim, the seam of a round wall would end amid the wall.
  void DropLooseSeams(const Around& before) {
    const Around around(net_);
    for (int i = 0; i < std::ssize(net_.edges); ++i) {
      const auto [left, right] = around.sides[i];
      const auto isLoose = [&](int vertex) {
        return vertex >= 0 && around.edges[vertex].size() == 1 && before.edges[vertex].size() > 1;
      };
      const Net::Edge& edge = net_.edges[i];
      if (left >= 0 && left == right && edge.start != edge.end && (isLoose(edge.start) || isLoose(edge.end)))
        JoinFaces(net_, i);
    }
  }

  bool DropNeedlessCorners() {
    const Around around(net_);
    std::vector<int> needless;
    std::set<int> parted;
    for (int i = 0; i < std::ssize(around.edges); ++i) {
      const std::vector<int>& own = around.edges[i];
      const bool isOneEdge = own.size() == 1 && net_.edges[own[0]].start == net_.edges[own[0]].end &&
                             net_.edges[own[0]].curve->Parameters().periodic;
      if (!isOneEdge && (own.size() != 2 || !Coincident(*net_.edges[own[0]].curve, *net_.edges[own[1]].curve)))
        continue;
      needless.push_back(i);
      parted.insert(own.begin(), own.end());
    }
    JoinEdges(net_, needless);
    for (const int index : parted) {
      Net::Edge& edge = net_.edges[index];
      const Range range = edge.curve->Parameters();
      if (edge.start < 0) edge.t0 = range.low, edge.t1 = range.high;
      FitEnds(index);
    }
    return !needless.empty();
  }

  // The edges of the body that bound one face alone, with that face.
  std::map<int, int> RimOfTarget() const {
    const Model& model = TheModel();
    std::map<int, int> rim;
    for (const int edge : Items(model, kEdges, model.Get<Body>(target_)))
      if (const int fin = model.Get<Edge>(edge).firstFin; fin && !model.Get<Fin>(fin).nextOnEdge)
        rim[edge] = FaceOf(model, model.Get<Fin>(fin));
    return rim;
  }

  void ReadTool(int tool, const Transform* motion) {
    const std::vector<int> faces = FacesOfSheet(tool);
    Require(!faces.empty(), KYM::Error::WrongEntity);
    Require(tool != target_, KYM::Error::WrongEntity, "what is pasted is the body itself");
    net_ = ReadShape(faces);
    net_.body = target_;
    net_.read.clear();
    const auto turnIntoCopy = [](auto& items) {
      for (auto& item : items) item.from = {std::exchange(item.tag, 0)};
    };
    if (const auto memory = MemoryOf(tool)) {
      std::map<int, int> edges;  // by identifier
      for (const Net::Edge& edge : net_.edges) edges[TheModel().Get<Edge>(edge.tag).ident] = edge.tag;
      for (const ToolMemory::Side& side : memory->sides)
        if (const auto edge = edges.find(side.edge); edge != edges.end()) turns_[edge->second] = side.turn;
    }
    for (const Net::Face& face : net_.faces) sources_.push_back(face.tag);
    toolFaces_ = static_cast<int>(net_.faces.size());
    turnIntoCopy(net_.faces), turnIntoCopy(net_.edges), turnIntoCopy(net_.vertices);
    for (Net::Face& face : net_.faces)
      for (Net::Loop& loop : face.loops) loop.tag = 0;
    if (!motion) return;
    for (Net::Vertex& vertex : net_.vertices) vertex.point = motion->Point(vertex.point);
    for (Net::Face& face : net_.faces) face.surface = face.surface->Transformed(*motion);
    for (Net::Edge& edge : net_.edges) {
      edge.curve = edge.curve->Transformed(*motion);
      if (edge.curve->Class() == BX_CLASS_line) edge.t0 *= motion->Scale(), edge.t1 *= motion->Scale();
    }
    if (motion->Reflects()) TurnLoops();
  }
  void TurnLoops() {
    for (Net::Face& face : net_.faces)
      for (Net::Loop& loop : face.loops) {
        std::reverse(loop.fins.begin(), loop.fins.end());
        for (Net::Fin& fin : loop.fins) fin.forward = !fin.forward;
      }
  }

  bool IsCopy(const Net::Face& face) const {
    return !face.tag && !face.from.empty() && std::ranges::count(sources_, face.from.front());
  }

  // Above 0 where the tool stands out of the body, below 0 where it leads into it.
  double RiseAt(const Leg& leg) const { return RiseOf(net_.faces[leg.toolFace], ArcOf(leg), AsItIs(leg.face)); }
  // Else it stands out, or goes on in faces of the body: a copy may lie on what it was made of.
  bool LeadsIn(const Way& way) const {
    return std::ranges::all_of(way, [this](const Leg& leg) { return RiseAt(leg) < -kSmooth; });
  }

  static bool Coincide(const Net::Edge& a, const Net::Edge& b) {
    return (a.start < 0) == (b.start < 0) &&
           std::ranges::all_of(std::array{0.0, 0.3, 0.5, 0.7, 1.0}, [&](double share) {
             const Vec3 p = a.curve->Point(IntervalOf(a).At(share));
             return Distance(p, b.curve->Point(b.curve->Nearest(p, {b.t0, b.t1}))) < kNear;
           });
  }

  int IndexOf(int tag, const std::vector<Net::Face>& faces) const {
    for (std::size_t i = 0; i < faces.size(); ++i)
      if (faces[i].tag == tag) return static_cast<int>(i);
    return -1;
  }

  // The walls of what goes through the tool end at its opening, and the face in which they ended is closed there.
  void Lengthen(const Passage& passage) {
    ExtendShape(net_, passage.walls);
    for (Net::Face& face : net_.faces)
      std::erase_if(face.loops, [&](const Net::Loop& loop) { return loop.tag == passage.loop; });
    const Around around(net_);
    std::map<int, Net::Fin> inPlaceOf;  // by edge of the opening
    std::set<int> moved;                // vertices
    for (std::size_t i = 0; i < passage.edges.size(); ++i) {
      const Net::Fin& old = passage.opening[i];
      const Net::Edge& from = net_.edges[old.edge];
      const auto to = std::ranges::find(net_.edges, passage.edges[i], &Net::Edge::tag);
      const int edge = static_cast<int>(to - net_.edges.begin());
      const Net::Fin fin{edge, around.sides[edge].left < 0};  // the wall has the other side
      to->curve = from.curve, to->t0 = from.t0, to->t1 = from.t1;
      to->forward = (from.forward == old.forward) == fin.forward;
      inPlaceOf[old.edge] = fin;
      if (to->start < 0 || from.start < 0) continue;
      const int corner = StartOf(net_, fin), gone = StartOf(net_, old);
      net_.vertices[corner].point = net_.vertices[gone].point;
      merged_[gone] = corner;
      moved.insert({corner, gone});
    }
    for (int i = 0; i < toolFaces_; ++i)
      for (Net::Loop& loop : net_.faces[i].loops)
        for (Net::Fin& fin : loop.fins)
          if (const auto own = inPlaceOf.find(fin.edge); own != inPlaceOf.end()) fin = own->second;
    for (std::size_t i = 0; i < net_.edges.size(); ++i)
      if (moved.contains(net_.edges[i].start) || moved.contains(net_.edges[i].end)) FitEnds(static_cast<int>(i));
  }

  // The new edges with their vertices; the body's edges get vertices where they are crossed.
  void Draw(const Way& way) {
    std::vector<int> faces;
    const bool staysInside = StaysInside(way) && !parted_.contains(way[0].face);
    for (const Leg& leg : way) faces.push_back(leg.face);
    if (!staysInside) ExtendShape(net_, faces);

    std::vector<int> vertices;  // at the end of each leg
    for (const Leg& leg : way) {
      if (leg.crossed) {
        const Arc arc = ArcOf(TheModel(), leg.crossed);
        const Vec3 along = arc.curve->Tangent(arc.curve->Nearest(leg.end, arc.within));
        rims_ = std::max(rims_, Parallel(along, leg.curve->Tangent(leg.to)) ? Rims::AlongEdges : Rims::OverEdges);
        vertices.push_back(Cross(leg));
        if (leg.corner >= 0) merged_[leg.corner] = vertices.back();
      } else if (leg.corner >= 0) {
        net_.vertices[leg.corner].point = leg.end;
        vertices.push_back(leg.corner);
      } else {
        vertices.push_back(-1);
      }
    }
    std::vector<int>& edges = edges_.emplace_back();
    for (std::size_t i = 0; i < way.size(); ++i) {
      const Leg& leg = way[i];
      Net::Edge edge{.curve = leg.curve, .forward = leg.to > leg.from};
      edge.t0 = std::min(leg.from, leg.to), edge.t1 = std::max(leg.from, leg.to);
      edge.start = vertices[(i + way.size() - 1) % way.size()], edge.end = vertices[i];
      edges.push_back(static_cast<int>(net_.edges.size()));
      net_.edges.push_back(edge);
      if (!staysInside) drawn_[leg.face].push_back({edges.back(), false});
    }
    if (staysInside) AddHole(way[0].face, edges);
  }

  // What a way that stays inside one face leaves of it, as the sweep of a rim.
  static Sweep SweepLeft(const Way& way) {
    const Target face = AsItIs(way[0].face);
    std::vector<Arc> rim;  // the face lies on the right of the way
    for (auto leg = way.rbegin(); leg != way.rend(); ++leg) {
      rim.push_back(ArcOf(*leg));
      rim.back().forward = !rim.back().forward;
    }
    return SweepOf({face.surface.get(), face.forward, {}}, rim);
  }
  // Whether a way leaves more of a face than a hole: it runs round a wall, or the tool stands about what is within.
  static bool Parts(const Way& way) { return StaysInside(way) && !SweepLeft(way).IsHole(); }
  // What is within stays only where the tool goes round it in that face, as a groove does. Else all the rest of the
  // body would go: a pocket whose floor has left the body stood on the side away from its mouth.
  static bool IsHeldByAnother(const Way& way, const std::vector<Way>& ways) {
    return SweepLeft(way).Winds() || std::ranges::any_of(ways, [&](const Way& other) {
             return StaysInside(other) && other[0].face == way[0].face && !Parts(other);
           });
  }

  // A hole in one face needs nothing else of it, however many it has.
  void AddHole(int tag, const std::vector<int>& edges) {
    int face = IndexOf(tag, net_.faces);
    if (face < 0) {
      const Target old = AsItIs(tag);
      face = static_cast<int>(net_.faces.size());
      net_.faces.push_back({.tag = tag, .surface = old.surface, .forward = old.forward, .whole = false});
      net_.read.push_back(tag);
    }
    std::vector<Net::Fin> fins;
    for (auto edge = edges.rbegin(); edge != edges.rend(); ++edge) fins.push_back({*edge, false});
    net_.faces[face].loops.push_back({.fins = fins});
  }

  // Splits the crossed edge, or the piece of it there.
  int Cross(const Leg& leg) {
    for (std::size_t i = 0; i < net_.edges.size(); ++i) {
      const Net::Edge& edge = net_.edges[i];
      const bool isPiece = std::find(edge.from.begin(), edge.from.end(), leg.crossed) != edge.from.end();
      if (edge.tag != leg.crossed && !isPiece) continue;
      const double t = edge.curve->Nearest(leg.end, {edge.t0, edge.t1});
      if (Distance(edge.curve->Point(t), leg.end) < kNear) return SplitEdge(net_, static_cast<int>(i), t);
    }
    Refuse(KYM::Error::Clash);
  }

  // The open edges of the tool give way to the drawn ones, the others get new ends.
  void TrimTool(const std::vector<Way>& ways) {
    std::map<int, std::vector<std::vector<Net::Fin>>> drawn;  // by face of the tool, in runs
    for (std::size_t i = 0; i < ways.size(); ++i) {
      const Way& way = ways[i];
      for (std::size_t k = 0; k < way.size(); ++k) {
        const std::size_t before = (k + way.size() - 1) % way.size();
        auto& runs = drawn[way[k].toolFace];
        if (k == 0 || way[k].toolFace != way[before].toolFace || way[before].corner >= 0) runs.emplace_back();
        runs.back().push_back({edges_[i][k], true});
      }
    }
    const Around around(net_);
    for (auto& [face, runs] : drawn) {
      std::vector<Net::Fin> fins;
      for (const Net::Loop& loop : net_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          if (around.sides[fin.edge].left >= 0 && around.sides[fin.edge].right >= 0) fins.push_back(fin);
      for (const auto& run : runs) fins.insert(fins.end(), run.begin(), run.end());
      for (const Net::Fin& fin : fins) FitEnds(fin.edge);
      const bool hadTip = ReachesTip(face);
      Reloop(net_, face, fins);
      // The way went round the other side of a wall that is not there.
      Require(hadTip || !ReachesTip(face), KYM::Error::Clash);
    }
  }
  // Whether a cone is bounded on one side alone.
  bool ReachesTip(int face) const {
    if (!As<Cone>(net_.faces[face].surface)) return false;
    const std::vector<Sweep> sweeps = SweepsOf(PatchOf(net_, face));
    return std::ranges::count_if(sweeps, &Sweep::Winds) % 2 == 1;
  }
  void FitEnds(int index) {
    Net::Edge& edge = net_.edges[index];
    for (int* vertex : {&edge.start, &edge.end})
      if (const auto merged = merged_.find(*vertex); merged != merged_.end()) *vertex = merged->second;
    Require((edge.start < 0) == (edge.end < 0), KYM::Error::Clash);  // it stopped where the way did not turn
    if (edge.start < 0 || edge.start == edge.end) return;
    toolkit::FitEnds(net_, edge);
    Require(edge.t0 < edge.t1, KYM::Error::Clash);  // its corners have passed each other
  }

  Box BoxOfTool() const {
    Box box;
    for (int i = 0; i < toolFaces_; ++i) box.Add(BoxOf(PatchOf(net_, i)));
    return box;
  }
  // No tool takes more than that, however it is turned.
  double RoomOfTool() const { return kPi / 6 * std::pow(BoxOfTool().Diagonal(), 3); }
  double VolumeOfTarget() const {
    const Model& model = TheModel();
    double volume = 0;
    for (const int face : Items(model, kFaces, model.Get<Body>(target_)))
      volume += VolumeUnder(kernel::PatchOf(model, face), {}).amount;
    return volume;
  }

  // Edges that have lost a face of the body. On those within what is left of it nothing else may have hung.
  struct Bared {
    std::vector<int> edges;
    std::set<int> within;
  };

  // Of each face that was crossed the part on the far side of the drawn edges stays, and what hung on the rest goes.
  // Answers whether whole faces went.
  bool CutTarget() {
    for (int i = 0; i < toolFaces_; ++i) toolBoxes_.push_back(BoxOf(PatchOf(net_, i)));
    Bared bared;
    for (const auto& [tag, drawn] : drawn_) CutFace(IndexOf(tag, net_.faces), drawn, bared);
    return TakeOutHanging(bared);
  }

  void CutFace(int face, const std::vector<Net::Fin>& drawn, Bared& bared) {
    const std::vector<Net::Loop> loops = net_.faces[face].loops;
    std::map<int, Net::Fin> old, turning;  // by the vertex where they start
    for (const Net::Loop& loop : loops)
      for (const Net::Fin& fin : loop.fins) old[StartOf(net_, fin)] = fin;
    for (const Net::Fin& fin : drawn) turning[StartOf(net_, fin)] = fin;
    std::set<std::pair<int, bool>> kept;
    std::vector<Net::Fin> fins;
    for (const Net::Fin& first : drawn)
      for (Net::Fin fin = first; kept.insert({fin.edge, fin.forward}).second;) {
        fins.push_back(fin);
        const int end = EndOf(net_, fin);
        Require(turning.contains(end) || old.contains(end), KYM::Error::Clash);
        fin = turning.contains(end) ? turning.at(end) : old.at(end);
      }

    std::vector<Patch> left;  // made when it is asked for
    Net cut;                  // owns what they are made of
    const auto isLeft = [&](int index, bool strictly) {
      if (left.empty()) {
        cut = net_;
        cut.faces[face].whole = true;
        Reloop(cut, face, fins);
        left.push_back(PatchOf(cut, face));
        for (std::size_t i = net_.faces.size(); i < cut.faces.size(); ++i)
          left.push_back(PatchOf(cut, static_cast<int>(i)));
      }
      const Vec3 middle = net_.edges[index].curve->Point(IntervalOf(net_.edges[index]).Middle());
      return std::ranges::any_of(left, [&](const Patch& part) {
        const auto place = HoldingOf(part, middle).place;
        return place == Holding::In || (!strictly && place != Holding::Off);
      });
    };
    // Loops that the way never met stay when they lie in what is left.
    for (const Net::Loop& loop : loops) {
      const bool isMet = std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) {
        const int start = StartOf(net_, fin);
        return kept.contains({fin.edge, fin.forward}) || (start >= 0 && turning.contains(start));
      });
      if (!isMet && !loop.fins.empty() && isLeft(loop.fins[0].edge, false))
        for (const Net::Fin& fin : loop.fins) fins.push_back(fin), kept.insert({fin.edge, fin.forward});
      for (const Net::Fin& fin : loop.fins) {
        if (kept.contains({fin.edge, fin.forward})) continue;
        if (isMet && isLeft(fin.edge, true)) bared.within.insert(fin.edge);
        bared.edges.push_back(fin.edge);
      }
    }
    Reloop(net_, face, fins);
  }

  // Faces that hung on bared edges go, and bare others.
  bool TakeOutHanging(const Bared& bared) {
    bool hasTaken = false;
    for (std::vector<int> edges = bared.edges; !edges.empty();) {
      const Around around(net_);
      std::map<int, int> going;  // tags by place
      for (const int edge : edges)
        for (const int face : {around.sides[edge].left, around.sides[edge].right})
          if (face >= toolFaces_ && !drawn_.contains(net_.faces[face].tag)) {
            Require(!bared.within.contains(edge), KYM::Error::Clash);
            going[face] = net_.faces[face].tag;
          }
      std::vector<int> tags;
      for (const auto& [face, tag] : going) tags.push_back(tag);
      ExtendShape(net_, tags);
      edges.clear();
      for (const auto& [face, tag] : going) {
        Require(!IsPierced(face), KYM::Error::Clash);
        for (const Net::Loop& loop : net_.faces[face].loops)
          for (const Net::Fin& fin : loop.fins) edges.push_back(fin.edge);
        TakeOut(net_, face);
        hasTaken = true;
      }
    }
    return hasTaken;
  }

  // Whether the tool cuts through a face that is to go: what it belongs to lies on both sides. A round wall has no
  // edge there.
  bool IsPierced(int face) const {
    const Patch wall = PatchOf(net_, face);
    const Box box = BoxOf(wall);
    for (int i = 0; i < toolFaces_; ++i) {
      if (!toolBoxes_[i].Meets(box)) continue;
      const Patch own = PatchOf(net_, i);
      const auto isWithin = [](const Patch& patch, const Vec3& p) { return HoldingOf(patch, p).place == Holding::In; };
      for (const std::vector<Arc>& loop : wall.loops)
        for (const Arc& arc : loop)
          for (const CurveHit& hit : IntersectCurve(*arc.curve, arc.within, *own.surface))
            if (isWithin(own, hit.point)) return true;
      if (As<Plane>(wall.surface)) continue;
      for (const MeetingPiece& piece : IntersectSurfaces(net_.faces[face].surface, net_.faces[i].surface, box).pieces)
        for (const double share : {0.1, 0.3, 0.5, 0.7, 0.9})
          if (const Vec3 p = piece.curve ? piece.curve->Point(piece.interval.At(share)) : piece.point;
              isWithin(wall, p) && isWithin(own, p))
            return true;
    }
    return false;
  }

  const int target_, type_;
  Net net_;                          // the tool's faces first
  std::optional<Box> withoutTouch_;  // a room
  bool keepsLessenedFeatures_ = false;
  int toolFaces_ = 0;
  Turns turns_;  // beyond its open edges
  std::vector<Box> toolBoxes_;
  std::vector<int> sources_;
  std::map<int, int> copies_, places_;
  Rims rims_ = Rims::WithinFaces;
  // Of the body's volume, where whole faces go with it: on the wrong side of a tool that is all the rest of the body.
  std::optional<double> mostLost_;
  std::vector<std::vector<int>> edges_;         // of each way
  std::set<int> parted_;                        // faces of the body of which a way leaves more or less than a hole does
  std::map<int, std::vector<Net::Fin>> drawn_;  // by face of the body that is crossed or parted
  std::map<int, int> merged_;                   // vertices of the tool that fell on edges of the body
};

using Copies = std::map<int, int>;  // of the tool's faces

// How a tool may be joined to a body.
struct Joining {
  void (Paste::*join)();
  bool (Paste::*prepare)() = nullptr;  // the tool first; false: that changes nothing about it
  bool isTold = false;                 // the host reads why this is refused
};
// The likeliest first.
constexpr Joining kJoinings[] = {
    {&Paste::Close},
    {&Paste::Trace, &Paste::CloseSidesNotLevel},
    {&Paste::Trace, &Paste::CloseSides},
    {&Paste::Lay, &Paste::CloseSidesNotLevel},
    {&Paste::LeadOut, &Paste::CloseSidesNotLevel},
    {&Paste::Trace, nullptr, true},
    {&Paste::Trace, &Paste::DropNeedless},
    {&Paste::Lay},
    {&Paste::LeadOut},
    {&Paste::LeadOut, &Paste::CloseSides},
};
constexpr Joining kJoiningsOfClosed[] = {{&Paste::StandApart, nullptr, true}, {&Paste::Lay}, {&Paste::Touch}};

// Refuses when none of them works out.
Copies Join(const Paste& paste, std::span<const Joining> joinings, Tracker& tracker) {
  int code = KYM::Error::Ok;
  for (const Joining& joining : joinings) {
    Paste own = paste;
    if (joining.prepare && !(own.*joining.prepare)()) continue;
    try {
      ChangeScope attempt;
      (own.*joining.join)();
      own.Write(tracker);
      attempt.Keep();
      return own.CopiesOfTool();
    } catch (const Refusal& refusal) {
      if (joining.isTold) code = refusal.code;
    }
  }
  Refuse(code);
}

// Where two faces do not meet there is nothing to round.
void RoundBetween(std::vector<BlendRecipe> recipes, Tracker& tracker) {
  std::set<int> faces;
  for (const BlendRecipe& recipe : recipes) faces.insert(recipe.unders[0]);
  Net net = ReadShape(std::vector<int>(faces.begin(), faces.end()));
  std::set<std::pair<int, int>> pairs;  // faces that meet
  const Around around(net);
  for (const auto& [left, right] : around.sides) {
    if (left >= 0 && right >= 0) pairs.insert(std::minmax(net.faces[left].tag, net.faces[right].tag));
  }
  std::erase_if(recipes, [&](const BlendRecipe& recipe) {
    return !pairs.contains(std::minmax(recipe.unders[0], recipe.unders[1]));
  });
  if (recipes.empty()) return;
  Require(PutOn(net, recipes), KYM::Error::BlendDoesNotFit, "the blends round what is pasted do not fit");
  Net packed = Packed(net);
  const NetResult result = CommitNet(packed);
  Require(bool(result), KYM::Error::BlendDoesNotFit);
  tracker.Add(result.events);
}

// Blends between what was pasted and the body, as they were when it was cut out.
void PutBlendsBack(int target, int tool, const ToolMemory& memory, const Copies& copies, Tracker& tracker) {
  const Model& model = TheModel();
  const auto faceAt = [&](int body, int ident) {
    for (const int face : Items(model, kFaces, model.Get<Body>(body)))
      if (model.Get<Face>(face).ident == ident) return face;
    return 0;
  };
  std::vector<BlendRecipe> recipes;
  std::vector<int> faces;
  for (const ToolMemory::Blend& blend : memory.blends) {
    const int above = faceAt(tool, blend.toolFace), beneath = faceAt(target, blend.targetFace);
    if (above == 0 || beneath == 0 || !copies.contains(above)) continue;
    recipes.push_back({0, blend.radius, {copies.at(above), beneath}});
    faces.push_back(copies.at(above));
  }
  if (recipes.empty() || !TryChange(tracker, [&](Tracker& told) { RoundBetween(recipes, told); })) return;
  // A blend that runs round cannot be put on the one half of a wall alone, nor over a seam.
  const auto run = [&](const std::vector<Event>& joined, Tracker& told) {
    for (const Event& event : joined)
      for (BlendRecipe& recipe : recipes)
        for (int& under : recipe.unders)
          if (event.kind == EventKind::Merged && std::ranges::count(event.before, under) > 0) under = event.after[0];
    RoundBetween(recipes, told);
  };
  const WholeChange change{.mayJoin = [](int, int) { return true; }, .motionOf = {}, .run = run};
  Require(ChangeAsWhole(faces, change, tracker), KYM::Error::BlendDoesNotFit,
          "the blends round what is pasted do not fit");
}

}  // namespace

Rims PasteFaces(int body, int sheet, bool isTurned, Tracker& tracker, const std::map<int, int>& places) {
  Paste paste(body, sheet, nullptr, KYM::PasteType::AsRemembered);
  paste.SetPlaces(places);
  if (isTurned) paste.Turn();
  paste.Trace();
  paste.Write(tracker);
  return paste.HowItRan();
}

void PasteAcross(int body, int sheet, bool isTurned, Tracker& tracker) {
  Paste paste(body, sheet, nullptr, KYM::PasteType::AsRemembered);
  if (isTurned) paste.Turn();
  paste.KeepLessenedFeatures();
  Join(paste, kJoinings, tracker);
}

void CutOut(int body, int sheet, Tracker& tracker) {
  Paste paste(body, sheet, nullptr, KYM::PasteType::AsRemembered);
  paste.Lay();
  paste.Write(tracker);
}

}  // namespace toolkit

using namespace toolkit;

int KYM_BODY_paste(int target, int tool, int transform, const KYM_BODY_paste_o_s* options,
                   KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_BODY_paste",
      [&] {
        const KYM_BODY_paste_o_s chosen = kernel::Chosen(options);
        const kernel::Model& model = kernel::TheModel();
        const kernel::Transform* motion = transform ? model.Get<kernel::TransformItem>(transform).value.get() : nullptr;
        model.Get<kernel::Body>(target);
        const auto memory = MemoryOf(tool);
        Tracker tracker;
        Paste paste(target, tool, motion, chosen.type);
        // What a drag has cut out comes back wherever it goes: it must be able to pass a place where it touches.
        if (!memory || chosen.type != KYM::PasteType::AsRemembered) paste.ForbidTouching();
        const bool isClosed = paste.IsClosed();
        if (isClosed) paste.TurnAsWished();
        const bool mayBeThere = !isClosed && chosen.type == KYM::PasteType::AsRemembered;
        std::optional<Copies> copies = mayBeThere ? paste.FindInPlace() : std::nullopt;
        if (!copies) copies = Join(paste, isClosed ? std::span<const Joining>(kJoiningsOfClosed) : kJoinings, tracker);
        if (memory && chosen.reblend == KYM::Reblend::Yes) PutBlendsBack(target, tool, *memory, *copies, tracker);
        tracker.Give(tracking);
      },
      target, tool);
}
