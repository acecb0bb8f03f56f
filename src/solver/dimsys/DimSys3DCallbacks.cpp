#include "solver/dimsys/DimSys3DCallbacks.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "solver/dimsys/DimSys3DLibrary.h"
#include "solver/dimsys/DimSysUserExtension.h"
#include "solver/dimsys/DirectedDistanceBond.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/dimsys/PlanarAngleBond.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/PatternConstraint.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/RTConstraint.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

using Utils = DimSys3DUtils;

// What the library hands back of a node: the node itself.
template <class Kind>
Kind* As(void* application) {
  return static_cast<Kind*>(Utils::ToNode(application));
}
template <class Kind>
Kind* Is(void* application) {
  return dynamic_cast<Kind*>(Utils::ToNode(application));
}

GeometryBase* ToGeometry(void* g) { return g ? As<GNode>(g)->AsGeometry() : nullptr; }
const TypedBond* ToTypedBond(void* d) { return d ? As<Bond>(d)->AsTypedBond() : nullptr; }

DimSysUserExtension* ExtensionOf(void* system) {
  return system ? static_cast<DimSys*>(system)->GetUserExtension() : nullptr;
}

void Write(const Vec& v, double out[3]) { std::ranges::copy(std::array{v.x, v.y, v.z}, out); }

void Write(const KernelMatrix& matrix, double out[4][4]) { std::ranges::copy(matrix, &out[0][0]); }

// Values of geometries, in the assembly.

QS3X_QSN3_g_type TypeOfG(void* g) {
  const auto& dimSys = static_cast<const DimSys3D&>(As<GNode>(g)->GetDimSys());
  return Utils::Same<QS3X_QSN3_g_type>(dimSys.GetTypeOfNewGeometry());
}

int StandsForOthers(void* g) {
  const auto* geometry = ToGeometry(g);
  return geometry && geometry->StandsForOthers();
}

int IsPivot(void* g) {
  const auto* geometry = ToGeometry(g);
  return geometry && geometry->IsPivot();
}

QS3X_g_node* TurnsWith(void* g) {
  const auto* geometry = ToGeometry(g);
  return geometry ? Utils::HandleOf<QS3X_g_node>(geometry->GetTurnsWith()) : nullptr;
}

int CanInvert(void* g) {
  const auto* geometry = ToGeometry(g);
  return geometry && geometry->GetAllowCircleInversion();
}

int IsRoundEnd(void* g) {
  const auto* geometry = Is<Geometry>(g);
  DimSysUserExtension* const extension = geometry ? geometry->GetDimSys().GetUserExtension() : nullptr;
  return extension ? static_cast<int>(extension->FindRoundEnd(geometry->GetEntityTag())) : 0;
}

int IsDatum(void* g) {
  const auto* geometry = Is<Geometry>(g);
  return geometry && BXUtils().EntityGetClass(geometry->GetEntityTag()) == EntityClass::Plane;
}

// A find would take neutral values for true ones, and so would the next solve.
void NoteWhetherRead(void* g, bool isRead) {
  if (isRead) return;
  if (JXMCallGuard* const call = JXMCallGuard::GetCurrent()) call->areValuesMissing = true;
  As<GNode>(g)->GetDimSys().ReadAnew();
}

void Location(double out[3], void* g) {
  Vec location;
  NoteWhetherRead(g, As<GeometryBase>(g)->GetLocation(location, true));
  Write(location, out);
}

template <bool (GeometryBase::*Get)(Dir&, bool) const>
void Direction(double out[3], void* g) {
  Dir direction;
  NoteWhetherRead(g, (As<GeometryBase>(g)->*Get)(direction, true));
  Write(direction, out);
}

double Radius(void* g) {
  double radius = 0;
  NoteWhetherRead(g, As<GeometryBase>(g)->GetRadius(radius));
  return radius;
}

void ConeData(void* g, double position[3], double axis[3], double* radius, double* sine, double* cosine) {
  Vec location;
  Dir direction;
  double halfAngle = 0;
  NoteWhetherRead(g, As<GeometryBase>(g)->GetConeData(location, direction, *radius, halfAngle, true));
  Write(location, position);
  Write(direction, axis);
  *sine = std::sin(halfAngle);
  *cosine = std::cos(halfAngle);
}

