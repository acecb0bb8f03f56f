#pragma once

#include <cstddef>
#include <cstdio>
#include <memory>

// The constraint library. An application describes geometries, the dimensions between them and rules of movement;
// the library answers how far each geometry moves and what each dimension came to.
//
// - Geometry lives with the application: the library reads it through callback tables and answers with motions.
// - A query of many takes a capacity and arrays, writes at most that many entries and returns the full count.
//   Capacity 0 only counts. All arrays belong to the caller; the library keeps copies.
// - A request that makes a node answers null when it refuses. A null handle is a refusal, not a crash.
// - One thread; no exception leaves the library.
namespace QS3X160000 {

// Handles: g a geometry, d a dimension between geometries, r a dimension on one geometry, e a linear equation,
// v a variable, p the help parameter of one geometry in one dimension, and a rule.
struct QS3X_g_node;
struct QS3X_d_node;
struct QS3X_r_node;
struct QS3X_e_node;
struct QS3X_v_node;
struct QS3X_p_node;
struct QS3X_rule_node;

// ---------------------------------------------------------------------------------------------------------------------
// Enumerations

enum class QS3X_VRM_all_node_types : int { G, D, R, E, V, P, Rule };

enum class QS3X_QSN3_g_type : int {
  Point,
  Line,
  Circle,
  Plane,
  Cylinder,
  Sphere,
  SweepSurface,
  ParametricSurface,
  ParametricCurve,
  SplineCurve,
  Set,
  Torus,
  Cone,
  Ellipse,
  SplineSurface,
  SpinSurface
};

enum class QS3X_QSN3_d_type : int {
  Distance = 0,
  Angle = 1,
  Concentric = 2,
  Radius = 3,
  Parallel = 4,
  Perpendicular = 5,
  Coincident = 6,
  Tangent = 7,
  MajorRadius = 10,
  MinorRadius = 11,
  EqualRadius = 12,
  Midpoint = 14,
  Dependence = 15,
  EqualParameter = 17,
  EqualDirection = 19,
  EqualCurvature = 20,
  EqualFirstDerivative = 21,
  EqualSecondDerivative = 22,
  CurveLength = 25,
  Symmetric = 50,
  HalfAngle = 51,
  CoincidentAroundSpine = 52,
  CoincidentWithSpine = 53,
  EqualHalfAngle = 56,
  EqualCurvatureVector = 59,
  AnglePlanar = 60,
  ArcLength = 61  // from the first point to the second, the way that the third, a circle, turns
};

// Of a g-, v- or p-node.
enum class QS3X_QSN3_g_node_status : int {
  Unknown,
  Fixed,
  OverDefined,
  NotConsistent,
  NotConsistentDimensions,
  NotConsistentOther,
  NotConsistentUnknown,
  NotChanged,
  WellDefined,
  UnderDefined,
  WithinBounds  // never given
};

// Of a d-, r-, e- or rule node.
enum class QS3X_QSN3_d_node_status : int {
  Unknown = 0,
  OverDefined = 1,
  NotConsistent = 2,
  NotConsistentDimensions = 3,
  NotConsistentOther = 4,
  NotConsistentUnknown = 5,
  InOneSet = 7,      // all ends are members of one set: not imposed
  BetweenFixed = 8,  // no end can move: not imposed
  Collapsed = 9,     // a direction that it needs has no length
  Solved = 10
};

enum class QS3X_QSN3_satisfied_status : int { NotMeasurable = 0, NotSatisfied = 1, Satisfied = 3, WrongKind = 4 };

enum class QS3X_QSN3_half_space : int { NotGiven, Positive, Negative };  // where the other geometry lies
enum class QS3X_QSN3_dimension_to : int { Geometry = 0, Axis = 3, CentreCircle = 5 };

enum class QS3X_QSN3_solve_type : int { NeedsSolve, StillHolds };
enum class QS3X_QSN3_evaluate_mode : int { Standard = 2 };
enum class QS3X_QSN3_undo_mode : int { Evaluation = 0 };

enum class QS3X_QSN3_drag_transformation : int {
  Translation,
  AxialRotation,
  General,
  Radius,  // from here on m[0][3] is the new size
  MinorRadius,
  HalfAngle,
  AlongCurve
};
enum class QS3X_QSN3_drag_mode : int { Standard = 2 };
enum class QS3X_QSN3_drag_option : int {
  Possible,  // as near to the asked motion as the model lets it
  Specific   // exactly that motion or none
};
enum class QS3X_QSN3_drag_result : int { Moved, Refused };

enum class QS3X_QSN3_overdefined_regions_return : int { None, OverDefined, NotConsistent };
enum class QS3X_QSN3_overdefined_region_type : int { ParallelContradiction, PositionContradiction, General, Orphaned };
enum class QS3X_QSN3_piece_type : int { DNode, RNode, ENode, PNodeFixed, GNodeRigid, GNodeFixed, GNode };

enum class QS3X_QSN3_abort_code : int {
  StartingNumericalSolving,
  NumericalSize,
  OverdefinedAny,
  OverdefinedRegions,
  Other,
  SolveSize,
  StatusCalcSize
};
enum class QS3X_QSN3_abort_response : int { Stop, GoOn };

enum class QS3X_QSN3_bs_status : int { Success, InvalidData, Refused, NotASpline, NotSupported };
enum class QS3X_QSN3_bs_rigidity : int { Flexible, Scalable, Rigid };
enum class QS3X_QSN3_bs_periodicity : int { Open, Periodic };
enum class QS3X_QSN3_bs_rationality : int { Polynomial, Rational };

enum class QS3X_VRM_rule_type : int {
  DoNotMove,
  DoNotRotate,
  RelativeAngle,
  Translate,
  MinimiseTranslation,
  KeepRadius,
  KeepMinorRadius,
  KeepHalfAngle,
  KeepPlanarAngle,
  KeepParallel,
  KeepCoincident,
  KeepDistance,
  KeepPatternValue,
  Composite
};
enum class QS3X_VRM_rule_status : int { Unknown, Imposed, OverDefining, Redundant };

enum class QS3X_VRM_freedom_excitation_status : int { NotReached, MovesDetermined, MovesWithFreedom, CannotMove };

enum class QS3X_VRM_autodefine_result : int { Succeeded, InitialModelFailed, Failed, Aborted };
enum class QS3X_VRM_configure_result : int {
  Succeeded,
  OverDefined,
  NoSolution,
  AddSupportsFailed,
  ModelNotSupported,
  Failed,
  Aborted,
  DirectConditionsFailed,
  InvalidNextRule,
  UndesirableSolution,
  InactiveMadeUnsatisfied,
  NoDrivingDimension,  // a success
  NotConsistent,
  CouldNotBeExcited
};
enum class QS3X_VRM_add_supports_result : int { Added, Failed };
enum class QS3X_VRM_abort_code : int { AutodefineEvaluationStart, Configure };
enum class QS3X_VRM_abort_response : int { Stop, GoOn };

enum class QS3X_KVF_pattern_type : int { Circular, Linear };

enum class QS3X_JXM_relation_type : int {
  Coplanar,
  Coaxial,
  Parallel,
  Perpendicular,
  Coplaxis,
  Tangent,
  Symmetric,
  Similar,
  TangentAtEdge,
  None
};
// Not in the order of the relation types.
enum class QS3X_JXM_option_relation_type : int {
  Coplanar,
  Concentric,
  Parallel,
  Perpendicular,
  Coplaxis,
  Tangent,
  TangentAtEdge,
  Symmetric,
  Similar,
  None
};
// "Full" faces are closed around their axis. A torus counts by its major and by its minor circle.
enum class QS3X_JXM_option_geom_type : int {
  Plane,
  CylinderFull,
  CylinderPartial,
  ConeFull,
  ConePartial,
  TorusMajorFull,
  TorusMajorPartial,
  TorusMinorFull,
  TorusMinorPartial,
  LinearEdge,
  CircularEdge,
  SphereFull,
  SpherePartial,
  None
};

// What `transform` answers, as bits; 0 when nothing changed.
enum QS3X_QSN3_change : int {
  QS3X_QSN3_change_motion = 1,
  QS3X_QSN3_change_first_size = 2,
  QS3X_QSN3_change_second_size = 4,
  QS3X_QSN3_change_half_angle = 8
};

// Which fields of a spline record hold, or are asked for.
enum QS3X_QSN3_bs_mask : int {
  QS3X_QSN3_bs_mask_rigidity = 0x1,
  QS3X_QSN3_bs_mask_periodicity = 0x2,
  QS3X_QSN3_bs_mask_rationality = 0x4,
  QS3X_QSN3_bs_mask_degree = 0x100,
  QS3X_QSN3_bs_mask_knots = 0x200,
  QS3X_QSN3_bs_mask_count = 0x400,
  QS3X_QSN3_bs_mask_nodes = 0x800,
  QS3X_QSN3_bs_mask_points = 0x1000,
  QS3X_QSN3_bs_mask_weights = 0x2000,
  QS3X_QSN3_bs_surface_mask_weights = 0x800
};

// ---------------------------------------------------------------------------------------------------------------------
// Records

struct QS3X_VRM_rule_data {
  QS3X_g_node* g[3] = {};
  QS3X_VRM_rule_type type = QS3X_VRM_rule_type::DoNotMove;
  double axis[3] = {};       // zero: not given
  double translate[3] = {};  // zero: not given
};

struct QS3X_VRM_configure_failure {
  QS3X_VRM_configure_result result = QS3X_VRM_configure_result::Failed;
  QS3X_VRM_all_node_types kind = QS3X_VRM_all_node_types::G;
  void* application = nullptr;
};

struct QS3X_QSN3_bs_data {
  int mask = 0;
  int refusal = 0;
  QS3X_QSN3_bs_rigidity rigidity = QS3X_QSN3_bs_rigidity::Rigid;
  QS3X_QSN3_bs_periodicity periodicity = QS3X_QSN3_bs_periodicity::Open;
  QS3X_QSN3_bs_rationality rationality = QS3X_QSN3_bs_rationality::Polynomial;
  int parametrisation = 1;
  int continuity = 2;
  int degree = 0;
  double* knots = nullptr;  // count + degree + 1
  int count = 0;
  void** nodes = nullptr;    // the g-node of each control point, or null
  double* points = nullptr;  // three for each control point
  double* weights = nullptr;
};

struct QS3X_QSN3_bs_surface_data {
  int mask = 0;
  QS3X_QSN3_bs_rigidity rigidity = QS3X_QSN3_bs_rigidity::Rigid;
  QS3X_QSN3_bs_periodicity periodicityU = QS3X_QSN3_bs_periodicity::Open;
  QS3X_QSN3_bs_periodicity periodicityV = QS3X_QSN3_bs_periodicity::Open;
  QS3X_QSN3_bs_rationality rationality = QS3X_QSN3_bs_rationality::Polynomial;
  int degreeU = 0;
  int degreeV = 0;
  double* knotsU = nullptr;
  double* knotsV = nullptr;
  int countU = 0;
  int countV = 0;
  double* points = nullptr;  // three for each control point
  double* weights = nullptr;
};

struct QS3X_QSN3_piece_data {
  void* application1 = nullptr;
  void* word = nullptr;
  QS3X_VRM_all_node_types kind1 = QS3X_VRM_all_node_types::G;
  void* application2 = nullptr;
  QS3X_VRM_all_node_types kind2 = QS3X_VRM_all_node_types::G;
  void* application3 = nullptr;
  QS3X_VRM_all_node_types kind3 = QS3X_VRM_all_node_types::G;
  QS3X_QSN3_piece_type type = QS3X_QSN3_piece_type::DNode;
  void* pieces = nullptr;  // what `get_pieces` takes
};

struct QS3X_QSN3_version_info {
  int major = 0;
  int minor = 0;
  int revision = 0;
};

// A model entity and what the application keeps beside it: an instance, or null.
struct QS3X_JXM_pointer_s {
  int entity = 0;
  void* pointer = nullptr;
};

struct QS3X_JXM_fr_option_s {
  int within = 0;  // between the entities that it starts from, not from them to others
  int symmetryExact = 0;
  int similarMatchAxes = 0;
  QS3X_JXM_pointer_s* coplaxis = nullptr;  // references for coplaxis relations
  int coplaxisCount = 0;
  QS3X_JXM_pointer_s* symmetryPlanes = nullptr;
  int symmetryPlaneCount = 0;
  int apart = 0;  // no relation of two entities that are seen in one instance: how they lie there is known
};

struct QS3X_JXM_dimension_end_s {
  QS3X_g_node* g = nullptr;
  void* application = nullptr;
  void* data = nullptr;
  int entity = 0;
  int option1 = 1;
  QS3X_QSN3_half_space halfSpace = QS3X_QSN3_half_space::NotGiven;
  int option2 = 10;
};

// A relationship, asked for or found. An unused end is empty.
struct QS3X_JXM_dnode_data_s {
  QS3X_JXM_relation_type type = QS3X_JXM_relation_type::Coplanar;
  QS3X_JXM_dimension_end_s end[3];
  void* application = nullptr;
};

enum class QS3X_JXM_made_kind : int { Point, Line, Circle, Plane };

// One end of a dimension that the library made. Applications read this record and the next by byte offsets.
struct QS3X_JXM_made_geometry {
  static constexpr int kNew = 3;

