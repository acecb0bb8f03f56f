/*
 * Declares the host's calls on marks; those that return a mark answer its tag, or 0 when there is
 * none to give.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateMark(EntryHandle& handle, ResultType& result);
void RollToMark(EntryHandle& handle, int mark, ResultType& result);
void DeleteMark(EntryHandle& handle, int mark, ResultType& result);
int GetMarkCount(EntryHandle& handle, ResultType& result);
int GetMark(EntryHandle& handle, int index, ResultType& result);
int GetCurrentMark(EntryHandle& handle, bool& flag, ResultType& result);

}  // namespace VOVERAD019::Implementation
