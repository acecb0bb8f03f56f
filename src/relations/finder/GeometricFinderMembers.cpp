/*
 * Makes relationships from members that belong together. CreateFoundRelationships leads, and
 * FilterFoundRelationshipMembers takes the groups through fixed steps: repeats and filtered
 * entities go first, then come the levels of the find, the rules of the type, the plates of wrap
 * cuts, validity, symmetry and the host, and validity once more. A group can be emptied on the way
 * and is erased before anything is created. The info is shared by all steps and collects the
 * reasons why members were set aside, from which RecordRejectedRelationship finally remembers a
 * relationship that was split.
 */
#include <algorithm>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/ValueOrderings.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "relations/GeometricFindOptions.h"
#include "relations/LookAlikes.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"

// From members that belong together to relationships: groups of them are left out, split, and offered to the host.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using Info = FoundRelationshipAuxInfo;
using Member = FoundRelationshipMember;
using Members = GeometricFinder::Members;
using MemberGroups = GeometricFinder::MemberGroups;

// Why a member was set aside.
enum Reason { NotSearched, SplitBySymmetry, ImpliedByTopology, RegroupedByHost, Refused };

void SetAside(Info& info, const Members& members, Reason reason) {
  for (const Member& member : members) info.AddMemberIndex(member, reason);
}

// Keeps the first of equal members and the order in which they came: b, a, b becomes b, a.
Members RemoveRepeated(const Members& members) {
  const auto isNotBefore = [](const Member& a, const Member& b) { return !(a < b); };
  // Members in strictly rising order cannot repeat, so long sorted lists are spared the set. Equal
  // neighbours count as out of order and take the slower way.
  if (std::ranges::adjacent_find(members, isNotBefore) == members.end()) return members;  // in order, each once
  std::set<Member> known;
  Members single;
  std::ranges::copy_if(members, std::back_inserter(single),
                       [&known](const Member& member) { return known.insert(member).second; });
  return single;
}

// Keeps the members that stand for at least one entity that counts.
void KeepMembers(MemberGroups& groups, const auto& counts) {
  // A group may lose all its members here. It stays in the list, and the later steps skip or erase
  // it.
  for (Members& group : groups) {
    std::erase_if(group, [&counts](const Member& member) {
      return std::ranges::none_of(member.GetRefDefPairs(), [&](const RefDefPair& pair) { return counts(pair.entity); });
    });
  }
}

// A point lies on an edge anyway when it is one of its vertices, or was made to coincide with a point of it.
class ImpliedPoints {
 public:
  ImpliedPoints(Interaction& interaction, Type type) : interaction_(interaction), type_(type) {}

  bool IsImplied(const Members& group) const {
    // The order matters: the first member holds the points and the second the edges or curves.
    // Both must be relationships; a group with a bare entity is not judged.
    const bool isBetweenClasses = group.size() == 2 && !group[0].IsRefDefPairMember() && !group[1].IsRefDefPairMember();
    if (!isBetweenClasses) return false;
    BXUtils& kernel = interaction_.GetBXUtils();
    std::set<int> curves;
    for (const RefDefPair& pair : group[1].GetRefDefPairs()) {
      if (kernel.EntityIsEdge(pair.entity) || kernel.EntityIsCurve(pair.entity)) curves.insert(pair.entity);
    }
    return std::ranges::any_of(group[0].GetRefDefPairs(),
                               [&](const RefDefPair& pair) { return LiesOnAnyway(pair.entity, curves); });
  }

