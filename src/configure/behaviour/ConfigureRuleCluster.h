#pragma once

#include <set>
#include <utility>
#include <vector>

#include "configure/ConfigureRule.h"

namespace VOVERAD019 {

// Rules that stand for one behaviour, in the order in which they are tried. The behaviour graph orders them by what
// they hold.
class ConfigureRuleCluster {
 public:
  // The lower one decides first.
  enum ClusterBehaviourClass : int {
    NotSet,
    SoftRelationsAndECs,
    SelfSymmetry,
    RelationEndDataMoving,
    RelationEndData,
    UserDefined,
    GeneralCornerRowConnectorsPlane,
    AsymmetricActivationOfPlate,
    PlanarAngleAxis,
    PlanarAngleEndKeepCoi,
    AngleEndKeepRigid,
    NewOperationRelationAndECs,
    CentrePointKeepRadius,
    MidPointBehaviour,
    ExtremePointBehaviour,
    AsymmetricActivationOfRPF,
    DoNotMovePlate,
    DoNotMoveRPFUnder,
    ConnectorAxisRigid,
    RPFCsys,
    BlendRadiusBehaviour,
    CoplaxisPlane,
    CoplaxisMember,
    KeepSlotdogParallel,
    ConeSlidePrevention,
    Ortholocking,
    KeepArcHeight,
    AxisLockingRotationAxis,
    AxisLockingHotdog,
    BlendRadius,
    SizeLocking,
    OffsetValue,
    EllipseKeepRadiusRatio,
    PatternDirection,
    PatternOccurrence,
    PatternSpacing,
    SlotdogRadius,
    SlotdogGeneral,
    WrapCutConnectorDoNotMove,
    WrapCutConnectorRigidity,
    WrapCutFaceRigidity,
    RelationEndDataMovingPreference,
    Tipping,
    KeepFullWidthPlate,
    FullWidthThicknessFaceDoNotMove,
    ThicknessFaceRigidity,
    ProfileOpenEndRigidity,
    KeepCoiAcrossSymmetryPlane,
  };

  // What the behaviour is about where the entities of the rules do not say it: a plate, blend, pattern, feature or
  // slot, with the faces and plates that decide on it.
  struct Subject {
    int tag = 0;
    std::vector<int> faces;
    std::set<int> plates;

    bool operator==(const Subject&) const = default;
  };

  ConfigureRuleCluster(ClusterBehaviourClass behaviour, std::vector<ConfigureRule> rules)
      : ConfigureRuleCluster(behaviour, std::move(rules), {}) {}
  ConfigureRuleCluster(ClusterBehaviourClass behaviour, std::vector<ConfigureRule> rules, Subject subject)
      : behaviour_(behaviour), rules_(std::move(rules)), subject_(std::move(subject)) {}

  static const char* GetClusterBehaviourClassString(ClusterBehaviourClass behaviour, bool isShort);  // for logs

  ClusterBehaviourClass GetBehaviourClass() const { return behaviour_; }
  const std::vector<ConfigureRule>& GetRules() const { return rules_; }
  const Subject& GetSubject() const { return subject_; }

 private:
  ClusterBehaviourClass behaviour_;
  std::vector<ConfigureRule> rules_;
  Subject subject_;
};

}  // namespace VOVERAD019
