// Beyond a face that follows tangentially: the next face holds the chain in place, or the vertex about which it tips.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureOptions.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "relations/BlendSearch.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {
namespace {

// The range test relies on EntityClass listing the surfaces from Plane to Torus without a gap, so
// a class inserted between them would count as analytic too.
bool IsAnalytic(EntityClass geometry) {
  return (geometry >= EntityClass::Plane && geometry <= EntityClass::Torus) || geometry == EntityClass::Line ||
         geometry == EntityClass::Circle;
}

bool AreSurfacesCoincident(BXUtils& kernel, int face, int other) {
  // Compares the geometry beneath the faces, so two separate faces on one plane count as the same
  // surface.
  return kernel.GeometryIsCoincident(kernel.TopolGetGeometry(face), kernel.TopolGetGeometry(other));
}

// Whether nothing lies across a face from one of its edges, to hold it there.
bool EndsOpen(BXUtils& kernel, int face, int edge) {
  // An edge counts as open when it touches neither end of the given one. On a four-sided face the
  // two neighbours share a corner with it, and only the opposite edge can count. A closed edge
  // without vertices has no corners to share, so any other edge of the listed type counts.
  const std::vector<int> corners = kernel.EdgeGetVertices(edge);
  return std::ranges::any_of(kernel.FaceGetEdgesOfType3701(face), [&](int open) {
    return open != edge &&
           std::ranges::none_of(corners, [&](int corner) { return kernel.EdgeHasVertex(corner, open); });
  });
}

}  // namespace

QOR::ResultType RelationFinder::FindTangentAtEdgeRelations(RelationFinderInfo& info, FoundRelationDataArray& found) {
  std::vector<FoundRelationData> tangencies;  // the array grows meanwhile
  std::ranges::copy_if(found, std::back_inserter(tangencies), [](const FoundRelationData& relation) {
    return relation.IsWanted() && relation.IsTangentBetweenAdjacentFaces();
  });
  if (tangencies.empty()) return QOR::ResultTypeSuccess;

  // Done for all tangencies at once before the loop, because FindCandidatesBeyond only looks up
  // what is known and gives up on a face that is missing there.
  SearchBeyond(tangencies, info);
  // A copy from before the loop: faces that FixEntity fixes during it are not in this set, though
  // CanRunOn sees them through the info.
  const PairSet fixed = info.GetFixedRefDefPairs();
  for (const FoundRelationData& tangency : tangencies) {
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionFoundRelationThirdFilter)) return QOR::ResultTypeAborted;
    if (!CanRunOn(tangency, info)) continue;
    const TangentFaces faces{tangency.GetFromEntity(), tangency.GetToEntity()};
    if (const QOR::ResultType result = FindTangentAtEdgeBetween(faces, found, fixed, info)) return result;
  }
  return QOR::ResultTypeSuccess;
}

std::vector<int> RelationFinder::GetPieces(int face) const {
  std::vector<int> pieces = {face};
  KYMUtils::AddPieces(interaction_->GetInterfaceVersion(), pieces);
  return pieces;
}

// To ask about one reads all that is around.
void RelationFinder::SearchBeyond(const std::vector<FoundRelationData>& tangencies, RelationFinderInfo& info) {
  BlendSearch& search = info.GetBlendSearch();
  // Kept by smooth level in the blend search, so faces looked up for one seed need not be searched
  // for the next. The reference stays bound to that level's entry throughout.
  RelationshipsOf& known = search.beyond[info.GetSmoothLevel()];
  RelationFinderInputData vary(interaction_), environment(interaction_);
  for (const FoundRelationData& tangency : tangencies) {
    for (const int piece : GetPieces(tangency.GetToEntity())) {
      if (!known.contains(piece)) vary.AddEntity({piece, nullptr});
    }
  }
  if (vary.IsEmpty()) return;
  const SearchOptions options = SetupFindOptions(Search::TangentAtEdge, info.GetSmoothLevel());
  if (!options.isAnythingWanted) {
    // An empty entry says that nothing lies beyond. Without it FindCandidatesBeyond would take the
    // face for one whose search failed.
    for (const RefDefPair& face : vary.GetEntities()) known[face.entity] = {};
    return;
  }
  environment.MergeBodyLevelEntities(info.GetEnvironmentInput(), {});
  // The visited input is passed empty, because the answer is kept for later seeds and must not
  // depend on what has been visited by now. FindCandidatesBeyond leaves out visited faces itself.
  auto found = SearchForEach(options, vary, environment, RelationFinderInputData(interaction_), info);
  // The faces stay unknown after a failure, which makes FindCandidatesBeyond return false for
  // them, so nothing is held on their account.
  if (!found) return;
  for (const auto& [face, relationships] : *found) {
    for (const JXMFoundRelationship& relationship : relationships) {
      AnnounceBlend({interaction_, relationship, info.GetLevel()}, search);
    }
  }
  // Entries already known win over new ones. The merge moves entries out of the result, so it has
  // to come after the loop that reads them.
  known.merge(*found);
}

