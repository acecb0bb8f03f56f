// What a symmetry ties besides its two ends: plates, and what lies in its plane.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Finds what a symmetric relation implies beyond its ends and hands it on as found data or as
// pairs. Two ends on layer faces of different plates make the plates symmetric.
// AddImplicitSymmetricPairs adds pairs to the relation's own data before that is solved: free
// vertices for wires, otherwise edges and vertices where two mirrored faces meet. In the other
// direction, AddSelfSymmetricFacesFromSymmetryPlane starts from an edge or vertex and looks for
// planar faces that mirror each other in a chosen symmetry plane. Apart from the plates, entities
// inside instances are mostly filtered out by explicit tests, and tolerant edges and vertices are
// passed over in the geometric searches.
void ConnectedRelations::AddConnectedSymmetricPlates(Relation& relation) {
  std::vector<int> plates;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    const int entity = reference->GetEntityTag();
    if (reference->GetInstance()) return;
    if (kernel_.EntityIsFace(entity) && BaseOf(interaction_).Model()->FaceIsLayerFace(entity)) {
      plates.push_back(BaseOf(interaction_).Model()->FaceGetPlate(entity));
    } else if (!kernel_.GeometryIsSupported(entity, true)) {
      return;
    }
  }
  if (plates.size() != 2 || plates[0] == plates[1]) return;
  if (!processedPlatePairs_.emplace(plates[0], plates[1]).second) return;
  // Both plates are processed before the found data that names them is added.
  for (const int plate : plates) manager_.SheetMetal().ProcessPlateData(plate);
  manager_.AddFoundDataToSolver(
      {.type = ConfigureFoundDataType::SymmetricPlates, .object = &relation, .entities = plates});
}

void ConnectedRelations::AddImplicitSymmetricPairs(Relation& relation, ConfigureFoundData& data) {
  if (relation.ContainsProfileEntities()) return AddSymmetricVerticesOfWires(relation, data);
  const ReferenceBase* const plane = relation.GetReference(2);
  if (!plane || plane->GetInstance()) return;
  int count = 0;
  Pairs first, second;
  if (!relation.GetPairsThatSatisfyRelation(count, first, second, false) || first.empty()) return;
  // Entities of different parts are not paired. The first pair stands for all of them in this
  // test.
  if (QORPart(&interaction_, first.front().entity) != QORPart(&interaction_, plane->GetEntityTag())) return;
  for (std::size_t i = 0; i < first.size(); ++i) {
    AddEdgesOnFaceIntersectionAsSymmetricPairs(first[i].entity, second[i].entity, data);
  }
}

// An edge in the plane is its own mirror image, and so are its ends.
void ConnectedRelations::AddEdgesOnFaceIntersectionAsSymmetricPairs(int first, int second, ConfigureFoundData& data) {
  GeometryDefinition planes[2];
  if (kernel_.EntityGetGeometryDefinition(first, planes[0]) != EntityClass::Plane) return;
  if (kernel_.EntityGetGeometryDefinition(second, planes[1]) != EntityClass::Plane) return;
  Vec point;
  Dir direction;
  // Parallel planes have no line in common. Otherwise the common line of two mirrored planes lies
  // in the mirror: x = z and x = -z mirror each other in x = 0 and meet in the y axis, which lies
  // in x = 0.
  if (!IntersectPlanes(planes[0].position, planes[0].axis, planes[1].position, planes[1].axis, &point, &direction)) {
    return;
  }
  const auto add = [&data](int entity) {
    data.additionalSymmetricPairs.push_back({{entity, nullptr}, {entity, nullptr}});
  };
  for (const int edge : kernel_.FacesGetCommonEdges(first, second)) {
    GeometryDefinition line;
    if (kernel_.EdgeIsTolerant(edge)) continue;
    if (kernel_.EntityGetGeometryDefinition(edge, line) != EntityClass::Line) continue;
    // Faces can share several edges, and those off the common line of the planes are not in the
    // mirror.
    if (!AreLinesCoincident(line.position, line.axis, point, direction)) continue;
    // An edge that fails this test takes its vertices out with it, as they are visited further
    // down.
    if (!manager_.Purity().QueryEntityImpurity(edge)) continue;
    add(edge);
    for (const int vertex : kernel_.EdgeGetVertices(edge)) {
      if (vertex && !kernel_.VertexIsTolerant(vertex) && manager_.Purity().QueryEntityImpurity(vertex)) add(vertex);
    }
  }
}

