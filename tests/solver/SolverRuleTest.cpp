// What rules keep while a face is driven.

#include "solver/Behaviour.h"
#include "solver/rules/SolverRules.h"

#include <gtest/gtest.h>

#include <cmath>

#include "configure/ConfigureRuleArray.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RuleNode.h"
#include "support/Interaction.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

// A plate with two bosses and a hole. Its top goes up.
class ImposedRules : public testing::Test {
 protected:
  // The second member of the pair is the instance, and null means the face of the plate itself.
  RefDefPair At(const Vec3& place) const { return {FaceAt(plate_, place), nullptr}; }
  // The value is set before the solver is given the relation. References are made from the
  // entities alone, so an instance in a pair would not be carried over.
  Relation* Relate(QOR::RelationType type, const std::vector<RefDefPair>& pairs, double value = 0) {
    Relation::References references;
    for (const RefDefPair& pair : pairs) references.push_back(Reference::Create(interaction_, pair.entity, nullptr));
    auto* const relation = new Relation(interaction_, type, references);
    relation->SetValue(value);
    solver_.AddRelation(relation, false, nullptr, nullptr);
    return relation;
  }
  // With the rules, the earlier ones first.
  void Raise(const RefDefPair& face, double height, const std::vector<RuleData>& rules) {
    Relate(QOR::RelationTypeFixed, {bottom_});
    // The top lies 20 above the bottom, so a height of 5 asks for a distance of 25 and lifts it by
    // 5. The bottom is fixed first, which leaves the given face as the end that moves. The 20
    // suits a face at z = 20, not a boss at 25.
    solver_.SetRelationDriving(Relate(QOR::RelationTypeDistance, {face, bottom_}, 20 + height));
    ConfigureRuleArray array;
    for (const RuleData& rule : rules) array.AddRule(ConfigureRule(rule));
    EXPECT_TRUE(solver_.Rules().AddArrayOfRulesAndAttemptAutoDefineC1(array));
    EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  }
  // Gives how far the face has risen, not its z. The answer is also 0 when the solver has no
  // geometry or no transform for the face, so 0 alone does not show that a known face stayed at
  // rest.
  double HeightOf(const RefDefPair& face) {
    Xform change;
    const Geometry* const geometry = solver_.FindGeometry(face, false);
    return geometry && solver_.GetDimSys().GetTransform(geometry, change) ? change.translation.z : 0;
  }

  // Members are built in the order they stand in, so the interaction exists before the solver that
  // takes it and is destroyed after it.
  const LiveInteraction interaction_;
  const int plate_ = MakePlate({.holes = {{45, 10, 5}}, .bosses = {{20, 30, 10, 10, 5}, {70, 30, 10, 10, 5}}});
  // Each face is picked by a point on it. The bosses end at 20 + 5 = 25, and x = 50 lies on the
  // wall of the hole, whose centre is at 45 and whose radius is 5.
  const RefDefPair top_ = At({50, 50, 20}), bottom_ = At({50, 50, 0}), boss_ = At({20, 30, 25}),
                   otherBoss_ = At({70, 30, 25}), side_ = At({0, 30, 10}), hole_ = At({50, 10, 10});
  Solver solver_{interaction_, nullptr, false, kBehaviour};
};

}  // namespace

TEST_F(ImposedRules, HoldInTheirOrder) {
  // The three cannot all hold. The top goes from 20 to 25, the first rule takes one boss from 25
  // to 30, and the second takes the other boss with it. The third would keep that boss at 25, and
  // as the last in order it is the one that gives way.
  const RuleData follows(QOR::RuleTypeKeepDistance, {top_, boss_}),
      level(QOR::RuleTypeKeepCoincident, {boss_, otherBoss_}), stays(QOR::RuleTypeDoNotMove, {otherBoss_});
  Raise(top_, 5, {follows, level, stays});
  EXPECT_NEAR(5, HeightOf(boss_), 1e-9);
  EXPECT_NEAR(5, HeightOf(otherBoss_), 1e-9);
  EXPECT_EQ(DimSysRuleStatusImposed, solver_.Rules().GetRuleImposedStatus(follows));
  EXPECT_EQ(DimSysRuleStatusNotImposedOverDefining, solver_.Rules().GetRuleImposedStatus(stays));
  QOR::SolveStatus status{};
  EXPECT_TRUE(solver_.Rules().FindSolverRule(follows)->ComputeSolveStatus(status));
  EXPECT_EQ(QOR::SolveStatusUnset, status);
}

