#pragma once

#include <map>
#include <optional>
#include <vector>

namespace VOVERAD019 {

// Plates that a configure may still have to fix, each with the level at which it was met. A plate keeps its index until
// the list is empty.
class PotentialFixedPlateList {
 public:
  struct Entry {
    int plate = 0;  // 0: taken off the list
    int level = -1;
  };

  bool AddPlate(int plate, int level);  // false, and no change, for one that is there
  bool RemovePlate(int plate);
  std::optional<int> FindPlate(int plate) const;  // its index
  std::optional<Entry> GetEntry(int index) const;
  std::vector<Entry> GetEntries() const;
  bool IsEmpty() const { return indices_.empty(); }
  void Clear() { *this = {}; }

 private:
  std::vector<Entry> entries_;
  std::map<int, int> indices_;  // by plate
};

}  // namespace VOVERAD019
