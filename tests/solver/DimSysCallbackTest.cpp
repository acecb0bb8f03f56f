/*
 * Checks that an exception thrown inside a callback of the solver reaches whoever made the
 * request, and that the system still solves afterwards. One object serves as both user extension
 * and equation coefficient, and throws at a chosen question. The fixture stacks a ground, a top
 * and a lid, so that a driven distance lifts the top and an equation carries the lid along. The
 * first test provokes each failure, inspects what is left, then solves the same model without
 * failure. The second makes kernel calls fail one by one during a search for relationships.
 */
#include <gtest/gtest.h>

#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "solver/Behaviour.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUserExtension.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/VNode.h"
#include "support/Kernel.h"
#include "support/Turned.h"

namespace VOVERAD019 {
namespace {

// A type of its own, so that EXPECT_THROW cannot mistake an exception from elsewhere for the one
// thrown here.
struct Trouble {};

// A solver that goes wrong at one of the library's questions, and counts how often it is asked to go on after that.
class FailingSolver : public DimSysUserExtension, public DimSysEquationCoefficient {
 public:
  // None is not asked by any callback, so choosing it lets each answer succeed. Measuring takes
  // the place of Coefficient once AddSupportsForGeometryBase has begun its own measurement.
  enum Question { None, Supports, Conditions, Rules, GoingOn, Coefficient, Measuring, Finding };

  explicit FailingSolver(DimSys& dimSys) : dimSys_(dimSys) { dimSys.SetUserExtension(this); }

  bool AddSupportsForRTNode(RTNode*) override { return true; }
  bool AddSupportsForLoopGeometry(LoopGeometry*) override { return true; }
  bool AddSupportsForGeometry(Geometry*) override { return true; }
  bool AddSupportsForGeometryBase(GeometryBase*) override {
    if (failing_ == Measuring) {
      // The library asks again while we ask it.
      isMeasuring_ = true;
      // This object is the coefficient of the new equation, so measuring the equation leads to
      // GetValue, which throws. The exception then has to cross the inner request as well as the
      // outer Configure.
      LinearEquation* equation = LinearEquation::Create(dimSys_, {{VNode::Create(dimSys_), this}}, 0, true);
      equation->AddToQuaSen();
      dimSys_.IsSatisfied(equation, 1e-8, 1000);
      // Reached only if IsSatisfied returns instead of letting the exception through.
      ADD_FAILURE() << "went on after a measurement that failed";
    }
    return Answer(Supports);
  }
  bool AddDirectConditionsForGeometry(Geometry*) override { return true; }
  bool AddDirectConditionsForGeometryBase(GeometryBase*) override { return Answer(Conditions); }
  bool GeometryAdded(GeometryBase*) override { return true; }
  // Answer is called for its throw alone; the comma drops its result and null is returned.
  RuleNode* NextRule() override { return Answer(Rules), nullptr; }
  void RuleAssessmentBegin() override {}
  void RuleAssessmentEnd() override {}
  bool ShouldContinue(DimSysAbortCode) override {
    // Counted before Answer can throw. With GoingOn chosen, the first question finds hasFailed_
    // false and throws; a second one would be counted and then throw again.
    if (hasFailed_) ++questionsAfterFailure_;
    return Answer(GoingOn);
  }
  Geometry* FindGeometryNode(int, Instance*) override { return Answer(Finding), nullptr; }
  bool CollectAdditionalCurveData(Geometry*) override { return true; }
  Vec FindMiddle(int) override { return {}; }
  RoundEnd FindRoundEnd(int) override { return RoundEnd::None; }
  bool IsChamfer(int) override { return false; }
  // When nothing is thrown, the true from Answer converts to 1, which is the coefficient the
  // equations work with.
  double GetValue() const override { return Answer(isMeasuring_ ? Measuring : Coefficient); }
  bool IsConstant() const override { return false; }

  // Also forgets the last failure. Otherwise the questions of a later solve that succeeds would
  // count as asked after it.
  void FailAt(Question question) {
    failing_ = question;
    hasFailed_ = isMeasuring_ = false;
    questionsAfterFailure_ = 0;
  }
  int GetQuestionsAfterFailure() const { return questionsAfterFailure_; }

 private:
  // Sets hasFailed_ before throwing, so that ShouldContinue can tell what is asked afterwards. The
  // flag is mutable because GetValue, which is const, comes through here too.
  bool Answer(Question question) const {
    if (question != failing_) return true;
    hasFailed_ = true;
    throw Trouble();
  }

  DimSys& dimSys_;
  Question failing_ = None;
  bool isMeasuring_ = false;
  mutable bool hasFailed_ = false;
  int questionsAfterFailure_ = 0;
};

// A plane that is driven away from the ground, and one that an equation holds to it.
class DimSysCallbackTest : public testing::Test {
 protected:
  DimSysCallbackTest() {
    GPlane* ground = GPlane::Create(ds, {}, GetZAxisDir());
    ground->AddToQuaSen();
    ground->Fix(true);
    drive = Distance(ground, top, 10);
    drive->SetRigid(false);
    // With the coefficient 1 this reads 1 * distance - 1 = 0, so the lid stays 1 above the top.
    // Driving the top from 10 to 15 therefore takes the lid from 11 to 16.
    LinearEquation::Create(ds, {{VNode::Create(ds, Distance(top, lid, 1)), &solver}}, -1, true)->AddToQuaSen();
    drive->SetValue(15);
  }

  TypedBond* Distance(GPlane* below, GPlane* above, double value) {
    TypedBond* bond = TypedBond::Create(ds, DimSysDTypeDistance, below, above, value);
    bond->AddToQuaSen();
    return bond;
  }