void TorusData(void* g, double centre[3], double axis[3], double* majorRadius, double* minorRadius, int* flag) {
  Vec location;
  Dir direction;
  NoteWhetherRead(g, As<GeometryBase>(g)->GetTorusData(location, direction, *majorRadius, *minorRadius, true));
  Write(location, centre);
  Write(direction, axis);
  *flag = 0;
}

void EllipseData(void* g, double centre[3], double axis[3], double majorDirection[3], double* majorRadius,
                 double* minorRadius) {
  Vec location;
  Dir normal, major;
  NoteWhetherRead(g, As<GeometryBase>(g)->GetEllipseData(location, normal, major, *majorRadius, *minorRadius, true));
  Write(location, centre);
  Write(normal, axis);
  Write(major, majorDirection);
}

// Dimensions.

QS3X_QSN3_d_type TypeOfD(void* d) {
  DimSysDType type = DimSysDTypeCoincident;
  As<Bond>(d)->GetDType(type);
  QS3X_QSN3_d_type libraryType;
  Utils::DimSysTypeToQS3XType(type, libraryType);
  return libraryType;
}

double ValueOfD(void* d) {
  double value = 0;
  As<Bond>(d)->GetValue(value);
  return value;
}

int IsRigid(void* d) {
  bool isRigid = false;
  As<Bond>(d)->GetRigid(isRigid);
  return isRigid;
}

QS3X_g_node* PlaneOfAngle(void* d) {
  const auto* bond = Is<PlanarAngleBond>(d);
  return bond ? Utils::HandleOf<QS3X_g_node>(bond->GetPlaneGeometry()) : nullptr;
}

int DirectedDistance(void* d, double[3], void** g) {
  const auto* bond = Is<DirectedDistanceBond>(d);
  if (!bond) return 0;
  *g = Utils::HandleOf<QS3X_g_node>(bond->GetDirectionGeometry());
  return 2;  // along a geometry's direction
}

QS3X_QSN3_half_space HalfSpace(void* d, void* g) {
  const auto* geometry = ToGeometry(g);
  if (const auto* bond = ToTypedBond(d)) return Utils::Same<QS3X_QSN3_half_space>(bond->GetHalfSpaceForGeom(geometry));
  if (const auto* bond = Is<EqualDistanceConstraint>(d))
    return Utils::Same<QS3X_QSN3_half_space>(bond->GetHalfSpaceForGeom(geometry));
  return QS3X_QSN3_half_space::NotGiven;
}

QS3X_QSN3_dimension_to DimensionTo(void* d, void* g) {
  const auto* bond = ToTypedBond(d);
  return Utils::Same<QS3X_QSN3_dimension_to>(bond ? bond->GetDimToComponentForGeom(ToGeometry(g))
                                                  : DimSysDimensionToGeometry);
}

QS3X_QSN3_d_type EqualRadiusOf(void* d, void* g) {
  const auto* bond = ToTypedBond(d);
  return bond && bond->GetEqualRadiusMinorRadiusForGeom(ToGeometry(g)) ? QS3X_QSN3_d_type::MinorRadius
                                                                       : QS3X_QSN3_d_type::MajorRadius;
}

int HelpPoint(double out[3], void* d, void* g) {
  constexpr int kGiven = 0, kNone = 3;
  const auto* bond = ToTypedBond(d);
  Vec point;
  if (!bond || !bond->GetHelpPoint(ToGeometry(g), point)) return kNone;
  Write(point, out);
  return kGiven;
}

int HelpParameterStatus(void* d, void* g, double* parameter) {
  constexpr int kGiven = 0, kNone = 1;
  const auto* bond = ToTypedBond(d);
  auto* geometry = ToGeometry(g);
  if (!bond || !geometry) return kGiven;  // and nothing written: the nearest point
  return bond->GetHelpParams(geometry, parameter, nullptr) ? kGiven : kNone;
}

void HelpParameters(double* u, double* v, void* d, void* g) {
  *u = *v = 0;
  if (const auto* bond = ToTypedBond(d)) bond->GetHelpParams(ToGeometry(g), u, v);
}

double ConstantOfE(void* e) { return As<LinearEquation>(e)->GetConstantValue(); }

double CoefficientValue(int, int, void* coefficient) {
  return static_cast<DimSysEquationCoefficient*>(coefficient)->GetValue();
}

// Going on or not.

bool ShouldContinue(void* system, DimSysAbortCode code) {
  if (LibraryRequest::HasException()) return false;
  DimSysUserExtension* extension = ExtensionOf(system);
  return !extension || extension->ShouldContinue(code);
}

