#pragma once

#include <chrono>

namespace VOVERAD019 {

// Runs from its making, unless it is told not to: then it does not ask the clock, and must not be read.
class Stopwatch {
 public:
  explicit Stopwatch(bool runs = true) {
    if (runs) start_ = std::chrono::steady_clock::now();
  }
  double TimeElapsedSeconds() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count();
  }

 private:
  std::chrono::steady_clock::time_point start_;
};

// Adds up what passes between Start and Stop.
class AccumulatingTimer {
 public:
  void Start() { current_ = Stopwatch(); }
  void Stop() { total_ += current_.TimeElapsedSeconds(); }
  void Reset() { total_ = 0; }
  double GetTotalSeconds() const { return total_; }

 private:
  double total_ = 0;
  Stopwatch current_;
};

}  // namespace VOVERAD019
