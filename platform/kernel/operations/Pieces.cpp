/*
 * Splits a body into its connected pieces and moves entities between bodies of one partition.
 * PiecesOf unites what touches or bounds the same solid region; TakeOut gives such pieces bodies
 * of their own, TakeOutParts chooses which of them leave, and CombineBodies goes the other way.
 * The moves run through Mover, which relinks the lists of both bodies, keeps identifiers unique in
 * the target and notes the groups it touched. A move clears the shell references, so RenewShells
 * has to follow on the bodies that remain.
 */
#include "kernel/operations/Pieces.h"

#include <map>
#include <set>
#include <unordered_map>

#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/topology/Relink.h"
#include "kernel/topology/Sets.h"
#include "kernel/topology/Shells.h"

namespace kernel {
namespace {

// Among which entities an identifier is unique: all curves count as one sort, all surfaces as one.
int SortOf(const Record& record) {
  const Geometry* geometry = std::get_if<Geometry>(&record);
  if (!geometry) return ClassOf(record);
  return std::holds_alternative<CurvePtr>(geometry->value)     ? BX_CLASS_curve
         : std::holds_alternative<SurfacePtr>(geometry->value) ? BX_CLASS_surf
                                                               : BX_CLASS_point;
}

// One solid region beside one face is enough; a piece without faces holds none. Ask before
// Mover::Move, which sets the shells of the faces to 0 and so would make the answer false.
bool HoldsMaterial(const Model& model, const Piece& piece) {
  for (const int face : piece.faces)
    for (const int shell : model.Get<Face>(face).shells)
      if (shell && model.Get<Region>(model.Get<Shell>(shell).region).solid) return true;
  return false;
}

// Carries entities from one body to another. Move comes first, then for a whole body the free
// geometry and all groups, and FinishGroups last, because it compares where the members lie by
// then.
class Mover {
 public:
  Mover(int from, int to) : from_(from), to_(to), partition_(model_.Get<Body>(to).partition) {
    for (const int tag : ContentOf(model_, to)) {
      if (const int ident = model_.Head(tag)->ident) idents_.insert({SortOf(model_.At(tag)), ident});
    }
    // New identifiers start above the range of both bodies: with 9 in the target and 12 in the
    // source the next one is 12, so it does not take a number below 12 that a later item may still
    // bring along.
    Body& target = model_.Edit<Body>(to);
    target.nextIdent = std::max(target.nextIdent, model_.Get<Body>(from).nextIdent);
  }

  void Move(const Piece& piece) {
    for (const int face : piece.faces) {
      MoveItem(kFaces, face);
      Face& record = model_.Edit<Face>(face);
      // The old shells belong to the source body, and a reference kept here would lead back into
      // it.
      record.shells[0] = record.shells[1] = 0;
      for (const int loop : Items(model_, kLoops, record)) {
        // Loops and fins hang on their face, not on the body, so they need a new place but no
        // relinking.
        Place(loop);
        for (const int fin : FinsIn(model_, model_.Get<Loop>(loop))) Place(fin);
      }
    }
    for (const int edge : piece.edges) {
      MoveItem(kEdges, edge);
      model_.Edit<Edge>(edge).shell = 0;
    }
    for (const int vertex : piece.vertices) {
      MoveItem(kVertices, vertex);
      model_.Edit<Vertex>(vertex).shell = 0;
      // A point goes with its vertex without a count of other users, unlike the surfaces and
      // curves below, which may be shared with entities that stay.
      if (const int point = model_.Get<Vertex>(vertex).point) Place(point);
    }
    MoveGeometry(kFacesOnSurface, piece.faces, &Face::surface);
    MoveGeometry(kEdgesOnCurve, piece.edges, &Edge::curve);
  }

  void MoveFreeGeometry() {
    for (const int geometry : TagsOf(model_, kFreeGeometry, model_.Get<Body>(from_))) MoveItem(kFreeGeometry, geometry);
  }

  // Also takes in groups without any member, which Place would never come across.
  void MoveAllGroups() {
    for (const int group : Items(model_, kGroups, model_.Get<Body>(from_))) groups_.insert(group);
  }