QS3X_QSN3_abort_response AbortCheck(void* system, QS3X_QSN3_abort_code code) {
  return ShouldContinue(system, Utils::Same<DimSysAbortCode>(code)) ? QS3X_QSN3_abort_response::GoOn
                                                                    : QS3X_QSN3_abort_response::Stop;
}

QS3X_VRM_abort_response AbortCheckOfVrm(void* system, QS3X_VRM_abort_code code) {
  return ShouldContinue(system, Utils::DimSysTypeFromQS3XType(code)) ? QS3X_VRM_abort_response::GoOn
                                                                     : QS3X_VRM_abort_response::Stop;
}

// Configuring.

int AddDirectConditions(void* g) { return As<GNode>(g)->AddDirectConditions() ? 0 : 1; }

void RuleAssessmentBegin(void* system) {
  if (DimSysUserExtension* extension = ExtensionOf(system)) extension->RuleAssessmentBegin();
}

void RuleAssessmentEnd(void* system) {
  if (DimSysUserExtension* extension = ExtensionOf(system)) extension->RuleAssessmentEnd();
}

QS3X_rule_node* NextRule(void* system) {
  DimSysUserExtension* extension = ExtensionOf(system);
  return extension ? Utils::HandleOf<QS3X_rule_node>(extension->NextRule()) : nullptr;
}

int IsDemandedRule(void* rule) { return As<RuleNode>(rule)->IsDemanded(); }

// Relative transforms, patterns and shared distances.

void InitialTransform(double out[4][4], void* g) { Write(As<RTNode>(g)->GetInitialXform(), out); }

int MultiplierOfPattern(void* d, void* g1, void* g2) {
  const auto* constraint = As<PatternConstraint>(d);
  const std::vector<GNode*>& nodes = constraint->GetGNodes();
  const bool isForward = nodes[0] == As<GNode>(g1) && nodes[1] == As<GNode>(g2);
  const bool isBackward = nodes[0] == As<GNode>(g2) && nodes[1] == As<GNode>(g1);
  if (!isForward && !isBackward) return 0;
  const int steps = isForward ? constraint->GetSteps() : -constraint->GetSteps();
  return constraint->GetPatternType() == DimSysPatternTypeCircular ? -steps : steps;
}

int FlagOfRTConstraint(void* d) {
  const auto* constraint = Is<RTConstraint>(d);
  return constraint && constraint->PlacesTransform();
}

int InitialSpacing(double* out, void* g) {
  *out = As<PatternNode>(g)->GetInitialSpacing();
  return 1;
}

double ValueOfEqualDistance(void* g) { return As<EqualDistanceNode>(g)->GetInitialValue(); }

// Motions and relationships.

GeometryBase* MakeGeometry(const QS3X_JXM_made_geometry& made, DimSys& dimSys) {
  const Vec position{made.position[0], made.position[1], made.position[2]};
  const Dir direction(made.direction[0], made.direction[1], made.direction[2]);
  switch (made.kind) {
    case QS3X_JXM_made_kind::Point:
      return GPoint::Create(dimSys, position, nullptr, made.g);
    case QS3X_JXM_made_kind::Line:
      return GLine::Create(dimSys, position, direction, nullptr, made.g);
    case QS3X_JXM_made_kind::Circle:
      return GCircle::Create(dimSys, position, made.radius, direction, nullptr, made.g);
    case QS3X_JXM_made_kind::Plane:
      return GPlane::Create(dimSys, position, direction, nullptr, made.g);
  }
  return nullptr;
}

// The node of one end of a new dimension, made when the library wants it.
GeometryBase* TakeGeometry(const QS3X_JXM_made_geometry& made, DimSys& dimSys, void** newApplication) {
  if (made.creation != QS3X_JXM_made_geometry::kNew) return made.isNew ? nullptr : ToGeometry(made.application);
  GeometryBase* geometry = MakeGeometry(made, dimSys);
  if (!geometry) return nullptr;
  *newApplication = Utils::ToApplication(geometry);
  if (auto* set = dynamic_cast<Set*>(dimSys.GetSetOfG(geometry))) set->AddGeometry(geometry);
  geometry->AddToQuaSen();
  return geometry;
}

