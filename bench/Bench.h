#pragma once

#include <cstddef>
#include <functional>

// What a source file of this folder needs to measure its subject. Results are ratios within one run, so that they
// mean the same on every machine.
namespace bench {

// A subject runs when the program has no argument, or one that is part of its name.
struct Subject {
  Subject(const char* name, void (*run)());
};

// Of processor time, the best of several runs.
double Seconds(const std::function<void()>& work, int runs = 5);
// Memory that the process has allocated and not released.
std::size_t HeapBytes();

void Report(const char* what, double ratio);
// Tells the milliseconds of the large one too, as they would be on the machine that `wanted` was said for: a fixed
// piece of arithmetic tells how fast this one is just now.
void ReportGrowth(const char* what, double large, double small, double wantedMilliseconds = 0);

}  // namespace bench
