// The special kinds of rules that a configure makes: each is one of the known types, and says who made it.

#include "configure/ConfigureRule.h"
#include "host/Enums.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

// Rules of the system's own, which no persistent rule is made of.
ConfigureRule Make(QOR::RuleType type, RuleData::InternalRuleType kind, const ConfigureRule::Pairs& pairs) {
  ConfigureRule rule(type, pairs);
  rule.internalRuleType = kind;
  rule.isExternallyVisible = false;
  return rule;
}

// Each entity becomes a pair without an instance, in the order given: {7, 9} gives (7, null) and
// (9, null).
ConfigureRule Make(QOR::RuleType type, RuleData::InternalRuleType kind, std::initializer_list<int> entities) {
  ConfigureRule::Pairs pairs;
  for (const int entity : entities) pairs.push_back({entity, nullptr});
  return Make(type, kind, pairs);
}

// The distance between the ends is kept.
ConfigureRule MakeBetweenEnds(RuleData::InternalRuleType kind, const RefDefPair& pair, int end1, int end2,
                              bool isHard) {
  // The pair says what is measured and the two ends say between what; the ends are stored beside
  // the pairs and are not added to them.
  ConfigureRule rule = Make(QOR::RuleTypeKeepDistance, kind, ConfigureRule::Pairs{pair});
  rule.chordEndEntities = {end1, end2};
  rule.isHardRule = isHard;
  return rule;
}

// Takes the rule by value, so the result of Make can be passed straight in. Connector and wrap cut
// are both plain ints, and swapping them compiles without a warning.
ConfigureRule WithWrapCut(ConfigureRule rule, int connector, int wrapCut) {
  rule.connector = connector;
  rule.wrapCut = wrapCut;
  return rule;
}

}  // namespace

// Built without Make, so the visibility stays as the constructor leaves it. A null direction
// becomes a default Vec.
ConfigureRule ConfigureRule::CreateAutoRelaxHardOrtholockingRule(const RefDefPair& pair, QOR::RuleType type,
                                                                 const Vec* direction) {
  ConfigureRule rule(type, {pair}, direction ? *direction : Vec());
  rule.internalRuleType = AutoRelaxHardOrtholocking;
  return rule;
}

// One rule for all the pairs together, not one for each.
ConfigureRule ConfigureRule::CreateDNMAxisLockingCompositeRule(const Pairs& pairs) {
  return Make(QOR::RuleTypeDoNotMove, DNMAxisLockingComposite, pairs);
}

ConfigureRule ConfigureRule::CreateDNMEntityForVertexTippingRule(int entity) {
  ConfigureRule rule = Make(QOR::RuleTypeDoNotMove, DNMEntityForVertexTipping, {entity});
  // Make has just hidden the rule, so this has to come after it: the kind is internal, yet visible
  // outside.
  rule.isExternallyVisible = true;
  return rule;
}

// Has the same two entities as CreateKeepRigidFeatureUnderRule, but forbids moving, where that one
// keeps them rigid.
ConfigureRule ConfigureRule::CreateDNMRigidFeatureUnderRule(int under, int otherUnder) {
  return Make(QOR::RuleTypeDoNotMove, DNMRigidFeatureUnder, {under, otherUnder});
}

ConfigureRule ConfigureRule::CreateDNRGeneralCornerRowConnectorPlane(const std::pair<int, int>& connectors) {
  return Make(QOR::RuleTypeDoNotRotate, DNRGeneralCornerRowConnectorPlane, {connectors.first, connectors.second});
}

ConfigureRule ConfigureRule::CreateDoNotMoveConnectorRule(int connector) {
  return Make(QOR::RuleTypeDoNotMove, DoNotMoveConnector, {connector});
}

ConfigureRule ConfigureRule::CreateDoNotMoveSetRule(const Pairs& pairs) {
  return Make(QOR::RuleTypeDoNotMove, DoNotMoveGroup, pairs);
}

// The rule refers to its members by position and does not copy them, so the positions must belong
// to the same rule array as the members.
ConfigureRule ConfigureRule::CreateDualConditionTippingCompositeRule(const Pairs& pairs,
                                                                     const std::vector<int>& members) {
  ConfigureRule rule = Make(QOR::RuleTypeDoNotMove, DualConditionTippingComposite, pairs);
  rule.compositeRuleMemberPositions = members;
  return rule;
}

// The only one of the three rules between ends that is not hard.
ConfigureRule ConfigureRule::CreateKeepCurveHeightRule(const RefDefPair& curve, int end1, int end2) {
  return MakeBetweenEnds(KeepCurveHeight, curve, end1, end2, false);
}

ConfigureRule ConfigureRule::CreateKeepCylinderHeightRule(const RefDefPair& cylinder, int end1, int end2) {
  return MakeBetweenEnds(KeepCylinderHeight, cylinder, end1, end2, true);
}

