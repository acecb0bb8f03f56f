#include "modelling/options/EditChamfersOptions.h"

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {

bool EditChamfersSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("maintainShell", maintainShell, true) && io.DoIOEntityTagArray("ReblendFace", reblendFaces) &&
         io.DoIOEntityTagArray("RechamferFace", rechamferFaces);
}

int EditChamfersSettings::Compare(const EditChamfersSettings& other, int mode) const {
  if (mode != TaggedEntity::CompareTypeAndId) return 0;
  return maintainShell != other.maintainShell || CompareEntityTagArrays(reblendFaces, other.reblendFaces, true) ||
         CompareEntityTagArrays(rechamferFaces, other.rechamferFaces, true);
}

}  // namespace VOVERAD019
