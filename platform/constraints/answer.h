#pragma once

#include <compare>
#include <vector>

#include "constraints/shape.h"

// What an answer is like: the motion of a component since the start.
namespace QS3X160000 {

class Component;

// What an answer costs, told in the order in which a designer minds. All of it is counted, and nothing is measured by
// another answer: so how many there are does not change which one is the best. Many cost the same; of those the first
// one counts, so the order in which answers are looked for is a preference, too (`kTries`).
struct Cost {
  int missed = 0;         // of what is driven, in steps of kMissedStep
  bool isLossy = false;   // something has left the model or changed sides, or nothing is left of it
  bool isChance = false;  // rounding had to choose its side
  int far = 0;            // how far the farthest strays, in whole powers
  int withered = 0;       // of how many little is left, by a radius that nothing wants so small
  int letGo = 0;          // rules
  int kinks = 0;          // joints of a drawing that open: the one that is dragged, then all
  int way = 0;            // of all faces and edges together, and how many move, in steps of kWayStep
  int edges = 0;          // that move for a corner
  int corners = 0;        // that a rule would hold

  bool operator==(const Cost&) const = default;
  auto operator<=>(const Cost&) const = default;
};
inline bool IsBetter(const Cost& one, const Cost& other) { return one < other; }

// How far a way strays from what it is measured by: 0 up to kStrays times as far, 1 up to
// kStraysFurther times that, and so on.
int PowersOf(double way, double measure);

// Whether there are corners; or nothing but edges in a plane that stands still, beside the one thing that is dragged.
bool IsDrawing(const Component& component);

// Of the answer where the component stands now.
Cost CostOf(const Component& component);
// The same with all that moves, where the farthest has to go so far anyway.
Cost CostOfMoves(const Component& component, double longest);

double TurnOf(const Component& component, const Body& body);  // as a length
// How far it goes, and how much it grows.
double WayOf(const Component& component, const Body& body);
// Of the one that goes farthest.
double LongestWay(const Component& component);

bool IsResized(const Body& body);

// Whether nothing is left of what runs between two others, since these have become one: an arc between its ends or
// between lines, the flat between two round ends.
bool HasLostPiece(const Component& component);
// Whether something has left the model or changed sides, or nothing is left of it.
bool LosesSomething(const Component& component);

}  // namespace QS3X160000
