/*
 * Gathers the faces to be searched, pairs each with its edges, and finds such tuples again by
 * place. One of the configuring calls must come first: it sets the mode and drops what was built
 * for the previous search. GetCandidates answers only for bodies and GetFaceEdgeTuplesOfFaceArray
 * only for given faces, while the other queries serve both. The tuples are listed on first demand,
 * and two trees refer to them by their number in that list, one by the edge's box and one by its
 * reference point. Const methods fill these stores without a lock, so one thread at a time may
 * ask.
 */
#include "features/clones/CloneFeatureFindingEnvironment.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityText.h"
#include "adaptors/kernel/QORBody.h"
#include "diagnostics/StageTimer.h"
#include "features/clones/CloneFeatureFinderUtils.h"
#include "features/clones/CloneStages.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

std::vector<CloneFeatureCandidate> GetTuples(const std::vector<PlacedEntity>& faces) {
  BXUtils kernel;
  std::vector<CloneFeatureCandidate> tuples;
  for (const PlacedEntity& face : faces) {
    // The edge takes the placement of its face. An edge between two listed faces comes up twice,
    // once with each.
    for (const int edge : kernel.FaceGetEdges(face.first)) tuples.push_back({face, {edge, face.second}});
  }
  return tuples;
}

// By the place of each tuple, without those of which the function tells no box.
template <typename GetBox>
BoxTree ArrangeTuples(const std::vector<CloneFeatureCandidate>& tuples, const GetBox& getBox) {
  std::vector<BoxTree::Item> items;
  for (std::size_t i = 0; i < tuples.size(); ++i) {
    // The number is the position in the full list, not among the items. If the second of three
    // tuples has no box, the tree holds 0 and 2, and FindTuples still reads the right ones.
    BoxTree::Item item{{}, int(i)};
    if (getBox(tuples[i].edge, item.box)) items.push_back(item);
  }
  return BoxTree(std::move(items));
}

}  // namespace

void CloneFeatureFindingEnvironment::ConfigureEnvironmentUsingBodyTagArray(const BodyInstanceManager& bodies) {
  Configure(Mode::Bodies, bodies, bodies.GetAllInstanceIndices(), {});
}

void CloneFeatureFindingEnvironment::ConfigureEnvironmentUsingBodyTagArray(const BodyInstanceManager& bodies,
                                                                           std::vector<int> instances) {
  Configure(Mode::Bodies, bodies, std::move(instances), {});
}

void CloneFeatureFindingEnvironment::ConfigureEnvironmentUsingFaceArray(const BodyInstanceManager& bodies,
                                                                        std::vector<PlacedEntity> faces) {
  Configure(Mode::Faces, bodies, {}, std::move(faces));
}

void CloneFeatureFindingEnvironment::Configure(Mode mode, const BodyInstanceManager& bodies, std::vector<int> instances,
                                               std::vector<PlacedEntity> faces) {
  mode_ = mode;
  // Only a pointer is kept, so the manager must outlive the use of this environment.
  bodies_ = &bodies;
  instances_ = std::move(instances);
  faces_ = std::move(faces);
  // The trees hold numbers into the tuples, so all three must go together. The middles may stay:
  // they are in the coordinates of the body, which the choice of placements doesn't change.
  tuples_.reset();
  boxes_.reset();
  referencePoints_.reset();
}

std::vector<PlacedEntity> CloneFeatureFindingEnvironment::GetAllCandidateFaces() const {
  // Configure leaves one of the two lists empty, so this is either the given faces or those of the
  // bodies. A body placed twice gives its faces twice, with different placements.
  std::vector<PlacedEntity> faces = faces_;
  for (const int instance : instances_) {
    const QORBody body = QORBody::FromTag(bodies_->GetBody(instance));
    for (const int face : body.GetFaces(BaseOf(&interaction_)->GetInterfaceVersion())) {
      faces.emplace_back(face, instance);
    }
  }
  return faces;
}

