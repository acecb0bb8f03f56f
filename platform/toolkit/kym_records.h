// The records that pass through the toolkit's functions. Endings: _o_s the options of a function, _r_s a result, which
// goes back with the _r_f function of the same name. Their layouts are fixed: callers also fill them by offset.
#pragma once

#include <cstddef>

#include "kernel/bx_records.h"
#include "toolkit/kym_tokens.h"

// Options of all functions that have nothing else to choose. Records of a higher version are accepted, and the toolkit
// version changes nothing: there is one behaviour.
struct KYM_options_s {
  int version = 1, toolkitVersion = 0;
};

// Tracking

struct KYM_ENTITY_track_record_r_s {
  int type = 0;  // KYM::Track
  int entityClass = 0;
  int oldCount = 0;
  int* oldEntities = nullptr;
  int unused[2] = {};
  int newCount = 0;
  int* newEntities = nullptr;
};
// Faces, edges and vertices, each by old tag; callers move their references from old to new place by place.
struct KYM_ENTITY_track_r_s {
  int count = 0;
  KYM_ENTITY_track_record_r_s* records = nullptr;
  void* unused[3] = {};
};

// Relations

struct KYM_ENTITY_ask_relations_o_s {
  int version = 1, toolkitVersion = 0;
  int typeCount = 0;
  const int* types = nullptr;  // KYM::Relation
};
struct KYM_ENTITY_ask_relations_r_s {
  int count = 0;
  int* relations = nullptr;               // KYM::Relation
  BX_ENTITY_array_s* entities = nullptr;  // of each
};
// A laminar edge that keeps its distance.
struct KYM_edge_offset_s {
  int edge = 0;
  int referenceCount = 0;
  int* references = nullptr;
  double offset = 0;
  BX_LOGICAL_t flag = 0;  // the other way
  int unused = 0;
};
struct KYM_offset_relation_s {
  int* first = nullptr;
  int firstCount = 0;
  int* second = nullptr;
  int secondCount = 0;
  double offset = 0;
  int dominance = KYM::Dominance::None;
};
struct KYM_FACE_find_offset_relns_o_s {
  int version = 2, toolkitVersion = 0;
  int alignment = KYM::Alignment::Opposed;
};
struct KYM_FACE_find_offset_relns_r_s {
  int count = 0;
  KYM_offset_relation_s* relations = nullptr;
};
struct KYM_BODY_make_offset_o_s {
  int version = 3, toolkitVersion = 0;
  double tolerance = 0, maximumDeviation = 0;
  int token = 51001;
  int alignment = KYM::Alignment::Opposed;
};
struct KYM_BODY_extract_relations_o_s {
  int version = 4, toolkitVersion = 0;
  BX_LOGICAL_t store = 0;  // for KYM_BODY_restore_relations; else they are gone
  int keptCount = 0;
  const int* kept = nullptr;  // KYM::Relation
};

// Bodies and definitions

struct KYM_BODY_ask_construction_o_s {
  int version = 2, toolkitVersion = 0;
  int unused = 0;
  BX_LOGICAL_t flag = 1;  // either way all are answered
};
struct KYM_BODY_detach_constr_o_s {
  int version = 1, toolkitVersion = 0;
  int relations = KYM::Detach::DropRelations;
};
struct KYM_ATTDEF_sf_s {
  const char* name = nullptr;
  int attributeClass = BX::AttributeClass::Standard;
  int ownerCount = 0;
  const int* owners = nullptr;  // item classes may be among them
  int fieldCount = 0;
  const int* fieldTypes = nullptr;
  int unused = 0;
  const char* const* fieldNames = nullptr;
};
struct KYM_DEBUG_report_start_o_s {
  int version = 3;
  BX_LOGICAL_t flag = 1;
  int tokens[2] = {50841, 51150};
};
struct KYM_DEBUG_report_stop_o_s {
  int version = 1;
};

// Blends and chamfers

