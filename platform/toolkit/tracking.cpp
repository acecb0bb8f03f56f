/*
 * Folds the events of successive commits into one net account of what became of the entities. Add
 * takes events in the order in which they happened; when one names an entity that an earlier
 * record tells of, that record is taken back and a combined one is told instead, if anything is
 * left to tell. Emptied records keep their place in notes_, so the indices in told_ stay valid.
 * InOrder skips them and sorts the rest; Events copies that view, and Give lays it out in arrays
 * that KYM_ENTITY_track_r_f frees.
 */
#include "toolkit/tracking.h"

#include <algorithm>
#include <set>
#include <utility>

#include "kernel/model/Memory.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"

namespace toolkit {

using kernel::Event;
using kernel::EventKind;

namespace {

constexpr std::pair<EventKind, int> kTypes[] = {
    {EventKind::Deleted, KYM::Track::Deleted},   {EventKind::Merged, KYM::Track::Merged},
    {EventKind::Created, KYM::Track::Created},   {EventKind::Split, KYM::Track::Split},
    {EventKind::Replaced, KYM::Track::Replaced}, {EventKind::Modified, KYM::Track::Modified},
};

}  // namespace

void Tracker::Add(std::vector<Event> events) {
  for (const Event& event : events) {
    if (event.kind == EventKind::Created) {
      // The source is kept aside and not in the record's before list, or it would later pass for
      // an entity that the copy replaced. This way a copy 9 that is created and then deleted
      // leaves old and now empty, and no record at all.
      if (!event.before.empty()) sources_[event.after[0]] = event.before[0];
      Tell({event.kind, {}, event.after, event.entityClass});
      continue;
    }
    if (event.kind == EventKind::Modified && !told_.contains(event.before[0])) {
      told_.Add(event.before[0], static_cast<int>(notes_.size()));
      notes_.push_back({event.entityClass, event.before[0]});
      continue;
    }
    // What led up to it is part of it.
    const std::set<int> met(event.before.begin(), event.before.end());
    std::vector<int> old, now;
    for (const int entity : met) {
      const int* const known = told_.Find(entity);
      if (!known) continue;
      // Taking empties the record, so when two of the entities stand in the same one its lists are
      // brought in once.
      const Event first = Take(*known);
      old.insert(old.end(), first.before.begin(), first.before.end());
      std::ranges::copy_if(first.after, std::back_inserter(now), [&](int other) { return !met.contains(other); });
    }
    // Entities not told of so far were there before the first commit and count as old. The origins
    // of the others came in with their earlier records.
    std::ranges::copy_if(event.before, std::back_inserter(old), [&](int entity) { return !told_.contains(entity); });
    now.insert(now.end(), event.after.begin(), event.after.end());

    const std::set<int> before(old.begin(), old.end()), after(now.begin(), now.end());
    // When 5 is split into 5 and 9 and then 9 is deleted, old and now are both {5}: 5 stays,
    // nothing goes or comes, and the two events become one change of 5.
    std::vector<int> stay, go, come;
    for (const int entity : old) (after.contains(entity) ? stay : go).push_back(entity);
    std::ranges::copy_if(now, std::back_inserter(come), [&](int entity) { return !before.contains(entity); });
    const auto tell = [&](EventKind kind, const std::vector<int>& from, const std::vector<int>& to) {
      Tell({kind, from, to, event.entityClass});
    };
    if (!stay.empty() && !go.empty()) {
      // The first survivor leads the list. Further survivors and newcomers get records of their
      // own below.
      go.insert(go.begin(), stay[0]);
      tell(EventKind::Merged, go, {stay[0]});
      go.clear();
    } else if (!stay.empty() && !come.empty()) {
      come.insert(come.begin(), stay[0]);
      tell(EventKind::Split, {stay[0]}, come);
      come.clear();
    } else if (!stay.empty()) {
      tell(EventKind::Modified, {stay[0]}, {stay[0]});
    } else if (!go.empty() && !come.empty()) {
      // Callers take a replacement of several for the end of all but the first.
      tell(EventKind::Replaced, {go[0]}, {come[0]});
      go.erase(go.begin()), come.erase(come.begin());
    }
    for (std::size_t i = 1; i < stay.size(); ++i) tell(EventKind::Modified, {stay[i]}, {stay[i]});
    for (const int entity : go) tell(EventKind::Deleted, {entity}, {});
    for (const int entity : come) tell(EventKind::Created, {}, {entity});
  }
}

// Both lists point to the index that the note is about to get, so this runs before the push. An
// entity told of earlier now belongs to the new record.
void Tracker::Tell(Event event) {
  for (const std::vector<int>* entities : {&event.before, &event.after})
    for (const int entity : *entities) told_.Set(entity, static_cast<int>(notes_.size()));
  notes_.push_back({event.entityClass, 0, static_cast<int>(events_.size())});
  events_.push_back(std::move(event));
}

// Leaves an empty event or a zero behind, so a second take of the same place gives empty lists. A
// bare change is written out as an event from the entity to itself.
Event Tracker::Take(int place) {
  const Note& note = notes_[place];
  if (note.event >= 0) return std::exchange(events_[note.event], {});
  const int changed = std::exchange(notes_[place].changed, 0);
  return changed ? Event{EventKind::Modified, {changed}, {changed}, note.entityClass} : Event();
}

// The spans point into notes_, events_ and sources_, so the result holds until the next Add.
std::vector<Tracker::Told> Tracker::InOrder() const {
  std::vector<Told> all;
  all.reserve(notes_.size());
  for (const Note& note : notes_) {
    if (note.changed) {
      const std::span changed(&note.changed, 1);
      all.push_back({EventKind::Modified, note.entityClass, changed, changed});
    }
    if (note.event < 0) continue;
    const Event& event = events_[note.event];
    if (event.before.empty() && event.after.empty()) continue;
    Told& told = all.emplace_back(event.kind, event.entityClass, event.before, event.after);
    if (event.kind != EventKind::Created) continue;
    if (const auto source = sources_.find(event.after[0]); source != sources_.end()) told.before = {&source->second, 1};
  }
  const auto place = [](const Told& told) {
    // The minus puts higher class numbers first. A copy sorts by its source, filled in above, and
    // copies of one source keep the order in which they were told.
    return std::pair(-told.entityClass, told.before.empty() ? told.after[0] : told.before[0]);
  };
  std::ranges::stable_sort(all, {}, place);
  return all;
}

std::vector<Event> Tracker::Events() const {
  std::vector<Event> events;
  for (const Told& told : InOrder())
    events.push_back({told.kind,
                      {told.before.begin(), told.before.end()},
                      {told.after.begin(), told.after.end()},
                      told.entityClass});
  return events;
}

// The entities of all records stand in one array, which begins with the first record.
void Tracker::Give(KYM_ENTITY_track_r_s* tracking) const {
  if (!tracking) return;
  const std::vector<Told> all = InOrder();
  std::vector<int> entities;
  for (const auto& [kind, entityClass, before, after] : all) {
    entities.insert(entities.end(), before.begin(), before.end());
    entities.insert(entities.end(), after.begin(), after.end());
  }
  kernel::Arrays arrays;
  // The lists lie old before new, record by record, and take must be called in that order below.
  // If the first record has two old entities and one new, its lists start at 0 and 2 and the next
  // record's at 3.
  int* next = arrays.Copy(entities);
  const auto take = [&next](std::span<const int> tags) {
    return tags.empty() ? nullptr : std::exchange(next, next + tags.size());
  };
  std::vector<KYM_ENTITY_track_record_r_s> records(all.size());
  for (std::size_t i = 0; i < all.size(); ++i) {
    const auto& [kind, entityClass, before, after] = all[i];
    KYM_ENTITY_track_record_r_s& record = records[i];
    for (const auto& [known, type] : kTypes)
      if (known == kind) record.type = type;
    record.entityClass = KYM::Track::kEntities;
    record.oldCount = static_cast<int>(before.size());
    record.oldEntities = take(before);
    record.newCount = static_cast<int>(after.size());
    record.newEntities = take(after);
  }
  KYM_ENTITY_track_r_s filled;
  filled.count = static_cast<int>(records.size());
  filled.records = arrays.Copy(records);
  // Both arrays now go to the caller. His record is written last, so a failure before this leaves
  // it as it was.
  arrays.Keep();
  *tracking = filled;
}

}  // namespace toolkit

int KYM_ENTITY_track_r_f(KYM_ENTITY_track_r_s* tracking) {
  if (!tracking) return KYM::Error::Ok;
  if (tracking->count > 0) {
    const KYM_ENTITY_track_record_r_s& first = tracking->records[0];
    // Empty lists have a null pointer, but no record has both empty, so one of the two is the
    // start of the shared array. It must be read before the records are freed.
    kernel::Free(first.oldEntities ? first.oldEntities : first.newEntities);
  }
  kernel::Free(tracking->records);
  *tracking = {};
  return KYM::Error::Ok;
}
