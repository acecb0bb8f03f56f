/*
 * Gathers the connections that spread from a start entity, wave by wave and in two passes.
 * ExpandEntity picks the steps that suit the kind of an entity; a step records what it finds and
 * puts the entities reached into the next wave. Marks per stage and entity, and sets of tags for
 * relations and classes, keep the same thing from being followed twice. The second pass begins
 * with all that the first one met and looks for dependent blends and chamfers, which the first
 * leaves out. A false from any level ends the whole expansion.
 */
#include "configure/purity/PureExpansion.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/ConfigureConnectionOffsetRelation.h"
#include "configure/ConfigureConnectionScaledEdge.h"
#include "configure/ConfigureFoundData.h"
#include "configure/CurvePointConnections.h"
#include "configure/DependentChamferConnection.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/purity/PureEntityKind.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/ExpansionTimer.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// The first pass writes each entity it meets to met, and the second takes that list as its first
// wave. If the first fails, the second is not begun. hasMirrors is only ever raised in here, so
// the caller has to give it a starting value.
bool PureExpansion::Propagate(int start, bool& hasMirrors) {
  Entities met;
  return PropagateInPass(Pass::First, {start}, &met, hasMirrors) &&
         PropagateInPass(Pass::Second, met, nullptr, hasMirrors);
}

bool PureExpansion::PropagateInPass(Pass pass, Entities wave, Entities* met, bool& hasMirrors) {
  // Each pass has a visited mark of its own; with a shared one the second pass would find its
  // whole first wave already visited and do nothing.
  const Stage visited = pass == Pass::First ? Stage::FirstPass : Stage::SecondPass;
  while (!wave.empty()) {
    // The wave is noted before it is expanded, duplicates included. These do no harm, because the
    // second pass filters them by its own mark.
    if (met) met->insert(met->end(), wave.begin(), wave.end());
    Entities next;
    // Relations are looked up for the whole wave at once, before any of its entities is expanded.
    purity_.GetManager().Find().FindRelationsAhead(wave);
    for (const int entity : wave) {
      if (IsFirstVisit(visited, entity) && !ExpandEntity(entity, pass, next, hasMirrors)) return false;
    }
    wave = std::move(next);
  }
  return true;
}

