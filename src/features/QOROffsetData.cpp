/*
 * Holds a thickness relation between two lists of faces, built from the toolkit's record, with one
 * strict and one loose comparison and lookups of a side by face.
 */
#include "features/QOROffsetData.h"

#include <algorithm>
#include <utility>

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

QOROffsetData::QOROffsetData(const KYMOffsetData& data)
    : side1Faces(data.first),
      side2Faces(data.second),
      thickness(data.offset),
      dominanceType(KYMUtils::GetOffsetDominanceType(data.dominance)),
      alignmentType(KYMUtils::GetAlignmentType(data.alignment)) {}

bool QOROffsetData::operator==(const QOROffsetData& other) const {
  return alignmentType == other.alignmentType && dominanceType == other.dominanceType &&
         IsEqualLinear(thickness, other.thickness) && side1Faces == other.side1Faces && side2Faces == other.side2Faces;
}

// Dominance is left out here, unlike in operator==.
bool QOROffsetData::IsEquivalent(const QOROffsetData& other) const {
  // Sorts copies, then puts the lesser list first: sides {5, 2} and {1} become ({1}, {2, 5}), and
  // so do {1} and {2, 5}.
  const auto inOrder = [](std::vector<int> first, std::vector<int> second) {
    std::ranges::sort(first);
    std::ranges::sort(second);
    return std::pair(std::min(first, second), std::max(first, second));
  };
  return alignmentType == other.alignmentType && IsEqualLinear(thickness, other.thickness) &&
         inOrder(side1Faces, side2Faces) == inOrder(other.side1Faces, other.side2Faces);
}

const std::vector<int>& QOROffsetData::GetSideOf(int face) const {
  return std::ranges::find(side1Faces, face) != side1Faces.end() ? side1Faces : side2Faces;
}

const std::vector<int>& QOROffsetData::GetSideAcross(int face) const {
  // Compares addresses, not contents, which works because GetSideOf returns a reference to one of
  // the two members.
  return &GetSideOf(face) == &side1Faces ? side2Faces : side1Faces;
}

}  // namespace VOVERAD019
