/*
 * Decides whether something of its own holds an entity, so that it cannot simply go along with a
 * change. The usual way in first has the entity's feature data, classes and relations looked up,
 * then runs one chain of tests in which the first failure settles the answer. The chain goes from
 * the entity to its references, from these to the objects that use them, and then to its feature,
 * plate, blends and boundary. Terms travels down that path, and each step passes on only the
 * allowances that fit its parts, which also keeps the recursion short. Answers on default terms
 * are kept by entity, and nothing here clears them.
 */
#include "configure/purity/ImpurityTests.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/DrivenApart.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/Rule.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {

std::optional<bool> ImpurityTests::EntityIsImpureIncludingConfigureConnections(int entity) {
  // The expansion comes before the connections are read, and when it fails the answer is none
  // rather than a guess.
  if (!purity_.ExpandPure(entity)) return std::nullopt;
  const auto connections = purity_.GetConnections().GetDependentObjects(entity);
  // One connection that is neither redundant nor pure settles the matter, and the entity itself is
  // then not tested.
  const bool isTied = std::ranges::any_of(connections, [](const ConfigureConnection* connection) {
    return !connection->IsRedundant() && !connection->IsPure();
  });
  return isTied ? true : EntityIsImpure(entity, {});
}

std::optional<bool> ImpurityTests::EntityIsImpure(int entity, const Terms& terms) {
  // Terms are compared field by field, so a single changed allowance bypasses the kept answers,
  // both for reading and for writing. An answer on special terms can therefore not pass for a
  // usual one.
  const bool isUsual = terms == Terms();
  if (const auto known = answers_.find(entity); isUsual && known != answers_.end()) return known->second;
  ConfigureManager2& manager = purity_.GetManager();
  std::optional<bool> isImpure;
  // When the feature data cannot be added, the answer stays none. On the usual terms that none is
  // kept too, so asking again for the same entity returns it without another attempt.
  if (manager.Features().AddConnectedComplexProceduralFeatureData(entity)) {
    // The find has to run before the test, which judges by the objects that use the references of
    // the entity and by what was found for it.
    manager.Find().FindEquivalenceClassesAndRelations({{entity, nullptr}});
    isImpure = !IsPureQOREntity(entity, terms);
    // The wire is asked only about an entity that has passed so far. It can turn a pure one into a
    // held one, but not the reverse.
    const bool isOpenWire = !*isImpure && manager.GetInteraction()->IsProfileOrSketchEntity(entity);
    if (isOpenWire) isImpure = IsHeldThroughWire(entity, terms);
  }
  if (isUsual) answers_[entity] = isImpure;
  return isImpure;
}

// An edge holds its faces by itself; its ends count where it belongs to a wire.
bool ImpurityTests::AreEndsImpure(int entity) {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // For a wire edge this leaves the terms equal to the default ones, so the answer is shared with
  // EntityIsImpure(entity, {}). For an edge of a solid they differ, and the test runs anew at each
  // call.
  const bool countBoundary =
      interaction.GetBXUtils().EntityIsEdgeOfType3701(entity) || interaction.EntityIsProfileOrSketchEdge(entity);
  // A failed configure reads as not held here; callers that must tell the two apart need
  // EntityIsImpure.
  return EntityIsImpure(entity, {.countBoundary = countBoundary}).value_or(false);
}

namespace {

// A curve that nothing but its surfaces decides.
bool IsMadeOfItsFaces(EntityClass curve) {
  return curve == EntityClass::IntersectionCurve || curve == EntityClass::SurfaceCurve;
}

}  // namespace

