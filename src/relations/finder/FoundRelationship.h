#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "host/Enums.h"
#include "relations/finder/FoundRelationshipAuxInfo.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

class ConfigureRuleCluster;
class Interaction;
class Object;
class SymmetryChain;

// A geometric relationship that the finder has found. Its members are entities or other relationships, so relationships
// nest: the faces of one plane can be one side of a symmetry. The finder's cache owns it.
class FoundRelationship {
 public:
  using Type = QOR::GeometricFindRelationshipType;
  using Members = std::vector<FoundRelationshipMember>;

  // A relationship that uses another one, and the instance in which it sees it.
  using Use = std::pair<FoundRelationship*, Instance*>;
  struct UseLessThan {
    bool operator()(const Use& a, const Use& b) const;
  };
  using Uses = std::vector<Use>;  // in that order

  // The relationships among the members learn who uses them. A class reads its first member's geometry, unless it is
  // given.
  static std::unique_ptr<FoundRelationship> Create(Type type, const Members& members,
                                                   const FoundRelationshipAuxInfo* info = nullptr,
                                                   const GeometryData* geometry = nullptr);
  // One that was tested and does not count: nobody learns of it, and it is always redundant.
  static std::unique_ptr<FoundRelationship> CreateRejected(Type type, const Members& members,
                                                           const FoundRelationshipAuxInfo* info = nullptr);
  ~FoundRelationship();  // users lose it as a member
  FoundRelationship(const FoundRelationship&) = delete;
  FoundRelationship& operator=(const FoundRelationship&) = delete;

  // What may be related.
  static bool IsECRelationshipType(Type type);  // those that equivalence classes stand for
  static bool ValidateMemberCount(Type type, int count, bool isSelfSymmetry);
  static bool ValidateMembers(Type type, const Members& members, const FoundRelationshipAuxInfo* info);
  // A plane through axes says nothing when they coincide, or are all those of blends.
  static bool AreCoplaxisMembersRedundant(Type type, const Members& members, const FoundRelationshipAuxInfo* info,
                                          Interaction& interaction);

  Type GetType() const { return type_; }
  int GetIdentifier() const { return identifier_; }  // its place in the cache, -1 outside
  void SetIdentifier(int identifier) { identifier_ = identifier; }
  unsigned GetCreationOrder() const { return creationOrder_; }

  // Members, and all entities that they stand for.
  const Members& GetMembers() const { return members_; }
  int GetMemberCount() const { return static_cast<int>(members_.size()); }
  std::vector<RefDefPair> GetMemberRefDefPairs() const;
  Members GetEffectiveMembers() const;  // of redundant ones only the one that stands for them
  std::vector<RefDefPair> GetEffectiveMemberRefDefPairs() const;
  // Whether it stands for an entity whose geometry is of such a type.
  bool HasMemberGeometry(const std::function<bool(QOR::GeometricFindGeometryType)>& isSuch) const;

  // What its type adds.
  bool IsSelfSymmetry() const { return isSelfSymmetry_; }  // the members are symmetric among themselves
  bool IsSymmetryBetweenRigidGroups() const { return isSymmetryBetweenRigidGroups_; }
  void SetSymmetryBetweenRigidGroups();  // nothing happens unless it is symmetric
  double GetValue() const { return GetDetails().value; }
  const Dir& GetSameProjectionDirection() const { return GetDetails().sameProjectionDirection; }
  bool IsOffsetValueConstrained() const { return isOffsetValueConstrained_; }
  void SetOffsetValueConstrained(bool isConstrained) { isOffsetValueConstrained_ = isConstrained; }
  // The symmetry plane, what a coplaxis plane is made from, or the vertices at which edges touch.
  const std::vector<RefDefPair>& GetAuxiliarRefDefPairArray() const { return GetDetails().auxiliaryRefDefPairs; }
  RefDefPair GetAuxiliarRefDefPair(int index) const;  // none outside the list
  // What the members share: of a class the plane, axis, centre or geometry; of a coplaxis its plane.
  const GeometryData& GetAuxiliaryGeometry() const { return auxiliaryGeometry_; }
  // Entities of the first and of the second member between which it holds, side by side; none for a self-symmetry.
  std::vector<std::pair<RefDefPair, RefDefPair>> GetPairsThatSatisfyRelationship() const;
  // The same as indices into the entities of the two members. Of a self-symmetry, for each member its sense and its
  // partners.
  const std::vector<std::vector<int>>& GetSatisfyingIndices() const { return GetDetails().satisfyingIndices; }
  // One for each satisfying pair.
  const std::vector<Vec>& GetTouchPositions() const { return GetDetails().touchPositions; }
  // Of the first satisfying pair.
  const std::vector<double>& GetCurveParameters() const { return GetDetails().curveParameters; }
  EntityClass GetSymmetricPairEntityClass() const;  // face, edge or vertex before any other

