/*
 * Serves the calls that define attribute types, attach attributes to entities, and read or write
 * their typed fields. A definition lives in the session and gives the field types in order; an
 * attribute lives in the model and holds its definition's tag, its owner and a shared list of
 * values. The typed field calls share one path: find the definition, turn index or name into an
 * index, check the type, then read the value or pass a new one to `SetField`. Edits of attributes
 * run inside `Change`, all else inside `Ask`, even what adds or alters a definition.
 */
#include <algorithm>
#include <initializer_list>
#include <set>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Labels.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Session.h"

using namespace kernel;

namespace {

using FieldTypes = std::initializer_list<int>;
constexpr FieldTypes kInts = {BX::FieldType::Ints};
// All five are held as one flat list of doubles, so the same calls serve them and a count is of
// doubles, not of vectors or axes.
constexpr FieldTypes kDoubles = {BX::FieldType::Doubles, BX::FieldType::Vectors, BX::FieldType::Positions,
                                 BX::FieldType::Directions, BX::FieldType::Axes};
constexpr FieldTypes kStrings = {BX::FieldType::String, BX::FieldType::WideString};
constexpr FieldTypes kPointers = {BX::FieldType::Pointers};

// Fields are named by index or by name.
int IndexOf(const Definition&, int field) { return field; }
int IndexOf(const Definition& definition, const char* field) {
  Require(field);
  return definition.FieldNamed(field);
}

const Definition& DefinitionOf(int attribute) {
  return TheSession().definitions.Get(TheModel().Get<Attribute>(attribute).definition);
}

// Gives the index only if the definition has that field and its type is among `types`. With the
// field types {Ints, String}, field 1 passes for `kStrings` but is refused for `kInts`, and field
// 2 is refused by the range check, which has to come before the type is looked up.
template <class Field>
int CheckedField(int attribute, const Field& field, const FieldTypes& types) {
  const Definition& definition = DefinitionOf(attribute);
  const int index = IndexOf(definition, field);
  Require(index >= 0 && index < static_cast<int>(definition.fieldTypes.size()));
  Require(std::ranges::find(types, definition.fieldTypes[index]) != types.end());
  return index;
}

// Null for a field that was never set.
template <class Value, class Field>
const Value* FindValue(int attribute, const Field& field, const FieldTypes& types) {
  // Checked before looking for a value, so that a wrong index or type is refused and not taken for
  // an unset field.
  const std::size_t index = CheckedField(attribute, field, types);
  const std::shared_ptr<const Fields>& fields = TheModel().Get<Attribute>(attribute).fields;
  // No list, a list shorter than the definition and an empty slot all count as unset. The pointer
  // leads into the attribute's own list, so use it before the field is set again.
  return fields && index < fields->size() && (*fields)[index] ? std::get_if<Value>((*fields)[index].get()) : nullptr;
}

// `Item` follows from the caller's pointer and must suit `types`: int for `kInts`, double for
// `kDoubles`, void* for `kPointers`.
template <class Item, class Field>
int AskList(const char* function, int attribute, const Field& field, const FieldTypes& types, int* count,
            Item** values) {
  return Ask(function, [&] {
    // Lets an unset field go out as an empty list, and keeps both arms of the conditional
    // references, so that a set list is not copied here.
    static const std::vector<Item> none;
    const auto* const list = FindValue<std::vector<Item>>(attribute, field, types);
    HandOut(list ? *list : none, count, values);
  });
}

template <class Item, class Field>
int SetList(const char* function, int attribute, const Field& field, const FieldTypes& types, int count,
            const Item* values) {
  return Change(function, [&] {
    const int index = CheckedField(attribute, field, types);
    const std::span<const Item> list = Given(count, values);
    // The numbers are copied, so the caller keeps its array. For pointers only the addresses are
    // kept, not what they point to.
    SetField(attribute, index, std::vector<Item>(list.begin(), list.end()));
  });
}

template <class Field>
int AskText(const char* function, int attribute, const Field& field, char** value) {
  return Ask(function, [&] {
    const std::string* const text = FindValue<std::string>(attribute, field, kStrings);
    if (value) *value = text ? CopyOut(*text) : nullptr;
  });
}

template <class Field>
int SetText(const char* function, int attribute, const Field& field, const char* value) {
  return Change(function, [&] {
    const int index = CheckedField(attribute, field, kStrings);
    // Null clears the field: it stores an empty `FieldValue`, as `BX_ATTRIB_copy_field` does for
    // an unset source.
    SetField(attribute, index, value ? FieldValue(std::string(value)) : FieldValue());
  });
}

// The attributes in a part in ascending order of tag, of one definition or, with 0, of all.
std::vector<int> AttributesIn(int part, int definition) {
  Model& model = TheModel();
  if (definition) {
    // This and the next line are there for their checks; what they return is dropped.
    TheSession().definitions.Get(definition);
    model.Get<Body>(part);
    const std::set<int>& own = model.AttributesOf(definition, part);
    return {own.begin(), own.end()};
  }
  std::vector<int> attributes;
  for (const int tag : ContentOf(model, part)) {
    if (model.Find<Attribute>(tag)) attributes.push_back(tag);
  }
  // The set in the other branch is ordered already; sorting here gives both the same order.
  std::ranges::sort(attributes);
  return attributes;
}

}  // namespace

