/*
 * Decides whether entities that share an axis, a plane or a tangency do so by chance, so that a
 * relation need not be held between them. InLine translates what a section shows into the faces
 * behind it and passes these to IsTiedByChance, which joins several independent tests; the
 * functions for planes, corners and tangency use the same helpers. Many tests depend on the staged
 * edit, which they reach through the configure manager, and that is null while nothing is
 * configured. Apart from InLine, nothing is kept between calls.
 */
#include "relations/LookAlikes.h"

#include <algorithm>
#include <map>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/DrivenApart.h"
#include "relations/MeasuredEnds.h"
#include "relations/Relation.h"
#include "relations/ResizedBlends.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/records/RelationTraits.h"
#include "solver/geometry/GeometryData.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

std::vector<int> GetUnders(Interaction& interaction, int face) {
  std::vector<int> unders;
  const ModelQuestion model = interaction.Model();
  // Chamfers are asked for only when the blend query fails. Callers read an empty list as a face
  // that is neither.
  if (!model->EntityGetBlendUnders(face, unders)) model->EntityGetChamferUnders(face, &unders);
  return unders;
}

// Edges of chamfers and blends belong to what these rest on: they are made again with it. And those of one half of a
// bore belong to the other, too.
bool IsEdgeOfAny(Interaction& interaction, int entity, const std::set<int>& faces) {
  if (!interaction.GetBXUtils().EntityIsEdge(entity)) return false;
  const auto isThere = [&](int face) {
    std::vector<int> pieces;
    return faces.contains(face) || (interaction.Model()->FaceGetCoiControlFaces(face, pieces) &&
                                    std::ranges::any_of(pieces, [&](int piece) { return faces.contains(piece); }));
  };
  const std::vector<int> own = interaction.GetBXUtils().EdgeGetFaces(entity);
  // The faces beside the edge are tried first, then what those rest on. For an edge between a
  // blend and face 4, where the blend rests on face 3, the set {3} matches only in the second
  // step.
  return std::ranges::any_of(own, isThere) ||
         std::ranges::any_of(own, [&](int face) { return std::ranges::any_of(GetUnders(interaction, face), isThere); });
}

// The line of an edge in the plane where a cone ends touches that in its rim alone, and would have to take the plane
// along.
bool TouchesRimAlone(BXUtils& kernel, int cone, int edge) {
  if (!kernel.EntityIsFace(cone) || kernel.EntityGetGeometryClass(cone) != EntityClass::Cone) return false;
  if (!kernel.EntityIsEdge(edge) || !kernel.EntityIsLinear(edge)) return false;
  const std::vector<int> beside = kernel.FaceGetAdjacentFaces(cone);
  // One planar face that borders both the edge and the cone is enough.
  return std::ranges::any_of(kernel.EdgeGetFaces(edge), [&](int face) {
    return kernel.EntityGetGeometryClass(face) == EntityClass::Plane && std::ranges::count(beside, face) > 0;
  });
}

// Those that a round face joins; none unless there are two.
std::set<int> GetJoinedPlates(Interaction& interaction, int entity) {
  std::set<int> plates;
  if (!interaction.GetBXUtils().EntityIsFace(entity)) return plates;
  for (const int under : GetUnders(interaction, entity))
    if (interaction.Model()->FaceIsLayerFace(under)) plates.insert(interaction.Model()->FaceGetPlate(under));
  // The set merges faces of the same plate: layer faces on plates 3 and 5 give {3, 5}, but two on
  // plate 3 give {3}, and thus nothing.
  return plates.size() == 2 ? plates : std::set<int>();
}

// Both sides of a bend join the same two plates, and the larger radius tells the outer one: of
// radii 2 and 5, only the face with 5 gets true, so the inner side can still be held. The check
// for empty plates is needed because two faces that join nothing would otherwise compare as equal.
bool IsOuterSideOfBend(Interaction& interaction, int entity, const std::set<int>& others) {
  const std::set<int> plates = GetJoinedPlates(interaction, entity);
  BXUtils& kernel = interaction.GetBXUtils();
  return !plates.empty() && std::ranges::any_of(others, [&](int other) {
    return plates == GetJoinedPlates(interaction, other) &&
           kernel.EntityGetRadius(other) < kernel.EntityGetRadius(entity);
  });
}

