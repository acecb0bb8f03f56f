// Which of two clusters is tried first.

#include <algorithm>
#include <limits>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Stopwatch.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/OrderedRuleCluster.h"
#include "configure/behaviour/TippingRulePrioritiser.h"
#include "diagnostics/InfoCollector.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019 {
namespace {

// Stands in a key for what has no rank or depth, so that ascending comparison puts it behind
// smaller values.
constexpr int kLast = std::numeric_limits<int>::max();

// Of what a soft rule lets go. Those that come first do so whatever their depth.
struct SoftPriority {
  int value = kLast;
  bool isPreferred = false;
};

// A tangent at an edge gets 0 whatever its type. Other relations take the rank of their type, or
// kLast where the type cannot hold for some members, and stay unpreferred, so that depth is
// compared before rank.
SoftPriority GetSoftPriority(const Relation& relation, bool isTangentAtEdge) {
  if (isTangentAtEdge) return {0, true};
  const RelationTraits& traits = TraitsOf(relation.GetRelationType());
  return {traits.CanHoldForSomeMembers() ? traits.softRank : kLast};
}

// These ranks start at 2 because 0 and 1 belong to the preferred cases: a tangent at an edge and
// AutoRelaxHardOrtholocking.
SoftPriority GetSoftPriority(QOR::EquivalenceClassType type) {
  switch (type) {
    case QOR::EquivalenceClassTypeIdentical:
      return {2};
    case QOR::EquivalenceClassTypeSameAxis:
      return {3};
    case QOR::EquivalenceClassTypeSameCentre:
      return {4};
    case QOR::EquivalenceClassTypeSameProjection:
      return {5};
    case QOR::EquivalenceClassTypeSameShape:
      return {6};
    case QOR::EquivalenceClassTypeSameDirection:
      return {7};
    default:
      return {};
  }
}

SoftPriority GetSoftPriority(const ConfigureRule& rule) {
  const SoftRuleData& soft = rule.softRuleData;
  switch (rule.internalRuleType) {
    case RuleData::AutoRelaxHardOrtholocking:
      return {1, true};
    case RuleData::SoftRelation:
      return GetSoftPriority(*soft.relation, soft.isTangentAtEdge);
    case RuleData::SoftEquivalenceClass:
      return GetSoftPriority(soft.equivalenceClass->GetClassType());
    default:
      return {};
  }
}

}  // namespace

// Returns true when this cluster goes first. Each stage decides on a difference and otherwise
// hands on to the next: behaviour class, tipping criteria, GetOrder, symmetry between ortholocked
// entities, GetTieBreak. Past the first stage both clusters have the same class, so their keys
// come from the same case of GetOrder and can be compared place by place.
bool OrderedRuleCluster::CompareCluster(const OrderedRuleCluster& other) const {
  const ConfigureRuleCluster::ClusterBehaviourClass behaviour = cluster_.GetBehaviourClass();
  if (behaviour != other.cluster_.GetBehaviourClass()) return behaviour < other.cluster_.GetBehaviourClass();
  if (behaviour == ConfigureRuleCluster::Tipping) {
    const Stopwatch stopwatch;
    const TippingRulePrioritiser& prioritiser = graph_.GetManager().GetTippingRulePriority();
    const int order = prioritiser.CompareRules(GetRuleCreationOrder(), other.GetRuleCreationOrder(), true);
    graph_.GetInteraction().GetInfoCollector().IncrementCompareTippingClustersTime(stopwatch.TimeElapsedSeconds());
    // Zero means that the prioritiser finds no difference. What follows for tipping is a key with
    // nothing but the rule type, then the tie-break.
    if (order) return order < 0;
  }
  if (GetOrder() != other.GetOrder()) return GetOrder() < other.GetOrder();
  if (behaviour == ConfigureRuleCluster::Ortholocking) {
    const int mine = cluster_.GetRules().front().GetBXEntity();
    const int others = other.cluster_.GetRules().front().GetBXEntity();
    const bool isMine = IsASymmetricAboutB(graph_.GetInteraction(), mine, others);
    // Symmetry decides when it holds in one direction. If both or neither are symmetric about the
    // other, the tie-break has to tell.
    if (isMine != IsASymmetricAboutB(graph_.GetInteraction(), others, mine)) return isMine;
  }
  return std::ranges::lexicographical_compare(GetTieBreak(), other.GetTieBreak(), ComesFirst);
}

