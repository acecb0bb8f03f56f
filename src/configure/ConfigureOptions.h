#pragma once

#include <bitset>
#include <map>
#include <vector>

#include "host/Enums.h"
#include "interaction/base/RollableOptions.h"

namespace VOVERAD019 {

class Reference;
class SnapshotXMLIO;

// How the host wants configures to work. Setters report to the undo log; most of them only when the value changes.
class ConfigureOptions : public RollableOptions {
 public:
  explicit ConfigureOptions(Interaction* interaction);
  ~ConfigureOptions() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  // After an undo: all as in the copy, but for the references, which are those of the model.
  void KeepChoices(const RollableEntity& copy);

  // Sizes that no configure may change.
  bool IsAnySizeLocked() const { return !(values_.locks == Locks()); }
  bool GetLockCylinderRadius() const { return values_.locks.cylinderRadius; }
  void SetLockCylinderRadius(bool lock) { Always(values_.locks.cylinderRadius, lock); }
  bool GetLockSphereRadius() const { return values_.locks.sphereRadius; }
  void SetLockSphereRadius(bool lock) { Always(values_.locks.sphereRadius, lock); }
  bool GetLockTorusRadius() const { return values_.locks.torusRadius; }
  void SetLockTorusRadius(bool lock) { Always(values_.locks.torusRadius, lock); }
  bool GetLockTorusMinorRadius() const { return values_.locks.torusMinorRadius; }
  void SetLockTorusMinorRadius(bool lock) { Always(values_.locks.torusMinorRadius, lock); }
  bool GetLockConeHalfAngle() const { return values_.locks.coneHalfAngle; }
  void SetLockConeHalfAngle(bool lock) { Always(values_.locks.coneHalfAngle, lock); }
  bool GetLockCircleRadius() const { return values_.locks.circleRadius; }
  void SetLockCircleRadius(bool lock) { Always(values_.locks.circleRadius, lock); }
  bool GetLockEllipseRadius() const { return values_.locks.ellipseRadius; }
  void SetLockEllipseRadius(bool lock) { Always(values_.locks.ellipseRadius, lock); }
  bool GetLockEllipseMinorRadius() const { return values_.locks.ellipseMinorRadius; }
  void SetLockEllipseMinorRadius(bool lock) { Always(values_.locks.ellipseMinorRadius, lock); }

  QOR::OrthoLockingMode GetOrthoLockingMode() const { return values_.orthoLocking; }
  void SetOrthoLockingMode(QOR::OrthoLockingMode mode) { Always(values_.orthoLocking, mode); }
  const std::vector<Reference*>& GetPrinciplePlanes() const { return values_.principlePlanes; }
  void SetPrinciplePlanes(const std::vector<Reference*>& planes) { Always(values_.principlePlanes, planes); }
  void RemovePrinciplePlane(Reference* plane);
  bool IsPrinciplePlane(Reference* plane) const;
  QOR::AxisLockingMode GetAxisLockingMode() const { return values_.axisLocking; }
  void SetAxisLockingMode(QOR::AxisLockingMode mode) { Always(values_.axisLocking, mode); }