// True when nothing holds the entity. A direct call skips the kept answers, the find and the later
// test of the wire, all of which belong to EntityIsImpure, so the answer rests on what has been
// found by then.
bool ImpurityTests::IsPureQOREntity(int entity, const Terms& terms) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  const RefDefPair pair = {entity, nullptr};
  // Entity 0 counts as pure, and is caught before the kernel is asked about it.
  if (!entity || IsMadeOfItsFaces(kernel.EntityGetGeometryClass(entity))) return true;
  const bool isReblend = manager.IsReblend(entity);
  if (purity_.IsImpureSeed(entity) || manager.IsMadeRigid(pair) || manager.IsEffectivelyScaled(pair)) return false;
  if (isReblend && !IsReblendCandidate(entity)) return false;
  if (manager.Profiles().IsVertexUsedInCylinderHeightConstruction(entity) || HasEqualLengthRelation(entity) ||
      manager.IsCornerHeldByLength(entity)) {
    return false;
  }

  Terms objectTerms = terms;
  // A blend that is made again gets this allowance for its own users only. With allowEndData false
  // in the terms, the object check sees true, while the tests of dependent blends and of the
  // boundary still see false.
  objectTerms.allowEndData = terms.allowEndData || isReblend;
  Objects excluded;
  // Terms can name one excluded object, whereas the object check takes a set, because
  // IsFacePureBetweenEdges has to leave out several.
  if (terms.excluded) excluded.insert(terms.excluded);
  if (!IsPureQOREntityObjectCheck(entity, excluded, objectTerms)) return false;
  const bool isFace = kernel.EntityIsFace(entity);
  if (isFace && !IsPureQOREntityFeatureAndPlateChecks(entity, terms.plate)) return false;
  if (isFace && terms.countDependentBlends && !AreDependentBlendsPure(entity, terms)) return false;
  const bool isOfWire = interaction.IsProfileOrSketchEntity(entity);
  Terms boundaryTerms = terms;  // what was found for the edges of a chamfer holds again once it is made again
  boundaryTerms.countFound = terms.countFound && !manager.IsChamfer(entity);
  // The boundary of a blend that is made again is passed over, unless the blend belongs to a wire.
  if (terms.countBoundary && (!isReblend || isOfWire) && !IsPureQOREntityBoundaryCheck(entity, boundaryTerms))
    return false;
  if (kernel.EntityIsVertex(entity) && !kernel.VertexGetEdgesOfType(entity).empty() &&
      manager.Tipping().IsLoneTangentTippingVertex(entity)) {
    return false;
  }
  if (isOfWire && !IsPureQOREntityProfileOrSketchWireBodyEntityChecks(entity)) return false;
  // The list is needed only for the call; what counts is whether slots were found on the face.
  std::vector<Slotdog> slots;
  return !isFace || !interaction.FaceFindSlotdogs(entity, slots);
}

// A blend that is made again can be left to the face change, unless the edit is about its radius.
bool ImpurityTests::IsReblendCandidate(int blend) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  // All of these must hold. The last one is an option of the host and does not depend on the
  // blend: with the axis type no blend is a candidate, so IsPureQOREntity returns false for each
  // blend that is made again.
  return !interaction.BlendIsSharp(blend) && !manager.IsRoundCornerHeld(blend) &&
         !manager.IsImpureDueToBlendRadiusChangeControl(blend) &&
         !manager.TestGetBlendRadiusChangeRuleData().contains(blend) &&
         interaction.GetConfigureOptions()->GetBlendTippingPositionType() != QOR::BlendTippingPositionTypeAxis;
}

bool ImpurityTests::HasEqualLengthRelation(int entity) const {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  const auto has = [&](int edge) {
    const Reference* const reference = interaction.FindInReferenceMap(edge, nullptr);
    return reference && !reference->GetRelationsOfType(QOR::RelationTypeEqualLength, false).empty();
  };
  // A vertex is held as soon as one of its edges has such a relation. For a face both kernel tests
  // fail and the answer is false.
  BXUtils& kernel = interaction.GetBXUtils();
  if (kernel.EntityIsEdge(entity)) return has(entity);
  return kernel.EntityIsVertex(entity) && std::ranges::any_of(kernel.VertexGetOrientedEdges(entity), has);
}

bool ImpurityTests::AreDependentBlendsPure(int face, const Terms& terms) {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // The blends are tested without their own dependent blends and without their boundary, so the
  // recursion ends with them.
  const Terms blendTerms = {
      .countFound = terms.countFound, .plate = terms.plate, .allowEndData = false, .countBoundary = false};
  std::vector<int> blends;
  interaction.Model()->EntityGetDependentBlends(face, blends);
  // Blends whose surface is not analytic are passed over, and a face without dependent blends
  // passes.
  return std::ranges::all_of(blends, [&](int blend) {
    return !interaction.GetBXUtils().EntityIsAnalyticSurface(blend) || IsPureQOREntity(blend, blendTerms);
  });
}

