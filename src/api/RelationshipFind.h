#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void FindGeometricRelations(EntryHandle& handle, const Array<Array<int>>& seeds, const Array<Array<int>>& targets,
                            ResultType& result);
int GetFoundRelations(EntryHandle& handle, Array<int>* tags, ResultType& result);
int GetFoundRelationLevel(EntryHandle& handle, int object, ResultType& result);
void ClearFoundRelationships(EntryHandle& handle, bool keep, ResultType& result);
void FindShellSideFaces(EntryHandle& handle, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                        ResultType& result);
bool FindFaceOffsetFaces(EntryHandle& handle, int face, Array<int>& side1, Array<int>& side2, double* thickness,
                         ResultType& result);
bool FindOffsetFaces(EntryHandle& handle, int face, Array<int>& side1, Array<int>& side2, double& thickness,
                     OffsetDominanceType* dominance, ResultType& result);
bool FindGeometricRelationsFromEntity(EntryHandle& handle, int entity, int instance, long long unread,
                                      ResultType& result);
int FindOffsetFacesClusters(EntryHandle& handle, int face, int kernelTag, Array<OffsetClusterData>* clusters,
                            ResultType& result);

}  // namespace VOVERAD019::Implementation
