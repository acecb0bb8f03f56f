/*
 * Builds and caches the candidate lists for the finder, and holds the tests that keep entities out
 * of them. A seed leads to a Reachable, shared by the bodies of one part or covering all placed
 * instances, and from there to the partners near it. Candidates are gathered for each body and
 * filtered by IgnoreEntity, whose verdicts are kept in scope_ together with the lists built from
 * them. Raw entity lists and owning bodies are held apart from scope_, in members of the finder.
 * The chamfer functions at the end are separate helpers for filtering seeds and extending edge
 * sets.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "configure/ConfigureManagerBase.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Interface.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "interaction/geometry/CentrePoint.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderBodies.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationshipFinder.h"

// What a seed is compared with: the entities of its part, or of all that is placed, without those that say nothing.

namespace VOVERAD019 {
namespace {

using GeometryType = QOR::GeometricFindGeometryType;

}  // namespace

GeometricFinder::Pairs GeometricFinder::CollectTargetRefDefPairs(const RefDefPair& seed,
                                                                 const FindRelationshipTypes& types) {
  if (!options_ || !interaction_) return {};
  // With nothing to look for, or a seed that is itself ignored, the seed is its own only target.
  // Missing options or interaction give no target at all.
  if (desiredGeometryTypes_.empty() || desiredTypes_.none() || IgnoreEntity(seed.entity)) return {seed};
  Pairs targets = FindPossiblePartners(seed, types);
  if (relationshipFinder_) {
    std::erase_if(targets, [&](const RefDefPair& target) {
      // The seed stays in the list even when it is completed, so that it is still among its own
      // targets.
      return target != seed && relationshipFinder_->IsRefDefPairCompletedAndPreFiltered(target);
    });
  }
  return targets;
}

// Images of one part follow each other by themselves while that is shaped.
GeometricFinder::Pairs GeometricFinder::FindPossiblePartners(const RefDefPair& seed,
                                                             const FindRelationshipTypes& types) {
  // A placed seed asks with the null body, which stands for everything placed; another seed is
  // compared within its own part.
  Reachable& reachable = *GetReachableFrom(seed.instance ? QORBody() : GetBodyOfEntity(seed.entity));
  const bool isPlaneTold = IsPlaneTold(cache_->GetOrCreateFoundRelationshipData(seed));
  // Only a placed seed can have other images of its part, so only then is a manager needed.
  const ConfigureManagerBase* const manager =
      seed.instance && relationshipFinder_ ? relationshipFinder_->GetConfigureManager() : nullptr;
  if (!manager || !manager->IsModellingQORPart(seed.instance->GetQORPart())) {
    std::optional<Pairs> near = reachable.partners.FindNear(seed, types, {}, isPlaneTold);
    // No value from FindNear means it could not narrow the search, and the full list is used; an
    // empty list is a real answer and is returned as it is.
    return near ? std::move(*near) : reachable.pairs;
  }
  const std::vector<const Instance*>& shownBy = reachable.GetOfPart(seed.instance->GetQORPart()).shownBy;
  std::optional<Pairs> near = reachable.partners.FindNear(seed, types, LeftOut(shownBy, *seed.instance), isPlaneTold);
  return near ? std::move(*near) : reachable.GetWithoutImages(*seed.instance);
}

// Sorts the positions in pairs by the instance that shows the part, once for each part. For pairs
// placed in A, B and C, where A and B show the part, shownBy is A, B, null; inInstance holds 0 for
// A and 1 for B; elsewhere holds 2. The positions stay right only while pairs keeps its order.
GeometricFinder::Reachable::OfPart& GeometricFinder::Reachable::GetOfPart(const QORPart& part) {
  const auto [known, isNew] = byPart_.try_emplace(part);
  OfPart& ofPart = known->second;
  for (std::size_t i = 0; isNew && i < pairs.size(); ++i) {
    const Instance* const place = pairs[i].instance;
    const bool isShown = place && place->GetQORPart() == part;
    ofPart.shownBy.push_back(isShown ? place : nullptr);
    (isShown ? ofPart.inInstance[place] : ofPart.elsewhere).push_back(i);
  }
  return ofPart;
}

// Keeps the pairs of this instance and of everything that does not show its part. In the example
// of GetOfPart, asking for A gives positions 0 and 2, without B.
GeometricFinder::Pairs GeometricFinder::Reachable::GetWithoutImages(const Instance& instance) {
  OfPart& ofPart = GetOfPart(instance.GetQORPart());
  std::vector<std::size_t> positions;
  // Both lists are ascending by construction, as merge requires, so the result keeps the order of
  // pairs.
  std::ranges::merge(ofPart.elsewhere, ofPart.inInstance[&instance], std::back_inserter(positions));
  Pairs without;
  for (const std::size_t position : positions) without.push_back(pairs[position]);
  return without;
}

// The first body of a part stands for all its bodies, which then share one Reachable. A body whose
// part lists none falls back to the null body, and so to all that is placed.
const std::shared_ptr<GeometricFinder::Reachable>& GeometricFinder::GetReachableFrom(const QORBody& body) {
  auto& reachable = scope_->reachable;
  const auto known = reachable.find(body);
  if (known != reachable.end()) return known->second;
  const std::vector<QORBody> bodies =
      body.IsNotNull() ? QORPart(interaction_, body, true).GetParentBodies() : std::vector<QORBody>();
  const QORBody first = bodies.empty() ? QORBody() : bodies.front();
  // The recursion ends because the first body is expected to come first when its own part is
  // asked, too.
  if (first != body) return reachable[body] = GetReachableFrom(first);

  Pairs pairs = bodies.empty() ? CollectPlacedRefDefPairs() : Pairs();
  for (const QORBody& own : bodies) {
    // Spares collecting entities that would all be rejected because of their body.
    if (IsBodyIgnored(own)) continue;
    for (const int entity : GetCandidateEntitiesOfBody(own, true)) pairs.push_back({entity, nullptr});
  }
  return reachable[body] = std::make_shared<Reachable>(*this, std::move(pairs));
}

GeometricFinder::Pairs GeometricFinder::CollectPlacedRefDefPairs() {
  // Grouped by body, so that entities are gathered once however many instances show them: 10
  // entities in 3 instances give 30 pairs.
  std::map<QORBody, std::vector<Instance*>> instancesOfBody;
  for (Instance* const instance : interaction_->GetInstances()) {
    for (const QORBody& body : instance->GetQORPart().GetParentBodies()) instancesOfBody[body].push_back(instance);
  }
  Pairs placed;
  for (const auto& [body, instances] : instancesOfBody) {
    for (const int entity : GetCandidateEntitiesOfBody(body, true)) {
      for (Instance* const instance : instances) placed.push_back({entity, instance});
    }
  }
  // Virtual geometry without a body is not reached through the instances above and has to be added
  // on its own.
  const std::vector<Reference*> virtualGeometries = options_->GetUseAllVirtualGeoms()
                                                        ? interaction_->GetCurveReferences(QORBody())
                                                        : options_->GetGlobalVirtualGeoms();
  for (const Reference* const reference : virtualGeometries) {
    if (!IgnoreEntity(reference->GetEntityTag())) placed.push_back(reference->GetRefDefPair());
  }
  return placed;
}

// Returns the entities of the kinds the find asks for. Two stores are involved: bodyEntities_
// keeps the raw lists by kind, and scope_ keeps the filtered result. An unfiltered request never
// enters scope_, so it cannot be mistaken for a filtered one.
std::vector<int> GeometricFinder::GetCandidateEntitiesOfBody(const QORBody& body, bool leaveOutIgnored) {
  if (!body.IsNotNull() || !options_) return {};
  if (leaveOutIgnored && scope_->candidates.contains(body)) return scope_->candidates[body];
  BodyEntities& known = bodyEntities_[body];

  const QOR::Version version =
      interaction_ ? interaction_->GetInterfaceVersion() : QOR::InterfaceManager::GetCurrentVersion();
  std::vector<int> entities;
  const auto add = [&](std::optional<std::vector<int>>& list, const auto& ask) {
    // An unset list has not been asked for yet; an empty one has, and is not asked for again. The
    // body of each entity is noted on the way, which saves GetBodyOfEntity a lookup.
    if (!list) {
      list = ask();
      for (const int entity : *list) bodyOfEntity_.emplace(entity, body);
    }
    Append(entities, *list);
  };
  if (!body.IsWireBody()) add(known.faces, [&] { return body.GetFaces(version); });
  // One curve type among the desired ones is enough to bring in all edges; ShouldIgnore later
  // drops those of other types.
  if (std::ranges::any_of(desiredGeometryTypes_, IsCurveGeometryType)) {
    add(known.edges, [&] { return body.GetEdges(version); });
  }
  // Nothing can refer to the vertex of a body that is a single point; such bodies carry free curves.
  if (desiredGeometryTypes_.contains(QOR::GeometricFindGeometryTypePoint) && body.GetType() != BX::BodyType::Minimum) {
    add(known.vertices, [&] { return body.GetVertices(version); });
  }
  add(known.virtualGeometries, [&] { return GetVirtualGeometriesOfBody(body); });
  if (!leaveOutIgnored) return entities;

  std::erase_if(entities, [this](int entity) { return IgnoreEntity(entity); });
  scope_->candidates[body] = entities;
  return entities;
}

// The lists in the options are not sorted by body and may overlap, so references are filtered by
// body here and each entity is taken once.
std::vector<int> GeometricFinder::GetVirtualGeometriesOfBody(const QORBody& body) {
  std::vector<Reference*> references;
  if (options_->GetUseAllVirtualGeoms()) {
    if (interaction_) references = interaction_->GetCurveReferences(body);
  } else {
    references = options_->GetLocalVirtualGeoms();
    for (const auto& more : {options_->GetSymmetryPlanes(), options_->GetCoplaxisReferences()}) {
      references.insert(references.end(), more.begin(), more.end());
    }
  }
  std::vector<int> entities;
  for (const Reference* const reference : references) {
    const int entity = reference->GetEntityTag();
    if (GetBodyOfEntity(entity) == body && std::ranges::find(entities, entity) == entities.end()) {
      entities.push_back(entity);
    }
  }
  return entities;
}

// The answer is remembered even when it is a null body. Without an interaction the current
// interface version is asked instead.
QORBody GeometricFinder::GetBodyOfEntity(int entity) {
  const auto found = bodyOfEntity_.find(entity);
  if (found != bodyOfEntity_.end()) return found->second;
  const QORBody body = interaction_ ? interaction_->EntityGetParentBody(entity)
                                    : QORBody::GetMainBodyOfEntity(QOR::InterfaceManager::GetCurrentVersion(), entity);
  return bodyOfEntity_[entity] = body;
}

bool GeometricFinder::IgnoreSeed(const RefDefPair& seed) {
  return relationshipFinder_ && relationshipFinder_->IgnoreSeed(seed);
}

// Each entity is judged once for as long as scope_ lasts. Without options or interaction nothing
// is ignored and nothing is recorded, so a later call can still judge.
bool GeometricFinder::IgnoreEntity(int entity) {
  if (!options_ || !interaction_) return false;
  if (!scope_->testedEntities.contains(entity)) {
    if (ShouldIgnore(entity)) scope_->ignoredEntities.insert(entity);
    scope_->testedEntities.insert(entity);
  }
  return scope_->ignoredEntities.contains(entity);
}

// Bodies are looked up by tag in the same set as their entities.
bool GeometricFinder::IsBodyIgnored(const QORBody& body) const { return scope_->ignoredEntities.contains(body.tag()); }

// Uses options_ and interaction_ unchecked, so it has to be reached through IgnoreEntity. The
// first reason that applies decides, and entities that pass every test are kept.
bool GeometricFinder::ShouldIgnore(int entity) {
  const QORBody parent = interaction_->EntityGetParentBody(entity);
  if (parent.IsNotNull() && IsBodyIgnored(parent)) return true;

  const GeometryType type = cache_->GetOrCreateFoundRelationshipData({entity, nullptr}).GetGeometryData().GetType();
  // The type is read without an instance, since a placement does not change it.
  if (!desiredGeometryTypes_.contains(type)) return true;

  BXUtils& kernel = interaction_->GetBXUtils();
  const bool isFace = kernel.EntityIsFace(entity);
  if (isFace && interaction_->Model()->TopolHasRigidFeature(entity) &&
      !interaction_->GetGeometricFindOptions()->ShouldFindIncludeRPFTopol(entity)) {
    return true;
  }
  if (interaction_->Model()->TopolHasAssociatedNonVariationalComplexFeature(entity)) return true;
  if (IsOpenPartOfConstruction(entity)) return true;
  if (kernel.GeometryIsSupported(entity, true) && IsUnusedFreeGeometry(entity)) return true;
  if (relationshipFinder_ && (relationshipFinder_->IsEntityExcludedFromFind(entity) ||
                              relationshipFinder_->IsDependentOffsetOfEntityBeingReplaced(entity))) {
    return true;
  }
  if (kernel.EntityIsVertex(entity)) {
    // A tag other than 0 from either query means the vertex is left out.
    return kernel.VertexFindEdgeOfType(entity) || kernel.VertexGetEdgesSplitZeroLength(entity);
  }
  // Edges end here, so the last test concerns faces alone; free geometry that got this far is
  // kept.
  if (kernel.EntityIsEdge(entity)) return kernel.EdgeGetZeroLengthPoint(entity);
  return isFace && IsFaceOfPresentEdit(entity, type);
}

// Edges and vertices at the rim of a construction body, and all of a label that an edit needs for a while.
bool GeometricFinder::IsOpenPartOfConstruction(int entity) {
  const QORBody owner = QORBody::QORBodyOfEntity(entity);
  // Entities without a body, or of an ordinary one, are never open parts, so the label below
  // matters for construction bodies only.
  if (!owner.IsNotNull() || !owner.IsConstructionBody(interaction_->GetInterfaceVersion())) return false;
  BXUtils& kernel = interaction_->GetBXUtils();
  return kernel.EntityIsEdgeOfType3701(entity) ||
         (kernel.EntityIsVertex(entity) && !kernel.VertexGetEdgesOfType(entity).empty()) ||
         interaction_->IsTemporaryNotchBlendLabelled(owner.tag());
}

// Free geometry counts only when the find was given it, and when it stands for nothing else.
bool GeometricFinder::IsUnusedFreeGeometry(int entity) {
  // When all virtual geometry is in use, no list is consulted. Otherwise the reference has to be
  // in the local or global list, compared by its pair and not by its address.
  const auto isGiven = [this](const Reference* reference) {
    if (options_->GetUseAllVirtualGeoms()) return reference->IsGeometrySupported();
    const auto isSame = [pair = reference->GetRefDefPair()](const Reference* given) {
      return given->GetRefDefPair() == pair;
    };
    return std::ranges::any_of(options_->GetLocalVirtualGeoms(), isSame) ||
           std::ranges::any_of(options_->GetGlobalVirtualGeoms(), isSame);
  };
  const std::vector<Reference*> references = Reference::FindInteractionReferences(interaction_, entity);
  // A single unsuitable reference is enough: with two references of which only one was given, the
  // geometry is left out. One without references was given by nobody.
  return references.empty() || std::ranges::any_of(references, [&](const Reference* reference) {
           return !isGiven(reference) || reference->IsEquivalenceClassHeadReference() ||
                  reference->IsCoplaxisPlaneReference() || reference->IsOwnedGeometryProxy() ||
                  !OwnedPointsOf<CentrePoint>(*reference).empty();
         });
}

// Blends and flanges that follow the edit by themselves.
bool GeometricFinder::IsFaceOfPresentEdit(int face, GeometryType type) {
  const ConfigureManagerBase* const manager =
      relationshipFinder_ ? relationshipFinder_->GetConfigureManager() : nullptr;
  // Planes, cylinders and cones are never dropped as blends, whatever the model says about them.
  const bool canBeUnder = type == QOR::GeometricFindGeometryTypePlane ||
                          type == QOR::GeometricFindGeometryTypeCylinder || type == QOR::GeometricFindGeometryTypeCone;
  const bool isBlend = !canBeUnder && ShouldIgnoreBlendFaces() && interaction_->Model()->EntityIsBlend(face);
  // A ribbon blend known to the manager is spared here but still has to pass the flange test.
  if (isBlend && !(manager && manager->EntityIsRibbonBlend(face))) return true;
  return manager && manager->IsContourFlangeFaceUndergoingEditOfType(face, QOR::ContourFlangeEditTypeEqualRadii);
}

bool GeometricFinder::FilterEntity(int entity) {
  // The timer lives until the function returns, so it spans the chamfer test; without an
  // interaction there is no collector to give it.
  std::optional<StageTimer> timer;
  if (interaction_) timer.emplace(interaction_->GetInfoCollector(), InfoCollectorType::FilterSeed);
  return IsChamferEntity(entity);
}

// Faces are tested in any case, edges and vertices only when geometric chamfers are wanted and the
// entity belongs to a profile.
bool GeometricFinder::IsChamferEntity(int entity) {
  if (!interaction_) return false;
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto isChamfer = [this](int candidate) {
    return relationshipFinder_ ? relationshipFinder_->IsChamfer(candidate)
                               : interaction_->Model()->EntityIsChamfer(candidate);
  };
  if (kernel.EntityIsFace(entity)) return isChamfer(entity);
  if (!interaction_->GetGeometricFindOptions()->GetFindGeometricChamfers() || !interaction_->IsProfileEntity(entity)) {
    return false;
  }
  if (kernel.EntityIsEdge(entity)) return isChamfer(entity);
  // One chamfer among its edges makes a vertex count as part of it.
  return kernel.EntityIsVertex(entity) && std::ranges::any_of(kernel.VertexGetOrientedEdges(entity), isChamfer);
}

// Extends edges in place and returns true if there were both edges and chamfers to work with.
// Without an interaction edges stays as it was.
bool GeometricFinder::AddEdgesAdjacentToChamfers(OrientedEdges& edges) {
  if (!interaction_) return false;
  std::vector<int> tags;
  for (const auto& [edge, sense] : edges) tags.push_back(edge);
  ChamferDataUnit::Chains chains;
  interaction_->Model()->EntityIdentifyChamfers(tags, QOR::ChamferIdentifyTypeDependent,
                                                interaction_->GetDefaultEntityIdentifyChamfersOptions(), nullptr,
                                                &chains, nullptr);
  std::vector<int> chamfers;
  for (const std::vector<ChamferDataUnit>& chain : chains) {
    for (const ChamferDataUnit& chamfer : chain) {
      // Chamfers without an offset configuration add no neighbours.
      if (chamfer.offsetConfiguration != ChamferDataUnit::OffsetConfiguration::None) {
        chamfers.push_back(chamfer.chamferEntity);
      }
    }
  }
  // The loop appends to edges, which could invalidate its iterators, so it runs over a copy. This
  // also keeps added neighbours from being extended in turn.
  const OrientedEdges given = edges;
  for (const auto& [edge, sense] : given) {
    for (const int chamfer : chamfers) {
      for (const auto& [neighbour, neighbourSense] :
           interaction_->GetBXUtils().EdgeGetAdjacentEdgesWithSenses(chamfer)) {
        // The neighbour's sense is relative to the chamfer and is turned by that of the given
        // edge: -1 and -1 give 1.
        edges.emplace_back(neighbour, neighbourSense * sense);
      }
    }
  }
  return !chamfers.empty() && !given.empty();
}

}  // namespace VOVERAD019
