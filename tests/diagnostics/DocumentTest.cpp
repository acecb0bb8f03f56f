/*
 * Parses short XML texts into trees, writes them back and compares the outcome with literal
 * strings, bytes and error codes. Cases about text go through memory, while those about appending
 * and wide characters use a file that the fixture names and removes afterwards. The options are
 * shared by the whole process, so a case that changes them relies on the fixture's constructor to
 * set them anew for the next one. A fault is told through an optional result beside the returned
 * tree, and base64 and the guessing of encodings are tried on plain strings without a tree.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "diagnostics/DomDocument.h"
#include "support/Files.h"

using namespace VOVERAD019;

namespace {

// Options hold for the process: each test starts from the ones that files are read with.
class Document : public testing::Test {
 protected:
  Document() { DomSetOptions(DomEncoding::Utf8, true, false); }
  ~Document() override { std::filesystem::remove(file); }

  void WriteBytes(const std::string& bytes) const { std::ofstream(file, std::ios::binary) << bytes; }
  std::string ReadBytes() const {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
  }

  const std::string file = TestFilePath("document-test.xml");
};

TEST_F(Document, IsReadAndWrittenBackUnchanged) {
  const char* const texts[] = {
      "<r/>",
      "<r a=\"1\" bare b=\"&lt;&quot;&amp;\"/>",
      "<r>\n  <a>t &gt; u</a>\n  <!-- <b> --><b/>\n</r>",
      "<r><![CDATA[a < b]]>\xC3\xA9</r>",
  };
  for (const char* text : texts) EXPECT_EQ(text, DomToString(DomParseString(text, ""), false));
}

TEST_F(Document, FaultsAreToldWithTheirPlace) {
  // Lines and columns count from 1 and name the place where reading stopped, just behind what was
  // at fault. In "<a><></a>" the empty tag fills columns 4 and 5, so column 6 is told. Of these
  // faults only the unclosed element still yields a tree, and a null text has no place at all.
  const struct {
    const char* text;
    DomErrorCode code;
    int line, column;
    bool hasTree;
  } cases[] = {
      {"<a>\n<b></a>", DomErrorCode::UnclosedElement, 2, 8, true},
      {"<a><b/>", DomErrorCode::UnclosedElement, 1, 8, true},
      {"<a></b>", DomErrorCode::UnmatchedEndTag, 1, 8, false},
      {"<a/></a>", DomErrorCode::UnmatchedEndTag, 1, 9, false},
      {"<a><></a>", DomErrorCode::MissingElementName, 1, 6, false},
      {"<a b==\"1\"/>", DomErrorCode::MalformedStartTag, 1, 7, false},
      {"<a></a b>", DomErrorCode::MalformedEndTag, 1, 9, false},
      {"<a><!-- </a>", DomErrorCode::UnclosedRawSection, 1, 8, false},
      {"<a>&nbsp;</a>", DomErrorCode::BadEntity, 1, 10, false},
      {"<a b=\"&#x4G;\"/>", DomErrorCode::BadEntity, 1, 14, false},
      {nullptr, DomErrorCode::NoText, 0, 0, false},
  };
  for (const auto& c : cases) {
    DomParseResult result;
    const DomElement tree = DomParseString(c.text, "", &result);
    EXPECT_EQ(c.code, result.code) << c.text;
    EXPECT_EQ(c.hasTree, !tree.IsEmpty()) << c.text;
    EXPECT_EQ(c.line, result.line) << c.text;
    EXPECT_EQ(c.column, result.column) << c.text;
  }
}

TEST_F(Document, EntitiesReadInAnyCaseAndByNumber) {
  const DomElement element = DomParseString("<a>&AMP;&#65;&#x41;&apos;</a>", "a");
  ASSERT_TRUE(element.GetText(0));
  EXPECT_EQ("&AA'", *element.GetText(0));

  // A character that ASCII lacks is one of the text's encoding.
  const char* const text = "<a b='&#233;&#x20AC;&#x1F600;'/>";
  EXPECT_EQ("\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", *DomParseString(text, "a").GetAttribute("b"));
  DomSetOptions(DomEncoding::SingleByte, true, false);
  // The single-byte encoding has no room for U+20AC or U+1F600, so the parse as a whole gives
  // nothing. Character 233 on its own fits and becomes the one byte E9.
  EXPECT_TRUE(DomParseString(text, "a").IsEmpty());
  EXPECT_EQ("\xE9", *DomParseString("<a>&#233;</a>", "a").GetText(0));
}

TEST_F(Document, TheRootIsFoundBelowTheDeclaration) {
  // The inner declaration holds a ">" of its own, so the DOCTYPE must not end at the first one.
  // Root and attribute are asked for in the other letter case.
  const char* const text = "<?xml version=\"1.0\"?>\n<!DOCTYPE r [<!ENTITY x \"y\">]>\n<r a='1'/>";
  const DomElement root = DomParseString(text, "R");
  ASSERT_TRUE(root.GetAttribute("A"));
  EXPECT_EQ("1", *root.GetAttribute("A"));

  DomParseResult result;
  EXPECT_TRUE(DomParseString(text, "other", &result).IsEmpty());
  EXPECT_EQ(DomErrorCode::RootNotFound, result.code);
}

TEST_F(Document, NestsAsDeepAsAFileLikes) {
  // The depth is far beyond what one stack frame for each level would allow, both in reading the
  // tree and in releasing it.
  constexpr int kDepth = 100000;
  std::string text;
  for (int i = 0; i < kDepth; ++i) text += "<a>";
  for (int i = 0; i < kDepth; ++i) text += "</a>";
  DomParseResult result;
  EXPECT_FALSE(DomParseString(text.c_str(), "a", &result).IsEmpty());
  EXPECT_EQ(DomErrorCode::None, result.code);

  std::string declarations;  // each holds the next
  for (int i = 0; i < 2 * kDepth; ++i) declarations += "<?x?>";
  EXPECT_FALSE(DomParseString((declarations + "<a/>").c_str(), "a", &result).IsEmpty());
}

TEST_F(Document, IsIndentedOnlyWhenWhiteSpaceMeansNothing) {
  const char* const text = "<a>  <b>t</b> </a>";
  EXPECT_EQ(text, DomToString(DomParseString(text, ""), true));
  // With the last option set, text made up of white space is dropped on reading. That is what
  // allows the writer to add line breaks and tabs, which in the first half would have changed the
  // content.
  DomSetOptions(DomEncoding::Utf8, true, true);
  EXPECT_EQ("<a>\n\t<b>\n\t\tt\n\t</b>\n</a>\n", DomToString(DomParseString(text, ""), true));
}

TEST_F(Document, AppendingToAFileAddsNoHead) {
  const DomElement element = DomParseString("<a/>", "");
  const std::string head = "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
  EXPECT_EQ(DomErrorCode::None, DomWriteFile(element, file, "utf-8", false, true));
  EXPECT_EQ(head + "<a/>", ReadBytes());
  // The file now has content, so the second write adds just a blank line and the element, without
  // byte order mark or declaration.
  EXPECT_EQ(DomErrorCode::None, DomWriteFile(element, file, "utf-8", false, true));
  EXPECT_EQ(head + "<a/>\n\n<a/>", ReadBytes());
  EXPECT_EQ(DomErrorCode::CannotOpenOutput, DomWriteFile(element, "/no/such/folder/a.xml", "", false, false));
}

TEST_F(Document, FilesMayBeWide) {
  // The length is given because the text holds zero bytes, at which a plain literal would end: two
  // bytes of mark and eight characters of two bytes make 18.
  WriteBytes(std::string("\xFF\xFE<\0a\0>\0\xE9\0<\0/\0a\0>\0", 18));
  const DomElement element = DomParseFile(file, "a");
  ASSERT_TRUE(element.GetText(0));
  EXPECT_EQ("\xC3\xA9", *element.GetText(0));

  WriteBytes("");
  DomParseResult result;
  EXPECT_TRUE(DomParseFile(file, "a", &result).IsEmpty());
  EXPECT_EQ(DomErrorCode::EmptyFile, result.code);
}

TEST_F(Document, TheEncodingIsGuessedFromTheBytesAndTheDeclaration) {
  // Padding makes the samples long enough to judge, since the bare "<a/>" is answered with
  // Unknown. The last sample declares UTF-8 but holds E9 before a "t", which is no valid sequence,
  // so the contradiction is Unknown too.
  const std::string filler(30, ' ');
  const struct {
    std::string bytes;
    DomEncoding expected;
  } cases[] = {
      {"<a/>", DomEncoding::Unknown},
      {"<a/>" + filler, DomEncoding::Utf8},
      {"\xE9t\xE9" + filler, DomEncoding::SingleByte},
      {"<?xml encoding = 'SJIS'?>" + filler, DomEncoding::ShiftJis},
      {"<?xml encoding=\"latin1\"?>" + filler, DomEncoding::SingleByte},
      {"<?xml encoding=\"UTF-8\"?>\xE9t" + filler, DomEncoding::Unknown},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, DomGuessEncoding(c.bytes, true)) << c.bytes;
}

TEST_F(Document, BytesTravelAsBase64) {
  std::string bytes;
  // Lengths from 0 to 299 meet each remainder of a division by three. As 7 and 256 share no
  // factor, the first 256 bytes added are all different, zero included.
  for (int i = 0; i < 300; ++i) {
    DomErrorCode code;
    EXPECT_EQ(bytes, DomBase64Decode(DomBase64Encode(bytes, true), &code));
    EXPECT_EQ(DomErrorCode::None, code);
    bytes += char(i * 7);
  }
  EXPECT_EQ("Zm8=", DomBase64Encode("fo", true));
  // 54 bytes are 18 groups of three and give 72 digits, so the expected 73 has one character
  // beyond them. The loop above shows that decoding passes over it.
  EXPECT_EQ(73u, DomBase64Encode(std::string(54, 'a'), true).size());

  DomErrorCode code;
  EXPECT_EQ("", DomBase64Decode("Zm9v*mFy", &code));
  EXPECT_EQ(DomErrorCode::Base64IllegalCharacter, code);
  // Missing padding still yields the bytes that could be read, unlike an illegal character, so a
  // caller has to look at the code and not at the text alone.
  EXPECT_EQ("fo", DomBase64Decode("Zm8", &code));
  EXPECT_EQ(DomErrorCode::Base64Incomplete, code);
}

}  // namespace
