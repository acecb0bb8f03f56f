// The records that pass through the kernel's functions. Endings: _sf_s the definition of an entity, _o_s the
// options of a function, _r_s a result, whose lists go with the _r_f function of the same name.
#pragma once

#include <cstddef>

#include "kernel/bx_tokens.h"

// Exactly 1 or 0.
using BX_LOGICAL_t = unsigned char;

struct BX_VECTOR_s {
  double coord[3] = {};
};
// A right-handed frame: the second direction is axis x refDirection.
struct BX_BASIS_s {
  BX_VECTOR_s location;
  BX_VECTOR_s axis = {{0, 0, 1}};
  BX_VECTOR_s refDirection = {{1, 0, 0}};
};
struct BX_INTERVAL_s {
  double low = 0, high = 0;
};
struct BX_UV_s {
  double u = 0, v = 0;
};
struct BX_UVBOX_s {
  double uLow = 0, vLow = 0, uHigh = 0, vHigh = 0;
};
struct BX_BOX_s {
  BX_VECTOR_s low, high;
};
// A box in a frame of its own; the corners are coordinates there.
struct BX_NABOX_s {
  BX_BASIS_s basis;
  BX_VECTOR_s low, high;
};

struct BX_ENTITY_array_s {
  int* array = nullptr;
  int count = 0;
};
struct BX_FACE_array_s {
  int* array = nullptr;
  int count = 0;
};
struct BX_DOUBLE_array_s {
  double* array = nullptr;
  int count = 0;
};
// A part file in memory, in as many pieces as its maker liked.
struct BX_MEMORY_block_s {
  BX_MEMORY_block_s* next = nullptr;
  std::size_t count = 0;
  char* bytes = nullptr;
};

// Definitions of geometry.

struct BX_POINT_sf_s {
  BX_VECTOR_s position;
};
struct BX_LINE_sf_s {
  BX_VECTOR_s position;
  BX_VECTOR_s direction = {{0, 0, 1}};
};
struct BX_CIRCLE_sf_s {
  BX_BASIS_s basis;
  double radius = 0;
};
struct BX_ELLIPSE_sf_s {
  BX_BASIS_s basis;
  double radius1 = 0, radius2 = 0;  // the first along refDirection, never the smaller
};
struct BX_BCURVE_sf_s {
  int degree = 0, vertexCount = 0, vertexDim = 3;  // 4 when rational: (w x, w y, w z, w)
  BX_LOGICAL_t rational = 0;
  double* vertices = nullptr;
  int form = BX::BcurveForm::Unset;
  int knotCount = 0;  // distinct knots
  int* multiplicities = nullptr;
  double* knots = nullptr;
  int knotType = BX::KnotType::Unset;
  BX_LOGICAL_t periodic = 0, closed = 0;
  int selfIntersection = BX::SelfIntersection::Unset;
};
struct BX_PLINE_sf_s {
  int count = 0;
  BX_VECTOR_s* points = nullptr;
};
struct BX_PLANE_sf_s {
  BX_BASIS_s basis;  // the axis is the normal
};
struct BX_CYL_sf_s {
  BX_BASIS_s basis;
  double radius = 0;
};
struct BX_CONE_sf_s {
  BX_BASIS_s basis;
  double radius = 0, halfAngle = 0;  // the radius at the location; it grows along the axis
};
struct BX_SPHERE_sf_s {
  BX_BASIS_s basis;
  double radius = 0;
};
struct BX_TORUS_sf_s {
  BX_BASIS_s basis;
  double majorRadius = 0, minorRadius = 0;
};
struct BX_BSURF_sf_s {
  int uDegree = 0, vDegree = 0, uVertexCount = 0, vVertexCount = 0, vertexDim = 3;
  BX_LOGICAL_t rational = 0;
  double* vertices = nullptr;  // v runs fastest
  int form = BX::BsurfForm::Unset;
  int uKnotCount = 0, vKnotCount = 0;  // distinct knots
  int *uMultiplicities = nullptr, *vMultiplicities = nullptr;
  double *uKnots = nullptr, *vKnots = nullptr;
  BX_LOGICAL_t uPeriodic = 0, vPeriodic = 0, uClosed = 0, vClosed = 0;
};
struct BX_OFFSET_sf_s {
  int surface = 0;
  double offset = 0;
};
struct BX_SWEPT_sf_s {
  int curve = 0;
  BX_VECTOR_s direction = {{0, 0, 1}};
};
struct BX_SPUN_sf_s {
  int curve = 0;
  BX_VECTOR_s location;
  BX_VECTOR_s axis = {{0, 0, 1}};
};
struct BX_BLENDSF_sf_s {
  int surfaces[2] = {};
  double radii[2] = {};
};

