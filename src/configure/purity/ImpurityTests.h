#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "features/patterns/Mirror.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ChamferDataUnit;
class CoordinateSystem;
class EquivalenceClass;
class Object;
class Pattern;
class PurityManager;
class Reference;
class Relation;
class VirtualVertex;
enum class ThicknessFacesRigidity;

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
    int bevel = 0;                                     // what only goes along with it does not hold its boundary
    enum class Layer { None, First, Second } layer{};  // relations within this layer of a plate do not count

    bool operator==(const Terms&) const = default;
  };
  // None when the configure failed meanwhile.
  std::optional<bool> EntityIsImpure(int entity, const Terms& terms);
  std::optional<bool> EntityIsImpureIncludingConfigureConnections(int entity);
  bool AreEndsImpure(int entity);  // itself, and its vertices where these count

  bool IsPureQOREntity(int entity, const Terms& terms);
  bool IsPureOffsetRelation(Relation& relation);
  bool IsIdenticalECPureCandidate(EquivalenceClass& equivalenceClass);
  bool IsVirtualVertexPointPure(VirtualVertex& vertex);

  // Faces that the edit makes again, and what holds several of them. [ImpurityTestsFaces.cpp]
  bool GetReblendPurity(int blend, double* radius);
  bool GetChamferPurity(int chamfer);
  bool IsChamferHeld(int face);
  bool IsDependentChamferPure(const ChamferDataUnit& chamfer);
  bool IsSharedDependentBlendImpure(int face, int other);  // a blend between faces that offsets tie to them
  bool IsFirstEntityListOnlyPure(const std::vector<int>& first, const std::vector<int>& second);
  bool IsRigidFeatureImpure(int feature);
  bool IsFacePureBetweenEdges(int face, int firstEdge, int secondEdge);
  ThicknessFacesRigidity DetermineThicknessFacesRigidity(const std::vector<int>& faces, int plate);

  // [ImpurityTestsStructures.cpp]
  bool IsMirrorSymmetryPairPure(const Mirror::SymmetryPair& pair);

  // Wires are held by the shape of their edges, too. [ImpurityTestsWires.cpp]
  bool ShouldHeightLockProfileBcurve(int edge);

 private:
  friend class ConfigureManager2Tester;

  using Objects = std::set<const Object*, TaggedEntityPtrLessThan>;

  bool IsPureQOREntityObjectCheck(int entity, const Objects& excluded, const Terms& terms);
  bool IsHeldBy(int entity, Reference& reference, Object& user, const Terms& terms);
  bool IsHeldByRelation(int entity, Reference& reference, Relation& relation, const Terms& terms);
  bool IsHeldByPointOfCurve(const Object& point);
  bool IsHeldRigidly(Relation& relation);  // of a wire
  bool IsInFaceChange(int entity);         // by itself, and not with the coordinate system of its body
  bool IsVirtualVertexPure(VirtualVertex& vertex, const Terms& terms);
  bool AreDependentBlendsPure(int face, const Terms& terms);
  bool HasEqualLengthRelation(int entity) const;
  bool IsPureQOREntityBoundaryCheck(int entity, const Terms& terms);
  bool IsPureQOREntityFeatureAndPlateChecks(int face, int plate);
  bool IsReblendCandidate(int blend);

  bool IsRelationPureForPlateLayers(const Relation& relation, Terms::Layer layer);
  bool AreFacesPureForLayerMode(const std::vector<int>& faces, Terms::Layer layer);
  bool IsPureCoordinateSystemObjectCheck(const CoordinateSystem& coordinateSystem);
  std::optional<bool> IsThicknessFacePure(int face, int plate, bool isNested);
  bool ExcludeThicknessFacesBecauseCPFUnder(const std::vector<int>& faces) const;

  bool IsRigidFeatureOfSparsePattern(int feature);
  bool IsPatternPure(Pattern& pattern, int entity);
  bool IsStructurePatternPure(Pattern& pattern, int entity);
  bool AreBlendUndersInOneOccurrence(const Pattern& pattern, int entity, const std::vector<int>& unders);
  bool IsMirrorPure(Mirror& mirror, Reference& reference);

  bool IsHeldThroughWire(int entity, const Terms& terms);
  bool IsPureQOREntityProfileOrSketchWireBodyEntityChecks(int entity);
  std::vector<int> LeaveOutRibs(int vertex, std::vector<int> edges) const;
  bool IsWireVertexPure(int vertex);
  bool IsHeldByRelation(int edge, bool isCarried) const;
  bool IsCarriedAlone(int arc) const;
  bool CanEdgesComeApart(int vertex, const std::vector<int>& edges) const;
  bool GoesAlongWithArc(int vertex, const std::vector<int>& edges) const;
  bool IsFreeAtWireVertex(int edge, int vertex, const std::vector<int>& edges);
  bool IsProfileVertexHeldByPattern(int vertex, const std::vector<int>& edges);
  bool IsTangentPointOfRelaxedRelation(int vertex, const std::vector<int>& edges);
  std::vector<int> ProfileVertexGetEquivalentPurityEntities(int vertex);  // free ends that symmetry ties to it

  PurityManager& purity_;
  std::map<int, std::optional<bool>> answers_;  // on the usual terms
};

}  // namespace VOVERAD019
