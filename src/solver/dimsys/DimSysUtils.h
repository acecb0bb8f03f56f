#pragma once

#include <string>

#include "host/EnumNames.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

struct JXMRelationship;

// Questions about the constraint model's enumerations alone.
class DimSysUtils {
 public:
  // The enumerator's name, whole or without what all of them begin with; "?" for a number without one.
  template <class Enum>
  static std::string DimSysTypeToString(Enum value, bool fullName) {
    static const QOR::EnumTable names("", EnumeratorsOf(Enum()), 0);
    static const std::size_t prefix = CommonPrefix(names);
    const std::string name = names.NameOf(value);
    return name.empty() ? "?" : name.substr(fullName ? 0 : prefix);
  }

  // Whether the dimension has a value, and which list of the library keeps it.
  static bool DimSysDTypeIsValueType(DimSysDType type, DimSysNodeType* nodeType = nullptr);
  static std::string DimSysTypeToString(const JXMRelationship& relationship, bool withGeometries);  // for tables
  static bool IsCurveType(DimSysGType type);
  static bool IsSurfaceType(DimSysGType type);

  // Folds the statuses of many dimensions into one: bad once any is bad. False for an unknown status.
  static bool UpdateSolveStatusFromDStatus(DimSysDNodeStatus status, QOR::SolveStatus& solveStatus);
  // The host's position at which the library asks whether to go on.
  static QOR::CodePosition DimSysAbortCodeToCodePosition(DimSysAbortCode code);

  // The host's words.
  static DimSysLoopCapType ApiTypeToDimSysType(QOR::LoopEdgeCapType type);
  static DimSysLoopEdgeEndConstrainMode ApiTypeToDimSysType(QOR::LoopEdgeOpenEndConstrainMode mode);

 private:
  static std::size_t CommonPrefix(const QOR::EnumTable& names);
};

}  // namespace VOVERAD019
