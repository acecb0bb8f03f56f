/*
 * Gathers labelled values during a named test and writes them as one XML file when the last user
 * releases the collector. A static pointer holds the single instance, which counts its users and
 * deletes itself. SaveToFile lets WriteTestData lay out the document, where ValueText gives each
 * kind of value its type name and text.
 */
#include "diagnostics/TestAttributeCollector.h"

#include <algorithm>

#include "common/StringHelpers.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/StaticData.h"
#include "os/System.h"

namespace VOVERAD019 {

TestAttributeCollector* TestAttributeCollector::collector_ = nullptr;

TestAttributeCollector::TestAttributeCollector(const std::string& testName, const std::string& testLocation)
    : testName_(testName), testLocation_(testLocation) {}

TestAttributeCollector* TestAttributeCollector::GetOrMakeTestAttributeCollector(const std::string& testName,
                                                                                const std::string& testLocation) {
  // An existing collector is shared whatever name is passed, even an empty one. A new one starts
  // with users_ at 1, so only later callers are counted up; each call that returned a collector
  // needs one Release.
  if (collector_) {
    ++collector_->users_;
  } else if (!testName.empty()) {
    collector_ = new TestAttributeCollector(testName, testLocation);
  }
  return collector_;
}

void TestAttributeCollector::Release() {
  if (--users_ > 0) return;
  const std::chrono::duration<double> lifetime = std::chrono::steady_clock::now() - start_;
  // The lifetime has to be entered before saving to appear in the file, and the static pointer is
  // cleared before the object goes, so that Get can't return a deleted collector.
  InsertTestAttribute("TestAttributeCollectorLifetime", lifetime.count());
  SaveToFile();
  collector_ = nullptr;
  delete this;
}

void TestAttributeCollector::InsertListTestAttribute(const std::string& label, const std::string& text) {
  Value& value = attributes_[label];
  // A new label starts as false, the variant's first alternative, and a value of another kind is
  // replaced by a list, whereas the increments below leave it alone.
  List texts = std::holds_alternative<List>(value) ? std::get<List>(value) : List();
  if (std::find(texts.begin(), texts.end(), text) == texts.end()) texts.push_back(text);
  value = texts;
}

int TestAttributeCollector::IncrementTestAttribute(const std::string& label) {
  // try_emplace adds the zero only for a new label, so the first call answers 1.
  int* const count = std::get_if<int>(&attributes_.try_emplace(label, 0).first->second);
  return count ? ++*count : 0;
}

double TestAttributeCollector::IncrementTestAttribute(const std::string& label, double amount) {
  double* const sum = std::get_if<double>(&attributes_.try_emplace(label, 0.0).first->second);
  return sum ? *sum += amount : 0;
}

namespace {

// The name of a value's type in the file, and its text.
struct ValueText {
  std::string type, text;

  explicit ValueText(bool value) : type("bool"), text(BoolToString(value)) {}
  explicit ValueText(int value) : type("int"), text(IntToString(value)) {}
  explicit ValueText(const std::string& value) : type("String"), text(value) {}
  explicit ValueText(double value) : type("double"), text(DoubleToString(value)) {}
  explicit ValueText(const TestAttributeCollector::List& values) : type("list") {
    // Comparing addresses rather than texts finds the first entry: "a" and "b" become "a,b".
    for (const std::string& value : values) text += (&value == &values.front() ? "" : ",") + value;
  }
};

}  // namespace

void TestAttributeCollector::WriteTestData(SnapshotXMLIO& io) const {
  io.Clear();
  io.BeginElement("TestData");
  std::string product, version;
  GetFileVersionString(product, version);
  io.DoIO("TestName", testName_.c_str());
  io.DoIO("Location", testLocation_.c_str());
  io.DoIO("Build", GetBuildType());
  io.DoIO("SVNRevision", "31938");
  io.DoIO("Version", version.c_str());

  const auto write = [&io](const std::string& label, const ValueText& value) {
    io.BeginElement("Attribute");
    io.DoIO("Label", label.c_str());
    io.DoIO("DataType", value.type.c_str());
    io.DoIO(value.text.c_str());
    io.EndElement(false, true);
  };
  // The outcome lies in the label; the value is true either way.
  write(QOR::StaticData::GetCurrentTestIsPassing() ? "Passing" : "Failing", ValueText(true));
  for (const auto& [label, value] : attributes_) {
    write(label, std::visit([](const auto& held) { return ValueText(held); }, value));
  }
  io.AddNewline();
  io.EndElement(false, false);
  io.AddNewline();
}

// The harness gets no second word: a file that can't be written is not reported.
void TestAttributeCollector::SaveToFile() const {
  SnapshotXMLIO io("QORTestAttributeData", false, true);
  WriteTestData(io);
  const std::string file = QOR::StaticData::GetTestAttributeExportFilename();
  io.SaveToFile(file.empty() ? "QOR_TestAttributes.xml" : file, true);
}

}  // namespace VOVERAD019
