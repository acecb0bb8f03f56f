// Features, chamfers, blends and replaced faces: what they change in what a configure may do with a face.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureRule.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/OffsetDataArray.h"
#include "diagnostics/InfoCollector.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/MeasuredEnds.h"
#include "relations/Relation.h"
#include "relations/ResizedBlends.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"
#include "update/bodies/ReplacementLookup.h"

namespace VOVERAD019 {

// Takes the face and all others of its rigid feature out of the list, then notes which of the rest
// depend on that feature. With faces {10, 11, 12}, where 10 and 11 belong to feature 50 and 12
// depends on it, a call for 10 leaves {12}, adds 50 to the features and (12, 50) to the dependent
// faces.
void ConfigureManagerBase::RemoveRPFFaces(int face, std::vector<int>& faces,
                                          std::vector<std::pair<int, int>>& dependentFaces,
                                          std::vector<int>& features) {
  if (!BXUtils().EntityIsFace(face)) return;
  // The face goes even when it has no rigid feature. In that case nothing is added to the other
  // two lists.
  std::erase(faces, face);
  const int feature = interaction_->Model()->TopolGetRigidFeature(face);
  if (!feature) return;
  features.push_back(feature);
  // This has to come before the loop, so that faces of the feature itself are not tested as its
  // dependents.
  std::erase_if(faces, [&](int other) { return interaction_->Model()->TopolGetRigidFeature(other) == feature; });
  for (const int other : faces) {
    std::vector<int> dependent;
    interaction_->EntityGetDependentRigidFeatures(other, dependent);
    if (std::ranges::count(dependent, feature)) dependentFaces.emplace_back(other, feature);
  }
}

// Records the chain in coincidentUnders_ and returns it in ascending order. The visited set
// outlives the call, so asking again for an entity already walked gives an empty result, not the
// chain found before.
std::vector<int> ConfigureManagerBase::TakeCoincidentUnders(int entity) {
  std::set<int> chain;
  FindCoincidentUnderChain(entity, chain);
  // One entity alone coincides with nothing, so it is not recorded.
  if (chain.size() < 2) return {};
  return coincidentUnders_.emplace_back(chain.begin(), chain.end());
}

// Features that are stacked on faces of one surface.
void ConfigureManagerBase::FindCoincidentUnderChain(int entity, std::set<int>& chain) {
  // Marked before going deeper, so that two entities which lead to each other do not recurse
  // without end.
  if (!visitedCoincidentUnders_.insert(entity)) return;
  std::vector<int> features;
  interaction_->EntityGetDependentFeatures(entity, features);
  for (const int feature : features) {
    std::vector<int> unders;
    KYMUtils::FindCoincidentUnders(feature, entity, *interaction_->GetFeatureMultipleBodyParameters(feature), unders);
    for (const int under : unders) {
      if (interaction_->Model()->TopolHasAssociatedNonVariationalComplexFeature(under)) continue;
      // The entity enters once one of its features has an under that passes the test above. The
      // under is not entered here but by its own walk, on the same condition.
      chain.insert(entity);
      FindCoincidentUnderChain(under, chain);
    }
  }
}

// Faces that are tied together count as one: what the first of them has found stands for all.
void ConfigureManagerBase::MarkOffsetAndCoincidentFacesImpure(const std::vector<int>& faces) {
  // Holds the faces handled so far and those tied to them. For {1, 2, 3}, where 2 is an offset of
  // 1, the found data are looked up for 1 and 3 but not for 2.
  std::set<int> seen;
  for (const int face : faces) {
    if (!seen.insert(face).second) continue;
    const std::vector<int> offsets = GetOffsetDataArray().GetOffsetsFaces(face);
    if (!offsets.empty()) {
      for (ConfigureFoundData* const data : foundData_->ContainsFaceInOffsetData(face)) data->isPure = false;
      seen.insert(offsets.begin(), offsets.end());
    }
    // Not an alternative to the offsets: a face may be in both kinds of data, and then both are
    // marked.
    if (const CoincidentControlData* const coincident =
            GetCoincidentControlDataArray().CoincidentControlDataOfFace(face)) {
      if (auto* const data = foundData_->ContainsEntityInCoincidentControl(face)) data->isPure = false;
      seen.insert(coincident->GetCoincidentFaces().begin(), coincident->GetCoincidentFaces().end());
    }
  }
}

// What counts is whether a layer face is found; which one it is gets dropped. A body without
// plates answers no before the feature's parameters are fetched.
bool ConfigureManagerBase::RigidFeatureHasLayerFace(QOR::Version version, int, int rigidFeature) {
  if (interaction_->EntityGetParentBody(rigidFeature).FindPlatesById(version, 0).empty()) return false;
  int layerFace = 0;
  return KYMUtils::GetRigidFeatureLayerFace(version, rigidFeature,
                                            *interaction_->GetFeatureMultipleBodyParameters(rigidFeature), layerFace);
}

namespace {

// What the feature itself remembers of its frame, when it still fits what it stands on.
bool ReadFeatureFrame(Interaction& interaction, int feature, int under, CSysAttribData& frame) {
  frame.attribute = CoordinateSystem::FindCSysAttrib(&interaction, feature);
  // The attribute has to be set before its data are read. After that, a coordinate system found
  // for the feature is enough, and the check against the under is made only when there is none.
  return frame.attribute && frame.ReadAttributeData() &&
         (interaction.FindCoordinateSystem(feature) || frame.ValidateData(under));
}

}  // namespace

// Turns the locked axes of the feature's frame into rules. With both z and x set there are three:
// no move along z, no rotation for z, no rotation for x. An under that is being replaced adds a
// fourth.
std::vector<ConfigureRule> ConfigureManagerBase::MakeRigidFeatureFrameRules(int feature, int under, int level) {
  std::vector<ConfigureRule> rules;
  const auto add = [&](QOR::RuleType type, RuleData::CSysRuleType part) {
    // Each rule made here is hidden from outside, as add is the one place where they are built.
    rules.emplace_back(type, Pairs{{feature}}, Vec{}, level, part).isExternallyVisible = false;
  };

  CSysAttribData frame;
  if (ReadFeatureFrame(*interaction_, feature, under, frame) &&
      frame.constrainingType == QOR::CoordinateSystemConstrainingTypeAxisLocking) {
    const auto& [x, y, z] = frame.axes;
    if (z.isSet) {
      add(QOR::RuleTypeDoNotMove, RuleData::CsysAxisZ);
      add(QOR::RuleTypeDoNotRotate, RuleData::CsysAxisZ);
    }
    if (x.isSet) add(QOR::RuleTypeDoNotRotate, RuleData::CsysAxisX);
  }
  // Does not hang on the frame: it is added even when no frame could be read or its axes are not
  // locked.
  if (IsBeingReplaced(under)) add(QOR::RuleTypeTranslateInDir, RuleData::CsysOrigin);
  return rules;
}

// A chain of tests, each of which is made only while the answer is still yes. The two flags switch
// on the tests for purity and for the frame; the layer face and the unders are tested regardless.
bool ConfigureManagerBase::CanDefineRPFUnderRigidity(int under, int feature, bool checkPurity,
                                                     bool checkCoordinateSystem) {
  const RPFUnderQuestion question = {feature, under, checkPurity, checkCoordinateSystem};
  // The key holds both flags as well, since the same feature and under may get another answer with
  // other flags. An answer is not worked out anew here, so it stays as it was at the first
  // question.
  const auto known = rpfUnderRigidity_.find(question);
  if (known != rpfUnderRigidity_.end()) return known->second;

  bool isRigid = RigidFeatureHasLayerFace(GetVersion(), under, feature);
  if (isRigid && checkPurity) isRigid = IsRigidFeaturePure(feature);
  if (isRigid && checkCoordinateSystem) {
    CSysAttribData frame;
    isRigid = ReadFeatureFrame(*interaction_, feature, under, frame) &&
              frame.constrainingType == QOR::CoordinateSystemConstrainingTypeRigidToNCS;
  }
  // All unders of the feature are asked, not just the one given: a single one that is being
  // replaced turns the answer to no.
  if (isRigid) {
    std::vector<int> unders;
    KYMUtils::AskFeatureUnders(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), unders);
    isRigid = std::ranges::none_of(unders, [this](int other) { return IsBeingReplaced(other); });
  }
  return rpfUnderRigidity_[question] = isRigid;
}

