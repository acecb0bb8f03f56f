#include "modelling/options/PlainOptions.h"

#include "common/Comparison.h"
#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {

bool ExpandConstructionBodiesSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("KeepDisconnected", keepDisconnected, true);
}

bool DeleteProfileEdgesSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIOEnum("healAction", healAction) && io.DoIO("includeDependentBlends", includeDependentBlends, true);
}

int DeleteProfileEdgesSettings::Compare(const DeleteProfileEdgesSettings& other, int) const {
  const int difference = CompareNumbers(other.healAction, healAction);
  return difference ? difference : other.includeDependentBlends - includeDependentBlends;
}

bool PasteSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIOEnum("pasteType", type) && io.DoIO("pasteReblend", reblend, true);
}

int PasteSettings::Compare(const PasteSettings& other, int) const {
  const int difference = CompareNumbers(type, other.type);
  return difference ? difference : reblend - other.reblend;
}

}  // namespace VOVERAD019
