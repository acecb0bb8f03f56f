// The numbers of the toolkit's interface, a namespace for each question. All are plain ints, as the functions take and
// give them.
#pragma once

// What a tag is to the toolkit: one of its items, another live entity of the kernel, or nothing (500).
constexpr int KYM_CLASS_null = 500;
constexpr int KYM_CLASS_plate = 50540;
constexpr int KYM_CLASS_joint = 50541;
constexpr int KYM_CLASS_feat = 50542;
constexpr int KYM_CLASS_other = 50543;
constexpr int KYM_CLASS_attdef = 50544;
constexpr int KYM_CLASS_cref = 50545;
constexpr int KYM_CLASS_hole = 50546;

// Whether a deleted blend leaves a cap at an entity.
constexpr int KYM_blend_delete_keep_no_c = 50920;
constexpr int KYM_blend_delete_keep_yes_c = 50921;

namespace KYM {

// Callers give 18018, 18024, 18026 and 18030 meanings of their own: no function here answers those.
namespace Error {
enum : int {
  Ok = 0,
  TopolIsThere = 18028,     // a topology twice in a change of a feature, or in the feature already
  NotInFeature = 18029,     // the feature does not have the topology
  LabelIsThere = 18048,     // the face bears the same chamfer label already
  TooManyLabels = 18056,    // more labels than the feature has canonical topologies
  NotCoincident = 18061,    // the faces do not lie on one surface
  NotListedBlend = 18062,   // a cap for a face that is not among the listed blends
  CannotHeal = 18500,       // the gap that deleted faces leave cannot be closed
  CannotRebuild = 18501,    // the geometry cannot follow, or the change is unknown
  CannotExtend = 18503,     // a bounded surface does not reach far enough
  Clash = 18504,            // faces run into each other, or nothing would be left
  DifferentBodies = 18505,  // the entities must lie on one body
  BadResult = 18506,        // the changed body fails the check
  GivenTwice = 18508,       // an entity twice in one list
  WrongEntity = 18512,      // dead tag or wrong kind
  BlendDoesNotFit = 18513,  // radius too large, or an under is gone
};
}  // namespace Error

// What happens to a face. The data and options that go with each stand at KYM_FACE_change_s.
namespace Change {
enum : int {
  None = 50040,  // the face only takes part
  Offset = 50041,
  Taper = 50042,
  Transform = 50043,
  Replace = 50044,
  Blend = 50045,  // also of chamfers
  Patch = 50047,
  Radiate = 50049,
};
}  // namespace Change

// What became of entities.
namespace Track {
enum : int {
  Deleted = 50000,   // one -> none
  Merged = 50001,    // the survivor first, then the others -> the survivor
  Created = 50002,   // the one source, or none -> one new
  Split = 50003,     // one -> itself first, then the new pieces
  Replaced = 50004,  // one dead -> one new
  Modified = 50005,  // one -> itself
};
constexpr int kEntities = 50021;  // the class of every record
}  // namespace Track

namespace Relation {
enum : int {
  Blend = 50940,
  Chamfer = 50941,
  Coincident = 50942,
  Offset = 50943,  // both mean the same
  ShellOffset = 50946,
  Paste = 50944,
  LaminarEdge = 50945,
  SheetMetal = 50948,  // on a plate
  Feature = 50949,     // on a feature
};
}  // namespace Relation

// Between the faces of an offset relation.
namespace Alignment {
enum : int {
  Opposed = 51120,  // they look away from each other, material between: second = first moved inwards
  Aligned = 51121,  // second = first moved outwards
};
}  // namespace Alignment

// Which side of an offset relation stays when the distance changes.
namespace Dominance {
enum : int { None = 50500, First = 50501, Second = 50502, Symmetric = 50503 };
}  // namespace Dominance

namespace RelationStatus {
enum : int { Has = 51161, HasNone = 51162, Extracted = 51163 };
}  // namespace RelationStatus

// What a construction body that is made independent does with the relations to its main body.
namespace Detach {
enum : int { KeepRelations = 51100, DropRelations = 51101 };
}  // namespace Detach

namespace ShellPartner {
enum : int { Found = 50220, None = 50221 };
}  // namespace ShellPartner

// Blends and chamfers.

namespace Identify {
enum : int {
  OfFaces = 50600,          // which of the faces are blends, each for itself
  Chain = 50601,            // the chain of each face
  ChainAndPatches = 50602,  // also the vertex patches and side chains that hang on it
  ChainOfAnyRadius = 50603,
  DependentOfEach = 50604,  // the blends that rest on the faces, but for these
  DependentOfAll = 50605,   // those among the faces, too
};
}  // namespace Identify

namespace ChainOrder {
enum : int { AlongChain = 51130, DependentsFirst = 51131 };
}  // namespace ChainOrder

// On which side of an under the blend lies.
namespace BlendSide {
enum : int {
  Behind = 50461,   // against the under's outward normal: a rounded outer edge
  InFront = 50462,  // a filled corner
  Either = 50463,
};
}  // namespace BlendSide

namespace CrossSection {
enum : int { Round = 50621, Chamfer = 50623 };
}  // namespace CrossSection

namespace BlendParameters {
enum : int {
  None = 50640,  // of a chamfer: at a vertex
  FaceOffsets = 50641,
  EdgeOffsets = 50642,
  EdgeOffsetAndAngle = 50643,
};
}  // namespace BlendParameters

namespace Convexity {
enum : int { Any = 50880, Concave = 50881, Convex = 50882 };
}  // namespace Convexity

constexpr int kChamferMark = 50580;      // in every chamfer record
constexpr int kBlendChangeMark = 50242;  // in every blend record of a face change

// Joints, features, holes.

// Where the axis of a joint's bend lies.
namespace JointAxis {
enum : int { Default = 50660, Inside = 50661, Outside = 50662, InsidePlusOffset = 50664, OutsidePlusOffset = 50665 };
}  // namespace JointAxis

namespace JointRadius {
enum : int { Inner = 50481 };
}  // namespace JointRadius

namespace FeatureType {
enum : int { Plain = 50520, Rigid = 50521, Complex = 50522 };
}  // namespace FeatureType

// Of a topology in a feature.
namespace Role {
enum : int { NotVariational = 50680, RemainsVariational = 50681, Third = 50682 };  // the last is never made here
}  // namespace Role

namespace HoleSegment {
enum : int {
  Straight = 51210,
  Taper1,
  Taper2,
  Blend1,
  Blend2,
  Blend3,
  Blend4,
  Step1,
  Step2,
  OpenEnd = 51219,  // first and last segment are such marks
  ClosedEnd = 51220,
};
}  // namespace HoleSegment

namespace HoleType {
enum : int { Through = 51230, Third = 51231, Blind = 51232 };
}  // namespace HoleType

namespace HoleUpdate {
enum : int { First = 51240, Second = 51241 };
}  // namespace HoleUpdate

// Face changes.

// Whether new faces may close the gap where a moved face leaves a neighbour it was smooth with.
namespace OffsetStep {
enum : int { None = 51080, OnSmoothEdges = 51081 };  // not on edges named in the change
}  // namespace OffsetStep

namespace TransformStep {
enum : int {
  None = 50300,
  OnSmoothEdges = 50301,
  OnAllEdges = 50302,
  WhereTheEdgeLeaves = 50303,  // where the moved edge leaves its neighbour
  OnSmoothUnnamedEdges = 50304,
};
}  // namespace TransformStep

namespace TaperStep {
enum : int { SmoothOnly = 50960, Fail = 50961, Off = 50962 };
}  // namespace TaperStep

namespace TaperMethod {
enum : int { Curve = 50120, Surface = 50121, Isocline = 50122, Offset = 50123, Normal = 50124 };
}  // namespace TaperMethod

namespace TaperLaminar {
enum : int { First = 50140, Second = 50141 };
}  // namespace TaperLaminar

// Whether a replaced face joins neighbours on the same surface.
namespace ReplaceMerge {
enum : int { No = 50160, Into = 50161, Out = 50162 };
}  // namespace ReplaceMerge

namespace ReplaceEdges {
enum : int { Anew = 50700, KeepParameterSide = 50701 };
}  // namespace ReplaceEdges

namespace PatchPairing {
enum : int { Nearest = 50320, Given = 50321 };
}  // namespace PatchPairing

namespace ProfilesCross {
enum : int { MayCross = 50080, MayNot = 50081 };
}  // namespace ProfilesCross

namespace SelfCrossing {
enum : int { MayNot = 51140, MayCross = 51141 };
}  // namespace SelfCrossing

// How an edge named in the options of a face change gets its curve.
namespace EdgeMethod {
enum : int { TakeEntity = 51170, Swept = 51171, Ruled = 51172, Projected = 51173 };
}  // namespace EdgeMethod

namespace EdgeUse {
enum : int { Try = 50100, Must = 50101, KeepExisting = 50102 };
}  // namespace EdgeUse

// Of two faces that passed each other, the growing one stays.
namespace GrowingFaces {
enum : int {
  Automatic = 50440,
  Moving = 50441,
  Fixed = 50442,
  None = 50443,  // what was passed turns over: a notch stays
  Fail = 50444,
};
}  // namespace GrowingFaces

// What the clash callback is told and what it answers.
namespace ClashType {
enum : int { Neighbours = 50740, DistantFaces = 50741 };
}  // namespace ClashType

namespace ClashBehaviour {
enum : int { Stop = 50725, Repair = 50726 };
}  // namespace ClashBehaviour

namespace DistantClashes {
enum : int { Refuse = 50770, Repair = 50771 };
}  // namespace DistantClashes

// Deleting, cutting, pasting, hollowing.

namespace Heal {
enum : int {
  CloseOrCap = 50760,
  LeaveOpen = 50761,
  PlanarCap = 50762,
  CapsOnly = 50763,
  LeaveLaminar = 50764,
};
}  // namespace Heal

namespace Negation {
enum : int { Refuse = 50400, Allow = 50401 };
}  // namespace Negation

namespace ReportMethods {
enum : int { No = 50420, Yes = 50421 };
}  // namespace ReportMethods

namespace PasteType {
enum : int { AsRemembered = 50200, Add = 50201, Subtract = 50202 };
}  // namespace PasteType

namespace Reblend {
enum : int { No = 50340, Yes = 50341 };
}  // namespace Reblend

namespace LocalFaces {
enum : int { Add = 50280, Exclude = 50281, None = 50282 };
}  // namespace LocalFaces

// The kernel report of the last change.
namespace Report {
enum : int {
  ExtendedSurfaces = 24401,  // else the data type is the ClashType
};
}  // namespace Report

}  // namespace KYM