// An edge goes with the blends that it bounds.
std::vector<int> GetFaces(Interaction& interaction, int entity) {
  BXUtils& kernel = interaction.GetBXUtils();
  return kernel.EntityIsFace(entity) ? std::vector<int>{entity} : kernel.EdgeOrVertexGetFaces(entity);
}

// Null while nothing is configured.
const ConfigureManagerBase* GetConfigureManager(const Interaction& interaction) {
  const UpdateManager* const updates = interaction.GetUpdateManager();
  return updates ? updates->GetConfigureManager() : nullptr;
}

// A blend that is dragged with all that it rests on counts as none during the edit, and is one all the same.
std::optional<double> GetBlendRadius(Interaction& interaction, int face) {
  const ModelQuestion model = interaction.Model();
  double radius = 0;
  if (model->EntityGetBlendRadius(face, radius)) return radius;
  const ConfigureManagerBase* const manager = GetConfigureManager(interaction);
  // Only a face of the initial seed is given the second query. Any other face that fails the first
  // one has no blend radius here.
  const bool isDragged = manager && manager->IsInitialSeedEntity(face);
  return isDragged && model->EntityGetBlendRadiusWithMutuallyDependent(face, radius) ? std::optional(radius)
                                                                                     : std::nullopt;
}

// Of the faces at an entity, the blends that the staged edit gives another radius, each with its chain.
std::map<int, std::vector<int>> FindResizedChains(Interaction& interaction, int entity) {
  std::map<int, std::vector<int>> blends;
  const ConfigureManagerBase* const manager = GetConfigureManager(interaction);
  if (!manager || manager->GetResizedBlends().empty()) return blends;
  const std::set<int>& resized = manager->GetResizedBlends();
  for (const int face : GetFaces(interaction, entity)) {
    std::vector<int> chain;
    // The set of resized blends may name another part of the chain than the face at hand, so the
    // whole chain is searched: with 7 in the set and a chain of 6, 7 and 8, face 6 is entered as
    // well.
    const bool isResized = interaction.Model()->EntityGetBlendIncChain(face, chain) &&
                           std::ranges::any_of(chain, [&](int part) { return resized.contains(part); });
    if (isResized) blends[face] = chain;
  }
  return blends;
}

// Takes the radius that the model gives for each resized blend at the entity and looks for an
// equal one at the others. Without a configure manager, or with nothing resized, the map is empty
// and the answer is false.
bool IsOfBlendLeavingLine(Interaction& interaction, int entity, const std::set<int>& others) {
  const ModelQuestion model = interaction.Model();
  return std::ranges::any_of(FindResizedChains(interaction, entity), [&](const auto& resized) {
    const auto& [blend, chain] = resized;
    double radius = 0;
    if (!model->EntityGetBlendRadius(blend, radius)) return false;
    const auto isEqual = [&, &chain = chain](int face) {
      double own = 0;
      // Parts of its own chain do not count as partners, since they belong to the same resized
      // blend.
      return !Contains(chain, face) && model->EntityGetBlendRadius(face, own) && IsEqualLinear(own, radius);
    };
    return std::ranges::any_of(others,
                               [&](int other) { return std::ranges::any_of(GetFaces(interaction, other), isEqual); });
  });
}

// One gets another radius, and the host holds that of the other.
bool IsOfBlendPartingFromHeld(Interaction& interaction, int entity, const std::set<int>& others) {
  const ConfigureManagerBase* const manager = GetConfigureManager(interaction);
  const auto isBlend = [&](int face) { return interaction.Model()->EntityIsBlend(face); };
  // The manager has to be tested first, as both later checks dereference it. Here the entities
  // must be blends themselves; for an edge, the faces beside it are not looked up.
  return manager && isBlend(entity) && IsResized(*manager, entity) &&
         std::ranges::any_of(others, [&](int other) { return isBlend(other) && IsRadiusHeld(*manager, other); });
}

