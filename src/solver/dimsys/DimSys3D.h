#pragma once

#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {

// The dimension system over the constraint library's two managers: one for the model, one for motions of sets and
// relationships. It holds nothing beside them.
class DimSys3D : public DimSys {
 public:
  DimSys3D(int behaviourVersion, std::FILE* journal);
  ~DimSys3D() override;

  const char* DebugGetDimSysName(bool shortName) const override;
  void CloseJournal() override;

  // Nodes. [DimSys3DNodes.cpp]
  void* AddGeometry(GNode* node) override;
  void* AddRelativeTransform(RTNode* node) override;
  void* AddPattern(PatternNode* node, GNode* directionOrAxis, DimSysPatternType type) override;
  void* AddEqualDistanceNode(EqualDistanceNode* node, bool& wantsLines) override;
  void* AddOffsetCurve(GNode* node, GeometryBase* base) override;
  void* AddLoopNode(LoopNode* node) override;
  void* AddLoopGeometry(LoopGeometry* node) override;
  bool MoveToSet(GNode* node, GNode* set) override;
  bool IsBondSupported(const Bond* bond) const override;
  void* AddDimension(Bond* bond, GNode* first, GNode* second, GNode* third, GNode* fourth) override;
  void* AddDimension(Bond* bond, PNode* first, PNode* second) override;
  void* AddUnaryDimension(Bond* bond, GNode* node) override;
  void* AddParameterNode(PNode* node, GeometryBase* geometry, Bond* bond) override;
  void* AddVariable(VNode* node, Bond* bond) override;
  void* AddEquation(LinearEquation* node, const double* constant) override;
  bool AddVariableToEquation(double coefficient, LinearEquation* equation, VNode* variable) override;
  bool AddVariableToEquation(DimSysEquationCoefficient* coefficient, LinearEquation* equation,
                             VNode* variable) override;
  void* AddRule(RuleNode* node, const DimSysRuleData& rule, double order) override;
  void* AddCompositeRule(RuleNode* node, const std::vector<DimSysRuleData>& rules, double order) override;
  void UpdateRuleOrder(RuleNode* node, double order) override;
  void Fix(GNode* node) override;
  void Fix(PNode* node) override;
  void Erase(Node* node) override;
  void SetLabel(Node* node, const char* label) override;
  std::vector<GNode*> ListGNodes() const override;
  std::vector<GNode*> ListPassiveGNodes() const override;
  std::vector<GNode*> ListMovedGNodes() const override;
  std::vector<Bond*> ListDNodes() const override;
  std::vector<Bond*> ListRNodes() const override;
  std::vector<LinearEquation*> ListENodes() const override;
  std::vector<VNode*> ListVNodes() const override;
  std::vector<PNode*> ListPNodes() const override;
  std::vector<RuleNode*> ListRuleNodes() const override;
  std::vector<Bond*> GetDNodesOfG(const GNode* node) const override;
  std::vector<Bond*> GetRNodesOfG(const GNode* node) const override;
  std::vector<GNode*> GetGNodesOfG(const GNode* set) const override;
  GNode* GetSetOfG(const GNode* node) const override;
  std::vector<GNode*> GetGNodesOfD(const Bond* bond) const override;
  GNode* GetGNodeOfR(const Bond* bond) const override;

  // Configuring, solving, and what came of it. [DimSys3DEvaluate.cpp]
  DimSysAutodefineResult Autodefine() override;
  DimSysConfigureResult Configure() override;
  void ResetConfigure() override;
  std::vector<DimSysConfigureFailure> GetConfigureFailures() const override;
  bool Evaluate(const DimSysTransformData* drag, bool full) override;
  void Give(const GNode* node, const Transition& change, bool stays) override;
  bool Follow() override;
  void UndoEvaluation() override;
  void Reset() override;
  void ReadAnew() override;
  bool CheckNextReEvaluateType() const override;
  bool DoAllHold() const override;
  DimSysGNodeStatus GetStatus(const GNode* node) const override;
  DimSysGNodeStatus GetStatus(const PNode* node) const override;
  DimSysGNodeStatus GetVariableStatus(const VNode* node) const override;
  DimSysDNodeStatus GetDimensionStatus(const Bond* bond) const override;
  DimSysDNodeStatus GetEquationStatus(const LinearEquation* node) const override;
  DimSysRuleStatus GetRuleStatus(const RuleNode* node) const override;
  DimSysDNodeStatus GetRuleDStatus(const RuleNode* node) const override;
  bool IsReached(const GNode* node) const override;
  DimSysFreedomExcitationStatus GetExcitationStatus(const Node* node) const override;
  int CountChangesOfFreedom() const override;
  DimSysSatisfiedStatus IsSatisfied(const Node* node, double tolerance, double size) const override;
  DimSysOverdefinedRegionsReturn GetOverdefinedRegions(int& count) const override;
  std::vector<DimSysPieceData> GetOverdefinedRegion(int index, DimSysOverdefinedRegionType* type) const override;
  std::vector<DimSysPieceData> GetPieces(void* key) const override;
  Transition GetTransition(const GNode* node) const override;
  double GetValue(const VNode* node) const override;
  double GetPatternValue(const PatternNode* node) const override;
  double GetEqualDistanceValue(const EqualDistanceNode* node) const override;
  Vec GetHelpPoint(const Bond* bond, const GNode* node) const override;
  double GetHelpParameter(const Bond* bond, const GNode* node) const override;
  UV GetHelpParameters(const Bond* bond, const GNode* node) const override;
  bool GetVersion(DimSysVersionInfo& version) const override;
  bool GetBehaviourVersion(DimSysVersionInfo& version) const override;
  std::vector<DimSysVersionInfo> GetAllBehaviourVersions() const override;

