/*
 * Reads and writes the options of an interaction, which mostly sit in a shared state object.
 * Getters belong to the base class and read the state directly; setters belong to the derived
 * class and go through SetOption, which compares first and changes later. Macros generate the
 * plain pairs, while options with a rule of their own have handwritten setters further down. The
 * levels for geometric finding are kept in a separate options object and are copied in and out as
 * a table.
 */
#include "configure/ConfigureOptions.h"
#include "host/Operations.h"
#include "host/Result.h"
#include "interaction/InteractionState.h"
#include "relations/GeometricFindOptions.h"

// Setters report a change only when the value is another one, unless they say so.

namespace VOVERAD019 {

template <class Value>
void Interaction::SetOption(Value InteractionOptions::*option, const Value& value) {
  // Compares through the read access and calls Change only for a new value, so setting the same
  // value twice calls it once. Doubles are compared exactly: the smallest difference in the
  // tolerance is a change.
  if ((*state_->options).*option != value) Change(state_->options).*option = value;
}

// For options that must not move under a staged operation. The refusal comes before the
// comparison, so even setting the current value is turned down while something is staged.
template <class Value>
QOR::ResultType Interaction::SetOptionUnlessStaged(Value InteractionOptions::*option, const Value& value) {
  if (IsOperationSet()) return QOR::ResultTypeOperationStaged;
  SetOption(option, value);
  return QOR::ResultTypeSuccess;
}

// Name forms the public function names and member names the field. The two can differ, as with
// BlendRadiusChangeBehaviourAutomaticType and blendRadiusChangeAutomaticType, so check both when
// adding a line.
#define QOR_OPTION_GETTER(Type, Name, member) \
  Type InteractionBase::Get##Name() const { return state_->options->member; }
// The setter returns nothing and works while operations are staged. Use the next macro for an
// option that must stay fixed then.
#define QOR_OPTION(Type, Name, member)  \
  QOR_OPTION_GETTER(Type, Name, member) \
  void Interaction::Set##Name(Type value) { SetOption(&InteractionOptions::member, value); }
// The setter returns a result that callers have to look at, because the value may not have been
// taken.
#define QOR_OPTION_FIXED_WHILE_STAGED(Type, Name, member)             \
  QOR_OPTION_GETTER(Type, Name, member)                               \
  QOR::ResultType Interaction::Set##Name(Type value) {                \
    return SetOptionUnlessStaged(&InteractionOptions::member, value); \
  }

// The lines are in three groups: options fixed while staged, options that can be set freely, and
// getters whose setters are written out below. An option belongs in only one group, or its getter
// would be defined twice.
QOR_OPTION_FIXED_WHILE_STAGED(bool, ExactDragging, exactDragging)
QOR_OPTION_FIXED_WHILE_STAGED(QOR::StepFaceType, StepFaceTypeDragging, stepFaceTypeDragging)
QOR_OPTION_FIXED_WHILE_STAGED(QOR::GrowFaceType, GrowFaceType, growFaceType)
QOR_OPTION_FIXED_WHILE_STAGED(double, ModellingTolerance, modellingTolerance)
QOR_OPTION(QOR::PreviewMode, PreviewMode, previewMode)
QOR_OPTION(QOR::SolutionDataMode, SolutionDataMode, solutionDataMode)
QOR_OPTION(QOR::RepairDistantClashMode, RepairDistantClashMode, repairDistantClashMode)
QOR_OPTION(bool, MergeFaces, mergeFaces)
QOR_OPTION(bool, AllowSelfIntersectingProfileBodies, allowSelfIntersectingProfileBodies)
QOR_OPTION(bool, BetweenStatusChecking, betweenStatusChecking)
QOR_OPTION(QOR::CreateFoundDataType, CreateFoundDataOption, createFoundDataOption)
QOR_OPTION(bool, ConfigureSolveChecking, configureSolveChecking)
QOR_OPTION(bool, UseBlendRadiusChangeBehaviourControl, useBlendRadiusChangeBehaviourControl)
QOR_OPTION(bool, AllowCallbackBendConstructions, allowCallbackBendConstructions)
QOR_OPTION(QOR::BlendRadiusChangeBehaviourAutomaticType, BlendRadiusChangeBehaviourAutomaticType,
           blendRadiusChangeAutomaticType)
QOR_OPTION(double, BlendRadiusChangeBehaviourAutomaticRadiusRatio, blendRadiusChangeAutomaticRadiusRatio)
QOR_OPTION(QOR::DiscoveredCPFUpdateBehaviourType, DiscoveredCPFUpdateBehaviour, discoveredCPFUpdateBehaviour)
QOR_OPTION(bool, RPFFeaturesMultibodySupportFlag, rpfFeaturesMultibodySupport)
QOR_OPTION(bool, PositionContourFlangeBends, positionContourFlangeBends)
QOR_OPTION(QOR::UpdateMethod, UpdateMethod, updateMethod)
QOR_OPTION(QOR::ProfileSolverType, ProfileSolverType, profileSolverType)
QOR_OPTION(QOR::UpdateSteppingMode, UpdateSteppingMode, updateSteppingMode)
QOR_OPTION(QOR::OperationDetachMode, OperationDetachMode, operationDetachMode)
QOR_OPTION(bool, SmallChangeReportingFlag, smallChangeReporting)
QOR_OPTION_GETTER(QOR::StepFaceType, StepFaceType, stepFaceType)
QOR_OPTION_GETTER(bool, AdaptiveLiftMode, adaptiveLiftMode)
QOR_OPTION_GETTER(bool, IncludeMutuallyDependentBlends, includeMutuallyDependentBlends)
QOR_OPTION_GETTER(QOR::ConnectorAxisType, ConnectorAxisType, connectorAxisType)
QOR_OPTION_GETTER(bool, GenerateTippingRulesOnDirectedDistanceEnds, generateTippingRulesOnDirectedDistanceEnds)

