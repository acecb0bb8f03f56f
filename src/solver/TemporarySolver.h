#pragma once

#include "solver/Solver.h"

namespace VOVERAD019 {

// A constraint model for one question outside an edit, made on the stack. Nothing of it reaches the model.
class TemporarySolver : public Solver {
 public:
  TemporarySolver(Interaction* interaction, int behaviourVersion);
  ~TemporarySolver() override;

  bool IsTemporarySolver() const override { return true; }
  bool CollectAdditionalCurveDataForGeometry(Geometry* curve) override;
};

}  // namespace VOVERAD019
