#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/SharedList.h"
#include "solver/dimsys/DimSysRecords.h"

namespace VOVERAD019 {

class FoundRelationData;
class FoundRelationDataArray;
class Interaction;
class Relation;
class RelationFinderInfo;
class RelationFinderInputData;
class SnapshotXMLIO;
class VirtualVertex;
struct BlendSearch;
struct DimSysEntityPointerPair;
struct PivotVertexData;
struct RelatedReferenceCollector;

// Finds relations that hold in the model, and remembers what its runs found and made. The interaction owns the objects;
// every change of the records is reported as a change of the interaction, whose undo copy holds a copy of the finder.
class RelationFinder {
 public:
  // With the level of the find, from 1.
  using FoundRelations = SharedOrder<std::pair<Relation*, int>, TaggedEntityPtrLessThan, KeyOfEntry>;

  RelationFinder();
  ~RelationFinder();
  RelationFinder(const RelationFinder&);
  RelationFinder& operator=(const RelationFinder&);

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }

  void AddCreatedRelation(Relation* relation);
  void AddFoundRelation(Relation* relation, int level);
  const FoundRelations& GetFoundRelations() const { return foundRelations_; }
  int GetFoundRelationLevel(Relation* relation, QOR::ResultType* result) const;
  bool IsFoundRelation(const Relation* relation) const;
  bool IsCreatedRelation(const Relation* relation) const;
  bool IsCreatedVirtualVertex(const VirtualVertex* vertex) const;
  bool IsFoundVirtualVertex(const VirtualVertex* vertex) const;
  void ForgetRelation(Relation* relation);
  void ForgetVirtualVertex(VirtualVertex* vertex);
  void ClearFoundRelations();
  void ClearFoundVirtualVertices();
  void Clear(bool destroyCreated);

  // Relations that are there already count as found. [RelationFinder.cpp]
  void QORFindRelations();  // those that join the selection to others

  // Finds from these entities to those, without them from the selection to all bodies around it, and on from what it
  // reaches. [RelationFinderSearch.cpp]
  QOR::ResultType FindGeometricRelations(const RelationFinderInputData& vary,
                                         const RelationFinderInputData& environment);

  // What is looked for in one go, of that for which the options reach the level. What is tied by its place to others,
  // which have told what is near them, tells what it runs into smoothly at any level, and all else from the second on.
  // A carrier also takes along what lies about its axis: all that has this not from its radius, as a blend.
  enum class Search {
    All,
    WithoutTangentAtEdge,
    OfTied,
    OfCarriers,
    Tangent,
    SeedExpansion,
    TangentAtEdge,
    BlendCheck
  };

  // Finds for a configure. They start from the seeds, at one level, and add to the relations. [RelationFinderSeeds.cpp]
  using Pairs = std::vector<RefDefPair>;
  QOR::ResultType ExpandSeeds(int level, const Pairs& seeds, RelationFinderInfo& info,
                              std::vector<Relation*>& relations);
  // The deferred faces are those that the configure has to fix, each once.
  QOR::ResultType FindRelationsForSeeds(int level, Search search, const Pairs& seeds, RelationFinderInfo& info,
                                        std::vector<Relation*>& relations, std::vector<int>& deferredFaces);
  // As one find for each of the seeds, which are seen in no instance.
  QOR::ResultType FindRelationsForEachSeed(int level, const Pairs& seeds, RelationFinderInfo& info,
                                           std::vector<Relation*>& relations, std::vector<int>& deferredFaces);
  QOR::ResultType FindEquivalentRelationsForSeeds(int level, const Pairs& seeds, RelationFinderInfo& info,
                                                  std::vector<Relation*>& relations);