int BX_ATTDEF_create_2(const BX_ATTDEF_sf_s* definition, int* attdef) {
  return Ask(__func__, [&] {
    Definitions& definitions = TheSession().definitions;
    Require(definition && definition->name && *definition->name && !definitions.Find(definition->name));
    const std::span<const int> owners = Given(definition->ownerCount, definition->owners);
    const std::span<const int> types = Given(definition->fieldCount, definition->fieldTypes);
    // Relies on Ints being the lowest field type and WideString the highest; a type added outside
    // that range would be refused.
    Require(std::ranges::all_of(
        types, [](int type) { return type >= BX::FieldType::Ints && type <= BX::FieldType::WideString; }));

    Definition made;
    made.name = definition->name;
    made.attributeClass = definition->attributeClass;
    made.owners.assign(owners.begin(), owners.end());
    made.fieldTypes.assign(types.begin(), types.end());
    for (int i = 0; i < definition->fieldCount; ++i) {
      // The array of names or single names may be null. An empty name fills the gap, so that names
      // and types keep the same index: "a", null, "b" leaves "b" at 2.
      const char* const name = definition->fieldNames ? definition->fieldNames[i] : nullptr;
      made.fieldNames.push_back(name ? name : "");
    }
    made.tag = TheModel().NewTag();
    // The tag is read from the stored definition, since `made` has been moved from.
    Put(attdef, definitions.Add(std::move(made)).tag);
  });
}

// An unknown name is no error: the answer is 0.
int BX_ATTDEF_find(const char* name, int* attdef) {
  return Ask(__func__, [&] {
    Require(name);
    const Definition* const found = TheSession().definitions.Find(name);
    Put(attdef, found ? found->tag : 0);
  });
}

int BX_ATTDEF_ask(int attdef, BX_ATTDEF_sf_s* definition) {
  return Ask(__func__, [&] {
    const Definition& asked = TheSession().definitions.Get(attdef);
    if (!definition) return;
    Arrays arrays;
    BX_ATTDEF_sf_s answer;
    answer.name = arrays.Copy(asked.name);
    answer.attributeClass = asked.attributeClass;
    answer.ownerCount = static_cast<int>(asked.owners.size());
    answer.owners = arrays.Copy(asked.owners);
    answer.fieldCount = static_cast<int>(asked.fieldTypes.size());
    answer.fieldTypes = arrays.Copy(asked.fieldTypes);
    std::vector<const char*> names;
    for (const std::string& name : asked.fieldNames) names.push_back(arrays.Copy(name));
    answer.fieldNames = arrays.Copy(names);
    // Comes after the last copy, just before the caller's struct is written; a failure earlier
    // leaves that struct untouched.
    arrays.Keep();
    *definition = answer;
  });
}

int BX_ATTDEF_register_cb(int attdef, const BX_ATTDEF_callbacks_s* callbacks, const BX_ATTDEF_register_cb_o_s*) {
  return Ask(__func__, [&] { TheSession().definitions.Get(attdef).callbacks = Chosen(callbacks); });
}

int BX_ATTDEF_set_callback_flags(int attdef, const BX_ATTDEF_callback_flags_s* flags) {
  return Ask(__func__, [&] { TheSession().definitions.Get(attdef).flags = Chosen(flags); });
}

int BX_ATTRIB_create_empty(int entity, int attdef, int* attrib) {
  return Change(__func__, [&] {
    const Definition& definition = TheSession().definitions.Get(attdef);
    const int cls = ClassOf(TheModel().At(entity));
    // Tested before the owner rule, so that a tag without a class gives WrongEntity, and
    // WrongOwner is left for a class that the definition does not allow.
    Require(cls != BX_CLASS_null, BX::Error::WrongEntity);
    Require(definition.MaySitOn(cls), BX::Error::WrongOwner);
    Put(attrib, CreateAttribute(entity, attdef));
  });
}

