/*
 * Holds what a geometric find is to look for and answers questions about it. The choices sit in
 * one Values struct, so copying and equality treat them as a whole; only the lists of references
 * get special care, as the model may have changed under them. Two tables of levels live side by
 * side: one by relationship and kind of geometry, the other by relation and an ordered pair of
 * kinds. Constants at the top decide which cells exist. The constructor fills both tables from
 * them, and the setters refuse or pass over the other cells.
 */
#include "relations/GeometricFindOptions.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

// Rows are relationships, columns kinds of geometry: plane, cylinder, cone, torus, sphere, line, circle, point,
// B-curve, ellipse, conic, offset curve. A dot means that there is no such relationship.
constexpr const char* kSupportedLevels[QOR::GeometricFindRelationshipTypeMax] = {
    "############",  // identical
    "#..#..#.....",  // same plane
    ".###.##..#..",  // same axis
    "...##.##.#..",  // same centre
    "####.##.....",  // same direction
    ".####.#.....",  // same shape
    "####.##.....",  // perpendicular
    "########....",  // lies on plane
    ".#######....",  // lies on axis
    ".###.##.....",  // coplaxis
    "###########.",  // symmetric
    "#######.####",  // tangent
    "#######.####",  // tangent at edge
    "#######.....",  // offset
    "......##.#..",  // lies on edge
    "......##.#..",  // lies on curve
    "......#..#..",  // same projection
};

// A set of kinds of geometry, as the relation-based find tells them apart.
using Kinds = unsigned;

// One bit for each type given, so sets can be joined with | and tested by a shift. Each enum value
// must stay below the number of bits in an unsigned.
template <class... Types>
constexpr Kinds Of(Types... types) {
  return ((1u << types) | ...);
}

constexpr Kinds kPlane = Of(QOR::FindGeometryTypePlane);
constexpr Kinds kCylinders = Of(QOR::FindGeometryTypeCylinderFull, QOR::FindGeometryTypeCylinderPartial);
constexpr Kinds kCones = Of(QOR::FindGeometryTypeConeFull, QOR::FindGeometryTypeConePartial);
constexpr Kinds kTori = Of(QOR::FindGeometryTypeTorusMajorFull, QOR::FindGeometryTypeTorusMajorPartial);
constexpr Kinds kMinorTori = Of(QOR::FindGeometryTypeTorusMinorFull, QOR::FindGeometryTypeTorusMinorPartial);
constexpr Kinds kSpheres = Of(QOR::FindGeometryTypeSphereFull, QOR::FindGeometryTypeSpherePartial);
constexpr Kinds kLinearEdge = Of(QOR::FindGeometryTypeLinearEdge);
constexpr Kinds kCircularEdge = Of(QOR::FindGeometryTypeCircularEdge);
constexpr Kinds kEdges = kLinearEdge | kCircularEdge;
constexpr Kinds kRevolved = kCylinders | kCones | kTori;
// The bit just past the last kind, less one, sets the bits of all kinds below it: with four kinds,
// 16 - 1 = 15, which is bits 0 to 3.
constexpr Kinds kAll = Of(QOR::FindGeometryTypeMax) - 1;