  // Splines; and conics and loops, which the library does not have. [DimSys3DCurves.cpp]
  void* AddSpline(GNode* node, const DimSysBcurveData& data, DimSysBsStatus& status) override;
  void* AddSplineSurface(GNode* node, const DimSysBsSurfaceData& data, DimSysBsStatus& status) override;
  void* AddConic(GNode* node, const DimSysConicData& data, DimSysBsStatus& status) override;
  DimSysBsStatus GetSplineData(const GNode* node, DimSysBcurveData& data) const override;
  DimSysBsStatus UpdateSpline(GNode* node, const DimSysBcurveData& data) override;
  DimSysBsStatus EvaluateSplineAtParameter(const GNode* node, double parameter, int derivatives,
                                           std::vector<Vec>& values) const override;
  DimSysBsStatus GetConicData(const GNode* node, DimSysConicData& data) const override;
  DimSysBsStatus UpdateConic(GNode* node, const DimSysConicData& data) override;
  double EnquireOffset(const GNode* node, DimSysOffsetCurveSide& side) const override;
  bool EvaluateLoopAtParameter(const LoopGeometry* loop, double parameter, int derivatives,
                               std::vector<Vec>& values) const override;
  bool GetLoopParameterForPosition(const LoopGeometry* loop, const Vec& position, double& parameter) const override;

  // Motions and relationships. [DimSys3DRigidBody.cpp]
  bool AddDesiredTranslation(GNode* set, const Vec& direction, std::vector<Bond*>& driving) override;
  bool AddDesiredPlanarTranslation(GNode* set, const Vec& normal, std::vector<Bond*>& driving) override;
  bool AddDesiredRotation(GNode* set, const Vec& axisPoint, const Vec& axis, std::vector<Bond*>& driving) override;
  bool AddDesiredGeneralTransform(GNode* set, std::vector<Bond*>& driving) override;
  bool AddBonds(const JXMRelationship& relationship, std::vector<Bond*>& bonds) override;
  bool SetFindRelationsOption(QOR::FindRelationType type, QOR::FindGeometryType from, QOR::FindGeometryType to,
                              bool find) override;
  bool FindRelationships(const std::vector<DimSysEntityPointerPair>& from,
                         const std::vector<DimSysEntityPointerPair>& to,
                         const std::vector<DimSysEntityPointerPair>& handledBefore,
                         const JXMFindRelationsOptions& options, int tag, JXMFoundRelationships& found) override;
  bool AddDesiredLinearTranslate(const std::vector<GNode*>& nodes, const Vec& direction,
                                 std::vector<Bond*>& bonds) override;
  bool ChangeEntities(const std::vector<GeometryBase*>& geometries,
                      const std::vector<EntityChangeDataUnit>& changes) override;
  DimSysGType GetTypeOfNewGeometry() const { return typeOfNewGeometry_; }  // for the library, which asks back

 private:
  struct Library;

  // Answers the bonds that the library has made since it was last asked.
  std::vector<Bond*> TakeNewBonds();
  bool TakeDesiredMotion(int libraryResult, std::initializer_list<DimSysDType> drivingTypes,
                         std::vector<Bond*>& driving);

  std::unique_ptr<Library> library_;
  DimSysGType typeOfNewGeometry_ = DimSysGTypePoint;
};

}  // namespace VOVERAD019
