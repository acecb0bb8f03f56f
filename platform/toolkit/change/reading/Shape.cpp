/*
 * Keeps two nets of one body that share their indices: before, as read from the model, and wished,
 * with the surfaces a change asks for, plus a motion per face. Read grows before through
 * ExtendShape and carries the new items over to wished without undoing what was changed there.
 * Most questions about neighbours, loops and groups of faces are answered from before, by way of
 * the tables that LookAround brings up to date once more has been read. All this needs new items
 * to be added behind the old ones.
 */
#include "toolkit/change/reading/Shape.h"

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

void Shape::SetSurface(int face, const SurfacePtr& surface, bool forward) {
  Net::Face& target = wished.faces[face];
  if (FacingOf({.surface = surface, .forward = forward}, target) == Facing::Same) return;
  // Has to come before the new surface is stored, as it compares old with new. A motion that is
  // known already is not replaced.
  if (!motions[face]) motions[face] = MotionOfRing(*target.surface, *surface);
  target.surface = surface, target.forward = forward;
}

int Shape::PlaceOf(int tag) const {
  const auto place = places_.find(tag);
  // Knows just the tags that were asked of Read. The tag is compared again because the face in
  // wished may have got another one since.
  return place != places_.end() && wished.faces[place->second].tag == tag ? place->second : -1;
}

int Shape::Find(int tag) const {
  // Looks in the index that ExtendShape fills, not in the tags asked of Read, and reads nothing
  // itself.
  const int* place = inBefore_.faces.Find(tag);
  return place && wished.faces[*place].tag == tag ? *place : -1;
}

int Shape::Read(int tag) {
  Read(std::span(&tag, 1));
  return PlaceOf(tag);
}

void Shape::Read(std::span<const int> tags) {
  // The set drops duplicates and puts the tags in ascending order, so the order in which a caller
  // names them does not matter.
  std::set<int> missing(tags.begin(), tags.end());
  std::erase_if(missing, [this](int tag) { return PlaceOf(tag) >= 0; });
  if (missing.empty()) return;
  const std::vector<int> order(missing.begin(), missing.end());
  const NetGrowth growth = ExtendShape(before, order, inBefore_);
  // Copies just the tail: with 10 items in before and 7 in wished, those at 7, 8 and 9. The first
  // 7 keep their changes.
  const auto append = [](const auto& from, auto& to) { to.insert(to.end(), from.begin() + to.size(), from.end()); };
  append(before.vertices, wished.vertices);
  append(before.edges, wished.edges);
  append(before.faces, wished.faces);
  append(before.read, wished.read);
  motions.resize(wished.faces.size());
  // Items known earlier may have got other flags or more loops through the reading. These alone
  // are carried over, as copying the whole item would overwrite a wished surface.
  for (const int vertex : growth.vertices) wished.vertices[vertex].fixed = before.vertices[vertex].fixed;
  for (const int edge : growth.edges) wished.edges[edge].fixed = before.edges[edge].fixed;
  for (const int face : growth.faces) {
    wished.faces[face].whole = before.faces[face].whole;
    append(before.faces[face].loops, wished.faces[face].loops);
  }
  for (const int tag : order)
    if (const int* place = inBefore_.faces.Find(tag)) places_[tag] = *place;
}

bool Shape::IsSolid() const { return TheModel().Get<Body>(before.body).type == BX::BodyType::Solid; }

bool Shape::ReadSolid() {
  if (!IsSolid()) return false;
  Read(TagsOf(TheModel(), kFaces, TheModel().Get<Body>(before.body)));
  return true;
}

void Shape::ReadAround(std::span<const int> edges) {
  for (const int edge : edges) {
    const auto isOpen = [&](int vertex) { return vertex >= 0 && before.vertices[vertex].fixed; };
    if (!isOpen(before.edges[edge].start) && !isOpen(before.edges[edge].end)) continue;
    // Copied out, because Read grows the net and the tables behind Sides with it.
    const auto [left, right] = Sides()[edge];
    for (const int face : {left, right})
      if (face >= 0) Read(before.faces[face].tag);
  }
}

