/*
 * Declares checks that tell whether references, patterns, mirror pairs or groups of structures are
 * fit as input. Each hands back its answer through result, its last parameter. The two checks of a
 * single occurrence also update patternBody and classes, which carry what is known from one call
 * to the next. Those that take all occurrences at once need no such state.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryPatternHasEntityMembers(Interface& iface, int pattern, ResultType& result);
// Start with a null body and no classes, then pass both on unchanged for the next occurrence.
void QueryOccurrenceReferencesAreValid(Interface& iface, const Array<int>& references, int& patternBody,
                                       Array<int>& classes, bool allowAllZero, bool allowZero, ResultType& result);
// The reference must be 0 when count is 1 or less.
void QueryPatternAxisReferenceIsValid(Interface& iface, int count, int reference, int body, ResultType& result);
void QueryEditCircularFacePatternDataIsValid(Interface& iface, int pattern, const EditCircularFacePatternData&,
                                             int flag, ResultType& result);
void QueryEditRectangularFacePatternDataIsValid(Interface& iface, int pattern, const EditRectangularFacePatternData&,
                                                int flag, ResultType& result);
// Does nothing if result is already set, so clear it before the call. The angle matters only
// without equalSpacing.
void QueryPatternOccurrencesAreValid(Interface& iface, const Array<Array<int>>& occurrences, int count,
                                     bool equalSpacing, double angle, int axisReference, ResultType& result);
void QueryRectangularPatternInputIsValid(Interface& iface, const Array<Array<int>>& occurrences, int xCount, int yCount,
                                         int, int, int xDirectionReference, int yDirectionReference,
                                         ResultType& result);
void QueryStructureBehaviourIsValid(Interface& iface, int structureObject, int otherObject,
                                    StructureObjectBehaviourType, ResultType& result);
void QueryMirrorPairsAreValid(Interface& iface, int planeReference, const Array<int>& a, const Array<int>& b,
                              ResultType& result);
void QueryStructureGroupsAreValid(Interface& iface, const Array<Array<int>>& groups, ResultType& result);
void QueryProfileOccurrenceReferencesAreValid(Interface& iface, const Array<int>& references, int& patternBody,
                                              Array<int>& classes, bool allowAllZero, bool allowZero,
                                              ResultType& result);

}  // namespace VOVERAD019::Implementation
