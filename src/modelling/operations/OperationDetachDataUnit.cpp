/*
 * Keeps groups of edges together with a lookup of links derived from them, and moves the groups to
 * and from the host's arrays and the snapshot XML.
 */
#include "modelling/operations/OperationDetachDataUnit.h"

#include "diagnostics/SnapshotXMLIO.h"
#include "host/Operations.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {

OperationDetachDataUnit::OperationDetachDataUnit(const QOR::OperationDetachData& data) {
  SetSelectionEdgeData(FromHost(data.GetSelectionEdgeData()));
}

// Rebuilds the links, so groups_ must not be changed elsewhere. Group {5, 7, 9} links 5 with 7 and
// 9, and each of those with 5, but not 7 with 9.
void OperationDetachDataUnit::SetSelectionEdgeData(const EdgeGroups& groups) {
  groups_ = groups;
  links_.clear();
  for (const std::vector<int>& group : groups_) {
    for (std::size_t i = 1; i < group.size(); ++i) {
      links_[group[0]].push_back(group[i]);
      links_[group[i]].push_back(group[0]);
    }
  }
}

bool OperationDetachDataUnit::GetLinkedEntities(int edge, std::vector<int>& linked) const {
  const auto found = links_.find(edge);
  linked = found == links_.end() ? std::vector<int>() : found->second;
  return !linked.empty();
}

void OperationDetachDataUnit::CopyToHost(QOR::OperationDetachData& data) const {
  QOR::Array<QOR::Array<int>> groups;
  ToHost(groups_, &groups);
  data.SetSelectionEdgeData(groups);
}

bool OperationDetachDataUnit::DoIO(SnapshotXMLIO& io) {
  if (!io.IsReading() && groups_.empty()) return true;
  const SnapshotXMLElementScope element(io, "OperationDetachData");
  // When reading, a missing element is no error and the present groups stay.
  if (!element) return io.IsReading();
  const SnapshotXMLElementScope edges(io, "SelectionEdgeData");
  // Works on a copy, so a failed read changes neither groups nor links.
  EdgeGroups groups = groups_;
  if (!edges || !io.DoIOEntityTagArrayArray("EntityArray", "Entity", groups, true)) return false;
  if (io.IsReading()) SetSelectionEdgeData(groups);
  return true;
}

}  // namespace VOVERAD019
