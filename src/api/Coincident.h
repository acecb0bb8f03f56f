/*
 * Declares the calls that make, delete and ask for coincident faces; their definitions ignore the
 * unnamed int.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void MakeCoincident(EntryHandle& handle, const Array<int>& faces, int, ResultType& result);
void DeleteCoincidentRelations(EntryHandle& handle, const Array<int>& faces, int, ResultType& result);
int EntityAskCoincidentFaces(EntryHandle& handle, const int* face, int, Array<int>* faces, ResultType& result);

}  // namespace VOVERAD019::Implementation
