#include <algorithm>
#include <ranges>

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/patterns/Mirror.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "relations/Rule.h"

// What a find has made, in snapshots and comparisons.

namespace VOVERAD019 {

bool NonPersistentObjectManager::Compare(const NonPersistentObjectManager& other, int mode) const {
  if (!CompareObjectsAndReport(created_, other.created_, mode)) return false;
  if (foundLevels_.size() != other.foundLevels_.size()) return false;
  constexpr DifferenceTexts kTexts = {"Missing found object", "Found Object differs", "Extra found object"};
  return CompareObjectsAndReport(std::views::keys(foundLevels_), std::views::keys(other.foundLevels_), mode, kTexts);
}

bool NonPersistentObjectManager::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "NonPersistentObjectManager");
  return element ? DoIOContents(io) : io.IsReading();
}

// Where they cannot be read, all objects are taken as the host's own.
bool NonPersistentObjectManager::DoIOContents(SnapshotXMLIO& io) {
  const bool isDone = DoIOFoundObjects(io) && DoIOPreFindObjects(io);
  if (io.IsReading() && !isDone) Clear(false);
  return isDone;
}

namespace {

constexpr int kNotFound = -1;

bool CanBeFound(TaggedEntity* object, QOR::ObjectType type) {
  switch (type) {
    case QOR::ObjectTypeReference:  // of a rule that a configure has made
      return dynamic_cast<Reference*>(object);
    case QOR::ObjectTypeRelation:
      return dynamic_cast<Relation*>(object);
    case QOR::ObjectTypeEquivalenceClass:
      return dynamic_cast<EquivalenceClass*>(object);
    case QOR::ObjectTypeCoplaxisPlane:
      return dynamic_cast<CoplaxisPlane*>(object);
    case QOR::ObjectTypeVirtualVertex:
      return dynamic_cast<VirtualVertex*>(object);
    case QOR::ObjectTypeMirror:
      return dynamic_cast<Mirror*>(object);
    default:
      return false;
  }
}

// Of others a find changes nothing that a file would have to keep.
bool HasPreFindCopy(QOR::ObjectType type) {
  switch (type) {
    case QOR::ObjectTypeReference:
    case QOR::ObjectTypeEquivalenceClass:
    case QOR::ObjectTypeEquivalenceClassReference:
    case QOR::ObjectTypeRelation:
    case QOR::ObjectTypeRule:
    case QOR::ObjectTypeCoplaxisPlane:
      return true;
    default:
      return false;
  }
}

}  // namespace

bool NonPersistentObjectManager::DoIOFoundObjects(SnapshotXMLIO& io) {
  struct Row {
    int id = 0;
    QOR::ObjectType type = QOR::ObjectTypeUnknown;
    bool isCreated = false;
    int foundLevel = kNotFound;
  };
  std::vector<Row> rows;
  for (const auto& [object, level] : foundLevels_) {
    rows.push_back({object->GetId(), object->GetType(), IsCreated(object), level});
  }
  for (const TaggedEntity* const object : created_) {
    if (!IsFound(object)) rows.push_back({object->GetId(), object->GetType(), true, kNotFound});
  }
  if (io.IsReading()) rows.assign(io.GetChildElementCount("FoundObject"), {});

  for (Row& row : rows) {
    const SnapshotXMLElementScope element(io, "FoundObject");
    if (!element || !io.DoIO("objId", row.id) || !io.DoIOEnum("objType", row.type) ||
        !io.DoIO("isCreated", row.isCreated) || !io.DoIO("foundLevel", row.foundLevel)) {
      return false;
    }
    if (!io.IsReading()) continue;
    TaggedEntity* const object = io.Find<TaggedEntity>(interaction_, row.id);
    if (!CanBeFound(object, row.type)) return false;
    if (row.foundLevel >= 0) foundLevels_.Set({object, row.foundLevel});
    if (row.isCreated) created_.AddOnce(object);
  }
  return true;
}

bool NonPersistentObjectManager::DoIOPreFindCopy(SnapshotXMLIO& io, TaggedEntity* object, RollableReference& copy) {
  if (io.IsReading()) {
    switch (object->GetType()) {
      case QOR::ObjectTypeReference:
        copy.reset(Reference::CreateDetachedFromXML(interaction_, io));
        break;
      case QOR::ObjectTypeEquivalenceClass:
        copy = EquivalenceClass::CreatePreFindCopyFromXML(interaction_, io);
        break;
      case QOR::ObjectTypeEquivalenceClassReference:
        copy = EquivalenceClassReference::CreatePreFindCopyFromXML(interaction_, io);
        break;
      case QOR::ObjectTypeRelation:
        copy.reset(Relation::CreateNonPersistentFromXML(interaction_, io));
        break;
      case QOR::ObjectTypeRule:
        copy.reset(Rule::CreateNonPersistentFromXML(interaction_, io));
        break;
      case QOR::ObjectTypeCoplaxisPlane:
        copy.reset(CoplaxisPlane::CreateNonPersistentFromXML(interaction_, io));
        break;
      default:
        break;
    }
    return copy != nullptr;
  }
  if (auto* const reference = dynamic_cast<Reference*>(copy.get())) return reference->DoIODetached(interaction_, io);
  const auto write = [&]<class T>(T* known) { return known && known->DoIONonPersistent(interaction_, io); };
  const auto writeClass = [&]<class T>(T* known) { return known && known->DoIOPreFindCopy(interaction_, io); };
  return writeClass(dynamic_cast<EquivalenceClass*>(copy.get())) ||
         writeClass(dynamic_cast<EquivalenceClassReference*>(copy.get())) ||
         write(dynamic_cast<Relation*>(copy.get())) || write(dynamic_cast<Rule*>(copy.get())) ||
         write(dynamic_cast<CoplaxisPlane*>(copy.get()));
}

bool NonPersistentObjectManager::DoIOPreFindObjects(SnapshotXMLIO& io) {
  if (!io.IsReading()) {
    for (const auto& [key, copy] : copies_) {
      auto* const object = dynamic_cast<Object*>(key);
      if (!object) continue;
      const SnapshotXMLElementScope element(io, "PreFindObject");
      int id = object->GetId();
      QOR::ObjectType type = object->GetType();
      if (!element || !io.DoIO("objId", id) || !io.DoIOEnum("objType", type)) return false;
      RollableReference written = copy->Clone();
      if (HasPreFindCopy(type) && !DoIOPreFindCopy(io, object, written)) return false;
    }
    return true;
  }

  while (io.BeginElement("PreFindObject")) {
    int id = 0;
    QOR::ObjectType type = QOR::ObjectTypeUnknown;
    io.DoIO("objId", id);
    io.DoIOEnum("objType", type);
    TaggedEntity* const object = io.Find<TaggedEntity>(interaction_, id);
    RollableReference copy;
    const bool isKnown = object && object->GetType() == type && HasPreFindCopy(type);
    if (isKnown && DoIOPreFindCopy(io, object, copy)) StorePreFindCopy(object, std::move(copy));
    io.EndElement();
  }
  return true;
}

}  // namespace VOVERAD019
