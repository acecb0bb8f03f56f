/*
 * Collects the entities that are rigid with a seed, for one reason per call. Rigid features and
 * unmodelled parts are answered by a direct lookup, while the selection, relations and coordinate
 * systems pass a step to Grow, which applies it to newly reached pairs until nothing new turns up.
 * Records of treated bodies and relations last for one growth, but rigidlySelected_ is kept
 * between calls. CollectEffectivelyRigidVertices takes a list of members and works out which
 * vertices of its edges are held as well.
 */
#include "relations/redundancy/RigidSetFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantCondition.h"

namespace VOVERAD019 {
namespace {

using Pairs = RigidSetFinder::Pairs;
using PairSet = RigidSetFinder::PairSet;

}  // namespace

Pairs RigidSetFinder::FindRigidRefDefPairs(const RefDefPair& seed, RedundantConditionType reason) {
  switch (reason) {
    case RedundantConditionType::RigidFeature:
      return GetRigidRefDefPairsOfRigidFeature(seed);
    case RedundantConditionType::RigidSelection:
      return GrowFromSelection(seed);
    case RedundantConditionType::RigidInstance:
      return GetRigidRefDefPairsOfInstancePart(seed);
    case RedundantConditionType::RigidRelation:
      return GrowThroughRelations(seed);
    case RedundantConditionType::CoordinateSystemBody:
      return GrowThroughCoordinateSystems(seed);
    default:
      return {};
  }
}

// Can be null, which callers must check. AddRigidRefDefPairsOfSelection relies on
// GrowFromSelection having done so.
ConfigureManagerBase* RigidSetFinder::GetConfigureManager() const {
  return finder_.GetRelationshipFinder()->GetConfigureManager();
}

// Level by level, until a level adds nothing.
template <class Expand>
Pairs RigidSetFinder::Grow(const RefDefPair& seed, const Expand& expand) {
  // The seed is not put into known, so it appears in the result only if a step adds it. If s adds
  // {s, a} and a adds {s}, the members are s and a: s is not expanded again, and the second level
  // is empty after the erase, which ends the loop.
  Pairs members;
  PairSet known;
  PairSet expanded;
  PairSet frontier{seed};
  while (!frontier.empty()) {
    PairSet added;
    for (const RefDefPair& pair : frontier) {
      if (expanded.insert(pair).second) expand(pair, added);
    }
    // The insert both tests and records: a pair seen at an earlier level is removed, and a new one
    // becomes known.
    std::erase_if(added, [&known](const RefDefPair& pair) { return !known.insert(pair).second; });
    members.insert(members.end(), added.begin(), added.end());
    // The members are copied out first, as the move empties added.
    frontier = std::move(added);
  }
  return members;
}

// The selection.

Pairs RigidSetFinder::GrowFromSelection(const RefDefPair& seed) {
  ConfigureManagerBase* const manager = GetConfigureManager();
  if (!manager) return {};
  const PairSet& selection = manager->GetSelection();
  // Without instances and coordinate systems nothing can carry rigidity beyond the selection, so
  // the answer is all of it or nothing.
  const bool isByItself = interaction_.GetInstances().empty() && interaction_.GetCoordinateSystems().empty();
  if (isByItself) return selection.contains(seed) ? Pairs(selection.begin(), selection.end()) : Pairs();
  SelectedEntities selected;
  for (const RefDefPair& pair : selection) selected[pair.instance].insert(pair.entity);
  std::set<QORBody> doneBodies;
  // Once the selection has nothing more to tie, both steps stop, and the remaining levels run out
  // without additions. The second step tests the value that the first has just set.
  bool isOpen = true;
  return Grow(seed, [&](const RefDefPair& pair, PairSet& added) {
    if (isOpen) isOpen = AddRigidRefDefPairsOfSelection(pair, selected, added);
    if (isOpen) AddRigidRefDefPairsOfCoordinateSystemBody(pair, seed.instance, true, doneBodies, added);
  });
}

// What is selected in one instance moves in all others too. False when the rest of the selection ties nothing more.
bool RigidSetFinder::AddRigidRefDefPairsOfSelection(const RefDefPair& pair, SelectedEntities& selected,
                                                    PairSet& added) {
  ConfigureManagerBase& manager = *GetConfigureManager();
  const PairSet& selection = manager.GetSelection();
  if (selection.contains(pair)) {
    // One selected pair brings the entire selection, so there is no reason to go on.
    added.insert(selection.begin(), selection.end());
    return false;
  }
  // The test for an empty selection must precede the use of its first element. A pair in the same
  // space as the selection, but not in it, gains nothing here.
  if (interaction_.GetInstances().empty() || selection.empty() ||
      finder_.AreRefDefPairsInSameSpace(pair, *selection.begin())) {
    return true;
  }
  // A null instance stands for the host and counts at once; any other must be an instance of the
  // part that holds the entity.
  const auto shows = [&](const Instance* instance) {
    return !instance ||
           std::ranges::count(manager.GetInstancesOfPart(QORPart(&interaction_, pair.entity)), instance) != 0;
  };
  // A group that contains the entity is carried over to the instance of the pair and then erased,
  // so it is used once. With a and b selected in one instance and c in another, asking for a in a
  // third adds a and b there and leaves the group of c.
  const auto found = std::erase_if(selected, [&](const auto& entry) {
    const auto& [instance, entities] = entry;
    if (!entities.contains(pair.entity) || !shows(instance)) return false;
    const Pairs seen = SeenIn(entities, pair.instance);
    added.insert(seen.begin(), seen.end());
    return true;
  });
  // False only when this call used up the last group. A call that matches nothing keeps the growth
  // open.
  return found == 0 || !selected.empty();
}

// Features.

int RigidSetFinder::GetRigidFeature(int topology) {
  // A feature known to the model wins. Otherwise the topology may sit in the auxiliary body of a
  // coordinate system, which counts only if that system itself stands for a rigid feature. Zero
  // means none.
  if (const int feature = interaction_.Model()->TopolGetRigidFeature(topology)) return feature;
  CoordinateSystem* system = nullptr;
  if (!interaction_.IsEntityInAuxiliaryBodyOfCoordinateSystem(topology, &system)) return 0;
  CoordinateSystem::EntityType type{};
  const int entity = system->GetCoordinateSystemEntity();
  const bool isOfRigidFeature =
      system->GetCSysEntityType(type) && type == CoordinateSystem::EntityType::RigidFeature &&
      KYMUtils::IsFeatureOfType(interaction_.GetInterfaceVersion(), entity, KYM::FeatureType::Rigid);
  return isOfRigidFeature ? entity : 0;
}

std::vector<int> RigidSetFinder::GetEntitiesOfRigidFeature(int feature) {
  const QOR::Version version = interaction_.GetInterfaceVersion();
  std::vector<int> entities;
  KYMUtils::CollectFeatureTopols(version, feature, *interaction_.GetFeatureMultipleBodyParameters(feature), entities);
  const CoordinateSystem* const system = interaction_.FindCoordinateSystem(feature);
  // The faces and curves of the auxiliary body belong to the feature too, which matches the second
  // way in which GetRigidFeature finds it.
  if (!system || !system->GetAuxiliaryBody().IsNotNull()) return entities;
  const auto faces = system->GetAuxiliaryBody().GetFaceSet(version);
  const std::vector<int> curves = system->GetAuxiliaryBody().GetCurves(version);
  entities.insert(entities.end(), faces.begin(), faces.end());
  entities.insert(entities.end(), curves.begin(), curves.end());
  return entities;
}

Pairs RigidSetFinder::GetRigidRefDefPairsOfRigidFeature(const RefDefPair& seed) {
  // Only a seed without an instance is looked up, and the result is likewise given without one.
  const int feature = seed.instance ? 0 : GetRigidFeature(seed.entity);
  return feature ? SeenIn(GetEntitiesOfRigidFeature(feature), nullptr) : Pairs();
}

// Parts that are only placed.

Pairs RigidSetFinder::GetRigidRefDefPairsOfInstancePart(const RefDefPair& seed) {
  const ConfigureManagerBase* const manager = GetConfigureManager();
  const QORPart part(&interaction_, seed.entity);
  // Without a manager it cannot be told whether the part is being modelled, and a part that is
  // being modelled is not merely placed. Both give no rigid set.
  if (!manager || manager->IsModellingQORPart(part)) return {};
  std::vector<Instance*> instances = manager->GetInstancesOfPart(part);
  // The null entry makes the check below look at the host as well as at the instances.
  instances.push_back(nullptr);
  const auto isModelled = [&](int entity) {  // that the host has only named it says nothing
    // Being modelled in one place is enough, since the entity then changes in every instance of
    // the part.
    return std::ranges::any_of(instances, [&](Instance* instance) {
      const Reference* const reference = interaction_.FindInReferenceMap(entity, instance);
      return reference && reference->GetBehaviour() == QOR::ReferenceBehaviourModelling &&
             reference->GetObjectCount() > 0;
    });
  };
  if (isModelled(seed.entity)) return {};
  Pairs pairs;
  for (const QORBody& body : part.GetParentBodies()) {
    for (const int entity : finder_.GetCandidateEntitiesOfBody(body, true)) {
      // Modelled entities are left out one by one, so the rest of the part stays rigid. The seed's
      // instance is kept for all of them.
      if (!isModelled(entity)) pairs.push_back({entity, seed.instance});
    }
  }
  return pairs;
}

// Relations.

Pairs RigidSetFinder::GrowThroughRelations(const RefDefPair& seed) {
  std::set<SeenRelation> done;
  return Grow(seed,
              [&](const RefDefPair& pair, PairSet& added) { AddRigidRefDefPairsOfRigidRelations(pair, done, added); });
}

// Members in the instance of the reference are rigid with each other in every instance.
void RigidSetFinder::AddRigidRefDefPairsOfRigidRelations(const RefDefPair& pair, std::set<SeenRelation>& done,
                                                         PairSet& added) {
  const FoundDataManager& found = interaction_.GetFoundDataManager();
  // References in all instances are visited, because a relation set up in one instance also speaks
  // for the pair in another.
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction_, pair.entity)) {
    Instance* const seenIn = reference->GetInstance();
    for (Relation* const relation : reference->GetRelationsOfType(QOR::RelationTypeRigid, true)) {
      // The key holds both instances, so a relation can be read once for each instance that the
      // growth reaches, but not twice for the same one.
      if (!done.emplace(relation, seenIn, pair.instance).second) continue;
      if (relation->IsRigidRelationForGeometricMirror()) continue;
      for (const ReferenceBase* const member : relation->GetReferences()) {
        if (found.IsMembershipRelaxed(member, relation)) continue;
        // In the reference's own instance all members count as they stand. For another instance
        // only members beside the reference are carried over. If a and b in one instance are rigid
        // with c in the host, then a in a second instance brings a and b there, but not c.
        if (seenIn == pair.instance) {
          added.insert(member->GetRefDefPair());
        } else if (member->GetInstance() == seenIn) {
          added.insert({member->GetEntityTag(), pair.instance});
        }
      }
    }
  }
}

