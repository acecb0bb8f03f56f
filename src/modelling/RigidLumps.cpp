/*
 * Sorts the faces of a change into groups that share one rigid transform, and splits these into
 * connected lumps that can be cut out along a single closed line of edges. Form first gathers
 * groups from solver sets and rigid features, then adds mirror images, and only then grows and
 * tests lumps, because each step reads what the one before has put into the shared members. The
 * tests also count the blends and chamfers that join a lump to its body. After pasting,
 * HaveBlendsBeenRemade makes the same count on the new faces and compares.
 */
#include "modelling/RigidLumps.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "modelling/MirroredFaces.h"
#include "solver/EntityGroup.h"
#include "solver/nodes/Set.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// Faces that move by one transform. They need not hang together.
struct RigidFaces {
  // May name a face twice, since dependent blends and chamfers are added unchecked.
  // FormConnectedLumps turns the list into a set.
  std::vector<int> faces;
  // Tag of the kernel transform. 0 means that none was found, and CollectRigidFaces then keeps no
  // group.
  int transform = 0;
};

// Whether a blend or chamfer rests on more than some faces, as one between two walls of a pocket does not.
bool LeadsOut(Interaction& interaction, int finish, const std::set<int>& faces) {
  // With unders {4, 9} and faces {4, 5} the answer is true because of 9. If neither query yields
  // unders, it is false.
  std::vector<int> unders;
  if (!BaseOf(interaction).Model()->EntityGetBlendUnders(finish, unders)) {
    BaseOf(interaction).Model()->EntityGetChamferUnders(finish, &unders);
  }
  return !std::ranges::all_of(unders, [&faces](int under) { return faces.contains(under); });
}

// Serves for one call of Form, which moves the result out. The groups are held by reference and
// must outlive it.
class LumpFormer {
 public:
  LumpFormer(Interaction& interaction, const std::vector<int>& candidates, const CutAndPaster::EntityGroups& groups)
      : interaction_(interaction),
        kernel_(BaseOf(interaction).GetBXUtils()),
        update_(*BaseOf(interaction).GetUpdateManager()),
        groups_(groups),
        candidates_(candidates.begin(), candidates.end()) {}

  RigidLumps Form(const std::vector<int>& candidates);

 private:
  // What moves rigidly.
  void CollectRigidFaces(int face);
  std::set<int> FindFacesOfSet(int face, int& transform) const;
  std::set<int> FindFacesOfRigidFeature(int face, int& transform) const;
  void AddWithDependents(int face, RigidFaces& rigid);
  void CollectMirroredFaces(std::size_t index, MirroredFaces& mirrored);

  // What can be cut out.
  void FormConnectedLumps(const RigidFaces& rigid);
  CutAndPasteLump GrowLump(std::set<int>& remaining, std::set<int>& boundaryFaces) const;
  bool IsPartOfLargerRigidFeature(const std::set<int>& faces) const;
  bool AnalyseBoundaryEdgesOfLump(const std::set<int>& edges, bool& isConcave) const;
  bool IsOneLoop(const std::set<int>& edges) const;
  bool AnalyseBoundaryFacesOfLump(const std::set<int>& faces, std::set<int> boundaryFaces);

  Interaction& interaction_;
  BXUtils& kernel_;
  UpdateManager& update_;
  const CutAndPaster::EntityGroups& groups_;
  const std::set<int> candidates_;
  // Grows while Form walks it, so hold indices into it and not references across a push_back.
  std::vector<RigidFaces> rigid_;
  // Faces that have been given a group as a candidate or as a mirror image. Dependent blends and
  // chamfers are not entered by AddWithDependents.
  std::set<int> processed_;
  std::set<int> finishes_;  // dependent blends and chamfers that came along
  RigidLumps result_;
};

RigidLumps LumpFormer::Form(const std::vector<int>& candidates) {
  for (const int face : candidates) {
    if (!processed_.contains(face)) CollectRigidFaces(face);
  }
  MirroredFaces mirrored(interaction_);
  // The size is read anew on each pass, so groups appended for mirror images are searched for
  // images in turn. This comes to an end because processed_ lets a face be taken as an image only
  // once.
  for (std::size_t i = 0; i < rigid_.size(); ++i) CollectMirroredFaces(i, mirrored);
  for (const RigidFaces& rigid : rigid_) FormConnectedLumps(rigid);
  return std::move(result_);
}

void LumpFormer::CollectRigidFaces(int face) {
  RigidFaces rigid;
  std::set<int> related = FindFacesOfSet(face, rigid.transform);
  // A solver set goes before a rigid feature, which is asked only when the set yields no faces.
  if (related.empty()) related = FindFacesOfRigidFeature(face, rigid.transform);
  if (!rigid.transform) return;
  for (const int other : related) {
    // Related faces that are not candidates are left out here. The insert keeps a face from
    // joining a second group by this way.
    if (candidates_.contains(other) && processed_.insert(other).second) AddWithDependents(other, rigid);
  }
  rigid_.push_back(std::move(rigid));
}

