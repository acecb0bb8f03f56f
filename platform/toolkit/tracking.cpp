#include "toolkit/tracking.h"

#include "kernel/model/Memory.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

int TypeOf(kernel::EventKind kind) {
  switch (kind) {
    case kernel::EventKind::Deleted:
      return KYM::Track::Deleted;
    case kernel::EventKind::Merged:
      return KYM::Track::Merged;
    case kernel::EventKind::Created:
      return KYM::Track::Created;
    case kernel::EventKind::Split:
      return KYM::Track::Split;
    case kernel::EventKind::Replaced:
      return KYM::Track::Replaced;
    case kernel::EventKind::Modified:
      break;
  }
  return KYM::Track::Modified;
}

}  // namespace

void Tracker::Add(std::span<const kernel::Event> events) {
  for (const kernel::Event& event : events) {
    // Callers take a replacement of several for the end of all but the first, and so it is told.
    const bool isShared = event.kind == kernel::EventKind::Replaced && event.before.size() > 1;
    events_.push_back(isShared ? kernel::Event{event.kind, {event.before[0]}, event.after} : event);
    for (std::size_t i = 1; isShared && i < event.before.size(); ++i)
      events_.push_back({kernel::EventKind::Deleted, {event.before[i]}, {}});
  }
}

void Tracker::Give(KYM_ENTITY_track_r_s* tracking) const {
  if (!tracking) return;
  kernel::Arrays arrays;
  std::vector<KYM_ENTITY_track_record_r_s> records;
  for (const kernel::Event& event : events_) {
    KYM_ENTITY_track_record_r_s& record = records.emplace_back();
    record.type = TypeOf(event.kind);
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
