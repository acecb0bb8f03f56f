/*
 * Moves an object's identifier and application notes to or from a snapshot with the same calls for
 * both directions: present values are gathered, handed to the snapshot, and set again only when
 * reading.
 */
#include "interaction/base/SerializableObject.h"

#include "common/StringHelpers.h"
#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {

SerializableObject::SerializableObject(Interaction* interaction, QOR::ObjectType type) : Object(interaction, type) {}

SerializableObject::~SerializableObject() = default;

bool SerializableObject::DoIOIdOnly(SnapshotXMLIO& io) {
  int id = GetId();
  const bool isDone = io.DoIOID(id, GetInteraction());
  if (io.IsReading()) SetId(id);
  return isDone;
}

bool SerializableObject::DoIO(SnapshotXMLIO& io) {
  if (!DoIOIdOnly(io)) return false;

  const char* const note = GetApplicationString();
  std::string text = note ? note : "";
  std::string properties;
  // Joined with single spaces, at which SplitString takes them apart again when reading.
  for (const int property : GetApplicationProperties()) {
    (properties += properties.empty() ? "" : " ") += QOR::EnumToName(QOR::ApplicationProperty(property));
  }
  io.DoIO("applicationString", text);
  io.DoIO("applicationProperties", properties);
  if (!io.IsReading()) return true;

  // A null note goes out as empty text, so neither a null nor an empty one is set on reading.
  if (!text.empty()) SetApplicationString(text.c_str());
  std::vector<std::string> names;
  SplitString(properties, " ", names, false);
  for (const std::string& name : names) {
    SetApplicationProperty(QOR::EnumFromName<QOR::ApplicationProperty>(name.c_str()));
  }
  return true;
}

}  // namespace VOVERAD019
