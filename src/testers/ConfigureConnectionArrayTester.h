/*
 * Gives tests a look at what a ConfigureConnectionArray stores: its owned connections, those of
 * pattern positions and those of contour flanges.
 */
#pragma once

#include <vector>

#include "configure/ConfigureConnectionArray.h"

namespace VOVERAD019 {

class ConfigureConnectionArrayTester {
 public:
  static const auto& TestGetNewConfigureConnectionsInternalVector(const ConfigureConnectionArray& connections) {
    return connections.owned_;
  }
  static const auto& TestGetPatternConfigureConnections(const ConfigureConnectionArray& connections) {
    return connections.connectionsOfPatternPositions_;
  }
  static std::vector<ConfigureConnection*> TestGetContourFlangeConfigureConnections(
      const ConfigureConnectionArray& connections) {
    std::vector<ConfigureConnection*> found;
    for (const auto& [object, connection] : connections.connectionsOfObjects_) {
      // The type is the first part of the key; a connection stored under two such objects is
      // listed twice.
      if (object.first == ConfigureConnectionTypeContourFlangeMasterDependency) found.push_back(connection);
    }
    return found;
  }
};

}  // namespace VOVERAD019
