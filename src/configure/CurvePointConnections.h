/*
 * Connections that carry one point of a curve along with the entity that owns the curve. The base
 * class holds the point, its index and its owner, and does all of the propagation. The derived
 * classes differ in the list of points that they read from a changed curve and in the copy that
 * they add to another array.
 */
#pragma once

#include <vector>

#include "configure/ConfigureConnection.h"
#include "geometry/Vec.h"

namespace VOVERAD019 {

class ControlPoint;
class GeometryData;
class InterpolationPoint;
class OwnedGeometry;

// Ties a point of a B-curve to the entity that owns the curve: it goes where the changed curve has it.
class CurvePointConnection : public NewConfigureConnection {
 public:
  const OwnedGeometry& GetPoint() const { return *point_; }
  int GetOwnerEntity() const { return ownerEntity_; }
  // Changes only the stored owner. The point keeps its own, with which
  // ConfigureConnectionGetNextSteps still compares.
  void SetOwnerEntity(int entity) { ownerEntity_ = entity; }  // the face swept from a profile edge

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  std::vector<int> GetAllMasterFaces() const override { return {ownerEntity_}; }
  void ConfigureConnectionKYMPropagationWithoutDependentOperations(int face,
                                                                   const KYMFaceChangeOperationData& operation,
                                                                   FaceChangePropagation& propagation) const override;
  void ConfigureConnectionKYMPropagationWithoutChainOperations(int face, const KYMFaceChangeOperationData& operation,
                                                               FaceChangePropagation& propagation) const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;
  bool ConfigureConnectionIsConfigured(Solver& solver) const override;
  bool IsSupportedForPathEvaluation() const override { return true; }
  bool IsFullyDefiningConnection() const override { return true; }

 protected:
  CurvePointConnection(ConfigureConnectionType type, OwnedGeometry* point, int index);

 private:
  // Must list the points in the order that index_ counts in, and be empty for a curve that has
  // none of this kind.
  virtual std::vector<Vec> GetPointsOf(const GeometryData& curve) const = 0;

  // A plain pointer that copies of the connection share, so the point has to outlive them all.
  OwnedGeometry* point_;
  // Counts from zero, as it is used directly as an index into GetPointsOf.
  int index_;  // among those of the curve
  // Read from the point once, on construction; zero when it has no owner.
  int ownerEntity_;
};

// Works for B-curves and for conics.
class ConfigureConnectionControlPoint : public CurvePointConnection {
 public:
  explicit ConfigureConnectionControlPoint(ControlPoint* point);
  ControlPoint* GetControlPoint() const { return controlPoint_; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  std::vector<Vec> GetPointsOf(const GeometryData& curve) const override;

  // The same object as point_, kept under its own type so that the getter needs no cast.
  ControlPoint* controlPoint_;
};

// Works for B-curves only; for other curves the list is empty.
class ConfigureConnectionInterpolationPoint : public CurvePointConnection {
 public:
  explicit ConfigureConnectionInterpolationPoint(InterpolationPoint* point);
  InterpolationPoint* GetInterpolationPoint() const { return interpolationPoint_; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  std::vector<Vec> GetPointsOf(const GeometryData& curve) const override;

  InterpolationPoint* interpolationPoint_;
};

}  // namespace VOVERAD019
