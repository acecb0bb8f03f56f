/*
 * Works out which faces form the bend between two plates, and which other faces of a bend feature
 * belong together around it. The plate queries start from the layer faces of both plates, gather
 * the faces that link them, and then choose cylinders by axis and radius, the smallest as inner
 * and the largest as outer. The feature queries first check that the feature has exactly two radii
 * about one axis between plates, then group its remaining faces by contact and report the border
 * faces around each group. A tag of 0 or an empty container means that nothing was found.
 */
#include <algorithm>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

// What lies between two plates: bend faces, or the edges where they meet.
namespace VOVERAD019 {

namespace {

// Collects into a set, so an edge between two of the given faces is visited once.
KernelTagSet EdgesOf(const KernelTags& faces) {
  KernelTagSet edges;
  for (const KernelTag face : faces) edges.merge(BXUtils().FaceGetEdgeSet(face));
  return edges;
}

// A round face with those beside it on its surface, as a bend that lies in strips.
KernelTags FindStrips(KernelTag face, const KernelTagSet& layers) {
  BXUtils bx;
  KernelTags strips = {face};
  if (!bx.FaceIsCylindrical(face)) return strips;
  const KernelTag surface = bx.EntityGetGeometry(face);
  // Walks by index because the list grows inside the loop: each strip found is searched for
  // neighbours in turn, until the run ends. A range-based loop would break when push_back
  // reallocates.
  for (std::size_t i = 0; i < strips.size(); ++i) {
    for (const KernelTag next : bx.FaceGetAdjacentFaces(strips[i])) {
      // Layer faces are kept out because a curved plate may have cylindrical layers, which are not
      // part of the bend.
      const bool isNew = !layers.contains(next) && std::ranges::find(strips, next) == strips.end();
      if (isNew && bx.FaceIsCylindrical(next) && bx.GeometryIsCoincident(bx.EntityGetGeometry(next), surface))
        strips.push_back(next);
    }
  }
  return strips;
}

// The faces that touch layers of both plates, and the edges that layers of both plates share.
void FindConnectingFaces(const KernelTags& layers, const KernelTags& otherLayers, KernelTags& connecting,
                         KernelTags& contactEdges) {
  // Works in two passes. The first notes every face beside an edge of the other plate's layers,
  // the second walks the edges of this plate's layers and tests what it meets against those notes.
  // Results are appended, so the caller passes in empty lists.
  const KernelTagSet ownFaces(layers.begin(), layers.end());
  const KernelTagSet otherFaces(otherLayers.begin(), otherLayers.end());
  KernelTagSet allLayers = ownFaces, met, besideOther;
  allLayers.insert(otherFaces.begin(), otherFaces.end());
  BXUtils bx;
  for (const KernelTag edge : EdgesOf(otherLayers)) {
    const KernelTags faces = bx.EdgeGetFaces(edge);
    besideOther.insert(faces.begin(), faces.end());
  }
  for (const KernelTag edge : EdgesOf(layers)) {
    const KernelTags faces = bx.EdgeGetFaces(edge);
    for (const KernelTag face : faces) {
      // A run of strips is judged once, when its first strip is met. Without the check on met, a
      // face with several edges on the layers would be added repeatedly.
      if (ownFaces.contains(face) || otherFaces.contains(face) || met.contains(face)) continue;
      const KernelTags strips = FindStrips(face, allLayers);
      met.insert(strips.begin(), strips.end());
      // The run counts as a whole. If a bend lies in strips A, B and C, with only A beside this
      // plate and only C beside the other, no strip touches both, yet all three are connecting.
      const bool meetsOther = std::ranges::any_of(strips, [&](KernelTag strip) { return besideOther.contains(strip); });
      if (meetsOther) connecting.insert(connecting.end(), strips.begin(), strips.end());
    }
    if (std::ranges::any_of(faces, [&](KernelTag face) { return otherFaces.contains(face); })) {
      contactEdges.push_back(edge);
    }
  }
}

// Whether a cylinder about this axis can bend a plate with this layer.
bool BendsAlong(const Dir& axis, EntityClass layerClass, const Dir& layerDirection) {
  // For a plane the direction is its normal, so the bend axis must lie in the plane: a layer with
  // normal (0, 0, 1) accepts the axis (1, 0, 0) but not (0, 0, 1). A cylindrical layer can only be
  // bent further about a parallel axis.
  return layerClass == EntityClass::Plane ? AreDirsPerpendicular(axis, layerDirection)
                                          : AreDirsParallel(axis, layerDirection);
}

// Faces of a bend feature that touch each other, with the border faces of plates around them.
struct FaceGroup {
  KernelTagSet faces;
  KernelTagSet borders;
};

// Builds the groups step by step, each face bringing in its neighbours from the same feature. With
// a chain A-B-C-D visited as A, D, B, the groups {A, B} and {C, D} arise first; B then touches
// both, and group 0 becomes {A, B, C, D}.
std::vector<FaceGroup> GroupBendFeatureFaces(QOR::Version version, const KernelTags& faces) {
  const KernelTagSet all(faces.begin(), faces.end());
  std::vector<KernelTagSet> groups;
  std::map<KernelTag, std::size_t> groupOf;
  std::map<KernelTag, KernelTagSet> bordersOf;
  for (const KernelTag face : faces) {
    KernelTagSet members = {face};
    for (const KernelTag neighbour : BXUtils().FaceGetAdjacentFaceSet(face)) {
      if (all.contains(neighbour)) {
        members.insert(neighbour);
      } else if (KYMUtils::IsBorderFace(version, neighbour)) {
        bordersOf[face].insert(neighbour);
      }
    }
    std::set<std::size_t> touched;
    for (const KernelTag member : members) {
      const auto group = groupOf.find(member);
      if (group != groupOf.end()) touched.insert(group->second);
    }
    // An index one past the end stands for a new group. It has to be appended before the loop
    // below reads groups[other].
    if (touched.empty()) touched.insert(groups.size());
    // The first takes the others in, which stay as they were.
    const std::size_t first = *touched.begin();
    if (first == groups.size()) groups.emplace_back();
    for (const std::size_t other : touched) members.insert(groups[other].begin(), groups[other].end());
    groups[first].merge(members);
    // Every member is pointed at the surviving group, so later faces that touch it find the merged
    // one.
    for (const KernelTag member : groups[first]) groupOf[member] = first;
  }

  std::vector<FaceGroup> answer;
  for (KernelTagSet& group : groups) {
    KernelTagSet borders;
    for (const KernelTag face : group) borders.insert(bordersOf[face].begin(), bordersOf[face].end());
    answer.push_back({std::move(group), std::move(borders)});
  }
  return answer;
}

}  // namespace

// Between two plates.

void KYMUtils::FindBendFacesOfPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate, KernelTag& inner,
                                     KernelTag& outer, KernelTags& contactEdges) {
  // The outputs are reset first, so each early return leaves them empty. A plate without layer
  // faces, or whose first layer is neither plane nor cylinder, yields nothing.
  inner = 0;
  outer = 0;
  contactEdges.clear();
  BXUtils bx;
  KernelTags layers[2];
  EntityClass layerClass[2];
  GeometryDefinition layer[2];
  const KernelTag plates[] = {plate, otherPlate};
  for (int i = 0; i < 2; ++i) {
    layers[i] = AskPlateLayerFaces(version, plates[i]);
    if (layers[i].empty()) return;
    // The first layer face stands for the whole plate when bend axes are tested.
    layerClass[i] = bx.EntityGetGeometryDefinition(layers[i].front(), layer[i]);
    if (layerClass[i] != EntityClass::Plane && layerClass[i] != EntityClass::Cylinder) return;
  }

  KernelTags connecting;
  FindConnectingFaces(layers[0], layers[1], connecting, contactEdges);
  double smallest = 0;
  double largest = 0;
  for (const KernelTag face : connecting) {
    GeometryDefinition bend;
    if (bx.EntityGetGeometryDefinition(face, bend) != EntityClass::Cylinder || bend.radius <= 0) continue;
    if (!BendsAlong(bend.axis, layerClass[0], layer[0].axis)) continue;
    if (!BendsAlong(bend.axis, layerClass[1], layer[1].axis)) continue;
    // A tag of 0 marks that no cylinder has been accepted yet, so the starting radius of 0 is
    // never compared.
    if (inner == 0 || bend.radius < smallest) {
      inner = face;
      smallest = bend.radius;
    }
    if (outer == 0 || bend.radius > largest) {
      outer = face;
      largest = bend.radius;
    }
  }
  // One radius alone is no bend of a plate with a thickness.
  if (inner != 0 && IsEqualLinear(smallest, largest)) {
    inner = 0;
    outer = 0;
    contactEdges.clear();
  }
}

