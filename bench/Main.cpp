#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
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

}  // namespace

Subject::Subject(const char* name, void (*run)()) { Subjects()[name] = run; }

double Seconds(const std::function<void()>& work, int runs) {
  using Clock = std::chrono::steady_clock;
  double best = std::numeric_limits<double>::max();
  for (int run = 0; run < runs; ++run) {
    const auto start = Clock::now();
    work();
    best = std::min(best, std::chrono::duration<double>(Clock::now() - start).count());
  }
  return best;
}

std::size_t HeapBytes() { return mallinfo2().uordblks; }

void Report(const char* what, double ratio) { std::printf("  %-60s %8.2f\n", what, ratio); }

void ReportGrowth(const char* what, double large, double small) {
  std::printf("  %-60s %8.2f  (%.1f ms)\n", what, large / small, 1000 * large);
}

}  // namespace bench

int main(int argc, char** argv) {
  const std::string wanted = argc > 1 ? argv[1] : "";
  for (const auto& [name, run] : bench::Subjects()) {
    if (name.find(wanted) == name.npos) continue;
    std::printf("%s\n", name.c_str());
    run();
  }
}
