#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/kernel/QORBody.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/ReferenceMap.h"
#include "modelling/TrackedEntityMapping.h"

struct KYM_ENTITY_track_r_s;

namespace VOVERAD019 {

enum class InfoCollectorType : int;

class Interaction;
struct AttributeCallbacks;
struct FeatureBodyId;
struct TrackRecord;

// A change of the model under way: mark, track, change, keep, record. Unless it is kept, what the kernel and the
// toolkit have done goes back, and nobody is told. Changes nest. References follow the entities that the marks of the
// partitions tell of, so that a change costs what it changes.
class ModelChange {
 public:
  using Step = std::function<int()>;  // answers an error
  using AddRecords = std::function<void(ModelChange&)>;
  struct Plan {
    std::set<QORBody> bodies;  // all whose partitions may change
    Step step;
    // What becomes of references: what the marks of the partitions tell, unless the plan finds it; or, where the
    // toolkit moves entities from one body to another, what it tells itself.
    std::function<bool(ModelChange&)> findEvents;  // false when they cannot be told
    const KYM_ENTITY_track_r_s* followed = nullptr;
    AddRecords addRecords;                           // for the host, of what else is known
    bool tracksVertices = false;                     // they are only asked for where they are wanted
    bool isHosts = false;                            // the host changes what it likes, and it stays after an error
    bool* isTopologyChanged = nullptr;               // becomes true when faces came or went
    std::vector<FeatureBodyId>* features = nullptr;  // procedural features that faces run into are added
  };
  static std::set<QORBody> GetBodiesOf(const std::vector<int>& entities);
  // Answers the error of the step, or that references cannot follow.
  static int Run(Interaction& interaction, const Plan& plan);
  static int RunByMarks(Interaction* interaction, const std::set<QORBody>& bodies, const Step& step,
                        const AddRecords& addRecords);
  static int RunByRecords(Interaction* interaction, const std::set<QORBody>& bodies, const Step& step,
                          const KYM_ENTITY_track_r_s& tracking);
  static QOR::ResultType RunByHost(Interaction& interaction, const std::function<QOR::ResultType()>& step);

  // For plans: what becomes of references. [ModelChangeTracking.cpp]
  // Of the entities that are not what they were. A merge of nothing but excluded ones is their end.
  bool GenerateReferenceEvents(const std::set<int>* excluded = nullptr);
  // The new entity of each reference stands for the old one, whatever the kernel told.
  void GenerateReplacementEvents(const ByObject<Reference, int>& newEntities);
  // The same for what the toolkit took out and put back, as a hole in a face that gave way to a sheet.
  void GenerateReplacementEvents(const KYM_ENTITY_track_r_s& tracking);
  void GenerateVertexEvents();  // of those that no event has told of

  // For plans: records for the host.
  void GenerateKYMTrackingData(const KYM_ENTITY_track_r_s& tracking);
  void GenerateBXTrackingData(const std::vector<TrackRecord>& track);
  // Of entities that have become one with others, which are kept. False when they have not.
  bool GenerateKnitTrackingEvents(const std::vector<std::pair<int, int>>& keptAndMerged);

  static ModelChange* GetInnermost();  // null when nothing changes
  static void ForgetAll();
  Interaction& GetInteraction() const { return interaction_; }
  std::vector<FeatureBodyId>* GetFeatures() const { return plan_.features; }

 private:
  friend class Model;
  ModelChange(Interaction& interaction, const Plan& plan);
  ~ModelChange();
  ModelChange(const ModelChange&) = delete;
  ModelChange& operator=(const ModelChange&) = delete;

  // What all changes under way share: the kernel calls back without saying for whom.
  struct Shared {
    std::vector<ModelChange*> changes;  // the outermost one first
    // Those of the innermost change's interaction, by what they named before it: the host may change another one's
    // bodies in a callback.
    ReferenceMap references;
    std::set<QORBody> markedBodies;
  };
  static Shared shared_;
  bool IsOutermost() const { return shared_.changes.size() == 1; }

  int Run();

  // Before the change. Where one answers false, the model is not to be changed.
  bool MarkPartitions();
  bool SetUpReferenceTracking();
  // Hosts can ask for all that happened to an entity as one event. Only then the kernel is made to tell of each step,
  // by marks on the entities that references name.
  bool MarkReferencedEntities();
  void RemoveAttribsFromBodies();
  static AttributeCallbacks GetCallbacks();
  static void Tell(InfoCollectorType stage, TrackedEntityMapping event);
  static void ReferenceCallbackSplit(int owner, int attribute, int definition, int piece);
  static void ReferenceCallbackMerge(int owner, int attribute, int definition, int mergedAway);
  static void ReferenceCallbackDelete(int owner, int attribute, int definition, int other);
  static void ReferenceCallbackCopy(int owner, int attribute, int definition, int copy);

  // After it: first what can fail. [ModelChangeTracking.cpp]
  struct DeletedHole {
    int feature = 0;
    int identifier = 0;
    std::vector<int> faces;
  };
  struct PartitionChanges {
    std::vector<int> created, modified, deleted;
    std::vector<DeletedHole> holes;
    bool isTopologyChanged = false;  // only where that is asked for
  };
  bool GatherPartitionChanges();
  bool AskPartitionChanges(int partition, int oldMark);
  bool AskCrowdedReferences(int oldMark, int newMark);
  bool AskDeletedHoles(int oldMark, int newMark);
  bool FindEvents();
  void GenerateEventsFromTrackingData(const KYM_ENTITY_track_r_s& tracking);
  // Whether references can follow, and every question behind the change was answered. [ModelChangeReferences.cpp]
  bool CanStand() const;

  // Then the records for the host, and the references.
  void RecordPartitionChanges();
  void GenerateMapTrackingData();  // of the events
  std::vector<TrackedEntityMapping> ChainEvents() const;
  bool CheckEventForTracking(TrackedEntityMapping& event) const;
  static std::vector<Reference*> GetTrackedReferences(int entity);
  void UpdateReferences();  // [ModelChangeReferences.cpp]
  void ApplyToReferences(const TrackedEntityMapping& event);
  void ApplyMerge(const TrackedEntityMapping& event);
  void ApplyReplace(const TrackedEntityMapping& event);
  void MoveReference(Reference& reference, int entity);
  void DeleteCopiedReferenceGroups(const std::vector<int>& entities);
  void BringObjectsAlong();
  void CutSectionsAnew();

  Interaction& interaction_;
  const Plan& plan_;
  const AnswerScope answers_;
  PartitionMarks marks_;
  bool isBodyMissing_ = false;
  std::vector<TrackedEntityMapping> told_;    // by the kernel, in its order; only where it is made to
  std::vector<TrackedEntityMapping> events_;  // with the references that they concern
  PartitionChanges changes_;
  std::vector<int> concerned_;       // faces, edges and vertices that have changed or gone
  std::vector<Reference*> changed_;  // that name them
  std::set<Reference*, TaggedEntityPtrLessThan> doomed_;
};

}  // namespace VOVERAD019
