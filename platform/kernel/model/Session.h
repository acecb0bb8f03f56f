// What the kernel keeps for as long as the process works with it. Marks and rolls concern the model alone.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "kernel/bx_records.h"
#include "kernel/model/Definitions.h"
#include "kernel/model/Model.h"

namespace kernel {

// What the toolkit tells of its last change.
struct Report {
  struct Entry {
    int type = 0;  // BX_REPORT_record_s::Arrays or Lists
    int value = 0;
    std::vector<int> arrays[2];
    std::vector<std::vector<double>> wideLists;
    std::vector<std::vector<int>> lists[2];
  };
  std::string name;
  std::vector<Entry> entries;
};

struct Session {
  double precision = kLinear;
  double anglePrecision = kAngular;
  bool isRollbackOn = true;
  bool generalTopology = false;  // wires may branch and fall into pieces

  // Kept for those who ask, not acted upon.
  bool checkArguments = true, checkSelfIntersection = true, sweptAndSpunSurfaces = false;
  BX_SESSION_smp_o_s threads;
  std::map<int, int> softwareOptions;

  Definitions definitions;
  std::map<int, Report> reports;
  // The curves and surfaces that others are made from, for those who ask for them: the asked surface and which one.
  std::map<std::pair<int, int>, int> sources;
  int sourcePartition = 0;  // never rolled
  Model model;
};

// The one session, there at the first call.
Session& TheSession();
// A fresh one, for tests.
void RestartSession();

}  // namespace kernel
