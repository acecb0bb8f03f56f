/*
 * Gives the reader and the writer one byte order mark, one entity table and one way to trim text
 * and step over characters in the encoding of DomGetOptions.
 */
#pragma once

#include <algorithm>
#include <charconv>
#include <string_view>

#include "diagnostics/DomDocument.h"

// What reading and writing documents share.

namespace VOVERAD019 {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

struct DomEntity {
  char character;
  std::string_view name;
};
constexpr DomEntity kDomEntities[] = {{'&', "amp"}, {'<', "lt"}, {'>', "gt"}, {'"', "quot"}, {'\'', "apos"}};

inline std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view kWhitespace = "\t\n\r ";
  // For blank text both searches find nothing: min clamps the prefix to the whole size, and npos +
  // 1 wraps to 0, so the result is empty.
  text.remove_prefix(std::min(text.find_first_not_of(kWhitespace), text.size()));
  return text.substr(0, text.find_last_not_of(kWhitespace) + 1);
}

// In bytes, as the first of them says it.
inline int Utf8CharacterLength(unsigned char first) {
  // ASCII, continuation bytes and bytes that cannot lead count as 1, so a caller still moves on.
  if (first < 0xC2 || first > 0xF4) return 1;
  return first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
}

inline int DomCharacterLength(unsigned char first) {
  switch (DomGetOptions().encoding) {
    case DomEncoding::Utf8:
      return Utf8CharacterLength(first);
    case DomEncoding::ShiftJis:
      return (first >= 0x81 && first <= 0x9F) || (first >= 0xE0 && first <= 0xEF) ? 2 : 1;
    default:
      return 1;
  }
}

}  // namespace VOVERAD019
