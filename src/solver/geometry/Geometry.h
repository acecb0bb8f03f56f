#pragma once

#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "interaction/base/RefDefPair.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

class ConicDef;
class DimSysUserCurveData;
struct BcurveDef;
struct DimSysBsSurfaceData;
struct GeometryDefinition;
struct SubstituteGeomProperties;

// The node of a model entity. It holds no shape: every question goes to the kernel, unless substitute properties answer
// it. After a solve they hold the solved shape, while the kernel's entity stays as it is until the model is changed.
class Geometry : public GeometryBase {
 public:
  // Null for an entity that the library cannot take; free-form surfaces only when allowed. An offset curve leaves the
  // library with its base.
  static Geometry* Create(DimSys& dimSys, const RefDefPair& pair, const Xform* x, bool faceOrientedNormal,
                          bool allowFreeForm = false, GeometryBase* base = nullptr);
  // Whatever the entity is, or will be.
  static Geometry* Create(DimSys& dimSys, const RefDefPair& pair, const Xform* x, bool faceOrientedNormal,
                          std::unique_ptr<SubstituteGeomProperties> substitute, GeometryBase* base = nullptr);
  ~Geometry() override;

  bool AddToQuaSen() override;
  void BackupNodeData() override;
  void UpdateFromQuaSen() override;
  void RollToInitial() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;
  bool AddSupports() override;
  bool AddDirectConditions() override;

  // Values.
  bool GetLocation(Vec& location, bool global) const override;
  bool GetDirection(Dir& direction, bool global) const override;
  bool GetAxis(Dir& axis, bool global) const override;
  bool GetNormal(Dir& normal, bool global) const override;
  bool GetRadius(double& radius) const override;
  bool GetMinorRadius(double& radius) const override;
  bool GetConeData(Vec& position, Dir& axis, double& radius, double& halfAngle, bool global) const override;
  bool GetTorusData(Vec& centre, Dir& axis, double& majorRadius, double& minorRadius, bool global) const override;
  bool GetEllipseData(Vec& centre, Dir& axis, Dir& majorDirection, double& majorRadius, double& minorRadius,
                      bool global) const override;
  bool GetBcurveData(DimSysBcurveData& data, bool global) const override;
  bool GetConicData(DimSysConicData& data, bool global) const override;
  bool GetOffsetCurveData(GeometryBase** base, double* offset, DimSysOffsetCurveSide* side,
                          EntityClass* entityClass) const override;
  bool GetParameterForPosition(const Vec& position, double& u, double& v) const override;
  int GetFrustumGeomTag() const override;
  bool GetAllowCircleInversion() const override;
  void ReplaceGeometryData(const GeometryData& data) override;

  // Hands a changed curve to the library again. True for what is no curve.
  virtual bool UpdateInQuaSen();

  // The entity, others that move as it does, and geometry that is read in its place.
  const RefDefPair& GetRefDefPair() const { return pair_; }
  int GetEntityTag() const { return pair_.entity; }
  Instance* GetInstance() const { return pair_.instance; }
  void AddEquivalentEntity(int entity) { equivalentEntities_.insert(entity); }
  bool RemoveEquivalentEntity(int entity) { return equivalentEntities_.erase(entity) > 0; }
  bool IsEquivalentEntity(int entity) const { return equivalentEntities_.contains(entity); }
  const std::set<int>& GetEquivalentEntities() const { return equivalentEntities_; }
  virtual int GetGeomTag() const;
  int GetAltGeomTag() const;
  void SetFrustumGeomTag(int geometry) {
    frustumGeometry_ = geometry;
    TellOfReplacement();
  }
  void SetAltFEVTag(int entity);  // a face, edge or vertex

  void MoveToKernelsPlace(Transition& change) const;          // what the solver has done to a cone
  void TurnAbout(const Vec& position, const Dir& direction);  // a line in the plane of a face, not its middle

  void SetAllowCircleInversion() { allowCircleInversion_ = true; }

