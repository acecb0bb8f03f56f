#pragma once

// Checks of patterns and structures, before a call gets them. Each answers with its result alone. Axes, directions and
// mirror planes pass when they are lines and planes that lie on the body; layouts take faces and free ones, too.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const Array<Array<int>>& occurrences, int xCount, int yCount, double xSpacing,
                            double ySpacing, int xDirectionReference, int yDirectionReference, ResultType&)>
    QueryRectangularPatternInputIsValid{96};

// For circular ones.
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& occurrences, int count, bool equalSpacing,
                            double angle, int axisReference, ResultType&)>
    QueryPatternOccurrencesAreValid{95};

inline constexpr SlotA<void(Interface&, int count, int reference, int body, ResultType&)>
    QueryPatternAxisReferenceIsValid{17};

// One occurrence after the other: `patternBody` and `classes` carry on what all have in common.
inline constexpr SlotA<void(Interface&, const Array<int>& references, int& patternBody, Array<int>& classes,
                            bool allowAllZero, bool allowZero, ResultType&)>
    QueryOccurrenceReferencesAreValid{16};
inline constexpr SlotA<void(Interface&, const Array<int>& references, int& patternBody, Array<int>& classes,
                            bool allowAllZero, bool allowZero, ResultType&)>
    QueryProfileOccurrenceReferencesAreValid{137};

inline constexpr SlotA<void(Interface&, int pattern, ResultType&)> QueryPatternHasEntityMembers{5};
inline constexpr SlotA<void(Interface&, int pattern, const EditCircularFacePatternData& data, int mustBeZero,
                            ResultType&)>
    QueryEditCircularFacePatternDataIsValid{73};
inline constexpr SlotA<void(Interface&, int pattern, const EditRectangularFacePatternData& data, int mustBeZero,
                            ResultType&)>
    QueryEditRectangularFacePatternDataIsValid{74};
inline constexpr SlotA<void(Interface&, int planeReference, const Array<int>& side1, const Array<int>& side2,
                            ResultType&)>
    QueryMirrorPairsAreValid{113};
inline constexpr SlotA<void(Interface&, int structureObject, int otherObject, StructureObjectBehaviourType behaviour,
                            ResultType&)>
    QueryStructureBehaviourIsValid{107};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& groups, ResultType&)> QueryStructureGroupsAreValid{
    117};

}  // namespace QOR::slot