// A relation whose value the staged edit drives leads from what one of the blends rests on to what the other one does:
// the wall between them gets another thickness, and not all others with it.
bool IsOfBlendAcrossDrivenWall(Interaction& interaction, int entity, const std::set<int>& others) {
  const auto restsOn = [&](int blend, int end) {
    std::vector<int> unders;
    return interaction.Model()->EntityGetBlendUnders(blend, unders) &&
           std::ranges::any_of(GetFacesAt(interaction, end), [&](int face) { return Contains(unders, face); });
  };
  return std::ranges::any_of(interaction.GetOperationsManager()->GetRelationsToChange(), [&](const Relation* relation) {
    const std::vector<int> ends = GetMeasuredEnds(*relation);
    // Relations that do not measure between exactly two ends describe no wall.
    if (ends.size() != 2) return false;
    // A blend that rests on both ends, or on neither, has no side of its own and is passed over.
    // If it rests on the first end only, one of the others has to rest on the second, and the
    // other way round.
    const bool isFirst = restsOn(entity, ends[0]), isSecond = restsOn(entity, ends[1]);
    return isFirst != isSecond &&
           std::ranges::any_of(others, [&](int other) { return restsOn(other, ends[isFirst ? 1 : 0]); });
  });
}

// Where a plate ends beside a bend, and has no relief there, the bend goes with that end when it is dragged.
bool IsBendAtDraggedEnd(Interaction& interaction, int entity, int end) {
  BXUtils& kernel = interaction.GetBXUtils();
  // The manager is used without a null check, so a caller must first make sure that something is
  // configured, as LiesInPlaneByChance does.
  if (!GetConfigureManager(interaction)->IsInitialSeedEntity(end) || !kernel.EntityIsFace(end) ||
      !kernel.FaceIsPlanar(end) || GetJoinedPlates(interaction, entity).empty())
    return false;
  // The neighbour need only coincide with the dragged end; it may be another face in the same
  // plane.
  return std::ranges::any_of(kernel.FaceGetVertexNeighbourFaces(entity),
                             [&](int face) { return kernel.EntitiesAreCoincident(face, end); });
}

// Whether faces lie on both sides of a plane.
bool RunThrough(BXUtils& kernel, const std::vector<int>& faces, int plane) {
  const Dir normal = kernel.FaceGetPlaneNormal(plane);
  Dir first, second;
  GetOrthonormalFrame(normal, first, second);
  const Vec on = kernel.FaceGetPlanePosition(plane);
  // Measures how far the faces extend from the plane along one direction. Just touching the plane,
  // within tolerance, does not count as reaching past it.
  const auto reachPast = [&](const Dir& way) {
    return std::ranges::any_of(faces, [&](int face) {
      Vec farthest;
      return kernel.FaceFindExtreme(face, way, first, second, farthest) &&
             IsLessLinear(0, DotProduct(farthest - on, way));
    });
  };
  // Faces that extend from -3 to 4 along the normal reach past it both ways, by 4 and by 3. From 0
  // to 4 they do not, as the reverse way gives 0. The two sides may come from different faces.
  return reachPast(normal) && reachPast(-normal);
}

// One positive test is enough. Those for edges and for the outer side of a bend go by the model
// alone, so they also apply while nothing is configured.
bool IsTiedByChance(Interaction& interaction, int entity, const std::set<int>& others) {
  const ConfigureManagerBase* const manager = GetConfigureManager(interaction);
  return (manager && manager->GetDrivenApart().Leaves(entity, others)) || IsPlacedByCorner(interaction, entity) ||
         IsEdgeOfAny(interaction, entity, others) || IsOuterSideOfBend(interaction, entity, others) ||
         IsOfBlendLeavingLine(interaction, entity, others) || IsOfBlendPartingFromHeld(interaction, entity, others) ||
         IsOfBlendAcrossDrivenWall(interaction, entity, others);
}