  // The shape that stands in for the kernel's.
  bool HasFlaggedSubstituteProperties() const;
  void SetUseSubstituteGeomProperties(std::unique_ptr<SubstituteGeomProperties> properties);

  // What the host has put on a curve.
  void SetUserCurveData(const DimSysUserCurveData& data);
  const DimSysUserCurveData* GetUserCurveData() const { return userCurveData_.get(); }
  bool HasUserCurveControlPoints() const;
  bool HasUserCurveInterpolationPoints() const;

  // Which entities the library takes, and as what. The wider test takes free-form surfaces too.
  static bool FindConstrainableGeomClassFromEntity(int entity, EntityClass* entityClass, int* geometry);
  static bool GetValidFrustrumGeomClassFromEntity(int entity, EntityClass* entityClass, int* geometry);
  static bool ConvertClassToGType(EntityClass entityClass, DimSysGType* type);
  static bool EntityIsFreeForm(int entity);
  static bool EntityIsFreeFormCurve(int entity);

  // The nearest points near where the two are now.
  static bool FindMinimalLocalDistanceBetweenGeometry(const Geometry* a, const Geometry* b, Vec& onA, Vec& onB);

  bool TestGetBcurveData(BcurveDef& definition) const;
  bool TestGetConicData(ConicDef& definition) const;

 protected:
  Geometry(DimSys& dimSys, const RefDefPair& pair, const Xform* x);

  void SetEntity(int entity) {
    pair_.entity = entity;
    middle_.reset();
    slidesAlongAxis_.reset();
    TellOfReplacement();
  }

 private:
  friend class SolverTester;

  const SubstituteGeomProperties& Known() const;  // answers before the kernel
  bool GetDefinition(EntityClass entityClass, GeometryDefinition& definition) const;
  Vec GetPlace(EntityClass entityClass, const GeometryDefinition& definition) const;
  Vec GetPlaceOfCone(const GeometryDefinition& cone) const;
  bool SlidesAlongAxis() const;
  bool FillSubstituteGeomProperties(SubstituteGeomProperties& shape) const;
  bool FillSubstituteCylinder(SubstituteGeomProperties& shape) const;
  void SwapSubstitutes();

  // Curves and surfaces that the library gets as a record. [GeometryFreeForm.cpp]
  void* AddByClass(EntityClass entityClass);
  bool GetBcurveDef(BcurveDef& definition) const;
  bool GetConicPoints(std::vector<Vec>& points, double& rho) const;
  bool GetBsurfaceData(DimSysBsSurfaceData& data) const;
  void LinkPointNodes(DimSysBcurveData& data) const;
  std::vector<GeometryBase*> GetOrMakePointNodes(const std::vector<Vec>& points) const;  // kept for the next question
  void CompleteConditions(const BcurveDef& definition, bool global, DimSysBcurveData& data) const;
  bool FillSubstituteCurve(DimSysGType type, SubstituteGeomProperties& shape) const;
  void UpdateCurveFromQuaSen(SubstituteGeomProperties& shape) const;

  RefDefPair pair_;
  std::set<int> equivalentEntities_;  // the entity among them
  int frustumGeometry_ = 0;           // read instead of the entity's, when not 0
  int alternateEntity_ = 0;           // the same, by a face, edge or vertex
  bool isNormalFaceOriented_ = false;
  bool allowCircleInversion_ = false;
  mutable std::optional<Vec> middle_;  // of a face
  mutable std::optional<bool> slidesAlongAxis_;
  GeometryBase* base_ = nullptr;  // of an offset curve

  std::unique_ptr<SubstituteGeomProperties> substitute_;  // answers now, when there is one
  std::unique_ptr<SubstituteGeomProperties> working_;     // the solved shape until it answers, then the one before
  bool areSubstitutesSwapped_ = false;
  bool isBackedUp_ = false;
  unsigned reading_ = 0;  // the working shape is as it was read then, and answers too; 0: it has moved
  std::unique_ptr<DimSysUserCurveData> userCurveData_;
};

}  // namespace VOVERAD019