 private:
  bool LiesOnAnyway(int point, const std::set<int>& curves) const {
    BXUtils& kernel = interaction_.GetBXUtils();
    const auto isOne = [&curves](int entity) { return curves.contains(entity); };
    if (kernel.EntityIsVertex(point)) {
      const std::vector<int> edges = kernel.VertexGetOrientedEdges(point);
      // For a curve, one edge of the vertex on it is enough. For an edge, all edges of the vertex
      // must be in the set. A vertex where e1, e2 and e3 meet lies anyway on the curve of e1, but
      // on the edges only if all three are among them.
      return type_ == QOR::GeometricFindRelationshipTypeLiesOnCurve ? std::ranges::any_of(edges, isOne)
                                                                    : std::ranges::all_of(edges, isOne);
    }
    // Without any coincident points there is nothing to look up, which spares the search for
    // references.
    if (interaction_.GetCoincidentPoints().empty() || !kernel.GeometryIsSupported(point, false)) return false;
    return std::ranges::any_of(Reference::FindInteractionReferences(&interaction_, point), [&](Reference* reference) {
      return std::ranges::any_of(OwnedPointsOf<CoincidentPoint>(*reference), [&](const CoincidentPoint* on) {
        return isOne(on->GetOwnerEntityReference()->GetEntityTag());
      });
    });
  }

  Interaction& interaction_;
  const Type type_;
};

// What an edge has its axis from.
std::vector<int> GetRoundFaces(BXUtils& kernel, int edge) {
  std::vector<int> faces = kernel.EntityIsEdge(edge) ? kernel.EdgeGetFaces(edge) : std::vector<int>();
  // A plane gives an edge no axis. Other faces stay, and an entity that is not an edge has none at
  // all.
  std::erase_if(faces, [&kernel](int face) { return kernel.EntityGetGeometryClass(face) == EntityClass::Plane; });
  return faces;
}

// Whether what two edges have in common is that of their faces.
using FromFaces = std::function<bool(const RefDefPair&, const RefDefPair&)>;

// Members that are not tied to the rest of their group stand alone. Of the edges that have from their faces what they
// share, the first stands for all.
void SetApart(MemberGroups& groups, Type type, Interaction& interaction, const FromFaces& isFromFaces) {
  // Having the same shape says nothing about where things are, so only the other types ask whether
  // a member just looks tied in place.
  const bool isOfPlace = type != QOR::GeometricFindRelationshipTypeSameShape;
  MemberGroups parts;
  for (Members& group : groups) {
    std::set<int> entities, roundFaces;
    std::vector<RefDefPair> known;
    // Left empty for a group of one, and the empty set then keeps the test below from setting that
    // member apart.
    if (group.size() > 1)
      for (const RefDefPair& pair : Member::CollectRefDefPairs(group)) entities.insert(pair.entity);
    const InLine inLine(interaction, entities);
    // Each type has its own reason. A plane may come from a blend, an axis from a round face
    // shared with an earlier edge, and the rest from faces that are related themselves.
    const auto isImplied = [&](const RefDefPair& pair) {
      const int entity = pair.entity;
      if (type == QOR::GeometricFindRelationshipTypeSamePlane) return HasPlaneFromBlend(interaction, entity);
      if (type != QOR::GeometricFindRelationshipTypeSameAxis) {
        if (!isFromFaces(pair, pair)) return false;  // its faces do not count, or it is none of theirs
        // The first edge is remembered and stays in the group. A later one whose faces are related
        // to those of a remembered edge says nothing new and is set apart.
        if (std::ranges::any_of(known, [&](const RefDefPair& other) { return isFromFaces(other, pair); })) return true;
        known.push_back(pair);
        return false;
      }
      const std::vector<int> faces = GetRoundFaces(interaction.GetBXUtils(), entity);
      const bool isKnown = std::ranges::any_of(faces, [&](int face) { return roundFaces.contains(face); });
      // The faces are added even if the edge is implied, so the knowledge spreads along a chain.
      // If e1 has face F1, e2 has F1 and F2, and e3 has F2, then e1 stays while e2 and e3 are both
      // implied.
      roundFaces.insert(faces.begin(), faces.end());
      return isKnown;
    };
    // The test remembers what it has seen, so the order of the members decides which edge stays. A
    // member of several entities is set apart only if this holds for all of them.
    std::erase_if(group, [&](const Member& member) {
      const bool isApart =
          !entities.empty() && std::ranges::all_of(member.GetRefDefPairs(), [&](const RefDefPair& pair) {
            return (isOfPlace && inLine.OnlyLooksTied(pair.entity)) || isImplied(pair);
          });
      // Nothing is lost: what leaves the group goes on as a group of one.
      if (isApart) parts.push_back({member});
      return isApart;
    });
    // Taken anew after the removal, since only what is still together is asked for equal blends.
    // If these are all that is left, the group falls into single members.
    std::set<int> left;
    if (type == QOR::GeometricFindRelationshipTypeSameAxis && group.size() > 1)
      for (const RefDefPair& pair : Member::CollectRefDefPairs(group)) left.insert(pair.entity);
    if (!left.empty() && AreEqualBlends(interaction, left)) {
      for (const Member& member : group) parts.push_back({member});
    } else if (!group.empty()) {
      parts.push_back(std::move(group));
    }
  }
  groups = std::move(parts);
}

