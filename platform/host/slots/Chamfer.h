#pragma once

// Bevelled edges. Like blends they are recognised by their shape or by labels, and remade when the faces under them
// move.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Which of the faces are chamfers, or depend on them. The options are needed, Failed without; they look for labelled
// chamfers alone at first, and the chain types need that: NotAllowed with unlabelled ones. Answers the number of faces
// in all chains.
inline constexpr MainSlot<int(EntryHandle&, Array<int>& faces, ChamferIdentifyType type, int options,
                              Array<Array<ChamferData>>& chains, ResultType&)>
    IdentifyChamfers{443};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateIdentifyChamfersOptions{440};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    IdentifyChamfersOptionsSetIdentifyLabelledChamfers{787};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyChamfersOptionsGetIdentifyLabelledChamfers{789};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers{788};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyChamfersOptionsGetIdentifyUnlabelledChamfers{790};

// Gives chamfers other sizes: take the chains from `IdentifyChamfers`, change their sizes and pass them on.
// `QueryTwoUnderChamferChainsAreValid` checks those known by shape, `QueryChamferChainsAreIdentified` labelled ones.
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<ChamferData>>& chains, int options, ResultType&)>
    EditChamfers{449};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateEditChamfersOptions{448};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> EditChamfersOptionsSetMaintainShell{
    450};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> EditChamfersOptionsGetMaintainShell{451};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    EditChamfersOptionsSetReblendFaces{452};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    EditChamfersOptionsGetReblendFaces{453};
// Chamfers that rest on the edited ones and follow them. When none is named, all do that have a label or, with
// `SetFindGeometricChamfers`, look like one; but the patch between three only when all three are edited.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    EditChamfersOptionsSetFacesToRechamfer{494};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    EditChamfersOptionsGetFacesToRechamfer{495};

// Labels. They change no shape.

// Whether the face looks like one is not checked; `QueryChamferDataIsValid` checks the record.
inline constexpr MainSlot<void(EntryHandle&, const ChamferData& data, ResultType&)> MakeChamfer{441};

inline constexpr MainSlot<void(EntryHandle&, int face, ResultType&)> DeleteChamferLabels{442};

}  // namespace QOR::slot