void KYMUtils::AskJointBendFaces(QOR::Version version, KernelTag joint, KernelTag& inner, KernelTag& outer,
                                 KernelTags& contactEdges) {
  KernelTag first = 0;
  KernelTag second = 0;
  AskJointPlates(version, joint, &first, &second);
  FindBendFacesOfPlates(version, first, second, inner, outer, contactEdges);
}

// Pairs each inner strip with the outer strips opposite it. The faces found first give only the
// two radii and the axis, so the connecting faces are fetched again to find every strip.
std::vector<std::pair<KernelTag, KernelTag>> KYMUtils::AskJointBendPieces(QOR::Version version, KernelTag joint) {
  KernelTag first = 0, second = 0, inner = 0, outer = 0;
  KernelTags edges;
  AskJointPlates(version, joint, &first, &second);
  FindBendFacesOfPlates(version, first, second, inner, outer, edges);
  std::vector<std::pair<KernelTag, KernelTag>> pieces;
  if (!inner || !outer) return pieces;
  BXUtils bx;
  GeometryDefinition bend;
  bx.EntityGetGeometryDefinition(inner, bend);
  // Smallest and largest coordinate of the face's vertices along the bend axis, measured from the
  // inner cylinder's position so that inner and outer reaches can be compared.
  const auto reachAlongAxis = [&](KernelTag face) {
    std::vector<double> places;
    for (const KernelTag vertex : bx.FaceGetVertices(face))
      places.push_back(DotProduct(bx.VertexGetPosition(vertex) - bend.position, bend.axis));
    return places.empty() ? std::pair(0.0, 0.0) : std::pair(std::ranges::min(places), std::ranges::max(places));
  };
  const KernelTags connecting = FindConnectingFacesOfPlates(version, first, second);
  const auto findPieces = [&](KernelTag known) {
    std::vector<std::pair<KernelTag, std::pair<double, double>>> found;
    for (const KernelTag face : connecting)
      if (bx.FaceIsCylindrical(face) && IsEqualLinear(bx.EntityGetRadius(face), bx.EntityGetRadius(known)))
        found.emplace_back(face, reachAlongAxis(face));
    return found;
  };
  const auto outers = findPieces(outer);
  // Two strips pair up when their reaches overlap, not when they merely meet end to end: 0 to 10
  // pairs with 5 to 15, but not with 10 to 20. One strip may appear in several pairs.
  for (const auto& [face, reach] : findPieces(inner))
    for (const auto& [other, its] : outers)
      if (IsLessLinear(reach.first, its.second) && IsLessLinear(its.first, reach.second))
        pieces.emplace_back(face, other);
  return pieces;
}