// What lies on a plane or an axis that it will leave, in a plane only by the size of a blend or chamfer, or on the axis
// of its own face.
bool HoldsNothing(const Members& group, Type type, Interaction& interaction) {
  const bool isOnPlane = type == QOR::GeometricFindRelationshipTypeLiesOnPlane;
  // Applies to both sides, what lies and what it lies on. One such entity is enough to give up the
  // whole group.
  const auto leaves = [&](const RefDefPair& pair) {
    return GetsAnotherRadius(interaction, pair.entity) || IsPlacedByCorner(interaction, pair.entity) ||
           (isOnPlane && HasPlaneFromBlend(interaction, pair.entity));
  };
  if (std::ranges::any_of(Member::CollectRefDefPairs(group), leaves)) return true;
  if (group.size() != 2 || !(isOnPlane || type == QOR::GeometricFindRelationshipTypeLiesOnAxis)) return false;
  const std::vector<RefDefPair> lying = group[0].GetRefDefPairs(), on = group[1].GetRefDefPairs();
  if (isOnPlane) {
    // For a plane all lying entities must be there by chance, while for an axis below a single one
    // decides. The first entity of the plane's class stands for the others, which share the plane.
    return std::ranges::all_of(lying, [&](const RefDefPair& pair) {
      return LiesInPlaneByChance(interaction, pair.entity, on.front().entity);
    });
  }
  BXUtils& kernel = interaction.GetBXUtils();
  std::set<int> faces;
  for (const RefDefPair& pair : on) {
    faces.insert(pair.entity);
    // What carries the axis may be an edge that has it from a face, so these faces are added to
    // find the other edges of the same face.
    for (const int face : GetRoundFaces(kernel, pair.entity)) faces.insert(face);
  }
  // Among thousands there mostly is an edge of such a face, which is soon told.
  const auto isTheirs = [&](const RefDefPair& pair) {
    return kernel.EntityIsEdge(pair.entity) &&
           std::ranges::any_of(kernel.EdgeGetFaces(pair.entity), [&](int face) { return faces.contains(face); });
  };
  if (std::ranges::any_of(lying, isTheirs)) return true;
  const InLine inLine(interaction, faces);
  return std::ranges::any_of(lying, [&](const RefDefPair& pair) { return inLine.OnlyLooksTied(pair.entity); });
}

// Faces that one cut has made in the rims of several plates: each plate keeps its own.
class WrapCutPlates {
 public:
  explicit WrapCutPlates(Interaction& interaction) : interaction_(interaction) {}

  void Split(MemberGroups& groups) const {
    MemberGroups split;
    for (const Members& group : groups) {
      for (Members& part : SplitGroup(group)) split.push_back(std::move(part));
    }
    groups = std::move(split);
  }

