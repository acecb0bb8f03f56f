// The modelling kernel: bodies, their geometry, undo, part files.
//
// Every function answers 0 or a code of BX::Error. After a failure no output is touched and the model is
// unchanged. Any output pointer may be null: that answer is not wanted. Lists come as count and array; the caller
// releases the array with BX_MEMORY_free, and a count of 0 goes with a null array. A null option record means the
// defaults. Lengths are model units, angles radians. Include the headers of X11 after this one: their macros take names
// from it.
#pragma once

#include <cstddef>

#include "kernel/bx_records.h"
#include "kernel/bx_tokens.h"

// Session and memory. The session is there at the first call. Of its settings only general topology changes anything.

int BX_SESSION_ask_precision(double* precision);
// The return value is the error code here as elsewhere, so a setter has no way to hand back the
// former value; ask for it first if it must be restored.
int BX_SESSION_set_precision(double precision);
int BX_SESSION_ask_angle_precision(double* precision);
int BX_SESSION_set_angle_precision(double precision);
int BX_SESSION_is_rollback_on(BX_LOGICAL_t* isOn);
int BX_SESSION_ask_curr_partition(int* partition);
int BX_SESSION_ask_parts(int* count, int** parts);
int BX_SESSION_ask_tag_highest(int* tag);
int BX_SESSION_ask_kernel_version(BX_SESSION_version_s* version);
int BX_SESSION_ask_general_topology(BX_LOGICAL_t* isOn);
int BX_SESSION_set_general_topology(BX_LOGICAL_t isOn);
int BX_SESSION_ask_check_arguments(BX_LOGICAL_t* isOn);
int BX_SESSION_set_check_arguments(BX_LOGICAL_t isOn);
int BX_SESSION_ask_check_self_int(BX_LOGICAL_t* isOn);
int BX_SESSION_set_check_self_int(BX_LOGICAL_t isOn);
int BX_SESSION_ask_swept_spun_surfs(BX_LOGICAL_t* isOn);
int BX_SESSION_set_swept_spun_surfs(BX_LOGICAL_t isOn);
// The record is filled in place. Its defaults are one thread and version 1, so a caller can pass a
// fresh BX_SESSION_smp_o_s and compare.
int BX_SESSION_ask_smp(BX_SESSION_smp_o_s* options);
int BX_SESSION_set_smp(const BX_SESSION_smp_o_s* options);
int BX_SESSION_ask_software_option(int token, int* value);
int BX_SESSION_set_software_option(int token, int value);
// The order matters: cls is the class in question and of is the possible ancestor.
int BX_CLASS_is_subclass(int cls, int of, BX_LOGICAL_t* isSubclass);
int BX_MEMORY_alloc(std::size_t bytes, void** memory);
// For plain arrays from the list functions. Results with an _r_f function go there instead, since
// their records point to further arrays.
int BX_MEMORY_free(void* memory);
// Takes the first block of a chain linked through next, such as BX_PART_transmit_b fills. Freeing
// the bytes of the first block by hand would leave the later pieces behind.
int BX_MEMORY_block_f(BX_MEMORY_block_s* first);

// Partitions and marks. Lists of entities ascend by tag.

int BX_PARTITION_create_empty(int* partition);
int BX_PARTITION_delete(int partition, const BX_PARTITION_delete_o_s* options);
int BX_PARTITION_set_current(int partition);
int BX_PARTITION_ask_geoms(int partition, int* count, int** geoms);
int BX_PARTITION_make_pmark(int partition, int* pmark);
// The three lists are governed by wantNew, wantModified and wantDeleted, which default to 0.
// Pointers alone therefore do not ask for them: the caller must also pass options with the flags
// set. A class list in the options belongs to the entity list of the same name.
int BX_PARTITION_make_pmark_2(int partition, const BX_PARTITION_make_pmark_o_s* options, int* pmark, int* newCount,
                              int** newEntities, int* modifiedCount, int** modifiedEntities, int* deletedCount,
                              int** deletedEntities);
int BX_PARTITION_ask_pmark(int partition, int* pmark, BX_LOGICAL_t* standsAt);
int BX_PMARK_is(int tag, BX_LOGICAL_t* isMark);
// Takes the same three flags and class lists as BX_PARTITION_make_pmark_2, again off by default. A
// caller that caches tags needs them, as going to another mark can bring entities back and take
// others away.
int BX_PMARK_goto_2(int pmark, const BX_PMARK_goto_o_s* options, int* newCount, int** newEntities, int* modifiedCount,
                    int** modifiedEntities, int* deletedCount, int** deletedEntities);
// Compares two states, the mark and the otherMark of the options. With otherMark left at 0 the
// other side is the model as it stands now.
int BX_PMARK_ask_entities(int pmark, const BX_PMARK_ask_entities_o_s* options, int* newCount, int** newEntities,
                          int* modifiedCount, int** modifiedEntities, int* deletedCount, int** deletedEntities);
int BX_PMARK_delete(int count, const int* pmarks, int* notDeletedCount);

// Entities