QOR::Version InteractionBase::GetInterfaceVersion() const { return state_->version; }

// Always reported.
void Interaction::SetStepFaceType(QOR::StepFaceType type) { Change(state_->options).stepFaceType = type; }

// Returns a result like the fixed options, but does not ask whether operations are staged and so
// succeeds at any time.
QOR::ResultType Interaction::SetAdaptiveLiftMode(bool isOn) {
  SetOption(&InteractionOptions::adaptiveLiftMode, isOn);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::SetIncludeMutuallyDependentBlends(bool include) {
  SetOption(&InteractionOptions::includeMutuallyDependentBlends, include);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::SetConnectorAxisType(QOR::ConnectorAxisType type) {
  // Has to come before the next test: asking for the default while it is still set succeeds,
  // whereas going back to it from another type is refused with ResultTypeNotFound.
  if (type == GetConnectorAxisType()) return QOR::ResultTypeSuccess;
  if (type == QOR::ConnectorAxisTypeDefault) return QOR::ResultTypeNotFound;
  SetOption(&InteractionOptions::connectorAxisType, type);
  return QOR::ResultTypeSuccess;
}

// Gives the effective value, not the stored one. The stored wish survives under another algorithm
// and counts again once algorithm 2 is chosen, so a true passed to the setter can read back as
// false.
bool InteractionBase::GetAutoRelaxOverdefined() const {
  return state_->options->autoRelaxOverdefined &&
         configureOptions_->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
}

void Interaction::SetAutoRelaxOverdefined(bool relax) { SetOption(&InteractionOptions::autoRelaxOverdefined, relax); }

const OperationDetachDataUnit& InteractionBase::GetOperationDetachData() const { return *state_->operationDetachData; }

// Does not compare, so Change is called even when the data are equal.
void Interaction::SetOperationDetachData(const OperationDetachDataUnit& data) {
  Change(state_->operationDetachData) = data;
}

void Interaction::SetGenerateTippingRulesOnDirectedDistanceEnds(bool generate) {
  state_->options.Edit().generateTippingRulesOnDirectedDistanceEnds = generate;
}

// This flag and the client data are members of the interaction itself, not of the state object, so
// setting them does not go through Change.
bool InteractionBase::IsSolverOverdefinedRegionsUsingAPI() const { return overdefinedRegionsUsingAPI_; }
void Interaction::SetSolverOverDefinedRegionsUsingAPI(bool use) { overdefinedRegionsUsingAPI_ = use; }
std::uint64_t InteractionBase::GetClientData() const { return clientData_; }
void Interaction::SetClientData(std::uint64_t data) { clientData_ = data; }

// Derived from the find options; modes other than automatic count as not used.
bool InteractionBase::GetUseSlotdogs() const {
  return geometricFindOptions_->GetFindGeometricSlotdogsMode() == QOR::FindGeometricSlotdogsTypeAuto;
}

QOR::ResultType Interaction::GetGeometricFindData(QOR::GeometricFindData& data) const {
  // The two maximum values are exclusive bounds: the loops cover 0 up to one below them, so a new
  // enum value has to be placed before the maximum to be copied.
  for (int relationship = 0; relationship < QOR::GeometricFindRelationshipTypeMax; ++relationship) {
    for (int geometry = 0; geometry < QOR::GeometricFindGeometryTypeMax; ++geometry) {
      const auto r = static_cast<QOR::GeometricFindRelationshipType>(relationship);
      const auto g = static_cast<QOR::GeometricFindGeometryType>(geometry);
      data.SetFindLevel(r, g, geometricFindOptions_->GetFindLevel(r, g));
    }
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::SetGeometricFindData(const QOR::GeometricFindData& data) {
  for (int relationship = 0; relationship < QOR::GeometricFindRelationshipTypeMax; ++relationship) {
    for (int geometry = 0; geometry < QOR::GeometricFindGeometryTypeMax; ++geometry) {
      const auto r = static_cast<QOR::GeometricFindRelationshipType>(relationship);
      const auto g = static_cast<QOR::GeometricFindGeometryType>(geometry);
      // Stops at the first level that is refused and does not take back the earlier ones. If
      // relationship 1 with geometry 2 is refused, relationship 0 and geometries 0 and 1 of
      // relationship 1 already have their new levels.
      if (!geometricFindOptions_->SetFindLevel(r, g, data.GetFindLevel(r, g))) return QOR::ResultTypeFailed;
    }
  }
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
