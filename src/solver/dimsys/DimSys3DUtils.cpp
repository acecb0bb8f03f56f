/*
 * Translates types and records between the constraint model and the constraint library. Dimension
 * types go through the table kDimensions, which also holds how many geometries a dimension takes;
 * other types go over by number, or by a choice of cases where the two sides differ. Node pointers
 * cross as the library's application pointers and come back through ToNode. A relationship request
 * is built in a fixed order: it is cleared, its ends are filled, and then SetTorusHalfSpaces adds
 * the sides for a torus that is tangent at an edge.
 */
#include "solver/dimsys/DimSys3DUtils.h"

#include "geometry/GeometryUtils.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

using namespace QS3X160000;

namespace {

// Searched from the top, by either type. No model type stands twice here, so a type with a row
// finds that row alone; those without one, such as DimSysDTypePatterned, have no translation.
constexpr struct {
  DimSysDType type;
  QS3X_QSN3_d_type libraryType;
  // Number of geometries, such as 1 for a radius and 3 for a midpoint. Two rows hold 0, the same
  // answer GetDTypeGeometryCount gives for a type without a row, so 0 does not tell the two apart.
  int geometryCount;
} kDimensions[] = {
    {DimSysDTypeDistance, QS3X_QSN3_d_type::Distance, 2},
    {DimSysDTypeAngle, QS3X_QSN3_d_type::Angle, 2},
    {DimSysDTypeConcentric, QS3X_QSN3_d_type::Concentric, 2},
    {DimSysDTypeRadius, QS3X_QSN3_d_type::Radius, 1},
    {DimSysDTypeParallel, QS3X_QSN3_d_type::Parallel, 2},
    {DimSysDTypePerpendicular, QS3X_QSN3_d_type::Perpendicular, 2},
    {DimSysDTypeCoincident, QS3X_QSN3_d_type::Coincident, 2},
    {DimSysDTypeTangent, QS3X_QSN3_d_type::Tangent, 2},
    {DimSysDTypeMajorRadius, QS3X_QSN3_d_type::MajorRadius, 1},
    {DimSysDTypeMinorRadius, QS3X_QSN3_d_type::MinorRadius, 1},
    {DimSysDTypeEqualRadius, QS3X_QSN3_d_type::EqualRadius, 2},
    {DimSysDTypeMidpoint, QS3X_QSN3_d_type::Midpoint, 3},
    {DimSysDTypeDependence, QS3X_QSN3_d_type::Dependence, 2},
    {DimSysDTypeEqualParameter, QS3X_QSN3_d_type::EqualParameter, 2},
    {DimSysDTypeEqualDirection, QS3X_QSN3_d_type::EqualDirection, 2},
    {DimSysDTypeEqualCurvature, QS3X_QSN3_d_type::EqualCurvature, 2},
    {DimSysDTypeEqualFirstDerivative, QS3X_QSN3_d_type::EqualFirstDerivative, 2},
    {DimSysDTypeEqualSecondDerivative, QS3X_QSN3_d_type::EqualSecondDerivative, 2},
    {DimSysDTypeCurveLength, QS3X_QSN3_d_type::CurveLength, 1},
    {DimSysDTypeSymmetric, QS3X_QSN3_d_type::Symmetric, 3},
    {DimSysDTypeHalfAngle, QS3X_QSN3_d_type::HalfAngle, 1},
    {DimSysDTypeCoincidentAroundSpine, QS3X_QSN3_d_type::CoincidentAroundSpine, 2},
    {DimSysDTypeCoincidentWithSpine, QS3X_QSN3_d_type::CoincidentWithSpine, 2},
    {DimSysDTypeEqualHalfAngle, QS3X_QSN3_d_type::EqualHalfAngle, 2},
    {DimSysDTypeEqualCurvatureVector, QS3X_QSN3_d_type::EqualCurvatureVector, 0},
    {DimSysDTypeAnglePlanar, QS3X_QSN3_d_type::AnglePlanar, 0},
    {DimSysDTypeArcLength, QS3X_QSN3_d_type::ArcLength, 3},
};

struct Torus {
  Vec centre;
  Dir axis;
  double majorRadius = 0;
  double minorRadius = 0;
};

bool ReadTorus(const GeometryBase* geometry, Torus& torus) {
  DimSysGType type;
  return geometry->GetGType(type) && type == DimSysGTypeTorus &&
         geometry->GetTorusData(torus.centre, torus.axis, torus.majorRadius, torus.minorRadius, true);
}

// On which side of the tube the other surface touches it: outside all around, or at its centre circle.
QS3X_QSN3_half_space SideOfTorus(const Torus& torus, const GeometryBase* other) {
  DimSysGType type;
  Vec position;
  Dir axis;
  if (!other->GetGType(type) || !other->GetLocation(position, true)) return QS3X_QSN3_half_space::NotGiven;
  if (type == DimSysGTypeCylinder && other->GetAxis(axis, true)) {
    // Take a torus about z with its centre at the origin and majorRadius 5. A cylinder along z
    // gives Positive through (0, 0, 0) or (2, 0, 0), where its axis misses the centre circle, and
    // Negative through (5, 0, 0), where it meets it. One along x through (0, 0, 3) misses the
    // circle too, but lies across the torus axis and gives Negative.
    const bool isAround = AreLinesCoincident(position, axis, torus.centre, torus.axis) ||
                          (!DoesCircleIntersectLine(position, axis, torus.centre, torus.axis, torus.majorRadius) &&
                           AreDirsNearerParallelThanPerpendicular(axis, torus.axis));
    return isAround ? QS3X_QSN3_half_space::Positive : QS3X_QSN3_half_space::Negative;
  }
  if (type == DimSysGTypeSphere) {
    // For the same torus, a sphere centred at (0, 0, 2) gives Positive, at (5, 0, 0) Negative, and
    // at (3, 0, 0) NotGiven.
    if (IsPointOnLine(position, torus.centre, torus.axis)) return QS3X_QSN3_half_space::Positive;
    if (IsPointOnCircle(position, torus.centre, torus.axis, torus.majorRadius)) return QS3X_QSN3_half_space::Negative;
  }
  return QS3X_QSN3_half_space::NotGiven;
}

}  // namespace

