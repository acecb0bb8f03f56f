#pragma once

// Every call of the unit, family by family; docs/hosting.md leads to the right one. What holds for all of them:
//
// An int named after a thing is its tag, 0 for none. Faces, edges, vertices and bodies are the kernel's; references,
// relations, patterns, instances and options are the interaction's. Lengths and places count in the model's unit,
// angles in radians. Directions have any length but none. Placements shift, turn and mirror; one that scales or shears
// is refused. Places, directions and placements that come by pointer are needed, except by rules: NotFound.
//
// The records that calls take and answer come along: host/Geometry.h, Features.h, Operations.h, Journal.h and
// ApiDebugInformation.h define them.
//
// A list that a call fills is replaced, unless it says "Appends", and may be null where it is a pointer and only the
// count is wanted. Arguments called `unread` are kept for other versions: give 0.
//
// Options come from the `Create...Options` call beside them, serve any number of calls, and end with `DestroyObject`.
// They are needed, unless 0 is said to do; by `Query...` calls also where the call that they check takes 0.
//
// Codes are named without their `ResultType` (Result.h). A call that refuses changes nothing; its answer is 0 or false
// for most, and means nothing.

#include "host/ApiDebugInformation.h"
#include "host/Journal.h"
#include "host/Operations.h"
#include "host/slots/Bend.h"
#include "host/slots/Blend.h"
#include "host/slots/Body.h"
#include "host/slots/Callback.h"
#include "host/slots/Chamfer.h"
#include "host/slots/Coincident.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Debug.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Dimension.h"
#include "host/slots/Drag.h"
#include "host/slots/Entity.h"
#include "host/slots/EntityHandle.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Feature.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/FoundData.h"
#include "host/slots/FoundRelationship.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/LaminarEdge.h"
#include "host/slots/Loop.h"
#include "host/slots/Mapping.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/OwnedPoint.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Plate.h"
#include "host/slots/Profile.h"
#include "host/slots/QueryBlends.h"
#include "host/slots/QueryBodies.h"
#include "host/slots/QueryChamfers.h"
#include "host/slots/QueryEdits.h"
#include "host/slots/QueryFeatures.h"
#include "host/slots/QueryObjects.h"
#include "host/slots/QueryPatterns.h"
#include "host/slots/QueryProfiles.h"
#include "host/slots/QueryReferences.h"
#include "host/slots/QueryRelations.h"
#include "host/slots/QueryRelationships.h"
#include "host/slots/QueryValues.h"
#include "host/slots/RPF.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Replace.h"
#include "host/slots/Rule.h"
#include "host/slots/Section.h"
#include "host/slots/Selection.h"
#include "host/slots/SheetMetal.h"
#include "host/slots/Shell.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Structure.h"
#include "host/slots/Taper.h"
#include "host/slots/Tracking.h"
#include "host/slots/VirtualVertex.h"