int BX_ATTRIB_ask_attdef(int attrib, int* attdef) {
  return Ask(__func__, [&] { Put(attdef, TheModel().Get<Attribute>(attrib).definition); });
}

int BX_ATTRIB_ask_owner(int attrib, int* owner) {
  return Ask(__func__, [&] { Put(owner, TheModel().Get<Attribute>(attrib).owner); });
}

int BX_ATTRIB_ask_ints(int attrib, int field, int* count, int** values) {
  return AskList(__func__, attrib, field, kInts, count, values);
}
int BX_ATTRIB_ask_doubles(int attrib, int field, int* count, double** values) {
  return AskList(__func__, attrib, field, kDoubles, count, values);
}
int BX_ATTRIB_ask_named_ints(int attrib, const char* field, int* count, int** values) {
  return AskList(__func__, attrib, field, kInts, count, values);
}
int BX_ATTRIB_ask_named_doubles(int attrib, const char* field, int* count, double** values) {
  return AskList(__func__, attrib, field, kDoubles, count, values);
}
int BX_ATTRIB_ask_named_pointers(int attrib, const char* field, int* count, void*** values) {
  return AskList(__func__, attrib, field, kPointers, count, values);
}
int BX_ATTRIB_ask_string(int attrib, int field, char** value) { return AskText(__func__, attrib, field, value); }
int BX_ATTRIB_ask_named_string(int attrib, const char* field, char** value) {
  return AskText(__func__, attrib, field, value);
}

int BX_ATTRIB_ask_nth_int(int attrib, int field, int nth, int* value) {
  return Ask(__func__, [&] {
    const auto* const list = FindValue<std::vector<int>>(attrib, field, kInts);
    // Counts from 0, and refuses an unset field where the list calls answer with an empty list. Of
    // {7, 9}, 1 gives 9 and 2 is refused.
    Require(list && nth >= 0 && nth < static_cast<int>(list->size()));
    Put(value, (*list)[nth]);
  });
}

int BX_ATTRIB_set_ints(int attrib, int field, int count, const int* values) {
  return SetList(__func__, attrib, field, kInts, count, values);
}
int BX_ATTRIB_set_doubles(int attrib, int field, int count, const double* values) {
  return SetList(__func__, attrib, field, kDoubles, count, values);
}
int BX_ATTRIB_set_named_pointers(int attrib, const char* field, int count, void* const* values) {
  return SetList(__func__, attrib, field, kPointers, count, values);
}
int BX_ATTRIB_set_string(int attrib, int field, const char* value) { return SetText(__func__, attrib, field, value); }
int BX_ATTRIB_set_named_string(int attrib, const char* field, const char* value) {
  return SetText(__func__, attrib, field, value);
}

int BX_ATTRIB_copy_field(int from, int to, int field) {
  return Change(__func__, [&] {
    const Model& model = TheModel();
    // A shared pointer of its own, not a reference, keeps the source list alive while `SetField`
    // changes the target, which may be the same attribute.
    const std::shared_ptr<const Fields> fields = model.Get<Attribute>(from).fields;
    // One definition for both means that the field has the same type on each side, so no type
    // check follows.
    Require(model.Get<Attribute>(to).definition == model.Get<Attribute>(from).definition);
    Require(field >= 0 && field < static_cast<int>(DefinitionOf(from).fieldTypes.size()));
    const bool isSet = fields && field < static_cast<int>(fields->size()) && (*fields)[field];
    // An unset source clears the target's field instead of leaving its old value.
    SetField(to, field, isSet ? *(*fields)[field] : FieldValue());
  });
}

int BX_PART_ask_all_attdefs(int part, int* count, int** attdefs) {
  return Ask(__func__, [&] {
    // Names each definition once, in ascending order, and only those with an attribute in the
    // part.
    std::set<int> inUse;
    for (const int attribute : AttributesIn(part, 0)) inUse.insert(TheModel().Get<Attribute>(attribute).definition);
    HandOut(std::vector<int>(inUse.begin(), inUse.end()), count, attdefs);
  });
}

int BX_PART_ask_all_attribs(int part, int attdef, int* count, int** attribs) {
  return Ask(__func__, [&] { HandOut(AttributesIn(part, attdef), count, attribs); });
}
