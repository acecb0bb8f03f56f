/*
 * Declares the host's calls for bend constructions. The tag from CreateBendConstruction is what
 * the others take as bendConstruction; the geometry must be made by a Create call or exist already
 * before a Get call can find it.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateBendConstruction(EntryHandle& handle, int joint, ResultType& result);
int BendConstructionCreateInnerGeometry(EntryHandle& handle, int bendConstruction, ResultType& result);
int BendConstructionGetInnerGeometry(EntryHandle& handle, int bendConstruction, ResultType& result);
int BendConstructionGetConnector(EntryHandle& handle, int bendConstruction, ResultType& result);
int BendConstructionCreateOuterGeometry(EntryHandle& handle, int bendConstruction, ResultType& result);
int BendConstructionGetOuterGeometry(EntryHandle& handle, int bendConstruction, ResultType& result);

}  // namespace VOVERAD019::Implementation
