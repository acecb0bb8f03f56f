#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "common/TagSet.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/RefDefPairHash.h"
#include "relations/finder/FindRelationshipTypes.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/SeedWalk.h"

namespace VOVERAD019 {

class ConfigureManagerBase;
class ConfigureRuleCluster;
class CoplaxisPlane;
class EquivalenceClass;
class FoundRelationship;
class FoundRelationshipMember;
class GeometricFindOptions;
class Interaction;
class MissedRelationshipsOptions;
class Object;
class RedundantDataManager;
class Relation;
class SnapshotXMLIO;

// An interaction's finder of geometric relationships: it knows the operation that a find serves, lets its geometric
// finder complete the seeds, and makes relations, equivalence classes and their kin of what was found.
class RelationshipFinder {
 public:
  using Pairs = std::vector<RefDefPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Relationships = std::vector<FoundRelationship*>;

  RelationshipFinder();
  ~RelationshipFinder();
  RelationshipFinder(const RelationshipFinder&) = delete;
  RelationshipFinder& operator=(const RelationshipFinder&) = delete;

  // Life. [RelationshipFinder.cpp]
  void SetInteraction(Interaction* interaction);
  // What rolls with the interaction.
  struct RollableState {
    TagSet currentEntities;  // seeds of the running find, and what they were related to
    std::map<int, bool> pureBlends;
    FindRelationshipTypes skippedTypes;  // of every seed
  };
  const RollableState& GetRollableState() const { return rollable_; }
  void SetRollableState(const RollableState& state);
  // Before a find or a configure with one, which can be taken back, or before questions alone.
  void Initialise(const GeometricFindOptions& options, bool findsObjects = true);
  bool HasFoundWith(const GeometricFindOptions& options) const;  // whether the last find had the same ones
  bool IsInitialised() const { return options_; }
  void ClearFoundRelationships();
  // Lives for a question of the host about the model as it is now. What is known was true when a find or a configure
  // looked, and nobody tells when the model changes: it does not count, and nothing is added to it.
  class QuestionOfNow {
   public:
    explicit QuestionOfNow(RelationshipFinder& finder);
    ~QuestionOfNow();
    QuestionOfNow(const QuestionOfNow&) = delete;
    QuestionOfNow& operator=(const QuestionOfNow&) = delete;

   private:
    RelationshipFinder& finder_;
    std::unique_ptr<GeometricFinder> known_;
  };
  // It has nothing of its own to compare or to save. Older files keep what a find has made in its element.
  bool Compare(const RelationshipFinder* other, int) const { return other; }
  bool DoIO(SnapshotXMLIO& io, bool& isPresent);

  GeometricFinder* GetGeometricFinder() const { return geometricFinder_.get(); }
  RedundantDataManager& GetRedundantDataManager() const { return *redundantDataManager_; }

  // The operation that the find serves, as far as it is configured. [RelationshipFinderQueries.cpp]
  ConfigureManagerBase* GetConfigureManager() const;  // null while nothing is configured
  Pairs GetOperationSeedData() const;
  bool IsRefDefPairSeed(const RefDefPair& pair) const;
  GeometricFinder::LevelOne GetLevelOne(const RefDefPair& pair) const;
  bool IsRefDefPairFixed(const RefDefPair& pair, QOR::RelationSubtype subtype) const;
  bool IsEntityExcludedFromFind(int entity) const;
  bool IsChamfer(int entity) const;
  bool IsDependentOffsetOfEntityBeingReplaced(int entity) const;
  bool IsRefDefPairCompletedAndPreFiltered(const RefDefPair& pair) const;
  // The class that stands for a pair whose own relationships were redundant; null when there is none.
  EquivalenceClass* RedundantRefDefPairGetOwningEC(const RefDefPair& pair) const;
  void SetRedundantRefDefPairOwningEC(const RefDefPair& pair, EquivalenceClass* owner);
  void RetainConfigureSeeds(const PairSet& a, const PairSet& b);  // forgets those that are in neither

  // Blends that are related to nothing but blends of their size. [RelationshipFinderPureBlends.cpp]
  bool IsEntityPureBlend(int entity);

