#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryChamferDataIsValid(Interface& iface, const ChamferData&, ResultType& result);
void QueryChamferDataListIsValid(Interface& iface, const Array<ChamferData>&, ResultType& result);
void QueryChamferChainsAreIdentified(Interface& iface, const Array<Array<ChamferData>>& chains, ResultType& result);
void QueryFaceIsChamfer(Interface& iface, int face, ResultType& result);
void QueryTwoUnderChamferChainsAreValid(Interface& iface, const Array<Array<ChamferData>>& chains, ResultType& result);

}  // namespace VOVERAD019::Implementation
