#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"

// Joints, each between two plates of sheet metal.
namespace VOVERAD019 {

namespace {

constexpr struct {
  QOR::ConnectorAxisType type;
  int token;
} kAxisTypes[] = {
    {QOR::ConnectorAxisTypeDefault, KYM::JointAxis::Default},
    {QOR::ConnectorAxisTypeInside, KYM::JointAxis::Inside},
    {QOR::ConnectorAxisTypeInsidePlusOffset, KYM::JointAxis::InsidePlusOffset},
    {QOR::ConnectorAxisTypeOutside, KYM::JointAxis::Outside},
    {QOR::ConnectorAxisTypeOutsidePlusOffset, KYM::JointAxis::OutsidePlusOffset},
};

// The row for which the test holds; that of the default, and the flag, when there is none.
template <class Test>
const auto& FindAxisType(int* isUnknown, const Test& test) {
  const auto* row = std::ranges::find_if(kAxisTypes, test);
  const bool isKnown = row != std::end(kAxisTypes);
  if (isUnknown) *isUnknown = isKnown ? 0 : 1;
  return isKnown ? *row : kAxisTypes[0];
}

}  // namespace

// Questions.

void KYMUtils::AskJointPlates(QOR::Version version, KernelTag joint, KernelTag* first, KernelTag* second,
                              Result* result) {
  KernelTag plates[2] = {};
  Try(joint != 0, result, [&] { return KYM_JOINT_ask_plates(joint, OptionsFor(version), &plates[0], &plates[1]); });
  if (first) *first = plates[0];
  if (second) *second = plates[1];
}

double KYMUtils::AskJointRadius(QOR::Version version, KernelTag joint, Result* result) {
  const double radius = AskValue(KYM_JOINT_ask_radius, version, joint, result);
  if (joint != 0) SetResult(result, QOR::ResultTypeSuccess);  // what is no joint has none
  return radius;
}

int KYMUtils::AskJointAxisType(QOR::Version version, KernelTag joint, Result* result) {
  return AskValue<int>(KYM_JOINT_ask_axis_type, version, joint, result, KYM::JointAxis::Default);
}

int KYMUtils::AskJointIdentifier(QOR::Version version, KernelTag joint, Result* result) {
  return AskValue(KYM_JOINT_ask_identifier, version, joint, result);
}

QOR::ConnectorAxisType KYMUtils::GetConnectorAxisType(int token, int* isUnknown) {
  return FindAxisType(isUnknown, [&](const auto& row) { return row.token == token; }).type;
}

int KYMUtils::GetKYMJointAxisType(QOR::ConnectorAxisType axisType, int* isUnknown) {
  return FindAxisType(isUnknown, [&](const auto& row) { return row.type == axisType; }).token;
}

// Changes.

KernelTag KYMUtils::MakeJoint(QOR::Version version, KernelTag firstPlate, KernelTag secondPlate, int identifier,
                              const double* radius, int axisType, Result* result) {
  const KYM_PLATE_make_joint_o_s options{
      .hasRadius = radius != nullptr, .radius = radius ? *radius : 0, .axisType = axisType};
  KernelTag joint = 0;
  const bool isMade = Try(firstPlate != 0 && secondPlate != 0, result, [&] {
    return Journalled(KYM_NAMED(KYM_PLATE_make_joint), firstPlate, secondPlate, identifier,
                      OptionsFor(version, options), &joint);
  });
  return isMade ? joint : 0;
}

void KYMUtils::SetJointIdentifier(QOR::Version version, KernelTag joint, int identifier, Result* result) {
  Try(joint != 0 && identifier != 0, result,
      [&] { return Journalled(KYM_NAMED(KYM_JOINT_set_identifier), joint, identifier, OptionsFor(version)); });
}

void KYMUtils::SetJointRadius(QOR::Version version, KernelTag joint, double radius, Result* result) {
  Try(joint != 0, result,
      [&] { return Journalled(KYM_NAMED(KYM_JOINT_set_radius), joint, radius, OptionsFor(version)); });
}

void KYMUtils::SetJointAxisType(QOR::Version version, KernelTag joint, int axisType, Result* result) {
  Try(joint != 0, result,
      [&] { return Journalled(KYM_NAMED(KYM_JOINT_set_axis_type), joint, axisType, OptionsFor(version)); });
}

void KYMUtils::DeleteJoint(QOR::Version version, KernelTag joint, Result* result) {
  Try(joint != 0, result, [&] { return Journalled(KYM_NAMED(KYM_JOINT_delete), joint, OptionsFor(version)); });
}

// The joint between two plates.

bool KYMUtils::FindJointBetweenPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate, KernelTag* joint,
                                      Result* result) {
  Result outcome = QOR::ResultTypeSuccess;
  const KernelTags joints = AskPlateJoints(version, plate, &outcome);
  KernelTag found = 0;
  for (const KernelTag candidate : joints) {
    KernelTag first = 0;
    KernelTag second = 0;
    AskJointPlates(version, candidate, &first, &second, &outcome);
    if (outcome != QOR::ResultTypeSuccess) break;
    if (first != otherPlate && second != otherPlate) continue;
    found = candidate;
    break;
  }
  if (joint) *joint = found;
  SetResult(result, outcome);
  return found != 0;
}