struct KYM_blend_data_s {
  int underCount = 0;
  BX_ENTITY_array_s* unders = nullptr;  // sets of faces
  int* orientations = nullptr;          // KYM::BlendSide, one per set; or null
  int parameterType = KYM::BlendParameters::None;
  int parameterCount = 0;
  double* parameters = nullptr;
  int crossSection = KYM::CrossSection::Round;
  int convexity = KYM::Convexity::Any;
  int unused = 0;
  void* unused2 = nullptr;
};
struct KYM_chamfer_data_s {
  int underCount = 0;
  BX_ENTITY_array_s* unders = nullptr;
  int* orientations = nullptr;
  int parameterType = KYM::BlendParameters::None;
  int parameterCount = 0;
  double* parameters = nullptr;
  int token = KYM::kChamferMark;
  double unused = 0;
};
struct KYM_FACE_identify_blends_o_s {
  int version = 4, toolkitVersion = 0;
  int convexity = KYM::Convexity::Any;
  BX_LOGICAL_t recordsWanted = 0, chamfers = 0, labelled = 0, unlabelled = 1;
  double tolerance = 5e-6;
  int order = KYM::ChainOrder::AlongChain;
  BX_LOGICAL_t larger = 0;  // of two that rest on each other the larger one counts, too
};
struct KYM_FACE_identify_chamfers_o_s {
  int version = 1, toolkitVersion = 0;
  int side = KYM::BlendSide::Either;
  double tolerance = 1e-6;
  BX_LOGICAL_t recordsWanted = 0, flag = 0;
  double unused = 0;
};
struct KYM_blend_data_array_s {
  int count = 0;
  KYM_blend_data_s* records = nullptr;
};
// Every array in it is a block of its own.
struct KYM_FACE_identify_blends_r_s {
  int count = 0;                              // of chains
  BX_ENTITY_array_s* chains = nullptr;        // the faces of each
  KYM_blend_data_array_s* records = nullptr;  // one record per face; null when they are not wanted
};
using KYM_FACE_identify_chamfers_r_s = KYM_FACE_identify_blends_r_s;
using KYM_FACE_make_blend_unders_o_s = KYM_options_s;
struct KYM_FACE_reorder_blends_o_s {
  int version = 2, toolkitVersion = 0;
  double tolerance = 1e-5;
};

// Plates, joints, features, holes

struct KYM_PLATE_make_joint_o_s {
  int version = 2, toolkitVersion = 0;
  BX_LOGICAL_t hasRadius = 0;
  double radius = 0;
  int radiusType = KYM::JointRadius::Inner;
  int axisType = KYM::JointAxis::Default;
};
struct KYM_TOPOL_make_feat_o_s {
  int version = 4, toolkitVersion = 0;
  int underCount = 0;
  const int *unders = nullptr, *underLabels = nullptr;
  int canonicalUnders = 0;
  int type = KYM::FeatureType::Plain;
  int labelCount = 0;
  const int *labels = nullptr, *roles = nullptr;  // topologies of other labels do not stay variational
};
struct KYM_FEAT_ask_topols_2_o_s {
  int version = 1, toolkitVersion = 0;
  BX_LOGICAL_t topols = 1, labels = 1, roles = 1;  // what is wanted
};
struct KYM_FEAT_remove_topols_o_s {
  int version = 1, toolkitVersion = 0;
  int edgeCount = 0;
  const int* edges = nullptr;  // they bound the part of a face that is meant; without them the whole face
};
using KYM_FEAT_restore_topols_o_s = KYM_FEAT_remove_topols_o_s;
struct KYM_FEAT_set_unders_o_s {
  int version = 1, toolkitVersion = 0;
  int deletedLabelCount = 0;
  const int* deletedLabels = nullptr;
  int deletedCount = 0;
  const int* deleted = nullptr;
  int addedCount = 0;
  const int *added = nullptr, *addedLabels = nullptr;
};
struct KYM_hole_segment_s {
  int kind = KYM::HoleSegment::Straight;
  double depth = 0, value = 0;  // radius or angle
};
struct KYM_hole_s {
  BX_VECTOR_s origin, axis = {{0, 0, 1}}, refDirection = {{1, 0, 0}};
  int under = 0;  // the face in which it opens
  int segmentCount = 0;
  KYM_hole_segment_s* segments = nullptr;  // when answered, freed with the C library's free
  int type = KYM::HoleType::Through;
  int update = KYM::HoleUpdate::First;
};

