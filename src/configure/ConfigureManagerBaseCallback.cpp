// Complex features that the host constructs itself: when it may, and the call.

#include <algorithm>
#include <array>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
#include "relations/Relation.h"
#include "sheetmetal/ContourFlange.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

// The three counts stand for the body's topology in CPFConstructionCallback, which takes them
// before and after the host's call. A body with 6 faces, 12 edges and 8 vertices gives {6, 12, 8},
// and one more edge makes the arrays differ.
std::array<std::size_t, 3> CountTopology(const QORBody& body) {
  return {body.GetOwnFaces().size(), body.GetOwnEdges().size(), body.GetOwnVertices().size()};
}

}  // namespace

// The bends of a flange's inner columns follow from those of the outer ones, unless something else holds them.
bool ConfigureManagerBase::IsCPFConstructionCallbackAllowed(int feature) const {
  // This refusal comes first, so neither an outer column nor a wrap cut can override it.
  if (IsEntityOnBodyWithCoordinateSystem(feature)) return false;
  const std::vector<FlangePosition>* const positions = GetContourFlangeBendPositions(feature);
  // No positions means that the feature is no bend of a cached contour flange, so the rule about
  // inner columns does not apply.
  if (!positions) return true;
  return std::ranges::any_of(*positions, [&](const FlangePosition& position) {
    // In an open flange of 4 columns, columns 0 and 3 are outer. In one that is not open, column 0
    // alone counts.
    const bool isOuter = position.column == 0 ||
                         (position.flange->GetIsOpen() && position.column == position.flange->GetColumnCount() - 1);
    return isOuter || DoesContourFlangeRowBendHaveExceptionalUnder(feature) || DoesCPFConnectorHaveWrapCut(feature);
  });
}

// The host may make relations and rules, but no topology.
QOR::ResultType ConfigureManagerBase::CPFConstructionCallback(
    int feature, QOR::Array<int>& objects, QOR::Array<QOR::Array<QOR::IntegerDoublePair>>& equations) {
  InteractionBase& interaction = *BaseOf(interaction_);
  const QOR::ComplexFeatureConstructionCallback construct = interaction.GetComplexFeatureConstructionCallback();
  if (!construct) return QOR::ResultTypeSuccess;
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionFeatureConstruction)) return QOR::ResultTypeAborted;

  // Taken at the first construction and kept for later ones, so that what an earlier call made
  // still counts as new. AddConstructionObject searches this list by halves and nothing sorts it
  // here, so the tags have to arrive in ascending order.
  if (!tagsBeforeConstruction_) {
    tagsBeforeConstruction_.emplace();
    for (const auto& [tag, object] : interaction.GetTagManager()->GetTaggedEntities()) {
      tagsBeforeConstruction_->push_back(tag);
    }
  }
  const QORBody body = interaction.EntityGetParentBody(feature);
  const auto before = CountTopology(body);
  QOR::FeatureProcedureCallbackStatus status{};
  {
    const StageTimer timer(interaction.GetInfoCollector(), InfoCollectorType::CPFConstructionCallbacks);
    // The flag is up for the host's call alone, and is down again before the topology is counted.
    isCPFConstructionCallbackInProgress_ = true;
    status = construct(interaction.GetTag(), feature, body.tag(), KYMUtils::AskFeatureIdentifier(feature), objects,
                       equations);
    isCPFConstructionCallbackInProgress_ = false;
  }
  // A nonzero status fails at once, without a second count. Otherwise a change in one of the three
  // counts is enough to fail.
  return status || CountTopology(body) != before ? QOR::ResultTypeFeatureCallbackFailed : QOR::ResultTypeSuccess;
}

// Objects whose tags are in the snapshot were there before and are passed over. Without a snapshot
// nothing can be told apart, and every object is registered. Relations also get the feature they
// were made for.
void ConfigureManagerBase::AddConstructionObject(int feature, Object& object) {
  if (tagsBeforeConstruction_ && std::ranges::binary_search(*tagsBeforeConstruction_, object.GetTag())) return;
  interaction_->AddCallbackCreatedObject(&object);
  if (auto* const relation = ObjectCast<Relation>(&object)) relation->SetConfigureEntity(feature);
}

// Without a solver the notice is dropped.
void ConfigureManagerBase::NotifyCallbackBendConstructionEntityCreated(int entity, const BendConstruction& bend) {
  if (solver_) solver_->NotifyCallbackBendConstructionEntityCreated(entity, bend);
}

void ConfigureManagerBase::NotifyReferenceEntitySwapped(int oldEntity, const Reference& reference) {
  if (solver_) solver_->NotifyReferenceEntitySwapped(oldEntity, reference);
}

}  // namespace VOVERAD019
