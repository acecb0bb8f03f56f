/*
 * Feeds pairs of events to a fresh Tracker, one Add call per event, and compares the net events it
 * reports, rendered as compact text, with an expected string.
 */
#include "toolkit/tracking.h"

#include "Changing.h"

using kernel::Event;
using kernel::EventKind;

namespace {

std::string Text(const std::vector<Event>& events) {
  std::ostringstream text;
  for (const Event& event : events) {
    // The enumerator's value is the index into this string, so the letters must stay in the order
    // of EventKind.
    text << "?DMCSRm"[static_cast<int>(event.kind)];
    for (const int entity : event.before) text << " " << entity;
    text << " ->";
    for (const int entity : event.after) text << " " << entity;
    text << "; ";
  }
  return text.str();
}

TEST(Tracking, TellsSeveralCommitsAsOne) {
  using enum EventKind;
  // Entity 8 comes out of created, split and replaced, so a second event that consumes 8 continues
  // the first: 1 -> 8 followed by deleting 8 leaves nothing to tell.
  const Event created{Created, {1}, {8}}, split{Split, {2}, {2, 8}}, merged{Merged, {2, 3}, {2}};
  const Event replaced{Replaced, {2}, {8}}, modified{Modified, {2}, {2}};
  const struct {
    Event first, second;
    const char* told;
  } cases[] = {
      {created, {Modified, {8}, {8}}, "C 1 -> 8; "},
      {created, {Split, {8}, {8, 9}}, "C 1 -> 8; C -> 9; "},
      {created, {Merged, {2, 8}, {2}}, "m 2 -> 2; "},
      {created, {Merged, {8, 2}, {8}}, "R 2 -> 8; "},
      {created, {Deleted, {8}, {}}, ""},
      {modified, {Split, {2}, {2, 9}}, "S 2 -> 2 9; "},
      {modified, {Created, {2}, {9}}, "m 2 -> 2; C 2 -> 9; "},
      {replaced, {Deleted, {8}, {}}, "D 2 ->; "},
      {replaced, {Split, {8}, {8, 9}}, "R 2 -> 8; C -> 9; "},
      {split, {Split, {8}, {8, 9}}, "S 2 -> 2 8 9; "},
      {split, {Deleted, {8}, {}}, "m 2 -> 2; "},
      {split, {Deleted, {2}, {}}, "R 2 -> 8; "},
      {merged, {Deleted, {2}, {}}, "D 2 ->; D 3 ->; "},
      {merged, {Merged, {4, 2}, {4}}, "M 4 2 3 -> 4; "},
      {merged, {Split, {2}, {2, 9}}, "M 2 3 -> 2; C -> 9; "},
  };
  for (const auto& c : cases) {
    toolkit::Tracker tracker;
    tracker.Add({c.first});
    tracker.Add({c.second});
    // Printing the input pair identifies the failing row, since all rows share this line.
    EXPECT_EQ(c.told, Text(tracker.Events())) << Text({c.first, c.second});
  }
}

}  // namespace