// A symmetry that has the second entity as its plane maps the first one onto another.
bool OrderedRuleCluster::IsASymmetricAboutB(Interaction& interaction, int a, int b) {
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, a)) {
    for (const Relation* const relation : reference->CollectRelationsOfType(QOR::RelationTypeSymmetric)) {
      const Relation::References& ends = relation->GetReferences();
      const bool isAbout = ends.back()->GetEntityTag() == b;
      const auto isOther = [a](const ReferenceBase* end) { return end->GetEntityTag() != a; };
      // With a = 5 and b = 20, ends 5, 8, 20 match. Ends 5, 5, 20 do not, as nothing before the
      // last differs from a.
      if (isAbout && std::any_of(ends.begin(), ends.end() - 1, isOther)) return true;
    }
  }
  return false;
}

// Of two sets a part of the other comes first, else the one with the least number that only one of them has.
bool OrderedRuleCluster::ComesFirst(const Key& a, const Key& b) {
  // Both keys must be ascending, as includes demands it; GetTieBreak passes single numbers and
  // copies of sets. {3, 9} comes before {3, 5, 9} because it is a part of it, although a plain
  // comparison would put 5 before 9 and so the longer one first.
  return a != b && (std::ranges::includes(b, a) || (!std::ranges::includes(a, b) && a < b));
}

int OrderedRuleCluster::RuleTypeToInt(QOR::RuleType type) {
  constexpr QOR::RuleType kOrder[] = {
      QOR::RuleTypeKeepRadius,         QOR::RuleTypeKeepMinorRadius, QOR::RuleTypeKeepHalfAngle,
      QOR::RuleTypeDoNotRotate,        QOR::RuleTypeRelativeAngle,   QOR::RuleTypeDoNotMove,
      QOR::RuleTypeKeepCoincident,     QOR::RuleTypeTranslateInDir,  QOR::RuleTypeMinimiseTranslation,
      QOR::RuleTypeKeepPlanarAngle,    QOR::RuleTypeKeepDistance,    QOR::RuleTypeKeepParallel,
      QOR::RuleTypeKeepRigid,          QOR::RuleTypeTreatAsBlend,    QOR::RuleTypeKeepPerpendicular,
      QOR::RuleTypeKeepPatternSpacing, QOR::RuleTypeDoNotSlide,
  };
  // KeepRadius gives 1 and DoNotSlide 17. For a type that is not listed, find returns the end,
  // which gives 18 and sorts it last.
  return 1 + static_cast<int>(std::ranges::find(kOrder, type) - std::begin(kOrder));
}

const OrderedRuleCluster::Key& OrderedRuleCluster::GetOrder() const {
  // The rule type is pushed whatever the class, so a finished key is not empty and emptiness can
  // mean that it is not built yet.
  if (!order_.empty()) return order_;
  switch (cluster_.GetBehaviourClass()) {
    case ConfigureRuleCluster::UserDefined:
      order_.push_back(GetRuleCreationOrder());
      break;
    case ConfigureRuleCluster::SoftRelationsAndECs:
      AppendSoftRuleOrder(order_);
      break;
    case ConfigureRuleCluster::Tipping:
      // CompareCluster has already asked the prioritiser, so no depth is added here.
      break;
    case ConfigureRuleCluster::RelationEndData:
      AppendRelationEndOrder(order_);
      // Depth still has to part clusters whose ends are equally well supported, hence the fall
      // into the default case.
      [[fallthrough]];
    default:
      // Depth 5 gives -5 and goes before depth 2 with -2. A depth of -1, for what is not reached,
      // gives 1 and goes last.
      order_.push_back(-GetClusterDepth());  // the farthest from the edit first
  }
  order_.push_back(RuleTypeToInt(cluster_.GetRules().front().type));
  return order_;
}