int BX_ENTITY_is(int tag, BX_LOGICAL_t* isLive);
int BX_ENTITY_ask_class(int entity, int* cls);
int BX_ENTITY_is_topol(int tag, BX_LOGICAL_t* isTopol);
int BX_ENTITY_is_geom(int tag, BX_LOGICAL_t* isGeom);
int BX_ENTITY_is_curve(int tag, BX_LOGICAL_t* isCurve);
int BX_ENTITY_is_surf(int tag, BX_LOGICAL_t* isSurf);
// Identifiers are numbered by body, not by session: BX_POINT_make_minimum_body draws the vertex's
// number from a counter in its body. Two entities in different bodies can thus share one, while
// their tags differ.
int BX_ENTITY_ask_identifier(int entity, int* identifier);
int BX_ENTITY_ask_partition(int entity, int* partition);
int BX_ENTITY_copy(int entity, int* copy);
int BX_ENTITY_delete(int count, const int* entities);
int BX_ENTITY_ask_attribs(int entity, int attdef, int* count, int** attribs);
int BX_ENTITY_ask_first_attrib(int entity, int attdef, int* attrib);
int BX_ENTITY_delete_attribs(int entity, int attdef, int* count);
int BX_ENTITY_ask_owning_groups(int entity, int* count, int** groups);
// Releases the records together with the three pools. The inputs, inputClasses and outputs of a
// record point into those pools, so they must not be freed one by one.
int BX_ENTITY_track_r_f(BX_ENTITY_track_r_s* track);

// Attributes

int BX_ATTDEF_create_2(const BX_ATTDEF_sf_s* definition, int* attdef);
int BX_ATTDEF_find(const char* name, int* attdef);
// ownerCount goes with owners, while fieldCount measures both fieldTypes and fieldNames: field i
// has its type and its name at the same index.
int BX_ATTDEF_ask(int attdef, BX_ATTDEF_sf_s* definition);
int BX_ATTDEF_register_cb(int attdef, const BX_ATTDEF_callbacks_s* callbacks, const BX_ATTDEF_register_cb_o_s* options);
// The flags name the same four events as the callbacks record: split, merge, remove and copy. They
// default to 0, so a fresh record with one flag set leaves the other three at 0.
int BX_ATTDEF_set_callback_flags(int attdef, const BX_ATTDEF_callback_flags_s* flags);
int BX_ATTRIB_create_empty(int entity, int attdef, int* attrib);
int BX_ATTRIB_ask_attdef(int attrib, int* attdef);
int BX_ATTRIB_ask_owner(int attrib, int* owner);
// The field is chosen by its index; the functions with named in their name take its name instead.
// The values come as an array to release even when the field holds a single number.
int BX_ATTRIB_ask_ints(int attrib, int field, int* count, int** values);
int BX_ATTRIB_ask_doubles(int attrib, int field, int* count, double** values);
// Reads one value straight into the caller's variable, so there is no array to release.
int BX_ATTRIB_ask_nth_int(int attrib, int field, int nth, int* value);
int BX_ATTRIB_ask_string(int attrib, int field, char** value);
int BX_ATTRIB_ask_named_ints(int attrib, const char* field, int* count, int** values);
int BX_ATTRIB_ask_named_doubles(int attrib, const char* field, int* count, double** values);
// Releasing the array frees the list of pointers, not what they point to.
int BX_ATTRIB_ask_named_pointers(int attrib, const char* field, int* count, void*** values);
int BX_ATTRIB_ask_named_string(int attrib, const char* field, char** value);
int BX_ATTRIB_set_ints(int attrib, int field, int count, const int* values);
int BX_ATTRIB_set_doubles(int attrib, int field, int count, const double* values);
// No length is passed, so the text has to end with a zero character.
int BX_ATTRIB_set_string(int attrib, int field, const char* value);
int BX_ATTRIB_set_named_pointers(int attrib, const char* field, int count, void* const* values);
int BX_ATTRIB_set_named_string(int attrib, const char* field, const char* value);
// One field index serves both attributes, so it must mean the same in the definition of each.
int BX_ATTRIB_copy_field(int from, int to, int field);
int BX_PART_ask_all_attdefs(int part, int* count, int** attdefs);
int BX_PART_ask_all_attribs(int part, int attdef, int* count, int** attribs);

// Groups, parts, application items

int BX_GROUP_create_from_entities(int part, int type, int count, const int* entities, int* group);
// The labels of the options are two parallel arrays: labels[i] belongs to labelledEntities[i].
// Their length is labelCount, separate from count, so a group of five entities can start with
// labels for two.
int BX_GROUP_create_from_entities_2(int part, int type, int count, const int* entities,
                                    const BX_GROUP_create_from_entities_o_s* options, int* group);
int BX_GROUP_add_entities(int group, int count, const int* entities);
int BX_GROUP_merge_entities(int group, int count, const int* entities);
int BX_GROUP_remove_entities(int group, int count, const int* entities, int* removedCount);
int BX_GROUP_ask_entities(int group, int* count, int** entities);
int BX_GROUP_ask_entity_label(int group, int entity, int* label);
int BX_GROUP_set_entity_label(int group, int entity, int label);
int BX_GROUP_ask_part(int group, int* part);
int BX_PART_ask_groups(int part, int* count, int** groups);
int BX_PART_ask_geoms(int part, int* count, int** geoms);
int BX_PART_add_geoms(int part, int count, const int* geoms);
int BX_PART_remove_geoms(int part, int count, const int* geoms, int* removedCount);
// The class and the part are needed beside the number, because identifiers are counted within a
// body and can recur in the next.
int BX_PART_find_entity_by_ident(int part, int cls, int identifier, int* entity);
// items is the caller's own array with room for count tags; items[i] stands for pointers[i]. As
// with other outputs of type int* beside a given count, nothing is to be released.
int BX_APPITEM_create(int count, void* const* pointers, int* items);
int BX_APPITEM_ask(int count, const int* items, void** pointers);
int BX_APPITEM_delete(int count, const int* items);
int BX_APPITEM_is(int tag, BX_LOGICAL_t* isItem);