// Changes of faces

struct KYM_FACE_change_offset_o_s {
  int version = 3;
  int reference = 0;  // the face becomes the offset of this one's new surface
  int step = KYM::OffsetStep::None;
  int alignment = KYM::Alignment::Opposed;
};
struct KYM_FACE_change_taper_o_s {
  int version = 3;
  int* taperEdges = nullptr;
  int taperEdgeCount = 0;
  int* normalEdges = nullptr;
  int normalEdgeCount = 0;
  int unused = 0;
  int method = KYM::TaperMethod::Curve;
  int laminar = KYM::TaperLaminar::First;
  int outerStep = KYM::TaperStep::SmoothOnly, innerStep = KYM::TaperStep::SmoothOnly;
  int* partingEdges = nullptr;
  int partingEdgeCount = 0;
  int unused2 = 0;
  int partingBody = 0;
};
struct KYM_FACE_change_transform_o_s {
  int version = 3;
  int edgeCount = 0;
  int unused[2] = {};
  int* edges = nullptr;
  int step = KYM::TransformStep::None;
  int token = 51180;
};
struct KYM_FACE_change_replace_o_s {  // changes nothing
  int version = 2;
  int merge = KYM::ReplaceMerge::No;
  int edges = KYM::ReplaceEdges::Anew;
};
struct KYM_FACE_change_blend_o_s {
  int version = 3;
  double radius = 0;  // 0: as it is
  int underCount = 0;
  int* unders = nullptr;  // the first face of each set
  int* orientations = nullptr;
  int token = KYM::kBlendChangeMark;
  int form = KYM::CrossSection::Round;
  int parameterType = KYM::BlendParameters::None;
  int parameterCount = 0;
  double* parameters = nullptr;
};
struct KYM_FACE_change_patch_o_s {
  int version = 3, unused = 0;
  int pairing = KYM::PatchPairing::Nearest;
  int pairCount = 0;
  int *sheetFaces = nullptr, *modelFaces = nullptr;
  int furtherCount = 0;
  int* further = nullptr;
  int token = 50820;
};
struct KYM_FACE_change_radiate_o_s {
  int version = 1;
  BX_LOGICAL_t flag = 0;
  BX_VECTOR_s point, direction = {{0, 0, 1}};
  double axialDistance = 0;
};

struct KYM_taper_s {
  BX_VECTOR_s direction;
  double angle = 0;
  int referenceCount = 0;
  int* references = nullptr;  // edges or faces in which the face stays
};
struct KYM_replacement_s {
  int surface;
  BX_LOGICAL_t sense;
};
// One change, for any number of faces. Null options are the defaults.
struct KYM_FACE_change_s {
  int token = KYM::Change::None;
  union {
    KYM_taper_s taper = {};
    double distance;  // of an offset; of a radiation the one away from the axis
    int transform;
    KYM_replacement_s replacement;
    int sheet;  // the body of a patch
  };
  void* options = nullptr;  // KYM_FACE_change_..._o_s
};

// Told of faces that run into each other: those changed, those hit, those that would vanish. Answers how to go on.
using KYM_clash_cb = void (*)(int type, int changedCount, int* changed, int hitCount, int* hit, int vanishingCount,
                              int* vanishing, void* context, int* behaviour);

