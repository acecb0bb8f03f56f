#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, int pattern, ResultType&)> QueryPatternHasEntityMembers{5};
inline constexpr SlotA<void(Interface&, const Array<int>& references, int& patternBody, Array<int>& classes,
                            bool allowAllZero, bool allowZero, ResultType&)>
    QueryOccurrenceReferencesAreValid{16};
inline constexpr SlotA<void(Interface&, int count, int reference, int body, ResultType&)>
    QueryPatternAxisReferenceIsValid{17};
inline constexpr SlotA<void(Interface&, int pattern, const EditCircularFacePatternData&, int flag, ResultType&)>
    QueryEditCircularFacePatternDataIsValid{73};
inline constexpr SlotA<void(Interface&, int pattern, const EditRectangularFacePatternData&, int flag, ResultType&)>
    QueryEditRectangularFacePatternDataIsValid{74};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& occurrences, int count, bool equalSpacing,
                            double angle, int axisReference, ResultType&)>
    QueryPatternOccurrencesAreValid{95};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& occurrences, int xCount, int yCount, double, double,
                            int xDirectionReference, int yDirectionReference, ResultType&)>
    QueryRectangularPatternInputIsValid{96};
inline constexpr SlotA<void(Interface&, int structureObject, int otherObject, StructureObjectBehaviourType,
                            ResultType&)>
    QueryStructureBehaviourIsValid{107};
inline constexpr SlotA<void(Interface&, int planeReference, const Array<int>& a, const Array<int>& b, ResultType&)>
    QueryMirrorPairsAreValid{113};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& groups, ResultType&)> QueryStructureGroupsAreValid{
    117};
inline constexpr SlotA<void(Interface&, const Array<int>& references, int& patternBody, Array<int>& classes,
                            bool allowAllZero, bool allowZero, ResultType&)>
    QueryProfileOccurrenceReferencesAreValid{137};

}  // namespace QOR::slot