  QS3X_g_node* g = nullptr;
  void* application = nullptr;  // of an existing geometry
  int unused1[3] = {};
  int isNew = 0;
  int creation = 0;  // kNew: the application makes the geometry from the fields below
  int unused2 = 0;
  QS3X_JXM_made_kind kind = QS3X_JXM_made_kind::Point;
  double position[3] = {};
  double direction[3] = {};
  double unused3[3] = {};
  double radius = 0;
  double unused4[10] = {};
  QS3X_QSN3_half_space halfSpace = QS3X_QSN3_half_space::NotGiven;
  int unused5[2] = {};
  QS3X_QSN3_g_type type = QS3X_QSN3_g_type::Point;
  double unused6 = 0;
};
static_assert(offsetof(QS3X_JXM_made_geometry, application) == 8);
static_assert(offsetof(QS3X_JXM_made_geometry, isNew) == 28);
static_assert(offsetof(QS3X_JXM_made_geometry, creation) == 32);
static_assert(offsetof(QS3X_JXM_made_geometry, kind) == 40);
static_assert(offsetof(QS3X_JXM_made_geometry, position) == 48);
static_assert(offsetof(QS3X_JXM_made_geometry, direction) == 72);
static_assert(offsetof(QS3X_JXM_made_geometry, radius) == 120);
static_assert(offsetof(QS3X_JXM_made_geometry, halfSpace) == 208);
static_assert(offsetof(QS3X_JXM_made_geometry, type) == 220);
static_assert(sizeof(QS3X_JXM_made_geometry) == 232);

struct QS3X_JXM_made_dimension {
  QS3X_QSN3_d_type type = QS3X_QSN3_d_type::Distance;
  double value = 0;
  double unused = 0;
  int rigid = 0;
  QS3X_JXM_made_geometry geometry[3];  // a third one without a handle is none
  QS3X_d_node* d = nullptr;
};
static_assert(offsetof(QS3X_JXM_made_dimension, value) == 8);
static_assert(offsetof(QS3X_JXM_made_dimension, rigid) == 24);
static_assert(offsetof(QS3X_JXM_made_dimension, geometry) == 32);
static_assert(offsetof(QS3X_JXM_made_dimension, d) == 728);
static_assert(sizeof(QS3X_JXM_made_dimension) == 736);

// A journal file: open while `stream` is set. The stream stays the caller's.
struct QS3X_file {
  using Write = std::size_t (*)(const void*, std::size_t, std::size_t, std::FILE*);
  using Flush = int (*)(std::FILE*);