bool PureExpansion::ExpandEntity(int entity, Pass pass, Entities& next, bool& hasMirrors) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  const PureEntityKind kind(interaction, entity);
  const bool isWireEdge = kind.isProfileEdge || kind.isSketchEdge;
  using Times = InfoCollector;
  // Hands back what the step returns, which the offset relation and mirror steps below rely on.
  const auto timed = [&manager](Times::ExpansionStage stage, const auto& step) {
    return TimeExpansion(manager, stage, step);
  };
  // The steps below read relations and equivalence classes from the references of the entity, so
  // these have to be found first.
  timed(Times::kExpandPurePropagationGeometricFindTime, [&] {
    manager.Find().FindEquivalenceClassesAndRelations({{entity, nullptr}});
  });

  // Only the offset relation step can turn this to false. The remaining steps still run, and the
  // failure is reported at the end.
  bool isDone = true;
  if (isWireEdge) timed(Times::kExpandPureOperationScaledEdgeTime, [&] { UpdateScaledEdgeData(entity); });
  if (kind.isFace) timed(Times::kExpandPureOffsetTime, [&] { UpdateOffsetData(entity, next); });
  if (kind.isFace) UpdateCoincidentData(entity, next);
  if (kind.isFace || isWireEdge || kind.isClassHead) {
    isDone = timed(Times::kExpandPureOffsetRelationTime, [&] { return UpdateOffsetRelationData(entity, next); });
  }
  if (kind.isFace || kind.isProfileEdge) {
    // An entity first reached in the second pass gets no blend step of its own, only the dependent
    // one.
    if (pass == Pass::First) {
      timed(Times::kExpandPureBlendTime, [&] { UpdateBlendData(entity, next); });
    } else {
      timed(Times::kExpandPureDependentBlendTime, [&] { UpdateDependentBlendData(entity, next); });
    }
  }
  // Sketch edges are included here, although the blend steps leave them out.
  if ((kind.isFace || isWireEdge) && pass == Pass::Second) {
    timed(Times::kExpandPureDependentChamferTime, [&] { UpdateDependentChamferData(entity, next); });
  }
  if (kind.isFace) {
    timed(Times::kExpandPureDependentLaminarEdgeTime, [&] { UpdateLaminarEdgeData(entity); });
    timed(Times::kExpandPureContourFlangeTime, [&] { UpdateContourFlangeData(entity, next); });
    timed(Times::kExpandPureCornerTime, [&] { UpdateCornerData(entity, next); });
  }
  if (kind.isFace || isWireEdge || kind.isClassHead) {
    timed(Times::kExpandPureIdenticalECTime, [&] { UpdateIdenticalECData(entity, next); });
  }
  if (kind.isFace || kind.isClassHead) {
    // The result is kept apart so that the step runs even if hasMirrors is already true; placed
    // behind the || it would be skipped.
    const bool hasNew = timed(Times::kExpandPureMirrorTime, [&] { return UpdateMirrorData(entity, next); });
    hasMirrors = hasMirrors || hasNew;
  }
  timed(Times::kExpandPurePatternTime, [&] {
    // The cheaper question about the visit comes first, and the references are searched only after
    // it. A wire vertex needs neither answer and goes straight to the pattern step.
    const auto isNewMember = [&] {
      return IsFirstVisit(Stage::Pattern, entity) && PureEntityKind::IsPatternMember(interaction, entity);
    };
    if (kind.isWireVertex || isNewMember()) UpdatePatternData(entity, next);
  });
  if (kind.hasControlPoints || kind.isProfileEdge) UpdateControlPointData(entity, next);
  if (kind.hasInterpolationPoints || kind.isProfileEdge) UpdateInterpolationPointData(entity, next);
  return isDone;
}

// An offset that was met from one of its faces is not made again from the others.
void PureExpansion::UpdateOffsetData(int face, Entities& next) {
  if (!IsFirstVisit(Stage::Offset, face)) return;
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  std::vector<QOROffsetData> offsets;
  // Faces without offset data, and layer faces, bring no offsets of their own.
  if (!interaction.Model()->FaceGetOffsetData(face, offsets) || interaction.Model()->FaceIsLayerFace(face)) return;
  // Another face of the offset that has already been through this step has dealt with it. Take an
  // offset between 1 and 2: expanding 1 records it and queues 2, and when 2 comes up, 1 is known
  // and the offset is passed over.
  const auto isKnown = [&](int other) { return other != face && HasPassed(Stage::Offset, other); };
  for (const QOROffsetData& offset : offsets) {
    if (std::ranges::any_of(offset.side1Faces, isKnown) || std::ranges::any_of(offset.side2Faces, isKnown)) continue;
    // If the found data does not take the offset, neither the connection nor its faces follow.
    if (!manager.AddFoundData({.type = ConfigureFoundDataType::Offset, .isPure = true, .offset = offset})) continue;
    std::ranges::remove_copy(offset.side1Faces, std::back_inserter(next), face);
    std::ranges::copy(offset.side2Faces, std::back_inserter(next));
    purity_.GetConnections().AddOffsetData(OffsetData(offset));
  }
}

// The halves of a bore follow as one, whichever the host has named.
void PureExpansion::UpdateCoincidentData(int face, Entities& next) {
  ConfigureConnectionArray& connections = purity_.GetConnections();
  // A face that belongs to a recorded control was reached through one of the other pieces, so the
  // group is not made a second time.
  if (!IsFirstVisit(Stage::Coincident, face) || connections.ContainsCoincidentControlFace(face)) return;
  Interaction* const interaction = purity_.GetManager().GetInteraction();
  std::vector<int> pieces;
  if (!interaction->Model()->FaceGetCoiControlFaces(face, pieces)) return;
  const CoincidentControlData control(pieces);
  // The pieces are judged as a group: if they are not valid together, none of them is recorded or
  // queued.
  if (!control.AreFacesValidForConfigure(interaction)) return;
  connections.AddCoincidentControlData(control);
  std::ranges::remove_copy(pieces, std::back_inserter(next), face);
}