struct KYM_FACE_change_o_s {
  int version = 9, toolkitVersion = 0;
  BX_LOGICAL_t mergeFaces = 1, flag = 1;
  int profilesCross = KYM::ProfilesCross::MayNot;  // changes nothing, as does selfCrossing
  // Curves for edges, one entry of each array per list of edges.
  int edgeChangeCount = 0;
  BX_ENTITY_array_s* edges = nullptr;
  int* methods = nullptr;  // KYM::EdgeMethod; changes nothing, as do the directions and tolerances
  void* unused = nullptr;
  BX_VECTOR_s* directions = nullptr;
  int* entities = nullptr;  // the curve to take; 0: their own
  BX_LOGICAL_t* reversals = nullptr;
  double* offsets = nullptr;
  int* transforms = nullptr;  // of the curve; 0: none
  double* tolerances = nullptr;
  int* uses = nullptr;  // KYM::EdgeUse
  int unused2 = 0;
  void* unused3[3] = {};
  int token = KYM::EdgeUse::Try, unused4 = 0;
  int vertexCount = 0;
  int* vertices = nullptr;
  BX_VECTOR_s* positions = nullptr;
  double* vertexTolerances = nullptr;
  // Points near which the new edges and vertices are sought.
  int edgeHelpCount = 0;
  int* helpedEdges = nullptr;
  BX_VECTOR_s* edgeHelps = nullptr;
  int vertexHelpCount = 0;
  int* helpedVertices = nullptr;
  BX_VECTOR_s* vertexHelps = nullptr;
  int growingFaces = KYM::GrowingFaces::Automatic;
  KYM_clash_cb clash = nullptr;
  void *context = nullptr, *name = nullptr;  // the first goes to the callback
  int distantClashes = KYM::DistantClashes::Refuse;
  int selfCrossing = KYM::SelfCrossing::MayNot;
};

// Why a change was refused. No text: it succeeded, or nothing is known.
struct KYM_refusal_r_s {
  const char* reason = "";
  int count = 0;
  const int* entities = nullptr;  // what is in the way
};

// Other changes of the model

struct KYM_blend_delete_caps_s {
  int blend = 0, entity = 0;
  int keep = KYM_blend_delete_keep_no_c;
};
struct KYM_FACE_delete_o_s {  // negation, report, mappings, methods and blends change nothing
  int version = 7, toolkitVersion = 0;
  int negation = KYM::Negation::Refuse, report = KYM::ReportMethods::No;
  int mappingCount = 0;
  int* mappings = nullptr;
  int methodCount = 0;
  int* methods = nullptr;
  int blendFaceCount = 0;
  int* blendFaces = nullptr;
  int blendCount = 0;
  KYM_blend_data_s* blends = nullptr;
  int* blendsOf = nullptr;  // the face of each
  int capCount = 0;
  KYM_blend_delete_caps_s* caps = nullptr;
  int heal = KYM::Heal::CloseOrCap;
  int cappingSurfaceCount = 0;
  int* cappingSurfaces = nullptr;
  BX_ENTITY_array_s* cappedFaces = nullptr;  // by each surface
  BX_LOGICAL_t dependentBlends = 1;
};
struct KYM_FACE_copy_o_s {
  int version = 2, toolkitVersion = 0;
  int value = 0;  // the caller's, kept with the new body
};
struct KYM_FACE_cut_o_s {  // report, mappings and methods change nothing
  int version = 6, toolkitVersion = 0;
  int value = 0;
  int report = KYM::ReportMethods::No;
  int mappingCount = 0;
  int* mappings = nullptr;
  int methodCount = 0;
  int* methods = nullptr;
  int heal = KYM::Heal::CloseOrCap;
  BX_LOGICAL_t dependentBlends = 1;
  int token = 51200;
};
struct KYM_BODY_paste_o_s {
  int version = 6, toolkitVersion = 0;
  int type = KYM::PasteType::AsRemembered;
  BX_LOGICAL_t flag = 0;
  int token = 50262;
  int reblend = KYM::Reblend::Yes;
  int token2 = 50350;
};
struct KYM_BODY_hollow_o_s {
  int version = 3, toolkitVersion = 0;
  int piercedCount = 0;
  int* pierced = nullptr;
  int outwardCount = 0;
  int* outward = nullptr;
  double* outwardOffsets = nullptr;
  int inwardCount = 0;
  int* inward = nullptr;
  double* inwardOffsets = nullptr;
  int localKind = KYM::LocalFaces::None;
  int localCount = 0;
  int* local = nullptr;
  int growingFaces = KYM::GrowingFaces::Automatic;
  KYM_clash_cb clash = nullptr;
  void *context = nullptr, *name = nullptr;
};