 private:
  // Answers a group for each plate, or the group as it was when the rule does not apply.
  MemberGroups SplitGroup(const Members& group) const {
    std::vector<int> plates;
    for (const Member& member : group) {
      const int plate = GetWrapCutPlate(member);
      // Only faces made by a wrap cut start a plate; without one among the members nothing is
      // split.
      if (plate && !std::ranges::count(plates, plate)) plates.push_back(plate);
    }
    if (group.size() < 2 || plates.empty()) return {group};
    MemberGroups parts(plates.size());
    for (const Member& member : group) {
      const auto plate = std::ranges::find(plates, GetRimPlate(member));
      // Each member must be a rim face of one of the plates collected, or the group stays whole.
      // Rims of p1, p2 and p1 become two groups, of two faces and one; a further member that is no
      // rim gives 0, which is not among the plates, and so prevents the split.
      if (plate == plates.end()) return {group};
      parts[plate - plates.begin()].push_back(member);
    }
    return parts;
  }

  // 0 for a member that is not a single face of a plate's rim.
  int GetRimPlate(const Member& member) const {
    const std::vector<RefDefPair> pairs = member.GetRefDefPairs();
    const bool isRim = pairs.size() == 1 && interaction_.Model()->FaceIsThicknessFace(pairs.front().entity);
    return isRim ? interaction_.Model()->FaceGetPlate(pairs.front().entity) : 0;
  }

  int GetWrapCutPlate(const Member& member) const {
    const int plate = GetRimPlate(member);
    std::vector<WrapCut*> cuts;
    // A plate other than 0 means that the member has exactly one entity, so taking the first is
    // sound. The cuts are needed only for the call.
    return plate && interaction_.FaceIsWrapCutFace(member.GetRefDefPairs().front().entity, cuts) ? plate : 0;
  }

  Interaction& interaction_;
};

bool IsRefused(const Members& group, Type type, const Info& info, Interaction& interaction) {
  return !FoundRelationship::ValidateMembers(type, group, &info) ||
         FoundRelationship::AreCoplaxisMembersRedundant(type, group, &info, interaction);
}

void EmptyRefused(MemberGroups& groups, Info& info, const auto& isRefused) {
  // Groups are emptied and not erased, and the reason has to be noted before the members are gone.
  for (Members& group : groups) {
    if (!isRefused(group)) continue;
    SetAside(info, group, Refused);
    group.clear();
  }
}

}  // namespace

// False means only that the members could not be grouped. True can come with an empty list when
// all were filtered out or refused. The caller's list is overwritten, not added to.
bool GeometricFinder::CreateFoundRelationships(const Members& members, Type type, FoundRelationshipAuxInfo* info,
                                               Relationships* relationships) {
  // The short way for a class of one: no groups, reasons or symmetry, just the filter and the
  // creation. An info from the caller rules it out, since its content would be ignored.
  if (members.size() == 1 && !info && CanStandAlone(type)) {
    // Null if the member is itself a relationship. Then there is no entity to filter and no
    // geometry to pass on.
    const RefDefPair* const pair = members.front().GetMemberData();
    if (relationships) relationships->clear();
    if (pair && FilterEntity(pair->entity)) return true;
    const GeometryData* const geometry =
        pair ? &cache_->GetOrCreateFoundRelationshipData(*pair).GetGeometryData() : nullptr;
    FoundRelationship* const created =
        cache_->AddFoundRelationship(FoundRelationship::Create(type, members, nullptr, geometry));
    if (relationships) relationships->push_back(created);
    return true;
  }
  Info local;
  local.type = type;
  // The steps write their reasons into an info in any case, so a local one serves when the caller
  // has none.
  Info& used = info ? *info : local;
  std::optional<MemberGroups> groups = FilterFoundRelationshipMembers(members, type, used);
  if (!groups) return false;
  // Comes before the creation, because the relationships receive their members in this order.
  if (type == QOR::GeometricFindRelationshipTypeSameDirection) OrderSameDirectionMembersByPosition(*groups);

  // One relationship is made for each group left, so the groups and the relationships handed on
  // together below correspond.
  std::erase_if(*groups, [](const Members& group) { return group.empty(); });
  std::vector<std::unique_ptr<FoundRelationship>> made;
  for (const Members& group : *groups) made.push_back(FoundRelationship::Create(type, group, &used));
  const Relationships created = cache_->AddFoundRelationships(std::move(made));
  RecordRejectedRelationship(members, *groups, type, used);

  // Classes on both sides of a symmetry plane are images of each other. Without any such members there is no plane.
  if (selfSymmetricBehaviour_ == QOR::SelfSymmetricBehaviourTypeAutomatic && created.size() > 1 &&
      !used.grouping.symmetricMemberPairs.empty()) {
    // These go only to the cache; the caller's list receives just the relationships of the type it
    // asked for.
    cache_->AddFoundRelationships(FindSymmetricRelationshipsBetweenFoundRelationships(*groups, created, used));
  }
  for (FoundRelationship* const relationship : created) relationship->UpdateCoplaxisRedundancy();
  if (relationships) *relationships = created;
  return true;
}

