#pragma once

#include <set>

#include "configure/algorithm2/ConfigureStep.h"

namespace VOVERAD019 {

class Connector;
class ContourFlange;
class Plate2;
class Slotdog;
class WrapCut;
struct FlangePosition;

// Plates, their joints, flanges, corners, wrap cuts and slots.
class ConnectedSheetMetal : public ConfigureStep {
 public:
  explicit ConnectedSheetMetal(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // From one pair. False ends its expansion. [ConnectedSheetMetal.cpp]
  bool AddConnectedSheetMetalData(const RefDefPair& pair);
  bool AddConnectedSheetMetalLayerFace(int layerFace, RigidTies* ties = nullptr);
  bool AddConnectedSheetMetalJoint(int connector);
  void AddConnectedSlotdogData(const RefDefPair& pair);

  // Each structure once. [ConnectedSheetMetalProcess.cpp]
  void ProcessPlateData(int plate);
  void ProcessConnectorData(int connector);
  bool ProcessWrapCut(WrapCut& wrapCut);
  bool ProcessWrapCutsOfConnector(int connector);
  bool ProcessContourFlangePlatePosition(const FlangePosition& position);
  bool IsPlateWidthThicknessFace(int face);  // between two bends that keep the width of the plate

  // What the library asks of plates and connectors. [ConnectedSheetMetalSupports.cpp]
  bool AddSupportsFromConnector(Connector& connector);
  bool AddSupportsFromPlateDirectionGeometry(Plate2& plate);
  bool AddSupportsFromCFConstructionGeometry(Plate2* plate, ContourFlange& flange);

  // How the staged operations edit flanges, before anything is expanded. [ConnectedSheetMetalFlanges.cpp]
  void DetermineContourFlangeEdits();
  bool ProcessSelectedWrapCuts();

 private:
  bool AddConnectedSheetMetalThicknessFace(int thicknessFace);
  bool AddConnectedConstructions(const RefDefPair& pair);
  void ProcessSlotdog(const Slotdog& slot);
  bool ProcessIfSelected(WrapCut& cut);
  void DetermineEditsOfFlanges();

  std::set<int> processedPlates_;
  std::set<int> processedConnectors_;
};

}  // namespace VOVERAD019