// Of all groups that have the face's set in common.
std::set<int> LumpFormer::FindFacesOfSet(int face, int& transform) const {
  const auto groups = groups_.find(RefDefPair{face, nullptr});
  // The set is taken from the first group of the face alone. The loop below then reaches the other
  // groups through the users of that set.
  Set* const set =
      groups == groups_.end() || groups->second.empty() ? nullptr : groups->second.front()->GetBodyLevelSetForEnt(face);
  GeometryChangeForUpdate change;
  if (!set || !update_.GetGeometryTransformFromSolver(set, &change)) return {};
  transform = change.GetBXTransformTag(&update_);
  std::set<int> faces;
  for (DimSysGNodeUser* const user : set->GetUsers()) {
    const auto* const group = dynamic_cast<const EntityGroup*>(user);
    // A user of the set that is no EntityGroup counts as one with an empty list.
    for (const RefDefPair& pair : group ? group->GetRefDefPairList() : std::vector<RefDefPair>()) {
      faces.insert(pair.entity);
    }
  }
  return faces;
}

std::set<int> LumpFormer::FindFacesOfRigidFeature(int face, int& transform) const {
  int feature = 0;
  GeometryChangeForUpdate change;
  std::vector<int> faces;
  if (!update_.IsPureConfiguredRPFEntity(face, feature, change)) return {};
  // Lists the whole feature, including faces that are not candidates. CollectRigidFaces sorts
  // those out.
  KYMUtils::AskFeatureTopolList(feature, *BaseOf(interaction_).GetFeatureMultipleBodyParameters(feature), faces);
  transform = change.GetBXTransformTag(&update_);
  return {faces.begin(), faces.end()};
}

void LumpFormer::AddWithDependents(int face, RigidFaces& rigid) {
  rigid.faces.push_back(face);
  const ConfigureConnectionArray& connections = update_.GetConfigureConnections();
  for (const auto type : {ConfigureConnectionTypeDependentBlend, ConfigureConnectionTypeDependentChamfer}) {
    for (const ConfigureConnection* const connection : connections.GetDependentObjectsOfType(face, type)) {
      // These come along even when they are no candidates, for they have to move with the face
      // they depend on. They are noted in finishes_ so that the boundary test can tell them from
      // ordinary faces.
      const std::vector<int> finishes = connection->ConfigureConnectionGetAllFaces();
      rigid.faces.insert(rigid.faces.end(), finishes.begin(), finishes.end());
      finishes_.insert(finishes.begin(), finishes.end());
    }
  }
}

// Faces that are symmetric to a lump about a plane that stands still move as its mirror image: a lump for each plane.
void LumpFormer::CollectMirroredFaces(std::size_t index, MirroredFaces& mirrored) {
  // A copy, because the push_back below may move the storage of rigid_ while the faces are still
  // needed.
  const std::vector<int> faces = rigid_[index].faces;
  KernelMatrix matrix{};
  kernel_.TransfGetMatrix(rigid_[index].transform, matrix);
  std::map<int, std::size_t> lumpOfPlane;
  for (const auto& [face, plane] : mirrored.Find({faces.begin(), faces.end()})) {
    if (processed_.contains(face)) continue;
    // The size before the push_back is the index the new group will get. With three groups
    // present, the first face for plane 70 gets index 3, a later one for plane 70 finds 3 again,
    // and one for plane 71 gets 4.
    const auto [lump, isNew] = lumpOfPlane.try_emplace(plane, rigid_.size());
    if (isNew) {
      GeometryDefinition definition;
      KernelMatrix image{};
      kernel_.EntityGetGeometryDefinition(plane, definition);
      // The image is derived from the transform of the source group, so faces on the far side of
      // the plane move the opposite way across it.
      kernel_.MatrixMirrorInPlane(matrix, definition.position, definition.axis, image);
      rigid_.push_back({{}, update_.GetOrCreateBXTransform(image)});
    }
    AddWithDependents(face, rigid_[lump->second]);
    processed_.insert(face);
  }
}

// What can be cut out.

