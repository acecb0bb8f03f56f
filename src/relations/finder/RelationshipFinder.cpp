#include "relations/finder/RelationshipFinder.h"

#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/redundancy/RedundantDataManager.h"

namespace VOVERAD019 {

RelationshipFinder::RelationshipFinder() = default;
RelationshipFinder::~RelationshipFinder() = default;

void RelationshipFinder::SetInteraction(Interaction* interaction) { interaction_ = interaction; }

void RelationshipFinder::ClearFoundRelationships() { redundantPairOwners_.clear(); }

EquivalenceClass* RelationshipFinder::RedundantRefDefPairGetOwningEC(const RefDefPair& pair) const {
  const auto found = redundantPairOwners_.find(pair);
  return found == redundantPairOwners_.end() ? nullptr : found->second;
}

bool RelationshipFinder::DoIO(SnapshotXMLIO& io, bool& isPresent) {
  const SnapshotXMLElementScope element(io, "RelationshipFinder");
  isPresent = static_cast<bool>(element);
  return isPresent ? BaseOf(interaction_)->GetNonPersistentObjectManager().DoIOContents(io) : io.IsReading();
}

}  // namespace VOVERAD019
