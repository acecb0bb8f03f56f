// The bends that stay while the angle between two plates changes.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm2/AngleRules.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// The pair follows the order of the ends. A connector of 0 means that no usable bend was found on
// that side, and the caller needs both. A bend that joins the two plates is preferred to a search
// on each side.
std::pair<AngleRules::BendAtAxis, AngleRules::BendAtAxis> AngleRules::DetermineConnectorsToFixForPlanarAngleRelation(
    const Relation& relation) const {
  const auto [moving0, fixed0] = GetSupportsOfEnd(relation, 0);
  const auto [moving1, fixed1] = GetSupportsOfEnd(relation, 1);
  if (!moving0 && !moving1) return {};
  // The layer that moves stands for its end; the fixed one steps in when no single moving layer
  // was found. One end at least must have a moving one.
  const int face0 = moving0 ? moving0 : fixed0;
  const int face1 = moving1 ? moving1 : fixed1;
  const int plate0 = BaseOf(interaction_).Model()->FaceGetPlate(face0),
            plate1 = BaseOf(interaction_).Model()->FaceGetPlate(face1);
  if (!face0 || !face1 || plate0 == plate1) return {};

  const QOR::Version version = manager_.GetVersion();
  for (const int joint : KYMUtils::AskPlateJoints(version, plate0)) {
    int first = 0, second = 0;
    KYMUtils::AskJointPlates(version, joint, &first, &second);
    const int inner = FindInnerBendFace(joint);
    // The plates of a joint can come in either order, so both are compared.
    if (!inner || (first != plate1 && second != plate1)) continue;
    const BendAtAxis shared{joint, 0};
    // The first bend between the two plates decides. If it is not turned about its inner face the
    // result is empty, and neither further joints nor bends to other plates are tried.
    return IsTurnedAbout(joint, inner) ? std::pair(shared, shared) : std::pair<BendAtAxis, BendAtAxis>();
  }

  GeometryDefinition plane0, plane1;
  kernel_.EntityGetGeometryDefinition(face0, plane0);
  kernel_.EntityGetGeometryDefinition(face1, plane1);
  Axis axis;
  // Parallel plates have no line to measure from, so no nearest bend can be chosen.
  if (!IntersectPlanes(plane0.position, plane0.axis, plane1.position, plane1.axis, &axis.position, &axis.direction)) {
    return {};
  }
  return {FindNearestBend(plate0, axis), FindNearestBend(plate1, axis)};
}

// The one layer that moves with an end of the angle, and the one that stays; 0 for none, or several.
std::pair<int, int> AngleRules::GetSupportsOfEnd(const Relation& relation, int end) const {
  const Relation::EndData* const data = relation.GetEndData(relation.GetReference(end));
  if (!data) return {};
  // Moving supports {12} give 12 if that is a planar layer face, but {12, 13} give 0, since
  // neither can stand for the end alone.
  const auto findOnly = [&](QOR::RelationEndBehaviourType wanted) {
    std::vector<int> faces;
    for (const auto& [support, behaviour] : data->supports) {
      if (support && behaviour == wanted) faces.push_back(support->GetEntityTag());
    }
    const bool isOnlyLayer = faces.size() == 1 && BaseOf(interaction_).Model()->FaceIsLayerFace(faces.front()) &&
                             kernel_.FaceIsPlanar(faces.front());
    return isOnlyLayer ? faces.front() : 0;
  };
  return {findOnly(QOR::RelationEndBehaviourTypeMoving), findOnly(QOR::RelationEndBehaviourTypeFixed)};
}

int AngleRules::FindInnerBendFace(int connector) const {
  int inner = 0, outer = 0;
  std::vector<int> contactEdges;
  KYMUtils::AskJointBendFaces(manager_.GetVersion(), connector, inner, outer, contactEdges);
  return outer ? inner : 0;
}

// The axis of its bend is the one that stays.
bool AngleRules::IsTurnedAbout(int connector, int bendFace) const {
  // Both must hold: the axis type is inside plus offset, and the joint's radius equals that of the
  // inner face. A joint radius of 3 on a bend face of radius 5 fails.
  const QOR::Version version = manager_.GetVersion();
  return KYMUtils::AskJointAxisType(version, connector) ==
             KYMUtils::GetKYMJointAxisType(QOR::ConnectorAxisTypeInsidePlusOffset) &&
         IsEqualLinear(KYMUtils::AskJointRadius(version, connector), kernel_.EntityGetRadius(bendFace));
}

AngleRules::BendAtAxis AngleRules::FindNearestBend(int plate, const Axis& axis) const {
  BendAtAxis nearest;
  for (const int joint : KYMUtils::AskPlateJoints(manager_.GetVersion(), plate)) {
    const int inner = FindInnerBendFace(joint);
    GeometryDefinition bend;
    if (!inner || kernel_.EntityGetGeometryDefinition(inner, bend) == EntityClass::None) continue;
    // A bend can serve as hinge only if it runs parallel to the axis of the angle.
    if (!AreDirsParallel(bend.axis, axis.direction) || !IsTurnedAbout(joint, inner)) continue;
    const double distance = DistanceBetweenLines(axis.position, axis.direction, bend.position, bend.axis);
    // The distance starts at -1, which no real one undercuts, so the first match is taken by the
    // missing connector. After that, 8 gives way to 3, and of equal distances the first stays.
    if (!nearest.connector || distance < nearest.distance) nearest = {joint, distance};
  }
  return nearest;
}

}  // namespace VOVERAD019
