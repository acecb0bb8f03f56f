#pragma once

#include <cstddef>
#include <functional>
#include <string>

// What a source file of this folder needs to measure its subject.
namespace bench {

// A subject runs when the program has no argument, or one that is part of its name.
struct Subject {
  Subject(const char* name, void (*run)());
};

// Of processor time, the best of several runs: of fewer when they take long.
double Seconds(const std::function<void()>& work, int runs = 5);
// Memory that the process has allocated and not released.
std::size_t HeapBytes();

// Each row of the table tells how much more a large one takes than a small one, and the milliseconds of the large one
// as they would be on the machine that they are wanted for: a fixed piece of arithmetic tells how fast this one is just
// now. What is wanted is about twice what is measured, which holds on every machine.
using Measure = std::function<double(int size)>;  // answers seconds
void ReportGrowth(const std::string& what, const Measure& measure, int large, int small, double wantedGrowth);
void ReportTime(const std::string& what, const Measure& measure, int large, int small, double wantedMilliseconds);
// Of any other unit.
void ReportMemory(const std::string& what, const Measure& measure, int large, int small, double wantedGrowth);

}  // namespace bench
