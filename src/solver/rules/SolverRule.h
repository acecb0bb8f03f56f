#pragma once

#include <memory>
#include <vector>

#include "geometry/EntityClass.h"
#include "geometry/Vec.h"
#include "host/Names.h"
#include "relations/records/RuleData.h"
#include "relations/records/TippingPointData.h"
#include "solver/dimsys/DimSysEnums.h"
#include "solver/dimsys/DimSysRecords.h"

namespace VOVERAD019 {

class Bond;
class Geometry;
class GeometryBase;
class GNode;
class RuleNode;
class Set;
class Solver;
class SolverWrapCut;
class TypedBond;

// What becomes of a rule that is there already.
enum class RuleUpdateBehaviour { Keep, Rebuild, SetPriority };

// What one rule is in the constraint model. A soft rule is a node that the library may decline, a hard one a bond or
// fixed geometry. Geometry and bonds that support it belong to the dimension system, and stay there.
class SolverRule {
 public:
  // Null when it cannot be built. Soft rules are imposed by ascending priority.
  static std::unique_ptr<SolverRule> Create(Solver& solver, const RuleData& rule, double priority);
  ~SolverRule();

  // Of a rule that has a node; others stay as they are.
  void Update(RuleUpdateBehaviour behaviour, double priority);
  void Rebuild(double priority);
  void RemoveFromQuaSen();

  RuleNode* GetRuleNode() const { return ruleNode_; }      // null for a hard rule, and for one that was not taken
  Bond* GetHardRuleBond() const { return hardRuleBond_; }  // null for a soft rule
  int GetRuleSolverStatus() const { return status_; }      // as the configure knows it
  void SetRuleSolverStatus(int status) { status_ = status; }
  bool ComputeSolveStatus(QOR::SolveStatus& status) const;  // false when that cannot be told
  const std::vector<SolverRule*>& TestGetUsingCompositeRules() const { return usingCompositeRules_; }

 private:
  // One thing that the library keeps. A rule of several keeps all of them or none.
  struct Component {
    std::vector<GNode*> nodes;
    DimSysRuleType type;
    Vec direction;
  };
  using Member = RuleData::Member;

  SolverRule(Solver& solver, const RuleData& rule) : solver_(solver), data_(rule) {}

  bool BuildHardRule();
  bool BuildSoftRule(double priority);
  bool AddComponents();
  void MakeRuleNode(double priority);
  void JoinRulesOfMembers();
  void AddComponent(const std::vector<GNode*>& nodes, DimSysRuleType type, const Vec& direction) {
    components_.push_back({nodes, type, direction});
  }

  // The geometry of the members, in their order; none when one has none. A feature may turn the direction.
  // [SolverRuleGeometry.cpp]
  std::vector<GNode*> GetGeometries(Vec& direction);
  GNode* GetGeometryForRefDef(const Member& member, Vec& direction);
  GNode* GetPatternGeometry(int pattern);
  Set* GetOrMakeRigidSet(const RefDefPair& pair);  // of a group of the entity alone
  Geometry* GetModelGeometry(const RefDefPair& pair, bool allowFreeForm = false);
  // What supports a rule. Null when it is not taken.
  GeometryBase* AddConstruction(EntityClass kind, const Vec& position, const Vec& axis, double radius = 0);
  TypedBond* AddBond(DimSysDType type, const std::vector<GeometryBase*>& geometries, double value = 0);
  GeometryBase* CopyIntoSet(GeometryBase* geometry, Set* set);

  // Rules as the application states them. [SolverRuleStandard.cpp]
  bool ReclassifyStandardRule();
  bool AddStandard();
  bool AddCoincidentWithLineOrAxis();
  bool AddCoincidentWithPlate();
  bool FixGeometries();
  bool MakeOrthoLockingBond();
  bool AdjustStandardRuleGeometries(std::vector<GNode*>& nodes, const Vec& direction);
  bool CopyIntoRigidSet(std::vector<GNode*>& nodes);
  bool PutPlaneThroughLine(std::vector<GNode*>& nodes);
  bool MakePerpendicularConstructionLine(std::vector<GNode*>& nodes);
  bool MakeConeSlideConstruction(std::vector<GNode*>& nodes);
  void MoveSetWithGeometry(std::vector<GNode*>& nodes);
  Set* FindSetToTranslate(GeometryBase& plane, const Vec& direction) const;

  // Curves and cylinders that keep their height or angle while their ends move apart. [SolverRuleHeights.cpp]
  struct KeptValue {
    GeometryBase* first = nullptr;  // null when it cannot be kept
    GeometryBase* second = nullptr;
    double value = 0;
  };
  struct StretchedCylinder;
  KeptValue MakeHeightLockingConstruction();
  bool TieArcToChord(GeometryBase& arc, GeometryBase* chord, GeometryBase* middle,
                     const std::vector<GeometryBase*>& ends);
  bool StretchCylinder(StretchedCylinder& cylinder);
  bool AddSpokes(StretchedCylinder& cylinder);
  GeometryBase* AddCentre(const StretchedCylinder& cylinder, const Vec& position, GeometryBase* round);
  bool HoldEnd(const StretchedCylinder& cylinder, int end);
  KeptValue MakeStretchyHeightConstruction();
  KeptValue MakeStretchyScalingConstruction();
  bool MakeKeptValueBond(const KeptValue& kept, DimSysDType type);
  bool AddKeepCurveHeight();

  // What moves with another entity, as long as the rule holds. [SolverRuleRigid.cpp, SolverRuleTipping.cpp]
  bool AddRigid(GeometryBase* geometry, Set* set);
  bool AddPointRigidToEntity(GeometryBase* point, const Member& entity);
  Set* FindRigidSet(const Member& entity);
  Set* FindGroupSet(int entity) const;
  bool AddProfileVertexRigidToEdge();
  bool AddRigidFeatureOnUnder();
  bool AddUnderOfRigidFeature();
  bool AddThicknessFacesRigidToPlate();
  bool AddThicknessFaceRigidToConnector();
  bool AddWrapCutRigidToConnector();
  SolverWrapCut* FindWrapCut() const;

  // What stays, all together. [SolverRuleTipping.cpp]
  bool AddTippingComponents(const std::vector<TippingPointData>& points);
  bool AddVertexTipping();
  bool AddDualConditionTipping();
  bool AddEachMember(bool makeMissing);
  bool AddConnector();
  bool AddGeneralCornerPlane();
  bool AddConicControlPoint();

  // Shapes that are held by constructions. [SolverRuleShapes.cpp]
  bool AddPlanarAngle();
  bool AddPlanarAngleAxis();
  bool AddPlanarAnglePoints();
  bool AddRigidPlanarAngle();
  bool AddEllipseShape();
  bool AddBendEndCapDistance();
  bool AddParallelSlotEnds();
  bool AddSelfSymmetry();

  // Bonds that the solver has made already, and may now let go. [SolverRuleBonds.cpp]
  bool RelaxOffsetValue();
  bool RelaxEquivalenceClass();
  bool RelaxRelation();
  void WrapBonds(const std::vector<Bond*>& bonds);

  Solver& solver_;
  RuleData data_;
  RuleNode* ruleNode_ = nullptr;
  Bond* hardRuleBond_ = nullptr;
  int status_ = 0;                                // the configure's RuleSolverStatus
  std::vector<Component> components_;             // of a soft rule
  std::vector<SolverRule*> usingCompositeRules_;  // those that this one is a member of
};

}  // namespace VOVERAD019
