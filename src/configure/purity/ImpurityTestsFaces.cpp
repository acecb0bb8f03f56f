// Faces that the edit makes again, and groups of faces that are held together.

#include <algorithm>
#include <iterator>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/SheetMetalRecords.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/purity/ImpurityTests.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Blends and chamfers.

bool ImpurityTests::GetReblendPurity(int blend, double* radius) {
  // What IsReblend writes to radius stays there when a later test fails, so the radius means
  // something only together with a true answer.
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  std::vector<int> unders;
  if (!manager.IsReblend(blend, radius, &unders)) return false;
  // This goes straight to the test, so neither the kept answers nor a new find come into it, and
  // what the find has found again does not count against the blend.
  if (!IsPureQOREntity(
          blend, {.countFound = false, .countDependentBlends = true, .allowEndData = true, .countBoundary = false})) {
    return false;
  }
  const OperationsManager& operations = *manager.GetOperationsManager();
  if (operations.IsOffsetFacesSeed(blend)) return false;
  const auto isInChangedOffset = [&](int face) { return operations.IsEntityInRelationBeingChanged(face); };
  // A blend that is in a relation being changed needs its unders in one too; otherwise it would be
  // changed while they are not.
  if (isInChangedOffset(blend) && !std::ranges::all_of(unders, isInChangedOffset)) return false;
  // The surfaces are intersected only for a face with exactly two unders. With one or three, the
  // tests so far decide.
  if (unders.size() != 2 || !kernel.EntityIsFace(blend)) return true;

  // Where the surfaces do not meet, the blend stands on its own.
  SurfaceIntersections meeting;
  if (!kernel.SurfacesIntersect(kernel.EntityGetGeometry(unders[0]), kernel.EntityGetGeometry(unders[1]), meeting)) {
    return true;
  }
  // The kernel creates the curves as entities of their own, which have to be deleted here. The
  // list itself keeps its entries, and the return below relies on that.
  for (const SurfaceIntersections::Curve& curve : meeting.curves) kernel.EntityDelete(curve.curve);
  return !meeting.curves.empty() || !meeting.points.empty();
}

bool ImpurityTests::GetChamferPurity(int chamfer) {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // Used for the chamfer and for its partner alike, so that both are judged by the same measure.
  const Terms terms = {.countDependentBlends = true, .allowEndData = true};
  if (!interaction.Model()->EntityIsChamfer(chamfer) || !IsPureQOREntity(chamfer, terms)) return false;
  // A partner is looked for only on wires, and only where offset chamfers are supported.
  if (!interaction.IsSupportingOffsetChamferConstructions() || !interaction.IsProfileOrSketchEntity(chamfer)) {
    return true;
  }
  ChamferDataUnit::Chains chains;
  interaction.Model()->EntityIdentifyChamfers({chamfer}, QOR::ChamferIdentifyTypeOwn,
                                              interaction.GetDefaultEntityIdentifyChamfersOptions(), nullptr, &chains,
                                              nullptr);
  // The partner is read only when the result is one chain with one chamfer. With two chains, or
  // one chain of two, it stays 0 and the chamfer's own purity decides.
  const bool isSingle = chains.size() == 1 && chains.front().size() == 1;
  const int partner = isSingle ? chains.front().front().offsetPartnerEntity : 0;
  return !partner || IsPureQOREntity(partner, terms);
}

bool ImpurityTests::IsChamferHeld(int face) {
  // The face is its own bevel here, so relations that leave it alone do not count at its edges and
  // vertices. A failed configure reads as not held.
  return EntityIsImpure(face, {.allowEndData = true, .bevel = face}).value_or(false);
}

