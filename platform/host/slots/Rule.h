#pragma once

// A rule tells a configure what an entity does in the edits to come: not to move, not to turn, to keep its radius. The
// edit keeps to it as far as relations allow, found ones too: relax those (FoundData.h). Rules stay until they are
// destroyed (Object.h); a late rule, made between configure and start, ends with its edit and counts after
// `OperationProcessLateRules`.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// TranslateInDir lets the entity move along `frameDirection`, and RelativeAngle keeps its angle to that; null for the
// others. Failed for the wrong number of references: KeepCoincident, KeepParallel, KeepDistance, KeepRigid and
// KeepPerpendicular take two, KeepPlanarAngle three. KeepPatternSpacing and DoNotSlide come from configures alone.
inline constexpr MainSlot<int(EntryHandle&, RuleType type, int reference, const double* frameDirection, ResultType&)>
    CreateRule{150};

inline constexpr MainSlot<int(EntryHandle&, RuleType type, const Array<int>& references, const double* frameDirection,
                              ResultType&)>
    CreateRuleForReferences{478};

// NoOperation or NotConfigured as long as no edit is staged and configured.
inline constexpr MainSlot<int(EntryHandle&, RuleType type, int reference, const double* frameDirection, ResultType&)>
    CreateLateRule{153};
inline constexpr MainSlot<int(EntryHandle&, RuleType type, const Array<int>& references, const double* frameDirection,
                              ResultType&)>
    CreateLateRuleForReferences{479};

// Relax to do without it, but keep it.
inline constexpr MainSlot<void(EntryHandle&, int rule, RuleState state, ResultType&)> RuleSetState{144};
inline constexpr MainSlot<RuleState(EntryHandle&, int rule, ResultType&)> RuleGetState{145};

inline constexpr MainSlot<void(EntryHandle&, int rule, int reference, ReferenceSubtype subtype, ResultType&)>
    RuleSetReferenceSubtype{676};
inline constexpr MainSlot<ReferenceSubtype(EntryHandle&, int rule, int reference, ResultType&)> RuleGetReferenceSubtype{
    677};
inline constexpr MainSlot<RuleType(EntryHandle&, int rule, ResultType&)> RuleGetType{147};
inline constexpr MainSlot<int(EntryHandle&, int rule, ResultType&)> RuleGetReference{146};
inline constexpr MainSlot<int(EntryHandle&, int rule, Array<int>& tags, ResultType&)> RuleGetReferences{480};
inline constexpr MainSlot<void(EntryHandle&, int rule, double* direction, ResultType&)> RuleGetVector{148};

// Rules that the configure made by itself are listed with the host's.

inline constexpr MainSlot<bool(EntryHandle&, int rule, ResultType&)> RuleIsFoundInLastConfigure{149};
inline constexpr MainSlot<bool(EntryHandle&, int rule, ResultType&)> RuleIsAppliedInLastConfigure{152};

}  // namespace QOR::slot