  // Completing seeds. [RelationshipFinderSeeds.cpp]
  bool IgnoreSeed(const RefDefPair& seed);
  FindRelationshipTypes GetSkippedRelationshipTypes(const RefDefPair& seed);
  // What the host asks for: entities as they are seen, whole bodies, and instances of whole parts.
  struct InputFromFindGeometricRelations {
    PairSet refDefPairs;
    std::set<QORBody> bodies;
    std::set<Instance*, TaggedEntityPtrLessThan> instances;

    InputFromFindGeometricRelations() = default;
    // Each group is an instance or 0 with entities, or a body, a part or an instance alone.
    InputFromFindGeometricRelations(Interaction* interaction, const std::vector<std::vector<int>>& groups);
    bool IsEmpty() const { return refDefPairs.empty() && bodies.empty() && instances.empty(); }
  };
  // Without seeds the selection counts, without targets all that can be reached.
  QOR::ResultType FindGeometricRelationships(const InputFromFindGeometricRelations& seeds,
                                             const InputFromFindGeometricRelations& targets, bool createsObjects,
                                             bool clearsAfterwards);
  QOR::ResultType FindGeometricRelationships(Pairs seeds, const Pairs* targets, bool createsObjects,
                                             bool clearsAfterwards);
  // Those of one seed, and no objects made. False when the host has stopped it.
  bool FindGeometricRelationships(const RefDefPair& seed, bool isSeed, Relationships& relationships);
  bool CompleteSeedWithoutFrameworkCreation(const RefDefPair& seed, Relationships& relationships);
  Relationships GetFoundRelationships(const RefDefPair& seed, bool* isCompleted = nullptr);
  bool CheckGeometricPurity(const RefDefPair& seed, bool isSeed, QOR::ResultType& result);
  // None when an identical entity stands for the seed. A find also gets the relationships that are members of its own;
  // one of many seeds remembers its walk, and gets each once. False when the host has stopped it.
  enum class Purpose { Find, Question, Purity };
  bool CompleteSeedAndCollect(const RefDefPair& seed, bool isSeed, const Pairs* targets, Relationships& relationships,
                              Purpose purpose = Purpose::Find, const SeedWalk* walk = nullptr);
  void UpdateRedundantData();  // after a seed was completed by the geometric finder alone

  // What a configure finds for one seed; only with the targets, if there are any. The objects stay with the
  // interaction. When they are registered, a later question at the same configure does not answer them again.
  // [RelationshipFinderConfigure.cpp]
  struct Found {
    std::vector<EquivalenceClass*> classes;
    std::vector<Relation*> relations;
    std::vector<CoplaxisPlane*> planes;
    std::vector<ConfigureRuleCluster> ruleClusters;
    QOR::ResultType result{};
  };
  Found FindRelationships(int level, const RefDefPair& seed, const Pairs& targets, bool areRegistered);
  // Of the self-symmetric relationships that it has found for one face, without redundant ones.
  Pairs GetSelfSymmetricMembers(const RefDefPair& pair) const;

  // Two edges that meet tangentially, and only each other, at a vertex that is about to be detached.
  // [RelationshipFinderDetach.cpp]
  struct DetachedTangency {
    int edge = 0;  // the other one, 0 for none
    Relation* tangent = nullptr;
    Relation* coincident = nullptr;  // when the vertex is none of its own
  };
  DetachedTangency FindTangentAtEdgeRelationForDetachMode(int edge, int vertex,
                                                          const std::set<QOR::GeometricFindGeometryType>& types);

  // What the last configure found and did not use, and what it would have found with the options of another search.
  // [RelationshipFinderMissed.cpp]
  QOR::ResultType GetOriginalFoundRelationships(QOR::Array<QOR::GeometricRelationshipData>& relationships) const;
  QOR::ResultType FindMissedRelationships(const MissedRelationshipsOptions& options,
                                          QOR::Array<QOR::MissedRelationshipData>& relationships);

  // Groups of entities that are mirror images of what an edit moves as one with the seed. Between them nothing but
  // symmetries is found afterwards, and on demand relations hold them. [RelationshipFinderMirrors.cpp]
  struct MirrorObjects {
    std::vector<Object*> objects;  // also those that were there already
    QOR::ResultType result{};
  };
  MirrorObjects FindRelationshipBasedGeometricMirrors(const RefDefPair& seed, bool createsObjects);