// Of two chamfers that are offsets of each other, the first one is made from the second.
bool ImpurityTests::IsDependentChamferPure(const ChamferDataUnit& chamfer) {
  const auto isPure = [this](int face) { return !IsChamferHeld(face); };
  // Without support for offset chamfers the configuration is ignored, and even a first one is
  // judged by its own face.
  if (!purity_.GetManager().GetInteraction()->IsSupportingOffsetChamferConstructions()) {
    return isPure(chamfer.chamferEntity);
  }
  // The first of a pair is refused without a test. The second is accepted only when both faces are
  // free, since the change reaches the partner as well.
  switch (chamfer.offsetConfiguration) {
    case ChamferDataUnit::OffsetConfiguration::None:
      return isPure(chamfer.chamferEntity);
    case ChamferDataUnit::OffsetConfiguration::First:
      return false;
    case ChamferDataUnit::OffsetConfiguration::Second:
      return isPure(chamfer.chamferEntity) && isPure(chamfer.offsetPartnerEntity);
  }
  return true;
}

bool ImpurityTests::IsSharedDependentBlendImpure(int face, int other) {
  const ModelQuestion model = purity_.GetManager().GetInteraction()->Model();
  // Only the faces on the other side are wanted; those on the face's own side are dropped.
  const auto getFacesAcross = [&](int from) {
    std::vector<int> ownSide, otherSide;
    model->FaceGetOffsetFaces(from, ownSide, otherSide);
    return otherSide;
  };
  const std::vector<int> blendCandidates = getFacesAcross(other);
  // A blend is shared when it depends on a face across from the first face and is itself among the
  // faces across from the other. The purity of a blend is asked only after it has proved to be
  // shared.
  return std::ranges::any_of(getFacesAcross(face), [&](int offset) {
    return std::ranges::any_of(purity_.GetDependentBlends(offset), [&](int blend) {
      return std::ranges::count(blendCandidates, blend) && EntityIsImpure(blend, {}).value_or(false);
    });
  });
}

// Plates.

bool ImpurityTests::IsFirstEntityListOnlyPure(const std::vector<int>& first, const std::vector<int>& second) {
  // Both halves are needed: when both lists are pure, or both are held, the answer is false. The
  // first list is not examined once the second has turned out pure.
  return !AreFacesPureForLayerMode(second, Terms::Layer::Second) &&
         AreFacesPureForLayerMode(first, Terms::Layer::First);
}

bool ImpurityTests::AreFacesPureForLayerMode(const std::vector<int>& faces, Terms::Layer layer) {
  BXUtils& kernel = purity_.GetManager().GetInteraction()->GetBXUtils();
  // A set, because neighbouring faces share edges and vertices, and each needs only one test.
  std::set<int> parts(faces.begin(), faces.end());
  for (const int face : faces) {
    const std::vector<int> boundary = kernel.FaceGetEdgesAndVertices(face);
    parts.insert(boundary.begin(), boundary.end());
  }
  return std::ranges::all_of(parts, [&](int part) {
    // Only the users of each part are looked at, not its feature, plate or dependent blends. With
    // followPure false, offsets and identical classes get no allowance for being easy to follow.
    return IsPureQOREntityObjectCheck(part, {}, {.countFound = false, .followPure = false, .layer = layer});
  });
}

