/*
 * Creates rules over references, finds equal ones again, copies them for undo and puts them in an
 * order. Create and CreateLateRule have a ReferenceAnalyser check the combination and then look
 * for an equal rule; CreateFromConfigureRule looks without that check. What is new goes through
 * Make, which announces and registers it. A rule's own state lies in fields_, so copying and
 * restoring move it as one, and the setters here call NotifyModified before they write.
 */
#include "relations/Rule.h"

#include <algorithm>
#include <tuple>

#include "common/Comparison.h"
#include "configure/ConfigureRule.h"
#include "diagnostics/ObjectComparison.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "relations/ReferenceAnalyser.h"

namespace VOVERAD019 {
namespace {

constexpr int kCompareInputs = 2;  // leaves out what configures have found

// Either sense will do.
bool AreSameDirections(const Vec& a, const Vec& b) {
  // Zero matches only zero, so it is dealt with before the parallel test: (0,0,0) against (0,0,1)
  // differs, while (0,0,1) against (0,0,-1) agrees.
  return a.IsZero() || b.IsZero() ? a.IsZero() && b.IsZero() : AreVecsParallel(a, b);
}

// In any order, but for the last one of a planar angle: the plane in which it lies.
bool AreSameReferences(const Rule::References& a, const Rule::References& b, QOR::RuleType type) {
  if (a.size() != b.size()) return false;
  // Counted as 0 or 1, this takes the plane off the end of both ranges below. For a planar angle
  // {a, b, p} matches {b, a, p} but not {a, p, b}.
  const bool hasPlane = type == QOR::RuleTypeKeepPlanarAngle && !a.empty();
  return std::is_permutation(a.begin(), a.end() - hasPlane, b.begin(), b.end() - hasPlane) &&
         (!hasPlane || a.back() == b.back());
}

}  // namespace

// Creation.

Rule::Rule(Interaction* interaction, const Fields& fields)
    : SerializableObject(interaction, QOR::ObjectTypeRule), fields_(fields) {}

Rule::~Rule() = default;

// Clone does not come through here: its copy is made without an interaction.
Rule* Rule::Make(Interaction* interaction, const Fields& fields) {
  auto* const rule = new Rule(interaction, fields);
  rule->NotifyCreated();
  rule->RegisterWithInteraction();
  return rule;
}

Rule* Rule::Create(Interaction* interaction, const std::vector<Reference*>& given, QOR::RuleType type,
                   QOR::RuleState state, const Vec& direction, bool isFound, bool isApplicationDefined,
                   QOR::ResultType& result) {
  // Set beforehand, as the check below writes only a failure.
  result = QOR::ResultTypeSuccess;
  const References references(given.begin(), given.end());
  if (!IsReferenceCombinationValid(interaction, references, type, QOR::ReferenceSubtypeBoundary, &result)) {
    return nullptr;
  }
  // An equal rule comes back as it is: the state and flags given here do not reach it. A late one
  // is refused instead.
  Rule* const known = FindExistingRule(references, type, direction);
  if (!known) return TestCreate(interaction, references, type, state, direction, isFound, isApplicationDefined);
  if (!known->IsLate()) return known;
  result = QOR::ResultTypeRuleLate;
  return nullptr;
}

Rule* Rule::CreateLateRule(Interaction* interaction, const std::vector<Reference*>& given, QOR::RuleType type,
                           const Vec& direction, QOR::ResultType& result) {
  result = QOR::ResultTypeSuccess;
  const References references(given.begin(), given.end());
  if (!IsReferenceCombinationValid(interaction, references, type, QOR::ReferenceSubtypeBoundary, &result)) {
    return nullptr;
  }
  Rule* const known = FindExistingRule(references, type, direction);
  // The first condition that fails names the result. A late rule needs an operation that is
  // configured but not started, and no equal rule that is not late.
  result = !interaction->IsOperationSet()        ? QOR::ResultTypeNoOperation
           : !interaction->OperationConfigured() ? QOR::ResultTypeNotConfigured
           : interaction->OperationStarted()     ? QOR::ResultTypeAlreadyStarted
           : known && !known->IsLate()           ? QOR::ResultTypeRuleNotLate
                                                 : QOR::ResultTypeSuccess;
  if (result) return nullptr;
  // A rule that is known at this point is late, so it serves again rather than getting a twin.
  if (known) return known;
  return Make(interaction, {.type = type,
                            .state = QOR::RuleStateApply,
                            .references = references,
                            .subtypes = {},
                            .direction = direction,
                            .isFound = true,
                            .isApplicationDefined = true,
                            .isLate = true});
}

Rule* Rule::CreateFromConfigureRule(Interaction* interaction, const ConfigureRule& rule, bool isApplied) {
  References references;
  std::vector<GeometrySubtype> subtypes;
  for (const auto& [pair, subtype] : rule.GetRefDefPairs()) {
    bool isKnown = false;
    Reference* const reference = Reference::Create(interaction, pair.entity, pair.instance, nullptr, &isKnown);
    // A pair without a reference is skipped together with its subtype, so that both lists keep the
    // same index.
    if (!reference) continue;
    // Only a reference made just now is noted there; one that was known before is left alone.
    if (!isKnown) BaseOf(interaction)->GetNonPersistentObjectManager().AddCreatedObject(reference);
    references.push_back(reference);
    subtypes.push_back(subtype);
  }
  Rule* found = FindExistingRule(references, rule.GetType(), rule.GetTranslateDirOrAxis());
  if (!found) {
    found = TestCreate(interaction, references, rule.GetType(), QOR::RuleStateApply, rule.GetTranslateDirOrAxis(), true,
                       false);
    // Runs for a new rule alone; a known one keeps the subtypes it has. SetReferenceSubtype
    // accepts only a rule with one reference, so with more of them the subtypes stay at boundary.
    for (std::size_t i = 0; i < references.size(); ++i) {
      if (subtypes[i] == GeometrySubtype::Centre) {
        found->SetReferenceSubtype(references[i], QOR::ReferenceSubtypeCentre);
      } else if (subtypes[i] == GeometrySubtype::Axis) {
        found->SetReferenceSubtype(references[i], QOR::ReferenceSubtypeAxis);
      }
    }
  }
  found->SetAppliedInLastConfigure(isApplied);
  return found;
}

Rule* Rule::TestCreate(Interaction* interaction, const References& references, QOR::RuleType type, QOR::RuleState state,
                       const Vec& direction, bool isFound, bool isApplicationDefined) {
  // Neither checks the combination nor looks for an equal rule, so the callers here search first.
  return Make(interaction, {.type = type,
                            .state = state,
                            .references = references,
                            .subtypes = {},
                            .direction = direction,
                            .isFound = isFound,
                            .isApplicationDefined = isApplicationDefined});
}

Rule* Rule::FindExistingRule(const References& references, QOR::RuleType type, const Vec& direction) {
  if (references.empty() || !references.front()) return nullptr;
  // An equal rule has to hold the first reference as well, so its rules are enough to search.
  // State, subtypes and flags are not compared: rules that differ only there count as the same.
  const std::vector<Rule*> candidates = references.front()->GetRules();
  const auto found = std::ranges::find_if(candidates, [&](const Rule* rule) {
    return rule->GetRuleType() == type && AreSameDirections(rule->GetDirection(), direction) &&
           AreSameReferences(references, rule->GetReferences(), type);
  });
  return found == candidates.end() ? nullptr : *found;
}

// Undo and end.

RollableReference Rule::Clone() const { return FillCopy(new Rule(nullptr, {})); }

void Rule::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  // A target of another type gets the base state alone.
  if (auto* const copy = dynamic_cast<Rule*>(&target)) copy->fields_ = fields_;
}

