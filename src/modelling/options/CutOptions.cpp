#include "modelling/options/CutOptions.h"

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {
namespace {

bool IsHealAction(int action) {
  return action == QOR::CutOptionsHealActionAuto || action == QOR::CutOptionsHealActionLaminar;
}

}  // namespace

bool CutSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("reportMethods", reportMethods) && io.DoIOIntegerList("mappings", mappings) &&
         io.DoIOIntegerList("methods", methods) && io.DoIOEnum("healAction", healAction) &&
         io.DoIO("includeDependentBlends", includeDependentBlends, true);
}

int CutSettings::Compare(const CutSettings& other, int) const {
  if (reportMethods != other.reportMethods) return reportMethods - other.reportMethods;
  if (includeDependentBlends != other.includeDependentBlends) {
    return includeDependentBlends - other.includeDependentBlends;
  }
  if (healAction != other.healAction) return healAction - other.healAction;
  const int difference = CompareIntArray(mappings, other.mappings, true);
  return difference ? difference : CompareIntArray(methods, other.methods, true);
}

bool CutOptions::SetMappings(const std::vector<int>& mappings, const std::vector<int>& methods) {
  if (mappings.empty() != methods.empty()) return false;
  CutSettings& settings = ChangeSettings();
  settings.mappings = mappings;
  settings.methods = methods;
  return true;
}

void CutOptions::SetHealAction(QOR::CutOptionsHealAction action) {
  if (IsHealAction(action)) ChangeSettings().healAction = action;
}

}  // namespace VOVERAD019