// Bodies that move with their coordinate system.

Pairs RigidSetFinder::GrowThroughCoordinateSystems(const RefDefPair& seed) {
  std::set<QORBody> doneBodies;
  return Grow(seed, [&](const RefDefPair& pair, PairSet& added) {
    AddRigidRefDefPairsOfCoordinateSystemBody(pair, seed.instance, false, doneBodies, added);
  });
}

void RigidSetFinder::AddRigidRefDefPairsOfCoordinateSystemBody(const RefDefPair& pair, Instance* instance,
                                                               bool onlySelected, std::set<QORBody>& done,
                                                               PairSet& added) {
  const ConfigureManagerBase* const manager = GetConfigureManager();
  CoordinateSystem* system = nullptr;
  // A configure manager, when there is one, is asked in place of the interaction.
  const bool isFound = manager ? manager->IsEntityOnBodyWithCoordinateSystem(pair.entity, &system)
                               : interaction_.IsEntityInBodyWithBodyCoordinateSystem(pair.entity, &system);
  if (!isFound || !system || (onlySelected && !IsRigidlySelected(*system))) return;
  // Marked only after the selection test, so that a refused body is not recorded as done. The
  // target instance is the same throughout a growth, so a second visit could add nothing.
  if (!done.insert(system->GetBody()).second) return;
  const Pairs rigid = SeenIn(GetEntitiesRigidWith(*system), instance);
  added.insert(rigid.begin(), rigid.end());
}

