/*
 * Asks the operating system about the process, its files and the machine, through POSIX calls and
 * std::filesystem. The filesystem calls take an error code instead of throwing, so a failure shows
 * only as an empty or unchanged result. The functions share no state, apart from the starting time
 * that GetPerformanceTicks keeps for itself. GetProcessorDescription builds on ReadFirstProcessor,
 * which reads the kernel's text list once per call.
 */
#include "os/System.h"

#include <dirent.h>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <thread>

namespace VOVERAD019 {
namespace {

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

constexpr const char* kUnknown = "Unknown";

// The first block of the system's list of processors, and the number of blocks.
std::map<std::string, std::string> ReadFirstProcessor(int& count) {
  std::map<std::string, std::string> values;
  std::ifstream file("/proc/cpuinfo");
  for (std::string line; std::getline(file, line);) {
    const size_t colon = line.find(':');
    if (colon == line.npos) continue;

    // Blanks before the colon are cut off: in "cpu MHz", two tabs and a colon, the colon is at 9
    // and the last other character at 6, which leaves the 7 characters "cpu MHz".
    const std::string key = line.substr(0, line.find_last_not_of("\t ", colon - 1) + 1);
    count += key == "processor";
    // emplace keeps the value that came first, so later processors raise the count but do not
    // overwrite the first one's values.
    values.emplace(key, colon + 2 < line.size() ? line.substr(colon + 2) : "");
  }
  return values;
}

}  // namespace

const char* GetEnv(const char* name) { return std::getenv(name); }

std::string GetTempFilePath(const std::string& file) {
  const char* variable = GetEnv("QOR_TEMP");
  // A QOR_TEMP that is defined but empty still counts, and TMP is not asked then.
  if (!variable) variable = GetEnv("TMP");

  std::string path = variable ? variable : "";
  const char separator = char(fs::path::preferred_separator);
  // "/tmp" becomes "/tmp/", while an empty path stays empty, since a separator would turn it into
  // the root.
  if (!path.empty() && path.back() != separator) path += separator;
  return path + file;
}

std::string GetFullPath(const char* path) {
  std::error_code error;
  // The path is tidied as text only: "a/../b" becomes "b" below the working directory, links are
  // not followed, and nothing needs to exist there.
  return path ? fs::absolute(path, error).lexically_normal().string() : "";
}

void GetCurrentDirectoryText(std::string& directory) {
  std::error_code error;
  directory = fs::current_path(error).string();
}

void ChangeDirectory(const char* path) {
  std::error_code error;
  if (path) fs::current_path(path, error);
}

bool IsRegularFile(const std::string& path) {
  std::error_code error;
  return fs::is_regular_file(path, error);
}

std::string FileNameOnDisk(const std::string& path) {
  std::error_code error;
  const fs::path wanted = fs::absolute(path, error);
  struct stat file;
  // lstat looks at a link itself, so its inode is that of the entry in this folder and not of the
  // target.
  if (!wanted.has_filename() || lstat(wanted.c_str(), &file) != 0) return "";

  // The standard library's iterator would end the program when memory runs out.
  const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(wanted.parent_path().c_str()), closedir);
  const std::string name = wanted.filename();
  std::string otherSpelling;
  while (const dirent* const entry = folder ? readdir(folder.get()) : nullptr) {
    if (entry->d_name == name) return name;
    // The same file under another spelling, as where case does not matter. The search goes on,
    // since an exact match further down takes precedence.
    if (entry->d_ino == file.st_ino) otherSpelling = entry->d_name;
  }
  return otherSpelling;
}

std::string GetExecutableName() {
  std::error_code error;
  return fs::read_symlink("/proc/self/exe", error).filename().string();
}

bool GetFileVersionString(std::string&, std::string&, const char*) { return false; }

std::string GetComputerNameString() {
  utsname system;
  return uname(&system) == 0 ? system.nodename : kUnknown;
}

std::string GetUserNameString() {
  passwd entry, *found = nullptr;
  char buffer[4096];
  getpwuid_r(geteuid(), &entry, buffer, sizeof buffer, &found);
  // The name lies in the local buffer, so it has to be copied into the returned string here. No
  // entry, or one too big for the buffer, leaves found null.
  return found ? found->pw_name : kUnknown;
}

const char* GetPlatformName() {
#if defined(__APPLE__)
  return "Mac64";
#else
  return "Linux64";
#endif
}

const char* GetBuildType() { return "RELEASE"; }

std::string GetOperatingSystemString() {
  utsname system;
  return uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : kUnknown;
}

bool GetProcessorDescription(int& count, int& speedMHz, std::string& name, std::string& identifier,
                             std::string& vendor) {
  count = 0;
  const auto values = ReadFirstProcessor(count);
  const auto valueOf = [&](const char* key) {
    const auto found = values.find(key);
    return found == values.end() ? kUnknown : found->second;
  };
  // atoi stops at the point, so "2400.123" gives 2400, and "Unknown" gives 0.
  speedMHz = std::atoi(valueOf("cpu MHz").c_str());
  name = valueOf("model name");
  vendor = valueOf("vendor_id");
  identifier = values.contains("cpu family") ? "Family " + valueOf("cpu family") + " Model " + valueOf("model") +
                                                   " Stepping " + valueOf("stepping")
                                             : kUnknown;
  return count > 0;
}

std::string GetDateTimeString() {
  const std::time_t now = std::time(nullptr);
  std::tm local;
  char text[1024];
  if (!localtime_r(&now, &local)) return "";
  // strftime returns the length it wrote, or 0 if the text does not fit, which makes an empty
  // string.
  return std::string(text, std::strftime(text, sizeof text, "%d-%b-%y %X %z", &local));
}

double GetPerformanceTicks() {
  // Set at the first call, so the results count from there and only their differences mean
  // anything.
  static const Clock::time_point start = Clock::now();
  return double((Clock::now() - start).count());
}

void SleepSeconds(int seconds) { std::this_thread::sleep_for(std::chrono::seconds(seconds)); }

}  // namespace VOVERAD019
