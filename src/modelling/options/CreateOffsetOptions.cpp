#include "modelling/options/CreateOffsetOptions.h"

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

bool CreateOffsetSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIOEntityTagArray("ReblendFace", reblendFaces) && io.DoIOEntityTagArray("RechamferFace", rechamferFaces) &&
         io.DoIOIntegerList("Alignment", alignments);
}

int CreateOffsetSettings::Compare(const CreateOffsetSettings& other, int) const {
  if (const int difference = CompareEntityTagArrays(reblendFaces, other.reblendFaces, true)) return difference;
  if (const int difference = CompareEntityTagArrays(rechamferFaces, other.rechamferFaces, true)) return difference;
  return CompareIntArray(alignments, other.alignments, true);
}

void CreateOffsetOptions::SetReblendFaces(const std::vector<int>& faces) {
  ChangeSettings().reblendFaces = faces;
  BaseOf(GetInteraction())->EntitiesSeen(faces);
}

void CreateOffsetOptions::SetRechamferFaces(const std::vector<int>& faces) {
  ChangeSettings().rechamferFaces = faces;
  BaseOf(GetInteraction())->EntitiesSeen(faces);
}

}  // namespace VOVERAD019
