/*
 * Reads or writes an options object as one XML element, the common state before the settings, and
 * stops at the first step that fails.
 */
#include "interaction/base/OptionsObject.h"

#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

OptionsObjectBase::~OptionsObjectBase() = default;

bool OptionsObjectBase::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, GetElementName());
  return element && SerializableObject::DoIO(io) && DoIOSettings(io);
}

bool OptionsObjectBase::Read(SnapshotXMLIO& io) { return ReadNewObject(this, io); }

void OptionsObjectBase::FollowUpdates() {
  if (GetInteraction()) BaseOf(GetInteraction())->RegisterOptionsObject(this);
}

}  // namespace VOVERAD019
