// What the model must forget before faces get other surfaces.

#include <algorithm>
#include <iterator>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/Section.h"
#include "update/bodies/ReplacementLookup.h"

namespace VOVERAD019 {
namespace {

using Uses = std::vector<std::pair<int, int>>;  // objects and their references, which may go with each other

// Both tags are looked up afresh for each pair, so a pair whose object or reference went with an
// earlier one is passed over, and no stale pointer is followed.
void Release(Interaction& interaction, const Uses& uses) {
  for (const auto& [object, reference] : uses) {
    auto* const user = dynamic_cast<Object*>(BaseOf(interaction).FindTaggedEntityFromTag(object));
    auto* const used = dynamic_cast<ReferenceBase*>(BaseOf(interaction).FindTaggedEntityFromTag(reference));
    if (user && used) user->RemoveReference(used);
  }
}

// The relation that holds the radius of a blend, when the blend stays a cylinder or a ring beside the new surface of a
// face on which it rests. None otherwise: what is measured on another shape means something else.
std::optional<QOR::RelationType> GetKeptRadius(Interaction& interaction, int blend, int surface) {
  BXUtils kernel;
  GeometryDefinition rounded, under;
  const EntityClass shape = kernel.EntityGetGeometryDefinition(blend, rounded);
  const EntityClass underShape = kernel.EntityGetGeometryDefinition(surface, under);
  if (shape == EntityClass::Cylinder) {
    std::vector<int> unders;
    const auto isPlane = [&](int face) { return kernel.EntityGetGeometryClass(face) == EntityClass::Plane; };
    // A cylinder counts as kept only between planes: the new surface is one, and so are all unders
    // that the model names for the blend. The cheap test of the new surface comes first and spares
    // the search when it fails.
    const bool isBetweenPlanes = underShape == EntityClass::Plane &&
                                 BaseOf(interaction).Model()->EntityGetBlendUnders(blend, unders) &&
                                 std::ranges::all_of(unders, isPlane);
    if (isBetweenPlanes) return QOR::RelationTypeRadius;
  } else if (shape == EntityClass::Torus && AreDirsParallel(rounded.axis, under.axis)) {
    // What is left of the offset between the two positions after its part along the axis is taken
    // away tells whether both share one axis. With a ring at (0,0,5) about z and a cylinder at the
    // origin, aside is (0,0,-5), the part along z is the same, and nothing remains. A cylinder at
    // (3,0,0) leaves (3,0,0) and fails. The sum relies on an axis of unit length.
    const Vec aside = under.position - rounded.position;
    const bool isRoundAbout = IsOneOf(underShape, {EntityClass::Cylinder, EntityClass::Cone}) &&
                              IsZeroLengthVec(aside - rounded.axis * DotProduct(aside, rounded.axis));
    // A plane needs no shared centre, only the parallel direction tested above, while a cylinder
    // or a cone has to lie about the ring's own axis.
    if (isRoundAbout || underShape == EntityClass::Plane) return QOR::RelationTypeMinorRadius;
  }
  return std::nullopt;
}

// Serves walls offset from a replaced face and entities cut from it by sections. The references go
// as a whole, whatever objects use them.
void DestroyReferences(Interaction& interaction, int entity) {
  for (Reference* const reference : Reference::FindInteractionReferences(&interaction, entity)) reference->Destroy();
}

// It keeps its radius where it can, and nothing else.
void ReleaseBlend(Interaction& interaction, int blend, int surface) {
  const std::optional<QOR::RelationType> kept = GetKeptRadius(interaction, blend, surface);
  for (Reference* const reference : Reference::FindInteractionReferences(&interaction, blend)) {
    // The pairs are gathered first and released after the walk, so the list of using objects does
    // not change while it is read.
    Uses released;
    for (const Object* const object : reference->GetUsingObjects()) {
      const auto* const relation = dynamic_cast<const Relation*>(object);
      // An empty optional equals no relation type, so without a radius to keep this is false for
      // every object, and each reference to the blend is destroyed below.
      const bool isKept = relation && relation->GetRelationType() == kept;
      if (!isKept) released.emplace_back(object->GetTag(), reference->GetTag());
    }
    // With three users of which one is the kept radius, two pairs are released and the reference
    // lives on for the third. When nothing is kept the counts are equal and the reference goes
    // itself, also when it has no users at all.
    if (released.size() < reference->GetUsingObjects().size()) {
      Release(interaction, released);
    } else {
      reference->Destroy();
    }
  }
}

// The features stay, without the under. A label that several unders share stays, too.
void LeaveRigidFeatures(Interaction& interaction, int under) {
  const QOR::Version version = BaseOf(interaction).GetInterfaceVersion();
  std::vector<int> features;
  BaseOf(interaction).EntityGetDependentRigidFeatures(under, features);
  for (const int feature : features) {
    FeatureMultipleBodyParameters& parameters = *BaseOf(interaction).GetFeatureMultipleBodyParameters(feature);
    std::vector<int> unders, labels;
    // A feature that cannot name its unders, or that does not list this one, is left as it is.
    if (!KYMUtils::AskFeatureUnders(feature, parameters, unders, &labels)) continue;
    const auto found = std::ranges::find(unders, under);
    if (found == unders.end()) continue;
    // Labels run parallel to unders, so the position of one gives the other. With unders {40, 41,
    // 42} and labels {7, 7, 9}, under 41 has label 7, which occurs twice, and only the under is
    // deleted. Under 42 has label 9 to itself, and the label is deleted.
    const int label = labels[found - unders.begin()];
    int topologyLabels = 0, underLabels = 0;
    KYMUtils::AskFeatureCanonicalCounts(version, feature, parameters, topologyLabels, underLabels);
    FeatureUndersEdit edit;
    if (std::ranges::count(labels, label) == 1) {
      edit.deletedLabels = {label};
    } else {
      edit.deletedUnders = {under};
    }
    KYMUtils::FeatureSetUnders(version, feature, underLabels, parameters, edit);
  }
}

}  // namespace

// Needs the entities that BuildReplacementData has gathered. GetReplacement may be called on the
// way and make surfaces, but it alters other containers than replacedEntities_, so the loop over
// that set stays valid.
void ReplacementLookup::ProcessFacesForReplacementLimitations(Interaction& interaction) {
  for (const int entity : replacedEntities_) {
    ReleaseDependents(interaction, entity);
    ReleaseDesignObjects(interaction, entity);
    ReleaseRims(interaction, entity);
    ReleaseSections(interaction, entity);
  }
}

// Blends on the face and walls behind it get new shapes as well. Those that are replaced themselves have their own
// turn.
void ReplacementLookup::ReleaseDependents(Interaction& interaction, int face) {
  std::vector<int> blends, ownSide, otherSide;
  BaseOf(interaction).Model()->EntityGetDependentBlends(face, blends);
  BaseOf(interaction).Model()->FaceGetOffsetFaces(face, ownSide, otherSide);
  // IsDependentOffsetOfEntityBeingReplaced answers from this map, so it knows a wall only after
  // this step. A wall behind two replaced faces is kept with the one handled last. Walls that are
  // replaced themselves are entered too.
  for (const int offset : otherSide) dependentOffsets_[offset] = face;
  const auto leave = [&](const std::vector<int>& dependents, const auto& release) {
    for (const int dependent : dependents) {
      if (IsBeingReplaced(dependent)) continue;
      release(interaction, dependent);
      LeaveRigidFeatures(interaction, dependent);
    }
  };
  // The replacement is asked for inside the lambda, so a face without blends to release does not
  // have its surface made here.
  leave(blends, [this, face](Interaction& all, int blend) { ReleaseBlend(all, blend, GetReplacement(face)); });
  leave(ownSide, DestroyReferences);
  leave(otherSide, DestroyReferences);
}

void ReplacementLookup::ReleaseDesignObjects(Interaction& interaction, int face) {
  // Pairs are collected for the whole face and released at the very end, because releasing would
  // change the references and users that the loops are walking.
  Uses released;
  const auto release = [&released](const Object* object, const ReferenceBase* reference) {
    released.emplace_back(object->GetTag(), reference->GetTag());
  };
  const bool isThicknessEdited = operations_.HasOperationOfType(QOR::OperationTypeChangeSheetMetalThickness);
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, face)) {
    for (const Object* const object : reference->GetUsingObjects()) {
      const auto* const relation = dynamic_cast<const Relation*>(object);
      const auto* const equivalenceClass = dynamic_cast<const EquivalenceClass*>(object);
      const auto* const pattern = dynamic_cast<const Pattern*>(object);
      // A rule leaves whatever the new surface is. Relations and equivalence classes leave only
      // when the lookup finds that they cannot hold.
      if ((relation && !IsSupportedRelation(*relation)) ||
          (equivalenceClass && !IsSupportedEquivalenceClass(*equivalenceClass)) || dynamic_cast<const Rule*>(object)) {
        release(object, reference);
      }
      int number = 0;
      std::vector<Reference*> occurrence;
      // From here on only patterns matter, and of those only the ones that find the face in an
      // occurrence.
      if (!pattern || !pattern->GetOccurrenceIndex(face, number)) continue;
      pattern->GetFilteredFacesFromOccurrence(number, occurrence);
      // An edit of the sheet thickness lifts the rigidity, so a rigid pattern is then treated like
      // any other.
      const bool isRigid = pattern->GetRigidOccurrences() && !isThicknessEdited;
      if (!isRigid && GetReplacement(face)) continue;  // the others follow, or the unlike ones leave later
      // The occurrence leaves the pattern as a whole, not just the replaced face, for a rigid
      // pattern or a face without a replacement.
      for (const Reference* const member : occurrence) release(pattern, member);
    }
  }
  Release(interaction, released);
}

