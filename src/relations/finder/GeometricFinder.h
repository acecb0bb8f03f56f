#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "geometry/GeometrySubtype.h"
#include "host/Enums.h"
#include "relations/finder/FindRelationshipTypes.h"
#include "relations/finder/FoundRelationshipAuxInfo.h"

namespace VOVERAD019 {

class FoundRelationship;
class FoundRelationshipData;
class GeometricFindOptions;
class GeometricFinderCache;
class GeometryData;
class Interaction;
class NearbyPairs;
class OffsetChain;
class OffsetEntityGroup;
class Reference;
class RelationQuery;
class RelationshipFinder;
class SymmetryChain;
struct OffsetEntityPair;

// Finds which geometric relationships hold between entities. It works seed by seed: to complete a seed is to find all
// that stand in a wanted relationship with it. Its cache keeps what was found, so that no entity is searched twice.
//
// Entities that relate in the same way form a class, itself a found relationship. Relationships that are no classes,
// such as "perpendicular", hold between two classes, never between single entities.
class GeometricFinder {
 public:
  using Type = QOR::GeometricFindRelationshipType;
  using Pairs = std::vector<RefDefPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Relationships = std::vector<FoundRelationship*>;
  using Members = std::vector<FoundRelationshipMember>;
  using MemberGroups = std::vector<Members>;

  static constexpr FindRelationshipTypes kAllTypes{(1u << QOR::GeometricFindRelationshipTypeMax) - 1};

  // What was found from one seed: the targets that belong to a class with it, for each type of class, and those that it
  // is related to otherwise, apart for each different information. Among the classes stand those that may be tangent to
  // it at an edge, too: its neighbours tell which are.
  struct Finding {
    FoundRelationshipAuxInfo info;
    Pairs targets;
  };
  struct Findings {
    std::array<Pairs, QOR::GeometricFindRelationshipTypeMax> classes;
    std::multimap<Type, Finding> others;

    bool Has(Type type) const { return !classes[type].empty() || others.contains(type); }
  };

  // Parts of the work that keep answers of their own.
  class CoplaxisFinder;
  class LiesOnFinder;
  class OffsetFinder;
  class RelationshipTypeSelector;
  class SymmetryFinder;
  class TangentAtEdgeFinder;

  // One made with an interaction is ready for a find with its options. A temporary one never asks the host.
  explicit GeometricFinder(Interaction* interaction = nullptr, bool excludesEditedPatterns = true,
                           bool isTemporary = false);
  virtual ~GeometricFinder();
  GeometricFinder(const GeometricFinder&) = delete;
  GeometricFinder& operator=(const GeometricFinder&) = delete;

  // Life. [GeometricFinder.cpp]
  void SetInteraction(Interaction* interaction);
  void SetRelationshipFinder(RelationshipFinder* finder) { relationshipFinder_ = finder; }
  // Before a find. What was found before is kept, unless it is to be cleared. The options must outlive the find.
  void Initialise(bool clear, const GeometricFindOptions* options);
  bool IsInitialised() const { return options_; }
  virtual void Clear();  // forgets all that was found; the options stay
  void ClearFoundObjects();
  Interaction* GetInteraction() const { return interaction_; }
  RelationshipFinder* GetRelationshipFinder() const { return relationshipFinder_; }
  const GeometricFindOptions* GetGeometricFindOptions() const { return options_; }
  RelationQuery* GetRelationQuery();  // null while there is no interaction
  CoplaxisFinder& GetCoplaxisFinder() { return *coplaxisFinder_; }
  LiesOnFinder& GetLiesOnFinder() { return *liesOnFinder_; }
  OffsetFinder& GetOffsetFinder() { return *offsetFinder_; }
  SymmetryFinder& GetSymmetryFinder() { return *symmetryFinder_; }
  TangentAtEdgeFinder& GetTangentAtEdgeFinder() { return *tangentAtEdgeFinder_; }
  void SetIsPreConfigureFind(bool isPreConfigureFind) { isPreConfigureFind_ = isPreConfigureFind; }
  bool GetIsPreConfigureFind() const { return isPreConfigureFind_; }
  QOR::SelfSymmetricBehaviourType GetSelfSymmetricBehaviour() const { return selfSymmetricBehaviour_; }