// No solver, or a solver without a lookup, means that nothing is being replaced.
bool ConfigureManagerBase::IsBeingReplaced(int entity) const {
  const ReplacementLookup* const replacements = solver_ ? solver_->GetReplacementLookup() : nullptr;
  return replacements && replacements->IsBeingReplaced(entity);
}

bool ConfigureManagerBase::IsDependentOffsetOfEntityBeingReplaced(int entity) const {
  return GetEntityBeingReplacedOfDependentOffset(entity) != 0;
}

// Gives 0 for none, which IsDependentOffsetOfEntityBeingReplaced relies on.
int ConfigureManagerBase::GetEntityBeingReplacedOfDependentOffset(int entity) const {
  const ReplacementLookup* const replacements = solver_ ? solver_->GetReplacementLookup() : nullptr;
  return replacements ? replacements->IsDependentOffsetOfEntityBeingReplaced(entity) : 0;
}

namespace {

// Whether the edit leaves a blend its radius. One runs through a chain of them, and is driven by any piece.
bool IsLeftByEdit(const ConfigureManagerBase& manager, int blend) {
  Interaction& interaction = *manager.GetInteraction();
  const OperationsManager* const operations = interaction.GetOperationsManager();
  // Without operations there is no edit that could touch the radius, so the answer is yes before
  // anything else is looked at.
  if (!operations) return true;
  const auto isBent = [](const Reference* reference) {
    return std::ranges::any_of(OwnedPointsOf<CoincidentPoint>(*reference), &CoincidentPoint::GetProxyReference);
  };
  // One point with a proxy reference, on any reference to the blend, is enough to say that its
  // radius is not left alone.
  if (std::ranges::any_of(interaction.FindAllInReferenceMap(blend), isBent)) return false;
  if (manager.GetResizedBlends().contains(blend)) return false;
  if (FindResizedBlendAcross(manager, blend) || GivesWayToWall(manager, blend)) return false;
  std::vector<int> chain;
  return std::ranges::none_of(operations->GetRelationsToChange(), [&](const Relation* relation) {
    const QOR::RelationType type = relation->GetRelationType();
    if (type != QOR::RelationTypeRadius && type != QOR::RelationTypeMinorRadius) return false;
    // The chain is fetched only when the first radius relation turns up, and then kept for the
    // next ones. If blend 7 is chained with 8 and a radius relation on 8 is to change, 7 is not
    // left as it is.
    if (chain.empty()) interaction.Model()->EntityGetBlendExcChain(blend, chain);
    return std::ranges::count(chain, relation->GetReference(0)->GetEntityTag()) > 0;
  });
}

}  // namespace