void BondForD(const QS3X_JXM_made_dimension& made, void*, void** out, void* newApplications[3]) {
  JXMCallGuard* call = JXMCallGuard::GetCurrent();
  const int count = Utils::GetDTypeGeometryCount(made.type);
  if (!call || count < 1 || count > 2) return;

  const bool hasThird = made.type == QS3X_QSN3_d_type::Angle && made.geometry[2].g;
  std::vector<GeometryBase*> geometries;
  for (int i = 0; i < 3; ++i) {
    if (i >= count && !(i == 2 && hasThird)) continue;
    if (GeometryBase* geometry = TakeGeometry(made.geometry[i], call->dimSys, &newApplications[i]))
      geometries.push_back(geometry);
  }

  const DimSysDType type = Utils::DimSysTypeFromQS3XType(made.type);
  TypedBond* bond = type == DimSysDTypeAngle && geometries.size() == 3
                        ? PlanarAngleBond::Create(call->dimSys, type, geometries, made.value, false, made.d)
                        : TypedBond::Create(call->dimSys, type, geometries, made.value, nullptr, made.d);
  bond->SetRigid(made.rigid == 1);
  const bool isDriving = !made.rigid && (type == DimSysDTypeDistance || type == DimSysDTypeAngle);
  for (int i = 0; i < count; ++i) {
    if (isDriving) bond->SetHalfSpaceForGeom(i, Utils::Same<DimSysHalfSpace>(made.geometry[i].halfSpace));
    if (type == DimSysDTypeEqualRadius && made.geometry[i].type == QS3X_QSN3_g_type::Torus)
      bond->SetEqualRadiusMinorRadiusForGeom(i);
  }
  call->bonds.push_back(bond);
  *out = Utils::ToApplication(bond);
}

QS3X_g_node* GForEntity(int entity, void* instance) {
  const JXMCallGuard* call = JXMCallGuard::GetCurrent();
  DimSysUserExtension* extension = call ? call->dimSys.GetUserExtension() : nullptr;
  if (!extension) return nullptr;
  return Utils::HandleOf<QS3X_g_node>(extension->FindGeometryNode(entity, static_cast<Instance*>(instance)));
}

void TransformOfInstance(void* instance, double out[4][4]) {
  Write(static_cast<Instance*>(instance)->GetXform().ToKernelTransform(), out);
}

int EntitiesOfSet(int* entities, void** instances, void* g) {
  const auto* set = Is<Set>(g);
  if (!set) return 0;
  int count = 0;
  for (const GeometryBase* member : set->GetGeometry()) {
    const auto* geometry = dynamic_cast<const Geometry*>(member);
    if (!geometry) continue;
    if (entities && instances) {
      entities[count] = geometry->GetEntityTag();
      instances[count] = geometry->GetInstance();
    }
    ++count;
  }
  return count;
}

void FoundRelationship(const QS3X_JXM_dnode_data_s& found) {
  if (JXMCallGuard* call = JXMCallGuard::GetCurrent()) call->found.push_back(Utils::DimSysTypeFromQS3XType(found));
}

// What the library gets in place of a callback: the neutral answer when that throws.
template <auto Callback>
struct Guarded;
template <class Answer, class... Args, Answer (*Callback)(Args...)>
struct Guarded<Callback> {
  static Answer Call(Args... args) {
    try {
      return Callback(args...);
    } catch (...) {
      LibraryRequest::KeepException();
      return Answer();
    }
  }
};
template <auto Callback>
constexpr auto kGuarded = &Guarded<Callback>::Call;

}  // namespace

QS3X_VRM_add_supports_result callbacks::add_supports_g(void* g) {
  auto* node = As<GNode>(g);
  DimSys& dimSys = node->GetDimSys();
  dimSys.SetSupportsGNode(node);
  const AtEnd end{[&dimSys] { dimSys.SetSupportsGNode(nullptr); }};
  const bool isAdded = node->AddSupports();
  node->SetHasBeenProcessedForAddSupports();
  return isAdded ? QS3X_VRM_add_supports_result::Added : QS3X_VRM_add_supports_result::Failed;
}

QS3X_g_node* callbacks::bond_cannot_drive_gnode(void* d) {
  return Utils::HandleOf<QS3X_g_node>(As<Bond>(d)->GetCannotDriveGNode());
}

