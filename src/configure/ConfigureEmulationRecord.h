#pragma once

namespace VOVERAD019 {

// Records the geometries that a configure would reach, without the library.
class ConfigureEmulationRecord {
 public:
  virtual ~ConfigureEmulationRecord() = default;
};

}  // namespace VOVERAD019
