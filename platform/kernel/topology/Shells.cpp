/*
 * Sorts the sides of a body's faces into shells and the shells into regions, then writes the
 * result back while keeping old records where it can. Sides are joined round each edge, and lines
 * sent outwards from each connected piece show which shells face each other across empty space or
 * material. Edges without faces and lone vertices come last, since they take over what shells are
 * left. The body's type can then be read from the regions, and a separate search tells whether
 * given faces hang together without touching any record.
 */
#include "kernel/topology/Shells.h"

#include <map>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Sets.h"

namespace kernel {
namespace {

// Works on the sides of faces: face i has side 2 i in front, into which its normal points, and 2 i + 1 behind. Sides
// that hang together round an edge are one shell, faces that do are one piece.
class Flood {
 public:
  // A body without regions has never been through here, so how its faces are turned is not taken
  // for granted.
  Flood(int body, bool isUnsure)
      : body_(body),
        faces_(TagsOf(model_, kFaces, model_.Get<Body>(body))),
        sides_(2 * static_cast<int>(faces_.size())),
        pieces_(static_cast<int>(faces_.size())) {
    for (std::size_t i = 0; i < faces_.size(); ++i) numbers_[faces_[i]] = static_cast<int>(i);
    isSolid_ = model_.Get<Body>(body).type == BX::BodyType::Solid;
    for (const int region : Items(model_, kRegions, model_.Get<Body>(body)))
      isSolid_ = isSolid_ || model_.Get<Region>(region).solid;
    isUnsure_ = isUnsure || model_.Get<Body>(body).regions.first == 0;
  }

  // Nothing is written before the check for a solid turned inside out, so the model stays as it
  // was when this gives false. Write has to precede WriteWires, which needs the outside region and
  // the face shells, and clears away what was not used again.
  bool Run() {
    for (const int edge : Items(model_, kEdges, model_.Get<Body>(body_))) JoinRound(edge);
    std::map<int, int> regions = FindRegions();  // by shell, each named by its first side; the outside is -1
    if (isOutsideIn_) return false;
    Write(regions);
    WriteWires();
    return true;
  }

 private:
  struct Leaf {
    int face;
    bool forward;  // the fin
    double angle;  // of the way into the face, round the edge
  };

  void JoinRound(int edge) {
    const Edge& record = model_.Get<Edge>(edge);
    std::vector<Leaf> leaves;
    for (const int fin : FinsOn(model_, record)) {
      const Fin& f = model_.Get<Fin>(fin);
      leaves.push_back({numbers_.at(FaceOf(model_, f)), f.forward, 0});
    }
    if (leaves.empty()) return;
    // Two leaves have the same neighbours in either order, so only three or more need sorting.
    if (leaves.size() > 2) SortRound(edge, leaves);
    for (std::size_t i = 0; i < leaves.size(); ++i) {
      // Going on round the edge from a leaf one leaves its front when the fin runs forward, else its back, and meets
      // the next one from the other side.
      const Leaf &leaf = leaves[i], &next = leaves[(i + 1) % leaves.size()];
      // Take face 0 with a forward fin and face 1 with a reversed one: sides 0 and 2 are joined,
      // then 3 and 1, fronts with fronts and backs with backs. A leaf alone on its edge is its own
      // neighbour, which joins its front to its back; that is how an open sheet comes to have one
      // shell.
      sides_.Join(2 * leaf.face + !leaf.forward, 2 * next.face + next.forward);
      pieces_.Join(leaf.face, next.face);
    }
  }

  void SortRound(int edge, std::vector<Leaf>& leaves) const {
    const Arc arc = ArcOf(model_, edge);
    if (!arc.curve) return;
    // The order is taken at the middle of the edge and holds for its whole length.
    const double t = arc.within.Middle();
    const Vec3 p = arc.curve->Point(t);
    const Frame frame(p, arc.Tangent(t));
    for (Leaf& leaf : leaves) {
      const Face& face = model_.Get<Face>(faces_[leaf.face]);
      const SurfacePtr surface = SurfaceOf(model_, face);
      const Vec3 normal = (face.forward ? 1 : -1) * surface->Normal(surface->Nearest(p));
      // The normal crossed with the direction of the fin points to its left, where the face lies.
      const Vec3 inwards = frame.Turned(Cross(normal, leaf.forward ? frame.z : -frame.z));
      leaf.angle = Angle(inwards.x, inwards.y);
    }
    std::stable_sort(leaves.begin(), leaves.end(), [](const Leaf& a, const Leaf& b) { return a.angle < b.angle; });
  }

