#pragma once

#include <functional>
#include <set>

#include "host/Enums.h"

namespace VOVERAD019 {

class BXUtils;
class GeometryData;
class Interaction;
struct RefDefPair;

// Entities that share their axis or plane. What a section shows of a face counts as that face. Where many are asked
// about, it is read once for all.
class InLine {
 public:
  InLine(Interaction& interaction, const std::set<int>& entities);
  // Whether an entity, mostly one of them, shares that, but need not or must not be held to it. It does by itself when
  // it is an edge of one of the others, also one that a section shows, or the outer side of a bend between plates. And
  // equal blends in one line do by chance: one that the staged edit gives another radius leaves the others, and those
  // whose radius the host holds. Nor do the blends on both sides of a wall that gets another thickness, nor two things
  // whose places the host has told when the edit drives one of them, nor the end of a plate at a corner.
  bool OnlyLooksTied(int entity) const;

 private:
  Interaction& interaction_;
  const std::set<int>& entities_;
  std::set<int> faces_, severalTimes_;  // these are there, or shown, more than once
};
bool OnlyLooksTied(Interaction& interaction, int entity, const std::set<int>& others);

// Whether all are blends of one radius, or edges of such, so that they are in line by chance for what is configured.
// Bends between plates are not.
bool AreEqualBlends(Interaction& interaction, const std::set<int>& entities);

// Whether two edges are identical, alike or images in a plane only since the faces beside them are, for which an edit
// looks as well. Held for the edges, too, it would stay when the host lets go of the faces.
bool AreRelatedByFaces(Interaction& interaction, const RefDefPair& first, const RefDefPair& second,
                       QOR::GeometricFindRelationshipType type, const RefDefPair& symmetryPlane,
                       const std::function<bool(const GeometryData&)>& isLookedFor);

// Of an edge that is in line with something, its own face that says so: the bore that gives a rim its axis, or the flat
// face that lies in that plane itself. The entity when there is none.
int GetOwnerOfPlace(BXUtils& kernel, int entity, QOR::RelationType type, int other);

// Whether an edge has its plane only from the size of a chamfer or blend, as the lower rim of a chamfered mouth.
bool HasPlaneFromBlend(Interaction& interaction, int entity);

// Whether it lies in a plane by chance for what is configured. A blend has its axis, and where it ends, from its
// radius; and another round face belongs there only when it lies on one side of this plane and ends there with both its
// own, as half a bore does at a split line.
bool LiesInPlaneByChance(Interaction& interaction, int entity, int plane);

// Whether it is the end of a plate at a corner, or an edge of it. The corner places it after each solve: what else lies
// in its plane does so by chance. But an end that the edit takes hold of leads what is flush with it.
bool IsPlacedByCorner(Interaction& interaction, int entity);

// Whether it belongs to a blend that the staged edit gives another radius. Its axis goes off what it lies on.
bool GetsAnotherRadius(Interaction& interaction, int entity);

// Whether a face touches another entity, but need not be held to that. An edge lies in the face anyway, or in one
// beneath it, or meets but the rim of a cone; the end of a plate at a corner touches a bend by chance; and a blend that
// gets another radius goes on touching what it rests on alone.
bool OnlyLooksTangent(Interaction& interaction, int entity, int other);

// Whether a relation has an entity shift with something dragged, at least across one way. Who asks also counts what is
// tied to that already.
bool IsTiedByPlace(Interaction& interaction, int entity, const std::function<bool(int)>& isDragged);

// Whether it is a plane of its own, by which a section cuts, wherever it is seen: what lies there is not tied to it,
// and stays.
bool IsOnlyPlaneOfSection(Interaction& interaction, int entity);

}  // namespace VOVERAD019
