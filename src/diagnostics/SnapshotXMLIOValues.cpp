/*
 * Turns text, numbers, flags, vectors, matrices and enum names into XML attributes or element text
 * and back. The typed overloads convert to or from a string and end in ReadText or WriteText,
 * which alone touch the current element here. Reading is lenient: absent or unparsable text yields
 * a default, and the result mostly says whether there was an element to read from. Only numbers
 * that aren't finite are reported as errors.
 */
#include <algorithm>
#include <charconv>
#include <cmath>
#include <locale>
#include <sstream>

#include "adaptors/toolkit/ToolkitSession.h"
#include "common/StringHelpers.h"
#include "diagnostics/DomText.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

namespace {

std::string NumberText(double value, int precision) {
  // to_chars ignores the locale, so the decimal sign is a point everywhere. The precision counts
  // significant digits: 1234567 with 3 becomes "1.23e+06".
  char text[64];
  const auto end = std::to_chars(text, std::end(text), value, std::chars_format::general, precision).ptr;
  return {text, end};
}

// The limit that a number lies beyond, or 0 for one too small to tell.
template <class Number>
Number NearestNumber(std::string_view text) {
  std::istringstream stream{std::string(text)};
  stream.imbue(std::locale::classic());
  Number number = 0;
  // Where from_chars only reports a range error, the stream stores the nearest limit:
  // "99999999999" read as an int gives 2147483647.
  stream >> number;
  return number;
}

// The number at the start of the text, 0 when there is none; the text then starts behind it. Also the largest number is
// written rounded up.
template <class Number>
Number TakeNumber(std::string_view& text) {
  // from_chars accepts neither leading blanks nor a plus sign, so both are removed first. For
  // blank text the search gives npos, which min turns into the size, since substr would throw
  // beyond it.
  text = text.substr(std::min(text.find_first_not_of("\t\n\v\f\r "), text.size()));
  if (text.starts_with('+')) text.remove_prefix(1);
  Number number = 0;
  const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
  // When nothing can be parsed, read.ptr stays at the start, so nothing is taken and the text
  // doesn't advance. After a range error it stands behind the whole numeral, which is what
  // NearestNumber needs.
  const std::string_view taken = text.substr(0, size_t(read.ptr - text.data()));
  text.remove_prefix(taken.size());
  return read.ec == std::errc::result_out_of_range ? NearestNumber<Number>(taken) : number;
}

template <class Number>
Number ReadNumber(std::string_view text) {
  return TakeNumber<Number>(text);
}

bool ReadBool(const std::string& text, bool missing) {
  // Text other than "true", in whatever case, counts as false, "1" included; only empty text gives
  // the default.
  return text.empty() ? missing : StringsEqualNoCase(text.c_str(), "true");
}

}  // namespace

// Every value passes through these two. Without a name it is the element's text.

bool SnapshotXMLIO::ReadText(const char* name, std::string& text) const {
  const std::string* const found = name ? current_.GetAttribute(name) : current_.GetText(0);
  // A missing attribute and an empty one look alike to the callers, and both succeed as long as
  // there is a current element. Only element text is trimmed; attributes keep their blanks.
  text = !found ? "" : name ? *found : std::string(Trimmed(*found));
  return !current_.IsEmpty();
}

bool SnapshotXMLIO::WriteText(const char* name, const std::string& text) {
  if (current_.IsEmpty()) return false;
  // An empty value leaves no trace in the file and still counts as written, because ReadText gives
  // empty text for what is missing.
  if (text.empty()) return true;
  if (name) {
    current_.AddAttribute(name, text);
  } else {
    current_.AddText(text);
  }
  return true;
}

// Nothing of ours is written so, and no geometry can be made of it.
bool SnapshotXMLIO::CheckIsFinite(double value) {
  // from_chars also understands "inf" and "nan", so such values can arrive from a file.
  // Overflowing numerals don't end here, as they were already brought to the largest finite
  // number.
  if (std::isfinite(value)) return true;
  SetError(0, SnapshotXMLErrorCode::UnreadableText);
  return false;
}

bool SnapshotXMLIO::DoIO(const char* name, std::string& value) {
  if (!isReading_) return WriteText(name, value);
  if (!ReadText(name, value)) return false;
  if (name && value == "Version_09_00") value = "Version_10_00";  // there never was a ninth
  return true;
}

bool SnapshotXMLIO::DoIO(const char* name, const char* value) {
  // Constant text has nowhere to put what is read, so this overload fails when reading. Null is
  // treated as empty text.
  return !isReading_ && WriteText(name, value ? value : "");
}

bool SnapshotXMLIO::DoIO(const char* name, int& value) {
  if (!isReading_) return WriteText(name, std::to_string(value));
  std::string text;
  const bool isDone = ReadText(name, text);
  value = ReadNumber<int>(text);
  return isDone;
}

bool SnapshotXMLIO::DoIO(const char* name, double& value, int precision) { return DoIO(name, value, 0.0, precision); }

bool SnapshotXMLIO::DoIO(const char* name, double& value, double missing, int precision) {
  if (!isReading_) return WriteText(name, NumberText(value, precision));
  std::string text;
  const bool isDone = ReadText(name, text);
  // The default stands in for empty text only. With a default of 1, "" gives 1 but "abc" gives 0.
  value = text.empty() ? missing : ReadNumber<double>(text);
  return isDone && CheckIsFinite(value);
}

