// How a relation that is made or driven edits flanges.

#include <algorithm>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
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

// A relation with a direction edits only the flanges in whose plane it acts.
struct ConnectedFlanges::RelationEdit {
  struct Acting {
    const Relation* relation = nullptr;
    std::optional<Dir> direction;
    std::set<int> plates;
  };

  std::map<const ContourFlange*, std::optional<QOR::ContourFlangeEditType>> types;  // none: not decided yet
  std::vector<Acting> objects;
  std::map<const ContourFlange*, std::vector<std::size_t>> touching;  // objects with a direction
  ColumnsByFlange columns;

  static bool ActsInPlane(const Acting& object, const ContourFlange& flange, const Dir& direction) {
    Vec position;
    Dir normal;
    flange.CalculateContourFlangePlane(position, normal);
    return object.relation->GetRelationType() == QOR::RelationTypePlanarAngle ? AreDirsParallel(direction, normal)
                                                                              : AreDirsPerpendicular(direction, normal);
  }
};

void ConnectedFlanges::DetermineContourFlangeEditTypes() {
  RelationEdit edit;
  for (const ContourFlange* const flange : BaseOf(interaction_).GetContourFlanges()) edit.types[flange];

  const OperationsManager& operations = *manager_.GetOperationsManager();
  const OperationsManager::Relations changed = operations.GetRelationsToChange();
  std::set<Object*, TaggedEntityPtrLessThan> objects(changed.begin(), changed.end());
  if (changed.empty()) {
    for (Relation* const relation : operations.GetRelationsAdded()) objects.insert(relation);
    for (EquivalenceClass* const members : operations.GetEquivalenceClasses()) objects.insert(members);
  }
  if (changed.size() < 2) {
    for (Object* const object : objects) DetermineEditsByObject(edit, *object);
  }

  ColumnsByFlange moved;
  for (ContourFlange* const flange : BaseOf(interaction_).GetContourFlanges()) {
    const std::optional<QOR::ContourFlangeEditType>& decided = edit.types[flange];
    const QOR::ContourFlangeEditType type =
        decided ? *decided : DetermineEditTypeOfUndecidedContourFlange(edit, *flange);
    edit.types[flange] = type;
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
  if (!relation || relation->GetNumReferences() < 2) return entities;
  for (int end = 0; end < 2; ++end) {
    ReferenceBase* const reference = relation->GetReference(end);
    if (const Relation::EndData* const data = relation->GetEndData(reference)) {
      for (const auto& [support, behaviour] : data->supports) {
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
  std::map<ContourFlange*, std::set<int>, TaggedEntityPtrLessThan> plateColumns, baseColumns;

  const auto decide = [&](ContourFlange* flange, bool isBase) {
    if (acting.direction) edit.touching[flange].push_back(edit.objects.size());
    std::optional<QOR::ContourFlangeEditType>& type = edit.types[flange];
    if (type == QOR::ContourFlangeEditTypeNone) return;
    const bool isOutOfPlane = acting.direction && !RelationEdit::ActsInPlane(acting, *flange, *acting.direction);
    const bool isMetOtherwise = (isBase ? plateColumns : baseColumns).contains(flange);
    const auto byColumns = [](bool isIt) {
      return isIt ? QOR::ContourFlangeEditTypeColumn : QOR::ContourFlangeEditTypeNone;
    };
    if (isOutOfPlane) {
      type = QOR::ContourFlangeEditTypeNone;
    } else if (!flange->IsSingleBasePlateContourFlange()) {
      type = byColumns((isBase || flange->GetNumRows() == 1) && !isMetOtherwise);
    } else if (flange->GetNumRows() > 1) {
      type = QOR::ContourFlangeEditTypeNone;
    } else if (acting.direction) {
      type = QOR::ContourFlangeEditTypeColumn;
    } else if (!isBase || isMetOtherwise) {
      type = byColumns(!isMetOtherwise);
    }
  };
  for (const int entity : CollectMovingEntities(object)) {
    if (const std::vector<FlangePosition>* const tops = manager_.GetContourFlangeStructure(entity)) {
      for (const FlangePosition& position : *tops) edit.types[position.flange] = QOR::ContourFlangeEditTypeNone;
      continue;
    }
    const int plate = GetMovingPlate(entity);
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
    if (!flange->IsSingleBasePlateContourFlange()) edit.columns[flange].insert(columns.begin(), columns.end());
  }
  edit.objects.push_back(std::move(acting));
}

// Along which the relation is measured, when that cannot turn.
std::optional<Dir> ConnectedFlanges::GetFixedDirection(const Relation& relation) const {
  const QOR::RelationType type = relation.GetRelationType();
  const bool hasDirection = type == QOR::RelationTypeDirectedDistance || type == QOR::RelationTypePlanarAngle ||
                            type == QOR::RelationTypeSymmetric;
  if (!hasDirection || relation.GetNumReferences() < 3) return std::nullopt;
  const ReferenceBase* const along = relation.GetReference(2);
  GeometryDefinition shape;
  if (along->CollectRelationsOfType(QOR::RelationTypeFixed).empty() ||
      kernel_.EntityGetGeometryDefinition(along->GetEntityTag(), shape) == EntityClass::None) {
    return std::nullopt;
  }
  return shape.axis;
}

int ConnectedFlanges::GetMovingPlate(int entity) const {
  if (kernel_.EntityIsFace(entity)) {
    return BaseOf(interaction_).Model()->FaceIsLayerFace(entity) ? BaseOf(interaction_).Model()->FaceGetPlate(entity)
                                                                 : 0;
  }
  if (kernel_.EntityIsEdge(entity)) return KYMUtils::GetEdgePlate(manager_.GetVersion(), entity);
  return kernel_.EntityIsVertex(entity) ? KYMUtils::GetVertexPlate(manager_.GetVersion(), entity) : 0;
}

// No relation touches it: a flange that it meets may pass one on.
QOR::ContourFlangeEditType ConnectedFlanges::DetermineEditTypeOfUndecidedContourFlange(
    const RelationEdit& edit, const ContourFlange& flange) const {
  if (!flange.IsSingleBasePlateContourFlange() || flange.GetNumRows() != 1) return QOR::ContourFlangeEditTypeNone;
  bool isEdited = false;
  const auto [first, last] = manager_.GetIntersectingContourFlanges(flange);
  for (const auto& [other, column] : {first, last}) {
    if (!other || !edit.columns.contains(other) || !edit.touching.contains(other) ||
        edit.types.at(other) != QOR::ContourFlangeEditTypeNone) {
      continue;
    }
    for (const std::size_t index : edit.touching.at(other)) {
      const RelationEdit::Acting& object = edit.objects[index];
      const std::optional<int> from = FindColumnOfPlates(*other, object.plates);
      if (!from) continue;
      const Dir there(TurnBetweenColumns(*other, *from, column, *object.direction));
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
    if (found != positions->end()) return found->column;
  }
  return std::nullopt;
}

}  // namespace VOVERAD019
