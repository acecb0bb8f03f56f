#pragma once

#include <vector>

#include "host/Enums.h"

namespace VOVERAD019 {

struct KYMOffsetData;

// Two sides of a body that keep their distance.
class QOROffsetData {
 public:
  QOROffsetData() = default;
  explicit QOROffsetData(const KYMOffsetData& data);

  std::vector<int> side1Faces;
  std::vector<int> side2Faces;
  double thickness = 0;
  QOR::OffsetDominanceType dominanceType = QOR::OffsetDominanceTypeNone;
  QOR::AlignmentType alignmentType = QOR::AlignmentTypeOpposed;

  bool operator==(const QOROffsetData& other) const;  // sides in the same order
  // The same relation between the same faces, whatever their order and that of the sides.
  bool IsEquivalent(const QOROffsetData& other) const;
  // As the face sees them. To a face on neither side the second one is its own.
  const std::vector<int>& GetSideOf(int face) const;
  const std::vector<int>& GetSideAcross(int face) const;
};

}  // namespace VOVERAD019
