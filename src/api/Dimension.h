/*
 * Declares how the host creates a dimension, addressed afterwards by the returned int, and reads
 * back its definition or value.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateDimension(EntryHandle& handle, const DimensionDefinition&, ResultType& result);
void DimensionGetDefinition(EntryHandle& handle, int dimension, DimensionDefinition&, ResultType& result);
double DimensionGetValue(EntryHandle& handle, int dimension, ResultType& result);

}  // namespace VOVERAD019::Implementation
