/*
 * Gives random tests their choices and the checks that must hold after any of them. All choices
 * draw from one public generator, so seeding it repeats them as long as the model offers the same
 * lists. An empty list yields 0, which callers may pass on as a tag.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

#include "host/Array.h"
#include "host/EnumNames.h"
#include "host/Host.h"
#include "host/slots/Debug.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "support/Files.h"

inline int NumberFrom(const char* variable, int otherwise) {
  const char* const text = std::getenv(variable);
  return text ? std::atoi(text) : otherwise;
}

inline int CountFailures() {
  return testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count();
}

// A host that does something at random, and what must hold whatever it does.
class RandomChoices {
 public:
  RandomChoices(QOR::Host& host, QOR::InteractionHandle& part) : host_(host), part_(part) {}

  // Answers 0 to count - 1, so count must be above zero.
  int Any(int count) { return static_cast<int>(random() % count); }
  int AnyOf(const std::vector<int>& list) { return list.empty() ? 0 : list[Any(static_cast<int>(list.size()))]; }
  // Leaves out the interaction itself, so that a caller can destroy whatever it draws from here.
  std::vector<int> All(QOR::ObjectType type = QOR::ObjectTypeUnknown) {
    QOR::Array<int> made;
    part_.Call(QOR::slot::GetAllTaggedEntities, &made);
    std::vector<int> all;
    for (const int object : made) {
      if (object == part_.Tag()) continue;
      if (type == QOR::ObjectTypeUnknown || part_.Call(QOR::slot::GetObjectType, object) == type) all.push_back(object);
    }
    return all;
  }
  int AnyReference() { return AnyOf(All(QOR::ObjectTypeReference)); }

  void ExpectSound() {
    QOR::Array<int> invalid;
    EXPECT_TRUE(part_.Call(QOR::slot::DebugCheckValidity, part_.Tag(), &invalid, nullptr));
    for (const int one : invalid) {
      ADD_FAILURE() << "invalid " << QOR::EnumToName(part_.Call(QOR::slot::GetObjectType, one));
    }
  }
  void ExpectSameInFile() {
    const std::string file = TestFilePath("RandomChoices.xml");
    part_.Call(QOR::slot::DebugSaveToFile, file.c_str());
    EXPECT_EQ(QOR::ResultTypeSuccess, part_.Result());
    const int read = part_.Call(QOR::slot::DebugCreateFromFile, QOR::kNewestVersion, file.c_str());
    // Removed before anything is compared, so no file stays behind when a check fails. A copy
    // without a tag fails the check and isn't compared.
    std::filesystem::remove(file);
    const QOR::InteractionHandle copy = host_.Adopt(read);
    std::string differences;
    EXPECT_TRUE(copy.Tag() &&
                part_.Call(QOR::slot::DebugCompare, copy.Tag(), QOR::InteractionCompareType{0}, &differences))
        << differences;
  }

  std::mt19937 random;

 private:
  // Only references are kept, so both must outlive this object.
  QOR::Host& host_;
  QOR::InteractionHandle& part_;
};
