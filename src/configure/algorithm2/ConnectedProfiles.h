#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>

#include "configure/algorithm2/ConfigureStep.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConicsWithChangeableRho;
class DimSysUserCurveData;
class OwnedGeometry;
class Pattern;
class ProfileHeights;
class ProfileRigidGroups;
class ProfileTangency;
class Reference;
class ReferenceBase;
class Relation;
class VirtualVertex;

// Wires of profiles and sketches, and what keeps the height of their curves. The height of cylinders belongs here too.
class ConnectedProfiles : public ConfigureStep {
 public:
  explicit ConnectedProfiles(ConfigureManager2& manager);
  ~ConnectedProfiles();

  ProfileTangency& Tangency() const { return *tangency_; }
  ProfileHeights& Heights() const { return *heights_; }
  ConicsWithChangeableRho& GetConicsWithChangeableRho() const { return *conicsWithChangeableRho_; }

  // From one pair. [ConnectedProfiles.cpp]
  void AddConnectedEllipseKeepShapeConstruction(int entity);
  void AddConnectedConicBlendVirtualVertices(const RefDefPair& pair);
  void AddConnectedOffsetCurveData(int entity);
  void AddConnectedProfileEdgeHeightConstruction(int entity);
  void ProcessDefiningVirtualVertices(int edge, const std::vector<int>& ends);
  // Edges that an end of a wire holds together. False when a pattern sees to them.
  bool AppendEdgesHeldTogether(int vertex, std::vector<int>& group);
  bool IsVertexOpenEndOnRigidlySelectedLine(int vertex);

  // Before anything is expanded: curves that keep their height, and what moves with the selection. The last adds where
  // the search goes on.
  void CollectAndSetHeightLockedBcurveEntities(const Pairs& seeds);
  bool AddEffectivelySelectedProfileEntities(const RefDefPair& pair, Pairs& next);
  bool ShouldAddProfileArcHeightConstruction(int entity);
  bool ShouldAddProfileBcurveHeightConstruction(int entity);

  // Relations of wires. [ConnectedProfilesRelations.cpp]
  bool ShouldAddRelationAsRigidGroups(Relation& relation);
  using EntityPairs = std::vector<std::pair<int, int>>;
  EntityPairs ProfileSymmetricRelationGetSymmetricPairs(Relation& relation);  // edges, and free ends that mirror
  std::vector<Relation*> ProfileVertexGetSymmetricRelations(int first, int second, const RefDefPair* plane) const;
  std::vector<Relation*> ProfileEntityGetIdenticalClassOffsetRelations(const RefDefPair& pair) const;
  bool MarkTippedOffset(const Relation& relation) { return tippedOffsets_.insert(&relation).second; }  // the first time
  bool ProfileEntityIsInOffsetChainWithSeed(int entity);  // on the side of an offset that the edit moves
  static bool ReferencesShareDistanceRelation(const ReferenceBase& first, const ReferenceBase& second,
                                              bool countDirected);
  static bool ReferencesHaveCentresWithDistanceRelation(const ReferenceBase& first, const ReferenceBase& second,
                                                        bool countDirected);

  // What the library is to know of a free curve. [ConnectedProfilesCurves.cpp]
  void CollectAdditionalCurveData(const RefDefPair& curve, DimSysUserCurveData& data);

  // Cylinders, and of those that keep their height the edges at its ends and their vertices. Each output may be left
  // out. [ConnectedProfilesCylinders.cpp]
  void AddCylinderHeightConstructions();
  void AddConnectedCylinderHeightConstruction(int entity);
  bool GetCylinderHeight(int face, int* firstEdge, int* secondEdge, std::vector<int>* vertices) const;
  int GetCylinderBeyondHeight(int face, int edge) const;  // that runs smoothly on beyond the far edge; 0 for none
  int FindEndBeyondHeight(int face);                      // a vertex where the one beyond ends; 0 for other faces
  const std::vector<VirtualVertex*>& GetVirtualVerticesOfCylinderHeights() const { return heightVirtualVertices_; }
  bool IsVertexUsedInCylinderHeightConstruction(int vertex) const;

 private:
  friend class ConfigureManager2Tester;

  bool HasWires() const;  // of profiles or sketches
  bool CanVertexBeRigidToEdge(int vertex, int edge);
  bool AreInOneCollection(int vertex, int edge) const;

  bool IsMadeRigidOnHeldEdge(const Relation& relation) const;
  bool IsOffsetHeldRigidly(Relation& relation);
  bool ReferencesEdgeWithFreeEnd(const Relation& relation);
  EntityPairs PairMirroredFreeEnds(int first, int second, const Relation& relation);
  using Sides = std::pair<std::set<int>, std::set<int>>;
  Sides GetSidesOfOffset(Relation& relation);
  void AddIdenticalEntities(std::set<int>& side) const;

  struct ContinuityIndices {
    std::set<int> g1, g2;
  };
  bool IsVariationalPoint(const OwnedGeometry& owned);
  void AddContinuityIndices(const OwnedGeometry& owned, ContinuityIndices& indices) const;
  bool AddPatternImpliedG1AndG2ConstrainedIndices(const Reference& curve, ContinuityIndices& indices);
  std::vector<Reference*> GetMasterCurves(const Pattern& pattern, int member, bool isInner) const;

  struct CylinderHeight {
    int firstEdge = 0;
    int secondEdge = 0;
    int beyond = 0;
    std::vector<int> vertices;
  };
  std::map<int, std::vector<int>> CollectStretchedCylinders();
  bool FindCylinderHeight(int face, int edge, CylinderHeight& height);
  int FindOtherHeightEdge(int face, int edge, double& span);
  bool ExamineBeyond(int face, CylinderHeight& height);
  bool GetCylinderHeightVertices(int face, CylinderHeight& height);
  void AddCylinderHeightRule(int face);

  std::unique_ptr<ProfileTangency> tangency_;
  std::unique_ptr<ProfileHeights> heights_;
  std::unique_ptr<ConicsWithChangeableRho> conicsWithChangeableRho_;
  std::unique_ptr<ProfileRigidGroups> rigidGroups_;
  std::set<const Relation*> tippedOffsets_;
  std::map<int, bool> isOnSideOfSeed_;
  std::map<std::pair<const Pattern*, int>, ContinuityIndices> patternedIndices_;  // by the member
  std::map<int, CylinderHeight> cylinderHeights_;
  std::vector<VirtualVertex*> heightVirtualVertices_;
  std::set<int> ruledCylinders_;
};

}  // namespace VOVERAD019
