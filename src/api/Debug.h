/*
 * Declares debug calls that check, query or adjust what lies behind an EntryHandle. Answers come
 * back through return values and reference or pointer parameters, while a ResultType parameter,
 * where there is one, carries the status separately.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

bool DebugCheckValidity(EntryHandle& handle, int objectOrBody, Array<int>* tags, Array<InvalidityType>* types,
                        ResultType& result);
bool DebugAreRelationsSatisfied(EntryHandle& handle, ResultType& result);
bool DebugCheckShellFace(EntryHandle& handle, int face, ResultType& result);
bool DebugCheckShellBody(EntryHandle& handle, int body, ResultType& result);
bool DebugGetChangedEntities(EntryHandle& handle, Array<int>* tags, ResultType& result);
// The transform parameter is a pointer to rows of four doubles, so a caller's double[4][4] can be
// passed as it stands.
bool DebugIsEntityTransformed(EntryHandle& handle, int entityOrRelation, double (*transform)[4], ResultType& result);
// Major and minor radius each have a flag of their own, so one call can tell apart a change in
// either or both.
bool DebugIsEntityRadiusChanged(EntryHandle& handle, int entity, bool& majorChanged, double& majorRadius,
                                bool& minorChanged, double& minorRadius, ResultType& result);
bool DebugIsEntityReblended(EntryHandle& handle, int entity, double& radius, ResultType& result);
bool DebugIsEntityHalfAngleChanged(EntryHandle& handle, int entity, double& halfAngle, ResultType& result);
bool DebugIsObjectSatisfied(EntryHandle& handle, int object, ResultType& result);
void DebugSetAutoRelaxOverdefined(EntryHandle& handle, bool on, ResultType& result);
bool DebugGetAutoRelaxOverdefined(EntryHandle& handle, ResultType& result);
void DebugGetOverdefinedRegions(EntryHandle& handle, Array<OverdefinedRegion>&, ResultType& result);
void DebugGetAutoRelaxedOverdefinedRegions(EntryHandle& handle, Array<OverdefinedRegion>&, ResultType& result);
int DebugGetSharedCPFReferences(EntryHandle& handle, Array<Array<int>>& references, ResultType& result);
// Needs no handle and has no ResultType, so the int and the buffer are the only outputs. No length
// is passed either: the caller must provide enough room.
int DebugGetInformationString(int, int kind, char* buffer);
void DebugFillApiDebugInformation(EntryHandle& handle, ApiDebugInformation& information);

}  // namespace VOVERAD019::Implementation
