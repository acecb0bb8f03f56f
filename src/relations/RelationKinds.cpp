/*
 * Recognises relations whose meaning depends on what their references are: a point on an edge,
 * tangency where faces or edges meet, and rigid relations that hold the two lines of a mirror.
 * References may be heads of equivalence classes, in which case the members are searched for the
 * entities that really meet. The tangent queries share one search for touching pairs and differ in
 * how they use its result. The mirror tests look at a rigid relation from its lines and at a
 * symmetric relation from the rigid ones around it. None of the tests changes the relation.
 */
#include <algorithm>
#include <unordered_map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/records/RelationTraits.h"

// Relations that stand for more than their type says.

namespace VOVERAD019 {
namespace {

bool IsCurveLike(EntityClass geometry) {
  return geometry == EntityClass::Line || geometry == EntityClass::Circle || geometry == EntityClass::Bcurve ||
         geometry == EntityClass::Ellipse || geometry == EntityClass::Conic || geometry == EntityClass::OffsetCurve;
}

// Round curves stand for their centres.
bool IsPointLike(EntityClass geometry) {
  return geometry == EntityClass::Circle || geometry == EntityClass::Point || geometry == EntityClass::Ellipse;
}

// The members of two classes, one of which holds the edges and the other what lies on them. False for other pairs.
bool GetEdgeAndPointMembers(const std::vector<EquivalenceClass*>& classes, std::vector<RefDefPair> (&members)[2]) {
  // At least one class must be of identical members. Two identical classes fit, as does an
  // identical one with a same-centre class that has a circle or ellipse; two same-centre classes
  // do not. The members are filled in only after these tests.
  if (classes.size() != 2) return false;
  const auto isOfType = [&classes](int side, QOR::EquivalenceClassType type) {
    return classes[side]->GetClassType() == type;
  };
  const auto hasCentres = [&](int side) {
    return isOfType(side, QOR::EquivalenceClassTypeSameCentre) && classes[side]->HasCircleOrEllipseMember();
  };
  const bool isIdentical[] = {isOfType(0, QOR::EquivalenceClassTypeIdentical),
                              isOfType(1, QOR::EquivalenceClassTypeIdentical)};
  const bool fit = (isIdentical[0] || hasCentres(0)) && (isIdentical[1] || hasCentres(1));
  if (!fit || (!isIdentical[0] && !isIdentical[1])) return false;
  for (int side = 0; side < 2; ++side) {
    members[side] = isIdentical[side] ? classes[side]->GetMembersIncludingRedundantForIdenticalECOnly()
                                      : classes[side]->GetMembersIncludingRedundantForSameCentreEC();
  }
  return true;
}

// Vertices at which two profile edges touch.
std::vector<Vec> GetTouchingPositions(int edge, int other) {
  BXUtils bx;
  std::vector<Vec> positions;
  for (const int vertex : bx.EdgesGetVerticesOnEachOther(edge, other))
    positions.push_back(bx.VertexGetPosition(vertex));
  return positions;
}

using Members = std::vector<std::pair<RefDefPair, Reference*>>;

bool AreFacesOfOneBody(BXUtils& bx, const Members& members, const Members& others) {
  // The first list must not be empty, as its first member gives the body that all others are
  // compared with. One member that is not a face, or lies in another body, makes the answer false.
  const int body = bx.EntityGetOwningBody(members.front().first.entity);
  const auto isInBody = [&](const auto& member) {
    return bx.EntityIsFace(member.first.entity) && bx.EntityGetOwningBody(member.first.entity) == body;
  };
  return std::ranges::all_of(members, isInBody) && std::ranges::all_of(others, isInBody);
}

// Those that touch, by their places in both classes. Each has few neighbours, however many members the other class has;
// the faces with fewer edges are asked for theirs.
std::vector<std::pair<std::size_t, std::size_t>> FindTouchingFaces(BXUtils& bx, const Members& first,
                                                                   const Members& second) {
  // Estimates the work as the number of faces times the edges of the first one, so neither list
  // may be empty. Ten faces with 4 edges give 40 and one face with 100 edges gives 100, so the ten
  // are asked for their neighbours.
  const auto countEdges = [&bx](const Members& faces) {
    return faces.size() * bx.FaceGetEdges(faces.front().first.entity).size();
  };
  const bool isSecondAsked = countEdges(second) < countEdges(first);
  const Members& asked = isSecondAsked ? second : first;
  const Members& others = isSecondAsked ? first : second;
  // One face may stand in a class more than once, so each entity can lead to several places.
  std::unordered_multimap<int, std::size_t> places;
  for (std::size_t i = 0; i < others.size(); ++i) places.emplace(others[i].first.entity, i);
  std::vector<std::pair<std::size_t, std::size_t>> touching;
  for (std::size_t i = 0; i < asked.size(); ++i) {
    for (const int face : bx.FaceGetAdjacentFaceSet(asked[i].first.entity)) {
      const auto [begin, end] = places.equal_range(face);
      for (auto place = begin; place != end; ++place) {
        // Whichever class was asked, a pair holds the place in the first class and then the place
        // in the second.
        touching.emplace_back(isSecondAsked ? place->second : i, isSecondAsked ? i : place->second);
      }
    }
  }
  // Sorting makes the order independent of the hash table and of which class was asked. A caller
  // that takes just the first pair gets the lowest place in the first class.
  std::ranges::sort(touching);
  return touching;
}

bool IsLineReference(const ReferenceBase& reference) {
  // The class of the entity itself is asked for, not that of its geometry, and a reference into an
  // instance does not count.
  return !reference.GetInstance() && BXUtils().EntityGetClass(reference.GetEntityTag()) == EntityClass::Line;
}

}  // namespace

bool Relation::IsLiesOnEdgeRelation() const {
  RefDefPairs first, second;
  return IsLiesOnEdgeRelation(first, second);
}

// Narrows the question with cheap tests before the finder decides by geometry. Both lists are
// cleared before the first test, so an early false leaves nothing from an earlier call in them.
bool Relation::IsLiesOnEdgeRelation(RefDefPairs& first, RefDefPairs& second) const {
  first.clear();
  second.clear();
  Interaction& interaction = *GetInteraction();
  if (fields_.type != QOR::RelationTypeCoincident || GetNumReferences() != 2) return false;
  if (interaction.GetProfiles().empty() && interaction.GetThreeDSketches().empty()) return false;

  EntityClass geometries[2];
  for (int side = 0; side < 2; ++side) {
    const ReferenceBase& reference = *GetReference(side);
    if (reference.IsLoopReference() || !interaction.IsProfileOrSketchEntity(reference.GetEntityTag())) return false;
    geometries[side] = BXUtils().EntityGetGeometryClass(reference.GetEntityTag());
  }
  // Circles and ellipses are in both groups, as curves and through their centres. A line with a
  // circle can pass, and so can two circles; two lines or two points cannot.
  const bool canLie = (IsCurveLike(geometries[0]) && IsPointLike(geometries[1])) ||
                      (IsCurveLike(geometries[1]) && IsPointLike(geometries[0]));
  if (!canLie) return false;

  RefDefPairs candidates[2];
  // The classes come back empty unless both references are heads. The other branch therefore has
  // at most one head, and a head paired with a plain reference is turned down there.
  if (const std::vector<EquivalenceClass*> classes = IsBetweenEquivalenceClasses(); !classes.empty()) {
    if (!GetEdgeAndPointMembers(classes, candidates)) return false;
  } else {
    for (int side = 0; side < 2; ++side) {
      if (GetReference(side)->IsEquivalenceClassHeadReference()) return false;
      candidates[side] = {GetReference(side)->GetRefDefPair()};
    }
  }
  for (int side = 0; side < 2; ++side) {
    // The geometry of the reference stands for its whole side. A side of points keeps all
    // candidates, while any other side is cut down to its edges.
    if (geometries[side] == EntityClass::Point) continue;
    std::erase_if(candidates[side], [](const RefDefPair& pair) { return !BXUtils().EntityIsEdge(pair.entity); });
  }
  GeometricFinder* const finder = interaction.GetRelationshipFinder().GetGeometricFinder();
  if (candidates[0].empty() || candidates[1].empty() || !finder) return false;
  // The candidates are merely possible; the pairs that satisfy the relation come from the finder,
  // which may be missing, as tested above.
  const auto found = finder->FindRDPsThatSatisfyRelation(QOR::GeometricFindRelationshipTypeLiesOnEdge, candidates[0],
                                                         candidates[1], {});
  first = found.first;
  second = found.second;
  return !first.empty();
}

// Gives pairs of entity and reference that meet. Two faces or two edges named directly are judged
// by themselves; otherwise both references must be heads of identical classes in the same part,
// and their members are searched.
std::vector<Relation::TangentPair> Relation::FindTangentPairs(bool stopAtFirst) const {
  if (fields_.type != QOR::RelationTypeTangent || GetNumReferences() != 2) return {};
  ReferenceBase* const references[] = {GetReference(0), GetReference(1)};
  if (!references[0]->IsFEVGReference() || !references[1]->IsFEVGReference()) return {};

  Interaction& interaction = *GetInteraction();
  BXUtils& bx = interaction.GetBXUtils();
  const int entities[] = {references[0]->GetEntityTag(), references[1]->GetEntityTag()};
  const bool areFaces = bx.EntityIsFace(entities[0]) && bx.EntityIsFace(entities[1]);
  const bool areEdges = bx.EntityIsEdge(entities[0]) && bx.EntityIsEdge(entities[1]);
  if (areFaces || areEdges) {
    const bool areTouching = areFaces ? bx.FacesAreAdjacent(entities[0], entities[1])
                                      : bx.EdgesGetCommonVertex(entities[0], entities[1]) != 0;
    if (!areTouching) return {};
    // Here the references in the pair are the relation's own. By this the mapping in
    // IsTangentAtEdgeRelation tells a direct pair from one found in classes.
    return {{{references[0]->GetRefDefPair(), references[0]}, {references[1]->GetRefDefPair(), references[1]}}};
  }

  const QORPart part(&interaction, entities[0]);
  EquivalenceClass* classes[2] = {};
  for (int side = 0; side < 2; ++side) {
    const bool isHead = references[side]->IsEquivalenceClassHeadReference(&classes[side]);
    if (!isHead || classes[side]->GetClassType() != QOR::EquivalenceClassTypeIdentical) return {};
  }
  // An entity without a part yields the default value, so this must be ruled out first, or two
  // such entities would count as being in the same part.
  if (part == QORPart() || !(part == QORPart(&interaction, entities[1]))) return {};

  const auto areTouching = [&](int a, int b) {
    if (bx.EntityIsFace(a) && bx.EntityIsFace(b)) {
      return bx.FacesAreAdjacent(a, b) || interaction.AreFacesNotchBlendAndConstructionUnder(a, b);
    }
    if (!interaction.EntityIsProfileEdge(a) || !interaction.EntityIsProfileEdge(b)) return false;
    const std::vector<Vec> positions = GetTouchingPositions(a, b);
    // Without help data any shared vertex will do. With it, the help points must agree on one
    // position and a touching vertex must lie there, so that of two places where the edges meet
    // the intended one counts.
    if (fields_.details->helpData.empty()) return !positions.empty();
    Vec help;
    return HasSingleHelpPoint(help) && std::ranges::any_of(positions, [&help](const Vec& position) {
             return ArePositionsCoincident(position, help);
           });
  };
  const Members members[] = {classes[0]->GetMembersWithReferences(), classes[1]->GetMembersWithReferences()};
  std::vector<TangentPair> found;
  if (members[0].empty() || members[1].empty()) return found;
  // A shortcut for faces of one body: neighbours are asked for instead of testing each member
  // against each other. For classes of 200 and 300 members the loops below would make up to 60000
  // tests. The lists must have members, which the line above ensures.
  if (AreFacesOfOneBody(bx, members[0], members[1])) {
    for (const auto& [first, second] : FindTouchingFaces(bx, members[0], members[1])) {
      found.push_back({members[0][first], members[1][second]});
      if (stopAtFirst) break;
    }
    return found;
  }
  for (const auto& first : members[0]) {
    for (const auto& second : members[1]) {
      if (!areTouching(first.first.entity, second.first.entity)) continue;
      found.push_back({first, second});
      if (stopAtFirst) return found;
    }
  }
  return found;
}

// Fills the lists in step: first[i] touches second[i], and a member with two neighbours appears
// twice. Each output may be null.
bool Relation::IsTangentAtEdgeRelation(RefDefPairs* first, RefDefPairs* second, bool stopAtFirst,
                                       std::map<RefDefPair, RefDefPair, RefDefPairLessThan>* mapping) const {
  if (first) first->clear();
  if (second) second->clear();
  // When neither list is wanted, one pair is enough to answer, and it also serves the mapping,
  // which uses just the first pair.
  const std::vector<TangentPair> pairs = FindTangentPairs(stopAtFirst || (!first && !second));
  for (const TangentPair& pair : pairs) {
    if (first) first->push_back(pair.first.first);
    if (second) second->push_back(pair.second.first);
  }
  // Only members of classes stand for another. What was there for a reference stays.
  if (mapping && !pairs.empty() && pairs.front().first.second != GetReference(0)) {
    mapping->emplace(GetReference(0)->GetRefDefPair(), pairs.front().first.second->GetRefDefPair());
    mapping->emplace(GetReference(1)->GetRefDefPair(), pairs.front().second.second->GetRefDefPair());
  }
  return !pairs.empty();
}

// All pairs are needed, as the blend may be in a later one. Either side can be the blend, so each
// pair is tested both ways.
bool Relation::IsTangentAtEdgeBetweenABlendAndItsUnder() const {
  const auto isUnderOf = [this](int under, int blend) {
    std::vector<int> unders;
    GetInteraction()->Model()->EntityGetBlendUnders(blend, unders);
    return std::ranges::find(unders, under) != unders.end();
  };
  return std::ranges::any_of(FindTangentPairs(false), [&](const TangentPair& pair) {
    const int first = pair.first.first.entity, second = pair.second.first.entity;
    return isUnderOf(second, first) || isUnderOf(first, second);
  });
}

// Its first two references are lines, at a right angle, by which others are symmetric.
bool Relation::IsRigidRelationForGeometricMirror(std::vector<Relation*>* symmetric) const {
  // Two lines alone are not enough; at least one more reference must be held by the relation.
  if (fields_.type != QOR::RelationTypeRigid || GetNumReferences() < 3) return false;
  GeometryDefinition lines[2];
  std::vector<Relation*> found;
  for (int side = 0; side < 2; ++side) {
    const ReferenceBase& reference = *GetReference(side);
    if (!IsLineReference(reference) || !BXUtils().LineGetData(reference.GetEntityTag(), lines[side])) return false;
    const std::vector<Relation*> relations = reference.CollectRelationsOfType(QOR::RelationTypeSymmetric);
    // Each line must have a symmetric relation of its own; one line without any rules the mirror
    // out.
    if (relations.empty()) return false;
    for (Relation* const relation : relations) {
      // A symmetric relation that uses both lines is met twice but kept once.
      if (std::ranges::find(found, relation) == found.end()) found.push_back(relation);
    }
  }
  if (!AreDirsPerpendicular(lines[0].axis, lines[1].axis)) return false;
  // The relations are appended to what the caller's list already holds, and a false answer leaves
  // it alone.
  if (symmetric) symmetric->insert(symmetric->end(), found.begin(), found.end());
  return true;
}

Relation* Relation::FindRigidRelationForGeometricMirror(Interaction* interaction, const RefDefPairs& pairs) {
  // The mirror must hold every one of the given pairs, so the intersection comes first and the
  // costlier test of the lines runs on what is left.
  const Relations common = FindCommonRelations(interaction, pairs, QOR::RelationTypeRigid);
  const auto found = std::ranges::find_if(
      common, [](const Relation* relation) { return relation->IsRigidRelationForGeometricMirror(); });
  return found == common.end() ? nullptr : *found;
}

// Takes the union over all references of one pair and the intersection over the pairs. If one pair
// has relations r1 and r2 and the next r2 and r3, the result is r2. No pairs give an empty set.
Relation::Relations Relation::FindCommonRelations(Interaction* interaction, const RefDefPairs& pairs,
                                                  std::optional<QOR::RelationType> type) {
  Relations common;
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    Relations own;
    for (const Reference* const reference : interaction->FindAllInReferenceMap(pairs[i].entity, pairs[i].instance)) {
      const std::vector<Relation*> relations =
          type ? reference->CollectRelationsOfType(*type) : reference->GetRelations();
      own.insert(relations.begin(), relations.end());
    }
    // The first pair seeds the result; intersecting with the set while still empty would leave
    // nothing.
    if (i == 0) {
      common = own;
    } else {
      std::erase_if(common, [&own](Relation* relation) { return !own.contains(relation); });
    }
    if (common.empty()) break;
  }
  return common;
}