  // Who uses it as a member or otherwise, and what it uses without having it as a member.
  const Uses& GetUsingRelationships() const { return usingRelationships_; }
  void AddUsingRelationship(const Use& use);
  void RemoveUsingRelationship(const Use& use);
  const std::vector<FoundRelationship*>& GetUsedRelationships() const { return GetDetails().usedRelationships; }
  void AddUsedRelationship(FoundRelationship* relationship);

  // Redundant is what other relationships or the structure of the model imply.
  bool IsRedundant() const;
  void SetAsRedundant();
  bool IsMarkedRedundant() const { return isMarkedRedundant_; }
  void UpdateCoplaxisRedundancy();
  // Positions of members under the key of their group. The key -1 and single members make no group.
  void SetRedundantGroups(const std::map<int, std::vector<int>>& groups);
  const std::vector<std::shared_ptr<const RedundantGroup>>& GetRedundantGroups() const {
    return GetDetails().redundantGroups;
  }
  bool IsProcessedForRedundantData() const { return isProcessedForRedundantData_; }
  void SetProcessedForRedundantData() { isProcessedForRedundantData_ = true; }

  // The relations, classes and planes made from it, which the interaction owns, and its rules.
  const std::vector<Object*>& GetFrameworkObjects() const { return frameworkObjects_; }
  void AddFrameworkObjects(const std::vector<Object*>& objects);
  const std::vector<ConfigureRuleCluster>& GetConfigureRuleClusters() const { return GetDetails().ruleClusters; }
  void SetConfigureRuleClusters(std::vector<ConfigureRuleCluster> clusters);
  void ClearFrameworkObjects();
  bool IsFrameworkVisited() const { return isFrameworkVisited_; }  // while objects are made from relationships
  void SetFrameworkVisited(bool isVisited) { isFrameworkVisited_ = isVisited; }

  SymmetryChain* GetSymmetryChain() const { return GetDetails().symmetryChain; }
  void SetSymmetryChain(SymmetryChain* chain) { EditDetails().symmetryChain = chain; }

 private:
  friend class RedundantDataManagerTester;

  FoundRelationship(Type type, const Members& members, const FoundRelationshipAuxInfo* info,
                    const GeometryData* geometry, bool isRejected);

  void SetAuxiliaryInfo(const FoundRelationshipAuxInfo& info);
  void SetSatisfyingPairs(const FoundRelationshipAuxInfo& info);
  void AddTouchedVertices(int edge1, int edge2, const Vec& position);
  void RegisterWith(const FoundRelationshipMember& member);
  void UnregisterFrom(const FoundRelationshipMember& member);
  void LoseMember(const FoundRelationshipMember& member);
  int CountEffectiveMembers(int most) const;
  bool HasUserThatCounts() const;

  const Type type_;
  const unsigned creationOrder_;
  int identifier_ = -1;
  const bool isRejected_;
  bool isSelfSymmetry_ = false;
  bool isSymmetryBetweenRigidGroups_ = false;
  bool isOffsetValueConstrained_ = true;
  bool isMarkedRedundant_ = false;
  bool isProcessedForRedundantData_ = false;
  bool isFrameworkVisited_ = false;
  Members members_;
  Uses usingRelationships_;
  std::vector<Object*> frameworkObjects_;
  GeometryData auxiliaryGeometry_;

  struct Details {
    double value = 0;
    Dir sameProjectionDirection;
    std::vector<RefDefPair> auxiliaryRefDefPairs;
    std::vector<std::vector<int>> satisfyingIndices;
    std::vector<Vec> touchPositions;
    std::vector<double> curveParameters;
    std::vector<FoundRelationship*> usedRelationships;
    std::vector<std::shared_ptr<const RedundantGroup>> redundantGroups;
    std::vector<ConfigureRuleCluster> ruleClusters;
    SymmetryChain* symmetryChain = nullptr;
  };
  const Details& GetDetails() const;
  Details& EditDetails();
  std::unique_ptr<Details> details_;  // thousands of classes have none
};

// Each relationship that has several effective members, with their entities.
std::vector<std::pair<FoundRelationship*, std::set<RefDefPair, RefDefPairLessThan>>>
ConstructFoundRelationshipRefDefPairSetVec(const std::vector<FoundRelationship*>& relationships);

}  // namespace VOVERAD019
