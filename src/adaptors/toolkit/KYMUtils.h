#pragma once

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/EntityClass.h"
#include "host/Names.h"

class FeatureMultipleBodyParameters;
struct KYM_ENTITY_track_r_s;
struct KYM_BODY_hollow_o_s;
struct KYM_BODY_paste_o_s;
struct KYM_FACE_change_o_s;
struct KYM_FACE_change_s;
struct KYM_FACE_copy_o_s;
struct KYM_FACE_cut_o_s;
struct KYM_FACE_delete_o_s;
struct KYM_FACE_identify_blends_o_s;
struct KYM_FACE_identify_blends_r_s;
struct KYM_FACE_reorder_blends_o_s;
struct KYM_blend_data_s;
struct KYM_chamfer_data_s;

namespace VOVERAD019 {

class Dir;
class KYMIdentifyBlendsResults;
class QORBody;
struct AttributeDefinition;
struct BXReport;
struct ChamferDescription;
struct EdgeOffset;
struct ExtractRelationsOptions;
struct FeatureDefinition;
struct FeatureUndersEdit;
struct KYMBodyCompareData;
struct KYMHoleRecord;
struct Refusal;
struct KYMIdentifyBlendsOptions;
struct KYMOffsetData;
struct KernelReport;
struct Vec;

// The system's one door to the feature and plate toolkit: plates, joints, features, holes and relations between faces,
// and the model changes that need them. Each call is made as the caller's interface version wants it, recorded in a
// journal when the host asks for one, and what the toolkit answers is copied and freed at once.
//
// An int answers the toolkit's error, 0 on success, or a count or a token where the name says so. A result, which may
// be left out, becomes 0 on success, 1 without a call for the null tag or an empty list, and 5 when the toolkit fails.
// Lists that are outputs are replaced, never appended to; when the call fails they are empty or stay as they are.
// The parameters that go with a feature are those of its part: all its siblings on other bodies are asked or changed.
class KYMUtils {
 public:
  using Result = QOR::ResultType;
  using Parameters = FeatureMultipleBodyParameters;

  // The frame of the calls.
  static int GetKYMVersion(QOR::Version version);
  static int StartDebugReport(const char* fileName);  // the toolkit writes its calls in between into the file
  static int StopDebugReport();
  static const char* GetUnitName() { return "VOVERAD019"; }
  static QOR::AlignmentType GetAlignmentType(int token);
  static int GetKYMAlignment(QOR::AlignmentType alignment);
  static bool TryGetAlignmentType(int token, QOR::AlignmentType& alignment);
  static bool TryGetKYMAlignment(QOR::AlignmentType alignment, int& token);
  static QOR::OffsetDominanceType GetOffsetDominanceType(int token);
  static KernelTags FlattenLists(const std::vector<KernelTags>& lists);

  // Items of the toolkit: plates, joints, features, holes, definitions, construction references.
  static int AskItemClass(QOR::Version version, KernelTag tag);
  static bool IsItem(QOR::Version version, KernelTag tag);        // also any live entity of the kernel
  static bool IsKYMOwnItem(QOR::Version version, KernelTag tag);  // these not
  static bool IsItemOfClass(QOR::Version version, KernelTag tag, EntityClass entityClass);
  static EntityClass AskItemEntityClass(QOR::Version version, KernelTag tag);
  static bool IsPlate(QOR::Version version, KernelTag tag);
  static bool IsJoint(QOR::Version version, KernelTag tag);
  static bool IsFeature(QOR::Version version, KernelTag tag);
  static bool IsHole(QOR::Version version, KernelTag tag);
  static bool DeleteEntity(QOR::Version version, KernelTag item, Result* result = nullptr);

