#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/OptionEntries.h"
#include "api/OptionsObjects.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "sheetmetal/ConnectorOptions.h"

namespace VOVERAD019::Implementation {
namespace {

const OptionsFields<ConnectorOptions> kFields = {ResultTypeFailed};

// Rolled plates go over into each other along lines, or in a bend whose axis the host must have placed.
bool IsAxisFit(const EntryScope& entry, int firstPlate, int secondPlate, const ConnectorSettings& settings) {
  const Version version = entry->GetInterfaceVersion();
  if (KYMUtils::AskPlateLayerGeometryClass(version, firstPlate) != EntityClass::Cylinder &&
      KYMUtils::AskPlateLayerGeometryClass(version, secondPlate) != EntityClass::Cylinder) {
    return true;
  }
  int inner = 0, outer = 0;
  std::vector<int> edges;
  KYMUtils::FindBendFacesOfPlates(version, firstPlate, secondPlate, inner, outer, edges);
  BXUtils& kernel = entry->GetBXUtils();
  if (inner) {
    return settings.axisType == ConnectorAxisTypeInsidePlusOffset &&
           IsEqualLinear(settings.axisOffset, kernel.EntityGetRadius(inner));
  }
  const auto isLine = [&kernel](int edge) { return kernel.EntityGetGeometryClass(edge) == EntityClass::Line; };
  return !edges.empty() && settings.axisType == ConnectorAxisTypeInside && IsZeroLinear(settings.axisOffset) &&
         std::ranges::all_of(edges, isLine);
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
  if (!firstPlate || !secondPlate || !IsAxisFit(entry, firstPlate, secondPlate, settings)) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  return KYMUtils::MakeJoint(entry->GetInterfaceVersion(), firstPlate, secondPlate, identifier, nullptr,
                             KYMUtils::GetKYMJointAxisType(settings.axisType), &result);
}

int BodyFindJointsById(EntryHandle& handle, int body, int identifier, Array<int>* joints, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const std::vector<int> found =
      QORBody::FromTag(body).FindJointsById(entry->GetInterfaceVersion(), identifier, &result);
  ToHost(found, joints);
  return static_cast<int>(found.size());
}

int CreateConnectorOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ConnectorOptions>(handle, result);
}

void ConnectorOptionsSetAxisOffset(EntryHandle& handle, int options, double offset, ResultType& result) {
  ChangeOptions<ConnectorOptions>(handle, result, options, ResultTypeFailed,
                                  [offset](ConnectorOptions& found) { found.SetAxisOffset(offset); });
}

double ConnectorOptionsGetAxisOffset(EntryHandle& handle, int options, ResultType& result) {
  return kFields.Get(handle, options, &ConnectorSettings::axisOffset, 0, result);
}

void ConnectorOptionsSetAxisType(EntryHandle& handle, int options, ConnectorAxisType type, ResultType& result) {
  ChangeOptions<ConnectorOptions>(handle, result, options, ResultTypeFailed,
                                  [&](ConnectorOptions& found) { result = found.SetAxisType(type); });
}

ConnectorAxisType ConnectorOptionsGetAxisType(EntryHandle& handle, int options, ResultType& result) {
  return kFields.Get(handle, options, &ConnectorSettings::axisType, ConnectorAxisTypeDefault, result);
}

}  // namespace VOVERAD019::Implementation
