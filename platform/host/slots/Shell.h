#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateShellOptions{184};
inline constexpr MainSlot<void(EntryHandle&, int options, ShellType, ResultType&)> ShellOptionsSetShellType{185};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    ShellOptionsSetPierceFaces{186};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ShellLocalFaceType, ResultType&)>
    ShellOptionsSetLocalFaces{187};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, const Array<double>& offsets,
                               ResultType&)>
    ShellOptionsSetOffsetInFaces{188};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, const Array<double>& offsets,
                               ResultType&)>
    ShellOptionsSetOffsetOutFaces{189};
inline constexpr MainSlot<void(EntryHandle&, double offset, int body, int options, ResultType&)> Shell{190};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateRemoveFaceShellPersistentDataOptions{225};
inline constexpr MainSlot<void(EntryHandle&, int face, int options, ResultType&)> RemoveFaceShellPersistentData{226};

}  // namespace QOR::slot