  // All entities that the last configure has reached and not fixed, also as their instances show them.
  Pairs CollectSeedsForMissedRelationshipsFinding() const;

  // Relations, classes and planes for what was found, made or found again. [FrameworkObjects.cpp]
  struct FrameworkObjectsMade {
    std::vector<Object*> all, created;
  };
  std::optional<FrameworkObjectsMade> CreateOrGetFrameworkObjects(FoundRelationship& relationship);  // none: it failed
  QOR::ResultType CreateOrGetAllFrameworkObjects(const Relationships& relationships);

 private:
  friend class RelationshipFinderTester;

  bool IsInteractionsOwn() const;
  bool IsDragged(const RefDefPair& pair) const;
  template <class Test>
  bool IsTiedToDragged(const RefDefPair& pair, const Test& isTie) const;  // by a relationship of such a type

  // Steps of completing seeds. [RelationshipFinderSeeds.cpp]
  bool IsNonHeadMemberOfExistingClass(const RefDefPair& seed) const;
  bool IsAlongProfile(int entity) const;
  Relationships CollectFoundRelationships(const RefDefPair& seed, Purpose purpose, const SeedWalk* walk);
  bool IsRepresented(const RefDefPair& seed, const Relationships& found) const;
  static void AddMemberRelationships(Relationships& found, const SeedWalk* walk);
  QOR::ResultType CreateAndRecordFrameworkObjects(const Relationships& relationships);
  struct SeedsAndTargets {
    Pairs seeds;
    std::optional<Pairs> targets;  // the seeds first; none: all that can be reached
  };
  SeedsAndTargets PrepareSeedsAndTargets(const InputFromFindGeometricRelations& seedInput,
                                         const InputFromFindGeometricRelations& targetInput);
  Pairs CollectRefDefPairsFromInput(const InputFromFindGeometricRelations& input);

  // Classes from before the find, as relationships. [RelationshipFinderConfigure.cpp]
  using MadeRelationships = std::vector<std::unique_ptr<FoundRelationship>>;
  MadeRelationships MakePersistentRelationships(const RefDefPair& seed);
  FoundRelationship* MakePersistentRelationship(const RefDefPair& seed, const std::vector<EquivalenceClass*>& classes,
                                                const EquivalenceClass& shared, MadeRelationships& made);

  // Pure blends. [RelationshipFinderPureBlends.cpp]
  bool IsKnownPureBlend(int entity) const;  // and no entity of the present find
  bool CheckPureBlend(int entity, double radius);
  bool IsRelationshipConsistentWithPureBlend(const FoundRelationship& relationship, int entity, double radius);
  bool IsSymmetryTiedByVertices(int edge, const FoundRelationship& symmetry);
  void MarkPureBlendRelationships(Relationships relationships);
  bool AreAllMembersPureBlends(const FoundRelationship& relationship);
  void RecordMemberEntities(const FoundRelationship& relationship);
  std::vector<Instance*> GetInstancesOfEntity(int entity) const;

  Interaction* interaction_ = nullptr;
  std::unique_ptr<GeometricFinder> geometricFinder_;
  std::unique_ptr<RedundantDataManager> redundantDataManager_;
  const GeometricFindOptions* options_ = nullptr;       // of the present find
  std::unique_ptr<GeometricFindOptions> knownOptions_;  // with which the geometric finder has found what it knows
  RollableState rollable_;
  // What the present configure has been through; it ends with the relationships and with the state above.
  struct {
    SeedWalk registered, others;  // what was told of each, and made into objects
    TagSet recorded;              // whose members are among the current entities, by their identifiers
    TagSet ofDragged;             // that tie something to what is dragged, likewise
  } configureWalks_;
  // Completed during a configure, each once, in that order.
  struct {
    PairLookUp known;
    Pairs inOrder;
  } configureSeeds_;
  LookUpByPair<int> redundantPairOwners_;  // by tag: undo can take the classes away
};

}  // namespace VOVERAD019
