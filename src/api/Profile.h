/*
 * Declares the calls for profiles, 3D sketches, wire bodies and the vertices between wires.
 * Options objects are made, filled and read through calls of their own and then passed by tag to
 * the operation that uses them. Results come back as tags, arrays or caller-supplied doubles, with
 * the outcome in the closing ResultType reference.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateProfile(EntryHandle& handle, const Array<int>& bodies, const double* position, const double* normal,
                  const double* xDirection, ResultType& result);
int ProfileGetBodies(EntryHandle& handle, int profile, Array<int>& tags, ResultType& result);
// Writes three doubles to each output that is not null.
void ProfileGetPlaneDefinition(EntryHandle& handle, int profile, double* position, double* normal, double* xDirection,
                               ResultType& result);
int CreateDeleteProfileEdgesOptions(EntryHandle& handle, ResultType& result);
void DeleteProfileEdgesOptionsSetHealAction(EntryHandle& handle, int options, int value, ResultType& result);
int DeleteProfileEdgesOptionsGetHealAction(EntryHandle& handle, int options, ResultType& result);
void DeleteProfileEdgesOptionsSetIncludeDependentBlends(EntryHandle& handle, int options, bool value,
                                                        ResultType& result);
bool DeleteProfileEdgesOptionsGetIncludeDependentBlends(EntryHandle& handle, int options, ResultType& result);
// Needs an existing options object, whereas CreateWireBodies below also works without one.
void DeleteProfileEdges(EntryHandle& handle, const Array<int>& profileEdges, int options, ResultType& result);
int CreateThreeDSketch(EntryHandle& handle, const Array<int>& bodies, ResultType& result);
int ThreeDSketchGetBodies(EntryHandle& handle, int sketch, Array<int>& tags, ResultType& result);
void CreateWireBodies(EntryHandle& handle, const Array<int>& edges, const Array<DoubleDoublePair>& intervals,
                      int options, Array<int>& bodies, Array<int>& newEdges, ResultType& result);
int CreateCreateWireBodiesOptions(EntryHandle& handle, ResultType& result);
void CreateWireBodiesOptionsSetConnectedEnds(EntryHandle& handle, int options, const Array<TagIndexPair>& first,
                                             const Array<TagIndexPair>& second, ResultType& result);
void CreateWireBodiesOptionsGetConnectedEnds(EntryHandle& handle, int options, Array<TagIndexPair>& first,
                                             Array<TagIndexPair>& second, ResultType& result);
void VertexSetMergeable(EntryHandle& handle, int vertex, bool mergeable, ResultType& result);
bool VertexIsMergeable(EntryHandle& handle, int vertex, ResultType& result);
// The definition treats the first tag as a vertex, the nested arrays as groups of edges, and the
// output as the resulting vertices.
void VertexSplitWireBody(EntryHandle& handle, int wireBody, const Array<Array<int>>& vertexGroups, int,
                         Array<int>& bodies, ResultType& result);
// The tags are used as vertices, and at least two are needed. The first is the one that the others
// are joined to.
void VertexKnitWireBodies(EntryHandle& handle, const Array<int>& bodies, int, ResultType& result);

}  // namespace VOVERAD019::Implementation