bool RelationFinder::CanRunOn(const FoundRelationData& tangency, RelationFinderInfo& info) const {
  const int face = tangency.GetFromEntity(), next = tangency.GetToEntity();
  // A chain does not run on from or to a fixed face, nor onto one with a rigid feature. An
  // ortho-locked plane stops it only when there is no configure manager.
  return !info.IsEquivalentToRelaxedRelation(tangency) && (info.GetConfigureManager() || !IsOrthoLockedPlane(next)) &&
         !info.IsFixed({face, nullptr}) && !info.IsFixed({next, nullptr}) &&
         !interaction_->Model()->TopolHasRigidFeature(next);
}

// The faces come by value because FindCandidatesBeyond may shift them one step back along the
// chain, and the later steps must then use the shifted pair.
QOR::ResultType RelationFinder::FindTangentAtEdgeBetween(TangentFaces faces, FoundRelationDataArray& found,
                                                         const PairSet& fixed, RelationFinderInfo& info) {
  FoundRelationDataArray candidates(interaction_);
  if (!FindCandidatesBeyond(faces, found, fixed, info, candidates) || !SelectCandidates(faces, info, candidates)) {
    return QOR::ResultTypeSuccess;
  }
  // No candidate means the chain ends at the next face, so a vertex is held instead, and only if
  // relations are to be created. This differs from the false results above, after which nothing is
  // held.
  if (candidates.GetSize() == 0) {
    const bool creates = interaction_->GetGeometricFindOptions()->GetCreateRelations();
    return creates ? FixPivotVertex(faces, found, info) : QOR::ResultTypeSuccess;
  }
  FoundRelationData& beyond = candidates.Get(0);
  // With two or more ways on, none is chosen. A single one must also hold the chain by its
  // geometry, not be relaxed, and be wanted for the cluster.
  if (candidates.GetSize() > 1 || !IsHeldBeyond(faces, beyond.GetToEntity()) ||
      info.IsEquivalentToRelaxedRelation(beyond) || !info.GetClusterData().IsWantedRelation(beyond, {})) {
    return QOR::ResultTypeSuccess;
  }
  // A relation recorded in this round or an earlier one is marked in place rather than added
  // twice. The pointer leads into an array that may grow, so it is not used after the additions
  // below.
  FoundRelationData* known = found.LookUp(beyond);
  if (!known) known = info.GetFoundRelations().LookUp(beyond);
  if ((known ? *known : beyond).SetWanted(true, true)) {
    if (!known) found.Add(beyond);
    FixEntity(beyond.GetToEntity(), found, info);
  }
  return QOR::ResultTypeSuccess;
}

// False when there are too many, or the search fails.
bool RelationFinder::FindCandidatesBeyond(TangentFaces& faces, FoundRelationDataArray& found, const PairSet& fixed,
                                          RelationFinderInfo& info, FoundRelationDataArray& candidates) {
  if (!info.GetConfigureManager() || !info.IsExcludedEntity(faces.face)) {
    const std::vector<int> pieces = GetPieces(faces.next);
    for (const int piece : pieces) {
      found.AddTangentRelationsOfAdjacentFaces(piece, faces.face, candidates);
      info.GetFoundRelations().AddTangentRelationsOfAdjacentFaces(piece, faces.face, candidates);
    }
    if (candidates.GetSize() > 1) return false;
    const RelationshipsOf& known = info.GetBlendSearch().beyond[info.GetSmoothLevel()];
    for (const int piece : pieces) {
      const auto beyond = known.find(piece);
      // An unknown piece makes the whole answer uncertain. Going on could leave no candidates, and
      // a pivot vertex would be fixed where a face may in fact lie beyond.
      if (beyond == known.end()) return false;
      for (const JXMFoundRelationship& relationship : beyond->second) {
        const RefDefPair face = PairOf(relationship.ends[1]);
        // A visited face is left out unless it was already fixed when the round began, since a
        // fixed face can still hold the chain.
        const bool isDone = info.GetVisitedInput().Contains(face) && !fixed.contains(face);
        // A step from one piece of the next face to another leads nowhere: with pieces 5 and 8,
        // the relation from 5 to 8 is skipped.
        if (!isDone && !std::ranges::count(pieces, face.entity)) AddValid(relationship, info.GetLevel(), candidates);
      }
    }
    return true;
  }
  // The configure has fixed the face meanwhile: what leads to it is held by the face that follows.
  FoundRelationDataArray before(interaction_);
  info.GetFoundRelations().AddTangentRelationsOfAdjacentFaces(faces.face, 0, before);
  // Without exactly one tangency to go back along, the candidates stay empty, and the caller
  // treats this as the end of the chain.
  if (before.GetSize() != 1) return true;
  candidates.Add(
      {interaction_, info.GetLevel(), QOR::RelationTypeTangent, {faces.face, nullptr}, {faces.next, nullptr}});
  // For face 10 and next 11, with 9 as the one tangent to 10, the candidate runs from 10 to 11 and
  // the faces become 9 and 10. The candidate must be added first, as it is built from the old
  // pair.
  faces = {before.Get(0).GetToEntity(), faces.face};
  return true;
}