bool DimSys3DUtils::DimSysTypeToQS3XType(DimSysDType type, QS3X_QSN3_d_type& libraryType) {
  libraryType = QS3X_QSN3_d_type::Distance;
  for (const auto& row : kDimensions) {
    if (row.type != type) continue;
    libraryType = row.libraryType;
    return true;
  }
  return false;
}

DimSysDType DimSys3DUtils::DimSysTypeFromQS3XType(QS3X_QSN3_d_type type) {
  for (const auto& row : kDimensions)
    if (row.libraryType == type) return row.type;
  // A library type without a row comes back as a distance, which the caller cannot tell from a
  // real one.
  return DimSysDTypeDistance;
}

int DimSys3DUtils::GetDTypeGeometryCount(QS3X_QSN3_d_type type) {
  for (const auto& row : kDimensions)
    if (row.libraryType == type) return row.geometryCount;
  return 0;
}

QS3X_VRM_rule_type DimSys3DUtils::DimSysTypeToQS3XType(DimSysRuleType type) {
  // KeepAngle is the exception to the shared numbers: it goes over as RelativeAngle, while
  // Translate, for example, keeps its 3.
  return type == DimSysRuleTypeKeepAngle ? QS3X_VRM_rule_type::RelativeAngle : Same<QS3X_VRM_rule_type>(type);
}

QS3X_QSN3_drag_transformation DimSys3DUtils::DimSysTypeToQS3XType(DimSysDragTransformation type) {
  switch (type) {
    case DimSysDragTransformationTranslation:
      return QS3X_QSN3_drag_transformation::Translation;
    case DimSysDragTransformationAxialRotation:
      return QS3X_QSN3_drag_transformation::AxialRotation;
    case DimSysDragTransformationRadius:
      return QS3X_QSN3_drag_transformation::Radius;
    case DimSysDragTransformationMinorRadius:
      return QS3X_QSN3_drag_transformation::MinorRadius;
    case DimSysDragTransformationHalfAngle:
      return QS3X_QSN3_drag_transformation::HalfAngle;
    case DimSysDragTransformationAlongCurve:
      return QS3X_QSN3_drag_transformation::AlongCurve;
    // OffsetDistance and ScaleFactor have no case of their own and go over as General.
    default:
      return QS3X_QSN3_drag_transformation::General;
  }
}

DimSysAbortCode DimSys3DUtils::DimSysTypeFromQS3XType(QS3X_VRM_abort_code code) {
  return code == QS3X_VRM_abort_code::Configure ? DimSysAbortCodeVRMConfigure : DimSysAbortCodeVRMAutodefineEvalStart;
}

