#pragma once

#include <chrono>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace VOVERAD019 {

class SnapshotXMLIO;

// Counts, times, flags and texts that characterise a run under the host's test harness. Interactions made during a
// named test share the one collector; the last to go writes the file and ends it.
class TestAttributeCollector {
 public:
  using List = std::vector<std::string>;
  using Value = std::variant<bool, int, std::string, double, List>;

  // Null outside a named test.
  static TestAttributeCollector* Get() { return collector_; }
  static TestAttributeCollector* GetOrMakeTestAttributeCollector(const std::string& testName,
                                                                 const std::string& testLocation);
  void Release();

  int GetRegisteredUsers() const { return users_; }
  const std::string& GetTestName() const { return testName_; }
  const std::string& GetTestLocation() const { return testLocation_; }
  const std::map<std::string, Value>& TestGetDataObjects() const { return attributes_; }

  void InsertTestAttribute(const std::string& label, const Value& value) { attributes_[label] = value; }
  void InsertListTestAttribute(const std::string& label, const std::string& text);  // each text once
  // A label that holds something else stays as it is and answers 0.
  int IncrementTestAttribute(const std::string& label);
  double IncrementTestAttribute(const std::string& label, double amount);

  void WriteTestData(SnapshotXMLIO& io) const;

 private:
  TestAttributeCollector(const std::string& testName, const std::string& testLocation);

  void SaveToFile() const;

  static TestAttributeCollector* collector_;

  int users_ = 1;
  std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
  std::map<std::string, Value> attributes_;
  std::string testName_;
  std::string testLocation_;
};

}  // namespace VOVERAD019