  std::FILE* stream = nullptr;
  Write write = nullptr;
  Flush flush = nullptr;
};
static_assert(sizeof(QS3X_file) == 3 * sizeof(void*));

void QS3X_file_construct_full(QS3X_file& file, std::FILE* stream, QS3X_file::Write write, QS3X_file::Flush flush);

// ---------------------------------------------------------------------------------------------------------------------
// Callbacks. Each gets the application pointer of the node it is asked about: `g`, `d` (also of an r-node), `e`.
// A null member answers 0. Coordinates are those of the assembly.

struct QS3X_frustum_functions {
  void* (*load_library)(const char*, const char*) = nullptr;  // never called: the library loads nothing
};

struct QS3X_QSN3_frustum_functions {
  QS3X_QSN3_g_type (*g_type_of_g)(void* g) = nullptr;
  // 1: no thing of the model, but what some have in common, or a part of one. Asked once, when it is added.
  int (*stands_for_others_g)(void* g) = nullptr;
  // 1: no face shows this plane. Others lie about it, and it gives way after them. Asked once, when it is added.
  int (*is_datum_g)(void* g) = nullptr;
  // 1: its set turns about this point, or about the middle of such. Asked once, when it is added.
  int (*is_pivot_g)(void* g) = nullptr;
  // What this stands upright on, so that it turns about the same point. Null: about itself.
  QS3X_g_node* (*turns_with_g)(void* g) = nullptr;
  // 1: this arc closes the way between its sides, and is as wide as they are apart; 2: likewise, but where one of them
  // moves the other one goes along, rather than that it gets another radius; 3: it rounds a corner about a bore; 4: and
  // stays there when it gets another radius. Asked once, when it is added.
  int (*is_round_end_g)(void* g) = nullptr;
  // 1: its size or the points on it tell where this circle, cylinder or cone is, however far that takes it, and points
  // may turn a circle over. Asked when its shape is read.
  int (*can_invert_g)(void* g) = nullptr;

