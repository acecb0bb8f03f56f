#pragma once

#include <cstdio>
#include <memory>
#include <vector>

#include "geometry/Interval.h"
#include "host/Names.h"
#include "solver/dimsys/DimSysRecords.h"
#include "solver/dimsys/Transitions.h"

namespace VOVERAD019 {

class Bond;
class DimSysEquationCoefficient;
class DimSysUserExtension;
class EqualDistanceNode;
class GPlane;
class LinearEquation;
class LoopGeometry;
class LoopNode;
class PNode;
class PatternNode;
class RTNode;
class RuleNode;
class VNode;
struct EntityChangeDataUnit;

// The one door to the constraint library, and the owner of all nodes. Nodes put themselves into the library with the
// Add... operations, which answer the library's handle or null. What the library has not been given it does not know:
// a question about it has the neutral answer.
class DimSys {
 public:
  // The journal gets what the library is asked; it stays the caller's, who calls CloseJournal before closing it.
  static std::unique_ptr<DimSys> CreateDimSys3D(int behaviourVersion, std::FILE* journal);
  virtual ~DimSys();
  DimSys(const DimSys&) = delete;
  DimSys& operator=(const DimSys&) = delete;

  virtual const char* DebugGetDimSysName(bool shortName) const = 0;
  virtual void CloseJournal() = 0;

  void SetUserExtension(DimSysUserExtension* extension) { userExtension_ = extension; }
  DimSysUserExtension* GetUserExtension() const { return userExtension_; }

  // Takes the node over and answers its creation id.
  unsigned AddNode(Node* node);
  // From a node that ends, which may never have been whole.
  void ForgetNode(const Node& node);

  // Geometries. A set in no library node, and any other the library does not take, give null.
  virtual void* AddGeometry(GNode* node) = 0;
  virtual void* AddRelativeTransform(RTNode* node) = 0;
  virtual void* AddPattern(PatternNode* node, GNode* directionOrAxis, DimSysPatternType type) = 0;
  // The flag asks for two lines to stand for the node.
  virtual void* AddEqualDistanceNode(EqualDistanceNode* node, bool& wantsLines) = 0;
  virtual void* AddSpline(GNode* node, const DimSysBcurveData& data, DimSysBsStatus& status) = 0;
  virtual void* AddSplineSurface(GNode* node, const DimSysBsSurfaceData& data, DimSysBsStatus& status) = 0;
  virtual void* AddConic(GNode* node, const DimSysConicData& data, DimSysBsStatus& status) = 0;
  virtual void* AddOffsetCurve(GNode* node, GeometryBase* base) = 0;
  virtual void* AddLoopNode(LoopNode* node) = 0;
  virtual void* AddLoopGeometry(LoopGeometry* node) = 0;
  // Null takes the node out of its set.
  virtual bool MoveToSet(GNode* node, GNode* set) = 0;
  GPlane* CreatePlane(const Vec& position, const Dir& normal);
  // Along X, Y and Z through the origin.
  std::vector<GeometryBase*> GenerateFixedBaseAxisLines();

  // Dimensions. The last node may be a relative transform, a pattern or a shared distance.
  virtual bool IsBondSupported(const Bond* bond) const = 0;
  virtual void* AddDimension(Bond* bond, GNode* first, GNode* second, GNode* third = nullptr,
                             GNode* fourth = nullptr) = 0;
  virtual void* AddDimension(Bond* bond, PNode* first, PNode* second) = 0;
  virtual void* AddUnaryDimension(Bond* bond, GNode* node) = 0;
  virtual void* AddParameterNode(PNode* node, GeometryBase* geometry, Bond* bond) = 0;

  // Equations between variables; one made with a constant keeps it, the other is asked for it.
  virtual void* AddVariable(VNode* node, Bond* bond = nullptr) = 0;
  virtual void* AddEquation(LinearEquation* node, const double* constant = nullptr) = 0;
  virtual bool AddVariableToEquation(double coefficient, LinearEquation* equation, VNode* variable) = 0;
  virtual bool AddVariableToEquation(DimSysEquationCoefficient* coefficient, LinearEquation* equation,
                                     VNode* variable) = 0;

  // Rules are imposed by ascending order.
  virtual void* AddRule(RuleNode* node, const DimSysRuleData& rule, double order) = 0;
  virtual void* AddCompositeRule(RuleNode* node, const std::vector<DimSysRuleData>& rules, double order) = 0;
  virtual void UpdateRuleOrder(RuleNode* node, double order) = 0;
  virtual DimSysRuleStatus GetRuleStatus(const RuleNode* node) const = 0;
  virtual DimSysDNodeStatus GetRuleDStatus(const RuleNode* node) const = 0;
  // One of its groups of geometries can move as a whole.
  bool IsRuleExcited(const RuleNode* node) const;

