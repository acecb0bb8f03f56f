// The rules of one configure, whatever the algorithm.

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/CoincidentControlData.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureOptions.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/OffsetDataArray.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/ChangedRelation.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Answers which rules a configure holds, whether a new rule is said already by one on a related
// entity, and which sizes such as radii and half angles need a rule to keep them. The search for
// an equal rule goes through offsets, coincident control and equivalence classes in turn and
// measures candidates with AreRulesEquivalent. The class step also records, so the order in which
// rules are asked about decides which one stands for the others. Size rules come from one table
// that is split by what the host locks; making them does not consult CanSizeBeLocked, which is a
// separate question for the caller.
bool ConfigureManagerBase::IsRuleAdded(const ConfigureRule& rule) {
  return GetRules().GetRulePosition(rule).has_value();
}

ConfigureRule* ConfigureManagerBase::GetAddedRule(const ConfigureRule& rule) { return GetRules().GetAddedRule(rule); }

int ConfigureManagerBase::TestCountUserDefinedRules() {
  return static_cast<int>(std::ranges::count_if(GetRules().GetRules(), &ConfigureRule::isUserDefined));
}

// Everything not marked as user-defined counts as found, whatever it came from.
int ConfigureManagerBase::TestCountFoundRules() {
  return static_cast<int>(GetRules().GetRules().size()) - TestCountUserDefinedRules();
}

// Rules that say the same of entities that move together.

namespace {

// The relation whose end it turns; 0 for other rules.
int GetPlanarAngle(const ConfigureRule& rule) {
  Vec point;
  Dir axis;
  int relation = 0;
  RuleData::Members members;
  rule.GetPlanarAngleGlobalRotationDetails(point, axis, relation, members);
  return relation;
}

}  // namespace

// Handles rules on a single entity; one on several pairs is refused at once. The content of found
// is meaningful only when true is returned, as a rejected candidate may be left in it.
bool ConfigureManagerBase::FindEquivalentConnectionRule(const ConfigureRule& rule, ConfigureRule& found) {
  if (rule.refDefPairs.size() != 1) return false;
  const int entity = rule.GetBXEntity();
  for (OffsetData* const offset : GetOffsetDataArray().GetOffsetDataPointers(entity)) {
    if (offset->FindExistingRule(this, rule, found) && AreRulesEquivalent(rule, found)) return true;
  }
  CoincidentControlData* const control = GetCoincidentControlDataArray().CoincidentControlDataOfFace(entity);
  if (control && control->FindExistingRule(this, rule, found) && AreRulesEquivalent(rule, found)) return true;
  return FindRuleOfEquivalenceClass(rule, found);
}

// The first rule of its type on a member of a class stands for the others, unless the edit changes who belongs to it.
bool ConfigureManagerBase::FindRuleOfEquivalenceClass(const ConfigureRule& rule, ConfigureRule& found) {
  const bool isOfSheetMetal = rule.internalRuleType == RuleData::KeepThicknessFaceRigidToPlate ||
                              rule.internalRuleType == RuleData::KeepThicknessFaceRigidToConnector ||
                              rule.internalRuleType == RuleData::KeepWrapCutRigidToConnector;
  // Looks up the entity in no instance. Without a reference there is no class to share a rule
  // through.
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(rule.GetBXEntity(), nullptr);
  if (isOfSheetMetal || !reference) return false;
  const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
  // With several classes it would be unclear which one speaks for the entity, so exactly one is
  // required. A class used in an operation is left out because its membership may be about to
  // change.
  if (classes.size() != 1 || interaction_->IsEquivalenceClassUsedInOperation(classes.front())) return false;
  const bool isHead = classes.front()->GetHeadReference() == reference;
  // A member whose membership is relaxed need not follow the class, so it keeps its own rule. The
  // head is exempt from this test.
  if (!isHead && BaseOf(interaction_)->GetFoundDataManager().IsMembershipRelaxed(reference, classes.front()))
    return false;

  // One rule per class and rule type. If a radius rule on one face comes first, it is stored and
  // false is returned; a like rule on a second face of the class then finds it. A later rule of
  // that type that differs is not stored, so the first stays the measure.
  const auto [first, isNew] = rulesByEquivalenceClass_[classes.front()->GetId()].try_emplace(rule.type, rule);
  if (isNew) return false;
  found = first->second;
  // A rule that equals the stored one is not reported as its own substitute.
  return found != rule && AreRulesEquivalent(rule, found);
}