  void (*point_location)(double out[3], void* g) = nullptr;
  void (*line_location)(double out[3], void* g) = nullptr;
  void (*line_direction)(double out[3], void* g) = nullptr;
  void (*circle_centre)(double out[3], void* g) = nullptr;
  void (*circle_axis)(double out[3], void* g) = nullptr;
  double (*circle_radius)(void* g) = nullptr;
  void (*plane_normal)(double out[3], void* g) = nullptr;
  void (*plane_location)(double out[3], void* g) = nullptr;
  void (*cylinder_location)(double out[3], void* g) = nullptr;
  void (*cylinder_axis)(double out[3], void* g) = nullptr;
  double (*cylinder_radius)(void* g) = nullptr;
  void (*sphere_centre)(double out[3], void* g) = nullptr;
  double (*sphere_radius)(void* g) = nullptr;
  void (*cone_data)(void* g, double position[3], double axis[3], double* radius, double* sine,
                    double* cosine) = nullptr;
  void (*torus_data)(void* g, double centre[3], double axis[3], double* major, double* minor, int* flag) = nullptr;
  // The first direction is the ellipse's axis, the second that of its major radius.
  void (*ellipse_data)(void* g, double centre[3], double direction1[3], double direction2[3], double* radius1,
                       double* radius2) = nullptr;

