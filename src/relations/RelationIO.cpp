/*
 * Writes relations to a snapshot and reads them back with one set of calls for both directions. A
 * helper works through the parts of the element on fields handed to it, and the calls are chained
 * so that the first failure ends the rest. The persistent form works on a copy of the fields and
 * takes it over once all has been read. The other form works on the relation's own fields, and
 * when reading its creator releases the new relation on failure. The two forms differ in the order
 * of their parts and in one attribute name.
 */
#include <algorithm>

#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

// Relations in snapshots.

namespace VOVERAD019 {

// The parts of the element, each a call that writes the fields or fills them. Links are made when all is read.
class Relation::Stored {
 public:
  // The helper keeps references into the fields and their details, so the fields must outlive it
  // and their details must not be replaced while it is in use.
  Stored(SnapshotXMLIO& io, Interaction* interaction, int id, Fields& fields)
      : io_(io), interaction_(interaction), id_(id), fields_(fields), details_(fields.details.Edit()) {}

  bool DoIOReferences() {
    return io_.DoIOList("RelRef", fields_.references, [this](ReferenceBase*& reference) {
      // The reference comes first because it is the key for the two values after it. A key that is
      // missing gets the boundary subtype and a true sense, in writing too, while values already
      // there are kept.
      return DoIOReference(reference) &&
             io_.DoIOEnum("subType",
                          details_.subtypes.try_emplace(reference, QOR::RelationSubtypeBoundary).first->second) &&
             io_.DoIO("referenceSense", details_.senses.try_emplace(reference, true).first->second, true);
    });
  }

  bool DoIOEnds() {
    return DoIOMap("EndData", details_.endData, [this](EndData& end) {
      return io_.DoIOObjects(interaction_, "BindingObject", "objectRef", end.bindingObjects) &&
             io_.DoIOList("SupportingBehaviour", end.supports, [this](auto& support) {
               return DoIOReference(support.first) && io_.DoIOEnum("behaviour", support.second);
             });
    });
  }

  // Directed distances have one when the host has said so.
  bool DoIOAlignment() {
    if (fields_.type == QOR::RelationTypeOffset) return io_.DoIOEnum("alignmentType", fields_.alignment);
    // In writing, a directed distance with the current alignment leaves the attribute out. Reading
    // cannot know that beforehand, so it asks each time and must accept that nothing is there.
    const bool isSaid = io_.IsReading() || fields_.alignment != QOR::AlignmentTypeCurrent;
    return fields_.type != QOR::RelationTypeDirectedDistance || !isSaid ||
           io_.DoIOEnumOrKeep("alignmentType", fields_.alignment);
  }

  bool DoIOHelpData() {
    return DoIOMap("ReferenceHelpData", details_.helpData, [this](HelpData& help) {
      io_.DoIOEnum("ReferenceHelpDataType", help.type);
      io_.DoIORealArray("ReferenceHelpDataValueArray", "ReferenceHelpDataValue", "element", help.values);
      // The pointer call takes the derived type, so the help point goes through a local and is put
      // back afterwards. Null stays null and is no error here, unlike the reference that serves as
      // key.
      auto* point = dynamic_cast<Reference*>(help.helpPoint);
      const bool isDone = io_.DoIOReferencePointer(interaction_, "HelpPointReference", point);
      help.helpPoint = point;
      return isDone;
    });
  }

  bool DoIOHalfSpaces() {
    return DoIOMap("ReferenceHalfSpace", details_.halfSpaces,
                   [this](QOR::ReferenceHalfSpaceType& halfSpace) { return io_.DoIOEnum("halfSpace", halfSpace); });
  }

  bool DoIOOffsetLoopEdges() {
    return io_.DoIOList("ReferencePair", details_.offsetLoopEdges, [this](std::vector<Reference*>& edges) {
      // Reading makes room for three edges first, so that each name has a slot to fill. With two
      // edges stored the third slot stays null and is erased below, which leaves a list of two.
      if (io_.IsReading()) edges.resize(std::size(kEdgeNames));
      for (std::size_t i = 0; i < std::min(edges.size(), std::size(kEdgeNames)); ++i) {
        if (!io_.DoIOReferencePointer(interaction_, kEdgeNames[i], edges[i])) return false;
      }
      std::erase(edges, nullptr);
      return true;
    });
  }

  // The attribute name is a parameter because the two forms of the element use different ones.
  bool DoIOBoundaryReferences(const char* attribute) {
    return DoIOMap("ReferenceBoundaryReferences", details_.boundaryReferences, [&](std::vector<Reference*>& boundary) {
      return io_.DoIOObjects(interaction_, "BoundaryReferences", attribute, boundary);
    });
  }