// Topology

int BX_BODY_ask_type(int body, int* type);
int BX_BODY_ask_faces(int body, int* count, int** faces);
int BX_BODY_ask_edges(int body, int* count, int** edges);
int BX_BODY_ask_vertices(int body, int* count, int** vertices);
int BX_BODY_ask_shells(int body, int* count, int** shells);
int BX_BODY_ask_regions(int body, int* count, int** regions);
// Gives one tag without an array, which spares the caller a release when a single face will do.
int BX_BODY_ask_first_face(int body, int* face);
int BX_BODY_ask_first_edge(int body, int* edge);
// A return of 0 means that the check ran, not that the body is sound; the verdict is in count and
// faults. The default options stop at 10 faults, so a count of 10 may hide more.
int BX_BODY_check(int body, const BX_BODY_check_o_s* options, int* count, BX_FAULT_s** faults);
int BX_REGION_ask_body(int region, int* body);
int BX_SHELL_ask_body(int shell, int* body);
int BX_SHELL_ask_wireframe_edges(int shell, int* count, int** edges);
int BX_FACE_ask_body(int face, int* body);
// A face can have several loops. The side of the cylinder from BX_BODY_create_solid_cyl has two,
// one for each rim, with a single fin in either.
int BX_FACE_ask_loops(int face, int* count, int** loops);
int BX_FACE_ask_edges(int face, int* count, int** edges);
int BX_FACE_ask_vertices(int face, int* count, int** vertices);
int BX_FACE_ask_surf(int face, int* surf);
// sense is needed to tell the outside of a face from its surface. The bottom of a solid cylinder
// lies reversed on its plane: the plane's normal points into the material there, at the top it
// points out.
int BX_FACE_ask_oriented_surf(int face, int* surf, BX_LOGICAL_t* sense);
// shells is the caller's array of two, one for each side of the face, so nothing is to be
// released.
int BX_FACE_ask_shells(int face, int shells[2]);
int BX_FACE_ask_faces_adjacent(int count, const int* faces, const BX_FACE_ask_faces_adjacent_o_s* options,
                               int* adjacentCount, int** adjacent);
int BX_FACE_find_outer_loop(int face, const BX_FACE_find_outer_loop_o_s* options, int* loop);
int BX_FACE_find_edges_common(int a, int b, int* count, int** edges);
int BX_FACE_find_interior_vec(int face, const BX_FACE_find_interior_vec_o_s* options, BX_VECTOR_s* position);
int BX_FACE_find_extreme(int face, const BX_VECTOR_s* direction1, const BX_VECTOR_s* direction2,
                         const BX_VECTOR_s* direction3, BX_VECTOR_s* position, int* topol);
// The positions travel in the options, not among the arguments. The defaults are a count of 1 and
// a null array, so the caller has to set positions, and topols needs room for as many tags as
// options->count.
int BX_FACE_contains_vectors(int face, const BX_FACE_contains_vectors_o_s* options, int* topols);
// The box is ordered uLow, vLow, uHigh, vHigh: both lower bounds first, not the u interval
// followed by the v interval.
int BX_FACE_find_uvbox(int face, BX_UVBOX_s* box);
int BX_FACE_is_periodic(int face, int* u, int* v);
int BX_FACE_is_coincident(int a, int b, double tolerance, const BX_FACE_is_coincident_o_s* options, int* answer);
int BX_LOOP_ask_type(int loop, int* type);
int BX_LOOP_ask_fins(int loop, int* count, int** fins);
int BX_LOOP_ask_edges(int loop, int* count, int** edges);
int BX_LOOP_ask_vertices(int loop, int* count, int** vertices);
int BX_FIN_ask_edge(int fin, int* edge);
int BX_FIN_ask_face(int fin, int* face);
int BX_FIN_ask_loop(int fin, int* loop);
int BX_FIN_ask_next_in_loop(int fin, int* next);
int BX_FIN_ask_previous_in_loop(int fin, int* previous);
// The sense of the fin against its edge. On a solid cylinder the bottom circle is run forward by
// the side's fin and backward by the cap's, so the two fins of that edge give different answers.
int BX_FIN_is_positive(int fin, BX_LOGICAL_t* isPositive);
// ends is an array of two supplied by the caller. The interval goes with wantInterval, and sense
// relates the fin to the curve, so a caller that walks along the fin must heed it.
int BX_FIN_ask_geometry(int fin, BX_LOGICAL_t wantInterval, int* curve, int* cls, BX_VECTOR_s ends[2],
                        BX_INTERVAL_s* interval, BX_LOGICAL_t* sense);
