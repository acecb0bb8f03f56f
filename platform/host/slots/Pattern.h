#pragma once

// Features that repeat, so that an edit of one occurrence is an edit of all. Occurrences are lists of references to
// faces, drawn edges or free geometry, in the same order in each, with 0 for what one does not have; the first is the
// seed, and an empty list stands for a missing occurrence. Layouts describe what is there: they make and move nothing,
// and are Failed when the occurrences do not stand where the spacing says. A grid whose every second column is shifted
// is taken: say so by `RectangularPatternSetYStaggerType`, or that column stays behind in staged edits.
//
// Staged edits change all occurrences; one whose faces get a shape that the others cannot take leaves the pattern. Of
// the edits in one call `OffsetFaces` and `EditBlendRadius` do the same. `Taper`, `ReplaceFaces` and a staged scaling
// change only the faces named, and their occurrence leaves the pattern when that is edited again. Where all occurrences
// are scaled together, so is the spacing. `EditChamfers` changes only the chamfers named, too.
//
// As made, a pattern keeps its spacing, and a circle its axis where it is: moving all its holes, or the boss that they
// go round, is refused. So is turning the plate in which a grid lies, unless a free line shows its direction, which
// then stays as it is. `StructureObjectSetBehaviour` (Structure.h) with `StructureObjectBehaviourTypeAllRigid` lets all
// of it move as one.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Row by row: x runs first. Spacings count either way along the two direction references; one along which there is a
// single occurrence is 0. `QueryRectangularPatternInputIsValid` checks the rest of the input.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int xCount, int yCount,
                              double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                              ResultType&)>
    LayoutRectangularPattern{256};

// The spacing in radians, either way about the axis. `QueryPatternOccurrencesAreValid` checks the input.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, double angularSpacing,
                              int axisReference, ResultType&)>
    LayoutCircularPatternOpen{267};

// Evenly round the whole circle.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int axisReference, ResultType&)>
    LayoutCircularPatternClosed{268};

// The transform k - 1 takes the seed to occurrence k.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, const Array<Double4x4>& transforms,
                              ResultType&)>
    LayoutUserDefinedPattern{251};

// The same in another form.

inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int xCount, int yCount,
                              double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                              ResultType&)>
    CreateRectangularPattern{842};

// `angle` is the spacing of an open one.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& occurrences, int unread, bool closed, double angle,
                              int axisReference, ResultType&)>
    CreateCircularPattern{844};

// At once. To drag a spacing or to change counts, stage an edit: see Staging.h. Either way the first occurrence stays,
// unless a relation holds another one.

inline constexpr MainSlot<UpdateStatus(EntryHandle&, int pattern, double spacing, ResultType&)>
    RectangularPatternEditXSpacing{265};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, int pattern, double spacing, ResultType&)>
    RectangularPatternEditYSpacing{266};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, int pattern, double spacing, ResultType&)>
    CircularPatternEditSpacing{274};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetRectangularPatternCount{257};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetRectangularPattern{258};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetCircularPatternCount{269};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetCircularPattern{270};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetUserDefinedPatternCount{252};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetUserDefinedPattern{253};

inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> FacePatternGetOccurrenceCount{247};

// Appends.
inline constexpr MainSlot<void(EntryHandle&, int pattern, int occurrenceIndex, Array<int>& references, ResultType&)>
    FacePatternGetOccurrence{248};

// The second list repeats those that only join the occurrence to what lies around it.
inline constexpr MainSlot<void(EntryHandle&, int pattern, int occurrenceIndex, Array<int>& references,
                               Array<int>& boundaryBlends, ResultType&)>
    FacePatternGetFacesOfOccurrence{742};

// Without the shift of a staggered column.
inline constexpr MainSlot<void(EntryHandle&, int pattern, int fromIndex, int toIndex, double (*transform)[4],
                               ResultType&)>
    FacePatternGetOccurrenceTransform{652};

// Whether staged edits may change the spacing, be it that they drag it or an occurrence. Fixed at first. While it may
// change the occurrences keep their shape: to make their holes wider is refused.
inline constexpr MainSlot<bool(EntryHandle&, int pattern, ResultType&)> FacePatternGetRigidOccurrences{250};
inline constexpr MainSlot<void(EntryHandle&, int pattern, FacePatternSpacingBehaviourType behaviour, ResultType&)>
    FacePatternSetSpacingBehaviour{249};

inline constexpr MainSlot<void(EntryHandle&, int pattern, int& xCount, int& yCount, double& xSpacing, double& ySpacing,
                               int& xDirectionReference, int& yDirectionReference, ResultType&)>
    RectangularPatternGetParameters{843};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetXCount{259};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYCount{260};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetXSpacing{261};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYSpacing{262};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetXDirection{263};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYDirection{264};
inline constexpr MainSlot<void(EntryHandle&, int pattern, const RectangularFacePatternBehaviourData& behaviour)>
    RectangularPatternSetBehaviour{761};
inline constexpr MainSlot<void(EntryHandle&, int pattern, RectangularFacePatternBehaviourData& behaviour)>
    RectangularPatternGetBehaviour{762};

// Every second column is shifted along y, by half a spacing or by the value.
inline constexpr MainSlot<void(EntryHandle&, int pattern, StaggerType type, ResultType&)>
    RectangularPatternSetYStaggerType{391};
inline constexpr MainSlot<StaggerType(EntryHandle&, int pattern)> RectangularPatternGetYStaggerType{392};

inline constexpr MainSlot<void(EntryHandle&, int pattern, double value, ResultType&)>
    RectangularPatternSetYStaggerDimensionValue{393};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> RectangularPatternGetYStaggerDimensionValue{
    394};

inline constexpr MainSlot<void(EntryHandle&, int pattern, int& count, bool& closed, double& spacing, int& axisReference,
                               ResultType&)>
    CircularPatternGetValues{845};
inline constexpr MainSlot<double(EntryHandle&, int pattern, ResultType&)> CircularPatternGetSpacing{271};
inline constexpr MainSlot<int(EntryHandle&, int pattern, ResultType&)> CircularPatternGetAxis{272};
inline constexpr MainSlot<bool(EntryHandle&, int pattern, ResultType&)> CircularPatternGetIsClosed{273};

inline constexpr MainSlot<void(EntryHandle&, int pattern, int fromIndex, int toIndex, double (*transform)[4],
                               ResultType&)>
    UserDefinedPatternTransformBetweenOccurrences{255};
inline constexpr MainSlot<void(EntryHandle&, int pattern, int occurrenceIndex, ResultType&)>
    UserDefinedPatternRemoveOccurrence{254};

}  // namespace QOR::slot