ConnectedRelations::Pairs ConnectedRelations::AddSelfSymmetricFacesFromSymmetryPlane(const RefDefPair& seed) {
  const GeometricFindOptions& options = *BaseOf(interaction_).GetGeometricFindOptions();
  // The search is worth its cost only for an edge or vertex outside instances, with symmetry
  // planes chosen and the find level for symmetric planes at level one. Otherwise the result is
  // empty.
  const bool canLieInPlane = kernel_.EntityIsEdge(seed.entity) || kernel_.EntityIsVertex(seed.entity);
  const bool isWanted = canLieInPlane && !seed.instance && !options.GetSymmetryPlanes().empty() &&
                        options.GetFindLevel(QOR::GeometricFindRelationshipTypeSymmetric,
                                             QOR::GeometricFindGeometryTypePlane) == QOR::GeometricFindLevelOne;
  return isWanted ? FindSelfSymmetricFaces(seed) : Pairs();
}

ConnectedRelations::Pairs ConnectedRelations::FindSelfSymmetricFaces(const RefDefPair& seed) {
  std::vector<int> edges;
  // A vertex is searched through all its edges, an edge by itself. A tolerant seed leaves the list
  // empty, and nothing is found.
  if (kernel_.EntityIsVertex(seed.entity)) {
    if (!kernel_.VertexIsTolerant(seed.entity)) edges = kernel_.VertexGetOrientedEdges(seed.entity);
  } else if (!kernel_.EdgeIsTolerant(seed.entity)) {
    edges = {seed.entity};
  }

  Pairs found;
  for (const int edge : edges) {
    GeometryDefinition line;
    if (kernel_.EntityGetGeometryDefinition(edge, line) != EntityClass::Line) continue;
    const std::vector<int> faces = kernel_.EdgeGetFaces(edge);
    GeometryDefinition sides[2];
    // The edge must separate exactly two faces and both must be planar. The count is tested first,
    // because faces[1] is read after it.
    if (faces.size() != 2 || kernel_.EntityGetGeometryDefinition(faces[0], sides[0]) != EntityClass::Plane ||
        kernel_.EntityGetGeometryDefinition(faces[1], sides[1]) != EntityClass::Plane) {
      continue;
    }
    for (const Reference* const reference : BaseOf(interaction_).GetGeometricFindOptions()->GetSymmetryPlanes()) {
      GeometryDefinition plane;
      // The edge must lie in the symmetry plane and the normals must mirror each other. With plane
      // normal (1, 0, 0), sides (0.6, 0.8, 0) and (-0.6, 0.8, 0) match. As both faces contain the
      // edge, comparing directions is enough to know that their planes mirror each other.
      if (reference->GetInstance() ||
          QORPart(&interaction_, reference->GetEntityTag()) != QORPart(&interaction_, seed.entity) ||
          kernel_.EntityGetGeometryDefinition(reference->GetEntityTag(), plane) != EntityClass::Plane ||
          !IsLineInPlane(line.position, line.axis, plane.position, plane.axis) ||
          !AreDirsEqual(MirrorDir(sides[0].axis, plane.axis), sides[1].axis)) {
        continue;
      }
      // Both sides are added for each plane that matches. Two symmetry planes with the same
      // geometry would add the same faces twice, as repeats are not removed here.
      found.insert(found.end(), {{faces[0], nullptr}, {faces[1], nullptr}});
    }
  }
  return found;
}

// Free ends that mirror each other with their edges. The solver takes those that the face change takes along for
// itself.
void ConnectedRelations::AddSymmetricVerticesOfWires(Relation& relation, ConfigureFoundData& data) {
  // A relation between points has no edges whose ends would have to follow.
  if (kernel_.EntityGetGeometryClass(relation.GetReference(0)->GetEntityTag()) == EntityClass::Point) return;
  const RefDefPair plane = relation.GetReference(2)->GetRefDefPair();
  ConnectedProfiles& profiles = manager_.Profiles();
  for (const auto& [first, second] : profiles.ProfileSymmetricRelationGetSymmetricPairs(relation)) {
    // Vertices that already have a symmetric relation of their own about this plane are left out,
    // so that the same condition is not given twice. The tests of kind and impurity look at the
    // first of the two.
    if (kernel_.EntityIsVertex(first) && manager_.Purity().QueryEntityImpurity(first) &&
        profiles.ProfileVertexGetSymmetricRelations(first, second, &plane).empty()) {
      data.additionalSymmetricPairs.emplace_back(RefDefPair{first, nullptr}, RefDefPair{second, nullptr});
    }
  }
}

}  // namespace VOVERAD019
