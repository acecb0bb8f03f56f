#pragma once

#include <string>
#include <vector>

namespace VOVERAD019 {

// A null text equals nothing, not even another null.
bool StringsEqual(const char* a, const char* b);
bool StringsEqualNoCase(const char* a, const char* b);
bool StringsEqualNoCaseN(const char* a, const char* b, size_t count);

// The printf way. Cut after 2047 characters.
[[gnu::format(printf, 2, 3)]] std::string& FormatString(std::string& out, const char* format, ...);

// The directory keeps its last separator, the extension its dot. A path without a separator has no parts at all.
void SplitPath(const std::string& path, std::string* directory, std::string* name, std::string* extension);
// Appends the pieces and answers how many the list holds now.
size_t SplitString(const std::string& text, const std::string& delimiter, std::vector<std::string>& pieces,
                   bool keepEmpty);

std::string IntToString(int value);
std::string DoubleToString(double value);
std::string BoolToString(bool value);
// The two characters of the bracket text go around the list, for example "[1, 2, 3]".
std::string& IntListToString(std::string& out, const std::vector<int>& values, const std::string& brackets,
                             char separator);

}  // namespace VOVERAD019
