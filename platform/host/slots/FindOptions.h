#pragma once

// What follows a drag because of how the model looks now: coplanar, concentric, tangent, symmetric faces and the like.
// Each find algorithm has options of its own and ignores those of the other: choose the algorithm first. Both work in
// every configure and in `FindGeometricRelations`. Nothing is found until levels are set, so a face dragged without
// them moves alone. Set them before the configure.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// RelationBased at first. None finds nothing: only relations, classes and rules that are there already count.
inline constexpr MainSlot<void(EntryHandle&, GeometricFindAlgorithm algorithm, ResultType&)> SetGeometricFindAlgorithm{
    641};
inline constexpr MainSlot<GeometricFindAlgorithm(EntryHandle&, ResultType&)> GetGeometricFindAlgorithm{642};

// For RelationBased.

// How many steps away from the moving entities it is still looked for: 0 is never. NotAllowed for geometries that
// cannot be so related. A partial cylinder is one that does not close on itself. In an edit a plane is CoPlanar with an
// axis only when both sides of a round face about it end there, as those of half a bore do at a split line.
inline constexpr MainSlot<void(EntryHandle&, FindRelationType relation, FindGeometryType from, FindGeometryType to,
                               int level, ResultType&)>
    SetRelationGeometryOption{33};
inline constexpr MainSlot<int(EntryHandle&, FindRelationType relation, FindGeometryType from, FindGeometryType to,
                              ResultType&)>
    GetRelationGeometryOption{34};

// All to how they began.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> ResetAllRelationGeometryOptions{35};

// On at first. Off, `FindGeometricRelations` makes no relations of what it finds.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetCreateRelations{40};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetCreateRelations{41};

// Of two ways to hold an entity, the symmetric one is kept.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetPreferSymmetry{514};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetPreferSymmetry{515};

// Off at first: faces of different sizes count as symmetric, too, and a symmetry that is found ties only their places.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetSymmetryMatchExact{38};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetSymmetryMatchExact{39};

// Whether the two sides of a thin round wall count as concentric. Those of a bend between named plates never do: they
// share their axis anyway.
inline constexpr MainSlot<void(EntryHandle&, ShellLikeMode mode, ResultType&)> SetShellLikeMode{50};
inline constexpr MainSlot<ShellLikeMode(EntryHandle&, ResultType&)> GetShellLikeMode{51};

inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetFindConnectedCoplaxis{635};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindConnectedCoplaxis{636};

// For EquivalenceClassBased.

// A level for each relationship and geometry: None, One for what is related to the moving entities themselves, All for
// what is related to those in turn. What cannot be so related stays NotSupported. Offset needs configure algorithm 2,
// and keeps the distance between the two sides of whatever is thin: walls, and as well slots and grooves.
inline constexpr MainSlot<void(EntryHandle&, const GeometricFindData& levels, ResultType&)> SetGeometricFindData{592};
inline constexpr MainSlot<void(EntryHandle&, GeometricFindData& levels, ResultType&)> GetGeometricFindData{593};

inline constexpr MainSlot<void(EntryHandle&, FindGeometricMirrorsMode mode, ResultType&)> SetFindGeometricMirrorsMode{
    799};
inline constexpr MainSlot<FindGeometricMirrorsMode(EntryHandle&, ResultType&)> GetFindGeometricMirrorsMode{800};
inline constexpr MainSlot<void(EntryHandle&, SelfSymmetricBehaviourType type, ResultType&)> SetSelfSymmetricBehaviour{
    745};
inline constexpr MainSlot<SelfSymmetricBehaviourType(EntryHandle&, ResultType&)> GetSelfSymmetricBehaviour{746};
inline constexpr MainSlot<void(EntryHandle&, FindGeometricSlotdogsType type, ResultType&)> SetFindGeometricSlotdogsMode{
    913};
inline constexpr MainSlot<FindGeometricSlotdogsType(EntryHandle&, ResultType&)> GetFindGeometricSlotdogsMode{914};
inline constexpr MainSlot<void(EntryHandle&, FindPerpendicularMode mode, ResultType&)> SetFindPerpendicularMode{1013};
inline constexpr MainSlot<FindPerpendicularMode(EntryHandle&, ResultType&)> GetFindPerpendicularMode{1014};
inline constexpr MainSlot<void(EntryHandle&, FindOrthogonalMode mode, ResultType&)> SetFindOrthogonalMode{1020};
inline constexpr MainSlot<FindOrthogonalMode(EntryHandle&, ResultType&)> GetFindOrthogonalMode{1021};

// Faces are a wall's two sides only when they are that many times as large as it is thick.
inline constexpr MainSlot<void(EntryHandle&, double ratio, ResultType&)> SetMinimumOffsetSizeRatio{856};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetMinimumOffsetSizeRatio{857};

// The first tag of each group says where: a body, a part or an instance. The others are left out there.
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& entities, ResultType&)>
    SetTagsOfEntitiesToExcludeFromFind{702};
inline constexpr MainSlot<void(EntryHandle&, Array<Array<int>>& entities, ResultType&)>
    GetTagsOfEntitiesToExcludeFromFind{703};

// For both.

// Planes on the body that is edited: `GeometryAddToBody` puts free ones there. Without any, no symmetry is found. A
// plane moves, too, unless a Fixed relation holds it.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& references, ResultType&)> SetSymmetryPlanes{42};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* references, ResultType&)> GetSymmetryPlanes{43};

// Axes that stand in a row along the normal of such a plane, or along such a line, stay in it. They lie on the body.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& references, ResultType&)> SetCoplaxisReferences{44};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* references, ResultType&)> GetCoplaxisReferences{45};

// On, faces of one size count as alike only when their axes are parallel.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetSimilarMatchAxes{36};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetSimilarMatchAxes{37};

// Free geometry that takes part: all of it but planes of axes, or the references given, which may be such planes.
inline constexpr MainSlot<void(EntryHandle&, bool useAll, const Array<int>* references, ResultType&)>
    SetVirtualGeometries{52};
inline constexpr MainSlot<bool(EntryHandle&, Array<int>* references, ResultType&)> GetVirtualGeometries{53};

// On, faces that look like blends are taken for such, labelled or not.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetFindGeometricBlends{997};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindGeometricBlends{998};

inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetFindGeometricChamfers{835};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindGeometricChamfers{836};
inline constexpr MainSlot<void(EntryHandle&, double ratio, ResultType&)> SetFindGeometricChamfersMinUnderRatio{860};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetFindGeometricChamfersMinUnderRatio{861};

// Which occurrences of a moving pattern are searched from.
inline constexpr MainSlot<void(EntryHandle&, FindRectangularPatternOccurrencesType type, ResultType&)>
    SetFindRectangularPatternOccurrencesType{826};
inline constexpr MainSlot<FindRectangularPatternOccurrencesType(EntryHandle&, ResultType&)>
    GetFindRectangularPatternOccurrencesType{827};

// Whether faces of rigid features take part.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetFindRPFTopols{458};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindRPFTopols{459};

}  // namespace QOR::slot
