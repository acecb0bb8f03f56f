#pragma once

#include <functional>
#include <vector>

#include "constraints/answer.h"
#include "constraints/newton.h"

// The one search for the best answer. A problem is a component: where its bodies start, and what has to hold. Who
// solves it works on a copy.
namespace QS3X160000 {

// What else is asked of an answer than that all conditions hold.
struct Terms {
  double told = 0;       // how far those go whose motion is given: others may go as far
  bool follows = false;  // what is given takes the others along, at any cost but that something is lost
  // The problem is only the part of this one that can move. When its answer costs anything, all has to be solved.
  const Component* whole = nullptr;
  bool onlyShifts = false;  // nor does the part hold what is about directions
  int joints = 0;           // of a drawing, already let go
};

struct Answer {
  Component::State state = Component::State::Failed;
  // With the bodies where the answer leaves them, and the conditions in the branches that hold there. After a failure
  // they are at rest.
  Component component;
  Account account;
  Cost cost;
};

// Moves the bodies, as little as possible, until all conditions hold.
Answer Solve(Component problem, const Terms& terms, const GoOn& goOn);
// The same with an answer that geometry can take: numbers throughout, and no size that falls to nothing.
Answer SolveSoundly(const Component& problem, const Terms& terms, const GoOn& goOn);
// The same with further conditions, which do not stay.
Answer SolveWith(Component problem, const std::vector<Condition>& further,
                 const std::function<Answer(Component)>& solve);

// Goes on where most conditions hold: what does not hang together with the others stays, and is not copied either.
// Failed also when that is no simple matter, and all has to be solved.
Component::State SolveReached(Component& component, const GoOn& goOn);
// Goes on from an answer until a body stands as near as it can to where it is wanted. When its place is all, it may lie
// there as it likes.
Component::State Approach(Component& component, int body, const Body& wanted, bool isPlaceAll, const GoOn& goOn);

}  // namespace QS3X160000