// It ties faces on one side of a plate, which move together anyway.
bool ImpurityTests::IsRelationPureForPlateLayers(const Relation& relation, Terms::Layer layer) {
  const bool isOfKind = relation.GetRelationType() == QOR::RelationTypeSymmetric ||
                        relation.GetRelationType() == QOR::RelationTypeDirectedDistance;
  if (layer == Terms::Layer::None || relation.GetNumReferences() != 2 || !isOfKind) return false;
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  // onlyPlate is the plate seen first, and the two counters tell how many layer faces were met on
  // each side of it.
  int onlyPlate = 0, onFirst = 0, onSecond = 0;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    const int entity = reference->GetEntityTag();
    if (!kernel.EntityIsFaceEdgeOrVertex(entity)) continue;
    // An edge or vertex stands for the faces around it, so one reference can add to the counts
    // more than once.
    const std::vector<int> faces =
        kernel.EntityIsFace(entity) ? std::vector{entity} : kernel.EdgeOrVertexGetFaces(entity);
    for (const int face : faces) {
      const int plate = interaction.Model()->FaceGetPlate(face);
      if (!plate) continue;
      // One face of a second plate ends the search, as the relation then ties two plates together.
      if (onlyPlate && plate != onlyPlate) return false;
      onlyPlate = plate;
      // A face that is not a layer face still fixes the plate, but adds to neither side.
      if (!interaction.Model()->FaceIsLayerFace(face)) continue;
      ++(KYMUtils::IsFaceOnFirstLayer(purity_.GetManager().GetVersion(), face, plate) ? onFirst : onSecond);
    }
  }
  // Two edges that each join a first layer face to a thickness face give onFirst 2 and onSecond 0:
  // the relation is passed over for First, and counts for Second. One more face on the second
  // layer makes it count for both.
  return layer == Terms::Layer::First ? onFirst >= 2 && !onSecond : onSecond >= 2 && !onFirst;
}

ThicknessFacesRigidity ImpurityTests::DetermineThicknessFacesRigidity(const std::vector<int>& faces, int plate) {
  ConfigureManager2& manager = purity_.GetManager();
  // The faces go through two rounds. The first must be passed by all of them before the second
  // begins, so one face that is not pure gives NotRigid whatever the second round would say.
  for (const int face : faces) {
    const std::optional<bool> isPure = IsThicknessFacePure(face, plate, false);
    if (!isPure) return ThicknessFacesRigidity::Undecided;
    if (!*isPure) return ThicknessFacesRigidity::NotRigid;
  }
  for (const int face : faces) {
    // These terms differ from those of the first round only in counting what was found again, so a
    // face that fails only now is held by that.
    const std::optional<bool> isImpure =
        EntityIsImpure(face, {.plate = plate, .allowEndData = true, .followPure = false});
    if (!isImpure) return ThicknessFacesRigidity::Undecided;
    if (!*isImpure) continue;
    // The first held face decides for the whole list, but the complex features are looked for
    // under all the faces.
    return ExcludeThicknessFacesBecauseCPFUnder(faces) ? ThicknessFacesRigidity::NotRigid
                                                       : ThicknessFacesRigidity::ByRule;
  }
  // Even when nothing holds the faces, one that spans the plate width leaves the decision to a
  // rule. An empty list ends as Rigid.
  const bool isOfPlateWidth =
      std::ranges::any_of(faces, [&](int face) { return manager.SheetMetal().IsPlateWidthThicknessFace(face); });
  return isOfPlateWidth ? ThicknessFacesRigidity::ByRule : ThicknessFacesRigidity::Rigid;
}

// Under a complex feature they are left to that, where the host lets rules decide at all.
bool ImpurityTests::ExcludeThicknessFacesBecauseCPFUnder(const std::vector<int>& faces) const {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // The option is asked first; with it off, the complex features do not matter.
  return interaction.GetConfigureOptions()->GetRuleBehaviour(QOR::ConfigureRuleBehaviourTypeThicknessFaceRigidity) &&
         std::ranges::any_of(faces,
                             [&](int face) { return interaction.Model()->EntityHasDependentComplexFeature(face); });
}

