#pragma once

#include <vector>

namespace VOVERAD019 {

class ConfigureConnectionArray;
class Interaction;

// Two sides of a body that keep their distance.
class OffsetData {
 public:
  OffsetData(const std::vector<int>& side1, const std::vector<int>& side2, double thickness, int alignment);
};

class OffsetDataArray {
 public:
  OffsetDataArray();

  // What the faces keep their distance from. Answers how many offsets were new.
  int FindAndAddOffsetData(Interaction* interaction, const std::vector<int>& faces);
  void AddOffsetData(const OffsetData& offset, ConfigureConnectionArray* connections);
  std::vector<int> GetOffsetsFaces(int face) const;  // all others of its offsets
  bool GetOffsetDataConst(int face, std::vector<const OffsetData*>* offsets) const;
};

}  // namespace VOVERAD019
