#pragma once

#include <optional>
#include <utility>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Dir.h"
#include "interaction/base/RefDefPair.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct OutwardPlane;
struct SheetMetalRecords;
struct Xform;

// Plates that follow a contour along the edges of what they stand on. A column stands on one edge, and its rows follow
// the contour from there; a row has the same place in all columns.
class ContourFlange : public SerializableObject {
 public:
  using References = std::vector<Reference*>;
  // Plates are named by one of their layer faces.
  struct Layout {
    std::vector<References> columns;  // row by row
    std::vector<References> tops;     // for each column the thickness faces behind its last row, if any
    References bases;                 // for each column the face that it stands on, or one for all
    bool isOpen = false;              // else the last column meets the first

    bool IsTable() const;  // rows, tops and bases for all columns, and no reference missing
  };

  // Null, with the reason, for what is no flange.
  static ContourFlange* Create(Interaction* interaction, const Layout& layout, QOR::ResultType& result);
  static ContourFlange* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~ContourFlange() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void RemoveReference(ReferenceBase* reference) override;  // without a plate it is empty from then on
  bool DoIO(SnapshotXMLIO& io) override;

  // Rows and columns. Numbers of rows and columns must be there, but where something answers null, 0 or false.
  QORBody GetBody() const;
  bool GetIsOpen() const { return state_.layout.isOpen; }
  int GetColumnCount() const { return static_cast<int>(state_.layout.columns.size()); }
  int GetNumRows() const;
  const std::vector<References>& GetColumns() const { return state_.layout.columns; }
  const std::vector<References>& GetTopRowThicknessFaces() const { return state_.layout.tops; }
  const References& GetColumnReferences(int column) const { return state_.layout.columns[column]; }
  Reference* GetBaseFaceReferenceForColumn(int column) const;
  int GetBaseFaceForColumn(int column) const;
  bool IsBaseFaceReference(const Reference* reference) const;
  bool IsSingleBasePlateContourFlange() const { return state_.hasOneBasePlate; }
  int GetPlate(int column, int row) const;
  // -1 for none, base plates not counted. The plates of the row, those of all columns, are appended.
  int GetColumnForPlate(int plate) const;
  int GetRowForPlate(int plate, std::vector<int>& platesOfRow) const;
  int GetColumnBasePlate(int column) const;
  int GetColumnForRowConnector(int connector) const;  // -1 for none
  std::vector<int> GetAllConnectorsInSameRowAs(int connector) const;
  std::vector<int> GetTopRowThicknessFaceTagsForColumn(int column) const;
  // Layer faces of its plates, appended. The faces on top stand in the row after the last.
  void InsertRowRDPs(int row, std::vector<RefDefPair>& pairs) const;
  void InsertColumnRDPs(int column, std::vector<RefDefPair>& pairs, bool withTop, bool withBasePlate) const;
  void InsertBasePlateRDPs(std::vector<RefDefPair>& pairs) const;
  void BuildCachedData(SheetMetalRecords& records);  // adds where its plates and bends stand

  // Where columns stand. [ContourFlangeGeometry.cpp]

  // Between two neighbours, towards the second one; none where they run on in one line, or face each other across their
  // base, however they lean.
  std::optional<OutwardPlane> CalculateSymmetryPlane(int column, int next) const;
  // The faces whose planes it parts: on one base plate the first rows meet there, else the base plates.
  std::pair<int, int> GetFacesAtSymmetryPlane(int column, int next) const;
  // Where a column ends, looking out of it: half way to the neighbour before or after it, or where its plates do.
  std::optional<OutwardPlane> CalculateEndPlane(int column, bool isAfter) const;
  // Where the first plate of a column meets its base face, between the neighbours. False when they do not end it.
  bool CalculateBaseEdge(int column, Vec& start, Dir& direction) const;
  // Carries the first column onto another one.
  bool CalculateColumnXform(int column, Xform& transform) const;
  // The plane of the flange as a whole.
  void CalculateContourFlangePlane(Vec& position, Dir& normal) const;
  // On top of any column, seen from the first one. False when nothing is there.
  bool GetMasterColumnTopRowThicknessPosition(Vec& position, Dir& normal) const;

  // Which layer of a plate is the near one. [ContourFlangeLayers.cpp]

  // Its second layer stays while the thickness changes.
  bool ShouldSwapDominanceForEditThickness(int column, int row) const;
  // The layer faces of a plate on which corners measure their gap: the near one, then the other one; 0 for none. The
  // direction is that of the column's edge, and the motions are those of its base face and of the row. On a single base
  // plate the columns close.
  std::pair<int, int> DeterminePlateLayerForCornerGapMeasurement(int column, int row, const Dir& direction,
                                                                 const Xform& baseMove, const Xform& rowMove) const;
  std::pair<int, int> DeterminePlateLayerForClosedCornerGapMeasurement(int column, int row, const Dir& direction,
                                                                       const Xform& rowMove) const;
  // By which these tell near from far: on a single base plate its edge at the column, else the normal of the base
  // plate.
  std::optional<Dir> FindColumnDirection(int column) const;

 private:
  friend class ContourFlangeTester;

  struct State {
    Layout layout;
    bool hasOneBasePlate = true;
  };
  struct BaseEdge {
    Vec start, end;
    Dir direction;
  };
  struct BaseLine {
    Vec point;
    Dir direction;
  };

  explicit ContourFlange(Interaction* interaction);

  void SetLayout(const Layout& layout);
  std::vector<int> GetColumnPlates(int column) const;  // with that which the column stands on, first
  std::vector<int> AskLayerFaces(int plate) const;
  std::pair<int, int> WithOtherSide(int face, bool isNear) const;

  std::optional<BaseLine> FindBaseLine(int column) const;
  std::optional<OutwardPlane> FindOpenEnd(int column, int neighbour) const;
  std::optional<BaseEdge> FindBaseEdge(int column) const;
  std::optional<BaseEdge> FindEdgeOfPlate(int column, const BaseLine& line) const;
  bool GoesBackwards() const;

  State state_;
};

// Whether references make a new flange: plates that hang together, with nothing of its own on the bends of later
// columns. [ContourFlangeChecks.cpp]
QOR::ResultType CheckContourFlangeLayout(Interaction& interaction, const ContourFlange::Layout& layout);

}  // namespace VOVERAD019
