/*
 * Turns one found relationship, whose first member must be a class or a plane of axes, into
 * configure rules about its symmetry plane. CreateSelfSymmetryRelationObjects first gets a
 * reference for each member, then has the first member tied to the plane, then ties the members to
 * each other. The rules gather in a local list, so a failure on the way adds no rule to the
 * results, and a finished list goes in as one cluster. The free helpers choose rule types from
 * kinds and directions and find the parts that lie in the plane.
 */
#include <algorithm>
#include <optional>

#include "adaptors/kernel/KernelRecords.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "geometry/GeometryUtils.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "relations/finder/FrameworkObjects.h"

// What is symmetric in itself is held by soft rules: its members go in step, and it keeps its place about the plane.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using Pairs = std::vector<RefDefPair>;

// Entities of one instance are held in the part. None for an entity with itself.
std::optional<ConfigureRule> MakeRule(QOR::RuleType ruleType, RefDefPair first, RefDefPair second,
                                      bool isProjection = false) {
  // This must come before the comparison: only without their instances do the two pairs stand for
  // entities of the part itself. The pairs are copies, so the caller's keep their instances.
  if (first.instance == second.instance) first.instance = second.instance = nullptr;
  if (first == second) return std::nullopt;
  ConfigureRule rule = isProjection ? ConfigureRule::CreateSelfSymmetryRuleForSameProjection({first, second}, ruleType)
                                    : ConfigureRule(ruleType, {first, second});
  rule.isAutoRelaxed = true;
  return rule;
}

// How members keep in step, by what each of them is; none for those that cannot.
std::optional<QOR::RuleType> GetMemberRuleType(const FoundRelationship& member) {
  switch (member.GetType()) {
    // The kind of geometry decides here, as identical entities of other shapes get no rule between
    // members, though the rules about the plane still stand.
    case QOR::GeometricFindRelationshipTypeIdentical: {
      const QOR::GeometricFindGeometryType shape = member.GetAuxiliaryGeometry().GetType();
      const bool hasPlaneOrAxis = shape == QOR::GeometricFindGeometryTypePlane ||
                                  shape == QOR::GeometricFindGeometryTypeCylinder ||
                                  shape == QOR::GeometricFindGeometryTypeLine;
      return hasPlaneOrAxis ? std::optional(QOR::RuleTypeKeepCoincident) : std::nullopt;
    }
    case QOR::GeometricFindRelationshipTypeSamePlane:
    case QOR::GeometricFindRelationshipTypeSameAxis:
    case QOR::GeometricFindRelationshipTypeCoplaxis:
    case QOR::GeometricFindRelationshipTypeSameProjection:
      return QOR::RuleTypeKeepCoincident;
    case QOR::GeometricFindRelationshipTypeSameDirection:
      return QOR::RuleTypeKeepParallel;
    default:
      return std::nullopt;
  }
}

// Whether the whole stands along the plane or square to it; none for what has no direction.
std::optional<QOR::RuleType> GetElementRuleType(const GeometryData& element, const GeometryData& plane) {
  const QOR::GeometricFindGeometryType shape = element.GetType();
  const bool isWholeWithDirection =
      element.GetSubType() == GeometrySubtype::Whole &&
      (shape == QOR::GeometricFindGeometryTypePlane || shape == QOR::GeometricFindGeometryTypeLine ||
       shape == QOR::GeometricFindGeometryTypeCylinder);
  // An axis or plane taken from an entity has a direction whatever the shape of the entity, so the
  // shape counts for wholes only.
  const bool isPart = element.GetSubType() == GeometrySubtype::Axis || element.GetSubType() == GeometrySubtype::Plane;
  if (!isWholeWithDirection && !isPart) return std::nullopt;
  // The directions themselves are compared: with a plane direction of (0,0,1), an element along
  // (0,0,1) is kept parallel, one along (1,0,0) perpendicular, and a slanted one along (1,0,1)
  // gets no rule.
  if (AreDirsParallel(element.GetDirection(), plane.GetDirection())) return QOR::RuleTypeKeepParallel;
  if (AreDirsPerpendicular(element.GetDirection(), plane.GetDirection())) return QOR::RuleTypeKeepPerpendicular;
  return std::nullopt;
}

