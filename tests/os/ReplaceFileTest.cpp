/*
 * Replaces the text of files and checks that everything else about them stays: type, mode, owner,
 * links and the number of files in the folder. Two tests go through a table of places, each made
 * in a fresh folder, write by the name of the document and read where the text should arrive. A
 * third tries what has to be refused, and a pipe.
 */
#include "os/ReplaceFile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "support/Files.h"

namespace VOVERAD019 {
namespace {

namespace fs = std::filesystem;

// A file that is not there reads as an empty text, so the tests need no case of their own for it.
std::string Read(const std::string& path) {
  std::ifstream file(path);
  return {std::istreambuf_iterator(file), {}};
}

// What can stand at the place of a document, with its name there.
const struct Place {
  const char* what;
  void (*make)(const TestFolder& folder);  // each writes "old" to a file, if to any
  const char* name = "document";
  const char* file = "document";  // where the text stands
} places[] = {
    {"nothing", [](const TestFolder&) {}},
    {"a file", [](const TestFolder& folder) { std::ofstream(folder.File("document")) << "old"; }},
    {"a file of somebody else",
     [](const TestFolder& folder) {
       std::ofstream(folder.File("document")) << "old";
       // When chown fails the file still belongs to the caller, and the case is then the same as a
       // plain file.
       const bool isMine = chown(folder.File("document").c_str(), 1, 2) != 0;  // only an administrator gives it away
       EXPECT_EQ(isMine, geteuid() != 0);
     }},
    {"a file with two names",
     [](const TestFolder& folder) {
       // Reading through the other name shows whether the file itself was written. A new file put
       // in place of document would leave "old" there.
       std::ofstream(folder.File("document")) << "old";
       fs::create_hard_link(folder.File("document"), folder.File("other"));
     },
     "document", "other"},
    {"a link",
     [](const TestFolder& folder) {
       fs::create_directory(folder.File("folder"));
       std::ofstream(folder.File("folder/file")) << "old";
       // Document leads to link and link to folder/file, each target relative to the folder of its
       // link. The text must reach the end of the chain.
       fs::create_symlink("folder/file", folder.File("link"));
       fs::create_symlink("link", folder.File("document"));
     },
     "document", "folder/file"},
    {"a link to nothing yet", [](const TestFolder& folder) { fs::create_symlink("file", folder.File("document")); },
     "document", "file"},
};

// Uses lstat, so a link is described itself and not what it leads to. Type 0 means that nothing
// stands there.
struct Look {
  explicit Look(const std::string& path) {
    struct stat status = {};
    if (lstat(path.c_str(), &status) != 0) return;
    type = status.st_mode & S_IFMT, mode = status.st_mode & 07777, owner = status.st_uid, group = status.st_gid;
  }
  bool operator==(const Look&) const = default;
  mode_t type = 0, mode = 0;
  uid_t owner = 0;
  gid_t group = 0;
};

TEST(ReplaceFile, LeavesAllButTheTextAsItWas) {
  const std::string longText(100'000, 'x');
  for (const Place& place : places) {
    SCOPED_TRACE(place.what);
    const TestFolder folder("ReplaceFileTest");
    place.make(folder);
    const std::string document = folder.File(place.name), file = folder.File(place.file);
    // A mode that a new file does not usually get, so that a file made anew would show.
    if (fs::exists(file)) fs::permissions(file, fs::perms(0660));
    const Look documentBefore(document), fileBefore(file);
    // Counts through the subfolders too, so a draft left beside the target of a link is noticed.
    const auto countFiles = [&] {
      return std::distance(fs::recursive_directory_iterator(folder.GetPath()), fs::recursive_directory_iterator());
    };
    const auto count = countFiles();
    // The short text comes second, to show that no rest of the long one stays behind it.
    for (const std::string& text : {longText, std::string("short")}) {
      EXPECT_EQ(FileOutcome::Written, ReplaceFile(document, text));
      EXPECT_EQ(text, Read(file));
    }
    EXPECT_TRUE(!documentBefore.type || documentBefore == Look(document));
    EXPECT_TRUE(!fileBefore.type || fileBefore == Look(file));
    // One file more is right only where there was none before, as with a link to nothing yet.
    EXPECT_EQ(count + !fileBefore.type, countFiles()) << "drafts";
  }
}

TEST(ReplaceFile, LeavesTheOldTextWhereTheNewOneFindsNoRoom) {
  // The 3 letters of "old" find room, the 2000 of the new text do not.
  const FullDisk disk(1000);
  for (const Place& place : places) {
    SCOPED_TRACE(place.what);
    const TestFolder folder("ReplaceFileTest");
    place.make(folder);
    const std::string before = Read(folder.File(place.file));
    EXPECT_EQ(FileOutcome::NotWritten, ReplaceFile(folder.File(place.name), std::string(2000, 'x')));
    EXPECT_EQ(before, Read(folder.File(place.file)));
  }
}

TEST(ReplaceFile, RefusesWhatNobodyMayWriteAndFillsPipes) {
  const TestFolder folder("ReplaceFileTest");
  const std::string released = folder.File("released"), pipe = folder.File("pipe");
  std::ofstream(released) << "old";
  fs::permissions(released, fs::perms(0444));
  // The folder itself can be written, so a new file could take the place of this one. The mode of
  // the old file must be respected all the same.
  EXPECT_EQ(FileOutcome::NotOpened, ReplaceFile(released, "new"));
  EXPECT_EQ("old", Read(released));
  EXPECT_EQ(FileOutcome::NotOpened, ReplaceFile(folder.File("no/document"), "new"));
  EXPECT_EQ(FileOutcome::NotOpened, ReplaceFile(folder.GetPath().string(), "new"));

  ASSERT_EQ(0, mkfifo(pipe.c_str(), 0600));
  // Opened for both directions, the pipe has a reader and a writer at once. Neither this open nor
  // the write has to wait, and the text stays in the pipe until it is read.
  const int reader = open(pipe.c_str(), O_RDWR);
  EXPECT_EQ(FileOutcome::Written, ReplaceFile(pipe, "new"));
  char text[4] = {};
  EXPECT_EQ(3, read(reader, text, 3));
  EXPECT_STREQ("new", text);
  EXPECT_TRUE(fs::is_fifo(pipe));
  close(reader);
}

}  // namespace
}  // namespace VOVERAD019
