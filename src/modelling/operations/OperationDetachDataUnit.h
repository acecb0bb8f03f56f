#pragma once

#include <map>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class SnapshotXMLIO;

// Which selected edges take which others along when they are detached. The first of each group is linked with all
// others of it.
class OperationDetachDataUnit {
 public:
  using EdgeGroups = std::vector<std::vector<int>>;

  OperationDetachDataUnit() = default;
  explicit OperationDetachDataUnit(const QOR::OperationDetachData& data);

  const EdgeGroups& GetSelectionEdgeData() const { return groups_; }
  void SetSelectionEdgeData(const EdgeGroups& groups);
  bool GetLinkedEntities(int edge, std::vector<int>& linked) const;
  void CopyToHost(QOR::OperationDetachData& data) const;
  bool DoIO(SnapshotXMLIO& io);

 private:
  EdgeGroups groups_;
  std::map<int, std::vector<int>> links_;  // follows from the groups
};

}  // namespace VOVERAD019
