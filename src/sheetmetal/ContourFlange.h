#pragma once

#include <utility>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/RefDefPair.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Dir;
struct SheetMetalRecords;
struct Vec;
struct Xform;

// Flanges that follow a contour, in rows and columns.
class ContourFlange : public SerializableObject {
 public:
  ~ContourFlange() override = default;

  QORBody GetBody() const;
  int GetColumnForRowConnector(int connector) const;  // -1 for none
  std::vector<int> GetAllConnectorsInSameRowAs(int connector) const;
  int GetColumnCount() const;
  bool IsSingleBasePlateContourFlange() const;
  const std::vector<Reference*>& GetColumnReferences(int column) const;
  Reference* GetBaseFaceReferenceForColumn(int column) const;
  int GetNumRows() const;
  bool GetIsOpen() const;
  int GetPlate(int column, int row) const;                 // 0 for none
  void BuildCachedData(SheetMetalRecords& records) const;  // adds where its plates and bends stand
  std::vector<int> GetTopRowThicknessFaceTagsForColumn(int column) const;
  // Layer faces of its plates, appended. The faces on top stand in the row after the last.
  void InsertRowRDPs(int row, std::vector<RefDefPair>& pairs) const;
  void InsertColumnRDPs(int column, std::vector<RefDefPair>& pairs, bool withTop, bool withBasePlate) const;
  void InsertBasePlateRDPs(std::vector<RefDefPair>& pairs) const;

  // Where the first plate of a column meets its base face, between the neighbours. False when they do not end it.
  bool CalculateBaseEdge(int column, Vec& start, Dir& direction) const;
  // Carries the first column onto another one.
  bool CalculateColumnXform(int column, Xform& transform) const;
  // Its second layer stays while the thickness changes.
  bool ShouldSwapDominanceForEditThickness(int column, int row) const;
  // The layer faces of a plate on which corners measure their gap: the near one, then the other one; 0 for none. The
  // direction is that of the column's edge, and the motions are those of its base face and of the row. On a single base
  // plate the columns close.
  std::pair<int, int> DeterminePlateLayerForCornerGapMeasurement(int column, int row, const Dir& direction,
                                                                 const Xform& baseMove, const Xform& rowMove) const;
  std::pair<int, int> DeterminePlateLayerForClosedCornerGapMeasurement(int column, int row, const Dir& direction,
                                                                       const Xform& rowMove) const;
  // The plane of the flange as a whole.
  void CalculateContourFlangePlane(Vec& position, Dir& normal) const;
  // On top of any column, seen from the first one. False when nothing is there.
  bool GetMasterColumnTopRowThicknessPosition(Vec& position, Dir& normal) const;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