// None when the configure failed. Blends, and others with which something holds the face, are asked for what the
// question finds on the way.
std::optional<bool> ImpurityTests::IsThicknessFacePure(int face, int plate, bool isNested) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  const ModelQuestion model = interaction.Model();
  const Terms terms = {.countFound = false, .plate = plate, .allowEndData = true, .followPure = false};
  const std::vector<Reference*> references = Reference::FindInteractionReferences(&interaction, face);
  // A positioning reference refuses the face before the test is run. Only the first reference is
  // looked at for this.
  if (!references.empty() && references.front()->GetBehaviour() == QOR::ReferenceBehaviourPositioning) return false;
  const std::optional<bool> isImpure = EntityIsImpure(face, terms);
  if (!isImpure) return std::nullopt;
  const Reference* const only = references.size() == 1 ? references.front() : nullptr;
  const bool isRepeated = only && (!only->GetFilteredFacePatterns().empty() || !only->GetPersistentMirrors().empty() ||
                                   !only->GetNonPersistentMirrors().empty());
  if (*isImpure || isRepeated || manager.IsInitialSeedEntity(face) || model->EntityIsBlend(face) ||
      (model->TopolHasComplexFeature(face) && model->TopolIsRemainVariational(face))) {
    return false;
  }
  std::vector<int> blends;
  model->EntityGetDependentBlends(face, blends);
  // Whether the blend is held is ignored here. The question is put for what it finds, and only a
  // failed configure stops the search.
  const auto isAsked = [&](int blend) { return EntityIsImpure(blend, terms).has_value(); };
  if (!std::ranges::all_of(blends, isAsked)) return std::nullopt;

  // A nested call takes no group. Two thickness faces in one group would otherwise ask about each
  // other without end.
  const ConfigureFoundData* const group = isNested ? nullptr : manager.GetFoundData().ContainsEntity(face);
  const std::vector<int> others = group ? group->entities : std::vector<int>();  // the questions find more
  for (const int other : others) {
    if (other == face) continue;
    const bool isThicknessFace = model->FaceIsThicknessFace(other);
    // Another thickness face is judged with its own plate, not with the plate that was passed in.
    const std::optional<bool> isPure =
        isThicknessFace ? IsThicknessFacePure(other, model->FaceGetPlate(other), true)
                        : EntityIsImpure(other, {.countFound = false, .allowEndData = true, .followPure = false});
    // For a face that is not a thickness face, the value comes from EntityIsImpure, where true
    // means held. Only a missing value is used from it; the next line reads the value for
    // thickness faces alone.
    if (!isPure) return std::nullopt;
    if (isThicknessFace && !*isPure) return false;
  }
  return true;
}

// Rigid features.

bool ImpurityTests::IsRigidFeatureImpure(int feature) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  std::vector<int> topologies;
  std::vector<int> labels;
  KYMUtils::AskFeatureTopols(feature, *interaction.GetFeatureMultipleBodyParameters(feature), topologies, labels);
  // The coordinate system is judged before the faces of its auxiliary body join the others, so a
  // held one ends the search early.
  if (const CoordinateSystem* const frame = interaction.FindCoordinateSystem(feature)) {
    if (!IsPureCoordinateSystemObjectCheck(*frame)) return true;
    frame->AppendAuxiliaryBodyFaces(topologies);
  }
  std::set<int> parts;
  for (const int topology : topologies) {
    // Edges and vertices that the feature lists by themselves are skipped; they are tested as the
    // boundary of its faces.
    if (!interaction.GetBXUtils().EntityIsFace(topology)) continue;
    const std::vector<int> boundary = interaction.GetBXUtils().FaceGetEdgesAndVertices(topology);
    parts.insert(topology);
    parts.insert(boundary.begin(), boundary.end());
  }
  // Only users and seeds are asked about. The full test would refuse each face for belonging to a
  // rigid feature, outside a sparse pattern, and so would say nothing about what else holds it.
  return std::ranges::any_of(parts, [&](int part) {
    return manager.IsInitialSeedEntity(part) || !IsPureQOREntityObjectCheck(part, {}, {.countFound = false});
  });
}

bool ImpurityTests::IsPureCoordinateSystemObjectCheck(const CoordinateSystem& coordinateSystem) {
  std::vector<int> entities;
  coordinateSystem.AppendReferenceEntities(entities);
  return std::ranges::all_of(entities, [&](int entity) {
    // The coordinate system is left out of the users, because IsHeldBy has no case for its type
    // and would take it as holding its own reference entities.
    return !purity_.GetManager().IsInitialSeedEntity(entity) &&
           IsPureQOREntityObjectCheck(entity, {&coordinateSystem}, {.countFound = false});
  });
}

