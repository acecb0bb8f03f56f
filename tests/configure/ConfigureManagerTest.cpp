// What a configure answers its algorithms about the model, before it has followed anything.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/FixedReferenceCache.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/blends/BlendAttributeData.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "support/Interaction.h"
#include "update/UpdateManager.h"

using namespace VOVERAD019;

namespace {

// Gives each test a plate with holes and a manager that is built at its first use. Tests set up
// relations through Refer and Relate, then ask through Manager, and reset the manager when the
// next answers should come from a new one.
class ConfigureAnswers : public testing::Test {
 protected:
  using Pairs = ConfigureManager::Pairs;

  // Each hole is given by x, y and radius: three in a row at y = 30 and a fourth at (50, 10). The
  // default lets the test framework construct the fixture without arguments.
  explicit ConfigureAnswers(const PlateShape& shape = {.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 5}, {50, 10, 5}}})
      : body_(MakePlate(shape)) {}
  // Static data outlives a test, so it is put back here, even after a failed assertion.
  void TearDown() override { QOR::StaticData::Reset(); }

  // It has no solver, and sees the model as it is now.
  ConfigureManager& Manager() {
    // Without an update manager there is no solver to reach. The manager is kept between calls,
    // and whatever it has gathered stays with it until it is reset.
    if (!manager_) {
      manager_ =
          std::make_unique<ConfigureManager>(interaction_, nullptr, interaction_->GetOperationsManager(), nullptr);
    }
    return *manager_;
  }
  // Finds the wall of a hole in the row at half the height of the plate, 5 away from its axis;
  // Hole(20) looks at (25, 30, 10). The fourth hole is not in that row and has to be looked up
  // directly.
  int Hole(double x) const { return FaceAt(body_, {x + 5, 30, 10}); }
  Reference* Refer(int entity, Instance* instance = nullptr) {
    return Reference::Create(interaction_, entity, instance);
  }
  Instance* Place() { return Instance::Create(interaction_, QORBody::FromTag(body_), nullptr); }
  // An error is reported but does not stop the test, so the relation is returned as it came.
  Relation* Relate(QOR::RelationType type, const Relation::References& references) {
    QOR::ResultType result{};
    Relation* const relation = Relation::Create(interaction_, type, references, result);
    EXPECT_EQ(0, result);
    return relation;
  }

  const LiveInteraction interaction_;
  const int body_;
  const int top_ = TopFace(body_);
  const int bottom_ = FaceAt(body_, {50, 50, 0});
  const int side_ = FaceAt(body_, {100, 30, 10});
  // Declared last so that it is destroyed first, while the interaction it points to is still
  // there.
  std::unique_ptr<ConfigureManager> manager_;
};

}  // namespace

TEST_F(ConfigureAnswers, EntitiesAreSeenInAllInstancesOfAModelledPart) {
  Instance* const first = Place();
  Instance* const second = Place();
  // The top is named in the first instance alone. The answer for the second nevertheless lists
  // both and the part itself, starting with the pair that was asked for.
  Refer(top_, first);
  EXPECT_EQ((Pairs{{top_, second}, {top_, first}, {top_, nullptr}}),
            Manager().GetOtherInstanceRefDefPairs({top_, second}));
  Pairs pairs;
  // Asked from the part, the second instance does not appear, as nothing there refers to the top.
  Manager().AddEntityRefDefPairs({top_, nullptr}, pairs, true);
  EXPECT_EQ((Pairs{{top_, nullptr}, {top_, first}}), pairs);

  // Once one of them is held as a whole, all that is known of the part goes with it, but not what is only named.
  manager_.reset();
  // A bare reference without a relation. The bottom is missing from the last list below, while the
  // side, which is fixed, is in it.
  Refer(bottom_, first);
  Relate(QOR::RelationTypeFixed, {Refer(side_, second)});
  Refer(top_, first)->SetBehaviour(QOR::ReferenceBehaviourPositioning);
  Relate(QOR::RelationTypeFixed, {Refer(top_, first)});
  EXPECT_EQ((Pairs{{top_, second}}), Manager().GetOtherInstanceRefDefPairs({top_, second}));
  // The call adds to what is there, so the earlier pairs have to go first.
  pairs.clear();
  Manager().AddEntityRefDefPairs({top_, nullptr}, pairs, true);
  EXPECT_EQ((Pairs{{top_, nullptr}, {top_, first}, {side_, nullptr}, {side_, second}}), pairs);
}

