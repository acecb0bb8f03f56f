// The numbers of the kernel's interface. A namespace for each question, so that a name such as No or Open
// stays out of the way; all are plain ints, as the functions take and give them.
#pragma once

namespace BX {

namespace Error {
enum : int {
  Ok = 0,
  WrongOwner = 10,     // an attribute of this definition cannot sit on an entity of this class
  NotOnCurve = 67,     // the position to parameterise is not on the curve
  OutsideCurve = 120,  // an interval or a parameter reaches beyond the curve
  NotOnSurface = 915,  // the position to parameterise is not on the surface
  WrongEntity = 999,   // dead tag, or an entity of a class that the function does not take
  BadArgument = 1001,  // a number, interval, size or option that makes no sense
  NoMemory = 1002,
  CannotDo = 1003,   // the geometry does not allow it; the model is unchanged
  BadFile = 1004,    // missing, damaged or foreign file or buffer
  InUse = 1005,      // geometry still carried by topology, or the current partition to be deleted
  NewerFile = 1006,  // a later version has written it
};
}  // namespace Error

namespace BodyType {
enum : int {
  Solid = 5601,
  Sheet = 5602,
  Minimum = 5603,  // one isolated vertex
  Wire = 5604,
  General = 5605,  // mixed, empty, or wire pieces that general topology allowed
};
}  // namespace BodyType

// First field of the edge type.
namespace EdgeEnds {
enum : int {
  Open = 3650,    // two vertices
  Closed = 3651,  // one vertex at both ends
  Ring = 3652,    // no vertex
};
}  // namespace EdgeEnds

// Third field of the edge type: how many faces meet at the edge, counted by fins.
namespace EdgeSides {
enum : int {
  Wireframe = 3700,  // none
  Laminar = 3701,    // one
  Normal = 3702,     // two
  Crowded = 3703,    // more
};
}  // namespace EdgeSides

namespace LoopType {
enum : int {
  Vertex = 5410,  // a lone vertex; on a cone its apex
  Outer = 5412,
  Inner = 5413,
  Winding = 5414,  // goes round a periodic surface
  Lone = 5416,     // the only loop of a face that closes behind it, as a sphere less a cap
  Unclear = 5419,
};
}  // namespace LoopType

namespace Convexity {
enum : int {
  Unknown = 23590,
  SmoothConvex = 23591,
  SmoothConcave = 23592,
  Flat = 23593,
  Convex = 23597,
  Concave = 23598,
};
}  // namespace Convexity

namespace Periodic {
enum : int { No = 18020, Yes = 18021 };
}

namespace RangeResult {
enum : int { Found = 18270, NotFound = 18273 };
}

// Of two faces.
namespace Coincidence {
enum : int { Same = 21880, Opposed = 21881, No = 21885 };
}

namespace GeomCategory {
enum : int { Mesh = 25871, Classic = 25872 };
}

// The side from which a parameter is approached.
namespace Hand {
enum : int { Below = 32760, Above = 32761 };
}

namespace ParamDirection {
enum : int { U = 22070, V = 22071 };
}

namespace TrackType {
enum : int {
  Deleted = 21500,
  Merged = 21501,
  Copied = 21502,  // or made
  Split = 21503,
  Replaced = 21504,
  Imprinted = 24232,  // only by BX_CURVE_project
};
}  // namespace TrackType

// The first two are accepted by callers.
namespace LocalStatus {
enum : int { Good = 21450, Remark = 21451, Failed = 21452 };
}

namespace SectionStatus {
enum : int { Refused = 21704 };
}

// What a check finds. One cause gives one fault.
namespace Fault {
enum : int {
  NoCurve = 13803,     // an edge without a curve
  WrongOrder = 13819,  // end vertices in the wrong order along the curve
  NoLength = 13821,    // an edge with a curve but of no length
  VertexOffCurve = 13901,
  EdgeOffSurface = 13902,
  OpenLoop = 13903,  // consecutive fins do not share a vertex
  BadUse = 13904,    // an edge of a solid without two opposite fins
  DegenerateFace = 13905,
  Crossing = 13906,   // an edge that crosses another of the same face
  Piercing = 13907,   // an edge that pierces a face
  InsideOut = 13908,  // a loop on the wrong side, or a hole outside its face
  BadGeometry = 13909,
};
}  // namespace Fault

namespace BcurveForm {
enum : int { Unset = 8650, Elliptic = 8654, Parabolic = 8655, Hyperbolic = 8656 };
}

// The end caps of bends are split differently when ruled, so whoever makes a ruled B-surface marks it.
namespace BsurfForm {
enum : int { Unset = 8700, Ruled = 8708 };
}

namespace KnotType {
enum : int { Unset = 8500, BezierEnds = 8505 };
}

namespace SelfIntersection {
enum : int { Unset = 8550, None = 8551 };
}

namespace PartFormat {
enum : int { Text = 18220, Binary = 18225 };
}

namespace AttributeClass {
enum : int { Standard = 5801, Other = 5806 };  // both behave alike
}

namespace FieldType {
enum : int {
  Ints = 5901,
  Doubles = 5902,
  String = 5903,
  Vectors = 5904,
  Positions = 5905,
  Directions = 5906,
  Axes = 5907,
  NotCopied = 5908,
  Pointers = 5909,
  WideString = 5910,
};
}  // namespace FieldType

namespace CompareOutcome {
enum : int { Ran = 21921 };
}

namespace CompareVerdict {
enum : int { Same = 21931, Different = 21932 };
}

// What a comparison finds between two bodies.
namespace Difference {
enum : int {
  Surfaces = 21950,  // not analytic ones
  Curves = 21951,
  Points = 21952,
  Analytic = 21955,
  Precisions = 21956,
  Structure = 21960,
};
}  // namespace Difference

namespace GroupType {
enum : int { Standard = 1000 };
}

// Hole details of a body; all are found when the first is asked for.
namespace DetailType {
enum : int { BlindHole = 22252, ThroughHole = 22253, OtherHole = 22254 };
}

namespace HoleSegment {
enum : int {
  Straight = 22670,
  Narrowing = 22671,
  Widening = 22672,
  BlendFirst = 22673,
  BlendLast = 22676,
  StepInward = 22677,  // a flat step or floor
  StepOutward = 22678,
  OpenEnd = 22679,  // marker of the opening, and of an open far end
  ClosedEnd = 22680,
};
}  // namespace HoleSegment

// How much a question about redundant topology covers.
namespace Redundant {
enum : int { GivenAndBounds = 24341, GivenOnly = 24343 };
}

// In BX_GEOM_transform_2.
namespace TransformResult {
enum : int { InPlace = 23820, Copies = 23821 };
}

// What BX_CURVE_find_discontinuity looks for.
namespace Discontinuity {
enum : int { TangentAndCurvature = 23151, Tangent = 23153 };
}

// What bounds one end of BX_GEOM_range.
namespace RangeBound {
enum : int { None = 500, Uvbox = 518 };
}

}  // namespace BX