  // What the levels of the options switch on. [GeometricFinderSetup.cpp]
  // Level "one" counts for what an operation drags. Of what runs smoothly into that, it counts for tangencies: it
  // follows, and has to stay smooth where it ends. Nothing happens while it stays the same.
  enum class LevelOne { Off, Tangencies, On };
  void SetupFindOptions(LevelOne levelOne);
  bool IsFindEnabled(QOR::GeometricFindGeometryType geometry, Type type) const { return levels_[geometry].found[type]; }
  const std::set<QOR::GeometricFindGeometryType>& GetDesiredGeometryTypes() const { return desiredGeometryTypes_; }
  const FindRelationshipTypes& GetDesiredRelationshipTypes() const { return desiredTypes_; }

  // Completing seeds. Without targets all that a seed can reach counts. False when the host has stopped it.
  // [GeometricFinderSeeds.cpp]
  bool CompleteSeed(const RefDefPair& seed, LevelOne levelOne, const Pairs* targets = nullptr);
  // For one type, which must be a class or rest on identical entities. Answers the pair's relationships of the type.
  std::optional<Relationships> CompleteSeedForRelationshipType(const RefDefPair& pair, const Pairs* targets, Type type);
  Findings FindRelationshipsFromSeed(const RefDefPair& seed, const Pairs* targets,
                                     const FindRelationshipTypes& requested);
  FindRelationshipTypes DetermineFindRelationshipTypesFromSeed(const RefDefPair& seed);
  // Aborted from the moment when the host stops a search, also one within another, until the next find begins.
  QOR::ResultType GetResult() const { return result_; }
  void ResetResult() { result_ = {}; }

  // What was found. [GeometricFinder.cpp]
  GeometricFinderCache& GetFoundData() { return *cache_; }
  const Relationships& GetFoundRelationships() const;
  Relationships GetRejectedFoundRelationships(const RefDefPair& pair) const;
  bool IsRefDefPairCompleted(const RefDefPair& pair) const;
  bool IsRefDefPairCompletedForRelationshipType(const RefDefPair& pair, Type type) const;
  bool AreMembersInRejectedRelationshipOfType(const FoundRelationshipMember& a, const FoundRelationshipMember& b,
                                              Type type) const;

  // Candidates, and entities that are left out. [GeometricFinderTargets.cpp]
  // On demand without those that lie too far away for any of the types.
  Pairs CollectTargetRefDefPairs(const RefDefPair& seed, const FindRelationshipTypes& types = kAllTypes);
  std::vector<int> GetCandidateEntitiesOfBody(const QORBody& body, bool leaveOutIgnored);
  bool IgnoreEntity(int entity);
  bool FilterEntity(int entity);  // chamfers
  bool IgnoreSeed(const RefDefPair& seed);
  QORBody GetBodyOfEntity(int entity);
  // Edges, each with its sense.
  using OrientedEdges = std::vector<std::pair<int, int>>;
  virtual bool AddEdgesAdjacentToChamfers(OrientedEdges& edges);
  virtual bool IsChamferEntity(int entity);
  virtual bool ShouldIgnoreBlendFaces() { return true; }

  // The types that can apply to a pair at all. [RelationshipTypeSelector.cpp]
  FindRelationshipTypes FilterRelationshipTypesForRefDefPair(const FindRelationshipTypes& requested,
                                                             const RefDefPair& pair,
                                                             const FoundRelationshipData* record = nullptr);
  FindRelationshipTypes FilterDesiredRelationshipTypes(const FindRelationshipTypes& types) const;

  // Entities of two lists between which a relationship holds, side by side. [GeometricFinderPairTests.cpp]
  struct SatisfyingPairs {
    Pairs first;
    Pairs second;
  };
  struct Conditions {
    RefDefPair symmetryPlane;
    double value = 0;               // of an offset
    const Vec* position = nullptr;  // of the contact
  };
  SatisfyingPairs FindRDPsThatSatisfyRelation(Type type, const Pairs& first, const Pairs& second,
                                              const Conditions& conditions);
  // Lines of profiles and sketches that touch, or would without a chamfer or blend.
  void CollectPerpendicularCandidatePairs(FoundRelationshipAuxInfo& info, const Pairs& first, const Pairs& second);
  bool EdgesAreChamferedOrBlended(int edge1, int edge2);
  bool LinearEdgesMeetAtCommonPoint(int edge1, int edge2);
  // The same part, or both placed in the assembly.
  bool AreRefDefPairsInSameSpace(const RefDefPair& a, const RefDefPair& b);

  // What holds between two geometries. [GeometricFinderMatches.cpp]
  struct Matches {
    FindRelationshipTypes classes;                 // that both belong to
    std::vector<FoundRelationshipAuxInfo> others;  // each with what is to be said of it
  };
  Matches FindBestMatchingRelationshipsBetween(const GeometryData& a, const GeometryData& b,
                                               const FindRelationshipTypes& requested);
  // Directions, of those that profiles give, in which both project to the same point.
  std::vector<Dir> CheckSameProjection(const GeometryData& a, const GeometryData& b);
  bool CheckSymmetric(const GeometryData& from, const GeometryData& to, const GeometryData& plane,
                      bool* areGeometriesSymmetric = nullptr);

