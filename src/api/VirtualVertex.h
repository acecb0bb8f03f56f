/*
 * Lets a host work out, create and look into virtual vertices, with tags for objects and arrays of
 * doubles for positions.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

bool GenerateVirtualVertexData(EntryHandle& handle, const Array<int>& entities, const double* position, double* point,
                               ResultType& result);
// Returns the tag of the new vertex, or zero on failure. position holds three numbers.
int CreateVirtualVertex(EntryHandle& handle, const Array<int>& references, const double* position, ResultType& result);
void VirtualVertexGetDefiningReferences(EntryHandle& handle, int virtualVertex, Array<int>& references,
                                        ResultType& result);
int VirtualVertexGetVirtualPointEntityTag(EntryHandle& handle, int virtualVertex, ResultType& result);

}  // namespace VOVERAD019::Implementation