void LumpFormer::FormConnectedLumps(const RigidFaces& rigid) {
  std::set<int> remaining(rigid.faces.begin(), rigid.faces.end());
  // GrowLump takes at least one face out of the remaining ones on each pass, so the loop ends even
  // when a lump is dropped.
  while (!remaining.empty()) {
    std::set<int> boundaryFaces;
    CutAndPasteLump lump = GrowLump(remaining, boundaryFaces);
    const std::set<int> faces(lump.faces.begin(), lump.faces.end());
    const auto isCandidate = [this](int face) { return candidates_.contains(face); };
    // The order matters: the boundary face test writes blend counts into the result, so it runs
    // last and lumps turned down earlier add none. Concave edges mean that the lump stands out, as
    // a boss meets its ground in concave edges and a pocket its rim in convex ones.
    if (std::ranges::none_of(faces, isCandidate) || IsPartOfLargerRigidFeature(faces) ||
        !AnalyseBoundaryEdgesOfLump(lump.edges, lump.standsOut) || !AnalyseBoundaryFacesOfLump(faces, boundaryFaces)) {
      continue;
    }
    lump.transform = rigid.transform;
    for (const int edge : lump.edges) {
      // Takes the faces on both sides of the edge, so the lump's own boundary faces are among
      // them.
      const std::vector<int> around = kernel_.EdgeGetFaces(edge);
      lump.facesAround.insert(around.begin(), around.end());
    }
    result_.lumps.push_back(std::move(lump));
  }
}

// The faces that hang together with the first of the remaining ones.
CutAndPasteLump LumpFormer::GrowLump(std::set<int>& remaining, std::set<int>& boundaryFaces) const {
  // A snapshot to tell outside faces from those already taken, which are no longer in the
  // remaining ones. Take {3, 4, 9}, where 3 touches 4 and an outside face 8: 4 joins the lump, the
  // edge to 8 becomes a boundary edge with 3 as boundary face, and 9 waits for the next lump.
  const std::set<int> all = remaining;
  CutAndPasteLump lump;
  lump.faces.push_back(*remaining.begin());
  remaining.erase(remaining.begin());
  // The list is also the queue and grows within the loop, hence the index instead of iterators.
  for (std::size_t i = 0; i < lump.faces.size(); ++i) {
    const int face = lump.faces[i];
    for (const int edge : kernel_.FaceGetEdges(face)) {
      for (const int other : kernel_.EdgeGetFaces(edge)) {
        if (!all.contains(other)) {
          lump.edges.insert(edge);
          boundaryFaces.insert(face);
        } else if (remaining.erase(other)) {
          lump.faces.push_back(other);
        }
      }
    }
  }
  return lump;
}

bool LumpFormer::IsPartOfLargerRigidFeature(const std::set<int>& faces) const {
  std::set<int> features;
  for (const int face : faces) features.insert(BaseOf(interaction_).Model()->TopolGetRigidFeature(face));
  // 0 stands for a face without a rigid feature.
  features.erase(0);
  return std::ranges::any_of(features, [&](int feature) {
    std::vector<int> topologies;
    KYMUtils::AskFeatureTopolList(feature, *BaseOf(interaction_).GetFeatureMultipleBodyParameters(feature), topologies);
    // One face outside is enough: if a feature has faces {1, 2, 3} and the lump {1, 2}, cutting
    // would tear the feature apart.
    return std::ranges::any_of(topologies, [&faces](int face) { return !faces.contains(face); });
  });
}

// One closed line of edges, all convex or all concave.
bool LumpFormer::AnalyseBoundaryEdgesOfLump(const std::set<int>& edges, bool& isConcave) const {
  // A lump without boundary edges has no line to cut along. The check must stay in front, as
  // IsOneLoop reads the first edge.
  if (edges.empty() || !IsOneLoop(edges)) return false;
  const auto isOfKind = [&](int edge, int sharp, int smooth) {
    const int convexity = kernel_.EdgeGetConvexity(edge);
    return convexity == sharp || convexity == smooth;
  };
  using namespace BX::Convexity;
  // The first edge decides the kind and the others must match it. If it is neither concave nor
  // convex, it fails the convex test below itself.
  isConcave = isOfKind(*edges.begin(), Concave, SmoothConcave);
  return std::ranges::all_of(edges, [&](int edge) {
    return isConcave ? isOfKind(edge, Concave, SmoothConcave) : isOfKind(edge, Convex, SmoothConvex);
  });
}

bool LumpFormer::IsOneLoop(const std::set<int>& edges) const {
  const int first = *edges.begin();
  const std::vector<int> ends = kernel_.EdgeGetVertices(first);
  // An edge that closes on itself, or has no two vertices, is a loop only when it is alone.
  if (ends.size() < 2 || ends[0] == ends[1]) return edges.size() == 1;
  std::size_t met = 1;
  // Walks from one end of the first edge until it reaches the other, counting edges. Three edges
  // in a triangle give 3 and match. With a second, separate triangle in the set the count is still
  // 3 against 6, so the answer is false.
  for (int edge = first, vertex = ends[0]; vertex != ends[1]; ++met) {
    std::vector<int> onLoop;
    for (const int other : kernel_.VertexCollectEdges(vertex)) {
      if (edges.contains(other)) onLoop.push_back(other);
    }
    // Other than two edges at a vertex means a branch or an open end. The count guards against
    // walking round without reaching the goal.
    if (onLoop.size() != 2 || met > edges.size()) return false;
    edge = onLoop[0] == edge ? onLoop[1] : onLoop[0];
    const std::vector<int> vertices = kernel_.EdgeGetVertices(edge);
    if (vertices.size() != 2) return false;
    vertex = vertices[0] == vertex ? vertices[1] : vertices[0];
  }
  return met == edges.size();
}

