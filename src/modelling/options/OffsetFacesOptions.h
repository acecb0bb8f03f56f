#pragma once

#include <vector>

#include "geometry/Dir.h"
#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

// Which way a place on an entity, as a rule an edge of a profile, is to move.
struct OffsetDirectionDataUnit {
  int entity = 0;
  Vec position;
  Dir direction;
};

struct OffsetFacesSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeOffsetFacesOptions;
  static constexpr const char* kElement = "OffsetFacesOptions";

  std::vector<OffsetDirectionDataUnit> directions;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const OffsetFacesSettings& other, int mode) const;  // in whatever order they stand
};

// How faces are offset.
class OffsetFacesOptions : public OptionsObjectOfModel<OffsetFacesOptions, OffsetFacesSettings> {
 public:
  explicit OffsetFacesOptions(Interaction* interaction) : OptionsObjectOfModel(interaction) {}

  void AfterSolverOperation() override;
};

}  // namespace VOVERAD019