  // From findings to relationships. They mark what is complete. [GeometricFinderClasses.cpp]
  bool ProcessEquivalenceTypeFoundData(const RefDefPair& seed, Findings& findings, Type type);
  Pairs GetEquivalentRefDefPairs(const Findings& findings, const RefDefPair& seed, Type type);
  // Which directions of torus and circle a class "same direction" is made of.
  enum class DirectionKind { Any, Planes, Axes };
  // What was found for a pair. A class that holds nothing else is made when it is first asked for.
  Relationships GetRelationshipsOfType(const RefDefPair& pair, Type type);
  // Of pairs that stand in the relationship with each other. Who needs no list saves looking up what is known.
  bool CreateEquivalenceRelationships(const Pairs& found, Type type, Relationships* relationships = nullptr,
                                      DirectionKind kind = DirectionKind::Any,
                                      FoundRelationshipAuxInfo* info = nullptr);

  // The other types, by type or one by one. [GeometricFinderRelations.cpp, ...Tangency.cpp, ...Symmetry.cpp,
  // GeometricFinderEvidence.cpp, GeometricFinderTangentAtEdge.cpp, GeometricFinderOffsets.cpp]
  bool ProcessFoundData(const RefDefPair& seed, Findings& findings, Type type);
  bool ProcessPerpendicularFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessLiesOnPlaneFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessLiesOnAxisFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessCoplaxisFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessSymmetricFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessTangentFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessTangentAtEdgeFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessOffsetFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessLiesOnEdgeFoundData(const RefDefPair& seed, Findings& findings);
  bool ProcessLiesOnCurveFoundData(const RefDefPair& seed, Findings& findings);
  // Between the classes of the seeds and those of the targets.
  bool FindRelationshipsOfType(const Pairs& seeds, const Pairs& targets, Type type,
                               FoundRelationshipAuxInfo* info = nullptr, Relationships* relationships = nullptr);
  // The plane of a flat face is its rims' plane, too. They stand apart from its class, and what lies there is related
  // to that alone, when both are looked for.
  bool HoldsOnlyRimsOfFlatFaces(const FoundRelationship& plane);
  bool IsPlaneTold(const FoundRelationshipData& record);  // whether it is known to be such a rim

  // From members to relationships. [GeometricFinderMembers.cpp]
  // The information gets the tables of the grouping.
  bool CreateFoundRelationships(const Members& members, Type type, FoundRelationshipAuxInfo* info = nullptr,
                                Relationships* relationships = nullptr);
  // The groups that the members make, each for one relationship; none when the host has stopped it.
  std::optional<MemberGroups> FilterFoundRelationshipMembers(const Members& members, Type type,
                                                             FoundRelationshipAuxInfo& info);

  // Tangent contact of curves. [GeometricFinderTangency.cpp]
  std::vector<Vec> FindTangentPointBetweenCurveGeometries(const GeometryData& a, const GeometryData& b);
  // The contact must lie on the entities. Without one the first that is found counts.
  bool IsTangentContactValid(const GeometryData& a, const GeometryData& b, const Vec* contact = nullptr,
                             Vec* found = nullptr);
  // The contacts that count, or the first of the others. The flag tells that the geometries are tangent.
  bool CheckTangent(const GeometryData& a, const GeometryData& b, bool& areGeometriesTangent,
                    std::vector<Vec>* contacts = nullptr);

  // Tangent where they meet, and the edges that an edge meets. [GeometricFinderTangentAtEdge.cpp]
  bool CheckTangentAtEdge(const RefDefPair& a, const RefDefPair& b, std::vector<int>* tangentVertices = nullptr);
  std::optional<std::vector<int>> CollectConnectingEntitiesForTangentAtEdge(const RefDefPair& a, const RefDefPair& b);
  std::vector<int> EdgesAreConnected(int edge);  // all that are connected to it
  std::vector<int> CollectNeighbourEdgesAtVertex(int vertex);

  // Whether what ties a point leads into the set. The partner does not count. [GeometricFinderPoints.cpp]
  bool PointRelationshipsMeetSet(const RefDefPair& seed, int partner, const PairSet& pairs);

  // Symmetry. [GeometricFinderSymmetry.cpp]
  struct SymmetricMembersInfo {
    int first = 0;
    int second = 0;  // the same for a member that is its own image
    SymmetryPlaneDefPair plane;

