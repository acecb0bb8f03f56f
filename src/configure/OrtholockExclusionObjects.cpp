// What the objects of an interaction bind to a face that moves.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/OrtholockFaceExcluder.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/MirrorManager.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/ECWalker.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "sheetmetal/PlateConstruction.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// None for a face that is fixed, and those of the loops that it is in.
std::vector<Object*> OrtholockFaceExcluder::GetUsers(const Reference& reference) const {
  // The reference's own users come first, then those of loop references are appended. One binding
  // fixed relation on the reference empties the whole result, so a fixed face passes nothing on
  // through its objects.
  std::vector<Object*> users = reference.GetObjects();
  // A fixed relation does not count when its subtype for this reference is centre or when the
  // found data relaxes its membership.
  const bool isFixed = std::ranges::any_of(users, [&](const Object* user) {
    const auto* const relation = ObjectCast<Relation>(user);
    return relation && relation->GetRelationType() == QOR::RelationTypeFixed &&
           relation->GetRelationSubtype(&reference) != QOR::RelationSubtypeCentre &&
           !BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(&reference, relation);
  });
  if (isFixed) return {};
  // The loop goes by index because push_back in its body may reallocate the vector. Users appended
  // here are visited in turn, so a loop met through another loop's reference is opened as well.
  for (std::size_t i = 0; i < users.size(); ++i) {
    auto* const loop = dynamic_cast<Loop*>(users[i]);
    const LoopReference* const ofLoop = loop ? BaseOf(interaction_).FindInLoopReferenceMap(loop, nullptr) : nullptr;
    if (!ofLoop) continue;
    for (Object* const user : ofLoop->GetObjects()) {
      // Adding a user once keeps the list free of duplicates and lets the outer loop end when
      // loops lead back to one another.
      if (std::ranges::find(users, user) == users.end()) users.push_back(user);
    }
  }
  return users;
}

// Sends an object to the handler for its kind, and the order of the tests matters. Patterns,
// mirrors, flanges, plates and loop offset relations give an answer that depends on the face asked
// about, so they are handled before the passed_ check and can be entered again for another face.
void OrtholockFaceExcluder::ReachThrough(Object* object, const RefDefPair& pair, Reference& reference) {
  // These bind something else to each face.
  if (auto* const pattern = dynamic_cast<Pattern*>(object)) return ReachThroughPattern(*pattern, pair);
  if (auto* const mirror = dynamic_cast<Mirror*>(object)) return ReachThroughMirror(*mirror, pair, reference);
  if (auto* const flange = dynamic_cast<ContourFlange*>(object)) return ReachThroughFlange(*flange, pair);
  if (auto* const plate = dynamic_cast<PlateConstruction*>(object)) return ReachThroughPlate(*plate, pair);
  auto* const relation = ObjectCast<Relation>(object);
  // A loop offset relation pairs edges, so a second edge of the same relation has a partner of its
  // own. Behind the passed_ check that partner would be lost.
  if (relation && relation->IsLoopOffsetRelation()) return ReachThroughRelation(*relation, pair);

  // From here on an object is gone through once per build. The insert fails the second time, which
  // also stops cycles between objects.
  if (!passed_.insert(object).second) return;
  if (relation) return ReachThroughRelation(*relation, pair);
  if (auto* const equivalenceClass = ObjectCast<EquivalenceClass>(object)) {
    ReachThroughClass(equivalenceClass);
  } else if (auto* const system = dynamic_cast<CoordinateSystem*>(object)) {
    ReachAll(FindBoundByCoordinateSystem(*system));
  } else if (auto* const bend = dynamic_cast<BendConstruction*>(object)) {
    ReachThroughBend(*bend);
  }
}

// Decides whether a relation makes its other members follow. A perpendicular one whose tag is in
// constructions_ binds only from a layer face, and types other than coincident go by their traits.
bool OrtholockFaceExcluder::IsBinding(const Relation& relation, const RefDefPair& pair) {
  const QOR::RelationType type = relation.GetRelationType();
  if (type == QOR::RelationTypePerpendicular) {
    return BaseOf(interaction_).Model()->FaceIsLayerFace(pair.entity) || !constructions_.contains(relation.GetTag());
  }
  if (type != QOR::RelationTypeCoincident) return TraitsOf(type).tiesDirections;
  // Between like and like: what only lies on a plane may go its own way.
  std::set<EntityClass> kinds;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    kinds.insert(BXUtils().EntityGetGeometryClass(reference->GetEntityTag()));
  }
  // Coincidence fails to bind only if a plane or line meets a sphere or point. Plane with plane
  // binds, and so does point with sphere, but {Plane, Point} gives !(true) || !(true), which is
  // false.
  return !(kinds.contains(EntityClass::Plane) || kinds.contains(EntityClass::Line)) ||
         !(kinds.contains(EntityClass::Sphere) || kinds.contains(EntityClass::Point));
}

