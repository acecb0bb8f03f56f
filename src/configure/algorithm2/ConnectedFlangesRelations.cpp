// How a relation that is made or driven edits flanges.

#include <algorithm>
#include <optional>
#include <ranges>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {

// A relation edits only the flanges in whose plane it acts.
struct ConnectedFlanges::RelationEdit {
  // What one relation or equivalence class contributes. A class has neither a relation nor
  // directions, so it counts as acting in the plane of every flange.
  struct Acting {
    const Relation* relation = nullptr;
    // Set only together with the relation, which the test by direction relies on when it reads the
    // relation type.
    std::optional<Dir> direction;
    std::vector<Dir> ownDirections;  // which its ends give it, when it has no other
    // Plates that the object moves; they later tell at which column of a flange it acts.
    std::set<int> plates;
  };

  // An empty value and a decided none differ: the first can still be filled in from a neighbouring
  // flange, the second is final.
  std::map<const ContourFlange*, std::optional<QOR::ContourFlangeEditType>> types;  // none: not decided yet
  std::vector<Acting> objects;
  // Holds indices into the objects above, not pointers, so it stays valid while that vector grows.
  std::map<const ContourFlange*, std::vector<std::size_t>> touching;  // objects with a direction
  ColumnsByFlange columns;

  // What moves in the plane of a flange gets no higher above it, and leans no further.
  static bool ActsInPlane(const Acting& object, const ContourFlange& flange) {
    if (object.direction) return ActsInPlane(object, flange, *object.direction);
    const Dir normal = GetNormal(flange);
    // One direction along the normal is enough to refuse. With no directions at all the answer is
    // true, so such an object is not held back here.
    return std::ranges::none_of(object.ownDirections, [&](const Dir& own) { return AreDirsParallel(own, normal); });
  }
  static bool ActsInPlane(const Acting& object, const ContourFlange& flange, const Dir& direction) {
    const Dir normal = GetNormal(flange);
    // A planar angle turns about its direction, which must be along the normal; the others measure
    // along it, so it must lie in the plane. With the normal (0, 0, 1), a distance along (1, 0, 0)
    // passes and a planar angle with that direction does not.
    return object.relation->GetRelationType() == QOR::RelationTypePlanarAngle ? AreDirsParallel(direction, normal)
                                                                              : AreDirsPerpendicular(direction, normal);
  }
  static Dir GetNormal(const ContourFlange& flange) {
    Vec position;
    Dir normal;
    flange.CalculateContourFlangePlane(position, normal);
    return normal;
  }
};

void ConnectedFlanges::DetermineContourFlangeEditTypes() {
  RelationEdit edit;
  // Gives each flange an entry without a value, so that those no object touches are found
  // undecided at the end.
  for (const ContourFlange* const flange : BaseOf(interaction_).GetContourFlanges()) edit.types[flange];

  const OperationsManager& operations = *manager_.GetOperationsManager();
  const OperationsManager::Relations changed = operations.GetRelationsToChange();
  std::set<Object*, TaggedEntityPtrLessThan> objects(changed.begin(), changed.end());
  // Added relations and classes count only when no existing relation is changed.
  if (changed.empty()) {
    for (Relation* const relation : operations.GetRelationsAdded()) objects.insert(relation);
    for (EquivalenceClass* const members : operations.GetEquivalenceClasses()) objects.insert(members);
  }
  // With two or more changed relations no object is examined. All flanges then stay undecided, and
  // as no columns are recorded, each of them ends as none.
  if (changed.size() < 2) {
    for (Object* const object : objects) DetermineEditsByObject(edit, *object);
  }

  ColumnsByFlange moved;
  for (ContourFlange* const flange : BaseOf(interaction_).GetContourFlanges()) {
    const std::optional<QOR::ContourFlangeEditType>& decided = edit.types[flange];
    const QOR::ContourFlangeEditType type =
        decided ? *decided : DetermineEditTypeOfUndecidedContourFlange(edit, *flange);
    edit.types[flange] = type;
    // The types must be in the manager before the boundary columns are set, since that step reads
    // them there and skips flanges not edited by columns.
    manager_.GetContourFlangeEditTypes()[flange] = type;
    if (type == QOR::ContourFlangeEditTypeColumn) moved[flange] = edit.columns[flange];
  }
  SetContourFlangeBoundaryColumns(moved);
}