// A rim that the new surface leaves behind gets another size, and so does the far side of a blend there. Were that
// said, the face across would have to give way.
void ReplacementLookup::ReleaseRims(Interaction& interaction, int face) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  const int surface = kernel.EntityGetGeometry(GetReplacement(face));
  const bool isFlat = kernel.EntityGetGeometryClass(face) == EntityClass::Plane;  // its holes have sizes of their own
  if (!surface || isFlat) return;
  std::vector<int> blends;
  BaseOf(interaction).Model()->EntityGetDependentBlends(face, blends);
  std::set<int> rims;
  for (const int edge : kernel.FaceGetEdges(face)) {
    Vec start, middle, end;
    // The call serves for its answer alone: a point counts as lying on the surface when it can be
    // parameterised there.
    const auto isOnSurface = [&](const Vec& position) { return kernel.SurfaceParameteriseVector(surface, position); };
    if (!kernel.EdgeGetStartMidEndPoints(edge, start, middle, end)) continue;
    // Three points stand for the whole edge. When a cylinder of radius 5 gets radius 6 about the
    // same axis, its round rims lie off the new surface and are taken up. An edge whose points
    // cannot be had is skipped above.
    if (isOnSurface(start) && isOnSurface(middle) && isOnSurface(end)) continue;
    rims.insert(edge);
    for (const int beside : kernel.EdgeGetFaces(edge)) {
      // All edges of the blend go in, the far one with them. The set holds an edge once, even when
      // it is met from several sides.
      if (Contains(blends, beside)) std::ranges::copy(kernel.FaceGetEdges(beside), std::inserter(rims, rims.end()));
    }
  }
  Uses released;
  for (const int edge : rims) {
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, edge)) {
      for (const Object* const object : reference->GetUsingObjects()) {
        const auto* const relation = dynamic_cast<const Relation*>(object);
        // Only a relation with a value and this edge as its sole reference states a size. A
        // distance from the rim to something else has two references and stays.
        const bool isSize =
            relation && relation->GetReferences().size() == 1 && Relation::IsValueType(relation->GetRelationType());
        if (isSize) released.emplace_back(object->GetTag(), reference->GetTag());
      }
    }
  }
  Release(interaction, released);
}

void ReplacementLookup::ReleaseSections(Interaction& interaction, int face) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  const int surface = GetReplacement(face);
  // Sections keep their references while the class of shape stays, as from one cylinder to a wider
  // one. A face without a replacement, or one that turns from a cylinder into a plane, goes on to
  // lose them.
  if (surface && kernel.EntityGetGeometryClass(surface) == kernel.EntityGetGeometryClass(face)) return;
  for (const Section* const section : BaseOf(interaction).GetSections()) {
    if (!section->IsASourceEntityForSection(face)) continue;
    std::vector<int> remains;
    section->GetSectionEntities(face, remains);
    for (const int entity : remains) DestroyReferences(interaction, entity);
  }
}

}  // namespace VOVERAD019
