/*
 * Follows what a TrackingManager reports about edits. Scopes may nest, and the net effect on each
 * object becomes visible when the outermost one ends; it stays until a later scope clears it. The
 * other two tests bypass scopes and add records and feature events directly, to check how tags are
 * merged and compared and how events are grouped.
 */
#include <gtest/gtest.h>

#include "Note.h"
#include "modelling/TrackedEntityMapping.h"
#include "support/Interaction.h"
#include "update/tracking/FeatureTracking.h"
#include "update/tracking/TrackingManager.h"

using namespace VOVERAD019;

namespace {

// A plain value with the parts of a tracking record that matter here, so that whole lists can be
// compared at once.
struct Record {
  QOR::TrackingDataType type;
  std::vector<int> oldTags;
  std::vector<int> newTags;
  bool operator==(const Record&) const = default;
};

std::vector<Record> RecordsOf(const TrackingManager& tracking) {
  std::vector<Record> records;
  for (const auto& data : tracking.GetQORData()) {
    records.push_back({data->GetType(), data->GetOldTags(), data->GetNewTags()});
  }
  return records;
}

}  // namespace

TEST(Tracking, TellsOnceWhatACallChanged) {
  const LiveInteraction interaction;
  TrackingManager& tracking = *interaction->GetTrackingManager();
  auto* const changed = new Note(interaction);
  auto* const destroyed = new Note(interaction);
  // Read now, as the object must not be asked for its tag once it has been destroyed.
  const int destroyedTag = destroyed->GetTag();

  tracking.BeginTrackingScope(true, true);
  tracking.BeginTrackingScope(true, true);  // an entry that calls another
  changed->SetApplicationString("a");
  changed->SetApplicationString("b");
  tracking.EndTrackingScope();
  // Ending the inner scope reports nothing yet, since the outer one may still change the same
  // objects.
  EXPECT_TRUE(tracking.GetQORData().empty());
  destroyed->Destroy();
  (new Note(interaction))->Destroy();
  const int created = (new Note(interaction))->GetTag();
  tracking.EndTrackingScope();

  // Two changes of one note give one record, and the note that was made and destroyed within the
  // scope gives none.
  const std::vector<Record> expected = {
      {QOR::TrackingDataTypeChanged, {changed->GetTag()}, {changed->GetTag()}},
      {QOR::TrackingDataTypeDeleted, {destroyedTag}, {}},
      {QOR::TrackingDataTypeCreated, {}, {created}},
  };
  EXPECT_EQ(expected, RecordsOf(tracking));
  EXPECT_EQ(0, interaction->GetMarkCount());

  const int tag = tracking.GetQORData().front()->GetTag();
  EXPECT_EQ(tracking.GetQORData().front().get(), tracking.FindTrackingDataFromTag(tag));
  EXPECT_EQ(nullptr, tracking.FindTrackingDataFromTag(interaction->GetTag()));

  // With these arguments a scope leaves the earlier records alone, while (true, true) clears them
  // as soon as it begins.
  tracking.BeginTrackingScope(false, false);
  tracking.EndTrackingScope();
  EXPECT_EQ(expected, RecordsOf(tracking)) << "kept on wish";
  tracking.BeginTrackingScope(true, true);
  EXPECT_TRUE(tracking.GetQORData().empty());
  tracking.EndTrackingScope();
}

TEST(Tracking, MergesTheTagsOfARecord) {
  const LiveInteraction interaction;
  TrackingManager& tracking = *interaction->GetTrackingManager();
  TrackingData* const data = TrackingData::CreateBrentaMapData(tracking, QOR::TrackingDataTypeMerged);
  for (const int tag : {5, 0, 3}) data->AddOldTag(tag);
  for (const int tag : {3, 7}) data->AddNewTag(tag);
  std::vector<int> tags;
  data->GetAllTags(tags);
  // Sorted, without the 0, and with the 3 of both sides just once.
  EXPECT_EQ((std::vector<int>{3, 5, 7}), tags);

  TrackedEntityMapping event{QOR::TrackingDataTypeMerged, {3, 0, 5}, {7, 3}, {}};
  // The order within a side does not matter: {3, 0, 5} matches the old tags added as 5, 0, 3.
  EXPECT_TRUE(tracking.HasEquivalentData(event));
  // Old and new tags are compared apart, so the 3 that is still among the old ones does not make
  // up for the one missing here.
  event.newTags = {7};
  EXPECT_FALSE(tracking.HasEquivalentData(event));

  std::vector<std::set<int>> groups;
  EXPECT_EQ(1, tracking.GetMapDataTagGroups(groups));
  // Unlike GetAllTags, a group keeps the 0.
  EXPECT_EQ((std::set<int>{0, 3, 5, 7}), groups[0]);
}

TEST(Tracking, GathersTheEventsOfAFeature) {
  const LiveInteraction interaction;
  TrackingManager& tracking = *interaction->GetTrackingManager();
  FeatureTrackingEventUnit::AddFeatureTrackingEventCreated(tracking, 12, 100);
  FeatureTrackingEventUnit::AddFeatureTrackingEventDeleted(tracking, 12, 100, {7, 8});
  const std::vector<const FeatureTrackingUnit*> units = tracking.GetFeatureTracking();
  // Both events name 12, so they share one unit, in the order in which they were added.
  ASSERT_EQ(1u, units.size());
  ASSERT_EQ(2u, units[0]->events.size());
  EXPECT_EQ(100, units[0]->events[0].newFeature);
  EXPECT_EQ((std::vector<int>{7, 8}), units[0]->events[1].oldFaces);
}