  // Limits answer 1 for a range that is not periodic, 0 for a periodic one.
  int (*sweep_limits)(double* start, double* end, void* g) = nullptr;
  void (*sweep_evaluator)(double position[3], double first[3], double second[3], void* g, double t) = nullptr;
  void (*sweep_direction)(double direction[3], void* g) = nullptr;
  void (*parametric_surface_limits)(int* typeU, double* startU, double* endU, int* typeV, double* startV, double* endV,
                                    void* g) = nullptr;
  void (*parametric_surface_evaluator)(double position[3], double u[3], double v[3], double uu[3], double uv[3],
                                       double vv[3], void* g, double parameterU, double parameterV) = nullptr;

  QS3X_QSN3_d_type (*d_type_of_d)(void* d) = nullptr;
  double (*value_of_d)(void* d) = nullptr;
  int (*rigid_d)(void* d) = nullptr;  // 0: a driving dimension, whose value the application changes
  QS3X_g_node* (*plane_of_angle_d)(void* d) = nullptr;
  // 2: measured along the direction of *g, when it is not null; 0: a plain distance.
  int (*directed_distance_of_d)(void* d, double direction[3], void** g) = nullptr;
  QS3X_QSN3_half_space (*half_space_of_g_in_d)(void* d, void* g) = nullptr;
  QS3X_QSN3_dimension_to (*dimension_to_of_g_in_d)(void* d, void* g) = nullptr;
  QS3X_QSN3_d_type (*equal_radius_d_type_of_g)(void* d, void* g) = nullptr;       // the major or the minor radius
  int (*help_point_of_g_in_d)(double out[3], void* d, void* g) = nullptr;         // 0: given
  int (*help_parameter_status_of_g_in_d)(void* d, void* g, double* t) = nullptr;  // 0: given, perhaps unwritten
  void (*help_parameters_of_g_in_d)(double* u, double* v, void* d, void* g) = nullptr;

  double (*constant_of_e)(void* e) = nullptr;
  double (*coefficient_value)(int, int, void* coefficient) = nullptr;
  void (*node_deleted)(int, int, void* application) = nullptr;
  QS3X_QSN3_abort_response (*abort_check)(void* system, QS3X_QSN3_abort_code code) = nullptr;  // null: go on
};

// While the last five run, the application may add, fix, move, label and query nodes, and erase any but the one it
// is asked about. It may not evaluate, configure or autodefine.
struct QS3X_VRM_frustum_functions {
  QS3X_VRM_abort_response (*abort_check)(void* system, QS3X_VRM_abort_code code) = nullptr;  // null: go on
  QS3X_g_node* (*bond_cannot_drive_gnode)(void* d) = nullptr;
  // 1: no mere wish. It is let go only where nothing can be solved with it, however far others go for it.
  int (*is_demanded_rule)(void* rule) = nullptr;
  QS3X_VRM_add_supports_result (*add_supports_g)(void* g) = nullptr;
  int (*add_direct_conditions_g)(void* g) = nullptr;  // 0: done
  void (*rule_assessment_begin)(void* system) = nullptr;
  void (*rule_assessment_end)(void* system) = nullptr;
  QS3X_rule_node* (*next_rule)(void* system) = nullptr;  // null: no more
};

struct QS3X_KVF_frustum_functions {
  void (*initial_transform_of_rt)(double out[4][4], void* g) = nullptr;
  int (*multiplier_of_pattern_d)(void* d, void* g1, void* g2) = nullptr;  // steps from the first to the second
  int (*flag_of_rt_constraint)(void* d) = nullptr;                        // 1: also places the relative transform
  int (*initial_spacing_of_pattern)(double* out, void* g) = nullptr;      // 1: given
  double (*value_of_equal_distance_node)(void* g) = nullptr;
  QS3X_QSN3_half_space (*half_space_of_g_in_equal_distance_d)(void* d, void* g) = nullptr;
};

struct QS3X_JXM_frustum_functions {
  // Tells of a dimension that the library made. The application writes the pointers of the bond and of each new
  // geometry that it makes for it.
  void (*bond_for_d)(const QS3X_JXM_made_dimension& made, void*, void** bond, void* newApplication[3]) = nullptr;
  QS3X_g_node* (*g_for_entity)(int entity, void* instance) = nullptr;
  void (*transform_of_instance)(void* instance, double out[4][4]) = nullptr;
  int (*entities_of_set)(int* entities, void** instances, void* set) = nullptr;  // the count; null arrays: only that
  void (*found_relationship)(const QS3X_JXM_dnode_data_s& found) = nullptr;
};

// ---------------------------------------------------------------------------------------------------------------------
// Managers

// A dimension system: the nodes, and who moves how far.
class QS3X_VRM_dimension_system_manager {
 public:
  QS3X_VRM_dimension_system_manager(void* application, int behaviourVersion);
  ~QS3X_VRM_dimension_system_manager();  // tells of each node, in the order of making
  QS3X_VRM_dimension_system_manager(const QS3X_VRM_dimension_system_manager&) = delete;
  QS3X_VRM_dimension_system_manager& operator=(const QS3X_VRM_dimension_system_manager&) = delete;

