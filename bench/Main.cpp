#include <malloc.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <limits>
#include <map>
#include <string>

#include "Bench.h"

namespace bench {
namespace {

std::map<std::string, void (*)()>& Subjects() {
  static std::map<std::string, void (*)()> subjects;
  return subjects;
}

// A chain of roots and divisions, which took so many seconds on an idle machine of the kind that times are wanted for.
constexpr double kSecondsOfArithmetic = 0.0122;
void DoArithmetic() {
  volatile double start = 2;
  double value = start;
  for (int i = 1; i < 2'000'000; ++i) value = std::sqrt(value + i) + i / value;
  start = value;
}

// A host that has run for a while has memory at hand, and so has this program from the start. What a machine takes to
// hand it out says nothing of the work, and may be longer.
void TakeMemory() {
  mallopt(M_MMAP_MAX, 0);
  mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
  constexpr std::size_t size = 512 << 20, page = 4096;  // no subject needs more
  auto* const memory = static_cast<volatile char*>(std::malloc(size));
  for (std::size_t i = 0; i < size; i += page) memory[i] = 1;
  std::free(const_cast<char*>(memory));
}

}  // namespace

Subject::Subject(const char* name, void (*run)()) { Subjects()[name] = run; }

double Seconds(const std::function<void()>& work, int runs) {
  void* volatile large = std::malloc(1 << 20);  // so that what others have released is tidied up before the work
  std::free(large);
  double best = std::numeric_limits<double>::max();
  for (int run = 0; run < runs; ++run) {
    const std::clock_t start = std::clock();
    work();
    best = std::min(best, double(std::clock() - start) / CLOCKS_PER_SEC);
  }
  return best;
}

std::size_t HeapBytes() { return mallinfo2().uordblks; }

void Report(const char* what, double ratio) { std::printf("  %-60s %8.2f\n", what, ratio); }

void ReportGrowth(const char* what, double large, double small, double wantedMilliseconds) {
  const double milliseconds = 1000 * large * kSecondsOfArithmetic / Seconds(DoArithmetic);
  std::printf("  %-60s %8.2f %8.1f ms", what, large / small, milliseconds);
  if (wantedMilliseconds > 0) std::printf(", wanted %.0f", wantedMilliseconds);
  std::printf("\n");
}

}  // namespace bench

int main(int argc, char** argv) {
  const std::string wanted = argc > 1 ? argv[1] : "";
  bench::TakeMemory();
  for (const auto& [name, run] : bench::Subjects()) {
    if (name.find(wanted) == name.npos) continue;
    std::printf("%s\n", name.c_str());
    run();
  }
}
