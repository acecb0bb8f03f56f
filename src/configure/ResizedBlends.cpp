/*
 * Looks for a blend on the same axis as a given one whose radius the current edit changes, and
 * collects the faces that lie beside such a pair. The search first lists the resized faces, leaves
 * early when the given blend is resized itself or its radius is held, and only then tests the
 * partners that its relations and classes put on its axis.
 */
#include "configure/ResizedBlends.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/ECWalker.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

// Those that the edit names, or that an update of everything brings to the radius that the host has given.
std::vector<int> GetResizedFaces(const Interaction& interaction) {
  const OperationsManager& operations = *interaction.GetOperationsManager();
  std::vector<int> resized;
  operations.GetBlendsForRadiusChangeBehaviourControl(resized);
  // A radius relation counts only when its value differs from the model beyond the linear
  // tolerance: at a present radius of 5, a value of 8 adds the face and a value of 5 does not.
  for (const Relation* const relation : operations.GetRelationsMeant()) {
    const int face =
        relation->GetRelationType() == QOR::RelationTypeRadius ? relation->GetReference(0)->GetEntityTag() : 0;
    if (face && !IsEqualLinear(BXUtils().EntityGetRadius(face), relation->GetValue())) resized.push_back(face);
  }
  return resized;
}

// By relations or classes.
std::vector<RefDefPair> FindOnAxisOf(const Reference& face) {
  // Repeats and the face asked about are not filtered out here, so the caller has to skip its own
  // blend.
  std::vector<RefDefPair> pairs;
  for (const Relation* const relation : face.GetRelations())
    if (relation->GetRelationType() == QOR::RelationTypeConcentric && !relation->IsRelaxed())
      for (const ReferenceBase* const end : relation->GetReferences()) pairs.push_back(end->GetRefDefPair());
  for (const EquivalenceClass* const own : face.GetEquivalenceClasses())
    for (const EquivalenceClass* const wider : own->GetAllUsingClasses()) {
      if (wider->GetClassType() != QOR::EquivalenceClassTypeSameAxis) continue;
      const std::vector<RefDefPair> members = wider->GetAllReferences();
      pairs.insert(pairs.end(), members.begin(), members.end());
    }
  return pairs;
}

// By the edit itself, or with others that are to be as round.
bool IsResized(const ConfigureManagerBase& manager, int blend, const std::vector<int>& resized) {
  // The list grows while it is walked, so the loop goes by index, as push_back can invalidate
  // iterators. With 1 tied to 2, 2 tied to 3 and only 3 resized, it becomes 1, 2, 3 and the third
  // pass answers true.
  ECWalker::Classes visited;
  std::vector<int> alike = {blend};
  for (std::size_t i = 0; i < alike.size(); ++i) {
    if (std::ranges::count(resized, alike[i])) return true;
    for (const int other : manager.GetEntitiesTiedAsAlike(alike[i], visited))
      if (!std::ranges::count(alike, other)) alike.push_back(other);
  }
  return false;
}

}  // namespace

int FindResizedBlendAcross(ConfigureManagerBase& manager, int blend) {
  Interaction& interaction = *manager.GetInteraction();
  const std::vector<int> resized = GetResizedFaces(interaction);
  if (resized.empty() || IsResized(manager, blend, resized) ||
      manager.TestGetEntitiesWithImpliedRadiusCache().IsRadiusConstrained(blend).isHeld) {
    return 0;
  }
  // The first match wins. Pairs with an instance are passed over, because the answer is a bare tag
  // that could not name the instance.
  for (const Reference* const own : Reference::FindInteractionReferences(&interaction, blend))
    for (const RefDefPair& other : FindOnAxisOf(*own))
      if (other.entity != blend && !other.instance && interaction.Model()->EntityIsBlend(other.entity) &&
          IsResized(manager, other.entity, resized))
        return other.entity;
  return 0;
}

std::vector<int> FindFacesBesideBoth(ConfigureManagerBase& manager, int blend, int across) {
  const ModelQuestion model = manager.GetInteraction()->Model();
  std::vector<int> faces;
  for (const int one : {blend, across}) {
    std::vector<int> unders;
    model->EntityGetBlendUnders(one, unders);
    faces.insert(faces.end(), unders.begin(), unders.end());
  }
  // A face under both blends stays in the list twice, as only blends are removed.
  std::erase_if(faces, [&](int face) { return model->EntityIsBlend(face); });
  return faces;
}

}  // namespace VOVERAD019