int BX_EDGE_ask_body(int edge, int* body);
int BX_EDGE_ask_faces(int edge, int* count, int** faces);
int BX_EDGE_ask_fins(int edge, int* count, int** fins);
int BX_EDGE_ask_shells(int edge, int* count, int** shells);
// Do not take two distinct vertices for granted. The rims of a solid cylinder are full circles,
// described by a curve and a turn without naming a vertex.
int BX_EDGE_ask_vertices(int edge, int vertices[2]);
int BX_EDGE_ask_curve(int edge, int* curve);
int BX_EDGE_ask_oriented_curve(int edge, int* curve, BX_LOGICAL_t* sense);
int BX_EDGE_ask_geometry(int edge, BX_LOGICAL_t wantInterval, int* curve, int* cls, BX_VECTOR_s ends[2],
                         BX_INTERVAL_s* interval, BX_LOGICAL_t* sense);
// For a circular rim of BX_BODY_create_solid_cyl this spans a whole turn in radians, not a length;
// use BX_CURVE_find_length on the interval for that.
int BX_EDGE_find_interval(int edge, BX_INTERVAL_s* interval);
int BX_EDGE_find_end_tangents(int edge, BX_VECTOR_s* start, BX_VECTOR_s* startTangent, BX_VECTOR_s* end,
                              BX_VECTOR_s* endTangent);
int BX_EDGE_ask_type(int edge, BX_EDGE_type_s* type);
// The angular tolerance of the options defaults to 1e-11 radians, far tighter than an angle a
// caller would usually give to BX_EDGE_is_smooth.
int BX_EDGE_ask_convexity(int edge, const BX_EDGE_ask_convexity_o_s* options, int* convexity);
int BX_EDGE_is_smooth(int edge, double angle, BX_LOGICAL_t* isSmooth);
int BX_EDGE_is_planar(int edge, BX_LOGICAL_t wantPlane, BX_LOGICAL_t* isPlanar, int* plane);
int BX_EDGE_contains_vector(int edge, const BX_VECTOR_s* position, int* topol);
int BX_EDGE_ask_precision(int edge, double* precision);
int BX_EDGE_check(int edge, const BX_EDGE_check_o_s* options, int* count, BX_FAULT_s** faults);
int BX_VERTEX_ask_body(int vertex, int* body);
int BX_VERTEX_ask_point(int vertex, int* point);
int BX_VERTEX_ask_faces(int vertex, int* count, int** faces);
// edges and orients are parallel and share count, but they are two arrays, so both must be
// released.
int BX_VERTEX_ask_oriented_edges(int vertex, int* count, int** edges, BX_LOGICAL_t** orients);
int BX_VERTEX_ask_precision(int vertex, double* precision);
int BX_TOPOL_categorise_geom(int topol, const BX_TOPOL_categorise_geom_o_s* options, int* category, int* second);
int BX_GEOM_ask_geom_category(int geom, const BX_GEOM_ask_geom_category_o_s* options, int* category);

// Points and curves

int BX_POINT_create(const BX_POINT_sf_s* definition, int* point);
int BX_POINT_ask(int point, BX_POINT_sf_s* definition);
// The way back from a point to its user. A point that belongs to a body is refused by
// BX_POINT_make_minimum_body with InUse.
int BX_POINT_ask_vertex(int point, int* vertex);
int BX_POINT_ask_part(int point, int* part);
int BX_LINE_create(const BX_LINE_sf_s* definition, int* line);
int BX_LINE_ask(int line, BX_LINE_sf_s* definition);
// The radius defaults to 0, so it must be set; the basis may stay as it is for a circle about the
// z axis at the origin.
int BX_CIRCLE_create(const BX_CIRCLE_sf_s* definition, int* circle);
int BX_CIRCLE_ask(int circle, BX_CIRCLE_sf_s* definition);
int BX_ELLIPSE_create(const BX_ELLIPSE_sf_s* definition, int* ellipse);
int BX_ELLIPSE_ask(int ellipse, BX_ELLIPSE_sf_s* definition);
// vertices holds vertexCount times vertexDim doubles, so 4 rational vertices take 16. knots lists
// distinct values with their multiplicities beside them. For a curve that is not periodic the
// multiplicities add up to vertexCount + degree + 1: a cubic with 4 vertices and knots 0 and 1 has
// multiplicities 4 and 4, in sum 8.
int BX_BCURVE_create(const BX_BCURVE_sf_s* definition, int* bcurve);
int BX_BCURVE_ask(int bcurve, BX_BCURVE_sf_s* definition);
// Works on the given curve and answers no new tag. Definitions read earlier with BX_BCURVE_ask
// then no longer match its knots and vertices.
int BX_BCURVE_add_knot(int bcurve, double t);
int BX_PLINE_ask(int pline, BX_PLINE_sf_s* definition);
int BX_CURVE_ask_part(int curve, int* part);
int BX_CURVE_ask_edges_nmnl(int curve, int* count, int** edges);
int BX_CURVE_ask_interval(int curve, BX_INTERVAL_s* interval);
int BX_CURVE_ask_param(int curve, BX_PARAM_sf_s* param);
// p is the caller's array, for the position and the derivatives after it: a derivativeCount of 2
// needs room for 3 vectors.
int BX_CURVE_eval(int curve, double t, int derivativeCount, BX_VECTOR_s* p);
// hand picks the side from which t is approached. It matters where derivatives jump, at the
// parameters that BX_CURVE_find_discontinuity reports.
int BX_CURVE_eval_handed(int curve, double t, int derivativeCount, int hand, BX_VECTOR_s* p);
int BX_CURVE_eval_with_tangent(int curve, double t, int derivativeCount, BX_VECTOR_s* p, BX_VECTOR_s* tangent);
int BX_CURVE_eval_curvature(int curve, double t, BX_VECTOR_s* tangent, BX_VECTOR_s* normal, BX_VECTOR_s* binormal,
                            double* curvature);
