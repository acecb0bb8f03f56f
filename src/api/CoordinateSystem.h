#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateCoordinateSystem(EntryHandle& handle, int entity, ResultType& result);
int EntityGetCoordinateSystem(EntryHandle& handle, int entity, ResultType& result);
int CoordinateSystemGetType(EntryHandle& handle, int csys, ResultType& result);
int CoordinateSystemGetCoordinateSystemEntity(EntryHandle& handle, int csys, ResultType& result);
int CoordinateSystemSetOrigin(EntryHandle& handle, int csys, const Position& position, ResultType& result);
int CoordinateSystemGetOrigin(EntryHandle& handle, int csys, ResultType& result);
void CoordinateSystemSetAxisDirections(EntryHandle& handle, int csys, const Direction* x, const Direction* y,
                                       const Direction* z, ResultType& result);
int CoordinateSystemGetXAxis(EntryHandle& handle, int csys, ResultType& result);
int CoordinateSystemGetYAxis(EntryHandle& handle, int csys, ResultType& result);
int CoordinateSystemGetZAxis(EntryHandle& handle, int csys, ResultType& result);
void CoordinateSystemUnset(EntryHandle& handle, int csys, ResultType& result);
void CoordinateSystemSetConstrainingType(EntryHandle& handle, int csys, CoordinateSystemConstrainingType,
                                         ResultType& result);
CoordinateSystemConstrainingType CoordinateSystemGetConstrainingType(EntryHandle& handle, int csys, ResultType& result);
int EntityGetCoordinateSystemAttribute(EntryHandle& handle, int entity, ResultType& result);
void CoordinateSystemSetAuxiliaryBodyInstance(EntryHandle& handle, int csys, int firstInstance, int secondInstance,
                                              ResultType& result);
void CoordinateSystemGetAuxiliaryBodyInstance(EntryHandle& handle, int csys, int& firstInstance, int& secondInstance,
                                              ResultType& result);
int CreateCoplaxisPlane(EntryHandle& handle, const Array<int>& references, const double* position,
                        const double* direction, ResultType& result);
int CoplaxisGetPlaneReference(EntryHandle& handle, int coplaxisPlane, ResultType& result);
int CoplaxisGetDirectionReferences(EntryHandle& handle, int coplaxisPlane, Array<int>& references, ResultType& result);
void CoordinateSystemSetAuxiliaryBody(EntryHandle& handle, int csys, int body, ResultType& result);
int CoordinateSystemGetAuxiliaryBody(EntryHandle& handle, int csys, ResultType& result);

}  // namespace VOVERAD019::Implementation