  // Where a way meets a face, and the side of it that lies behind.
  struct Hit {
    double t;
    int side;
  };
  // None when the way runs along an edge or touches the face.
  std::optional<std::vector<Hit>> HitsOf(int face, const Vec3& from, const Vec3& direction) const {
    std::vector<Hit> hits;
    // The cross product is the distance of the box centre from the line, so direction must have
    // length 1. A line that passes outside the ball round the box cannot hit the face.
    if (Length(Cross(boxes_[face].Centre() - from, direction)) > boxes_[face].Diagonal() / 2 + kLinear) return hits;
    const Patch patch = PatchOf(model_, faces_[face]);
    // Starts a little before 0 so that the face the way sets out from is among the hits.
    for (const CurveHit& hit :
         IntersectCurve(Line(from, direction), {-kLinear, 2 * whole_.Diagonal() + 1}, *patch.surface)) {
      const Holding holding = HoldingOf(patch, hit.point);
      if (!holding) continue;
      if (hit.touches || holding.place != Holding::In) return std::nullopt;
      // The side entered by crossing: with the normal against the way it is the back, 2 face + 1,
      // else the front, 2 face.
      hits.push_back({hit.t, 2 * face + (Dot(patch.Normal(hit.uv), direction) < 0)});
    }
    return hits;
  }
  // Of all faces, on a way from a place on a piece to the outside.
  std::optional<std::vector<Hit>> HitsFrom(const std::vector<int>& piece, const Vec3& direction) const {
    // Looks for a face with no more than one loop and falls back on the first of the piece.
    const auto start = std::ranges::find_if(piece, [this](int face) {
      const auto& loops = model_.Get<Face>(faces_[face]).loops;
      return loops.first == loops.last;  // one with many holes takes long
    });
    const auto from = InteriorPoint(PatchOf(model_, faces_[start == piece.end() ? piece[0] : *start]));
    if (!from) return std::nullopt;
    std::vector<Hit> all;
    for (std::size_t face = 0; face < faces_.size(); ++face) {
      const auto hits = HitsOf(static_cast<int>(face), *from, direction);
      // One unclear face spoils the whole way, as a missing hit would join the wrong shells.
      if (!hits) return std::nullopt;
      all.insert(all.end(), hits->begin(), hits->end());
    }
    std::ranges::stable_sort(all, std::less(), &Hit::t);
    return all;
  }

  // Shells between which nothing lies bound one region.
  std::map<int, int> FindRegions() {
    std::map<int, std::vector<int>> pieces;
    for (std::size_t i = 0; i < faces_.size(); ++i)
      pieces[pieces_.Of(static_cast<int>(i))].push_back(static_cast<int>(i));
    // A piece is named by its lowest face. If the front and back of that face are in different
    // shells, the piece separates two spaces.
    const auto hasInside = [this](const auto& piece) {
      return sides_.Of(2 * piece.first) != sides_.Of(2 * piece.first + 1);
    };
    // Open sheets hold nothing, and a solid in one piece stays as it is: no need to look what lies outside.
    const bool isKnown = std::ranges::none_of(pieces, hasInside) || (pieces.size() == 1 && isSolid_ && !isUnsure_);
    if (!isKnown)
      for (const int face : faces_) whole_.Add(boxes_.emplace_back(BoxOfFace(model_, face)));

    const int sides = 2 * static_cast<int>(faces_.size()), outside = sides;
    Sets regions(sides + 1);
    for (int side = 0; side < sides; ++side) regions.Join(side, sides_.Of(side));
    for (const auto& [first, piece] : pieces) {
      std::optional<std::vector<Hit>> hits;
      for (const Vec3& d : {Vec3{0.267, 0.534, 0.802}, Vec3{-0.811, 0.324, 0.487}, Vec3{0.345, -0.862, 0.371},
                            Vec3{0.123, 0.456, -0.881}, Vec3{0.577, 0.211, -0.789}})
        if (!isKnown && !hits) hits = HitsFrom(piece, Unit(d));
      // This also catches a piece for which all five directions were unclear.
      if (!hits || hits->empty()) {
        regions.Join(2 * first, outside);
        continue;
      }
      // Between two hits in a row lies nothing, so the far side of one and the near side of the
      // next bound the same region; ^ 1 turns a side into the opposite one. With hits 0 and 3,
      // sides 0 and 2 are joined, and side 3 goes to the outside.
      for (std::size_t i = 1; i < hits->size(); ++i) regions.Join((*hits)[i - 1].side, (*hits)[i].side ^ 1);
      regions.Join(hits->back().side, outside);
    }
    if (isSolid_) {
      // In a solid, fronts look into air and backs into material. If a closed shell is turned
      // inside out, its back is joined to the outside, and one region turns up in both sets.
      std::set<int> air{regions.Of(outside)}, material;
      for (const auto& piece : pieces)
        if (hasInside(piece)) air.insert(regions.Of(2 * piece.first)), material.insert(regions.Of(2 * piece.first + 1));
      isOutsideIn_ = std::ranges::any_of(material, [&](int region) { return air.contains(region); });
    }
    std::map<int, int> named;
    // The outside has the highest number, so a set that contains it is named by some side; -1
    // makes it recognisable.
    for (int side = 0; side < sides; ++side)
      named[sides_.Of(side)] = regions.Of(side) == regions.Of(outside) ? -1 : regions.Of(side);
    return named;
  }