bool PureExpansion::UpdateOffsetRelationData(int entity, Entities& next) {
  if (!IsFirstVisit(Stage::OffsetRelation, entity)) return true;
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // Without a reference there can be no relation to follow, and that counts as success.
  const Reference* const reference = interaction.FindInReferenceMap(entity, nullptr);
  if (!reference) return true;
  // Stops at the first relation that fails. One relation is met from each of its entities, so its
  // tag is remembered across entities and a repeated one passes as done.
  return std::ranges::all_of(reference->CollectRelationsOfType(QOR::RelationTypeOffset), [&](Relation* relation) {
    return !offsetRelations_.insert(relation->GetTag()).second || FollowOffsetRelation(*relation, next);
  });
}

bool PureExpansion::FollowOffsetRelation(Relation& relation, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  BXUtils& kernel = manager.GetInteraction()->GetBXUtils();
  const ReferenceBase* const first = relation.GetReference(0);
  const ReferenceBase* const second = relation.GetReference(1);
  // Apart means in different partitions or in different instances. Both references must exist for
  // the question to arise.
  const bool isApart =
      first && second &&
      (kernel.EntityGetPartition(first->GetEntityTag()) != kernel.EntityGetPartition(second->GetEntityTag()) ||
       first->GetInstance() != second->GetInstance());
  // This is asked before purity, so such a relation ends the expansion even if it would not have
  // been followed. The result is set on the manager first, because the false returned here carries
  // no reason.
  if (isApart && relation.ContainsNonAnalyticReferences()) {
    manager.SetConfigureResult(QOR::ResultTypeOffsetNotAnalytic);
    return false;
  }
  // A relation that is not pure, or that the found data already has, is left out without being a
  // failure.
  if (!purity_.IsPureOffsetRelation(relation) || manager.GetFoundData().ContainsQORObject(relation.GetTag()))
    return true;
  const ConfigureFoundData data = {
      .type = ConfigureFoundDataType::Relation,
      .object = &relation,
      .addRelationAsRigidGroups = manager.Relations().ShouldAddRelationAsRigidGroups(relation)};
  if (!manager.AddFoundData(data)) return true;
  purity_.GetConnections().AddConfigureConnectionOffsetRelation(
      std::make_unique<ConfigureConnectionOffsetRelation>(&relation));
  // The entity that led here is queued again with the others; its visit mark stops it in the next
  // wave.
  for (const ReferenceBase* const reference : relation.GetReferences()) next.push_back(reference->GetEntityTag());
  return true;
}

void PureExpansion::UpdateBlendData(int entity, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  double radius = 0;
  bool isSharp = false;
  // IsReblend also fills in the radius and the sharpness that the chain below is built with.
  if (!IsFirstVisit(Stage::Blend, entity) || !manager.IsReblend(entity, &radius, nullptr, &isSharp)) return;
  std::vector<int> chain;
  manager.GetInteraction()->Model()->EntityGetBlendExcChain(entity, chain);
  std::vector<int> others;
  // The chain is stored as this entity and its others, so the entity must not appear among the
  // others. The next wave gets the full chain, where the repeated entity is dropped by its visit
  // mark.
  std::ranges::remove_copy(chain, std::back_inserter(others), entity);
  purity_.GetConnections().AddReblendChain(ReblendChain(entity, others, radius, isSharp));
  next.insert(next.end(), chain.begin(), chain.end());
}

