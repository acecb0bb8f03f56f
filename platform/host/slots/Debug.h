#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Answers whether nothing invalid was found.
inline constexpr MainSlot<bool(EntryHandle&, int objectOrBody, Array<int>* tags, Array<InvalidityType>* types,
                               ResultType&)>
    DebugCheckValidity{105};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> DebugAreRelationsSatisfied{107};
inline constexpr MainSlot<bool(EntryHandle&, int face, ResultType&)> DebugCheckShellFace{108};
inline constexpr MainSlot<bool(EntryHandle&, int body, ResultType&)> DebugCheckShellBody{109};
inline constexpr MainSlot<bool(EntryHandle&, Array<int>* tags, ResultType&)> DebugGetChangedEntities{112};
inline constexpr MainSlot<bool(EntryHandle&, int entityOrRelation, double (*transform)[4], ResultType&)>
    DebugIsEntityTransformed{113};
inline constexpr MainSlot<bool(EntryHandle&, int entity, bool& majorChanged, double& majorRadius, bool& minorChanged,
                               double& minorRadius, ResultType&)>
    DebugIsEntityRadiusChanged{114};
inline constexpr MainSlot<bool(EntryHandle&, int entity, double& radius, ResultType&)> DebugIsEntityReblended{115};
inline constexpr MainSlot<bool(EntryHandle&, int entity, double& halfAngle, ResultType&)> DebugIsEntityHalfAngleChanged{
    116};
inline constexpr MainSlot<bool(EntryHandle&, int object, ResultType&)> DebugIsObjectSatisfied{744};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> DebugSetAutoRelaxOverdefined{776};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> DebugGetAutoRelaxOverdefined{777};
inline constexpr MainSlot<void(EntryHandle&, Array<OverdefinedRegion>&, ResultType&)> DebugGetOverdefinedRegions{778};
inline constexpr MainSlot<void(EntryHandle&, Array<OverdefinedRegion>&, ResultType&)>
    DebugGetAutoRelaxedOverdefinedRegions{779};
inline constexpr MainSlot<int(EntryHandle&, Array<Array<int>>& references, ResultType&)> DebugGetSharedCPFReferences{
    781};
// Answers the length with its terminating zero: ask without a buffer first. Kind 1 is the unit's name.
inline constexpr SlotB<int(int, int kind, char* buffer)> DebugGetInformationString{1};
inline constexpr SlotB<void(EntryHandle&, ApiDebugInformation& information)> DebugFillApiDebugInformation{7};

}  // namespace QOR::slot
