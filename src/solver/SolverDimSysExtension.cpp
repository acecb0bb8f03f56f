/*
 * Answers requests about nodes, rules and shapes by handing them to the solver, to the users of a
 * node or to the configure's callback handler. Requests to add supports or direct conditions run
 * through a shared wrapper, which first asks whether the configure is stopped and books the time
 * spent; their result tells whether to go on. The interaction and the handler can both be absent,
 * and the methods that use them check for that. The remaining methods look up geometry and
 * classify round ends and chamfers.
 */
#include "solver/SolverDimSysExtension.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/TangentFaces.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureCallbackHandler.h"
#include "diagnostics/InfoCollector.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/StarElement.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/geometry/EntityMiddle.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopEdgeNode.h"
#include "solver/nodes/LoopGeometry.h"
#include "solver/nodes/LoopNode.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// Whether the host tells the radius of a round corner about a bore.
bool IsToldEye(Interaction& interaction, int corner) {
  BXUtils kernel;
  const auto isTold = [](const Reference* reference) {
    return std::ranges::any_of(reference->GetRelations(), [](const Relation* relation) {
      return relation->GetRelationType() == QOR::RelationTypeRadius;
    });
  };
  // One radius relation on one reference of the corner is enough. The geometric test comes second
  // and is skipped when the host tells no radius.
  return std::ranges::any_of(Reference::FindInteractionReferences(&interaction, corner), isTold) &&
         IsEye(kernel, corner);
}

// The work is timed whether the host lets it run or not.
template <class Work>
bool RunTimed(Solver& solver, QOR::CodePosition position, bool (InfoCollector::*addTime)(double), Work work) {
  const Stopwatch stopwatch;
  // The stop is checked first, so the work does not start once the configure is stopped, and the
  // result is then false.
  const bool goesOn = !solver.IsConfigureStoppedAt(position) && work();
  // Without an interaction there is nowhere to book the time, but the work still counts.
  if (Interaction* const interaction = solver.GetInteraction()) {
    (BaseOf(interaction)->GetInfoCollector().*addTime)(stopwatch.TimeElapsedSeconds());
  }
  return goesOn;
}

template <class Work>
bool RunAddSupports(Solver& solver, Work work) {
  return RunTimed(solver, QOR::CodePositionSupportAdded, &InfoCollector::IncrementAddSupportsTime, work);
}

template <class Work>
bool RunAddDirectConditions(Solver& solver, Work work) {
  return RunTimed(solver, QOR::CodePositionDirectConditions, &InfoCollector::IncrementAddDirectConditionsTime, work);
}

}  // namespace

SolverDimSysExtension::~SolverDimSysExtension() = default;

// Lists of users are copied: adding supports makes new ones.

bool SolverDimSysExtension::AddSupportsForRTNode(RTNode* node) {
  return RunAddSupports(solver_, [node] {
    const std::vector<DimSysGNodeUser*> users = node->GetUsers();
    // Stops at the first user that returns false. The cast is unchecked, so the users of such a
    // node must all be star elements.
    return std::ranges::all_of(
        users, [](DimSysGNodeUser* user) { return static_cast<StarElement*>(user)->AddSupportsForRTNode(); });
  });
}

bool SolverDimSysExtension::AddSupportsForLoopGeometry(LoopGeometry* geometry) {
  return RunAddSupports(solver_, [&] {
    // The first edge of the loop stands for the whole loop: its reference leads to the loop that
    // owns it. The node must therefore have at least one edge.
    const GeometryBase* const edge = geometry->GetLoopNode()->GetEdgeNodes().front()->GetEdgeGeometry();
    const auto* const known = dynamic_cast<const Geometry*>(edge);
    Interaction* const interaction = solver_.GetInteraction();
    // The edge has a pair to look up only when it is a Geometry; other nodes, and pairs without a
    // reference, leave the loop null.
    const Reference* const reference =
        known && interaction ? BaseOf(interaction)->FindInReferenceMap(known->GetRefDefPair(), false) : nullptr;
    Loop* const loop = reference ? reference->GetOwningLoop() : nullptr;
    ConfigureCallbackHandler* const handler = solver_.GetConfigureCallbackHandler();
    if (loop && handler) handler->AddSupportsFromLoop(*loop);
    // Having no loop or no handler is no reason to stop, so the answer is true either way.
    return true;
  });
}

bool SolverDimSysExtension::AddSupportsForGeometry(Geometry* geometry) {
  return RunAddSupports(solver_, [&] { return solver_.AddSupportsForRefDefPair(geometry->GetRefDefPair()); });
}

// Whoever uses the node is asked, and every group whose set it is in, once.
bool SolverDimSysExtension::AddSupportsForGeometryBase(GeometryBase* geometry) {
  return RunAddSupports(solver_, [geometry] {
    bool goesOn = true;
    const std::vector<DimSysGNodeUser*> users = geometry->GetUsers();
    for (DimSysGNodeUser* const user : users) goesOn = user->AddSupports(geometry);
    Set* const set = geometry->GetSet();
    // A geometry that is in no set has only its own users to ask.
    if (!set) return goesOn;
    const std::vector<DimSysGNodeUser*> setUsers = set->GetUsers();
    for (DimSysGNodeUser* const user : setUsers) {
      auto* const group = dynamic_cast<EntityGroup*>(user);
      // Users of the set that are no entity groups are passed over. The flag keeps a group from
      // being asked again through another geometry of the same set.
      if (group && !group->HasCalledAddSupports()) goesOn = group->AddSupports(set);
    }
    return goesOn;
  });
}

