/*
 * Makes, deletes, reads and changes the connectors between sheet metal plates, along with the
 * options used to make them. Each call opens an EntryScope and shows it the tags before the
 * toolkit is asked through KYMUtils. The toolkit holds the joint with its radius, axis type and
 * identifier, while the interaction holds the frame and the bend construction found by the
 * connector's tag. Calls that change or delete a joint therefore have to look at both sides.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/HostGeometry.h"
#include "api/OptionEntries.h"
#include "api/OptionsObjects.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ConnectorOptions.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019::Implementation {
namespace {

const OptionsFields<ConnectorOptions> kConnectorFields = {ResultTypeFailed};

// Rolled plates go over into each other along lines, or in a bend whose axis the host must have placed.
bool IsAxisFit(const EntryScope& entry, int firstPlate, int secondPlate, const ConnectorSettings& settings) {
  const Version version = entry->GetInterfaceVersion();
  // The tests below matter as soon as one plate is a cylinder; if neither is, any axis settings
  // pass.
  if (KYMUtils::AskPlateLayerGeometryClass(version, firstPlate) != EntityClass::Cylinder &&
      KYMUtils::AskPlateLayerGeometryClass(version, secondPlate) != EntityClass::Cylinder) {
    return true;
  }
  int inner = 0, outer = 0;
  std::vector<int> edges;
  KYMUtils::FindBendFacesOfPlates(version, firstPlate, secondPlate, inner, outer, edges);
  BXUtils& kernel = entry->GetBXUtils();
  // With an inner bend face the offset must equal its radius. For a radius of 3, InsidePlusOffset
  // with an offset of 3 fits, while an offset of 0 or another axis type does not.
  if (inner) {
    return settings.axisType == ConnectorAxisTypeInsidePlusOffset &&
           IsEqualLinear(settings.axisOffset, kernel.EntityGetRadius(inner));
  }
  const auto isLine = [&kernel](int edge) { return kernel.EntityGetGeometryClass(edge) == EntityClass::Line; };
  // The test for empty is needed because all_of is true for an empty range, so plates without a
  // common edge would pass.
  return !edges.empty() && settings.axisType == ConnectorAxisTypeInside && IsZeroLinear(settings.axisOffset) &&
         std::ranges::all_of(edges, isLine);
}

bool IsPlanar(Version version, int plate) {
  return KYMUtils::AskPlateLayerGeometryClass(version, plate) == EntityClass::Plane;
}

// One value of a connector, as the toolkit tells it; neutral when it cannot.
template <class Value>
Value AskConnector(EntryHandle& handle, int connector, ResultType& result,
                   Value (*question)(Version, int, ResultType*)) {
  // The question is a plain function pointer, so only toolkit calls with exactly this signature
  // fit. For an int, a failed entry gives 0.
  const EntryScope entry(handle, result);
  entry.See(connector);
  return entry ? question(entry->GetInterfaceVersion(), connector, &result) : Value();
}

// A bend has its radius and axis for the host to choose between flat plates, until it has placed a frame on it.
bool CanChangeBend(const EntryScope& entry, int connector) {
  const Version version = entry->GetInterfaceVersion();
  // A local result keeps the toolkit's own code away from the caller, who sees ResultTypeFailed
  // whatever the reason was.
  ResultType result = ResultTypeSuccess;
  int plates[2] = {};
  KYMUtils::AskJointPlates(version, connector, &plates[0], &plates[1], &result);
  // The order matters: the plates are asked for their geometry only once the toolkit has named
  // them without an error.
  const bool canChange = !result && !entry->FindCoordinateSystem(connector) && IsPlanar(version, plates[0]) &&
                         IsPlanar(version, plates[1]);
  if (!canChange) entry.Refuse(ResultTypeFailed);
  return canChange;
}

}  // namespace

QOR_OPTION(Interaction, ConnectorAxisType, ConnectorAxisType, ConnectorAxisTypeDefault)

int MakeConnector(EntryHandle& handle, int identifier, int firstPlate, int secondPlate, int options,
                  ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(firstPlate, secondPlate);
  const auto* const chosen = entry.Find<ConnectorOptions>(options);
  if (!chosen) return 0;
  const ConnectorSettings& settings = chosen->GetSettings();
  // Zero tags are caught before IsAxisFit asks about the plates. A missing plate and an unfit axis
  // give the same code, so the caller cannot tell them apart by it.
  if (!firstPlate || !secondPlate || !IsAxisFit(entry, firstPlate, secondPlate, settings)) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  return KYMUtils::MakeJoint(entry->GetInterfaceVersion(), firstPlate, secondPlate, identifier, &settings.axisOffset,
                             KYMUtils::GetKYMJointAxisType(settings.axisType), &result);
}

// What the interaction keeps for the connector goes with it.
void ConnectorDelete(EntryHandle& handle, int connector, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  if (!entry) return;
  const Version version = entry->GetInterfaceVersion();
  if (KYMUtils::IsFeature(version, connector)) return entry.Refuse(ResultTypeFailed);  // it may have a frame, too
  // Frame, bend and plates are looked up while the joint still exists, because the toolkit is
  // asked for the plates by the connector's tag and that tag is gone after the delete.
  CoordinateSystem* const frame = entry->FindCoordinateSystem(connector);
  BendConstruction* const bend = entry->FindBendConstruction(connector);
  int plates[2] = {};
  KYMUtils::AskJointPlates(version, connector, &plates[0], &plates[1]);
  KYMUtils::DeleteJoint(version, connector, &result);
  if (result) return;  // what is still there keeps what belongs to it
  if (frame) frame->Destroy();
  if (bend) bend->Destroy();
  for (const int plate : plates) {
    // The plates outlive the joint, so their constructions stay and lose only the heal planes
    // whose connectors are stale. This must come after the delete, when the connector no longer
    // exists.
    if (auto* const construction = entry->FindPlateConstruction(plate)) {
      construction->DestroyHealPlanesForStaleConnectors();
    }
  }
}

int BodyFindJointsById(EntryHandle& handle, int body, int identifier, Array<int>* joints, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const std::vector<int> found =
      QORBody::FromTag(body).FindJointsById(entry->GetInterfaceVersion(), identifier, &result);
  // The list is handed over whatever the result is, so that it agrees with the count returned.
  ToHost(found, joints);
  return static_cast<int>(found.size());
}

void ConnectorGetPlates(EntryHandle& handle, int connector, int& firstPlate, int& secondPlate, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  // Both are zeroed before the entry is tested, so a failed call leaves no old tags with the
  // caller.
  firstPlate = secondPlate = 0;
  if (entry) KYMUtils::AskJointPlates(entry->GetInterfaceVersion(), connector, &firstPlate, &secondPlate, &result);
}

int ConnectorGetIdentifier(EntryHandle& handle, int connector, ResultType& result) {
  return AskConnector(handle, connector, result, KYMUtils::AskJointIdentifier);
}

void ConnectorSetIdentifier(EntryHandle& handle, int connector, int identifier, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  if (entry) KYMUtils::SetJointIdentifier(entry->GetInterfaceVersion(), connector, identifier, &result);
}

// What is no connector would have the radius of a sharp one.
double ConnectorGetBendRadius(EntryHandle& handle, int connector, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  if (!entry) return 0;
  const Version version = entry->GetInterfaceVersion();
  // The radius is returned even if the tag is then refused, so a 0 means a sharp connector only
  // when the result is a success.
  const double radius = KYMUtils::AskJointRadius(version, connector, &result);
  if (!result && !KYMUtils::IsJoint(version, connector)) entry.Refuse(ResultTypeFailed);
  return radius;
}

void ConnectorSetBendRadius(EntryHandle& handle, int connector, double radius, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  if (!entry) return;
  // NaN would slip through the comparison alone, as NaN < 0 is false; isfinite stops it and
  // infinity too. A radius of 0 is allowed.
  if (!std::isfinite(radius) || radius < 0) return entry.Refuse(ResultTypeFailed);
  if (CanChangeBend(entry, connector)) {
    KYMUtils::SetJointRadius(entry->GetInterfaceVersion(), connector, radius, &result);
  }
}

ConnectorAxisType ConnectorGetConnectorAxisType(EntryHandle& handle, int connector, ResultType& result) {
  const int token = AskConnector(handle, connector, result, KYMUtils::AskJointAxisType);
  if (result) return ConnectorAxisTypeDefault;
  int isUnknown = 0;
  const ConnectorAxisType type = KYMUtils::GetConnectorAxisType(token, &isUnknown);
  // The flag itself becomes the code: 0 is success, and any other number is passed on as the
  // ResultType with that value. This overwrites result, which is why a failure has to return
  // earlier.
  result = ResultType(isUnknown);
  return type;
}

// The type that it has already is no change, whatever else would refuse one.
void ConnectorSetConnectorAxisType(EntryHandle& handle, int connector, ConnectorAxisType type, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  if (!entry) return;
  const Version version = entry->GetInterfaceVersion();
  int isUnknown = 0;
  const int token = KYMUtils::GetKYMJointAxisType(type, &isUnknown);
  const int present = KYMUtils::AskJointAxisType(version, connector, &result);
  // Both failures are settled before the tokens are compared, as neither token would mean anything
  // otherwise. The toolkit's own code is replaced by ResultTypeFailed.
  if (isUnknown || result) return entry.Refuse(ResultTypeFailed);
  if (token != present && CanChangeBend(entry, connector)) {
    KYMUtils::SetJointAxisType(version, connector, token, &result);
  }
}

double ConnectorGetNeutralFactor(EntryHandle& handle, int connector, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  // Here the interaction answers and not the toolkit directly, and it writes the result itself.
  return entry ? entry->ConnectorGetNeutralFactor(connector, result) : 0;
}

void ConnectorSetNeutralFactor(EntryHandle& handle, int connector, double neutralFactor, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(connector);
  if (entry) entry->ConnectorSetNeutralFactor(connector, neutralFactor, result);
}

int ConnectorGetConstruction(EntryHandle& handle, int connector, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(connector);
  // A connector for which no bend construction is found goes through TagOf like any other, without
  // a refusal at this point.
  return entry ? TagOf(entry->FindBendConstruction(connector)) : 0;
}

// The line about which the plates bend, as their layers and the connector's own radius and axis type say.
void ConnectorAskAxis(EntryHandle& handle, int connector, Position& position, Direction& direction,
                      ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(connector);
  // Cleared up front, so that each early return below leaves an empty line and not the caller's
  // old values.
  position = {};
  direction = {};
  if (!entry) return;
  const Version version = entry->GetInterfaceVersion();
  int plates[2] = {};
  KYMUtils::AskJointPlates(version, connector, &plates[0], &plates[1], &result);
  if (result) return;
  // Curved layers are refused with ResultTypeNotAllowed, whereas CanChangeBend answers the same
  // case with ResultTypeFailed.
  if (!IsPlanar(version, plates[0]) || !IsPlanar(version, plates[1])) return entry.Refuse(ResultTypeNotAllowed);
  const int token = KYMUtils::AskJointAxisType(version, connector, &result);
  // The radius is asked only if the axis type was told, so a failure of the first question is not
  // overwritten by the second. One test below then covers both.
  const double radius = result ? 0 : KYMUtils::AskJointRadius(version, connector, &result);
  if (result) return;
  Vec point;
  Dir axis;
  KYMUtils::GetJointAxisFromPlanarLayers(version, plates[0], plates[1], KYMUtils::GetConnectorAxisType(token), radius,
                                         point, axis, &result);
  if (result) return;
  position = ToHost<Position>(point);
  direction = ToHost<Direction>(axis);
}

int CreateConnectorOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ConnectorOptions>(handle, result);
}

void ConnectorOptionsSetAxisOffset(EntryHandle& handle, int options, double offset, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<ConnectorOptions>(options, ResultTypeFailed, ResultTypeFailed);
  // The offset is judged by IsStorable only when the options were found, and is stored only if it
  // passes.
  if (found && IsStorable(entry, offset)) found->SetAxisOffset(offset);
}

double ConnectorOptionsGetAxisOffset(EntryHandle& handle, int options, ResultType& result) {
  return kConnectorFields.Get(handle, options, &ConnectorSettings::axisOffset, 0, result);
}

void ConnectorOptionsSetAxisType(EntryHandle& handle, int options, ConnectorAxisType type, ResultType& result) {
  // The options object judges the type itself, and its answer becomes the result of the call.
  ChangeOptions<ConnectorOptions>(handle, result, options, ResultTypeFailed,
                                  [&](ConnectorOptions& found) { result = found.SetAxisType(type); });
}

ConnectorAxisType ConnectorOptionsGetAxisType(EntryHandle& handle, int options, ResultType& result) {
  return kConnectorFields.Get(handle, options, &ConnectorSettings::axisType, ConnectorAxisTypeDefault, result);
}

}  // namespace VOVERAD019::Implementation
