/*
 * Decides whether the radius of an entity is already settled by a relation, an operation or a loop
 * offset, so that it needs no further constraint. IsRadiusConstrained answers for a whole group of
 * similar entities at once and remembers the answer for each member. For a single entity the
 * relations are asked first, then the rigid features, then the operations. The Find methods at the
 * end collect entities that are alike through a section, an offset or coincidence.
 */
#include "configure/EntitiesWithImpliedRadius.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/OffsetDataArray.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/Section.h"

namespace VOVERAD019 {
namespace {

// Below this interface version a radiate seed does not count as having its radius set.
constexpr int kFirstWithRadiateSeeds = 1901;

}  // namespace

EntitiesWithImpliedRadius::Answer EntitiesWithImpliedRadius::IsRadiusConstrained(int entity) {
  if (const auto known = answers_.find(entity); known != answers_.end()) return known->second;
  const Tags group = FindSimilarEntities(entity);
  const Answer answer = ComputeRadiusConstrained(group);
  // A member that has an answer already keeps it. The others get this one, so a later question
  // about them ends at the first lookup.
  for (const int member : group) answers_.try_emplace(member, answer);
  return answer;
}

// A member that is decided decides for all; otherwise the first one that is constrained.
EntitiesWithImpliedRadius::Answer EntitiesWithImpliedRadius::ComputeRadiusConstrained(const Tags& group) const {
  // All members are looked up before one is computed. In the group {4, 7, 9} with only 9 known,
  // its answer is taken and 4 and 7 are not examined.
  for (const int member : group) {
    if (const auto known = answers_.find(member); known != answers_.end()) return known->second;
  }
  Answer answer;
  for (const int member : group) {
    // When no member is constrained, the answer of the last one remains, including its other
    // flags. An empty group gives the default answer.
    answer = IsEntityRadiusConstrained(member);
    if (answer.isConstrained) break;
  }
  return answer;
}

EntitiesWithImpliedRadius::Answer EntitiesWithImpliedRadius::IsEntityRadiusConstrained(int entity) const {
  Interaction* const interaction = owner_.GetInteraction();
  // Membership in the body level set settles both flags, whatever the relations say.
  if (interaction->GetOperationsManager()->IsInBodyLevelSet(entity)) return {true, true};

  Answer answer = GetRadiusRelationConstraint(entity);
  if (answer.isConstrained && answer.isHeld) return answer;
  // Nothing is lost by overwriting: a relation that holds the radius also constrains it, and that
  // case has returned above.
  answer.isHeld = interaction->Model()->TopolHasRigidFeature(entity);
  // A radius of its own is final. One that is merely equal to another goes on, because an
  // operation may still decide it.
  if (answer.isConstrained && !answer.isOnlyAlike) return answer;
  const bool isDecided = answer.isHeld || IsRadiusSetByOperation(entity) || IsRadiusSetByLoopOffset(entity) ||
                         owner_.IsSectionSourceOfCoincidentCircles(entity) ||
                         owner_.ShouldAddProfileArcHeightConstruction(entity);
  answer.isConstrained = answer.isConstrained || isDecided;
  // An entity with only an equal radius arrives as constrained and alike. If it is also an offset
  // seed, it leaves as constrained and no longer alike; if nothing decides it, both flags stay.
  answer.isOnlyAlike = answer.isOnlyAlike && !isDecided;
  return answer;
}

EntitiesWithImpliedRadius::Answer EntitiesWithImpliedRadius::GetRadiusRelationConstraint(int entity) const {
  const auto has = [&](QOR::RelationType type, const QOR::RelationSubtype* subtype = nullptr) {
    return owner_.GetInteraction()->EntityHasRelationOfType(entity, type, subtype);
  };
  constexpr QOR::RelationSubtype kBoundary = QOR::RelationSubtypeBoundary;
  // These relations hold the radius outright. The two on the next line constrain it but leave it
  // open to change.
  if (has(QOR::RelationTypeRigid) || has(QOR::RelationTypeFixed, &kBoundary)) return {true, true};
  if (has(QOR::RelationTypeScalable) || has(QOR::RelationTypeLength)) return {true};

  const EntityClass geometry = BXUtils().EntityGetGeometryClass(entity);
  // For a torus the minor radius is the one that counts, so a plain radius relation on it does not
  // constrain. For an ellipse the minor radius is only reported beside the main one: a minor
  // relation alone gives isMinorConstrained without isConstrained.
  const bool isMinor =
      (geometry == EntityClass::Torus || geometry == EntityClass::Ellipse) && has(QOR::RelationTypeMinorRadius);
  const bool hasRadius = geometry == EntityClass::Torus ? isMinor : has(QOR::RelationTypeRadius);
  // Equality matters only when no radius relation is there, and not for a torus.
  const bool isOnlyAlike = !hasRadius && geometry != EntityClass::Torus && has(QOR::RelationTypeEqualRadius);
  // A radius relation that the owner has to drag leaves the radius constrained but not held.
  return {.isConstrained = hasRadius || isOnlyAlike,
          .isHeld = hasRadius && !owner_.HasRelationOfTypeToDrag(entity, QOR::RelationTypeRadius),
          .isMinorConstrained = geometry == EntityClass::Ellipse && isMinor,
          .isOnlyAlike = isOnlyAlike};
}

bool EntitiesWithImpliedRadius::IsRadiusSetByOperation(int entity) const {
  Interaction* const interaction = owner_.GetInteraction();
  const OperationsManager& operations = *interaction->GetOperationsManager();
  // A face in the reblend data counts as set only if that data does not ask for a radius
  // constraint; if it does, the constraint is still to be added.
  const ConfigureFoundData* const reblend = owner_.GetFoundData().ContainsFaceInReblendData(entity);
  return owner_.IsOperationSuppliedEntity(entity) || owner_.IsPartOfBlendRadiusChangeControl(entity) ||
         operations.IsOffsetFacesSeed(entity) ||
         (interaction->GetInterfaceVersion() >= kFirstWithRadiateSeeds && operations.IsRadiateSeed(entity)) ||
         operations.IsBlendInChangedOffsetRelation(entity) || owner_.IsEffectivelySelectedOrScaled({entity, nullptr}) ||
         owner_.IsDependentOffsetOfEntityBeingReplaced(entity) || (reblend && !reblend->reblend.addRadiusConstraint);
}

bool EntitiesWithImpliedRadius::IsRadiusSetByLoopOffset(int entity) const {
  Interaction* const interaction = owner_.GetInteraction();
  if (interaction->GetLoops().empty()) return false;
  // A relation sets the radius if it is not relaxed and its value is either unconstrained or being
  // changed. One with a constrained value that stays as it is does not count.
  const auto sets = [&](const Relation* relation) {
    return !relation->IsRelaxed() && (!relation->GetIsValueConstrained() ||
                                      interaction->GetOperationsManager()->IsRelationBeingChanged(relation));
  };
  // One such relation on one reference of the edge is enough.
  const auto isSet = [&](const Reference* edge) { return std::ranges::any_of(GetLoopOffsetRelations(*edge), sets); };
  return (interaction->EntityIsProfileEdge(entity) &&
          std::ranges::any_of(Reference::FindInteractionReferences(interaction, entity), isSet)) ||
         interaction->GetProfileModelUtils().EntityIsCapEdgeInLoopOffsetRelation(entity);
}

// Circles where a section cuts a round face, if a relation sets their radius without holding it. Those of a torus must
// go around its tube.
EntitiesWithImpliedRadius::Tags EntitiesWithImpliedRadius::FindSectionSimilarEntities(int entity) {
  std::vector<Section*> sections;
  if (!owner_.GetInteraction()->IsASourceEntityForSection(entity, &sections)) return {};
  BXUtils kernel;
  GeometryDefinition face;
  const EntityClass geometry = kernel.EntityGetGeometryDefinition(entity, face);
  if (geometry != EntityClass::Cylinder && geometry != EntityClass::Torus) return {};

  Tags circles;
  for (const Section* const section : sections) section->GetSectionEntities(entity, circles);
  // Returning true drops the circle, so what remains are circles that have passed every test.
  std::erase_if(circles, [&](int sectionEntity) {
    GeometryDefinition circle;
    if (kernel.EntityGetGeometryDefinition(sectionEntity, circle) != EntityClass::Circle) return true;
    // The centre of a circle around the tube lies on the circle that the tube follows. For a torus
    // at the origin about z with radius 5, a circle centred at (5, 0, 0) stays, and one centred at
    // the origin, from a cut across the axis, is dropped.
    if (geometry == EntityClass::Torus && !IsPointOnCircle(circle.position, face.position, face.axis, face.radius)) {
      return true;
    }
    const Answer answer = GetRadiusRelationConstraint(sectionEntity);
    // A held circle is dropped as well, so the group takes in only circles whose radius can still
    // change.
    return !answer.isConstrained || answer.isHeld;
  });
  return circles;
}

EntitiesWithImpliedRadius::Tags EntitiesWithImpliedRadius::FindOffsetSimilarEntities(int entity) {
  const OffsetDataArray& found = owner_.GetOffsetDataArray();
  // Offsets that were already found take precedence; the kernel is searched only for a face that
  // is not among them.
  if (found.ContainsFace(entity)) return found.GetOffsetsFaces(entity);
  if (!BXUtils().EntityIsFace(entity)) return {};
  return KYMUtils::FindOffsetOrCoincidentFaces(owner_.GetVersion(), entity, true, false);
}

EntitiesWithImpliedRadius::Tags EntitiesWithImpliedRadius::FindCoincidentSimilarEntities(int entity) {
  const CoincidentControlData* const found = owner_.GetCoincidentControlDataArray().CoincidentControlDataOfFace(entity);
  // Recorded coincidence is used as it stands, and the model is asked only when there is none for
  // this face.
  if (found) return found->GetCoincidentFaces();
  Tags faces;
  owner_.GetInteraction()->Model()->FaceGetCoiControlFaces(entity, faces);
  return faces;
}

}  // namespace VOVERAD019
