#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& seeds, const Array<Array<int>>& targets,
                               ResultType&)>
    FindGeometricRelations{54};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags, ResultType&)> GetFoundRelations{57};
inline constexpr MainSlot<int(EntryHandle&, int object, ResultType&)> GetFoundRelationLevel{58};
inline constexpr MainSlot<void(EntryHandle&, bool keep, ResultType&)> ClearFoundRelationships{59};
inline constexpr MainSlot<void(EntryHandle&, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                               ResultType&)>
    FindShellSideFaces{191};
inline constexpr MainSlot<bool(EntryHandle&, int face, Array<int>& side1, Array<int>& side2, double* thickness,
                               ResultType&)>
    FindFaceOffsetFaces{192};
inline constexpr MainSlot<bool(EntryHandle&, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                               OffsetDominanceType* dominance, ResultType&)>
    FindOffsetFaces{512};
inline constexpr MainSlot<bool(EntryHandle&, int entity, int instance, long long unread, ResultType&)>
    FindGeometricRelationsFromEntity{747};
inline constexpr MainSlot<int(EntryHandle&, int face, int kernelTag, Array<OffsetClusterData>* clusters, ResultType&)>
    FindOffsetFacesClusters{791};

}  // namespace QOR::slot