bool SolverDimSysExtension::AddDirectConditionsForGeometry(Geometry* geometry) {
  return RunAddDirectConditions(solver_,
                                [&] { return solver_.AddDirectConditionsFromRefDefPair(geometry->GetRefDefPair()); });
}

bool SolverDimSysExtension::AddDirectConditionsForGeometryBase(GeometryBase* geometry) {
  return RunAddDirectConditions(solver_, [geometry] {
    // The list is copied here as well, since users may change while conditions are added. The
    // first user that returns false ends the round.
    const std::vector<DimSysGNodeUser*> users = geometry->GetUsers();
    return std::ranges::all_of(users, [&](DimSysGNodeUser* user) { return user->AddDirectConditions(geometry); });
  });
}

bool SolverDimSysExtension::GeometryAdded(GeometryBase* geometry) { return solver_.AddToVRMEmulator(geometry); }

RuleNode* SolverDimSysExtension::NextRule() {
  // The request is counted before the stop is checked, so a refused one counts too.
  if (Interaction* const interaction = solver_.GetInteraction())
    BaseOf(interaction)->GetInfoCollector().IncrementNextRules();
  if (solver_.IsConfigureStoppedAt(QOR::CodePositionNextRule)) return nullptr;
  ConfigureCallbackHandler* const handler = solver_.GetConfigureCallbackHandler();
  // Null stands for a stopped configure, for a missing handler, and for whatever the handler
  // itself answers with null.
  return handler ? handler->NextRule() : nullptr;
}

void SolverDimSysExtension::RuleAssessmentBegin() {
  // The stop is checked before the handler is looked at, so the code position is reported even
  // when no handler is set.
  const bool goesOn = !solver_.IsConfigureStoppedAt(QOR::CodePositionRuleAssessmentBegins);
  ConfigureCallbackHandler* const handler = solver_.GetConfigureCallbackHandler();
  if (goesOn && handler) handler->RuleAssessmentBegin();
}

void SolverDimSysExtension::RuleAssessmentEnd() {
  const bool goesOn = !solver_.IsConfigureStoppedAt(QOR::CodePositionRuleAssessmentEnds);
  ConfigureCallbackHandler* const handler = solver_.GetConfigureCallbackHandler();
  if (goesOn && handler) handler->RuleAssessmentEnd();
}

bool SolverDimSysExtension::ShouldContinue(DimSysAbortCode code) {
  // The abort code is turned into a code position, and the answer is the reverse of whether a stop
  // holds there.
  return !QOR::StaticData::IsStoppedAt(DimSysUtils::DimSysAbortCodeToCodePosition(code));
}

Geometry* SolverDimSysExtension::FindGeometryNode(int entity, Instance* instance) {
  return solver_.FindGeometry({entity, instance}, false);
}

bool SolverDimSysExtension::CollectAdditionalCurveData(Geometry* curve) {
  return solver_.CollectAdditionalCurveDataForGeometry(curve);
}

Vec SolverDimSysExtension::FindMiddle(int entity) {
  // A temporary solver answers by its own FindMiddle. Other solvers use the general function,
  // which is given the interaction even when that is null.
  const auto* const asked = dynamic_cast<const TemporarySolver*>(&solver_);
  return asked ? asked->FindMiddle(entity) : FindMiddleOfEntity(entity, solver_.GetInteraction());
}

// A face that runs smoothly into others on both sides is the end of a slot when it is no blend.
DimSysUserExtension::RoundEnd SolverDimSysExtension::FindRoundEnd(int entity) {
  BXUtils kernel;
  Interaction* const interaction = solver_.GetInteraction();
  if (kernel.EntityIsFace(entity)) {
    // More than one smooth neighbour is needed: a cylindrical face with two goes on, one with a
    // single neighbour gives None. Without an interaction a face gives None too.
    const bool isRound =
        interaction && kernel.FaceIsCylindrical(entity) && kernel.FaceGetSmoothlyAdjacentFaces(entity, true).size() > 1;
    if (!isRound) return RoundEnd::None;
    // A blend is settled within this block as None, EndOfEar or Eye, so the option for locked
    // radii has no say in it.
    if (BaseOf(interaction)->Model()->EntityIsBlend(entity)) {
      if (!IsToldEye(*interaction, entity)) return RoundEnd::None;
      return IsEndOfEar(kernel, entity) ? RoundEnd::EndOfEar : RoundEnd::Eye;
    }
  } else if (!VOVERAD019::FindRoundEnd(entity)) {
    return RoundEnd::None;
  }
  // What arrives here is a face that is no blend, or another entity with a round end. It is Firm
  // only when the options lock circle radii; without an interaction it is Open.
  const bool isFirm = interaction && BaseOf(interaction)->GetConfigureOptions()->GetLockCircleRadius();
  return isFirm ? RoundEnd::Firm : RoundEnd::Open;
}

bool SolverDimSysExtension::IsChamfer(int face) {
  Interaction* const interaction = solver_.GetInteraction();
  // Without an interaction the answer is false.
  return interaction && BaseOf(interaction)->IsChamferOfTaper(face);
}

}  // namespace VOVERAD019
