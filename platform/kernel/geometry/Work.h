#pragma once

namespace kernel {

// How much was searched since the program began, in steps that are the same on every machine: whoever tries many ways
// can tell what one has cost, and stop in time. A step is about as dear as a point of a round curve.
inline long long workDone = 0;
constexpr int kWorkOfAQuestion = 20;  // where things meet, when the answer is found at once

}  // namespace kernel