  // Takes all shells off their regions, then hands tags out again. A shell keeps the tag its first
  // side had, if no other has claimed it: when one shell splits in two, the first part keeps the
  // record and the second gets a new one.
  void Write(const std::map<int, int>& regions) {
    const std::vector<int> oldRegions = TagsOf(model_, kRegions, model_.Get<Body>(body_));
    std::set<int> freeRegions(oldRegions.begin(), oldRegions.end()), freeShells;
    std::map<int, int> homes;  // of old shells
    for (const int region : oldRegions)
      for (const int shell : TagsOf(model_, kShells, model_.Get<Region>(region))) {
        freeShells.insert(shell), homes[shell] = region;
        Remove(model_, kShells, region, shell);
      }

    std::map<int, int> regionTags, shellTags;
    const auto regionAt = [&](int name, int wanted, bool solid) {
      const auto known = regionTags.find(name);
      if (known != regionTags.end()) return known->second;
      // Erasing tells whether the wanted tag was still free, and claims it in the same step.
      int tag = freeRegions.erase(wanted) ? wanted : 0;
      if (!tag) {
        tag = Create(Region());
        Append(model_, kRegions, body_, tag);
      }
      if (model_.Get<Region>(tag).solid != solid) model_.Edit<Region>(tag).solid = solid;
      return regionTags[name] = tag;
    };
    // The outside is settled before any shell can claim the first old region, so that one stays
    // the outside. In a new body it is the first region created.
    regionAt(-1, oldRegions.empty() ? 0 : oldRegions.front(), false);

    for (int side = 0; side < 2 * static_cast<int>(faces_.size()); ++side) {
      const int shell = sides_.Of(side), face = faces_[side / 2];
      const int now = model_.Get<Face>(face).shells[side % 2];
      auto known = shellTags.find(shell);
      if (known == shellTags.end()) {
        int tag = freeShells.erase(now) ? now : 0;
        // A shell is named by its lowest side, so an odd name means that it begins with a back.
        // The six faces of a plain cube give shell 0 for the air and shell 1 for the material.
        const bool isSolid = isSolid_ && shell % 2 == 1;
        const int region = regionAt(regions.at(shell), homes.contains(now) ? homes[now] : 0, isSolid);
        if (!tag) tag = Create(Shell());
        Append(model_, kShells, region, tag);
        if (model_.Get<Shell>(tag).region != region) model_.Edit<Shell>(tag).region = region;
        known = shellTags.emplace(shell, tag).first;
      }
      if (now != known->second) model_.Edit<Face>(face).shells[side % 2] = known->second;
    }
    outside_ = regionTags[-1];
    // Unclaimed records are kept for WriteWires, which may use the shells again.
    wireShells_ = std::move(freeShells);
    emptyRegions_ = std::move(freeRegions);
  }

