// The feature and plate toolkit: it keeps design data on kernel bodies (plates, joints, features, holes, relations
// between faces, construction bodies) and makes the model changes that need them.
//
// Every function answers 0 or a code of KYM::Error. A failed change leaves the model as it was. Outputs are neutral
// until the call succeeds; any output pointer may be null: that answer is not wanted. Lists come as count and array;
// the caller releases the array with BX_MEMORY_free, and a count of 0 goes with a null array. Null options mean the
// defaults. Lists keep the order of the input, else that of adding. Lengths are model units, angles radians.
#pragma once

#include "toolkit/kym_records.h"
#include "toolkit/kym_tokens.h"

// Session, items, construction references

int KYM_SESSION_ask_version(int* major, int* minor, int* build);
int KYM_ITEM_ask_class(int tag, const KYM_options_s* options, int* cls);
// Deletes the item; its faces stay. A plate takes its joints along. What is no item goes as the kernel deletes it.
int KYM_ENTITY_delete(int item, const KYM_options_s* options);
int KYM_ENTITY_make_cref(int count, const int* entities, int type, int identifier, const KYM_options_s* options,
                         int* cref);
// Identifier 0 finds all.
int KYM_BODY_find_crefs_by_id(int body, int identifier, const KYM_options_s* options, int* count, int** crefs);
int KYM_BODY_find_plates_by_id(int body, int identifier, const KYM_options_s* options, int* count, int** plates);
int KYM_BODY_find_joints_by_id(int body, int identifier, const KYM_options_s* options, int* count, int** joints);
int KYM_ENTITY_ask_crefs(int entity, const KYM_options_s* options, int* count, int** crefs);  // of a body: all
int KYM_CREF_ask_entities(int cref, const KYM_options_s* options, int* count, int** entities);
int KYM_CREF_ask_identifier(int cref, const KYM_options_s* options, int* identifier);
int KYM_CREF_ask_type(int cref, const KYM_options_s* options, int* type);
int KYM_ATTDEF_find(const char* name, const KYM_options_s* options, int* attdef);  // 0 when there is none
int KYM_ATTDEF_create(const KYM_ATTDEF_sf_s* definition, const KYM_options_s* options, int* attdef);
int KYM_ATTRIB_create_empty(int entity, int attdef, const KYM_options_s* options, int* attrib);

// Relations

int KYM_ENTITY_ask_relations(int count, const int* entities, const KYM_ENTITY_ask_relations_o_s* options,
                             KYM_ENTITY_ask_relations_r_s* result);
int KYM_ENTITY_ask_relations_r_f(KYM_ENTITY_ask_relations_r_s* result);
int KYM_ENTITY_remove_relation(int entity, int relation, const KYM_options_s* options);
// Measures the relations of the entities again. Where one of them had to be mended its byte becomes 1.
int KYM_ENTITY_repair_relations(int count, const int* entities, const KYM_options_s* options, BX_LOGICAL_t* repaired);
// Release the references of each record, then the records.
int KYM_ENTITY_ask_edge_offsets(int entity, const KYM_options_s* options, int* count, KYM_edge_offset_s** offsets);
int KYM_EDGE_set_edge_offset(int edge, int reference, double offset, const KYM_options_s* options);
int KYM_FACE_find_offset_relns(int face, const KYM_FACE_find_offset_relns_o_s* options,
                               KYM_FACE_find_offset_relns_r_s* result);
int KYM_FACE_find_offset_relns_r_f(KYM_FACE_find_offset_relns_r_s* result);
// Both sides of the shell the face is on, its own side first; counts of 0 when it is on none.
int KYM_FACE_find_shell_sides(int face, int* count1, int** side1, int* count2, int** side2, double* thickness);
int KYM_FACE_find_shell_partners(int face, int* status, int* count, int** faces, double* distance);
int KYM_FACE_remove_shell_relns(int face, const KYM_options_s* options);
int KYM_FACE_ask_coincident(int face, const KYM_options_s* options, int* count, int** faces);  // the face among them
// Of a round face, those that no edit can part, as the halves of a bore; the face among them.
int KYM_FACE_ask_pieces(int face, const KYM_options_s* options, int* count, int** faces);
int KYM_FACE_set_coincident(int count, const int* faces, const KYM_options_s* options);
int KYM_FACE_remove_coi_relns(int count, const int* faces, const KYM_options_s* options);

// Bodies