void PureExpansion::UpdateDependentBlendData(int entity, Entities& next) {
  if (!IsFirstVisit(Stage::DependentBlend, entity)) return;
  const std::vector<int> blends = GetDependentBlends(entity);
  if (blends.empty()) return;
  std::vector<bool> areSharp;
  // Fills one flag for each blend, in the same order, so the list must not change between this
  // call and the making of the chain.
  purity_.GetManager().GetInteraction()->BlendsAreSharp(blends, areSharp);
  purity_.GetConnections().AddReblendDependentChain(entity, ReblendChain(blends, areSharp, 0));
  // These go to the front, so the next wave expands them before what the earlier steps have
  // queued.
  next.insert(next.begin(), blends.begin(), blends.end());
}

std::vector<int> PureExpansion::GetDependentBlends(int entity) const {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  std::vector<int> blends;
  interaction.Model()->EntityGetDependentBlends(entity, blends);
  // Labels may name blends that the model does not report as dependent. For a face whose body can
  // have them, the neighbours are tried as well.
  if (interaction.GetBXUtils().EntityIsFace(entity) && interaction.Model()->BodyCanHaveLabelledBlends(entity)) {
    // A copy is compared against because blends itself grows while the neighbours are being added.
    const std::vector<int> known = blends;
    std::ranges::copy_if(
        interaction.GetBXUtils().FaceGetAdjacentFaces(entity), std::back_inserter(blends),
        [&](int face) { return !std::ranges::count(known, face) && manager.FaceIsLabelledBlend(face); });
  }
  // This comes last so that it applies to the labelled neighbours as well as to the blends from
  // the model.
  std::erase_if(blends, [&](int face) { return manager.IsOperationNonBlendFace(face); });
  return blends;
}

void PureExpansion::UpdateDependentChamferData(int entity, Entities& next) {
  if (!IsFirstVisit(Stage::DependentChamfer, entity)) return;
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  const EntityIdentifyChamfersOptions options = purity_.GetManager().GetOptionsForChamfersOn(entity);
  ChamferDataUnit::Chains chains;
  // Only dependent chamfers are asked for, and each one of each chain is then judged by itself:
  // one that is refused does not hold back the others.
  interaction.Model()->EntityIdentifyChamfers({entity}, QOR::ChamferIdentifyTypeDependent, options, nullptr, &chains,
                                              nullptr);
  for (const auto& chain : chains) {
    for (const ChamferDataUnit& chamfer : chain) FollowDependentChamfer(chamfer, next);
  }
}

// The face change makes it again from its label. One that the host's feature makes, or that something holds, stays.
void PureExpansion::FollowDependentChamfer(const ChamferDataUnit& chamfer, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  const int face = chamfer.chamferEntity;
  if (manager.IsBevelTold(face)) return;
  // Works on a copy, since the label made further down must not change the chain that the model
  // has given.
  ChamferDataUnit labelled = chamfer;
  if (chamfer.chamferType == QOR::ChamferTypeEdgeAngle) {
    // An edge and angle chamfer is not entered in the found data; it needs only to be free of a
    // complex feature and not held.
    if (interaction.Model()->TopolHasComplexFeature(face) || purity_.IsChamferHeld(face)) return;
  } else {
    if (!purity_.IsDependentChamferPure(chamfer)) return;
    const bool isKnown = manager.GetFoundData().ContainsTagInChamferChainData(face);
    // Other types have to be pure and new to the found data, and must be accepted there. Only then
    // is a temporary label made, so a refused chamfer leaves none behind.
    if (isKnown || !manager.AddFoundData({.type = ConfigureFoundDataType::ChamferChain, .chamferChain = {chamfer}})) {
      return;
    }
    labelled.CreateTemporaryChamferLabelData(interaction);
  }
  ConfigureConnectionArray& connections = purity_.GetConnections();
  // A chamfer can be met from several of its neighbours, but it gets one connection. Its face is
  // queued in either case.
  if (!connections.GetDependentChamferConnectionOfChamferEntity(face)) {
    connections.AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(labelled));
  }
  next.push_back(face);
}