// Nothing else decides it.
bool ConfigureManagerBase::IsAbleToChangeRadius(int blend) {
  // The edit is examined only if no implied constraint has already settled the radius.
  return !entitiesWithImpliedRadius_->IsRadiusConstrained(blend).isConstrained && IsLeftByEdit(*this, blend);
}

// Yes when likeness is the only thing that binds the size, and neither a resize, a held radius nor
// the edit decides it. An operations manager is required here, because IsLeftByEdit would say yes
// without one.
bool ConfigureManagerBase::IsSizeLeftToAlike(int entity) {
  return entitiesWithImpliedRadius_->IsRadiusConstrained(entity).isOnlyAlike && operationsManager_ &&
         !IsResized(*this, entity) && !IsRadiusHeld(*this, entity) && IsLeftByEdit(*this, entity);
}

// An empty list means that nothing alike was found or that another find algorithm is in use. No
// value at all means that a search failed, and what earlier instances gave is dropped.
std::optional<std::vector<int>> ConfigureManagerBase::FindAlikeEntities(int entity) {
  std::vector<int> alike;
  if (GetGeometricFindAlgorithm() != QOR::GeometricFindAlgorithmEquivalenceClassBased) return alike;
  std::vector<Instance*> instances = GetInstancesOfPart(QORPart(interaction_, entity));
  // The null entry makes one search without an instance, so a part that has no instances is
  // searched too.
  instances.insert(instances.begin(), nullptr);
  for (Instance* const instance : instances) {
    const Stopwatch stopwatch;
    std::vector<FoundRelationship*> found;
    const bool isFound =
        interaction_->GetRelationshipFinder().CompleteSeedWithoutFrameworkCreation({entity, instance}, found);
    // Added before the result is tested, so that the time of a failed search counts as well.
    interaction_->GetInfoCollector().IncrementC2GeometricFindTime(stopwatch.TimeElapsedSeconds());
    if (!isFound) return std::nullopt;
    for (const FoundRelationship* const relationship : found) {
      const QOR::GeometricFindRelationshipType type = relationship->GetType();
      const bool isOfShape =
          type == QOR::GeometricFindRelationshipTypeIdentical || type == QOR::GeometricFindRelationshipTypeSameShape;
      // A relationship in which the entity is its own mirror image names no second one, so it is
      // left out.
      const bool isMirrored = type == QOR::GeometricFindRelationshipTypeSymmetric && !relationship->IsSelfSymmetry();
      if (!isOfShape && !isMirrored) continue;
      for (const RefDefPair& member : relationship->GetMemberRefDefPairs()) {
        // Repeats are not removed: an entity found through two instances is listed twice.
        if (member.entity != entity) alike.push_back(member.entity);
      }
    }
  }
  return alike;
}