TEST_F(ConfigureAnswers, EntitiesAreRigidInEveryInstanceAlike) {
  Instance* const first = Place();
  Instance* const second = Place();
  const auto areRigid = [&](Instance* instance, int entity) {
    return Manager().AreReferencesRigid({{top_, instance}, {entity, instance}}, false);
  };
  EXPECT_FALSE(areRigid(first, side_));
  // The relation is between references without an instance, yet it must hold in either instance
  // and in the part itself. The manager has already answered once before and is kept, so it has to
  // notice the new relation.
  Relate(QOR::RelationTypeRigid, {Refer(top_), Refer(side_)});
  EXPECT_TRUE(areRigid(first, side_));
  EXPECT_TRUE(areRigid(second, side_));
  EXPECT_TRUE(areRigid(nullptr, side_));
  EXPECT_FALSE(areRigid(first, bottom_));
  // The faces are tied within one instance; taken from two different ones they are not rigid.
  EXPECT_FALSE(Manager().AreReferencesRigid({{top_, first}, {side_, second}}, false));
  // An empty list is not rigid, whatever the flag says.
  EXPECT_FALSE(Manager().AreReferencesRigid({}, true));
}

TEST_F(ConfigureAnswers, AFixedRelationHoldsOnlyWhatItIsAbout) {
  const int hole = Hole(20);
  Relation* const fixed = Relate(QOR::RelationTypeFixed, {Refer(hole)});
  // Asks about an entity of the part itself, for one aspect at a time: the boundary, or just the
  // axis.
  const auto isFixed = [&](int entity, QOR::RelationSubtype subtype) {
    return Manager().IsRefDefPairFixedForSubtype({entity, nullptr}, subtype);
  };
  EXPECT_TRUE(isFixed(hole, QOR::RelationSubtypeBoundary));
  EXPECT_TRUE(isFixed(hole, QOR::RelationSubtypeAxis));
  EXPECT_FALSE(isFixed(top_, QOR::RelationSubtypeBoundary));

  manager_.reset();
  // Narrows the relation to the axis, after which the surface of the hole is free again while its
  // axis remains fixed.
  fixed->SetRelationSubtype(Refer(hole), QOR::RelationSubtypeAxis, false);
  EXPECT_FALSE(isFixed(hole, QOR::RelationSubtypeBoundary));
  EXPECT_TRUE(isFixed(hole, QOR::RelationSubtypeAxis));
  Pairs pairs;
  Manager().GetFixedAxisRefDefPairs(pairs);
  EXPECT_EQ((Pairs{{hole, nullptr}}), pairs);

  // What the configure fixes itself needs no relation.
  FixedReferenceCache& cache = Manager().TestGetFixedReferenceCache();
  cache.AddFixedByConfigure({top_, nullptr});
  EXPECT_TRUE(isFixed(top_, QOR::RelationSubtypeBoundary));
  // The hole is not in this set, although a relation still fixes its axis.
  EXPECT_EQ(std::set<int>{top_}, cache.GetEntitiesInFixedCache());
}