// Keeps those that lead on to another surface. False when one of them is rigid with where it starts.
bool RelationFinder::SelectCandidates(const TangentFaces& faces, RelationFinderInfo& info,
                                      FoundRelationDataArray& candidates) {
  FoundRelationDataArray selected(interaction_);
  // Holds the candidate kept last, starting with the first face. Two faces in a row on one surface
  // thus count once: of 20 and 21 on the same plane only 20 is kept, and the caller still sees a
  // single way on.
  int last = faces.face;
  for (FoundRelationData& candidate : candidates) {
    const int beyond = candidate.GetToEntity();
    // The blend test is spared for a candidate already marked as wanted, which stays in even if it
    // would otherwise be skipped.
    if (!candidate.IsTangentBetweenAdjacentFaces() ||
        (!candidate.IsWanted() && IsBlendRelationToSkip(candidate, info, info.GetBlendSearch())) ||
        info.FaceIsChamfer(beyond) || info.FaceClusterHasChamfer(beyond)) {
      continue;
    }
    BXUtils& kernel = interaction_->GetBXUtils();
    if (AreSurfacesCoincident(kernel, beyond, faces.face) || AreSurfacesCoincident(kernel, beyond, last)) continue;
    // Returns false rather than an empty selection, because an empty one would send the caller on
    // to fix a pivot vertex.
    if (candidate.IsBetweenRigidEntities(info)) return false;
    selected.Add(candidate);
    last = beyond;
  }
  candidates = selected;
  return true;
}

// Whether the far face keeps the next one from sliding along the first.
bool RelationFinder::IsHeldBeyond(const TangentFaces& faces, int beyond) const {
  struct End {
    EntityClass geometry;
    Dir axis;
    bool IsPlane() const { return geometry == EntityClass::Plane; }
    bool IsAxial() const { return geometry == EntityClass::Cylinder || geometry == EntityClass::Cone; }
  };
  const auto read = [this](int face) {
    GeometryDefinition definition;
    const EntityClass geometry = interaction_->GetBXUtils().EntityGetGeometryDefinition(face, definition);
    return End{geometry, definition.axis};
  };
  const End first = read(faces.face), middle = read(faces.next), far = read(beyond);
  if (far.IsPlane()) {
    // Between two planes the middle may have any shape. If the first face is a cylinder or cone,
    // the middle must be one too, with a parallel axis.
    return first.IsPlane() || (first.IsAxial() && middle.IsAxial() && AreDirsParallel(first.axis, middle.axis));
  }
  if (!far.IsAxial()) return false;
  // Here the far face is a cylinder or cone. Plane, cylinder along Z, cylinder along Z is held,
  // but with the last along X it is not. If the first face is axial, only its axis and the far one
  // are compared. A far sphere or torus was turned down above.
  return first.IsPlane() ? middle.IsAxial() && AreDirsParallel(middle.axis, far.axis)
                         : first.IsAxial() && AreDirsParallel(first.axis, far.axis);
}

void RelationFinder::FixEntity(int entity, FoundRelationDataArray& found, RelationFinderInfo& info) {
  if (info.IsFixed({entity, nullptr})) return;
  // With a configure manager no relation is made here. The entity is only noted, and
  // TakeDeferredFaces later hands it to the caller and excludes it.
  if (info.GetConfigureManager()) {
    info.AddDeferredEntity(entity);
    return;
  }
  FoundRelationData fixed(interaction_, info.GetLevel(), QOR::RelationTypeFixed, {entity, nullptr});
  if (!fixed.SetWanted(true, true)) return;
  found.Add(fixed);
  info.AddFixedEntity(entity);
  // The relation names one entity, but all faces of its cluster count as fixed, so CanRunOn stops
  // later chains at any of them.
  for (const int face : info.GetClusterData().GetClusterFaces(entity)) info.AddFixedEntity(face);
}

