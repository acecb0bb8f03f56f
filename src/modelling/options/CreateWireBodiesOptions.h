#pragma once

#include <map>
#include <vector>

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

// An end of a curve.
struct CurveEnd {
  int curve = 0;
  int end = 0;

  bool operator==(const CurveEnd&) const = default;
  auto operator<=>(const CurveEnd&) const = default;
};

struct CreateWireBodiesSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeCreateWireBodiesOptions;
  static constexpr const char* kElement = "CreateWireBodiesOptions";

  std::vector<CurveEnd> connectedEnds[2];  // in pairs

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const CreateWireBodiesSettings& other, int mode) const;
};

// Which ends of curves are joined when wires are made of them.
class CreateWireBodiesOptions : public OptionsObject<CreateWireBodiesOptions, CreateWireBodiesSettings> {
 public:
  explicit CreateWireBodiesOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // Each end with those that it is joined to, in the order of the pairs.
  std::map<CurveEnd, std::vector<CurveEnd>> GetConnectedEndMap() const;
};

}  // namespace VOVERAD019
