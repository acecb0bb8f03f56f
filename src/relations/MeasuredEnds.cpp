/*
 * Works out what a relation measures, between which entities, and which faces stand behind an end.
 * The first tests go by the relation's type and its number of references, while the side test
 * reads shapes from the kernel. GetLeadingFaces starts from what GetFacesAt finds and walks from
 * blends down to the faces they rest on.
 */
#include "relations/MeasuredEnds.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/AlignedBox.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019 {

bool HasValue(const Relation& relation) {
  const QOR::RelationType type = relation.GetRelationType();
  return Relation::IsValueType(type) || type == QOR::RelationTypeLength;
}

bool MeasuresDistance(const Relation& relation) {
  const QOR::RelationType type = relation.GetRelationType();
  return TraitsOf(type).gap == RelationTraits::Gap::Value ||
         (type == QOR::RelationTypeLength && relation.GetNumReferences() == 1);
}

std::vector<int> GetMeasuredEnds(const Relation& relation) {
  std::vector<int> ends;
  for (const ReferenceBase* const end : relation.GetReferences()) ends.push_back(end->GetEntityTag());
  // A third reference that is no end, such as a direction, must not pass for a measured entity, so
  // only the first two stay.
  if (TraitsOf(relation.GetRelationType()).third != RelationTraits::Third::End && ends.size() > 2) ends.resize(2);
  if (Relation::IsLengthType(relation.GetRelationType()) && ends.size() == 1) {
    ends = BXUtils().EdgeGetVertices(ends.front());
    // A 0 in place of a corner names no entity, so fewer than two ends can come back.
    std::erase(ends, 0);
  }
  return ends;
}

bool CountsToWrongSide(const Relation& relation, int end, const std::vector<int>& shapes) {
  if (relation.GetRelationType() != QOR::RelationTypeDistance || shapes.size() != 2) return false;
  const ReferenceBase &face = *relation.GetReference(end), &across = *relation.GetReference(1 - end);
  BXUtils kernel;
  GeometryDefinition round, other;
  Vec place;
  const EntityClass shape = kernel.EntityGetGeometryDefinition(shapes[end], round);
  const bool isRound = shape == EntityClass::Cylinder || shape == EntityClass::Sphere;
  if (!isRound || face.GetInstance() != across.GetInstance() ||
      !kernel.FaceFindInteriorVector(face.GetEntityTag(), place)) {
    return false;
  }
  const auto fromMiddle = [&](const Vec& to) {
    // For a cylinder the part along the axis is taken off, so that only the way across it decides.
    const Vec way = to - round.position;
    return shape == EntityClass::Cylinder ? way - round.axis * DotProduct(way, round.axis) : way;
  };
  if (kernel.EntityGetGeometryDefinition(shapes[1 - end], other) == EntityClass::Plane) {
    const Vec toPlane = other.axis * DotProduct(other.position - round.position, other.axis);
    // With radius 5 and a plane 3 away from the middle, the plane cuts the round shape and the
    // answer is true. Farther off, a negative product means that the face lies on the side turned
    // away from the plane.
    return toPlane.Length() < round.radius || DotProduct(fromMiddle(place), toPlane) < 0;
  }
  // About one middle no side is the near one: no move brings another distance.
  const bool isByAxis = relation.GetRelationSubtype(&across) != QOR::RelationSubtypeBoundary;
  // With radii 10 and 4 only a value of 6 fits, or 10 when the other end is taken by its axis;
  // another value returns true.
  if (IsZeroLengthVec(fromMiddle(other.position))) {
    return !IsEqualLinear(std::abs(relation.GetValue()), round.radius - (isByAxis ? 0 : other.radius));
  }
  AlignedBox box;  // its middle is in a bore, not in the wall
  const bool hasBox = !isByAxis && kernel.TopolGetBox(across.GetEntityTag(), box);
  return DotProduct(fromMiddle(place), fromMiddle(hasBox ? GetBoxCentre(box) : other.position)) < 0;
}

std::vector<int> GetFacesAt(const Interaction& interaction, int end) {
  BXUtils kernel;
  if (kernel.EntityIsFace(end)) return {end};
  std::vector<int> faces = kernel.EdgeOrVertexGetFaces(end);
  std::ranges::copy(interaction.GetSourceEntities(end), std::back_inserter(faces));
  return faces;
}

std::set<int> GetLeadingFaces(Interaction& interaction, int end) {
  std::vector<int> faces = GetFacesAt(interaction, end);
  std::set<int> leading, known;
  // The list grows while it is walked, so it goes by index; the known set keeps a face shared by
  // several blends from being handled twice.
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (!known.insert(faces[i]).second) continue;
    std::vector<int> unders;
    if (!interaction.Model()->EntityGetBlendUnders(faces[i], unders)) leading.insert(faces[i]);
    faces.insert(faces.end(), unders.begin(), unders.end());
  }
  return leading;
}

}  // namespace VOVERAD019
