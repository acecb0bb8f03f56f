#include "modelling/options/MakeOffsetOptions.h"

#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/ValueOrderings.h"

namespace VOVERAD019 {

bool MakeOffsetSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("maxDeviation", maxDeviation) && io.DoIOEnumArray("offsetDominances", offsetDominances) &&
         io.DoIOIntegerList("Alignment", alignments);
}

int MakeOffsetSettings::Compare(const MakeOffsetSettings& other, int) const {
  if (const int deviations = CompareLinear(maxDeviation, other.maxDeviation)) return deviations;
  const auto numbers = [](const auto& dominances) { return std::vector<int>(dominances.begin(), dominances.end()); };
  const int difference = CompareIntArray(numbers(offsetDominances), numbers(other.offsetDominances), true);
  return difference ? difference : CompareIntArray(alignments, other.alignments, true);
}

std::vector<int> MakeOffsetSettings::GetKYMOffsetDominances() const {
  std::vector<int> converted;
  for (const QOR::OffsetDominanceType dominance : offsetDominances) {
    switch (dominance) {
      case QOR::OffsetDominanceTypeFirst:
        converted.push_back(KYM::Dominance::First);
        break;
      case QOR::OffsetDominanceTypeSecond:
        converted.push_back(KYM::Dominance::Second);
        break;
      case QOR::OffsetDominanceTypeSymmetric:
        converted.push_back(KYM::Dominance::Symmetric);
        break;
      default:
        converted.push_back(KYM::Dominance::None);
    }
  }
  return converted;
}

}  // namespace VOVERAD019
