#pragma once

// Why something did not work, and whether the model is sound. After a refused configure or update, ask
// `DebugGetOverdefinedRegions` first.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// What cannot hold together, in groups of findings: `FoundDataGetObject` (FoundData.h) leads to each relation, the
// host's own ones among them. After an `OperationUpdate` that answered NotSolved, and after a configure that failed for
// them. After a plain `Update` it fails: there `ObjectIsSatisfied` (Object.h) tells which relation does not hold.
// Appends.
inline constexpr MainSlot<void(EntryHandle&, Array<OverdefinedRegion>& regions, ResultType&)>
    DebugGetOverdefinedRegions{778};

// On, a configure relaxes some of the findings among them and goes on. Only with configure algorithm 2.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> DebugSetAutoRelaxOverdefined{776};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> DebugGetAutoRelaxOverdefined{777};

// What it has relaxed. Appends.
inline constexpr MainSlot<void(EntryHandle&, Array<OverdefinedRegion>& regions, ResultType&)>
    DebugGetAutoRelaxedOverdefinedRegions{779};

// Whether all relations hold on the model as it is.
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> DebugAreRelationsSatisfied{107};

inline constexpr MainSlot<bool(EntryHandle&, int object, ResultType&)> DebugIsObjectSatisfied{744};

// True when nothing is wrong. The interaction's own tag checks all of it. Appends.
inline constexpr MainSlot<bool(EntryHandle&, int objectOrBody, Array<int>* invalidTags, Array<InvalidityType>* types,
                               ResultType&)>
    DebugCheckValidity{105};

inline constexpr MainSlot<bool(EntryHandle&, int face, ResultType&)> DebugCheckShellFace{108};
inline constexpr MainSlot<bool(EntryHandle&, int body, ResultType&)> DebugCheckShellBody{109};

// What the last update has changed. NotFound unless `SetSolutionDataMode` was on, or it was a preview.

// Appends.
inline constexpr MainSlot<bool(EntryHandle&, Array<int>* entities, ResultType&)> DebugGetChangedEntities{112};

inline constexpr MainSlot<bool(EntryHandle&, int entityOrRelation, double (*transform)[4], ResultType&)>
    DebugIsEntityTransformed{113};
inline constexpr MainSlot<bool(EntryHandle&, int entity, bool& majorChanged, double& majorRadius, bool& minorChanged,
                               double& minorRadius, ResultType&)>
    DebugIsEntityRadiusChanged{114};
inline constexpr MainSlot<bool(EntryHandle&, int entity, double& radius, ResultType&)> DebugIsEntityReblended{115};
// Below 0 the cone leans the other way: it narrows where it widened along its axis.
inline constexpr MainSlot<bool(EntryHandle&, int entity, double& halfAngle, ResultType&)> DebugIsEntityHalfAngleChanged{
    116};

// References that several complex features share. Appends.
inline constexpr MainSlot<int(EntryHandle&, Array<Array<int>>& references, ResultType&)> DebugGetSharedCPFReferences{
    781};

// About the unit.

// Answers the length with its terminating zero: ask without a buffer first. Kind 1 is the unit's name.
inline constexpr SlotB<int(int unread, int kind, char* buffer)> DebugGetInformationString{1};

// Of the last edit. Its text has an element `Refusal` when something was refused: by whom, the reason in words, and the
// entities in the way. Behind the reason stand the relations, patterns and features that leave no room, each by its
// type and its tag. A call that refuses what it is given says so there, or leaves no such element, or one with its code
// alone: Result.h tells what that means. Read the code first: this call, too, leaves its own.
inline constexpr SlotB<void(EntryHandle&, ApiDebugInformation& information)> DebugFillApiDebugInformation{7};

}  // namespace QOR::slot