KernelTag KYMUtils::GetJointConnectingPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate) {
  const KernelTags joints = AskPlateJoints(version, plate);
  const auto connects = [&](KernelTag joint) {
    KernelTag first = 0;
    KernelTag second = 0;
    AskJointPlates(version, joint, &first, &second);
    return joint != 0 && (first == otherPlate || second == otherPlate);
  };
  const auto last = std::find_if(joints.rbegin(), joints.rend(), connects);
  return last == joints.rend() ? 0 : *last;
}

// Plates that look at each other.

bool KYMUtils::IsJointParallel(QOR::Version version, KernelTag joint, Result* result) {
  KernelTag plates[2] = {};
  Result outcome = QOR::ResultTypeSuccess;
  AskJointPlates(version, joint, &plates[0], &plates[1], &outcome);
  KernelTags sides[2][2];
  if (outcome == QOR::ResultTypeSuccess) {
    AskPlateLayerFacesBySide(version, plates[0], &sides[0][0], &sides[0][1]);
    AskPlateLayerFacesBySide(version, plates[1], &sides[1][0], &sides[1][1], &outcome);
  }
  SetResult(result, outcome);

  // The outward normals of the two layer faces that lie nearest to each other tell.
  struct LayerPlane {
    Vec position;
    Dir normal;
  } planes[2][2];
  for (int plate = 0; plate < 2; ++plate) {
    for (int side = 0; side < 2; ++side) {
      LayerPlane& plane = planes[plate][side];
      const KernelTags& faces = sides[plate][side];
      if (faces.empty() || !BXUtils().FaceGetPlaneData(faces.front(), plane.normal, &plane.position)) return false;
    }
  }
  if (!AreDirsParallel(planes[0][0].normal, planes[1][0].normal)) return false;
  double nearest = HUGE_VAL;
  bool faceEachOther = false;
  for (const LayerPlane& a : planes[0]) {
    for (const LayerPlane& b : planes[1]) {
      const double distance = DistancePointToPlane(a.position, b.position, b.normal);
      if (distance >= nearest) continue;
      nearest = distance;
      faceEachOther = !AreDirsEqual(a.normal, b.normal);
    }
  }
  return faceEachOther;
}

bool KYMUtils::IsJointBetweenPlatesParallel(QOR::Version version, KernelTag plate, KernelTag otherPlate,
                                            Result* result) {
  KernelTag joint = 0;
  return FindJointBetweenPlates(version, plate, otherPlate, &joint, result) && IsJointParallel(version, joint, result);
}

}  // namespace VOVERAD019