// Those that an edge of a section was cut from, or the entity itself.
std::vector<int> GetCutFaces(const Interaction& interaction, int entity) {
  const std::vector<int> faces = interaction.GetSourceEntities(entity);
  return faces.empty() ? std::vector{entity} : faces;
}

}  // namespace

// Only a reference to the entities is kept, so the caller's set must outlive this object. Without
// sections, both face sets stay empty and the entities are used directly.
InLine::InLine(Interaction& interaction, const std::set<int>& entities)
    : interaction_(interaction), entities_(entities) {
  if (interaction.GetSections().empty()) return;
  for (const int entity : entities) {
    for (const int face : GetCutFaces(interaction, entity)) {
      // A second insertion of the same face fails, which marks it as shown more than once: two
      // section edges cut from face 9 leave 9 in both sets.
      if (!faces_.insert(face).second) severalTimes_.insert(face);
    }
  }
}

bool InLine::OnlyLooksTied(int entity) const {
  if (interaction_.GetSections().empty()) return IsTiedByChance(interaction_, entity, entities_);
  // A member has put its own faces into the full set and would find itself there, so for it only
  // faces that came up several times point to another entity. An outsider is compared with all.
  const std::set<int>& others = entities_.contains(entity) ? severalTimes_ : faces_;
  return std::ranges::any_of(GetCutFaces(interaction_, entity), [&](int face) {
    // An entity must not count as its own partner. If face 9 and a section edge cut from it are
    // both in the set, the edge only looks tied, while this comparison does not let go of face 9
    // itself.
    return (face != entity && others.contains(face)) || IsTiedByChance(interaction_, face, faces_);
  });
}

bool OnlyLooksTied(Interaction& interaction, int entity, const std::set<int>& others) {
  return InLine(interaction, others).OnlyLooksTied(entity);
}

bool AreEqualBlends(Interaction& interaction, const std::set<int>& entities) {
  std::optional<double> common;
  // An empty set gives true as soon as something is configured.
  return GetConfigureManager(interaction) && std::ranges::all_of(entities, [&](int entity) {
           return std::ranges::any_of(GetFaces(interaction, entity), [&](int face) {
             const bool isBend = !GetJoinedPlates(interaction, face).empty();
             const std::optional<double> radius = isBend ? std::nullopt : GetBlendRadius(interaction, face);
             // The first radius found becomes the measure for the rest: 3, 3 and 4 fail at the
             // third entity. It is set before the comparison below reads it.
             if (radius && !common) common = radius;
             return radius && IsEqualLinear(*radius, *common);
           });
         });
}

bool AreRelatedByFaces(Interaction& interaction, const RefDefPair& first, const RefDefPair& second,
                       QOR::GeometricFindRelationshipType type, const RefDefPair& symmetryPlane,
                       const std::function<bool(const GeometryData&)>& isLookedFor) {
  BXUtils& kernel = interaction.GetBXUtils();
  if (!GetConfigureManager(interaction) || !kernel.EntityIsEdge(first.entity) || !kernel.EntityIsEdge(second.entity)) {
    return false;
  }
  const auto readFaces = [&kernel](const RefDefPair& edge) {
    std::vector<GeometryData> faces;
    // The faces take over the instance of their edge, so that both are read in the same place.
    for (const int face : kernel.EdgeGetFaces(edge.entity)) faces.emplace_back(RefDefPair{face, edge.instance});
    return faces;
  };
  const std::vector<GeometryData> faces = readFaces(first), others = readFaces(second);
  // With fewer than two faces beside it, an edge is not determined by them.
  if (faces.size() < 2 || others.size() < 2) return false;
  if (type == QOR::GeometricFindRelationshipTypeSameShape) {  // the one gives them their radius
    // One round face on each side is enough for the same shape. The radius of the first edge is
    // the measure for the faces of both: if it is 4, a cylinder of 4 counts and one of 6 does not,
    // while a cone counts at any radius.
    const auto isRound = [&](const GeometryData& face) {
      const bool isTube = face.GetType() == QOR::GeometricFindGeometryTypeCylinder &&
                          IsEqualLinear(face.GetRadius(), kernel.EntityGetRadius(first.entity));
      return isLookedFor(face) && (isTube || face.GetType() == QOR::GeometricFindGeometryTypeCone);
    };
    return std::ranges::any_of(faces, isRound) && std::ranges::any_of(others, isRound);
  }
  // Otherwise each face of the first edge must be one that is looked for and have an identical
  // face at the second, after mirroring if a symmetry plane is given.
  return std::ranges::all_of(faces, [&](const GeometryData& face) {
    const GeometryData image = symmetryPlane.entity ? face.Mirror(GeometryData(symmetryPlane)) : face;
    return isLookedFor(face) && std::ranges::any_of(others, [&](const GeometryData& other) {
             return GeometryData::AreGeometriesIdentical(image, other);
           });
  });
}

