#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "geometry/EntityClass.h"
#include "solver/SolverConstruction.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class CoordinateSystem;
class GeometryBase;
class Interaction;
class Reference;
class Set;
class Solver;
class TypedBond;

// A joint between two plates in the solver. Two flat plates have an axis with a point on it. A bend has the cylinders
// of its inner and outer side, and where plates meet without one there may be a plane between them. The nodes belong to
// the dimension system.
class Connector : public SolverConstruction {
 public:
  // Null for plates that cannot be joined.
  static std::unique_ptr<Connector> CreateConnector(int joint, Solver& solver, int firstPlate, int secondPlate);
  ~Connector() override;
  bool AddSupports(GNode* node) override;
  bool AddDirectConditions(GNode*) override { return true; }

  int GetConnectorTag() const { return joint_; }
  // Null when the joint has none.
  GeometryBase* GetPoint() const { return point_; }
  GeometryBase* GetAxis() const { return axis_; }
  GeometryBase* GetInnerCylinderGeometry() const { return innerCylinder_; }
  GeometryBase* GetOuterCylinderGeometry() const { return outerCylinder_; }
  GeometryBase* GetCylinderGeometry() const { return outerCylinder_ ? outerCylinder_ : innerCylinder_; }
  GeometryBase* GetBendlessConnectorPlane() const { return bendlessPlane_; }
  GeometryBase* GetDefinedGeometry() const;  // the axis, or else the inner cylinder or the plane without a bend

  // The cylinders keep their distance, unless an offset of their faces says it.
  void MakeCylinderBonds();
  // The bend stays tangent to the layer faces of the plate that touch it.
  void MakeNeighbourFaceConstraints(int plate, EntityClass layerClass, const std::vector<int>& layerFaces);
  void MakeHealPlaneAxisCoincidentConstraint(int plate, Reference& healPlane);
  TypedBond* GetHealPlaneAxisCoincidentConstraintForPlate(int plate) const;  // null for none
  void MakeBendlessConnectorConstraintsForPlates(int firstPlate, int secondPlate);
  void MakeCSysConstruction(const CoordinateSystem& frame, int firstPlate, int secondPlate);
  bool GetIsCSysConstructionDone() const { return isFrameTied_; }

  bool IsPlateProcessed(int plate) const { return processedPlates_.contains(plate); }
  void MarkPlateProcessed(int plate) { processedPlates_.insert(plate); }

  bool JoinsTwoPlanarPlates() const;
  // A bend between parallel plates, which do not tell where it lies along them.
  bool IsHem() const { return !hem_.empty(); }
  bool CanOpen() const { return canOpen_; }            // else its plates stay as far from each other as they are
  void RollHemOn(const std::vector<int>& layerFaces);  // of one plate
  // The axis moves when the radius does.
  bool GetUpdateAxisOffsetRequired() const { return isAxisOffsetFromBend_; }
  const std::vector<int>& GetAxisFaces() const { return axisFaces_; }  // that the axis was worked out from
  // By thickness faces of the first plate, the edges where they go over into the other plate.
  const std::map<int, std::vector<int>>& GetThicknessFaceEdgesToReplace() const { return thicknessFaceEdges_; }
  // After a solve. False when it did not change, or is no matter of this joint.
  bool GetBendRadius(double& radius) const;

 private:
  Connector(int joint, Solver& solver) : solver_(solver), joint_(joint) {}

  struct Bend;

  Interaction& GetInteraction() const;
  std::vector<int> AskLayerFaces(int plate) const;
  EntityClass AskLayerClass(int plate) const;
  bool MakeAxis();
  std::vector<int> FindHem() const;  // its faces; none for other bends
  bool LeavesOtherSides(int firstPlate, int secondPlate) const;
  void ReadHemEdit();
  bool MakeConstruction(int firstPlate, int secondPlate);
  void MakeCylinders(const Bend& bend, const std::vector<int>& layerFaces);
  GeometryBase* MakeCylinder(Reference* made, int face);
  void MakeBendlessPlane(int firstFace, int secondFace);
  void BindFrameToLayers(const CoordinateSystem& frame, int plate);
  void FindThicknessFaceEdges(int firstPlate, int secondPlate);
  void BindPlaneToAxis(int plate);

  Solver& solver_;
  const int joint_;
  GeometryBase* point_ = nullptr;
  GeometryBase* axis_ = nullptr;
  GeometryBase* innerCylinder_ = nullptr;
  GeometryBase* outerCylinder_ = nullptr;
  GeometryBase* bendlessPlane_ = nullptr;
  bool isAxisOffsetFromBend_ = false;
  bool isFrameTied_ = false;
  std::vector<std::pair<int, GeometryBase*>> hem_;  // its round faces
  bool canOpen_ = false, canTurn_ = false;
  GeometryBase* hemLayer_ = nullptr;  // of the first plate that it rolls on
  std::set<int> processedPlates_;
  std::vector<int> axisFaces_;
  std::vector<int> neighbourFaces_;  // layer faces beside the bend
  std::map<int, std::vector<int>> thicknessFaceEdges_;
  std::map<int, TypedBond*> healPlaneBonds_;  // by plate
};

}  // namespace VOVERAD019