// Many faces ask, and most find the body as the last one did.
Shape::Surroundings& Shape::LookAround() const {
  Surroundings& around = surroundings_;
  // Nothing was read since the last call, so the tables still fit.
  if (around.readCount == before.read.size() && around.loopCounts.size() == before.faces.size()) return around;
  around.around.reset();
  around.sides.resize(before.edges.size()), around.bounds.resize(before.edges.size());
  around.loops.resize(before.edges.size());
  around.loopCounts.resize(before.faces.size());
  for (std::size_t i = 0; i < before.faces.size(); ++i) {
    const std::vector<Net::Loop>& loops = before.faces[i].loops;
    // A reference, so that the count moves on with the loop: a face that had 2 loops and now has 5
    // is visited from 2 to 4. Loops in before must therefore never be reordered or removed.
    for (std::size_t& known = around.loopCounts[i]; known < loops.size(); ++known)
      for (const Net::Fin& fin : loops[known].fins) {
        Around::Sides& sides = around.sides[fin.edge];
        int& side = fin.forward ? sides.left : sides.right;
        // A second use of an edge in the same direction. The side then keeps the higher face index
        // while the loop number is that of the last use, so the two may not belong together;
        // LoopsBeside does not rely on them in that case.
        around.isBranched = around.isBranched || side >= 0;
        side = std::max(side, static_cast<int>(i));
        around.loops[fin.edge][fin.forward ? 0 : 1] = static_cast<int>(known);
      }
  }
  // Holders of the old list go on seeing it unchanged, and the new tags go into a copy.
  if (around.read.use_count() > 1) around.read = std::make_shared<TagNumbers>(*around.read);  // someone holds it
  for (; around.readCount < before.read.size(); ++around.readCount) around.read->Add(before.read[around.readCount]);
  return around;
}

const Around& Shape::Neighbours() const {
  std::optional<Around>& around = LookAround().around;
  return around ? *around : around.emplace(before);
}

// A face that shares several edges is listed once for each. Without a box each neighbour that is
// known counts, and counts is not asked.
std::vector<int> Shape::FacesBeside(int face, const Box* within,
                                    const std::function<bool(const Net::Edge&)>& counts) const {
  Surroundings& around = LookAround();
  std::vector<int> faces;
  for (const Net::Loop& loop : before.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = before.edges[fin.edge];
      const int other = around.sides[fin.edge].Other(face);
      if (other < 0 || other == face) continue;
      std::optional<Box>& bounds = around.bounds[fin.edge];
      // Measured when first needed and kept for later calls.
      if (within && !bounds) bounds = edge.curve->Bounds({edge.t0, edge.t1});
      if (!within || (within->Meets(*bounds) && (!counts || counts(edge)))) faces.push_back(other);
    }
  return faces;
}

std::set<int> Shape::FacesRound(const std::set<int>& faces) const {
  std::set<int> round;
  for (const int face : faces)
    for (const int other : FacesBeside(face, nullptr))
      if (!faces.contains(other)) round.insert(other);
  return round;
}

// Grows a group from the face over neighbours that the same shift takes to their wished surfaces.
// It answers an empty set unless the face itself changed by an exact shift.
std::set<int> Shape::FacesMovedWith(int face) const {
  const std::optional<Motion>& shift = motions[face];
  if (!IsChanged(face) || !shift || !shift->isExact || !IsShift(*shift)) return {};
  const auto goesAlong = [&](int other) {
    const SurfacePtr &was = before.faces[other].surface, &is = wished.faces[other].surface;
    // A surface that slides in itself passes too: under a shift of 5 along x, an unchanged plane z
    // = 0 goes along.
    return Coincident(*was->Transformed(*shift), *is) != Facing::No;
  };
  std::set<int> moved{face};
  const auto belongs = [&](int, int other) {
    return moved.contains(other) || (goesAlong(other) && !FillHole(moved, other) && moved.insert(other).second);
  };
  moved = ConnectedFaces(before, Sides(), {face}, belongs);
  // The faces round the group may stay outside it, but the shift has to suit them as well; one
  // that it does not suit voids the whole group.
  return std::ranges::all_of(FacesRound(moved), goesAlong) ? moved : std::set<int>();
}

std::vector<std::set<int>> Shape::PartsOf(const std::set<int>& faces) const {
  std::vector<std::set<int>> parts;
  // Each part holds at least the face it began with, so the set shrinks until it is empty. If of
  // {1, 2, 5} only 1 and 2 touch, the parts are {1, 2} and {5}.
  for (std::set<int> left = faces; !left.empty();) {
    parts.push_back(
        ConnectedFaces(before, Sides(), {*left.begin()}, [&](int, int face) { return left.contains(face); }));
    for (const int face : parts.back()) left.erase(face);
  }
  return parts;
}