  // They belong together, so that one which nobody could find again takes all along.
  bool DoIOImplicitVertices() {
    const auto isLost = [this](const RefDefPair& pair) { return !pair.instance && !io_.CanNameEntity(pair.entity); };
    const auto hasLost = [&](const auto& entry) { return std::ranges::any_of(entry.second, isLost); };
    // Leaving the vertices out counts as success, so the parts that follow are still written. A
    // pair with an instance is not held to be lost, whatever its entity.
    if (!io_.IsReading() && std::ranges::any_of(details_.implicitSymmetricVertices, hasLost)) return true;
    return DoIOMap("ImplicitRelationEntities", details_.implicitSymmetricVertices, [this](RefDefPairs& vertices) {
      return io_.DoIORefDefPairArray(interaction_, "ImplicitEntityArray", "RefDefPair", vertices);
    });
  }

 private:
  static constexpr const char* kEdgeNames[] = {"ref1", "ref2", "ref3"};

  // The one gate for references that must exist: a null one is a failure even if the pointer call
  // succeeded, and the error is recorded under the relation's id. So null never becomes a key in
  // the maps.
  bool DoIOReference(ReferenceBase*& reference) {
    const bool isDone = io_.DoIOReferencePointer(interaction_, "referenceRef", reference) && reference;
    if (!isDone) io_.SetError(id_, SnapshotXMLErrorCode::MissingReference);
    return isDone;
  }

  template <class Value, class Item>
  bool DoIOMap(const char* name, ByReference<Value>& map, const Item& doItem) {
    // Keys inside a map cannot be changed in place, so the entries pass through a list of pairs.
    // In writing the list is dropped; in reading it replaces the map after every entry has
    // succeeded.
    std::vector<std::pair<ReferenceBase*, Value>> entries(map.begin(), map.end());
    const bool isDone =
        io_.DoIOList(name, entries, [&](auto& entry) { return DoIOReference(entry.first) && doItem(entry.second); });
    if (isDone && io_.IsReading()) map = {entries.begin(), entries.end()};
    return isDone;
  }

  SnapshotXMLIO& io_;
  Interaction* const interaction_;
  const int id_;
  Fields& fields_;
  Details& details_;
};

bool Relation::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Relation");
  if (!element || !RelationBindableObject::DoIO(io)) return false;
  // A failed read leaves the relation's own fields untouched, though the base class has done its
  // part by then.
  Fields fields = fields_;
  Stored stored(io, GetInteraction(), GetId(), fields);
  const bool isDone = io.DoIOEnum("relationType", fields.type) && io.DoIO("relationValue", fields.value) &&
                      io.DoIO("valueConstrained", fields.isValueConstrained, true) && stored.DoIOReferences() &&
                      stored.DoIOEnds() && stored.DoIOAlignment() && stored.DoIOHelpData() && stored.DoIOHalfSpaces() &&
                      stored.DoIOOffsetLoopEdges() && stored.DoIOBoundaryReferences("boundaryRefID") &&
                      stored.DoIOImplicitVertices();
  if (isDone && io.IsReading()) fields_ = fields;
  return isDone;
}

// The copy that a find keeps has no interaction, and nothing knows it.
bool Relation::DoIONonPersistent(Interaction* interaction, SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Relation");
  if (!element || !RelationBindableObject::DoIO(io)) return false;
  // References are looked up in the interaction that was passed in, as the relation may have none
  // of its own.
  Stored stored(io, interaction, GetId(), fields_);
  std::vector<Relation*> boundTo = GetBoundRelations();
  const bool isDone = io.DoIOEnum("relationType", fields_.type) && io.DoIO("relationValue", fields_.value) &&
                      stored.DoIOReferences() && stored.DoIOEnds() &&
                      io.DoIOObjects(interaction, "BoundToObject", "objectRef", boundTo) && stored.DoIOAlignment() &&
                      stored.DoIOBoundaryReferences("refs") &&
                      io.DoIO("valueConstrained", fields_.isValueConstrained, true) && stored.DoIOHelpData() &&
                      stored.DoIOHalfSpaces() && stored.DoIOOffsetLoopEdges() && stored.DoIOImplicitVertices();
  // The bound relations are not among the fields, so they are gathered in a list and tied to this
  // relation one by one.
  for (Relation* const relation : boundTo) AddUsingObject(relation);
  return isDone;
}

Relation* Relation::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  // The fixed type and the value 0 are placeholders that reading overwrites.
  return io.IsReading() ? ReadNewObject(new Relation(interaction, QOR::RelationTypeFixed, 0.0), io) : nullptr;
}

Relation* Relation::CreateNonPersistentFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.IsReading()) return nullptr;
  // On success the caller receives the copy unreleased; on failure it is released here and null is
  // returned.
  auto* const copy = new Relation(nullptr, QOR::RelationTypeFixed, 0.0);
  if (copy->DoIONonPersistent(interaction, io)) return copy;
  copy->Release();
  return nullptr;
}

}  // namespace VOVERAD019
