#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<ReferenceBehaviour(EntryHandle&, int entity, ResultType&)> EntityGetBehaviour{14};
inline constexpr MainSlot<bool(EntryHandle&, int entityOrRelation, double (*transform)[4], ResultType&)>
    SolutionGetEntityTransform{140};
inline constexpr MainSlot<void(EntryHandle&, int topology, Array<int>& tags, ResultType&)> TopolGetFeatures{318};
inline constexpr MainSlot<void(EntryHandle&, int entity, Array<int>& tags, ResultType&)> EntityGetDependentFeatures{
    319};
inline constexpr MainSlot<bool(EntryHandle&, int face, ResultType&)> FaceIsThicknessFace{416};
inline constexpr MainSlot<bool(EntryHandle&, int face, ResultType&)> FaceIsLayerFace{417};

}  // namespace QOR::slot