  // Heavy changes of the model. The host can stop them: the answer is then 18550, and what was done stands until the
  // caller rolls back. The caller releases the tracking.
  static constexpr int kAborted = 18550;
  static int FaceChange(QOR::Version version, const KernelTags& faces, const std::vector<int>& changeOf,
                        const std::vector<KYM_FACE_change_s>& changes, double tolerance,
                        const KYM_FACE_change_o_s& options, KYM_ENTITY_track_r_s* tracking);
  static int FaceCopy(QOR::Version version, const KernelTags& faces, const KYM_FACE_copy_o_s& options, KernelTag& body,
                      KYM_ENTITY_track_r_s* tracking);
  static int FaceCut(QOR::Version version, const KernelTags& faces, const KYM_FACE_cut_o_s& options, KernelTag& body,
                     KYM_ENTITY_track_r_s* tracking);
  static int FaceDelete(QOR::Version version, const KernelTags& faces, const KYM_FACE_delete_o_s& options,
                        KYM_ENTITY_track_r_s* tracking);
  static int FaceReorderBlends(QOR::Version version, const KernelTags& blends, const KernelTags& others,
                               const KYM_FACE_reorder_blends_o_s& options, KYM_ENTITY_track_r_s* tracking);
  static int BodyPaste(QOR::Version version, KernelTag target, KernelTag tool, KernelTag transf,
                       const KYM_BODY_paste_o_s& options, KYM_ENTITY_track_r_s* tracking);
  static int BodyHollow(QOR::Version version, KernelTag body, double outwards, double inwards, double tolerance,
                        const KYM_BODY_hollow_o_s& options, KYM_ENTITY_track_r_s* tracking);

  // Bodies, their construction bodies and their relations.
  static int BodyAddConstruction(QOR::Version version, KernelTag body, KernelTag construction);
  static int BodyAskConstruction(QOR::Version version, KernelTag body, bool flag, KernelTags& constructions);
  static int BodyContractConstr(QOR::Version version, KernelTag body);
  static int BodyDetachConstr(KernelTag body, bool keepRelations);
  static int BodyIsConstruction(QOR::Version version, KernelTag body, bool& isConstruction, KernelTag& mainBody);
  static int BodyExtractRelations(QOR::Version version, KernelTag body, const ExtractRelationsOptions& options);
  static int BodyRestoreRelations(QOR::Version version, KernelTag body);
  static int BodyHasRelations(QOR::Version version, KernelTag body, int& status);  // a token
  static int BodyIsPasteTool(QOR::Version version, KernelTag body, bool& isPasteTool);
  static int BodyMakeOffset(QOR::Version version, KernelTag body, const std::vector<KYMOffsetData>& relations,
                            double tolerance, double maximumDeviation, int alignment);
  static int BodyFindPlatesById(QOR::Version version, KernelTag body, int identifier, KernelTags& plates);
  static int BodyFindJointsById(QOR::Version version, KernelTag body, int identifier, KernelTags& joints);
  static int EntityRemoveRelation(QOR::Version version, KernelTag entity, int relation);  // a token
  static bool RemoveShellRelations(QOR::Version version, KernelTag face);
  // One flag for each entity, 1 where something was mended. Answers whether there is one.
  static bool RepairRelations(QOR::Version version, const KernelTags& entities, std::vector<int>& flags,
                              Result* result = nullptr);
  static bool DisjoinBody(const QORBody& body, KernelTags& bodies);
  static KernelTag RejoinBody(const KernelTags& bodies);

