#pragma once

#include <memory>
#include <utility>

#include "solver/patterns/MirrorFoundData.h"

namespace VOVERAD019 {

class Bond;
class Solver;
class TypedBond;

// Two entities that are mirror images of each other.
class SolverMirrorSymmetryPair {
 public:
  // Null when one of them, or the plane, has no geometry.
  static std::unique_ptr<SolverMirrorSymmetryPair> Create(Solver& solver, const MirrorPair& pair);

  // The sides do not change places.
  bool Matches(const Mirror* mirror, const std::pair<Reference*, Reference*>& references) const {
    return mirror == pair_.mirror && references == pair_.sides;
  }
  Bond* GetBond() const;

 private:
  SolverMirrorSymmetryPair(const MirrorPair& pair, TypedBond* bond) : pair_(pair), bond_(bond) {}

  const MirrorPair pair_;
  TypedBond* const bond_;
};

}  // namespace VOVERAD019