bool LiesInPlane(const EquivalenceClass& shared, const GeometryData& plane) {
  GeometryDefinition shape;
  // The call fills the shape and also answers its kind, which picks the test. Cylinders and cones
  // count by their axis alone; kinds not listed never lie in the plane.
  switch (shared.GetGeometryDefinition(shape)) {
    case EntityClass::Plane:
      return ArePlanesCoincident(shape.position, Dir(shape.axis), plane.GetPosition(), plane.GetDirection());
    case EntityClass::Cylinder:
    case EntityClass::Cone:
    case EntityClass::Line:
      return IsLineInPlane(shape.position, Dir(shape.axis), plane.GetPosition(), plane.GetDirection());
    case EntityClass::Point:
      return IsPointOnPlane(shape.position, plane.GetPosition(), plane.GetDirection());
    default:
      return false;
  }
}

using PlacedClass = std::pair<EquivalenceClass*, Instance*>;

// The class that the reference is the head of, in its part; null when it is none.
EquivalenceClass* GetClassOfHead(const ReferenceBase& reference) {
  // A reference seen through an instance is not asked itself: the one with the same entity tag and
  // no instance is looked up instead. That drops the placement, so callers that need the instance
  // must keep it beside the class.
  const ReferenceBase* const own =
      reference.GetInstance()
          ? BaseOf(reference.GetInteraction())->FindInReferenceMap(reference.GetEntityTag(), nullptr)
          : &reference;
  EquivalenceClass* shared = nullptr;
  return own && own->IsEquivalenceClassHeadReference(&shared) ? shared : nullptr;
}

// Axes of a plane of axes, or members of a class.
std::vector<PlacedClass> GetParts(const Reference& element, bool isPlaneOfAxes) {
  std::vector<PlacedClass> parts;
  if (isPlaneOfAxes) {
    for (const Relation* const relation : element.GetRelationsOfType(QOR::RelationTypeCoincident, false)) {
      const ReferenceBase* const first = relation->GetReference(0);
      // The element may stand on either side of the relation, so the other side is whichever is
      // not this very object.
      const ReferenceBase* const other = first == &element ? relation->GetReference(1) : first;
      EquivalenceClass* const axis = other ? GetClassOfHead(*other) : nullptr;
      // Other things may be coincident with the plane as well; only classes of a shared axis are
      // its parts. Each keeps the instance of its own reference, as the axes need not share one.
      if (axis && axis->GetClassType() == QOR::EquivalenceClassTypeSameAxis) {
        parts.emplace_back(axis, other->GetInstance());
      }
    }
    return parts;
  }
  const EquivalenceClass* const whole = GetClassOfHead(element);
  if (!whole) return parts;
  for (Object* const member : whole->GetMembers()) {
    // A member can be a class itself or a reference to one, and both count. Members of other kinds
    // are passed over, and the parts take the instance of the element.
    if (auto* const nested = ObjectCast<EquivalenceClass>(member)) parts.emplace_back(nested, element.GetInstance());
    if (const auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
      parts.emplace_back(seen->GetEquivalenceClass(), element.GetInstance());
    }
  }
  return parts;
}

}  // namespace

bool FrameworkObjects::CreateSelfSymmetryRelationObjects(FoundRelationship& relationship, Results& results) {
  // Redundant relationships count as done: they get no references and no rules.
  if (relationship.IsRedundant()) return true;
  const Members& members = relationship.GetMembers();
  Pairs pairs;
  result_ = QOR::ResultTypeSuccess;
  // Each member gives exactly one pair, in order, because the partner table refers to members by
  // index. Leaving one out would shift all that follow, so a missing reference ends the work.
  for (const FoundRelationshipMember& member : members) {
    const Reference* const reference = GetOrCreateMemberReference(member);
    if (!reference) return Fail(QOR::ResultTypeFailed);
    pairs.push_back(reference->GetRefDefPair());
  }
  std::vector<ConfigureRule> rules;
  if (!CreateSelfSymmetryPlaneRules(members.front(), relationship.GetAuxiliarRefDefPair(0), rules)) return false;

  // The first member has a nested relationship here, since the call above fails without one. Its
  // type decides the rules for all members.
  const FoundRelationship& first = *members.front().GetMemberRelationship();
  if (const std::optional<QOR::RuleType> type = GetMemberRuleType(first)) {
    const bool isProjection = first.GetType() == QOR::GeometricFindRelationshipTypeSameProjection;
    AddPartnerRules(relationship, pairs, *type, isProjection, rules);
    // Each further member is tied to the first, which is enough to hold them all together. For
    // members A, B, C, B the rules are A-B and A-C; the repeated B is dropped. Partner rules are
    // not looked at, so a pair may have one of each sort.
    std::set<RefDefPair, RefDefPairLessThan> known;
    for (std::size_t i = 1; i < pairs.size(); ++i) {
      const auto rule = MakeRule(*type, pairs[0], pairs[i], isProjection);
      if (rule && known.insert(pairs[i]).second) rules.push_back(*rule);
    }
  }
  if (!rules.empty()) results.rules.emplace_back(ConfigureRuleCluster::SelfSymmetry, std::move(rules));
  return true;
}

