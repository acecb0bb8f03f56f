#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <unordered_map>
#include <vector>

#include "update/tracking/RollbackAction.h"
#include "update/tracking/TrackingData.h"

namespace VOVERAD019 {

class Interaction;
struct FeatureTrackingUnit;

// What a call of the host has changed, kept for the host to read until its next call. Records of bodies come from the
// model layer; records of the interaction's own objects are made when the outermost scope of the call ends, from what
// they reported meanwhile. The undo log has no part in it, so that a call costs the host no redo.
class TrackingManager {
 public:
  using Records = std::vector<std::unique_ptr<TrackingData>>;

  explicit TrackingManager(Interaction& interaction);
  ~TrackingManager();

  // Every entry's frame; only the outermost scope does more than count.
  void BeginTrackingScope(bool clearData, bool trackCall);
  void EndTrackingScope();
  // Whether the host calls back: a call of its own is at work, which must find everything where it was.
  bool IsCalledBack() const { return scopeDepth_ > 1; }
  bool IsCallAtWork() const { return scopeDepth_ > 0; }  // as an entry finds it before its own frame
  static bool IsAnyCalledBack() { return scopes_ > 1; }  // of all interactions: one may ask about another
  // False when no call is at work, else the interaction ends with the outermost one.
  bool EndInteractionAfterCall() { return endsInteraction_ = scopeDepth_ > 0; }
  bool IsInteractionOver() const { return endsInteraction_ && scopeDepth_ == 0; }
  void CallTakenBack();  // the call that has just ended has changed nothing
  // What happened so far in the scope is not reported.
  void RestartTrackingMark();
  // From the interaction: its objects' reports, and the marks that it makes and rolls to. What was told since a mark
  // goes with the roll.
  void ObjectChanged(RollbackAction::ActionType type, const RollableEntity* object);
  void MarkCreated(int mark);
  void RolledToMark(int mark);

  // What became of entities of bodies. It takes little until somebody reads it: an edit may leave thousands of records.
  void TellOfEntities(QOR::TrackingDataType type, std::span<const int> oldTags, std::span<const int> newTags,
                      bool isDirectMap);

  // Records, each list in the order of making.
  const Records& GetBrentaLabelData() const { return labelData_; }
  const Records& GetBrentaMapData();
  const Records& GetQORData() const { return objectData_; }
  const Records& GetQORUpdateData() const { return updateData_; }
  void ClearData();
  TrackingData* FindTrackingDataFromTag(int tag) const;
  TrackingData* GetTrackingDataFromTag(int tag) const { return FindTrackingDataFromTag(tag); }
  bool IsTrackingData(const Entity* entity) const;
  bool HasEquivalentData(TrackedEntityMapping& event);
  // Old tags of the map data that tell of deletions; answers their number.
  int GetMapDataDeletedTags(std::set<int>& tags);
  // The tags of each merge, old and new together; answers their number.
  int GetMapDataTagGroups(std::vector<std::set<int>>& groups);

  // Features, by the toolkit's identifier.
  FeatureTrackingUnit& FindOrCreateFeatureTracking(int identifier, int feature);
  std::vector<const FeatureTrackingUnit*> GetFeatureTracking() const;

  // Switches of the host, saved with the interaction.
  bool trackChanges = true;
  bool mergeCallbackData = false;  // merges of one call are reported as a chain's first and last state
  bool reportUpdateData = false;

  Interaction& GetInteraction() const { return interaction_; }

 private:
  friend class TrackingData;

  // What has happened to each object, by creation number, all in all.
  struct ObjectChange {
    RollbackAction::ActionType type;
    int tag;
  };
  using ObjectChanges = std::map<std::uint64_t, ObjectChange>;
  // How much was told at a moment.
  struct Extent {
    ObjectChanges changes;
    std::array<std::size_t, 4> records{};        // of each list
    std::map<int, std::size_t> eventsByFeature;  // by identifier
  };

  // What was told of entities and is no record yet, which comes behind those that are.
  struct Told {
    QOR::TrackingDataType type;
    int oldCount, newCount;
    bool isDirectMap;
  };

  std::array<Records*, 4> GetLists() { return {&labelData_, &mapData_, &objectData_, &updateData_}; }
  Extent GetExtent();
  void CutRecords(const Extent& extent);
  void RecordObjectChanges();

  Interaction& interaction_;
  Records labelData_;
  Records mapData_;
  std::vector<Told> told_;
  std::vector<int> toldTags_;  // of all, the old ones of each before the new
  Records objectData_;
  Records updateData_;
  std::unordered_map<int, TrackingData*> byTag_;
  std::unordered_map<int, std::vector<TrackingData*>> byOldTag_;
  std::map<int, std::unique_ptr<FeatureTrackingUnit>> features_;
  int scopeDepth_ = 0;            // 0 outside any call
  static inline int scopes_ = 0;  // of all interactions
  bool tracksCall_ = false;
  bool endsInteraction_ = false;
  ObjectChanges changes_;          // of the outermost scope
  Extent atStart_;                 // of it
  std::map<int, Extent> atMarks_;  // those made in it
};

}  // namespace VOVERAD019