namespace {

// Ends that move, with all that moves with them by a class.
std::vector<int> CollectMovingEntities(Object& object) {
  std::vector<int> entities;
  const auto addMembers = [&](const EquivalenceClass& members) {
    for (const RefDefPair& member : members.GetAllReferences(true)) entities.push_back(member.entity);
  };
  if (const auto* const members = dynamic_cast<EquivalenceClass*>(&object)) addMembers(*members);
  const auto* const relation = dynamic_cast<Relation*>(&object);
  // An equivalence class is no relation and leaves here with its members. A relation with fewer
  // than two references moves nothing.
  if (!relation || relation->GetNumReferences() < 2) return entities;
  for (int end = 0; end < 2; ++end) {
    ReferenceBase* const reference = relation->GetReference(end);
    if (const Relation::EndData* const data = relation->GetEndData(reference)) {
      for (const auto& [support, behaviour] : data->supports) {
        // Of the supports of an end, only those that behave as moving count; the reference itself
        // is added below in either case.
        if (behaviour == QOR::RelationEndBehaviourTypeMoving) entities.push_back(support->GetEntityTag());
      }
    }
    EquivalenceClass* headed = nullptr;
    if (reference->IsEquivalenceClassHeadReference(&headed)) addMembers(*headed);
    entities.push_back(reference->GetEntityTag());
  }
  return entities;
}

}  // namespace

void ConnectedFlanges::DetermineEditsByObject(RelationEdit& edit, Object& object) {
  RelationEdit::Acting acting;
  acting.relation = dynamic_cast<Relation*>(&object);
  acting.direction = acting.relation ? GetFixedDirection(*acting.relation) : std::nullopt;
  if (acting.relation && !acting.direction) acting.ownDirections = GetOwnDirections(*acting.relation);
  std::map<ContourFlange*, std::set<int>, TaggedEntityPtrLessThan> plateColumns, baseColumns;

  // Found once for the object, before its entities are walked, because it depends on both ends
  // together.
  const FlangeSet heldAcross = acting.relation ? FindFlangesHeldAcross(*acting.relation) : FlangeSet{};
  const auto decide = [&](ContourFlange* flange, bool isBase) {
    // The object is appended only at the end of this method, so the present size is the index that
    // it will get.
    if (acting.direction) edit.touching[flange].push_back(edit.objects.size());
    std::optional<QOR::ContourFlangeEditType>& type = edit.types[flange];
    // None is final, also for the objects that follow, whereas a flange edited by columns can
    // still be turned to none.
    if (type == QOR::ContourFlangeEditTypeNone) return;
    // The same object meets the flange both through a plate in it and through a base under it. The
    // column sets are filled before each call, so the order of the two does not matter.
    const bool isMetOtherwise = (isBase ? plateColumns : baseColumns).contains(flange);
    const auto byColumns = [](bool isIt) {
      return isIt ? QOR::ContourFlangeEditTypeColumn : QOR::ContourFlangeEditTypeNone;
    };
    if (!RelationEdit::ActsInPlane(acting, *flange)) {
      type = QOR::ContourFlangeEditTypeNone;
    } else if (heldAcross.contains(flange)) {
      type = QOR::ContourFlangeEditTypeColumn;
    } else if (!flange->IsSingleBasePlateContourFlange()) {
      // A base carries its column whole, and a single row is the whole column. A plate in one of
      // several rows would move only a part, so the flange gets none.
      type = byColumns((isBase || flange->GetNumRows() == 1) && !isMetOtherwise);
    } else if (flange->GetNumRows() > 1) {
      type = QOR::ContourFlangeEditTypeNone;
    } else if (acting.direction) {
      // A fixed direction that passed the plane test above settles it, however the flange is met.
      type = QOR::ContourFlangeEditTypeColumn;
    } else if (!isBase || isMetOtherwise) {
      // Met in a second column, the flange is looked at again: a plate in column 0 first gives
      // editing by columns, and one in column 2 then turns it to none if the angle leans the
      // walls. Met only at its base, the flange stays undecided.
      const bool isAcross = !isBase && plateColumns.at(flange).size() > 1;
      type = byColumns(!isMetOtherwise && !(isAcross && acting.relation && LeansWalls(*acting.relation, *flange)));
    }
  };
  for (const int entity : CollectMovingEntities(object)) {
    if (const std::vector<FlangePosition>* const tops = manager_.GetContourFlangeStructure(entity)) {
      // An entity in the structure of a flange excludes that flange from editing, and nothing else
      // about the entity is considered.
      for (const FlangePosition& position : *tops) edit.types[position.flange] = QOR::ContourFlangeEditTypeNone;
      continue;
    }
    for (ContourFlange* const flange : FindFlangesMovedAtTop(entity)) {
      edit.types[flange] = QOR::ContourFlangeEditTypeNone;
    }
    const int plate = GetMovingPlate(entity);
    // Zero means that the entity has no plate that could move.
    if (!plate) continue;
    acting.plates.insert(plate);
    const auto bases = manager_.GetBasePlateForColumnsMap().find(plate);
    if (bases != manager_.GetBasePlateForColumnsMap().end()) {
      for (const auto& [flange, column] : bases->second) {
        baseColumns[flange].insert(column);
        decide(flange, true);
      }
    }
    const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate);
    if (!positions) continue;
    for (const auto& [flange, column, row] : *positions) {
      plateColumns[flange].insert(column);
      decide(flange, false);
    }
  }
  for (const auto& [flange, columns] : plateColumns) edit.columns[flange].insert(columns.begin(), columns.end());
  for (const auto& [flange, columns] : baseColumns) {
    // Columns met only through a single base plate are not recorded, as that plate does not single
    // out a column.
    if (!flange->IsSingleBasePlateContourFlange()) edit.columns[flange].insert(columns.begin(), columns.end());
  }
  // Appended after its plates are collected, and in the slot that the entries in touching already
  // name.
  edit.objects.push_back(std::move(acting));
}

