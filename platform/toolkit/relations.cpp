/*
 * Keeps relations between faces and edges as items in their bodies, and makes, asks, hides,
 * repairs and erases them. MakeRelation sorts the sides by body and makes a part in each; a shared
 * Number other than 0 joins the parts, and PartsOf leads from one part to the rest, so reading and
 * changing go through all of them. A relation that is extracted stays stored, but RelationsOf
 * passes it over until it is restored. Taking out a side can leave a relation spent, which
 * LeaveRelation tests right after; a list of places gathered earlier may thus name items that are
 * gone.
 */
#include "toolkit/relations.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "kernel/convert.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Labels.h"
#include "kernel/topology/Walk.h"
#include "toolkit/construction.h"
#include "toolkit/features.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/shells.h"

namespace toolkit {

using namespace kernel;

namespace {

std::vector<int> PartsOf(int relation) { return PartsOf(relation, Number); }

// The stored token comes first, the asked one second, and the order matters: a stored Offset
// answers to ShellOffset as well, but a stored ShellOffset would not answer to Offset.
bool IsToken(int token, int asked) {
  return token == asked || (token == KYM::Relation::Offset && asked == KYM::Relation::ShellOffset);
}

bool StandsIn(int relation) { return !IntsOf(relation, Kind::Relation)[IsExtracted]; }

std::vector<int> RelationsIn(int body) { return ItemsIn(body, Kind::Relation); }

// What an item is as a relation; 0 for one that is none.
int RelationTokenOf(int item) {
  switch (KindOf(item)) {
    case Kind::Relation:
      return StandsIn(item) ? TokenOf(item) : 0;
    case Kind::Plate:
      return KYM::Relation::SheetMetal;
    case Kind::Feature:
    case Kind::Hole:
      return KYM::Relation::Feature;
    default:
      return 0;
  }
}

// The entities an item relates: not what a feature only rests on.
std::vector<int> RelatedBy(int item) {
  std::vector<int> entities;
  // A relation is read through all its parts, so that entities on construction bodies are told
  // too; other items have just their own members.
  const std::vector<Member> members = KindOf(item) == Kind::Relation ? SidesOf(item) : MembersOf(item);
  for (const Member& member : members)
    if (!IsFeature(item) || RowOf(IntsOf(item), member.label).isTopol) entities.push_back(member.entity);
  return entities;
}

std::vector<int> ItemsAt(int entity) {
  // A body is asked for the groups it holds, without the test for features below; a face or an
  // edge for the places where it is a member.
  if (TheModel().Find<Body>(entity)) return TagsOf(TheModel(), kGroups, TheModel().Get<Body>(entity));
  std::vector<int> items;
  for (const Member& place : PlacesOf(entity))
    if (!IsFeature(place.item) || RowOf(IntsOf(place.item), place.label).isTopol) items.push_back(place.item);
  return items;
}

void AskRelations(std::span<const int> entities, std::span<const int> types, KYM_ENTITY_ask_relations_r_s* result) {
  std::vector<int> found, tokens;
  std::set<int> seen;
  for (const int entity : entities)
    for (const int item : ItemsAt(entity)) {
      const int token = RelationTokenOf(item);
      const auto type = std::ranges::find_if(types, [&](int asked) { return token != 0 && IsToken(token, asked); });
      // An item counts once though several of the given entities stand in it, and not at all if it
      // relates nothing. With no types given, nothing is found.
      if (type == types.end() || !seen.insert(item).second || RelatedBy(item).empty()) continue;
      found.push_back(item);
      // The asked type is told, not the stored token: whoever asks for ShellOffset gets
      // ShellOffset back for a stored Offset. If both are asked, the one that comes first in the
      // list wins.
      tokens.push_back(*type);
    }
  if (!result) return;
  Arrays arrays;
  std::vector<BX_ENTITY_array_s> lists;
  for (const int item : found) {
    const std::vector<int> related = RelatedBy(item);
    lists.push_back({arrays.Copy(related), static_cast<int>(related.size())});
  }
  const KYM_ENTITY_ask_relations_r_s filled{static_cast<int>(found.size()), arrays.Copy(tokens), arrays.Copy(lists)};
  arrays.Keep();
  *result = filled;
}

// Extracted relations are in the list too, so a call without store also erases what an earlier
// call with store had set aside. Keeping ShellOffset keeps each Offset, as IsToken matches them.
void ExtractRelations(int body, const KYM_BODY_extract_relations_o_s& options) {
  const std::span<const int> kept = Given(options.keptCount, options.kept);
  for (const int relation : RelationsIn(body)) {
    // Parts of one relation go together.
    if (!TheModel().IsLive(relation)) continue;
    const int token = TokenOf(relation);
    if (std::ranges::any_of(kept, [&](int asked) { return IsToken(token, asked); })) continue;
    if (options.store)
      for (const int part : PartsOf(relation)) SetInt(part, IsExtracted, 1);
    else
      EraseRelation(relation);
  }
}

// Geometry may have changed and sides may have gone while a relation was set aside. So it is first
// made to stand again in all parts, then erased if too few sides are left, and otherwise measured
// anew side by side.
void RestoreRelations(int body) {
  for (const int relation : RelationsIn(body)) {
    if (!TheModel().IsLive(relation) || StandsIn(relation)) continue;
    for (const int part : PartsOf(relation)) SetInt(part, IsExtracted, 0);
    if (IsSpentRelation(relation)) {
      EraseRelation(relation);
      continue;
    }
    // The sides are a copy taken before the first repair. A repair may erase the whole relation,
    // hence the test before each one.
    for (const Member& side : SidesOf(relation))
      if (TheModel().IsLive(relation)) RepairRelation(side);
  }
}

// A laminar edge and what it keeps its distance from.
enum LaminarSide { TheEdge, Reference };

// An edge with both fins on the face comes twice here; LaminarTiesOf drops the repeated tie.
std::vector<int> LaminarEdgesOf(int entity) {
  const Model& model = TheModel();
  if (model.Find<Edge>(entity)) return {entity};
  std::vector<int> edges;
  for (const int loop : Items(model, kLoops, model.Get<Face>(entity)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) edges.push_back(model.Get<Fin>(fin).edge);
  return edges;
}

// The ties of an edge, or of a face: those of its own edges, and of the edges that follow it.
std::vector<int> LaminarTiesOf(int entity) {
  std::vector<int> ties;
  // RelationsOf finds a part under either label. The label is compared so that an edge which
  // merely serves another one as reference is not told as following it.
  const auto add = [&ties](int part, int label) {
    for (const Member& place : RelationsOf(part, KYM::Relation::LaminarEdge)) {
      if (place.label == label && !std::ranges::count(ties, place.item)) ties.push_back(place.item);
    }
  };
  for (const int edge : LaminarEdgesOf(entity)) add(edge, TheEdge);
  if (TheModel().Find<Face>(entity)) add(entity, Reference);
  return ties;
}

// Exactly one fin: an edge without fins fails the first test, one between two faces the second.
bool IsLaminar(const Edge& edge) { return edge.firstFin && !TheModel().Get<Fin>(edge.firstFin).nextOnEdge; }

}  // namespace

// The sides may come in any order and mix bodies, but the bodies must share one head and no entity
// may come twice. The part returned is the one in the body with the lowest tag; the other parts
// are reached from it.
int MakeRelation(int token, const std::vector<int>& ints, const std::vector<double>& reals,
                 std::span<const Side> sides) {
  std::map<int, std::vector<Side>> bodies;
  for (const Side& side : sides) bodies[BodyOf(side.entity)].push_back(side);
  Require(!bodies.empty(), KYM::Error::WrongEntity);
  const int head = HeadOf(bodies.begin()->first);
  for (const auto& [body, own] : bodies) Require(HeadOf(body) == head, KYM::Error::DifferentBodies);

  // The order must match RelationInt. Number stays 0 when one body holds all sides. An offset
  // across two bodies gets {Offset, n, 0, alignment, dominance}, so its own numbers start at index
  // 3, which is FirstRelationInt.
  std::vector<int> all{token, bodies.size() > 1 ? NewNumber(head) : 0, 0};
  all.insert(all.end(), ints.begin(), ints.end());
  int relation = 0;
  for (const auto& [body, own] : bodies) {
    const int part = MakeItem(Kind::Relation, body, all, reals);
    for (const Side& side : own) {
      Require(!FindMembership(part, side.entity), KYM::Error::GivenTwice);
      AddMember(part, side.entity, side.label);
    }
    if (relation == 0) relation = part;
  }
  return relation;
}

int TokenOf(int relation) { return IntsOf(relation, Kind::Relation)[Token]; }

// Returns a list of its own, so callers can go through it while sides leave the relation.
std::vector<Member> SidesOf(int relation) {
  std::vector<Member> sides;
  for (const int part : PartsOf(relation)) std::ranges::copy(MembersOf(part), std::back_inserter(sides));
  return sides;
}

bool HasSide(int relation, const std::function<bool(const Member&)>& test) {
  return std::ranges::any_of(PartsOf(relation), [&test](int part) { return HasMember(part, test); });
}

// Each part carries the same reals, which lets readers take them from whichever part they hold.
void SetRelationReals(int relation, const std::vector<double>& reals) {
  for (const int part : PartsOf(relation)) SetReals(part, Kind::Relation, reals);
}

std::vector<Member> RelationsOf(int entity, int token) {
  std::vector<Member> relations;
  for (const Member& place : PlacesOf(entity, Kind::Relation))
    if (StandsIn(place.item) && IsToken(TokenOf(place.item), token)) relations.push_back(place);
  return relations;
}

// Spent is judged over all parts after the side has left. Of three coincident faces one can leave
// and two stay related; when the next leaves, one is left and the relation is erased.
void LeaveRelation(const Member& place) {
  Leave(place.item, place.entity);
  if (IsSpentRelation(place.item)) EraseRelation(place.item);
}

bool RepairRelationsOf(int entity) {
  bool any = false;
  // The places of a token are listed before its first repair, and a repair can erase relations, so
  // each is tested before use. RepairRelation stands before the "or", as it must run even when
  // something was repaired already.
  for (const int token :
       {KYM::Relation::Offset, KYM::Relation::Blend, KYM::Relation::Chamfer, KYM::Relation::Coincident})
    for (const Member& place : RelationsOf(entity, token))
      if (TheModel().IsLive(place.item)) any = RepairRelation(place) || any;
  return any;
}

// What a relation needs to go on: an offset both sides, a blend or chamfer its face with label 0,
// though all its unders may go, and a laminar tie its edge and a reference. Other kinds last while
// they have a member.
bool IsSpentRelation(int relation) {
  const auto has = [relation](int label) {
    return HasSide(relation, [label](const Member& side) { return side.label == label; });
  };
  switch (TokenOf(relation)) {
    case KYM::Relation::Coincident: {
      // The count runs on through all parts, and the search ends at the second side. One face on
      // the main body and one on a construction body make 2, so that relation stays; none or one
      // is spent.
      int count = 0;
      return !HasSide(relation, [&count](const Member&) { return ++count == 2; });
    }
    case KYM::Relation::Offset:
      return !has(FirstSide) || !has(SecondSide);
    case KYM::Relation::Blend:
    case KYM::Relation::Chamfer:
      return !has(0);
    case KYM::Relation::LaminarEdge:
      return !has(TheEdge) || !has(Reference);
    default:
      return !HasSide(relation, [](const Member&) { return true; });
  }
}

void EraseRelation(int relation) {
  for (const int part : PartsOf(relation)) EraseEntity(part);
}

// With Number 0 all sides lie on one body and nothing has to be parted. If the relation is not
// kept, the parts in the bodies that stay behind go as well.
void SeparateRelation(int relation, bool isKept) {
  if (IntsOf(relation, Kind::Relation)[Number] == 0) return;
  if (!isKept) return EraseRelation(relation);
  // The parts must be listed before the number is cleared, as the number is what joins them. Then
  // each side of the split is judged alone: an offset with its first faces here and its second
  // ones on another body is spent on both sides and goes entirely. Erasing one part may take
  // others along, hence the test for live ones.
  std::vector<int> parts = PartsOf(relation);
  SetInt(relation, Number, 0);
  for (const int part : parts)
    if (TheModel().IsLive(part) && IsSpentRelation(part)) EraseRelation(part);
}

}  // namespace toolkit

using namespace toolkit;
using kernel::Given;
using kernel::Put;

int KYM_ENTITY_ask_relations(int count, const int* entities, const KYM_ENTITY_ask_relations_o_s* options,
                             KYM_ENTITY_ask_relations_r_s* result) {
  return AskCall(
      "KYM_ENTITY_ask_relations",
      [&] {
        const auto chosen = kernel::Chosen(options);
        AskRelations(Given(count, entities), Given(chosen.typeCount, chosen.types), result);
      },
      count);
}

int KYM_ENTITY_ask_relations_r_f(KYM_ENTITY_ask_relations_r_s* result) {
  if (!result) return KYM::Error::Ok;
  // The inner arrays go first, since their addresses are stored in the list freed next.
  for (int i = 0; i < result->count; ++i) kernel::Free(result->entities[i].array);
  kernel::Free(result->entities);
  kernel::Free(result->relations);
  *result = {};
  return KYM::Error::Ok;
}

int KYM_ENTITY_remove_relation(int entity, int relation, const KYM_options_s*) {
  return ChangeCall(
      "KYM_ENTITY_remove_relation",
      [&] {
        // The argument is a token, not an item: the entity leaves all its standing relations of
        // that kind, and having none is an error.
        const std::vector<Member> places = RelationsOf(entity, relation);
        Require(!places.empty(), KYM::Error::WrongEntity);
        for (const Member& place : places) LeaveRelation(place);
      },
      entity, relation);
}

int KYM_ENTITY_repair_relations(int count, const int* entities, const KYM_options_s*, BX_LOGICAL_t* repaired) {
  return ChangeCall(
      "KYM_ENTITY_repair_relations",
      [&] {
        std::vector<BX_LOGICAL_t> isRepaired;
        // One answer for each entity, in the given order, so the caller's array needs room for
        // count. Two faces of one offset can give true, then false, since repairing the first has
        // already put the shared distance right.
        for (const int entity : Given(count, entities)) isRepaired.push_back(RepairRelationsOf(entity));
        if (repaired) std::ranges::copy(isRepaired, repaired);
      },
      count);
}

int KYM_BODY_has_relations(int body, const KYM_options_s*, int* status) {
  return AskCall(
      "KYM_BODY_has_relations",
      [&] {
        const std::vector<int> relations = RelationsIn(body);
        // A single extracted relation decides the status, even if others stand. For an empty list
        // all_of is true, so the status is HasNone.
        const bool waits = !std::ranges::all_of(relations, StandsIn);
        const int own = relations.empty() ? KYM::RelationStatus::HasNone : KYM::RelationStatus::Has;
        Put(status, waits ? KYM::RelationStatus::Extracted : own);
      },
      body);
}

int KYM_BODY_extract_relations(int body, const KYM_BODY_extract_relations_o_s* options) {
  return ChangeCall(
      "KYM_BODY_extract_relations", [&] { ExtractRelations(body, kernel::Chosen(options)); }, body);
}

int KYM_BODY_restore_relations(int body, const KYM_options_s*) {
  return ChangeCall(
      "KYM_BODY_restore_relations", [&] { RestoreRelations(body); }, body);
}

int KYM_EDGE_set_edge_offset(int edge, int reference, double offset, const KYM_options_s*) {
  return ChangeCall(
      "KYM_EDGE_set_edge_offset",
      [&] {
        const kernel::Model& model = kernel::TheModel();
        const bool isReference = model.Find<kernel::Face>(reference) || model.Find<kernel::Edge>(reference);
        Require(IsLaminar(model.Get<kernel::Edge>(edge)) && isReference && edge != reference, KYM::Error::WrongEntity);
        // An edge follows one reference at a time, so its former tie goes before the new one is
        // made. Ties in which this edge is the reference of another stay.
        for (const Member& place : RelationsOf(edge, KYM::Relation::LaminarEdge))
          if (place.label == TheEdge) EraseRelation(place.item);
        MakeRelation(KYM::Relation::LaminarEdge, {}, {offset},
                     std::array{Side{edge, TheEdge}, Side{reference, Reference}});
      },
      edge, reference, offset);
}

int KYM_ENTITY_ask_edge_offsets(int entity, const KYM_options_s*, int* count, KYM_edge_offset_s** offsets) {
  return AskCall(
      "KYM_ENTITY_ask_edge_offsets",
      [&] {
        kernel::Arrays arrays;
        std::vector<KYM_edge_offset_s> records;
        for (const int tie : LaminarTiesOf(entity)) {
          KYM_edge_offset_s& record = records.emplace_back();
          std::vector<int> references;
          for (const Member& side : SidesOf(tie)) {
            if (side.label == TheEdge) record.edge = side.entity;
            if (side.label == Reference) references.push_back(side.entity);
          }
          record.referenceCount = static_cast<int>(references.size());
          // Without a place for the records just their number is told, and no references are
          // copied for them.
          if (offsets) record.references = arrays.Copy(references);
          // The sign is told apart from the size: a stored -2.5 gives offset 2.5 with the flag
          // set, 2.5 gives the same offset without it.
          record.offset = std::abs(RealsOf(tie)[0]);
          record.flag = RealsOf(tie)[0] < 0;
        }
        kernel::OutList list(records, count, offsets);
        list.Give();
        arrays.Keep();
      },
      entity);
}