void Rule::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Rule*>(&source)) fields_ = copy->fields_;
}

void Rule::ForgetObjects(const IsForgotten& isForgotten) {
  // The references go first, since HasReference then shows which subtypes have lost theirs.
  ForgetIn(isForgotten, fields_.references);
  std::erase_if(fields_.subtypes, [this](const auto& entry) { return !HasReference(entry.first); });
}

// Fields.

void Rule::SetState(QOR::RuleState state) {
  // Unlike the two setters below, this one also notifies when the value stays the same.
  NotifyModified();
  fields_.state = state;
}

void Rule::SetIsApplicationDefined(bool isApplicationDefined) {
  if (isApplicationDefined == fields_.isApplicationDefined) return;
  NotifyModified();
  fields_.isApplicationDefined = isApplicationDefined;
}

void Rule::SetFoundInLastConfigure(bool isFound) {
  if (isFound == fields_.isFound) return;
  NotifyModified();
  fields_.isFound = isFound;
}

// References.

ReferenceBase* Rule::GetReference(int index) const {
  // With two references, -1 and 2 both give null. The size is signed so that a negative index
  // compares rightly.
  return index >= 0 && index < std::ssize(fields_.references) ? fields_.references[index] : nullptr;
}

bool Rule::HasReference(const ReferenceBase* reference) const {
  return std::ranges::find(fields_.references, reference) != fields_.references.end();
}

QOR::ReferenceSubtype Rule::GetSubtype(const ReferenceBase* reference) const {
  // Only subtypes that were set have an entry; a reference without one counts as boundary.
  const auto known = fields_.subtypes.find(reference);
  return known == fields_.subtypes.end() ? QOR::ReferenceSubtypeBoundary : known->second;
}

bool Rule::GetReferenceSubtype(const ReferenceBase* reference, QOR::ReferenceSubtype& subtype) const {
  const bool isKnown = HasReference(reference);
  // Written in either case, so only the return value tells a foreign reference from one at its
  // boundary.
  subtype = isKnown ? GetSubtype(reference) : QOR::ReferenceSubtypeBoundary;
  return isKnown;
}

