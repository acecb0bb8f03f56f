/*
 * Declares read-only questions about a single entity, face or relation.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

ReferenceBehaviour EntityGetBehaviour(EntryHandle& handle, int entity, ResultType& result);
// Accepts either kind of tag, and null for transform if only the answer whether it moved is
// wanted.
bool SolutionGetEntityTransform(EntryHandle& handle, int entityOrRelation, double (*transform)[4], ResultType& result);
void TopolGetFeatures(EntryHandle& handle, int topology, Array<int>& tags, ResultType& result);
void EntityGetDependentFeatures(EntryHandle& handle, int entity, Array<int>& tags, ResultType& result);
bool FaceIsThicknessFace(EntryHandle& handle, int face, ResultType& result);
bool FaceIsLayerFace(EntryHandle& handle, int face, ResultType& result);

}  // namespace VOVERAD019::Implementation
