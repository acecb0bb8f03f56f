/*
 * Checks how configure_model explores a model that the application supplies bit by bit. It starts
 * from what is driven or is to move freely, calls addSupports for shapes that can move, and takes
 * rules from nextRule until that returns null. The hooks therefore have to be set before the call.
 * Afterwards the tests read which shapes were reached, what became of the rules, or why the run
 * failed.
 */
#include <gtest/gtest.h>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;
using Excited = QS3X_VRM_freedom_excitation_status;
using Result = QS3X_VRM_configure_result;

// A driven plane. The application adds what stands on a plane only when it is asked for its supports.
struct Growing : App {
  // Members are set up in the order they are declared, so ground and a have to come before
  // driving, which refers to both.
  Geometry& ground = Fixed(AddPlane(0));
  Geometry& a = AddPlane(10);
  Geometry& apart = AddPlane({9, 0, 0}, {1, 0, 0});
  // This distance drives the model. With isRigid set to true instead, configure_model finds no
  // driving dimension.
  Bond& driving = AddDistance(ground, a, 10, false);
  Geometry* b = nullptr;
  Geometry* c = nullptr;
  std::vector<Geometry*> asked;

  Growing() {
    // The hook adds to the model while configure_model is running. Asked about a, it adds b at 15,
    // which is 5 away; asked about b, it adds a fixed plane square to it. As b is null until a has
    // been asked about, the second test cannot hold too early. The hook keeps this, so the object
    // has to stay where it was made.
    addSupports = [this](Geometry& g) {
      asked.push_back(&g);
      if (&g == &a) AddDistance(a, *(b = &AddPlane(15)), 5);
      if (&g == b) {
        c = &Fixed(AddPlane({0, 7, 0}, {0, 1, 0}));
        Add({.type = DType::Perpendicular, .ends = {b, c}});
      }
      return true;
    };
  }
};

TEST(ConstraintConfigure, GrowsFromWhatIsDrivenAndAsksOnlyForWhatMoves) {
  Growing app;
  EXPECT_EQ(Result::Succeeded, app.system.configure_model());
  // Nobody asks about ground and c, which are fixed, nor about apart, which nothing ties to the
  // driven plane.
  EXPECT_EQ((std::vector<Geometry*>{&app.a, app.b}), app.asked);

  EXPECT_NE(Excited::NotReached, app.system.freedom_excitation_status(app.b->node));
  EXPECT_EQ(Excited::NotReached, app.system.freedom_excitation_status(app.apart.node));
  void* passive = nullptr;
  EXPECT_EQ(1, app.system.list_passive_g_nodes(1, nullptr, &passive));
  EXPECT_EQ(&app.apart, passive);
  EXPECT_EQ(DStatus::Solved, app.Status(app.driving)) << "before any evaluation";

  app.driving.value = 12;
  app.Evaluate();
  // The driving value goes from 10 to 12, and b keeps its 5 from a, so it rises by 2.
  EXPECT_NEAR(2, app.MoveOf(*app.b).Shift().z, kClose);
}

TEST(ConstraintConfigure, TakesTheRulesThatTheApplicationOffers) {
  Growing app;
  auto& loose = app.AddPlane(20);
  // Through this distance loose has to follow the driven plane, so a rule that holds it
  // contradicts the drive. It cannot tilt either, so a rule against turning adds nothing.
  app.AddDistance(app.a, loose, 10);
  int application = 0;
  QS3X_rule_node* rules[] = {
      app.system.add_rule(&application, {{loose.node}, QS3X_VRM_rule_type::DoNotMove}, 1),
      app.system.add_rule(&application, {{loose.node}, QS3X_VRM_rule_type::DoNotRotate}, 2),
  };
  size_t next = 0;
  // Null ends the list of rules. Without it configure_model would go on asking.
  app.nextRule = [&] { return next < std::size(rules) ? rules[next++] : nullptr; };
  EXPECT_EQ(Result::Succeeded, app.system.configure_model());
  EXPECT_EQ(QS3X_VRM_rule_status::OverDefining, app.system.get_rule_status(rules[0]));
  EXPECT_EQ(QS3X_VRM_rule_status::Redundant, app.system.get_rule_status(rules[1]));
}

