/*
 * Turns XML text into a tree of elements. DomParseFile reads the bytes, narrows UTF-16 and skips
 * the byte-order mark, then hands over to DomParseString, which runs the parser, turns an error
 * position into line and column and picks the root. The parser alternates between a run of text
 * and the tag behind it, and hangs what it reads on the innermost open element. An unclosed
 * element is noted but keeps the tree, while other errors discard it. The process-wide options
 * affect decoding, trimming and the detection of UTF-16, so they must be set before parsing.
 */
#include <fstream>
#include <iterator>

#include "common/StringHelpers.h"
#include "diagnostics/DomDocument.h"
#include "diagnostics/DomText.h"
#include "os/System.h"

namespace VOVERAD019 {

namespace {

constexpr size_t npos = std::string_view::npos;
constexpr std::string_view kWhitespace = "\t\n\r ";

struct RawTags {
  std::string_view opening;
  std::string_view closing;
};
constexpr std::string_view kDoctype = "<!DOCTYPE";
// Openings are matched in exact letter case, so "<pre>" is an ordinary element while what stands
// in "<PRE>" is kept undecoded.
constexpr RawTags kRawTags[] = {
    {"<![CDATA[", "]]>"}, {kDoctype, ">"}, {"<PRE>", "</PRE>"}, {"<Script>", "</Script>"}, {"<!--", "-->"}};

const RawTags* RawTagsAt(std::string_view text) {
  for (const RawTags& tags : kRawTags) {
    if (text.starts_with(tags.opening)) return &tags;
  }
  return nullptr;
}

// The lengths are compared first because the view need not end in a zero; the comparison then
// stays within both names.
bool SameName(const std::string& name, std::string_view other) {
  return name.size() == other.size() && StringsEqualNoCaseN(name.c_str(), other.data(), name.size());
}

// Adds one character in the encoding of the process. False when that has none for it.
bool AppendCharacter(char32_t character, std::string& text) {
  const bool isSurrogate = character >= 0xD800 && character < 0xE000;
  if (character == 0 || isSurrogate || character > 0x10FFFF) return false;
  const bool isUtf8 = DomGetOptions().encoding == DomEncoding::Utf8;
  // In the other encodings a character is written as one byte of the same value, so nothing from
  // 0x100 on can be expressed.
  if (character < 0x80 || !isUtf8) {
    if (character < 0x100) text += char(character);
    return character < 0x100;
  }
  // The number of bytes after the lead byte. U+20AC needs two: the lead is 0xE0 | 0x2 = 0xE2, and
  // six bits each give 0x82 and 0xAC.
  const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  constexpr unsigned char kLead[] = {0, 0xC0, 0xE0, 0xF0};
  text += char(kLead[following] | character >> 6 * following);
  for (int k = following; k-- > 0;) text += char(0x80 | (character >> 6 * k & 0x3F));
  return true;
}

// Adds what the reference between "&" and ";" stands for. False when it is none.
bool AppendReference(std::string_view reference, std::string& text) {
  if (!reference.starts_with('#')) {
    for (const DomEntity& entity : kDomEntities) {
      if (!SameName(std::string(entity.name), reference)) continue;
      text += entity.character;
      return true;
    }
    return false;
  }
  reference.remove_prefix(1);
  const bool isHexadecimal = reference.starts_with('x') || reference.starts_with('X');
  if (isHexadecimal) reference.remove_prefix(1);
  std::uint32_t value = 0;
  const char* const end = reference.data() + reference.size();
  const auto read = std::from_chars(reference.data(), end, value, isHexadecimal ? 16 : 10);
  // The digits must fill the whole reference: "#65" and "#x41" both give "A", while "#65a", a lone
  // "#" and a number too large for 32 bits are refused.
  return read.ec == std::errc() && read.ptr == end && AppendCharacter(value, text);
}

// Copies up to each "&" and replaces the reference behind it: "a&#66;c" becomes "aBc". An "&"
// without a valid reference fails the whole text, and the output then holds only the part before
// it.
bool Decode(std::string_view text, std::string& decoded) {
  for (;;) {
    const size_t start = text.find('&');
    decoded += text.substr(0, start);
    if (start == npos) return true;
    const size_t end = text.find(';', start);
    if (end == npos || !AppendReference(text.substr(start + 1, end - start - 1), decoded)) return false;
    text.remove_prefix(end + 1);
  }
}

// Reads a whole text into a tree. Everything that means something to it is ASCII, which no encoding uses inside a
// longer character, so it can go byte by byte.
class Parser {
 public:
  // Keeps only a view, so the text must outlive the parser. The elements get copies of their
  // strings.
  explicit Parser(std::string_view text) : text_(text) {}

