#pragma once

#include <set>
#include <vector>

#include "geometry/EntityClass.h"
#include "host/Enums.h"
#include "host/Names.h"

namespace VOVERAD019 {

class Instance;
class Interaction;
class Object;
class ReferenceBase;
struct DimensionEndDef;

// What a combination of references is judged by, one record for each.
struct ReferenceRecord {
  ReferenceRecord() = default;
  explicit ReferenceRecord(const ReferenceBase& reference);
  ReferenceRecord(int entity, Instance* instance, QOR::ReferenceBehaviour behaviour)
      : entity(entity), instance(instance), behaviour(behaviour) {}

  // Whether both name the same.
  bool operator==(const ReferenceRecord& other) const {
    return entity == other.entity && instance == other.instance && behaviour == other.behaviour &&
           referencedObject == other.referencedObject;
  }

  int entity = 0;  // 0 when the reference names an object
  Instance* instance = nullptr;
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  const Object* referencedObject = nullptr;
  const ReferenceBase* reference = nullptr;
};

// Finds out where the entities of some references live, to tell whether the references fit together.
class ReferenceAnalyser {
 public:
  ReferenceAnalyser(Interaction* interaction, std::vector<ReferenceRecord> records);
  template <class AnyReference>
  ReferenceAnalyser(Interaction* interaction, const std::vector<AnyReference*>& references,
                    const ReferenceBase* another = nullptr)
      : ReferenceAnalyser(interaction, MakeReferenceRecords({references.begin(), references.end()}, another)) {}

  const std::vector<ReferenceRecord>& GetRecords() const { return records_; }
  // Whether all name entities of bodies of one part, outside instances.
  bool IsSinglePart() const { return isSinglePart_; }
  // Whether all are seen in instances or name free geometry.
  bool HasNoBodies() const { return (instanceCount_ > 0 || bodylessCount_ > 0) && !hasBodies_; }
  bool HasProfileOrSketchReferences() const { return !inProfile_.empty() || !inSketch_.empty(); }

  // Whether the references can carry a relation or a rule. With the context check they must also be of one part, or all
  // stand free of it.
  bool WouldReferenceCombinationBeValid(QOR::RelationType type, bool checksContext, QOR::ResultType* result) const;
  bool WouldRuleReferenceCombinationBeValid(QOR::RuleType type, QOR::ReferenceSubtype subtype) const;
  // Whether the references of the ends can carry a dimension; the result says so too.
  static bool WouldDimensionEndCombinationBeValid(QOR::DimensionType type, const std::vector<DimensionEndDef>& ends,
                                                  QOR::ResultType& result);

 private:
  static bool HasDuplicateReferences(const std::vector<ReferenceRecord>& records);
  static std::vector<ReferenceRecord> MakeReferenceRecords(const std::vector<const ReferenceBase*>& references,
                                                           const ReferenceBase* another);
  void Analyse();
  std::vector<EntityClass> FindConstrainableClasses() const;
  bool IsRelationValid(QOR::RelationType type, bool checksContext) const;
  bool AreRelationGeometriesValid(QOR::RelationType type) const;
  bool IsOffsetValid(const std::vector<EntityClass>& classes) const;
  bool AreEquivalenceClassTypesValid(QOR::RelationType type) const;
  bool AreProfileAndSketchReferencesConsistent(bool isThirdExempt, bool arePlanesExempt) const;

  Interaction* interaction_;
  std::vector<ReferenceRecord> records_;
  bool hasBodies_ = false;
  int instanceCount_ = 0;
  int positioningCount_ = 0;
  int bodylessCount_ = 0;
  bool isSinglePart_ = false;
  // Positions of records, by what their entities belong to.
  std::set<int> inProfile_;
  std::set<int> inSketch_;
  std::set<int> ofCoplaxisPlanes_;
};

}  // namespace VOVERAD019