// The nearest first, as it is let go last. What is not reached comes after all others.
void OrderedRuleCluster::AppendSoftRuleOrder(Key& key) const {
  const ConfigureRule& rule = cluster_.GetRules().front();
  const SoftPriority priority = GetSoftPriority(rule);
  // Puts the rank ahead of depth for preferred rules; the others share kLast here, so depth
  // decides and their rank comes after it. A tangent at an edge at depth 9 starts with 0 and beats
  // both a same-axis class at depth 2 and an identical class at depth 4. Of these two the nearer
  // one wins, though its rank is 3 against 2.
  key.push_back(priority.isPreferred ? priority.value : kLast);
  // This extra number does not shift the comparison against other soft rules: the key starts with
  // 1 for this rule type alone, so the first number has already told them apart.
  if (rule.internalRuleType == RuleData::AutoRelaxHardOrtholocking) {
    Reference* const reference = graph_.GetInteraction().FindInReferenceMap(rule.GetRefDefPair(), false);
    const bool isHeld = reference && graph_.GetManager().DetermineSupportingReferenceBehaviour(reference) !=
                                         QOR::RelationEndBehaviourTypeMoving;
    // A reference that does not move goes first, then one that does, then a pair without a
    // reference.
    key.push_back(isHeld ? 0 : reference ? 1 : 2);
  }
  key.push_back(GetClusterDepth() < 0 ? kLast : GetClusterDepth());
  key.push_back(priority.value);
}

// Ends that rest on something fixed come first, then those that may.
void OrderedRuleCluster::AppendRelationEndOrder(Key& key) const {
  Interaction& interaction = graph_.GetInteraction();
  int withFixed = 0, withoutFixed = 0, potentiallyFixed = 0;
  // A relation can be met through several rules or references. It adds to potentiallyFixed at most
  // once.
  std::set<const Relation*> counted;
  for (const ConfigureRule& rule : cluster_.GetRules()) {
    const int entity = rule.GetBXEntity();
    std::vector<int> supports = {entity};
    // For a face the supporting plate faces take the place of the entity in the first count. The
    // second loop asks about the entity itself again.
    if (interaction.GetBXUtils().EntityIsFace(entity)) {
      supports = KYMUtils::FindSupportingPlateFaces(graph_.GetManager().GetVersion(), entity);
    }
    for (const int support : supports) {
      for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, support)) {
        for (const Relation* const relation : reference->GetEndDataRelations()) {
          relation->CountSupportingEndData(reference, withFixed, withoutFixed);
        }
      }
    }
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, entity)) {
      for (const Relation* const relation : reference->GetEndDataRelations()) {
        QOR::RelationEndBehaviourType behaviour{};
        const bool isSupport =
            counted.insert(relation).second && relation->GetSupportingBehaviour(reference, behaviour);
        if (isSupport && behaviour == QOR::RelationEndBehaviourTypePotentiallyFixed) ++potentiallyFixed;
      }
    }
  }
  // Only zero or not matters in these counts. 3 with and 0 without give 2, 3 with and 1 without
  // give 1, and none with gives 0. Negated, the fully fixed cluster sorts first.
  const int status = !withFixed ? 0 : withoutFixed ? 1 : 2;
  key.push_back(-status);
  key.push_back(-potentiallyFixed);
}

const std::vector<OrderedRuleCluster::Key>& OrderedRuleCluster::GetTieBreak() const {
  if (!tieBreak_.empty()) return tieBreak_;
  BXUtils& kernel = graph_.GetInteraction().GetBXUtils();
  const ConfigureRuleCluster::ClusterBehaviourClass behaviour = cluster_.GetBehaviourClass();
  const bool isOfCoplaxis =
      behaviour == ConfigureRuleCluster::CoplaxisPlane || behaviour == ConfigureRuleCluster::CoplaxisMember;
  const int subject = cluster_.GetSubject().tag;
  // Sets put the numbers in ascending order and drop repeats, as ComesFirst needs.
  std::set<int> identifiers, tags;
  for (const RefDefPair& pair : GetRefDefPairs()) {
    identifiers.insert(kernel.EntityGetIdentifier(pair.entity));
    tags.insert(pair.entity);
  }
  // The creation order counts for the two coplaxis classes; elsewhere both sides hold 0 and the
  // next key decides. Tags are compared after identifiers, so they matter when the identifiers are
  // equal. A subject of 0 is not passed to the kernel.
  tieBreak_ = {{isOfCoplaxis ? GetRuleCreationOrder() : 0},
               {subject ? kernel.EntityGetIdentifier(subject) : 0},
               {identifiers.begin(), identifiers.end()},
               {subject},
               {tags.begin(), tags.end()}};
  return tieBreak_;
}

}  // namespace VOVERAD019