    bool operator==(const SymmetricMembersInfo& other) const;  // in either order
  };
  // Members on different sides of a declared plane go into different groups. None when the host has stopped it.
  std::optional<MemberGroups> GroupFoundRelationshipMembersBySymmetry(const Members& members, Type type,
                                                                      FoundRelationshipAuxInfo& info,
                                                                      std::vector<SymmetricMembersInfo>& symmetries);
  std::vector<std::unique_ptr<FoundRelationship>> FindSymmetricRelationshipsBetweenFoundRelationships(
      const MemberGroups& groups, const Relationships& relationships, const FoundRelationshipAuxInfo& info);
  SymmetryChain* FindSymmetryChain(const RefDefPair& pair);  // the cache owns it
  // The first group are the seeds; a link tells which group is the image of which, by plane.
  struct SymmetricGroups {
    std::vector<Pairs> groups;
    std::map<RefDefPair, std::vector<std::pair<int, int>>, RefDefPairLessThan> links;
    Relationships relationships;
  };
  SymmetricGroups FindConnectedSymmetricGroups(const Pairs& seeds);
  bool IsRefDefPairGlobal(const RefDefPair& pair);  // placed, or of no body
  std::optional<std::pair<Vec, Vec>> ComputeBoxOfRefDefPairs(const Pairs& pairs);
  std::vector<int> ComputeSensesAboutSymmetryPlanes(const RefDefPair& seed, const Pairs& planes);

  // Offsets. [GeometricFinderOffsets.cpp]
  OffsetChain* GetFoundOffsetChain(int entity1, int entity2);  // may be null
  OffsetEntityGroup* GetOffsetEntityGroup(const RefDefPair& pair, const Findings* findings = nullptr);

  // The host's word on groups of members; true when it has changed them. [GeometricFinderCallback.cpp]
  bool ApplyFoundRelationshipsCallback(MemberGroups& groups, Type type, FoundRelationshipAuxInfo& info,
                                       const std::vector<SymmetricMembersInfo>& symmetries);

 private:
  friend class GeometricFinderTester;

  // Relationships that a kind of geometry can have, and those that are looked for.
  struct Levels {
    FindRelationshipTypes supported = kAllTypes;
    FindRelationshipTypes found;
  };
  void SetupLevels();
  void Exclude(int entity);
  void ExcludeWithBorder(int entity);

  struct Reachable;
  Pairs FindPossiblePartners(const RefDefPair& seed, const FindRelationshipTypes& types);
  const std::shared_ptr<Reachable>& GetReachableFrom(const QORBody& body);
  Pairs CollectPlacedRefDefPairs();
  std::vector<int> GetVirtualGeometriesOfBody(const QORBody& body);
  bool ShouldIgnore(int entity);
  bool IsBodyIgnored(const QORBody& body) const;
  bool IsOpenPartOfConstruction(int entity);
  bool IsUnusedFreeGeometry(int entity);
  bool IsFaceOfPresentEdit(int face, QOR::GeometricFindGeometryType type);

  bool CanApply(Type type, QOR::GeometricFindGeometryType geometry, const RefDefPair& pair);

  // Steps from pairs to classes. [GeometricFinderClasses.cpp]
  bool CanClassWait(const RefDefPair& pair, Type type) const;
  bool IsCompletedFor(const RefDefPair& pair, Type type, GeometrySubtype subtype,
                      const FoundRelationshipAuxInfo* info) const;
  Pairs SplitCompletedRefDefPairs(const Pairs& found, Type type, GeometrySubtype subtype, Relationships& relationships);
  bool ProcessIdenticalFoundData(const Pairs& found, Relationships& created);
  bool ProcessEquivalenceFoundData(const Pairs& found, Type type, DirectionKind kind, FoundRelationshipAuxInfo* info,
                                   Relationships& created);
  bool CollectFinerClasses(const Pairs& found, const std::vector<Type>& finerTypes,
                           std::map<Instance*, Relationships, TaggedEntityPtrLessThan>& classes);

  bool AreAllImagesSearched(const RefDefPair& pair);
  std::optional<Relationships> CompleteSeedAmong(const NearbyPairs& pairs, int index);
  std::optional<Relationships> CompleteAlone(const RefDefPair& pair);

