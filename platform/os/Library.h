#pragma once

#include <string>

namespace VOVERAD019 {

// A shared library, open as long as this object lives.
class Library {
 public:
  explicit Library(const std::string& path);
  ~Library();
  Library(const Library&) = delete;
  Library& operator=(const Library&) = delete;

  bool IsOpen() const { return handle_; }
  // Null when the library has no such symbol.
  void* Find(const char* name) const;
  // Why it did not open; empty when it did.
  const std::string& Error() const { return error_; }

  // The file of the library, or of the program, that this function is part of.
  static std::string FileOf(void (*function)());

 private:
  void* handle_;
  std::string error_;
};

}  // namespace VOVERAD019
