/*
 * Declares the entries for parts and their instances, which name everything by tag and give 0 when
 * there is nothing to name.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

bool IsASectionInstance(EntryHandle& handle, int instance, ResultType& result);
// Takes a body only if it would be placed alone; a body that shares its part with others is
// refused.
int CreateInstance(EntryHandle& handle, int bodyOrPart, const Double4x4& placement, ResultType& result);
int GetInstanceCount(EntryHandle& handle, ResultType& result);
int GetInstance(EntryHandle& handle, int index, ResultType& result);
int InstanceGetBody(EntryHandle& handle, int instance, ResultType& result);
void InstanceGetTransform(EntryHandle& handle, int instance, Double4x4&, ResultType& result);
void InstanceSetTransform(EntryHandle& handle, int instance, const Double4x4&, ResultType& result);
int CreatePart(EntryHandle& handle, const Array<int>& bodiesProfilesAndSketches, ResultType& result);
int InstanceGetPart(EntryHandle& handle, int instance, ResultType& result);
// This and the next two have no result: 0 means an empty list or an unknown part.
int PartGetBodies(EntryHandle& handle, int part, Array<int>& tags);
int PartGetProfiles(EntryHandle& handle, int part, Array<int>& tags);
int PartGetThreeDSketches(EntryHandle& handle, int part, Array<int>& tags);
// The unnamed int is ignored, and tags may be null to get the count alone.
int PartGetFeatures(EntryHandle& handle, int part, int, Array<int>* tags, ResultType& result);

}  // namespace VOVERAD019::Implementation
