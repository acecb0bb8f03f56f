#pragma once

#include <string>
#include <string_view>

#include "diagnostics/DomElement.h"

namespace VOVERAD019 {

enum class DomEncoding : int { Unknown, Utf8, SingleByte, ShiftJis };

enum class DomErrorCode : int {
  None = 0,
  UnclosedElement = 1,  // the tree is complete and can be used
  EmptyFile = 2,
  MissingElementName = 4,
  MalformedEndTag = 5,
  UnmatchedEndTag = 7,
  UnclosedRawSection = 8,
  MalformedStartTag = 9,
  NoText = 11,
  CannotOpenFile = 12,
  RootNotFound = 13,
  BadEntity = 14,
  BadWideText = 15,
  CannotOpenOutput = 16,
  CannotWriteOutput = 17,
  Base64Incomplete = 18,
  Base64IllegalCharacter = 19,
  Base64EndsInGroup = 20,  // into a buffer; what was decoded stands
  Base64TooLong = 21,      // for the buffer
};

struct DomParseResult {
  DomErrorCode code = DomErrorCode::None;
  int line = 0;  // from 1; 0 when the fault has no place
  int column = 0;
};

// Holds for the whole process. An encoding that is not known is refused with true.
bool DomSetOptions(DomEncoding encoding, bool detectWideText, bool dropWhitespace);
struct DomOptions {
  DomEncoding encoding = DomEncoding::Utf8;
  bool detectWideText = true;  // UTF-16 files are read too
  bool dropWhitespace = true;  // around texts; otherwise they stay as they are, and nothing is indented
};
const DomOptions& DomGetOptions();

// Unknown when there is too little to tell.
DomEncoding DomGuessEncoding(std::string_view bytes, bool useDeclaration);

// The element with the root tag, or the document's top without one; empty when the text is refused.
DomElement DomParseString(const char* text, const std::string& rootTag, DomParseResult* result = nullptr);
DomElement DomParseFile(const std::string& path, const std::string& rootTag, DomParseResult* result = nullptr);

std::string DomToString(const DomElement& element, bool format);
// Appending to a file that exists adds neither byte-order mark nor declaration.
DomErrorCode DomWriteFile(const DomElement& element, const std::string& path, const std::string& encodingName,
                          bool format, bool append);

std::string DomBase64Encode(std::string_view bytes, bool breakLines);
// Empty when nothing can be decoded. White space is skipped.
std::string DomBase64Decode(std::string_view text, DomErrorCode* code = nullptr);
// Into a buffer of the caller, which stays as it was when the text is longer.
bool DomBase64DecodeInto(std::string_view text, char* buffer, std::size_t size, DomErrorCode* code = nullptr);

}  // namespace VOVERAD019
