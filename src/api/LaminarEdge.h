/*
 * Declares the host's calls to create, make, delete and read laminar edge controls; each reports
 * through result, and the reader also answers how many it found.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void CreateLaminarEdgeControls(EntryHandle& handle, const Array<LaminarEdgeControlData>&, ResultType& result);
void MakeLaminarEdgeControls(EntryHandle& handle, const Array<LaminarEdgeControlData>&, int, ResultType& result);
void DeleteLaminarEdgeControls(EntryHandle& handle, const Array<int>& edges, int, ResultType& result);
int EntityGetLaminarEdgeControls(EntryHandle& handle, int entity, Array<LaminarEdgeControlData>*, ResultType& result);

}  // namespace VOVERAD019::Implementation