  // Steps from findings to relationships between classes. [GeometricFinderRelations.cpp]
  struct ClassSides {
    Relationships seeds;
    Relationships targets;
  };
  bool ProcessLiesOnFindings(const RefDefPair& seed, Findings& findings, Type type);
  void CompleteAs(const RefDefPair& seed, const Findings& findings, Type type, Type classType, GeometrySubtype subtype);
  void AddParallelAxes(const Finding& parallel, Finding& plane);
  bool CollectClasses(const Pairs& seeds, const Pairs& targets, Type type, const FoundRelationshipAuxInfo* info,
                      ClassSides& classes);
  Relationships GetClassesOnCurve(Type type, Type classType, const RefDefPair& pair, const Relationships& found);
  bool CreateRelationshipsBetweenGroups(Type type, const ClassSides& classes, FoundRelationshipAuxInfo* info,
                                        Relationships& created);
  bool IsAnyCompleted(const FoundRelationship& relationship, Type type) const;

  // Steps of the grouping. [GeometricFinderMembers.cpp]
  bool CanStandAlone(Type type) const;
  MemberGroups SplitByFindLevels(const Members& members, Type type, FoundRelationshipAuxInfo& info);
  void FilterGroupsOfType(MemberGroups& groups, Type type, FoundRelationshipAuxInfo& info);
  std::optional<MemberGroups> SplitBySymmetryAndHost(MemberGroups groups, Type type, FoundRelationshipAuxInfo& info);
  void OrderSameDirectionMembersByPosition(MemberGroups& groups);
  void RecordRejectedRelationship(const Members& members, const MemberGroups& groups, Type type,
                                  const FoundRelationshipAuxInfo& info);

  bool RelateOffsetClasses(OffsetEntityGroup& group, const OffsetEntityPair& pair,
                           std::set<std::pair<int, int>>& relatedClasses);

  std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan> CollectGroupSymmetryPlanes(const Members& group) const;

  // Steps of following symmetries. [GeometricFinderSymmetryChains.cpp]
  bool IsSideWithoutTopology(const FoundRelationship& symmetry) const;
  Pairs CollectTargetRefDefPairsOfSeeds(const Pairs& seeds);

  // Steps of grouping by symmetry. [GeometricFinderSymmetryGroups.cpp]
  std::vector<int> GroupMembersBySenses(const Members& members, FoundRelationshipAuxInfo& info,
                                        const std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan>& usedPlanes);
  std::vector<SymmetricMembersInfo> GetSymmetricMembersInfo(const Members& members,
                                                            const FoundRelationshipAuxInfo& info) const;

  // Tests of all entities that are identical to a seed. [GeometricFinderEvidence.cpp]
  Pairs GetIdenticalClass(const RefDefPair& seed);
  const GeometryData* GetGeometryToSearch(const RefDefPair& pair, Type type);
  void AddSymmetricPairs(const Pairs& members, const Pairs& targets, FoundRelationshipAuxInfo& info);
  void AddPointsOnEdges(const Pairs& edges, const Pairs& points, FoundRelationshipAuxInfo& info);

  Interaction* interaction_ = nullptr;
  RelationshipFinder* relationshipFinder_ = nullptr;  // none for a temporary finder
  const GeometricFindOptions* options_ = nullptr;
  std::unique_ptr<GeometricFinderCache> cache_;
  std::unique_ptr<RelationQuery> relationQuery_;
  QOR::ResultType result_{};
  const bool isTemporary_;
  bool isPreConfigureFind_ = false;

  // The setup of the present find.
  std::optional<LevelOne> levelOne_;  // none before the first setup
  std::array<Levels, QOR::GeometricFindGeometryTypeMax> levels_;
  FindRelationshipTypes desiredTypes_;
  std::set<QOR::GeometricFindGeometryType> desiredGeometryTypes_;
  bool joinsClasses_ = false;  // looks, at whatever level, for what is made of classes
  QOR::SelfSymmetricBehaviourType selfSymmetricBehaviour_{};
  const bool excludesEditedPatterns_;

  // Answers of the kernel, each asked for once.
  std::unordered_map<int, QORBody> bodyOfEntity_;
  struct BodyEntities;
  std::map<QORBody, BodyEntities> bodyEntities_;
  // By the kinds of geometry that a setup looks at: a find goes back and forth between a few.
  struct Scope;
  std::map<std::set<QOR::GeometricFindGeometryType>, Scope> scopes_;
  Scope* scope_;  // the present one

  std::unique_ptr<CoplaxisFinder> coplaxisFinder_;
  std::unique_ptr<SymmetryFinder> symmetryFinder_;
  std::unique_ptr<TangentAtEdgeFinder> tangentAtEdgeFinder_;
  std::unique_ptr<OffsetFinder> offsetFinder_;
  std::unique_ptr<LiesOnFinder> liesOnFinder_;
};

}  // namespace VOVERAD019
