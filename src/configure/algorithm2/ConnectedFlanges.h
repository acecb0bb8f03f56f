#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>

#include "configure/algorithm2/ConfigureStep.h"
#include "geometry/Dir.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class BendConstruction;
class ContourFlange;
class Object;
class Relation;
struct FlangePosition;
enum class ThicknessFacesRigidity;

// Contour flanges: whether the edit moves rows, some columns or all of a flange, and which plates, bends and faces
// follow from that. Where rows are edited, the first column leads and the others follow it.
class ConnectedFlanges : public ConfigureStep {
 public:
  explicit ConnectedFlanges(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void DetermineEdits();  // before anything is expanded [ConnectedFlangesEdits.cpp]

  // Plates. [ConnectedFlanges.cpp]
  std::set<int> AddConnectedRigidContourFlangePlates(int plate);  // that the edit moves with it as one; itself included
  void AddPositionsOfThicknessFace(int thicknessFace);
  bool ProcessContourFlangePlatePosition(const FlangePosition& position);
  bool IsBasePlateOfFixedColumn(int plate) const;
  bool DoesPlateFollowFirstColumn(int plate) const;  // with all its faces
  bool ShouldAddDNMToContourFlangePlatePosition(const FlangePosition& position) const;

  // Faces on top. Others are asked one plate at a time.
  ThicknessFacesRigidity DetermineTopRowThicknessRigidity(std::vector<int>& faces, int plate);

  // Bends. Those that only follow the first column are not processed. [ConnectedFlangesBends.cpp]
  bool ShouldProcessConnector(int connector) const;
  bool AddContourFlangeHealPlaneLinks(int healPlane, int plate, int connector);  // whether the joint is processed
  bool AddContourFlangeBendConstructionLinks(BendConstruction& bend);            // whether the joint is processed

 private:
  friend class ConfigureManager2Tester;

  using Columns = std::set<int>;
  using ColumnsByFlange = std::map<ContourFlange*, Columns, TaggedEntityPtrLessThan>;
  using FlangeSet = std::set<ContourFlange*, TaggedEntityPtrLessThan>;

  // Plates.
  struct RigidPlates {
    std::vector<int> plates;
    int column = -1;  // for the whole flange
  };
  RigidPlates GetRigidContourFlangePlatesFromColumnPlate(ContourFlange& flange, int column) const;
  RigidPlates GetRigidContourFlangePlatesFromColumnBasePlate(int basePlate, ContourFlange& flange, int column) const;
  void ProcessRigidContourFlangePlates(ContourFlange& flange, const RigidPlates& rigid);
  bool RecordPosition(const FlangePosition& position);
  bool StandsOnMovingRow(const ContourFlange& flange) const;
  bool HasFixedTop(const ContourFlange& flange) const;  // or a part of its border
  bool DoesContourFlangePlateHaveNonCFThicknessFaces(int plate, const std::vector<FlangePosition>& positions) const;
  FlangeSet DetermineContourFlangesForTopRowThicknessRigidityDecision(const std::vector<int>& faces) const;
  ThicknessFacesRigidity DetermineContourFlangeColumnThicknessRigidity(const ContourFlange& flange, int column) const;

  // Bends.
  bool ShouldAddConnectorForContourFlangeBendPosition(const FlangePosition& position, int bend) const;
  bool DetermineRowEditContourFlangePositionsForHealPlanePlateConnectorPair(
      int plate, int connector, std::vector<std::pair<FlangePosition, int>>& positions) const;
  void AddContourFlangeHealPlaneLink(int healPlane, const FlangePosition& position, int bendRow, int column);
  void AddContourFlangeBendConstructionColumnLinks(const BendConstruction& bend, const FlangePosition& position,
                                                   int column);
  // The same in another column: 0 for none, or what is there of each cylinder of the bend.
  int FindHealPlaneInColumn(const FlangePosition& position, int bendRow, int column);
  std::vector<std::pair<int, int>> FindCylindersInColumn(const BendConstruction& bend, const FlangePosition& position,
                                                         int column);
  void Link(const FlangePosition& position, int own, int column, int other);
  int GetPlateAbove(const ContourFlange& flange, int column, int row) const;
  int GetPlateBelow(const ContourFlange& flange, int column, int row) const;

  // How a drag edits flanges.
  struct DragContext {
    QOR::OperationType operation{};
    Vec direction;
    ColumnsByFlange movedColumns;
    FlangeSet movedOnBasePlate;  // that stand on a single one
  };
  void DetermineEditsOfDrag(DragContext& context);
  void CalculateSelectedContourFlangeData(DragContext& context) const;
  void SetContourFlangeEditTypesForDrag(const DragContext& context);
  bool IsWholeFlangeMoved(const ContourFlange& flange, const DragContext& context) const;
  static bool IsDirectionNormalToContourFlangePlane(const ContourFlange& flange, const Vec& direction);
  static bool ShouldEditContourFlangeByColumns(const DragContext& context, const ContourFlange& flange,
                                               const Vec& direction);
  void ApplyDragDirectionToIntersectingContourFlanges(const DragContext& context);
  void SetContourFlangeEditTypesForChangeSheetMetalThickness();
  // As it looks in another column.
  static Vec TurnBetweenColumns(const ContourFlange& flange, int from, int to, const Vec& direction);
  void SetContourFlangeBoundaryColumns(const ColumnsByFlange& moved);
  void SpreadOverSharedPlates(ColumnsByFlange& columns) const;

  // How relations edit flanges. [ConnectedFlangesRelations.cpp]
  struct RelationEdit;
  void DetermineContourFlangeEditTypes();
  void DetermineEditsByObject(RelationEdit& edit, Object& object);
  bool HasFixedEnd(const Relation& relation) const;
  FlangeSet FindFlangesHeldAcross(const Relation& relation) const;
  bool LeansWalls(const Relation& relation, const ContourFlange& flange) const;
  std::optional<Dir> GetFixedDirection(const Relation& relation) const;
  std::vector<Dir> GetOwnDirections(const Relation& relation) const;
  FlangeSet FindFlangesMovedAtTop(int edgeOrVertex) const;
  int GetMovingPlate(int entity) const;  // of a layer face, an edge or a vertex; 0 for none
  std::optional<int> FindColumnOfPlates(const ContourFlange& flange, const std::set<int>& plates) const;
  QOR::ContourFlangeEditType DetermineEditTypeOfUndecidedContourFlange(const RelationEdit& edit,
                                                                       const ContourFlange& flange) const;

  std::set<OccurrenceLessThan::Key, OccurrenceLessThan> processedPlates_;  // flange and plate
  std::map<ContourFlange*, std::set<std::pair<int, int>>, TaggedEntityPtrLessThan> processedPositions_;
  std::set<OccurrenceLessThan::Key, OccurrenceLessThan> rowsInGraph_;
  std::map<ContourFlange*, ThicknessFacesRigidity, TaggedEntityPtrLessThan> topRowRigidity_;
};

}  // namespace VOVERAD019
