#pragma once

#include <bitset>
#include <set>
#include <unordered_map>
#include <vector>

#include "features/patterns/Mirror.h"
#include "features/patterns/PatternPosition.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ChamferDataUnit;
class Corner;
class EquivalenceClass;
class PurityManager;
class Relation;
struct FlangePosition;

// Makes the connections between an entity and what follows it, and follows them: first through offsets and blends, then
// through what depends on all that was met.
class PureExpansion {
 public:
  explicit PureExpansion(PurityManager& purity) : purity_(purity) {}

  // Tells whether mirrors were met. False when the configure failed.
  bool Propagate(int start, bool& hasMirrors);
  bool HasReached(int entity) const { return HasPassed(Stage::SecondPass, entity); }

  // Also those that are only labelled so. Faces that the edit takes for no blends are left out.
  std::vector<int> GetDependentBlends(int entity) const;
  // An axis that the behaviour of the structure sees to, not what repeats.
  static bool IsStructureBehaviourPosition(const PatternPosition& position);

 private:
  friend class ConfigureManager2Tester;

  enum class Pass { First, Second };
  using Entities = std::vector<int>;  // where it goes on

  bool PropagateInPass(Pass pass, Entities wave, Entities* met, bool& hasMirrors);
  bool ExpandEntity(int entity, Pass pass, Entities& next, bool& hasMirrors);

  // One kind of connection each; an entity passes each of them once.
  void UpdateScaledEdgeData(int edge);
  void UpdateOffsetData(int face, Entities& next);
  void UpdateCoincidentData(int face, Entities& next);
  bool UpdateOffsetRelationData(int entity, Entities& next);
  void UpdateBlendData(int entity, Entities& next);
  void UpdateDependentBlendData(int entity, Entities& next);
  void UpdateDependentChamferData(int entity, Entities& next);
  void UpdateLaminarEdgeData(int face);
  void UpdateIdenticalECData(int entity, Entities& next);
  void UpdateControlPointData(int entity, Entities& next);
  void UpdateInterpolationPointData(int entity, Entities& next);
  // [PureExpansionStructures.cpp]
  bool UpdateMirrorData(int entity, Entities& next);  // answers whether there was a new one
  void UpdatePatternData(int entity, Entities& next);
  void UpdateContourFlangeData(int face, Entities& next);
  void UpdateCornerData(int face, Entities& next);

  bool FollowOffsetRelation(Relation& relation, Entities& next);
  void FollowDependentChamfer(const ChamferDataUnit& chamfer, Entities& next);
  void FollowIdenticalClass(EquivalenceClass& members, Entities& next);
  void FollowPatternPosition(const PatternPosition& position, Entities& next);
  void FollowFlangePosition(int face, const FlangePosition& position, Entities& next);
  std::vector<Corner*> FindCorners(int face) const;
  void FollowCorner(int face, Corner& corner, Entities& next);

  enum class Stage {
    FirstPass,
    SecondPass,
    ScaledEdge,
    Offset,
    Coincident,
    OffsetRelation,
    Blend,
    DependentBlend,
    DependentChamfer,
    LaminarEdge,
    ContourFlange,
    ControlPoint,
    InterpolationPoint,
    Pattern,
    Count,
  };
  bool HasPassed(Stage stage, int entity) const {
    const auto passed = passed_.find(entity);
    return passed != passed_.end() && passed->second[static_cast<int>(stage)];
  }
  bool IsFirstVisit(Stage stage, int entity) {
    auto passed = passed_[entity][static_cast<int>(stage)];
    return !passed && (passed = true);
  }

  PurityManager& purity_;
  std::unordered_map<int, std::bitset<static_cast<int>(Stage::Count)>> passed_;
  std::set<int> offsetRelations_;
  std::set<int> identicalClasses_;
  std::set<Mirror::SymmetryPair> mirroredPairs_;
  std::set<PatternPosition, PatternPositionLessThan> patternPositions_;
  std::set<Corner*, TaggedEntityPtrLessThan> corners_;
};

}  // namespace VOVERAD019