  // The order of these members matters: ds refers to what system owns, and solver, top and lid are
  // built from ds.
  std::unique_ptr<DimSys> system = DimSys::CreateDimSys3D(kBehaviour, nullptr);
  DimSys& ds = *system;
  FailingSolver solver{ds};
  GPlane* top = GPlane::Create(ds, {0, 0, 10}, GetZAxisDir());
  GPlane* lid = GPlane::Create(ds, {0, 0, 11}, GetZAxisDir());
  TypedBond* drive = nullptr;
};

TEST_F(DimSysCallbackTest, WhatIsThrownUnderACallbackComesOutOfTheRequest) {
  const KernelSession session;
  const int block = MakeBlock();
  const std::vector<DimSysEntityPointerPair> bottom = {{FaceAt(block, {50, 30, 0}), nullptr}};
  JXMFoundRelationships found;
  // Pairs each question with a request during which it is asked. The lambdas run in the loop,
  // after FailAt has chosen the question.
  const struct {
    const char* name;
    FailingSolver::Question failing;
    std::function<void()> request;
  } cases[] = {
      {"a value", FailingSolver::Coefficient, [&] { ds.Evaluate(nullptr, false); }},
      {"going on", FailingSolver::GoingOn, [&] { ds.Evaluate(nullptr, false); }},
      {"conditions", FailingSolver::Conditions, [&] { ds.Configure(); }},
      {"supports", FailingSolver::Supports, [&] { ds.Configure(); }},
      {"a request within supports", FailingSolver::Measuring, [&] { ds.Configure(); }},
      {"rules", FailingSolver::Rules, [&] { ds.Configure(); }},
      {"an entity", FailingSolver::Finding,
       [&] {
         ds.FindRelationships(bottom, {{TopFace(block), nullptr}}, {}, {}, 0, found);
       }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    // The round before ended configured and solved. Both are undone so that this request has to
    // put its questions again.
    ds.UndoEvaluation();
    ds.ResetConfigure();
    solver.FailAt(c.failing);
    EXPECT_THROW(c.request(), Trouble);
    // A failed request must leave nothing half done: no further question, no configuring under
    // way, no node for supports and no movement of the top.
    EXPECT_EQ(0, solver.GetQuestionsAfterFailure());
    EXPECT_FALSE(ds.IsConfigureActive());
    EXPECT_EQ(nullptr, ds.GetSupportsGNode());
    EXPECT_EQ(Transition::NoChange, top->GetTotalTransitions().kind);

    // Nothing of it is left.
    solver.FailAt(FailingSolver::None);
    EXPECT_EQ(DimSysConfigureResultSucceeded, ds.Configure());
    ASSERT_TRUE(ds.Evaluate(nullptr, false));
    EXPECT_NEAR(5, top->GetTotalTransitions().matrix[11], 1e-9);
    EXPECT_NEAR(5, lid->GetTotalTransitions().matrix[11], 1e-9);
    // Takes the nodes back to their first values, so that the next round can again expect no
    // change after its failure.
    for (GNode* node : ds.ListGNodes()) node->RollToInitial();
  }
}

// A cone beside a cylinder. What cannot be read stands nowhere, and not at the origin.
TEST_F(DimSysCallbackTest, NothingIsFoundOfWhatCannotBeRead) {
  // Unlike its base, this one answers with a node made from the entity. If Geometry::Create gives
  // null, that null is passed on as the answer.
  struct Reader : FailingSolver {
    explicit Reader(DimSys& dimSys) : FailingSolver(dimSys), system(dimSys) {}
    Geometry* FindGeometryNode(int entity, Instance*) override {
      Geometry* const node = Geometry::Create(system, {entity, nullptr}, nullptr, false, true);
      if (node) node->AddToQuaSen();
      return node;
    }
    DimSys& system;
  };
  const KernelSession session;
  Reader reader(ds);
  const int cylinder = MakeCylinder(5, 10), cone = MakeTurned({{20, 0}, {10, 10}});
  ASSERT_TRUE(ds.SetFindRelationsOption(QOR::FindRelationTypeConcentric, QOR::FindGeometryTypeConeFull,
                                        QOR::FindGeometryTypeCylinderFull, true));
  ASSERT_TRUE(QORBody::FromTag(cone).Transform(BXUtils().TransfCreateTranslation({50, 0, 0}), 1e-8, nullptr, nullptr));
  // The cone narrows from radius 20 to 10 over a height of 10, so it is 15 at height 5 and, moved
  // by 50, passes through (65, 0, 5). The two axes are 50 apart, hence not concentric; a cone
  // wrongly taken to stand at the origin would be.
  const std::vector<DimSysEntityPointerPair> from = {{FaceAt(cone, {65, 0, 5}), nullptr}},
                                             to = {{FaceAt(cylinder, {5, 0, 5}), nullptr}};
  // One undisturbed search tells how many kernel calls it takes, and the loop below lets each of
  // them fail in turn.
  const int before = CallsSoFar();
  JXMFoundRelationships found;
  ASSERT_TRUE(ds.FindRelationships(from, to, {}, {}, 0, found));
  EXPECT_EQ(0u, found.size());
  const int calls = CallsSoFar() - before;
  for (int nth = 1; nth <= calls; ++nth) {
    const FailingCall failure(nullptr, nth, 999);
    // The search may report failure or succeed with nothing found. A relationship found by a
    // search that claims success is the one wrong outcome.
    EXPECT_TRUE(!ds.FindRelationships(from, to, {}, {}, 0, found) || found.empty()) << nth;
  }
}

}  // namespace
}  // namespace VOVERAD019
