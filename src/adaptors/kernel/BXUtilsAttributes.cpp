#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"

namespace VOVERAD019 {

namespace {

// A definition as the kernel describes it: every text and array is its own piece of the kernel's memory.
struct AskedDefinition : BX_ATTDEF_sf_s {
  ~AskedDefinition() {
    for (int i = 0; fieldNames && i < fieldCount; ++i) Free(fieldNames[i]);
    Free(fieldNames);
    Free(fieldTypes);
    Free(owners);
    Free(name);
  }
  static void Free(const void* memory) { BXUtils::MemoryFree(const_cast<void*>(memory)); }
};

template <class T>
const T* Data(const std::vector<T>& values) {
  return values.empty() ? nullptr : values.data();
}

}  // namespace

KernelTag BXUtils::AttdefCreate(const AttributeDefinition& definition) {
  std::vector<int> owners = definition.ownerClasses;
  std::vector<int> types;
  std::vector<const char*> names;
  for (const AttributeDefinition::Field& field : definition.fields) {
    types.push_back(field.type);
    names.push_back(field.name.c_str());
  }
  const BX_ATTDEF_sf_s description = {definition.name.c_str(),
                                      definition.attributeClass,
                                      Count(owners),
                                      owners.data(),
                                      Count(types),
                                      types.data(),
                                      names.data()};
  KernelTag attdef = 0;
  BX_ATTDEF_create_2(&description, &attdef);
  return attdef;
}

KernelTag BXUtils::AttdefFind(const std::string& name) {
  KernelTag attdef = 0;
  BX_ATTDEF_find(name.c_str(), &attdef);
  return attdef;
}

bool BXUtils::AttdefRegisterCallback(KernelTag attdef, const AttributeCallbacks& callbacks, bool flag) {
  const BX_ATTDEF_callbacks_s functions = {callbacks.split, callbacks.merge, callbacks.remove, callbacks.copy};
  BX_ATTDEF_register_cb_o_s options;
  if (flag) options.carried = 22051;
  return BX_ATTDEF_register_cb(attdef, &functions, &options) == BX::Error::Ok;
}

bool BXUtils::AttdefSetCallbackFlags(KernelTag attdef, const AttributeEvents& events) {
  const BX_ATTDEF_callback_flags_s flags = {events.split, events.merge, events.remove, events.copy};
  return BX_ATTDEF_set_callback_flags(attdef, &flags) == BX::Error::Ok;
}

bool BXUtils::AttribCreateEmpty(KernelTag entity, KernelTag attdef, KernelTag& attrib) {
  return BX_ATTRIB_create_empty(entity, attdef, &attrib) == BX::Error::Ok;
}

KernelTag BXUtils::AttribGetAttdef(KernelTag attrib) { return AskInt(BX_ATTRIB_ask_attdef, attrib); }

KernelTag BXUtils::AttribGetOwner(KernelTag attrib) { return AskInt(BX_ATTRIB_ask_owner, attrib); }

int BXUtils::AttribCopyToEntity(KernelTag attrib, KernelTag entity) {
  KernelTag attdef = 0;
  KernelTag copy = 0;
  AskedDefinition definition;
  if (const int error = BX_ATTRIB_ask_attdef(attrib, &attdef)) return error;
  if (const int error = BX_ATTRIB_create_empty(entity, attdef, &copy)) return error;
  if (const int error = BX_ATTDEF_ask(attdef, &definition)) return error;

  int lastError = BX::Error::Ok;
  for (int field = 0; field < definition.fieldCount; ++field) {
    if (definition.fieldTypes[field] == BX::FieldType::NotCopied) continue;
    lastError = BX_ATTRIB_copy_field(attrib, copy, field);
  }
  return lastError;
}

bool BXUtils::AttribGetInts(KernelTag attrib, int field, std::vector<int>& values) {
  KernelArray<int> answer;
  if (BX_ATTRIB_ask_ints(attrib, field, &answer.count, &answer.array) != BX::Error::Ok) return false;
  values = answer.ToVector();
  return true;
}

bool BXUtils::AttribGetDoubles(KernelTag attrib, int field, std::vector<double>& values) {
  KernelArray<double> answer;
  const bool succeeded = BX_ATTRIB_ask_doubles(attrib, field, &answer.count, &answer.array) == BX::Error::Ok;
  values = answer.ToVector();
  return succeeded;
}

bool BXUtils::AttribGetNthInt(KernelTag attrib, int field, int position, int& value) {
  return BX_ATTRIB_ask_nth_int(attrib, field, position, &value) == BX::Error::Ok;
}

bool BXUtils::AttribGetString(KernelTag attrib, int field, std::string& text) {
  KernelArray<char> answer;
  if (BX_ATTRIB_ask_string(attrib, field, &answer.array) != BX::Error::Ok) return false;
  if (answer.array) text = answer.array;
  return true;
}

bool BXUtils::AttribGetNamedInts(KernelTag attrib, const std::string& field, std::vector<int>& values) {
  KernelArray<int> answer;
  const bool succeeded = BX_ATTRIB_ask_named_ints(attrib, field.c_str(), &answer.count, &answer.array) == BX::Error::Ok;
  values = answer.ToVector();
  return succeeded;
}

bool BXUtils::AttribGetNamedDoubles(KernelTag attrib, const std::string& field, std::vector<double>& values) {
  KernelArray<double> answer;
  const bool succeeded =
      BX_ATTRIB_ask_named_doubles(attrib, field.c_str(), &answer.count, &answer.array) == BX::Error::Ok;
  values = answer.ToVector();
  return succeeded;
}

std::vector<void*> BXUtils::AttribGetNamedPointers(KernelTag attrib, const std::string& field) {
  KernelArray<void*> answer;
  BX_ATTRIB_ask_named_pointers(attrib, field.c_str(), &answer.count, &answer.array);
  return answer.ToVector();
}

std::string BXUtils::AttribGetNamedString(KernelTag attrib, const std::string& field) {
  KernelArray<char> answer;
  BX_ATTRIB_ask_named_string(attrib, field.c_str(), &answer.array);
  return answer.array ? answer.array : "";
}

bool BXUtils::AttribSetInts(KernelTag attrib, int field, const std::vector<int>& values) {
  return BX_ATTRIB_set_ints(attrib, field, Count(values), Data(values)) == BX::Error::Ok;
}

bool BXUtils::AttribSetDoubles(KernelTag attrib, int field, const std::vector<double>& values) {
  return BX_ATTRIB_set_doubles(attrib, field, Count(values), Data(values)) == BX::Error::Ok;
}

bool BXUtils::AttribSetNamedPointers(KernelTag attrib, const std::string& field, const std::vector<void*>& pointers) {
  return BX_ATTRIB_set_named_pointers(attrib, field.c_str(), Count(pointers), Data(pointers)) == BX::Error::Ok;
}

bool BXUtils::AttribSetNamedString(KernelTag attrib, const std::string& field, const std::string& text) {
  return BX_ATTRIB_set_named_string(attrib, field.c_str(), text.c_str()) == BX::Error::Ok;
}

}  // namespace VOVERAD019