  // Construction references, definitions of attributes, relations by kind, the report of the last change. The results
  // of the first become 5 on failure and are else left alone.
  static KernelTag MakeCref(QOR::Version version, const KernelTags& entities, int type, int identifier,
                            Result* result = nullptr);
  static KernelTags FindCrefsById(QOR::Version version, const QORBody& body, int identifier, Result* result = nullptr);
  static KernelTags AskCrefEntities(QOR::Version version, KernelTag cref, Result* result = nullptr);
  static int AskCrefIdentifier(QOR::Version version, KernelTag cref, Result* result = nullptr);
  static int AskCrefType(QOR::Version version, KernelTag cref, Result* result = nullptr);
  static KernelTags AskEntityCrefs(QOR::Version version, KernelTag entity, Result* result = nullptr);
  static void FindAttDef(QOR::Version version, const std::string& name, KernelTag& attdef);
  static void CreateAttDef(QOR::Version version, const AttributeDefinition& definition, KernelTag& attdef);
  static int CreateEmptyAttrib(QOR::Version version, KernelTag entity, KernelTag attdef, KernelTag& attrib);
  static bool EntityHasAttrib(KernelTag entity, KernelTag attdef);
  static bool BodyHasBlendRelations(QOR::Version version, KernelTag body);
  static bool BodyHasChamferRelations(QOR::Version version, KernelTag body);
  static bool BodyHasCoincidentRelations(QOR::Version version, KernelTag body);
  static bool BodyHasLaminarEdgeRelations(QOR::Version version, KernelTag body);
  static bool BodyHasOffsetRelations(QOR::Version version, KernelTag body);
  static bool BodyHasSheetMetalRelations(QOR::Version version, KernelTag body);
  static bool BodyHasFeatureRelations(QOR::Version version, KernelTag body);
  static bool ClearReport();
  static bool AskReport(BXReport& report);
  static bool GetReportRecords(KernelReport& report);
  static Refusal GetRefusal(int error);  // of the last change of the model, which has answered this

  // Faces and edges at a distance from others.
  static bool FindOffsetFaces(QOR::Version version, KernelTag face, KernelTags* first, KernelTags* second,
                              Result* result = nullptr);
  static bool FindOffsetRelation(QOR::Version version, KernelTag face, int alignment, KYMOffsetData& relation,
                                 Result* result = nullptr);
  // At most one for each alignment; the opposed one comes first.
  static std::vector<KYMOffsetData> GetFaceOffsetData(QOR::Version version, KernelTag face, Result* result = nullptr);
  static bool AskEdgeOffsets(QOR::Version version, KernelTag entity, std::vector<EdgeOffset>& offsets);
  static int EdgeSetEdgeOffset(QOR::Version version, KernelTag edge, KernelTag reference, double offset);

  // Plates: layer faces on two sides, border faces around them.
  static KernelTags AskPlateLayerFaces(QOR::Version version, KernelTag plate, Result* result = nullptr);
  static void AskPlateLayerFacesBySide(QOR::Version version, KernelTag plate, KernelTags* first, KernelTags* second,
                                       Result* result = nullptr);
  static KernelTags AskPlateBorderFaces(QOR::Version version, KernelTag plate, Result* result = nullptr);
  static bool AskPlateFaces(QOR::Version version, KernelTag plate, KernelTags& faces);  // layers, then borders
  static double AskPlateThickness(QOR::Version version, KernelTag plate, Result* result = nullptr);
  static int AskPlateIdentifier(QOR::Version version, KernelTag plate, Result* result = nullptr);
  static KernelTags AskPlateJoints(QOR::Version version, KernelTag plate, Result* result = nullptr);
  static EntityClass AskPlateLayerGeometryClass(QOR::Version version, KernelTag plate);  // of its first layer face
  static KernelTag AskFacePlate(QOR::Version version, KernelTag face, Result* result = nullptr);
  static bool IsLayerFace(QOR::Version version, KernelTag face, Result* result = nullptr);
  static bool IsBorderFace(QOR::Version version, KernelTag face, Result* result = nullptr);
  static bool IsFaceOnFirstLayer(QOR::Version version, KernelTag face, KernelTag plate);
  static KernelTag GetEdgePlate(QOR::Version version, KernelTag edge);
  static KernelTag GetVertexPlate(QOR::Version version, KernelTag vertex);
  static KernelTags FindLayerFacesOfFeature(QOR::Version version, KernelTag feature,
                                            Parameters& parameters);  // among its unders
  static KernelTag MakePlate(QOR::Version version, const KernelTags& firstSide, const KernelTags& secondSide,
                             int identifier, Result* result = nullptr);
  static void AddPlateBorderFaces(QOR::Version version, KernelTag plate, const KernelTags& faces,
                                  Result* result = nullptr);
  static void RemoveFacesFromPlate(QOR::Version version, const KernelTags& faces, Result* result = nullptr);
  static void SetPlateIdentifier(QOR::Version version, KernelTag plate, int identifier, Result* result = nullptr);

