#pragma once

#include <set>

#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ReferenceBase;
class RelationBindableObject;

using BindableObjects = std::set<const RelationBindableObject*, TaggedEntityPtrLessThan>;

// What is named as the support of one end of a relation must hang together with the end, and nothing else may hold the
// entities in between. Otherwise the code says what is wrong.
QOR::ResultType DoCheckConnectedObjects(const RelationBindableObject& relation, const ReferenceBase& end,
                                        const BindableObjects& objects, const std::set<int>& entities);

}  // namespace VOVERAD019