// A side of its plate can be fixed instead.
bool ConnectedFlanges::HasFixedEnd(const Relation& relation) const {
  const auto isFixed = [this](int entity) {
    return manager_.HasUnrelaxedRelationOfType(entity, QOR::RelationTypeFixed);
  };
  // Only the first two references are ends; the minimum keeps the loop within a relation that has
  // fewer.
  return std::ranges::any_of(std::views::iota(0, std::min(relation.GetNumReferences(), 2)), [&](int end) {
    const int entity = relation.GetReference(end)->GetEntityTag(), plate = GetMovingPlate(entity);
    return isFixed(entity) ||
           (plate && std::ranges::any_of(KYMUtils::AskPlateLayerFaces(manager_.GetVersion(), plate), isFixed));
  });
}

// Between two columns, of which one is fixed. Its rows would move alike in both, and only the whole other one can
// leave.
ConnectedFlanges::FlangeSet ConnectedFlanges::FindFlangesHeldAcross(const Relation& relation) const {
  FlangeSet flanges;
  // With both ends free there is nothing to hold one column against the other.
  if (!HasFixedEnd(relation)) return flanges;
  const std::vector<FlangePosition>* positions[2] = {};
  for (int end = 0; end < std::min(relation.GetNumReferences(), 2); ++end) {
    const int plate = GetMovingPlate(relation.GetReference(end)->GetEntityTag());
    positions[end] = manager_.GetContourFlangePlatePositionsOfPlate(plate);
  }
  if (!positions[0] || !positions[1]) return flanges;
  for (const auto& [flange, column, row] : *positions[0]) {
    for (const FlangePosition& other : *positions[1]) {
      // The ends must lie in one row of one flange but in different columns: column 1, row 0 and
      // column 3, row 0 qualify, column 3, row 1 does not.
      if (other.flange == flange && other.row == row && other.column != column) flanges.insert(flange);
    }
  }
  return flanges;
}