TEST(ConstraintConfigure, JudgesARuleThatItsCallbackMakesLikeAnyOther) {
  for (const bool isMadeBefore : {true, false}) {
    Growing app;
    auto& loose = app.AddPlane({0, 0, 20}, {1, 0, 1});
    // Only a free point ties loose, so it can be held without harm to the drive.
    app.Add({.type = DType::Coincident, .ends = {&app.AddPoint({0, 0, 20}), &loose}});
    int application = 0;
    QS3X_rule_node* rules[3] = {};
    auto make = [&](size_t i) {
      // The first rule holds the driven plane and contradicts the drive. The second holds loose,
      // and the third repeats it, which makes it redundant.
      Geometry* const held[] = {&app.a, &loose, &loose};
      return rules[i] = app.system.add_rule(&application, {{held[i]->node}, QS3X_VRM_rule_type::DoNotMove}, 1. * i);
    };
    for (size_t i = 0; isMadeBefore && i < std::size(rules); ++i) make(i);
    size_t next = 0;
    app.nextRule = [&] {
      // The cast gives both returns the same type, without which the return type of the lambda
      // could not be deduced.
      if (next == std::size(rules)) return static_cast<QS3X_rule_node*>(nullptr);
      const size_t i = next++;
      return isMadeBefore ? rules[i] : make(i);
    };
    EXPECT_EQ(Result::Succeeded, app.system.configure_model());
    using enum QS3X_VRM_rule_status;
    EXPECT_EQ(OverDefining, app.system.get_rule_status(rules[0])) << isMadeBefore;
    EXPECT_EQ(Imposed, app.system.get_rule_status(rules[1])) << isMadeBefore;
    EXPECT_EQ(Redundant, app.system.get_rule_status(rules[2])) << isMadeBefore;
  }
}

TEST(ConstraintConfigure, TellsWhatMovesWhileItGrows) {
  Growing app;
  // The arm can slide on its plane, so its hand need not follow.
  auto& arm = app.AddPoint({0, 0, 10});
  // The hand is 6 aside and 8 below the arm, so the distance of 10 holds from the start.
  auto& hand = app.AddPoint({6, 0, 2});
  app.Add({.type = DType::Coincident, .ends = {&arm, &app.a}});
  app.AddDistance(arm, hand, 10);
  auto excitation = [&](Geometry& g) { return app.system.freedom_excitation_status(g.node); };
  // The first hook is copied before it is replaced, because the new one still needs it to add the
  // supports.
  const auto grow = app.addSupports;
  app.addSupports = [&](Geometry& g) {
    EXPECT_EQ(Excited::MovesWithFreedom, excitation(g));
    EXPECT_EQ(Excited::NotReached, excitation(app.apart));
    return grow(g);
  };
  int application = 0;
  bool isAsked = false;
  app.nextRule = [&]() -> QS3X_rule_node* {
    EXPECT_EQ(Excited::NotReached, excitation(app.apart));
    EXPECT_EQ(Excited::NotReached, excitation(app.ground));
    // Before the rule is made the hand counts as moving; once the rule holds it, it cannot move.
    // The state is thus kept up to date between two calls of nextRule.
    EXPECT_EQ(isAsked ? Excited::CannotMove : Excited::MovesWithFreedom, excitation(hand));
    if (std::exchange(isAsked, true)) return nullptr;
    return app.system.add_rule(&application, {{hand.node}, QS3X_VRM_rule_type::DoNotMove}, 1);
  };
  EXPECT_EQ(Result::Succeeded, app.system.configure_model());
}

