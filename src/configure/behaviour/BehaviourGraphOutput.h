#pragma once

#include <string>

namespace VOVERAD019 {

class BehaviourGraph;

// For whoever looks for a fault: writes the graph as it stands into a file that graph viewers read (GML), in the
// directory for temporary files. The files of one process are numbered.
class BehaviourGraphOutput {
 public:
  // False, and nothing written, when there is no such file to be had.
  static bool OutputGraph(const BehaviourGraph& graph, const std::string& name);
};

}  // namespace VOVERAD019