// One rigidly selected part of the frame, origin or axis, is enough. The answer is stored per
// system and not renewed here, so it holds only while the selection stays as it is.
bool RigidSetFinder::IsRigidlySelected(CoordinateSystem& system) {
  const auto known = rigidlySelected_.find(&system);
  if (known != rigidlySelected_.end()) return known->second;
  const ConfigureManagerBase* const manager = GetConfigureManager();
  const Reference* const frame[] = {system.GetOrigin(), system.GetXAxis(), system.GetYAxis(), system.GetZAxis()};
  return rigidlySelected_[&system] = manager && std::ranges::any_of(frame, [manager](const Reference* reference) {
                                       return reference && manager->IsEntityRigidlySelected(reference->GetRefDefPair());
                                     });
}

std::vector<int> RigidSetFinder::GetEntitiesRigidWith(const CoordinateSystem& system) {
  std::vector<int> entities;
  system.AppendMainBodyRigidTopolsAndGeoms(entities);
  system.AppendReferenceEntities(entities);
  const QORBody body = system.GetBody();
  const QOR::Version version = interaction_.GetInterfaceVersion();
  std::vector<int> features;
  body.FindFeaturesOfType(version, 0, KYM::FeatureType::Rigid, *interaction_.GetFeatureMultipleBodyParameters(body),
                          features);
  // Rigid features on the body move with it, and so do the faces and curves of their auxiliary
  // bodies. Repeats are harmless, as the caller puts the result into a set.
  for (const int feature : features) {
    const CoordinateSystem* const ofFeature = interaction_.FindCoordinateSystem(feature);
    if (!ofFeature || !ofFeature->GetAuxiliaryBody().IsNotNull()) continue;
    for (const std::vector<int>& found :
         {ofFeature->GetAuxiliaryBody().GetFaces(version), ofFeature->GetAuxiliaryBody().GetCurves(version)}) {
      entities.insert(entities.end(), found.begin(), found.end());
    }
  }
  return entities;
}