// The rule type is not compared here, so callers must bring rules of the same type. The class
// lookup ensures that by its key.
bool ConfigureManagerBase::AreRulesEquivalent(const ConfigureRule& a, const ConfigureRule& b) {
  const Vec difference = a.translateDirOrAxis - b.translateDirOrAxis;
  // Compared by component, so opposite directions differ: (0,0,1) against (0,0,-1) leaves 2 in z
  // and the rules are not equivalent.
  const bool isSameDirection = std::ranges::all_of(std::array{difference.x, difference.y, difference.z},
                                                   [](double each) { return IsZeroLinear(each); });
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  return a.isForAsymmetricBond == b.isForAsymmetricBond && a.cSysRuleType == b.cSysRuleType && isSameDirection &&
         a.isHardRule == b.isHardRule && a.conicControlPointIndex == b.conicControlPointIndex &&
         GetPlanarAngle(a) == GetPlanarAngle(b) &&
         std::ranges::equal(a.refDefPairs, b.refDefPairs, [&](const auto& mine, const auto& other) {
           // The entities may differ as long as their geometry class and the second value of the
           // pair agree. Pairs are matched in order and their number must be the same.
           return mine.second == other.second &&
                  kernel.EntityGetGeometryClass(mine.first.entity) == kernel.EntityGetGeometryClass(other.first.entity);
         });
}

// Sizes.

namespace {

// Sizes that the host can lock, each with the rule that holds it and the relations that decide it already.
struct SizeLock {
  EntityClass kind;
  // A pointer to the getter rather than its value, so that one static table serves whatever
  // options are current.
  bool (ConfigureOptions::*isLocked)() const;
  QOR::RuleType rule;
  // One unrelaxed relation of any of these types is enough to make the rule needless.
  std::vector<QOR::RelationType> decidedBy;
};

// A torus and an ellipse have two rows, so their two sizes are locked and decided independently.
// For a cone the row keeps the half angle, and a radius relation is what rules it out.
const std::vector<SizeLock>& GetSizeLocks() {
  using Options = ConfigureOptions;
  constexpr QOR::RuleType radius = QOR::RuleTypeKeepRadius;
  constexpr QOR::RuleType minorRadius = QOR::RuleTypeKeepMinorRadius;
  const std::vector<QOR::RelationType> anyRadius = {QOR::RelationTypeRadius, QOR::RelationTypeEqualRadius};
  static const std::vector<SizeLock> locks = {
      {EntityClass::Cylinder, &Options::GetLockCylinderRadius, radius, anyRadius},
      {EntityClass::Circle, &Options::GetLockCircleRadius, radius, anyRadius},
      {EntityClass::Sphere, &Options::GetLockSphereRadius, radius, anyRadius},
      {EntityClass::Torus, &Options::GetLockTorusRadius, radius, anyRadius},
      {EntityClass::Torus, &Options::GetLockTorusMinorRadius, minorRadius, {QOR::RelationTypeMinorRadius}},
      {EntityClass::Ellipse, &Options::GetLockEllipseRadius, radius, {QOR::RelationTypeRadius}},
      {EntityClass::Ellipse, &Options::GetLockEllipseMinorRadius, minorRadius, {QOR::RelationTypeMinorRadius}},
      {EntityClass::Cone, &Options::GetLockConeHalfAngle, QOR::RuleTypeKeepHalfAngle, {QOR::RelationTypeRadius}},
  };
  return locks;
}

}  // namespace

std::vector<ConfigureRule> ConfigureManagerBase::MakeSizeRules(const RefDefPair& pair) {
  return CollectSizeRules(pair, true);
}

// Its neighbours lean rather than change them.
std::vector<ConfigureRule> ConfigureManagerBase::MakeCarriedSizeRules(const RefDefPair& pair) {
  // Takes the rows whose lock is off. For a torus with the radius locked and the minor radius not,
  // MakeSizeRules gives the radius rule and this one the minor radius rule, if no relation decides
  // either.
  std::vector<ConfigureRule> rules = CollectSizeRules(pair, false);
  for (ConfigureRule& rule : rules) rule.isExternallyVisible = false;
  return rules;
}

