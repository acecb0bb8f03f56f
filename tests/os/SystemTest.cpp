/*
 * Checks what the program asks of the system around it: the place of temporary files, the working
 * directory, file names, the machine and shared libraries. Environment and working directory
 * belong to the whole process, so the tests that change them put the old ones back.
 */
#include "os/System.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "os/Library.h"

namespace VOVERAD019 {
namespace {

// Sets a variable, or takes it away for null, and puts the old value back at the end.
class Variable {
 public:
  // The old value is copied because setting the variable can make the pointer from getenv invalid.
  // wasSet_ keeps an empty value apart from none.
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
  // QOR_TEMP goes before TMP even when it is empty, which gives the bare name. A slash is added
  // only where it is missing.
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
  // Null must leave the directory as it is, which the comparison with inside shows.
  ChangeDirectory(nullptr);
  GetCurrentDirectoryText(inside);
  EXPECT_EQ((directory / "Part.xml").string(), GetFullPath("./Part.xml"));
  EXPECT_EQ("Part.xml", FileNameOnDisk("Part.xml"));
  // Neither a missing file nor a directory has a name to give.
  for (const char* none : {"Missing.xml", "./"}) EXPECT_EQ("", FileNameOnDisk(none)) << none;
  // The process leaves the directory before it is removed.
  ChangeDirectory(before.c_str());

  EXPECT_EQ(directory.string(), inside);
  EXPECT_EQ("", GetFullPath(nullptr));
  std::filesystem::remove_all(directory);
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