// A lump on one plane would leave nothing to find its place by. Blends that lead from it to the rest are counted with
// the faces beside them, and do not count themselves.
bool LumpFormer::AnalyseBoundaryFacesOfLump(const std::set<int>& faces, std::set<int> boundaryFaces) {
  std::set<int> besideBlends, blends;
  for (const int face : boundaryFaces) {
    if (!finishes_.contains(face) || !LeadsOut(interaction_, face, faces)) continue;
    blends.insert(face);
    for (const int neighbour : kernel_.FaceGetAdjacentFaces(face)) {
      if (!faces.contains(neighbour) || finishes_.contains(neighbour)) continue;
      // Counted for each face beside the blend, so a face between two such blends gets 2.
      ++result_.blendNeighbourCounts[neighbour];
      besideBlends.insert(neighbour);
    }
  }
  for (const int face : besideBlends) {
    // Must run before the boundary faces are changed below, as it needs the original ones. A side
    // face 12 with blend 30 at its foot first gets 1, then kOnlyBlends, since only 30 touches the
    // outside.
    if (!boundaryFaces.contains(face)) result_.blendNeighbourCounts[face] = RigidLumps::kOnlyBlends;
  }
  for (const int blend : blends) boundaryFaces.erase(blend);
  boundaryFaces.insert(besideBlends.begin(), besideBlends.end());
  if (boundaryFaces.empty()) return false;
  const int first = *boundaryFaces.begin();
  // One face that is curved or lies off the first one's plane is enough. A lone planar face
  // coincides with itself and fails.
  return std::ranges::any_of(boundaryFaces, [&](int face) {
    return !kernel_.FaceIsPlanar(face) ||
           !kernel_.GeometryIsCoincident(kernel_.EntityGetGeometry(first), kernel_.EntityGetGeometry(face));
  });
}

}  // namespace

RigidLumps FormRigidLumps(Interaction& interaction, const std::vector<int>& candidates,
                          const CutAndPaster::EntityGroups& groups) {
  return candidates.empty() ? RigidLumps() : LumpFormer(interaction, candidates, groups).Form(candidates);
}

bool HaveBlendsBeenRemade(Interaction& interaction, const std::map<int, int>& blendNeighbourCounts,
                          const std::map<int, int>& pastedEntities) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  std::set<int> pasted, around;
  for (const auto& [old, entity] : pastedEntities) {
    // All pasted entities are needed to tell inside from outside, while neighbours are gathered
    // only for faces that had a count.
    pasted.insert(entity);
    if (!blendNeighbourCounts.contains(old)) continue;
    const std::vector<int> neighbours = kernel.FaceGetAdjacentFaces(entity);
    around.insert(neighbours.begin(), neighbours.end());
  }
  std::vector<int> blends, chamfers;
  BaseOf(interaction).Model()->EntityIsBlendWithMutuallyDependent({around.begin(), around.end()}, blends);
  std::ranges::copy_if(around, std::back_inserter(chamfers),
                       [&](int face) { return BaseOf(interaction).Model()->FaceIsChamfer(face); });
  std::set<int> finishes(blends.begin(), blends.end());
  finishes.insert(chamfers.begin(), chamfers.end());

  std::set<int> joining;
  // Same rule as when the lump was formed: only blends and chamfers that also rest on something
  // outside the pasted faces count.
  std::ranges::copy_if(finishes, std::inserter(joining, joining.end()),
                       [&](int finish) { return LeadsOut(interaction, finish, pasted); });
  return std::ranges::all_of(blendNeighbourCounts, [&](const auto& entry) {
    const auto image = pastedEntities.find(entry.first);
    // A face that has no new entity leaves nothing to compare and does not fail the test.
    if (image == pastedEntities.end()) return true;
    int count = 0;
    bool touchesOnlyBlends = true;
    for (const int neighbour : kernel.FaceGetAdjacentFaces(image->second)) {
      if (joining.contains(neighbour)) {
        ++count;
      } else if (!pasted.contains(neighbour)) {
        touchesOnlyBlends = false;
      }
    }
    // If 12 was noted as kOnlyBlends and its image now touches an outside face directly, the count
    // is 0 or more and differs, so the blend was not remade as before.
    return (touchesOnlyBlends ? RigidLumps::kOnlyBlends : count) == entry.second;
  });
}

}  // namespace VOVERAD019
