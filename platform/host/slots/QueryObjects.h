/*
 * Sorts tags before a call takes them: whether they exist, which type they have, what geometry
 * lies behind a reference, and whether whole lists fit. Marks, entities, references and other
 * objects all travel as plain int, so the compiler cannot tell one kind from another and the
 * answer comes at run time, through the ResultType passed last. The numbers in braces are a series
 * apart from those of MainSlot: 8 is `QueryReferencesArePlanes` here, while MainSlot 8 is
 * `CreateReference`.
 */
#pragma once

// Checks of what tags stand for, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, int mark, ResultType&)> QueryMarkExists{11};
inline constexpr SlotA<void(Interface&, int tracking, ResultType&)> QueryTrackingDataExists{19};
inline constexpr SlotA<void(Interface&, int unread, ResultType&)> QueryInteractionExists{128};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryTagIsObject{4};
// The type goes first, then the tag. Both are int, so the wrong order compiles and asks about
// another object.
inline constexpr SlotA<void(Interface&, int type, int tag, ResultType&)> QueryObjectIsOfType{2};
// One result answers for the whole list. To learn which tag does not fit, ask for them one by one
// with `QueryObjectIsOfType`.
inline constexpr SlotA<void(Interface&, int type, const Array<int>& tags, ResultType&)> QueryObjectsAreOfType{3};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryTagIsInteractionOrObject{6};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryTagIsEntityOrObject{127};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryTagIsEntityOrLoop{143};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryObjectIsReferenceOrStructure{97};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryObjectIsPatternOrMirror{108};
// A function type carries no default arguments, so the two unread ints still need a value in a
// call.
inline constexpr SlotA<void(Interface&, int tag, int unread, int unread2, ResultType&)>
    QueryObjectIsRelationOrEquivalenceClass{146};

// For `OperationGetSolveInformation`. Refuses entities with configure algorithm 1, though the call answers for them.
inline constexpr SlotA<void(Interface&, int tag, int mustBeZero, ResultType&)> QueryTagIsConstraintObjectOrEntity{48};

inline constexpr SlotA<void(Interface&, const Array<int>& references, ResultType&)> QueryReferencesArePlanes{8};
inline constexpr SlotA<void(Interface&, int reference, ResultType&)> QueryReferenceIsPlane{18};
// Shares its signature with `QueryReferencesArePlanes`: 56 and 8 are what keeps the two questions
// apart.
inline constexpr SlotA<void(Interface&, const Array<int>& references, ResultType&)> QueryReferencesArePlanar{56};
inline constexpr SlotA<void(Interface&, const Array<int>& references, ResultType&)>
    QueryReferencesHaveSupportedGeometry{10};

inline constexpr SlotA<void(Interface&, int entity, ResultType&)> QueryEntityIsEdgeOrFace{65};
inline constexpr SlotA<void(Interface&, const Array<int>& entities, ResultType&)> QueryEntitiesAreEdgesOrFaces{64};
inline constexpr SlotA<void(Interface&, const Array<int>& tags, ResultType&)> QueryTagsAreGeometries{29};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryEntityIsTopologyGeometryOrRigidRelation{119};
// Here the type follows the entities, the other way round than in `QueryObjectsAreOfType`.
inline constexpr SlotA<void(Interface&, const Array<int>& entities, int type, int identifier, int mustBeZero,
                            ResultType&)>
    QueryEntityHandleDataIsValid{50};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& groups, ResultType&)> QueryEntityGroupsAreValid{81};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& first, const Array<Array<int>>& second, ResultType&)>
    QueryEntityListPairsAreValid{21};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& lists, ResultType&)> QueryTagListsAreDistinct{32};
inline constexpr SlotA<void(Interface&, int value, ResultType&)> QueryValueIsSupported{42};
// Takes a pointer, where `QueryValueIsSupported` takes the int itself. Give the address of a
// variable: a literal 0 converts to a null pointer, not to the address of a zero.
inline constexpr SlotA<void(Interface&, const int* value, ResultType&)> QueryValueIsZero{105};

}  // namespace QOR::slot
