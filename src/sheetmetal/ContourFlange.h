#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct SheetMetalRecords;

// Flanges that follow a contour, in rows and columns.
class ContourFlange : public SerializableObject {
 public:
  ~ContourFlange() override = default;

  int GetColumnForRowConnector(int connector) const;  // -1 for none
  std::vector<int> GetAllConnectorsInSameRowAs(int connector) const;
  int GetColumnCount() const;
  bool IsSingleBasePlateContourFlange() const;
  const std::vector<Reference*>& GetColumnReferences(int column) const;
  Reference* GetBaseFaceReferenceForColumn(int column) const;
  int GetNumRows() const;
  bool GetIsOpen() const;
  int GetPlate(int column, int row) const;  // 0 for none
  void BuildCachedData(SheetMetalRecords& records) const;  // adds where its plates and bends stand
  std::vector<int> GetTopRowThicknessFaceTagsForColumn(int column) const;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
