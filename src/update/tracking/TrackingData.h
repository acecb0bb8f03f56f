#pragma once

#include <memory>
#include <vector>

#include "interaction/base/Entity.h"

namespace VOVERAD019 {

class TrackingManager;
struct TrackRecord;
struct TrackedEntityMapping;

// One record for the host: these tags became those. The host names it by its own tag, which it gets when it is asked
// for the first time: an edit may leave thousands of records that nobody reads.
class TrackingData : public Entity {
 public:
  ~TrackingData() override;

  // Make a record in one of the manager's lists.
  static TrackingData* CreateBrentaLabelData(TrackingManager& manager, QOR::TrackingDataType type);
  static TrackingData* CreateBrentaMapData(TrackingManager& manager, QOR::TrackingDataType type);
  static TrackingData* CreateQORData(TrackingManager& manager, QOR::TrackingDataType type);
  static TrackingData* CreateQORUpdateData(TrackingManager& manager, QOR::TrackingDataType type);

  int GetTag();
  QOR::TrackingDataType GetType() const { return type_; }
  const std::vector<int>& GetOldTags() const { return oldTags_; }
  const std::vector<int>& GetNewTags() const { return newTags_; }
  // The tags of both lists in ascending order, without zeros; sorts the lists.
  void GetAllTags(std::vector<int>& tags);

  void AddOldTag(int tag);
  void AddNewTag(int tag);
  void AddModifiedTag(int tag);

  // Records of the kernel, of the toolkit and of the model layer.
  void AddBXTrackRecord(const TrackRecord& record);
  void AddKYMTrackRecord(const TrackRecord& record);
  static QOR::TrackingDataType GetTypeFromKYM(int type);  // of the toolkit's records
  void SetFromTrackRecord(const TrackedEntityMapping& event);
  void SetFromTrackRecordUnindexed(const TrackedEntityMapping& event);
  // Same type and tags, in any order; sorts the lists of both.
  bool IsEquivalent(TrackedEntityMapping& event);

  // Kept for the model layer: recorded straight from lists of changed entities.
  bool IsDirectMap() const { return isDirectMap_; }
  void SetDirectMap(bool isDirect) { isDirectMap_ = isDirect; }

  friend class TrackingManager;

 private:
  using Records = std::vector<std::unique_ptr<TrackingData>>;

  TrackingData(TrackingManager& manager, QOR::TrackingDataType type);

  static TrackingData* Create(TrackingManager& manager, Records& records, QOR::TrackingDataType type);
  void AddTrackRecord(const TrackRecord& record, QOR::TrackingDataType type);

  TrackingManager& manager_;
  int tag_ = 0;
  QOR::TrackingDataType type_;
  std::vector<int> oldTags_;
  std::vector<int> newTags_;
  bool isDirectMap_ = false;
};

}  // namespace VOVERAD019
