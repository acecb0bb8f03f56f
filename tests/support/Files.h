#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

// A temporary file of this process alone: tests run side by side.
inline std::string TestFilePath(const std::string& name) {
  return (std::filesystem::temp_directory_path() / (std::to_string(::getpid()) + "_" + name)).string();
}