// In a class of the type: then there is nothing to group, and no host is asked. Thousands of entities do.
bool GeometricFinder::CanStandAlone(Type type) const {
  return FoundRelationship::IsECRelationshipType(type) && type != QOR::GeometricFindRelationshipTypeSameProjection &&
         (isTemporary_ || !options_->GetFoundRelationshipCallback());
}

// No value means that the grouping by symmetry failed, whereas an empty list means that no member
// was left. The caller treats only the first as a failure.
std::optional<GeometricFinder::MemberGroups> GeometricFinder::FilterFoundRelationshipMembers(const Members& members,
                                                                                             Type type, Info& info) {
  // The same info may have been through here before, and old reasons or symmetric pairs would be
  // taken for those of these members.
  info.grouping.symmetricMemberIndices.clear();
  info.grouping.symmetricMemberPairs.clear();
  info.grouping.memberIndexSets.clear();
  info.grouping.announcedCount = 0;
  // With the flag set, the members are taken as they are, repeats included.
  Members left = info.flag ? members : RemoveRepeated(members);
  std::erase_if(left, [this](const Member& member) {
    // Only bare entities are filtered here; a member that is a relationship passes.
    const RefDefPair* const pair = member.GetMemberData();
    return pair && FilterEntity(pair->entity);
  });
  if (left.empty()) return MemberGroups();

  MemberGroups groups;
  // A lone member of a class has nothing to be parted from, so the levels of the find do not
  // matter to it.
  if (left.size() == 1 && FoundRelationship::IsECRelationshipType(type)) {
    groups.push_back(std::move(left));
  } else {
    groups = SplitByFindLevels(left, type, info);
  }
  FilterGroupsOfType(groups, type, info);
  if (!interaction_->GetWrapCuts().empty()) WrapCutPlates(*interaction_).Split(groups);
  // Refused groups are emptied before the symmetry and the host see them. Both can regroup
  // members, so the validity is tested again on what they return.
  EmptyRefused(groups, info, [&](const Members& group) { return IsRefused(group, type, info, *interaction_); });
  std::optional<MemberGroups> result = SplitBySymmetryAndHost(std::move(groups), type, info);
  if (result) {
    EmptyRefused(*result, info,
                 [&](const Members& group) { return !FoundRelationship::ValidateMembers(type, group, &info); });
  }
  return result;
}