int BX_CURVE_parameterise_vector(int curve, const BX_VECTOR_s* position, double* t);
int BX_CURVE_find_length(int curve, BX_INTERVAL_s interval, double* length);
// The interval of the options counts when haveInterval is set; its default of 0 to 1 is no
// statement about the curve. t[i] and kinds[i] describe the same place.
int BX_CURVE_find_discontinuity(int curve, const BX_CURVE_find_discontinuity_o_s* options, int* count, double** t,
                                int** kinds);
int BX_CURVE_find_non_aligned_box(int curve, BX_INTERVAL_s interval, BX_VECTOR_s* centre, BX_VECTOR_s axes[3],
                                  double extents[3], int* kind);
int BX_CURVE_output_vectors(int curve, BX_INTERVAL_s interval, double chord, double angle, double step, int* count,
                            BX_VECTOR_s** points, double** t);
// One count covers four arrays: points[i] lies at ta[i] on the first curve and tb[i] on the
// second, with kinds[i] for the sort of contact. The four are released separately.
int BX_CURVE_intersect_curve(int a, BX_INTERVAL_s intervalA, int b, BX_INTERVAL_s intervalB,
                             const BX_CURVE_intersect_curve_o_s* options, int* count, BX_VECTOR_s** points, double** ta,
                             double** tb, int** kinds);
// intervals[i] bounds curves[i]; targets have their own count. The new edges go back through
// BX_CURVE_project_r_f and the tracking through BX_ENTITY_track_r_f, so a caller that wants both
// has two releases to make.
int BX_CURVE_project(int curveCount, const int* curves, const BX_INTERVAL_s* intervals, int targetCount,
                     const int* targets, const BX_CURVE_project_o_s* options, BX_CURVE_project_r_s* result,
                     BX_ENTITY_track_r_s* track);
int BX_CURVE_project_r_f(BX_CURVE_project_r_s* result);
// intervals[i] bounds curves[i]. On the way out edgeCount covers edges and curveIndex, and
// curveIndex[i] leads from edges[i] back to its curve, so the edges need not be assumed to follow
// the order of the input.
int BX_CURVE_make_wire_body_2(int count, const int* curves, const BX_INTERVAL_s* intervals,
                              const BX_CURVE_make_wire_body_o_s* options, int* body, int* edgeCount, int** edges,
                              int** curveIndex);

// Surfaces

int BX_PLANE_create(const BX_PLANE_sf_s* definition, int* plane);
int BX_PLANE_ask(int plane, BX_PLANE_sf_s* definition);
int BX_CYL_create(const BX_CYL_sf_s* definition, int* cyl);
int BX_CYL_ask(int cyl, BX_CYL_sf_s* definition);
// At height h along the axis the radius is radius + h tan(halfAngle): with radius 1 and a half
// angle of 45 degrees it is 3 at height 2. The angle is in radians.
int BX_CONE_create(const BX_CONE_sf_s* definition, int* cone);
int BX_CONE_ask(int cone, BX_CONE_sf_s* definition);
int BX_SPHERE_create(const BX_SPHERE_sf_s* definition, int* sphere);
int BX_SPHERE_ask(int sphere, BX_SPHERE_sf_s* definition);
// The major radius runs from the axis to the middle of the tube, the minor one is that of the tube
// itself.
int BX_TORUS_create(const BX_TORUS_sf_s* definition, int* torus);
int BX_TORUS_ask(int torus, BX_TORUS_sf_s* definition);
// As v runs fastest, vertex (i, j) starts at (i * vVertexCount + j) * vertexDim. With 4 vertices
// in v and dimension 3, vertex (2, 1) starts at (8 + 1) * 3 = 27.
int BX_BSURF_ask(int bsurf, BX_BSURF_sf_s* definition);
// The profile is named by the tag of a curve, so that curve has to exist first; the direction
// defaults to z.
int BX_SWEPT_create(const BX_SWEPT_sf_s* definition, int* swept);
int BX_SWEPT_ask(int swept, BX_SWEPT_sf_s* definition);
int BX_SPUN_ask(int spun, BX_SPUN_sf_s* definition);
int BX_OFFSET_create(const BX_OFFSET_sf_s* definition, int* offset);
int BX_OFFSET_ask(int offset, BX_OFFSET_sf_s* definition);
int BX_BLENDSF_ask(int blendsf, BX_BLENDSF_sf_s* definition);
int BX_SURF_ask_part(int surf, int* part);
int BX_SURF_ask_faces(int surf, int* count, int** faces);
int BX_SURF_ask_params(int surf, BX_PARAM_sf_s params[2]);
int BX_SURF_ask_uvbox(int surf, BX_UVBOX_s* box);
// p must be large enough for the position and the derivatives asked for. Room for (uDerivatives +
// 1) times (vDerivatives + 1) vectors suffices, 4 for first derivatives both ways; triangular
// leaves out the higher mixed ones.
int BX_SURF_eval(int surf, BX_UV_s uv, int uDerivatives, int vDerivatives, BX_LOGICAL_t triangular, BX_VECTOR_s* p);
int BX_SURF_eval_handed(int surf, BX_UV_s uv, int uDerivatives, int vDerivatives, BX_LOGICAL_t triangular, int uHand,
                        int vHand, BX_VECTOR_s* p);