  DomElement Parse();
  DomErrorCode GetCode() const { return code_; }
  size_t GetErrorPosition() const { return errorPosition_; }

 private:
  enum class Token { End, Raw, Quoted, Text, EmptyTagClose, EndTagOpen, DeclarationOpen, TagOpen, Equals, TagClose };

  Token Next();
  Token Take(size_t length, Token token);
  void Fail(DomErrorCode code);
  void NoteUnclosed();
  void ParseContent();
  void ParseRawSection(const RawTags& tags);
  void ParseStartTag(bool isDeclaration);
  void ParseEndTag();
  void AddAttribute(DomElement& element, const std::string& name, std::string_view value);

  // An unclosed element does not count as failure, so reading goes on after it.
  bool HasFailed() const { return code_ != DomErrorCode::None && code_ != DomErrorCode::UnclosedElement; }

  const std::string_view text_;
  size_t at_ = 0;
  std::string_view token_;  // the text of the last one
  DomElement open_;         // the innermost element whose content is read
  DomErrorCode code_ = DomErrorCode::None;
  size_t errorPosition_ = 0;
};

// The length may be npos for a token that runs to the end of the text; advancing by the size
// actually taken keeps the position in range.
Parser::Token Parser::Take(size_t length, Token token) {
  token_ = text_.substr(at_, length);
  at_ += token_.size();
  return token;
}

Parser::Token Parser::Next() {
  at_ = std::min(text_.find_first_not_of(kWhitespace, at_), text_.size());
  const std::string_view rest = text_.substr(at_);
  if (rest.empty()) return Token::End;
  // Must come before the tests for tags, since the raw openings start with "<" as well.
  if (const RawTags* const tags = RawTagsAt(rest)) return Take(tags->opening.size(), Token::Raw);

  if (rest[0] == '"' || rest[0] == '\'') {
    // A quote counts only if its partner comes before the next "<". Otherwise it is read as
    // ordinary text, so a forgotten quote cannot swallow the tags behind it.
    const size_t end = rest.find_first_of(rest[0] == '"' ? "\"<" : "'<", 1);
    if (end != npos && rest[end] == rest[0]) return Take(end + 1, Token::Quoted);
  }
  // The two-character tokens are tested before the single "<", which would otherwise match first.
  if (rest.starts_with("/>")) return Take(2, Token::EmptyTagClose);
  if (rest.starts_with("</")) return Take(2, Token::EndTagOpen);
  if (rest.starts_with("<?")) return Take(2, Token::DeclarationOpen);
  if (rest[0] == '<') return Take(1, Token::TagOpen);
  if (rest[0] == '=') return Take(1, Token::Equals);
  if (rest[0] == '>') return Take(1, Token::TagClose);
  const size_t end = rest.find_first_of("\t\n\r <=>");
  // In <a b=c/> the text would run to "c/". Giving the slash back leaves "/>" for the next call,
  // so the tag is seen as empty.
  const bool endsEmptyTag = end != npos && rest[end] == '>' && rest[end - 1] == '/';
  return Take(endsEmptyTag ? end - 1 : end, Token::Text);
}

void Parser::Fail(DomErrorCode code) {
  code_ = code;
  // The position is where reading stopped, usually just behind the offending token.
  errorPosition_ = at_;
}

void Parser::NoteUnclosed() {
  // The first unclosed element keeps its place; a real failure later still replaces it through
  // Fail.
  if (code_ == DomErrorCode::None) Fail(DomErrorCode::UnclosedElement);
}

DomElement Parser::Parse() {
  const DomElement top = DomElement::CreateTop("");
  open_ = top;
  while (!HasFailed() && at_ < text_.size()) ParseContent();
  // A declaration has no end tag as a rule: what follows it is its content.
  for (; !HasFailed() && !open_.GetParent().IsEmpty(); open_ = open_.GetParent()) {
    if (!open_.IsDeclaration()) NoteUnclosed();
  }
  return top;
}

// One text and the tag behind it.
void Parser::ParseContent() {
  const size_t end = text_.find('<', at_);
  // With no further tag there is nothing more to read; moving to the end stops the loop in Parse.
  if (end == npos) {
    at_ = text_.size();
    return;
  }
  std::string_view text = text_.substr(at_, end - at_);
  // Trimmed before decoding, so white space written as a reference, such as "&#32;", survives.
  if (DomGetOptions().dropWhitespace) text = Trimmed(text);
  std::string decoded;
  // Set before decoding, so a bad entity is reported at the tag behind its text.
  at_ = end;
  if (!Decode(text, decoded)) return Fail(DomErrorCode::BadEntity);
  if (!decoded.empty()) open_.AddText(decoded);

  // Looked up before Next, which consumes the opening but tells only that it was a raw one, not
  // which.
  const RawTags* const raw = RawTagsAt(text_.substr(at_));
  const Token token = Next();
  if (raw) return ParseRawSection(*raw);
  if (token == Token::EndTagOpen) return ParseEndTag();
  // The text here starts with "<", so only a start tag or a declaration is left.
  ParseStartTag(token == Token::DeclarationOpen);
}

void Parser::ParseRawSection(const RawTags& tags) {
  std::string_view closing = tags.closing;
  if (tags.opening == kDoctype) {
    // In <!DOCTYPE a [<!ELEMENT a ANY>]> a "<" comes before the first ">", so the end is "]>" and
    // not the inner ">". The closing that was found is stored with the section.
    const size_t first = text_.find_first_of("<>", at_);
    if (first != npos && text_[first] == '<') closing = "]>";  // it has declarations of its own
  }
  const size_t end = text_.find(closing, at_);
  if (end == npos) return Fail(DomErrorCode::UnclosedRawSection);
  open_.AddRawSection(std::string(text_.substr(at_, end - at_)), std::string(tags.opening), std::string(closing));
  at_ = end + closing.size();
}

void Parser::ParseStartTag(bool isDeclaration) {
  if (Next() != Token::Text) return Fail(DomErrorCode::MissingElementName);
  // Attached at once, before its attributes are read; it becomes the open element only when its
  // tag leaves room for content.
  DomElement element = open_.AddChild(std::string(token_), isDeclaration);

  // The "?" of a closing "?>" is no token of its own. In version=1.0?> it sticks to the value; in
  // version="1.0"?> it arrives as a name of its own, which becomes empty here and is not added.
  const auto dropQuestionMark = [isDeclaration](std::string_view text) {
    if (isDeclaration && text.ends_with('?')) text.remove_suffix(1);
    return text;
  };
  std::string_view name;  // waits for its value
  const auto addBareName = [&] {
    if (!name.empty()) element.AddAttribute(std::string(name), std::nullopt);
    name = {};
  };
  for (;;) {
    switch (Next()) {
      case Token::Text:
        // A second name shows that the one before has no value: in <a b c=1> b is added bare.
        addBareName();
        name = token_;
        break;
      case Token::Equals: {
        // An "=" without a name before it stands in as its own value, which the check below
        // refuses.
        const Token value = name.empty() ? Token::Equals : Next();
        if (value == Token::End) return open_ = element, void();
        if (value != Token::Text && value != Token::Quoted) return Fail(DomErrorCode::MalformedStartTag);
        // Done while the quotes are still on, so a "?" inside them stays part of the value.
        token_ = dropQuestionMark(token_);
        if (value == Token::Quoted) token_ = token_.substr(1, token_.size() - 2);
        AddAttribute(element, std::string(name), token_);
        if (HasFailed()) return;
        name = {};
        break;
      }
      case Token::TagClose:
        name = dropQuestionMark(name);
        addBareName();
        open_ = element;
        return;
      case Token::EmptyTagClose:
        name = dropQuestionMark(name);
        addBareName();
        // The open element stays as it was, so what follows goes to the parent.
        return;
      case Token::End:
        // The text ended inside the tag. Leaving the element open lets Parse note it as unclosed,
        // unless it is a declaration.
        open_ = element;
        return;
      default:
        return Fail(DomErrorCode::MalformedStartTag);
    }
  }
}

void Parser::AddAttribute(DomElement& element, const std::string& name, std::string_view value) {
  std::string decoded;
  if (!Decode(value, decoded)) return Fail(DomErrorCode::BadEntity);
  element.AddAttribute(name, decoded);
}

void Parser::ParseEndTag() {
  if (Next() != Token::Text) return Fail(DomErrorCode::MalformedEndTag);
  // A view into the whole text, so it stays valid when Next replaces the token.
  const std::string_view name = token_;
  if (Next() != Token::TagClose) return Fail(DomErrorCode::MalformedEndTag);

  // The tag of an outer element closes those within.
  for (; !SameName(open_.GetName(), name); open_ = open_.GetParent()) {
    if (open_.GetParent().IsEmpty()) return Fail(DomErrorCode::UnmatchedEndTag);
    NoteUnclosed();
  }
  open_ = open_.GetParent();
}

// A declaration holds what follows it, so that a file with many of them is as deep.
DomElement FindRoot(DomElement top, const std::string& name) {
  while (!name.empty() && !top.IsEmpty() && !top.IsNamed(name)) {
    DomElement next;
    for (const DomElement::Content& item : top.GetContent()) {
      const DomElement* const child = std::get_if<DomElement>(&item);
      if (!child || (!child->IsNamed(name) && !child->IsDeclaration())) continue;
      next = *child;
      break;
    }
    top = next;
  }
  return top;
}

void FindLineAndColumn(std::string_view text, size_t position, DomParseResult& result) {
  result.line = result.column = 1;
  for (size_t i = 0; i < position && i < text.size(); i += DomCharacterLength(text[i])) {
    if (text[i] == '\n') {
      ++result.line;
      result.column = 0;
    }
    ++result.column;
  }
}

// UTF-16 with the low byte first, as a text file or at least its first character shows it.
bool IsWideText(std::string_view bytes) {
  return bytes.starts_with("\xFF\xFE") || (bytes.size() > 1 && bytes[0] != 0 && bytes[1] == 0);
}

std::string NarrowText(std::string_view wide) {
  if (wide.starts_with("\xFF\xFE")) wide.remove_prefix(2);
  const auto unit = [wide](size_t i) {
    // The casts keep bytes from 0x80 on from turning negative where char is signed.
    return char32_t(static_cast<unsigned char>(wide[i]) | static_cast<unsigned char>(wide[i + 1]) << 8);
  };
  std::string narrow;
  // An odd last byte is ignored.
  for (size_t i = 0; i + 1 < wide.size(); i += 2) {
    char32_t character = unit(i);
    // Two units form one character beyond 0xFFFF: D83D DE00 gives 0x10000 + 0xF400 + 0x200 =
    // 0x1F600. A high surrogate too near the end to have a partner stays single and becomes "?"
    // below, like any character the encoding cannot hold.
    if (character >= 0xD800 && character < 0xDC00 && i + 3 < wide.size()) {
      i += 2;
      character = 0x10000 + ((character - 0xD800) << 10) + ((unit(i) - 0xDC00) & 0x3FF);
    }
    if (!AppendCharacter(character, narrow)) narrow += '?';
  }
  return narrow;
}

}  // namespace

DomElement DomParseString(const char* text, const std::string& rootTag, DomParseResult* result) {
  DomParseResult ignored;
  DomParseResult& answer = result ? *result : ignored;
  // Also resets line and column, so nothing from an earlier call remains in the caller's result.
  answer = {text ? DomErrorCode::None : DomErrorCode::NoText};
  if (!text) return {};

  Parser parser(text);
  DomElement top = parser.Parse();
  answer.code = parser.GetCode();
  if (answer.code != DomErrorCode::None) FindLineAndColumn(text, parser.GetErrorPosition(), answer);
  if (answer.code != DomErrorCode::None && answer.code != DomErrorCode::UnclosedElement) return {};

  // The nameless top is needed only to hold several things together. A lone element takes its
  // place, but a comment beside it keeps the top.
  if (top.GetContent().size() == 1 && top.ChildCount() == 1) top = top.GetChild(0);
  const DomElement root = FindRoot(top, rootTag);
  // Replaces a noted unclosed element as well, and sets the place back to 0.
  if (root.IsEmpty()) answer = {DomErrorCode::RootNotFound};
  return root;
}

DomElement DomParseFile(const std::string& path, const std::string& rootTag, DomParseResult* result) {
  const auto refuse = [result](DomErrorCode code) {
    if (result) *result = {code};
    return DomElement();
  };
  std::ifstream file;
  if (IsRegularFile(path)) file.open(path, std::ios::binary);
  if (!file.is_open()) return refuse(DomErrorCode::CannotOpenFile);
  std::string bytes(std::istreambuf_iterator<char>(file), {});
  if (bytes.empty()) return refuse(DomErrorCode::EmptyFile);

  if (DomGetOptions().detectWideText && IsWideText(bytes)) {
    bytes = NarrowText(bytes);
    // This happens for a file that holds nothing but its byte-order mark.
    if (bytes.empty()) return refuse(DomErrorCode::BadWideText);
  }
  const size_t start = bytes.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0;
  // Line and column are therefore counted in the narrowed text, from behind the byte-order mark.
  return DomParseString(bytes.c_str() + start, rootTag, result);
}

DomEncoding DomGuessEncoding(std::string_view bytes, bool useDeclaration) {
  constexpr size_t kFewestBytes = 25, kBytesWithDeclaration = 200;
  if (bytes.size() < kFewestBytes || (DomGetOptions().detectWideText && IsWideText(bytes))) return DomEncoding::Unknown;
  if (bytes.starts_with(kByteOrderMark)) return DomEncoding::Utf8;

  // Only the part before the first zero byte is judged, as DomParseString would read no further.
  bytes = bytes.substr(0, bytes.find('\0'));
  DomEncoding guess = DomEncoding::Utf8;
  for (size_t i = 0; i < bytes.size() && guess == DomEncoding::Utf8;) {
    // Each lead byte claims its following bytes, which must have the form 10xxxxxx. 0xE9 followed
    // by a blank breaks this and means a single-byte text. A character cut off at the end is
    // accepted.
    const size_t end = std::min(i + Utf8CharacterLength(bytes[i]), bytes.size());
    while (++i < end) {
      if ((bytes[i] & 0xC0) != 0x80) guess = DomEncoding::SingleByte;
    }
  }
  if (!useDeclaration) return guess;

  // From here on, a declaration that is absent, incomplete or beyond these bytes leaves the guess
  // from the bytes standing.
  const std::string_view head = bytes.substr(0, kBytesWithDeclaration);
  size_t at = head.find("encoding");
  if (at == npos) return guess;
  at = head.find_first_not_of(kWhitespace, at + std::string_view("encoding").size());
  if (at == npos || head[at] != '=') return guess;
  at = head.find_first_not_of(kWhitespace, at + 1);
  if (at == npos || (head[at] != '"' && head[at] != '\'')) return guess;
  const size_t end = head.find(head[at], at + 1);
  if (end == npos) return guess;

  const std::string_view name = Trimmed(head.substr(at + 1, end - at - 1));
  for (const char* utf8 : {"utf-8", "utf8"}) {
    // A declaration of UTF-8 that the bytes contradict leaves nothing to rely on.
    if (SameName(utf8, name)) return guess == DomEncoding::Utf8 ? guess : DomEncoding::Unknown;
  }
  for (const char* shiftJis : {"shiftjis", "shift-jis", "sjis"}) {
    if (SameName(shiftJis, name)) return DomEncoding::ShiftJis;
  }
  // Any other name outweighs the bytes, even if they would pass as UTF-8, as plain ASCII does.
  return DomEncoding::SingleByte;
}

}  // namespace VOVERAD019
