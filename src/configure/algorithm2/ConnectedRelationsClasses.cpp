// Classes that an entity is in, and faces that a symmetry plane ties to each other.

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {

// A redundant entity is known by the class that stands for it.
EquivalenceClass* ConnectedRelations::RefDefPairGetUsingIdenticalClass(const RefDefPair& pair, bool* isHead) const {
  if (isHead) *isHead = false;
  EquivalenceClass* const owner = interaction_.GetRelationshipFinder().RedundantRefDefPairGetOwningEC(pair);
  if (owner) return owner->IsIdenticalClass() ? owner : nullptr;
  const Reference* const reference = FindReference(pair);
  EquivalenceClass* const members = reference ? reference->GetEquivalenceClass(0) : nullptr;
  if (!members || !members->IsIdenticalClass()) return nullptr;
  const bool isOfHead = members->GetHeadReference() == reference;
  if (!isOfHead && interaction_.GetFoundDataManager().IsMembershipRelaxed(reference, members)) return nullptr;
  if (isHead) *isHead = isOfHead;
  return members;
}

ConnectedRelations::Pairs ConnectedRelations::GetIdenticalClassMembers(const RefDefPair& pair) const {
  manager_.Find().FindEquivalenceClassesAndRelations({pair});
  const EquivalenceClass* const members = RefDefPairGetUsingIdenticalClass(pair);
  const Pairs pairs = members ? members->GetAllReferences(true) : Pairs();
  return pairs.empty() ? Pairs{pair} : pairs;
}

ConnectedRelations::Pairs ConnectedRelations::AddSelfSymmetricFacesFromSymmetryPlane(const RefDefPair& seed) {
  const bool canLieInPlane = kernel_.EntityIsEdge(seed.entity) || kernel_.EntityIsVertex(seed.entity);
  const bool hasPlanes = !interaction_.GetGeometricFindOptions()->GetSymmetryPlanes().empty();
  return canLieInPlane && hasPlanes && !seed.instance ? FindSelfSymmetricFaces(seed) : Pairs();
}

}  // namespace VOVERAD019