int BX_SURF_eval_with_normal(int surf, BX_UV_s uv, int uDerivatives, int vDerivatives, BX_LOGICAL_t triangular,
                             BX_VECTOR_s* p, BX_VECTOR_s* normal);
// curvature1 belongs to direction1 and curvature2 to direction2; swapping one pair without the
// other gives a wrong answer.
int BX_SURF_eval_curvature(int surf, BX_UV_s uv, BX_VECTOR_s* normal, BX_VECTOR_s* direction1, BX_VECTOR_s* direction2,
                           double* curvature1, double* curvature2);
int BX_SURF_parameterise_vector(int surf, const BX_VECTOR_s* position, BX_UV_s* uv);
// t mixes parameters of both directions, so a value means nothing without directions[i] beside it.
int BX_SURF_find_discontinuity(int surf, const BX_SURF_find_discontinuity_o_s* options, int* count, double** t,
                               int** directions, int** kinds);
int BX_SURF_find_non_aligned_box(int surf, BX_UVBOX_s uvbox, BX_VECTOR_s* centre, BX_VECTOR_s axes[3],
                                 double extents[3], int* kind);
// There are two independent lists: count covers curves, intervals and kinds, pointCount the
// isolated points. Surfaces that touch in a point can leave the first empty, so a count of 0 alone
// does not mean that they miss each other.
int BX_SURF_intersect_surf(int a, int b, const BX_SURF_intersect_surf_o_s* options, int* count, int** curves,
                           BX_INTERVAL_s** intervals, int** kinds, int* pointCount, BX_VECTOR_s** points);
int BX_SURF_intersect_curve(int surf, int curve, BX_INTERVAL_s interval, const BX_SURF_intersect_curve_o_s* options,
                            int* count, BX_VECTOR_s** points, BX_UV_s** uv, double** t, int** kinds);

// Ranges, boxes, mass

int BX_GEOM_range(int a, int b, const BX_GEOM_range_o_s* options, int* found, BX_RANGE_2_s* range);
int BX_GEOM_range_local(int a, int b, const BX_GEOM_range_local_o_s* options, int* count, BX_RANGE_2_s** ranges);
// Look at found before the range: a return of 0 says that the question was answered, not that a
// nearest position came out.
int BX_GEOM_range_vector(int geom, const BX_VECTOR_s* position, const BX_GEOM_range_vector_o_s* options, int* found,
                         BX_RANGE_1_s* range);
// Check ambiguous before using the parameter. The distance still holds when it is set, but other
// parameters are just as near.
int BX_GEOM_range_local_vector(int geom, const BX_VECTOR_s* position, const BX_GEOM_range_local_vector_o_s* options,
                               int* count, BX_RANGE_local_s** ranges);
int BX_TOPOL_range_vector(int topol, const BX_VECTOR_s* position, const BX_TOPOL_range_vector_o_s* options, int* found,
                          BX_RANGE_1_s* range);
// Gives one range for the two lists together. ends[0].entity names the member of a and
// ends[1].entity that of b between which the distance was found.
int BX_TOPOL_range_array(int countA, const int* a, int countB, const int* b, const BX_TOPOL_range_o_s* options,
                         int* found, BX_RANGE_2_s* range);
int BX_TOPOL_range_geom_array(int count, const int* topols, int geom, const BX_TOPOL_range_geom_o_s* options,
                              int* found, BX_RANGE_2_s* range);
// A plain 1 or 0, unlike BX_FACE_is_coincident, which takes a tolerance and answers with an int.
int BX_GEOM_is_coincident(int a, int b, BX_LOGICAL_t* isCoincident);
int BX_TOPOL_find_box(int topol, BX_BOX_s* box);
// The corners cannot be compared with those of BX_TOPOL_find_box, unless the basis is the default
// one. A corner (x, y, z) lies in the model at location + x refDirection + y (axis x refDirection)
// + z axis.
int BX_TOPOL_find_nabox(int count, const int* topols, const int* transfs, const BX_TOPOL_find_nabox_o_s* options,
                        BX_NABOX_s* box);
// inertia is an array of nine supplied by the caller, the elements of a 3 by 3 matrix.
int BX_TOPOL_eval_mass_props(int count, const int* topols, double accuracy, const BX_TOPOL_eval_mass_props_o_s* options,
                             double* amount, double* mass, BX_VECTOR_s* centre, double inertia[9], double* periphery);

// Transforms