  // A group goes with its last member.
  void FinishGroups() {
    for (const int group : groups_) {
      // A copy of the list, since RemoveMember changes the group during the loop.
      const std::vector<int> members = TagsOf(model_, kMembers, model_.Get<Group>(group));
      const auto hasMoved = [&](int member) { return model_.Head(model_.Get<Membership>(member).entity)->body == to_; };
      // True for an empty group as well, so that one moves too.
      const bool goes = std::ranges::all_of(members, hasMoved);
      if (goes) MoveItem(kGroups, group);
      for (const int member : members) {
        if (goes) {
          Place(member);
        } else if (hasMoved(member)) {
          RemoveMember(member);
        }
      }
    }
  }

 private:
  // Gives one entity its new owner, with its attributes. The groups it belongs to are only noted,
  // as their other members may not have moved yet.
  void Place(int tag) {
    model_.Place(tag, partition_, to_);
    const Entity& head = *model_.Head(tag);
    // An identifier that is free in the target is kept and counts as taken from now on. If the
    // target already has a face 4, an incoming face 4 gets nextIdent instead, while an incoming
    // edge 4 keeps its number.
    if (head.ident && !idents_.insert({SortOf(model_.At(tag)), head.ident}).second)
      model_.EditHead(tag).ident = model_.Edit<Body>(to_).nextIdent++;
    for (const int attribute : Items(model_, kAttributes, head)) model_.Place(attribute, partition_, to_);
    for (const int member : Items(model_, kMemberships, head)) groups_.insert(model_.Get<Membership>(member).group);
  }
  template <class Item>
  void MoveItem(const Chain<Body, Item>& chain, int item) {
    // The lists of both bodies use the same links in the item, so it must leave the old one before
    // it joins the new one.
    Remove(model_, chain, from_, item);
    Place(item);
    Append(model_, chain, to_, item);
  }

  // Geometry that stays in use where it was is copied.
  template <class Item>
  void MoveGeometry(const Chain<Geometry, Item>& chain, const std::vector<int>& items, int Item::*field) {
    std::map<int, std::vector<int>> users;
    for (const int item : items)
      if (const int geometry = model_.Get<Item>(item).*field) users[geometry].push_back(item);
    for (const auto& [geometry, own] : users) {
      // Equal counts mean that all users move. If 5 faces lie on a surface and 2 of them move,
      // those 2 get a copy; if all 5 move, the surface itself goes and keeps its tag.
      if (TagsOf(model_, chain, model_.Get<Geometry>(geometry)).size() == own.size()) {
        Place(geometry);
        continue;
      }
      Geometry record;
      record.value = model_.Get<Geometry>(geometry).value;
      const int copy = CreateIn(to_, std::move(record));
      LabelsCopied(geometry, copy);
      for (const int item : own) {
        Remove(model_, chain, geometry, item);
        Append(model_, chain, copy, item);
        model_.Edit<Item>(item).*field = copy;
      }
    }
  }