// Cylinders keep their height: the face between two edges does not count what holds it through them.
bool ImpurityTests::IsFacePureBetweenEdges(int face, int firstEdge, int secondEdge) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  // The object checks below are called directly, so the find that EntityIsImpure would run has to
  // be done here.
  manager.Find().FindEquivalenceClassesAndRelations({{face, nullptr}});
  std::vector<VirtualVertex*> ofHeights;
  manager.GetVirtualVerticesUsedForCylinderHeightLocking(ofHeights);
  // The set grows below with tangencies at the two edges and with the face's own class, so the
  // checks have to come after all of that.
  Objects excluded(ofHeights.begin(), ofHeights.end());

  EquivalenceClass* const members = manager.Relations().RefDefPairGetUsingIdenticalClass({face, nullptr});
  const Reference* const head = members ? members->GetHeadReference() : nullptr;
  const Reference* const own = interaction.FindInReferenceMap(face, nullptr);
  // The head carries the relations of the class; without one, the face's own reference is used.
  const Reference* const holder = head ? head : own;
  const std::vector<Relation*> tangents =
      holder ? holder->CollectRelationsOfType(QOR::RelationTypeTangent) : std::vector<Relation*>();
  const std::set<int> selected = manager.GetSelectedEntityTags();
  for (Relation* const relation : tangents) {
    if (own && interaction.GetFoundDataManager().IsMembershipRelaxed(own, relation)) continue;
    int count = 0;
    Relation::RefDefPairs firsts, seconds;
    if (!relation->GetPairsThatSatisfyRelation(count, firsts, seconds, false)) continue;
    for (std::size_t i = 0; i < firsts.size(); ++i) {
      // Gives the partner of the face in the pair, whichever side the face is on. With face 7, the
      // pairs 7-8 and 9-7 give 8 and 9, and a pair without 7 gives 0 and is skipped.
      const int tangent = firsts[i].entity == face    ? seconds[i].entity
                          : seconds[i].entity == face ? firsts[i].entity
                                                      : 0;
      if (!tangent || !kernel.FaceIsCylindrical(tangent)) continue;
      const std::vector<int> common = kernel.FacesGetCommonEdges(face, tangent);
      // Of two that meet at a dragged edge the first one stretches, and the other follows it.
      const bool goesAhead =
          selected.contains(tangent) ||
          (selected.contains(firstEdge) && !manager.GetEntityRecordFlag(tangent, nullptr, nullptr, nullptr));
      // A tangent cylinder at the second edge is left out in any case, but one at the first edge
      // only when it goes ahead.
      const bool isAtFirst = goesAhead && std::ranges::count(common, firstEdge) > 0;
      if (isAtFirst || std::ranges::count(common, secondEdge)) excluded.insert(relation);
    }
  }

  if (members) {
    // A class with a parent or with a second member ties the face to something else. One that
    // holds nothing more is left out, so that membership alone does not count.
    if (!members->GetParents().empty() || members->GetMembers().size() > 1) return false;
    excluded.insert(members);
    // Relations of the class are attached to its head rather than to the face, so the head is
    // checked with the same exclusions.
    if (head && !IsPureQOREntityObjectCheck(head->GetEntityTag(), excluded, {.followPure = false})) return false;
  }
  std::vector<int> parts = kernel.FaceGetEdges(face);
  // The two edges are where the change comes in, so what holds them is not counted; the other
  // edges and the face itself must be free.
  std::erase_if(parts, [&](int edge) { return edge == firstEdge || edge == secondEdge; });
  parts.push_back(face);
  return std::ranges::all_of(
      parts, [&](int part) { return IsPureQOREntityObjectCheck(part, excluded, {.followPure = false}); });
}

}  // namespace VOVERAD019