int BX_TRANSF_create(const BX_TRANSF_sf_s* definition, int* transf);
int BX_TRANSF_ask(int transf, BX_TRANSF_sf_s* definition);
// The translation ends up in column 3 of the matrix: moving by 5 along x makes matrix[0][3] equal
// to 5.
int BX_TRANSF_create_translation(const BX_VECTOR_s* translation, int* transf);
int BX_TRANSF_create_reflection(const BX_VECTOR_s* point, const BX_VECTOR_s* normal, int* transf);
// The factor sits in the weight, not in the linear part. Scaling by 2 about (1, 0, 0) has weight
// 0.5 and translation -0.5 in x: the centre maps to (1 - 0.5) / 0.5 = 1 and stays, the origin goes
// to -1.
int BX_TRANSF_create_equal_scale(double factor, const BX_VECTOR_s* centre, int* transf);
// The order counts. Moving by 1 along x and then scaling by 2 about the origin takes the origin to
// 2; the other order takes it to 1.
int BX_TRANSF_transform(int first, int then, int* transf);
// Read both fields: a scale of 1 covers rigid motions and reflections alike, and reflects tells
// them apart.
int BX_TRANSF_classify(int transf, const BX_TRANSF_classify_o_s* options, BX_TRANSF_class_s* answer);
int BX_VECTOR_transform(const BX_VECTOR_s* position, int transf, BX_VECTOR_s* result);
// The default changes the given geometry in place; set result in the options for another outcome.
// results and kinds are the caller's arrays with room for count.
int BX_GEOM_transform_2(int count, const int* geoms, int transf, const BX_GEOM_transform_o_s* options, int* results,
                        int* kinds);
int BX_BODY_transform_2(int body, int transf, double tolerance, const BX_BODY_transform_o_s* options,
                        BX_TOPOL_track_r_s* track, BX_TOPOL_local_r_s* local);

// Making bodies

int BX_POINT_make_minimum_body(int point, int* body);
// The bottom circle is centred at the basis location and the body extends by height along the
// axis. A null basis stands it on the origin along z. Both sizes must be finite and exceed the
// linear tolerance.
int BX_BODY_create_solid_cyl(double radius, double height, const BX_BASIS_s* basis, int* body);
// Puts copies of the faces into one sheet. Use the next function for faces that may fall into
// separate pieces.
int BX_FACE_make_sheet_body(int count, const int* faces, int* body);
// Makes one body for each connected set: of five faces, three joined and two joined elsewhere,
// come two bodies. The tracking has a copy record for the faces and the edges, leading from source
// to copy.
int BX_FACE_make_sheet_bodies(int count, const int* faces, const BX_FACE_make_sheet_bodies_o_s* options, int* bodyCount,
                              int** bodies, BX_TOPOL_track_r_s* track);
// One count serves both lists: laterals[i] is the face swept from the edge bases[i].
int BX_BODY_sweep(int body, const BX_VECTOR_s* path, BX_LOGICAL_t localCheck, int* count, int** laterals, int** bases);
// A negative tolerance is refused. On success local says Good with no faulty entity; a failure
// shows in the return value.
int BX_BODY_thicken_3(int body, double front, double back, double tolerance, const BX_BODY_thicken_o_s* options,
                      BX_TOPOL_track_r_s* track, BX_TOPOL_local_r_s* local);
// Without faces a body may be called minimum, wire or general at will. Otherwise the type must be
// what its content amounts to, so a closed solid cannot be declared a sheet.
int BX_BODY_set_type(int body, int type, const BX_BODY_set_type_o_s* options);
int BX_BODY_change_partition(int body, int partition);

// Changing bodies

int BX_BODY_disjoin(int body, int* count, int** bodies);
int BX_REGION_combine_bodies(int region, int body);
// kept and merged are parallel and share count: merged[i] is absorbed by kept[i].
int BX_BODY_knit(int body, int count, const int* kept, const int* merged, const BX_BODY_knit_o_s* options,
                 BX_TOPOL_track_r_s* track);
int BX_EDGE_remove_to_bodies(int count, const int* edges, const BX_EDGE_remove_to_bodies_o_s* options, int* bodyCount,
                             int** bodies, int* otherCount, int** others, BX_TOPOL_track_r_s* track);
int BX_VERTEX_remove_edge(int vertex, int edge, int* newVertex);
int BX_EDGE_delete(int count, const int* edges, const BX_EDGE_delete_o_s* options, BX_TOPOL_track_r_s* track,
                   BX_TOPOL_local_r_s* local);
int BX_EDGE_delete_wireframe(int count, const int* edges);
// The given edge keeps its tag for one piece and newEdge is the other, with newVertex between
// them. BX_VERTEX_euler_merge_edges is the way back.
int BX_EDGE_euler_split(int edge, BX_LOGICAL_t forward, int* newVertex, int* newEdge);
int BX_VERTEX_euler_merge_edges(int vertex, int keptEdge);
int BX_VERTEX_delete_acorn(int count, const int* vertices);
int BX_EDGE_reverse_2(int count, const int* edges, const BX_EDGE_reverse_o_s* options);
int BX_TOPOL_detach_geom(int topol);
// curves[i] goes to edges[i]. The senses of the options, one for each edge, count when haveSenses
// is set; setting the pointer alone is not enough.
int BX_EDGE_attach_curves_2(int count, const int* edges, const int* curves, const BX_EDGE_attach_curves_o_s* options,
                            BX_ENTITY_track_r_s* track);
int BX_VERTEX_attach_points(int count, const int* vertices, const int* points);
int BX_TOPOL_delete_redundant(int count, const int* topols);
// Unlike the shorter form this one can tell what became of merged entities, which a caller holding
// their tags needs.
int BX_TOPOL_delete_redundant_2(int count, const int* topols, const BX_TOPOL_delete_redundant_o_s* options,
                                BX_TOPOL_track_r_s* track);
