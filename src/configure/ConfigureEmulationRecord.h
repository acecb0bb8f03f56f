#pragma once

#include <set>
#include <vector>

#include "solver/dimsys/DimSysEnums.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class GNode;

// Records the geometries that a configure would reach, without the library.
class ConfigureEmulationRecord {
 public:
  void AddNode(GNode* node);  // each node once, in the order of coming

  // Asks every node that can move for its supports, also the nodes that come by that.
  DimSysConfigureResult PropagateExhaustively();

 private:
  std::vector<GNode*> nodes_;
  std::set<GNode*, NodePtrLessThan> seen_;
};

}  // namespace VOVERAD019