int GetOwnerOfPlace(BXUtils& kernel, int entity, QOR::RelationType type, int other) {
  if (!kernel.EntityIsEdge(entity)) return entity;
  const bool isRim = kernel.EntityGetGeometryClass(entity) == EntityClass::Circle;
  const std::vector<int> faces = kernel.EdgeGetFaces(entity);
  // For a rim between a bore and a flat end, a coplanar relation picks the end if that coincides
  // with the other entity; any other type picks the bore. A straight edge gets no cylinder.
  const auto owner = std::ranges::find_if(faces, [&](int face) {
    return type == QOR::RelationTypeCoPlanar ? kernel.EntitiesAreCoincident(face, other)
                                             : isRim && kernel.EntityGetGeometryClass(face) == EntityClass::Cylinder;
  });
  return owner == faces.end() ? entity : *owner;
}

bool HasPlaneFromBlend(Interaction& interaction, int entity) {
  BXUtils& kernel = interaction.GetBXUtils();
  if (!kernel.EntityIsEdge(entity)) return false;
  const std::vector<int> faces = kernel.EdgeGetFaces(entity);
  const auto isFlat = [&](int face) { return kernel.EntityGetGeometryClass(face) == EntityClass::Plane; };
  // A flat face beside the edge would fix its plane by itself. So the lower rim of a chamfered
  // bore, between cone and cylinder, qualifies, but the upper one, which borders the flat face,
  // does not.
  return std::ranges::none_of(faces, isFlat) &&
         std::ranges::any_of(faces, [&](int face) { return !GetUnders(interaction, face).empty(); });
}

bool LiesInPlaneByChance(Interaction& interaction, int entity, int plane) {
  BXUtils& kernel = interaction.GetBXUtils();
  const auto isFlat = [&](int face) {
    return kernel.EntityIsFace(face) && kernel.EntityGetGeometryClass(face) == EntityClass::Plane;
  };
  const auto isThere = [&](int face) { return isFlat(face) && kernel.EntitiesAreCoincident(face, plane); };
  std::vector<int> faces = GetFaces(interaction, entity);
  // Something flat, or with a face of its own in the plane, belongs there. This also ends the
  // search when nothing is configured, which the bend check that follows relies on.
  if (!GetConfigureManager(interaction) || isFlat(entity) || std::ranges::any_of(faces, isThere)) return false;
  if (IsBendAtDraggedEnd(interaction, entity, plane)) return false;
  if (std::ranges::any_of(faces, [&](int face) { return GetBlendRadius(interaction, face).has_value(); })) return true;

  const bool isRim = kernel.EntityGetGeometryClass(entity) == EntityClass::Circle;
  // A rim counts as round only when its direction is perpendicular to that of the plane, while a
  // face needs no such test here.
  const bool isRound = isRim ? AreEntityDirectionsPerpendicular(entity, plane) : kernel.EntityIsFace(entity);
  // RunThrough reads a normal and a position from the plane, so anything but a flat face has to
  // leave before that.
  if (!isRound || !isFlat(plane)) return false;
  // Flat faces beside a rim must go before the edges are counted, since their own edges may end in
  // the plane as well.
  std::erase_if(faces, isFlat);
  KYMUtils::AddPieces(interaction.GetInterfaceVersion(), faces);
  const auto endsThere = [&](int edge) {
    return std::ranges::any_of(kernel.EdgeGetFaces(edge), [&](int next) {
      // An edge also ends there when a blend or chamfer lies between it and the plane.
      return isThere(next) || std::ranges::any_of(GetUnders(interaction, next), isThere);
    });
  };
  int ends = 0;
  for (const int face : faces) ends += std::ranges::count_if(kernel.FaceGetEdges(face), endsThere);
  // Half a bore that meets the split plane with two edges and stays on one side gives false: it
  // belongs there. A bore with no edge at the plane counts 0, and one with two edges but material
  // of its faces on both sides runs through; both lie there by chance.
  return ends < 2 || RunThrough(kernel, faces, plane);
}

