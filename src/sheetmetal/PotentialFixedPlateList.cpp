/*
 * Entries are stored by index, with a map from plate to index beside them. Removal blanks an entry
 * instead of closing the gap, so the other indices stay valid.
 */
#include "sheetmetal/PotentialFixedPlateList.h"

#include <algorithm>
#include <iterator>

namespace VOVERAD019 {

bool PotentialFixedPlateList::AddPlate(int plate, int level) {
  // The map refuses a plate that is there. After plates 5 and 8 take indices 0 and 1, removing 5
  // leaves 8 at 1, and adding 5 again gives it 2.
  if (!indices_.try_emplace(plate, static_cast<int>(entries_.size())).second) return false;
  entries_.push_back({plate, level});
  return true;
}

bool PotentialFixedPlateList::RemovePlate(int plate) {
  const std::optional<int> index = FindPlate(plate);
  if (!index) return false;
  entries_[*index] = {};
  indices_.erase(plate);
  // With no plate left, no index is in use and counting can restart at 0.
  if (indices_.empty()) entries_.clear();
  return true;
}

std::optional<int> PotentialFixedPlateList::FindPlate(int plate) const {
  const auto found = indices_.find(plate);
  return found == indices_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<PotentialFixedPlateList::Entry> PotentialFixedPlateList::GetEntry(int index) const {
  const bool isThere = index >= 0 && index < static_cast<int>(entries_.size()) && entries_[index].plate != 0;
  return isThere ? std::optional(entries_[index]) : std::nullopt;
}

std::vector<PotentialFixedPlateList::Entry> PotentialFixedPlateList::GetEntries() const {
  std::vector<Entry> there;
  std::ranges::copy_if(entries_, std::back_inserter(there), [](const Entry& entry) { return entry.plate != 0; });
  return there;
}

}  // namespace VOVERAD019