// A countersink that is moved by itself, or of which the host has said something, is a face like others, so that its
// hole goes along. So is the bevel of a boss.
bool ConfigureManagerBase::IsChamfer(int entity, std::vector<int>* unders) const {
  // The unders are filled in here, so they may hold faces even when the answer turns out to be no.
  if (!IsRechamfer(entity, unders)) return false;
  // The relations matter only for a cone that is not edited as a chamfer; anything else is settled
  // at this point.
  if (interaction_->GetBXUtils().EntityGetGeometryClass(entity) != EntityClass::Cone || IsEditedAsChamfer(entity)) {
    return true;
  }
  const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
  // A single relation that is neither relaxed nor created by the configure makes the cone an
  // ordinary face. With no relations at all it stays a chamfer.
  return !reference || std::ranges::none_of(reference->GetRelations(), [this](const Relation* relation) {
    return !relation->IsRelaxed() && !IsRelationCreated(relation);
  });
}

// Unlike IsChamfer it does not look at relations. A cone that is an initial seed is refused unless
// it is edited as a chamfer, and the unders are left untouched on a refusal.
bool ConfigureManagerBase::IsRechamfer(int entity, std::vector<int>* unders) const {
  if (!interaction_->Model()->EntityIsChamfer(entity)) return false;
  const bool isCone = interaction_->GetBXUtils().EntityGetGeometryClass(entity) == EntityClass::Cone;
  if (isCone && IsInitialSeedEntity(entity) && !IsEditedAsChamfer(entity)) return false;
  if (unders) interaction_->Model()->EntityGetChamferUnders(entity, unders);
  return true;
}

bool ConfigureManagerBase::IsEditedAsChamfer(int entity) const {
  return operationsManager_ && operationsManager_->IsEntityBeingEditedAsChamfer(entity);
}

bool ConfigureManagerBase::IsInOffsetRelationWithChamfer(int face) {
  if (!BXUtils().EntityIsFace(face)) return false;
  std::vector<int> offsets = GetOffsetDataArray().GetOffsetsFaces(face), otherSide;
  // The configure's own offset data go first, and the model is asked only when they are empty. It
  // gives two lists, one for each side, which are joined because a chamfer on either side counts.
  if (offsets.empty()) {
    if (!interaction_->Model()->FaceGetOffsetFaces(face, offsets, otherSide)) return false;
    offsets.insert(offsets.end(), otherSide.begin(), otherSide.end());
  }
  return std::ranges::any_of(offsets, [this](int offset) { return interaction_->Model()->EntityIsChamfer(offset); });
}

// Without a model data cache the answer is no.
bool ConfigureManagerBase::EntityIsRibbonBlend(int entity) const {
  ModelDataCache* const cache = interaction_->GetModelDataCache();
  return cache && cache->FaceIsRibbonBlend(entity);
}

