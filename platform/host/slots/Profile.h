#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, const double* position, const double* normal,
                              const double* xDirection, ResultType&)>
    CreateProfile{752};
inline constexpr MainSlot<int(EntryHandle&, int profile, Array<int>& tags, ResultType&)> ProfileGetBodies{753};
inline constexpr MainSlot<void(EntryHandle&, int profile, double* position, double* normal, double* xDirection,
                               ResultType&)>
    ProfileGetPlaneDefinition{754};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateDeleteProfileEdgesOptions{763};
inline constexpr MainSlot<void(EntryHandle&, int options, int value, ResultType&)>
    DeleteProfileEdgesOptionsSetHealAction{764};
inline constexpr MainSlot<int(EntryHandle&, int options, ResultType&)> DeleteProfileEdgesOptionsGetHealAction{765};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    DeleteProfileEdgesOptionsSetIncludeDependentBlends{766};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    DeleteProfileEdgesOptionsGetIncludeDependentBlends{767};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& profileEdges, int options, ResultType&)>
    DeleteProfileEdges{768};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, ResultType&)> CreateThreeDSketch{888};
inline constexpr MainSlot<int(EntryHandle&, int sketch, Array<int>& tags, ResultType&)> ThreeDSketchGetBodies{889};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& edges, const Array<DoubleDoublePair>& intervals,
                               int options, Array<int>& bodies, Array<int>& newEdges, ResultType&)>
    CreateWireBodies{923};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCreateWireBodiesOptions{1001};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<TagIndexPair>& first,
                               const Array<TagIndexPair>& second, ResultType&)>
    CreateWireBodiesOptionsSetConnectedEnds{1002};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<TagIndexPair>& first, Array<TagIndexPair>& second,
                               ResultType&)>
    CreateWireBodiesOptionsGetConnectedEnds{1003};
inline constexpr MainSlot<void(EntryHandle&, int vertex, bool mergeable, ResultType&)> VertexSetMergeable{1043};
inline constexpr MainSlot<bool(EntryHandle&, int vertex, ResultType&)> VertexIsMergeable{1044};
inline constexpr MainSlot<void(EntryHandle&, int vertex, const Array<Array<int>>& edgeGroups, int, Array<int>& vertices,
                               ResultType&)>
    VertexSplitWireBody{1046};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& vertices, int, ResultType&)> VertexKnitWireBodies{1047};

}  // namespace QOR::slot