  // Edges without faces, and lone vertices: each connected set is a shell, or hangs on the face it touches.
  void WriteWires() {
    const std::vector<int> vertices = TagsOf(model_, kVertices, model_.Get<Body>(body_));
    std::map<int, int> numbers;
    // The right side of an assignment is evaluated first, so the size is read before the key goes
    // in and numbering starts at 0.
    for (const int vertex : vertices) numbers[vertex] = static_cast<int>(numbers.size());
    Sets sets(static_cast<int>(vertices.size()));
    std::vector<int> wires;
    std::map<int, int> shells;  // by set, then by ring
    for (const int edge : Items(model_, kEdges, model_.Get<Body>(body_))) {
      const Edge& record = model_.Get<Edge>(edge);
      if (!record.firstFin) {
        wires.push_back(edge);
      } else if (record.shell) {
        model_.Edit<Edge>(edge).shell = 0;  // it has got a face
      }
      // Edges with faces join their vertices too; through them a wire is found to hang on a face.
      if (record.ends[0].vertex) sets.Join(numbers[record.ends[0].vertex], numbers[record.ends[1].vertex]);
    }
    for (const int edge : Items(model_, kEdges, model_.Get<Body>(body_))) {
      const Edge& record = model_.Get<Edge>(edge);
      if (!record.firstFin || !record.ends[0].vertex) continue;
      const int face = FaceOf(model_, model_.Get<Fin>(record.firstFin));
      // The first face found for a set stays, as emplace does not overwrite. Wires of that set go
      // to the shell at its front.
      shells.emplace(sets.Of(numbers[record.ends[0].vertex]), model_.Get<Face>(face).shells[0]);
    }
    // A set of -1 stands for an edge without vertices. It is never looked up or stored, so each
    // such ring gets a shell to itself.
    const auto shellAt = [&](int set, int now) {
      if (const auto known = shells.find(set); known != shells.end() && set >= 0) return known->second;
      const int tag = wireShells_.erase(now) ? now : Create(Shell());
      Append(model_, kShells, outside_, tag);
      if (model_.Get<Shell>(tag).region != outside_) model_.Edit<Shell>(tag).region = outside_;
      if (set >= 0) shells[set] = tag;
      return tag;
    };
    for (const int edge : wires) {
      const Edge& record = model_.Get<Edge>(edge);
      const int shell = shellAt(record.ends[0].vertex ? sets.Of(numbers[record.ends[0].vertex]) : -1, record.shell);
      if (record.shell != shell) model_.Edit<Edge>(edge).shell = shell;
    }
    // These have no edge, yet they belong to a face and must not get a shell as lone vertices.
    std::set<int> inLoops;  // apexes
    for (const int face : faces_)
      for (const int loop : Items(model_, kLoops, model_.Get<Face>(face)))
        if (const int vertex = model_.Get<Loop>(loop).vertex) inLoops.insert(vertex);
    for (const int vertex : vertices) {
      const Vertex& record = model_.Get<Vertex>(vertex);
      const int shell =
          record.firstEnd || inLoops.contains(vertex) ? 0 : shellAt(sets.Of(numbers[vertex]), record.shell);
      if (record.shell != shell) model_.Edit<Vertex>(vertex).shell = shell;
    }
    // Only now is it certain that nobody wants them. Write has already taken the shells off their
    // regions, but the regions are still in the body's chain.
    for (const int shell : wireShells_) model_.Erase(shell);
    for (const int region : emptyRegions_) {
      Remove(model_, kRegions, body_, region);
      model_.Erase(region);
    }
  }

  template <class Record>
  int Create(Record record) {
    record.ident = model_.Edit<Body>(body_).nextIdent++;
    return model_.Create(model_.Get<Body>(body_).partition, body_, std::move(record));
  }

  // Members are initialised in the order they are declared, and the constructor's list reads
  // model_ to get faces_, and faces_ to size the sets. Keep them in this order.
  Model& model_ = TheModel();
  int body_;
  std::vector<int> faces_;
  std::map<int, int> numbers_;
  Sets sides_, pieces_;
  bool isSolid_ = false, isUnsure_ = false, isOutsideIn_ = false;
  std::vector<Box> boxes_;  // of the faces, where pieces may lie in each other
  Box whole_;
  int outside_ = 0;
  std::set<int> wireShells_, emptyRegions_;
};

// Steps from fin to fin through a face.
class Border {
 public:
  explicit Border(int face) { Enter(TheModel().Get<Face>(face).loops.first); }
  int At() const { return fin_; }  // 0 behind the last one
  // The fins of a loop form a ring, so coming back to the first one means going on to the next
  // loop. Not to be called once At gives 0.
  void Step() {
    const Loop& loop = TheModel().Get<Loop>(loop_);
    fin_ = TheModel().Get<Fin>(fin_).inLoop.next;
    if (fin_ == loop.firstFin) Enter(loop.inFace.next);
  }