KernelTags KYMUtils::FindConnectingFacesOfPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate) {
  KernelTags connecting, contactEdges;
  FindConnectingFaces(AskPlateLayerFaces(version, plate), AskPlateLayerFaces(version, otherPlate), connecting,
                      contactEdges);
  return connecting;
}

// Of the straight edges beside a cylinder, picks the one whose cylinder has the smallest radius;
// the first wins a tie. Returns 0 if no edge qualifies.
KernelTag KYMUtils::FindInnerContactEdge(const KernelTags& edges) {
  BXUtils bx;
  KernelTag inner = 0;
  double smallest = 0;
  for (const KernelTag edge : edges) {
    if (!bx.EntityIsLinear(edge)) continue;
    for (const KernelTag face : bx.EdgeGetFaces(edge)) {
      if (!bx.FaceIsCylindrical(face)) continue;
      const double radius = bx.EntityGetRadius(face);
      if (inner != 0 && radius >= smallest) continue;
      inner = edge;
      smallest = radius;
    }
  }
  return inner;
}

// Bend features.

KernelTags KYMUtils::GetBendFeatureFaces(QOR::Version version, KernelTag feature, Parameters& parameters, Vec* position,
                                         Dir* direction) {
  // Returns the feature's faces other than the cylinders between plates. The result is also empty
  // when the feature is rejected, and position and direction are then left unwritten.
  KernelTags topols;
  std::vector<int> roles;
  AskFeatureTopolsWithRoles(version, feature, parameters, &topols, nullptr, &roles);
  if (std::ranges::any_of(roles, [](int role) { return role != KYM::Role::NotVariational; })) return {};

  // The cylinders between two plates: an inner and an outer one about one axis.
  const KernelTagSet own(topols.begin(), topols.end());
  BXUtils bx;
  // Counts distinct plates rather than faces, so two layer faces of the same plate are not enough.
  const auto liesBetweenPlates = [&](KernelTag topol) {
    KernelTagSet plates;
    for (const KernelTag neighbour : bx.FaceGetAdjacentFaces(topol)) {
      if (!own.contains(neighbour) && IsLayerFace(version, neighbour)) plates.insert(AskFacePlate(version, neighbour));
    }
    return plates.size() >= 2;
  };
  KernelTags others;
  std::vector<GeometryDefinition> bends;  // one for each radius
  for (const KernelTag topol : topols) {
    GeometryDefinition bend;
    if (bx.EntityGetGeometryDefinition(topol, bend) != EntityClass::Cylinder || !liesBetweenPlates(topol)) {
      others.push_back(topol);
      continue;
    }
    const auto hasRadius = [&](const GeometryDefinition& known) { return IsEqualLinear(known.radius, bend.radius); };
    const auto isCoaxial = [&](const GeometryDefinition& known) {
      return AreLinesCoincident(known.position, known.axis, bend.position, bend.axis);
    };
    // Holds trivially for the first cylinder, which then sets the axis that later ones must share.
    if (!std::ranges::all_of(bends, isCoaxial)) return {};
    if (std::ranges::none_of(bends, hasRadius)) bends.push_back(bend);
  }
  // Strips of equal radius count once: radii 2, 5, 2 give two entries and pass, while 2 alone or
  // 2, 5, 7 are rejected.
  if (bends.size() != 2) return {};
  if (position) *position = bends.front().position;
  if (direction) *direction = bends.front().axis;
  return others;
}