TEST_F(ConfigureAnswers, ARadiusIsDecidedForAllThatAreBoundTogether) {
  // The last one is the hole at (50, 10); it shares its x with the middle hole but is a separate
  // face.
  const int left = Hole(20), middle = Hole(50), right = Hole(80), other = FaceAt(body_, {55, 10, 10});
  // The plane x = 50 lies halfway between the holes at 20 and 80 and so makes them mirror images.
  // It is added to the body before a reference to it is made.
  const int plane = BXUtils().PlaneCreate({50, 30, 0}, GetXAxisDir());
  QORBody::FromTag(body_).AddGeometry(plane);
  Relate(QOR::RelationTypeRadius, {Refer(left)});
  Relate(QOR::RelationTypeSymmetric, {Refer(left), Refer(right), Refer(plane)});
  Relate(QOR::RelationTypeEqualRadius, {Refer(middle), Refer(other)});
  const struct {
    const char* what;
    int entity;
    // Constrained means that the radius is tied to something, held that a value is given. Two
    // holes of equal radius are tied to each other, but no relation says how large they are, so
    // they are not held.
    bool isConstrained, isHeld;
  } cases[] = {{"by its mirror image", right, true, true},
               {"by a radius", left, true, true},
               {"by its equal", middle, true, false},
               {"not at all", side_, false, false}};
  for (const auto& c : cases) {
    const auto answer = Manager().TestGetEntitiesWithImpliedRadiusCache().IsRadiusConstrained(c.entity);
    EXPECT_EQ(c.isConstrained, answer.isConstrained) << c.what;
    EXPECT_EQ(c.isHeld, answer.isHeld) << c.what;
    // The answer depends on constraints alone: even the flat side, which has no radius, counts as
    // able to change.
    EXPECT_EQ(!c.isConstrained, Manager().IsAbleToChangeRadius(c.entity)) << c.what;
  }
}

// What turns an end of one angle does not turn that of another, and an edit may take a member out of its class.
TEST_F(ConfigureAnswers, ARuleStandsForThoseOfItsClassThatSayTheSame) {
  const int holes[] = {Hole(20), Hole(50)};
  QOR::ResultType result{};
  EquivalenceClass* const alike = EquivalenceClass::Create(interaction_, QOR::EquivalenceClassTypeIdentical,
                                                           {Refer(holes[0]), Refer(holes[1])}, result);
  // True when the rule for the second hole finds no match after the same kind of rule was met for
  // the first. Every question gets a new manager, so that rules from an earlier one cannot match.
  const auto isOther = [&](int angle, int otherAngle) {
    manager_.reset();
    const auto turn = [](int hole, int relation) {
      ConfigureRule rule(QOR::RuleTypeDoNotRotate, {{hole, nullptr}});
      rule.internalRuleType = RuleData::PlanarAngle;
      rule.SetPlanarAngleGlobalRotationDetails({}, {}, relation);
      return rule;
    };
    ConfigureRule found = turn(holes[0], angle);
    // Makes the first rule known to the manager; the answer is of no interest. The next call then
    // looks for an equivalent one.
    Manager().FindEquivalentConnectionRule(found, found);
    return !Manager().FindEquivalentConnectionRule(turn(holes[1], otherAngle), found);
  };
  EXPECT_FALSE(isOther(1, 1));
  EXPECT_TRUE(isOther(1, 2));
  // From now on an operation concerns the class itself, so even rules about the same angle no
  // longer stand for each other.
  interaction_->GetOperationsManager()->CreateEquivalenceClassOperation(alike);
  EXPECT_TRUE(isOther(1, 1));
}

TEST_F(ConfigureAnswers, FacesAmidASelectionAreInside) {
  std::vector<int> faces = QORBody::FromTag(body_).GetOwnFaces();
  Pairs all;
  for (const int face : faces) all.push_back({face, nullptr});
  // With the whole body selected there is no boundary, so everything is inside.
  EXPECT_EQ(all, Manager().IdentifyEntitiesNotOnBoundary(all));
  std::erase(all, RefDefPair{side_, nullptr});
  const Pairs inside = Manager().IdentifyEntitiesNotOnBoundary(all);
  // Ten faces less the side leave nine. The side borders on the top, the bottom and the two long
  // sides, so these four are on the boundary and five remain.
  EXPECT_EQ(5u, inside.size());  // the holes, and the side across
  EXPECT_FALSE(std::ranges::count(inside, RefDefPair{top_, nullptr}));
}

