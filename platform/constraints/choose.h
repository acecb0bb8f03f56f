#pragma once

#include <functional>
#include <vector>

#include "constraints/newton.h"

namespace QS3X160000 {

// Moves the bodies, as little as possible, until all conditions hold. When they cannot, nothing moves.
Component::State Solve(Component& component, const GoOn& goOn);
// The same with an answer that geometry can take: numbers throughout, and no size that falls to nothing.
Component::State SolveSoundly(Component& component, const GoOn& goOn);
// The same from the start when most conditions hold there: what does not hang together with the others stays. Failed
// also when that is no simple matter, and all has to be solved.
Component::State SolveReached(Component& component, const GoOn& goOn);
// With further conditions, which do not stay.
Component::State SolveWith(Component& component, const std::vector<Condition>& further,
                           const std::function<Component::State()>& solve);
// Goes on from an answer until a body stands as near as it can to where it is wanted.
Component::State Approach(Component& component, int body, const Body& wanted, const GoOn& goOn);

}  // namespace QS3X160000