  // Must stay declared before partition_, whose initializer already reads from the model.
  Model& model_ = TheModel();
  const int from_, to_, partition_;
  std::set<std::pair<int, int>> idents_;  // taken in the target, by sort
  std::set<int> groups_;                  // with a member that moved
};

}  // namespace

std::vector<Piece> PiecesOf(int body) {
  const Model& model = TheModel();
  const Body& record = model.Get<Body>(body);
  std::vector<int> tags = TagsOf(model, kEdges, record);
  const std::vector<int> vertices = TagsOf(model, kVertices, record), faces = TagsOf(model, kFaces, record);
  tags.insert(tags.end(), vertices.begin(), vertices.end());
  tags.insert(tags.end(), faces.begin(), faces.end());
  std::unordered_map<int, int> numbers;
  // Numbers run from 0 through edges, vertices and faces in that order, because the size is taken
  // before the tag goes in.
  for (const int tag : tags) numbers.emplace(tag, static_cast<int>(numbers.size()));

  Sets sets(static_cast<int>(tags.size()));
  // A 0 stands for no entity and joins nothing, so callers pass on vertices and faces that may be
  // absent.
  const auto join = [&](int a, int b) {
    if (a && b) sets.Join(numbers.at(a), numbers.at(b));
  };
  for (const int edge : Items(model, kEdges, record)) {
    const Edge& e = model.Get<Edge>(edge);
    for (const Edge::End& end : e.ends) join(edge, end.vertex);
    for (const int fin : FinsOn(model, e)) join(edge, FaceOf(model, model.Get<Fin>(fin)));
  }
  // Faces round a solid region need not share an edge: the walls of a cavity join the outside of
  // their block only here. Void regions are left out, or two separate blocks would become one
  // piece through the space around them.
  std::map<int, int> lumps;  // by region, with its first face
  for (const int face : faces) {
    const Face& f = model.Get<Face>(face);
    for (const int loop : Items(model, kLoops, f)) join(face, model.Get<Loop>(loop).vertex);
    for (const int shell : f.shells) {
      const int region = shell ? model.Get<Shell>(shell).region : 0;
      if (region && model.Get<Region>(region).solid) join(face, lumps.emplace(region, face).first->second);
    }
  }

  std::map<int, Piece> pieces;  // by leader
  for (const int tag : tags) {
    Piece& piece = pieces[sets.Of(numbers.at(tag))];
    (model.Find<Edge>(tag) ? piece.edges : model.Find<Vertex>(tag) ? piece.vertices : piece.faces).push_back(tag);
  }
  std::vector<Piece> list;
  for (auto& [leader, piece] : pieces) list.push_back(std::move(piece));
  return list;
}

int TakeOut(int body, const Piece& piece) { return TakeOut(body, {&piece, 1}).front(); }

std::vector<int> TakeOut(int body, std::span<const Piece> pieces) {
  Model& model = TheModel();
  std::vector<int> bodies;
  for (const Piece& piece : pieces) {
    Body record;
    // A provisional type, found while the piece still has its shells; TypeOfContent sets the final
    // one once the shells are renewed.
    record.type = HoldsMaterial(model, piece) ? BX::BodyType::Solid
                  : piece.faces.empty()       ? BX::BodyType::Wire
                                              : BX::BodyType::Sheet;
    const int own = model.Create(model.Get<Body>(body).partition, 0, record);
    Mover mover(body, own);
    mover.Move(piece);
    mover.FinishGroups();
    Require(RenewShells(own), BX::Error::CannotDo);
    model.Edit<Body>(own).type = TypeOfContent(own);
    bodies.push_back(own);
  }
  // The source is renewed once, after all pieces have left, and not at all when none did.
  Require(pieces.empty() || RenewShells(body), BX::Error::CannotDo);
  return bodies;
}

// If piece 0 has since split into A and B while piece 1 is whole as C, then A and C stay and B
// becomes a body.
std::vector<int> TakeOutParts(int body, const std::vector<Piece>& before) {
  std::unordered_map<int, int> origins;
  for (std::size_t i = 0; i < before.size(); ++i)
    for (const auto* list : {&before[i].edges, &before[i].vertices, &before[i].faces})
      for (const int tag : *list) origins.emplace(tag, static_cast<int>(i));
  std::vector<Piece> leaving;
  std::set<int> kept;
  for (const Piece& piece : PiecesOf(body)) {
    // One tag tells where the whole piece came from, so its first edge, or else vertex or face,
    // must have been there before; at() throws for a new one.
    const auto& some = !piece.edges.empty() ? piece.edges : !piece.vertices.empty() ? piece.vertices : piece.faces;
    if (!kept.insert(origins.at(some[0])).second) leaving.push_back(piece);
  }
  return TakeOut(body, leaving);
}

void CombineBodies(int body, int other) {
  Model& model = TheModel();
  Require(body != other);
  Require(model.Get<Body>(body).partition == model.Get<Body>(other).partition, BX::Error::CannotDo);
  const auto contentOf = [&](int owner) {
    const Body& record = model.Get<Body>(owner);
    return Piece{TagsOf(model, kFaces, record), TagsOf(model, kEdges, record), TagsOf(model, kVertices, record)};
  };
  // Listed in full beforehand, because moving takes the items out of the very lists that are read
  // here.
  const Piece content = contentOf(other);
  // With material in one of them the regions are sorted out as those of a solid.
  if (HoldsMaterial(model, content)) model.Modify<Body>(body).type = BX::BodyType::Solid;
  Mover mover(other, body);
  mover.Move(content);
  mover.MoveFreeGeometry();
  mover.MoveAllGroups();
  mover.FinishGroups();
  // Only after the moves, when faces, edges, vertices, free geometry and groups have left the
  // body.
  EraseEntity(other);
  Require(RenewShells(body), BX::Error::CannotDo);
}

}  // namespace kernel
