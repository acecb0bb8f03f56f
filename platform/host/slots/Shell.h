#pragma once

// Hollows a solid body out: its faces stay, and get a second side at the thickness of the wall. At once.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// The options are needed. To change the wall later, use `EditThickness` (Offset.h).
inline constexpr MainSlot<void(EntryHandle&, double thickness, int body, int options, ResultType&)> Shell{190};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateShellOptions{184};

// To which side of the faces the wall goes.
inline constexpr MainSlot<void(EntryHandle&, int options, ShellType type, ResultType&)> ShellOptionsSetShellType{185};

// Faces that are taken away, so that the hollow is open there.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    ShellOptionsSetPierceFaces{186};

// Faces with a wall of their own.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, const Array<double>& thicknesses,
                               ResultType&)>
    ShellOptionsSetOffsetInFaces{188};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, const Array<double>& thicknesses,
                               ResultType&)>
    ShellOptionsSetOffsetOutFaces{189};

// Not offered: with any faces and another type than None, `Shell` is Failed.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ShellLocalFaceType type,
                               ResultType&)>
    ShellOptionsSetLocalFaces{187};

// The face no longer counts as part of a wall.
inline constexpr MainSlot<void(EntryHandle&, int face, int options, ResultType&)> RemoveFaceShellPersistentData{226};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateRemoveFaceShellPersistentDataOptions{225};

}  // namespace QOR::slot