  QOR::ConfigureAlgorithm GetConfigureAlgorithm() const { return values_.algorithm; }
  void SetConfigureAlgorithm(QOR::ConfigureAlgorithm algorithm) { Always(values_.algorithm, algorithm); }
  QOR::AutoRelaxMode GetConfigureAutoRelaxMode() const { return values_.autoRelax; }
  void SetConfigureAutoRelaxMode(QOR::AutoRelaxMode mode) { Always(values_.autoRelax, mode); }
  bool GetUnsupportedGeometryChecking() const { return values_.unsupportedGeometryChecking; }
  void SetUnsupportedGeometryChecking(bool check) { IfNew(values_.unsupportedGeometryChecking, check); }
  static bool IsRuleBehaviour(int type) { return type >= 0 && type < kRuleBehaviourCount; }
  bool GetRuleBehaviour(QOR::ConfigureRuleBehaviourType type) const { return values_.ruleBehaviours[type]; }
  void SetRuleBehaviour(QOR::ConfigureRuleBehaviourType type, bool isOn);
  QOR::BlendTippingPositionType GetBlendTippingPositionType() const { return values_.blendTippingPosition; }
  void SetBlendTippingPositionType(QOR::BlendTippingPositionType type) { IfNew(values_.blendTippingPosition, type); }
  QOR::PatternBehaviourType GetPatternBehaviourType() const { return values_.patternBehaviour; }
  void SetPatternBehaviourType(QOR::PatternBehaviourType type) { IfNew(values_.patternBehaviour, type); }
  QOR::AutoIgnoreSelectedBoundaryBlendsType GetAutoIgnoreSelectedBoundaryBlendsType() const {
    return values_.ignoreBoundaryBlends;
  }
  void SetAutoIgnoreSelectedBoundaryBlendsType(QOR::AutoIgnoreSelectedBoundaryBlendsType type) {
    IfNew(values_.ignoreBoundaryBlends, type);
  }
  bool GetIdentifyLabelledChamfers() const { return values_.identifyLabelledChamfers; }
  void SetIdentifyLabelledChamfers(bool identify) { IfNew(values_.identifyLabelledChamfers, identify); }
  QOR::FindFullWidthFlangesMode GetFindFullWidthFlangesMode() const { return values_.findFullWidthFlanges; }
  void SetFindFullWidthFlangesMode(QOR::FindFullWidthFlangesMode mode) { IfNew(values_.findFullWidthFlanges, mode); }
  // Only cylinders stretch.
  QOR::GeometryStretchMode GetGeometryStretchMode(QOR::GeometryType type) const;
  void SetGeometryStretchMode(QOR::GeometryType type, QOR::GeometryStretchMode mode);
  static double GetAngleThresholdForCylinderStretching();  // radians
  const std::map<QOR::RelaxableObjectType, QOR::RelaxableObjectMode>& GetRelaxableObjectModes() const {
    return values_.relaxableModes;
  }
  QOR::RelaxableObjectMode GetRelaxableObjectMode(QOR::RelaxableObjectType type) const;
  void SetRelaxableObjectMode(QOR::RelaxableObjectType type, QOR::RelaxableObjectMode mode);
  bool HasRelaxableObjectModes() const;

  bool Compare(const ConfigureOptions* other, int mode) const;
  bool DoIO(SnapshotXMLIO& io);
  bool DoIOLocks(SnapshotXMLIO& io);             // also where older files keep them
  bool DoIOOrthoLockingMode(SnapshotXMLIO& io);  // also where older files keep it

 private:
  static constexpr int kRuleBehaviourCount = 4;  // one has no name

  struct Locks {
    bool cylinderRadius = false, sphereRadius = false, torusRadius = false, torusMinorRadius = false,
         coneHalfAngle = false, circleRadius = false, ellipseRadius = false, ellipseMinorRadius = false;
    bool operator==(const Locks&) const = default;
  };
  struct Values {
    Locks locks;
    QOR::OrthoLockingMode orthoLocking = QOR::OrthoLockingModePrinciplePlanes;
    std::vector<Reference*> principlePlanes;
    QOR::AxisLockingMode axisLocking = QOR::AxisLockingModeOff;
    QOR::ConfigureAlgorithm algorithm = QOR::ConfigureAlgorithm1;
    bool unsupportedGeometryChecking = true;
    std::bitset<kRuleBehaviourCount> ruleBehaviours = 1;  // directed distance
    QOR::BlendTippingPositionType blendTippingPosition = QOR::BlendTippingPositionTypeAutomatic;
    QOR::PatternBehaviourType patternBehaviour = QOR::PatternBehaviourTypeExplicit;
    QOR::AutoIgnoreSelectedBoundaryBlendsType ignoreBoundaryBlends = QOR::AutoIgnoreSelectedBoundaryBlendsTypeAll;
    bool identifyLabelledChamfers = true;
    QOR::GeometryStretchMode cylinderStretch = QOR::GeometryStretchModeOff;
    QOR::FindFullWidthFlangesMode findFullWidthFlanges = QOR::FindFullWidthFlangesAll;
    QOR::AutoRelaxMode autoRelax = QOR::AutoRelaxModeOff;
    std::map<QOR::RelaxableObjectType, QOR::RelaxableObjectMode> relaxableModes;  // missing: none
    bool operator==(const Values&) const = default;
  };

  Values values_;
};

}  // namespace VOVERAD019