// An angle that walls change by leaning, and not by turning on their base.
bool ConnectedFlanges::LeansWalls(const Relation& relation, const ContourFlange& flange) const {
  if (relation.GetRelationType() != QOR::RelationTypeAngle) return false;
  GeometryDefinition ends[2];
  // Needs two references. The caller sees to that, since a relation with fewer yields no moving
  // entities and is never asked.
  for (int end = 0; end < 2; ++end) {
    const int entity = relation.GetReference(end)->GetEntityTag();
    if (kernel_.EntityGetGeometryDefinition(entity, ends[end]) != EntityClass::Plane) return false;
  }
  // Parallel planes have no common line, so they are ruled out first. With the flange normal (0,
  // 0, 1), planes with the axes (0, 1, 0) and (0, 0, 1) share the x direction and lean; the axes
  // (1, 0, 0) and (0, 1, 0) share z, which is turning on the base.
  return !AreDirsParallel(ends[0].axis, ends[1].axis) &&
         AreDirsPerpendicular(GetNormalDir(ends[0].axis, ends[1].axis), RelationEdit::GetNormal(flange));
}

// Along which the relation is measured, when that cannot turn.
std::optional<Dir> ConnectedFlanges::GetFixedDirection(const Relation& relation) const {
  const QOR::RelationType type = relation.GetRelationType();
  const bool hasDirection = type == QOR::RelationTypeDirectedDistance || type == QOR::RelationTypePlanarAngle ||
                            type == QOR::RelationTypeSymmetric;
  // The direction is the third reference, after the two ends, so without it there is none.
  if (!hasDirection || relation.GetNumReferences() < 3) return std::nullopt;
  const ReferenceBase* const along = relation.GetReference(2);
  GeometryDefinition shape;
  // Unless a fixed relation holds the direction, it could turn during the solve, and the flange
  // could not be judged by it.
  if (along->CollectRelationsOfType(QOR::RelationTypeFixed).empty() ||
      kernel_.EntityGetGeometryDefinition(along->GetEntityTag(), shape) == EntityClass::None) {
    return std::nullopt;
  }
  return shape.axis;
}

// Across planes, and from line to line. What turns has none while both ends are free: the one that stands on the other
// leans by itself.
std::vector<Dir> ConnectedFlanges::GetOwnDirections(const Relation& relation) const {
  std::vector<Dir> directions;
  const bool isTurning =
      IsOneOf(relation.GetRelationType(), {QOR::RelationTypeAngle, QOR::RelationTypePlanarAngle,
                                           QOR::RelationTypeParallel, QOR::RelationTypePerpendicular});
  // An empty list keeps the plane test from refusing the flange.
  if (isTurning && !HasFixedEnd(relation)) return directions;
  std::vector<GeometryDefinition> lines;
  for (int end = 0; end < std::min(relation.GetNumReferences(), 2); ++end) {
    GeometryDefinition shape;
    const EntityClass is = kernel_.EntityGetGeometryDefinition(relation.GetReference(end)->GetEntityTag(), shape);
    if (is == EntityClass::Plane) directions.push_back(shape.axis);
    if (is == EntityClass::Line) lines.push_back(shape);
  }
  if (relation.GetRelationType() != QOR::RelationTypeDistance || lines.size() < 2) return directions;
  Vec from, to;
  GetClosestPointsOfLines(lines[0].position, lines[0].axis, lines[1].position, lines[1].axis, &from, &to);
  // Lines that cross give a zero vector and no direction. A line along x through the origin and
  // one along y through (0, 0, 5) give (0, 0, 5), which excludes flanges with their normal along
  // z.
  if (!(to - from).IsZero()) directions.emplace_back(to - from);
  return directions;
}

