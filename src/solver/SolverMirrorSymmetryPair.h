#pragma once

#include <memory>
#include <utility>

#include "solver/Solver.h"

namespace VOVERAD019 {

class Bond;
class Mirror;
class Reference;
class TypedBond;

// What a mirror holds symmetric about its plane: an entity on either side.
struct Solver::MirrorPair {
  const Mirror* mirror = nullptr;
  std::pair<Reference*, Reference*> sides;
};

// Two entities that are mirror images of each other.
class SolverMirrorSymmetryPair {
 public:
  // Null when one of them, or the plane, has no geometry.
  static std::unique_ptr<SolverMirrorSymmetryPair> Create(Solver& solver, const Solver::MirrorPair& pair);

  // The sides do not change places.
  bool Matches(const Mirror* mirror, const std::pair<Reference*, Reference*>& references) const {
    return mirror == pair_.mirror && references == pair_.sides;
  }
  Bond* GetBond() const;

 private:
  SolverMirrorSymmetryPair(const Solver::MirrorPair& pair, TypedBond* bond) : pair_(pair), bond_(bond) {}

  const Solver::MirrorPair pair_;
  TypedBond* const bond_;
};

}  // namespace VOVERAD019
