#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "geometry/Dir.h"
#include "host/Names.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class EqualDistanceNode;
class EqualDistanceValue;
class Geometry;
class GeometryBase;
class OffsetDataArray;
class Solver;

// The solver's side of an offset. Each face is tied to a fixed copy of where it began, and all of them are the same
// distance away: one value drives them together. Faces come in when the solver first makes their geometry.
class OffsetConstruction {
 public:
  enum class OffsetType : int { Values, ShellThickness, SymmetricShellThickness, SheetMetalThickness };

  // A place on an edge of a profile, and where that is to move.
  struct Direction {
    Vec position;
    Dir direction;
  };
  using Directions = std::map<int, Direction>;  // by edge
  using PlateSides = std::map<int, int>;        // the layer of each plate that stays

  OffsetConstruction(Solver& solver, const std::vector<int>& faces, const Directions& directions);
  OffsetConstruction(Solver& solver, const OffsetDataArray& offsets, OffsetType type, const PlateSides& dominantSides);
  ~OffsetConstruction();

  // With the faces that go with it. The result tells of geometry that cannot be offset.
  void AddOffsetConstructionForFace(int face, QOR::ResultType& result);
  // From the partner, or from a copy of the geometry without one. Edges of a profile need its plane.
  void AddOffsetGeometry(Geometry& geometry, GeometryBase* partner, GeometryBase* plane);

  void SetValue(double value);
  double GetValue() const { return value_; }
  OffsetType GetOffsetType() const { return type_; }
  const std::vector<int>& GetFacesToOffset() const { return faces_; }
  const OffsetDataArray& GetOffsetDataArray() const { return *offsets_; }
  const std::set<int>& GetAddedFaces() const { return addedFaces_; }
  const PlateSides& GetDominantPlateSides() const { return dominantSides_; }

 private:
  friend class SolverTester;

  void AddFace(int face, QOR::ResultType& result);
  void AddSides(const std::vector<int>& side1, const std::vector<int>& side2, bool fixDominantSide);
  Geometry* FindSideGeometry(const std::vector<int>& faces) const;
  // On which side of the geometry the place lies that an outward offset has left.
  DimSysHalfSpace ComputeHalfSpace(const GeometryBase& geometry, int entity, const GeometryBase* plane) const;

  Solver& solver_;
  const OffsetType type_;
  const std::vector<int> faces_;                    // that are offset by a value
  const std::unique_ptr<OffsetDataArray> offsets_;  // whose thickness changes
  const Directions directions_;
  const PlateSides dominantSides_;
  std::set<int> addedFaces_;
  double value_ = 0;
  EqualDistanceNode* node_ = nullptr;  // from the first face on, as the bond that drives it
  EqualDistanceValue* valueBond_ = nullptr;
};

}  // namespace VOVERAD019
