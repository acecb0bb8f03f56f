#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "features/patterns/Mirror.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class ChamferDataUnit;
class ConfigureConnectionArray;
class ConfigureManager2;
class ControlPoint;
class Corner;
class EquivalenceClass;
class ImpurityTests;
class InterpolationPoint;
class LaminarEdgeControlDataUnitArray;
class PatternPosition;
class PureExpansion;
class Relation;
class VirtualVertex;
enum class ThicknessFacesRigidity;
struct FlangePosition;

// Decides for a configure which entities can be left to the face change, since nothing but their connections holds
// them. All others go to the solver.
class PurityManager {
 public:
  using Pairs = std::vector<RefDefPair>;

  // The connections are kept by the caller, and start empty. Without them it has its own.
  PurityManager(ConfigureManager2& manager, ConfigureConnectionArray* connections);
  ~PurityManager();
  PurityManager(const PurityManager&) = delete;
  PurityManager& operator=(const PurityManager&) = delete;

  ConfigureManager2& GetManager() const { return manager_; }
  ConfigureConnectionArray& GetConnections() const { return *connections_; }
  LaminarEdgeControlDataUnitArray& GetLaminarEdgeControls() const { return *laminarEdgeControls_; }

  // Seeds that the edit moves by itself are impure, others are carried along. [PurityManager.cpp]
  void InitialiseFromOperationSeeds();
  bool IsImpureSeed(int entity) const { return impureSeeds_.contains(entity); }
  bool IsPureSeed(int entity) const { return pureSeeds_.contains(entity); }

  // Follows the connections of an entity, once, and settles which of them are pure. False when the configure failed.
  bool ExpandPure(const Pairs& seeds);
  bool ExpandPure(int entity);
  bool HasReached(int entity) const;  // or begins there

  // After the library has configured.
  void SetConfigureConnectionsConfiguredStatus(bool isConfigured);
  void SetConnectionRigidity();
  void MarkConnectionsConnectedToConfiguredEntities();
  const std::vector<int>& GetConfiguredOutsideSolver() const { return configuredOutsideSolver_; }
  std::vector<int> GetAllDependentEntities(int entity) const;                       // that any of its connections name
  std::set<int> CollectDependentEntitiesOfSeeds(const std::set<int>& seeds) const;  // through pure connections

  std::vector<int> GetDependentBlends(int entity) const;  // with those that are only labelled

  // Connections that are known to be pure, for an edge or a corner that is pulled off a wire.
  void AddControlPointConnection(ControlPoint& point);
  void AddIdenticalECConnection(EquivalenceClass& members);
  void AddInterpolationPointConnection(InterpolationPoint& point);

  // The answers. [ImpurityTests.h]
  bool QueryEntityImpurity(int entity);  // false also when it cannot be told
  bool QueryEntityImpurityOfEnds(int entity);
  std::optional<bool> EntityIsImpure(int entity);  // by itself; none when the configure failed
  bool IsPureOffsetRelation(Relation& relation);   // the face change can keep the distance
  bool IsIdenticalECPureCandidate(EquivalenceClass& members);
  bool IsMirrorSymmetryPairPure(const Mirror::SymmetryPair& pair);
  bool IsEntityPureForRule(int entity, int plate);
  bool IsVirtualVertexPointPure(VirtualVertex& vertex);
  bool GetReblendPurity(int face, double* radius);
  bool GetChamferPurity(int face);
  bool IsDependentChamferPure(const ChamferDataUnit& chamfer);
  bool IsChamferHeld(int face);  // by more than relations that its ends lean on
  bool IsFirstEntityListOnlyPure(const std::vector<int>& first, const std::vector<int>& second);
  bool IsRigidFeatureImpure(int feature);
  bool IsSharedDependentBlendImpure(int face, int other);
  bool IsFacePureBetweenEdges(int face, int firstEdge, int secondEdge);
  bool ShouldHeightLockProfileBcurve(int edge);
  ThicknessFacesRigidity DetermineThicknessFacesRigidity(const std::vector<int>& faces, int plate);

  // Of the connection that stands for the thing. Where it is still open, it is settled first.
  // [PurityManagerConnections.cpp]
  std::optional<bool> IsIdenticalECImpure(const EquivalenceClass& members) const;  // none without a connection
  bool IsScaledEdgeConnectionImpure(int edge) const;
  bool IsOffsetRelationConnectionImpure(const Relation& relation, const int* seed);
  bool IsSymmetryPairConnectionImpure(const Mirror::SymmetryPair& pair) const;  // also when something else mirrors it
  using RigidSymmetry = std::pair<const Mirror*, std::pair<std::vector<Reference*>, std::vector<Reference*>>>;
  bool IsMirrorImpure(const RigidSymmetry& symmetry) const;
  bool IsContourFlangePositionImpure(const FlangePosition& position);
  bool IsCornerLabelImpure(Corner& corner, int label, int face);
  bool IsDependentFacePatternPositionImpure(const PatternPosition& position);

 private:
  friend class ConfigureManager2Tester;

  ConfigureManager2& manager_;
  std::unique_ptr<ConfigureConnectionArray> ownConnections_;
  ConfigureConnectionArray* connections_;
  std::unique_ptr<LaminarEdgeControlDataUnitArray> laminarEdgeControls_;
  std::unique_ptr<PureExpansion> expansion_;
  std::unique_ptr<ImpurityTests> tests_;

  std::set<int> impureSeeds_;
  std::set<int> pureSeeds_;
  std::map<int, bool> expanded_;  // with whether the search found something impure
  std::vector<int> configuredOutsideSolver_;
};

}  // namespace VOVERAD019
