#include <malloc.h>
#include <sys/mman.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <limits>
#include <map>
#include <string>
#include <vector>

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

// What may be taken of processor time: by what a row prepares, and by a run of what it measures, where ten times what
// is wanted is enough. Nothing stops a call that hangs but the end of its process: the next one goes on with the next
// row.
constexpr double kSecondsOfPreparing = 60;
double secondsOfRun;
// Some repeat what they measure.
void AllowRun(double wantedSeconds) { secondsOfRun = 10 * std::max(wantedSeconds, 1.0); }

void GiveUpAfter(double seconds) {
  const auto whole = static_cast<time_t>(seconds);
  const auto rest = static_cast<suseconds_t>(1e6 * (seconds - static_cast<double>(whole)));
  const itimerval limit{.it_interval = {}, .it_value = {.tv_sec = whole, .tv_usec = rest}};
  setitimer(ITIMER_PROF, &limit, nullptr);
}

// All that these processes share.
struct Progress {
  int begun;               // rows
  bool isOver[1'000'000];  // by row, of which there are far fewer: or it has not come to its end
};
Progress* progress;

std::string subject;
int row;                        // the next one
std::vector<std::string> over;  // of the rows before it

// The mark is * where the growth is judged, else a blank.
void Report(char mark, const std::string& what, const std::function<bool()>& isAsWanted) {
  if (row == progress->begun) {
    ++progress->begun;
    progress->isOver[row] = true;
    std::printf(" %c%-74s", mark, what.c_str());
    std::fflush(stdout);
    secondsOfRun = kSecondsOfPreparing;
    GiveUpAfter(kSecondsOfPreparing);
    progress->isOver[row] = !isAsWanted();
    std::fflush(stdout);
  }
  if (progress->isOver[row++]) over.push_back(subject + ": " + what);
}

// Answers whether all rows are as wanted.
bool Run(const std::string& wanted) {
  TakeMemory();
  if (!progress->begun)
    std::puts("growth, milliseconds of the large one, and the most that is wanted (* of the growth)");
  for (const auto& [name, run] : Subjects()) {
    if (name.find(wanted) == name.npos) continue;
    subject = name;
    if (row == progress->begun) std::printf("%s\n", name.c_str());
    run();
  }
  if (!over.empty()) std::printf("\nover what is wanted\n");
  for (const std::string& what : over) std::printf("  %s\n", what.c_str());
  std::fflush(stdout);
  return over.empty();
}

// The library works in one thread. The clock of the whole process would be coarse beside a timer.
double SecondsOfProcessor() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

double Milliseconds(double seconds) { return 1000 * seconds * kSecondsOfArithmetic / Seconds(DoArithmetic); }

}  // namespace

Subject::Subject(const char* name, void (*run)()) { Subjects()[name] = run; }

double Seconds(const std::function<void()>& work, int runs) {
  void* volatile large = std::malloc(1 << 20);  // so that what others have released is tidied up before the work
  std::free(large);
  double best = std::numeric_limits<double>::max(), all = 0;
  for (int run = 0; run < runs && all < 1; ++run) {
    GiveUpAfter(secondsOfRun);
    const double start = SecondsOfProcessor();
    work();
    const double seconds = SecondsOfProcessor() - start;
    best = std::min(best, seconds), all += seconds;
  }
  GiveUpAfter(kSecondsOfPreparing);
  return best;
}

std::size_t HeapBytes() { return mallinfo2().uordblks; }

void ReportGrowth(const std::string& what, const Measure& measure, int large, int small, double wantedGrowth) {
  Report('*', what, [&] {
    const double few = measure(small);
    AllowRun(wantedGrowth * few);
    const double seconds = measure(large), growth = seconds / few;
    std::printf(" %8.2f %10.3f ms, wanted %.0f\n", growth, Milliseconds(seconds), wantedGrowth);
    return growth <= wantedGrowth;
  });
}

void ReportTime(const std::string& what, const Measure& measure, int large, int small, double wantedMilliseconds) {
  Report(' ', what, [&] {
    AllowRun(wantedMilliseconds / 1000);
    const double seconds = measure(large), growth = seconds / measure(small), milliseconds = Milliseconds(seconds);
    std::printf(" %8.2f %10.3f ms, wanted %.0f\n", growth, milliseconds, wantedMilliseconds);
    return milliseconds <= wantedMilliseconds;
  });
}

void ReportMemory(const std::string& what, const Measure& measure, int large, int small, double wantedGrowth) {
  Report('*', what, [&] {
    const double growth = measure(large) / measure(small);
    std::printf(" %8.2f, wanted %.0f\n", growth, wantedGrowth);
    return growth <= wantedGrowth;
  });
}

}  // namespace bench

// Answers 1 when a row is over, but only for all subjects: who asks for some of them wants to read figures.
int main(int argc, char** argv) {
  using namespace bench;
  progress = static_cast<Progress*>(
      mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  int status = 0, begun;
  do {
    begun = progress->begun;
    const pid_t process = fork();
    if (process == 0) std::_Exit(Run(argc > 1 ? argv[1] : "") ? EXIT_SUCCESS : EXIT_FAILURE);
    waitpid(process, &status, 0);
    if (WIFSIGNALED(status)) std::printf(" %8s\n", WTERMSIG(status) == SIGPROF ? "given up" : "failed");
    std::fflush(stdout);
  } while (WIFSIGNALED(status) && progress->begun > begun);
  return argc == 1 && status != 0 ? EXIT_FAILURE : EXIT_SUCCESS;
}
