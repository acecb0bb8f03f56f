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
class Dir;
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

  // From one pair. False ends its expansion. [ConnectedRelations.cpp, ConnectedRelationsEnds.cpp]
  bool AddConnectedRelationData(const RefDefPair& pair, RigidTies* ties = nullptr);
  bool AddConnectedDimensionData(const RefDefPair& pair);
  void AddConnectedRelationEndData(const RefDefPair& pair);
  void AddConnectedRuleData(const RefDefPair& pair);
  void AddConnectedEquivalenceClassData(const RefDefPair& pair);

  // One relation, once, as it was reached from the entity, if any. False when the solver refuses it.
  // [ConnectedRelationsProcess.cpp, ConnectedRelationsSymmetry.cpp]
  bool ProcessRelationData(Relation* relation, const int* entity = nullptr);
  // Refused: nothing is recorded, and the processing answers what stands here.
  struct ProcessingCheck {
    bool isToBeProcessed = true;
    bool answer = true;
  };
  bool IsOfFreeConic(const Relation& relation) const;
  ProcessingCheck CheckShouldProcessRelation(Relation& relation, const int* entity);
  bool ShouldAddRelationAsRigidGroups(Relation& relation) const;
  void AddEquation(const EquationDataForRelation& equation);  // comes in with the first of its relations
  bool IsRelationUsedByEquation(const Relation* relation) const;
  void AddConnectedEquations(Relation& relation);
  void AddConnectedSymmetricPlates(Relation& relation);

  // Classes, seen from the reference or the head through which they were reached. [ConnectedRelationsClasses.cpp,
  // ConnectedRelations.cpp]
  bool AddEquivalenceClassData(Object* origin, EquivalenceClass* equivalenceClass);
  EquivalenceClass* RefDefPairGetUsingIdenticalClass(const RefDefPair& pair, bool* isHead = nullptr) const;
  Pairs RefDefPairGetIdenticalMembers(const RefDefPair& pair) const;  // itself when it is in none
  EquivalenceClass* EmptyEquivalenceClassGetReplacement(EquivalenceClass* equivalenceClass) const;
  bool AutoRelaxIncludesEC(EquivalenceClass* equivalenceClass) const;
  bool AutoRelaxIncludesRelation(const Relation* relation) const;

  // What moves with a reference since the relation holds them together. [ConnectedRelationsRigid.cpp]
  bool AddRefDefPairsOfRigidRelation(Relation* relation, ReferenceBase* reference, Pairs& pairs);
  // Faces on both sides of an edge that lies in a symmetry plane. [ConnectedRelationsSymmetry.cpp]
  Pairs AddSelfSymmetricFacesFromSymmetryPlane(const RefDefPair& seed);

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
  bool FollowLengthsOfEdges(int vertex);
  bool IsOnOneCoordinateSystemBody(const Pairs& pairs, int entity) const;

  // Ends of relations that lean on others. [ConnectedRelationsEnds.cpp]
  void HoldRelationEnd(Reference& reference);
  void AddRulesOfMovingRelationEnd(Reference& reference);
  std::vector<ConfigureRule> MakeMovingEndRules(const Relation& relation, Reference& support, const Dir& direction,
                                                int plate) const;

  // One relation: whether it counts, and what comes with it.
  ProcessingCheck Refuse(QOR::ResultType result);
  static void AppendEntities(const ReferenceBase& reference, std::vector<int>& entities);  // of a loop, all
  bool IsRelationWithinCoordinateSystemBody(const Relation& relation, int entity) const;
  bool CanLoopOffsetRelationBeProcessed(const Relation& relation) const;
  void AddSoftRelationRule(Relation& relation);
  void AddOffsetValueRules(Relation& relation);

  // What the staged operations make.
  void DefineRulesForNewRelation(const Relation& relation);
  void KeepMirror(const Relation& found);
  void DefineRulesOfNewObject(std::vector<ConfigureRule> rules);
  std::optional<RefDefPair> GetLastMemberBeforeFind(EquivalenceClass& members) const;

  // What a symmetry holds besides its ends.
  void AddImplicitSymmetricPairs(Relation& relation, ConfigureFoundData& data);
  void AddSymmetricVerticesOfWires(Relation& relation, ConfigureFoundData& data);
  void AddEdgesOnFaceIntersectionAsSymmetricPairs(int first, int second, ConfigureFoundData& data);
  Pairs FindSelfSymmetricFaces(const RefDefPair& seed);

  // One class, or what has a label like one.
  void AddCoincidentFaces(int face);
  bool RecordEquivalenceClass(EquivalenceClass& equivalenceClass, bool isForHead);
  void AddMemberClasses(Object* origin, const EquivalenceClass& equivalenceClass);
  void AddClassesAbove(Object* origin, const EquivalenceClass& equivalenceClass);
  void RelaxEquivalenceClass(EquivalenceClass& equivalenceClass);

  std::map<Relation*, std::vector<std::shared_ptr<const EquationDataForRelation>>, TaggedEntityPtrLessThan> equations_;
  std::set<const EquationDataForRelation*> processedEquations_;
  std::set<std::pair<int, int>> processedPlatePairs_;
  std::set<Relation*, TaggedEntityPtrLessThan> followedRigidRelations_;
  std::set<std::pair<int, int>> memberships_;  // ids of entities and of classes that they are in, also by others
  std::set<int> relatedVertices_;              // whose relations came in through another vertex
};

}  // namespace VOVERAD019