bool IsPlacedByCorner(Interaction& interaction, int entity) {
  const ConfigureManagerBase* const manager = GetConfigureManager(interaction);
  if (!manager || manager->GetFaceCornerLabels().empty()) return false;
  const QOR::OperationType edit = interaction.GetOperationsManager()->GetFirstOperationType();
  // While corners are edited, a labelled face counts even if it is in the initial seed; under any
  // other first operation, a seed face is exempt. One such face beside an edge is enough.
  return std::ranges::any_of(GetFaces(interaction, entity), [&](int face) {
    return manager->GetFaceCornerLabels().contains(face) &&
           (edit == QOR::OperationTypeEditCorners || !manager->IsInitialSeedEntity(face));
  });
}

bool GetsAnotherRadius(Interaction& interaction, int entity) { return !FindResizedChains(interaction, entity).empty(); }

bool OnlyLooksTangent(Interaction& interaction, int entity, int other) {
  if (TouchesRimAlone(interaction.GetBXUtils(), entity, other) || IsPlacedByCorner(interaction, entity)) return true;
  const bool isResized = GetsAnotherRadius(interaction, entity);
  // A tangency to something other than an edge has to be held unless the blend is resized.
  if (!isResized && !interaction.GetBXUtils().EntityIsEdge(other)) return false;
  const std::vector<int> unders = GetUnders(interaction, entity);
  std::set<int> faces(unders.begin(), unders.end());
  faces.insert(entity);
  // For a resized blend 5 that rests on faces 1 and 2, tangency to 2 is kept, but that to an
  // unrelated face 8 is let go. An edge of 5, 1 or 2 is let go whether or not the blend is
  // resized.
  return IsEdgeOfAny(interaction, other, faces) || (isResized && !Contains(unders, other));
}

// Looks one relation deep and follows no chains. The predicate is put to the ends of a relation
// without leaving out the entity itself.
bool IsTiedByPlace(Interaction& interaction, int entity, const std::function<bool(int)>& isDragged) {
  const std::vector<Reference*> references = Reference::FindInteractionReferences(&interaction, entity);
  return std::ranges::any_of(references, [&](const Reference* reference) {
    return std::ranges::any_of(reference->GetRelations(), [&](const Relation* relation) {
      return TraitsOf(relation->GetRelationType()).tiesPlaces &&
             std::ranges::any_of(relation->GetReferences(),
                                 [&](const ReferenceBase* end) { return isDragged(end->GetEntityTag()); });
    });
  });
}

bool IsOnlyPlaneOfSection(Interaction& interaction, int entity) {
  // Without sections the answer is false at once; otherwise a single reference of the entity that
  // has sections is enough.
  return !interaction.GetSections().empty() && interaction.GetBXUtils().EntityIsGeometry(entity) &&
         std::ranges::any_of(Reference::FindInteractionReferences(&interaction, entity),
                             [](const Reference* reference) { return !reference->GetSections().empty(); });
}

}  // namespace VOVERAD019
