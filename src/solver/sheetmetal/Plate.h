#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "geometry/EntityClass.h"
#include "solver/SolverConstruction.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class Connector;
class DimSys;
class EntityGroup;
class GeometryBase;
class Interaction;
class Set;
class Solver;
struct PlateFoundData;

// One plate of a sheet in the solver. All its layer faces move as one, with the plane or the axis along which they lie.
// While its thickness changes each layer is a group of its own, and the two can only move apart. The other faces of the
// plate keep their angle to the layers, which is a right one for most. Nodes and groups belong to the solver.
class Plate : public SolverConstruction {
 public:
  ~Plate() override;
  bool AddSupports(GNode*) override { return false; }
  bool AddDirectConditions(GNode*) override { return true; }

  // Also called again, when more of a plate was found. False when the toolkit does not know the plate.
  virtual bool AddToSolver(const PlateFoundData& found, bool isFixed) = 0;
  virtual bool AddThicknessFace(int face) = 0;
  virtual void MakeThicknessFaceRigid(int face) = 0;
  virtual void AddConnectorConstruction(Connector& connector);
  // The face, and what it would be as a part of the plate. False for a plate that has no such copies.
  virtual GeometryBase* FindThicknessFaceGeometry(int face) const = 0;
  virtual bool GetThicknessFaceGeometries(int face, GeometryBase*& geometry, GeometryBase*& copy) const = 0;

  int GetTag() const { return plate_; }
  EntityGroup* GetRigidGroup() const { return rigidGroup_; }  // null until it is made
  EntityGroup* GetNonDominantRigidGroup() const { return oppositeGroup_; }
  Set* GetSet() const;  // of the rigid group
  // The plane of the layer that stays, or the axis of a bent plate.
  GeometryBase* GetPlateDirectionGeometry() const { return layer_; }
  GeometryBase* GetOrCreateLayerGNode();
  void AddLayerBond(GeometryBase* geometry, DimSysDType type, double value = 0);  // which does not move the layer

  // What the plate has at a joint: planes across the axis and along it, and what moves with the joint. Null for none.
  GeometryBase* GetAxisPlane(int connector) const { return Find(axisPlanes_, connector); }
  GeometryBase* GetPointPlane(int connector) const { return Find(pointPlanes_, connector); }
  GeometryBase* GetConnectorConstructionGeometry(int connector) const {
    return Find(connectorConstructions_, connector);
  }

  const std::vector<GeometryBase*>& TestGetConstructionGeoms() const { return constructions_; }
  bool TestProcessedForNonRigidThicknessFace(int face) const { return uprightThicknessFaces_.contains(face); }
  bool Test_IsInThicknessEdit() const { return IsInThicknessEdit(); }

 protected:
  using ByConnector = std::map<int, GeometryBase*>;

  Plate(int plate, Solver& solver);

  // The layer that stays is the first one, unless the edit says otherwise.
  bool IsInThicknessEdit() const { return dominantSide_.has_value(); }
  bool IsFirstLayerReference() const { return dominantSide_ != 2; }
  std::vector<int> AskLayerFaces() const;
  // The layer that stays comes first. False when the toolkit fails.
  bool AskLayers(std::vector<int>& reference, std::vector<int>& opposite) const;
  virtual bool ConstrainLayers();
  // A later group takes the place of the first and holds it too.
  void MakeRigidGroups(std::vector<int> faces, const std::vector<int>& opposite = {});
  Set* GetSetForConnector(const Connector& connector) const;

  // Adds a new node to the library, and to the set if there is one.
  GeometryBase* Keep(GeometryBase* made, Set* set);
  GeometryBase* KeepConstruction(GeometryBase* made, Set* set);  // that nothing else of the plate names
  std::optional<double> FindLean(const GeometryBase& border) const;
  void LetTurnWithLayer(int face, GeometryBase& geometry);
  DimSys& GetDimSys() const;
  Interaction& GetInteraction() const;

  Solver& solver_;
  const int plate_;
  const EntityClass layerClass_;  // None for a plate without layer faces
  EntityGroup* rigidGroup_ = nullptr;
  GeometryBase* layer_ = nullptr;
  ByConnector connectorConstructions_;
  std::set<int> rigidThicknessFaces_;
  std::set<int> uprightThicknessFaces_;

 private:
  static GeometryBase* Find(const ByConnector& geometries, int connector) {
    const auto found = geometries.find(connector);
    return found == geometries.end() ? nullptr : found->second;
  }

  GeometryBase* MakeLayerGeometry(bool opposite) const;
  void KeepLayersParallel(int face);
  GeometryBase* FindConnectorPartner(Connector& connector, DimSysDType& type);

  const std::optional<int> dominantSide_;  // of an edit of the thickness
  EntityGroup* oppositeGroup_ = nullptr;
  GeometryBase* oppositePlane_ = nullptr;
  std::vector<GeometryBase*> constructions_;
  ByConnector axisPlanes_;
  ByConnector pointPlanes_;
};

}  // namespace VOVERAD019
