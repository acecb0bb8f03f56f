/*
 * Declares the calls through which a host lays out, lists, queries and edits face patterns of
 * three kinds: user-defined, rectangular and circular. Patterns, faces and occurrences cross this
 * interface as plain integers, so the caller receives no object that it would have to own. A
 * layout or create call returns an integer for the new pattern, and the getters and edits take
 * that pattern back as their second argument. Apart from the two behaviour calls and
 * RectangularPatternGetYStaggerType, each function reports through a ResultType reference at the
 * end of its parameters.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int FacePatternGetOccurrenceCount(EntryHandle& handle, int pattern, ResultType& result);
void FacePatternGetOccurrence(EntryHandle& handle, int pattern, int occurrenceIndex, Array<int>& tags,
                              ResultType& result);
void FacePatternSetSpacingBehaviour(EntryHandle& handle, int pattern, FacePatternSpacingBehaviourType,
                                    ResultType& result);
bool FacePatternGetRigidOccurrences(EntryHandle& handle, int pattern, ResultType& result);
// Unlike the rectangular and circular layouts, which are described by counts, spacings and
// references, this one takes explicit 4x4 transforms.
int LayoutUserDefinedPattern(EntryHandle& handle, const Array<Array<int>>& occurrences,
                             const Array<Double4x4>& transforms, ResultType& result);
int GetUserDefinedPatternCount(EntryHandle& handle, ResultType& result);
int GetUserDefinedPattern(EntryHandle& handle, int index, ResultType& result);
void UserDefinedPatternRemoveOccurrence(EntryHandle& handle, int pattern, int occurrenceIndex, ResultType& result);
// The parameter type fixes four doubles to a row but not the number of rows, so the compiler
// cannot check the size of the caller's matrix. A double[4][4] converts to it.
void UserDefinedPatternTransformBetweenOccurrences(EntryHandle& handle, int pattern, int fromIndex, int toIndex,
                                                   double (*transform)[4], ResultType& result);
// The x and y arguments alternate within pairs of the same type, so swapping two of them still
// compiles. The direction references are integers, not vectors.
int LayoutRectangularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int xCount, int yCount,
                             double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                             ResultType& result);
int GetRectangularPatternCount(EntryHandle& handle, ResultType& result);
int GetRectangularPattern(EntryHandle& handle, int index, ResultType& result);
int RectangularPatternGetXCount(EntryHandle& handle, int pattern, ResultType& result);
int RectangularPatternGetYCount(EntryHandle& handle, int pattern, ResultType& result);
double RectangularPatternGetXSpacing(EntryHandle& handle, int pattern, ResultType& result);
double RectangularPatternGetYSpacing(EntryHandle& handle, int pattern, ResultType& result);
int RectangularPatternGetXDirection(EntryHandle& handle, int pattern, ResultType& result);
int RectangularPatternGetYDirection(EntryHandle& handle, int pattern, ResultType& result);
// There are two outcomes to look at: the returned UpdateStatus and the result reference.
UpdateStatus RectangularPatternEditXSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result);
UpdateStatus RectangularPatternEditYSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result);
// The spacing is an argument of the open form alone; the closed form below has no parameter for
// it.
int LayoutCircularPatternOpen(EntryHandle& handle, const Array<Array<int>>& occurrences, double angularSpacing,
                              int axisReference, ResultType& result);
int LayoutCircularPatternClosed(EntryHandle& handle, const Array<Array<int>>& occurrences, int axisReference,
                                ResultType& result);
int GetCircularPatternCount(EntryHandle& handle, ResultType& result);
int GetCircularPattern(EntryHandle& handle, int index, ResultType& result);
double CircularPatternGetSpacing(EntryHandle& handle, int pattern, ResultType& result);
int CircularPatternGetAxis(EntryHandle& handle, int pattern, ResultType& result);
bool CircularPatternGetIsClosed(EntryHandle& handle, int pattern, ResultType& result);
UpdateStatus CircularPatternEditSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result);
void RectangularPatternSetYStaggerType(EntryHandle& handle, int pattern, StaggerType, ResultType& result);
// With no result parameter, the returned StaggerType is all that the caller gets back.
StaggerType RectangularPatternGetYStaggerType(EntryHandle& handle, int pattern);
void RectangularPatternSetYStaggerDimensionValue(EntryHandle& handle, int pattern, double value, ResultType& result);
double RectangularPatternGetYStaggerDimensionValue(EntryHandle& handle, int pattern, ResultType& result);
void FacePatternGetOccurrenceTransform(EntryHandle& handle, int pattern, int fromIndex, int toIndex,
                                       double (*transform)[4], ResultType& result);
void FacePatternGetFacesOfOccurrence(EntryHandle& handle, int pattern, int occurrenceIndex, Array<int>& faces,
                                     Array<int>& facesOfType1, ResultType& result);
// The setter and the getter below share one data type, so a caller can read the behaviour, change
// a field and write it back.
void RectangularPatternSetBehaviour(EntryHandle& handle, int pattern, const RectangularFacePatternBehaviourData&);
void RectangularPatternGetBehaviour(EntryHandle& handle, int pattern, RectangularFacePatternBehaviourData&);
int CreateRectangularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int xCount, int yCount,
                             double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                             ResultType& result);
// Gives in one call the six values that the separate X and Y getters for count, spacing and
// direction return one by one.
void RectangularPatternGetParameters(EntryHandle& handle, int pattern, int& xCount, int& yCount, double& xSpacing,
                                     double& ySpacing, int& xDirectionReference, int& yDirectionReference,
                                     ResultType& result);
// The closed flag selects what the two circular layout calls express by name. The int, bool and
// double arguments convert into each other implicitly, so a wrong order compiles without an error.
int CreateCircularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int, bool closed, double angle,
                          int axisReference, ResultType& result);
void CircularPatternGetValues(EntryHandle& handle, int pattern, int& count, bool& closed, double& spacing,
                              int& axisReference, ResultType& result);

}  // namespace VOVERAD019::Implementation
