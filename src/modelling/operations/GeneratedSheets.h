#pragma once

#include <map>

#include "adaptors/kernel/AnswerScope.h"

namespace VOVERAD019 {

class Interaction;

// Faces of an operation as they will be, on sheets of its own. The configure looks at them there, and the solver reads
// their surfaces as long as it lives.
class GeneratedSheets {
 public:
  explicit GeneratedSheets(Interaction* interaction) : interaction_(interaction) {}
  ~GeneratedSheets() {
    AnswerScope::TidyUp([this] { Delete(); });
  }
  GeneratedSheets(const GeneratedSheets&) = delete;
  GeneratedSheets& operator=(const GeneratedSheets&) = delete;

  bool IsGenerated(int face) const { return generatedFaces_.contains(face); }
  void Add(int face, int generated) { generatedFaces_[face] = generated; }  // 0 when none could be made
  int GetSurface(int face) const;                                           // 0 for none
  void Delete();

 private:
  Interaction* const interaction_;
  std::map<int, int> generatedFaces_;
};

}  // namespace VOVERAD019
