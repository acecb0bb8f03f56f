#include "modelling/options/OffsetFacesOptions.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityOrderings.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/ValueOrderings.h"

namespace VOVERAD019 {
namespace {

bool IsGone(const OffsetDirectionDataUnit& unit) { return !BXUtils().EntityIsValid(unit.entity); }

}  // namespace

bool OffsetFacesSettings::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope list(io, "OffsetDirectionDataArray");
  if (!list) return false;
  if (io.IsReading()) directions.assign(io.GetChildElementCount("OffsetDirectionData"), {});
  return std::ranges::all_of(directions, [&io](OffsetDirectionDataUnit& unit) {
    if (!io.IsReading() && !io.CanNameEntity(unit.entity)) return true;
    const SnapshotXMLElementScope element(io, "OffsetDirectionData");
    return element && io.DoIOEntityTag(unit.entity, "Entity") && io.DoIO(unit.position, "position") &&
           io.DoIO(unit.direction, "direction");
  });
}

int OffsetFacesSettings::Compare(const OffsetFacesSettings& other, int mode) const {
  if (directions.size() != other.directions.size()) return directions.size() < other.directions.size() ? -1 : 1;
  const RefEntityLessThan isLess(mode, false);
  std::vector<OffsetDirectionDataUnit> mine = directions, theirs = other.directions;
  std::ranges::stable_sort(mine, isLess, &OffsetDirectionDataUnit::entity);
  std::ranges::stable_sort(theirs, isLess, &OffsetDirectionDataUnit::entity);
  for (std::size_t i = 0; i < mine.size(); ++i) {
    const int entities =
        mode == TaggedEntity::CompareTypeAndId ? isLess.CompareEntities(mine[i].entity, theirs[i].entity) : 0;
    if (entities) return entities;
    if (const int positions = CompareVecs(mine[i].position, theirs[i].position)) return positions;
    if (const int senses = CompareDirs(mine[i].direction, theirs[i].direction, false)) return senses;
  }
  return 0;
}

void OffsetFacesOptions::AfterSolverOperation() {
  if (std::ranges::any_of(GetSettings().directions, IsGone)) std::erase_if(ChangeSettings().directions, IsGone);
}

}  // namespace VOVERAD019
