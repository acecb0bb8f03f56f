#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace VOVERAD019 {

// The settings of the kernel session that decide what comes out of a model. Snapshots carry them.
struct BrentaSessionInfo {
  virtual ~BrentaSessionInfo();

  // False, and the defaults stay, when the kernel does not answer.
  bool ReadFromSession();
  // For the rest of the process. What the kernel refuses stays as it is.
  void ApplyToSession() const;

  // Tokens with the names that files use.
  using Names = std::vector<std::pair<int, std::string>>;
  static const Names& ThreadFormatNames();
  static const Names& SoftwareOptionNames();

  int threadFormat;
  int threads = 1;
  bool onSingleProcessor = false;
  bool generalTopology = false;
  bool checkArguments = true;
  bool sweptSpunSurfaces = false;
  bool checkSelfIntersection = true;
  bool isValid = false;  // was read from the session
  double precision = 0;
  double anglePrecision = 0;
  std::map<int, int> softwareOptions;  // values by token; each selects an older algorithm

 protected:
  BrentaSessionInfo();
};

}  // namespace VOVERAD019
