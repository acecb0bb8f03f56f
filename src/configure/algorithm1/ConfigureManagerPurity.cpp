// Purity: a pure entity is held by nothing but the topology around it, and can be left to the change of its neighbours.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/Rule.h"

namespace VOVERAD019 {

// Runs through a row of checks, each of which can only reject. The boundary comes last because it
// repeats the whole row for the edges and vertices. A caller narrows the question through the
// terms, such as an object that should not count or a plate that may own the face.
bool ConfigureManager::IsPureQOREntity(int entity, const PurityTerms& terms) {
  if (IsEntityForcedImpure(entity) || IsImpureDueToBlendRadiusChangeControl(entity)) return false;
  if (!IsPureQOREntityObjectCheck(entity, terms.countFound, terms.excluded, terms.allowEndData)) return false;
  if (interaction_->GetBXUtils().EntityIsFace(entity) && !IsFacePure(entity, terms)) return false;
  if (IsRoundCornerHeld(entity) || IsCornerHeldByLength(entity)) return false;
  return !terms.countBoundary || IsBoundaryPure(entity, terms);
}

// What the toolkit knows of a face: features, blends, plates.
bool ConfigureManager::IsFacePure(int face, const PurityTerms& terms) {
  if (interaction_->Model()->TopolHasRigidFeature(face) || IsUnderOfHoldingFeature(face)) return false;
  if (terms.countDependentBlends) {
    // With countDependentBlends off, a blend does not ask for its own dependent blends, which
    // keeps this recursion one step deep. The boundary of the blend is left out as well.
    const PurityTerms blendTerms{.countFound = terms.countFound,
                                 .countDependentBlends = false,
                                 .plate = terms.plate,
                                 .allowEndData = false,
                                 .countBoundary = false};
    std::vector<int> blends;
    interaction_->Model()->EntityGetDependentBlends(face, blends);
    for (const int blend : blends) {
      // A blend that does not lie on an analytic surface is passed over and cannot make the face
      // impure.
      if (interaction_->GetBXUtils().EntityIsAnalyticSurface(blend) && !IsPureQOREntity(blend, blendTerms))
        return false;
    }
  }
  const int plate = interaction_->Model()->FaceGetPlate(face);
  if (!plate) return true;
  // Belonging to a plate makes a face impure unless the caller named that very plate. With
  // terms.plate at 0, a face of any plate fails. A layer face of a constructed plate fails even
  // for the named plate.
  return plate == terms.plate && !(interaction_->Model()->FaceIsLayerFace(face) && IsPlateConstructed(plate));
}

// An entity for which no boundary is collected, such as a vertex, a reblend face or an edge that
// is a section entity, passes, since all_of is true for an empty list.
bool ConfigureManager::IsBoundaryPure(int entity, const PurityTerms& terms) {
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<int> boundary;
  if (kernel.EntityIsFace(entity)) {
    if (!IsReblend(entity)) boundary = kernel.FaceGetEdgesAndVertices(entity);
  } else if (kernel.EntityIsEdge(entity) && !interaction_->IsASectionEntity(entity)) {
    boundary = kernel.EdgeGetVertices(entity);
  }
  PurityTerms boundaryTerms = terms;
  // The vertices of a face are already in the list next to its edges, so an edge need not ask for
  // its own again.
  boundaryTerms.countBoundary = false;
  return std::ranges::all_of(boundary, [&](int part) { return IsPureQOREntity(part, boundaryTerms); });
}

// Objects that use the entity.

bool ConfigureManager::IsPureQOREntityObjectCheck(int entity, bool countFound, const Object* excluded,
                                                  bool allowEndData) {
  if (IsEntityOnBodyWithCoordinateSystem(entity)) return false;
  std::vector<Reference*> references;
  const auto addReferences = [&](int used) {
    const std::vector<Reference*> found = Reference::FindInteractionReferences(interaction_, used);
    references.insert(references.end(), found.begin(), found.end());
  };
  // What refers to the section entities made from this entity holds it too, so their references
  // are judged together with its own.
  if (interaction_->IsASourceEntityForSection(entity)) {
    std::ranges::for_each(interaction_->GetSectionEntitiesIncludingVertices(entity), addReferences);
  }
  addReferences(entity);
  return std::ranges::all_of(references, [&](Reference* reference) {
    const auto& users = reference->GetUsingObjects();
    // A reference that nothing uses holds nothing, except where it belongs to an initial seed and
    // refers to sections.
    if (users.empty()) return !(IsInitialSeedEntity(reference->GetEntityTag()) && reference->DoesReferToSections());
    return std::ranges::none_of(users, [&](Object* user) {
      // The excluded object is skipped so that a caller can ask whether anything besides itself
      // holds the entity.
      return user != excluded && IsHeldByObject(entity, *reference, *user, countFound, allowEndData);
    });
  });
}

// True means held, the opposite of the purity helpers it calls, hence the negations. An object
// type that is not listed counts as holding, so a new type makes entities impure until a case is
// added for it.
bool ConfigureManager::IsHeldByObject(int entity, Reference& reference, Object& user, bool countFound,
                                      bool allowEndData) {
  switch (user.GetType()) {
    case QOR::ObjectTypeRelation:
      return IsHeldByRelation(entity, reference, static_cast<Relation&>(user), countFound, allowEndData);
    case QOR::ObjectTypeVirtualVertex:
      return !IsVirtualVertexPure(static_cast<VirtualVertex*>(&user), countFound);
    case QOR::ObjectTypeRule: {
      const auto& rule = static_cast<Rule&>(user);
      // A rule holds the entity only if the application defined it and it is not relaxed.
      return rule.GetState() != QOR::RuleStateRelax && rule.IsApplicationDefined();
    }
    case QOR::ObjectTypeEquivalenceClass:
      return IsHeldByClass(reference, static_cast<EquivalenceClass&>(user), countFound);
    case QOR::ObjectTypeUserDefinedPattern:
    case QOR::ObjectTypeRectangularPattern:
    case QOR::ObjectTypeCircularPattern:
      return !IsPurePatternMember(static_cast<Pattern*>(&user), entity);
    case QOR::ObjectTypeContourFlange:
    case QOR::ObjectTypeCorner:
      return false;
    default:
      return true;
  }
}

// A blend or chamfer that repeats with its occurrence is made again there.
bool ConfigureManager::IsPurePatternMember(Pattern* pattern, int entity) {
  // Stays empty for a chamfer, which then passes the chain test below without further questions.
  std::vector<int> chain;
  if (IsReblend(entity)) {
    interaction_->Model()->EntityGetBlendExcChainWithMutuallyDependent(entity, chain);
  } else if (!IsRechamfer(entity)) {
    return false;
  }
  if (reblendFaces_.contains(entity)) return false;
  const int occurrence = pattern->FindOccurrenceFromTag(entity, nullptr, true);
  // An occurrence of 0 or less passes without a look at the chain. Otherwise the whole chain must
  // lie in the same occurrence: a blend in occurrence 2 is pure if its chain is in 2 throughout,
  // and impure if one face of it is in 3.
  return occurrence <= 0 || std::ranges::all_of(chain, [&](int face) {
           return pattern->FindOccurrenceFromTag(face, nullptr, true) == occurrence;
         });
}

// The coordinate system must not be null. It is excluded from the check, as it would otherwise
// hold its own reference entities and could not be pure. Without reference entities it counts as
// pure.
bool ConfigureManager::IsPureCoordinateSystemObjectCheck(const CoordinateSystem* coordinateSystem) {
  std::vector<int> entities;
  coordinateSystem->AppendReferenceEntities(entities);
  return std::ranges::all_of(entities, [&](int entity) {
    return !IsInitialSeedEntity(entity) && IsPureQOREntityObjectCheck(entity, false, coordinateSystem, false);
  });
}

// With the faces that go along.

std::set<int> ConfigureManager::GatherOffsetAndCoincidentFaces(int face) {
  // Anything but a face gives an empty set, which does not even contain the entity itself.
  if (!interaction_->GetBXUtils().EntityIsFace(face)) return {};
  const std::vector<int> faces = KYMUtils::FindOffsetOrCoincidentFaces(GetVersion(), face, true, true);
  return {faces.begin(), faces.end()};
}

// Spreads in waves from the entity over offset and coincident faces. Without a set for the impure
// ones it stops at the first failure; with one it visits them all and collects each face that
// failed.
bool ConfigureManager::IsPureIncludingOffsetAndCoincidentFaces(int entity, std::set<int>* impure,
                                                               const PurityTerms& terms) {
  bool isPure = true;
  std::set<int> visited, coincident;
  for (std::set<int> wave = {entity}; !wave.empty();) {
    std::set<int> next;
    for (const int face : wave) {
      // Offset faces can name each other, and this is what ends the loop. If A and B are offset to
      // one another, the waves are A, B and A again; the last one is skipped and leaves nothing to
      // go on with.
      if (!visited.insert(face).second) continue;
      if (!IsPureCached(face, terms)) {
        if (!impure) return false;
        impure->insert(face);
        isPure = false;
      }
      std::vector<int> ownSide, otherSide, group;
      interaction_->Model()->FaceGetOffsetFaces(face, ownSide, otherSide);
      // Those on one surface are asked for once.
      if (!coincident.contains(face)) interaction_->Model()->FaceGetCoiControlFaces(face, group);
      coincident.insert(group.begin(), group.end());
      // The coincident faces go into the next wave too, so each is still judged for its own
      // purity. Just the query for their group is saved.
      for (const std::vector<int>* const faces : {&ownSide, &otherSide, &group})
        next.insert(faces->begin(), faces->end());
    }
    wave = std::move(next);
  }
  return isPure;
}

// The question that is asked over and over: what held the entity before the find.
bool ConfigureManager::IsPureCached(int entity, const PurityTerms& terms) {
  // The cache is keyed by entity alone, so it may serve one set of terms only. Any other terms are
  // worked out anew.
  if (terms != PurityTerms{.countFound = false}) return IsPureQOREntity(entity, terms);
  const auto known = purity_.find(entity);
  if (known != purity_.end()) return known->second;
  // The answer is kept as it was at the first question. A later change to what the check depends
  // on does not show here unless the entry is dropped.
  return purity_[entity] = IsPureQOREntity(entity, terms);
}

// A thickness face is moved with its plate as a whole only when nothing else claims it.
bool ConfigureManager::IsThicknessFacePureEnoughToBeRigidToPlate(int face, int plate, bool countFound,
                                                                 bool allowComplexFeature, bool isNested) {
  const std::vector<Reference*> references = Reference::FindInteractionReferences(interaction_, face, true);
  // Only the first reference is looked at for its behaviour, and the test for an empty list has to
  // come before that.
  if (!references.empty() && references.front()->GetBehaviour() == QOR::ReferenceBehaviourPositioning) return false;
  // Passing the plate keeps the face's own plate from making it impure. An initial seed is moved
  // in its own right and so is refused.
  if (IsInitialSeedEntity(face) || !IsPureQOREntity(face, {.countFound = countFound, .plate = plate})) return false;
  if (!allowComplexFeature && interaction_->Model()->EntityHasDependentComplexFeature(face)) return false;
  if (interaction_->Model()->TopolHasComplexFeature(face) && interaction_->Model()->TopolIsRemainVariational(face))
    return false;
  if (interaction_->Model()->EntityIsBlend(face)) return false;
  std::vector<int> blends;
  interaction_->Model()->EntityGetDependentBlends(face, blends);
  // Dependent blends are judged under the same plate but without their edges and vertices.
  const PurityTerms blendTerms{.countFound = countFound, .plate = plate, .countBoundary = false};
  if (!std::ranges::all_of(blends, [&](int blend) { return IsPureQOREntity(blend, blendTerms); })) return false;

  // The found group is looked up at the outer call only. Two thickness faces in one group would
  // otherwise ask about each other without end.
  const ConfigureFoundData* const group = isNested ? nullptr : foundData_->ContainsEntity(face);
  return !group || std::ranges::all_of(group->entities, [&](int other) {
    if (other == face) return true;
    if (interaction_->Model()->FaceIsThicknessFace(other)) {
      return IsThicknessFacePureEnoughToBeRigidToPlate(other, interaction_->Model()->FaceGetPlate(other), countFound,
                                                       allowComplexFeature, true);
    }
    // A member that is not a thickness face gets no plate in its terms and is judged without its
    // boundary.
    return IsPureQOREntity(other, {.countFound = countFound, .allowEndData = false, .countBoundary = false});
  });
}

}  // namespace VOVERAD019