// Members that nothing else ties lie on one geometry, and so the face change can take all with one of them.
void PureExpansion::UpdateIdenticalECData(int entity, Entities& next) {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  const Reference* const reference = interaction.FindInReferenceMap(entity, nullptr);
  // A relaxed member no longer has to follow its class, so nothing is passed on through it.
  if (!reference || interaction.GetFoundDataManager().IsEquivalenceClassMemberRelaxed(reference)) return;
  for (EquivalenceClass* const members : reference->GetEquivalenceClasses()) {
    // The class is met again from each of its members; its tag lets it through once.
    if (identicalClasses_.insert(members->GetTag()).second) FollowIdenticalClass(*members, next);
  }
}

void PureExpansion::FollowIdenticalClass(EquivalenceClass& members, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  if (!purity_.IsIdenticalECPureCandidate(members) || manager.GetFoundData().ContainsQORObject(members.GetTag())) {
    return;
  }
  auto connection = std::make_unique<ConfigureConnectionIdenticalEC>(&members);
  // The faces are queued before the found data is asked, so they are expanded even if the class is
  // refused there. They also have to be read before the connection is moved away.
  std::ranges::copy(connection->ConfigureConnectionGetAllFaces(), std::back_inserter(next));
  if (!manager.AddFoundData({.type = ConfigureFoundDataType::EquivalenceClass, .isPure = true, .object = &members})) {
    return;
  }
  purity_.GetConnections().AddConfigureConnectionIdenticalEquivalenceClass(std::move(connection));
}

void PureExpansion::UpdateScaledEdgeData(int edge) {
  if (!IsFirstVisit(Stage::ScaledEdge, edge)) return;
  // Scaling starts from an edge that is selected itself. Nothing is queued, as this connection is
  // recorded for the edge alone.
  if (!purity_.GetManager().IsEffectivelySelected({edge, nullptr})) return;
  purity_.GetConnections().AddConfigureConnectionScaledEdge(std::make_unique<ConfigureConnectionScaledEdge>(edge));
}

// Points of B-curves go where the curve has them.

void PureExpansion::UpdateControlPointData(int entity, Entities& next) {
  if (!IsFirstVisit(Stage::ControlPoint, entity)) return;
  // An entity can have several references, and the points of each of them count. Each point gets
  // its own connection, and its virtual tag joins the next wave.
  for (const Reference* const curve : purity_.GetManager().GetInteraction()->FindAllInReferenceMap(entity)) {
    for (ControlPoint* const point : curve->GetControlPoints()) {
      next.push_back(point->GetVirtualPointTag());
      purity_.GetConnections().AddConfigureConnection(std::make_unique<ConfigureConnectionControlPoint>(point));
    }
  }
}

void PureExpansion::UpdateInterpolationPointData(int entity, Entities& next) {
  // This has a stage apart from that of the control points, so a profile edge goes through both
  // steps.
  if (!IsFirstVisit(Stage::InterpolationPoint, entity)) return;
  for (const Reference* const curve : purity_.GetManager().GetInteraction()->FindAllInReferenceMap(entity)) {
    for (InterpolationPoint* const point : curve->GetInterpolationPoints()) {
      next.push_back(point->GetVirtualPointTag());
      purity_.GetConnections().AddConfigureConnection(std::make_unique<ConfigureConnectionInterpolationPoint>(point));
    }
  }
}

void PureExpansion::UpdateLaminarEdgeData(int face) {
  if (!IsFirstVisit(Stage::LaminarEdge, face)) return;
  std::vector<LaminarEdgeControlDataUnit> controls;
  if (!purity_.GetManager().GetInteraction()->Model()->EntityGetLaminarEdgeControls(face, controls)) return;
  // These controls are kept in a collection of their own, not in the connection array, and they
  // lead to no further entities.
  for (const LaminarEdgeControlDataUnit& control : controls) purity_.GetLaminarEdgeControls().Add(control);
}

}  // namespace VOVERAD019
