/*
 * Declares the blend and entity usage queries, each of which returns nothing and gives its answer
 * through the result reference at its end.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryBlendDataPassUsageCheck(Interface& iface, const Array<BlendData>&, int flag, ResultType& result);
void QueryBlendCapDataAreValid(Interface& iface, const Array<BlendCapData>&, ResultType& result);
void QueryFacesAreLabelledBlends(Interface& iface, const Array<int>& faces, int flag, ResultType& result);
// The two switches are independent, and at least one must be true for the query to succeed.
void QueryEntityIsBlend(Interface& iface, bool labelledOnly, bool anyBlend, int entity, ResultType& result);
void QueryBlendDataPassBasicCheck(Interface& iface, const Array<BlendData>&, int flag, ResultType& result);
void QueryEntityIsUsable(Interface& iface, int entity, ResultType& result);
void QueryEntityPartitionsAreUsable(Interface& iface, const Array<int>& entities, ResultType& result);
void QueryEntityListPartitionsAreUsable(Interface& iface, const Array<Array<int>>&, ResultType& result);
void QueryBlendDataAreValid(Interface& iface, const Array<BlendData>&, ResultType& result);

}  // namespace VOVERAD019::Implementation
