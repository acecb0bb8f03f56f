#pragma once

// Drawings: edges on wire bodies. A profile lies in a plane, a sketch in space. Their edges and corners are edited like
// faces, with references and relations: a dimension is a relation with a value, driven by
// `OperationSetDragRelationValue`.
//
// What serves a sketcher best, set before there is any profile:
// - `SetConfigureAlgorithm` 2. With 1, more of the drawing gives way than has to, and no placed one can be edited.
// - `SetGeometricFindAlgorithm` EquivalenceClassBased, and by `SetGeometricFindData` the level All for TangentAtEdge:
//   edges that run smoothly into each other stay so.
// - `SetLockCircleRadius`: round corners keep their radius until a relation changes it.
// - `SetOrthoLockingMode` LocalXYZ, if edges along the axes shall stay so when a corner is dragged. Off, they turn.
// The 3D solver does for most. `SetProfileSolverType` 2D adds what gives way by itself and conics, and needs the first
// two settings.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// One new wire body from free curves and the interval of each: lengths on lines, radians on circles. Ends that meet
// become one vertex. Empties the lists first. `QueryWireBodyCurvesAreValid` checks the input, and passes only curves
// that the interaction has made (Geometry.h).
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& edges, const Array<DoubleDoublePair>& intervals,
                               int options, Array<int>& bodies, Array<int>& newEdges, ResultType&)>
    CreateWireBodies{923};

// Ends that become one vertex: curve and 0 or 1, the n-th of one list with the n-th of the other.
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCreateWireBodiesOptions{1001};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<TagIndexPair>& first,
                               const Array<TagIndexPair>& second, ResultType&)>
    CreateWireBodiesOptionsSetConnectedEnds{1002};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<TagIndexPair>& first, Array<TagIndexPair>& second,
                               ResultType&)>
    CreateWireBodiesOptionsGetConnectedEnds{1003};

// Wire bodies that belong to nothing else, all in the plane. Ask `QueryProfileDataIsValid` first: the call itself
// refuses only wires that leave the plane or lie in another drawing, and directions that span none.
// Give each outline a profile of its own and put all into one part (`CreatePart`, again for each new one): so relations
// join them, and one can be deleted by `MakeBodyBare` and `DeleteBody`. Of a profile with several wires that ends all.
// To relate a drawing to the solid on which it lies, place both (Part.h): else the relation is refused with Conflict.
// Staged edits then need the second configure algorithm, else they are NotAllowed.
// A face on which its lines are held does not leave its plane, unless the lines only position
// (`ReferenceSetBehaviour`): then the drawing goes along.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, const double* position, const double* normal,
                              const double* xDirection, ResultType&)>
    CreateProfile{752};

inline constexpr MainSlot<int(EntryHandle&, int profile, Array<int>& bodies, ResultType&)> ProfileGetBodies{753};
inline constexpr MainSlot<void(EntryHandle&, int profile, double* position, double* normal, double* xDirection,
                               ResultType&)>
    ProfileGetPlaneDefinition{754};

// Of straight lines alone, else GeometryNotSolvable.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, ResultType&)> CreateThreeDSketch{888};
inline constexpr MainSlot<int(EntryHandle&, int sketch, Array<int>& bodies, ResultType&)> ThreeDSketchGetBodies{889};

// The options are needed. Some edge must be left. `QueryProfileEdgesCanBeDeleted` tells beforehand.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& edges, int options, ResultType&)> DeleteProfileEdges{
    768};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateDeleteProfileEdgesOptions{763};

// Auto lets the edges beside a gap grow until they meet: GapNotClosed when they do not. DoNotHeal leaves the gap, and
// LinearCapOnly puts a line across.
inline constexpr MainSlot<void(EntryHandle&, int options, int action, ResultType&)>
    DeleteProfileEdgesOptionsSetHealAction{764};
inline constexpr MainSlot<int(EntryHandle&, int options, ResultType&)> DeleteProfileEdgesOptionsGetHealAction{765};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    DeleteProfileEdgesOptionsSetIncludeDependentBlends{766};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    DeleteProfileEdgesOptionsGetIncludeDependentBlends{767};

// Vertices between edges.

// Each group of edges gets a vertex of its own; the first keeps the old one. Appends, and empties the list when
// refused.
inline constexpr MainSlot<void(EntryHandle&, int vertex, const Array<Array<int>>& edgeGroups, int unread,
                               Array<int>& vertices, ResultType&)>
    VertexSplitWireBody{1046};

// All become one with the first. They lie in one place, on one body.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& vertices, int unread, ResultType&)> VertexKnitWireBodies{
    1047};

// Solved in 2D, vertices that come to lie in one place become one. Those that are not mergeable stay apart.
inline constexpr MainSlot<void(EntryHandle&, int vertex, bool mergeable, ResultType&)> VertexSetMergeable{1043};
inline constexpr MainSlot<bool(EntryHandle&, int vertex, ResultType&)> VertexIsMergeable{1044};

}  // namespace QOR::slot