 private:
  // Passes over loops without fins, which hold just a vertex.
  void Enter(int loop) {
    for (fin_ = 0, loop_ = loop; loop_ && !fin_;) {
      fin_ = TheModel().Get<Loop>(loop_).firstFin;
      if (!fin_) loop_ = TheModel().Get<Loop>(loop_).inFace.next;
    }
  }

  int loop_ = 0, fin_ = 0;
};

}  // namespace

// Goes out from all faces at once, by one fin of each face at a time: they meet soon, however many holes one has.
bool HangTogether(std::span<const int> faces) {
  const Model& model = TheModel();
  Sets sets(static_cast<int>(faces.size()));
  int parts = 0;
  std::map<int, int> sources;
  std::vector<std::pair<Border, int>> open;
  // Each face remembers the source that came to it first. When a second source arrives, the two
  // sets become one and there is one part less.
  const auto reach = [&](int face, int source) {
    const auto [known, isNew] = sources.emplace(face, source);
    if (isNew) open.push_back({Border(face), source});
    if (sets.Of(source) == sets.Of(known->second)) return;
    sets.Join(source, known->second);
    --parts;
  };
  for (const int face : faces) reach(face, parts++);
  while (parts > 1 && !open.empty()) {
    const std::size_t count = open.size();
    for (std::size_t i = 0; i < count && parts > 1; ++i) {
      // Copied out and addressed by index, because reach may add to open and move its items.
      // Borders added now wait for the next round, since count is fixed.
      const int fin = open[i].first.At(), source = open[i].second;
      if (!fin) continue;
      open[i].first.Step();
      for (const int other : FinsOn(model, model.Get<Edge>(model.Get<Fin>(fin).edge)))
        reach(FaceOf(model, model.Get<Fin>(other)), source);
    }
    std::erase_if(open, [](const auto& item) { return !item.first.At(); });
  }
  return parts <= 1;
}

// Pass hasTurned when faces may have been reversed, or a solid in one piece is not checked. When
// this gives false, nothing was written.
bool RenewShells(int body, bool hasTurned) {
  Model& model = TheModel();
  // Has to be read before the run, which creates regions. A new body keeps the type it was given.
  const bool isNew = model.Get<Body>(body).regions.first == 0;
  if (!Flood(body, hasTurned).Run()) return false;
  const int type = isNew ? model.Get<Body>(body).type : TypeOfContent(body);
  if (type != model.Get<Body>(body).type) model.Modify<Body>(body).type = type;
  return true;
}

// Reads regions and shells as they are stored, so it is right only after they have been renewed.
int TypeOfContent(int body) {
  const Model& model = TheModel();
  const Body& record = model.Get<Body>(body);
  bool hasWires = false, hasMaterial = false, branches = false, hasLoneVertex = false;
  for (const int edge : Items(model, kEdges, record)) hasWires = hasWires || !model.Get<Edge>(edge).firstFin;
  if (record.faces.first) {
    for (const int region : Items(model, kRegions, record))
      hasMaterial = hasMaterial || model.Get<Region>(region).solid;
    return hasWires ? BX::BodyType::General : hasMaterial ? BX::BodyType::Solid : BX::BodyType::Sheet;
  }
  for (const int vertex : Items(model, kVertices, record)) {
    int ends = 0;
    for ([[maybe_unused]] const EdgeEnd end : EndsAt(model, model.Get<Vertex>(vertex))) ++ends;
    // More than two ends at a vertex make a fork, which a wire may not have; a closed edge counts
    // twice at its vertex.
    branches = branches || ends > 2;
    hasLoneVertex = hasLoneVertex || ends == 0;
  }
  const int region = record.regions.first;
  // Exactly one shell, in the first region: first and last in the chain are the same.
  const bool isOnePiece = region && model.Get<Region>(region).shells.first &&
                          model.Get<Region>(region).shells.first == model.Get<Region>(region).shells.last;
  if (!isOnePiece || branches) return BX::BodyType::General;
  return hasWires ? BX::BodyType::Wire : hasLoneVertex ? BX::BodyType::Minimum : BX::BodyType::General;
}

bool HoldsLooseSheets(int body) {
  return TheModel().Get<Body>(body).type == BX::BodyType::General && TypeOfContent(body) == BX::BodyType::Sheet;
}

}  // namespace kernel
