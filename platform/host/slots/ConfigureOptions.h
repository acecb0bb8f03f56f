#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& references, ResultType&)> SetPrinciplePlanes{46};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* references, ResultType&)> GetPrinciplePlanes{47};
inline constexpr MainSlot<void(EntryHandle&, OrthoLockingMode value, ResultType&)> SetOrthoLockingMode{48};
inline constexpr MainSlot<OrthoLockingMode(EntryHandle&, ResultType&)> GetOrthoLockingMode{49};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockCylinderRadius{291};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockCylinderRadius{292};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockSphereRadius{293};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockSphereRadius{294};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockTorusRadius{295};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockTorusRadius{296};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockTorusMinorRadius{297};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockTorusMinorRadius{298};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockConeHalfAngle{299};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockConeHalfAngle{300};
inline constexpr MainSlot<void(EntryHandle&, ConfigureAlgorithm value, ResultType&)> SetConfigureAlgorithm{594};
inline constexpr MainSlot<ConfigureAlgorithm(EntryHandle&, ResultType&)> GetConfigureAlgorithm{595};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetUnsupportedGeometryChecking{648};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetUnsupportedGeometryChecking{649};
inline constexpr MainSlot<void(EntryHandle&, ConfigureRuleBehaviourType, bool on, ResultType&)> SetRuleBehaviour{785};
inline constexpr MainSlot<bool(EntryHandle&, ConfigureRuleBehaviourType, ResultType&)> GetRuleBehaviour{786};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockCircleRadius{795};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockCircleRadius{796};
inline constexpr MainSlot<void(EntryHandle&, AxisLockingMode value, ResultType&)> SetAxisLockingMode{816};
inline constexpr MainSlot<AxisLockingMode(EntryHandle&, ResultType&)> GetAxisLockingMode{817};
inline constexpr MainSlot<void(EntryHandle&, BlendTippingPositionType value, ResultType&)> SetBlendTippingPositionType{
    830};
inline constexpr MainSlot<BlendTippingPositionType(EntryHandle&, ResultType&)> GetBlendTippingPositionType{831};
inline constexpr MainSlot<void(EntryHandle&, PatternBehaviourType value, ResultType&)> SetPatternBehaviourType{854};
inline constexpr MainSlot<PatternBehaviourType(EntryHandle&, ResultType&)> GetPatternBehaviourType{855};
inline constexpr MainSlot<void(EntryHandle&, AutoIgnoreSelectedBoundaryBlendsType value, ResultType&)>
    SetAutoIgnoreSelectedBoundaryBlendsType{909};
inline constexpr MainSlot<AutoIgnoreSelectedBoundaryBlendsType(EntryHandle&, ResultType&)>
    GetAutoIgnoreSelectedBoundaryBlendsType{910};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockEllipseRadius{942};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockEllipseRadius{943};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetLockEllipseMinorRadius{944};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockEllipseMinorRadius{945};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetIdentifyLabelledChamfers{954};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetIdentifyLabelledChamfers{955};
inline constexpr MainSlot<void(EntryHandle&, GeometryType, GeometryStretchMode, ResultType&)> SetGeometryStretchMode{
    974};
inline constexpr MainSlot<GeometryStretchMode(EntryHandle&, GeometryType, ResultType&)> GetGeometryStretchMode{975};
inline constexpr MainSlot<void(EntryHandle&, FindFullWidthFlangesMode value, ResultType&)> SetFindFullWidthFlangesMode{
    980};
inline constexpr MainSlot<FindFullWidthFlangesMode(EntryHandle&, ResultType&)> GetFindFullWidthFlangesMode{981};
inline constexpr MainSlot<void(EntryHandle&, AutoRelaxMode value, ResultType&)> SetConfigureAutoRelaxMode{985};
inline constexpr MainSlot<AutoRelaxMode(EntryHandle&, ResultType&)> GetConfigureAutoRelaxMode{986};
inline constexpr MainSlot<void(EntryHandle&, RelaxableObjectType, RelaxableObjectMode, ResultType&)>
    SetRelaxableObjectMode{991};
inline constexpr MainSlot<RelaxableObjectMode(EntryHandle&, RelaxableObjectType, ResultType&)> GetRelaxableObjectMode{
    992};

}  // namespace QOR::slot
