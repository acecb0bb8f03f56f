/*
 * Gathers the entities that a find compares, as pairs of an entity and the instance it is seen in,
 * or null at body level. Pairs enter through Insert, which keeps the ordered list, the set of
 * known pairs and the set of instances in step. On top of it stand the ways to fill an input: from
 * what the host names, from the selection, from another input, or with the bodies around what is
 * varied. The level functions then tell whether the pairs stand in bodies, in instances or in
 * both, and KeepOneLevelPerEntity thins out entities that stand at both.
 */
#include "relations/RelationFinderInputData.h"

#include <algorithm>
#include <map>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "features/ModelDataCache.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationFinder.h"

namespace VOVERAD019 {
namespace {

using Level = RelationFinderInputData::Level;

// Mixed holds both levels, so it passes this test and the next one.
bool HasTopologicalLevel(Level level) { return level == Level::Topological || level == Level::Mixed; }
bool HasBodyLevel(Level level) { return level == Level::Body || level == Level::Mixed; }

Level Combine(bool hasBodyLevel, bool hasTopologicalLevel) {
  if (hasBodyLevel) return hasTopologicalLevel ? Level::Mixed : Level::Body;
  return hasTopologicalLevel ? Level::Topological : Level::None;
}

// Free geometry that takes part in a find: that of bodies by its body, and that of none. Nothing relates to points, and
// a configure makes hundreds.
struct VirtualGeometries {
  // Both lists are copies, so the filtering below leaves the options of the host as they are.
  explicit VirtualGeometries(Interaction& interaction) {
    const GeometricFindOptions& options = *interaction.GetGeometricFindOptions();
    std::vector<Reference*> local = options.GetLocalVirtualGeoms();
    global = options.GetGlobalVirtualGeoms();
    if (options.GetUseAllVirtualGeoms()) interaction.GetVirtualGeometryReferences(local, global);
    for (std::vector<Reference*>* const references : {&local, &global}) {
      std::erase_if(*references, [&options](const Reference* reference) {
        return !options.ShouldFindUseVirtualGeometry(reference->GetEntityTag(), reference->GetInstance());
      });
    }
    for (Reference* const reference : local) {
      if (BXUtils().EntityGetClass(reference->GetEntityTag()) == EntityClass::Point) continue;
      // Planes and references that only serve the configure or the options are no partners for a
      // relation, so they stay out of the environment.
      const bool isHelper = interaction.GetConfigureOptions()->IsPrinciplePlane(reference) ||
                            options.IsCoplaxisReference(reference) || options.IsSymmetryPlane(reference);
      if (isHelper) continue;
      ofBody[QORBody::QORBodyOfEntity(reference->GetEntityTag())].push_back(reference->GetEntityTag());
    }
  }

