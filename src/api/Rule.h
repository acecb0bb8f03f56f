#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void RuleSetState(EntryHandle& handle, int rule, RuleState, ResultType& result);
RuleState RuleGetState(EntryHandle& handle, int rule, ResultType& result);
int RuleGetReference(EntryHandle& handle, int rule, ResultType& result);
RuleType RuleGetType(EntryHandle& handle, int rule, ResultType& result);
void RuleGetVector(EntryHandle& handle, int rule, double* vector, ResultType& result);
bool RuleIsFoundInLastConfigure(EntryHandle& handle, int rule, ResultType& result);
int CreateRule(EntryHandle& handle, RuleType, int reference, const double* frameDirection, ResultType& result);
bool RuleIsAppliedInLastConfigure(EntryHandle& handle, int rule, ResultType& result);
int CreateLateRule(EntryHandle& handle, RuleType, int reference, const double* frameDirection, ResultType& result);
int CreateRuleForReferences(EntryHandle& handle, RuleType, const Array<int>& references, const double* frameDirection,
                            ResultType& result);
int CreateLateRuleForReferences(EntryHandle& handle, RuleType, const Array<int>& references,
                                const double* frameDirection, ResultType& result);
int RuleGetReferences(EntryHandle& handle, int rule, Array<int>& tags, ResultType& result);
void RuleSetReferenceSubtype(EntryHandle& handle, int rule, int reference, ReferenceSubtype, ResultType& result);
ReferenceSubtype RuleGetReferenceSubtype(EntryHandle& handle, int rule, int reference, ResultType& result);

}  // namespace VOVERAD019::Implementation
