#include "modelling/options/CreateWireBodiesOptions.h"

#include <algorithm>

#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {
namespace {

// Curves need not be in a body.
bool DoIOEnds(SnapshotXMLIO& io, const char* name, std::vector<CurveEnd>& ends) {
  const SnapshotXMLElementScope list(io, name);
  if (!list) return false;
  if (io.IsReading()) ends.assign(io.GetChildElementCount("End"), {});
  return std::ranges::all_of(ends, [&io](CurveEnd& end) {
    const SnapshotXMLElementScope element(io, "End");
    return element && io.DoIOEntityTag(end.curve, nullptr, true) && io.DoIO("endIndex", end.end);
  });
}

}  // namespace

bool CreateWireBodiesSettings::DoIO(SnapshotXMLIO& io) {
  return DoIOEnds(io, "ConnectedEnds1", connectedEnds[0]) && DoIOEnds(io, "ConnectedEnds2", connectedEnds[1]);
}

// The ends themselves do not count.
int CreateWireBodiesSettings::Compare(const CreateWireBodiesSettings& other, int) const {
  for (int i : {0, 1}) {
    const int difference = static_cast<int>(connectedEnds[i].size()) - static_cast<int>(other.connectedEnds[i].size());
    if (difference) return difference;
  }
  return 0;
}

std::map<CurveEnd, std::vector<CurveEnd>> CreateWireBodiesOptions::GetConnectedEndMap() const {
  std::map<CurveEnd, std::vector<CurveEnd>> connections;
  const auto& [firsts, seconds] = GetSettings().connectedEnds;
  for (std::size_t i = 0; i < std::min(firsts.size(), seconds.size()); ++i) {
    connections[firsts[i]].push_back(seconds[i]);
    if (firsts[i] != seconds[i]) connections[seconds[i]].push_back(firsts[i]);
  }
  return connections;
}

}  // namespace VOVERAD019
