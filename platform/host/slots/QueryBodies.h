#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const Array<int>& tags, int length, ResultType&)> QueryFlagsAreBoolean{28};
inline constexpr SlotA<void(Interface&, int body, int flag, ResultType&)> QueryBodyIsUnseen{45};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryTagIsKnown{46};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryEntityHandleIsValid{51};
inline constexpr SlotA<void(Interface&, int body, int identifier, int flag, ResultType&)>
    QueryBodyAndIdentifierAreValid{52};
inline constexpr SlotA<void(Interface&, int body, int object, ResultType&)> QueryBodyIsNotConstruction{63};
inline constexpr SlotA<void(Interface&, const Array<int>& tags, int flag, ResultType&)> QueryTagsAreFaces{67};
inline constexpr SlotA<void(Interface&, int tag, int flag, ResultType&)> QueryTagIsFace{68};
inline constexpr SlotA<void(Interface&, int entity, int owner, ResultType&)> QueryEntityBelongsToOwner{75};
inline constexpr SlotA<void(Interface&, const Array<int>& tags, ResultType&)> QueryBodiesProfilesAndSketchesAreFree{79};
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, ResultType&)> QueryBodiesAreBareWires{85};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryBodyOrPartHasNoProfiles{87};
inline constexpr SlotA<void(Interface&, const Array<int>& edges, int, ResultType&)> QueryProfileEdgesCanBeDeleted{90};
inline constexpr SlotA<void(Interface&, const Array<int>& tags, int, ResultType&)> QueryEntitiesAreOfOneKind{101};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<int>& bodies, int options, ResultType&)>
    QueryFacesAndBodyAreValid{106};
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, ResultType&)> QueryWireBodiesAreBare{112};
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, const Array<Double4x4>&,
                            const Array<TagIndexPair>& faceAndBodyIndex, const Array<int>& bodyIndices, int options,
                            ResultType&)>
    QueryBodyPlacementsAreValid{114};
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, const double* position, const double* normal,
                            const double* xDirection, ResultType&)>
    QueryProfileDataIsValid{133};
inline constexpr SlotA<void(Interface&, const DimensionDefinition&, ResultType&)> QueryDimensionDefinitionIsValid{157};

}  // namespace QOR::slot
