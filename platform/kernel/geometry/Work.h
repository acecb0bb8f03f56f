#pragma once

namespace kernel {

// How much was searched since the program began, in steps that are the same on every machine, each about as dear as a
// point of a round curve. Tests tell from it whether an answer comes as soon as it should; no answer depends on it.
inline long long workDone = 0;
constexpr int kWorkOfAQuestion = 20;  // where things meet, when the answer is found at once

}  // namespace kernel
