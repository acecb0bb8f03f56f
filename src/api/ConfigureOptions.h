/*
 * Declares the setters and getters for the settings that an interaction keeps in its
 * ConfigureOptions. A getter has to return something even when it fails, so read the result before
 * using the value. The setters differ in what they check first: some name no check, some name
 * NotConfigured, and the relaxing ones ask whether profiles are solved in 2D. Rules, stretching
 * and relaxing are kept by type and take that type as a further argument.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// The only setter here that is held to NotConfiguredWithClasses.
void SetPrinciplePlanes(EntryHandle& handle, const Array<int>& references, ResultType& result);
int GetPrinciplePlanes(EntryHandle& handle, Array<int>* references, ResultType& result);
void SetOrthoLockingMode(EntryHandle& handle, OrthoLockingMode value, ResultType& result);
OrthoLockingMode GetOrthoLockingMode(EntryHandle& handle, ResultType& result);
void SetLockCylinderRadius(EntryHandle& handle, bool value, ResultType& result);
bool GetLockCylinderRadius(EntryHandle& handle, ResultType& result);
void SetLockSphereRadius(EntryHandle& handle, bool value, ResultType& result);
bool GetLockSphereRadius(EntryHandle& handle, ResultType& result);
void SetLockTorusRadius(EntryHandle& handle, bool value, ResultType& result);
bool GetLockTorusRadius(EntryHandle& handle, ResultType& result);
void SetLockTorusMinorRadius(EntryHandle& handle, bool value, ResultType& result);
bool GetLockTorusMinorRadius(EntryHandle& handle, ResultType& result);
void SetLockConeHalfAngle(EntryHandle& handle, bool value, ResultType& result);
bool GetLockConeHalfAngle(EntryHandle& handle, ResultType& result);
void SetConfigureAlgorithm(EntryHandle& handle, ConfigureAlgorithm value, ResultType& result);
ConfigureAlgorithm GetConfigureAlgorithm(EntryHandle& handle, ResultType& result);
// Held to the Unstaged check instead of NotConfigured. Its option line names true, where the other
// bool options there name false.
void SetUnsupportedGeometryChecking(EntryHandle& handle, bool value, ResultType& result);
bool GetUnsupportedGeometryChecking(EntryHandle& handle, ResultType& result);
// A type that ConfigureOptions does not recognise as a rule behaviour is refused with
// ResultTypeNotAllowed.
void SetRuleBehaviour(EntryHandle& handle, ConfigureRuleBehaviourType, bool on, ResultType& result);
bool GetRuleBehaviour(EntryHandle& handle, ConfigureRuleBehaviourType, ResultType& result);
void SetLockCircleRadius(EntryHandle& handle, bool value, ResultType& result);
bool GetLockCircleRadius(EntryHandle& handle, ResultType& result);
void SetAxisLockingMode(EntryHandle& handle, AxisLockingMode value, ResultType& result);
AxisLockingMode GetAxisLockingMode(EntryHandle& handle, ResultType& result);
void SetBlendTippingPositionType(EntryHandle& handle, BlendTippingPositionType value, ResultType& result);
BlendTippingPositionType GetBlendTippingPositionType(EntryHandle& handle, ResultType& result);
void SetPatternBehaviourType(EntryHandle& handle, PatternBehaviourType value, ResultType& result);
PatternBehaviourType GetPatternBehaviourType(EntryHandle& handle, ResultType& result);
void SetAutoIgnoreSelectedBoundaryBlendsType(EntryHandle& handle, AutoIgnoreSelectedBoundaryBlendsType value,
                                             ResultType& result);
AutoIgnoreSelectedBoundaryBlendsType GetAutoIgnoreSelectedBoundaryBlendsType(EntryHandle& handle, ResultType& result);
// Both ellipse locks go through NotConfigured, which the locks for circles, cylinders, spheres,
// tori and cones do not. Code that sets all locks together must expect that only these two are
// refused by that check.
void SetLockEllipseRadius(EntryHandle& handle, bool value, ResultType& result);
bool GetLockEllipseRadius(EntryHandle& handle, ResultType& result);
void SetLockEllipseMinorRadius(EntryHandle& handle, bool value, ResultType& result);
bool GetLockEllipseMinorRadius(EntryHandle& handle, ResultType& result);
void SetIdentifyLabelledChamfers(EntryHandle& handle, bool value, ResultType& result);
bool GetIdentifyLabelledChamfers(EntryHandle& handle, ResultType& result);
// Any type but GeometryTypeCylinder is refused.
void SetGeometryStretchMode(EntryHandle& handle, GeometryType, GeometryStretchMode, ResultType& result);
GeometryStretchMode GetGeometryStretchMode(EntryHandle& handle, GeometryType, ResultType& result);
void SetFindFullWidthFlangesMode(EntryHandle& handle, FindFullWidthFlangesMode value, ResultType& result);
FindFullWidthFlangesMode GetFindFullWidthFlangesMode(EntryHandle& handle, ResultType& result);
// Held to both NotConfigured and the 2D check, in that order, so ResultTypeNotAllowed can hide a
// failing 2D check.
void SetConfigureAutoRelaxMode(EntryHandle& handle, AutoRelaxMode value, ResultType& result);
AutoRelaxMode GetConfigureAutoRelaxMode(EntryHandle& handle, ResultType& result);
void SetRelaxableObjectMode(EntryHandle& handle, RelaxableObjectType, RelaxableObjectMode, ResultType& result);
// A failed entry gives RelaxableObjectModeNone, which the setter takes as a mode too; only the
// result tells the two apart.
RelaxableObjectMode GetRelaxableObjectMode(EntryHandle& handle, RelaxableObjectType, ResultType& result);

}  // namespace VOVERAD019::Implementation