bool SnapshotXMLIO::DoIO(const char* name, bool& value, bool missing) {
  if (!isReading_) return WriteText(name, value ? "true" : "false");
  std::string text;
  const bool isDone = ReadText(name, text);
  value = ReadBool(text, missing);
  return isDone;
}

bool SnapshotXMLIO::DoIO(std::string& value) { return DoIO(nullptr, value); }
bool SnapshotXMLIO::DoIO(const char* value) { return DoIO(nullptr, value); }

// Numbers in one text, a space between two.
bool SnapshotXMLIO::DoIONumbers(double* values, int count, const char* name) {
  std::string text;
  if (!isReading_) {
    // The inner += yields the text itself, to which the number is then appended: 1, 0 and 2.5
    // become "1 0 2.5".
    for (int i = 0; i < count; ++i) (text += i > 0 ? " " : "") += NumberText(values[i], kPrecision);
    return WriteText(name, text);
  }
  const bool isDone = ReadText(name, text);
  std::string_view rest = text;
  // Each call shortens the rest by the number it took, so the next one goes on behind it. Values
  // that the text lacks become 0: "4 5" read as three numbers gives 4, 5, 0.
  for (int i = 0; i < count; ++i) values[i] = TakeNumber<double>(rest);
  return isDone && std::all_of(values, values + count, [this](double value) { return CheckIsFinite(value); });
}

bool SnapshotXMLIO::DoIO(double* values, int count, const char* name, bool asElement) {
  if (!asElement) return DoIONumbers(values, count, name);
  if (isReading_) std::fill_n(values, count, 0.0);
  const SnapshotXMLElementScope element(*this, name);
  // When reading, an absent element is no error: the values keep the zeros set above. When
  // writing, the element must open.
  return element ? DoIONumbers(values, count, nullptr) : isReading_ && !current_.IsEmpty();
}

bool SnapshotXMLIO::DoIO(Vec& value, const char* name, bool asElement) {
  double numbers[] = {value.x, value.y, value.z};
  const bool isDone = DoIO(numbers, 3, name, asElement);
  if (isReading_) value = {numbers[0], numbers[1], numbers[2]};
  return isDone;
}

bool SnapshotXMLIO::DoIO(Dir& value, const char* name, bool asElement) {
  Vec vector = value;
  const bool isDone = DoIO(vector, name, asElement);
  if (isReading_) value = Dir(vector);
  return isDone;
}

// The kernel's matrix, column by column.
bool SnapshotXMLIO::DoIO(Xform& value, bool asElement) {
  const auto transpose = [](const KernelMatrix& matrix) {
    KernelMatrix transposed;
    // Swaps rows and columns: index 1 takes from 4 and index 4 from 1. Doing it twice restores the
    // matrix, so one function serves both directions.
    for (int i = 0; i < 16; ++i) transposed[i] = matrix[i % 4 * 4 + i / 4];
    return transposed;
  };
  KernelMatrix columns = transpose(value.ToKernelTransform());
  const bool isDone = DoIO(columns.data(), 16, asElement ? "Transform" : nullptr, asElement);
  // Absent or empty text reads as sixteen zeros, which can't be a valid transform, so it stands
  // for the identity.
  const bool isMissing = columns == KernelMatrix{};
  if (isReading_) value = isMissing ? Xform::Identity() : Xform(transpose(columns));
  return isDone;
}

bool SnapshotXMLIO::DoIOEnumValue(const char* name, int& value, const QOR::EnumTable& names, bool* wasEmpty) {
  std::string text = isReading_ ? "" : names.NameOf(value);
  // On failure the value and wasEmpty are left as they were. When reading, empty text is still
  // looked up, and wasEmpty lets the caller tell it from a written name.
  if (!DoIO(name, text)) return false;
  if (!isReading_) return true;
  if (wasEmpty) *wasEmpty = text.empty();
  value = names.ValueOf(text.c_str());
  return true;
}

bool SnapshotXMLIO::DoIOEntityClass(const char* name, int& kernelClass, bool* wasEmpty) {
  return DoIOEnumValue(name, kernelClass, GetBXClassNames(), wasEmpty);
}

bool SnapshotXMLIO::DoIOIntegerList(const char* name, std::vector<int>& values) {
  return DoIOList(name, values, [this](int& value) { return DoIO("element", value); });
}

bool SnapshotXMLIO::DoIODoubleArray(const char* name, std::vector<double>& values) {
  return DoIOList(name, values, [this](double& value) { return DoIO("element", value); });
}

bool SnapshotXMLIO::DoIOIntArray(const char* listName, const char* name, const char* attribute,
                                 std::vector<int>& values) {
  const SnapshotXMLElementScope list(*this, listName);
  // The entries lie inside an enclosing element here, unlike in DoIOIntegerList. If that can't be
  // entered, the values aren't touched.
  return list && DoIOList(name, values, [this, attribute](int& value) { return DoIO(attribute, value); });
}

bool SnapshotXMLIO::DoIORealArray(const char* listName, const char* name, const char* attribute,
                                  std::vector<double>& values) {
  const SnapshotXMLElementScope list(*this, listName);
  return list && DoIOList(name, values, [this, attribute](double& value) { return DoIO(attribute, value); });
}

}  // namespace VOVERAD019
