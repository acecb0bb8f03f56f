/*
 * Translates a cluster's behaviour class into text for logs. The enum value is the index into a
 * constant table whose entries pair a long name with a short label, and the caller's flag picks
 * one of the two. Values outside the table and entries left empty both come out as unknown.
 */
#include "configure/behaviour/ConfigureRuleCluster.h"

#include <iterator>

namespace VOVERAD019 {
namespace {

// The defaults serve twice: for an empty entry in the table and for a value beyond it.
struct ClassName {
  const char* name = "RuleBehaviourClassUnknown";
  const char* label = "Unknown";
};

// Entries stand in the order of ClusterBehaviourClass, so a new enumerator needs an entry at the
// same place, or the later classes get the name of a neighbour. The empty ones keep the places of
// CentrePointKeepRadius (12), ExtremePointBehaviour (14) and WrapCutConnectorDoNotMove (38).
// Labels are not unique: 20 and 29 are both BlendRadius, 27 and 28 both AxisLocking.
constexpr ClassName kClassNames[] = {
    {"RuleBehaviourClassNotSet", "NotSet"},
    {"SoftRelationsAndECs", "SoftRelationsAndECs"},
    {"RuleBehaviourClassSelfSymmetry", "SelfSymmetry"},
    {"RuleBehaviourClassRelationEndDataMoving", "RelationEndDataMoving"},
    {"RuleBehaviourClassRelationEndData", "RelationEndData"},
    {"RuleBehaviourClassUserDefined", "UserDefined"},
    {"ClusterBehaviourClassGeneralCornerRowConnectorsPlane", "GeneralCornerRowPlane"},
    {"RuleBehaviourClassAsymmetricActivation_SM", "AsymActivation/SM"},
    {"RuleBehaviourClassPlanarAngleAxis", "PlanarAngleAxis"},
    {"RuleBehaviourClassPlanarAngleEndKeepCoi", "PlanarAngleEndKeepCoi"},
    {"RuleBehaviourClassAngleEndKeepRigid", "AngleEndRigid"},
    {"RuleBehaviourClassNewOperationRelationAndECs", "NewOperationRelationAndECs"},
    {},
    {"MidPointBehaviour", "MidPointBehaviour"},
    {},
    {"RuleBehaviourClassAsymmetricActivation_RPF", "AsymActivation/RPF"},
    {"RuleBehaviourClassObjectBehaviour_SMDoNotMovePlate", "SMDoNotMovePlate"},
    {"ClusterBehaviourClassObjectBehaviour_RPFDoNotMoveUnder ", "RPFDoNotMoveUnder"},
    {"RuleBehaviourClassSMConnectorAxisRigid", "SMConnectorAxisRigid"},
    {"RuleBehaviourClassObjectBehaviour_RPFCsys", "RPFCsys"},
    {"RuleBehaviourClassObjectBehaviour_BlendRadius", "BlendRadius"},
    {"RuleBehaviourClassCoplaxisPlane", "CoplaxisPlane"},
    {"RuleBehaviourClassCoplaxisMember", "CoplaxisMember"},
    {"KeepPlaneConnectorsOfSlotdogParallel", "KeepSlotdogParallel"},
    {"ConeSlidePrevention", "ConeSlide"},
    {"RuleBehaviourClassOrtholocking", "Ortholocking"},
    {"KeepArcHeight", "KeepArcHeight"},
    {"ClusterBehaviourClassAxisLockingRotationAxis", "AxisLocking"},
    {"ClusterBehaviourClassAxisLockingHotdog", "AxisLocking"},
    {"RuleBehaviourClassBlendRadius", "BlendRadius"},
    {"RuleBehaviourClassSizeLocking", "SizeLocking"},
    {"OffsetValue", "OffsetValue"},
    {"EllipseKeepRadiusRatio", "EllipseKeepRadiusRatio"},
    {"RuleBehaviourClassPatternDirection", "PatternDirection"},
    {"RuleBehaviourClassPatternOccurrence", "PatternOccurrence"},
    {"RuleBehaviourClassPatternSpacing", "PatternSpacing"},
    {"SlotdogRadiusConeSlideHalfAngle", "SlotdogRadius"},
    {"SlotdogGeneralBehaviour", "SlotdogGeneral"},
    {},
    {"ClusterBehaviourClassObjectBehaviour_WrapCutConnectorRigidity", "WrapCutConnectorRigidity"},
    {"ClusterBehaviourClassObjectBehaviour_WrapCutFaceRigidity", "WrapCutFaceRigidity"},
    {"RelationEndDataMovingPreference", "RelationEndDataMovingPreference"},
    {"RuleBehaviourClassTipping", "Tipping"},
    {"ClusterBehaviourClassKeepFullWidthPlate", "KeepFullWidthPlate"},
    {"FullWidthThicknessFaceDoNotMove", "FullWidthThicknessFaceDNM"},
    {"RuleBehaviourClassObjectBehaviour_SMThicknessFaceRigidity ", "ThicknessFaceKeepRigid"},
    {"ClusterBehaviourClassProfileOpenEndRigidity", "ProfileOpenEndRigidity"},
    {"ClusterBehaviourClassKeepCoiAcrossSymmetryPlane", "KeepCoiAcrossSymmetry"},
};

}  // namespace

const char* ConfigureRuleCluster::GetClusterBehaviourClassString(ClusterBehaviourClass behaviour, bool isShort) {
  // The enum is based on int, so it can hold numbers that have no enumerator. With 48 entries, 47
  // is the last known value, and -1 or 48 falls back to the defaults.
  const bool isKnown = behaviour >= 0 && behaviour < std::ssize(kClassNames);
  // The copy holds only pointers to string literals, so the returned text stays valid after it is
  // gone.
  const ClassName found = isKnown ? kClassNames[behaviour] : ClassName();
  return isShort ? found.label : found.name;
}

}  // namespace VOVERAD019
