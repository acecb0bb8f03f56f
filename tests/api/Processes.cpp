/*
 * Runs test work in forked children, so crashes and changed state stay out of the calling test.
 * Work is either shared among at most eight children that write logs, or given to one child that
 * returns a string through a pipe. The exit status of a child tells whether it failed.
 */
#include "Processes.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "support/Files.h"

namespace {

int CountFailures() { return testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count(); }

}  // namespace

void LimitProcessorTime(int seconds) {
  const auto limit = static_cast<rlim_t>(seconds);
  // The soft limit sends a signal first; the hard one, a second later, kills.
  const rlimit limits{limit, limit + 1};
  setrlimit(RLIMIT_CPU, &limits);
}

void InProcesses(const std::function<void(int share, int shares)>& work) {
  const int shares = static_cast<int>(std::clamp(std::thread::hardware_concurrency(), 1u, 8u));
  const TestFolder folder("processes");
  std::vector<std::pair<pid_t, std::string>> processes;
  // Otherwise each child would inherit buffered output and print it again.
  std::fflush(nullptr);
  for (int share = 0; share < shares; ++share) {
    const std::string log = folder.File("share" + std::to_string(share) + ".txt");
    const pid_t process = fork();
    if (process == 0) {
      static_cast<void>(!std::freopen(log.c_str(), "w", stdout));
      dup2(STDOUT_FILENO, STDERR_FILENO);
      std::filesystem::current_path(folder.GetPath());  // where a call may write a file
      LimitProcessorTime(300);
      work(share, shares);
      std::fflush(nullptr);
      // Skips destructors, so the child does not remove the folder that its parent still needs.
      _exit(testing::Test::HasFailure());
    }
    processes.emplace_back(process, log);
  }
  for (const auto& [process, log] : processes) {
    int status = 0;
    waitpid(process, &status, 0);
    std::stringstream text;
    text << std::ifstream(log).rdbuf();
    EXPECT_EQ(0, status) << text.str();
  }
}

std::string InProcess(const std::function<std::string()>& work) {
  int ends[2];
  EXPECT_EQ(0, pipe(ends));
  std::fflush(nullptr);
  const pid_t process = fork();
  if (process == 0) {
    close(ends[0]);
    const int failures = CountFailures();
    // An exception ends the child here instead of unwinding into the test it was copied from.
    const std::string told = [&]() noexcept { return work(); }();
    std::fflush(nullptr);
    for (std::size_t at = 0; at < told.size();)
      at += std::max<ssize_t>(0, write(ends[1], told.data() + at, told.size() - at));
    _exit(CountFailures() > failures);
  }
  // Reading would never end while this copy stays open. The pipe is emptied before waiting, as a
  // child with much to tell would block on a full one.
  close(ends[1]);
  std::string told;
  char piece[4096];
  for (ssize_t size = 0; (size = read(ends[0], piece, sizeof piece)) > 0;) told.append(piece, size);
  close(ends[0]);
  int status = 0;
  waitpid(process, &status, 0);
  EXPECT_EQ(0, status) << "how the process ended";
  return told;
}
