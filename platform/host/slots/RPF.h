#pragma once

// For the callback that replaces the tool body of a rigid feature (`SetReplaceToolBodyCallback`): which body, and which
// of its shells and labels stand for those of the feature. The information lives during the callback.
//
// The tool body is a sheet in the partition named. Its faces are a Rigid feature (`MakeFeature`) with the identifier
// and the canonical counts of the one that it replaces, also of unders, which need not be there.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int rpfInformation, int body, ResultType&)> RPFInformationSetToolBody{539};
inline constexpr MainSlot<int(EntryHandle&, int rpfInformation, ResultType&)> RPFInformationGetToolBody{540};
inline constexpr MainSlot<void(EntryHandle&, int rpfInformation, const Array<int>& targetLabels,
                               const Array<int>& shells, ResultType&)>
    RPFInformationSetTargetLabelToolShells{541};
inline constexpr MainSlot<void(EntryHandle&, int rpfInformation, Array<int>& targetLabels, Array<int>& shells,
                               ResultType&)>
    RPFInformationGetTargetLabelToolShells{542};
inline constexpr MainSlot<void(EntryHandle&, int rpfInformation, const Array<int>& targetLabels,
                               const Array<int>& toolLabels, const Array<RPFLabelRelationshipType>& types, ResultType&)>
    RPFInformationSetTargetToToolLabelRelationships{543};
inline constexpr MainSlot<void(EntryHandle&, int rpfInformation, Array<int>& targetLabels, Array<int>& toolLabels,
                               Array<RPFLabelRelationshipType>& types, ResultType&)>
    RPFInformationGetTargetToToolLabelRelationships{544};

// On, updates have the feature removed and made anew instead, by the callbacks of
// `SetRigidProceduralFeatureRemoveRecreateCallbacks`.
inline constexpr MainSlot<void(EntryHandle&, int rpfInformation, bool on, ResultType&)>
    RPFInformationSetForceRemoveRecreate{792};
inline constexpr MainSlot<bool(EntryHandle&, int rpfInformation, ResultType&)> RPFInformationGetForceRemoveRecreate{
    793};

}  // namespace QOR::slot
