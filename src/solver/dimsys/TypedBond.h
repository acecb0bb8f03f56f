#pragma once

#include <map>
#include <memory>

#include "relations/records/HelpData.h"
#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

class PNode;
struct DimSysRuleData;

using HelpDataMap = std::map<GeometryBase*, HelpData, NodePtrLessThan>;

// The bond of one dimension type.
class TypedBond : public Bond {
 public:
  // A help position near the wanted solution is turned into parameters where the library needs them. A bond made with
  // a library node wraps it.
  static TypedBond* Create(DimSys& dimSys, DimSysDType type, const std::vector<GeometryBase*>& geometries,
                           double value = 0, const Vec* helpPosition = nullptr, void* quaSenNode = nullptr);
  static TypedBond* Create(DimSys& dimSys, DimSysDType type, GeometryBase* first, GeometryBase* second,
                           double value = 0, const Vec* helpPosition = nullptr);
  static TypedBond* Create(DimSys& dimSys, DimSysDType type, GNode* node);
  // Makes a bond and puts it into the library, with its geometries. Null when one of them is missing, or when the
  // library does not take the bond.
  static TypedBond* Add(DimSysDType type, const std::vector<GeometryBase*>& geometries, double value = 0);
  // The bond that keeps what a rule keeps; null for rules that no bond expresses.
  static TypedBond* Create(DimSys& dimSys, const DimSysRuleData& rule);
  ~TypedBond() override;

  const TypedBond* AsTypedBond() const override { return this; }

  // What the dimension measures now. False when it cannot be measured.
  static bool MeasureBondValue(DimSys& dimSys, DimSysDType type, const std::vector<GeometryBase*>& geometries,
                               double& value);

  DimSysNodeType GetDimSysNodeType() const override;
  bool AddToQuaSen() override;
  void RemoveFromQuaSen() override;  // with its fixed parameters
  void BackupNodeData() override;
  void UpdateFromQuaSen() override;
  void RollToInitial() override;
  std::string ToString() const override;
  bool GetDType(DimSysDType& type) const override;
  bool SetValue(double value) override;
  bool GetValue(double& value) const override;
  bool SetRigid(bool rigid) override;
  bool GetRigid(bool& rigid) const override;
  bool SetCannotDriveGNode(GNode* node) override;
  GNode* GetCannotDriveGNode() const override { return cannotDrive_; }

  // Help data: which solution is meant at a curve or surface.
  static bool DoesGeometryRequireHelpDataForAnyBondTypes(DimSysGType geometry);
  static bool DoesGeometryRequireHelpDataForBond(DimSysGType geometry, DimSysDType type, DimSysGType partner);
  static bool DoesGeometryRequireHelpDataForBond(const GeometryBase* geometry, DimSysDType type,
                                                 const GeometryBase* partner);
  static bool ComputeHelpDataForBondGeometries(DimSysDType type, GeometryBase* first, GeometryBase* second,
                                               HelpDataMap& helpData);
  bool HasHelpData() const override { return details_ && !details_->helpData.empty(); }
  bool GetHelpData(GeometryBase* geometry, HelpData& data) const;
  void SetHelpData(GeometryBase* geometry, const HelpData& data);  // an entry that exists stays
  virtual void SetHelpData(const HelpDataMap& helpData, bool clearFirst);
  void ClearHelpData() {
    if (details_) details_->helpData.clear();
  }
  bool GetHelpPoint(GeometryBase* geometry, Vec& point) const;
  bool GetHelpParams(GeometryBase* geometry, double* u, double* v) const;
  // Parameters that exist take the new values and stay fixed or free.
  bool SetHelpParams(GeometryBase* geometry, double u, double v, bool fixed);
  bool SetHelpParams(int index, double u, double v, bool fixed);
  void FixHelpParam(int index);
  PNode* TestGetFixedPNodeForGeometry(const GeometryBase* geometry) const;

  // What holds for one geometry of the bond, by its index. Setting answers false for an index that the bond does not
  // have; getting answers what nobody set.
  bool SetHalfSpaceForGeom(int index, DimSysHalfSpace halfSpace);
  DimSysHalfSpace GetHalfSpaceForGeom(const GeometryBase* geometry) const;
  bool SetDimToComponentForGeom(int index, DimSysDimensionTo component);
  DimSysDimensionTo GetDimToComponentForGeom(const GeometryBase* geometry) const;
  // Only for equal radii: a torus or ellipse takes part with its minor radius.
  bool SetEqualRadiusMinorRadiusForGeom(int index);
  bool GetEqualRadiusMinorRadiusForGeom(const GeometryBase* geometry) const;

 protected:
  TypedBond(DimSys& dimSys, DimSysDType type, std::vector<GNode*> nodes, double value = 0, void* quaSenNode = nullptr);
  static std::vector<GNode*> NodesOf(const std::vector<GeometryBase*>& geometries);

 private:
  // Of one node of the bond.
  struct End {
    DimSysHalfSpace halfSpace = DimSysHalfSpaceNotGiven;
    DimSysDimensionTo component = DimSysDimensionToGeometry;
    bool usesMinorRadius = false;
    PNode* fixedParameter = nullptr;  // made once
  };

  // What is said of few bonds.
  struct Details {
    std::vector<End> ends;  // one for each node
    HelpDataMap helpData, helpDataBackup;
  };

  void TellOfChange() const;
  Details& GetOrMakeDetails();
  End* FindEnd(int index);
  const End* FindEnd(const GeometryBase* geometry) const;
  void CompleteHelpData();
  bool AddToLibrary();

  DimSysDType type_;
  double value_;
  bool isRigid_ = true;
  GNode* cannotDrive_ = nullptr;
  std::unique_ptr<Details> details_;
};

}  // namespace VOVERAD019
