#pragma once

#include <compare>
#include <optional>
#include <utility>

#include "constraints/shape.h"

// What an answer is like: the motion of a component since the start.
namespace QS3X160000 {

class Component;

// What an answer costs, told in the order in which a designer minds. All of it is counted, and nothing is measured by
// another answer: so how many there are does not change which one is the best. Many cost the same; of those the first
// one counts, so the order in which answers are looked for is a preference, too (`kTries`).
struct Cost {
  bool isLossy = false;   // something has left the model or changed sides, or nothing is left of it
  bool isChance = false;  // rounding had to choose its side
  int far = 0;            // how far the farthest strays, in whole powers
  int withered = 0;       // of how many little is left, by a radius that nothing wants so small
  int slid = 0;           // round ends that left their places for the radius that one of them is told
  int rules = 0;          // let go
  int joints = 0;         // let go: of a drawing the one that is dragged, then all
  int slides = 0;         // in joints about which something turns
  int kinks = 0;          // joints of a drawing that have opened
  int way = 0;            // of all faces and edges together, and how many move, in steps of kWayStep

  bool operator==(const Cost&) const = default;
  auto operator<=>(const Cost&) const = default;

  // That joints were let go is for who did so to judge.
  bool IsNothingButJoints() const { return *this == Cost{.joints = joints}; }
};
inline bool IsBetter(const Cost& one, const Cost& other) { return one < other; }

// By what an answer is measured, and what was done without for it: all that its bodies do not show.
struct Account {
  double off = 0;                     // how far something was from its place when the solve began
  double needed = 0;                  // how far the farthest has to go anyway; 0 where that does not count
  double longest = Body::kUnlimited;  // who goes farther only does so to let others stay
  bool isOnlyOne = false;             // there was no choice: what becomes of the bodies does not count
  bool isChance = false;              // rounding had to choose its side
  bool follows = false;               // what is given takes the others as far as it must, also out of the model
  int rules = 0;                      // let go
  int joints = 0;                     // let go
  bool isOfMotions = false;           // among answers of one motion it counts what all do
  bool isAnyWay = false;              // but not how far they go
};

// The one writer of costs: whoever minds something else adds a field to `Cost` and a line here.
Cost CostOf(const Component& component, const Account& account);

// Keeps the best of what it is offered. T has a cost.
template <class T>
class Best {
 public:
  // Each answers whether that is the best now. Of equal ones the first counts, or the last.
  bool Offer(T one) { return (!best_ || IsBetter(one.cost, best_->cost)) && Take(std::move(one)); }
  bool OfferLast(T one) { return (!best_ || !IsBetter(best_->cost, one.cost)) && Take(std::move(one)); }

  explicit operator bool() const { return best_.has_value(); }
  T* operator->() { return &*best_; }
  const T* operator->() const { return &*best_; }
  T& operator*() { return *best_; }

 private:
  bool Take(T one) {
    best_ = std::move(one);
    return true;
  }
  std::optional<T> best_;
};

// How far a way strays from what it is measured by: 0 up to kStrays times as far, 1 up to kStraysFurther times that,
// and so on.
int PowersOf(double way, double measure);

// Whether there are corners; or nothing but edges in a plane that stands still, beside the one thing that is dragged.
bool IsDrawing(const Component& component);

double TurnOf(const Component& component, const Body& body);  // as a length
// How far it goes, and how much it grows.
double WayOf(const Component& component, const Body& body);
// Of the one that goes farthest.
double LongestWay(const Component& component);

bool IsResized(const Body& body);
int CountSlides(const Component& component);  // points in common about which things turn, and that they did not keep

// Whether all that can move of a drawing has turned as one body, but for lines that have slid in themselves.
bool HasTurnedAsOne(const Component& component);

// Whether nothing is left of what runs between two others, since these have become one: an arc between its ends or
// between lines, the flat between two round ends.
bool HasLostPiece(const Component& component);

}  // namespace QS3X160000