void OrtholockFaceExcluder::ReachThroughRelation(const Relation& relation, const RefDefPair& pair) {
  if (!IsBinding(relation, pair)) return;
  if (relation.IsLoopOffsetRelation()) {
    // Only the partner of the matching edge is reached, not the whole relation. With pairs (1, 2)
    // and (3, 4), edge 3 leads to 4 alone. The search runs on after a match, so an edge listed in
    // several pairs reaches each partner.
    for (const auto& [first, second] : relation.GetAllOffsetLoopEdgePairs()) {
      if (first->GetRefDefPair() == pair) {
        Reach(second);
      } else if (second->GetRefDefPair() == pair) {
        Reach(first);
      }
    }
    return;
  }
  ReachAll(relation.GetReferences());
  if (relation.GetRelationType() != QOR::RelationTypePlanarAngle) return;
  // For a planar angle the moving supports of each end are reached too, in addition to the
  // references themselves.
  for (const ReferenceBase* const end : relation.GetReferences()) ReachAll(relation.GetMovingSupportingReferences(end));
}

// Classes that share more than a shape, above and below.
void OrtholockFaceExcluder::ReachThroughClass(EquivalenceClass* start) {
  // The walk crosses just the four class types kept here. passedClasses_ is shared by all walks of
  // one build and is emptied only when a rebuild is requested.
  ECWalkerFilteredNeighbours neighbours;
  for (const QOR::EquivalenceClassType type :
       {QOR::EquivalenceClassTypeIdentical, QOR::EquivalenceClassTypeSameDirection, QOR::EquivalenceClassTypeSamePlane,
        QOR::EquivalenceClassTypeSameAxis}) {
    neighbours.KeepECType(type);
  }
  ECWalkerReferencesCollector collector;
  ECWalker(neighbours, collector, &passedClasses_).Walk(start);
  ReachAll(collector.GetRDPs());
}

// Patterns.

// A pattern inside others: when its leaves change their shape, what repeats the face is looked up in each of its
// occurrences there.
void OrtholockFaceExcluder::ReachThroughPattern(Pattern& pattern, const RefDefPair& pair) {
  // Goes into the inner patterns among the outer pattern's members. Without a list of repeated
  // faces each inner pattern is asked about the given face; with one, each is asked about its own
  // entry, and a member whose entry is null or beyond the end is skipped.
  const auto reachMembers = [this](const Pattern& outer, const std::vector<Reference*>* repeated,
                                   const RefDefPair& face) {
    std::size_t place = 0;
    for (const std::vector<Object*>& occurrence : outer.GetStructureMembers()) {
      for (Object* const member : occurrence) {
        const Reference* const own = repeated && place < repeated->size() ? (*repeated)[place] : nullptr;
        // The place runs on across occurrences and also counts members that are not patterns, to
        // stay in step with the repeated list. With three members per occurrence, the second
        // member of the second occurrence has place 4.
        ++place;
        auto* const inner = dynamic_cast<Pattern*>(member);
        if (inner && (!repeated || own)) ReachOccurrences(*inner, own ? own->GetRefDefPair() : face);
      }
    }
  };
  // A pattern without parents is followed directly, or through its members if these are
  // structures. One with parents is followed by way of each parent that is a pattern.
  if (pattern.GetStructureObjectParents().empty()) {
    if (pattern.GetMemberObjectType() == StructureObject::MemberObjectType::Structures) {
      reachMembers(pattern, nullptr, pair);
    } else {
      ReachOccurrences(pattern, pair);
    }
    return;
  }
  for (const StructureObject* const parent : pattern.GetStructureObjectParents()) {
    const auto* const outer = dynamic_cast<const Pattern*>(parent);
    if (!outer) continue;
    // If the lookup leaves member at -1, or is not made because leaves keep their shape, the inner
    // patterns are asked about the original face instead.
    int member = -1;
    std::vector<Reference*> repeated;
    if (parent->GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeLeafShape) {
      outer->GetPatternedFaces(pair.entity, member, repeated, true);
    }
    reachMembers(*outer, member >= 0 ? &repeated : nullptr, pair);
  }
}