bool Relation::IsSymmetricRelationBetweenRigidRelations(std::vector<Relation*>* rigid) const {
  if (fields_.type != QOR::RelationTypeSymmetric || GetNumReferences() != 3) return false;
  std::vector<Relation*> mirrors[2];
  for (int side = 0; side < 2; ++side) {
    const ReferenceBase* const line = GetReference(side);
    if (!IsLineReference(*line)) return false;
    mirrors[side] = line->CollectRelationsOfType(QOR::RelationTypeRigid);
    std::erase_if(mirrors[side], [line](const Relation* relation) {
      // The line must be one of the two that define the mirror; being held by the rigid relation
      // in a later place does not count.
      const bool isItsLine = relation->GetReference(0) == line || relation->GetReference(1) == line;
      return !isItsLine || !relation->IsRigidRelationForGeometricMirror();
    });
    if (mirrors[side].empty()) return false;
  }
  // Front of one list and back of the other: if both lines belong to the rigid relations a and b,
  // in that order, this gives a and b, not a twice. With one shared relation both entries are the
  // same. The caller's list is replaced.
  if (rigid) *rigid = {mirrors[0].front(), mirrors[1].back()};
  return true;
}

std::vector<EquivalenceClass*> Relation::IsBetweenEquivalenceClasses() const {
  const bool hasPlane = TraitsOf(fields_.type).third == RelationTraits::Third::Plane;
  std::vector<EquivalenceClass*> classes;
  // A plane in third place is not expected to be the head of a class, so it is left out: hasPlane
  // counts as 1, and of three references the first two are checked. A single reference that is not
  // a head empties the whole result.
  for (int i = 0; i < GetNumReferences() - hasPlane; ++i) {
    EquivalenceClass* found = nullptr;
    if (!GetReference(i)->IsEquivalenceClassHeadReference(&found)) return {};
    classes.push_back(found);
  }
  return classes;
}

// References that are not heads are passed over, so a relation without classes gives false.
bool Relation::HasEmptyEquivalenceClass() const {
  return std::ranges::any_of(fields_.references, [](const ReferenceBase* reference) {
    EquivalenceClass* found = nullptr;
    return reference->IsEquivalenceClassHeadReference(&found) && found->GetMembers().empty();
  });
}

}  // namespace VOVERAD019