// An ellipse can owe its radii to others.
std::vector<ConfigureRule> ConfigureManagerBase::CollectSizeRules(const RefDefPair& pair, bool areLocked) {
  const ConfigureOptions& options = *BaseOf(interaction_)->GetConfigureOptions();
  const EntityClass kind = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(pair.entity);
  const auto isDecided = [&](const SizeLock& lock) {
    if (kind == EntityClass::Ellipse) {
      const EntitiesWithImpliedRadius::Answer answer = entitiesWithImpliedRadius_->IsRadiusConstrained(pair.entity);
      // The implied answer has one flag for each radius, and the row's rule tells which applies. A
      // constrained major radius thus does not suppress the rule for the minor one.
      if (lock.rule == QOR::RuleTypeKeepRadius ? answer.isConstrained : answer.isMinorConstrained) return true;
    }
    return std::ranges::any_of(lock.decidedBy,
                               [&](QOR::RelationType type) { return HasUnrelaxedRelationOfType(pair.entity, type); });
  };
  std::vector<ConfigureRule> rules;
  for (const SizeLock& lock : GetSizeLocks()) {
    // Kinds without a row, such as planes, end up with an empty list.
    const bool isMeant = lock.kind == kind && (options.*lock.isLocked)() == areLocked;
    if (isMeant && !isDecided(lock)) rules.push_back({lock.rule, {pair}});
  }
  return rules;
}

// Its own, or one of a fillet at its end that gets another radius.
bool ConfigureManagerBase::GoesWithRim(int cone) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // A rim counts as driven when it is an initial seed and has a radius relation that is not
  // relaxed.
  const auto isDriven = [this](int rim) {
    return IsInitialSeedEntity(rim) && HasUnrelaxedRelationOfType(rim, QOR::RelationTypeRadius);
  };
  return std::ranges::any_of(kernel.FaceGetEdges(cone), [&](int edge) {
    const int beside = kernel.EdgeGetFaceOtherThan(cone, edge);
    // A neighbour counts as a fillet if it is curved and joined smoothly. An edge with no second
    // face gives 0 and is ruled out first, before the kernel is asked about that face.
    const bool isFillet = beside && !kernel.FaceIsPlanar(beside) && kernel.EdgeIsSmooth(edge, SmoothTolerance);
    // The cone's own rim only has to be a seed, while a rim of the fillet must have the radius
    // relation as well.
    return IsInitialSeedEntity(edge) || (isFillet && std::ranges::any_of(kernel.FaceGetEdges(beside), isDriven));
  });
}

bool ConfigureManagerBase::IsDrafted(int face) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  GeometryDefinition cone;
  // The second query fills in the cone's axis, which all that follows needs.
  if (kernel.EntityGetGeometryClass(face) != EntityClass::Cone ||
      kernel.EntityGetGeometryDefinition(face, cone) != EntityClass::Cone || GoesWithRim(face)) {
    return false;
  }
  // The size of the normal's part along the axis: 0 for a wall parallel to the axis, 1 for a plane
  // square to it. A cone with a half angle of 10 degrees has about 0.17.
  const auto leanOf = [&](const Dir& normal) { return std::abs(DotProduct(normal, cone.axis)); };
  Vec middle, place;
  Dir own, other;
  kernel.FaceGetMidPointAndNormal(face, middle, own);
  // Index 0 is the end below the face's middle along the axis, index 1 the one above.
  bool endsAcross[2] = {};
  for (const int edge : kernel.FaceGetEdges(face)) {
    const int beside = kernel.EdgeGetFaceOtherThan(face, edge);
    if (!beside || kernel.EntitiesAreCoincident(face, beside) || !kernel.EdgeGetMidPosition(edge, place)) continue;
    // Must be worked out before the smooth case below, which writes the middle of the neighbour
    // into place.
    const bool isEndAbove = DotProduct(place - middle, cone.axis) > 0;
    const bool isSmooth = kernel.EdgeIsSmooth(edge, SmoothTolerance);
    // Across a smooth edge both normals agree at the edge itself, so reading the neighbour there
    // would show no difference in lean.
    if (isSmooth) {
      kernel.FaceGetMidPointAndNormal(beside, place, other);  // a fillet tells there where it leads
    } else {
      kernel.FaceEvaluateAtPosition(beside, place, &other);
    }
    const double more = leanOf(other) - leanOf(own);
    if (isSmooth && std::abs(more) <= SmoothTolerance) return true;  // a corner goes with the walls that it joins
    // The neighbour leans at least as much as the cone. With the cone at 0.17, a plane square to
    // the axis gives 0.83 more and marks its end; a coaxial cylinder gives 0.17 less and does not.
    if (more > -SmoothTolerance) endsAcross[isEndAbove] = true;
  }
  // Both ends must be marked. A cone between two square planes is drafted, one between a plane and
  // a coaxial cylinder is not.
  return endsAcross[0] && endsAcross[1];
}

