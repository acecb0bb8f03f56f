#pragma once

#include <map>
#include <optional>
#include <set>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Mirror;
class Object;
class Pattern;
class PurityManager;
class Reference;
class Relation;
class VirtualVertex;

// Whether something of its own holds an entity: relations, classes, rules, features, or what holds its boundary.
class ImpurityTests {
 public:
  explicit ImpurityTests(PurityManager& purity) : purity_(purity) {}

  struct Terms {
    bool countFound = true;  // what the find has found again holds it too
    int plate = 0;           // the one plate that may hold it
    bool countDependentBlends = false;
    bool allowEndData = false;  // relations that an end's supports hold do not count
    bool countBoundary = true;
    bool followPure = true;  // offsets and identical classes that can be followed do not hold it
    const Object* excluded = nullptr;

    bool operator==(const Terms&) const = default;
  };
  // None when the configure failed meanwhile.
  std::optional<bool> EntityIsImpure(int entity, const Terms& terms);
  std::optional<bool> EntityIsImpureIncludingConfigureConnections(int entity);
  bool AreEndsImpure(int entity);  // itself, and its vertices where these count

  bool IsPureQOREntity(int entity, const Terms& terms);
  bool IsPureOffsetRelation(Relation& relation);
  bool IsIdenticalECPureCandidate(EquivalenceClass& equivalenceClass);

 private:
  using Objects = std::set<const Object*, TaggedEntityPtrLessThan>;

  bool IsPureQOREntityObjectCheck(int entity, const Objects& excluded, const Terms& terms);
  bool IsHeldBy(int entity, Reference& reference, Object& user, const Terms& terms);
  bool IsHeldByPointOfCurve(const Object& point);
  bool IsHeldThroughWire(int entity, const Terms& terms);
  bool IsVirtualVertexPure(VirtualVertex& vertex, const Terms& terms);
  bool AreDependentBlendsPure(int face, const Terms& terms);
  bool HasEqualLengthRelation(int entity) const;
  bool IsRigidFeatureOfSparsePattern(int feature);
  bool IsPureQOREntityBoundaryCheck(int entity, const Terms& terms);
  bool IsPureQOREntityFeatureAndPlateChecks(int face, int plate);
  bool IsPureQOREntityProfileOrSketchWireBodyEntityChecks(int entity);
  bool IsPatternPure(Pattern& pattern, int entity);
  bool IsMirrorPure(Mirror& mirror, Reference& reference);
  bool IsReblendCandidate(int blend);

  PurityManager& purity_;
  std::map<int, std::optional<bool>> answers_;  // on the usual terms
};

}  // namespace VOVERAD019
