#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class EntityChangesForUpdate;
class Interaction;
class ProfileMappingData;
struct TrackRecord;

// Gives the wires of profiles a height for an update, so that faces can be changed in the place of their edges. An
// update manager has none before it meets a profile.
class ProfileSweepManager {
 public:
  explicit ProfileSweepManager(Interaction& interaction);
  ~ProfileSweepManager();

  bool RevertSweptProfiles();  // true when all are wires again
  void Clear();
  const ProfileMappingData& GetProfileMappingData() const;
  bool MapToSweptFaceIfEntityIsProfileEdge(int& entity) const;
  bool MapToProfileEdgeIfEntityIsSweptFace(int& entity) const;
  bool MapToProfileVertexIfEntityIsSweptEdge(int& entity) const;
  bool MapToSweptEdgeIfEntityIsProfileVertex(int& entity) const;
  // What stands for the entity in an update: itself, unless it belongs to a profile. False when nothing does.
  bool GetSweptEntityIfProfileEntity(int entity, int& swept) const;
  void MapToSweptEntities(EntityChangesForUpdate& changes) const;  // in the place of profile edges and vertices
  int GetOppositeEdge(int profileEdge) const;                      // at the far end of the swept face, 0 for none
  int GetBodyOfSweptFace(int face) const;                          // that stands for it in the solver, 0 for none
  // What the host is told of swept faces becomes news of their edges, or none.
  void ProcessTrackingDataEntitiesForProfileEdit(std::vector<int>& created, std::vector<int>& modified,
                                                 std::vector<int>& deleted, bool withVertices);
  bool ProcessTrackingDataEntitiesForProfileEdit(TrackRecord& record);  // false: it is no news
};

}  // namespace VOVERAD019