QOR::ResultType RelationFinder::FixPivotVertex(const TangentFaces& faces, FoundRelationDataArray& found,
                                               RelationFinderInfo& info) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const int edge = kernel.FacesGetCommonEdge(faces.face, faces.next);
  if (EndsOpen(kernel, faces.next, edge)) return QOR::ResultTypeSuccess;
  VirtualVertexFoundation::Pivots pivots;
  const bool isFound = VirtualVertexFoundation::s_findPivotPoints(interaction_, edge, faces.next, pivots);
  // Asked before the outcome is used, so a stop is reported as aborted and not mistaken for a
  // search without pivots.
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionPivotVertex)) return QOR::ResultTypeAborted;
  if (!isFound || pivots.empty()) return QOR::ResultTypeSuccess;

  const PivotVertexData& pivot = pivots.front();
  const auto onlyPositions = [this](int entity) {  // and so holds nothing of its part
    // Modelling is the starting value, so an entity for which the lookup sets nothing does not
    // count as merely positioning.
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
    return behaviour == QOR::ReferenceBehaviourPositioning;
  };
  if (pivot.isVirtual && std::ranges::any_of(pivot.definingEntities, onlyPositions)) return QOR::ResultTypeSuccess;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  const int vertex = pivot.isVirtual ? FindOrMakeVertex(pivot, result) : pivot.vertex;
  // The test for empty is needed because all_of is true for an empty list, which would let a
  // vertex without defining entities be held.
  const bool canBeHeld =
      vertex && !pivot.definingEntities.empty() && std::ranges::all_of(pivot.definingEntities, [&kernel](int entity) {
        return IsAnalytic(kernel.EntityGetGeometryClass(entity));
      });
  if (canBeHeld) FixEntity(vertex, found, info);
  return result;
}

int RelationFinder::FindOrMakeVertex(const PivotVertexData& pivot, QOR::ResultType& result) {
  std::vector<Reference*> references;
  for (const int entity : pivot.definingEntities) {
    if (Reference* const reference = Reference::Create(interaction_, entity, nullptr)) references.push_back(reference);
  }
  // A virtual vertex already defined by the same references is used again. Only when there is none
  // is one created, and only then can the result change.
  VirtualVertex* vertex = interaction_->FindCommonVirtualVertex(references, nullptr);
  const bool isNew = !vertex;
  if (isNew) vertex = VirtualVertex::Create(interaction_, references, pivot.position, result);
  // Zero tells FixPivotVertex that there is no vertex to hold, and it passes on the result of the
  // failed creation.
  if (!vertex) return 0;
  NotifyModified();
  // A vertex that was already there goes only into the found ones, which keeps the created list to
  // those made here.
  if (isNew) createdVertices_.AddOnce(vertex);
  foundVertices_.AddOnce(vertex);
  return vertex->GetVirtualPointEntityTag();
}

bool RelationFinder::IsOrthoLockedPlane(int face) const {
  BXUtils& kernel = interaction_->GetBXUtils();
  const ConfigureOptions& options = *interaction_->GetConfigureOptions();
  if (kernel.TopolGetGeometryClass(face) != EntityClass::Plane) return false;
  // Stays empty in any mode but the two below, and then the plane does not count as locked.
  std::vector<Dir> directions;
  if (options.GetOrthoLockingMode() == QOR::OrthoLockingModeLocalXYZ) {
    directions = {GetZAxisDir(), GetXAxisDir(), GetYAxisDir()};
  } else if (options.GetOrthoLockingMode() == QOR::OrthoLockingModePrinciplePlanes) {
    const QORBody body = QORBody::QORBodyOfEntity(face);
    for (const Reference* const plane : options.GetPrinciplePlanes()) {
      GeometryDefinition definition;
      // Only planes without an instance, and in the same body as the face, lend their direction.
      if (plane->GetInstance() || QORBody::QORBodyOfEntity(plane->GetEntityTag()) != body) continue;
      kernel.EntityGetGeometryDefinition(plane->GetEntityTag(), definition);
      directions.push_back(definition.axis);
    }
  }
  const Dir normal = kernel.FaceGetPlaneNormal(face);
  // One direction lying in the plane is enough. With local XYZ, a normal along (1,1,0) is
  // perpendicular to Z and the plane is locked, while one along (1,1,1) is perpendicular to no
  // axis and the plane is free.
  return std::ranges::any_of(directions, [&](const Dir& direction) { return AreDirsPerpendicular(normal, direction); });
}

}  // namespace VOVERAD019
