#pragma once

#include <array>
#include <memory>
#include <vector>

#include "geometry/Vec.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class CoordinateSystem;
class Dir;
class Geometry;
class GeometryBase;
class GLine;
class GPlane;
class GPoint;
class Interaction;
class Set;
class Solver;
class SolverRigidFeature;
class TypedBond;

// A frame of a rigid feature in the solver. Its own one (FCS) is that of the host's coordinate system, or what the
// feature remembers in the model; the upright one (NCS) stands on the face under the feature, and keeps the feature
// there when the face moves. The nodes are the solver's.
class RigidFeatureCSys {
 public:
  // Null when the frame cannot be built.
  static std::unique_ptr<RigidFeatureCSys> CreateRigidFeatureFCS(Interaction& interaction, Solver& solver,
                                                                 SolverRigidFeature& feature, CoordinateSystem* system);
  static std::unique_ptr<RigidFeatureCSys> CreateRigidFeatureNCS(Interaction& interaction, Solver& solver,
                                                                 SolverRigidFeature& feature);

  // Null for an axis that the frame does not have. They are numbered X, Y, Z from 1.
  GeometryBase* GetAxis(int axis) const;
  GeometryBase* GetXAxis() const { return GetAxis(1); }
  GeometryBase* GetYAxis() const { return GetAxis(2); }
  GeometryBase* GetZAxis() const { return GetAxis(3); }
  GeometryBase* GetOrigin() const { return origin_; }
  GPlane* GetConstructionSurfaceNormPlane() const { return tangentPlane_; }  // null on a plane or a cylinder
  Set* GetCSysSet() const;                                                   // that the frame moves with
  int GetFeatureTag() const;
  int GetUnder() const;
  int GetAttrib() const;
  int GetConstrainingType() const { return constrainingType_; }

  // Where on its under a feature stands, by the model alone. False when that cannot be told. [RigidFeaturePosition.cpp]
  static bool ComputePosition(Interaction& interaction, int under, int feature, Vec& position);

 private:
  RigidFeatureCSys(Interaction& interaction, Solver& solver, SolverRigidFeature& feature);

  bool ConstructFCS(CoordinateSystem* system);
  bool UseCoordinateSystem(CoordinateSystem& system);
  bool ReadAttribute();
  Set* GetOrMakeSet() const;

  bool ConstructNCS();
  bool FindPlacement(Vec& position, bool isKnown, Dir& along, Dir& upright) const;
  bool ConstructNCSGeometry();
  void TieToPlane(Geometry& under, std::vector<TypedBond*>& bonds);
  bool TieToCylinder(Geometry& under, std::vector<TypedBond*>& bonds);
  GeometryBase* GetOrMakeAxis(Geometry& cylinder) const;
  void TieToSurface(Geometry& under, std::vector<TypedBond*>& bonds);

  Geometry* GetUnderGeometry() const;
  bool IsOnOwnSurface(const Geometry& under) const;  // not on one that the solver has put in its place
  TypedBond* MakeBondToUnder(DimSysDType type, GeometryBase* own, Geometry& under) const;
  void CreateUnderCoincidence();

  Interaction& interaction_;
  Solver& solver_;
  SolverRigidFeature& feature_;
  GeometryBase* origin_ = nullptr;
  GPoint* pivot_ = nullptr;  // where the feature turns with its under; null when it does not
  std::array<GLine*, 3> lines_ = {};
  GPlane* tangentPlane_ = nullptr;
  TypedBond* underCoincidence_ = nullptr;
  CoordinateSystem* system_ = nullptr;
  int attribute_ = 0;
  int constrainingType_ = 0;
};

}  // namespace VOVERAD019
