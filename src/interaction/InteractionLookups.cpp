/*
 * Answers lookups over the relations, patterns, coordinate systems and sheet metal constructions
 * of an interaction, so that callers can ask by kernel tag, pair or index. Many of the queries
 * turn a tag into the Reference or References that stand for it, and go on from there to the
 * relations or patterns these belong to. Blends, chamfers and plates are asked for through
 * Model(), plain topology and geometry through kernel_. foundDataManager_ tells which memberships
 * are relaxed and so do not hold. RunRelationFinder and IsStructureSupportedForSparseSolving also
 * make sure of an update manager, which the former clears after use.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/CoplaxisPlane.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/Rule.h"
#include "relations/records/RelationTraits.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/PlateConstruction.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// A relation counts once for each of its references that is wanted.
template <class IsWanted>
int CountRelations(const SharedList<Relation*>& all, std::vector<Relation*>* relations, IsWanted isWanted) {
  int count = 0;
  for (Relation* const relation : all) {
    // Matches are counted per reference, not per relation: if both references of one relation
    // carry the wanted tag, it adds 2 to the count and appears twice in the list.
    const auto matches = std::ranges::count_if(
        relation->GetReferences(), [&](const ReferenceBase* reference) { return isWanted(*relation, *reference); });
    count += static_cast<int>(matches);
    // Inserts as many copies as were counted, and none when matches is 0, so the list grows by
    // exactly the number returned. Entries that were already in it stay.
    if (relations) relations->insert(relations->end(), matches, relation);
  }
  return count;
}

// Whether the reference is the plane or axis to which the two others relate.
template <class User>
bool IsThirdOfThree(const User& user, const ReferenceBase* reference) {
  // The size is tested first, so index 2 is read only when it exists, and users with two or four
  // references never qualify.
  return user.GetReferences().size() == 3 && user.GetReferences()[2] == reference;
}

// Null references are skipped, so the tags do not necessarily line up with the references by
// position. Tags are added behind what is already there, and duplicates are kept.
void AppendEntities(const std::vector<Reference*>& references, std::vector<int>& entities) {
  for (const Reference* const reference : references) {
    if (reference) entities.push_back(reference->GetEntityTag());
  }
}

// The index counts only patterns of type T, because index-- is reached only after a successful
// cast. With circular, rectangular, circular and index 1, the first lowers it to 0, the
// rectangular one leaves it alone, and the third is returned. An index past the last match, or a
// negative one, gives null.
template <class T>
T* FindByIndex(const SharedList<Pattern*>& patterns, int index) {
  for (Pattern* const pattern : patterns) {
    T* const found = dynamic_cast<T*>(pattern);
    if (found && index-- == 0) return found;
  }
  return nullptr;
}

}  // namespace

// The tag is compared only for references that pass IsFEVGReference. The list is optional, and
// passing null just counts.
int Interaction::GetRelationsOfTypeForEntity(int entity, QOR::RelationType type,
                                             std::vector<Relation*>* relations) const {
  return CountRelations(GetRelations(), relations, [=](const Relation& relation, const ReferenceBase& reference) {
    return relation.GetRelationType() == type && reference.IsFEVGReference() && reference.GetEntityTag() == entity;
  });
}

int Interaction::GetRelationsForEntity(int entity, std::vector<Relation*>* relations) const {
  return CountRelations(GetRelations(), relations, [=](const Relation&, const ReferenceBase& reference) {
    return reference.IsFEVGReference() && reference.GetEntityTag() == entity;
  });
}

bool Interaction::IsFindCoplaxisReference(Reference* reference) const {
  return GetGeometricFindOptions()->IsCoplaxisReference(reference);
}

// Either source is enough: the plane may be listed in the find options, or the reference itself
// may carry the role.
bool Interaction::IsFindSymmetryPlaneReference(Reference* reference) const {
  return GetGeometricFindOptions()->IsSymmetryPlane(reference) || reference->IsSymmetryPlaneReference();
}

// The types named here are the ones refused, so a type newly added to the enum is queryable until
// it is listed too.
bool Interaction::IsRelationTypeQueryable(QOR::RelationType type) {
  return !IsOneOf(type, {QOR::RelationTypePlanarAngle, QOR::RelationTypeHalfAngle, QOR::RelationTypeMinorRadius,
                         QOR::RelationTypeCoPlaxis, QOR::RelationTypeFixed, QOR::RelationTypeRigid});
}

// True as soon as one relation of the type holds for the entity or, if it is a source for a
// section, for one of its section entities. A null subtype accepts every subtype.
bool Interaction::EntityHasRelationOfType(int entity, QOR::RelationType type, const QOR::RelationSubtype* subtype) {
  std::vector<int> entities;
  if (IsASourceEntityForSection(entity)) entities = GetSectionEntities(entity);
  entities.push_back(entity);

  // For fixed and rigid relations a single member can be relaxed while the relation goes on
  // holding for the others, so membership is tested as well. For other types only the relation as
  // a whole can be relaxed.
  const bool canRelaxMembers = type == QOR::RelationTypeFixed || type == QOR::RelationTypeRigid;
  const auto hasRelation = [&](const Reference* reference) {
    const std::vector<Relation*> relations = reference->CollectRelationsOfType(type);
    return std::ranges::any_of(relations, [&](const Relation* relation) {
      return !foundDataManager_->IsRelaxed(relation) &&
             !(canRelaxMembers && foundDataManager_->IsMembershipRelaxed(reference, relation)) &&
             (!subtype || relation->GetRelationSubtype(entity) == *subtype);
    });
  };
  return std::ranges::any_of(entities, [&](int named) {
    const std::vector<Reference*> references = Reference::FindInteractionReferences(this, named);
    return std::ranges::any_of(references, hasRelation);
  });
}

bool Interaction::IsRefDefPairFixed(const RefDefPair& pair, QOR::RelationSubtype subtype,
                                    std::vector<RefDefPair>* fixed) {
  // Cleared before the first early return, so a caller never reads members left from an earlier
  // query.
  if (fixed) fixed->clear();
  if (GetRelations().empty()) return false;
  const Reference* const reference = FindInReferenceMap(pair, false);
  if (!reference) return false;
  bool isFixed = false;
  const std::vector<Relation*> relations = reference->CollectRelationsOfType(QOR::RelationTypeFixed);
  for (const Relation* const relation : relations) {
    if (relation->GetRelationSubtype(reference) != subtype) continue;
    // A relaxed membership rules out this relation only; the pair may still be fixed by a later
    // one.
    if (foundDataManager_->IsMembershipRelaxed(reference, relation)) continue;
    isFixed = true;
    if (!fixed) continue;
    // Members are gathered from each relation that qualifies, leaving out the relaxed ones.
    // Nothing removes duplicates, so a pair that belongs to two such relations is listed twice.
    for (const ReferenceBase* const member : relation->GetReferences()) {
      if (!foundDataManager_->IsMembershipRelaxed(member, relation)) fixed->push_back(member->GetRefDefPair());
    }
  }
  return isFixed;
}

// An entity counts when the find options name it as a symmetry plane or coplaxis reference, when a
// coplaxis plane uses it, or when it stands third in a rule or relation. The find options come
// first because they need no search for references.
bool Interaction::IsEntityUsedAsRelationshipReferenceGeometry(int entity) {
  const auto namesIt = [entity](const Reference* reference) { return reference->GetEntityTag() == entity; };
  if (std::ranges::any_of(geometricFindOptions_->GetSymmetryPlanes(), namesIt) ||
      std::ranges::any_of(geometricFindOptions_->GetCoplaxisReferences(), namesIt)) {
    return true;
  }
  const std::vector<Reference*> references = Reference::FindInteractionReferences(this, entity);
  return std::ranges::any_of(references, [](const Reference* reference) {
    return std::ranges::any_of(reference->GetUsingObjects(), [reference](const Object* user) {
      if (dynamic_cast<const CoplaxisPlane*>(user)) return true;
      // For a rule the third place alone decides, and the function returns here without trying the
      // relation cast.
      if (const auto* const rule = dynamic_cast<const Rule*>(user)) return IsThirdOfThree(*rule, reference);
      const auto* const relation = dynamic_cast<const Relation*>(user);
      // Being third is not enough for a relation, as for some types the third reference is just
      // another end. The traits of the type tell the two cases apart.
      return relation && IsThirdOfThree(*relation, reference) &&
             TraitsOf(relation->GetRelationType()).third != RelationTraits::Third::End;
    });
  });
}

// Returns the first coordinate system made from the entity or, if that is a feature, from one of
// its siblings, and null if there is none. Callers that already know the siblings can pass them to
// spare the search; for an entity that is no feature they are ignored.
CoordinateSystem* InteractionBase::FindCoordinateSystem(int entity, const std::vector<int>* siblingFeatures) {
  // The siblings of a feature, on other bodies, share one.
  std::vector<int> entities;
  if (KYMUtils::IsFeature(GetInterfaceVersion(), entity)) {
    if (siblingFeatures) {
      entities = *siblingFeatures;
    } else {
      GetFeatureMultipleBodyParameters(entity)->FindRPFSiblingFeatures(entity, entities);
    }
  }
  // The entity itself is added in either case, so one that is not a feature is still looked up by
  // its own tag.
  entities.push_back(entity);
  const auto found = std::ranges::find_if(GetCoordinateSystems(), [&entities](const CoordinateSystem* system) {
    return std::ranges::find(entities, system->GetCoordinateSystemEntity()) != entities.end();
  });
  return found == GetCoordinateSystems().end() ? nullptr : *found;
}

// Compares connectors through the member projection and returns the first match, or null when no
// construction has this connector.
BendConstruction* InteractionBase::FindBendConstruction(int connector) const {
  const auto found = std::ranges::find(GetBendConstructions(), connector, &BendConstruction::GetConnector);
  return found == GetBendConstructions().end() ? nullptr : *found;
}

PlateConstruction* InteractionBase::FindPlateConstruction(int plate) const {
  const auto found = std::ranges::find(GetPlateConstructions(), plate, &PlateConstruction::GetPlate);
  return found == GetPlateConstructions().end() ? nullptr : *found;
}

// The occurrence may hold more faces than those asked about. An empty list of faces gives true,
// which is why FindPatternOccurrenceOfFaces turns it away beforehand.
bool Interaction::AreFacesInPatternOccurrence(Pattern* pattern, int occurrence, const std::vector<int>& faces) {
  std::vector<Reference*> references;
  pattern->GetFilteredFacesFromOccurrence(occurrence, references);
  std::vector<int> members;
  AppendEntities(references, members);
  return std::ranges::all_of(faces, [&](int face) { return std::ranges::find(members, face) != members.end(); });
}

// On false neither pattern nor occurrence is written, so callers must test the result before
// reading them. The pattern argument may be null when only the occurrence is wanted.
bool Interaction::FindPatternOccurrenceOfFaces(const std::vector<int>& faces, Pattern** pattern, int& occurrence) {
  const Reference* const reference = faces.empty() ? nullptr : FindInReferenceMap(faces.front(), nullptr);
  if (!reference) return false;
  // All faces must share one occurrence, so the patterns of the first face are the only possible
  // candidates. Unfiltered membership merely proposes a pattern; the filtered faces checked in
  // AreFacesInPatternOccurrence decide.
  const std::vector<Pattern*> patterns = reference->GetUnfilteredFacePatterns();
  for (Pattern* const candidate : patterns) {
    if (candidate->GetType() == QOR::ObjectTypeUserDefinedPattern) continue;
    int found = 0;
    if (candidate->GetOccurrenceIndex(faces.front(), found) && AreFacesInPatternOccurrence(candidate, found, faces)) {
      if (pattern) *pattern = candidate;
      occurrence = found;
      return true;
    }
  }
  return false;
}

bool Interaction::AreEntitiesInSameRigidOccurrence(const std::vector<int>& entities) {
  if (entities.empty()) return false;
  const std::vector<Pattern*> patterns = FindPatternsContainingEntity(entities.front());
  return std::ranges::any_of(patterns, [&entities](const Pattern* pattern) {
    if (!pattern->GetRigidOccurrences()) return false;
    // The first entity sets the occurrence that the others must match: occurrences 2, 2, 2 pass
    // and 2, 2, 3 fail. Patterns whose occurrences are not rigid were passed over above, since
    // sharing an occurrence there does not make entities rigid to each other.
    const int occurrence = pattern->FindOccurrenceFromTag(entities.front(), nullptr, false);
    return std::ranges::all_of(
        entities, [&](int entity) { return pattern->FindOccurrenceFromTag(entity, nullptr, false) == occurrence; });
  });
}

// The result can hold the same face several times, for instance when it is both patterned and in a
// rigid relation, and it can hold the face asked about. Callers that need distinct faces must
// remove duplicates themselves.
std::vector<int> Interaction::FaceCollectPatternedAndRigidFaces(int face) {
  std::vector<int> faces;
  if (GetPatterns().empty() && GetRelations().empty()) return faces;
  const std::vector<Reference*> references = Reference::FindInteractionReferences(this, face);
  for (const Reference* const reference : references) {
    const std::vector<Pattern*> patterns = reference->GetUnfilteredFacePatterns();
    for (const Pattern* const pattern : patterns) {
      std::vector<Reference*> repeated;
      int member = -1;
      // With rigid occurrences, all filtered faces of the pattern are taken. Otherwise only those
      // that GetPatternedFaces gives for this particular face are.
      if (pattern->GetRigidOccurrences()) {
        pattern->GetFilteredFaces(repeated);
      } else {
        pattern->GetPatternedFaces(face, member, repeated, false);
      }
      AppendEntities(repeated, faces);
    }

    const std::vector<Relation*> relations = reference->CollectRelationsOfType(QOR::RelationTypeRigid);
    for (const Relation* const relation : relations) {
      for (const ReferenceBase* const member : relation->GetReferences()) {
        // Members of a rigid relation need not be faces, so each tag is checked before it goes
        // into a list of faces.
        if (kernel_->EntityIsFace(member->GetEntityTag())) faces.push_back(member->GetEntityTag());
      }
    }
  }
  return faces;
}

bool Interaction::IsTopolGeometryClassSupported(int geometryClass) {
  const auto known = static_cast<EntityClass>(geometryClass);
  // The range test depends on the order of the EntityClass enumerators: a value placed between
  // Surface and BlendSurface becomes supported without any change here. ForeignSurface is refused
  // by name.
  return known >= EntityClass::Surface && known <= EntityClass::BlendSurface && known != EntityClass::ForeignSurface;
}

// The axis of a blend between two planes is where the planes meet once each is moved by the radius
// towards the blend. Take planes z=0 and x=0 with radius 2, touched at (2,0,0) and (0,0,2): both
// moved points are (2,0,2), and the planes z=2 and x=2 meet in the line through it along y.
bool Interaction::GetPlanarBlendAxis(int face, Vec* position, Vec* direction, double* radius) {
  std::vector<int> unders;
  // The tests run from left to right, so the geometry class is read only for a face, and the
  // unders are tested for being planar only once there are exactly two.
  if (!kernel_->EntityIsFace(face) || kernel_->EntityGetGeometryClass(face) != EntityClass::Bsurface ||
      !Model()->EntityGetBlendUnders(face, unders) || unders.size() != 2 ||
      !std::ranges::all_of(unders, [this](int under) { return kernel_->FaceIsPlanar(under); })) {
    return false;
  }

  GeometryDefinition planes[2];
  Vec contacts[2];
  for (int side = 0; side < 2; ++side) {
    kernel_->EntityGetGeometryDefinition(unders[side], planes[side]);
    // Any point of the edge shared with the under lies in its plane, so the first vertex will do.
    // An edge without vertices gives no point, and the face is refused.
    const std::vector<Vec> ends = kernel_->EdgeGetVertexPositions(kernel_->FacesGetCommonEdge(face, unders[side]));
    if (ends.empty()) return false;
    contacts[side] = ends.front();
  }
  double blendRadius = 0;
  if (!Model()->EntityGetBlendRadius(face, blendRadius)) return false;
  // The axis lies on the side of each plane where the blend touches the other.
  for (int side = 0; side < 2; ++side) {
    // A reference, so that the flip changes the stored axis, which the intersection below reads
    // both as the offset direction and as the plane normal.
    Dir& normal = planes[side].axis;
    if (DotProduct(contacts[1 - side] - planes[side].position, normal) < 0) normal = -normal;
  }
  Vec point;
  Dir axis;
  // Fails when the planes have no common line, as with parallel unders.
  if (!IntersectPlanes(contacts[0] + blendRadius * planes[0].axis, planes[0].axis,
                       contacts[1] + blendRadius * planes[1].axis, planes[1].axis, &point, &axis)) {
    return false;
  }
  // The outputs are written together or not at all. Leaving out any one of them turns the call
  // into a plain yes or no.
  if (position && direction && radius) {
    *position = point;
    *direction = axis;
    *radius = blendRadius;
  }
  return true;
}

QOR::ResultType Interaction::RunRelationFinder(RelationFinderInputData& vary, RelationFinderInputData& environment) {
  // The update manager has to exist before the finder runs.
  CreateUpdateManager();
  const QOR::ResultType result = relationFinder_->FindGeometricRelations(vary, environment);
  // Cleared whatever the result was, so nothing gathered for this run carries over into the next.
  // The result is kept aside until then.
  updateManager_->Clear();
  return result;
}

void Interaction::GetConfiguredEntities(RefDefPairSet& outside, RefDefPairSet& configured,
                                        RefDefPairSet& notConfigured) {
  // Emptied first, so that without a solver the caller gets three empty sets.
  for (RefDefPairSet* const set : {&outside, &configured, &notConfigured}) set->clear();
  Solver* const solver = GetSolver();
  if (!solver) return;

  std::map<int, std::set<int>> acrossCorner;  // the thickness faces of corners, each with those it meets there
  for (const Corner* const corner : GetCorners()) {
    TagGroups first, second;
    corner->GetThicknessFaces(first, second);
    // Faces are paired level by level, and levels that only one side has are ignored: with 3
    // against 2, only levels 0 and 1 are paired.
    for (std::size_t level = 0; level < std::min(first.size(), second.size()); ++level) {
      // Entered in both directions, so the lookup below works from either side of the corner. A
      // face at several corners collects the faces opposite it at each of them.
      for (const int face : first[level]) acrossCorner[face].insert(second[level].begin(), second[level].end());
      for (const int face : second[level]) acrossCorner[face].insert(first[level].begin(), first[level].end());
    }
  }
  // The update manager is not created here, so it must already exist whenever there is a solver.
  for (const int entity : updateManager_->GetConfigureConnections().GetAllPureEntities()) {
    if (solver->IsEffectivelyInSolver({entity, nullptr})) continue;
    outside.insert({entity, nullptr});
    std::vector<int> borders;
    if (const int plate = Model()->FaceGetPlate(entity))
      borders = KYMUtils::AskPlateBorderFaces(GetInterfaceVersion(), plate);
    for (const int border : borders) {
      const auto corner = acrossCorner.find(border);
      if (corner == acrossCorner.end()) continue;
      // Only borders that take part in a corner are added, along with the faces across it. If
      // entity 10 is outside the solver and its plate has borders 11 and 12, of which only 11
      // meets a face, 21, then 10, 11 and 21 go in and 12 does not.
      outside.insert({border, nullptr});
      for (const int face : corner->second) outside.insert({face, nullptr});
    }
  }
  solver->GetConfiguredEntities(configured, notConfigured);
}

// The index runs over circular patterns alone, not over all patterns, and null is returned past
// the last one. The two getters below count their own type in the same way.
CircularPattern* Interaction::GetCircularPattern(int index) const {
  return FindByIndex<CircularPattern>(GetPatterns(), index);
}
RectangularPattern* Interaction::GetRectangularPattern(int index) const {
  return FindByIndex<RectangularPattern>(GetPatterns(), index);
}
Pattern* Interaction::GetUserDefinedPattern(int index) const {
  return FindByIndex<UserDefinedPattern>(GetPatterns(), index);
}

std::vector<Reference*> Interaction::GetRectangularPatternsMissingFaces() const {
  std::vector<Reference*> faces;
  for (const Pattern* const pattern : GetPatterns()) {
    // All rectangular patterns collect into the same list, so it does not show which pattern a
    // face came from.
    if (dynamic_cast<const RectangularPattern*>(pattern)) pattern->GetFilteredFacesOfOtherOccurrences(faces);
  }
  return faces;
}

// Positions name a place in two levels of patterns at most.
bool Interaction::IsStructureSupportedForSparseSolving(Pattern* pattern) {
  // The update manager is asked for first, even when pattern is null. Without either of them
  // nothing speaks against sparse solving.
  if (!CreateUpdateManager() || !pattern) return true;
  if (pattern->GetOutermostPattern().CountLevels() > 2) return false;
  // Fetched once up front, because the recursive check below searches both lists for every pattern
  // it visits.
  const std::vector<Pattern*> edited = GetPatternsOfEditFacePatternOperation(operationsManager_.get());
  const std::vector<Pattern*> spaced = GetPatternsOfSpacingOperation(operationsManager_.get());
  // A lambda cannot name itself, so it receives itself as the first argument to recurse into
  // nested patterns.
  const auto isSupported = [&](const auto& self, const Object* structure) {
    const auto* const tested = dynamic_cast<const Pattern*>(structure);
    if (!tested) return true;
    // The two flags have opposite senses: the first is true when the pattern is not being edited,
    // the second when its spacing is.
    if (!tested->IsCompleteEnoughForSparseSolving(std::ranges::find(edited, tested) == edited.end(),
                                                  std::ranges::find(spaced, tested) != spaced.end())) {
      return false;
    }
    // A pattern of references has no patterns below it, so the descent ends here. It may belong to
    // one parent at most.
    if (tested->GetMemberObjectType() == StructureObject::MemberObjectType::References) {
      return tested->GetStructureObjectParents().size() < 2;
    }
    return std::ranges::all_of(tested->GetStructureMembers(), [&](const std::vector<Object*>& occurrence) {
      // Only an occurrence with exactly one member is followed down; one with none or several
      // passes without a further look.
      return occurrence.size() != 1 || self(self, occurrence.front());
    });
  };
  // With parents, the check starts one level up and comes down through their members. All parents
  // must pass.
  const std::vector<StructureObject*>& parents = pattern->GetStructureObjectParents();
  if (parents.empty()) return isSupported(isSupported, pattern);
  return std::ranges::all_of(parents, [&](const StructureObject* parent) { return isSupported(isSupported, parent); });
}

std::vector<Pattern*> Interaction::FindPatternsContainingEntity(int entity) {
  if (GetPatterns().empty()) return {};
  const Reference* const reference = FindInReferenceMap(entity, nullptr);
  if (!reference) return {};
  std::vector<Pattern*> patterns = reference->GetFilteredFacePatterns();
  // Lines and circles may be what defines the pattern instead.
  const EntityClass entityClass = kernel_->EntityGetClass(entity);
  if (entityClass == EntityClass::Line || entityClass == EntityClass::Circle) {
    // A line or circle that defines the pattern, for example as its direction or axis, is not
    // repeated by it, so such patterns are dropped from the result.
    std::erase_if(patterns, [reference](const Pattern* pattern) { return pattern->IsDefiningReference(reference); });
  }
  return patterns;
}

std::set<int> Interaction::GetFacesOfPatternsBeingEdited() {
  // Has to come first, since operationsManager_ is used in the loop below.
  if (!IsOperationSet()) return {};
  std::set<int> faces;
  for (Pattern* const pattern : GetPatterns()) {
    if (!operationsManager_->IsFacePatternSpacingBeingEdited(pattern)) continue;
    std::vector<Reference*> references;
    pattern->GetFilteredFaces(references);
    for (const Reference* const reference : references) {
      std::vector<int> ownSide, otherSide;
      // Offset faces on both sides are added with each patterned face. The set absorbs faces
      // reached more than once.
      Model()->FaceGetOffsetFaces(reference->GetEntityTag(), ownSide, otherSide);
      faces.insert(reference->GetEntityTag());
      faces.insert(ownSide.begin(), ownSide.end());
      faces.insert(otherSide.begin(), otherSide.end());
    }
  }
  if (faces.empty()) return faces;

  // What rests on them goes along.
  const std::vector<int> seeds(faces.begin(), faces.end());
  std::vector<int> blends, chamfers;
  Model()->EntityGetDependentBlends(seeds, blends);
  Model()->EntityIdentifyChamfers(seeds, QOR::ChamferIdentifyTypeDependent, GetDefaultEntityIdentifyChamfersOptions(),
                                  &chamfers, nullptr, nullptr);
  faces.insert(blends.begin(), blends.end());
  faces.insert(chamfers.begin(), chamfers.end());
  return faces;
}

// Needs profiles, geometric chamfer finding switched on, and a find level for offsets between
// lines that is neither none nor unsupported.
bool Interaction::IsSupportingOffsetChamferConstructions() const {
  if (GetProfiles().empty() || !geometricFindOptions_->GetFindGeometricChamfers()) return false;
  const QOR::GeometricFindLevel level =
      geometricFindOptions_->GetFindLevel(QOR::GeometricFindRelationshipTypeOffset, QOR::GeometricFindGeometryTypeLine);
  return level != QOR::GeometricFindLevelNone && level != QOR::GeometricFindLevelNotSupported;
}

}  // namespace VOVERAD019
