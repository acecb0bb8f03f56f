// And the attributes that callers hang on entities and items.
#include "toolkit/references.h"

#include <algorithm>
#include <map>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Labels.h"
#include "toolkit/construction.h"
#include "toolkit/frame.h"
#include "toolkit/items.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

using namespace kernel;

// Stands after identifier and type in the list that MakeReference writes. Parts of one reference
// in several bodies share the number, and PartsOf finds them by it.
constexpr int kNumber = FirstOwnInt;  // 0 for one that lies on one body

// Whichever part is asked can answer, since MakeReference gives the same identifier and type to
// each.
int AskReference(const char* function, int cref, int place, int* value) {
  return AskCall(
      function,
      [&] {
        Require(KindOf(cref) == Kind::Reference, KYM::Error::WrongEntity);
        Put(value, IntsOf(cref)[place]);
      },
      cref);
}

// Makes one item for each body that the entities lie in. Entities in bodies 10, 10 and 12 give two
// parts with one new number between them; with all in 10 there is one part and the number is 0.
int MakeReference(std::span<const int> entities, int type, int identifier) {
  Require(!entities.empty(), KYM::Error::WrongEntity);
  const Model& model = TheModel();
  std::map<int, int> parts;  // by body
  for (const int entity : entities) {
    const Entity* head = model.Head(entity);
    // Bodies themselves are refused, and so is what lies in no body: a part has to be made in the
    // body that holds its members.
    Require(head && head->body != 0 && head->body != entity, KYM::Error::WrongEntity);
    parts[head->body] = 0;
  }
  const int main = HeadOf(parts.begin()->first);
  // All bodies must have the same head, so it does not matter which one it was taken from. This is
  // settled before a part is made.
  for (const auto& [body, part] : parts) Require(HeadOf(body) == main, KYM::Error::DifferentBodies);

  // Drawn once, before the loop, so that the parts get the same number.
  const int number = parts.size() > 1 ? NewNumber(main) : 0;
  for (auto& [body, part] : parts) part = MakeItem(Kind::Reference, body, {identifier, type, number});
  for (const int entity : entities) {
    const int part = parts[model.Head(entity)->body];
    // The same entity always leads to the same part, so one given twice is found there on its
    // second turn.
    Require(!FindMembership(part, entity), KYM::Error::GivenTwice);
    AddMember(part, entity);
  }
  // The caller gets the part that holds the first entity given; the others are reached from it by
  // the number.
  return parts[model.Head(entities.front())->body];
}

std::vector<int> ReferencesOf(int entity) {
  // A body is no member of a reference, as MakeReference refuses it, so for a body the answer is
  // the references that lie in it.
  if (TheModel().Find<Body>(entity)) return ItemsIn(entity, Kind::Reference);
  std::vector<int> references;
  for (const Member& place : PlacesOf(entity, Kind::Reference)) references.push_back(place.item);
  return references;
}

}  // namespace

bool RunsBetweenBodies(int reference) { return PartsOf(reference, kNumber).size() > 1; }

void EraseReference(int reference) {
  // Erasing one part alone would leave the others as a reference that lacks some of its entities.
  for (const int part : PartsOf(reference, kNumber)) EraseEntity(part);
}

void SeparateReference(int reference) {
  // With 0 this part counts as a reference on one body. The other parts keep their number, and
  // nothing is written where it is 0 already.
  if (NumberIn(reference, kNumber) != 0) SetInt(reference, kNumber, 0);
}

}  // namespace toolkit

using namespace toolkit;
using kernel::Given;
using kernel::HandOut;
using kernel::Put;

int KYM_ENTITY_make_cref(int count, const int* entities, int type, int identifier, const KYM_options_s*, int* cref) {
  return ChangeCall(
      "KYM_ENTITY_make_cref", [&] { Put(cref, MakeReference(Given(count, entities), type, identifier)); }, count, type,
      identifier);
}

int KYM_BODY_find_crefs_by_id(int body, int identifier, const KYM_options_s*, int* count, int** crefs) {
  return AskCall(
      "KYM_BODY_find_crefs_by_id", [&] { HandOut(ItemsIn(body, Kind::Reference, identifier), count, crefs); }, body,
      identifier);
}

int KYM_ENTITY_ask_crefs(int entity, const KYM_options_s*, int* count, int** crefs) {
  return AskCall(
      "KYM_ENTITY_ask_crefs", [&] { HandOut(ReferencesOf(entity), count, crefs); }, entity);
}

int KYM_CREF_ask_entities(int cref, const KYM_options_s*, int* count, int** entities) {
  return AskCall(
      "KYM_CREF_ask_entities",
      [&] {
        Require(KindOf(cref) == Kind::Reference, KYM::Error::WrongEntity);
        std::vector<int> members;
        // Gathers the members of all parts, whichever one was asked. They come part by part, so
        // entities of several bodies need not come back in the order they were given.
        for (const int part : PartsOf(cref, kNumber))
          for (const Member& member : MembersOf(part)) members.push_back(member.entity);
        HandOut(members, count, entities);
      },
      cref);
}

int KYM_CREF_ask_identifier(int cref, const KYM_options_s*, int* identifier) {
  return AskReference("KYM_CREF_ask_identifier", cref, Identifier, identifier);
}

int KYM_CREF_ask_type(int cref, const KYM_options_s*, int* type) {
  return AskReference("KYM_CREF_ask_type", cref, Type, type);
}

int KYM_ATTDEF_find(const char* name, const KYM_options_s*, int* attdef) {
  return AskCall("KYM_ATTDEF_find", [&] {
    const int code = BX_ATTDEF_find(name, attdef);
    // The kernel's own code is passed on as the error, as in the calls below.
    Require(code == BX::Error::Ok, code);
  });
}

int KYM_ATTDEF_create(const KYM_ATTDEF_sf_s* definition, const KYM_options_s*, int* attdef) {
  return AskCall("KYM_ATTDEF_create", [&] {
    Require(definition != nullptr);
    // Items are groups to the kernel.
    std::vector<int> owners;
    for (int owner : Given(definition->ownerCount, definition->owners)) {
      // Relies on the item classes being numbered in one run from plate to hole. The owner is a
      // copy, so the caller's list stays as it was.
      if (owner >= KYM_CLASS_plate && owner <= KYM_CLASS_hole) owner = BX_CLASS_group;
      // Two item classes both turn into the group class, which is then listed once.
      if (std::ranges::find(owners, owner) == owners.end()) owners.push_back(owner);
    }
    BX_ATTDEF_sf_s wish;
    wish.name = const_cast<char*>(definition->name);
    wish.attributeClass = definition->attributeClass;
    // Points into the vector, which must not change or go before the kernel has made the
    // definition.
    wish.ownerCount = static_cast<int>(owners.size()), wish.owners = owners.data();
    wish.fieldCount = definition->fieldCount, wish.fieldTypes = const_cast<int*>(definition->fieldTypes);
    wish.fieldNames = const_cast<const char**>(definition->fieldNames);
    const int code = BX_ATTDEF_create_2(&wish, attdef);
    Require(code == BX::Error::Ok, code);
  });
}

int KYM_ATTRIB_create_empty(int entity, int attdef, const KYM_options_s*, int* attrib) {
  return ChangeCall(
      "KYM_ATTRIB_create_empty",
      [&] {
        const int code = BX_ATTRIB_create_empty(entity, attdef, attrib);
        Require(code == BX::Error::Ok, code);
      },
      entity, attdef);
}
