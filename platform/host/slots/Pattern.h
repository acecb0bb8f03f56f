#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> FacePatternGetOccurrenceCount{247};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int occurrenceIndex, Array<int>& tags, ResultType&)>
    FacePatternGetOccurrence{248};
inline constexpr MainSlot<void(EntryHandle&, int pattern, FacePatternSpacingBehaviourType, ResultType&)>
    FacePatternSetSpacingBehaviour{249};
inline constexpr MainSlot<bool(EntryHandle&, int pattern, ResultType&)> FacePatternGetRigidOccurrences{250};
// `transforms`: k-1 for occurrence k.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, const Array<Double4x4>& transforms,
                              ResultType&)>
    LayoutUserDefinedPattern{251};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetUserDefinedPatternCount{252};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetUserDefinedPattern{253};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int occurrenceIndex, ResultType&)>
    UserDefinedPatternRemoveOccurrence{254};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int fromIndex, int toIndex, double (*transform)[4],
                               ResultType&)>
    UserDefinedPatternTransformBetweenOccurrences{255};
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int xCount, int yCount,
                              double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                              ResultType&)>
    LayoutRectangularPattern{256};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetRectangularPatternCount{257};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetRectangularPattern{258};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetXCount{259};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYCount{260};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetXSpacing{261};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYSpacing{262};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetXDirection{263};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYDirection{264};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, int pattern, double spacing, ResultType&)>
    RectangularPatternEditXSpacing{265};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, int pattern, double spacing, ResultType&)>
    RectangularPatternEditYSpacing{266};
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, double angularSpacing,
                              int axisReference, ResultType&)>
    LayoutCircularPatternOpen{267};
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int axisReference, ResultType&)>
    LayoutCircularPatternClosed{268};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetCircularPatternCount{269};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetCircularPattern{270};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> CircularPatternGetSpacing{271};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> CircularPatternGetAxis{272};
inline constexpr MainSlot<bool(EntryHandle&, int pattern, ResultType&)> CircularPatternGetIsClosed{273};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, int pattern, double spacing, ResultType&)>
    CircularPatternEditSpacing{274};
inline constexpr MainSlot<void(EntryHandle&, int pattern, StaggerType, ResultType&)> RectangularPatternSetYStaggerType{
    391};
inline constexpr MainSlot<StaggerType(EntryHandle&, int pattern)> RectangularPatternGetYStaggerType{392};
inline constexpr MainSlot<void(EntryHandle&, int pattern, double value, ResultType&)>
    RectangularPatternSetYStaggerDimensionValue{393};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYStaggerDimensionValue{
    394};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int fromIndex, int toIndex, double (*transform)[4],
                               ResultType&)>
    FacePatternGetOccurrenceTransform{652};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int occurrenceIndex, Array<int>& faces,
                               Array<int>& facesOfType1, ResultType&)>
    FacePatternGetFacesOfOccurrence{742};
inline constexpr MainSlot<void(EntryHandle&, int pattern, const RectangularFacePatternBehaviourData&)>
    RectangularPatternSetBehaviour{761};
inline constexpr MainSlot<void(EntryHandle&, int pattern, RectangularFacePatternBehaviourData&)>
    RectangularPatternGetBehaviour{762};
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int xCount, int yCount,
                              double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                              ResultType&)>
    CreateRectangularPattern{842};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int& xCount, int& yCount, double& xSpacing, double& ySpacing,
                               int& xDirectionReference, int& yDirectionReference, ResultType&)>
    RectangularPatternGetParameters{843};
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int, bool closed, double angle,
                              int axisReference, ResultType&)>
    CreateCircularPattern{844};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int& count, bool& closed, double& spacing, int& axisReference,
                               ResultType&)>
    CircularPatternGetValues{845};

}  // namespace QOR::slot