std::vector<CloneFeatureCandidate> CloneFeatureFindingEnvironment::GetCandidates(int sampleRootFace,
                                                                                 QOR::ResultType& result) const {
  if (mode_ != Mode::Bodies) {
    // The result is written only on failure; otherwise it stays as the caller set it.
    result = QOR::ResultTypeFailed;
    return {};
  }
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  std::optional<StageTimer> stage(std::in_place, collector, CloneStages::kGetAllCandidates);
  std::vector<PlacedEntity> faces = GetAllCandidateFaces();
  // This destroys the first timer before making the second, so the two stages don't overlap.
  stage.emplace(collector, CloneStages::kFilterCandidates);
  BXUtils kernel;
  const EntityClass wanted = kernel.EntityGetGeometryClass(sampleRootFace);
  // A moved copy keeps its kind of surface, so a cylinder can't stand for a plane. Dropping faces
  // here also saves reading their edges.
  std::erase_if(faces, [&](const PlacedEntity& face) { return kernel.EntityGetGeometryClass(face.first) != wanted; });
  return GetTuples(faces);
}

std::vector<CloneFeatureCandidate> CloneFeatureFindingEnvironment::GetFaceEdgeTuplesOfFaceArray(
    QOR::ResultType& result) const {
  if (mode_ == Mode::Faces) return GetTuples(faces_);
  result = QOR::ResultTypeFailed;
  return {};
}

const std::vector<CloneFeatureCandidate>& CloneFeatureFindingEnvironment::GetAllFaceEdgeTuples() const {
  // The returned reference holds until the next configuring call.
  if (!tuples_) tuples_ = GetTuples(GetAllCandidateFaces());
  return *tuples_;
}

std::vector<CloneFeatureCandidate> CloneFeatureFindingEnvironment::GetFaceEdgeTuplesInBox(const AlignedBox& box) const {
  if (!boxes_) {
    // Boxes are taken after placing, so the box asked for must be in global coordinates too.
    boxes_ = ArrangeTuples(GetAllFaceEdgeTuples(),
                           [this](const PlacedEntity& edge, AlignedBox& own) { return GetEntityGlobalBox(edge, own); });
  }
  return FindTuples(*boxes_, box);
}

std::vector<CloneFeatureCandidate> CloneFeatureFindingEnvironment::GetFaceEdgeTuplesAround(const Vec& point,
                                                                                           double distance) const {
  if (!referencePoints_) {
    referencePoints_ = ArrangeTuples(GetAllFaceEdgeTuples(), [this](const PlacedEntity& edge, AlignedBox& own) {
      bool isCentre = false;
      EntityClass entityClass = EntityClass::None;
      // The point is written straight into the low corner, and the high one follows it: a box
      // without size. An edge without a reference point stays out of the tree and is never found
      // here.
      if (!CloneFeatureFinderUtils::GetEdgeReferencePoint(*bodies_, edge, own.low, isCentre, entityClass)) return false;
      own.high = own.low;
      return true;
    });
  }
  const Vec reach = {distance, distance, distance};
  // The search is in a cube, not a ball. With distance 1, a point off by 0.9 along each axis is
  // about 1.56 away and still found, so a caller that needs the exact distance must measure it.
  return FindTuples(*referencePoints_, {point - reach, point + reach});
}

std::vector<CloneFeatureCandidate> CloneFeatureFindingEnvironment::FindTuples(const BoxTree& tree,
                                                                              const AlignedBox& box) const {
  std::vector<CloneFeatureCandidate> found;
  for (const int number : tree.FindOverlapping(box)) found.push_back(GetAllFaceEdgeTuples()[number]);
  return found;
}

std::optional<Vec> CloneFeatureFindingEnvironment::GetMiddleOfEdge(int edge) const {
  // An edge without a middle is remembered as well, with an empty value, so the kernel is asked
  // once for each edge.
  const auto [known, isNew] = middles_.try_emplace(edge);
  Vec middle;
  if (isNew && BXUtils().EdgeGetMidPosition(edge, middle)) known->second = middle;
  return known->second;
}

bool CloneFeatureFindingEnvironment::GetEntityGlobalBox(const PlacedEntity& entity, AlignedBox& box) const {
  if (!GetEntityBox(entity.first, box)) return false;
  TransformBox(box, bodies_->GetInstanceTransform(entity));
  return true;
}

}  // namespace VOVERAD019