QS3X_VRM_rule_data DimSys3DUtils::DimSysTypeToQS3XType(const DimSysRuleData& rule) {
  QS3X_VRM_rule_data data;
  for (int i = 0; i < 3; ++i) data.g[i] = HandleOf<QS3X_g_node>(rule.nodes[i]);
  data.type = DimSysTypeToQS3XType(rule.type);
  const Vec &axis = rule.axis, &translate = rule.translateDirection;
  std::ranges::copy(std::array{axis.x, axis.y, axis.z}, data.axis);
  std::ranges::copy(std::array{translate.x, translate.y, translate.z}, data.translate);
  return data;
}

DimSysPieceData DimSys3DUtils::DimSysTypeFromQS3XType(const QS3X_QSN3_piece_data& piece) {
  return {{ToNode(piece.application1), ToNode(piece.application2), ToNode(piece.application3)},
          Same<DimSysPieceType>(piece.type),
          piece.pieces};
}

DimSysVersionInfo DimSys3DUtils::DimSysTypeFromQS3XType(const QS3X_QSN3_version_info& version) {
  return {{version.major, version.minor, version.revision}};
}

JXMFoundRelationship DimSys3DUtils::DimSysTypeFromQS3XType(const QS3X_JXM_dnode_data_s& found) {
  JXMFoundRelationship relationship;
  relationship.type = Same<JXMRelationshipType>(found.type);
  for (int i = 0; i < 3; ++i) relationship.ends[i] = {found.end[i].entity, found.end[i].data};
  return relationship;
}

bool DimSys3DUtils::DimSysTypeToQS3XType(const JXMRelationship& relationship, QS3X_JXM_dnode_data_s& request) {
  // Clears what an earlier use left, so ends beyond the geometries given hold no old handles or
  // sides.
  request = {};
  request.type = Same<QS3X_JXM_relation_type>(relationship.type);
  request.application = relationship.application;
  // The request has three ends, so with four geometries the count is 3 and the last one is left
  // out.
  const std::size_t count = std::min<std::size_t>(relationship.geometries.size(), 3);
  for (std::size_t i = 0; i < count; ++i) {
    GeometryBase* geometry = relationship.geometries[i];
    QS3X_JXM_dimension_end_s& end = request.end[i];
    end.g = HandleOf<QS3X_g_node>(geometry);
    // The request is then only partly filled and must not be sent; AddBonds gives up on this
    // false.
    if (!end.g) return false;
    end.application = ToApplication(geometry);
    // A geometry of another class goes over by its handle and application pointer alone, with
    // entity and data left cleared.
    if (const auto* entity = dynamic_cast<const Geometry*>(geometry)) {
      end.entity = entity->GetEntityTag();
      end.data = entity->GetInstance();
    }
  }
  SetTorusHalfSpaces(relationship, request);
  return true;
}

void DimSys3DUtils::SetTorusHalfSpaces(const JXMRelationship& relationship, QS3X_JXM_dnode_data_s& request) {
  if (relationship.geometries.size() != 2 || relationship.type != JXMRelationshipTypeTangentAtEdge) return;
  const GeometryBase *first = relationship.geometries[0], *second = relationship.geometries[1];
  if (!dynamic_cast<const Geometry*>(first) || !dynamic_cast<const Geometry*>(second)) return;  // none of the model
  Torus a, b;
  const bool isFirstTorus = ReadTorus(first, a), isSecondTorus = ReadTorus(second, b);
  if (isFirstTorus && isSecondTorus) {
    QS3X_QSN3_half_space side = QS3X_QSN3_half_space::NotGiven;
    // Asked first, so two tori on one axis get Positive even when their centre circles coincide.
    // Circles that meet otherwise give Negative; if neither holds, both ends get NotGiven.
    if (AreLinesCoincident(a.centre, a.axis, b.centre, b.axis))
      side = QS3X_QSN3_half_space::Positive;
    else if (DoCirclesIntersect(a.centre, a.axis, a.majorRadius, b.centre, b.axis, b.majorRadius))
      side = QS3X_QSN3_half_space::Negative;
    request.end[0].halfSpace = request.end[1].halfSpace = side;
  } else if (isFirstTorus) {
    // The side goes on the torus's own end; the end of the other surface keeps its cleared value.
    request.end[0].halfSpace = SideOfTorus(a, second);
  } else if (isSecondTorus) {
    request.end[1].halfSpace = SideOfTorus(b, first);
  }
}

}  // namespace VOVERAD019
