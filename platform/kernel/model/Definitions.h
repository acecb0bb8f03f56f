// Attribute definitions. They belong to the session, since callers keep their tags for ever.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "kernel/bx_records.h"

namespace kernel {

struct Definition {
  int tag = 0;
  std::string name;
  int attributeClass = 0;       // BX::AttributeClass; both behave alike
  std::vector<int> owners;      // classes that may carry it
  std::vector<int> fieldTypes;  // BX::FieldType
  std::vector<std::string> fieldNames;
  BX_ATTDEF_callbacks_s callbacks;
  BX_ATTDEF_callback_flags_s flags;

  bool MaySitOn(int ownerClass) const;
  int FieldNamed(const std::string& name) const;  // -1: none
};

class Definitions {
 public:
  Definition& Add(Definition definition) { return byTag_[definition.tag] = std::move(definition); }
  Definition* Find(int tag) {
    const auto found = byTag_.find(tag);
    return found == byTag_.end() ? nullptr : &found->second;
  }
  Definition* Find(std::string_view name);
  Definition& Get(int tag);  // refuses what is no definition

 private:
  std::map<int, Definition> byTag_;
};

// Whether a class number stands for the other class or one below it.
bool IsSubclass(int cls, int of);

}  // namespace kernel
