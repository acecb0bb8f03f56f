#pragma once

#include <set>
#include <vector>

#include "common/TagSet.h"
#include "host/Result.h"
#include "relations/finder/FoundRelationship.h"

namespace VOVERAD019 {

class ConfigureRule;
class ConfigureRuleCluster;
class CoplaxisPlane;
class EquivalenceClass;
class Object;
class Reference;
class ReferenceBase;
class Relation;
class RelationDefData;
class RelationshipFinder;

// One class or plane in the making, as it collects its members.
struct FoundRelationshipWorkRecord {
  using Members = std::vector<FoundRelationshipMember>;

  explicit FoundRelationshipWorkRecord(FoundRelationship& relationship);
  void AddRelationship(FoundRelationship& relationship);  // with those of its members that are new
  void AddMemberObject(Object* object);
  std::vector<RefDefPair> CollectUncovered(const std::vector<RefDefPair>& pairs) const;

  const FoundRelationship& origin;
  std::vector<FoundRelationship*> relationships;  // all that get the new objects
  Members pendingMembers;
  std::set<FoundRelationshipMember> seenMembers;

  std::vector<Object*> memberObjects;  // in the order of finding
  TagSet knownMemberObjects;
  std::vector<RefDefPair> coveredPairs;       // all that the member objects stand for
  std::vector<Object*> createdMemberObjects;  // to be destroyed when nothing comes of it
  void DestroyCreatedMemberObjects();
};

// Makes of found relationships what an interaction works with: equivalence classes, relations, planes of axes and
// rules. What exists already is found again, also while a configure makes classes grow. Each relationship then knows
// its objects; those that are new are recorded as created by the find.
class FrameworkObjects {
 public:
  using Members = std::vector<FoundRelationshipMember>;

  explicit FrameworkObjects(RelationshipFinder& finder);

  // Stops at the first failure. Redundant relationships get nothing. Those that got nothing can be tried again.
  QOR::ResultType CreateOrGetAllFrameworkObjects(const std::vector<FoundRelationship*>& relationships);

 private:
  friend class RelationshipFinderTester;

  using Pairs = std::vector<RefDefPair>;

  // What the relationships of one call end in.
  struct Results {
    std::vector<Object*> objects;
    std::vector<Object*> created;
    std::vector<ConfigureRuleCluster> rules;
  };

  // Each step is false, or null, when it fails; the code is then in the result. [FrameworkObjects.cpp]
  bool CreateOrGet(FoundRelationship& relationship);
  bool Fail(QOR::ResultType code);
  void RecordCreated(const std::vector<Object*>& objects);
  // What stands for a nested relationship as an end of a relation: the head of its class, in the member's instance.
  Reference* GetOrCreateMemberReference(const FoundRelationshipMember& member, std::vector<Object*>* created = nullptr);
  // Of all members, each once, in their order.
  bool GetMemberRefDefPairs(const Members& members, Pairs& pairs);

  // Equivalence classes. [FrameworkClasses.cpp]
  using Classes = std::vector<EquivalenceClass*>;
  bool CreateOrGetEquivalenceClass(FoundRelationship& relationship);
  Classes GrowEquivalenceClassMembers(FoundRelationshipWorkRecord& record);
  Classes AddPendingMembers(FoundRelationshipWorkRecord& record, const std::set<FoundRelationshipMember>& redundant);
  bool IsMemberOfExistingClass(const FoundRelationshipMember& member, const FoundRelationship& relationship);
  void CompleteClassMembers(FoundRelationshipWorkRecord& record, const Pairs& pairs,
                            std::set<FoundRelationshipMember>& redundant);
  Object* GetOrCreateEquivalenceClassMember(const FoundRelationshipMember& member, bool& isCreated);
  bool CreateOrMergeEquivalenceClass(FoundRelationshipWorkRecord& record, const Classes& existing,
                                     EquivalenceClass*& made);
  std::vector<Object*> FindExistingObjectsForMember(const FoundRelationshipMember& member) const;
  void AddRedundantGroupsOfIdenticalClass(EquivalenceClass& made, const FoundRelationshipWorkRecord& record);
  void AddRedundantGroups(EquivalenceClass& made, const FoundRelationshipWorkRecord& record);

  // Relations. [FrameworkRelations.cpp]
  bool CreateOrGetRelationObjects(FoundRelationship& relationship);
  bool CreateOrGetRelation(FoundRelationship& relationship, Results& results);
  bool CreateOrGetSymmetricRelation(FoundRelationship& relationship, Results& results);
  Pairs FindSymmetryKeepCoincidentPairs(const FoundRelationship& relationship, const Relation& relation,
                                        const Pairs& pairs, const Members& members) const;
  bool FindOrCreateRelation(const RelationDefData& definition, Results& results, Relation*& relation);
  bool AreUnrelated(const std::vector<ReferenceBase*>& references);

  // Planes of axes. [FrameworkPlanes.cpp]
  using Planes = std::vector<CoplaxisPlane*>;
  bool CreateOrGetCoplaxisPlane(FoundRelationship& relationship, Results& results);
  Planes GrowCoplaxisPlaneMembers(FoundRelationshipWorkRecord& record);
  bool IsMemberOfExistingPlane(const FoundRelationshipMember& member, const GeometryData& shape) const;
  void CompletePlaneMembers(FoundRelationshipWorkRecord& record, const Planes& planes);
  bool CreateOrMergeCoplaxisPlane(FoundRelationshipWorkRecord& record, const Planes& existing, Results& results,
                                  CoplaxisPlane*& plane);
  bool IsCoplaxisDirectionFixed(const RefDefPair& pair) const;
  Pairs FindConflictingDirections(const Pairs& directions) const;
  bool CreateCoplaxisDirectionRelations(CoplaxisPlane& plane, const Pairs& directions, Results& results);
  bool CreateCoplaxisMemberRelations(CoplaxisPlane& plane, FoundRelationshipWorkRecord& record, Results& results);

  // Rules for what is symmetric in itself. [FrameworkSelfSymmetry.cpp]
  bool CreateSelfSymmetryRelationObjects(FoundRelationship& relationship, Results& results);
  static void AddPartnerRules(const FoundRelationship& relationship, const Pairs& pairs, QOR::RuleType type,
                              bool isProjection, std::vector<ConfigureRule>& rules);
  bool CreateSelfSymmetryPlaneRules(const FoundRelationshipMember& member, const RefDefPair& planePair,
                                    std::vector<ConfigureRule>& rules);

  RelationshipFinder& finder_;
  Interaction* const interaction_;
  QOR::ResultType result_{};

  // A class may lie on thousands of planes, one after the other. What its reference is related to is listed once.
  struct Related {
    const ReferenceBase* reference = nullptr;
    std::size_t userCount = 0;  // as many as it had then, with this one as the last
    const Object* lastUser = nullptr;
    TagSet partners;
  };
  Related related_;
  std::vector<ReferenceBase*> lastReferences_;
};

}  // namespace VOVERAD019
