// Rules in snapshots.

#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Reference.h"
#include "relations/Rule.h"

namespace VOVERAD019 {

bool Rule::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Rule");
  return element && SerializableObject::DoIO(io) && DoIOFields(GetInteraction(), io);
}

// The interaction comes from outside because a copy made for a find has none of its own. Of the
// base data only the id is read or written.
bool Rule::DoIONonPersistent(Interaction* interaction, SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Rule");
  return element && DoIOIdOnly(io) && DoIOFields(interaction, io);
}

bool Rule::DoIOFields(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.DoIOEnum("type", fields_.type) || !io.DoIOEnum("state", fields_.state) || !DoIOReferences(interaction, io)) {
    return false;
  }
  // A zero direction is not written. On reading, what the writer left out is not known yet, so all
  // three coordinates are asked for.
  const bool hasDirection = io.IsReading() || !fields_.direction.IsZero();
  return (!hasDirection || (io.DoIO("xDir", fields_.direction.x) && io.DoIO("yDir", fields_.direction.y) &&
                            io.DoIO("zDir", fields_.direction.z))) &&
         io.DoIO("wasFound", fields_.isFound) && io.DoIO("wasApplied", fields_.isApplied) &&
         io.DoIO("appDefined", fields_.isApplicationDefined) && io.DoIO("lateRule", fields_.isLate);
}

bool Rule::DoIOReferences(Interaction* interaction, SnapshotXMLIO& io) {
  // Older files have one reference, without an element of its own.
  if (io.IsReading() && io.GetChildElementCount("RulRef") == 0) {
    Reference* only = nullptr;
    if (!io.DoIOReferencePointer(interaction, "referenceRef", only)) return false;
    // No subtype is stored here, so the reference counts as boundary. A null pointer leaves the
    // list empty and is no error.
    if (only) fields_.references.push_back(only);
    return true;
  }
  return io.DoIOList("RulRef", fields_.references, [&](ReferenceBase*& reference) {
    // Unlike the single older reference, a null one here is an error and ends the list.
    if (!io.DoIOReferencePointer(interaction, "referenceRef", reference) || !reference) {
      io.SetError(GetId(), SnapshotXMLErrorCode::MissingReference);
      return false;
    }
    QOR::ReferenceSubtype subtype = GetSubtype(reference);
    const bool isDone = io.DoIOEnum("subType", subtype);
    // A missing entry already means the boundary, so only other subtypes get one.
    if (subtype != QOR::ReferenceSubtypeBoundary) fields_.subtypes[reference] = subtype;
    return isDone;
  });
}

Rule* Rule::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new Rule(interaction, {}), io) : nullptr;
}

Rule* Rule::CreateNonPersistentFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.IsReading()) return nullptr;
  auto* const copy = new Rule(nullptr, {});
  if (copy->DoIONonPersistent(interaction, io)) return copy;
  // A copy that was read only in part is given up here, so callers get a whole rule or null.
  copy->Release();
  return nullptr;
}

}  // namespace VOVERAD019