// Lists what could be removed. The scope defaults to GivenOnly, so redundant neighbours of the
// given entities need another scope.
int BX_TOPOL_identify_redundant(int count, const int* topols, const BX_TOPOL_identify_redundant_o_s* options,
                                int* redundantCount, int** redundant);
int BX_FACE_split_at_param(int face, double t, int direction, const BX_FACE_split_at_param_o_s* options, int* edgeCount,
                           int** edges, int* faceCount, int** faces);
int BX_BODY_imprint_plane_2(int body, int plane, const BX_BODY_imprint_plane_o_s* options, BX_TOPOL_track_r_s* track);
int BX_FACE_delete_from_sheet(int count, const int* faces, const BX_FACE_delete_from_sheet_o_s* options, int* bodyCount,
                              int** bodies);
int BX_LOOP_delete_from_sheet_body(int count, const int* loops);
// The owner in the options is a body or 0, and 0 by default. The copies have a count of their own,
// so do not index them by the position in geoms.
int BX_GEOM_copy(int count, const int* geoms, const BX_GEOM_copy_o_s* options, int* copyCount, int** copies,
                 BX_ENTITY_track_r_s* track);
// The default options stop at one fault; raise maxFaults for a fuller list.
int BX_GEOM_check(int geom, const BX_GEOM_check_o_s* options, int* count, BX_FAULT_s** faults);
// For tracking of topology. The entity tracking has the same fields but is a different type with
// its own release function.
int BX_TOPOL_track_r_f(BX_TOPOL_track_r_s* track);
int BX_TOPOL_local_r_f(BX_TOPOL_local_r_s* local);

// Sections

int BX_BODY_make_section_with_surfs(int bodyCount, const int* bodies, int surfCount, const int* surfs,
                                    const BX_BODY_make_section_o_s* options, BX_TOPOL_track_r_s* track,
                                    BX_BODY_make_section_r_s* result);
// Bodies and statuses have separate counts, so the index of one must not be used for the other.
int BX_BODY_make_section_r_f(BX_BODY_make_section_r_s* result);
int BX_FACE_make_sect_with_sfs(int faceCount, const int* faces, int surfCount, const int* surfs,
                               const BX_FACE_make_sect_with_sfs_o_s* options, BX_TOPOL_track_r_s* track,
                               BX_FACE_make_sect_with_sfs_r_s* result);
int BX_FACE_make_sect_with_sfs_r_f(BX_FACE_make_sect_with_sfs_r_s* result);

// Hole details

int BX_BODY_identify_details(int body, int typeCount, const int* detailTypes,
                             const BX_BODY_identify_details_o_s* options, BX_BODY_identify_details_r_s* result);
// Takes the record of BX_BODY_identify_details, although the name lacks that class. The details
// hold arrays of their own, which is why freeing the outer one is not enough.
int BX_identify_details_r_f(BX_BODY_identify_details_r_s* result);
// types[i] describes details[i]. The answer keeps an entry for a detail that is no hole, as a null
// pointer, so test holes[i] before reading it.
int BX_FACE_classify_details(int count, const BX_FACE_array_s* details, const int* types,
                             const BX_FACE_classify_details_o_s* options, BX_FACE_classify_details_r_s* result);
int BX_FACE_classify_details_r_f(BX_FACE_classify_details_r_s* result);

// Comparison, reports, debug files

int BX_DEBUG_BODY_compare(int a, int b, const BX_DEBUG_BODY_compare_o_s* options, BX_DEBUG_BODY_compare_r_s* result);
int BX_DEBUG_BODY_compare_r_f(BX_DEBUG_BODY_compare_r_s* result);
// The type of a record decides which fields to read: arrays for Arrays, the wide lists and lists
// for Lists.
int BX_REPORT_ask(int report, BX_REPORT_r_s* result);
int BX_REPORT_clear(int report);
int BX_REPORT_r_f(BX_REPORT_r_s* result);
// The content defaults to CallsOnly; choose WithSettings to have the settings recorded as well.
int BX_DEBUG_report_start(const char* path, const BX_DEBUG_report_start_o_s* options);
int BX_DEBUG_report_stop();

// Part files

int BX_PART_transmit(int count, const int* parts, const char* path, const BX_PART_transmit_o_s* options);
int BX_PART_receive(const char* path, const BX_PART_receive_o_s* options, int* count, int** parts);
// first is the caller's own record and the head of the chain. The size of the part file is the sum
// of count over the blocks up to the null next.
int BX_PART_transmit_b(int count, const int* parts, const BX_PART_transmit_o_s* options, BX_MEMORY_block_s* first);
// The head is passed by value, but its next and bytes still point to the caller's memory, so the
// chain must stay alive during the call.
int BX_PART_receive_b(BX_MEMORY_block_s first, const BX_PART_receive_o_s* options, int* count, int** parts);

// Meshes

int BX_MESH_do_for_all_mvertices(int mesh, int (*visit)(int mvertex, void* context), void* context);
// For the tags that BX_MESH_do_for_all_mvertices hands to visit.
int BX_MVERTEX_ask_position(int mvertex, BX_VECTOR_s* position);
