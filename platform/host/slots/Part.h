#pragma once

// A part is a set of bodies that are edited as one, in one space. An instance places a body or a part in the assembly:
// its references belong to relations across parts, and edits of them can move it. Profiles and sketches are bodies of
// edges.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// NotFound for a body that shares its part with others: place the part. Not with the 2D profile solver.
inline constexpr MainSlot<int(EntryHandle&, int bodyOrPart, const Double4x4& placement, ResultType&)> CreateInstance{
    241};

// 0 for an instance of a part with several bodies.
inline constexpr MainSlot<int(EntryHandle&, int instance, ResultType&)> InstanceGetBody{244};

inline constexpr MainSlot<int(EntryHandle&, int instance, ResultType&)> InstanceGetPart{698};

// Moves it at once, without regard to relations.
inline constexpr MainSlot<void(EntryHandle&, int instance, const Double4x4& placement, ResultType&)>
    InstanceSetTransform{246};
inline constexpr MainSlot<void(EntryHandle&, int instance, Double4x4& placement, ResultType&)> InstanceGetTransform{
    245};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetInstanceCount{242};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetInstance{243};

// A body may belong to several. A profile leaves the part that it was in.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodiesProfilesAndSketches, ResultType&)> CreatePart{697};

inline constexpr MainSlot<int(EntryHandle&, int part, Array<int>& tags)> PartGetBodies{699};
inline constexpr MainSlot<int(EntryHandle&, int part, Array<int>& profiles)> PartGetProfiles{755};
inline constexpr MainSlot<int(EntryHandle&, int part, Array<int>& sketches)> PartGetThreeDSketches{890};
inline constexpr MainSlot<int(EntryHandle&, int part, int mustBeZero, Array<int>* features, ResultType&)>
    PartGetFeatures{918};

// Whether it shows a section (Section.h).
inline constexpr MainSlot<bool(EntryHandle&, int instance, ResultType&)> IsASectionInstance{128};

}  // namespace QOR::slot
