#pragma once

#include <functional>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "host/Names.h"

struct KYM_BODY_hollow_o_s;
struct KYM_BODY_paste_o_s;
struct KYM_FACE_copy_o_s;
struct KYM_FACE_cut_o_s;
struct KYM_FACE_delete_o_s;
struct KYM_FACE_reorder_blends_o_s;

namespace VOVERAD019 {

class GeometryChangeForUpdate;
class Interaction;
class KYMBlendStructs;
class QORBody;
class Solver;
struct CurveEnd;
struct FaceChangeRequest;
struct FeatureBodyId;
struct FeatureRemoval;
struct KYMEntityTrackInfo;
struct KYMHoleRecord;
struct Refusal;
struct TrackRecord;
struct Vec;

// Every change of the model goes through here: it is taken back when it fails, and put on record when it does not.
class Model {
 public:
  // Answers the toolkit's error, 0 on success, or one of the codes below. After an error the model is as it was.
  static constexpr int kTrackingFailed = 18018;
  static constexpr int kCutFailed = 18024;  // the lumps that are still active can be tried again
  static constexpr int kPasteFailed = 18026;
  static constexpr int kNotRecreated = 18030;  // rigid features that the host has taken out
  static Refusal WhyRefused(int error);        // in words, right after it
  static int FaceChange(Interaction& interaction, const FaceChangeRequest& request, KYMEntityTrackInfo& tracking);

  // Faces. Errors are those above. The new body lies in the partition of the faces. [ModelFaces.cpp]
  static int FaceCopy(Interaction* interaction, const std::vector<int>& faces, const KYM_FACE_copy_o_s& options,
                      int& body);
  static int FaceCut(Interaction* interaction, const std::vector<int>& faces, const KYM_FACE_cut_o_s& options,
                     int& body);
  static int FaceDelete(Interaction* interaction, const std::vector<int>& faces, const KYM_FACE_delete_o_s& options);
  static int FaceReorderBlends(Interaction* interaction, const std::vector<int>& blends, const std::vector<int>& others,
                               const KYM_FACE_reorder_blends_o_s& options);
  // Makes the faces on which blends should rest and that are missing. They stay when the caller can use them, as the
  // tracking tells of them.
  static int FaceMakeBlendUnders(Interaction* interaction, const KYMBlendStructs& blends, KYMEntityTrackInfo& tracking,
                                 const std::function<bool()>& canUse);

  // Bodies. Errors are those above. [ModelBodies.cpp]
  static int BodyHollow(Interaction* interaction, const QORBody& body, double outwards, double inwards,
                        const KYM_BODY_hollow_o_s& options);
  // The tool stays. The transform, 0 for none, takes it to its place.
  static int BodyPaste(Interaction* interaction, const QORBody& target, const QORBody& tool, int transf,
                       const KYM_BODY_paste_o_s& options);
  // One transform for each body. False when one of them cannot be moved; then none is.
  static bool BodyTransform(Interaction* interaction, const std::vector<QORBody>& bodies,
                            const std::vector<int>& transfs, double tolerance);
  // Where bodies, or some of their faces, meet surfaces. Answers 0 or an error.
  static int BodyMakeSection(Interaction* interaction, const std::vector<QORBody>& bodies,
                             const std::vector<int>& surfaces, std::vector<QORBody>& sections,
                             std::vector<TrackRecord>& track);
  static int BodyMakeSectionOnFaceset(Interaction* interaction, const std::vector<int>& faces,
                                      const std::vector<int>& surfaces, std::vector<QORBody>& sections,
                                      std::vector<TrackRecord>& track);
  // Moves free geometries in place. Answers 0 or an error.
  static int GeomTransform(Interaction* interaction, const std::vector<int>& geometries, int transf, bool rollBack);
  // The second entity of each pair becomes one with the first.
  static bool KnitBodies(Interaction* interaction, const QORBody& body,
                         const std::vector<std::pair<int, int>>& keptAndMerged);
  static bool CombineBodies(Interaction* interaction, const QORBody& body, const QORBody& other);  // the other one ends
  static bool DeleteRedundantTopology(Interaction* interaction, const QORBody& body, const std::vector<int>& entities);

  // Edges of wire bodies. [ModelEdges.cpp]
  // Pieces of curves, joined at the ends that are said to be connected, become wire bodies, with one edge for each.
  // False, and nothing is left, when they do not.
  static bool MakeWireBodies(Interaction* interaction, const std::vector<int>& curves,
                             const std::vector<std::pair<double, double>>& intervals,
                             const std::map<CurveEnd, std::vector<CurveEnd>>& connectedEnds, bool asSingleBody,
                             std::vector<int>& bodies, std::vector<int>& edges);
  static QOR::ResultType EdgesDelete(Interaction* interaction, const std::vector<int>& edges,
                                     QOR::DeleteProfileEdgesOptionsHealAction healAction);
  // Edges and vertices that an update moves or gives a new shape: see WireEdgeChangeUtils. False when they cannot.
  static bool EdgeChange(Interaction* interaction, const std::map<int, int>& edges, const std::map<int, Vec>& vertices);
  static bool ApplyProfileEdgeChanges(Interaction* interaction, std::map<int, GeometryChangeForUpdate>& edges,
                                      const std::map<int, GeometryChangeForUpdate>& vertices,
                                      const std::map<int, bool>& senses);

  // Features.
  // Sinks a hole into the bodies, as far as it meets them. Answers the feature, 0 when it cannot be made.
  static int CreateHole(Interaction* interaction, const std::vector<int>& bodies, const KYMHoleRecord& hole);
  // With the faces that its siblings have on other bodies.
  static int DeleteFeatureFaces(Interaction* interaction, int feature);

  // Features that the host takes out of the model and makes anew. References follow; what the host did stays, whatever
  // the answer. [ModelFeatures.cpp]
  using FeatureGroups = QOR::Array<QOR::Array<QOR::FeatureDefinitionData>>;
  // Each group goes from its last feature to its first.
  static QOR::ResultType RemoveRigidFeatures(Interaction* interaction, const std::vector<std::vector<int>>& groups,
                                             FeatureGroups& removed);
  // The host is told how the solver has moved them. The map names the new feature for each old one.
  static QOR::ResultType RecreateRigidFeatures(Interaction* interaction, Solver& solver, const FeatureGroups& removed,
                                               std::map<int, int>& newFeatures);
  static QOR::ResultType RemoveComplexProceduralFeatures(Interaction* interaction, FeatureRemoval& removal);
  static QOR::ResultType RecreateComplexProceduralFeatures(Interaction* interaction,
                                                           const std::vector<FeatureBodyId>& features);

  // Forgets the changes under way: their interactions are no longer known.
  static void ClearScopeData();

  // The definition of the marks by which faces, edges and vertices are followed through a change.
  static int GetReferenceTrackingAttdef();
};

}  // namespace VOVERAD019
