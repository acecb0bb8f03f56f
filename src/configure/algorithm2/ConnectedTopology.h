#pragma once

#include <set>

#include "configure/algorithm2/ConfigureStep.h"

namespace VOVERAD019 {

class EquivalenceClass;
class OffsetData;
class VirtualVertex;
struct PivotVertexData;

// What topology ties to an entity: its edges and vertices, offsets, blends and chamfers, and the points that it owns.
class ConnectedTopology : public ConfigureStep {
 public:
  explicit ConnectedTopology(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // Faces that no blends and no features end at, so that nobody looks for them. False when the host stops it.
  // [ConnectedTopologyBlends.cpp]
  bool DetermineBlendExclusionsAndRibbonBreakers();

  // From one entity. False ends its expansion. [ConnectedTopology.cpp, ConnectedTopologyBlends.cpp]
  void AddConnectedTopologicalData(int entity);
  void AddConnectedOffsetData(int face, bool isNeeded = false);  // by the solver, though the face change could keep it
  void AddConnectedCoiUnders(int entity, bool onlyNonConstrainable, RigidTies* ties = nullptr);
  void AddConnectedBlendData(int face);
  bool AddConnectedChamferData(int entity);

  // Points and loops. [ConnectedTopologyPoints.cpp]
  void AddConnectedVirtualVertexData(const RefDefPair& pair);
  void AddConnectedCentrePoints(const RefDefPair& pair);
  void AddConnectedCoincidentPoints(const RefDefPair& pair);
  void AddConnectedLoopData(const RefDefPair& pair);
  void AddConnectedScaledVertexData(int point);
  void ProcessVirtualVertexData(VirtualVertex& vertex, bool addToSolver);  // once

  // A place that is a pivot: the vertex there, or a virtual one where the entities meet, made when there is none. Only
  // for a place that one of the held entities defines; the others are free.
  struct PivotPoint {
    int entity = 0;
    VirtualVertex* virtualVertex = nullptr;
    Pairs freeEntities;
  };
  PivotPoint SetUpVirtualVertex(const PivotVertexData& pivot, const std::set<int>& heldEntities, bool isRecorded);

 private:
  friend class ConfigureManager2Tester;

  void AddConnectedTopologicalDataFromEdgeOrVertex(int entity);
  void AddArcsOfHeldCircles(int face);
  void AddTopologicalGroup(int entity);
  bool IsEndOfCylinderHeight(int edge) const;
  void AddImpureOffset(const OffsetData& offset);
  void AddScaledVertex(int point);

  // Blends. Those that others end at have no neighbours that depend on them. What is settled stays out of the search,
  // which the host can stop: false.
  bool GenerateBlendRibbonBreakers(const std::set<int>& group);
  std::set<int> GetSeedsWithoutAdaptiveLift();
  bool AddUndersOfChangedBlend(int blend, const std::set<int>& group, std::set<int>& breakers);  // false without one
  bool FindRibbonBreakers(std::set<int>& breakers, std::set<int> settled);
  void AddTiedFaces(std::set<int>& faces);
  bool IsBlendNeeded(int blend) const;  // by the solver, rather than by the face change alone
  void AddBlend(int blend, double radius);
  bool IsPulledOffHeldSide(int blend, const std::vector<int>& unders) const;
  void RemoveUndersThatFollow(int blend, std::vector<int>& unders);
  bool IsBlendRadiusKept(int blend);
  void AddBlendOfRadiusOperation(int blend);
  bool AddEditedChamfer(int chamfer);

  std::set<int> processed_;
  std::set<int> processedBlends_;
  std::set<int> scaledPoints_;
  std::set<EquivalenceClass*> scaledClasses_;
};

}  // namespace VOVERAD019
