#pragma once

// What is related in the model as it is, without an edit: for hints to the user, or to make relations from. The options
// are those of FindOptions.h. Results are objects, and stay until they are cleared or the next find.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Of each group, the first tag is a body, a part or an instance, and the others are the entities in it; alone it means
// all of them. Without seeds the selection is taken. Without targets the algorithm based on classes looks at all that
// can be reached, the other one at the parts of the selection: Failed when nothing is selected. ConfigureAttempted
// while an edit is configured.
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& seeds, const Array<Array<int>>& targets,
                               ResultType&)>
    FindGeometricRelations{54};

// With the class-based algorithm, classes too. Appends.
inline constexpr MainSlot<int(EntryHandle&, Array<int>* relations, ResultType&)> GetFoundRelations{57};

// How many steps it is away from the seeds. Only for relations.
inline constexpr MainSlot<int(EntryHandle&, int relation, ResultType&)> GetFoundRelationLevel{58};

// With false, the objects stay as the host's own. Else ConfigureAttempted while an edit is configured: it needs them.
inline constexpr MainSlot<void(EntryHandle&, bool destroyCreatedObjects, ResultType&)> ClearFoundRelationships{59};

// Only in the construction callback of a complex feature, with the class-based algorithm. Answers whether there are
// any.
inline constexpr MainSlot<bool(EntryHandle&, int entity, int instance, long long unread, ResultType&)>
    FindGeometricRelationsFromEntity{747};

// Walls: the faces that lie at one distance from each other, as `Shell`, `MakeOffset` or a plate has noted it.

// Both sides of the wall to which a face belongs; the first is the face's own. Without a wall: false and empty lists,
// and from the last one Failed.
inline constexpr MainSlot<bool(EntryHandle&, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                               OffsetDominanceType* dominance, ResultType&)>
    FindOffsetFaces{512};
inline constexpr MainSlot<bool(EntryHandle&, int face, Array<int>& side1, Array<int>& side2, double* thickness,
                               ResultType&)>
    FindFaceOffsetFaces{192};
inline constexpr MainSlot<void(EntryHandle&, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                               ResultType&)>
    FindShellSideFaces{191};

// All walls that the face has a part in. Appends.
inline constexpr MainSlot<int(EntryHandle&, int face, int unread, Array<OffsetClusterData>* clusters, ResultType&)>
    FindOffsetFacesClusters{791};

}  // namespace QOR::slot
