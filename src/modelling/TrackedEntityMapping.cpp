/*
 * Folds a later tracking event into an earlier one, so that a single mapping tells what became of
 * the entities over both. Compose chooses the step from the two kinds, and an empty kind means
 * that nothing has happened. PruneTrackedEntityMapping then fits an event to the entities that are
 * still valid and corrects or clears its kind.
 */
#include "modelling/TrackedEntityMapping.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"

namespace VOVERAD019 {
namespace {

std::vector<int> UniteTags(std::vector<int> a, const std::vector<int>& b) {
  a.insert(a.end(), b.begin(), b.end());
  // Sorting comes first because unique only drops neighbours that are equal. {5, 2, 0} and {2, 7}
  // give {2, 5, 7}.
  std::ranges::sort(a);
  a.erase(std::ranges::unique(a).begin(), a.end());
  std::erase(a, 0);
  return a;
}

std::vector<int> SubtractTags(std::vector<int> from, const std::vector<int>& tags) {
  std::erase_if(from, [&](int tag) { return std::ranges::find(tags, tag) != tags.end(); });
  return from;
}

}  // namespace

std::vector<int> TrackedEntityMapping::GetAllTags() const { return UniteTags(oldTags, newTags); }

bool TrackedEntityMapping::Compose(const TrackedEntityMapping& later) {
  const bool isNothing = kind == QOR::TrackingDataType{};
  const bool isPlain = isNothing || kind == QOR::TrackingDataTypeChanged;
  const bool isGone = kind == QOR::TrackingDataTypeDeleted;  // nothing more can happen to it
  switch (later.kind) {
    case QOR::TrackingDataTypeDeleted:
      ComposeDelete(later);
      return true;
    case QOR::TrackingDataTypeMerged:
      // A plain mapping has no tags worth keeping and takes over the later event whole. Otherwise
      // the tags of both are combined.
      if (!isGone) isPlain ? Become(later) : ComposeMerge(later);
      return true;
    case QOR::TrackingDataTypeCreated:
      if (!isGone) isPlain ? Become(later) : ComposeCopy(later);
      return true;
    case QOR::TrackingDataTypeSplit:
      if (!isGone) isPlain ? Become(later) : ComposeSplit(later);
      return true;
    case QOR::TrackingDataTypeReplaced:
    case QOR::TrackingDataTypeChanged:
      if (isNothing) Become(later);
      return true;
    default:
      // An unknown kind leaves the mapping as it was.
      return false;
  }
}

void TrackedEntityMapping::Become(const TrackedEntityMapping& other) {
  kind = other.kind;
  oldTags = other.oldTags;
  newTags = other.newTags;
}

void TrackedEntityMapping::ComposeDelete(const TrackedEntityMapping& later) {
  if (kind == QOR::TrackingDataTypeDeleted) return;
  if (kind == QOR::TrackingDataType{} || kind == QOR::TrackingDataTypeChanged) return Become(later);

  oldTags = SubtractTags(oldTags, later.oldTags);
  newTags = SubtractTags(newTags, later.oldTags);
  // While a new entity is left, the kind stands and only the tags shrink.
  if (!newTags.empty()) return;
  if (kind == QOR::TrackingDataTypeMerged || kind == QOR::TrackingDataTypeReplaced) {
    kind = QOR::TrackingDataTypeDeleted;
    // Old entities that still exist were not deleted, so they leave the list.
    std::erase_if(oldTags, [](int tag) { return BXUtils().EntityIsValid(tag); });
  } else {
    // What was made and then deleted leaves no event: a creation of {8} followed by a deletion of
    // {8} ends up empty.
    kind = {};
    oldTags.clear();
  }
}

void TrackedEntityMapping::ComposeCopy(const TrackedEntityMapping& later) {
  kind = QOR::TrackingDataTypeReplaced;
  newTags = UniteTags(newTags, later.newTags);
}

void TrackedEntityMapping::ComposeMerge(const TrackedEntityMapping& later) {
  const std::vector<int> goneTags = SubtractTags(later.oldTags, later.newTags);
  if (kind == QOR::TrackingDataTypeMerged) {
    // Uses the new tags before the next line changes them, to keep entities from in between out of
    // the old ones. {1, 2} merged into {5}, then {5, 3} into {5}, gives old {1, 2, 3} and new {5}.
    oldTags = UniteTags(oldTags, SubtractTags(later.oldTags, newTags));
    newTags = UniteTags(SubtractTags(newTags, goneTags), later.newTags);
    return;
  }
  kind = QOR::TrackingDataTypeReplaced;
  // After other kinds, the tags that the merge used up pass from the new list to the old one.
  newTags = SubtractTags(newTags, goneTags);
  oldTags = UniteTags(oldTags, goneTags);
}

void TrackedEntityMapping::ComposeSplit(const TrackedEntityMapping& later) {
  newTags = UniteTags(newTags, later.newTags);
  // A split of a split remains one, with more pieces.
  if (kind == QOR::TrackingDataTypeSplit) return;
  if (kind == QOR::TrackingDataTypeMerged) {
    // {1, 2} merged into {1}, then split into {1, 6}, gives old {1, 2} and new {1, 6} as a
    // replacement.
    oldTags = UniteTags(oldTags, later.oldTags);
  } else {
    newTags = SubtractTags(newTags, oldTags);
  }
  kind = QOR::TrackingDataTypeReplaced;
}

void RemoveCommonIntArrayEntries(std::vector<int>& a, std::vector<int>& b) {
  std::sort(a.begin(), a.end());
  std::sort(b.begin(), b.end());
  std::vector<int> common;
  std::set_intersection(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(common));
  // 0 does not count as common, so zeros stay in both lists.
  std::erase(common, 0);
  const auto isCommon = [&](int tag) { return std::binary_search(common.begin(), common.end(), tag); };
  std::erase_if(a, isCommon);
  std::erase_if(b, isCommon);
}

void PruneTrackedEntityMapping(TrackedEntityMapping& event) {
  BXUtils kernel;
  std::erase_if(event.newTags, [&](int tag) { return !kernel.EntityIsValid(tag); });

  // A merge needs two old entities. With fewer, old {4} and new {9} become a replacement, old {4}
  // alone a deletion, and old {4} with new {4} cancel out to nothing.
  if (event.kind == QOR::TrackingDataTypeMerged && event.oldTags.size() < 2) {
    RemoveCommonIntArrayEntries(event.oldTags, event.newTags);
    if (event.oldTags.size() == 1 && event.newTags.size() == 1) {
      event.kind = QOR::TrackingDataTypeReplaced;
    } else if (event.oldTags.size() == 1 && event.newTags.empty()) {
      event.kind = QOR::TrackingDataTypeDeleted;
    } else {
      event.kind = {};
    }
  }
  // Read after the merge case, which may have made a deletion. A deletion lives by its old tags,
  // other kinds by their new ones.
  const bool isDeletion = event.kind == QOR::TrackingDataTypeDeleted;
  if (event.newTags.empty() && (!isDeletion || event.oldTags.empty())) event.kind = {};
}

}  // namespace VOVERAD019
