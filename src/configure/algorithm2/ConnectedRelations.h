#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>

#include "configure/algorithm2/ConfigureStep.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConfigureFoundData;
class ConfigureRule;
class EquationDataForRelation;
class EquivalenceClass;
class Object;
class ReferenceBase;
class Relation;

// What relations, equivalence classes, dimensions and rules tie to a pair.
class ConnectedRelations : public ConfigureStep {
 public:
  explicit ConnectedRelations(ConfigureManager2& manager);
  ~ConnectedRelations();

  // From one pair. False ends its expansion. [ConnectedRelations.cpp]
  bool AddConnectedRelationData(const RefDefPair& pair, RigidTies* ties = nullptr);
  bool AddConnectedDimensionData(const RefDefPair& pair);
  void AddConnectedRelationEndData(const RefDefPair& pair);
  void AddConnectedRuleData(const RefDefPair& pair);
  void AddConnectedEquivalenceClassData(const RefDefPair& pair);

  // One relation, once, as it was reached from the entity, if any. False when the solver refuses it.
  // [ConnectedRelationsProcess.cpp]
  bool ProcessRelation(Relation* relation, const int* entity = nullptr);
  // Refused: nothing is recorded, and the processing answers what stands here.
  struct ProcessingCheck {
    bool isToBeProcessed = true;
    bool answer = true;
  };
  ProcessingCheck CheckShouldProcessRelation(Relation& relation, const int* entity);
  bool ShouldAddRelationAsRigidGroups(Relation& relation) const;
  bool IsRelationUsedByEquation(const Relation* relation) const;
  void AddConnectedEquations(Relation& relation);
  void AddConnectedSymmetricPlates(Relation& relation);

  // Classes, seen from the reference or the head through which they were reached. [ConnectedRelationsClasses.cpp]
  bool AddEquivalenceClassData(Object* origin, EquivalenceClass* equivalenceClass);
  EquivalenceClass* RefDefPairGetUsingIdenticalClass(const RefDefPair& pair, bool* isHead = nullptr) const;
  Pairs GetIdenticalClassMembers(const RefDefPair& pair) const;  // itself when it is in none
  EquivalenceClass* EmptyEquivalenceClassGetReplacement(EquivalenceClass* equivalenceClass) const;
  bool AddRefDefPairsOfRigidRelation(Relation* relation, ReferenceBase* reference, Pairs& pairs);
  Pairs AddSelfSymmetricFacesFromSymmetryPlane(const RefDefPair& seed);
  bool AutoRelaxIncludesEC(EquivalenceClass* equivalenceClass) const;
  bool AutoRelaxIncludesRelation(const Relation* relation) const;

  // What fixed relations hold. [ConnectedRelationsFixed.cpp]
  struct ClassFixing {
    QOR::RelationSubtype subtype;
    std::vector<Relation*> relations;
  };
  bool IsRefDefPairHeadReference(const RefDefPair& pair, EquivalenceClass** headed = nullptr) const;
  bool IsRefDefPairHeadReferenceOfIdenticalClasses(const RefDefPair& pair, EquivalenceClass** headed = nullptr) const;
  bool HasFixedRelation(const RefDefPair& pair) const;  // that holds all of it, or fixed supports
  bool IsEquivalenceClassFixed(EquivalenceClass& equivalenceClass, ClassFixing& fixing) const;
  bool AreEntitiesOnOneCoordinateSystemBody(const std::vector<int>& entities) const;
  bool AreRelationsOfReferenceOnOneCoordinateSystemBody(const ReferenceBase& reference) const;

  // For the relations and classes that the staged operations make. [ConnectedRelationsNew.cpp]
  void DefineRulesForNewOperationRelationsAndECs();

 private:
  // From a reference, either way.
  bool FollowRelation(Relation* relation, int entity);
  bool FollowRigidRelation(Relation* relation, Reference* reference, RigidTies& ties);
  bool FollowRigidRelationsOfWireClass(Reference& reference, RigidTies& ties);
  void AddRelationsOfRelatedVertices(const RefDefPair& vertex);
  void HoldRelationEnd(Reference& reference);
  void AddRulesOfMovingRelationEnd(Reference& reference);
  bool IsOnOneCoordinateSystemBody(const Pairs& pairs, int entity) const;

  // One relation: whether it counts, and what comes with it.
  ProcessingCheck Refuse(QOR::ResultType result);
  static void AppendEntities(const ReferenceBase& reference, std::vector<int>& entities);  // of a loop, all
  bool IsRelationWithinCoordinateSystemBody(const Relation& relation, int entity) const;
  bool CanLoopOffsetRelationBeProcessed(const Relation& relation) const;
  void AddSoftRelationRule(Relation& relation);
  void AddOffsetValueRules(Relation& relation);
  void AddImplicitSymmetricPairs(Relation& relation, ConfigureFoundData& data);
  Pairs FindSelfSymmetricFaces(const RefDefPair& seed);

  // What the staged operations make.
  void DefineRulesForNewRelation(const Relation& relation);
  void DefineRulesOfNewObject(std::vector<ConfigureRule> rules);
  std::optional<RefDefPair> GetLastMemberBeforeFind(EquivalenceClass& members) const;

  std::map<Relation*, std::vector<std::shared_ptr<EquationDataForRelation>>, TaggedEntityPtrLessThan> equations_;
  std::set<const EquationDataForRelation*> processedEquations_;
  std::set<std::pair<int, int>> processedPlatePairs_;
};

}  // namespace VOVERAD019
