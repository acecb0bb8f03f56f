#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int rule, RuleState, ResultType&)> RuleSetState{144};
inline constexpr MainSlot<RuleState(EntryHandle&, int rule, ResultType&)> RuleGetState{145};
inline constexpr MainSlot<int(EntryHandle&, int rule, ResultType&)> RuleGetReference{146};
inline constexpr MainSlot<RuleType(EntryHandle&, int rule, ResultType&)> RuleGetType{147};
inline constexpr MainSlot<void(EntryHandle&, int rule, double* vector, ResultType&)> RuleGetVector{148};
inline constexpr MainSlot<bool(EntryHandle&, int rule, ResultType&)> RuleIsFoundInLastConfigure{149};
inline constexpr MainSlot<int(EntryHandle&, RuleType, int reference, const double* frameDirection, ResultType&)>
    CreateRule{150};
inline constexpr MainSlot<bool(EntryHandle&, int rule, ResultType&)> RuleIsAppliedInLastConfigure{152};
inline constexpr MainSlot<int(EntryHandle&, RuleType, int reference, const double* frameDirection, ResultType&)>
    CreateLateRule{153};
inline constexpr MainSlot<int(EntryHandle&, RuleType, const Array<int>& references, const double* frameDirection,
                              ResultType&)>
    CreateRuleForReferences{478};
inline constexpr MainSlot<int(EntryHandle&, RuleType, const Array<int>& references, const double* frameDirection,
                              ResultType&)>
    CreateLateRuleForReferences{479};
inline constexpr MainSlot<int(EntryHandle&, int rule, Array<int>& tags, ResultType&)> RuleGetReferences{480};
inline constexpr MainSlot<void(EntryHandle&, int rule, int reference, ReferenceSubtype, ResultType&)>
    RuleSetReferenceSubtype{676};
inline constexpr MainSlot<ReferenceSubtype(EntryHandle&, int rule, int reference, ResultType&)> RuleGetReferenceSubtype{
    677};

}  // namespace QOR::slot