bool ImpurityTests::IsPureQOREntityBoundaryCheck(int entity, const Terms& terms) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  // This stays empty for a vertex, for an edge of a section and for what is neither face nor edge,
  // and an empty boundary holds nothing.
  std::vector<int> boundary;
  if (kernel.EntityIsFace(entity)) {
    boundary = kernel.FaceGetEdgesAndVertices(entity);
  } else if (kernel.EntityIsEdge(entity) && !interaction.IsASectionEntity(entity)) {
    boundary = kernel.EdgeGetVertices(entity);
  }
  const bool isSelected = kernel.EntityIsEdge(entity) && manager.IsEffectivelySelectedOrScaled({entity, nullptr});
  // With countBoundary false the parts do not ask for their own boundary in turn; otherwise a face
  // would lead to its edges and these to their vertices again.
  const Terms partTerms = {
      .countFound = terms.countFound, .allowEndData = terms.allowEndData, .countBoundary = false, .bevel = terms.bevel};
  return std::ranges::all_of(boundary, [&](int part) {
    // An end that is selected or scaled together with its edge moves with it and cannot hold it
    // back.
    if (!part || (isSelected && manager.IsEffectivelySelectedOrScaled({part, nullptr}))) return true;
    return !EntityIsImpure(part, partTerms).value_or(false);
  });
}

bool ImpurityTests::IsPureQOREntityFeatureAndPlateChecks(int face, int plate) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  // Belonging to a rigid feature is enough to hold the face, except where the feature is one of a
  // sparse pattern.
  const int feature = interaction.Model()->TopolGetRigidFeature(face);
  if (feature && !IsRigidFeatureOfSparsePattern(feature)) return false;
  if (manager.IsUnderOfHoldingFeature(face)) return false;
  const int own = interaction.Model()->FaceGetPlate(face);
  if (!own) return true;
  // With the default plate 0, a face that has a plate cannot match it, so only the exception for
  // corner thickness faces is left.
  const bool isFreeOfPlate =
      own == plate || (interaction.IsCornerThicknessFace(face) &&
                       !interaction.Model()->TopolHasAssociatedNonVariationalComplexFeature(face));
  // A layer face of a constructed plate is held even by the permitted plate: with plate 5 and own
  // 5 the first part is true, but the second still makes the answer false.
  return isFreeOfPlate && !(interaction.Model()->FaceIsLayerFace(face) && manager.IsPlateConstructed(own));
}

// Objects that use the entity.

bool ImpurityTests::IsPureQOREntityObjectCheck(int entity, const Objects& excluded, const Terms& terms) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  if (manager.IsEntityOnBodyWithCoordinateSystem(entity)) return false;
  if (manager.Find().IsEntityAssociatedWithUnRelaxedRule(entity, terms.countFound)) return false;
  std::vector<int> named;
  // What is held through a section counts for its source, so the references of the section
  // entities are searched along with those of the entity.
  if (interaction.IsASourceEntityForSection(entity)) named = interaction.GetSectionEntitiesIncludingVertices(entity);
  named.push_back(entity);
  return std::ranges::all_of(named, [&](int each) {
    return std::ranges::all_of(Reference::FindInteractionReferences(&interaction, each), [&](Reference* reference) {
      const std::vector<Object*> users = reference->GetObjects();
      // A reference without users holds nothing, unless it refers to sections and belongs to an
      // initial seed.
      if (users.empty()) return !(manager.IsInitialSeedEntity(each) && reference->DoesReferToSections());
      // The entity that was asked about is passed on, not the section entity through which the
      // reference was found.
      return std::ranges::none_of(
          users, [&](Object* user) { return !excluded.contains(user) && IsHeldBy(entity, *reference, *user, terms); });
    });
  });
}

bool ImpurityTests::IsHeldBy(int entity, Reference& reference, Object& user, const Terms& terms) {
  ConfigureManager2& manager = purity_.GetManager();
  // The casts below rely on the type that each object reports. A type without a case here counts
  // as holding, so a new kind of object blocks the change until it is given one.
  switch (user.GetType()) {
    case QOR::ObjectTypeRelation:
      return IsHeldByRelation(entity, reference, static_cast<Relation&>(user), terms);
    case QOR::ObjectTypeVirtualVertex:
      return !IsVirtualVertexPure(static_cast<VirtualVertex&>(user), terms);
    case QOR::ObjectTypeRule: {
      const auto& rule = static_cast<Rule&>(user);
      return rule.GetState() != QOR::RuleStateRelax && rule.IsApplicationDefined();
    }
    case QOR::ObjectTypeEquivalenceClass: {
      auto& members = static_cast<EquivalenceClass&>(user);
      // A class that can be followed lets go of its members; otherwise the manager decides. With
      // followPure false this way out is closed and the manager is asked at once.
      if (terms.followPure && members.IsIdenticalClass() && IsIdenticalECPureCandidate(members)) return false;
      return manager.IsHeldByClass(reference, members, terms.countFound);
    }
    case QOR::ObjectTypeUserDefinedPattern:
    case QOR::ObjectTypeRectangularPattern:
    case QOR::ObjectTypeCircularPattern:
      return !IsPatternPure(static_cast<Pattern&>(user), entity);
    case QOR::ObjectTypeMirror:
      return !IsMirrorPure(static_cast<Mirror&>(user), reference);
    case QOR::ObjectTypeContourFlange:
    case QOR::ObjectTypeCorner:
      return false;
    case QOR::ObjectTypeControlPoint:
    case QOR::ObjectTypeInterpolationPoint:
      return IsHeldByPointOfCurve(user);
    default:
      return true;
  }
}