TEST_F(ConfigureAnswers, SolverAndUpdateManagerKnowItWhileItLives) {
  interaction_->EnsureUpdateManager();
  UpdateManager* const update = interaction_->GetUpdateManager();
  // Tears the two down in both orders, as neither may keep a pointer to the other once that is
  // gone.
  for (const bool isSolverFirst : {false, true}) {
    // Made anew in each round, because the round before may have cleared it.
    update->CreateSolver();
    auto manager =
        std::make_unique<ConfigureManager>(interaction_, update, interaction_->GetOperationsManager(), nullptr);
    EXPECT_EQ(manager.get(), update->GetConfigureManager());
    EXPECT_EQ(manager.get(), update->GetSolver()->GetConfigureManager());
    EXPECT_NE(nullptr, interaction_->GetModelDataCache());
    if (isSolverFirst) {
      update->Clear();
      EXPECT_EQ(nullptr, manager->GetSolver());
    }
    manager.reset();
    EXPECT_EQ(nullptr, update->GetConfigureManager());
    EXPECT_EQ(nullptr, interaction_->GetModelDataCache());
    // After the clearing there may be no solver left to ask.
    if (Solver* const solver = update->GetSolver()) {
      EXPECT_EQ(nullptr, solver->GetConfigureManager());
    }
  }
}

// The host may add relations and rules to a feature, but no topology; and it may stop the configure.
TEST_F(ConfigureAnswers, AFeatureIsConstructedByTheHost) {
  // The callbacks are plain function pointers and cannot capture anything, so they reach the
  // manager and the body through these. Both are set on every run, and the manager must not be
  // reset while they are in use.
  static ConfigureManager* running;
  static int body;
  running = &Manager();
  body = body_;
  using Status = QOR::FeatureProcedureCallbackStatus;
  using Equations = QOR::Array<QOR::Array<QOR::IntegerDoublePair>>;
  // Hands back one object, the identifier of the feature, so that the test can tell from the array
  // whether it was called.
  const auto works = [](int, int, int, int identifier, QOR::Array<int>& objects, Equations&) {
    EXPECT_TRUE(running->IsCPFConstructionCallbackInProgress());
    objects.Add(identifier);
    return Status{};
  };
  // Any status other than zero counts as a refusal.
  const auto refuses = [](int, int, int, int, QOR::Array<int>&, Equations&) { return Status(1); };
  // Reports success but divides faces at x = 10, so the failure has to be noticed from the body
  // and not from the status.
  const auto cuts = [](int, int, int, int, QOR::Array<int>&, Equations&) {
    QORBody::FromTag(body).ImprintPlane(BXUtils().PlaneCreate({10, 0, 0}, GetXAxisDir()));
    return Status{};
  };

  auto parameters = FeatureMultipleBodyParameters::OfBodyWith(QOR::kNewestVersion, body_);
  const int feature = KYMUtils::MakeFeature(
      parameters,
      {.topols = {side_}, .labels = {1}, .canonicalTopols = 1, .type = KYM::FeatureType::Complex, .identifier = 7});
  ASSERT_NE(0, feature);
  EXPECT_TRUE(Manager().IsCPFConstructionCallbackAllowed(feature));
  // Without a callback the request to stop has no effect and the result is success, so the stop is
  // looked at only when there is something to call.
  const struct {
    const char* what;
    QOR::ComplexFeatureConstructionCallback callback;
    bool isStopped;
    QOR::ResultType expected;
  } cases[] = {{"no callback", nullptr, true, QOR::ResultTypeSuccess},
               {"works", works, false, QOR::ResultTypeSuccess},
               {"stopped", works, true, QOR::ResultTypeAborted},
               {"refuses", refuses, false, QOR::ResultTypeFeatureCallbackFailed},
               {"cuts the body", cuts, false, QOR::ResultTypeFeatureCallbackFailed}};
  for (const auto& c : cases) {
    interaction_->SetComplexProceduralFeatureCallbacks(nullptr, nullptr, nullptr, c.callback);
    QOR::StaticData::AbortAt(c.isStopped ? QOR::CodePositionFeatureConstruction : 0);
    QOR::Array<int> objects;
    Equations equations;
    EXPECT_EQ(c.expected, Manager().CPFConstructionCallback(feature, objects, equations)) << c.what;
    // One object is expected from the callback that works, and none when it was stopped before or
    // another one ran.
    EXPECT_EQ(c.callback == works && !c.isStopped ? 1 : 0, objects.GetSize()) << c.what;
    // The mark of a running callback must be taken back after failures too, or later calls would
    // seem to be inside one.
    EXPECT_FALSE(Manager().IsCPFConstructionCallbackInProgress());
    // Cleared in every round, so that a stop does not reach into the next case.
    QOR::StaticData::ClearAbort();
  }
}

