#pragma once

#include "geometry/Vec.h"

namespace VOVERAD019 {

class Solver;
class StarElement;

// One shape in many places: a centre, and members that are tied to it by a transform each.
class Star {
 public:
  // The middle is where the frame of the centre lies. Members turn about their own, so it should be near what they
  // hold.
  explicit Star(Solver& solver, const Vec& middle = {}) : solver_(solver), middle_(middle) {}
  virtual ~Star() = default;
  Star(const Star&) = delete;
  Star& operator=(const Star&) = delete;

  virtual StarElement* GetStarCentre() const = 0;
  Solver& GetSolver() const { return solver_; }
  const Vec& GetMiddle() const { return middle_; }

 protected:
  void SetMiddle(const Vec& middle) { middle_ = middle; }  // before the centre is made

  Solver& solver_;

 private:
  Vec middle_;
};

}  // namespace VOVERAD019
