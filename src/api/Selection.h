#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void AddSelectedReference(EntryHandle& handle, int reference, ResultType& result);
void RemoveSelectedReference(EntryHandle& handle, int reference, ResultType& result);
int GetSelectedReferenceCount(EntryHandle& handle, ResultType& result);
int GetSelectedReference(EntryHandle& handle, int index, ResultType& result);
void ClearSelections(EntryHandle& handle, ResultType& result);
bool ReferenceIsSelected(EntryHandle& handle, int reference, ResultType& result);

}  // namespace VOVERAD019::Implementation