int KYM_BODY_add_construction(int body, int construction, const KYM_options_s* options);
int KYM_BODY_ask_construction(int body, const KYM_BODY_ask_construction_o_s* options, int* count, int** bodies);
int KYM_BODY_is_construction(int body, const KYM_options_s* options, BX_LOGICAL_t* isConstruction, int* mainBody);
// Writes the construction bodies into the main one, so that a part file carries them; asking for them brings them back.
int KYM_BODY_contract_constr(int body, const KYM_options_s* options);
int KYM_BODY_detach_constr(int body, const KYM_BODY_detach_constr_o_s* options);
int KYM_BODY_has_relations(int body, const KYM_options_s* options, int* status);
int KYM_BODY_extract_relations(int body, const KYM_BODY_extract_relations_o_s* options);
int KYM_BODY_restore_relations(int body, const KYM_options_s* options);
int KYM_BODY_is_paste_tool(int body, const KYM_options_s* options, BX_LOGICAL_t* isTool);
int KYM_BODY_make_offset(int body, int count, const KYM_offset_relation_s* relations,
                         const KYM_BODY_make_offset_o_s* options);
int KYM_BODY_disjoin(int body, const KYM_options_s* options, int* count, int** bodies);  // a body per connected piece
int KYM_BODY_rejoin(int count, const int* bodies, int* body);

// Blends and chamfers

int KYM_FACE_identify_blends(int count, const int* faces, int question, const KYM_FACE_identify_blends_o_s* options,
                             KYM_FACE_identify_blends_r_s* result);
int KYM_FACE_identify_blends_r_f(KYM_FACE_identify_blends_r_s* result);
int KYM_FACE_identify_chamfers(int count, const int* faces, int question, const KYM_FACE_identify_chamfers_o_s* options,
                               KYM_FACE_identify_chamfers_r_s* result);
int KYM_FACE_identify_chamfers_r_f(KYM_FACE_identify_chamfers_r_s* result);
int KYM_FACE_set_blend(int face, const KYM_blend_data_s* blend, const KYM_options_s* options);
int KYM_FACE_set_chamfer(int face, const KYM_chamfer_data_s* chamfer, const KYM_options_s* options);
int KYM_FACE_unset_blends(int count, const int* faces, const KYM_options_s* options);
int KYM_FACE_unset_chamfers(int count, const int* faces, const KYM_options_s* options);
int KYM_FACE_make_blend_unders(int count, const int* blends, const KYM_blend_data_s* data, const KYM_options_s* options,
                               int* faceCount, int** faces, KYM_ENTITY_track_r_s* tracking);
// Takes both groups off and puts them back, the first after the second.
int KYM_FACE_reorder_blends(int count1, const int* blends1, int count2, const int* blends2,
                            const KYM_FACE_reorder_blends_o_s* options, KYM_ENTITY_track_r_s* tracking);

// Plates and joints

int KYM_FACE_make_plate(int count1, const int* side1, int count2, const int* side2, int identifier,
                        const KYM_options_s* options, int* plate);
int KYM_FACE_remove_from_plate(int count, const int* faces, const KYM_options_s* options);
int KYM_FACE_ask_plate(int face, const KYM_options_s* options, int* plate);  // 0 when it is on none
int KYM_FACE_is_layer_face(int face, const KYM_options_s* options, BX_LOGICAL_t* isLayer);
int KYM_FACE_is_border_face(int face, const KYM_options_s* options, BX_LOGICAL_t* isBorder);
int KYM_PLATE_add_border_faces(int plate, int count, const int* faces, const KYM_options_s* options);
int KYM_PLATE_ask_layer_faces(int plate, const KYM_options_s* options, int* count1, int** side1, int* count2,
                              int** side2);
int KYM_PLATE_ask_border_faces(int plate, const KYM_options_s* options, int* count, int** faces);
int KYM_PLATE_ask_joints(int plate, const KYM_options_s* options, int* count, int** joints);
int KYM_PLATE_ask_thickness(int plate, const KYM_options_s* options, double* thickness);
int KYM_PLATE_ask_identifier(int plate, const KYM_options_s* options, int* identifier);
int KYM_PLATE_set_identifier(int plate, int identifier, const KYM_options_s* options);
int KYM_PLATE_make_joint(int plate1, int plate2, int identifier, const KYM_PLATE_make_joint_o_s* options, int* joint);
int KYM_JOINT_ask_plates(int joint, const KYM_options_s* options, int* plate1, int* plate2);
int KYM_JOINT_ask_identifier(int joint, const KYM_options_s* options, int* identifier);
int KYM_JOINT_set_identifier(int joint, int identifier, const KYM_options_s* options);
int KYM_JOINT_ask_radius(int joint, const KYM_options_s* options, double* radius);
int KYM_JOINT_set_radius(int joint, double radius, const KYM_options_s* options);
int KYM_JOINT_ask_axis_type(int joint, const KYM_options_s* options, int* axisType);
int KYM_JOINT_set_axis_type(int joint, int axisType, const KYM_options_s* options);
int KYM_JOINT_delete(int joint, const KYM_options_s* options);

