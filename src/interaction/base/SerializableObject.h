#pragma once

#include "interaction/base/Object.h"

namespace VOVERAD019 {

class SnapshotXMLIO;

// An object that writes itself into snapshots and reads itself from them.
class SerializableObject : public Object {
 public:
  ~SerializableObject() override;

  // Writes to or reads from the present element. Classes call this one first and stop when it fails.
  virtual bool DoIO(SnapshotXMLIO& io);

 protected:
  SerializableObject(Interaction* interaction, QOR::ObjectType type);

  // For objects whose element holds no notes of the application.
  bool DoIOIdOnly(SnapshotXMLIO& io);
};

}  // namespace VOVERAD019
