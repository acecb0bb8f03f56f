#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class ConfigureRule;
struct Vec;

// How references may move in an edit.
class Rule : public SerializableObject {
 public:
  ~Rule() override = default;

  // The one rule of its kind on the references, new or existing. A late one can be made between configure and start.
  static Rule* Create(Interaction* interaction, const std::vector<Reference*>& references, QOR::RuleType type,
                      QOR::RuleState state, const Vec& frameDirection, bool isFound, bool isApplicationDefined,
                      QOR::ResultType& result);
  static Rule* CreateLateRule(Interaction* interaction, const std::vector<Reference*>& references, QOR::RuleType type,
                              const Vec& frameDirection, QOR::ResultType& result);

  static Rule* CreateFromConfigureRule(Interaction* interaction, const ConfigureRule& rule, bool isApplied);

  QOR::RuleType GetRuleType() const;
  QOR::RuleState GetState() const;
  const std::vector<ReferenceBase*>& GetReferences() const;
  bool IsApplicationDefined() const;  // not found by a configure
  bool GetIsDangling() const;
  bool GetIsSingleReferenceRule() const;        // of its kind
  bool IsValid(QOR::ResultType* result) const;  // its references go together

  // From the last configure.
  void SetFoundInLastConfigure(bool isFound);
  void SetAppliedInLastConfigure(bool isApplied);  // undo leaves it

  // Added after a configure, and gone before the next.
  bool IsLate() const { return isLate_; }

 protected:
  using SerializableObject::SerializableObject;

 private:
  bool isLate_ = false;
};

}  // namespace VOVERAD019