// Vertices.

PairSet RigidSetFinder::CollectEffectivelyRigidVertices(const Pairs& members) {
  BXUtils& kernel = interaction_.GetBXUtils();
  std::map<int, std::vector<int>> edgesOfVertex;
  PairSet edges;
  // Other members are ignored. Each vertex gathers its member edges, and their number decides how
  // it is treated below.
  for (const RefDefPair& member : members) {
    if (!kernel.EntityIsEdge(member.entity)) continue;
    edges.insert(member);
    for (const int vertex : kernel.EdgeGetVertices(member.entity)) edgesOfVertex[vertex].push_back(member.entity);
  }

  // One with a single edge can still lie on another one's end, or be tied to an edge in some other way.
  PairSet rigid;
  std::vector<GeometryData> points;
  std::vector<int> freeEnds;
  for (const auto& [vertex, ofVertex] : edgesOfVertex) {
    // Two member edges that meet here hold the vertex. With edges v1-v2, v2-v3 and v4-v5, where v4
    // lies on v3, this finds v2; the next loop finds v3 and v4 together, and v1 and v5 are left
    // for the last one.
    if (ofVertex.size() > 1) rigid.insert({vertex, nullptr});
    if (ofVertex.size() == 1 && kernel.VertexGetSingleOpenEdge(vertex)) freeEnds.push_back(vertex);
    points.emplace_back(RefDefPair{vertex, nullptr});
  }
  for (const int vertex : freeEnds) {
    // A free end may already have been added as the partner of an earlier one.
    if (rigid.contains({vertex, nullptr})) continue;
    const GeometryData own({vertex, nullptr});
    for (const GeometryData& point : points) {
      // The vertex is itself among the points and would match itself, so it is skipped by its tag.
      if (point.GetRefDefPair().entity == vertex || !CompareGeometryData(own, point).isIdentical) continue;
      rigid.insert({own.GetRefDefPair(), point.GetRefDefPair()});
    }
  }
  for (const int vertex : freeEnds) {
    const RefDefPair end{vertex, nullptr};
    // Only ends that are still undecided reach the finder. A free end has exactly one member edge,
    // so front() is that edge.
    if (!rigid.contains(end) && finder_.PointRelationshipsMeetSet(end, edgesOfVertex[vertex].front(), edges)) {
      rigid.insert(end);
    }
  }
  return rigid;
}

}  // namespace VOVERAD019
