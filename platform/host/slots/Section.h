#pragma once

// Where a plane cuts placed bodies: edges that follow every edit of the bodies, and can be dragged to change them.
//
// An edge moves the face that it was cut from, a corner the faces beside it. One line of a bore or a shaft moves the
// round face aside. To make that wider, hold its axis (a Fixed relation of the face, with the subtype Axis), or drive
// its Radius or the Distance of both lines. Where the plane runs beside the axis, select both lines, or a hole glides
// aside. Edges and corners of one cut are related by references without an instance (placed ones are refused with
// Conflict), to anything else by placed ones.
//
// The plane is dragged, turned and related by its own reference, and the cut follows. Sizes that are told on its edges
// hold then, too, and the body gives way. Cut again after `ReferenceSwapEntity`, and after what you change with the
// kernel.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int planeReference, ResultType&)> CreateSection{124};

// `sources` and `edges` go together: each face with the edge in which it is cut. `sectionInstance` places the edges: a
// reference to an edge, made with it, can be selected and dragged. Failed where the plane misses the instance, which
// then is not followed: cut it again once it may have got there.
inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int& sectionInstance, Array<int>* sources,
                               Array<int>* edges, ResultType&)>
    SectionGenerateGeometry{125};

// Only these faces, or only these bodies of the part.
inline constexpr MainSlot<bool(EntryHandle&, int section, int options, int instance, int& sectionInstance,
                               Array<int>* sources, Array<int>* edges, ResultType&)>
    SectionGenerateGeometryWithOptions{616};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateSectionGenerateGeometryOptions{613};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    SectionGenerateGeometryOptionsSetFaces{614};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)>
    SectionGenerateGeometryOptionsGetFaces{615};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& bodies, ResultType&)>
    SectionGenerateGeometryOptionsSetBodies{708};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* bodies, ResultType&)>
    SectionGenerateGeometryOptionsGetBodies{709};

// What was cut before.
inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int& sectionInstance, Array<int>* sources,
                               Array<int>* edges, ResultType&)>
    SectionGetMapping{126};

inline constexpr MainSlot<int(EntryHandle&, int section, ResultType&)> SectionGetPlane{132};

// Appends.
inline constexpr MainSlot<void(EntryHandle&, int section, Array<int>& instances, ResultType&)> SectionGetCutInstances{
    131};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetSectionCount{129};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetSection{130};

// With edges that the host has cut itself. InstanceAlreadyCut when the section has.

inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int sectionInstance, const Array<int>& sources,
                               const Array<int>& edges, ResultType&)>
    SectionAddGeometry{127};
inline constexpr MainSlot<bool(EntryHandle&, int section, int instance, int sectionInstance, const Array<int>& sources,
                               const Array<int>& edges, int options, ResultType&)>
    SectionAddGeometryWithOptions{716};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateSectionAddGeometryOptions{711};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    SectionAddGeometryOptionsSetFaces{712};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)>
    SectionAddGeometryOptionsGetFaces{713};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& bodies, ResultType&)>
    SectionAddGeometryOptionsSetBodies{714};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* bodies, ResultType&)>
    SectionAddGeometryOptionsGetBodies{715};

}  // namespace QOR::slot
