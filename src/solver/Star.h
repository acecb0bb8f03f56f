#pragma once

namespace VOVERAD019 {

class Solver;
class StarElement;

// One shape in many places: a centre, and members that are tied to it by a transform each.
class Star {
 public:
  explicit Star(Solver& solver) : solver_(solver) {}
  virtual ~Star() = default;
  Star(const Star&) = delete;
  Star& operator=(const Star&) = delete;

  virtual StarElement* GetStarCentre() const = 0;
  Solver& GetSolver() const { return solver_; }

 protected:
  Solver& solver_;
};

}  // namespace VOVERAD019
