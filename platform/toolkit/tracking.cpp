#include "toolkit/tracking.h"

#include <map>

#include "kernel/model/Memory.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

constexpr std::pair<kernel::EventKind, int> kTypes[] = {
    {kernel::EventKind::Deleted, KYM::Track::Deleted},   {kernel::EventKind::Merged, KYM::Track::Merged},
    {kernel::EventKind::Created, KYM::Track::Created},   {kernel::EventKind::Split, KYM::Track::Split},
    {kernel::EventKind::Replaced, KYM::Track::Replaced}, {kernel::EventKind::Modified, KYM::Track::Modified},
};

}  // namespace

// Each entity is told of once, also when several commits have changed it: a change before another one tells nothing
// more, nor does one of what is new.
void Tracker::Add(std::span<const kernel::Event> events) {
  using kernel::EventKind;
  std::map<int, std::size_t> told;
  for (std::size_t i = 0; i < events_.size(); ++i)
    for (const int entity : events_[i].after) told[entity] = i;
  for (const kernel::Event& event : events) {
    bool isNews = true;
    for (const int entity : event.before) {
      const auto known = told.find(entity);
      if (known == told.end()) continue;
      kernel::Event& first = events_[known->second];
      if (first.kind == EventKind::Modified) {
        first = {EventKind::Deleted, {}, {}};
        continue;
      }
      if (event.kind == EventKind::Modified) isNews = false;
      // What came and went leaves its source as it was; one that it had replaced is gone all the same.
      if (event.kind == EventKind::Deleted && first.after.size() == 1) {
        const bool hadReplaced = first.kind == EventKind::Replaced;
        first = {EventKind::Deleted, hadReplaced ? first.before : std::vector<int>(), {}};
        isNews = false;
      }
    }
    if (!isNews) continue;
    // Callers take a replacement of several for the end of all but the first, and so it is told.
    const bool isShared = event.kind == EventKind::Replaced && event.before.size() > 1;
    events_.push_back(isShared ? kernel::Event{event.kind, {event.before[0]}, event.after} : event);
    for (std::size_t i = 1; isShared && i < event.before.size(); ++i)
      events_.push_back({EventKind::Deleted, {event.before[i]}, {}});
  }
  std::erase_if(events_, [](const kernel::Event& event) { return event.before.empty() && event.after.empty(); });
}

void Tracker::Add(const KYM_ENTITY_track_r_s& tracking) {
  std::vector<kernel::Event> events;
  for (int i = 0; i < tracking.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = tracking.records[i];
    for (const auto& [kind, type] : kTypes)
      if (type == record.type)
        events.push_back({kind,
                          {record.oldEntities, record.oldEntities + record.oldCount},
                          {record.newEntities, record.newEntities + record.newCount}});
  }
  Add(events);
}

void Tracker::Give(KYM_ENTITY_track_r_s* tracking) const {
  if (!tracking) return;
  kernel::Arrays arrays;
  std::vector<KYM_ENTITY_track_record_r_s> records;
  for (const kernel::Event& event : events_) {
    KYM_ENTITY_track_record_r_s& record = records.emplace_back();
    for (const auto& [kind, type] : kTypes)
      if (kind == event.kind) record.type = type;
    record.entityClass = KYM::Track::kEntities;
    record.oldCount = static_cast<int>(event.before.size());
    record.oldEntities = arrays.Copy(event.before);
    record.newCount = static_cast<int>(event.after.size());
    record.newEntities = arrays.Copy(event.after);
  }
  KYM_ENTITY_track_r_s filled;
  filled.count = static_cast<int>(records.size());
  filled.records = arrays.Copy(records);
  arrays.Keep();
  *tracking = filled;
}

}  // namespace toolkit

int KYM_ENTITY_track_r_f(KYM_ENTITY_track_r_s* tracking) {
  if (!tracking) return KYM::Error::Ok;
  for (int i = 0; i < tracking->count; ++i) {
    kernel::Free(tracking->records[i].oldEntities);
    kernel::Free(tracking->records[i].newEntities);
  }
  kernel::Free(tracking->records);
  *tracking = {};
  return KYM::Error::Ok;
}