// The operations' word comes before the model's.
bool ConfigureManagerBase::IsReblend(int entity, double* radius, std::vector<int>* unders, bool* isSharp) const {
  // The sharp flag is reset on every path, but the radius is not, so a caller has to give it a
  // value of its own first.
  if (isSharp) *isSharp = false;
  if (!BXUtils().EntityIsFace(entity) && !interaction_->IsProfileEntity(entity)) return false;
  if (IsOperationNonBlendFace(entity)) return false;
  const bool isStaged = reblendFaces_.contains(entity);
  // A staged face is a blend whatever the model says, so the model is asked only if the caller
  // wants details.
  if (isStaged && !radius && !unders && !isSharp) return true;

  double ownRadius = 0;
  bool isBlend = interaction_->Model()->EntityGetBlendRadius(entity, ownRadius);
  if (isBlend && radius) *radius = ownRadius;
  // A blend whose unders cannot be found does not count as one, unless it is staged. It is then
  // not tested for sharpness either, although its radius has already been handed out.
  if (isBlend && unders) isBlend = interaction_->Model()->EntityGetBlendUnders(entity, *unders);
  if (isBlend && isSharp) *isSharp = interaction_->BlendIsSharp(entity);
  return isStaged || isBlend;
}

// A drawn arc goes with what it rounds, unless a relation says where it ends. Then the lines beside it cannot turn by
// themselves either.
bool ConfigureManagerBase::IsRoundCornerHeld(int entity) const {
  if (!interaction_->EntityIsProfileEdge(entity)) return false;
  BXUtils& kernel = interaction_->GetBXUtils();
  // Looks for a relation of a wanted type on one entity. Relaxed ones do not hold anything and are
  // passed over.
  const auto hasRelation = [this](int part, const auto& isOne) {
    const Reference* const reference = interaction_->FindInReferenceMap(part, nullptr);
    return reference && std::ranges::any_of(reference->GetRelations(), [&](const Relation* relation) {
             return isOne(relation->GetRelationType()) && !relation->IsRelaxed();
           });
  };
  const auto hasLength = [&](int edge) { return hasRelation(edge, Relation::IsLengthType); };
  // A corner is held by any relation of its own, or by a length on any edge that meets there, the
  // arc included.
  const auto isHeldAt = [&](int corner) {
    return hasRelation(corner, [](QOR::RelationType) { return true; }) ||
           std::ranges::any_of(kernel.VertexGetOrientedEdges(corner), hasLength);
  };
  const auto isHeld = [&](int arc) { return std::ranges::any_of(kernel.EdgeGetVertices(arc), isHeldAt); };
  if (IsReblend(entity)) return isHeld(entity);
  // For a line the answer comes from its neighbours: it is held when an edge next to it is a blend
  // with a held end.
  return std::ranges::any_of(kernel.EdgeGetAdjacentEdges(entity),
                             [&](int arc) { return isHeld(arc) && IsReblend(arc); });
}

// Counts straight edges with a length relation that meet in a vertex of the body. The early test
// spares the walk when the configure has no such relation, and vertices of profiles and sketches
// are left out.
bool ConfigureManagerBase::IsCornerHeldByLength(int entity) {
  BXUtils& kernel = interaction_->GetBXUtils();
  if (!kernel.EntityIsVertex(entity) || !IsAnyRelationOfType(QOR::RelationTypeLength)) return false;
  if (interaction_->EntityIsProfileOrSketchVertex(entity)) return false;
  return std::ranges::any_of(kernel.VertexGetOrientedEdges(entity), [&](int edge) {
    const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
    return reference && !reference->GetRelationsOfType(QOR::RelationTypeLength, true).empty() &&
           kernel.EntityGetGeometryClass(edge) == EntityClass::Line;
  });
}

