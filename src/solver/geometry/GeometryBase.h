#pragma once

#include <memory>

#include "geometry/EntityClass.h"
#include "geometry/Xform.h"
#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {

class LoopEdgeNode;
class Set;
struct DimSysBcurveData;
struct DimSysConicData;
class GeometryData;

// A geometry that the constraint library moves. It may keep its values in the frame of a part, with the transform that
// places the part. Getters answer false, and leave their outputs, where the kind has no such value; `global` asks for
// the value in the assembly.
class GeometryBase : public GNode {
 public:
  ~GeometryBase() override;

  GeometryBase* AsGeometry() override { return this; }

  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool AddSupports() override;
  bool AddDirectConditions() override;

  // Values.
  virtual bool GetLocation(Vec& location, bool global) const;
  virtual bool GetDirection(Dir& direction, bool global) const;
  virtual bool GetAxis(Dir& axis, bool global) const;
  virtual bool GetNormal(Dir& normal, bool global) const;
  virtual bool GetRadius(double& radius) const;  // the major one of a torus or an ellipse
  virtual bool GetMinorRadius(double& radius) const;
  virtual bool GetConeData(Vec& position, Dir& axis, double& radius, double& halfAngle, bool global) const;
  virtual bool GetTorusData(Vec& centre, Dir& axis, double& majorRadius, double& minorRadius, bool global) const;
  virtual bool GetEllipseData(Vec& centre, Dir& axis, Dir& majorDirection, double& majorRadius, double& minorRadius,
                              bool global) const;
  virtual bool GetBcurveData(DimSysBcurveData& data, bool global) const;
  virtual bool GetConicData(DimSysConicData& data, bool global) const;
  // Outputs may be left out.
  virtual bool GetOffsetCurveData(GeometryBase** base, double* offset, DimSysOffsetCurveSide* side,
                                  EntityClass* entityClass) const;
  virtual bool GetParameterForPosition(const Vec& position, double& u, double& v) const;
  virtual int GetFrustumGeomTag() const;  // the kernel's geometry behind the node, or 0
  virtual bool GetAllowCircleInversion() const;

  virtual void ReplaceGeometryData(const GeometryData& data) = 0;
  virtual bool SetBaseGeometry(GeometryBase* base);

  const Xform* GetXform() const { return xform_.get(); }

  // By the direction, normal or axis of each; false for a geometry that has none.
  bool IsParallel(const GeometryBase* other) const;
  bool IsPerpendicular(const GeometryBase* other) const;

  // No thing of the model, but what some have in common, or a part of one: whoever moves, it only follows. To be said
  // before it is added.
  void SetStandsForOthers() { standsForOthers_ = true; }
  bool StandsForOthers() const { return standsForOthers_; }
  // A point about which its set turns. Likewise.
  void SetIsPivot() { isPivot_ = true; }
  bool IsPivot() const { return isPivot_; }
  // What it stands upright on: it turns about the same point.
  void SetTurnsWith(GeometryBase* under) { turnsWith_ = under; }
  GeometryBase* GetTurnsWith() const { return turnsWith_; }

  // Kept by the set, by the group that scales two nodes together, and by the loop.
  Set* GetSet() const { return set_; }
  void SetSet(Set* set) { set_ = set; }
  GeometryBase* GetCoiGeomForScaling() const { return coincidentForScaling_; }
  void SetCoiGeomForScaling(GeometryBase* partner) { coincidentForScaling_ = partner; }
  LoopEdgeNode* GetLoopEdgeNode() const { return loopEdgeNode_; }
  void SetLoopEdgeNode(LoopEdgeNode* node) { loopEdgeNode_ = node; }

 protected:
  // A node made with a library handle wraps it.
  GeometryBase(DimSys& dimSys, const Xform* x, void* quaSenNode);

  Vec Placed(const Vec& position, bool global) const { return global && xform_ ? *xform_ * position : position; }
  Dir Placed(const Dir& direction, bool global) const { return global && xform_ ? *xform_ * direction : direction; }
  void SetXform(const Xform* x);
  void TellOfReplacement() const;  // when it has come to stand for another geometry
  // What the last evaluation did to the node's own values, in the frame that they are kept in. False for nothing.
  bool EnquireOwnChange(Xform& change, double& firstSizeChange, double& secondSizeChange) const;

 private:
  std::unique_ptr<const Xform> xform_;  // few have one
  Set* set_ = nullptr;
  GeometryBase* coincidentForScaling_ = nullptr;
  LoopEdgeNode* loopEdgeNode_ = nullptr;
  bool standsForOthers_ = false;
  bool isPivot_ = false;
  GeometryBase* turnsWith_ = nullptr;
};

}  // namespace VOVERAD019
