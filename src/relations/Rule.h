#pragma once

#include <map>
#include <vector>

#include "geometry/Vec.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class ConfigureRule;

// Asks every edit for one behaviour of its references: that a face stays, that two keep their distance. The application
// makes rules, and a configure makes one of each that it could keep. References know the rule as their user.
class Rule : public SerializableObject {
 public:
  using References = std::vector<ReferenceBase*>;

  // The one rule of its kind on the references, new or existing. A late one can be made between configure and start.
  static Rule* Create(Interaction* interaction, const std::vector<Reference*>& references, QOR::RuleType type,
                      QOR::RuleState state, const Vec& direction, bool isFound, bool isApplicationDefined,
                      QOR::ResultType& result);
  static Rule* CreateLateRule(Interaction* interaction, const std::vector<Reference*>& references, QOR::RuleType type,
                              const Vec& direction, QOR::ResultType& result);
  static Rule* CreateFromConfigureRule(Interaction* interaction, const ConfigureRule& rule, bool isApplied);
  static Rule* TestCreate(Interaction* interaction, const References& references, QOR::RuleType type,
                          QOR::RuleState state, const Vec& direction, bool isFound, bool isApplicationDefined);
  ~Rule() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;

  // Files. The copy that a find keeps has no interaction, and no reference knows it. [RuleIO.cpp]
  bool DoIO(SnapshotXMLIO& io) override;
  bool DoIONonPersistent(Interaction* interaction, SnapshotXMLIO& io);
  static Rule* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  static Rule* CreateNonPersistentFromXML(Interaction* interaction, SnapshotXMLIO& io);

  QOR::RuleType GetRuleType() const { return fields_.type; }
  QOR::RuleState GetState() const { return fields_.state; }
  void SetState(QOR::RuleState state);
  const Vec& GetDirection() const { return fields_.direction; }  // or an axis; zero for rules without one
  bool IsLate() const { return fields_.isLate; }                 // added after a configure, and gone before the next
  bool IsApplicationDefined() const { return fields_.isApplicationDefined; }
  void SetIsApplicationDefined(bool isApplicationDefined);

  // From the last configure. Undo leaves it when a rule was applied.
  bool GetFoundInLastConfigure() const { return fields_.isFound; }
  void SetFoundInLastConfigure(bool isFound);
  bool GetAppliedInLastConfigure() const { return fields_.isApplied; }
  void SetAppliedInLastConfigure(bool isApplied) { fields_.isApplied = isApplied; }

  // References, in the order given, and what of each is meant. Null for a place that it does not have.
  const References& GetReferences() const { return fields_.references; }
  ReferenceBase* GetReference(int index = 0) const;
  bool GetReferenceSubtype(const ReferenceBase* reference, QOR::ReferenceSubtype& subtype) const;
  bool SetReferenceSubtype(ReferenceBase* reference, QOR::ReferenceSubtype subtype);  // only when that fits
  bool TestSetReferenceSubtype(ReferenceBase* reference, QOR::ReferenceSubtype subtype);

  bool GetIsDangling() const;
  bool GetIsSingleReferenceRule() const;  // of its kind
  // Whether the references can carry such a rule. The result may be left out.
  bool IsValid(QOR::ResultType* result) const;
  static bool IsReferenceCombinationValid(Interaction* interaction, const References& references, QOR::RuleType type,
                                          QOR::ReferenceSubtype subtype, QOR::ResultType* result);

 private:
  struct Fields {
    QOR::RuleType type{};
    QOR::RuleState state{};
    References references;
    std::map<const ReferenceBase*, QOR::ReferenceSubtype> subtypes;  // looked up only; none is the boundary
    Vec direction;
    bool isFound = false;
    bool isApplied = false;
    bool isApplicationDefined = false;
    bool isLate = false;
  };

  Rule(Interaction* interaction, const Fields& fields);

  static Rule* Make(Interaction* interaction, const Fields& fields);
  static Rule* FindExistingRule(const References& references, QOR::RuleType type, const Vec& direction);
  QOR::ReferenceSubtype GetSubtype(const ReferenceBase* reference) const;
  bool HasReference(const ReferenceBase* reference) const;
  int CompareReferences(const Rule& other, CompareMode mode) const;
  bool DoIOFields(Interaction* interaction, SnapshotXMLIO& io);
  bool DoIOReferences(Interaction* interaction, SnapshotXMLIO& io);

  Fields fields_;
};

}  // namespace VOVERAD019