TEST_F(ImposedRules, MakeARigidPairOfWhatBelongsToNoGroup) {
  // Nothing has grouped the two faces beforehand, so the rule by itself has to carry the boss
  // along by the 5 that the top rises.
  const RuleData rigid(QOR::RuleTypeKeepRigid, {top_, boss_});
  Raise(top_, 5, {rigid});
  EXPECT_NEAR(5, HeightOf(boss_), 1e-9);
  EXPECT_EQ(DimSysRuleStatusImposed, solver_.Rules().GetRuleImposedStatus(rigid));
}

TEST_F(ImposedRules, AreBuiltOnlyWhenTheLibraryCanKeepThem) {
  const Vec up{0, 0, 1};
  const auto hard = [](RuleData rule) {
    rule.isHardRule = true;
    return rule;
  };
  const struct {
    const char* what;
    RuleData rule;
    // A rule is built when the solver can find it afterwards, and has a node when adding it
    // returned one. The two differ for the hard rule that fixes a face: it is known to the solver
    // but adds no node.
    bool isBuilt, hasNode;
  } cases[] = {
      {"stays", {QOR::RuleTypeDoNotMove, {boss_}}, true, true},
      {"across", {QOR::RuleTypeKeepPerpendicular, {top_, side_}}, true, true},
      {"across a parallel face", {QOR::RuleTypeKeepPerpendicular, {top_, boss_}}, false, false},
      {"a hole that does not slide", {QOR::RuleTypeDoNotSlide, {hole_}}, true, true},
      {"a plane that does not slide", {QOR::RuleTypeDoNotSlide, {top_}}, false, false},
      {"a blend", {QOR::RuleTypeTreatAsBlend, {boss_}}, false, false},
      {"nothing", {QOR::RuleTypeDoNotRotate, {}}, false, false},
      {"one of two", {QOR::RuleTypeKeepRigid, {boss_}}, false, false},
      {"fixed", hard({QOR::RuleTypeDoNotMove, {otherBoss_}}), true, false},
      {"held to no axis", hard({QOR::RuleTypeDoNotRotate, {side_}, up}), false, false},
  };
  for (const auto& c : cases) {
    RuleNode* const node = solver_.Rules().AddOrUpdateRule(c.rule, 0, RuleUpdateBehaviour::Keep);
    EXPECT_EQ(c.hasNode, node != nullptr) << c.what;
    EXPECT_EQ(c.isBuilt, solver_.Rules().FindSolverRule(c.rule) != nullptr) << c.what;
  }
  // This is what the hard rule leaves instead of a node: the geometry itself is fixed. No other
  // case names this boss, so the state can come from that case alone.
  EXPECT_TRUE(solver_.FindGeometry(otherBoss_, false)->IsFixed());
}

TEST_F(ImposedRules, AreTakenOutAndBuiltAgain) {
  const RuleData rule(QOR::RuleTypeDoNotMove, {boss_}), other(QOR::RuleTypeDoNotRotate, {boss_});
  RuleNode* const first = solver_.Rules().AddOrUpdateRule(rule, 3, RuleUpdateBehaviour::Keep);
  ASSERT_TRUE(first);
  // With SetPriority the node stays the same object and its priority goes from 3 to 7, whereas
  // Rebuild below has to give another node.
  EXPECT_EQ(first, solver_.Rules().AddOrUpdateRule(rule, 7, RuleUpdateBehaviour::SetPriority));
  EXPECT_EQ(7, first->GetC1Priority());
  EXPECT_NE(first, solver_.Rules().AddOrUpdateRule(rule, 2, RuleUpdateBehaviour::Rebuild));
  // The old node is still read here after it was replaced, so a rebuild may take it out of QuaSen
  // but must not destroy the object yet.
  EXPECT_FALSE(first->DoesQuaSenNodeExist());

  const ConfigureRule replaced(rule), replacing(other);
  RuleNode* const node =
      solver_.Rules().AddOrUpdateConfigureRuleC2(replacing, RuleUpdateBehaviour::SetPriority, &replaced);
  EXPECT_TRUE(node);
  // The replacing rule takes over the solver rule of the replaced one, so both descriptions lead
  // to the same object. Removing it under the new description therefore leaves the old one unknown
  // too.
  EXPECT_EQ(solver_.Rules().FindSolverRule(rule), solver_.Rules().FindSolverRule(other));
  solver_.Rules().RemoveRule(other);
  EXPECT_FALSE(node->DoesQuaSenNodeExist());
  EXPECT_EQ(DimSysRuleStatusUnknown, solver_.Rules().GetRuleImposedStatus(rule));
}