// A row allows its relation from any kind in the first set to any kind in the second, in that
// direction only. Pairs without a row stay closed. A relation may have several rows: the two for
// tangent at edge together demand a revolved face on at least one side, so plane to plane and
// plane to sphere are left out.
constexpr struct {
  QOR::FindRelationType relation;
  Kinds from, to;
} kFindableRelations[] = {
    {QOR::FindRelationTypeCoPlanar, kPlane | kMinorTori, kAll},
    {QOR::FindRelationTypeConcentric, kRevolved | kEdges, kRevolved | kEdges | kSpheres},
    {QOR::FindRelationTypeParallel, kPlane, kPlane | kRevolved | kEdges},
    {QOR::FindRelationTypePerpendicular, kPlane, kPlane | kRevolved | kEdges},
    {QOR::FindRelationTypeCoPlaxis, kRevolved | kEdges, kAll},
    {QOR::FindRelationTypeTangent, kPlane | kRevolved | kSpheres, kPlane | kRevolved | kEdges | kSpheres},
    {QOR::FindRelationTypeTangentAtEdge, kPlane | kSpheres, kRevolved},
    {QOR::FindRelationTypeTangentAtEdge, kRevolved, kPlane | kRevolved | kSpheres},
    {QOR::FindRelationTypeSymmetric, kPlane, kPlane},
    {QOR::FindRelationTypeSymmetric, kLinearEdge, kLinearEdge},
    {QOR::FindRelationTypeSymmetric, kCircularEdge, kCircularEdge},
    {QOR::FindRelationTypeSymmetric, kCylinders, kCylinders},
    {QOR::FindRelationTypeSymmetric, kCones, kCones},
    {QOR::FindRelationTypeSymmetric, kTori, kTori},
    {QOR::FindRelationTypeSymmetric, kSpheres, kSpheres},
    {QOR::FindRelationTypeSimilar, kCylinders, kCylinders},
    {QOR::FindRelationTypeSimilar, kCones, kCones},
    {QOR::FindRelationTypeSimilar, kTori, kTori},
    {QOR::FindRelationTypeSimilar, kSpheres, kSpheres},
};

// One class can stand for several kinds, full and partial, and a torus also for its minor ones.
// Classes the relation-based find does not know give the empty set, for which ForEachPair visits
// nothing, so questions about them end in false.
Kinds KindsOf(EntityClass geometry) {
  switch (geometry) {
    case EntityClass::Plane:
      return kPlane;
    case EntityClass::Cylinder:
      return kCylinders;
    case EntityClass::Cone:
      return kCones;
    case EntityClass::Sphere:
      return kSpheres;
    case EntityClass::Torus:
      return kTori | kMinorTori;
    case EntityClass::Line:
      return kLinearEdge;
    case EntityClass::Circle:
      return kCircularEdge;
    default:
      return 0;
  }
}

// Calls back with every pair of one kind out of each set.
template <class Visit>
void ForEachPair(Kinds from, Kinds to, Visit visit) {
  for (int a = 0; a < QOR::FindGeometryTypeMax; ++a) {
    for (int b = 0; b < QOR::FindGeometryTypeMax; ++b) {
      // The order within a pair matters, and a kind is also paired with itself. Cylinders with
      // cylinders therefore give four visits: full-full, full-partial, partial-full and
      // partial-partial.
      if ((from >> a & 1) && (to >> b & 1)) visit(a, b);
    }
  }
}

constexpr int kNoRelation = -1;

// Cell of the flat table, with the target kind running fastest. If there were 10 kinds, relation 2
// from kind 3 to kind 4 would be cell 234. Nothing is checked here, and DoIOFindRelationsOptions
// undoes the same arithmetic, so the two must change together.
int RelationIndex(int relation, int from, int to) {
  constexpr int kinds = QOR::FindGeometryTypeMax;
  return (relation * kinds + from) * kinds + to;
}

// Looks into the growing list, so repeats within the added ones are dropped too: {A} with {B, A,
// B} becomes {A, B}. The old order is kept.
void AddMissing(std::vector<Reference*>& references, const std::vector<Reference*>& added) {
  for (Reference* const reference : added) {
    if (!Contains(references, reference)) references.push_back(reference);
  }
}

// Leaves isOn alone when the key has no switch, so a caller must set it beforehand or look at the
// result.
template <class Key>
bool Switch(const std::map<Key, bool>& switches, Key key, bool& isOn) {
  const auto found = switches.find(key);
  if (found == switches.end()) return false;
  isOn = found->second;
  return true;
}

}  // namespace

// Neither table of levels has an initial value in Values, so both must be filled before anything
// reads them. The creation is reported last, when the object is complete.
GeometricFindOptions::GeometricFindOptions(Interaction* interaction) : RollableOptions(interaction) {
  InitialiseRelationGeometryOptions();
  InitialiseFindLevels(values_.levels);
  NotifyCreated();
}

GeometricFindOptions::~GeometricFindOptions() = default;

// The new object gets no interaction, and CopyTo passes on the values alone, so the copy stays
// detached.
RollableReference GeometricFindOptions::Clone() const { return FillCopy(new GeometricFindOptions(nullptr)); }