  // Whether a proposal counts, and why it is asked. [RelationFinderFilter.cpp]
  enum class FilterMode {
    Level,       // one end is reached from the other
    Within,      // both ends are known, and not both fixed
    BlendCheck,  // whether a blend would be related to anything but blends
  };
  struct FilterAides {
    FoundRelationDataArray* symmetric = nullptr;     // knows the ends that a symmetry joins
    RelatedReferenceCollector* collector = nullptr;  // gets the ends of what counts
    BlendSearch* blends = nullptr;                   // knows what blends are related to
  };
  enum class Verdict { Wanted, Unwanted, HeldByFeature };  // the last: its far end is not to be reached at all
  Verdict FilterFoundRelation(FoundRelationData& relation, RelationFinderInfo& info, FilterMode mode,
                              const FilterAides& aides);
  static bool IsGeneralSurfaceFace(int entity);  // a face of no surface that the edit of blends knows

  int TestQORFindRelations();

  bool Compare(const RelationFinder* other, int mode) const;
  bool DoIO(SnapshotXMLIO& io);

 private:
  friend class RelationFinderTester;

  // What one search looks for.
  struct SearchOptions {
    struct Option {
      QOR::FindRelationType type;
      QOR::FindGeometryType from;
      QOR::FindGeometryType to;
      bool isWanted;
    };
    std::vector<Option> options;  // all that the constraint library knows
    bool isAnythingWanted = false;
    bool isSymmetryWanted = false;  // needs the planes that the host's options name
    bool isCoplaxisWanted = false;  // needs their references
  };
  SearchOptions SetupFindOptions(Search search, int level) const;
  bool IsAnythingWanted(int level) const;
  bool AreEdgesWanted(int level) const;

  // One search. False when it fails. What others have looked for before has no part in it.
  struct SearchInput {
    std::vector<DimSysEntityPointerPair> from;
    const RelationFinderInputData& environment;
    const RelationFinderInputData& visited;
    bool isWithin;         // between those that it starts from, not from them to others
    bool isApart = false;  // no relation of two entities that are seen in one instance
  };
  bool SearchLibrary(const SearchOptions& options, const SearchInput& input, const RelationFinderInfo& info,
                     JXMFoundRelationships& found) const;
  bool FindRigidBodyRelations(const SearchOptions& options, RelationFinderInfo& info, FoundRelationDataArray& found);
  std::vector<DimSysEntityPointerPair> FindLeadingFaces(RelationFinderInfo& info) const;
  bool FindRigidBodyTangentRelations(const SearchOptions& options, RelationFinderInfo& info,
                                     FoundRelationDataArray& found);
  bool RunRigidBodyFind(const SearchOptions& options, const SearchInput& input, const RelationFinderInfo& info,
                        FoundRelationDataArray& found) const;
  // For each of what is varied, by its entity, as if it was varied alone. Nothing when the search fails.
  using RelationshipsOf = std::map<int, std::vector<JXMFoundRelationship>>;
  std::optional<RelationshipsOf> SearchForEach(const SearchOptions& options, const RelationFinderInputData& vary,
                                               const RelationFinderInputData& environment,
                                               const RelationFinderInputData& visited, const RelationFinderInfo& info,
                                               bool isAmongThem = true);
  void AddValid(const JXMFoundRelationship& relationship, int level, FoundRelationDataArray& found) const;
  void SetInputEnvironmentTypes(const SearchOptions& options, RelationFinderInputData& a,
                                RelationFinderInputData& b) const;
  bool IsValidReferenceCombination(const FoundRelationData& relation) const;

  // One level, and what has been found in it.
  QOR::ResultType FindRelationsAtLevel(Search search, RelationFinderInfo& info);
  QOR::ResultType JudgeLevel(FoundRelationDataArray& found, RelationFinderInfo& info);
  QOR::ResultType FindTangentRelationsOfReached(RelationFinderInfo& info, FoundRelationDataArray& found);
  QOR::ResultType ProcessFoundRelations(RelationFinderInfo& info, FoundRelationDataArray& found, bool collect);
  QOR::ResultType ProcessTangentFoundRelations(RelationFinderInfo& info, FoundRelationDataArray& found, int fromIndex);