// Features. A hole answers all of their questions.

int KYM_TOPOL_make_feat(int count, const int* topols, const int* labels, int canonicalTopols, int identifier,
                        const KYM_TOPOL_make_feat_o_s* options, int* feature);
int KYM_FEAT_ask_type(int feature, const KYM_options_s* options, int* type);
int KYM_FEAT_ask_identifier(int feature, int* identifier);
int KYM_FEAT_set_identifier(int feature, int identifier, const KYM_options_s* options);
int KYM_FEAT_ask_topols(int feature, int* count, int** topols, int** labels);
int KYM_FEAT_ask_topols_2(int feature, const KYM_FEAT_ask_topols_2_o_s* options, int* count, int** topols, int** labels,
                          int** roles);
int KYM_FEAT_ask_unders(int feature, int* count, int** unders, int** labels);
int KYM_FEAT_ask_n_canonical(int feature, const KYM_options_s* options, int* topols, int* unders);
int KYM_FEAT_is_complete(int feature, BX_LOGICAL_t* isComplete);
int KYM_FEAT_is_pristine(int feature, BX_LOGICAL_t* isPristine, int* count, int** offending);
int KYM_FEAT_is_dormant(int feature, BX_LOGICAL_t* isDormant);
int KYM_FEAT_set_dormant(int feature, BX_LOGICAL_t isDormant);
int KYM_FEAT_delete(int feature);
int KYM_FEAT_remove_topols(int feature, int count, const int* topols, const KYM_FEAT_remove_topols_o_s* options);
int KYM_FEAT_restore_topols(int feature, int count, const int* topols, const int* labels,
                            const KYM_FEAT_restore_topols_o_s* options);
int KYM_FEAT_set_unders(int feature, int canonicalUnders, const KYM_FEAT_set_unders_o_s* options);
int KYM_FEAT_ask_holes(int count, const int* features, const KYM_options_s* options, int* holes);  // 0 for none
int KYM_TOPOL_ask_feats(int topol, int* count, int** features);
int KYM_TOPOL_ask_variational(int topol, int feature, const KYM_options_s* options, int* role);
int KYM_ENTITY_ask_dependent_feats(int entity, int* count, int** features);  // of which it is an under
int KYM_PART_find_feats(int body, int identifier, int* count, int** features);

// Holes

int KYM_HOLE_ask(int hole, const KYM_options_s* options, KYM_hole_s* record, int* identifier,
                 BX_LOGICAL_t* isOnSeveralBodies);
int KYM_BODY_make_hole(int count, const int* bodies, int identifier, const KYM_hole_s* record,
                       const KYM_options_s* options, int* hole, int* createdCount, int** created,
                       KYM_ENTITY_track_r_s* tracking);
int KYM_FACE_make_hole(int count, const int* faces, const int* segments, int identifier, const KYM_hole_s* record,
                       const KYM_options_s* options, int* hole, int* createdCount, int** created);

// Changes of the model

// changeOf: for each face the index of its change.
int KYM_FACE_change(int count, const int* faces, const int* changeOf, int changeCount, const KYM_FACE_change_s* changes,
                    double tolerance, const KYM_FACE_change_o_s* options, KYM_ENTITY_track_r_s* tracking);
int KYM_FACE_copy(int count, const int* faces, const KYM_FACE_copy_o_s* options, int* body,
                  KYM_ENTITY_track_r_s* tracking);
int KYM_FACE_cut(int count, const int* faces, const KYM_FACE_cut_o_s* options, int* body,
                 KYM_ENTITY_track_r_s* tracking);
int KYM_FACE_delete(int count, const int* faces, const KYM_FACE_delete_o_s* options, KYM_ENTITY_track_r_s* tracking);
// The tool stays; its faces are copied in.
int KYM_BODY_paste(int target, int tool, int transform, const KYM_BODY_paste_o_s* options,
                   KYM_ENTITY_track_r_s* tracking);
int KYM_BODY_hollow(int body, double outwards, double inwards, double tolerance, const KYM_BODY_hollow_o_s* options,
                    KYM_ENTITY_track_r_s* tracking);
int KYM_ENTITY_track_r_f(KYM_ENTITY_track_r_s* tracking);

// Reports

int KYM_REPORT_identify(int* report);  // the kernel report of the last change here
// Why the last change was refused. The text and the list are the toolkit's own, and good until the next change.
int KYM_SESSION_ask_refusal(KYM_refusal_r_s* refusal);
int KYM_DEBUG_report_start(const char* fileName, const KYM_DEBUG_report_start_o_s* options);
int KYM_DEBUG_report_stop(const KYM_DEBUG_report_stop_o_s* options);