// A target of another type is passed over in silence.
void GeometricFindOptions::CopyStateTo(RollableEntity& target) const {
  if (auto* const copy = dynamic_cast<GeometricFindOptions*>(&target)) CopyTo(*copy);
}

void GeometricFindOptions::RestoreStateFrom(const RollableEntity& source) {
  if (const auto* const copy = dynamic_cast<const GeometricFindOptions*>(&source)) copy->CopyTo(*this);
}

// The present lists are put into the copied values before the comparison, so a difference in
// references alone does not count as a change. Unlike the two methods above, this one throws
// std::bad_cast for an entity of another type.
void GeometricFindOptions::KeepChoices(const RollableEntity& copy) {
  Values chosen = dynamic_cast<const GeometricFindOptions&>(copy).values_;
  for (const auto list : kReferenceLists) chosen.*list = values_.*list;
  IfNew(values_, chosen);
}

// Once the values are equal, empty lists here mean empty lists in the other as well, so one side
// is enough to test.
bool GeometricFindOptions::HasChoicesOf(const GeometricFindOptions& other) const {
  const auto isEmpty = [this](auto list) { return (values_.*list).empty(); };
  return values_ == other.values_ && std::ranges::all_of(kReferenceLists, isEmpty);
}

void GeometricFindOptions::CopyTo(GeometricFindOptions& other) const { other.values_ = values_; }

// Overwrites every cell, so it serves for the first fill as well as for a reset before a snapshot
// is read.
void GeometricFindOptions::InitialiseFindLevels(FindLevels& levels) {
  for (int relationship = 0; relationship < QOR::GeometricFindRelationshipTypeMax; ++relationship) {
    for (int geometry = 0; geometry < QOR::GeometricFindGeometryTypeMax; ++geometry) {
      const bool isSupported = kSupportedLevels[relationship][geometry] == '#';
      levels[relationship][geometry] = isSupported ? QOR::GeometricFindLevelNone : QOR::GeometricFindLevelNotSupported;
    }
  }
}

// The order of the two tests matters: a pair that is not supported answers true for whatever level
// and keeps its mark, so a caller can set a whole row without skipping the gaps. The indices are
// not checked and must lie within the table.
bool GeometricFindOptions::SetFindLevel(QOR::GeometricFindRelationshipType relationship,
                                        QOR::GeometricFindGeometryType geometry, QOR::GeometricFindLevel level) {
  QOR::GeometricFindLevel& stored = values_.levels[relationship][geometry];
  if (stored == QOR::GeometricFindLevelNotSupported) return true;
  if (level == QOR::GeometricFindLevelNotSupported) return false;
  Always(stored, level);
  return true;
}

bool GeometricFindOptions::IsRelationshipTypeDesired(QOR::GeometricFindRelationshipType relationship) const {
  return std::ranges::any_of(values_.levels[relationship], [](QOR::GeometricFindLevel level) {
    return level != QOR::GeometricFindLevelNone && level != QOR::GeometricFindLevelNotSupported;
  });
}

void GeometricFindOptions::AddSymmetryPlanes(const std::vector<Reference*>& planes) {
  AddMissing(values_.symmetryPlanes, planes);
}

void GeometricFindOptions::AddCoplaxisReferences(const std::vector<Reference*>& references) {
  AddMissing(values_.coplaxisReferences, references);
}

// Being listed is not enough: the entity's class is asked for anew at each call, and a listed
// reference to anything but a plane answers false. The reference must not be null.
bool GeometricFindOptions::IsSymmetryPlane(Reference* reference) const {
  return BXUtils().EntityGetClass(reference->GetEntityTag()) == EntityClass::Plane &&
         Contains(values_.symmetryPlanes, reference);
}

bool GeometricFindOptions::IsCoplaxisReference(Reference* reference) const {
  const EntityClass geometry = BXUtils().EntityGetClass(reference->GetEntityTag());
  return (geometry == EntityClass::Plane || geometry == EntityClass::Line) &&
         Contains(values_.coplaxisReferences, reference);
}

// One reference may stand in several lists, so the search goes on after the first hit. Lists
// without it cause no report.
void GeometricFindOptions::RemoveReference(Reference* reference) {
  for (const auto list : kReferenceLists) {
    if (!Contains(values_.*list, reference)) continue;
    // Reported before the erase, while the list still holds the reference.
    NotifyModified();
    std::erase(values_.*list, reference);  // the host may have listed it twice
  }
}