  // Any node. Fix turns the present state over.
  virtual void Fix(GNode* node) = 0;
  virtual void Fix(PNode* node) = 0;
  virtual void Erase(Node* node) = 0;
  virtual void SetLabel(Node* node, const char* label) = 0;

  // Configuring and solving.
  virtual DimSysAutodefineResult Autodefine() = 0;
  virtual DimSysConfigureResult Configure() = 0;
  virtual void ResetConfigure() = 0;
  virtual std::vector<DimSysConfigureFailure> GetConfigureFailures() const = 0;
  // With a drag, false when that was refused. Without, the statuses tell the outcome. Full solves also what seems to
  // hold.
  virtual bool Evaluate(const DimSysTransformData* drag, bool full) = 0;
  // Where the next Follow finds a node: there it stays, or else only sets out from there.
  virtual void Give(const GNode* node, const Transition& change, bool stays) = 0;
  virtual bool Follow() = 0;    // evaluates with the motions given; false when the others cannot follow
  static const double kStrays;  // what goes so many times as far as it need strays
  virtual void UndoEvaluation() = 0;
  virtual void Reset() = 0;
  // To be told when nodes in the library have come to stand for other geometry, or bonds to mean it in another way:
  // what no solve moves is not asked again.
  virtual void ReadAnew() = 0;
  // The last evaluation still holds.
  virtual bool CheckNextReEvaluateType() const = 0;

  // Statuses. Where all hold, those of nodes only say how free they are.
  virtual bool DoAllHold() const = 0;
  virtual DimSysGNodeStatus GetStatus(const GNode* node) const = 0;
  virtual DimSysGNodeStatus GetStatus(const PNode* node) const = 0;
  virtual DimSysGNodeStatus GetVariableStatus(const VNode* node) const = 0;
  virtual DimSysDNodeStatus GetDimensionStatus(const Bond* bond) const = 0;
  virtual DimSysDNodeStatus GetEquationStatus(const LinearEquation* node) const = 0;
  virtual bool IsReached(const GNode* node) const = 0;  // far quicker than what this says, too
  virtual DimSysFreedomExcitationStatus GetExcitationStatus(const Node* node) const = 0;
  virtual int CountChangesOfFreedom() const = 0;  // rises with whatever may change one of these in a configure
  // Of a dimension or an equation. Angles are held to the tolerance over the size.
  virtual DimSysSatisfiedStatus IsSatisfied(const Node* node, double tolerance, double size) const = 0;
  virtual DimSysOverdefinedRegionsReturn GetOverdefinedRegions(int& count) const = 0;
  virtual std::vector<DimSysPieceData> GetOverdefinedRegion(int index, DimSysOverdefinedRegionType* type) const = 0;
  virtual std::vector<DimSysPieceData> GetPieces(void* key) const = 0;

  // Solved values. A transform is the change of the last evaluation.
  virtual Transition GetTransition(const GNode* node) const = 0;
  // False when nothing changed.
  bool GetTransform(const GNode* node, Xform& change, double* radiusChange = nullptr,
                    double* minorRadiusChange = nullptr) const;
  virtual double GetValue(const VNode* node) const = 0;
  virtual double GetPatternValue(const PatternNode* node) const = 0;
  virtual double GetEqualDistanceValue(const EqualDistanceNode* node) const = 0;
  virtual Vec GetHelpPoint(const Bond* bond, const GNode* node) const = 0;
  virtual double GetHelpParameter(const Bond* bond, const GNode* node) const = 0;
  virtual UV GetHelpParameters(const Bond* bond, const GNode* node) const = 0;

  // Splines, conics and loops. A status of 0 is success.
  virtual DimSysBsStatus GetSplineData(const GNode* node, DimSysBcurveData& data) const = 0;
  virtual DimSysBsStatus UpdateSpline(GNode* node, const DimSysBcurveData& data) = 0;
  virtual DimSysBsStatus EvaluateSplineAtParameter(const GNode* node, double parameter, int derivatives,
                                                   std::vector<Vec>& values) const = 0;
  virtual DimSysBsStatus GetConicData(const GNode* node, DimSysConicData& data) const = 0;
  virtual DimSysBsStatus UpdateConic(GNode* node, const DimSysConicData& data) = 0;
  virtual double EnquireOffset(const GNode* node, DimSysOffsetCurveSide& side) const = 0;
  virtual bool EvaluateLoopAtParameter(const LoopGeometry* loop, double parameter, int derivatives,
                                       std::vector<Vec>& values) const = 0;
  virtual bool GetLoopParameterForPosition(const LoopGeometry* loop, const Vec& position, double& parameter) const = 0;