// Members that are images of one another, each two once.
void FrameworkObjects::AddPartnerRules(const FoundRelationship& relationship, const Pairs& pairs, QOR::RuleType type,
                                       bool isProjection, std::vector<ConfigureRule>& rules) {
  std::set<std::pair<int, int>> known;
  const std::vector<std::vector<int>>& partners = relationship.GetSatisfyingIndices();
  // The table and the pairs may differ in length; only indices that both have are used.
  const int count = static_cast<int>(std::min(partners.size(), pairs.size()));
  for (int i = 0; i < count; ++i) {
    // The sense comes first.
    if (partners[i].size() < 2 || partners[i].front() == 0) continue;
    // Partners start at place 1, after the sense. With {1, 2, 3} as row 0, member 0 is paired with
    // members 2 and 3; rows with sense 0 or without a partner were skipped above.
    for (std::size_t place = 1; place < partners[i].size(); ++place) {
      const int partner = partners[i][place];
      // The two indices are put in order before they are recorded, so that row 2 naming member 0
      // does not repeat the rule from row 0 naming member 2. Indices out of range are ignored.
      if (partner < 0 || partner >= count || !known.insert(std::minmax(i, partner)).second) continue;
      // A member that is its own image gets no rule, as both pairs are then the same.
      std::optional<ConfigureRule> rule = MakeRule(type, pairs[i], pairs[partner], isProjection);
      if (!rule) continue;
      // Only rules between images carry this mark; those that tie members to the first do not.
      rule->isSelfSymmetryRule = true;
      rules.push_back(*rule);
    }
  }
}

// The whole keeps its direction, and what lies in the plane stays there.
bool FrameworkObjects::CreateSelfSymmetryPlaneRules(const FoundRelationshipMember& member, const RefDefPair& planePair,
                                                    std::vector<ConfigureRule>& rules) {
  const FoundRelationship* const nested = member.GetMemberRelationship();
  // The two accepted kinds find their parts differently: a plane of axes through its coincident
  // relations, a class through its members.
  const bool isPlaneOfAxes = nested && nested->GetType() == QOR::GeometricFindRelationshipTypeCoplaxis;
  if (!isPlaneOfAxes && !(nested && FoundRelationship::IsECRelationshipType(nested->GetType()))) {
    return Fail(QOR::ResultTypeFailed);
  }
  const Reference* const element = GetOrCreateMemberReference(member);
  if (!element) return false;
  const GeometryData plane(planePair);
  if (const auto type = GetElementRuleType(GeometryData(element->GetRefDefPair()), plane)) {
    const auto rule = MakeRule(*type, planePair, element->GetRefDefPair());
    if (rule) rules.push_back(*rule);
  }
  for (const auto& [part, instance] : GetParts(*element, isPlaneOfAxes)) {
    // Only what lies in the plane already is held there, so the rule keeps a state and does not
    // bring one about.
    if (!LiesInPlane(*part, plane)) continue;
    // The head may be made by this call, so it comes after the test: parts off the plane cause no
    // new reference.
    const Reference* const head = part->GetOrMakeHeadReference();
    // When plane and part are in the same instance, the rule names the plane by its entity alone,
    // as for things within one part. A plane without an instance is passed on as it is.
    const bool isSamePart = planePair.instance && planePair.instance == instance;
    const auto rule = head ? MakeRule(QOR::RuleTypeKeepCoincident,
                                      isSamePart ? RefDefPair{planePair.entity} : planePair, head->GetRefDefPair())
                           : std::nullopt;
    if (rule) rules.push_back(*rule);
  }
  return true;
}

}  // namespace VOVERAD019