bool GeometricFindOptions::IsFreeGeometry(int entity) const {
  constexpr bool requireUnused = true;
  return BaseOf(interaction_)->GetBXUtils().GeometryIsSupported(entity, requireUnused);
}

// Geometry in use by topology passes at once. For the rest the heads of equivalence classes are
// ruled out first, then the general switch decides, and only with that switch off are the two
// lists consulted.
bool GeometricFindOptions::ShouldFindUseVirtualGeometry(int entity, Instance* instance) const {
  if (!IsFreeGeometry(entity)) return true;
  // What classes and axes have in common is tied to them already, and means another thing in a relation. A plane of
  // axes takes part where the host names it.
  const Reference* const known = BaseOf(interaction_)->FindInReferenceMap({entity, instance}, true);
  // Stands before the switch and the lists, so neither can bring such a head back in.
  if (known && known->IsEquivalenceClassHeadReference()) return false;
  if (values_.useAllVirtualGeometries) return !known || !known->IsCoplaxisPlaneReference();
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(entity, instance);
  // An entity without a reference in the map cannot be listed and is left out. The reference's own
  // entity must be free too.
  return reference && IsFreeGeometry(reference->GetEntityTag()) &&
         (Contains(values_.localVirtualGeometries, reference) || Contains(values_.globalVirtualGeometries, reference));
}

// Adds to the set without clearing it. Groups {5, 7, 9} and {4} give 7 and 9; the first of a group
// still gets in when it follows another tag elsewhere. An empty group has to be skipped, as it has
// no first element to step over.
void GeometricFindOptions::GetExcludedEntityTags(std::set<int>& tags) const {
  for (const std::vector<int>& group : values_.excluded) {
    if (!group.empty()) tags.insert(group.begin() + 1, group.end());
  }
}

bool GeometricFindOptions::ShouldFindIncludeRPFTopol(int topology) const {
  enum { Include = 1, LeaveOut = 2 };
  const int feature = BaseOf(interaction_)->Model()->TopolGetRigidFeature(topology);
  if (!feature) return values_.findRigidFeatures;
  const int wish = FeatureProperties(BaseOf(interaction_)->GetFeaturePropertiesAttDefTag(),
                                     BaseOf(interaction_)->GetInterfaceVersion(), feature)
                       .GetValue();
  // The feature's own wish beats the general switch both ways: 1 includes it with the switch off,
  // 2 leaves it out with the switch on. Any other value follows the switch.
  return wish == Include || (wish != LeaveOut && values_.findRigidFeatures);
}

// Closes the whole table first and then opens the allowed pairs at level 0, so no earlier level
// survives. It reports nothing; ResetAllRelationGeometryOptions does that for a change to a living
// object.
void GeometricFindOptions::InitialiseRelationGeometryOptions() {
  values_.relationLevels.fill(kNoRelation);
  for (const auto& row : kFindableRelations) {
    ForEachPair(row.from, row.to,
                [&](int from, int to) { values_.relationLevels[RelationIndex(row.relation, from, to)] = 0; });
  }
  // The keys entered here and below are also the list of types that have a switch: the setters
  // turn down a type that is not in the map.
  for (const QOR::RelationType type :
       {QOR::RelationTypeDistance, QOR::RelationTypeAngle, QOR::RelationTypeHalfAngle, QOR::RelationTypeRadius,
        QOR::RelationTypeMinorRadius, QOR::RelationTypeEqualRadius, QOR::RelationTypeParallel,
        QOR::RelationTypePerpendicular, QOR::RelationTypeCoincident, QOR::RelationTypeConcentric,
        QOR::RelationTypeTangent, QOR::RelationTypeFixed}) {
    values_.relationTypes[type] = false;
  }
  for (const EntityClass geometry :
       {EntityClass::Plane, EntityClass::Cylinder, EntityClass::Cone, EntityClass::Sphere, EntityClass::Torus,
        EntityClass::Line, EntityClass::Circle, EntityClass::Ellipse, EntityClass::Point}) {
    values_.geometryTypes[geometry] = false;
  }
}

