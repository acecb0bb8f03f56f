#pragma once

// How a configure turns what it found into constraints: which algorithm works, what is kept square or at its size, and
// what gives way when not everything can hold. Algorithm 2 is needed for profiles and sketches, offset relations,
// mirrors, coordinate systems, planned plates, propagation, and whatever is relaxed by itself: most of it is NotAllowed
// with the first. Many are refused between configure and clear.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// 1 at first.
inline constexpr MainSlot<void(EntryHandle&, ConfigureAlgorithm algorithm, ResultType&)> SetConfigureAlgorithm{594};
inline constexpr MainSlot<ConfigureAlgorithm(EntryHandle&, ResultType&)> GetConfigureAlgorithm{595};

// What stays as it is, though no relation says so.

// Faces that are square to some directions do not tilt: those of the principal planes (at first, and as long as there
// are none, nothing is held), or the axes of the part. An edit that turns a face still may. With
// LocalXYZRelationshipBased, configure algorithm 1 answers NotAllowed.
inline constexpr MainSlot<void(EntryHandle&, OrthoLockingMode mode, ResultType&)> SetOrthoLockingMode{48};
inline constexpr MainSlot<OrthoLockingMode(EntryHandle&, ResultType&)> GetOrthoLockingMode{49};

// References to planes that lie on the body, such as those put there by `GeometryAddToBody`. Free ones lock nothing.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& references, ResultType&)> SetPrinciplePlanes{46};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* references, ResultType&)> GetPrinciplePlanes{47};

inline constexpr MainSlot<void(EntryHandle&, AxisLockingMode mode, ResultType&)> SetAxisLockingMode{816};
inline constexpr MainSlot<AxisLockingMode(EntryHandle&, ResultType&)> GetAxisLockingMode{817};

// Sizes that change only by a relation, or by an edit of the face itself. All off at first.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockCylinderRadius{291};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockCylinderRadius{292};

inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockCircleRadius{795};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockCircleRadius{796};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockSphereRadius{293};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockSphereRadius{294};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockTorusRadius{295};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockTorusRadius{296};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockTorusMinorRadius{297};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockTorusMinorRadius{298};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockConeHalfAngle{299};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockConeHalfAngle{300};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockEllipseRadius{942};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockEllipseRadius{943};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetLockEllipseMinorRadius{944};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetLockEllipseMinorRadius{945};

// Only cylinders can stretch: NotAllowed for others.
inline constexpr MainSlot<void(EntryHandle&, GeometryType type, GeometryStretchMode mode, ResultType&)>
    SetGeometryStretchMode{974};
inline constexpr MainSlot<GeometryStretchMode(EntryHandle&, GeometryType type, ResultType&)> GetGeometryStretchMode{
    975};

// What gives way. Only with algorithm 2 and profiles solved in 2D.

// Whether what was found may be given up where the host's own relations leave no room for it.
inline constexpr MainSlot<void(EntryHandle&, AutoRelaxMode mode, ResultType&)> SetConfigureAutoRelaxMode{985};
inline constexpr MainSlot<AutoRelaxMode(EntryHandle&, ResultType&)> GetConfigureAutoRelaxMode{986};

// Which of the host's objects may be, by the property set with `ObjectSetApplicationProperty`.
inline constexpr MainSlot<void(EntryHandle&, RelaxableObjectType type, RelaxableObjectMode mode, ResultType&)>
    SetRelaxableObjectMode{991};
inline constexpr MainSlot<RelaxableObjectMode(EntryHandle&, RelaxableObjectType type, ResultType&)>
    GetRelaxableObjectMode{992};

// Details.

// On at first: a configure fails on geometry that it cannot constrain. Off, such geometry is passed over.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetUnsupportedGeometryChecking{648};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetUnsupportedGeometryChecking{649};

// With Automatic, an edit of a spacing decides itself what nested patterns do.
inline constexpr MainSlot<void(EntryHandle&, PatternBehaviourType type, ResultType&)> SetPatternBehaviourType{854};
inline constexpr MainSlot<PatternBehaviourType(EntryHandle&, ResultType&)> GetPatternBehaviourType{855};

// All, as at first: selected blends at the border of the selection follow it, and are not dragged themselves.
inline constexpr MainSlot<void(EntryHandle&, AutoIgnoreSelectedBoundaryBlendsType type, ResultType&)>
    SetAutoIgnoreSelectedBoundaryBlendsType{909};
inline constexpr MainSlot<AutoIgnoreSelectedBoundaryBlendsType(EntryHandle&, ResultType&)>
    GetAutoIgnoreSelectedBoundaryBlendsType{910};

inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetIdentifyLabelledChamfers{954};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetIdentifyLabelledChamfers{955};
inline constexpr MainSlot<void(EntryHandle&, FindFullWidthFlangesMode mode, ResultType&)> SetFindFullWidthFlangesMode{
    980};
inline constexpr MainSlot<FindFullWidthFlangesMode(EntryHandle&, ResultType&)> GetFindFullWidthFlangesMode{981};
inline constexpr MainSlot<void(EntryHandle&, BlendTippingPositionType type, ResultType&)> SetBlendTippingPositionType{
    830};
inline constexpr MainSlot<BlendTippingPositionType(EntryHandle&, ResultType&)> GetBlendTippingPositionType{831};
inline constexpr MainSlot<void(EntryHandle&, ConfigureRuleBehaviourType type, bool on, ResultType&)> SetRuleBehaviour{
    785};
inline constexpr MainSlot<bool(EntryHandle&, ConfigureRuleBehaviourType type, ResultType&)> GetRuleBehaviour{786};

}  // namespace QOR::slot