// One direction of parameters.
struct BX_PARAM_sf_s {
  BX_INTERVAL_s range;
  int periodic = BX::Periodic::No;
};

// Rows: the linear part in columns 0 to 2, the translation in column 3, the weight in the last element:
// x' = (M x + t) / w. A scaling by s about c is M = 1, t = c (1/s - 1), w = 1/s.
struct BX_TRANSF_sf_s {
  double matrix[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
};
struct BX_TRANSF_class_s {
  double scale = 1;  // 1 for a rigid motion or a reflection
  BX_LOGICAL_t reflects = 0;
};

// Attributes. A callback gets the owner, the attribute, its definition and the other entity: of a split the new
// piece, of a merge the one merged away, of a copy the copy. It may only read.

struct BX_ATTDEF_sf_s {
  const char* name = nullptr;
  int attributeClass = BX::AttributeClass::Standard;
  int ownerCount = 0;
  int* owners = nullptr;
  int fieldCount = 0;
  int* fieldTypes = nullptr;
  const char** fieldNames = nullptr;
};
using BX_ATTRIB_callback_t = void (*)(int owner, int attrib, int attdef, int other);
struct BX_ATTDEF_callbacks_s {
  BX_ATTRIB_callback_t split = nullptr, merge = nullptr, remove = nullptr, copy = nullptr;
  BX_ATTRIB_callback_t unused[2] = {};
};
struct BX_ATTDEF_callback_flags_s {
  BX_LOGICAL_t split = 0, merge = 0, remove = 0, copy = 0;
};

// Answers.

struct BX_SESSION_version_s {
  int major = 0, minor = 0, build = 0;
};
struct BX_EDGE_type_s {
  int ends = 0;         // BX::EdgeEnds
  int closedCurve = 0;  // nobody reads it
  int sides = 0;        // BX::EdgeSides
};
struct BX_RANGE_end_s {
  int entity = 0;  // that of the given list which is nearest
  BX_VECTOR_s position;
  double parameters[2] = {};
};
struct BX_RANGE_1_s {
  double distance = 0;
  BX_RANGE_end_s end;
};
struct BX_RANGE_2_s {
  double distance = 0;
  BX_RANGE_end_s ends[2];
};
struct BX_RANGE_local_s {
  double distance = 0;
  BX_RANGE_end_s end;
  BX_LOGICAL_t ambiguous = 0;  // no single nearest parameter, as for a position on a circle's axis
};
struct BX_FAULT_s {
  int state = 0;  // BX::Fault
  int entity = 0, entity2 = 0;
  BX_VECTOR_s position;
};

// What became of entities. Split: one input, the kept tag first among the outputs. Merge: all merged tags, the
// survivor among them, and one output. Copy: one input, one output. The pools hold the arrays of all records.
struct BX_TOPOL_track_record_r_s {
  int type = 0;  // BX::TrackType
  int inputCount = 0;
  int* inputs = nullptr;
  int* inputClasses = nullptr;
  int outputCount = 0;
  int* outputs = nullptr;
};
struct BX_TOPOL_track_r_s {
  int count = 0;
  BX_TOPOL_track_record_r_s* records = nullptr;
  int *inputPool = nullptr, *classPool = nullptr, *outputPool = nullptr;
};
struct BX_ENTITY_track_r_s {
  int count = 0;
  BX_TOPOL_track_record_r_s* records = nullptr;
  int *inputPool = nullptr, *classPool = nullptr, *outputPool = nullptr;
};
struct BX_TOPOL_local_r_s {
  int status = 0;  // BX::LocalStatus
  int faultyTopol = 0;
};

struct BX_CURVE_project_r_s {
  int edgeCount = 0;
  int* edges = nullptr;
};
struct BX_BODY_make_section_r_s {
  int bodyCount = 0;
  int* bodies = nullptr;
  int statusCount = 0;
  int* statuses = nullptr;  // BX::SectionStatus
};
struct BX_FACE_make_sect_with_sfs_r_s {
  int bodyCount = 0;
  int* bodies = nullptr;
  int statusCount = 0;
  int* statuses = nullptr;  // BX::SectionStatus
};

struct BX_DETAIL_s {
  int count = 0;
  int* topols = nullptr;
  int type = 0;  // BX::DetailType
};
struct BX_BODY_identify_details_r_s {
  int count = 0;
  BX_DETAIL_s* details = nullptr;
};
struct BX_HOLE_segment_s {
  int type = 0;  // BX::HoleSegment
  double depth = 0, value = 0;
  int group = 0;  // the segment's faces, then their surface
};
struct BX_HOLE_s {
  BX_VECTOR_s origin, axis, refDirection;  // the axis runs from the opening into the material
  double depth = 0;
  int profile = 0;
  int segmentCount = 0;
  BX_HOLE_segment_s* segments = nullptr;
};
struct BX_FACE_classify_details_r_s {
  int count = 0;
  BX_HOLE_s** holes = nullptr;  // null for what is none
};

struct BX_COMPARE_difference_s {
  int type = 0;  // BX::Difference
  int entity = 0;
  double value = 0;
  int entity2 = 0;
  double value2 = 0;
};
struct BX_COMPARE_pair_s {
  int entities[2] = {};  // 0: without partner
  int count = 0;
  BX_COMPARE_difference_s* differences = nullptr;
};
struct BX_DEBUG_BODY_compare_r_s {
  int outcome = 0, verdict = 0, pairCount = 0;
  BX_COMPARE_pair_s* pairs = nullptr;
};

struct BX_REPORT_record_s {
  enum : int { Arrays = 23850, Lists = 23852 };
  int type = 0;
  int value = 0;
  BX_ENTITY_array_s arrays[2];  // of the first type
  int wideListCount = 0;        // the rest of the second one
  BX_DOUBLE_array_s* wideLists = nullptr;
  int listCounts[2] = {};
  BX_ENTITY_array_s* lists[2] = {};
};
struct BX_REPORT_r_s {
  char name[64] = {};
  int count = 0;
  BX_REPORT_record_s* records = nullptr;
};

// Options. The defaults are what callers pass; they set what differs. Fields named carried are part of the
// record's form and change nothing.

struct BX_LIMIT_s {
  BX_LOGICAL_t have = 0;
  double value = 0;
};
struct BX_CLASS_list_s {
  int count = 0;
  const int* classes = nullptr;
};

struct BX_SESSION_smp_o_s {
  int version = 1;
  int format = BX_thread_per_processor_c;
  int threads = 1;
  BX_LOGICAL_t onSingleProcessor = 0;
};

struct BX_PARTITION_delete_o_s {
  int version = 1;
  BX_LOGICAL_t carried = 1;
};
struct BX_PARTITION_make_pmark_o_s {
  int version = 3;
  BX_LOGICAL_t carried = 1;
  BX_LOGICAL_t wantNew = 0, wantModified = 0, wantDeleted = 0, carriedModified = 0;
  BX_CLASS_list_s newClasses, modifiedClasses, deletedClasses;
  int carried2 = 0;
};
struct BX_PMARK_goto_o_s {
  int version = 6;
  BX_LOGICAL_t carried = 1;
  BX_LOGICAL_t wantNew = 0, wantModified = 0, wantDeleted = 0, carriedModified = 0;
  BX_CLASS_list_s newClasses, modifiedClasses, deletedClasses;
  int carried2 = 26290;
};
struct BX_PMARK_ask_entities_o_s {
  int version = 1;
  int otherMark = 0;  // 0: the present state
  BX_LOGICAL_t wantNew = 0, wantModified = 0, wantDeleted = 0, carried = 0;
  BX_CLASS_list_s newClasses, modifiedClasses, deletedClasses;
};

struct BX_ATTDEF_register_cb_o_s {
  int version = 1;
  int carried = 22050;
};
struct BX_GROUP_create_from_entities_o_s {
  int version = 1;
  int carried = 0;
  long long carried2[2] = {};
  int carried3[5] = {25650, 24780, 24790, 24790, 25670};
  int labelCount = 0;
  const int* labelledEntities = nullptr;
  const int* labels = nullptr;
};

struct BX_BODY_check_o_s {
  int version = 5;
  int maxFaults = 10;
  int carried[14] = {18284, 18291, 25942, 18303, 18311, 18321, 18331, 18341, 18351, 18361, 23651, 23661, 24720, 25230};
};
struct BX_EDGE_check_o_s {
  int version = 3;
  int maxFaults = 5;
  int carried[7] = {18284, 18291, 18301, 18311, 23651, 23661, 25230};
};
struct BX_GEOM_check_o_s {
  int version = 3;
  int maxFaults = 1;
  int carried[3] = {18284, 25230, 24720};
};
struct BX_FACE_ask_faces_adjacent_o_s {
  int version = 1;
  BX_LOGICAL_t carried = 1;
};
struct BX_FACE_find_outer_loop_o_s {
  int version = 1;
};
struct BX_FACE_find_interior_vec_o_s {
  int version = 1;
};
struct BX_FACE_contains_vectors_o_s {
  int version = 2;
  int carried = 0;
  int count = 1;
  const BX_VECTOR_s* positions = nullptr;
};
struct BX_FACE_is_coincident_o_s {
  int version = 2;
};
struct BX_EDGE_ask_convexity_o_s {
  int version = 1;
  BX_LOGICAL_t carried = 1;
  double angularTolerance = 1e-11;
};
struct BX_TOPOL_categorise_geom_o_s {
  int version = 1;
  int carried = 25881;
};
struct BX_GEOM_ask_geom_category_o_s {
  int version = 1;
};

struct BX_CURVE_find_discontinuity_o_s {
  int version = 1;
  int level = BX::Discontinuity::TangentAndCurvature;
  BX_LOGICAL_t haveInterval = 0;
  BX_INTERVAL_s interval = {0, 1};
};
struct BX_CURVE_intersect_curve_o_s {
  int version = 1;
  BX_LOGICAL_t carried = 0;
  char carried2[48] = {};
  int carried3 = 0;
};
struct BX_CURVE_project_o_s {
  int version = 6;
  int carried = 26523;
  BX_LOGICAL_t carried2 = 0;
  char carried3[48] = {};
  BX_LOGICAL_t carried4 = 0;
  int carried5 = 25160;
  double carried6 = 0;
  int carried7[2] = {25152, 25140};
  char carried8[8] = {};
  int carried9[3] = {0, 25172, 25180};
  BX_LOGICAL_t carried10 = 1;
  double tolerance = 1e-6;  // carried, as is the method
  int method = 25361;
  int carried11[4] = {25381, 25351, 25341, 26210};
  double carried12 = 0;
  int carried13[3] = {25370, 25520, 25000};
  BX_LOGICAL_t carried14 = 0;
};
struct BX_CURVE_make_wire_body_o_s {
  int version = 3;
  double tolerance = 1e-8;
  BX_LOGICAL_t carried = 1;
  BX_LOGICAL_t generalTopology = 0;
  BX_LOGICAL_t carried2[3] = {0, 1, 1};
  int carried3 = 23460;
};

struct BX_SURF_find_discontinuity_o_s {
  int version = 1;
  int level = BX::Discontinuity::TangentAndCurvature;
  BX_LOGICAL_t haveBox = 0;
  BX_UVBOX_s box;
};
struct BX_SURF_intersect_surf_o_s {
  int version = 1;
};
struct BX_SURF_intersect_curve_o_s {
  int version = 1;
};

// The first limit of the range questions is an accuracy, not a bound: callers pass 1e-8 for positions far away.
struct BX_GEOM_range_o_s {
  struct End {
    BX_LOGICAL_t bounded = 0;
    int boundClass = BX::RangeBound::None;
    BX_UVBOX_s uvbox;
  };
  int version = 3;
  BX_LIMIT_s carried[3] = {{1, 1e-8}, {}, {}};
  int carried2[2] = {18260, 18260};
  int carried3 = 22820;
  End ends[2];
  int carried4 = 23760;
};
struct BX_GEOM_range_local_o_s {
  int version = 2;
  BX_LIMIT_s carried;
  int carried2 = 23760;
};
struct BX_GEOM_range_local_vector_o_s {
  int version = 2;
  BX_LIMIT_s carried;
  int carried2 = 23760;
};
struct BX_GEOM_range_vector_o_s {
  int version = 2;
  BX_LIMIT_s carried[3] = {{1, 1e-8}, {}, {}};
  int carried2 = 18260;
  double carried3 = 0;
  char carried4[2][16] = {};
  int carried5 = 23760;
};
struct BX_TOPOL_range_o_s {
  int version = 3;
  BX_LIMIT_s carried[3];
  int carried2[2] = {22820, 23760};
};
struct BX_TOPOL_range_geom_o_s {
  int version = 2;
  BX_LIMIT_s carried[3];
  int carried2[2] = {22820, 23760};
};
struct BX_TOPOL_range_vector_o_s {
  int version = 3;
  BX_LIMIT_s carried[3];
  int carried2[3] = {18260, 23760, 24990};
};
struct BX_TOPOL_find_nabox_o_s {
  int version = 3;
  BX_LOGICAL_t carried = 0;
  double carried2[2] = {0, 1};
  BX_LOGICAL_t fixedFrame = 1;  // carried
  BX_BASIS_s frame;
  int carried3 = 26470;
};
struct BX_TOPOL_eval_mass_props_o_s {
  int version = 5;
  int carried[3] = {14004, 14006, 14007};
  BX_LOGICAL_t carried2[2] = {};
  double carried3 = 0;
  int carried4[5] = {25083, 25083, 0, 0, 26570};
};

struct BX_TRANSF_classify_o_s {
  int version = 1;
  int carried = 25300;
};
struct BX_GEOM_transform_o_s {
  int version = 1;
  double carried = 0;
  int result = BX::TransformResult::InPlace;
  BX_LOGICAL_t carried2[2] = {1, 1};
};
struct BX_BODY_transform_o_s {
  int version = 2;
  BX_LOGICAL_t carried = 1;
  int carried2[2] = {18341, 24330};
};

struct BX_FACE_make_sheet_bodies_o_s {
  int version = 4;
  BX_LOGICAL_t wantTracking = 1;
  int carried = 26510;
  BX_LOGICAL_t carried2 = 0;
  int carried3[3] = {26551, 23980, 23991};
};
struct BX_BODY_thicken_o_s {
  int version = 10;
  int carried[3] = {0, 18341, 22040};
  int carried2[6] = {22150, 24850, 22640, 24330, 22310, 24120};
};
struct BX_BODY_set_type_o_s {
  int version = 1;
};

struct BX_BODY_knit_o_s {
  int version = 2;
  int carried = 26530;
};
struct BX_BODY_imprint_plane_o_s {
  int version = 1;
  int carried[3] = {0, 0, 24831};
};
struct BX_EDGE_remove_to_bodies_o_s {
  int version = 1;
  BX_LOGICAL_t carried = 0;
  int carried2 = 25431;
};
struct BX_EDGE_delete_o_s {
  int version = 2;
  int carried = 24330;
};
struct BX_EDGE_reverse_o_s {
  int version = 1;
};
struct BX_EDGE_attach_curves_o_s {
  int version = 2;
  int carried = 0;
  char carried2[16] = {};
  BX_LOGICAL_t haveSenses = 0;
  const BX_LOGICAL_t* senses = nullptr;  // one for each edge
  int carried3[4] = {24772, 24761, 18284, 25050};
};
struct BX_TOPOL_delete_redundant_o_s {
  int version = 2;
  int carried[3] = {24343, 24351, 23156};
  BX_LOGICAL_t carried2 = 0;
  int carried3 = 0;
};
struct BX_TOPOL_identify_redundant_o_s {
  int version = 3;
  int scope = BX::Redundant::GivenOnly;
  int carried = 24351;
  BX_LOGICAL_t carried2 = 1;
  int carried3[2] = {24390, 23156};
  BX_LOGICAL_t carried4 = 0;
  double carried5 = 0;
};
struct BX_FACE_split_at_param_o_s {
  int version = 1;
};
struct BX_FACE_delete_from_sheet_o_s {
  int version = 1;
  BX_LOGICAL_t carried = 0;
};
struct BX_GEOM_copy_o_s {
  int version = 1;
  int owner = 0;  // a body, or 0
  int carried[2] = {24770, 24771};
};

struct BX_BODY_make_section_o_s {
  int version = 2;
  double tolerance = 1e-5;  // carried
  int carried = 0;
  BX_LOGICAL_t wantTracking = 1;
  BX_LOGICAL_t carried2 = 1;
  int bodyType = BX::BodyType::Wire;
  int carried3 = 24941;
};
struct BX_FACE_make_sect_with_sfs_o_s {
  int version = 1;
  BX_LOGICAL_t wantTracking = 1;
  BX_LOGICAL_t carried[2] = {1, 0};
};

struct BX_BODY_identify_details_o_s {
  int version = 5;
  int carried = 22220;
  void* carried2[2] = {};
  int carried3[2] = {22394, 22220};
  void* carried4[2] = {};
  int carried5[5] = {22441, 22590, 22601, 23371, 23380};
  double linearTolerance = 1e-8;
  double angularTolerance = 1e-11;
};
struct BX_FACE_classify_hole_o_s {
  int version = 2;
  void* carried[2] = {};
  double carried2 = 1;
  int carried3 = 1;
  BX_LOGICAL_t makeProfile = 0;
  int carried4 = 0;
  void* carried5[2] = {};
  int carried6 = 1;
};
struct BX_FACE_classify_details_o_s {
  int version = 1;
  BX_FACE_classify_hole_o_s* hole = nullptr;
};

struct BX_DEBUG_BODY_compare_o_s {
  int version = 1;
  int maxPairs = 10;
  BX_LOGICAL_t carried[8] = {1, 1, 1, 1, 1, 1, 1, 1};
  int carried2 = 1;
};
struct BX_DEBUG_report_start_o_s {
  enum : int { CallsOnly = 23140, WithSettings = 23141 };
  int version = 4;
  BX_LOGICAL_t carried[3] = {1, 0, 1};
  int content = CallsOnly;
  int carried2 = 24490;
};

struct BX_PART_transmit_o_s {
  int version = 4;
  int format = BX::PartFormat::Text;
  int carried[3] = {1, 0, 26130};
};
struct BX_PART_receive_o_s {
  int version = 8;
  int format = BX::PartFormat::Text;  // a hint: the content tells
  int carried[3] = {0, 23440, 0};
  int carried2[3] = {25100, 26380, 26490};
};
