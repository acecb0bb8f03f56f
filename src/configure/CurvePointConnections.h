#pragma once

#include <optional>

#include "configure/ConfigureConnection.h"

namespace VOVERAD019 {

class BXUtils;
class ControlPoint;
class InterpolationPoint;
class OwnedGeometry;
struct Vec;

// Ties a point of a B-curve to the entity that owns the curve: it goes where the changed curve has it.
class CurvePointConnection : public NewConfigureConnection {
 public:
  int GetOwnerEntity() const { return ownerEntity_; }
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
  CurvePointConnection(ConfigureConnectionType type, OwnedGeometry* point);

 private:
  // Where the point lies on the curve; none when the curve has no such point.
  virtual std::optional<Vec> GetPositionOn(int curve, BXUtils& kernel) const = 0;

  OwnedGeometry* point_;
  int ownerEntity_;
};

class ConfigureConnectionControlPoint : public CurvePointConnection {
 public:
  explicit ConfigureConnectionControlPoint(ControlPoint* point);
  ControlPoint* GetControlPoint() const { return controlPoint_; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  std::optional<Vec> GetPositionOn(int curve, BXUtils& kernel) const override;

  ControlPoint* controlPoint_;
};

class ConfigureConnectionInterpolationPoint : public CurvePointConnection {
 public:
  explicit ConfigureConnectionInterpolationPoint(InterpolationPoint* point);
  InterpolationPoint* GetInterpolationPoint() const { return interpolationPoint_; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  std::optional<Vec> GetPositionOn(int curve, BXUtils& kernel) const override;

  InterpolationPoint* interpolationPoint_;
};

}  // namespace VOVERAD019