// Two fillets that nothing but a relation ties.
TEST(BlendRadiusGroups, DecideAlike) {
  using enum QOR::BlendRadiusChangeBehaviourType;
  const struct {
    const char* what;
    QOR::BlendRadiusChangeBehaviourType wanted, wantedOfOther;
    bool guess;
    QOR::BlendRadiusChangeBehaviourType expected;
  } cases[] = {
      {"one says", BlendRadiusChangeBehaviourTypeNone, BlendRadiusChangeBehaviourTypeBlend, false,
       BlendRadiusChangeBehaviourTypeBlend},
      {"they disagree", BlendRadiusChangeBehaviourTypeUnders, BlendRadiusChangeBehaviourTypeBlend, false,
       BlendRadiusChangeBehaviourTypeNone},
      {"none says", BlendRadiusChangeBehaviourTypeNone, BlendRadiusChangeBehaviourTypeNone, false,
       BlendRadiusChangeBehaviourTypeNone},
      {"none says, and it is guessed", BlendRadiusChangeBehaviourTypeNone, BlendRadiusChangeBehaviourTypeNone, true,
       BlendRadiusChangeBehaviourTypeUnders},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const LiveInteraction interaction;
    const int body = MakeBlock();
    ASSERT_TRUE(RoundEdges(body, {{100, 30, 20}, {0, 30, 20}}, 3));
    // The axes of the fillets lie 3 inside the edges, at x = 97 and x = 3 with z = 17. The middle
    // of each arc is 3 * sqrt(0.5), about 2.12, further out in both directions, so the first is
    // found near (99.12, 30, 19.12).
    const double out = 3 * std::sqrt(0.5);
    const int fillet = FaceAt(body, {97 + out, 30, 17 + out}), other = FaceAt(body, {3 - out, 30, 17 + out});
    QOR::ResultType result{};
    Relation::Create(interaction, QOR::RelationTypeEqualRadius,
                     {Reference::Create(interaction, fillet, nullptr), Reference::Create(interaction, other, nullptr)},
                     result);
    ASSERT_EQ(QOR::ResultTypeSuccess, result);
    // Written just where a behaviour is wanted, so that a fillet can also be left without one of
    // its own.
    if (c.wanted) BlendAttributeData(interaction, fillet).SetRadiusChangeBehaviourType(c.wanted);
    if (c.wantedOfOther) BlendAttributeData(interaction, other).SetRadiusChangeBehaviourType(c.wantedOfOther);
    if (c.guess) {
      interaction->SetBlendRadiusChangeBehaviourAutomaticType(QOR::BlendRadiusChangeBehaviourAutomaticTypeAlgorithm1);
    }

    OperationsManager& operations = *interaction->GetOperationsManager();
    // The operation names the first fillet alone. That the second takes part and gets the same
    // answer is due to the relation.
    operations.CreateBlendRadiusOperation({fillet}, nullptr);
    ConfigureManager manager(interaction, nullptr, &operations, nullptr);
    EXPECT_TRUE(manager.BuildBlendRadiusChangeData());
    for (const int blend : {fillet, other}) {
      // Starts as none, which two cases also expect; there the returned true is what shows that
      // the fillet is under control.
      auto behaviour = BlendRadiusChangeBehaviourTypeNone;
      EXPECT_TRUE(manager.IsPartOfBlendRadiusChangeControl(blend, &behaviour));
      EXPECT_EQ(c.expected, behaviour);
    }
    // When the unders are to move, the top, which borders on both fillets, must have data for its
    // rule, and in the other cases it must have none.
    const bool movesUnders = c.expected == BlendRadiusChangeBehaviourTypeUnders;
    EXPECT_EQ(movesUnders, manager.TestGetBlendRadiusChangeRuleData().contains(TopFace(body)));
  }
}
