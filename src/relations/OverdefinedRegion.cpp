/*
 * Decides by its kind whether a found thing may be let go when things contradict each other.
 */
#include "relations/OverdefinedRegion.h"

#include "host/Enums.h"
#include "relations/FoundData.h"

namespace VOVERAD019 {

bool IsOfRelaxableKind(const FoundData& data) {
  if (data.GetCallbackFeature()) return false;
  switch (data.GetFoundDataType()) {
    case QOR::FoundDataTypeRelation:
      // A relation has to allow the change itself, while the kinds below may go without a further
      // test.
      return data.IsStateChangeable();
    case QOR::FoundDataTypeShell:
    case QOR::FoundDataTypeEquivalenceClass:
    case QOR::FoundDataTypeOffset:
    case QOR::FoundDataTypeChamferChain:
    case QOR::FoundDataTypeVirtualVertex:
      return true;
    default:
      return false;
  }
}

}  // namespace VOVERAD019