constexpr int BX_thread_disabled_c = 21010;
constexpr int BX_thread_per_processor_c = 21011;
constexpr int BX_thread_absolute_c = 21012;

constexpr int BX_CLASS_null = 500;
constexpr int BX_CLASS_appitem = 501;
constexpr int BX_CLASS_mark = 506;
constexpr int BX_CLASS_pmark = 507;
constexpr int BX_CLASS_partition = 508;
constexpr int BX_CLASS_geom = 1001;
constexpr int BX_CLASS_topol = 1002;
constexpr int BX_CLASS_attrib = 1003;
constexpr int BX_CLASS_curve = 2002;
constexpr int BX_CLASS_surf = 2003;
constexpr int BX_CLASS_transf = 2004;
constexpr int BX_CLASS_point = 2501;
constexpr int BX_CLASS_line = 3001;
constexpr int BX_CLASS_circle = 3002;
constexpr int BX_CLASS_ellipse = 3003;
constexpr int BX_CLASS_icurve = 3004;
constexpr int BX_CLASS_bcurve = 3005;
constexpr int BX_CLASS_spcurve = 3006;
constexpr int BX_CLASS_fcurve = 3007;
constexpr int BX_CLASS_cpcurve = 3008;
constexpr int BX_CLASS_trcurve = 3009;
constexpr int BX_CLASS_plane = 4001;
constexpr int BX_CLASS_cyl = 4002;
constexpr int BX_CLASS_cone = 4003;
constexpr int BX_CLASS_sphere = 4004;
constexpr int BX_CLASS_torus = 4005;
constexpr int BX_CLASS_bsurf = 4006;
constexpr int BX_CLASS_blendsf = 4007;
constexpr int BX_CLASS_offset = 4008;
constexpr int BX_CLASS_swept = 4009;
constexpr int BX_CLASS_spun = 4010;
constexpr int BX_CLASS_fsurf = 4011;
constexpr int BX_CLASS_vertex = 5001;
constexpr int BX_CLASS_edge = 5002;
constexpr int BX_CLASS_loop = 5003;
constexpr int BX_CLASS_face = 5004;
constexpr int BX_CLASS_shell = 5005;
constexpr int BX_CLASS_body = 5006;
constexpr int BX_CLASS_instance = 5007;
constexpr int BX_CLASS_assembly = 5008;
constexpr int BX_CLASS_fin = 5010;
constexpr int BX_CLASS_region = 5011;
constexpr int BX_CLASS_part = 5012;
constexpr int BX_CLASS_ki_list = 6002;
constexpr int BX_CLASS_attdef = 6003;
constexpr int BX_CLASS_group = 6005;
constexpr int BX_CLASS_mesh = 100001;
constexpr int BX_CLASS_pline = 100007;
constexpr int BX_CLASS_mtopol = 100014;
constexpr int BX_CLASS_mfacet = 100015;
constexpr int BX_CLASS_mfin = 100016;
constexpr int BX_CLASS_mvertex = 100017;
constexpr int BX_CLASS_mfin_index = 100018;

// What the callback of BX_MESH_do_for_all_mvertices answers to go on.
constexpr int BX_MESH_continue = 100260;