// Those that the present find does not look for stand alone in classes, and in no other relationship.
GeometricFinder::MemberGroups GeometricFinder::SplitByFindLevels(const Members& members, Type type, Info& info) {
  MemberGroups groups;
  Members common;
  common.reserve(members.size());
  for (const Member& member : members) {
    const RefDefPair* const pair = member.GetMemberData();
    // A bare entity is judged by its own geometry, and a relationship by whether any of its
    // members has a fitting one.
    const auto hasGeometry = [&](const auto& isSuch) {
      return pair ? isSuch(cache_->GetOrCreateFoundRelationshipData(*pair).GetGeometryData().GetType())
                  : member.GetMemberRelationship()->HasMemberGeometry(isSuch);
    };
    const auto isSearched = [&](QOR::GeometricFindGeometryType geometry) {
      return geometry < QOR::GeometricFindGeometryTypeMax && IsFindEnabled(geometry, type);
    };
    if (hasGeometry(isSearched)) {
      // All that the find looks for stays together in one group, which is added last.
      common.push_back(member);
    } else if (FoundRelationship::IsECRelationshipType(type) && hasGeometry([](int) { return true; })) {
      groups.push_back({member});
      // This reason does not count as a split, so it alone does not lead to a rejected
      // relationship.
      info.AddMemberIndex(member, NotSearched);
    }
  }
  if (!common.empty()) groups.push_back(std::move(common));
  return groups;
}

void GeometricFinder::FilterGroupsOfType(MemberGroups& groups, Type type, Info& info) {
  const auto isFromFaces = [&](const RefDefPair& first, const RefDefPair& second) {
    // A relation between faces explains that of their edges only if the find looks for such faces;
    // otherwise the edges would be given up for something that is not reported.
    return AreRelatedByFaces(*interaction_, first, second, type, info.refDefPair,
                             [&](const GeometryData& face) { return IsFindEnabled(face.GetType(), type); });
  };
  // Coplaxis and same projection drop members, classes set them apart, and symmetry and the
  // lies-on types continue below the switch. Other types are left as they are.
  switch (type) {
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      return KeepMembers(
          groups, [this](int entity) { return !interaction_->Model()->EntityIsBlendWithMutuallyDependent(entity); });
    case QOR::GeometricFindRelationshipTypeSameProjection:
      return KeepMembers(groups, [this](int entity) {
        // Only closed circles and ellipses count for a projection; arcs and other entities do not
        // keep a member in the group.
        BXUtils& kernel = interaction_->GetBXUtils();
        return kernel.EntityIsEdge(entity) && kernel.EdgeIsFullCircleOrEllipse(entity);
      });
    case QOR::GeometricFindRelationshipTypeSameCentre:
      if (interaction_->GetSections().empty()) return;  // what they show has its centre from a face
      [[fallthrough]];
    case QOR::GeometricFindRelationshipTypeIdentical:
    case QOR::GeometricFindRelationshipTypeSamePlane:
    case QOR::GeometricFindRelationshipTypeSameAxis:
    case QOR::GeometricFindRelationshipTypeSameShape:
      return SetApart(groups, type, *interaction_, isFromFaces);
    case QOR::GeometricFindRelationshipTypeSymmetric:
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      break;
    default:
      return;
  }
  const bool isOnCurve =
      type == QOR::GeometricFindRelationshipTypeLiesOnEdge || type == QOR::GeometricFindRelationshipTypeLiesOnCurve;
  const ImpliedPoints points(*interaction_, type);
  MemberGroups left;
  const auto isImplied = [&](const Members& group) {
    if (type != QOR::GeometricFindRelationshipTypeSymmetric) {
      return isOnCurve ? points.IsImplied(group) : HoldsNothing(group, type, *interaction_);
    }
    // A symmetry is implied only if all its proven pairs have it from their faces: one pair that
    // does not is a reason to keep it. Without any pairs nothing is known, and it is kept too.
    return !info.satisfyingPairs.empty() && std::ranges::all_of(info.satisfyingPairs, [&](const auto& images) {
      return isFromFaces(images.first, images.second);
    });
  };
  for (Members& group : groups) {
    if (isImplied(group)) {
      SetAside(info, group, ImpliedByTopology);
      // The group is broken up into single members and not dropped, and the reason lets it be
      // remembered as rejected.
      for (const Member& member : group) left.push_back({member});
    } else {
      left.push_back(std::move(group));
    }
  }
  groups = std::move(left);
}