  // Steps of a find from seeds. [RelationFinderSeeds.cpp]
  Pairs SelectAskedAbout(int level, const Pairs& seeds) const;
  void StartFromSeeds(int level, const Pairs& seeds, RelationFinderInfo& info, Search search = Search::All) const;
  QOR::ResultType FindPartnersOfSeeds(RelationFinderInfo& info);
  static void TakeDeferredFaces(RelationFinderInfo& info, std::vector<int>& deferredFaces);
  QOR::ResultType FindRelationsForEachOf(const Pairs& seedsOfPart, RelationFinderInfo& info,
                                         std::vector<int>& deferredFaces);
  QOR::ResultType FindRelationsToPartners(RelationFinderInfo& info);
  QOR::ResultType FindTangentRelationsWithin(RelationFinderInfo& info, FoundRelationDataArray& found);

  // Blends are not reached for their own sake. [RelationFinderFilter.cpp, RelationFinderBlends.cpp]
  bool IsBlendRelationToSkip(const FoundRelationData& relation, RelationFinderInfo& info, BlendSearch& search);
  void FindRelationsOfBlend(int face, RelationFinderInfo& info, BlendSearch& search, FoundRelationDataArray& found);
  void SearchAround(int face, const SearchOptions& options, RelationFinderInfo& info, BlendSearch& search);
  void AnnounceBlend(const FoundRelationData& relation, BlendSearch& search) const;
  std::optional<double> GetBlendRadius(int face, BlendSearch& search) const;
  const RelationFinderInputData& GetSurroundingsOfBlends(double radius, const RelationFinderInputData& environment,
                                                         BlendSearch& search) const;
  bool HasWantedNonBlendRelation(FoundRelationDataArray& found, double blendRadius, RelationFinderInfo& info);

  // Where a face runs on smoothly beyond the one that follows, something has to hold it. [RelationFinderTangency.cpp]
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  struct TangentFaces {
    int face = 0;
    int next = 0;  // follows the face
  };
  QOR::ResultType FindTangentAtEdgeRelations(RelationFinderInfo& info, FoundRelationDataArray& found);
  std::vector<int> GetPieces(int face) const;  // a round face in halves leads on from the one to the other
  void SearchBeyond(const std::vector<FoundRelationData>& tangencies, RelationFinderInfo& info);
  bool CanRunOn(const FoundRelationData& tangency, RelationFinderInfo& info) const;
  QOR::ResultType FindTangentAtEdgeBetween(TangentFaces faces, FoundRelationDataArray& found, const PairSet& fixed,
                                           RelationFinderInfo& info);
  bool FindCandidatesBeyond(TangentFaces& faces, FoundRelationDataArray& found, const PairSet& fixed,
                            RelationFinderInfo& info, FoundRelationDataArray& candidates);
  bool SelectCandidates(const TangentFaces& faces, RelationFinderInfo& info, FoundRelationDataArray& candidates);
  bool IsHeldBeyond(const TangentFaces& faces, int beyond) const;
  void FixEntity(int entity, FoundRelationDataArray& found, RelationFinderInfo& info);
  QOR::ResultType FixPivotVertex(const TangentFaces& faces, FoundRelationDataArray& found, RelationFinderInfo& info);
  int FindOrMakeVertex(const PivotVertexData& pivot, QOR::ResultType& result);
  bool IsOrthoLockedPlane(int face) const;

  void NotifyModified();
  bool DoIOFoundRelations(SnapshotXMLIO& io);

  Interaction* interaction_ = nullptr;
  SharedOrder<Relation*, TaggedEntityPtrLessThan> createdRelations_;
  SharedOrder<VirtualVertex*, TaggedEntityPtrLessThan> createdVertices_;
  SharedOrder<VirtualVertex*, TaggedEntityPtrLessThan> foundVertices_;  // also those that were there before
  FoundRelations foundRelations_;
};

}  // namespace VOVERAD019