// The far point stays at first, as the near one moves square to their distance.
TEST(ConstraintConfigure, ReachesWhatMovesOnlyLater) {
  App app;
  auto& near = app.AddPoint({0, 0, 10});
  auto& far = app.AddPoint({30, 0, 10});
  auto& driving = app.AddDistance(app.Fixed(app.AddPlane(0)), near, 10, false);
  app.Add({.type = DType::Coincident, .ends = {&near, &app.Fixed(app.AddPlane({0, 0, 0}, {1, 0, 0}))}});
  app.AddDistance(near, far, 30);
  EXPECT_EQ(Result::Succeeded, app.system.configure_model());
  EXPECT_NE(Excited::NotReached, app.system.freedom_excitation_status(far.node));
  // With the near point 10 higher, the far one would be the root of 30 * 30 + 10 * 10 away, about
  // 31.6 instead of 30, so it has to follow after all. A small step would not show this.
  driving.value = 20;
  app.Evaluate();
  EXPECT_EQ(DStatus::Solved, app.Status(driving));
}

// Hundreds of floors in one level would shift less if all tilted a little. But the one that is driven holds them
// upright.
TEST(ConstraintConfigure, LeavesAloneWhatCannotMoveHoweverManyWouldLikeItTo) {
  App app;
  auto& floor = app.AddPlane(10);
  app.AddDistance(app.Fixed(app.AddPlane(0)), floor, 10, false);
  // Makes a plane that stands for a whole group of others, so that they are tied to it and not to
  // each other.
  const auto addClass = [&](double z) -> Geometry& {
    return app.Add({.type = GType::Plane, .point = {0, 0, z}, .direction = {0, 0, 1}, .standsForOthers = true});
  };
  auto &level = addClass(10), &upright = addClass(0), &top = app.AddPlane(20);
  app.Add({.type = DType::Coincident, .ends = {&floor, &level}});
  // Only directions are tied from here on. The floor goes up and down without tilting, so neither
  // upright nor top has a reason to move.
  app.Add({.type = DType::Parallel, .ends = {&level, &upright}});
  app.Add({.type = DType::Parallel, .ends = {&upright, &top}});
  for (int i = 1; i <= 200; ++i) {
    auto& other = app.AddPlane({10. * i, 0, 10}, {0, 0, 1});
    app.Add({.type = DType::Coincident, .ends = {&other, &level}});
  }
  EXPECT_EQ(Result::Succeeded, app.system.configure_model());
  EXPECT_EQ(Excited::NotReached, app.system.freedom_excitation_status(top.node));
}

TEST(ConstraintConfigure, StartsAtASetThatIsToMoveFreely) {
  Growing app;
  app.driving.isRigid = true;
  auto& set = app.AddSet({&app.apart});
  // The wish for a free transform is itself a start for the search: the member and its set are
  // asked about, although nothing drives and the call fails for that reason.
  ASSERT_EQ(0, app.maker.add_desired_general_transform(set.node, 0));
  EXPECT_EQ(Result::NoDrivingDimension, app.system.configure_model());
  EXPECT_EQ((std::vector<Geometry*>{&app.apart, &set}), app.asked);
}

TEST(ConstraintConfigure, TellsWhyItFailed) {
  struct {
    const char* what;
    Result expected;
    // A plain function pointer, so the lambdas in the table must not capture. They get the model
    // to spoil as their argument.
    void (*prepare)(Growing&);
  } const cases[] = {
      {"no supports", Result::AddSupportsFailed, [](Growing& app) { app.addSupports = [](auto&) { return false; }; }},
      {"stopped", Result::Aborted, [](Growing& app) { app.goOn = [](int) { return false; }; }},
      {"nothing drives", Result::NoDrivingDimension, [](Growing& app) { app.driving.isRigid = true; }},
      {"driven against the structure", Result::OverDefined,
       [](Growing& app) { app.AddDistance(app.ground, app.a, 10); }},
      {"nothing can be driven", Result::CouldNotBeExcited, [](Growing& app) { app.Fixed(app.a); }},
      {"an unknown rule", Result::InvalidNextRule,
       [](Growing& app) { app.nextRule = [&] { return reinterpret_cast<QS3X_rule_node*>(&app); }; }},
  };
  for (const auto& c : cases) {
    Growing app;
    // Each case gets a fresh model and spoils it in one way before the run. A second distance of
    // 10 from ground to a, for instance, forbids what the driving one asks for, and the unknown
    // rule is an address that add_rule never gave out.
    c.prepare(app);
    EXPECT_EQ(c.expected, app.system.configure_model()) << c.what;
  }
}

}  // namespace
