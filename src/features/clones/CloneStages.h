#pragma once

namespace VOVERAD019 {

enum class InfoCollectorType;

// The measured stages of a search for copies.
struct CloneStages {
  static constexpr InfoCollectorType kWhole{368};
  static constexpr InfoCollectorType kFind{369};
  static constexpr InfoCollectorType kCreateSample{370};
  static constexpr InfoCollectorType kFindInEnvironment{374};
  static constexpr InfoCollectorType kTestCandidate{377};
  static constexpr InfoCollectorType kTell{381};
};

}  // namespace VOVERAD019
