#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "geometry/Dir.h"
#include "host/Names.h"
#include "update/StepOutcome.h"
#include "update/drawings/ProfileMappingData.h"

namespace VOVERAD019 {

class BXUtils;
class EntityChangesForUpdate;
class GeometryChangeForUpdate;
class Interaction;
class Solver;
struct TrackRecord;

// Gives the wires of profiles a height for an update, so that faces can be changed in the place of their edges. An
// update manager has none before it meets a profile.
class ProfileSweepManager {
 public:
  explicit ProfileSweepManager(Interaction& interaction);
  ~ProfileSweepManager();
  ProfileSweepManager(const ProfileSweepManager&) = delete;
  ProfileSweepManager& operator=(const ProfileSweepManager&) = delete;

  // Before and after the change of the model. The edges are those that the solve has changed. An update that sweeps the
  // same edges again goes to where the last one had them, unless it must not. [ProfileSweepManagerSweeps.cpp,
  // ProfileSweepManager.cpp]
  StepOutcome PrepareProfilesForUpdate(const std::set<int>& changedEdges, bool isSweptAnew, Solver& solver);
  bool RevertSweptProfiles();  // true when all are wires again
  // Vertices where edges are to come off, as the last configure says, with these edges.
  using SplittingVertices = std::map<int, std::set<int>>;
  void SetSplittingVertices(const SplittingVertices& vertices) { splittingVertices_ = vertices; }
  bool IsLeftByEdges(int vertex) const;                              // it stays with the others there
  bool IsEmpty() const { return !sweep_ || sweep_->marks.empty(); }  // false while there is a swept state to go back to
  const ProfileMappingData& GetProfileMappingData() const;           // empty while all are wires

  // What stands for what. Any other entity is left as it is, and gives false.
  bool MapToSweptFaceIfEntityIsProfileEdge(int& entity) const;
  bool MapToProfileEdgeIfEntityIsSweptFace(int& entity) const;
  bool MapToProfileVertexIfEntityIsSweptEdge(int& entity) const;
  bool MapToSweptEdgeIfEntityIsProfileVertex(int& entity) const;
  // What stands for the entity in an update: itself, unless it belongs to a profile. False when nothing does.
  bool GetSweptEntityIfProfileEntity(int entity, int& swept) const;
  bool MapToProfileEdgesIfEntitiesAreSweptFaces(std::vector<int>& entities) const;  // true when any was one
  bool EntityIsProfileSweptEdge(int entity, int* vertex = nullptr) const;
  bool EntityIsProfileSweptFaceOrEdge(int entity) const;
  // Whether two edges of a drawing no longer fix their common vertex once they are changed: they lie on each other, or
  // run smoothly into each other no more.
  bool VertexPositionIsAmbiguousAfterEdgeTransform(int vertex,
                                                   const std::map<int, GeometryChangeForUpdate>& changes) const;
  bool CheckPMarks() const;                    // whether the kernel still has the swept state
  int GetOppositeEdge(int profileEdge) const;  // at the far end of the swept face, 0 for none

  // Changes of profile edges and vertices.
  void DuplicateChangesOfSweptPairs(EntityChangesForUpdate& changes) const;  // what was one vertex moves as one
  void MapToSweptEntities(EntityChangesForUpdate& changes) const;

  // What the host is told of swept faces becomes news of their edges, or none.
  void ProcessTrackingDataEntitiesForProfileEdit(std::vector<int>& created, std::vector<int>& modified,
                                                 std::vector<int>& deleted, bool withVertices);
  bool ProcessTrackingDataEntitiesForProfileEdit(TrackRecord& record);  // false: it is no news

 private:
  friend class ProfileSweepManagerTester;

  // How a round edge ran before it was swept.
  struct Orientation {
    Dir axis;
    int sense = 1;
  };
  // One sweep, and the way back to it.
  struct Sweep {
    Sweep(Interaction& interaction, const std::set<int>& changedEdges);
    ~Sweep();
    Sweep(const Sweep&) = delete;
    Sweep& operator=(const Sweep&) = delete;

    Interaction& interaction;
    const std::set<int> changedEdges;  // that it was asked for
    ProfileMappingData mapping;
    std::map<int, Orientation> roundEdges;
    std::set<int> unmergeableVertices;
    std::vector<int> marks;  // of the kernel's partitions, just after it
  };

  // Steps before the change.
  bool CanGoToSweptState(const std::set<int>& changedEdges) const;
  bool GoToSweptState();
  StepOutcome SweepAnew(const std::set<int>& changedEdges, Solver& solver);
  void RecordShape(const std::vector<int>& edges);
  bool SweepWirebodyEdges(const QORBody& body, const std::vector<int>& edges);
  bool SplitWireBodyAtNonManifoldVertices(const QORBody& body, std::vector<std::pair<int, int>>& separated);
  bool IsDragged(int vertex) const;
  using SeparatedVertices = std::vector<std::pair<int, int>>;
  bool SplitWhereEdgesComeOff(const std::set<int>& changedEdges, std::map<QORBody, SeparatedVertices>& detached);
  void RecordSweep(const std::vector<std::pair<int, int>>& facesOfEdges);
  bool MarkSweptState();

  // Steps after it.
  bool Revert(const ProfileMappingData::SweptBody& body);
  bool RejoinVertices(const ProfileMappingData::SweptBody& body);
  bool RestoreOrientations();

  int GetProfileEntity(int entity, bool withVertices) const;  // 0 for one that only the sweep has made
  void EraseLiving(std::vector<int>& deleted) const;
  int FindProfileEdge(int sweptFace) const;

  Interaction& interaction_;
  BXUtils& kernel_;
  SplittingVertices splittingVertices_;
  std::unique_ptr<Sweep> sweep_;  // the last one
  bool areSwept_ = false;         // now
};

}  // namespace VOVERAD019
