#pragma once

#include <iosfwd>

#include "host/Enums.h"

namespace QOR {

// What a call answers through its last argument: what is wrong, and what the host can do. A call that refuses changes
// nothing, unless it says so. The numbers bind. Some stand for two things: the name is that of the commoner one.
// Numbers without a name come out of single checks.
QOR_ENUM(ResultType, ResultTypeSuccess = 0,  // the answer holds
         ResultTypeNotFound = 1,             // a tag names nothing of the kind wanted, or the input does not fit
         ResultTypeNotAllowed = 4,           // not in this state, or not with these options
         ResultTypeFailed = 5,               // the edit could not be made, or a tag is wrong; the model is as before
         ResultTypeOperationStaged = 6,      // end the staged edit and clear it first
         ResultTypeRepeated = 49,            // something stands twice in a list
         ResultTypeGivenTwice = 69,          // the same
         ResultTypeCountsDiffer = 63,        // lists that go together differ in length
         ResultTypeOutOfRange = 65,          // an index or a value lies outside what there is
         ResultTypeConflict = 62,  // things that do not go together, such as references of a relation or two options
         ResultTypeAborted = 91,   // the host has stopped the call
         ResultTypeWarning = 56,   // done, but something is left over

         // Session
         ResultTypeNoPrecision = 9,              // set the kernel session's precision before the first interaction
         ResultTypeRollbackOff = 10,             // start the kernel session with rollback on
         ResultTypeVersionTooNew = 171,          // ask for a version that the unit knows
         ResultTypePartitionsDiffer = 155,       // entities of different kernel partitions, or of one in use
         ResultTypeStoredReferenceUnknown = 19,  // a reference in a file names no entity of the bodies

         // Selection
         ResultTypeNotSelectable = 14,    // it lies in another part than what is selected
         ResultTypeNothingSelected = 15,  // select what is to move first
         ResultTypeFaceFixed = 16,        // a Fixed relation holds the face: destroy it first
         ResultTypeFaceRadiusGiven = 17,  // a Radius relation gives the size: change its value instead
         ResultTypeGroupInvalid = 21,     // entities that are to move as one lie in different parts
         ResultTypeBlendConflict = 23,    // give all blends of one side of a wall, and none of the other

         // The way of an edit
         ResultTypeNoDirectDrag = 7,            // start the drag before its steps
         ResultTypeNoOperation = 29,            // stage an edit first, or another kind is staged
         ResultTypeAlreadyStaged = 33,          // one edit at a time: clear the other
         ResultTypeNotConfigured = 32,          // configure first
         ResultTypeAlreadyStarted = 30,         // end or abort first
         ResultTypeNotStarted = 31,             // start first
         ResultTypeNotUpdated = 147,            // only after an update
         ResultTypeNoSolveInformation = 88,     // the configure has not reached it, so it cannot move
         ResultTypeConfigureAttempted = 101,    // reset the configure first, or clear the edit
         ResultTypeNoConfigureAttempted = 122,  // configure first
         ResultTypePropagated = 121,            // reset the propagation first
         ResultTypeConfigureInProgress = 158,   // not during a preview

         // Configure and update
         ResultTypeGeometryNotSolvable = 94,  // no constraint can hold it: `SetUnsupportedGeometryChecking`
         ResultTypeMethodNotSupported = 97,   // the unit has no such way of updating
         ResultTypeRecreateCycle = 42,        // features depend on each other in a circle: `FeatureFindCycles` shows it
         ResultTypeRelationUnusable = 45,     // a callback has named a relation without a value, or in an edit
         ResultTypeObjectUnfit = 43,          // a callback has named something else than relations and rules
         ResultTypeConfiguredEntityDead = 46,      // a callback has left an entity of the edit without a successor
         ResultTypeConfiguredEntityLost = 48,      // an entity of the edit is gone: configure again
         ResultTypeTooManyIterations = 87,         // the update does not come to rest; a smaller step may
         ResultTypeSectionEdgesMissing = 93,       // a section has lost edges: generate it again
         ResultTypeCurvatureBroken = 119,          // the two configure algorithms would not agree
         ResultTypeRigidCallbacksMissing = 127,    // set the callbacks that remove and remake rigid features
         ResultTypeRigidFeatureNotRemoved = 128,   // the host's callback has left some of the feature
         ResultTypeExtensionCallbackFailed = 133,  // the host's callback for surfaces has refused
         ResultTypeReplacementRefused = 131,       // a surface from the host cannot take the old one's place
         ResultTypeReplacementPending = 132,       // surfaces still wait to be replaced
         ResultTypeFacesNotReplaced = 134,         // the surfaces from the host do not fit the body
         ResultTypeTopologyChanged = 130,          // the host's callback has changed the body
         ResultTypeOffsetImpure = 135,             // a face of the wall does not move with the others
         ResultTypeOffsetNotAnalytic = 136,        // a face of the wall has a shape that cannot be offset

         // Comparison
         ResultTypeObjectsDiffer = 26,  // the interactions hold different objects
         ResultTypeBodiesDiffer = 27,   // the objects are the same, the bodies are not

         // Features
         ResultTypeNoFeatureCallback = 38,      // set the callbacks for features of this kind
         ResultTypeFeatureCallbackFailed = 39,  // the host's callback has refused, or has given nothing
         ResultTypeFeatureNotPristine = 40,  // the feature is no longer as it was made: `FeatureIsPristine` tells where
         ResultTypeRigidFeatureNotRestored = 35,  // the tool body does not meet the faces around the feature
         ResultTypeNoToolBody = 58,               // the callback has to set a tool body first
         ResultTypeComplexFeatureInTheWay = 41,   // the faces belong to another feature
         ResultTypeTopologyExcluded = 47,         // faces of such a feature cannot be used here
         ResultTypeUndersInvalid = 50,            // the faces under a blend or feature are wrong or gone
         ResultTypeLabelUnknown = 51,             // the feature has no such label
         ResultTypeTooManyLabels = 53,            // more labels than the feature has been made with
         ResultTypeLabelCountWrong = 54,          // the tool has another number of labels than the feature
         ResultTypeSeveralBodies = 52,            // all must lie on one body
         ResultTypeSeveralParts = 146,            // all must lie in one part

         // Edits of bodies
         ResultTypeFaceChangeFailed = 36,  // the body cannot follow: neighbours do not meet the new faces
         ResultTypeNotHealed = 64,  // the gap that deleted faces leave cannot be closed: delete more of them, or cap it
         ResultTypeGapNotClosed = 66,             // the edges beside deleted ones do not meet
         ResultTypeEdgesNotDeleted = 67,          // nothing was deleted
         ResultTypeGeometryUnfit = 55,            // geometry of this kind, or in use elsewhere, cannot be taken
         ResultTypeNoSuchGeometry = 80,           // the entity has geometry of another kind
         ResultTypeSheetNotBare = 34,             // the sheet has references or relations: `MakeBodyBare`
         ResultTypeSurfaceInOtherPartition = 82,  // make the surface in the kernel partition of the face
         ResultTypeShellTypeUnknown = 28,         // set a type that `ShellType` names
         ResultTypeNotCoincident = 44,            // they do not lie on each other
         ResultTypeBlendCapUnfit = 89,  // a cap is for a face that is not among the blends, or would not end there
         ResultTypeChamferAlreadyLabelled = 137,  // the face has this label already

         // Ends of relations
         ResultTypeNotReached = 57,         // nothing leads from the relation to an entity that was given
         ResultTypeForeignConstraint = 59,  // something that was not given lies in between
         ResultTypeDeadEnd = 60,            // an object that was given leads nowhere

         // Relations, classes and rules
         ResultTypeRuleNotLate = 85,               // a rule that was there before the configure cannot be made late
         ResultTypeRuleLate = 86,                  // the rule is there as a late one
         ResultTypeFindLevelNotSupported = 102,    // such geometry has no such relationship
         ResultTypeReferenceRepeated = 8,          // a reference stands twice, or the relation does not have it
         ResultTypeReferencesNotInOnePart = 103,   // all must lie in one part, or all be placed
         ResultTypeClassCombinationInvalid = 105,  // no such relation between classes of these types
         ResultTypeClassIsEmpty = 104,             // give it a member first
         ResultTypeClassTypesDiffer = 106,         // only classes of one type merge
         ResultTypeMemberOfOtherPart = 107,        // name the instance of a member in another part
         ResultTypeAlreadyMember = 108,            // nothing to do
         ResultTypeAlreadyInClassOfType = 109,     // add to that class, or merge the two
         ResultTypeClassEmpty = 110,               // a class without members cannot be one
         ResultTypeNotInOneClass = 111,            // all must be members of the class
         ResultTypeMemberTypeUnfit = 112,  // the class holds another geometry, or classes in place of references
         ResultTypeNotAMember = 113,       // the class does not have it
         ResultTypeMemberRefused = 114,    // members of this finding cannot be relaxed one by one
         ResultTypeTooManyMembers = 115,   // the groups take no members but those that were found
         ResultTypeTooFewMembers = 116,    // give each member, in whatever group
         ResultTypeMemberRepeated = 117,   // a member may stand in one group only
         ResultTypeClassTypeUnfit = 118,   // its members are not the same in that way
         ResultTypeProjectionDirectionsDiffer = 176,      // only classes of one direction merge
         ResultTypeCurveHelpDataMissing = 167,            // say where on the curve: `RelationSetReferenceHelpData`
         ResultTypeCircleHelpDataMissing = 168,           // say where on the circle, by a point
         ResultTypeCurvatureHelpDataMissing = 169,        // say where the curvature is to be equal
         ResultTypeGroupIncomplete = 173,                 // each edge of the first loop needs its group
         ResultTypeBoundaryReferencesInconsistent = 174,  // the border of one side does not fit that of the other

         // Sheet metal, sections, patterns
         ResultTypeInstanceAlreadyCut = 120,     // the section has cut it already
         ResultTypeOutsideInstance = 90,         // faces or bodies that the instance does not place
         ResultTypeNoOccurrenceTransform = 140,  // no update has placed the occurrence
         ResultTypePlateChainBroken = 138,       // plates and joints do not form a chain
         ResultTypeCornerInvalid = 139,          // the corner's faces are no longer what it was made from
         ResultTypeCornerTurned = 148,           // the corner has turned over
         ResultTypeBaseEdgesInvalid = 141,       // the flange's base edges are not what they have to be
         ResultTypeHealPlaneFailed = 142,        // no plane closes the plate
         ResultTypeVirtualVertexFailed = 143,    // they meet along a line: give one entity more
         ResultTypeNoNeutralFactor = 144,        // the joint has none
         ResultTypeNotContinuous = 145,          // the faces of a cut do not form one strip

         // Curves and profiles
         ResultTypeNotAnEdge = 129,         // only edges have this
         ResultTypeEdgeExpected = 81,       // only edges of profiles
         ResultTypeNotACurve = 157,         // only curves, and only free ones where they are deleted
         ResultTypeBaseCurveUnfit = 92,     // such curves have no offset
         ResultTypePlaneInvalid = 123,      // directions that have to be perpendicular are not, or are zero
         ResultTypeBodyNotInPlane = 124,    // the wires do not lie in the profile's plane, or belong to something else
         ResultTypeEveryEdgeDeleted = 126,  // leave an edge, or delete the body
         ResultTypeNoDirection = 125,       // the point has no direction of its own
         ResultTypeAxesInvalid = 149,       // the axes are not perpendicular, or turn out of the plane
         ResultTypeDirectionZero = 150,     // give a direction with a length
         ResultTypeDegreeInvalid = 151,     // at least 1
         ResultTypeCurveNotMade = 152,      // too few points for the degree
         ResultTypeKnotsInvalid = 153,      // in ascending order, one for each point and degree + 1 more
         ResultTypeWeightsInvalid = 154,    // positive, one for each point
         ResultTypeInterpolationFailed = 162,   // no curve goes through the points
         ResultTypeRadiusCrossesZero = 156,     // a radius keeps its sign, and cannot be 0
         ResultTypeNothingToDetach = 159,       // no edge is joined to the selection
         ResultTypeAllEdgesDetached = 160,      // some edge has to stay joined
         ResultTypeParameterOutside = 161,      // the curve ends before
         ResultTypeTransformLeavesPlane = 163,  // edges of a profile stay in its plane
         ResultTypeChangeUnfit = 164,           // the edge cannot change in that way
         ResultTypeLoopNotChained = 165,        // give the edges in the order in which they meet
         ResultTypeAlreadyInLoop = 166,         // an edge is in one loop at most
         ResultTypeEndsDoNotMeet = 172);        // connected ends have to lie on each other

// The name, or the number of a code without one.
std::ostream& operator<<(std::ostream& stream, ResultType result);

}  // namespace QOR