bool ImpurityTests::IsHeldByRelation(int entity, Reference& reference, Relation& relation, const Terms& terms) {
  if (terms.followPure && relation.GetRelationType() == QOR::RelationTypeOffset && IsPureOffsetRelation(relation)) {
    return false;
  }
  // Whether a relation leaves the bevel alone depends on which faces the purity manager has
  // reached so far, so the answer can change as it goes on.
  const auto isReached = [this](int face) { return purity_.HasReached(face); };
  if (terms.bevel && LeavesBevelAlone(relation, entity, terms.bevel, isReached)) return false;
  // The layer can only release what the manager considers held. With Layer::None it releases
  // nothing, and the manager's word stands.
  return purity_.GetManager().IsHeldByRelation(entity, reference, relation, terms.countFound, terms.allowEndData) &&
         !IsRelationPureForPlateLayers(relation, terms.layer);
}

// Between two faces of one part that nothing but the distance ties together. One that does not hold yet moves nothing.
bool ImpurityTests::IsPureOffsetRelation(Relation& relation) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  // The references are read only after these tests, which include that their combination is valid.
  const bool isOpen = relation.GetRelationType() == QOR::RelationTypeOffset && !relation.GetIsDangling() &&
                      relation.IsReferenceCombinationValid() && !relation.HasEmptyEquivalenceClass() &&
                      relation.GetIsValueConstrained() && !interaction.DefineOffsetRelationDistanceAsRules(&relation) &&
                      !manager.IsRelationRelaxed(&relation) && !relation.IsLoopOffsetRelation() &&
                      !manager.Relations().AutoRelaxIncludesRelation(&relation) && !IsHeldRigidly(relation);
  bool isSatisfied = false;
  // The return value and the flag are separate answers, and both must be true. A relation that is
  // not open is not evaluated at all.
  if (!isOpen || !relation.IsSatisfied(isSatisfied) || !isSatisfied) return false;
  const ReferenceBase* const ends[] = {relation.GetReference(0), relation.GetReference(1)};
  const int entities[] = {ends[0]->GetEntityTag(), ends[1]->GetEntityTag()};
  if (ends[0]->GetInstance() != ends[1]->GetInstance()) return false;
  if (kernel.EntityGetPartition(entities[0]) != kernel.EntityGetPartition(entities[1])) return false;
  const QORBody bodies[] = {QORBody::QORBodyOfEntity(entities[0]), QORBody::QORBodyOfEntity(entities[1])};
  // The types are compared only when both entities have a body; one without a body does not fail
  // for that.
  if (bodies[0].IsNotNull() && bodies[1].IsNotNull() && bodies[0].GetType() != bodies[1].GetType()) return false;
  return std::ranges::all_of(ends, [&](const ReferenceBase* end) {
    const int entity = end->GetEntityTag();
    const bool isOfClassOrBody =
        kernel.EntityIsFaceEdgeOrVertex(entity) || interaction.IsEntityReferenceEquivalenceClassHead(entity, nullptr);
    // Both ends must have the default half space; one with another value makes the relation count
    // as holding.
    return isOfClassOrBody && IsInFaceChange(entity) &&
           relation.GetReferenceHalfSpace(end) == QOR::ReferenceHalfSpaceType{};
  });
}

bool ImpurityTests::IsHeldRigidly(Relation& relation) {
  // A relation without profile entities is not held rigidly, and the manager is then not asked.
  return relation.ContainsProfileEntities() &&
         purity_.GetManager().Relations().ShouldAddRelationAsRigidGroups(relation);
}

// Edges and corners of solids are where their faces meet: no change is their own.
bool ImpurityTests::IsInFaceChange(int entity) {
  const ConfigureManager2& manager = purity_.GetManager();
  // An edge of a solid fails here, while a face, a wire edge and an entity that is neither face,
  // edge nor vertex go on to the tests of their body.
  const bool isMadeByFaces = BXUtils().EntityIsFaceEdgeOrVertex(entity) && !BXUtils().EntityIsFace(entity) &&
                             !manager.GetInteraction()->IsProfileOrSketchEntity(entity);
  return !isMadeByFaces && !manager.IsEntityOnAuxiliaryBodyWithCoordinateSystem(entity) &&
         !manager.IsEntityOnBodyWithCoordinateSystem(entity);
}

