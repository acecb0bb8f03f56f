#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "geometry/Dir.h"
#include "geometry/GeometrySubtype.h"
#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Object;
class Relation;
class Rule;
class SolverSlotdog;

// What a soft rule lets go: a relation, or one group of a class's bonds.
struct SoftRuleData {
  Relation* relation = nullptr;
  bool isTangentAtEdge = false;
  EquivalenceClass* equivalenceClass = nullptr;
  std::vector<Object*> usingObjects;
  std::size_t bondGroupIndex = 0;

  bool operator==(const SoftRuleData&) const = default;
};

// One rule by value, as configure and solver speak of it.
class RuleData {
 public:
  enum CSysRuleType : int { CsysNone, CsysAxisX, CsysAxisY, CsysAxisZ, CsysOrigin, CsysRPFUnder };
  enum PatternRuleType : int { PatternNone, KeepX, KeepY, KeepAxis, DoNotMoveOcc };

  // Who made the rule, and so what it is good for.
  enum InternalRuleType : int {
    Standard = 1,  // as the application or the configure states it
    DNMEntityForVertexTipping,
    KeepRigidFeatureUnder,
    SolverLineOrAxisWithPlane,
    SolverPlate,
    DNMRigidFeatureUnder,
    DNMAxisLockingComposite,
    KeepCurveHeight,
    KeepProfileVertexRigidToEdge,
    DualConditionTippingComposite,
    KeepThicknessFaceRigidToPlate,
    DNRGeneralCornerRowConnectorPlane,
    PlanarAngle,
    SlotdogKeepConnectorsParallel,
    KeepThicknessFaceRigidToConnector,
    KeepWrapCutRigidToConnector,
    KeepEntityDistance,
    KeepEllipseShape,
    DoNotMoveConnector,
    KeepCylinderHeight,
    ScaleCylinder,
    SoftEquivalenceClass,
    SoftRelation,
    AutoRelaxHardOrtholocking,
    ConicControlPoint,
    SelfSymmetryForSameProjection,
    OffsetRelationValue,
    DoNotMoveGroup,
    PlanarAngleRigid,
  };

  // An entity, and what of its geometry the rule is about.
  using Member = std::pair<RefDefPair, GeometrySubtype>;
  using Members = std::vector<Member>;
  using BondEnds = std::pair<RefDefPair, RefDefPair>;

  RuleData() = default;
  explicit RuleData(const Rule& rule);
  RuleData(QOR::RuleType type, const std::vector<RefDefPair>& pairs, const Vec& direction = {},
           CSysRuleType cSysRuleType = CsysNone, PatternRuleType patternRuleType = PatternNone,
           SolverSlotdog* slotdog = nullptr);

  // The fields, of which each kind of rule uses its own.
  QOR::RuleType type{};
  InternalRuleType internalRuleType = Standard;
  Members refDefPairs;
  Vec translateDirOrAxis;
  bool isHardRule = false;
  bool isForAsymmetricBond = false;
  bool isSelfSymmetryRule = false;
  CSysRuleType cSysRuleType = CsysNone;
  PatternRuleType patternRuleType = PatternNone;
  int patternOccurrence = 0;
  std::vector<int> chordEndEntities;
  std::vector<int> compositeRuleMemberPositions;
  SolverSlotdog* slotdog = nullptr;
  int connector = 0;  // of the wrap-cut and thickness-face rules, like the next
  int wrapCut = 0;
  SoftRuleData softRuleData;
  Relation* offsetRelation = nullptr;
  BondEnds bondEndRdps;
  int conicControlPointIndex = -1;  // 0, 1, 2, or none

  QOR::RuleType GetType() const { return type; }
  InternalRuleType GetInternalRuleType() const { return internalRuleType; }
  const Members& GetRefDefPairs() const { return refDefPairs; }
  const Vec& GetTranslateDirOrAxis() const { return translateDirOrAxis; }
  bool GetIsVertexTipping() const { return internalRuleType == DNMEntityForVertexTipping; }
  bool IsDoNotMoveRule() const;
  void SetConicControlPointIndex(int index) {  // others than 0, 1 and 2 change nothing
    if (index >= 0 && index <= 2) conicControlPointIndex = index;
  }

  // Of the first member with the pair; false without one.
  bool SetRefDefGeometrySubType(const RefDefPair& pair, GeometrySubtype subtype);
  void SetSoftRelation(Relation* relation);

  // Of planar angles: about one axis, or about a point of each end. False for other kinds of rules.
  bool GetIsPlanarAngleGlobalRotation() const { return isPlanarAngleGlobalRotation_; }
  void SetIsPlanarAngleGlobalRotation(bool isGlobal) { isPlanarAngleGlobalRotation_ = isGlobal; }
  bool SetPlanarAngleGlobalRotationDetails(const Vec& point, const Dir& axis, int relation);
  bool GetPlanarAngleGlobalRotationDetails(Vec& point, Dir& axis, int& relation, Members& members) const;
  bool SetPlanarAngleLocalRotationDetails(const std::vector<Vec>& points, int relation);
  bool GetPlanarAngleLocalRotationDetails(std::vector<Vec>& points, int& relation, Members& members) const;
  // Of a rigid planar angle: with the rule that it keeps, which is handed over once.
  bool SetPlanarAngleRigidRuleDetails(int relation, const RuleData& rule);
  bool GetPlanarAngleRigidRuleDetails(int& relation, Members& members, RuleData& rule);

  // Who made the rule, its chord and composite members and its planar angle do not count. Equal members must stand in
  // the same order; the order of rules does not ask for that. Hard rules come first. [relations/RuleDataOrder.cpp]
  bool operator==(const RuleData& other) const;
  bool LessThan(const RuleData& other) const;
  bool LessThanIgnoringHardFlag(const RuleData& other) const;

 private:
  bool isPlanarAngleGlobalRotation_ = false;
  int planarAngleRelationId_ = 0;
  std::vector<Vec> planarAngleLocalRotationPoints_;
  Vec planarAngleGlobalRotationPoint_;
  Dir planarAngleGlobalRotationAxis_;
  int planarAngleRigidRelationId_ = 0;
  std::shared_ptr<const RuleData> nestedRuleData_;  // of a rigid planar angle
};

struct RuleDataLessThan {
  bool operator()(const RuleData& a, const RuleData& b) const { return a.LessThan(b); }
};

}  // namespace VOVERAD019