// These go where the blend goes: without it in the solver they would slide along what it rests on. How long an edge of
// its own is hangs on neither. The sides on which it rests would tip for how broad it is, and where too much is told.
// What a section shows of it counts as its own.
bool ConfigureManagerBase::IsBlendHeldWhereItBegins(int face) const {
  std::vector<int> unders;
  BXUtils& kernel = interaction_->GetBXUtils();
  // The call to IsReblend also fills the unders, on which everything below depends.
  if (interaction_->GetRelations().empty() || !kernel.EntityIsFace(face) || !IsReblend(face, nullptr, &unders)) {
    return false;
  }
  const std::vector<int> edges = kernel.FaceGetEdges(face);
  const std::vector<int> shown = interaction_->GetSectionEntitiesIncludingVertices(face);
  // From one side to the other one. How far a corner elsewhere on that is away hangs on more.
  const auto isAcross = [&](const Relation* relation, int entity) {
    // A relation is across when each end is either the entity itself or lies on an under that the
    // entity does not touch. With unders 20 and 21, a distance from an edge on 20 to one on 21 is
    // across. It tells the breadth of the blend, not its place.
    const std::vector<int> beside = GetFacesAt(*interaction_, entity);
    return relation->GetNumReferences() > 1 &&
           std::ranges::all_of(relation->GetReferences(), [&](const ReferenceBase* end) {
             const int other = end->GetEntityTag();
             const std::vector<int> there = GetFacesAt(*interaction_, other);
             return other == entity ||
                    ((!kernel.EntityIsVertex(other) || std::ranges::count(there, face)) &&
                     std::ranges::any_of(there, [&](int side) {
                       return std::ranges::count(unders, side) > 0 && !std::ranges::count(beside, side);
                     }));
           });
  };
  // The flag picks the kind of relation: lengths when true, all others when false. Relaxed ones,
  // those the configure made and those across the blend tell nothing here.
  const auto isTold = [&](int entity, bool isOfLength) {
    const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
    return reference && std::ranges::any_of(reference->GetRelations(), [&](const Relation* relation) {
             return Relation::IsLengthType(relation->GetRelationType()) == isOfLength && !relation->IsRelaxed() &&
                    !IsRelationCreated(relation) && !isAcross(relation, entity);
           });
  };
  const auto isHeldAt = [&](int corner) {
    const auto leadsAway = [&](int edge) {
      // An edge of the blend, or one that a section shows of it, does not lead away, so its length
      // does not hold the corner.
      return !std::ranges::count(edges, edge) && !std::ranges::count(shown, edge) && isTold(edge, true);
    };
    // A corner of 0 stands for no vertex and is held by nothing.
    return corner && (isTold(corner, false) || std::ranges::any_of(kernel.VertexGetOrientedEdges(corner), leadsAway));
  };
  const auto isUnder = [&unders](int other) { return std::ranges::count(unders, other) > 0; };
  const auto beginsAt = [&](int edge) {
    // Only edges shared with an under count, as that is where the blend begins. Such an edge is
    // held by a relation of its own that is no length, or through one of its vertices.
    return std::ranges::any_of(kernel.EdgeGetFaces(edge), isUnder) &&
           (isTold(edge, false) || std::ranges::any_of(kernel.EdgeGetVertices(edge), isHeldAt));
  };
  return (std::ranges::any_of(shown, [&](int part) { return kernel.EntityIsVertex(part) && isHeldAt(part); }) ||
          std::ranges::any_of(edges, beginsAt)) &&
         !IsTooMuchTold();
}

// The model is asked once for each face, and a no is remembered like a yes.
bool ConfigureManagerBase::FaceIsLabelledBlend(int face) {
  const auto [known, isNew] = labelledBlends_.try_emplace(face);
  if (isNew) known->second = interaction_->Model()->EntityIsBlendLabelledOnly(face);
  return known->second;
}

// Having no blends to control is a success, and so is having no operations manager. It fails only
// if the groups cannot be built.
bool ConfigureManagerBase::BuildBlendRadiusChangeData() {
  std::vector<int> blends;
  if (operationsManager_) operationsManager_->GetBlendsForRadiusChangeBehaviourControl(blends);
  return blends.empty() || BuildBlendRadiusGroups(blends);
}

// Both outputs are optional, and keep their values when the face is not under control.
bool ConfigureManagerBase::IsPartOfBlendRadiusChangeControl(int face, QOR::BlendRadiusChangeBehaviourType* type,
                                                            bool* isChained) const {
  const auto found = blendRadiusChangeBehaviours_.find(face);
  if (found == blendRadiusChangeBehaviours_.end()) return false;
  if (type) *type = found->second.type;
  if (isChained) *isChained = found->second.isChained;
  return true;
}

// Blends whose unders stay leave no trace, unless they are the end of a chain.
bool ConfigureManagerBase::IsImpureDueToBlendRadiusChangeControl(int face) const {
  if (blendRadiusChangeRuleData_.contains(face)) return true;
  const auto found = blendRadiusChangeBehaviours_.find(face);
  // A type of zero is treated as no control at all.
  if (found == blendRadiusChangeBehaviours_.end() || !found->second.type) return false;
  // With type Unders and the chained flag set the answer is no. The same type without the flag, or
  // any other nonzero type, gives yes.
  return found->second.type != QOR::BlendRadiusChangeBehaviourTypeUnders || !found->second.isChained;
}

}  // namespace VOVERAD019
