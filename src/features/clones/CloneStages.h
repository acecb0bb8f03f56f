/*
 * Gives each stage of the search its own number, for timers that report to a collector.
 */
#pragma once

namespace VOVERAD019 {

// Declared without its enumerators, the enum is still complete with int beneath it, so the braces
// below can turn plain numbers into its values.
enum class InfoCollectorType;

// The measured stages of a search for copies.
struct CloneStages {
  // The numbers run on without a gap from 368 to 381, and no two stages share one.
  static constexpr InfoCollectorType kWhole{368};
  static constexpr InfoCollectorType kFind{369};
  static constexpr InfoCollectorType kCreateSample{370};
  static constexpr InfoCollectorType kInitProperties{371};
  static constexpr InfoCollectorType kMakeFeatureGraph{372};
  static constexpr InfoCollectorType kIdentifyRotationalSymmetry{373};
  static constexpr InfoCollectorType kFindInEnvironment{374};
  static constexpr InfoCollectorType kGetAllCandidates{375};
  static constexpr InfoCollectorType kFilterCandidates{376};
  static constexpr InfoCollectorType kTestCandidate{377};
  static constexpr InfoCollectorType kFastMatch{378};
  static constexpr InfoCollectorType kGenerateTransform{379};
  static constexpr InfoCollectorType kExactMatch{380};
  static constexpr InfoCollectorType kTell{381};
};

}  // namespace VOVERAD019
