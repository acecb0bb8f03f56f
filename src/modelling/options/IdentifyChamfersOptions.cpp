#include "modelling/options/IdentifyChamfersOptions.h"

#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {

bool IdentifyChamfersSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("identifyLabelledChamfers", identifyLabelledChamfers, true) &&
         io.DoIO("identifyUnlabelledChamfers", identifyUnlabelledChamfers);
}

}  // namespace VOVERAD019
