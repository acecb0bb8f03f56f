#pragma once

namespace VOVERAD019 {

class GNode;

// Records the geometries that a configure would reach, without the library.
class ConfigureEmulationRecord {
 public:
  virtual ~ConfigureEmulationRecord() = default;

  // Each node once, in the order of coming. Nothing without an emulation at work.
  void AddNode(GNode* node);
};

}  // namespace VOVERAD019
