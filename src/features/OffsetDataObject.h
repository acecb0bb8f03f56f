#pragma once

#include "features/BooleanDataType.h"
#include "features/QOROffsetData.h"

namespace VOVERAD019 {

class DataCacheObject;

// The sides at a distance that a face belongs to: one relation at most for each alignment.
class OffsetDataObject {
 public:
  explicit OffsetDataObject(DataCacheObject& owner) : owner_(owner) {}

  const QOROffsetData* GetOpposedOffsetData() { return Find(opposed_, QOR::AlignmentTypeOpposed); }  // null for none
  const QOROffsetData* GetAllignedOffsetData() { return Find(aligned_, QOR::AlignmentTypeAligned); }
  bool IsInOffset() { return GetOpposedOffsetData() || GetAllignedOffsetData(); }
  // Found for another face of the relation. What is known stays.
  void AddOffsetData(const QOROffsetData& relation);

 private:
  struct Answer {
    BooleanDataType isThere;
    QOROffsetData relation;
  };
  const QOROffsetData* Find(Answer& answer, QOR::AlignmentType alignment);

  DataCacheObject& owner_;
  Answer opposed_;
  Answer aligned_;
};

}  // namespace VOVERAD019
