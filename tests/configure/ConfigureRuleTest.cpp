// Rules of a configure: which of them are one rule, and where they stand.

#include <gtest/gtest.h>

#include "configure/ConfigureRuleArray.h"
#include "host/Enums.h"

using namespace VOVERAD019;

namespace {

// Bare numbers do, as the rules are compared by what they hold and no body is asked.
constexpr RefDefPair kTop{10}, kSide{20}, kAxis{30};

ConfigureRule Hard(ConfigureRule rule) {
  rule.isHardRule = true;
  return rule;
}

// Alters just the two fields that tell how a rule was come by, so a rule and its found twin must
// still count as one.
ConfigureRule Found(ConfigureRule rule, int level) {
  rule.foundLevel = level;
  rule.isExternallyVisible = false;
  return rule;
}

TEST(ConfigureRule, SaysTheSameWhoeverMadeIt) {
  const ConfigureRule stays(QOR::RuleTypeDoNotMove, {kTop});
  const ConfigureRule parallel(QOR::RuleTypeKeepParallel, {kTop, kSide});
  const ConfigureRule angle(QOR::RuleTypeKeepPlanarAngle, {kTop, kSide, kAxis});
  const struct {
    const char* what;
    ConfigureRule first, second;
    bool areOne;
  } cases[] = {
      {"found elsewhere", stays, Found(stays, 3), true},
      {"made to tip", stays, ConfigureRule::CreateDNMEntityForVertexTippingRule(kTop.entity), true},
      {"another face", stays, ConfigureRule(QOR::RuleTypeDoNotMove, {kSide}), false},
      {"harder", stays, Hard(stays), false},
      {"the other way round", parallel, ConfigureRule(QOR::RuleTypeKeepParallel, {kSide, kTop}), true},
      {"an angle the other way round", angle, ConfigureRule(QOR::RuleTypeKeepPlanarAngle, {kSide, kTop, kAxis}), true},
      {"about another axis", angle, ConfigureRule(QOR::RuleTypeKeepPlanarAngle, {kTop, kAxis, kSide}), false},
      {"along z", ConfigureRule(QOR::RuleTypeTranslateInDir, {kTop}, {0, 0, 1}),
       ConfigureRule(QOR::RuleTypeTranslateInDir, {kTop}, {0, 1, 0}), false},
      {"of another wrap cut", ConfigureRule::CreateKeepWrapCutRigidToConnectorRule(7, 12),
       ConfigureRule::CreateKeepWrapCutRigidToConnectorRule(7, 13), false},
  };
  const ConfigureRuleLessThan isLess;
  for (const auto& c : cases) {
    // Two rules are one when neither comes before the other.
    EXPECT_EQ(c.areOne, !isLess(c.first, c.second) && !isLess(c.second, c.first)) << c.what;
    // The line above can't see an order that contradicts itself: two true answers give false
    // there, just what a pair of different rules expects.
    EXPECT_FALSE(isLess(c.first, c.second) && isLess(c.second, c.first)) << c.what;
  }
}

TEST(ConfigureRuleArray, KeepsTheFirstOfRulesThatSayTheSame) {
  ConfigureRuleArray rules;
  const ConfigureRule top(QOR::RuleTypeDoNotMove, {kTop}), side(QOR::RuleTypeDoNotMove, {kSide});
  // The answer is the place of the rule and whether it was new.
  EXPECT_EQ(std::pair(0, true), rules.AddRule(top));
  EXPECT_EQ(std::pair(0, false), rules.AddRule(Found(top, 2)));
  // Still the -1 of the first rule, not the 2 of its twin: a repeated rule leaves the stored one
  // as it was.
  EXPECT_EQ(-1, rules.GetAddedRule(top)->foundLevel);
  EXPECT_EQ(std::pair(1, true), rules.AddRule(Hard(top)));

  // The top stands for the side from now on.
  EXPECT_FALSE(rules.GetRulePosition(side));
  // Side gets the place of top, 0, and is not stored itself.
  rules.AddRedundantRule(top, side);
  EXPECT_EQ(0, rules.GetRulePosition(side));
  EXPECT_EQ(std::pair(0, false), rules.AddRule(side));
  EXPECT_EQ(kTop, rules.GetAddedRule(side)->GetRefDefPair());
  // The axis rule was never added, so it has no place to hand on, and the soft side rule at 0
  // doesn't answer for the hard one.
  rules.AddRedundantRule(ConfigureRule(QOR::RuleTypeDoNotMove, {kAxis}), Hard(side));
  EXPECT_FALSE(rules.GetRulePosition(Hard(side)));
  EXPECT_EQ(2u, rules.GetRules().size());
}

}  // namespace
