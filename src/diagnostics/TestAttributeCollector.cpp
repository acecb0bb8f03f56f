#include "diagnostics/TestAttributeCollector.h"

#include <algorithm>

namespace VOVERAD019 {

TestAttributeCollector* TestAttributeCollector::collector_ = nullptr;

TestAttributeCollector::TestAttributeCollector(const std::string& testName, const std::string& testLocation)
    : testName_(testName), testLocation_(testLocation) {}

TestAttributeCollector* TestAttributeCollector::GetOrMakeTestAttributeCollector(const std::string& testName,
                                                                                const std::string& testLocation) {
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
  InsertTestAttribute("TestAttributeCollectorLifetime", lifetime.count());
  SaveToFile();
  collector_ = nullptr;
  delete this;
}

void TestAttributeCollector::InsertListTestAttribute(const std::string& label, const std::string& text) {
  Value& value = attributes_[label];
  List texts = std::holds_alternative<List>(value) ? std::get<List>(value) : List();
  if (std::find(texts.begin(), texts.end(), text) == texts.end()) texts.push_back(text);
  value = texts;
}

int TestAttributeCollector::IncrementTestAttribute(const std::string& label) {
  int* const count = std::get_if<int>(&attributes_.try_emplace(label, 0).first->second);
  return count ? ++*count : 0;
}

double TestAttributeCollector::IncrementTestAttribute(const std::string& label, double amount) {
  double* const sum = std::get_if<double>(&attributes_.try_emplace(label, 0.0).first->second);
  return sum ? *sum += amount : 0;
}

}  // namespace VOVERAD019
