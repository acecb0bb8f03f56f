#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>

#include "configure/algorithm2/ConfigureStep.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConnectedFlanges;
class Connector;
class ContourFlange;
class Corner;
class PlateConstruction;
class PlateWidths;
class Plate2;
class Slotdog;
class WrapCut;
enum class ThicknessFacesRigidity;
struct FlangePosition;

// Plates, their joints, corners, wrap cuts and slots. Flanges, and plates that keep their full width, have objects of
// their own.
class ConnectedSheetMetal : public ConfigureStep {
 public:
  explicit ConnectedSheetMetal(ConfigureManager2& manager);
  ~ConnectedSheetMetal();

  ConnectedFlanges& Flanges() const { return *flanges_; }

  // From one pair. False ends its expansion. [ConnectedSheetMetal.cpp, ConnectedSheetMetalSlots.cpp]
  bool AddConnectedSheetMetalData(const RefDefPair& pair);
  bool AddConnectedSheetMetalLayerFace(int layerFace, RigidTies* ties = nullptr);
  bool AddConnectedSheetMetalJoint(int connector);
  void AddConnectedSlotdogData(const RefDefPair& pair);

  // Each structure once. [ConnectedSheetMetalProcess.cpp, ConnectedSheetMetal.cpp]
  void ProcessPlateData(int plate);
  void ProcessPlatesOfConnector(int connector);
  void ProcessConnectorData(int connector);
  ThicknessFacesRigidity ProcessThicknessFacesData(std::vector<int> faces, int plate);
  bool ProcessWrapCutData(WrapCut& wrapCut);  // false with a result of the configure
  bool ProcessWrapCutsOfConnector(int connector);
  bool IsPlateWidthThicknessFace(int face);  // between two bends that keep the width of the plate

  // What the library asks of plates and connectors. [ConnectedSheetMetalSupports.cpp]
  bool AddSupportsFromConnector(Connector& connector);
  bool AddSupportsFromPlateDirectionGeometry(Plate2& plate);
  bool AddSupportsFromCFConstructionGeometry(Plate2* plate, ContourFlange& flange);

  // Before anything is expanded: how the staged operations edit flanges, and cuts over bends whose faces they move as
  // one.
  void DetermineContourFlangeEdits();
  bool ProcessSelectedWrapCuts();

  // Rules that keep what is not dragged. [ConnectedSheetMetalRules.cpp]
  void AddDNMToPlate(int plate);
  void KeepBaseOfHem(int hem);
  void AddPlateConnectorAxisRigidityRule(int plate, int connector);
  void CreateThicknessFaceRigidityRules(const std::vector<int>& faces, int plate);
  void CreateWrapCutConnectorRigidityRules(const std::vector<int>& faces);

 private:
  friend class ConfigureManager2Tester;

  // From one face or construction.
  bool AddConnectedSheetMetalThicknessFace(int thicknessFace);
  void AddConnectedThicknessFaceOffsets(int thicknessFace, int plate);
  bool AddConnectedWrapCutData(int thicknessFace);
  bool AddConnectedConstructions(const RefDefPair& pair);
  void AddConnectedSheetMetalPlateConstruction(const RefDefPair& pair, const PlateConstruction& construction);

  // Corners. [ConnectedSheetMetalCorners.cpp]
  void AddConnectedCornerThicknessFaces(int face);
  void AddThicknessFacesOfCorner(Corner& corner);
  void AddGeneralCornerRows(int connector);
  void AddGeneralCornerRow(Corner& corner, int row);
  std::pair<int, int> GetConnectorsOfCornerRow(const Corner& corner, int row) const;

  bool ProcessIfSelected(WrapCut& cut);
  bool CompleteConstructions(Connector& connector);

  // Slots. [ConnectedSheetMetalSlots.cpp]
  void ProcessSlotdog(const Slotdog& slot);
  void GenerateSlotdogRules(const Slotdog& slot);
  void GenerateSlotdogParallelRule(const Slotdog& slot);

  const std::unique_ptr<ConnectedFlanges> flanges_;
  const std::unique_ptr<PlateWidths> widths_;

  std::set<int> processedPlates_;
  std::set<int> processedConnectors_;
  std::set<int> processedThicknessFaces_;
  std::set<int> processedSlots_;
  std::set<Corner*, TaggedEntityPtrLessThan> processedCorners_;  // for their thickness faces
  std::set<OccurrenceLessThan::Key, OccurrenceLessThan> processedCornerRows_;
  std::set<std::pair<int, int>> processedPlateConnectors_;
  std::set<std::pair<int, int>> processedWrapCutConnectors_;
};

}  // namespace VOVERAD019