// The chamfer of a drafted boss goes with it where one rim of the two gets another radius, and nothing is said of the
// others.
EntityIdentifyChamfersOptions ConfigureManagerBase::GetOptionsForChamfersOn(int under) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // A set, so the relation of a rim shared by two cones counts once.
  std::set<Relation*> said;
  const auto addRelations = [&](int face) {
    if (!kernel.EntityIsFace(face) || kernel.EntityGetGeometryClass(face) != EntityClass::Cone) return false;
    for (const int rim : kernel.FaceGetEdges(face)) {
      const Reference* const reference = interaction_->FindInReferenceMap(rim, nullptr);
      if (!reference) continue;
      for (Relation* const relation : reference->GetRelations()) said.insert(relation);
    }
    return true;
  };
  // Goes one step out from the cone; neighbours that are no cones add nothing. If the face itself
  // is not a cone, the set stays empty and the default options are returned.
  if (addRelations(under)) std::ranges::for_each(kernel.FaceGetAdjacentFaceSet(under), addRelations);
  // Relations of every type are counted, not just radii. A changed radius with one further
  // relation on any of the rims makes two, and the default options apply.
  const bool goesAlong = operationsManager_ && said.size() == 1 &&
                         (*said.begin())->GetRelationType() == QOR::RelationTypeRadius &&
                         IsChanged(*operationsManager_, *said.begin());
  return goesAlong ? BaseOf(interaction_)->GetOptionsForChamfersOfTapers()
                   : BaseOf(interaction_)->GetDefaultEntityIdentifyChamfersOptions();
}

bool ConfigureManagerBase::CanSizeBeLocked(const RefDefPair& pair) {
  const int entity = pair.entity;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const EntityClass kind = kernel.EntityGetGeometryClass(entity);
  // Any face passes this test, whatever its geometry; edges pass as circles or ellipses only.
  const bool isRound = kernel.EntityIsFace(entity) || kind == EntityClass::Circle || kind == EntityClass::Ellipse;
  if (pair.instance || !isRound || IsEntityOnBodyWithCoordinateSystem(entity)) return false;
  // A seed, or an offset of one, is being changed itself, so its size is kept only if it is the
  // object of an operation.
  const bool isSeed = IsInitialSeedOrOffsetOfSeed(entity, true, false);
  if (isSeed && !operationsManager_->IsObjectOfOperation(entity)) return false;
  // With a single pair the face-pair allowance has no effect, as it needs two entities. Being in
  // the rigid selection is enough to count as held, and what is held needs no rule for its size.
  const bool isHeld = HasUnrelaxedRelationOfType(entity, QOR::RelationTypeFixed) ||
                      HasUnrelaxedRelationOfType(entity, QOR::RelationTypeRigid) || AreReferencesRigid({pair}, true);
  if (isHeld || redundantRuleFaces_.contains(entity)) return false;
  // A bevel has no neighbour that could lean instead, also where something is said of it.
  const bool isBevel = BaseOf(interaction_)->Model()->EntityIsChamfer(entity) || IsInOffsetRelationWithChamfer(entity);
  return !isBevel && GetCoordinateSystemsOnAuxiliaryBodyOfEntity(entity).empty();
}

}  // namespace VOVERAD019
