/*
 * Orders the keys of sets and maps field by field; a later field counts only when the earlier ones
 * are equal. The three-way Compare overloads give a negative, zero or positive number, and IsLess
 * and the public operators turn it into the strict less-than that ordered containers need. Objects
 * count by their tag, so a key keeps its place only as long as the tags in it stay the same.
 */
#include "interaction/base/Orderings.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Part.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/records/BendRadiusChangeData.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionClusterData.h"

namespace VOVERAD019 {
namespace {

// None first, then by tag. Equal for one object and for two that have no tag.
int Compare(const TaggedEntity* a, const TaggedEntity* b) {
  if (a == b) return 0;
  if (!a || !b) return a ? 1 : -1;
  // Tags 4 and 7 give -1, tags 7 and 4 give 1. Two objects with the same tag give 0, and a set
  // would keep only one of them.
  return a->GetTag() < b->GetTag() ? -1 : a->GetTag() > b->GetTag();
}

// Not a - b, which overflows for numbers far apart.
int Compare(int a, int b) { return a < b ? -1 : a > b; }

int Compare(const RefDefPair& a, const RefDefPair& b) {
  const int order = Compare(a.entity, b.entity);
  return order ? order : Compare(a.instance, b.instance);
}

// The types of the two halves choose the Compare. With equal first halves and the numbers 2 and 9
// behind them, the second halves decide and the answer is true.
template <class First, class Second>
bool IsLess(const std::pair<First, Second>& a, const std::pair<First, Second>& b) {
  const int order = Compare(a.first, b.first);
  return (order ? order : Compare(a.second, b.second)) < 0;
}

}  // namespace

bool RefDefPairLessThan::IsBefore(const Instance* a, const Instance* b) { return Compare(a, b) < 0; }

bool RefDefPairPairLessThan::operator()(const Key& a, const Key& b) const { return IsLess(a, b); }

bool RefDefRelSubtypePairLessThan::operator()(const Key& a, const Key& b) const { return IsLess(a, b); }

bool SymmetryPlaneDefPairLessThan::operator()(const Key& a, const Key& b) const { return IsLess(a, b); }

bool OccurrenceLessThan::operator()(const Key& a, const Key& b) const { return IsLess(a, b); }

// Of one connector the inner side comes first.
bool BendRadiusChangeDataLessThan::operator()(const BendRadiusChangeData& a, const BendRadiusChangeData& b) const {
  int order = Compare(a.relation, b.relation);
  if (!order) order = Compare(a.connector, b.connector);
  // Two records of the same side give false both ways and so count as one key.
  return order ? order < 0 : a.isInner && !b.isInner;
}

bool SectionClusterDataLessThan::operator()(const SectionClusterData& a, const SectionClusterData& b) const {
  if (const int order = Compare(a.GetEntity(), b.GetEntity())) return order < 0;
  if (const int order = Compare(a.GetSection(), b.GetSection())) return order < 0;
  return Compare(a.GetCutInstance(), b.GetCutInstance()) < 0;
}

bool QORPartLessThan::operator()(const QORPart& a, const QORPart& b) const {
  if (const int order = Compare(a.GetPart(), b.GetPart())) return order < 0;
  if (const int order = Compare(a.GetProfile(), b.GetProfile())) return order < 0;
  const std::vector<QORBody>& aBodies = a.GetParentBodies();
  const std::vector<QORBody>& bBodies = b.GetParentBodies();
  // Lists of different length are decided by length: one body comes before two, whichever they
  // are. A sketch counts only through its bodies.
  return aBodies.size() != bBodies.size() ? aBodies.size() < bBodies.size() : aBodies < bBodies;
}

bool FeatureLessThanById::operator()(int a, int b) const {
  // The feature itself breaks a tie, so two features with one identifier remain two keys.
  return std::pair(KYMUtils::AskFeatureIdentifier(a), a) < std::pair(KYMUtils::AskFeatureIdentifier(b), b);
}

RecreateFeaturePriorityLessThan::RecreateFeaturePriorityLessThan(const Interaction& interaction)
    : priority_(BaseOf(interaction).GetComplexFeaturePriorityCallback()),
      interactionTag_(BaseOf(interaction).GetTag()) {}

bool RecreateFeaturePriorityLessThan::operator()(int a, int b) const {
  // A missing callback counts like the answer None. The host must answer (a, b) and (b, a)
  // consistently, as sorting relies on it.
  const QOR::FeaturePriority first = priority_ ? priority_(interactionTag_, a, b) : QOR::FeaturePriorityNone;
  if (first != QOR::FeaturePriorityNone) return first == QOR::FeaturePriorityFirst;
  return KYMUtils::AskFeatureIdentifier(a) < KYMUtils::AskFeatureIdentifier(b);
}

}  // namespace VOVERAD019