  std::map<QORBody, std::vector<int>> ofBody;
  std::vector<Reference*> global;
};

}  // namespace

// The three containers have to go together: a pair left in known_ would be refused when it is
// added again.
void RelationFinderInputData::ClearData() {
  entities_.clear();
  known_.clear();
  instances_.clear();
}

// The set decides first. A pair that is known changes nothing, so the list keeps the place of its
// first adding.
bool RelationFinderInputData::Insert(const RefDefPair& pair) {
  if (!known_.insert(pair).second) return false;
  entities_.push_back(pair);
  if (pair.instance) instances_.insert(pair.instance);
  return true;
}

// Adding.

void RelationFinderInputData::AddEntity(const RefDefPair& pair) {
  // The result is not looked at: a body that is known already is expanded again, and Insert drops
  // what is there.
  Insert(pair);
  if (interaction_->GetBXUtils().EntityGetClass(pair.entity) == EntityClass::Body) {
    AddBodies(pair.instance, QORPart(interaction_, pair.entity));
  }
}

// The body goes in before its construction bodies. The recursion is one step deep, because a
// construction body returns before it asks for more.
void RelationFinderInputData::AddEntityBody(Instance* instance, const QORBody& body) {
  Insert({body.tag(), instance});
  const QOR::Version version = interaction_->GetInterfaceVersion();
  if (body.IsConstructionBody(version)) return;
  for (const QORBody& construction : body.GetConstructionBodies(version)) AddEntityBody(instance, construction);
}

void RelationFinderInputData::AddBodies(Instance* instance, const QORPart& part) {
  for (const QORBody& body : part.GetParentBodies()) AddEntityBody(instance, body);
}

// Both have to hold: a blend on another kind of surface is compared like an ordinary face.
bool RelationFinderInputData::IsSkippedBlend(int entity) const {
  return RelationFinder::IsGeneralSurfaceFace(entity) && interaction_->Model()->EntityIsBlend(entity);
}

void RelationFinderInputData::AddWanted(Instance* instance, const std::vector<int>& entities) {
  for (const int entity : entities) {
    if (!IsSkippedBlend(entity)) AddEntity({entity, instance});
  }
}

// Whether all bodies are meant is judged by the list as given. If it names one face and that is a
// skipped blend, nothing is added, rather than everything. Without entities the instance must not
// be null.
void RelationFinderInputData::AddEntities(Instance* instance, const std::vector<int>& entities) {
  AddWanted(instance, entities);
  if (entities.empty()) AddBodies(instance, instance->GetQORPart());
}

void RelationFinderInputData::AddFromBody(const QORBody& body, const std::vector<int>& entities) {
  AddWanted(nullptr, entities);
  if (entities.empty()) AddEntityBody(nullptr, interaction_->GetParentBody(body));
}

void RelationFinderInputData::AddFromPart(const QORPart& part, const std::vector<int>& entities) {
  AddWanted(nullptr, entities);
  if (entities.empty()) AddBodies(nullptr, part);
}

// If entity 7 belongs to a part seen in instances A and B, and the excluded input holds 7 in A,
// then 7 at body level and 7 in B are added. Each pair is tested for itself.
void RelationFinderInputData::AddInstancedEntity(int entity, const RelationFinderInputData& instances,
                                                 const RelationFinderInputData& excluded) {
  const auto addWanted = [&](const RefDefPair& pair) {
    const GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
    if (!excluded.Contains(pair) && options.ShouldFindUseVirtualGeometry(entity, pair.instance)) AddEntity(pair);
  };
  addWanted({entity, nullptr});
  // Without instances the body level is all there is, and the part need not be found.
  if (instances.instances_.empty()) return;
  const QORPart part(interaction_, entity);
  const auto seenIn = instances.instances_;  // the two may be one
  for (Instance* const instance : seenIn) {
    if (instance->GetQORPart() == part) addWanted({entity, instance});
  }
}

// Here an excluded pair rules out its entity in whatever instance it stands, unlike in
// MergeBodyLevelEntities, which compares the whole pair.
void RelationFinderInputData::MergeEntities(const RelationFinderInputData& other, const PairSet& excluded) {
  std::set<int> excludedEntities;
  for (const RefDefPair& pair : excluded) excludedEntities.insert(pair.entity);
  for (const RefDefPair& pair : other.entities_) {
    if (excludedEntities.contains(pair.entity)) continue;
    Insert(pair);
    // An entity in an instance is entered at body level too. When this is the visited input,
    // AddInstancedEntity then finds that pair excluded and does not bring the entity back without
    // its instance.
    if (pair.instance) AddEntity({pair.entity, nullptr});
  }
}

void RelationFinderInputData::MergeBodyLevelEntities(const RelationFinderInputData& other, const PairSet& excluded) {
  std::set<int> seen;
  for (const RefDefPair& pair : other.entities_) {
    const RefDefPair atBodyLevel{pair.entity, nullptr};
    // An entity that stands in three instances is tried once. Only an exclusion at body level
    // stops it; one in an instance does not.
    if (seen.insert(pair.entity).second && !excluded.contains(atBodyLevel)) AddEntity(atBodyLevel);
  }
}

// Where a find begins.

void RelationFinderInputData::GenerateInitialJXMVaryArray(const std::vector<RefDefPair>& pairs) {
  // Adds to what is there, and does not test for blends: the selection is cleared of them by the
  // caller below.
  const GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
  for (const RefDefPair& pair : pairs) {
    if (options.ShouldFindUseVirtualGeometry(pair.entity, pair.instance)) AddEntity(pair);
  }
}

void RelationFinderInputData::GenerateInitialJXMVaryArray() {
  // What the host has handed in takes precedence, and the selection is not read.
  if (!IsEmpty()) return;
  std::vector<RefDefPair> pairs;
  for (const Reference* const reference : interaction_->GetSelectionManager().GetFilteredSelectedReferences()) {
    if (!IsSkippedBlend(reference->GetEntityTag())) pairs.push_back(reference->GetRefDefPair());
  }
  GenerateInitialJXMVaryArray(pairs);
}

bool RelationFinderInputData::IsFreeGeometry(const RefDefPair& pair) const {
  return !pair.instance && interaction_->GetBXUtils().EntityIsGeometry(pair.entity);
}

// Free geometry counts only where nothing else comes first.
Level RelationFinderInputData::FindLevelOfVaried(const std::vector<RefDefPair>& varied) const {
  if (varied.empty()) return Level::None;
  const auto isInBody = [this](const RefDefPair& pair) { return !pair.instance && !IsFreeGeometry(pair); };
  // The first entity sets the direction. Free geometry followed by a face in an instance gives
  // Topological, and followed by a face at body level Mixed. A face at body level followed by free
  // geometry stays Body, since only an instance makes that Mixed.
  if (!isInBody(varied.front())) return std::ranges::any_of(varied, isInBody) ? Level::Mixed : Level::Topological;
  return std::ranges::any_of(varied, &RefDefPair::instance) ? Level::Mixed : Level::Body;
}

QOR::ResultType RelationFinderInputData::GenerateInitialJXMEnvironmentArray(const RelationFinderInputData* varied) {
  if (!IsEmpty()) return QOR::ResultTypeSuccess;
  // What the find starts from: it decides the level, and at body level also the parts whose bodies
  // are added.
  const std::vector<RefDefPair> origin =
      varied ? varied->entities_
             : Reference::GetRefDefPairs(interaction_->GetSelectionManager().GetFilteredSelectedReferences());
  const Level level = varied ? FindLevelOfVaried(origin) : DetermineSelectionType();
  if (level == Level::None) return QOR::ResultTypeFailed;

  const VirtualGeometries geometries(*interaction_);
  // Free geometry of a body is seen in the same instance as the body. A body that has none is
  // added alone.
  const auto addParts = [&](Instance* instance, const QORPart& part) {
    for (const QORBody& body : part.GetParentBodies()) {
      AddEntityBody(instance, body);
      const auto ofBody = geometries.ofBody.find(body);
      if (ofBody == geometries.ofBody.end()) continue;
      for (const int geometry : ofBody->second) AddEntity({geometry, instance});
    }
  };
  if (HasTopologicalLevel(level)) {
    for (Instance* const instance : interaction_->GetInstances()) addParts(instance, instance->GetQORPart());
    for (const Reference* const reference : geometries.global) {
      const RefDefPair geometry{reference->GetEntityTag(), nullptr};
      // Free geometry that is itself varied is left out, or it would be compared with itself.
      const bool isOrigin = IsFreeGeometry(geometry) && std::ranges::find(origin, geometry) != origin.end();
      if (!isOrigin) AddEntity(geometry);
    }
  }
  if (HasBodyLevel(level)) {
    // Several faces of one part lead to the same bodies, so each part is gone through once.
    std::set<QORPart, QORPartLessThan> parts;
    for (const RefDefPair& pair : origin) {
      if (!pair.instance) parts.emplace(interaction_, pair.entity);
    }
    for (const QORPart& part : parts) addParts(nullptr, part);  // the null part has no bodies
  }
  return QOR::ResultTypeSuccess;
}

// Levels.

Level RelationFinderInputData::DetermineSelectionType() const {
  bool hasBodyLevel = false, hasTopologicalLevel = false;
  for (const Reference* const reference : interaction_->GetSelectionManager().GetFilteredSelectedReferences()) {
    // A reference in an instance counts as topological even if its entity has a body. An empty
    // selection sets neither flag and gives None.
    const bool isInBody =
        !reference->GetInstance() && interaction_->EntityGetParentBody(reference->GetEntityTag()).IsNotNull();
    (isInBody ? hasBodyLevel : hasTopologicalLevel) = true;
  }
  return Combine(hasBodyLevel, hasTopologicalLevel);
}

Level RelationFinderInputData::GetEnvironmentType() const {
  bool hasBodyLevel = false, hasTopologicalLevel = false;
  for (const RefDefPair& pair : entities_) {
    // A body is recognised by its class, before a parent body is asked for.
    const bool isInBody =
        !pair.instance && (interaction_->GetBXUtils().EntityGetClass(pair.entity) == EntityClass::Body ||
                           interaction_->EntityGetParentBody(pair.entity).IsNotNull());
    (isInBody ? hasBodyLevel : hasTopologicalLevel) = true;
    // Once both are seen the answer is Mixed, whatever follows.
    if (hasBodyLevel && hasTopologicalLevel) break;
  }
  return Combine(hasBodyLevel, hasTopologicalLevel);
}

// With Topological, the pairs 7 at body level, 7 in A and 8 at body level become 7 in A and 8 at
// body level: 8 has no pair at the level to be kept, so it stays where it is. Mixed and None leave
// the input as it was.
void RelationFinderInputData::KeepOneLevelPerEntity(Level level) {
  if (level != Level::Body && level != Level::Topological) return;
  std::set<int> kept;
  const auto isKeptLevel = [level](const RefDefPair& pair) {
    // True where the pair has an instance and Topological is kept, or has none and Body is kept.
    return (level == Level::Topological) == bool(pair.instance);
  };
  for (const RefDefPair& pair : entities_) {
    if (isKeptLevel(pair)) kept.insert(pair.entity);
  }
  // The list is taken out before ClearData, then put back in its old order. Insert is used rather
  // than AddEntity, so that bodies are not expanded again, and the set of instances is built up
  // anew from what stays.
  const std::vector<RefDefPair> all = std::exchange(entities_, {});
  ClearData();
  for (const RefDefPair& pair : all) {
    if (isKeptLevel(pair) || !kept.contains(pair.entity)) Insert(pair);
  }
}

}  // namespace VOVERAD019
