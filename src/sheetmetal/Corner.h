#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct SheetMetalRecords;

// Where flanges meet.
class Corner : public SerializableObject {
 public:
  ~Corner() override = default;

  // Counts and lists may be null.
  bool IsSatisfied(QOR::ResultType& result, int* count = nullptr, std::vector<int>* entities = nullptr,
                   std::vector<QOR::InvalidityType>* types = nullptr);
  // Level by level. False when the toolkit no longer knows the corner.
  bool GetThicknessFaces(std::vector<std::vector<int>>& first, std::vector<std::vector<int>>& second) const;
  std::vector<int> GetVariationalThicknessFaces() const;
  // Adds what a configure needs to know of it. The flanges must be there already.
  QOR::ResultType BuildCachedData(SheetMetalRecords& records) const;

  // Of the interaction that made the corner.
  static int GetInteractionTagFromAttribute(int attribute);

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
