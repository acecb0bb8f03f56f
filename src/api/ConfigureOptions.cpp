/*
 * Reads and writes the ConfigureOptions of an interaction on behalf of the host. Options with a
 * single plain value are one macro line each; those that hold a list or are kept by type are
 * written out below. A setter may name a check that must give no failure code before the value is
 * changed, while the getters written out here name none.
 */
#include "configure/ConfigureOptions.h"

#include "api/Entries.h"
#include "api/OptionEntries.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019::Implementation {
namespace {

// The first check that objects decides. Whatever code NotConfigured gives is replaced by
// ResultTypeNotAllowed, and only if it gives none is SolvesProfilesIn2D asked, whose own code is
// passed on.
ResultType MayRelax(const Interaction& interaction) {
  return NotConfigured(interaction) ? ResultTypeNotAllowed : SolvesProfilesIn2D(interaction);
}

}  // namespace

// The separate QOR_GET and QOR_SET forms further down show which argument belongs to whom: the
// value after the name goes to the getter, the check at the end to the setter. A line without a
// check leaves the setter with none of its own.
QOR_OPTION(ConfigureOptions, ConfigureAlgorithm, ConfigureAlgorithm, ConfigureAlgorithm1)
QOR_OPTION(ConfigureOptions, OrthoLockingMode, OrthoLockingMode, OrthoLockingModeOff)
QOR_OPTION(ConfigureOptions, AxisLockingMode, AxisLockingMode, AxisLockingModeOff)
QOR_OPTION(ConfigureOptions, bool, LockCylinderRadius, false)
QOR_OPTION(ConfigureOptions, bool, LockSphereRadius, false)
QOR_OPTION(ConfigureOptions, bool, LockTorusRadius, false)
QOR_OPTION(ConfigureOptions, bool, LockTorusMinorRadius, false)
QOR_OPTION(ConfigureOptions, bool, LockConeHalfAngle, false)
QOR_OPTION(ConfigureOptions, bool, LockCircleRadius, false)
QOR_OPTION(ConfigureOptions, bool, LockEllipseRadius, false, NotConfigured)
QOR_OPTION(ConfigureOptions, bool, LockEllipseMinorRadius, false, NotConfigured)
QOR_OPTION(ConfigureOptions, bool, UnsupportedGeometryChecking, true, Unstaged)
QOR_OPTION(ConfigureOptions, bool, IdentifyLabelledChamfers, false, NotConfigured)
QOR_OPTION(ConfigureOptions, BlendTippingPositionType, BlendTippingPositionType, BlendTippingPositionTypeAutomatic,
           NotConfigured)
QOR_OPTION(ConfigureOptions, PatternBehaviourType, PatternBehaviourType, PatternBehaviourTypeExplicit, NotConfigured)
QOR_OPTION(ConfigureOptions, AutoIgnoreSelectedBoundaryBlendsType, AutoIgnoreSelectedBoundaryBlendsType,
           AutoIgnoreSelectedBoundaryBlendsTypeOff, NotConfigured)
QOR_GET(ConfigureOptions, FindFullWidthFlangesMode, FindFullWidthFlangesMode, FindFullWidthFlangesAll)
QOR_SET_CLEARED(ConfigureOptions, FindFullWidthFlangesMode, FindFullWidthFlangesMode, NotConfigured)
QOR_GET_CLEARED(ConfigureOptions, AutoRelaxMode, ConfigureAutoRelaxMode, AutoRelaxModeOff)
QOR_SET(ConfigureOptions, AutoRelaxMode, ConfigureAutoRelaxMode, MayRelax)

void SetPrinciplePlanes(EntryHandle& handle, const Array<int>& references, ResultType& result) {
  SetReferenceList(handle, result, &ConfigureOptions::SetPrinciplePlanes, references, NotConfiguredWithClasses);
}

int GetPrinciplePlanes(EntryHandle& handle, Array<int>* references, ResultType& result) {
  return GetReferenceList(handle, result, &ConfigureOptions::GetPrinciplePlanes, references);
}

void SetRuleBehaviour(EntryHandle& handle, ConfigureRuleBehaviourType type, bool on, ResultType& result) {
  const EntryScope entry(handle, result);
  // A staged entry ends here without a change and without a refusal, so the caller gets no sign
  // from this line that the value was dropped.
  if (!entry || entry.IsStaged()) return;
  if (ConfigureOptions::IsRuleBehaviour(type)) {
    BaseOf(entry)->GetConfigureOptions()->SetRuleBehaviour(type, on);
  } else {
    entry.Refuse(ResultTypeNotAllowed);
  }
}

bool GetRuleBehaviour(EntryHandle& handle, ConfigureRuleBehaviourType type, ResultType& result) {
  const EntryScope entry(handle, result);
  // A failed entry gives true, but a refused type gives false further down. Neither is a stored
  // value, so the result has to be read first.
  if (!entry) return true;
  if (ConfigureOptions::IsRuleBehaviour(type)) return BaseOf(entry)->GetConfigureOptions()->GetRuleBehaviour(type);
  entry.Refuse(ResultTypeNotAllowed);
  return false;
}

// Only cylinders stretch.
void SetGeometryStretchMode(EntryHandle& handle, GeometryType type, GeometryStretchMode mode, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  // The type is judged before the check, so another shape is refused as not allowed whatever state
  // the interaction is in.
  if (type != GeometryTypeCylinder) {
    entry.Refuse(ResultTypeNotAllowed);
  } else if (Allows(entry, NotConfigured)) {
    BaseOf(entry)->GetConfigureOptions()->SetGeometryStretchMode(type, mode);
  }
}

GeometryStretchMode GetGeometryStretchMode(EntryHandle& handle, GeometryType type, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return GeometryStretchModeOff;
  // The refusal does not end the call: the mode is still read for that type and returned along
  // with the code.
  if (type != GeometryTypeCylinder) entry.Refuse(ResultTypeNotAllowed);
  return BaseOf(entry)->GetConfigureOptions()->GetGeometryStretchMode(type);
}

void SetRelaxableObjectMode(EntryHandle& handle, RelaxableObjectType type, RelaxableObjectMode mode,
                            ResultType& result) {
  const EntryScope entry(handle, result);
  // Unlike MayRelax, this asks for the 2D check alone, so NotConfigured has no say in the mode of
  // a single object type.
  if (entry && Allows(entry, SolvesProfilesIn2D))
    BaseOf(entry)->GetConfigureOptions()->SetRelaxableObjectMode(type, mode);
}

RelaxableObjectMode GetRelaxableObjectMode(EntryHandle& handle, RelaxableObjectType type, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? BaseOf(entry)->GetConfigureOptions()->GetRelaxableObjectMode(type) : RelaxableObjectModeNone;
}

}  // namespace VOVERAD019::Implementation