std::optional<GeometricFinder::MemberGroups> GeometricFinder::SplitBySymmetryAndHost(MemberGroups groups, Type type,
                                                                                     Info& info) {
  MemberGroups result;
  for (Members& group : groups) {
    if (group.empty()) continue;
    MemberGroups parts;
    std::vector<SymmetricMembersInfo> symmetries;
    if (group.size() == 1) {
      parts.push_back(std::move(group));
    } else {
      std::optional<MemberGroups> split = GroupFoundRelationshipMembersBySymmetry(group, type, info, symmetries);
      // One failure discards all groups, including those already split.
      if (!split) return std::nullopt;
      parts = std::move(*split);
      // Noted only if the grouping changed something: four members that come back as one group of
      // four have no reason, while two groups of two give one to all four.
      if (parts.size() != 1 || parts.front().size() != group.size()) SetAside(info, group, SplitBySymmetry);
    }
    // The host also sees groups of one. A temporary finder does not ask it, and its answer tells
    // whether it has regrouped the parts.
    if (!isTemporary_ && options_->GetFoundRelationshipCallback() &&
        ApplyFoundRelationshipsCallback(parts, type, info, symmetries)) {
      for (const Members& part : parts) SetAside(info, part, RegroupedByHost);
    }
    std::ranges::move(parts, std::back_inserter(result));
  }
  return result;
}

// Profiles are solved in the order of their lines.
void GeometricFinder::OrderSameDirectionMembersByPosition(MemberGroups& groups) {
  // Without profiles or sketches the order has no effect on solving, and the boxes need not be
  // computed.
  if (interaction_->GetProfiles().empty() && interaction_->GetThreeDSketches().empty()) return;
  for (Members& group : groups) {
    if (group.size() < 2) continue;
    // Several members can have the same position, so equal keys must be allowed or one of them
    // would be lost.
    std::multimap<Vec, Member, PositionLessThan> placed;
    Members others;
    for (const Member& member : group) {
      if (const auto box = ComputeBoxOfRefDefPairs(member.GetRefDefPairs())) {
        // The middle of the box is the position: corners (0, 0, 0) and (2, 4, 0) sort the member
        // by (1, 2, 0). Members without a box follow at the end in their old order.
        placed.emplace((box->first + box->second) * 0.5, member);
      } else {
        others.push_back(member);
      }
    }
    group.clear();
    for (const auto& [position, member] : placed) group.push_back(member);
    group.insert(group.end(), others.begin(), others.end());
  }
}

// What was meant to be one relationship and was split is remembered as rejected.
void GeometricFinder::RecordRejectedRelationship(const Members& members, const MemberGroups& groups, Type type,
                                                 const Info& info) {
  const auto& reasons = info.grouping.memberIndexSets;
  // One group with as many members as were given means that nothing was taken away, so there is
  // nothing to reject.
  const bool isWhole = groups.size() == 1 && groups.front().size() == members.size();
  if (members.size() < 2 || reasons.empty() || isWhole || !desiredTypes_[type]) return;
  Members split;
  std::ranges::copy_if(members, std::back_inserter(split), [&reasons](const Member& member) {
    const auto found = reasons.find(member);
    return found != reasons.end() && std::ranges::any_of(found->second, [](int reason) {
             // Only these reasons speak of a real relationship that was broken up. If a and b were
             // split by symmetry and c was refused, the rejected relationship holds a and b.
             return reason == SplitBySymmetry || reason == ImpliedByTopology || reason == RegroupedByHost;
           });
  });
  // What was split must still make a valid relationship of at least two members, as a single one
  // relates nothing.
  if (split.size() < 2 || !FoundRelationship::ValidateMembers(type, split, &info)) return;
  cache_->AddRejectedRelationship(FoundRelationship::CreateRejected(type, split, &info));
}

}  // namespace VOVERAD019