  // Callback tables: ask for the present one, change it, register it.
  void ask_frustum(QS3X_frustum_functions& table) const;
  void ask_frustum(QS3X_QSN3_frustum_functions& table) const;
  void ask_frustum(QS3X_KVF_frustum_functions& table) const;
  void ask_frustum(QS3X_VRM_frustum_functions& table) const;
  void register_frustum(const QS3X_frustum_functions& table);
  void register_frustum(const QS3X_QSN3_frustum_functions& table);
  void register_frustum(const QS3X_KVF_frustum_functions& table);
  void register_frustum(const QS3X_VRM_frustum_functions& table);

  // Geometries. A geometry of type Set groups the members that `move_to_set` gives it: they move as one body.
  QS3X_g_node* add_g(void* application);
  QS3X_g_node* add_relative_transform(void* application);
  QS3X_g_node* add_equal_distance_node(void* application);
  QS3X_g_node* add_pattern(void* application, QS3X_g_node* directionOrAxis, QS3X_KVF_pattern_type type);
  int move_to_set(QS3X_g_node* g, QS3X_g_node* set);  // 1: g is now in the set; with a null set in none
  void fix(QS3X_g_node* g);                           // fixes, or frees when it is fixed
  void fix(QS3X_p_node* p);
  double enquire_pattern_value(QS3X_g_node* pattern) const;
  double enquire_equal_distance_value(QS3X_g_node* node) const;

  // Splines.
  QS3X_g_node* add_spline_g(void* application, const QS3X_QSN3_bs_data& data, QS3X_QSN3_bs_status* status);
  QS3X_g_node* add_spline_surface_g(void* application, const QS3X_QSN3_bs_surface_data& data,
                                    QS3X_QSN3_bs_status* status);
  QS3X_QSN3_bs_status update_spline(QS3X_g_node* g, const QS3X_QSN3_bs_data& data);
  QS3X_QSN3_bs_status enquire_spline(QS3X_g_node* g, QS3X_QSN3_bs_data& data) const;  // fills what the mask asks for

  // Dimensions. A last geometry that is a relative transform, a pattern or an equal-distance node decides the type.
  QS3X_d_node* add_d(void* application, QS3X_g_node* g1, QS3X_g_node* g2);
  QS3X_d_node* add_d(void* application, QS3X_g_node* g1, QS3X_g_node* g2, QS3X_g_node* g3);
  QS3X_d_node* add_d(void* application, QS3X_g_node* g1, QS3X_g_node* g2, QS3X_g_node* g3, QS3X_g_node* g4);
  QS3X_d_node* add_d(void* application, QS3X_p_node* p1, QS3X_p_node* p2);
  QS3X_r_node* add_r(void* application, QS3X_g_node* g);
  QS3X_p_node* parameter_node(void* application, QS3X_g_node* g, QS3X_d_node* d);

  // Linear equations: the sum of coefficients times variables, plus the constant, is 0.
  QS3X_v_node* add_v(void* application);
  QS3X_v_node* add_v(void* application, QS3X_d_node* d);  // the value of d, which then no longer imposes one
  QS3X_v_node* add_v(void* application, QS3X_r_node* r);
  QS3X_e_node* add_e(void* application);  // its constant is asked for at each evaluation
  QS3X_e_node* add_e(void* application, double constant);
  int add_v_to_e(double coefficient, QS3X_e_node* e, QS3X_v_node* v);  // 1: added
  int add_v_to_e(void* coefficient, QS3X_e_node* e, QS3X_v_node* v);   // its value is asked for at each evaluation

  // Rules: wishes, taken in ascending order as far as they contradict nothing.
  QS3X_rule_node* add_rule(void* application, const QS3X_VRM_rule_data& data, double order);
  QS3X_rule_node* add_composite_rule(void* application, int count, const QS3X_VRM_rule_data* data, double order);
  // The rule then stands for its dimensions, held or let go together, and no longer for its records.
  int add_bond_to_rule(QS3X_rule_node* rule, QS3X_d_node* d);
  int add_bond_to_rule(QS3X_rule_node* rule, QS3X_r_node* r);
  void update_rule_order(QS3X_rule_node* rule, double order);
  QS3X_VRM_rule_status get_rule_status(QS3X_rule_node* rule) const;
  QS3X_QSN3_d_node_status get_rule_qsn_status(QS3X_rule_node* rule) const;

