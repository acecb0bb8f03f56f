#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateIdentifyChamfersOptions{440};
inline constexpr MainSlot<void(EntryHandle&, const ChamferData&, ResultType&)> MakeChamfer{441};
inline constexpr MainSlot<void(EntryHandle&, int face, ResultType&)> DeleteChamferLabels{442};
inline constexpr MainSlot<int(EntryHandle&, Array<int>& faces, ChamferIdentifyType, int options,
                              Array<Array<ChamferData>>& chains, ResultType&)>
    IdentifyChamfers{443};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateEditChamfersOptions{448};
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<ChamferData>>& chains, int options, ResultType&)>
    EditChamfers{449};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> EditChamfersOptionsSetMaintainShell{
    450};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> EditChamfersOptionsGetMaintainShell{451};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    EditChamfersOptionsSetReblendFaces{452};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    EditChamfersOptionsGetReblendFaces{453};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    EditChamfersOptionsSetFacesToRechamfer{494};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    EditChamfersOptionsGetFacesToRechamfer{495};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    IdentifyChamfersOptionsSetIdentifyLabelledChamfers{787};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers{788};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyChamfersOptionsGetIdentifyLabelledChamfers{789};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyChamfersOptionsGetIdentifyUnlabelledChamfers{790};

}  // namespace QOR::slot