  // What the library holds, in its own order. Passive geometries were not reached by the configure.
  virtual std::vector<GNode*> ListGNodes() const = 0;
  virtual std::vector<GNode*> ListPassiveGNodes() const = 0;
  // What a solve has moved at some time. All others stand where they were first read.
  virtual std::vector<GNode*> ListMovedGNodes() const = 0;
  virtual std::vector<Bond*> ListDNodes() const = 0;
  virtual std::vector<Bond*> ListRNodes() const = 0;
  virtual std::vector<LinearEquation*> ListENodes() const = 0;
  virtual std::vector<VNode*> ListVNodes() const = 0;
  virtual std::vector<PNode*> ListPNodes() const = 0;
  virtual std::vector<RuleNode*> ListRuleNodes() const = 0;
  virtual std::vector<Bond*> GetDNodesOfG(const GNode* node) const = 0;
  virtual std::vector<Bond*> GetRNodesOfG(const GNode* node) const = 0;
  virtual std::vector<GNode*> GetGNodesOfG(const GNode* set) const = 0;
  virtual GNode* GetSetOfG(const GNode* node) const = 0;  // null outside sets
  virtual std::vector<GNode*> GetGNodesOfD(const Bond* bond) const = 0;
  virtual GNode* GetGNodeOfR(const Bond* bond) const = 0;

  // Desired motions of a set, and relationships. Each makes the bonds that it needs; of a motion the driving ones are
  // appended, of a relationship all replace the list.
  virtual bool AddDesiredTranslation(GNode* set, const Vec& direction, std::vector<Bond*>& driving) = 0;
  virtual bool AddDesiredPlanarTranslation(GNode* set, const Vec& normal, std::vector<Bond*>& driving) = 0;
  virtual bool AddDesiredRotation(GNode* set, const Vec& axisPoint, const Vec& axis, std::vector<Bond*>& driving) = 0;
  virtual bool AddDesiredGeneralTransform(GNode* set, std::vector<Bond*>& driving) = 0;
  virtual bool AddBonds(const JXMRelationship& relationship, std::vector<Bond*>& bonds) = 0;

  // Finding relationships between entities, as far as the options allow them.
  virtual bool SetFindRelationsOption(QOR::FindRelationType type, QOR::FindGeometryType from, QOR::FindGeometryType to,
                                      bool find) = 0;
  virtual bool FindRelationships(const std::vector<DimSysEntityPointerPair>& from,
                                 const std::vector<DimSysEntityPointerPair>& to,
                                 const std::vector<DimSysEntityPointerPair>& handledBefore,
                                 const JXMFindRelationsOptions& options, int tag, JXMFoundRelationships& found) = 0;

  // Changes without bonds, which this system's library does not offer: false, and nothing is changed.
  virtual bool AddDesiredLinearTranslate(const std::vector<GNode*>& nodes, const Vec& direction,
                                         std::vector<Bond*>& bonds) = 0;
  virtual bool ChangeEntities(const std::vector<GeometryBase*>& geometries,
                              const std::vector<EntityChangeDataUnit>& changes) = 0;

  virtual bool GetVersion(DimSysVersionInfo& version) const = 0;
  virtual bool GetBehaviourVersion(DimSysVersionInfo& version) const = 0;
  virtual std::vector<DimSysVersionInfo> GetAllBehaviourVersions() const = 0;

  // Each rises and never falls.
  unsigned CountEvaluations() const { return evaluations_; }
  std::size_t CountNodes() const { return nodes_.size(); }
  // What nodes have read of the model holds as long as this number, which rises with ReadAnew.
  unsigned GetReading() const { return reading_; }

  // True while the library configures.
  bool IsConfigureActive() const { return isConfigureActive_; }
  void TestSetConfigureActive(bool active) { isConfigureActive_ = active; }
  // The geometry whose supports are being added, otherwise null.
  GNode* GetSupportsGNode() const { return supportsGNode_; }
  void SetSupportsGNode(GNode* node) { supportsGNode_ = node; }

 protected:
  DimSys();

  bool isConfigureActive_ = false;
  unsigned evaluations_ = 1, reading_ = 1;

 private:
  DimSysUserExtension* userExtension_ = nullptr;
  GNode* supportsGNode_ = nullptr;
  std::vector<std::unique_ptr<Node>> nodes_;  // in the order of making
};

}  // namespace VOVERAD019
