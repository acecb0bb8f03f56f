#pragma once

#include <utility>
#include <vector>

#include "interaction/base/Object.h"

struct KYM_ENTITY_track_r_s;

namespace VOVERAD019 {

// Binds entities of a feature to keys of the host. The tags follow changes of the model. Entries stand in the order of
// their keys, equal keys as they came.
class MappingData : public Object {
 public:
  // Says whether an entry may be added. Success lets it in.
  using Validation = QOR::ResultType (*)(const MappingData& mapping, int key, int tag);
  static QOR::ResultType ValidateUniqueKey(const MappingData& mapping, int key, int tag);
  // The key is a free plane, or 0 for none yet; the tag a face that lies in it and that no edit has taken up.
  static QOR::ResultType ValidateLateBinding(const MappingData& mapping, int key, int tag);

  ~MappingData() override = default;
  static MappingData* Create(Interaction* interaction, Validation validation = nullptr);
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  int GetCount() const { return static_cast<int>(entries_.size()); }
  bool GetEntry(int index, int& key, int& tag) const;  // false, and nothing written, for an index that has none
  QOR::ResultType AddEntry(int key, int tag, bool validate);
  bool RemoveEntry(int index);
  void SetTag(int index, int tag);  // of an entry that there is; it keeps its key and its place
  // The tags of what was added since the last call, in the order of adding.
  std::vector<int> TakeAddedTags() { return std::exchange(addedTags_, {}); }
  void SetValidationFunction(Validation validation);
  void UpdateTagsFromTracking(const KYM_ENTITY_track_r_s& tracking);

 private:
  explicit MappingData(Interaction* interaction);

  void ReplaceTag(int oldTag, int newTag);

  std::vector<std::pair<int, int>> entries_;
  std::vector<int> addedTags_;  // no copy takes them
  Validation validation_ = nullptr;
};

}  // namespace VOVERAD019
