#include "os/System.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "os/Library.h"
#include "support/Files.h"

namespace VOVERAD019 {
namespace {

// Sets a variable, or takes it away for null, and puts the old value back at the end.
class Variable {
 public:
  Variable(const char* name, const char* value) : name_(name) {
    const char* old = std::getenv(name);
    if (old) old_ = old;
    wasSet_ = old;
    Set(value);
  }
  ~Variable() { Set(wasSet_ ? old_.c_str() : nullptr); }

 private:
  void Set(const char* value) const { value ? setenv(name_, value, 1) : unsetenv(name_); }

  const char* name_;
  std::string old_;
  bool wasSet_;
};

TEST(System, PutsTemporaryFilesWhereTheEnvironmentSays) {
  const struct {
    const char *qorTemp, *tmp, *expected;
  } cases[] = {
      {"/t", "/u", "/t/x.jou"},    {"/t/", nullptr, "/t/x.jou"}, {"", "/u", "x.jou"},
      {nullptr, "/u", "/u/x.jou"}, {nullptr, nullptr, "x.jou"},
  };
  for (const auto& c : cases) {
    const Variable qorTemp("QOR_TEMP", c.qorTemp), tmp("TMP", c.tmp);
    EXPECT_EQ(c.expected, GetTempFilePath("x.jou"));
  }
}

TEST(System, ChangesTheWorkingDirectoryAndNamesFilesAsTheyAreSpelt) {
  const std::filesystem::path directory = std::filesystem::temp_directory_path() / "SystemTest";
  std::filesystem::create_directories(directory);
  std::ofstream(directory / "Part.xml") << "<QORXML/>";

  std::string before, inside;
  GetCurrentDirectoryText(before);
  ChangeDirectory(directory.c_str());
  ChangeDirectory(nullptr);
  GetCurrentDirectoryText(inside);
  EXPECT_EQ((directory / "Part.xml").string(), GetFullPath("./Part.xml"));
  EXPECT_EQ("Part.xml", FileNameOnDisk("Part.xml"));
  EXPECT_EQ("", FileNameOnDisk("Missing.xml"));
  ChangeDirectory(before.c_str());

  EXPECT_EQ(directory.string(), inside);
  EXPECT_EQ("", GetFullPath(nullptr));
  std::filesystem::remove_all(directory);
}

TEST(System, ReplacesAFileOnlyByAWholeOne) {
  namespace fs = std::filesystem;
  const TestFolder folder("SystemTest");
  const std::string file = folder.File("part"), link = folder.File("link");
  const auto write = [](const char* text, bool isWhole) {
    return [=](const std::string& path) {
      std::ofstream(path) << text;
      return isWhole;
    };
  };
  const auto read = [](const std::string& path) {
    std::string text;
    std::getline(std::ifstream(path), text);
    return text;
  };
  EXPECT_TRUE(ReplaceFile(file, write("first", true)));
  fs::permissions(file, fs::perms(0640));
  fs::create_symlink("part", link);
  EXPECT_FALSE(ReplaceFile(link, write("sec", false)));
  EXPECT_EQ("first", read(file));
  EXPECT_TRUE(ReplaceFile(link, write("second", true)));
  EXPECT_TRUE(fs::is_symlink(link));
  EXPECT_EQ("second", read(file));
  EXPECT_EQ(fs::perms(0640), fs::status(file).permissions());
  EXPECT_EQ(2, std::distance(fs::directory_iterator(folder.GetPath()), fs::directory_iterator())) << "no draft";

  // A pipe takes what is written, and stays one, as a device does.
  const std::string pipe = folder.File("pipe");
  ASSERT_EQ(0, mkfifo(pipe.c_str(), 0600));
  const int reader = open(pipe.c_str(), O_RDWR);
  EXPECT_TRUE(ReplaceFile(pipe, write("gone", true)));
  EXPECT_TRUE(fs::is_fifo(pipe));
  close(reader);

  if (geteuid() == 0) return;  // who may write everything
  fs::permissions(file, fs::perms(0440));
  EXPECT_FALSE(ReplaceFile(file, write("third", true)));
  EXPECT_EQ("second", read(file));
}

TEST(System, DescribesTheMachine) {
  int count, speed;
  std::string name, identifier, vendor;
  EXPECT_TRUE(GetProcessorDescription(count, speed, name, identifier, vendor));
  EXPECT_GT(count, 0);
  EXPECT_EQ("test_os", GetExecutableName());
  EXPECT_NE("Unknown", GetOperatingSystemString());
}

TEST(Library, SaysWhyItDidNotOpen) {
  const Library missing("/no/such/library.so");
  EXPECT_FALSE(missing.IsOpen());
  EXPECT_NE(std::string::npos, missing.Error().find("/no/such/library.so"));
  EXPECT_EQ(nullptr, missing.Find("anything"));
}

}  // namespace
}  // namespace VOVERAD019