// The ends of a fillet go apart: it keeps the height of its arc, or the angle that it spans.
TEST(SolverRulesOfCylinders, KeepTheShapeOfTheArc) {
  const LiveInteraction interaction;
  const int block = MakeFilletBlock(3);
  // The fillet is a quarter arc of radius 3 about x = 97, z = 17, and its middle is 3 * sqrt(0.5),
  // about 2.121, from the axis both ways. The height of the arc over its chord is thus 3 - 2.121 =
  // 0.879. The chord is about 4.243 at first and is driven to 5.
  const double middle = 3 * std::sqrt(0.5), height = 3 - middle, chord = 5;
  const int fillet = FaceAt(block, {97 + middle, 30, 17 + middle});
  const int ends[] = {VertexAt(block, {97, 0, 20}), VertexAt(block, {100, 0, 17})};
  // Keeping the height gives (0.772 + 6.25) / 1.757, a radius of about 3.996. Keeping the quarter
  // turn gives 5 * sqrt(0.5), about 3.536. The results lie far enough apart to show which rule was
  // at work.
  const struct {
    const char* what;
    ConfigureRule rule;
    double radius;
  } cases[] = {
      {"height", ConfigureRule::CreateKeepCylinderHeightRule({fillet, nullptr}, ends[0], ends[1]),
       (height * height + chord * chord / 4) / (2 * height)},
      {"angle", ConfigureRule::CreateScaleCylinderRule({fillet, nullptr}, ends[0], ends[1]), chord * std::sqrt(0.5)},
  };
  for (const auto& c : cases) {
    Solver solver(interaction, nullptr, false, kBehaviour);
    EXPECT_FALSE(solver.Rules().AddOrUpdateRule(c.rule, 0, RuleUpdateBehaviour::Keep)) << "no node";
    const SolverRule* const known = solver.Rules().FindSolverRule(c.rule);
    ASSERT_TRUE(known && known->GetHardRuleBond()) << c.what;
    Geometry* const face = solver.FindGeometry({fillet, nullptr}, false);
    Geometry* const points[] = {solver.FindGeometry({ends[0], nullptr}, false),
                                solver.FindGeometry({ends[1], nullptr}, false)};
    for (Geometry* const point : points) {
      // The ends have to be bound to the face. Otherwise they could move apart to the new chord
      // without the cylinder having to change its radius.
      TypedBond::Create(solver.GetDimSys(), DimSysDTypeCoincident, point, face)->AddToQuaSen();
    }
    TypedBond::Create(solver.GetDimSys(), DimSysDTypeDistance, points[0], points[1], chord)->AddToQuaSen();
    ASSERT_EQ(SolvedStatus::Solved, solver.SolveSystem(nullptr, false)) << c.what;
    GeometryChangeForUpdate change;
    solver.GetDimSysTransform(face, &change);
    // The change holds the difference in radius, so the 3 that the fillet began with is added.
    EXPECT_NEAR(c.radius, 3 + change.GetRadius(), 1e-7) << c.what;
    QOR::SolveStatus status{};
    EXPECT_TRUE(known->ComputeSolveStatus(status));
    EXPECT_EQ(QOR::SolveStatusUnset, status);
  }
}