  // Joints: each connects two plates.
  static void AskJointPlates(QOR::Version version, KernelTag joint, KernelTag* first, KernelTag* second,
                             Result* result = nullptr);  // null plates on failure
  static double AskJointRadius(QOR::Version version, KernelTag joint, Result* result = nullptr);
  static int AskJointAxisType(QOR::Version version, KernelTag joint, Result* result = nullptr);  // a token
  static int AskJointIdentifier(QOR::Version version, KernelTag joint, Result* result = nullptr);
  // The bend's radius is that of its inner face; without one the joint is sharp.
  static KernelTag MakeJoint(QOR::Version version, KernelTag firstPlate, KernelTag secondPlate, int identifier,
                             const double* radius, int axisType, Result* result = nullptr);
  static void SetJointIdentifier(QOR::Version version, KernelTag joint, int identifier, Result* result = nullptr);
  static void SetJointRadius(QOR::Version version, KernelTag joint, double radius, Result* result = nullptr);
  static void SetJointAxisType(QOR::Version version, KernelTag joint, int axisType, Result* result = nullptr);
  static void DeleteJoint(QOR::Version version, KernelTag joint, Result* result = nullptr);
  // An unknown value gives the default and sets the flag to 1.
  static QOR::ConnectorAxisType GetConnectorAxisType(int token, int* isUnknown = nullptr);
  static int GetKYMJointAxisType(QOR::ConnectorAxisType axisType, int* isUnknown = nullptr);
  static bool FindJointBetweenPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate,
                                     KernelTag* joint = nullptr, Result* result = nullptr);  // the first one
  static KernelTag GetJointConnectingPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate);  // the last
  // Whether the plates lie parallel and look at each other, as after a fold right back.
  static bool IsJointParallel(QOR::Version version, KernelTag joint, Result* result = nullptr);
  static bool IsJointBetweenPlatesParallel(QOR::Version version, KernelTag plate, KernelTag otherPlate,
                                           Result* result = nullptr);

  // The geometry of joints: the line about which the plates bend. Position and direction are written on success. The
  // faces are those next to the axis.
  static void GetJointPositionAndDirection(Parameters& parameters, KernelTag joint, QOR::ConnectorAxisType fallback,
                                           Vec& position, Dir& direction, Result* result, bool allowPlaneIntersection,
                                           KernelTags* faces = nullptr);
  static void GetJointAxisFromPlanarLayers(QOR::Version version, KernelTag firstPlate, KernelTag secondPlate,
                                           QOR::ConnectorAxisType axisType, double radius, Vec& position,
                                           Dir& direction, Result* result = nullptr);
  // The middle of the bend on its axis; the origin on failure.
  static Vec GetJointConstructionPoint(Parameters& parameters, KernelTag joint, QOR::ConnectorAxisType fallback,
                                       Result& result);

  // Bends: the faces and edges between two plates.
  static void FindBendFacesOfPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate, KernelTag& inner,
                                    KernelTag& outer, KernelTags& contactEdges);
  static void AskJointBendFaces(QOR::Version version, KernelTag joint, KernelTag& inner, KernelTag& outer,
                                KernelTags& contactEdges);  // the same for the joint's plates
  // Each inner face of a bend with each outer one behind it: cut-outs may divide either into several.
  static std::vector<std::pair<KernelTag, KernelTag>> AskJointBendPieces(QOR::Version version, KernelTag joint);
  static KernelTags FindConnectingFacesOfPlates(QOR::Version version, KernelTag plate,
                                                KernelTag otherPlate);  // whatever touches layers of both
  static KernelTag FindInnerContactEdge(const KernelTags& edges);
  // The faces of a bend feature that are not bent themselves, and the axis of those that are.
  static KernelTags GetBendFeatureFaces(QOR::Version version, KernelTag feature, Parameters& parameters,
                                        Vec* position = nullptr, Dir* direction = nullptr);
  // Border faces of the two plates that such faces connect: the two first, then the faces between them.
  static std::vector<KernelTags> GetBendPartnerFaceMappings(QOR::Version version, KernelTag feature,
                                                            Parameters& parameters);
  static std::set<std::pair<KernelTag, KernelTag>> GetBendPartnerFacePairs(QOR::Version version, KernelTag feature,
                                                                           Parameters& parameters);

  // How plates, joints and complex features hang together.
  static KernelTag DetermineCPFForConnector(KernelTag joint, Parameters& parameters);
  static KernelTag GetComplexFeatureJoiningPlates(QOR::Version version, KernelTag plate, KernelTag otherPlate,
                                                  Parameters& parameters, KernelTag* innerBendFace = nullptr,
                                                  KernelTag* outerBendFace = nullptr);
  static KernelTag DetermineConnectorForCPF(KernelTag feature, Parameters& parameters, KernelTags* plates = nullptr);
  static KernelTags FindSupportingPlateFaces(QOR::Version version, KernelTag face);
  static bool TopolHasComplexFeature(QOR::Version version, KernelTag topol);
  // The plates across the joints.
  static KernelTags GetPlatePlateConnectorTree(QOR::Version version, KernelTag plate, Result* result = nullptr);
  // Answers the normal of a plane, the axis of a cylinder; zero on failure.
  static Vec PlateGetInsidePlane(QOR::Version version, KernelTag plate, Vec* position, Result* result, bool firstSide);
  static bool CalculateDominantPlateSide(QOR::Version version, KernelTag plate, Result* result = nullptr);
  static bool GetPlateExtentsFromBend(QOR::Version version, KernelTag plate, KernelTag otherPlate,
                                      std::pair<double, double>& extents, Result* result = nullptr);
  static bool AreFacesShellLike(KernelTag face, KernelTag otherFace, double& thickness);
  static int FaceFindShellSides(KernelTag face, KernelTags& first, KernelTags& second, double& thickness);

  // Features. Types, roles and labels are numbers of the toolkit. Members of several siblings come one sibling after
  // the other; a question that fails ends there, and what was found before stays in the lists.
  static int AskFeatureType(QOR::Version version, KernelTag feature);
  static bool IsFeatureOfType(QOR::Version version, KernelTag feature, int type);
  static int AskFeatureIdentifier(KernelTag feature);
  static bool AskFeatureTopols(KernelTag feature, Parameters& parameters, KernelTags& topols, std::vector<int>& labels);
  static bool AskFeatureTopolList(KernelTag feature, Parameters& parameters, KernelTags& topols);
  static int AskFeatureTopolsWithRoles(QOR::Version version, KernelTag feature, Parameters& parameters,
                                       KernelTags* topols, std::vector<int>* labels, std::vector<int>* roles);
  static KernelTags AskFeatureTopolsOfRole(QOR::Version version, KernelTag feature, int role, Parameters& parameters);
  static bool AskFeatureUnders(KernelTag feature, Parameters& parameters, KernelTags& unders,
                               std::vector<int>* labels = nullptr);
  // How many labels the whole feature has, and how many of its unders.
  static void AskFeatureCanonicalCounts(QOR::Version version, KernelTag feature, Parameters& parameters, int& topols,
                                        int& unders, Result* result = nullptr);
  static bool IsFeatureComplete(KernelTag feature, Parameters& parameters);
  static bool IsFeaturePristine(KernelTag feature, Parameters& parameters, KernelTags* offending = nullptr,
                                int* error = nullptr);
  static bool SetFeatureDormant(KernelTag feature, bool isDormant, Parameters& parameters);
  static bool SetFeatureIdentifier(QOR::Version version, KernelTag feature, int identifier, Parameters& parameters);
  static bool DeleteFeature(KernelTag feature, Parameters& parameters);
  // Of this feature alone.
  static bool AskSingleFeatureTopols(KernelTag feature, KernelTags& topols, std::vector<int>* labels = nullptr);
  static void AskFeatureCanonicalCount(QOR::Version version, KernelTag feature, int& topols, int& unders,
                                       Result* result = nullptr);
  static bool FeatureHoldsTopols(QOR::Version version, KernelTag feature);  // else unders for its siblings
  static bool IsFeatureDormant(KernelTag feature);
  static bool DeleteFeatureOnly(KernelTag feature);

  // Features of a topology and of a body: one master for each group of siblings. Corner features of the host's own are
  // left out; of questions for one type only from those for complex features.
  static bool AskTopolFeatures(QOR::Version version, KernelTag topol, Parameters& parameters, KernelTags& features);
  static bool AskTopolFeaturesOfType(QOR::Version version, KernelTag topol, int type, Parameters& parameters,
                                     KernelTags& features);
  static bool TopolHasFeatureOfType(QOR::Version version, KernelTag topol, int type);
  static int AskTopolFeatureRole(QOR::Version version, KernelTag topol, KernelTag feature, Parameters& parameters,
                                 Result* result = nullptr);
  static bool TopolHasNonVariationalComplexFeature(QOR::Version version, KernelTag topol);
  static bool TopolsShareRigidFeature(QOR::Version version, const KernelTags& topols, Parameters& parameters);
  static bool FindPartFeatures(KernelTag body, int identifier, KernelTags& features);  // siblings too
  static bool FindFeaturesInPart(KernelTag body, int identifier, KernelTags& features, Parameters& parameters);
  static bool FindPartFeaturesOfType(QOR::Version version, KernelTag body, int identifier, int type,
                                     KernelTags& features);  // siblings too
  static bool FindPartFeaturesFiltered(QOR::Version version, KernelTag body, int identifier, int type,
                                       Parameters& parameters, KernelTags& features);
  static void ResetFindRPFSiblingFeaturesTimer();
  static double GetFindRPFSiblingFeaturesTime();  // seconds

  // Features and the topology around them.
  static bool FeatureTopolsAreAllFaces(KernelTag feature, Parameters& parameters);
  static bool GetStackedRigidFeatureUnder(QOR::Version version, KernelTag feature, Parameters& parameters,
                                          KernelTag& under);
  static bool AskTopolDependentFeatures(QOR::Version version, KernelTag topol, Parameters& parameters,
                                        KernelTags& features);
  using EntityPredicate = bool (*)(QOR::Version, KernelTag);
  // Also of the faces of an edge or vertex, and of the faces on the other side of a shell.
  static bool AnyOverEntityNeighbours(QOR::Version version, EntityPredicate holds, KernelTag entity,
                                      bool followShellPartners);
  static bool EntityHasNonVariationalComplexFeature(QOR::Version version, KernelTag entity);
  static bool TopolHasFeaturesOtherThan(KernelTag topol, KernelTag feature, Parameters& parameters);
  static bool TopolHasUnfilteredFeature(KernelTag topol, Parameters& parameters);
  static bool FindFeaturesLinkingTopols(QOR::Version version, KernelTag topol, KernelTag otherTopol,
                                        Parameters& parameters, KernelTags* features = nullptr);

  // Steps of a walk over what hangs together, all of one form: from a feature, and from a topology.
  static bool CollectFeatureTopols(QOR::Version version, KernelTag feature, Parameters& parameters, KernelTags& topols);
  static bool CollectNotVariationalTopols(QOR::Version version, KernelTag feature, Parameters& parameters,
                                          KernelTags& topols);
  static bool CollectRemainVariationalTopols(QOR::Version version, KernelTag feature, Parameters& parameters,
                                             KernelTags& topols);
  static bool CollectFeatureUnders(QOR::Version version, KernelTag feature, Parameters& parameters, KernelTags& unders);
  static bool AskDependentFeatures(QOR::Version version, KernelTag entity, Parameters& parameters,
                                   KernelTags& features);
  static bool AskDependentComplexFeatures(QOR::Version version, KernelTag entity, Parameters& parameters,
                                          KernelTags& features);

  // Features that depend on an entity: it is one of their unders. Transitive answers ascend.
  static KernelTags AskDependentFeaturesOfType(QOR::Version version, KernelTag entity, int type,
                                               Parameters& parameters);
  static bool EntityHasDependentFeatures(KernelTag entity, Parameters& parameters);
  static bool CollectDependentFeaturesTransitively(QOR::Version version, KernelTag entity, Parameters& parameters,
                                                   KernelTags& features);
  static KernelTags CollectDependentFeaturesOfTypeTransitively(QOR::Version version, KernelTag entity, int type,
                                                               Parameters& parameters);
  static bool FindDependentFeaturesOfTopols(QOR::Version version, KernelTag feature, Parameters& parameters,
                                            KernelTags& features);
  static bool FindDependentFeatures(QOR::Version version, KernelTag feature, Parameters& parameters,
                                    KernelTags& features);  // the complex ones
  static bool FindDependentFeaturesOfUnders(QOR::Version version, KernelTag feature, Parameters& parameters,
                                            KernelTags& features);  // those below it
  // The complex features around these that go before a change, dependent ones first.
  static KernelTags RemoveComplexProceduralFeatures(QOR::Version version, const KernelTags& features,
                                                    Parameters& parameters);
  static bool DeleteOrphanUnderOnlyFeatures(Parameters& parameters);
  static bool GetRigidFeatureLayerFace(QOR::Version version, KernelTag feature, Parameters& parameters,
                                       KernelTag& face);
  static bool GetRigidFeaturePlanarUnder(QOR::Version version, KernelTag feature, Parameters& parameters,
                                         KernelTag& face);

  // Edits of features. Each is made body by body; what was done before a failure stands until the caller rolls back.
  // The edges bound the part of a face that is meant.
  static bool FeatureRemoveTopols(QOR::Version version, KernelTag feature, const KernelTags& topols,
                                  const KernelTags& boundaryEdges, Parameters& parameters, Result* result = nullptr);
  static void FeatureRestoreTopols(QOR::Version version, KernelTag feature, const KernelTags& topols,
                                   const std::vector<int>& labels, const KernelTags& nonBoundaryEdges,
                                   Parameters& parameters, Result* result = nullptr);
  static void FeatureSetUnders(QOR::Version version, KernelTag feature, int canonicalUnders, Parameters& parameters,
                               const FeatureUndersEdit& edit, Result* result = nullptr);
  static KernelTag MakeFeature(Parameters& parameters, const FeatureDefinition& definition);  // the first one made
  // Notes on each sibling whether there are others.
  static void UpdateFeatureBodyProperties(Parameters& parameters, KernelTag feature);

  // Holes: features of their own kind.
  static int AskHoles(QOR::Version version, const KernelTags& features, KernelTags& holes);  // 0 for none
  static void AskHole(KernelTag hole, KYMHoleRecord& record);
  static int BodyMakeHole(QOR::Version version, const KernelTags& bodies, const KYMHoleRecord& record, KernelTag& hole,
                          KernelTags& created);
  static KernelTag FaceMakeHole(const KernelTags& faces, const std::vector<int>& segments, const KYMHoleRecord& record,
                                KernelTags& created);

  // Blends and chamfers. Questions are tokens.
  static int IdentifyBlends(const KYMIdentifyBlendsOptions& options, const KernelTags& faces, int question,
                            KYMIdentifyBlendsResults* results = nullptr, KernelTags* blends = nullptr,
                            Result* result = nullptr);  // how many faces count as blends
  static int FaceIdentifyBlends(QOR::Version version, const KernelTags& faces, int question,
                                const KYM_FACE_identify_blends_o_s& options, KYM_FACE_identify_blends_r_s& result);
  static int FaceMakeBlendUnders(QOR::Version version, const KernelTags& blends,
                                 const std::vector<KYM_blend_data_s>& records, KernelTags& newFaces,
                                 KYM_ENTITY_track_r_s* tracking);
  static bool IdentifyChamfers(QOR::Version version, KernelTag face, Result* result = nullptr);
  static bool IdentifyChamfersWithOptions(QOR::Version version, KernelTag face, ChamferDescription& chamfer,
                                          Result* result = nullptr);
  // Blends of wire bodies: arcs that run smoothly into two other edges. Released as the toolkit's own answer.
  static int EdgeIdentifyBlends(const KernelTags& edges, int question, const KYM_FACE_identify_blends_o_s* options,
                                KYM_FACE_identify_blends_r_s* result);
  static bool EdgeIsBlendArc(KernelTag edge, double tolerance, KernelTags& neighbours, double& radius,
                             bool* isSharp = nullptr);
  static bool IsBlendSharp(KernelTag edge);

  // Marks on faces, and coincident faces. Results are those that the toolkit's error stands for.
  static KernelTags AskCoincidentFaces(QOR::Version version, KernelTag face,
                                       Result* result = nullptr);  // the face among them
  static KernelTags FindOffsetOrCoincidentFaces(QOR::Version version, KernelTag face, bool offset, bool coincident);
  // Takes in the other pieces of round faces: who names one means all. Answers where the one stands that brought each.
  static std::vector<std::size_t> AddPieces(QOR::Version version, KernelTags& faces);
  static bool FindCoincidentUnders(KernelTag feature, KernelTag entity, Parameters& parameters, KernelTags& unders);
  static void SetBlend(QOR::Version version, KernelTag face, const KYM_blend_data_s& blend, Result* result = nullptr);
  static void SetChamfer(QOR::Version version, KernelTag face, const KYM_chamfer_data_s& chamfer,
                         Result* result = nullptr);
  static void SetCoincident(QOR::Version version, const KernelTags& faces, Result* result = nullptr);
  static void UnsetBlends(QOR::Version version, const KernelTags& faces, Result* result = nullptr);
  static void UnsetChamfers(QOR::Version version, const KernelTags& faces, Result* result = nullptr);
  static void RemoveCoincidentRelations(QOR::Version version, const KernelTags& faces, Result* result = nullptr);

  // Whether two bodies are one model, to the kernel and to the toolkit. What follows the bodies is the kernel's, as
  // BXUtils::DebugBodyCompare takes it.
  static bool CompareBodies(QOR::Version version, const QORBody& body, const QORBody& otherBody, bool writeDiagnostics,
                            const std::string* reportFile, double tolerance, bool compareCurves, bool exactCurves,
                            bool exactEdges, std::vector<std::pair<KernelTag, KernelTag>>* differences = nullptr);
  static bool CollectBodyCompareData(KYMBodyCompareData& data, QOR::Version version, const QORBody& body);
  static bool CompareBodyData(const KYMBodyCompareData& data, const KYMBodyCompareData& otherData);
};

// The host's code for an error of the toolkit.
QOR::ResultType ConvertKYMErrorToResult(int toolkitError);

}  // namespace VOVERAD019
