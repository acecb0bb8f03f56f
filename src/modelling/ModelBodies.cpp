/*
 * Runs operations on whole bodies so that a failed one can be taken back. Where references must
 * follow, the operation is wrapped in a step and handed to ModelChange, which marks the
 * partitions, runs the step, keeps the result and then asks for the records. Sections and the
 * moving of bare geometry go through RunUntracked, which marks and keeps by itself and touches no
 * reference. The steps capture locals by reference, which works because each runs before the call
 * that it is passed to returns.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceClashes.h"
#include "modelling/Model.h"
#include "modelling/ModelChange.h"

namespace VOVERAD019 {
namespace {

constexpr int kKernelFailed = 900;

// Changes that concern no reference. The step answers an error.
template <class Step>
int RunUntracked(Interaction* interaction, const std::vector<int>& entities, bool rollBack, Step step) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  PartitionMarks marks(kernel);
  const auto mark = [&](int entity) { return marks.Mark(kernel.EntityGetPartition(entity)); };
  // The partition of each entity is marked before the step may run. The first mark that fails ends
  // this, and the step is skipped with 900 as the answer.
  const int error = std::ranges::all_of(entities, mark) ? step(kernel) : kKernelFailed;
  // Marks that are not kept take the change back. With rollBack false they are kept also after an
  // error, so what the step did before it failed stays.
  if (!error || !rollBack) marks.Keep();
  return error;
}

}  // namespace

int Model::BodyHollow(Interaction* interaction, const QORBody& body, double outwards, double inwards,
                      const KYM_BODY_hollow_o_s& options) {
  KYM_BODY_hollow_o_s withClashes = options;
  SetUpClashes(*interaction, body, withClashes);
  // The step fills this, and the records are made from it only once the change is kept.
  KYMEntityTrackInfo tracking;
  const auto hollow = [&] {
    return KYMUtils::BodyHollow(BaseOf(interaction)->GetInterfaceVersion(), body.tag(), outwards, inwards,
                                BaseOf(interaction)->GetModellingTolerance(), withClashes, &tracking.held);
  };
  return ModelChange::RunByMarks(interaction, {body}, hollow,
                                 [&](ModelChange& change) { change.GenerateKYMTrackingData(tracking.held); });
}

int Model::BodyPaste(Interaction* interaction, const QORBody& target, const QORBody& tool, int transf,
                     const KYM_BODY_paste_o_s& options) {
  KYMEntityTrackInfo tracking;
  const auto paste = [&] {
    return KYMUtils::BodyPaste(BaseOf(interaction)->GetInterfaceVersion(), target.tag(), tool.tag(), transf, options,
                               &tracking.held);
  };
  // The toolkit's own tracking decides here what becomes of references. It is still empty when it
  // is passed, and is read after the step.
  return ModelChange::RunByRecords(interaction, {target, tool}, paste, tracking.held);
}

bool Model::BodyTransform(Interaction* interaction, const std::vector<QORBody>& bodies, const std::vector<int>& transfs,
                          double tolerance) {
  // Each body goes with the transform at its index, so lists of unequal length are refused before
  // anything is marked.
  if (bodies.size() != transfs.size()) return false;
  std::vector<TrackRecord> all;
  const auto transform = [&] {
    for (std::size_t i = 0; i < bodies.size(); ++i) {
      std::vector<TrackRecord> track;
      TopolLocalResult local;
      // One failure undoes them all: if the second of three bodies fails, the first goes back too,
      // and the third is never tried.
      if (!bodies[i].Transform(transfs[i], tolerance, &track, &local) || !local.IsAccepted()) return kKernelFailed;
      all.insert(all.end(), track.begin(), track.end());
    }
    return 0;
  };
  return ModelChange::RunByMarks(interaction, {bodies.begin(), bodies.end()}, transform,
                                 [&](ModelChange& change) { change.GenerateBXTrackingData(all); }) == 0;
}

int Model::BodyMakeSection(Interaction* interaction, const std::vector<QORBody>& bodies,
                           const std::vector<int>& surfaces, std::vector<QORBody>& sections,
                           std::vector<TrackRecord>& track) {
  std::vector<int> entities = surfaces;
  for (const QORBody& body : bodies) entities.push_back(body.tag());
  return RunUntracked(interaction, entities, true, [&](BXUtils& kernel) {
    return kernel.BodyMakeSectionWithSurfs(bodies, surfaces, sections, &track);
  });
}

int Model::BodyMakeSectionOnFaceset(Interaction* interaction, const std::vector<int>& faces,
                                    const std::vector<int>& surfaces, std::vector<QORBody>& sections,
                                    std::vector<TrackRecord>& track) {
  std::vector<int> entities = surfaces;
  entities.insert(entities.end(), faces.begin(), faces.end());
  return RunUntracked(interaction, entities, true,
                      [&](BXUtils& kernel) { return kernel.FaceMakeSectWithSurfs(faces, surfaces, sections, &track); });
}

int Model::GeomTransform(Interaction* interaction, const std::vector<int>& geometries, int transf, bool rollBack) {
  return RunUntracked(interaction, geometries, rollBack, [&](BXUtils& kernel) {
    const auto move = [&](int geometry) { return kernel.GeometryTransform(geometry, transf); };
    // Stops at the first geometry that does not move. If the second of three fails, the answer is
    // 900, and the first stays moved when rollBack is false. An empty list answers 0.
    return std::ranges::all_of(geometries, move) ? 0 : kKernelFailed;
  });
}

bool Model::KnitBodies(Interaction* interaction, const QORBody& body,
                       const std::vector<std::pair<int, int>>& keptAndMerged) {
  if (keptAndMerged.empty()) return true;
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  // A pair is merged only when its first entity still lives and its second is gone. A pair left as
  // it was fails the step even if the kernel reported success, and the knit goes back.
  const auto isMerged = [&kernel](const auto& pair) {
    return kernel.EntityIsValid(pair.first) && !kernel.EntityIsValid(pair.second);
  };
  const auto knit = [&] {
    return kernel.BodyKnit(body, keptAndMerged) && std::ranges::all_of(keptAndMerged, isMerged) ? 0 : kKernelFailed;
  };
  return ModelChange::RunByMarks(interaction, {body}, knit,
                                 [&](ModelChange& change) { change.GenerateKnitTrackingEvents(keptAndMerged); }) == 0;
}

bool Model::CombineBodies(Interaction* interaction, const QORBody& body, const QORBody& other) {
  const auto combine = [&] { return QORBody::CombineBodiesIntoFirstRegion(body, other) ? 0 : kKernelFailed; };
  // The empty last argument means no additional records; ModelChange::Run tests it before calling.
  return ModelChange::RunByMarks(interaction, {body, other}, combine, {}) == 0;
}

bool Model::DeleteRedundantTopology(Interaction* interaction, const QORBody& body, const std::vector<int>& entities) {
  const auto remove = [&] { return BaseOf(interaction)->GetBXUtils().TopolDeleteRedundant(entities); };
  return ModelChange::RunByMarks(interaction, {body}, remove, {}) == 0;
}

int Model::CreateHole(Interaction* interaction, const std::vector<int>& bodies, const KYMHoleRecord& hole) {
  std::set<QORBody> marked;
  for (const int body : bodies) marked.insert(QORBody::FromTag(body));
  int feature = 0;
  const auto make = [&] {
    std::vector<int> created;
    return KYMUtils::BodyMakeHole(BaseOf(interaction)->GetInterfaceVersion(), bodies, hole, feature, created);
  };
  // An error answers 0, also when the hole was made but references cannot follow. The hole is then
  // taken back, so its feature must not reach the caller.
  return ModelChange::RunByMarks(interaction, marked, make, {}) ? 0 : feature;
}

}  // namespace VOVERAD019
