/*
 * Declares the host's calls on mapping data, whose entries are pairs of ints, added by value and
 * read or removed by index.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void MappingDataAddEntry(EntryHandle& handle, int mapping, int first, int second, ResultType& result);
int MappingDataGetCount(EntryHandle& handle, int mapping, ResultType& result);
void MappingDataGetEntry(EntryHandle& handle, int mapping, int index, int& first, int& second, ResultType& result);
void MappingDataRemoveEntry(EntryHandle& handle, int mapping, int index, ResultType& result);

}  // namespace VOVERAD019::Implementation