// Agrees with the rule for keeping the height in type, ends and hardness; only the internal kind
// tells the two apart. Code that looks at the type alone sees a kept distance in both.
ConfigureRule ConfigureRule::CreateScaleCylinderRule(const RefDefPair& cylinder, int end1, int end2) {
  return MakeBetweenEnds(ScaleCylinder, cylinder, end1, end2, true);
}

// The single pair is enough, because the angle is one within the ellipse and not towards another
// entity.
ConfigureRule ConfigureRule::CreateKeepEllipseShapeRule(const RefDefPair& ellipse) {
  return Make(QOR::RuleTypeRelativeAngle, KeepEllipseShape, Pairs{ellipse});
}

ConfigureRule ConfigureRule::CreateKeepProfileVertexRigidToEdgeRule(int vertex, int edge) {
  return Make(QOR::RuleTypeKeepRigid, KeepProfileVertexRigidToEdge, {vertex, edge});
}

ConfigureRule ConfigureRule::CreateKeepRigidFeatureUnderRule(int under, int otherUnder) {
  return Make(QOR::RuleTypeKeepRigid, KeepRigidFeatureUnder, {under, otherUnder});
}

// The connector and the wrap cut are only noted on the rule; its pairs are just those passed in.
// In CreateKeepWrapCutRigidToConnectorRule they are the pairs as well.
ConfigureRule ConfigureRule::CreateKeepThicknessFaceRigidToConnectorRule(const Pairs& pairs, int connector,
                                                                         int wrapCut) {
  return WithWrapCut(Make(QOR::RuleTypeKeepRigid, KeepThicknessFaceRigidToConnector, pairs), connector, wrapCut);
}

ConfigureRule ConfigureRule::CreateKeepThicknessFaceRigidToPlateRule(const Pairs& pairs) {
  return Make(QOR::RuleTypeKeepRigid, KeepThicknessFaceRigidToPlate, pairs);
}

ConfigureRule ConfigureRule::CreateKeepWrapCutRigidToConnectorRule(int wrapCut, int connector) {
  // The pairs hold the wrap cut first, while WithWrapCut takes the connector first. For wrap cut 3
  // and connector 8 the pairs are (3, null) and (8, null), with connector = 8 and wrapCut = 3.
  return WithWrapCut(Make(QOR::RuleTypeKeepRigid, KeepWrapCutRigidToConnector, {wrapCut, connector}), connector,
                     wrapCut);
}

// The ends are stored twice: as ordinary pairs, by which the rule can be looked up, and as
// bondEndRdps, which keeps them together as first and second end.
ConfigureRule ConfigureRule::CreateOffsetRelationValueRule(Relation* relation, const BondEnds& ends) {
  ConfigureRule rule = Make(QOR::RuleTypeKeepDistance, OffsetRelationValue, Pairs{ends.first, ends.second});
  rule.offsetRelation = relation;
  rule.bondEndRdps = ends;
  return rule;
}

// The two faces are the pairs themselves, so unlike the rules made by MakeBetweenEnds no chord
// ends are set, and the hardness stays at its default.
ConfigureRule ConfigureRule::CreatePlateFullWidthRule(int face1, int face2) {
  return Make(QOR::RuleTypeKeepDistance, KeepEntityDistance, {face1, face2});
}

// The caller chooses the type, and the internal kind is the same for every type.
ConfigureRule ConfigureRule::CreateSelfSymmetryRuleForSameProjection(const Pairs& pairs, QOR::RuleType type) {
  return Make(type, SelfSymmetryForSameProjection, pairs);
}

// The pairs are kept from moving, while the class, the objects that use it and the index of the
// bond group travel along in softRuleData, so that the rule can be traced back to them.
ConfigureRule ConfigureRule::CreateSoftEquivalenceClassRule(EquivalenceClass* equivalenceClass, const Pairs& pairs,
                                                            const std::vector<Object*>& usingObjects,
                                                            std::size_t bondGroup) {
  ConfigureRule rule = Make(QOR::RuleTypeDoNotMove, SoftEquivalenceClass, pairs);
  rule.softRuleData.equivalenceClass = equivalenceClass;
  rule.softRuleData.usingObjects = usingObjects;
  rule.softRuleData.bondGroupIndex = bondGroup;
  return rule;
}

ConfigureRule ConfigureRule::CreateSoftRelationRule(Relation* relation) {
  Pairs pairs;
  // One pair for each reference, in the order of the relation. A relation without references gives
  // a rule without pairs, which ConfigureRuleArray then lists under no pair.
  for (const ReferenceBase* const reference : relation->GetReferences()) pairs.push_back(reference->GetRefDefPair());
  ConfigureRule rule = Make(QOR::RuleTypeDoNotMove, SoftRelation, pairs);
  rule.SetSoftRelation(relation);
  return rule;
}

}  // namespace VOVERAD019