bool Shape::IsBetween(const std::set<int>& faces, int edge) const {
  // An edge made after the reading has an index beyond before and no sides there.
  if (faces.empty() || edge >= static_cast<int>(before.edges.size())) return false;
  const auto [left, right] = Sides()[edge];
  return faces.contains(left) && faces.contains(right);
}

std::vector<int> Shape::Tags(const std::set<int>& faces) const {
  std::vector<int> tags;
  for (const int face : faces) tags.push_back(before.faces[face].tag);
  return tags;
}

Box Shape::WayTo(const Net& placed) const {
  Box way;
  for (std::size_t i = 0; i < before.faces.size(); ++i) {
    // Compares pointers, so a face counts as moved once it has another surface object. Both nets
    // need the same faces at the same places; one that is gone adds its old box alone.
    if (before.faces[i].surface == placed.faces[i].surface) continue;
    const int face = static_cast<int>(i);
    way.Add(BoxOf(PatchOf(before, face)));
    if (!IsGone(placed.faces[i])) way.Add(BoxOf(PatchOf(placed, face)));
  }
  return way;
}

std::set<int> Shape::GoneFrom(const Net& body) const {
  TagNumbers left;
  // Compared by tag, since body may have its faces at other indices. Faces without a tag are never
  // reported.
  for (const Net::Face& face : body.faces) left.Add(face.tag);
  std::set<int> gone;
  for (std::size_t i = 0; i < before.faces.size(); ++i)
    if (before.faces[i].tag && !left.contains(before.faces[i].tag)) gone.insert(static_cast<int>(i));
  return gone;
}

// A face may have thousands, and be asked about by as many: then they are found from the others.
std::set<int> Shape::LoopsBeside(const std::set<int>& faces, int face) const {
  const Surroundings& around = LookAround();
  const std::size_t own = before.faces[face].loops.size();
  std::size_t others = 0;
  for (const int other : faces) others += before.faces[other].loops.size();
  std::set<int> loops;
  // Answers all loops of the face when that is no more work, or when the sides are ambiguous. The
  // result may thus hold loops that touch none of the faces.
  if (around.isBranched || others >= own) {
    for (std::size_t i = 0; i < own; ++i) loops.insert(loops.end(), static_cast<int>(i));
    return loops;
  }
  for (const int other : faces)
    for (const Net::Fin& fin : FinsRound(before.faces[other]))
      if (const Around::Sides& sides = around.sides[fin.edge]; sides.Other(other) == face)
        loops.insert(around.loops[fin.edge][sides.left == face ? 0 : 1]);
  return loops;
}

Shape::CommonLoops Shape::CommonLoopsOf(const std::set<int>& faces, int face) const {
  const Net::Face& own = before.faces[face];
  CommonLoops common;
  for (const int index : LoopsBeside(faces, face)) {
    const Net::Loop& loop = own.loops[index];
    const auto isBeside = [&](const Net::Fin& fin) { return faces.contains(Sides()[fin.edge].Other(face)); };
    // Sorts out the loops that LoopsBeside gave without looking.
    if (std::ranges::none_of(loop.fins, isBeside)) continue;
    std::vector<Arc> arcs;
    for (const Net::Fin& fin : loop.fins) arcs.push_back(ArcOf(before, fin));
    // Takes the whole loop, not just the shared edges, as only all its arcs together tell a hole
    // from an outer border.
    const Sweep sweep = SweepOf({own.surface.get(), own.forward, {}}, arcs);
    common.areAny = true;
    common.haveHole = common.haveHole || sweep.IsHole();
    common.haveOuter = common.haveOuter || sweep.IsOuter();
  }
  return common;
}

bool Shape::IsOneSurface(int a, int b) const {
  // Facing counts: two faces on one surface that look opposite ways are not one.
  return a == b || FacingOf(wished.faces[a], wished.faces[b]) == Facing::Same;
}

bool Shape::AreHalves(int face, int other) const {
  // Two faces on a common cylinder are halves of one wall, while two on a common plane are not
  // taken for that. The kind is read from before, the match from wished.
  return face == other || (!As<Plane>(before.faces[face].surface) && IsOneSurface(face, other));
}

}  // namespace toolkit
