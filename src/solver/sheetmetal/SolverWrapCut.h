#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "geometry/Xform.h"
#include "host/Names.h"

namespace VOVERAD019 {

class GeometryBase;
class PlateStarLink;
class Set;
class SinglePlateStar;
class Solver;
class WrapCut;

// A wrap cut in the solver, which keeps its shape while its bends change. Its plates are rolled out into one flat
// space: the base plate stays where it is, and of each other one the space has a copy, bound to the plate through its
// bend. What is to stay in shape has a copy in one rigid set as well.
class SolverWrapCut {
 public:
  // Null with a code when a bend cannot be rolled out. The operation sets the neutral factors of the connectors.
  static std::unique_ptr<SolverWrapCut> CreateSolverWrapCut(const WrapCut& cut,
                                                            const std::vector<int>& operationConnectors, Solver& solver,
                                                            QOR::ResultType& result);
  virtual ~SolverWrapCut();

  // Where an entity of the cut lies when the sheet is flat. Null when its plate is not part of the cut.
  GeometryBase* GetOrMakeGeometryForBXEntityInFlattenedSpace(int entity, GeometryBase* geometry);
  // Of a face of the cut, and of the axis of a bend in the flat sheet. False without one.
  bool GetThicknessFaceAndCopyGeometries(int face, GeometryBase*& geometry, GeometryBase*& copy) const;
  bool GetBehaviourSetAxisAndCopyForConnector(int connector, GeometryBase*& copy, GeometryBase*& axis) const;

  Solver& GetSolver() const { return solver_; }
  const WrapCut& GetWrapCut() const { return cut_; }
  bool IsBasePlate(int plate) const { return plate == basePlate_; }
  bool IsNeutralFactorOfOperation(int connector) const { return operationConnectors_.contains(connector); }
  // Of a plate that is not the base plate: its bend, and its place in the flat space. Null for any other.
  PlateStarLink* GetPlateStarLink(int plate) const;
  SinglePlateStar* GetSinglePlateStar(int plate) const;

  Set* TestGetBehaviourSet() const { return behaviourSet_; }
  GeometryBase* TestGetBehaviourAxisPlaneCopyGeom() const { return axisPlaneCopy_; }

 private:
  friend class SolverTester;

  SolverWrapCut(const WrapCut& cut, const std::vector<int>& operationConnectors, Solver& solver);

  void Build(QOR::ResultType& result);
  void AddBehaviourAxisPlane(int connector);
  void AddBendAxisCopy(const PlateStarLink& link);
  void AddThicknessCutFaceCopies(const std::vector<int>& faces);
  GeometryBase* AddToBehaviourSet(GeometryBase& geometry);
  int GetPlateOfEntity(int entity) const;
  GeometryBase* MakeFlattenedGeometry(int entity, GeometryBase* geometry);

  Solver& solver_;
  const WrapCut& cut_;
  const std::set<int> operationConnectors_;
  int basePlate_ = 0;
  std::map<int, std::unique_ptr<PlateStarLink>> links_;    // by the plate that each leads to
  std::map<int, std::unique_ptr<SinglePlateStar>> stars_;  // by plate
  std::map<int, GeometryBase*> flattened_;                 // by entity
  Set* behaviourSet_ = nullptr;
  GeometryBase* axisPlaneCopy_ = nullptr;
  std::map<int, GeometryBase*> thicknessFaceCopies_;
  std::map<int, std::pair<GeometryBase*, GeometryBase*>> bendAxes_;  // by connector: the axis in the flat, and its copy
};

}  // namespace VOVERAD019
