#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/CoplaxisPlane.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019::Implementation {

// Bends of a contour flange take their frame from the first column.
int CreateCoordinateSystem(EntryHandle& handle, int entity, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  const auto isInLaterColumn = [entity](const ContourFlange* flange) {
    return flange->GetColumnForRowConnector(entity) > 0;
  };
  if (KYMUtils::IsJoint(entry->GetInterfaceVersion(), entity) &&
      std::ranges::any_of(entry->GetContourFlanges(), isInLaterColumn)) {
    entry.Refuse(ResultTypeNotFound);
  }
  if (result) return 0;
  const int system = TagOf(VOVERAD019::CoordinateSystem::Create(entry, entity));
  if (!system) entry.Refuse(ResultTypeFailed);
  return system;
}

int CreateCoplaxisPlane(EntryHandle& handle, const Array<int>& references, const double* position,
                        const double* direction, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  return TagOf(CoplaxisPlane::Create(entry, entry.Get<Reference>(references), FromHost(QOR::Position(position)),
                                     DirFromHost(QOR::Direction(direction)), result));
}

}  // namespace VOVERAD019::Implementation
