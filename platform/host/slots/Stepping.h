#pragma once

// What a step gives to the staged edit, and what the edit answers. Every step counts from where the edit started, not
// from the step before, and changes nothing until `OperationUpdate`. NoOperation when an edit of another kind is
// staged, NotConfigured and NotStarted when it is not that far.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Where the mouse is now.
inline constexpr MainSlot<void(EntryHandle&, const double* position, ResultType&)> OperationStepDragLinear{159};
inline constexpr MainSlot<void(EntryHandle&, const double* position, ResultType&)> OperationStepDragPlanar{163};

// The whole angle, in radians.
inline constexpr MainSlot<void(EntryHandle&, double angle, ResultType&)> OperationStepDragRotate{165};

// From the start to where the selection is to be.
inline constexpr MainSlot<void(EntryHandle&, const double (*transform)[4], ResultType&)> OperationStepDragByTransform{
    161};

// RadiusCrossesZero for 0 and for the other side.
inline constexpr MainSlot<void(EntryHandle&, double newRadius, ResultType&)> OperationStepDragBlendRadius{70};

// One distance, or the same for each face: different ones are refused with NotFound. Positive is out of the material.
inline constexpr MainSlot<void(EntryHandle&, Array<double>& offsets, ResultType&)> OperationStepDragOffsetValues{74};

// The whole thickness, not the change.
inline constexpr MainSlot<void(EntryHandle&, double thickness, ResultType&)> OperationStepDragShellThickness{72};

// 1 is the size at the start.
inline constexpr MainSlot<void(EntryHandle&, double scale, ResultType&)> OperationStepDragScaleValue{883};

// One motion for each group.
inline constexpr MainSlot<void(EntryHandle&, const Array<RadiateMotion>& motions, ResultType&)>
    OperationStepDragRadiateValues{1023};

// One for each conic, between 0 and 1.
inline constexpr MainSlot<void(EntryHandle&, Array<double>& rhos, ResultType&)> OperationStepDragConicRho{984};

// A length, or an angle in radians. RadiusCrossesZero for a radius that is none.
inline constexpr MainSlot<void(EntryHandle&, int relation, double value, ResultType&)> OperationStepDragRelationValue{
    157};

// In radians.
inline constexpr MainSlot<void(EntryHandle&, int pattern, double spacing, ResultType&)>
    OperationStepDragCircularFacePatternSpacing{306};

inline constexpr MainSlot<void(EntryHandle&, int pattern, double spacing, ResultType&)>
    OperationStepDragRectangularFacePatternXSpacing{304};
inline constexpr MainSlot<void(EntryHandle&, int pattern, double spacing, ResultType&)>
    OperationStepDragRectangularFacePatternYSpacing{305};

// What the solver knows, after the configure and after each update.

inline constexpr SlotB<bool(EntryHandle&, ResultType&)> OperationGetSolveStatusAvailable{6};

// Of an entity it tells whether it can move: this is how to see what follows a drag before it starts. That is
// Unknown of what the edit does not reach, and also of fillets and chamfers that only go with the faces on which they
// rest: `IdentifyBlends` and `IdentifyChamfers` tell which depend on those that can move. Of a relation, class, pattern
// or rule it tells whether it holds. 0 asks about the selection.
inline constexpr MainSlot<void(EntryHandle&, int entityOrObject, int unread, SolveInformation& information,
                               ResultType&)>
    OperationGetSolveInformation{598};

// What is staged.

// The relations, classes and patterns that it is about, and then its faces; the answer counts the objects. Appends.
inline constexpr MainSlot<int(EntryHandle&, Array<int>& entitiesAndObjects, ResultType&)> OperationGetObjects{284};

// Appends.
inline constexpr MainSlot<void(EntryHandle&, Array<int>& entities, ResultType&)> OperationGetEntities{885};

// The value of the last step: of a relation or pattern, of one of the faces, or with 0 of the edit itself. Of a wall
// that is how far a side goes; ask for a face to get the thickness.
inline constexpr MainSlot<double(EntryHandle&, int faceOrObject, ResultType&)> OperationGetDragValue{285};

inline constexpr MainSlot<double(EntryHandle&, ResultType&)> OperationGetDragScaleValue{884};

// The start of a drag, projected on its line or plane.
inline constexpr MainSlot<void(EntryHandle&, double* position, ResultType&)> OperationGetStagedPosition{290};

// The place of the last step, whatever the name says.
inline constexpr MainSlot<void(EntryHandle&, double* position, ResultType&)> OperationGetDragDirection{286};

// Of the last step.
inline constexpr MainSlot<void(EntryHandle&, double (*transform)[4], ResultType&)> OperationGetDragTransform{287};

// The line's direction, the plane's normal or the axis.
inline constexpr MainSlot<void(EntryHandle&, double* direction, ResultType&)> OperationGetDirection{288};

// A point of the plane or of the axis, or the centre of a scaling.
inline constexpr MainSlot<void(EntryHandle&, int unread, double* position, ResultType&)> OperationGetPosition{653};

// The normals of the two planes from which a planar drag is measured.
inline constexpr MainSlot<void(EntryHandle&, double* firstNormal, double* secondNormal, ResultType&)>
    OperationGetCurrentPlanarPoints{289};

// Whether both sides of the wall move.
inline constexpr MainSlot<bool(EntryHandle&, int unread, ResultType&)> OperationGetBothSides{654};

inline constexpr MainSlot<void(EntryHandle&, Array<int>& entities, Array<EntityChange>& changes, ResultType&)>
    OperationGetEntityChanges{1017};

// The options given with the edit at that place; 0 for none.
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> OperationGetOptions{758};

// What the last update did.

// The entities that moved, and those that could have. Only with configure algorithm 2.
inline constexpr MainSlot<void(EntryHandle&, Array<int>& moving, Array<int>& notFixed, ResultType&)>
    OperationGetSnapEntities{921};

// How groups of faces were changed, and by which way. NotStarted before the start.
inline constexpr MainSlot<void(EntryHandle&, UpdateInformation& information, ResultType&)>
    OperationGetUpdateInformation{877};

// How an occurrence has moved. The identity for patterns as made: their occurrences stay, and the faces in them change.
inline constexpr MainSlot<void(EntryHandle&, int unread, int pattern, int occurrenceIndex, Double4x4& transform,
                               ResultType&)>
    OperationGetPatternOccurrenceTransform{881};

// Changes below the thresholds, which a user may not have meant. Needs `SetSmallChangeReportingFlag` before the start.
inline constexpr MainSlot<void(EntryHandle&, const SmallChangeData& thresholds, int unread, SmallChangeReport& report,
                               ResultType&)>
    OperationGetSmallChangeReport{864};

}  // namespace QOR::slot
