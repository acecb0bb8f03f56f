/*
 * Answers questions that can be put to any tag, whatever its class, and copies or deletes what is
 * behind it. FindEntity and GetEntity decide what counts as an entity: the first answers null for
 * the rest, the second refuses it with WrongEntity. The attribute functions all take their list
 * from AttributesOf, so asking and deleting agree on which attributes are meant.
 */
#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Labels.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Session.h"
#include "kernel/model/Tracks.h"

using namespace kernel;

namespace {

// Null for what is no entity to the outside: dead tags, and the links between groups and members.
const Entity* FindEntity(int tag) {
  const Record& record = TheModel().At(tag);
  return std::holds_alternative<Membership>(record) ? nullptr : HeadOf(record);
}

const Entity& GetEntity(int tag) {
  const Entity* const entity = FindEntity(tag);
  Require(entity, BX::Error::WrongEntity);
  return *entity;
}

// The tag does not pass through GetEntity, so this function itself refuses none. The name is a
// parameter so that Ask gets that of the public function.
int AskWhether(const char* function, int tag, int cls, BX_LOGICAL_t* answer) {
  return Ask(function, [&] { Put(answer, BX_LOGICAL_t(IsSubclass(ClassOf(TheModel().At(tag)), cls))); });
}

// Definition 0: of all.
std::vector<int> AttributesOf(int entity, int definition) {
  // Looked up only to check it; otherwise an unknown definition would look like one that has no
  // attributes here.
  if (definition) TheSession().definitions.Get(definition);
  std::vector<int> attributes;
  for (const int attribute : Items(TheModel(), kAttributes, GetEntity(entity))) {
    if (!definition || TheModel().Get<Attribute>(attribute).definition == definition) attributes.push_back(attribute);
  }
  return attributes;
}

}  // namespace

int BX_ENTITY_is(int tag, BX_LOGICAL_t* isLive) {
  // A dead tag is a proper answer here, not an error, hence FindEntity.
  return Ask(__func__, [&] { Put(isLive, BX_LOGICAL_t(FindEntity(tag) != nullptr)); });
}

int BX_ENTITY_ask_class(int entity, int* cls) {
  return Ask(__func__, [&] {
    const int found = ClassOf(TheModel().At(entity));
    Require(found != BX_CLASS_null, BX::Error::WrongEntity);
    Put(cls, found);
  });
}

int BX_ENTITY_is_topol(int tag, BX_LOGICAL_t* isTopol) { return AskWhether(__func__, tag, BX_CLASS_topol, isTopol); }
int BX_ENTITY_is_geom(int tag, BX_LOGICAL_t* isGeom) { return AskWhether(__func__, tag, BX_CLASS_geom, isGeom); }
int BX_ENTITY_is_curve(int tag, BX_LOGICAL_t* isCurve) { return AskWhether(__func__, tag, BX_CLASS_curve, isCurve); }
int BX_ENTITY_is_surf(int tag, BX_LOGICAL_t* isSurf) { return AskWhether(__func__, tag, BX_CLASS_surf, isSurf); }

int BX_ENTITY_ask_identifier(int entity, int* identifier) {
  return Ask(__func__, [&] { Put(identifier, GetEntity(entity).ident); });
}

int BX_ENTITY_ask_partition(int entity, int* partition) {
  return Ask(__func__, [&] { Put(partition, GetEntity(entity).partition); });
}

// Tries a body, then a transform, then geometry; the last lookup is left to refuse everything
// else. The copy goes into the current partition, whichever one the original is in.
int BX_ENTITY_copy(int entity, int* copy) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    const int partition = model.CurrentPartition();
    if (model.Find<Body>(entity)) return Put(copy, CopyBody(entity, partition));
    if (const auto* original = model.Find<TransformItem>(entity)) {
      // Only the value is taken over into a fresh item, so nothing else in the original's record
      // reaches the copy.
      TransformItem item;
      item.value = original->value;
      return Put(copy, model.Create(partition, 0, item));
    }
    Put(copy, CreateGeometry(partition, model.Get<Geometry>(entity).value));
  });
}

int BX_ENTITY_delete(int count, const int* entities) {
  return Change(__func__, [&] {
    const std::span<const int> given = Given(count, entities);
    // All tags are checked before the first is erased, so one wrong tag stops the call before any
    // deletion.
    for (const int entity : given) GetEntity(entity);
    for (const int entity : given) {
      if (FindEntity(entity)) EraseEntity(entity);  // it may have gone with another one
    }
  });
}

int BX_ENTITY_ask_attribs(int entity, int attdef, int* count, int** attribs) {
  return Ask(__func__, [&] { HandOut(AttributesOf(entity, attdef), count, attribs); });
}

int BX_ENTITY_ask_first_attrib(int entity, int attdef, int* attrib) {
  return Ask(__func__, [&] {
    const std::vector<int> attributes = AttributesOf(entity, attdef);
    // An entity without a matching attribute gives 0, and the call still succeeds.
    Put(attrib, attributes.empty() ? 0 : attributes.front());
  });
}

int BX_ENTITY_delete_attribs(int entity, int attdef, int* count) {
  return Change(__func__, [&] {
    // The attributes are gathered in a vector first, because erasing them changes the list that
    // Items walks. With attdef 0 all of them go.
    const std::vector<int> attributes = AttributesOf(entity, attdef);
    for (const int attribute : attributes) EraseAttribute(attribute);
    Put(count, static_cast<int>(attributes.size()));
  });
}

int BX_ENTITY_ask_owning_groups(int entity, int* count, int** groups) {
  return Ask(__func__, [&] {
    std::vector<int> owning;
    // The entity's list holds link records, not groups; each link names the group it belongs to.
    for (const int membership : Items(TheModel(), kMemberships, GetEntity(entity))) {
      owning.push_back(TheModel().Get<Membership>(membership).group);
    }
    HandOut(owning, count, groups);
  });
}

int BX_ENTITY_track_r_f(BX_ENTITY_track_r_s* track) {
  Release(track);
  return BX::Error::Ok;
}