// Its members lie in one part, and nothing but the class and distances from it ties them.
bool ImpurityTests::IsIdenticalECPureCandidate(EquivalenceClass& equivalenceClass) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  const OperationsManager& operations = *manager.GetOperationsManager();
  const auto isClass = [](const Object* member) {
    return member && member->GetType() == QOR::ObjectTypeEquivalenceClassReference;
  };
  // Filled by GetRepresentativeMember in the condition below, and read further down only when that
  // call has succeeded.
  RefDefPair representative;
  if (!equivalenceClass.IsIdenticalClass() || !equivalenceClass.GetParents().empty() ||
      operations.IsRelationOrEquivalenceClassBeingAdded(&equivalenceClass) ||
      std::ranges::any_of(equivalenceClass.GetMembers(), isClass) ||
      !equivalenceClass.GetRepresentativeMember(representative) ||
      manager.Relations().AutoRelaxIncludesEC(&equivalenceClass)) {
    return false;
  }

  const Reference* const head = equivalenceClass.GetHeadReference();
  // The relations are looked at on the head, which stands for the class. A head that is a B-curve
  // skips this test.
  if (head && !EquivalenceClass::IsBcurveEntityClass(kernel.EntityGetGeometryClass(head->GetEntityTag()))) {
    const bool isTied = std::ranges::any_of(head->GetRelations(), [&](Relation* relation) {
      const bool isLetGo = interaction.GetFoundDataManager().IsMembershipRelaxed(head, relation);
      // An offset does not tie the class unless it is held rigidly; a relation of another type
      // does, unless the membership of the head in it is relaxed.
      return !isLetGo && (relation->GetRelationType() != QOR::RelationTypeOffset || IsHeldRigidly(*relation));
    });
    if (isTied) return false;
  }
  std::vector<Reference*> members = ConfigureConnectionIdenticalEC::GetActiveMemberReferences(&equivalenceClass);
  const int partition = kernel.EntityGetPartition(representative.entity);
  const auto isFree = [&](const Reference* member) {
    const int entity = member->GetEntityTag();
    // A vertex is not free even as the head, whereas a curve is accepted as the head but not as
    // another member.
    if (kernel.EntityIsVertex(entity) || (member != head && kernel.EntityIsCurve(entity))) return false;
    // Measured against the representative, so that one member in another instance or partition
    // spoils the whole class.
    if (member->GetInstance() != representative.instance || kernel.EntityGetPartition(entity) != partition)
      return false;
    if (interaction.IsProfileOrSketchEntity(entity) && operations.IsEntityBeingChanged(entity)) return false;
    const bool isInLoopOffset =
        interaction.EntityIsProfileEdge(entity) &&
        !interaction.GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(entity).empty();
    return !isInLoopOffset && IsInFaceChange(entity);
  };
  // The head is tested separately, as it need not be among the active members.
  return std::ranges::all_of(members, isFree) && (!head || isFree(head));
}

bool ImpurityTests::IsHeldByPointOfCurve(const Object& point) {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  const Reference* const owner = static_cast<const OwnedGeometry&>(point).GetOwnerEntityReference();
  // Without an owner the curve is 0.
  const int curve = owner ? owner->GetEntityTag() : 0;
  return interaction.GetBXUtils().EntityIsGeometry(curve) ||
         (interaction.EntityIsProfileEdge(curve) &&
          !interaction.GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(curve).empty());
}

bool ImpurityTests::IsVirtualVertexPointPure(VirtualVertex& vertex) {
  // The vertex uses its own point, so it is left out of the users; otherwise it could count as
  // what holds the point.
  return IsPureQOREntity(vertex.GetVirtualPointEntityTag(),
                         {.countDependentBlends = true, .countBoundary = false, .excluded = &vertex});
}

bool ImpurityTests::IsVirtualVertexPure(VirtualVertex& vertex, const Terms& terms) {
  ConfigureManager2& manager = purity_.GetManager();
  // Unless the manager has it as created, and not for tipping, only being relaxed makes the vertex
  // pure. Otherwise it holds only when it was found and the terms count what is found.
  if (!manager.IsVirtualVertexCreated(&vertex) || manager.Tipping().IsVirtualVertexCreatedForTipping(&vertex)) {
    return manager.IsVirtualVertexRelaxed(&vertex);
  }
  return !terms.countFound || !manager.GetInteraction()->GetRelationFinder().IsFoundVirtualVertex(&vertex);
}

}  // namespace VOVERAD019
