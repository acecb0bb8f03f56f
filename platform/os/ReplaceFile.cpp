#include "os/ReplaceFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <optional>

namespace VOVERAD019 {
namespace {

namespace fs = std::filesystem;

class OpenFile {
 public:
  OpenFile(const fs::path& path, int flags, mode_t mode = 0) : file_(open(path.c_str(), flags | O_CLOEXEC, mode)) {}
  ~OpenFile() {
    if (IsOpen()) close(file_);
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  bool IsOpen() const { return file_ >= 0; }
  struct stat GetStatus() const {
    struct stat status = {};
    if (IsOpen()) fstat(file_, &status);
    return status;
  }

  bool Write(std::string_view bytes) const {
    while (!bytes.empty()) {
      const ssize_t count = write(file_, bytes.data(), bytes.size());
      if (count < 0 && errno == EINTR) continue;
      if (count <= 0) return false;
      bytes.remove_prefix(count);
    }
    return true;
  }
  bool Keep() const { return fsync(file_) == 0; }  // also when the machine stops
  bool Empty() const { return ftruncate(file_, 0) == 0; }

  // What stands in the file is lost only once there is room for the other: what that has more goes first. Not every
  // file system would keep room for it.
  bool WriteOver(std::string_view bytes) const {
    const off_t before = GetStatus().st_size, size = static_cast<off_t>(bytes.size());
    const bool hasRoom = size <= before || (WriteAt(before, bytes.substr(before)) && Keep());
    const bool isWritten = hasRoom && WriteAt(0, bytes.substr(0, before));
    return ftruncate(file_, hasRoom ? size : before) == 0 && isWritten && Keep();
  }

  // False when this one would not be the same to everybody.
  bool TakeOver(const struct stat& other) const {
    return fchown(file_, other.st_uid, other.st_gid) == 0 && fchmod(file_, other.st_mode & 07777) == 0;
  }

 private:
  bool WriteAt(off_t place, std::string_view bytes) const {
    return lseek(file_, place, SEEK_SET) == place && Write(bytes);
  }

  const int file_;
};

// Stands beside the file that it is to become, and goes when it does not. Others may write there at the same time.
class Draft {
 public:
  Draft(const fs::path& target, mode_t mode) : target_(target) {
    const std::string name = ".draft-" + std::to_string(getpid()) + "-";
    for (int number = 0; !file_ || (!file_->IsOpen() && errno == EEXIST); ++number) {
      path_ = target.parent_path() / (name + std::to_string(number));
      file_.emplace(path_, O_WRONLY | O_CREAT | O_EXCL, mode);
    }
  }
  ~Draft() {
    if (file_->IsOpen() && !isInPlace_) unlink(path_.c_str());
  }
  Draft(const Draft&) = delete;
  Draft& operator=(const Draft&) = delete;

  const OpenFile& GetFile() const { return *file_; }
  bool TakePlace() {
    const fs::path folder = target_.has_parent_path() ? target_.parent_path() : ".";
    isInPlace_ = std::rename(path_.c_str(), target_.c_str()) == 0;
    if (isInPlace_) OpenFile(folder, O_RDONLY | O_DIRECTORY).Keep();
    return isInPlace_;
  }

 private:
  const fs::path target_;
  fs::path path_;
  std::optional<OpenFile> file_;
  bool isInPlace_ = false;
};

// Also where there is no file behind them yet.
fs::path FollowLinks(fs::path path) {
  std::error_code error;
  while (fs::is_symlink(fs::symlink_status(path, error))) path = path.parent_path() / fs::read_symlink(path, error);
  return path;
}

FileOutcome WrittenIf(bool isWritten) { return isWritten ? FileOutcome::Written : FileOutcome::NotWritten; }

}  // namespace

FileOutcome ReplaceFile(const std::string& path, std::string_view bytes) {
  const OpenFile old(path, O_WRONLY);
  const bool isNew = !old.IsOpen() && errno == ENOENT;
  const struct stat status = old.GetStatus();
  if (old.IsOpen() && !S_ISREG(status.st_mode)) return WrittenIf(old.Write(bytes));
  // What nobody may write stays, though an administrator could.
  if (!isNew && !(status.st_mode & (S_IWUSR | S_IWGRP | S_IWOTH))) return FileOutcome::NotOpened;

  Draft draft(FollowLinks(path), isNew ? 0666 : S_IRUSR | S_IWUSR);
  const OpenFile& file = draft.GetFile();
  const bool canTakePlace = file.IsOpen() && (isNew || (status.st_nlink == 1 && file.TakeOver(status)));
  const bool isWhole = file.IsOpen() && file.Write(bytes) && file.Keep();
  if (canTakePlace && !isWhole) return FileOutcome::NotWritten;
  if (canTakePlace && draft.TakePlace()) return FileOutcome::Written;
  if (isNew) return FileOutcome::NotOpened;
  // The file itself has to stay, and holds neither text while it is written: a machine that stops then leaves the
  // draft.
  if (!isWhole) file.Empty();
  return WrittenIf(old.WriteOver(bytes));
}

}  // namespace VOVERAD019
