#pragma once

#include <string>

// What the system takes from the operating system beside the standard library. Nothing here throws: what cannot
// be had is an empty text, "Unknown" or false.

namespace VOVERAD019 {

// Null when the variable is not defined.
const char* GetEnv(const char* name);

// In the directory that QOR_TEMP names, else TMP, else the working directory. Read at every call.
std::string GetTempFilePath(const std::string& file);
std::string GetFullPath(const char* path);
void GetCurrentDirectoryText(std::string& directory);
void ChangeDirectory(const char* path);
// The name as its directory spells it, empty when there is no such file.
std::string FileNameOnDisk(const std::string& path);
// To be asked before opening: a pipe may wait forever, and a device may never end.
bool IsRegularFile(const std::string& path);

// File name of the running program, without its directory.
std::string GetExecutableName();
// Product name and version that a program carries in itself; false where files carry none.
bool GetFileVersionString(std::string& name, std::string& version, const char* path = nullptr);
std::string GetComputerNameString();
std::string GetUserNameString();
const char* GetPlatformName();
const char* GetBuildType();
// Name and release of the running system.
std::string GetOperatingSystemString();
bool GetProcessorDescription(int& count, int& speedMHz, std::string& name, std::string& identifier,
                             std::string& vendor);

std::string GetDateTimeString();
// Nanoseconds of a clock that never goes back.
double GetPerformanceTicks();
void SleepSeconds(int seconds);

}  // namespace VOVERAD019
