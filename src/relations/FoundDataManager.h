#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class ConfigureFoundData;
class EquivalenceClass;
class FoundData;
class Interaction;
class Object;
class QOROffsetData;
class Relation;
class VirtualVertex;

// Knows for everything that was found whether the host, or a configure, has relaxed it. Between configures it knows the
// records of the last one; their states are always the present ones.
class FoundDataManager {
 public:
  FoundDataManager();
  ~FoundDataManager();

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }

  // The records of a configure.
  void ReInitialise();  // before it
  FoundData* FindExistingFoundData(const ConfigureFoundData& found) const;
  FoundData* AddFoundData(EquivalenceClass* equivalenceClass) const;  // for the staged operation
  FoundData* AddFoundData(Relation* relation) const;
  bool AddOrUpdateFoundData(const ConfigureFoundData& found, bool isImpure, bool appliesValue);  // false without one

  // Nothing is relaxed while queries are disabled. Who asks of thousands asks first whether anything can be.
  bool CanAnyBeRelaxed() const;
  bool IsRelaxed(const ConfigureFoundData& found) const;
  bool IsRelaxed(const QOROffsetData& offset) const;
  bool IsRelaxed(const EquivalenceClass* equivalenceClass) const;
  bool IsRelaxed(const Relation* relation) const;
  bool IsRelaxed(const VirtualVertex* vertex) const;
  bool IsBlendRadiusRelaxedExplicitly(int blendFace) const;  // by the host
  bool IsRelationValueRelaxedExplicitly(const Relation* relation) const;
  bool IsEquivalenceClassMemberRelaxed(const Object* member) const;  // in all classes at the top
  bool IsMembershipRelaxed(const Object* member, const Object* parent) const;

 private:
  friend class FoundDataRelaxedQueryDisabler;
  friend class FoundDataManagerTester;

  bool IsHeldByClassAtTop(const Object* member, const Object* object) const;
  FoundData* AddFoundData(Object* object, FoundData* present, QOR::FoundDataType type) const;
  std::vector<FoundData*> FindRecords(int key) const;  // those that are still there
  // During a configure, what the model no longer supports is relaxed as the host has asked. [FoundDataRelaxation.cpp]
  void AutoRelax(const Object* object) const;
  void RelaxUnsupported(const Object* object) const;
  bool IsRelaxableObject(const Object* object) const;
  bool IsUnsupported(const Relation& relation) const;
  std::vector<Object*> FindUnsupportedMembers(const EquivalenceClass& shared) const;
  bool IsRelaxedFrom(const Object* between, const Object* parent) const;
  bool IsMembershipRelaxed(const Object* member, const Object* parent, bool isDeep) const;
  bool IsMembershipRelaxedInClassesBetween(const Object* member, const Object* parent, bool isDeep) const;
  bool VerifyMemberSatisfiesRelation(const Relation* relation, const Object* member) const;

  Interaction* interaction_ = nullptr;
  mutable std::map<int, std::set<int>> records_;  // their tags, by an object, a face or a feature
  // Ids, as objects may go while a configure runs.
  mutable std::set<int> analysedObjects_;  // by this configure, for relaxing
  std::set<int> operationObjects_;         // never relaxed by themselves
  bool areQueriesDisabled_ = false;
};

// While it lives nothing counts as relaxed.
class FoundDataRelaxedQueryDisabler {
 public:
  explicit FoundDataRelaxedQueryDisabler(Interaction& interaction);
  ~FoundDataRelaxedQueryDisabler();
  FoundDataRelaxedQueryDisabler(const FoundDataRelaxedQueryDisabler&) = delete;
  FoundDataRelaxedQueryDisabler& operator=(const FoundDataRelaxedQueryDisabler&) = delete;

 private:
  Interaction& interaction_;
};

}  // namespace VOVERAD019
