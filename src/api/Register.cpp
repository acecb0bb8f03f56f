// The registration record: every entry with its slot. An entry that is not written yet stands here all the same.

#include "api/Bend.h"
#include "api/Blend.h"
#include "api/Body.h"
#include "api/Callback.h"
#include "api/Chamfer.h"
#include "api/Coincident.h"
#include "api/ConfigureOptions.h"
#include "api/Connector.h"
#include "api/CoordinateSystem.h"
#include "api/CutPaste.h"
#include "api/Debug.h"
#include "api/DeleteFaces.h"
#include "api/Dimension.h"
#include "api/Drag.h"
#include "api/Entity.h"
#include "api/EntityHandle.h"
#include "api/EquivalenceClass.h"
#include "api/Feature.h"
#include "api/FeatureFind.h"
#include "api/FeatureFindOptions.h"
#include "api/FindOptions.h"
#include "api/FoundData.h"
#include "api/FoundRelationship.h"
#include "api/Geometry.h"
#include "api/Interaction.h"
#include "api/LaminarEdge.h"
#include "api/Loop.h"
#include "api/Mapping.h"
#include "api/Mark.h"
#include "api/Object.h"
#include "api/Offset.h"
#include "api/Operation.h"
#include "api/Options.h"
#include "api/OwnedPoint.h"
#include "api/Part.h"
#include "api/Pattern.h"
#include "api/Plate.h"
#include "api/Profile.h"
#include "api/QueryBlends.h"
#include "api/QueryBodies.h"
#include "api/QueryChamfers.h"
#include "api/QueryEdits.h"
#include "api/QueryFeatures.h"
#include "api/QueryObjects.h"
#include "api/QueryPatterns.h"
#include "api/QueryProfiles.h"
#include "api/QueryReferences.h"
#include "api/QueryRelations.h"
#include "api/QueryRelationships.h"
#include "api/QueryValues.h"
#include "api/RPF.h"
#include "api/Reference.h"
#include "api/Relation.h"
#include "api/RelationshipFind.h"
#include "api/Replace.h"
#include "api/Rule.h"
#include "api/Section.h"
#include "api/Selection.h"
#include "api/SheetMetal.h"
#include "api/Shell.h"
#include "api/Staging.h"
#include "api/Stepping.h"
#include "api/Structure.h"
#include "api/Taper.h"
#include "api/Tracking.h"
#include "api/VirtualVertex.h"
#include "host/slots/All.h"

namespace VOVERAD019::Implementation {
namespace {

void RegisterEntries(void** words) {
#define ENTRY(Name) slot::Name.Put(words, Name);
#include "api/Entries.inc"
#undef ENTRY
}

}  // namespace
}  // namespace VOVERAD019::Implementation

// Writes addresses and does nothing else, so that a host may call it again.
extern "C" void RegisterImplementation(void** words) {
  if (words) VOVERAD019::Implementation::RegisterEntries(words);
}
