#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "geometry/GeometrySubtype.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Geometry;
class GeometryBase;
class ReferenceBase;
class Relation;
class Solver;

// A relation that is tried on a configured model: its first reference may move, the others are held. It knows what it
// has changed, and takes that back.
class SolverRelationTrial {
 public:
  using Trials = std::vector<std::unique_ptr<SolverRelationTrial>>;

  // There is a trial to take back whatever the result.
  static std::unique_ptr<SolverRelationTrial> Create(Solver& solver, Relation& relation, QOR::ResultType& result);
  static void UndoAndDeleteAll(Trials& trials);

 private:
  SolverRelationTrial(Solver& solver, Relation& relation) : solver_(solver), relation_(relation) {}

  QOR::ResultType Apply();
  bool AcceptMovingReference(ReferenceBase* reference);
  bool HoldReference(ReferenceBase* reference);
  bool AttachToNeighbours(int entity);
  Geometry* AttachFreeProfileVertex(const RefDefPair& pair);
  void NoteMissing(ReferenceBase* reference);

  Solver& solver_;
  Relation& relation_;
  bool isAdded_ = false;  // by the trial
  std::vector<RefDefPair> made_;
  std::vector<std::pair<RefDefPair, GeometrySubtype>> madeConstructions_;
  std::vector<Geometry*> fixed_;
};

}  // namespace VOVERAD019
