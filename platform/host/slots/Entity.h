#pragma once

// Questions about faces, edges and vertices, by the kernel's tags.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Whether edits reshape its body or move its instance: see `ReferenceSetBehaviour`.
inline constexpr MainSlot<ReferenceBehaviour(EntryHandle&, int entity, ResultType&)> EntityGetBehaviour{14};

// How the last update has moved it. False when it has not, and of fillets and chamfers that only followed their faces;
// NotFound when there was no update, or none that tells: see `SetSolutionDataMode`.
inline constexpr MainSlot<bool(EntryHandle&, int entityOrRelation, double (*transform)[4], ResultType&)>
    SolutionGetEntityTransform{140};

// The features that it is part of.
inline constexpr MainSlot<void(EntryHandle&, int topology, Array<int>& tags, ResultType&)> TopolGetFeatures{318};

// The features that stand on it.
inline constexpr MainSlot<void(EntryHandle&, int entity, Array<int>& tags, ResultType&)> EntityGetDependentFeatures{
    319};

// Whether the face is the border of a plate, or one of its sides.
inline constexpr MainSlot<bool(EntryHandle&, int face, ResultType&)> FaceIsThicknessFace{416};
inline constexpr MainSlot<bool(EntryHandle&, int face, ResultType&)> FaceIsLayerFace{417};

}  // namespace QOR::slot
