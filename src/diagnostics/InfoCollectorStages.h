#pragma once

#include "diagnostics/InfoCollector.h"

namespace VOVERAD019 {

// What is timed, as a tree.
struct InfoCollectorStage {
  static constexpr int kTop = -1;

  int parent;
  const char* name;
};

const InfoCollectorStage& GetInfoCollectorStage(int stage);
bool IsStageOf(int stage, InfocollectorMainFunctions function);
bool IsStageCounted(int stage);

}  // namespace VOVERAD019