bool Rule::SetReferenceSubtype(ReferenceBase* reference, QOR::ReferenceSubtype subtype) {
  // The write comes last, after the new subtype has passed the check, so a refusal changes
  // nothing.
  return fields_.references.size() == 1 &&
         IsReferenceCombinationValid(GetInteraction(), fields_.references, fields_.type, subtype, nullptr) &&
         TestSetReferenceSubtype(reference, subtype);
}

bool Rule::TestSetReferenceSubtype(ReferenceBase* reference, QOR::ReferenceSubtype subtype) {
  // Asks only that the reference belongs to the rule. On a rule with several references a subtype
  // other than zero, set this way, makes IsValid fail.
  if (!HasReference(reference)) return false;
  NotifyModified();
  fields_.subtypes[reference] = subtype;
  return true;
}

bool Rule::GetIsDangling() const {
  return std::ranges::any_of(fields_.references,
                             [](const ReferenceBase* reference) { return reference && reference->GetIsDangling(); });
}

// Leans on the order of the enum: a type placed before KeepCoincident counts as one with a single
// reference.
bool Rule::GetIsSingleReferenceRule() const { return fields_.type < QOR::RuleTypeKeepCoincident; }

bool Rule::IsValid(QOR::ResultType* result) const {
  QOR::ReferenceSubtype subtype = QOR::ReferenceSubtypeBoundary;
  // Only a single reference may have a subtype other than zero. With several the rule is then
  // invalid, and result is left as it was.
  if (fields_.references.size() == 1) {
    subtype = GetSubtype(fields_.references.front());
  } else if (std::ranges::any_of(fields_.subtypes, [](const auto& entry) { return entry.second != 0; })) {
    return false;
  }
  return IsReferenceCombinationValid(GetInteraction(), fields_.references, fields_.type, subtype, result);
}

bool Rule::IsReferenceCombinationValid(Interaction* interaction, const References& references, QOR::RuleType type,
                                       QOR::ReferenceSubtype subtype, QOR::ResultType* result) {
  const ReferenceAnalyser analyser(interaction, references);
  if (analyser.WouldRuleReferenceCombinationBeValid(type, subtype)) return true;
  // Touched only on failure, so a caller that wants success in it has to set that first.
  if (result) *result = analyser.HasProfileOrSketchReferences() ? QOR::ResultTypeConflict : QOR::ResultTypeFailed;
  return false;
}

// Comparison.

int Rule::Compare(const TaggedEntity* other, CompareMode mode) {
  // Each field decides only where those before it are equal, so the first difference gives the
  // order.
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Rule*>(other);
  if (!that) return 1;
  const Fields &mine = fields_, &theirs = that->fields_;
  if (mine.state != theirs.state) return CompareNumbers(mine.state, theirs.state);
  if (mine.type != theirs.type) return CompareNumbers(mine.type, theirs.type);
  if (mode != kCompareInputs) {
    if (mine.isFound != theirs.isFound) return CompareBools(mine.isFound, theirs.isFound);
    if (mine.isApplied != theirs.isApplied) return CompareBools(mine.isApplied, theirs.isApplied);
  }
  if (const int order = CompareBools(mine.isApplicationDefined, theirs.isApplicationDefined)) return order;
  if (const int order = CompareVecs(mine.direction, theirs.direction)) return order;
  if (const int order = CompareBools(mine.isLate, theirs.isLate)) return order;
  return CompareReferences(*that, mode);
}

// In any order, but for the last one of a planar angle.
int Rule::CompareReferences(const Rule& other, CompareMode mode) const {
  // Sorts copies, so both rules keep their own order. {a, b} and {b, a} then meet pair by pair and
  // give 0 if the subtypes agree.
  References mine = fields_.references, theirs = other.fields_.references;
  if (mine.size() != theirs.size()) return CompareNumbers(mine.size(), theirs.size());
  // The type of this rule serves for both, as Compare has already found the types equal, and with
  // equal sizes the other list is not empty either.
  const bool hasPlane = fields_.type == QOR::RuleTypeKeepPlanarAngle && !mine.empty();
  for (References* const references : {&mine, &theirs}) {
    std::stable_sort(references->begin(), references->end() - hasPlane,
                     [mode](ReferenceBase* a, ReferenceBase* b) { return CompareObjectPointers(a, b, mode) < 0; });
  }
  for (std::size_t i = 0; i < mine.size(); ++i) {
    if (const int order = CompareObjectPointers(mine[i], theirs[i], mode)) return order;
    // Each rule is asked for its own subtype, since one reference may have different ones in the
    // two.
    if (const int order = CompareNumbers(GetSubtype(mine[i]), other.GetSubtype(theirs[i]))) return order;
  }
  return 0;
}

}  // namespace VOVERAD019