  // Any node. What used an erased node stays, without effect, until it is erased itself.
  void erase(QS3X_g_node* g);
  void erase(QS3X_d_node* d);
  void erase(QS3X_r_node* r);
  void erase(QS3X_e_node* e);
  void erase(QS3X_v_node* v);
  void erase(QS3X_p_node* p);
  void erase(QS3X_rule_node* rule);
  void set_label(QS3X_g_node* g, const char* label);
  void set_label(QS3X_d_node* d, const char* label);
  void set_label(QS3X_r_node* r, const char* label);
  void set_label(QS3X_e_node* e, const char* label);
  void set_label(QS3X_v_node* v, const char* label);
  void set_label(QS3X_p_node* p, const char* label);
  void set_label(QS3X_rule_node* rule, const char* label);
  void* application_pointer(QS3X_g_node* g) const;

  // Preparing an evaluation: which rules can hold; or, growing from what is driven, who takes part at all.
  QS3X_VRM_autodefine_result autodefine();
  QS3X_VRM_configure_result configure_model();
  void reset_configure();
  bool is_reached(QS3X_g_node* g) const;  // as the next one tells, but how free it is takes long to find out
  QS3X_VRM_freedom_excitation_status freedom_excitation_status(QS3X_g_node* g) const;
  QS3X_VRM_freedom_excitation_status freedom_excitation_status(QS3X_v_node* v) const;
  QS3X_VRM_freedom_excitation_status freedom_excitation_status(QS3X_p_node* p) const;
  int count_changes_of_freedom() const;  // rises with whatever may change one of these
  int enquire_configure_failures(int capacity, QS3X_VRM_configure_failure* failures) const;

  // Evaluation. Each starts from the geometry that the application holds at that moment.
  void re_evaluate(bool full, QS3X_QSN3_evaluate_mode mode, QS3X_QSN3_solve_type* type);
  // What cannot go all the way brings the place at which it is held, where one is told, as near as it can.
  void dynamic_evaluate(int count, QS3X_g_node* const* g, const double m[4][4], QS3X_QSN3_drag_result* result,
                        QS3X_QSN3_drag_transformation transformation, QS3X_QSN3_drag_mode mode,
                        QS3X_QSN3_drag_option option, const double* held = nullptr);
  // Where `follow` finds a geometry, moved and resized as `transform` answers it: specific, it stays there; else it
  // only sets out from there.
  void give(QS3X_g_node* g, const double m[4][4], double a, double b, QS3X_QSN3_drag_option option);
  // Has all others follow what was given. 1: they do, and no edge runs back on the next one.
  int follow();
  QS3X_QSN3_solve_type next_re_evaluate_type(int count, QS3X_g_node* const* g, QS3X_QSN3_evaluate_mode mode) const;
  void undo_evaluation(QS3X_QSN3_undo_mode mode);  // forgets the results of the last one
  void reset();                                    // ends what an abort left half done
  // What the application answers may have changed without an evaluation: other shapes, sides, or parts that are meant.
  void read_anew();

  // Results. `transform` answers QS3X_QSN3_change bits and writes only when they are not 0: the rigid motion row by
  // row, and the changes of the two sizes.
  int transform(QS3X_g_node* g, double m[4][4], double* a, double* b) const;
  int all_hold() const;  // 1: the last evaluation has left nothing that contradicts, cannot be had or has collapsed
  QS3X_QSN3_g_node_status status(QS3X_g_node* g) const;
  QS3X_QSN3_g_node_status status(QS3X_v_node* v) const;
  QS3X_QSN3_g_node_status status(QS3X_p_node* p) const;
  QS3X_QSN3_d_node_status status(QS3X_d_node* d) const;
  QS3X_QSN3_d_node_status status(QS3X_r_node* r) const;
  QS3X_QSN3_d_node_status status(QS3X_e_node* e) const;
  double value(QS3X_v_node* v) const;
  QS3X_QSN3_satisfied_status satisfied(QS3X_d_node* d, double linear, double size) const;
  QS3X_QSN3_satisfied_status satisfied(QS3X_r_node* r, double linear, double size) const;
  QS3X_QSN3_satisfied_status satisfied(QS3X_e_node* e, double linear, double size) const;
  void help_point(QS3X_g_node* g, QS3X_d_node* d, double out[3]) const;
  double help_parameter(QS3X_g_node* g, QS3X_d_node* d) const;
  void help_parameters(QS3X_g_node* g, QS3X_d_node* d, double* u, double* v) const;

