#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int planeReference, ResultType&)> CreateSection{124};
inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int& sectionInstance, Array<int>* sources,
                               Array<int>* sections, ResultType&)>
    SectionGenerateGeometry{125};
inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int& sectionInstance, Array<int>* sources,
                               Array<int>* sections, ResultType&)>
    SectionGetMapping{126};
inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int sectionInstance, const Array<int>& sources,
                               const Array<int>& sections, ResultType&)>
    SectionAddGeometry{127};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetSectionCount{129};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetSection{130};
inline constexpr MainSlot<void(EntryHandle&, int section, Array<int>& tags, ResultType&)> SectionGetCutInstances{131};
inline constexpr MainSlot<int(EntryHandle&, int section, ResultType&)> SectionGetPlane{132};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateSectionGenerateGeometryOptions{613};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    SectionGenerateGeometryOptionsSetFaces{614};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    SectionGenerateGeometryOptionsGetFaces{615};
inline constexpr MainSlot<bool(EntryHandle&, int section, int options, int instance, int& sectionInstance,
                               Array<int>* sources, Array<int>* sections, ResultType&)>
    SectionGenerateGeometryWithOptions{616};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& bodies, ResultType&)>
    SectionGenerateGeometryOptionsSetBodies{708};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    SectionGenerateGeometryOptionsGetBodies{709};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateSectionAddGeometryOptions{711};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    SectionAddGeometryOptionsSetFaces{712};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    SectionAddGeometryOptionsGetFaces{713};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& bodies, ResultType&)>
    SectionAddGeometryOptionsSetBodies{714};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    SectionAddGeometryOptionsGetBodies{715};
inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int sectionInstance, const Array<int>& sources,
                               const Array<int>& sections, int options, ResultType&)>
    SectionAddGeometryWithOptions{716};

}  // namespace QOR::slot