std::vector<KernelTags> KYMUtils::GetBendPartnerFaceMappings(QOR::Version version, KernelTag feature,
                                                             Parameters& parameters) {
  std::vector<KernelTags> mappings;
  const KernelTags faces = GetBendFeatureFaces(version, feature, parameters);
  for (const FaceGroup& group : GroupBendFeatureFaces(version, faces)) {
    // A mapping needs one border face on either side, so groups with another number are left out.
    if (group.borders.size() != 2) continue;
    // The two border faces come first, followed by the faces of the group; readers can rely on
    // that order.
    KernelTags mapping(group.borders.begin(), group.borders.end());
    mapping.insert(mapping.end(), group.faces.begin(), group.faces.end());
    mappings.push_back(std::move(mapping));
  }
  return mappings;
}

std::set<std::pair<KernelTag, KernelTag>> KYMUtils::GetBendPartnerFacePairs(QOR::Version version, KernelTag feature,
                                                                            Parameters& parameters) {
  // Unlike the mappings, this takes groups with any number of borders and gives each pair in both
  // orders: two borders yield 2 pairs, three yield 6, one yields none.
  std::set<std::pair<KernelTag, KernelTag>> pairs;
  const KernelTags faces = GetBendFeatureFaces(version, feature, parameters);
  for (const FaceGroup& group : GroupBendFeatureFaces(version, faces)) {
    for (const KernelTag a : group.borders) {
      for (const KernelTag b : group.borders) {
        if (a != b) pairs.emplace(a, b);
      }
    }
  }
  return pairs;
}

}  // namespace VOVERAD019