// What callers rely on.
#define KYM_LAYOUT(record, member, offset) static_assert(offsetof(record, member) == offset)
static_assert(sizeof(KYM_ENTITY_track_record_r_s) == 48 && sizeof(KYM_ENTITY_track_r_s) == 40);
KYM_LAYOUT(KYM_ENTITY_track_record_r_s, oldEntities, 16);
KYM_LAYOUT(KYM_ENTITY_track_record_r_s, newCount, 32);
static_assert(sizeof(KYM_edge_offset_s) == 32 && sizeof(KYM_offset_relation_s) == 48);
static_assert(sizeof(KYM_BODY_make_offset_o_s) == 32 && sizeof(KYM_BODY_extract_relations_o_s) == 24);
KYM_LAYOUT(KYM_BODY_extract_relations_o_s, keptCount, 12);
static_assert(sizeof(KYM_blend_data_s) == 64 && sizeof(KYM_chamfer_data_s) == 56);
KYM_LAYOUT(KYM_blend_data_s, parameterType, 24);
KYM_LAYOUT(KYM_blend_data_s, parameters, 32);
KYM_LAYOUT(KYM_blend_data_s, convexity, 44);
KYM_LAYOUT(KYM_chamfer_data_s, token, 40);
KYM_LAYOUT(KYM_FACE_identify_blends_o_s, recordsWanted, 12);
KYM_LAYOUT(KYM_FACE_identify_blends_o_s, order, 24);
KYM_LAYOUT(KYM_FACE_identify_chamfers_o_s, recordsWanted, 24);
static_assert(sizeof(KYM_TOPOL_make_feat_o_s) == 64 && sizeof(KYM_FEAT_set_unders_o_s) == 64);
KYM_LAYOUT(KYM_TOPOL_make_feat_o_s, canonicalUnders, 32);
KYM_LAYOUT(KYM_TOPOL_make_feat_o_s, labelCount, 40);
static_assert(sizeof(KYM_FEAT_remove_topols_o_s) == 24);
static_assert(sizeof(KYM_hole_s) == 96 && sizeof(KYM_hole_segment_s) == 24);
KYM_LAYOUT(KYM_hole_s, segments, 80);
static_assert(sizeof(KYM_FACE_change_offset_o_s) == 16 && sizeof(KYM_FACE_change_taper_o_s) == 80);
KYM_LAYOUT(KYM_FACE_change_taper_o_s, method, 40);
KYM_LAYOUT(KYM_FACE_change_taper_o_s, partingBody, 72);
static_assert(sizeof(KYM_FACE_change_transform_o_s) == 32 && sizeof(KYM_FACE_change_replace_o_s) == 12);
KYM_LAYOUT(KYM_FACE_change_transform_o_s, edges, 16);
static_assert(sizeof(KYM_FACE_change_blend_o_s) == 64 && sizeof(KYM_FACE_change_patch_o_s) == 56);
KYM_LAYOUT(KYM_FACE_change_blend_o_s, token, 40);
KYM_LAYOUT(KYM_FACE_change_patch_o_s, furtherCount, 32);
static_assert(sizeof(KYM_FACE_change_radiate_o_s) == 64 && sizeof(KYM_FACE_change_s) == 64);
KYM_LAYOUT(KYM_FACE_change_s, transform, 8);
KYM_LAYOUT(KYM_FACE_change_s, options, 56);
static_assert(sizeof(KYM_FACE_change_o_s) == 264);
KYM_LAYOUT(KYM_FACE_change_o_s, edges, 24);
KYM_LAYOUT(KYM_FACE_change_o_s, uses, 96);
KYM_LAYOUT(KYM_FACE_change_o_s, token, 136);
KYM_LAYOUT(KYM_FACE_change_o_s, vertices, 152);
KYM_LAYOUT(KYM_FACE_change_o_s, growingFaces, 224);
KYM_LAYOUT(KYM_FACE_change_o_s, distantClashes, 256);
static_assert(sizeof(KYM_blend_delete_caps_s) == 12 && sizeof(KYM_FACE_delete_o_s) == 136);
KYM_LAYOUT(KYM_FACE_delete_o_s, blendFaces, 56);
KYM_LAYOUT(KYM_FACE_delete_o_s, heal, 104);
static_assert(sizeof(KYM_FACE_copy_o_s) == 12 && sizeof(KYM_FACE_cut_o_s) == 64 && sizeof(KYM_BODY_paste_o_s) == 28);
KYM_LAYOUT(KYM_FACE_cut_o_s, heal, 48);
#undef KYM_LAYOUT
