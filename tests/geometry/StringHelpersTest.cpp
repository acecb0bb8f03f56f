/*
 * Pins down the edge cases of the string helpers: null and empty input, truncation, and what
 * splitting leaves behind. FormatString and IntListToString replace the text they are given and
 * also return it, whereas SplitString appends to its vector.
 */
#include "common/StringHelpers.h"

#include <gtest/gtest.h>

namespace VOVERAD019 {
namespace {

TEST(StringHelpers, NullEqualsNothing) {
  EXPECT_FALSE(StringsEqual(nullptr, nullptr));
  EXPECT_TRUE(StringsEqual("", ""));
  EXPECT_FALSE(StringsEqual("Plane", "PLANE"));
  EXPECT_TRUE(StringsEqualNoCase("Plane", "PLANE"));
  EXPECT_FALSE(StringsEqualNoCase("Plane", nullptr));
  EXPECT_TRUE(StringsEqualNoCaseN("Planar", "PLANE", 4));
  // The first four letters agree apart from case; the fifth pair, a and E, does not.
  EXPECT_FALSE(StringsEqualNoCaseN("Planar", "PLANE", 5));
}

TEST(StringHelpers, LongTextsAreCut) {
  std::string text;
  // The full result would have 3001 characters; only the first 2047 are kept.
  EXPECT_EQ(2047u, FormatString(text, "%s!", std::string(3000, 'x').c_str()).size());
  EXPECT_EQ("3 and 0.5", FormatString(text, "%d and %g", 3, 0.5));
  // The output may be among the arguments.
  EXPECT_EQ("<3 and 0.5>", FormatString(text, "<%s>", text.c_str()));
}

// The directory keeps its separator. A forward slash takes precedence over a backslash, which then
// stays in the name. The last dot starts the extension unless it also starts the name, and a path
// without a separator yields three empty parts.
TEST(StringHelpers, PathsFallApart) {
  const struct {
    const char *path, *directory, *name, *extension;
  } cases[] = {
      {"C:\\data\\part.x_t", "C:\\data\\", "part", ".x_t"},
      {"a/b\\c.txt", "a/", "b\\c", ".txt"},
      {"dir/.hidden", "dir/", ".hidden", ""},
      {"a.b/c", "a.b/", "c", ""},
      {"a/b.c.d", "a/", "b.c", ".d"},
      {"dir/", "dir/", "", ""},
      {"part.x_t", "", "", ""},
  };
  for (const auto& c : cases) {
    std::string directory, name, extension;
    SplitPath(c.path, &directory, &name, &extension);
    EXPECT_EQ(c.directory, directory) << c.path;
    EXPECT_EQ(c.name, name) << c.path;
    EXPECT_EQ(c.extension, extension) << c.path;
  }
}

TEST(StringHelpers, TextsFallApartAtDelimiters) {
  using Pieces = std::vector<std::string>;
  const struct {
    const char *text, *delimiter;
    bool keepEmpty;
    Pieces expected;
  } cases[] = {
      {"a,,b", ",", false, {"a", "b"}},
      {"a,,b", ",", true, {"a", "", "b"}},
      {"ab", ",", false, {"ab"}},
      {"a::b::", "::", true, {"a", "b", ""}},
      {"", ",", true, {}},
      {"ab", "", true, {}},
  };
  for (const auto& c : cases) {
    // The existing entry shows that pieces are appended and that the returned number is the size
    // of the whole vector.
    Pieces pieces = {"before"};
    EXPECT_EQ(c.expected.size() + 1, SplitString(c.text, c.delimiter, pieces, c.keepEmpty)) << c.text;
    pieces.erase(pieces.begin());
    EXPECT_EQ(c.expected, pieces) << c.text;
  }
}

TEST(StringHelpers, ListsOfIntegers) {
  std::string text = "old";
  // The old text has to vanish. The bracket string supplies the opening and closing characters,
  // and a space follows each separator.
  EXPECT_EQ("[1, 2, -3]", IntListToString(text, {1, 2, -3}, "[]", ','));
  EXPECT_EQ("[]", IntListToString(text, {}, "[]", ','));
  EXPECT_EQ("1; 2", IntListToString(text, {1, 2}, "", ';'));
  EXPECT_EQ("1e-12", DoubleToString(1e-12));
}

}  // namespace
}  // namespace VOVERAD019
