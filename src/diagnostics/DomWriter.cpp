/*
 * Turns a DomElement tree into text and puts that text into a file, and holds the options that
 * DomGetOptions hands out. DomWriteFile joins Head, which decides on byte order mark and
 * declaration, to DomToString, whose recursive Write walks the content in order. A new file goes
 * through ReplaceFile, while appending writes straight to the stream. The Base64 functions stand
 * apart from the tree and share only the error codes with it.
 */
#include <array>
#include <fstream>

#include "diagnostics/DomDocument.h"
#include "diagnostics/DomText.h"
#include "os/ReplaceFile.h"

namespace VOVERAD019 {

namespace {

DomOptions options;

// Below every real indent, so Write can carry the level and the choice not to format in one
// number.
constexpr int kUnformatted = -1;

// Copies the stretches between special characters whole: a<b becomes a&lt;b. An ampersand is
// escaped wherever it stands, so text that already holds entities is escaped once more.
std::string Escaped(const std::string& text) {
  std::string escaped;
  size_t written = 0;
  for (size_t at; (at = text.find_first_of("&<>\"'", written)) != std::string::npos; written = at + 1) {
    // Finds an entry each time, because the characters searched for above are the ones in
    // kDomEntities; keep the two in step, as the result is used unchecked.
    const auto entity = std::ranges::find(kDomEntities, text[at], &DomEntity::character);
    (((escaped.append(text, written, at - written) += '&') += entity->name) += ';');
  }
  return escaped.append(text, written);
}

void WriteStartTag(const DomElement& element, std::string& out) {
  ((out += '<') += element.IsDeclaration() ? "?" : "") += element.GetName();
  for (const DomElement::Attribute& attribute : element.GetAttributes()) {
    if (attribute.name.empty()) continue;
    (out += ' ') += attribute.name;
    // An attribute without a value is written as its bare name, while an empty value gives
    // name="".
    if (attribute.value) ((out += "=\"") += Escaped(*attribute.value)) += '"';
  }
  out += element.IsDeclaration() ? "?>" : element.GetContent().empty() ? "/>" : ">";
}

// Formatted from level 0, an element a that holds an empty b gives the line <a>, then a tab and
// <b/>, then </a>. Unformatted, the level stays at -1 through the recursion and no tab or line end
// is added.
void Write(const DomElement& element, int level, std::string& out) {
  const bool formats = level != kUnformatted;
  const auto writeLine = [&](int indent, const auto& write) {
    if (formats) out.append(indent, '\t');
    write();
    if (formats) out += '\n';
  };
  const bool hasName = !element.GetName().empty();
  if (hasName) writeLine(level, [&] { WriteStartTag(element, out); });

  const bool encloses = hasName && !element.IsDeclaration();  // others stand beside their content
  for (const DomElement::Content& item : element.GetContent()) {
    if (const DomElement* const child = std::get_if<DomElement>(&item)) {
      Write(*child, formats && encloses ? level + 1 : level, out);
      continue;
    }
    writeLine(level + 1, [&] {
      if (const std::string* const text = std::get_if<std::string>(&item)) {
        out += Escaped(*text);
      } else {
        const DomRawSection& raw = std::get<DomRawSection>(item);
        ((out += raw.opening) += raw.text) += raw.closing;
      }
    });
  }
  // Must test the same thing as WriteStartTag, which has already closed an element without content
  // with a slash.
  if (encloses && !element.GetContent().empty()) {
    writeLine(level, [&] { ((out += "</") += element.GetName()) += '>'; });
  }
}

// What goes before the element. The mark belongs only at the start of a file, so appended text
// gets none; it gets two line ends instead, unless it brings its own declaration. encodingName
// counts only when the option is neither UTF-8 nor Shift-JIS.
std::string Head(const DomElement& element, const std::string& encodingName, bool appends) {
  const bool isUtf8 = options.encoding == DomEncoding::Utf8;
  std::string head(isUtf8 && !appends ? kByteOrderMark : "");
  const bool hasDeclaration =
      element.IsDeclaration() || (element.GetName().empty() && element.GetChild(0).IsDeclaration());
  if (hasDeclaration) return head;
  if (appends) return "\n\n";

  const std::string encoding = isUtf8                                      ? "utf-8"
                               : options.encoding == DomEncoding::ShiftJis ? "SHIFT-JIS"
                               : encodingName.empty()                      ? "ISO-8859-1"
                                                                           : encodingName;
  return head + "<?xml version=\"1.0\" encoding=\"" + encoding + "\"?>\n";
}

DomErrorCode CodeOf(FileOutcome outcome) {
  switch (outcome) {
    case FileOutcome::Written:
      return DomErrorCode::None;
    case FileOutcome::NotOpened:
      return DomErrorCode::CannotOpenOutput;
    case FileOutcome::NotWritten:
      break;
  }
  return DomErrorCode::CannotWriteOutput;
}

constexpr std::string_view kBase64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The inverse of kBase64Digits, worked out from it while compiling: 'A' gives 0, '/' gives 63, and
// bytes that are no digit, '=' among them, give -1.
constexpr std::array<signed char, 256> kBase64Values = [] {
  std::array<signed char, 256> values{};
  values.fill(-1);
  for (size_t i = 0; i < kBase64Digits.size(); ++i) values[static_cast<unsigned char>(kBase64Digits[i])] = char(i);
  return values;
}();

}  // namespace

const DomOptions& DomGetOptions() { return options; }

// Answers true when the encoding is out of range. The encoding then stays as it was, but both
// flags have already been taken over.
bool DomSetOptions(DomEncoding encoding, bool detectWideText, bool dropWhitespace) {
  options.detectWideText = detectWideText;
  options.dropWhitespace = dropWhitespace;
  if (encoding < DomEncoding::Utf8 || encoding > DomEncoding::ShiftJis) return true;
  options.encoding = encoding;
  return false;
}

std::string DomToString(const DomElement& element, bool format) {
  std::string text;
  // Formatting needs the caller's wish and dropWhitespace together, since indenting puts
  // whitespace beside the content.
  if (!element.IsEmpty()) Write(element, format && options.dropWhitespace ? 0 : kUnformatted, text);
  return text;
}

DomErrorCode DomWriteFile(const DomElement& element, const std::string& path, const std::string& encodingName,
                          bool format, bool append) {
  if (element.IsEmpty()) return DomErrorCode::None;
  // A file that cannot be opened for reading is written anew, so Head must see this corrected
  // value to give it the full head.
  append = append && std::ifstream(path).is_open();
  const std::string text = Head(element, encodingName, append) + DomToString(element, format);
  if (!append) return CodeOf(ReplaceFile(path, text));
  std::ofstream file(path, std::ios::binary | std::ios::app);
  if (!file) return DomErrorCode::CannotOpenOutput;
  file << text;
  // Closing flushes what is still buffered, so a write that fails only now shows in the state
  // tested next.
  file.close();
  return file ? DomErrorCode::None : DomErrorCode::CannotWriteOutput;
}

std::string DomBase64Encode(std::string_view bytes, bool breakLines) {
  constexpr size_t kGroupsInLine = 18;
  std::string text;
  text.reserve(bytes.size() / 3 * 4 + bytes.size() / (3 * kGroupsInLine) + 4);
  for (size_t i = 0, groups = 0; i < bytes.size(); i += 3) {
    const std::string_view group = bytes.substr(i, 3);
    unsigned bits = 0;
    for (size_t k = 0; k < 3; ++k) bits = bits << 8 | (k < group.size() ? static_cast<unsigned char>(group[k]) : 0);
    // A group of n bytes gives n + 1 digits, and '=' fills up to four: the two bytes "Ma" make
    // 0x4D6100 and so "TWE=".
    for (size_t k = 0; k < 4; ++k) text += k <= group.size() ? kBase64Digits[bits >> (18 - 6 * k) & 0x3F] : '=';
    // Breaks after 18 full groups, which are 54 bytes or 72 digits, even when nothing follows. A
    // padded group gets no break.
    if (breakLines && group.size() == 3 && ++groups % kGroupsInLine == 0) text += '\n';
  }
  return text;
}

// Skips whitespace and returns nothing at an illegal character. When the digits and padding do not
// add up to a multiple of four, it reports that but still returns the bytes completed so far.
std::string DomBase64Decode(std::string_view text, DomErrorCode* code) {
  const auto report = [code](DomErrorCode value) {
    if (code) *code = value;
  };
  report(DomErrorCode::None);
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3 + 3);
  size_t characters = 0;
  unsigned bits = 0;
  int waiting = 0;  // bits that no byte has yet
  bool isPadded = false;
  for (const char c : text) {
    if (c == '\t' || c == '\n' || c == '\r' || c == ' ') continue;
    ++characters;
    isPadded = isPadded || c == '=';
    const int value = kBase64Values[static_cast<unsigned char>(c)];
    if (c == '=') continue;
    if (value < 0 || isPadded) {  // nothing may follow the padding
      report(DomErrorCode::Base64IllegalCharacter);
      return {};
    }
    bits = bits << 6 | unsigned(value);
    waiting += 6;
    if (waiting < 8) continue;
    waiting -= 8;
    // The cast keeps the low eight bits; older ones above them are already out. In "TWE=" the
    // second and third digits each complete a byte, and the last 2 bits are dropped.
    bytes += char(bits >> waiting);
  }
  if (characters % 4 != 0) report(DomErrorCode::Base64Incomplete);
  return bytes;
}

bool DomBase64DecodeInto(std::string_view text, char* buffer, std::size_t size, DomErrorCode* code) {
  DomErrorCode found = DomErrorCode::None;
  const std::string bytes = DomBase64Decode(text, &found);
  if (found == DomErrorCode::Base64Incomplete) found = DomErrorCode::Base64EndsInGroup;
  // Comes last, so that being too long outweighs an incomplete end. Only the latter still copies
  // and answers true; otherwise the buffer stays untouched.
  if (bytes.size() > size) found = DomErrorCode::Base64TooLong;
  if (code) *code = found;
  if (found != DomErrorCode::None && found != DomErrorCode::Base64EndsInGroup) return false;
  std::ranges::copy(bytes, buffer);
  return true;
}

}  // namespace VOVERAD019
