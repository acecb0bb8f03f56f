#pragma once

#include <string>
#include <vector>

#include "host/Enums.h"

namespace QOR {

// The names of one enumeration, in the order that files rely on.
class EnumTable {
 public:
  struct Row {
    int value;
    std::string name;
  };

  EnumTable(const char* type, const char* enumerators, int unknown);
  // Without a type, only whole names are understood.
  EnumTable(const char* type, std::vector<Row> rows, int unknown);

  const std::vector<Row>& Rows() const { return rows_; }
  // The first name of the value, or an empty text.
  const char* NameOf(int value) const;
  // Reads a name in any letter case, with or without the type in front.
  int ValueOf(const char* name) const;

 private:
  std::string type_;
  std::vector<Row> rows_;
  int unknown_;  // what any other name reads as
};

template <class Enum>
const EnumTable& TableOf() {
  static const EnumTable table(NamesOf<Enum>::type, NamesOf<Enum>::enumerators, NamesOf<Enum>::unknown);
  return table;
}
template <>
const EnumTable& TableOf<Version>();

// For versions, and enumerations made with `QOR_ENUM`. The others have no names.
template <class Enum>
const char* EnumToName(Enum value) {
  return TableOf<Enum>().NameOf(value);
}
template <class Enum>
Enum EnumFromName(const char* name) {
  return Enum(TableOf<Enum>().ValueOf(name));
}

inline const char* DimensionTypeToString(DimensionType type) { return EnumToName(type); }
inline const char* EquivalenceClassTypeToString(EquivalenceClassType type) { return EnumToName(type); }
inline const char* FacePatternSpacingBehaviourTypeToString(FacePatternSpacingBehaviourType type) {
  return EnumToName(type);
}
inline const char* RelationTypeToString(RelationType type) { return EnumToName(type); }
inline const char* RuleTypeToString(RuleType type) { return EnumToName(type); }
inline const char* PatternShapeToString(PatternShape shape) { return EnumToName(shape); }

}  // namespace QOR
