#pragma once

#include "adaptors/kernel/BrentaSessionInfo.h"

namespace VOVERAD019 {

class SnapshotXMLIO;

// The settings of the running kernel session, for a snapshot. Reading them from one changes the session.
class XMLBrentaSessionInfo : public BrentaSessionInfo {
 public:
  XMLBrentaSessionInfo();
  ~XMLBrentaSessionInfo() override;

  // False without the element; the session then stays as it is.
  bool DoIO(SnapshotXMLIO& io);

 private:
  bool DoIOSMP(SnapshotXMLIO& io);
  bool DoIOSoftwareOptions(SnapshotXMLIO& io);
};

}  // namespace VOVERAD019
