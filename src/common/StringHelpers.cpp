/*
 * Small helpers that compare, format, split and print text, with no state between calls. Functions
 * with an out parameter return or fill the caller's string, and SplitString adds to the caller's
 * list.
 */
#include "common/StringHelpers.h"

#include <strings.h>

#include <charconv>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <iterator>

namespace VOVERAD019 {

// A null pointer equals nothing, not even another null. The two comparisons below keep the same
// rule.
bool StringsEqual(const char* a, const char* b) { return a && b && std::strcmp(a, b) == 0; }

bool StringsEqualNoCase(const char* a, const char* b) { return a && b && strcasecmp(a, b) == 0; }

bool StringsEqualNoCaseN(const char* a, const char* b, size_t count) { return a && b && strncasecmp(a, b, count) == 0; }

// The text is complete in the buffer before out is assigned, so an argument may point into out
// itself. Anything beyond 2047 characters is cut off.
std::string& FormatString(std::string& out, const char* format, ...) {
  char buffer[2048] = {};
  std::va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(buffer, sizeof buffer, format, arguments);
  va_end(arguments);
  return out = buffer;
}

// For "/a/b.c.txt" the parts are "/a/", "b.c" and ".txt": the directory keeps its separator and
// the extension its dot. Parts that are not wanted may be null.
void SplitPath(const std::string& path, std::string* directory, std::string* name, std::string* extension) {
  constexpr size_t kLongestPart = 1023;
  const auto write = [](std::string* out, const std::string& part) {
    if (out) *out = part.substr(0, kLongestPart);
  };
  size_t separator = path.rfind('/');
  if (separator == std::string::npos) separator = path.rfind('\\');
  const size_t start = separator == std::string::npos ? path.size() : separator + 1;

  // A dot in front of the name belongs to the name.
  size_t dot = path.rfind('.');
  if (dot == std::string::npos || dot <= start) dot = path.size();
  write(directory, separator == std::string::npos ? "" : path.substr(0, start));
  write(name, path.substr(start, dot - start));
  write(extension, path.substr(dot));
}

// Returns the size of pieces, including what it held before. "a,,b" split at "," adds "a" and "b",
// with an empty piece between them if keepEmpty is set.
size_t SplitString(const std::string& text, const std::string& delimiter, std::vector<std::string>& pieces,
                   bool keepEmpty) {
  if (text.empty() || delimiter.empty()) return pieces.size();
  for (size_t start = 0;;) {
    const size_t end = text.find(delimiter, start);
    const std::string piece = text.substr(start, end == std::string::npos ? end : end - start);
    if (keepEmpty || !piece.empty()) pieces.push_back(piece);
    if (end == std::string::npos) return pieces.size();
    start = end + delimiter.size();
  }
}

std::string IntToString(int value) { return std::to_string(value); }

// Six digits, with a point wherever the host lives.
std::string DoubleToString(double value) {
  char text[32];
  // to_chars ignores the locale and writes no closing zero, so the string is built from both ends.
  // 1234567 becomes "1.23457e+06".
  const auto [end, error] = std::to_chars(std::begin(text), std::end(text), value, std::chars_format::general, 6);
  return {text, end};
}

std::string BoolToString(bool value) { return value ? "true" : "false"; }

std::string& IntListToString(std::string& out, const std::vector<int>& values, const std::string& brackets,
                             char separator) {
  // With brackets "[]" and a comma, 1 and 2 become "[1, 2]". Empty brackets are allowed and add
  // nothing.
  out = brackets.substr(0, 1);
  for (size_t i = 0; i < values.size(); ++i) {
    if (i > 0) out += {separator, ' '};
    out += IntToString(values[i]);
  }
  return out += brackets.size() > 1 ? brackets.substr(1, 1) : "";
}

}  // namespace VOVERAD019