// Rigid occurrences move as one, so their members and the defining references are reached
// together, once per pattern. Otherwise just the counterparts of this face are reached, and
// another face of the same pattern needs its own lookup.
void OrtholockFaceExcluder::ReachOccurrences(Pattern& pattern, const RefDefPair& pair) {
  if (pattern.GetRigidOccurrences()) {
    if (!passed_.insert(&pattern).second) return;
    for (const std::vector<Object*>& occurrence : pattern.GetStructureMembers()) {
      for (const Object* const member : occurrence) Reach(ObjectCast<Reference>(member));
    }
    std::vector<Reference*> defining;
    pattern.AppendDefiningReferences(defining);
    ReachAll(defining);
    return;
  }
  // Remembers the faces already answered for by this pattern. If the lookup for face 5 gives 5, 6
  // and 7, all three are noted, and when 6 comes off the queue the pattern is left at once.
  std::set<int>& passed = passedFaces_[&pattern];
  if (passed.contains(pair.entity)) return;
  int member = -1;
  std::vector<Reference*> faces;
  pattern.GetPatternedFaces(pair.entity, member, faces, true);
  for (const Reference* const face : faces) {
    // Null entries have to be dropped here, because the tag is read before Reach gets to see the
    // pointer.
    if (!face) continue;
    passed.insert(face->GetEntityTag());
    Reach(face);
  }
}

// Reaches the implied rigid groups that hold this very reference, if a mirror manager was set, and
// then the two references at the same index on either side of the mirror. A negative index ends it
// after the groups.
void OrtholockFaceExcluder::ReachThroughMirror(const Mirror& mirror, const RefDefPair& pair, Reference& reference) {
  if (mirrors_) {
    for (const std::vector<Reference*>& group : mirrors_->GetImpliedRigidGroups(pair)) {
      if (std::ranges::find(group, &reference) != group.end()) ReachAll(group);
    }
  }
  const int place = mirror.GetMirrorSideArrayIndexFromObject(&reference);
  if (place < 0) return;
  const Reference *const first = mirror.GetSide1ReferenceAt(place), *const second = mirror.GetSide2ReferenceAt(place);
  if (!first || !second) return;
  // There is no need to know which side the face is on: its own pair is already in excluded_, so
  // reaching it again does nothing.
  Reach(first);
  Reach(second);
}

// Sheet metal.

void OrtholockFaceExcluder::ReachThroughBend(const BendConstruction& bend) {
  // A bend carries its inner and outer geometry and the heal planes that its two joined plates
  // have for its connector. ReachThroughPlate leads the opposite way, from a heal plane back to
  // the bend.
  Reach(bend.GetInnerGeometry());
  Reach(bend.GetOuterGeometry());
  KernelTag plates[2] = {};
  KYMUtils::AskJointPlates(BaseOf(interaction_).GetInterfaceVersion(), bend.GetConnector(), &plates[0], &plates[1]);
  for (const int plate : plates) {
    const PlateConstruction* const construction = BaseOf(interaction_).FindPlateConstruction(plate);
    if (construction) Reach(construction->GetHealPlane(bend.GetConnector()));
  }
}

void OrtholockFaceExcluder::ReachThroughPlate(const PlateConstruction& plate, const RefDefPair& pair) {
  // A connector of zero means that the pair is not a heal plane of this plate, and then nothing
  // follows.
  const int connector = plate.GetConnectorForHealPlaneRDP(pair);
  const BendConstruction* const bend = connector ? BaseOf(interaction_).FindBendConstruction(connector) : nullptr;
  if (!bend) return;
  Reach(bend->GetInnerGeometry());
  Reach(bend->GetOuterGeometry());
}

// The column of the face moves as one while the flange is edited as a whole.
void OrtholockFaceExcluder::ReachThroughFlange(ContourFlange& flange, const RefDefPair& pair) {
  const UpdateManager* const update = BaseOf(interaction_).GetUpdateManager();
  const ConfigureManagerBase* const manager = update ? update->GetConfigureManager() : nullptr;
  if (!manager || manager->GetContourFlangeEditType(&flange) != QOR::ContourFlangeEditType(1)) return;
  const auto isFace = [&pair](const Reference* reference) { return reference && reference->GetRefDefPair() == pair; };
  for (int column = 0; column < flange.GetColumnCount(); ++column) {
    // The base stays null for a flange with a single base plate. Both isFace and Reach accept
    // null, so the column can still match by its other references.
    const Reference* const base =
        flange.IsSingleBasePlateContourFlange() ? nullptr : flange.GetBaseFaceReferenceForColumn(column);
    const std::vector<Reference*>& references = flange.GetColumnReferences(column);
    if (!isFace(base) && std::ranges::none_of(references, isFace)) continue;
    ReachAll(references);
    Reach(base);
    // The first column that holds the face settles it, and later columns are not looked at.
    return;
  }
}

}  // namespace VOVERAD019
