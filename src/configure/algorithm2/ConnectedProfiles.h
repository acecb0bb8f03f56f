#pragma once

#include <map>
#include <set>
#include <vector>

#include "configure/algorithm2/ConfigureStep.h"

namespace VOVERAD019 {

class DimSysUserCurveData;
class Relation;
class VirtualVertex;

// Wires of profiles and sketches, and what keeps the height of their curves. The height of cylinders belongs here too.
class ConnectedProfiles : public ConfigureStep {
 public:
  explicit ConnectedProfiles(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // From one pair. [ConnectedProfiles.cpp]
  void AddConnectedEllipseKeepShapeConstruction(int entity);
  void AddConnectedConicBlendVirtualVertices(const RefDefPair& pair);
  void AddConnectedOffsetCurveData(int entity);
  void AddConnectedProfileEdgeHeightConstruction(int entity);
  void AddConnectedCylinderHeightConstruction(int entity);

  // Before anything is expanded: cylinders and curves that keep their height, and what moves with the selection. The
  // last adds where the search goes on.
  void AddCylinderHeightConstructions();
  void CollectAndSetHeightLockedBcurveEntities(const Pairs& seeds);
  bool AddEffectivelySelectedProfileEntities(const RefDefPair& pair, Pairs& next);

  // Of a cylinder whose height is kept: the edges at its ends, and their vertices. Each output may be left out.
  bool GetCylinderHeight(int face, int* firstEdge, int* secondEdge, std::vector<int>* vertices) const;
  const std::vector<VirtualVertex*>& GetVirtualVerticesOfCylinderHeights() const { return heightVirtualVertices_; }
  bool IsVertexUsedInCylinderHeightConstruction(int vertex) const;
  bool ShouldAddProfileArcHeightConstruction(int entity);
  bool ShouldAddProfileBcurveHeightConstruction(int entity);
  // Edges that an end of a wire holds together. False when a pattern sees to them.
  bool AppendEdgesHeldTogether(int vertex, std::vector<int>& group);
  bool ShouldAddRelationAsRigidGroups(Relation& relation);
  std::vector<int> ProfileEdgeGetTangentEdges(int edge);
  bool ProfileEntityIsInOffsetChainWithSeed(int entity);  // on the side of an offset that the edit moves
  int GetCylinderBeyondHeight(int face, int edge) const;  // 0 for none
  void CollectAdditionalCurveData(const RefDefPair& curve, DimSysUserCurveData& data);

 private:
  struct CylinderHeight {
    int firstEdge = 0;
    int secondEdge = 0;
    std::vector<int> vertices;
  };
  bool HasWires() const;  // of profiles or sketches
  void KeepEllipseShape(int ellipse);
  void AddVirtualVerticesOfConicBlends(int edge);
  void AddOffsetCurve(int curve);
  void LockCurveHeights(int entity);
  void SetHeightLockedBcurves(const Pairs& seeds);
  bool AddEffectivelySelectedOfWire(const RefDefPair& pair, Pairs& next);
  bool IsArcHeightKept(int edge);
  bool IsBcurveHeightKept(int edge);
  void AddCylinderHeights();
  void HoldCylinderHeights(int entity);

  std::map<int, CylinderHeight> cylinderHeights_;
  std::vector<VirtualVertex*> heightVirtualVertices_;
  std::set<int> processedHeights_;  // edges and cylinders
};

}  // namespace VOVERAD019
