#pragma once

#include <vector>

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct MakeOffsetSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeMakeOffsetOptions;
  static constexpr const char* kElement = "MakeOffsetOptions";

  double maxDeviation = 1e-5;
  std::vector<QOR::OffsetDominanceType> offsetDominances;  // one for each offset, or none
  std::vector<int> alignments;                             // the same, as the toolkit numbers them

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const MakeOffsetSettings& other, int mode) const;

  std::vector<int> GetKYMOffsetDominances() const;  // as the toolkit numbers them
};

// How groups of faces are declared offsets of each other.
class MakeOffsetOptions : public OptionsObject<MakeOffsetOptions, MakeOffsetSettings> {
 public:
  explicit MakeOffsetOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // Only new values are reported.
  void SetMaxDeviation(double deviation) { Set(&MakeOffsetSettings::maxDeviation, deviation); }
  void SetOffsetDominances(const std::vector<QOR::OffsetDominanceType>& dominances) {
    Set(&MakeOffsetSettings::offsetDominances, dominances);
  }
  void SetAlignments(const std::vector<int>& alignments) { Set(&MakeOffsetSettings::alignments, alignments); }

 private:
  template <class Value>
  void Set(Value MakeOffsetSettings::*field, const Value& value) {
    if (GetSettings().*field != value) ChangeSettings().*field = value;
  }
};

}  // namespace VOVERAD019
