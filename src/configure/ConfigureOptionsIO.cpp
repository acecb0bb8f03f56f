#include <string_view>

#include "configure/ConfigureOptions.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Reference.h"

// Configure options in snapshots, and their comparison.

namespace VOVERAD019 {

bool ConfigureOptions::Compare(const ConfigureOptions* other, int mode) const {
  if (!other) return false;
  const auto compared = [](const Values& v) {
    return std::tie(v.locks, v.orthoLocking, v.algorithm, v.unsupportedGeometryChecking, v.ruleBehaviours,
                    v.blendTippingPosition, v.patternBehaviour, v.identifyLabelledChamfers, v.cylinderStretch,
                    v.findFullWidthFlanges, v.autoRelax);
  };
  return compared(values_) == compared(other->values_) &&
         CompareObjectsAndReport(values_.principlePlanes, other->values_.principlePlanes, mode);
}

namespace {

std::string AttributeOf(QOR::ConfigureRuleBehaviourType type) {
  const std::string_view name = QOR::EnumToName(type);
  const std::string_view prefix = "ConfigureRuleBehaviourType";
  return "behaviour" + std::string(name.substr(std::min(prefix.size(), name.size())));
}

}  // namespace

bool ConfigureOptions::DoIOLocks(SnapshotXMLIO& io) {
  Locks& locks = values_.locks;
  return io.DoIO("configureLockCylinderRadius", locks.cylinderRadius) &&
         io.DoIO("configureLockSphereRadius", locks.sphereRadius) &&
         io.DoIO("configureLockTorusRadius", locks.torusRadius) &&
         io.DoIO("configureLockTorusMinorRadius", locks.torusMinorRadius) &&
         io.DoIO("configureLockConeHalfAngle", locks.coneHalfAngle) &&
         io.DoIO("configureLockCircleRadius", locks.circleRadius) &&
         io.DoIO("configureLockEllipseRadius", locks.ellipseRadius) &&
         io.DoIO("configureLockEllipseMinorRadius", locks.ellipseMinorRadius);
}

bool ConfigureOptions::DoIOOrthoLockingMode(SnapshotXMLIO& io) {
  return io.DoIOEnum("orthoLockingMode", values_.orthoLocking) &&
         io.DoIOObjects(interaction_, "PrincipleRef", "referenceRef", values_.principlePlanes);
}

bool ConfigureOptions::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "ConfigureOptions");
  if (!element) return io.IsReading();
  if (!DoIOLocks(io) || !DoIOOrthoLockingMode(io)) return false;

  io.DoIOEnumOrKeep("configureAlgorithm", values_.algorithm);
  io.DoIO("unsupportedGeometryChecking", values_.unsupportedGeometryChecking, true);
  for (int type = 0; IsRuleBehaviour(type); ++type) {
    bool isOn = values_.ruleBehaviours[type];
    io.DoIO(AttributeOf(QOR::ConfigureRuleBehaviourType(type)).c_str(), isOn, isOn);
    values_.ruleBehaviours[type] = isOn;
  }
  io.DoIOEnum("AxisLockingMode", values_.axisLocking);
  io.DoIOEnum("blendTippingPositionType", values_.blendTippingPosition);
  io.DoIOEnum("patternBehaviour", values_.patternBehaviour);
  io.DoIOEnumOrKeep("autoIgnoreSelectedBoundaryBlendsType", values_.ignoreBoundaryBlends);
  io.DoIO("m_identifyLabeledChamfers", values_.identifyLabelledChamfers, true);
  io.DoIOEnumOrKeep("cylinderStretchMode", values_.cylinderStretch);
  io.DoIOEnum("findFullWidthFlangesMode", values_.findFullWidthFlanges);
  io.DoIOEnum("autoRelaxMode", values_.autoRelax);

  for (const auto& [type, name] : QOR::TableOf<QOR::RelaxableObjectType>().Rows()) {
    const auto key = QOR::RelaxableObjectType(type);
    if (!io.IsReading() && !values_.relaxableModes.contains(key)) continue;
    QOR::RelaxableObjectMode mode = GetRelaxableObjectMode(key);
    bool isMissing = false;
    io.DoIOEnum(name.c_str(), mode, &isMissing);
    if (!isMissing) values_.relaxableModes[key] = mode;
  }
  return true;
}

}  // namespace VOVERAD019