void RegisterCallbacks(QS3X_VRM_dimension_system_manager& vrm, QS3X_JXM_system_manager& jxm) {
  if (const auto loadLibrary = QOR::StaticData::GetLoadLibraryCallback())
    vrm.register_frustum({.load_library = loadLibrary});

  vrm.register_frustum(QS3X_QSN3_frustum_functions{
      .g_type_of_g = kGuarded<TypeOfG>,
      .stands_for_others_g = kGuarded<StandsForOthers>,
      .is_datum_g = kGuarded<IsDatum>,
      .is_pivot_g = kGuarded<IsPivot>,
      .turns_with_g = kGuarded<TurnsWith>,
      .is_round_end_g = kGuarded<IsRoundEnd>,
      .can_invert_g = kGuarded<CanInvert>,
      .point_location = kGuarded<Location>,
      .line_location = kGuarded<Location>,
      .line_direction = kGuarded<Direction<&GeometryBase::GetDirection>>,
      .circle_centre = kGuarded<Location>,
      .circle_axis = kGuarded<Direction<&GeometryBase::GetAxis>>,
      .circle_radius = kGuarded<Radius>,
      .plane_normal = kGuarded<Direction<&GeometryBase::GetNormal>>,
      .plane_location = kGuarded<Location>,
      .cylinder_location = kGuarded<Location>,
      .cylinder_axis = kGuarded<Direction<&GeometryBase::GetAxis>>,
      .cylinder_radius = kGuarded<Radius>,
      .sphere_centre = kGuarded<Location>,
      .sphere_radius = kGuarded<Radius>,
      .cone_data = kGuarded<ConeData>,
      .torus_data = kGuarded<TorusData>,
      .ellipse_data = kGuarded<EllipseData>,
      .sweep_limits = kGuarded<callbacks::sweep_limits>,
      .sweep_evaluator = kGuarded<callbacks::sweep_evaluator>,
      .sweep_direction = kGuarded<callbacks::sweep_direction>,
      .parametric_surface_limits = kGuarded<callbacks::parametric_surface_limits>,
      .parametric_surface_evaluator = kGuarded<callbacks::parametric_surface_evaluator>,
      .d_type_of_d = kGuarded<TypeOfD>,
      .value_of_d = kGuarded<ValueOfD>,
      .rigid_d = kGuarded<IsRigid>,
      .plane_of_angle_d = kGuarded<PlaneOfAngle>,
      .directed_distance_of_d = kGuarded<DirectedDistance>,
      .half_space_of_g_in_d = kGuarded<HalfSpace>,
      .dimension_to_of_g_in_d = kGuarded<DimensionTo>,
      .equal_radius_d_type_of_g = kGuarded<EqualRadiusOf>,
      .help_point_of_g_in_d = kGuarded<HelpPoint>,
      .help_parameter_status_of_g_in_d = kGuarded<HelpParameterStatus>,
      .help_parameters_of_g_in_d = kGuarded<HelpParameters>,
      .constant_of_e = kGuarded<ConstantOfE>,
      .coefficient_value = kGuarded<CoefficientValue>,
      .abort_check = kGuarded<AbortCheck>,
  });
  vrm.register_frustum(QS3X_KVF_frustum_functions{
      .initial_transform_of_rt = kGuarded<InitialTransform>,
      .multiplier_of_pattern_d = kGuarded<MultiplierOfPattern>,
      .flag_of_rt_constraint = kGuarded<FlagOfRTConstraint>,
      .initial_spacing_of_pattern = kGuarded<InitialSpacing>,
      .value_of_equal_distance_node = kGuarded<ValueOfEqualDistance>,
      .half_space_of_g_in_equal_distance_d = kGuarded<HalfSpace>,
  });
  vrm.register_frustum(QS3X_VRM_frustum_functions{
      .abort_check = kGuarded<AbortCheckOfVrm>,
      .bond_cannot_drive_gnode = kGuarded<callbacks::bond_cannot_drive_gnode>,
      .is_demanded_rule = kGuarded<IsDemandedRule>,
      .add_supports_g = kGuarded<callbacks::add_supports_g>,
      .add_direct_conditions_g = kGuarded<AddDirectConditions>,
      .rule_assessment_begin = kGuarded<RuleAssessmentBegin>,
      .rule_assessment_end = kGuarded<RuleAssessmentEnd>,
      .next_rule = kGuarded<NextRule>,
  });
  jxm.register_frustum({
      .bond_for_d = kGuarded<BondForD>,
      .g_for_entity = kGuarded<GForEntity>,
      .transform_of_instance = kGuarded<TransformOfInstance>,
      .entities_of_set = kGuarded<EntitiesOfSet>,
      .found_relationship = kGuarded<FoundRelationship>,
  });
}

}  // namespace VOVERAD019
