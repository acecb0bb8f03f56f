#include "modelling/options/PlainOptions.h"

#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {

bool ExpandConstructionBodiesSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("KeepDisconnected", keepDisconnected, true);
}

}  // namespace VOVERAD019
