// What stands for what while profiles have faces.

#include "update/drawings/ProfileSweepManager.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Profile.h"
#include "update/solved/EntityChangesForUpdate.h"

namespace VOVERAD019 {
namespace {

// Zero stands for no entity, here and in what is built on it.
int Find(const std::map<int, int>& map, int entity) {
  const auto found = map.find(entity);
  return found == map.end() ? 0 : found->second;
}

// Leaves the entity as it was when the map does not know it, so that callers can try one map after
// another on the same variable.
bool Replace(const std::map<int, int>& map, int& entity) {
  const int found = Find(map, entity);
  if (found) entity = found;
  return found != 0;
}

}  // namespace

ProfileSweepManager::ProfileSweepManager(Interaction& interaction)
    : interaction_(interaction), kernel_(BaseOf(interaction).GetBXUtils()) {}

ProfileSweepManager::~ProfileSweepManager() = default;

// While nothing is swept this is an empty mapping, so the lookups below find nothing and need no
// test of their own. It is static because a reference to it is handed out. areSwept_ may be set
// only while sweep_ is there, which is not tested here.
const ProfileMappingData& ProfileSweepManager::GetProfileMappingData() const {
  static const ProfileMappingData none;
  return areSwept_ ? sweep_->mapping : none;
}

bool ProfileSweepManager::MapToSweptFaceIfEntityIsProfileEdge(int& entity) const {
  return Replace(GetProfileMappingData().faceOfEdge, entity);
}

bool ProfileSweepManager::MapToProfileEdgeIfEntityIsSweptFace(int& entity) const {
  return Replace(GetProfileMappingData().edgeOfFace, entity);
}

bool ProfileSweepManager::MapToProfileVertexIfEntityIsSweptEdge(int& entity) const {
  return Replace(GetProfileMappingData().vertexOfSweptEdge, entity);
}

bool ProfileSweepManager::MapToProfileEdgesIfEntitiesAreSweptFaces(std::vector<int>& entities) const {
  bool isAnyMapped = false;
  for (int& entity : entities) isAnyMapped |= MapToProfileEdgeIfEntityIsSweptFace(entity);
  return isAnyMapped;
}

// The entity is a copy, so the caller's own stays as it is; the vertex is written only on success.
bool ProfileSweepManager::EntityIsProfileSweptEdge(int entity, int* vertex) const {
  if (!MapToProfileVertexIfEntityIsSweptEdge(entity)) return false;
  if (vertex) *vertex = entity;
  return true;
}

bool ProfileSweepManager::EntityIsProfileSweptFaceOrEdge(int entity) const {
  // When the first test fails it has not altered the entity, and the second still sees the one
  // that was asked for.
  return MapToProfileEdgeIfEntityIsSweptFace(entity) || EntityIsProfileSweptEdge(entity);
}

bool ProfileSweepManager::CheckPMarks() const {
  // Looks at sweep_ and not at areSwept_, so marks count as long as they are held. Without a sweep
  // there is nothing to fail.
  return !sweep_ || std::ranges::all_of(sweep_->marks, [this](int mark) { return kernel_.PmarkIs(mark); });
}

bool ProfileSweepManager::MapToSweptEdgeIfEntityIsProfileVertex(int& entity) const {
  return Replace(GetProfileMappingData().sweptEdgeOfVertex, entity);
}

bool ProfileSweepManager::GetSweptEntityIfProfileEntity(int entity, int& swept) const {
  swept = entity;
  // Without faces a profile entity has no counterpart and the answer is false, though swept then
  // holds the entity itself. Other entities stand for themselves.
  if (GetProfileMappingData().IsEmpty()) return !BaseOf(interaction_).IsProfileEntity(entity);
  if (!MapToSweptFaceIfEntityIsProfileEdge(swept)) MapToSweptEdgeIfEntityIsProfileVertex(swept);
  return true;
}

int ProfileSweepManager::GetOppositeEdge(int profileEdge) const {
  return Find(GetProfileMappingData().oppositeEdges, profileEdge);
}

// Changes.

void ProfileSweepManager::DuplicateChangesOfSweptPairs(EntityChangesForUpdate& changes) const {
  const ProfileMappingData& mapping = GetProfileMappingData();
  InteractionBase& interaction = BaseOf(interaction_);
  for (const auto& swept : mapping.sweptBodies) {
    for (const auto& [first, second] : swept.separated) {
      // The two vertices may stand in different bodies since they were separated, so each is
      // looked up in its own.
      const QORBody firstBody = interaction.EntityGetParentBody(first),
                    secondBody = interaction.EntityGetParentBody(second);
      // Made anew for each pair, lest the change of one be handed to the next.
      GeometryChangeForUpdate change;
      // If both have a change, that of the first one wins and overwrites the other.
      if (changes.EntityHasAChange(firstBody, first, &change)) {
        changes.AddOrUpdateEntityChange(secondBody, second, change);
      } else if (changes.EntityHasAChange(secondBody, second, &change)) {
        changes.AddOrUpdateEntityChange(firstBody, first, change);
      } else if (mapping.sweptEdgeOfVertex.contains(first) != mapping.sweptEdgeOfVertex.contains(second)) {
        // The swept one stays with the other.
        const bool isFirst = mapping.sweptEdgeOfVertex.contains(first);
        // Reached when neither vertex has a change and just one has a swept edge: that one gets an
        // entry all the same.
        changes.AddOrUpdateEntityChange(isFirst ? firstBody : secondBody, isFirst ? first : second, change);
      }
    }
  }
}

// DuplicateChangesOfSweptPairs looks changes up by vertex, so it has to run before this:
// afterwards the change of a swept vertex stands under its edge.
void ProfileSweepManager::MapToSweptEntities(EntityChangesForUpdate& changes) const {
  if (GetProfileMappingData().IsEmpty()) return;
  // Bodies and changes are both copied, as entries are removed and added inside the loops. The
  // change also has to outlive the removal of its entry.
  for (const QORBody& body : std::set<QORBody>(changes.GetBodies())) {
    for (const auto& [entity, change] : EntityChangesForUpdate::Changes(*changes.GetBodyChanges(body))) {
      int swept = entity;
      if (!MapToSweptFaceIfEntityIsProfileEdge(swept) && !MapToSweptEdgeIfEntityIsProfileVertex(swept)) continue;
      changes.RemoveEntityChange(body, entity);
      changes.AddOrUpdateEntityChange(body, swept, change);
    }
  }
}

// News for the host.

void ProfileSweepManager::ProcessTrackingDataEntitiesForProfileEdit(std::vector<int>& created,
                                                                    std::vector<int>& modified,
                                                                    std::vector<int>& deleted, bool withVertices) {
  if (GetProfileMappingData().IsEmpty()) return;
  for (std::vector<int>* const entities : {&created, &modified, &deleted}) {
    // Counted for each list by itself. A face and its edge in one list both become the edge, which
    // is then told once.
    std::set<int> told;
    std::vector<int> news;
    for (const int entity : *entities) {
      const int known = GetProfileEntity(entity, withVertices);
      if (known && told.insert(known).second) news.push_back(known);
    }
    *entities = std::move(news);
  }
  // Must come after the mapping: until then the list names swept faces that are gone, and not the
  // edges that live on.
  EraseLiving(deleted);
}

// Only what was swept from them has gone.
void ProfileSweepManager::EraseLiving(std::vector<int>& deleted) const {
  std::erase_if(deleted, [this](int entity) { return kernel_.EntityIsValid(entity); });
}

// The entity that the host knows for this one, or zero if it should not hear of it. The recorded
// maps come first, as they need nothing from the kernel.
int ProfileSweepManager::GetProfileEntity(int entity, bool withVertices) const {
  const ProfileMappingData& mapping = GetProfileMappingData();
  if (mapping.profileEntityOfFarEnd.contains(entity)) return 0;
  if (const int edge = Find(mapping.edgeOfFace, entity)) return edge;
  if (const int vertex = Find(mapping.vertexOfSweptEdge, entity)) return withVertices ? vertex : 0;
  Profile* profile = nullptr;
  if (!BaseOf(interaction_).IsProfileEntity(entity, &profile)) return entity;
  // A face that the maps do not know can still lead to an edge through its profile.
  if (kernel_.EntityIsFace(entity)) return FindProfileEdge(entity);
  const std::vector<int> edges =
      kernel_.EntityIsVertex(entity) ? kernel_.VertexGetOrientedEdges(entity) : std::vector{entity};
  // An edge must belong to the wire itself; for a vertex it is enough that one of its edges does.
  return std::ranges::any_of(edges, [profile](int edge) { return profile->IsWireBodyEdge(edge); }) ? entity : 0;
}

// Also of a face that the change has made.
int ProfileSweepManager::FindProfileEdge(int sweptFace) const {
  // The recorded pairs are tried before the profile is asked to search.
  if (const int edge = Find(GetProfileMappingData().edgeOfFace, sweptFace)) return edge;
  Profile* profile = nullptr;
  return BaseOf(interaction_).IsProfileEntity(sweptFace, &profile) ? profile->FindWireBodyEdgeForSweptFace(sweptFace)
                                                                   : 0;
}

bool ProfileSweepManager::ProcessTrackingDataEntitiesForProfileEdit(TrackRecord& record) {
  if (GetProfileMappingData().IsEmpty()) return true;
  // Tells a record that came without inputs, which may pass, from one that has lost them all on
  // the way.
  const bool hadInputs = !record.inputs.empty();
  for (int& entity : record.inputs) entity = GetProfileEntity(entity, true);
  std::erase(record.inputs, 0);
  // An edge whose face was deleted is not deleted itself. This can empty the list, so the test
  // comes after it.
  if (record.type == KYM::Track::Deleted) EraseLiving(record.inputs);
  if (hadInputs && record.inputs.empty()) return false;
  for (int& entity : record.outputs) {
    if (!BaseOf(interaction_).IsProfileEntity(entity)) continue;
    // An edge or vertex of a profile among the outputs turns the whole record down. Inputs and
    // earlier outputs may have been rewritten by then, so after false the record is not to be
    // used.
    if (!kernel_.EntityIsFace(entity)) return false;
    const int edge = FindProfileEdge(entity);
    // Where no living edge is found, the face itself remains as the output.
    if (edge && kernel_.EntityIsValid(edge)) entity = edge;
  }
  return true;
}

bool ProfileSweepManager::VertexPositionIsAmbiguousAfterEdgeTransform(
    int vertex, const std::map<int, GeometryChangeForUpdate>& changes) const {
  std::vector<int> edges = kernel_.VertexGetOrientedEdges(vertex);
  std::erase_if(edges, [this](int edge) { return !BaseOf(interaction_).EntityIsProfileEdge(edge); });
  // The question arises only where exactly two profile edges meet.
  if (edges.size() != 2) return false;
  GeometryDefinition curves[2];
  EntityClass kinds[2];
  for (int i = 0; i < 2; ++i) {
    int face = edges[i];
    // Changes may stand under the swept face; without one the edge itself remains the key.
    MapToSweptFaceIfEntityIsProfileEdge(face);
    const auto change = changes.find(face);
    const bool isMoved = change != changes.end() && change->second.GetChange() & GeometryChangeForUpdate::Moved;
    const Xform moved = isMoved ? Xform(change->second.GetTransform()) : Xform();
    // The definition is read with the move applied, so what follows compares the curves where they
    // will be.
    kinds[i] = kernel_.EntityGetGeometryDefinition(edges[i], curves[i], &moved);
    // A B-curve may meet the other edge in several places, so this is not worked out.
    if (kinds[i] == EntityClass::Bcurve) return true;
    if (change != changes.end() && change->second.GetChange() & GeometryChangeForUpdate::RadiusChanged) {
      // The change holds the difference of the radii, not the new radius.
      curves[i].radius += change->second.GetRadius();
    }
  }
  // Puts a lone line second. If the first is still a line after this, both are.
  if (kinds[0] == EntityClass::Line) std::swap(kinds[0], kinds[1]), std::swap(curves[0], curves[1]);
  const auto& [first, second] = curves;
  if (kinds[0] == EntityClass::Line) {
    // Lines that lie on each other share every point, so they do not fix the vertex.
    return AreDirsParallel(first.axis, second.axis) && IsPointOnLine(first.position, second.position, second.axis);
  }
  if (kinds[1] == EntityClass::Line) {
    // A line that touches the circle has one place on it. With radius 5 that is at distance 5 from
    // the centre; at distance 3 there are two crossings.
    return !IsEqualLinear(DistancePointToLine(first.position, second.position, second.axis), first.radius);
  }
  // Circles touch when their centres are as far apart as the sum or the difference of the radii.
  // With 5 and 3 that is 8 or 2; at 4 they cross twice and the vertex could be at either place.
  const double distance = (first.position - second.position).Length();
  return !IsEqualLinear(distance, std::abs(first.radius - second.radius)) &&
         !IsEqualLinear(distance, first.radius + second.radius);
}

}  // namespace VOVERAD019