void GeometricFindOptions::ResetAllRelationGeometryOptions() {
  NotifyModified();
  InitialiseRelationGeometryOptions();
}

// Each index needs its own check, as a wrong one can still land inside the array. With 10 kinds,
// relation 2 from 3 to 12 would give 242, the cell of relation 2 from 4 to 2.
const int* GeometricFindOptions::FindRelationLevel(QOR::FindRelationType relation, QOR::FindGeometryType from,
                                                   QOR::FindGeometryType to) const {
  const auto isGeometry = [](int type) { return type >= 0 && type < QOR::FindGeometryTypeMax; };
  const bool isInside = relation >= 0 && relation < QOR::FindRelationTypeMax && isGeometry(from) && isGeometry(to);
  return isInside ? &values_.relationLevels[RelationIndex(relation, from, to)] : nullptr;
}

// Outside the table and closed inside it look the same to the caller.
int GeometricFindOptions::GetRelationGeometryOption(QOR::FindRelationType relation, QOR::FindGeometryType from,
                                                    QOR::FindGeometryType to) const {
  const int* const level = FindRelationLevel(relation, from, to);
  return level ? *level : kNoRelation;
}

// Asking first keeps closed pairs closed and makes the index below valid. Handing back the level
// lets a caller tell success by comparing it with what was passed.
int GeometricFindOptions::SetRelationGeometryOption(QOR::FindRelationType relation, QOR::FindGeometryType from,
                                                    QOR::FindGeometryType to, int level) {
  if (GetRelationGeometryOption(relation, from, to) == kNoRelation) return kNoRelation;
  Always(values_.relationLevels[RelationIndex(relation, from, to)], level);
  return level;
}

// The table has a direction but the question has none, so both cells of a pair are read. Coplanar
// is open from plane to cylinder and closed the other way, yet either order of arguments finds it.
// Level 0 is already met by an open cell that was never set. The relation itself is not checked
// against the range.
bool GeometricFindOptions::IsRelationWanted(QOR::FindRelationType relation, EntityClass one, EntityClass other,
                                            int level) const {
  bool isWanted = false;
  ForEachPair(KindsOf(one), KindsOf(other), [&](int from, int to) {
    isWanted = isWanted || values_.relationLevels[RelationIndex(relation, from, to)] >= level ||
               values_.relationLevels[RelationIndex(relation, to, from)] >= level;
  });
  return isWanted;
}

bool GeometricFindOptions::IsGeometryTypeWanted(EntityClass geometry) const {
  const Kinds kinds = KindsOf(geometry);
  bool isWanted = false;
  ForEachPair(kinds, kinds, [&](int from, int to) {
    for (int relation = 0; relation < QOR::FindRelationTypeMax; ++relation) {
      isWanted = isWanted || values_.relationLevels[RelationIndex(relation, from, to)] > 0;
    }
  });
  return isWanted;
}

bool GeometricFindOptions::GetFindQORRelationType(QOR::RelationType type, bool& find) const {
  return Switch(values_.relationTypes, type, find);
}

bool GeometricFindOptions::SetFindQORRelationType(QOR::RelationType type, bool find) {
  // Without this test the operator[] below would create a switch for a type that has none.
  if (!values_.relationTypes.contains(type)) return false;
  Always(values_.relationTypes[type], find);
  return true;
}

bool GeometricFindOptions::ShouldFindQORRelationType(QOR::RelationType type) const {
  // Must start as false, though the result of the lookup also guards it: a type without a switch
  // is not looked for.
  bool find = false;
  return GetFindQORRelationType(type, find) && find;
}

bool GeometricFindOptions::GetFindQORGeometryType(EntityClass geometry, bool& find) const {
  return Switch(values_.geometryTypes, geometry, find);
}

bool GeometricFindOptions::SetFindQORGeometryType(EntityClass geometry, bool find) {
  if (!values_.geometryTypes.contains(geometry)) return false;
  Always(values_.geometryTypes[geometry], find);
  return true;
}

bool GeometricFindOptions::ShouldFindQORGeometryType(EntityClass geometry) const {
  bool find = false;
  return GetFindQORGeometryType(geometry, find) && find;
}

}  // namespace VOVERAD019
