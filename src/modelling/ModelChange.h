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
#include "modelling/TrackedEntityMapping.h"

struct KYM_ENTITY_track_r_s;

namespace VOVERAD019 {

enum class InfoCollectorType : int;

class Interaction;
struct AttributeCallbacks;
struct FeatureBodyId;
struct TrackRecord;

// A change of the model under way, on the stack: what the kernel and the toolkit do between its first steps and its
// last ones goes back at its end unless it is kept. Changes nest. References follow the entities that the marks of the
// partitions tell of, so that a change costs what it changes.
class ModelChange {
 public:
  explicit ModelChange(Interaction& interaction);
  ~ModelChange();
  ModelChange(const ModelChange&) = delete;
  ModelChange& operator=(const ModelChange&) = delete;

  static ModelChange* GetInnermost();  // null when nothing changes
  static void ForgetAll();
  Interaction& GetInteraction() const { return interaction_; }
  std::vector<FeatureBodyId>* features = nullptr;  // procedural features that faces run into

  // Before the change. Where one answers false, the model is not to be changed. [ModelChange.cpp]
  bool MarkPartitions(const std::set<QORBody>& bodies);
  void StoreReferences();  // enough where the toolkit itself tells what became of every entity
  bool SetUpReferenceTracking();

  // After it: first what can fail. Vertices are only asked for where they are wanted. [ModelChangeTracking.cpp]
  enum class Vertices { Unasked, Tracked };
  bool GatherPartitionChanges(Vertices vertices, bool* isTopologyChanged);
  // Of the entities that are not what they were. A merge of nothing but excluded ones is their end.
  bool GenerateReferenceEvents(const std::set<int>* excluded = nullptr);
  // The new entity of each reference stands for the old one, whatever the kernel told.
  void GenerateReplacementEvents(const std::map<Reference*, int>& newEntities);
  // From the toolkit's records of this change, whether or not the host wants them.
  void GenerateEventsFromTrackingData(const KYM_ENTITY_track_r_s& tracking);
  void GenerateVertexEvents();  // of those that no event has told of
  bool CanStand() const;        // whether all questions behind it were answered, and references can follow

  // Then the records for the host, and the references.
  void RecordPartitionChanges();
  void GenerateKYMTrackingData(const KYM_ENTITY_track_r_s& tracking);
  void GenerateBXTrackingData(const std::vector<TrackRecord>& track);
  // Of entities that have become one with others, which are kept. False when they have not.
  bool GenerateKnitTrackingEvents(const std::vector<std::pair<int, int>>& keptAndMerged);
  void GenerateMapTrackingData();  // of the events
  void UpdateReferences();         // [ModelChangeReferences.cpp]
  void Keep() { marks_.Keep(); }

  // A whole change of one step. The step answers an error; so does the change when references cannot follow it. They
  // follow what the marks of the bodies' partitions tell, or, where the toolkit moves entities from one body to
  // another, what it tells itself. The last function, which may be empty, puts on record what else is known.
  using Step = std::function<int()>;
  using AddRecords = std::function<void(ModelChange&)>;
  static int RunByMarks(Interaction* interaction, const std::set<QORBody>& bodies, const Step& step,
                        const AddRecords& addRecords);
  static int RunByRecords(Interaction* interaction, const std::set<QORBody>& bodies, const Step& step,
                          const KYM_ENTITY_track_r_s& tracking);
  // A change that the host makes, wherever in the model it likes. It stays, also after an error of the step.
  static QOR::ResultType RunByHost(Interaction& interaction, const std::function<QOR::ResultType()>& step);

 private:
  friend class Model;
  // What all changes under way share: the kernel calls back without saying for whom.
  struct Shared {
    std::vector<ModelChange*> changes;  // the outermost one first
    // By what they named before the change.
    std::shared_ptr<const std::vector<std::pair<RefDefPair, Reference*>>> references;
    std::set<QORBody> markedBodies;
  };
  static Shared shared_;
  bool IsOutermost() const { return shared_.changes.size() == 1; }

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

  // What the marks of the partitions tell.
  struct DeletedHole {
    int feature = 0;
    int identifier = 0;
    std::vector<int> faces;
  };
  struct PartitionChanges {
    std::vector<int> created, modified, deleted;
    std::vector<DeletedHole> holes;
  };
  bool AskPartitionChanges(int partition, int oldMark, Vertices vertices, bool* isTopologyChanged);
  bool AskDeletedHoles(int oldMark, int newMark);

  static std::vector<Reference*> GetTrackedReferences(int entity);
  std::vector<TrackedEntityMapping> ChainEvents() const;
  bool CheckEventForTracking(TrackedEntityMapping& event) const;
  void GenerateUpdateData();

  void ApplyToReferences(const TrackedEntityMapping& event);
  void ApplyMerge(const TrackedEntityMapping& event);
  void ApplyReplace(const TrackedEntityMapping& event);
  void DeleteCopiedReferenceGroups(const std::vector<int>& entities);

  Interaction& interaction_;
  const AnswerScope answers_;
  PartitionMarks marks_;
  std::vector<TrackedEntityMapping> told_;    // by the kernel, in its order; only where it is made to
  std::vector<TrackedEntityMapping> events_;  // with the references that they concern
  PartitionChanges changes_;
  std::set<int> modified_, deleted_;  // faces, edges and vertices, as the kernel has them
  std::set<Reference*, TaggedEntityPtrLessThan> doomed_;
};

}  // namespace VOVERAD019
