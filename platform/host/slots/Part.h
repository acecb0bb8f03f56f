#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<bool(EntryHandle&, int instance, ResultType&)> IsASectionInstance{128};
inline constexpr MainSlot<int(EntryHandle&, int bodyOrPart, const Double4x4& placement, ResultType&)> CreateInstance{
    241};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetInstanceCount{242};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetInstance{243};
inline constexpr MainSlot<int(EntryHandle&, int instance, ResultType&)> InstanceGetBody{244};
inline constexpr MainSlot<void(EntryHandle&, int instance, Double4x4&, ResultType&)> InstanceGetTransform{245};
inline constexpr MainSlot<void(EntryHandle&, int instance, const Double4x4&, ResultType&)> InstanceSetTransform{246};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodiesProfilesAndSketches, ResultType&)> CreatePart{697};
inline constexpr MainSlot<int(EntryHandle&, int instance, ResultType&)> InstanceGetPart{698};
inline constexpr MainSlot<int(EntryHandle&, int part, Array<int>& tags)> PartGetBodies{699};
inline constexpr MainSlot<int(EntryHandle&, int part, Array<int>& tags)> PartGetProfiles{755};
inline constexpr MainSlot<int(EntryHandle&, int part, Array<int>& tags)> PartGetThreeDSketches{890};
inline constexpr MainSlot<int(EntryHandle&, int part, int, Array<int>* tags, ResultType&)> PartGetFeatures{918};

}  // namespace QOR::slot