// An edge or a corner takes along the top on which it lies, unless the flange moves in the plane of that, or has
// nothing but walls on one base, which move as a whole.
ConnectedFlanges::FlangeSet ConnectedFlanges::FindFlangesMovedAtTop(int edgeOrVertex) const {
  FlangeSet flanges;
  // Works from the faces around the edge or vertex, since only faces are looked up in the flange
  // structure. The caller sets each flange found to none.
  for (const int face : kernel_.EdgeOrVertexGetFaces(edgeOrVertex)) {
    const std::vector<FlangePosition>* const tops = manager_.GetContourFlangeStructure(face);
    if (!tops) continue;
    for (const FlangePosition& top : *tops) {
      const ContourFlange& flange = *top.flange;
      const bool isInPlane = kernel_.FaceIsPlanar(face) &&
                             AreDirsParallel(kernel_.FaceGetPlaneNormal(face), RelationEdit::GetNormal(flange));
      const bool isOfWalls = flange.IsSingleBasePlateContourFlange() && flange.GetNumRows() == 1;
      if (!isInPlane && !isOfWalls) flanges.insert(top.flange);
    }
  }
  return flanges;
}

int ConnectedFlanges::GetMovingPlate(int entity) const {
  if (kernel_.EntityIsFace(entity)) {
    // Of the faces of a plate only the layer faces stand for it; another face gives 0, as does an
    // entity that is no face, edge or vertex.
    return BaseOf(interaction_).Model()->FaceIsLayerFace(entity) ? BaseOf(interaction_).Model()->FaceGetPlate(entity)
                                                                 : 0;
  }
  if (kernel_.EntityIsEdge(entity)) return KYMUtils::GetEdgePlate(manager_.GetVersion(), entity);
  return kernel_.EntityIsVertex(entity) ? KYMUtils::GetVertexPlate(manager_.GetVersion(), entity) : 0;
}

// No relation touches it: a flange that it meets may pass one on.
QOR::ContourFlangeEditType ConnectedFlanges::DetermineEditTypeOfUndecidedContourFlange(
    const RelationEdit& edit, const ContourFlange& flange) const {
  // Only walls of one row on a single base can take over an edit; other undecided flanges are not
  // edited.
  if (!flange.IsSingleBasePlateContourFlange() || flange.GetNumRows() != 1) return QOR::ContourFlangeEditTypeNone;
  bool isEdited = false;
  const auto [first, last] = manager_.GetIntersectingContourFlanges(flange);
  for (const auto& [other, column] : {first, last}) {
    // The neighbour must have recorded columns, be touched by an object with a direction, and have
    // ended as none itself. An entry in touching also guarantees that the direction read below is
    // set.
    if (!other || !edit.columns.contains(other) || !edit.touching.contains(other) ||
        edit.types.at(other) != QOR::ContourFlangeEditTypeNone) {
      continue;
    }
    for (const std::size_t index : edit.touching.at(other)) {
      const RelationEdit::Acting& object = edit.objects[index];
      const std::optional<int> from = FindColumnOfPlates(*other, object.plates);
      // The object reaches the neighbour only through a base, so there is no column to turn the
      // direction from.
      if (!from) continue;
      const Dir there(TurnBetweenColumns(*other, *from, column, *object.direction));
      // One object that acts out of the plane here is enough to refuse, even if earlier ones
      // agreed.
      if (!RelationEdit::ActsInPlane(object, flange, there)) return QOR::ContourFlangeEditTypeNone;
      isEdited = true;
    }
  }
  return isEdited ? QOR::ContourFlangeEditTypeColumn : QOR::ContourFlangeEditTypeNone;
}

std::optional<int> ConnectedFlanges::FindColumnOfPlates(const ContourFlange& flange,
                                                        const std::set<int>& plates) const {
  for (const int plate : plates) {
    const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate);
    if (!positions) continue;
    const auto found = std::ranges::find(*positions, &flange, &FlangePosition::flange);
    // The first plate with a place in the flange decides, and of several places its first one.
    if (found != positions->end()) return found->column;
  }
  return std::nullopt;
}

}  // namespace VOVERAD019