  // Why an evaluation failed.
  QS3X_QSN3_overdefined_regions_return overdefined_regions(int* count) const;
  int get_overdefined_region(int index, QS3X_QSN3_overdefined_region_type* type, int capacity,
                             QS3X_QSN3_piece_data* pieces) const;
  int get_pieces(void* word, int capacity, QS3X_QSN3_piece_data* pieces) const;

  // Nodes, in the order of making.
  int list_g_nodes(int capacity, QS3X_g_node** nodes, void** applications) const;
  int list_d_nodes(int capacity, QS3X_d_node** nodes, void** applications) const;
  int list_r_nodes(int capacity, QS3X_r_node** nodes, void** applications) const;
  int list_v_nodes(int capacity, QS3X_v_node** nodes, void** applications) const;
  int list_e_nodes(int capacity, QS3X_e_node** nodes, void** applications) const;
  int list_p_nodes(int capacity, QS3X_p_node** nodes, void** applications) const;
  // What an evaluation has moved at some time. All others stand where they were first read.
  int list_moved_g_nodes(int capacity, QS3X_g_node** nodes, void** applications) const;
  int list_passive_g_nodes(int capacity, QS3X_g_node** nodes, void** applications) const;
  int list_rule_nodes(int capacity, QS3X_rule_node** nodes, void** applications) const;
  int get_r_of_g(QS3X_g_node* g, int capacity, QS3X_r_node** nodes, void** applications) const;
  int get_d_of_g(QS3X_g_node* g, int capacity, QS3X_d_node** nodes, void** applications) const;
  int get_g_of_g(QS3X_g_node* set, int capacity, QS3X_g_node** members, void** applications) const;
  int get_g_of_d(QS3X_d_node* d, int capacity, QS3X_g_node** nodes, void** applications) const;
  int get_s_of_g(QS3X_g_node* g, QS3X_g_node** set, void** application) const;  // 1: there is one
  int get_g_of_r(QS3X_r_node* r, QS3X_g_node** g, void** application) const;    // 1: there is one

  int get_version(QS3X_QSN3_version_info& version) const;            // 1: given
  int get_behaviour_version(QS3X_QSN3_version_info& version) const;  // 1: given
  int get_all_behaviour_versions(int capacity, QS3X_QSN3_version_info* versions) const;

  // Writes the requests from now on to the file: level 7 starts, level 16 ends.
  void journal_by_ptr(QS3X_file* file, int level, int detail);

 private:
  friend class QS3X_JXM_system_manager;
  template <class T>
  void Erase(T* node);
  template <class T>
  void SetLabel(T* node, const char* label);

  struct Impl;
  std::unique_ptr<Impl> impl_;
};

// Makes dimensions on a dimension system: desired motions of sets, and relationships. It also finds relationships
// between model entities. Ends before its dimension system. Answers 0 for success unless stated.
class QS3X_JXM_system_manager {
 public:
  QS3X_JXM_system_manager(void* application, int behaviourVersion, QS3X_VRM_dimension_system_manager& system);
  ~QS3X_JXM_system_manager();
  QS3X_JXM_system_manager(const QS3X_JXM_system_manager&) = delete;
  QS3X_JXM_system_manager& operator=(const QS3X_JXM_system_manager&) = delete;

  void ask_frustum(QS3X_JXM_frustum_functions& table) const;
  void register_frustum(const QS3X_JXM_frustum_functions& table);
  int initialise();  // once, after the tables

  // Dimensions that let the application drive a set; `get_bonds` tells of them.
  int add_desired_translation(QS3X_g_node* set, const double direction[3], int compliance);
  int add_desired_planar_translate(QS3X_g_node* set, const double normal[3], int compliance);
  int add_desired_rotation(QS3X_g_node* set, const double point[3], const double axis[3], int compliance);
  int add_desired_general_transform(QS3X_g_node* set, int compliance);

  // Dimensions that hold relationships.
  int add_bonds(const QS3X_JXM_dnode_data_s* relationships, int count, void*, int);

  int get_bonds(void* application);  // calls `bond_for_d` for each dimension made since `reset_changes`
  int reset_changes();

  // Finding relationships between entities of the model.
  int set_fr_option(QS3X_JXM_option_relation_type relation, QS3X_JXM_option_geom_type geometry1,
                    QS3X_JXM_option_geom_type geometry2, bool enabled);  // 1: accepted
  int find_relationships(double linear, double angular, const QS3X_JXM_fr_option_s& options,
                         const QS3X_JXM_pointer_s* from, int fromCount, const QS3X_JXM_pointer_s* to, int toCount,
                         const QS3X_JXM_pointer_s* third, int thirdCount, int* out1, int* out2, int* out3);

  void journal_by_ptr(QS3X_file* file, int level, int detail);  // level 12 starts, level 0 ends

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace QS3X160000
