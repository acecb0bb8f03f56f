#pragma once

// Checks of bodies and what belongs to them, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Of the interaction: faces and bodies are not.
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryTagIsKnown{46};
inline constexpr SlotA<void(Interface&, int tag, int mustBeZero, ResultType&)> QueryTagIsFace{68};
inline constexpr SlotA<void(Interface&, const Array<int>& tags, int mustBeZero, ResultType&)> QueryTagsAreFaces{67};
inline constexpr SlotA<void(Interface&, const Array<int>& tags, int unread, ResultType&)> QueryEntitiesAreOfOneKind{
    101};

// The owner is a body, a part or an instance.
inline constexpr SlotA<void(Interface&, int entity, int owner, ResultType&)> QueryEntityBelongsToOwner{75};

inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryEntityHandleIsValid{51};
inline constexpr SlotA<void(Interface&, int body, int mustBeZero, ResultType&)> QueryBodyIsUnseen{45};
inline constexpr SlotA<void(Interface&, int body, int object, ResultType&)> QueryBodyIsNotConstruction{63};
inline constexpr SlotA<void(Interface&, int body, int identifier, int mustBeZero, ResultType&)>
    QueryBodyAndIdentifierAreValid{52};
inline constexpr SlotA<void(Interface&, const Array<int>& flags, int length, ResultType&)> QueryFlagsAreBoolean{28};

// Parts, profiles and sketches.

// For `CreatePart`.
inline constexpr SlotA<void(Interface&, const Array<int>& tags, ResultType&)> QueryBodiesProfilesAndSketchesAreFree{79};

// For `CreateProfile`.
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, const double* position, const double* normal,
                            const double* xDirection, ResultType&)>
    QueryProfileDataIsValid{133};

inline constexpr SlotA<void(Interface&, const Array<int>& bodies, ResultType&)> QueryBodiesAreBareWires{85};
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, ResultType&)> QueryWireBodiesAreBare{112};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryBodyOrPartHasNoProfiles{87};

// For `DeleteProfileEdges`.
inline constexpr SlotA<void(Interface&, const Array<int>& edges, int unread, ResultType&)>
    QueryProfileEdgesCanBeDeleted{90};

// For `CreateDimension`.
inline constexpr SlotA<void(Interface&, const DimensionDefinition& definition, ResultType&)>
    QueryDimensionDefinitionIsValid{157};

// For `FindGeometricCloneFeatures` and its form for assemblies. One body only.
inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<int>& bodies, int options, ResultType&)>
    QueryFacesAndBodyAreValid{106};
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, const Array<Double4x4>& transforms,
                            const Array<TagIndexPair>& faceAndBodyIndex, const Array<int>& bodyIndices, int options,
                            ResultType&)>
    QueryBodyPlacementsAreValid{114};

}  // namespace QOR::slot
