#pragma once

// Relations are dimensions and constraints: once made, one holds in every update until it is destroyed (Object.h).
// Making it moves nothing, its value is measured on the model as it is. A new value moves both ends, as the rest
// allows: a Fixed relation on one of them holds it. Lengths, or angles in radians. References in one part, or each in
// another instance: what one instance shows is related in the part, Radius too, else it is refused with Conflict.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// References by type: one for Radius, MinorRadius, HalfAngle; any number for Fixed, Rigid, Length; two for most; three
// for Symmetric and CoPlaxis (the plane last), MidPoint (the middle last), DirectedDistance (the direction last) and
// PlanarAngle. A distance to a cylinder is one to its wall, and with the subtype Axis to its axis. CoPlaxis keeps two
// axes in a row along the plane's normal. EqualLength takes two or more, solved in 2D (`SetProfileSolverType`), and
// Offset two faces or edges, with configure algorithm 2, up to three loops, or any number of their edges.
// EqualDirection joins a free curve to a line or a circle, EqualCurvature to a circle, and nothing is Normal or
// Scalable. CoPlanar between placed parts turns one the nearer way. An Angle between faces is that of their surfaces'
// normals: a V of 60 degrees may read 120, so ask for the value before you give another one. Between parallel faces it
// opens about the edges along which they are narrowest. What stands rather across a plane face of its part never comes
// to lie in it or beside it: CoPlanar, Coincident and Offset are refused; a Distance, which has no value there, and
// Parallel are made, but never hold, and `Update` is refused until they are destroyed. 0 with Conflict or
// ClassCombinationInvalid when number or geometry do not fit.
inline constexpr MainSlot<int(EntryHandle&, RelationType type, const Array<int>& references, ResultType&)>
    CreateRelation{229};

// Changes the number alone: `Update` moves the bodies, or `OperationSetDragRelationValue` to step it. Until then other
// edits are done without the relation. A refused value stays, and `Update` is refused with it until it gets another.
// One that leaves a boss or a pocket no width takes it off.
inline constexpr MainSlot<void(EntryHandle&, int relation, double value, ResultType&)> RelationSetValue{236};

inline constexpr MainSlot<double(EntryHandle&, int relation, ResultType&)> RelationGetValue{235};
inline constexpr MainSlot<RelationType(EntryHandle&, int relation, ResultType&)> RelationGetType{234};
inline constexpr MainSlot<int(EntryHandle&, int relation, ResultType&)> RelationGetReferenceCount{232};
inline constexpr MainSlot<int(EntryHandle&, int relation, int index, ResultType&)> RelationGetReference{233};

// Found ones are among them while their edit is configured.
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetRelationCount{230};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetRelation{231};

// Which side, and which part of a reference.

// Whether the two directions point the same way. Only for offsets of faces, and for directed distances that are solved
// in 2D; else NotAllowed.
inline constexpr MainSlot<void(EntryHandle&, int relation, AlignmentType alignment, ResultType&)> RelationSetAlignment{
    782};
inline constexpr MainSlot<AlignmentType(EntryHandle&, int relation, ResultType&)> RelationGetAlignment{783};

// On which side of a face, a plane or the first of several offset loops the others stay. Drawn lines and corners at a
// distance keep the sides on which they lie, whatever is said here.
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, ReferenceHalfSpaceType halfSpace,
                               ResultType&)>
    RelationSetReferenceHalfSpace{1010};
inline constexpr MainSlot<ReferenceHalfSpaceType(EntryHandle&, int relation, int reference, ResultType&)>
    RelationGetReferenceHalfSpace{1011};

// Which way a class of identical faces looks in an offset. Loops take it, too, but the half space tells their side.
// NotAllowed for other relations.
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, bool sense, ResultType&)>
    RelationSetReferenceSense{832};
inline constexpr MainSlot<bool(EntryHandle&, int relation, int reference, ResultType&)> RelationGetReferenceSense{833};

// Of a circle or an edge: its boundary, its centre or its axis. A new distance counts from centres where the boundaries
// have none. With `remeasure` the value is taken from the model again.
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, RelationSubtype subtype, bool remeasure,
                               ResultType&)>
    RelationSetSubtype{239};
inline constexpr MainSlot<RelationSubtype(EntryHandle&, int relation, int reference, ResultType&)> RelationGetSubtype{
    240};

// Where on a curve it holds, when there are several places. `QueryReferenceHelpDataIsValid` checks the data.
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, const ReferenceHelpData& data, ResultType&)>
    RelationSetReferenceHelpData{924};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, ReferenceHelpData& data, ResultType&)>
    RelationGetReferenceHelpData{925};

// Off, the value follows the model. Only for offsets of loops, else NotAllowed.
inline constexpr MainSlot<void(EntryHandle&, int relation, bool on, ResultType&)> RelationSetValueConstrained{995};
inline constexpr MainSlot<bool(EntryHandle&, int relation, ResultType&)> RelationGetValueConstrained{996};

// Ends and borders of edges in profiles.

// What binds the end of an edge. `QueryRelationEndDataIsValid` checks the data.
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, const Array<int>& boundObjects,
                               const Array<int>& endEntities, const Array<RelationEndBehaviourType>& behaviours,
                               ResultType&)>
    RelationSetEndData{550};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, Array<int>& boundObjects,
                               Array<int>& endEntities, Array<RelationEndBehaviourType>& behaviours, ResultType&)>
    RelationGetEndData{551};

inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, const Array<int>& references)>
    RelationSetReferenceBoundaryReferences{1015};

// Appends.
inline constexpr MainSlot<int(EntryHandle&, int relation, int reference, Array<int>* references)>
    RelationGetReferenceBoundaryReferences{1016};

// Which edges of offset loops belong together: else those at the same places of their lists. The loops lie as they are
// drawn, and the value is measured anew.
inline constexpr MainSlot<void(EntryHandle&, int relation, const Array<Array<int>>& groups)>
    RelationSetOffsetLoopEdgeMapping{993};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& groups)> RelationGetOffsetLoopEdgeMapping{
    994};

// Which entities it pairs now, the n-th of `first` with the n-th of `second`.

inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetSymmetricPairs{704};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetOffsetPairs{825};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetTangentPairs{1041};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetTangentAtEdgePairs{705};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetPerpendicularPairs{1039};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetLiesOnEdgePairs{829};

// Brings back relations of entities that were rebuilt from elsewhere. `repaired` gets a flag for each entity.
inline constexpr MainSlot<bool(EntryHandle&, const Array<int>& entities, int unread, Array<int>& repaired, ResultType&)>
    RepairRelations{516};

// Refused: NotAllowed.
inline constexpr MainSlot<void(EntryHandle&, int unread, int unread2, ResultType&)> RelationSetUnsupported{237};
inline constexpr MainSlot<int(EntryHandle&, int unread, ResultType&)> RelationGetUnsupported{238};

}  // namespace QOR::slot
