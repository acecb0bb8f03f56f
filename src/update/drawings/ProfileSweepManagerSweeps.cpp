// From wires to sheets, and back.

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/CurveTies.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/Profile.h"
#include "update/drawings/EdgesToSweep.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/tracking/TrackingData.h"

namespace VOVERAD019 {
namespace {

constexpr double kSweepHeight = 0.1;

// Into the first. Each join goes through all of the body that it adds to: so neighbours are joined first, and then what
// has come of them.
bool JoinIntoFirst(const QORBody& first, std::vector<QORBody> bodies) {
  // The first body may already be in the list. Taking it out and putting it in front keeps it from
  // being joined to itself, and makes it the one that remains.
  std::erase(bodies, first);
  bodies.insert(bodies.begin(), first);
  // With five bodies, step 1 joins 1 into 0 and 3 into 2, step 2 joins 2 into 0, and step 4 joins
  // 4 into 0. An empty list leaves the first as it is and counts as success.
  for (std::size_t step = 1; step < bodies.size(); step *= 2) {
    for (std::size_t i = 0; i + step < bodies.size(); i += 2 * step) {
      if (!QORBody::CombineBodiesIntoFirstRegion(bodies[i], bodies[i + step])) return false;
    }
  }
  return true;
}

}  // namespace

ProfileSweepManager::Sweep::Sweep(Interaction& interaction, const std::set<int>& changedEdges)
    : interaction(interaction), changedEdges(changedEdges) {}

// Runs when SweepAnew puts another sweep in its place, or when the manager goes. A new sweep
// enters its edges in sweptProfileEdges only later, in MarkSweptState, so the clearing here does
// not take those out.
ProfileSweepManager::Sweep::~Sweep() {
  AnswerScope::TidyUp([this] { interaction.GetBXUtils().PmarksDelete(marks); });
  interaction.GetUnitAccessData().sweptProfileEdges.clear();
}

// Before the change.

StepOutcome ProfileSweepManager::PrepareProfilesForUpdate(const std::set<int>& changedEdges, bool isSweptAnew,
                                                          Solver& solver) {
  const Refusal noMark{"kernel", "the faces of the edges cannot be kept between steps"};
  if (interaction_.GetProfiles().empty()) return {};
  if (!isSweptAnew && CanGoToSweptState(changedEdges)) return GoToSweptState() ? StepOutcome() : noMark;
  if (const StepOutcome outcome = SweepAnew(changedEdges, solver)) return outcome;
  // A sweep that had to be made anew gets no marks. IsEmpty then stays true, so the next update
  // sweeps again instead of going back to this one.
  return isSweptAnew || MarkSweptState() ? StepOutcome() : noMark;
}

// The last sweep serves if it was asked for at least these edges: one for 3, 5 and 8 will do for 3
// and 8, but not for 3 and 9. IsEmpty comes first because there may be no sweep to look into.
bool ProfileSweepManager::CanGoToSweptState(const std::set<int>& changedEdges) const {
  return !IsEmpty() && std::ranges::includes(sweep_->changedEdges, changedEdges) &&
         std::ranges::all_of(sweep_->marks, [this](int mark) { return kernel_.PmarkIs(mark); });
}

// Nothing is recorded again: the mapping, the round edges and the vertices are still those of the
// sweep that set the marks. One mark that cannot be reached makes areSwept_ false.
bool ProfileSweepManager::GoToSweptState() {
  areSwept_ = std::ranges::all_of(sweep_->marks, [this](int mark) { return kernel_.PmarkGoto(mark); });
  return areSwept_;
}

bool ProfileSweepManager::MarkSweptState() {
  // Several bodies can lie in one partition, and the set sees to it that it is marked once.
  std::set<int> partitions;
  for (const auto& body : sweep_->mapping.sweptBodies) partitions.insert(body.swept.GetPartition());
  for (const int partition : partitions) {
    const int mark = kernel_.PartitionMakePmark(partition);
    if (!mark) return false;
    sweep_->marks.push_back(mark);
  }
  for (const auto& [edge, face] : sweep_->mapping.faceOfEdge)
    interaction_.GetUnitAccessData().sweptProfileEdges.push_back(edge);
  return true;
}

StepOutcome ProfileSweepManager::SweepAnew(const std::set<int>& changedEdges, Solver& solver) {
  // Replacing the last sweep deletes its marks, so there is no going back to it even if a step
  // below refuses.
  sweep_ = std::make_unique<Sweep>(interaction_, changedEdges);
  areSwept_ = true;
  const bool isDetaching = interaction_.GetOperationDetachMode() == QOR::OperationDetachModeOn;
  if (isDetaching && !interaction_.GetAllowSelfIntersectingProfileBodies()) {
    return {{"drawing", "edges come off only where a drawing may cross itself"}, QOR::ResultTypeNotAllowed};
  }
  std::map<QORBody, SeparatedVertices> detached;
  std::set<int> leaving = changedEdges;  // also those whose line stays while an end is dragged along it
  // Suppose the solve has changed edge 4, and edge 7 is to come off at a dragged vertex: leaving
  // becomes 4 and 7, so SplitWhereEdgesComeOff sees an edge on the move there although the solve
  // left 7 alone.
  for (const auto& [vertex, edges] : splittingVertices_) {
    if (IsDragged(vertex)) leaving.insert(edges.begin(), edges.end());
  }
  if (isDetaching && !SplitWhereEdgesComeOff(leaving, detached)) {
    return {{"drawing", "edges do not come off their neighbours"}, QOR::ResultTypeFailed};
  }
  const std::set<int> entities = isDetaching ? CollectEdgesToDetach(interaction_, solver, leaving)
                                             : CollectEdgesToSweep(interaction_, solver, changedEdges);
  std::map<QORBody, std::vector<int>> edgesOfBodies;
  for (const int entity : entities) {
    if (interaction_.EntityIsProfileEdge(entity)) edgesOfBodies[QORBody::QORBodyOfEntity(entity)].push_back(entity);
  }
  for (const auto& [body, edges] : edgesOfBodies) {
    // Axis, sense and mergeability have to be read while the edges are still in their wire, since
    // RevertSweptProfiles compares the finished wires with them.
    RecordShape(edges);
    if (!SweepWirebodyEdges(body, edges)) {
      return {{"drawing", "its edges cannot be changed as faces", {edges.begin(), edges.end()}}, QOR::ResultTypeFailed};
    }
    // SweepWirebodyEdges has just added this body at the end, so back() is the right one. A body
    // without a split gets an empty list.
    sweep_->mapping.sweptBodies.back().detached = detached[body];
  }
  return QOR::ResultTypeSuccess;
}

void ProfileSweepManager::RecordShape(const std::vector<int>& edges) {
  for (const int edge : edges) {
    GeometryDefinition shape;
    if (kernel_.EntityGetGeometryDefinition(edge, shape) == EntityClass::Circle) {
      sweep_->roundEdges[edge] = {shape.axis, kernel_.TopolGetGeometrySense(edge) ? 1 : -1};
    }
    for (const int vertex : kernel_.EdgeGetVertices(edge)) {
      int ignored = 0;
      if (vertex && !interaction_.VertexIsMergeable(vertex, ignored)) sweep_->unmergeableVertices.insert(vertex);
    }
  }
}

// Edges that the solve leaves alone stay in the wire, and what was taken out of it hangs on it until it comes back.
bool ProfileSweepManager::SweepWirebodyEdges(const QORBody& body, const std::vector<int>& edges) {
  Profile* const profile = interaction_.GetProfile(body, false);
  if (!profile) return false;
  const QOR::Version version = interaction_.GetInterfaceVersion();
  ProfileMappingData::SweptBody made{body, body, body.GetType(), {}, {}};
  // With 3 of 5 edges to change, those 3 move out into bodies of their own. With all 5, the wire
  // body itself is swept, and source and swept body stay the same.
  if (edges.size() < body.GetOwnEdges().size()) {
    const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::WireBodyEdgeSplitToNewBodies);
    std::vector<QORBody> pieces, others;
    if (!kernel_.EdgesRemoveToBodies(version, edges, true, pieces, others, made.separated,
                                     interaction_.GetReferenceAttDefTag()) ||
        pieces.empty()) {
      return false;
    }
    made.swept = pieces.front();
    // What stays can have come apart, too.
    if (!JoinIntoFirst(made.swept, std::move(pieces)) || !JoinIntoFirst(body, std::move(others))) return false;
  }
  // Has to wait until the pieces are joined: only then do the vertices show how many edges of the
  // swept body meet there.
  if (!SplitWireBodyAtNonManifoldVertices(made.swept, made.separated)) return false;
  if (made.swept != body) {
    QOR::ResultType result = QOR::ResultTypeSuccess;
    body.AddConstructionBody(version, made.swept, &result);
    if (result) return false;
  }

  Vec position;
  Dir normal, xDirection;
  profile->GetPlaneDefinition(position, normal, xDirection);
  std::vector<std::pair<int, int>> facesOfEdges;
  if (!made.swept.SetType(BX::BodyType::Wire) ||
      !Profile::SweepToSheetBody(&interaction_, made.swept, normal, kSweepHeight, facesOfEdges)) {
    return false;
  }
  RecordSweep(facesOfEdges);
  sweep_->mapping.sweptBodies.push_back(std::move(made));
  return true;
}

bool ProfileSweepManager::IsDragged(int vertex) const {
  std::vector<RefDefPair> seeds;
  interaction_.GetOperationsManager()->GetSeedData(seeds);
  return std::ranges::count(seeds, vertex, &RefDefPair::entity) > 0;
}

bool ProfileSweepManager::IsLeftByEdges(int vertex) const {
  return splittingVertices_.contains(vertex) && !IsDragged(vertex);
}

// A vertex that is dragged goes with the edges that come off, and leaves a new one to the others.
bool ProfileSweepManager::SplitWhereEdgesComeOff(const std::set<int>& changedEdges,
                                                 std::map<QORBody, SeparatedVertices>& detached) {
  for (const auto& [vertex, edges] : splittingVertices_) {
    std::vector<int> leaving, staying;
    for (const int edge : kernel_.VertexGetOrientedEdges(vertex)) {
      (edges.contains(edge) ? leaving : staying).push_back(edge);
    }
    const bool isDragged = IsDragged(vertex);
    const bool isMoving = std::ranges::any_of(leaving, [&](int edge) { return changedEdges.contains(edge); });
    // One moving edge among the leaving ones is enough for a split. Without any, or with no edge
    // to stay behind, the vertex is left whole.
    if (!isMoving || staying.empty()) continue;
    const QORBody body = QORBody::QORBodyOfEntity(vertex);
    std::vector<int> newVertices;
    // The edges that are removed get the new vertex. At vertex 9 with edges 4, 5 and 6, of which 4
    // comes off, 4 is removed and 9 stays with 5 and 6. If 9 is dragged, 5 and 6 are removed
    // instead and 9 goes with 4.
    if (!kernel_.WireBodyRemoveEdges(interaction_.GetInterfaceVersion(), vertex, isDragged ? staying : leaving,
                                     interaction_.GetReferenceAttDefTag(),
                                     interaction_.GetNonMergeableVertexAttDefTag(), &body, true, &newVertices)) {
      return false;
    }
    for (const int newVertex : newVertices) detached[body].emplace_back(vertex, newVertex);
  }
  return true;
}

// A sheet has no edge with more than two faces: two edges stay together, each of the others gets a vertex of its own.
bool ProfileSweepManager::SplitWireBodyAtNonManifoldVertices(const QORBody& body,
                                                             std::vector<std::pair<int, int>>& separated) {
  const CurveTies ties(kernel_, body);  // once all is in one body again
  std::vector<QORBody> pieces;
  for (const int vertex : body.GetOwnVertices()) {
    const std::vector<int> edges = kernel_.VertexGetOrientedEdges(vertex);
    // Starts at the third edge. Of four edges at a vertex, the first two keep it and the other two
    // are removed one by one, which adds two pairs with the same old vertex.
    for (std::size_t i = 2; i < edges.size(); ++i) {
      int newVertex = 0;
      if (!kernel_.VertexRemoveEdge(interaction_.GetInterfaceVersion(), vertex, edges[i],
                                    interaction_.GetReferenceAttDefTag(), interaction_.GetNonMergeableVertexAttDefTag(),
                                    newVertex)) {
        return false;
      }
      separated.emplace_back(vertex, newVertex);
      const QORBody piece = QORBody::QORBodyOfEntity(edges[i]);
      // Removing an edge can cut it off into another body. Such pieces are joined in again at the
      // end, so that one body is swept.
      if (piece != QORBody::QORBodyOfEntity(vertex)) pieces.push_back(piece);
    }
  }
  return JoinIntoFirst(body, std::move(pieces));
}

void ProfileSweepManager::RecordSweep(const std::vector<std::pair<int, int>>& facesOfEdges) {
  std::set<int> vertices;
  for (const auto& [edge, face] : facesOfEdges) {
    if (!kernel_.EntityIsFace(face)) continue;
    sweep_->mapping.faceOfEdge[edge] = face;
    sweep_->mapping.edgeOfFace[face] = edge;
    const std::vector<int> ends = kernel_.EdgeGetVertices(edge);
    vertices.insert(ends.begin(), ends.end());
    for (const int other : kernel_.FaceGetEdges(face)) {
      // On a face with four edges, the profile edge itself and the two sides that share a vertex
      // with it fall away, which leaves the edge at the far end.
      if (other == edge || kernel_.EdgesShareVertex(edge, other)) continue;
      sweep_->mapping.oppositeEdges[edge] = other;
      sweep_->mapping.profileEntityOfFarEnd[other] = edge;
    }
  }
  vertices.erase(0);
  for (const int vertex : vertices) {
    // Needs the faces from the whole loop above. Where two profile edges meet, both are then keys
    // of faceOfEdge, and the edge that is not one of them is the one swept from the vertex.
    const std::vector<int> edges = kernel_.VertexGetOrientedEdges(vertex);
    const auto swept =
        std::ranges::find_if(edges, [this](int edge) { return !sweep_->mapping.faceOfEdge.contains(edge); });
    if (swept == edges.end()) continue;
    sweep_->mapping.sweptEdgeOfVertex[vertex] = *swept;
    sweep_->mapping.vertexOfSweptEdge[*swept] = vertex;
    for (const int end : kernel_.EdgeGetVertices(*swept)) {
      if (end != vertex) sweep_->mapping.profileEntityOfFarEnd[end] = vertex;
    }
  }
}

// After the change.

bool ProfileSweepManager::RevertSweptProfiles() {
  if (GetProfileMappingData().sweptBodies.empty()) return true;
  // The order counts: the bodies have to be wires before circles are turned back, and mergeability
  // is asked last, of the finished wires. A vertex that the update has removed is no failure.
  const bool isReverted =
      std::ranges::all_of(sweep_->mapping.sweptBodies, [this](const auto& body) { return Revert(body); }) &&
      RestoreOrientations() && std::ranges::none_of(sweep_->unmergeableVertices, [this](int vertex) {
        int ignored = 0;
        return kernel_.EntityIsValid(vertex) && interaction_.VertexIsMergeable(vertex, ignored);
      });
  // Cleared after a failure as well. The sweep itself is kept, so that a later update can go to
  // its marks.
  areSwept_ = false;
  return isReverted;
}

bool ProfileSweepManager::Revert(const ProfileMappingData::SweptBody& body) {
  // Undoes SweepWirebodyEdges backwards: the sheet becomes a wire, is taken off the source body,
  // and is then combined into it.
  if (!body.swept.IsValid() || !Profile::RevertToWireBody(&interaction_, body.swept)) return false;
  if (body.swept != body.source) {
    QOR::ResultType result = QOR::ResultTypeSuccess;
    body.swept.DetachConstruction(true, &result);
    if (result || !QORBody::CombineBodiesIntoFirstRegion(body.source, body.swept)) return false;
  }
  // The knit works on the source body, so vertices are rejoined only once everything is back in
  // it.
  return RejoinVertices(body) && (body.source.GetType() == body.sourceType || body.source.SetType(body.sourceType));
}

// Vertices that have come apart may only stay so where edges are to be detached. The host is told of them.
bool ProfileSweepManager::RejoinVertices(const ProfileMappingData::SweptBody& body) {
  const bool isDetaching = interaction_.GetOperationDetachMode() == QOR::OperationDetachModeOn;
  BXUtils::EntityPairs together;
  std::map<int, int> origins;  // of vertices that were made by a split and then split again
  // Detached pairs go first because they were made first: a vertex that is new in one of them can
  // be the old one of a separated pair.
  BXUtils::EntityPairs apart = body.detached;
  apart.insert(apart.end(), body.separated.begin(), body.separated.end());
  for (const auto& [vertex, newVertex] : apart) {
    if (!kernel_.EntityIsValid(vertex) || !kernel_.EntityIsValid(newVertex)) continue;
    if (ArePositionsCoincident(kernel_.VertexGetPosition(vertex), kernel_.VertexGetPosition(newVertex))) {
      const auto origin = origins.find(vertex);
      // Take the pairs 5 with 9 and 9 with 12, all in one place: 9 goes back to 5, and 12 through
      // 9 to 5 too. The knit gets 5 with 9 and 5 with 12, and need not look for a vertex that it
      // merges away.
      const int kept = origins[newVertex] = origin == origins.end() ? vertex : origin->second;
      together.emplace_back(kept, newVertex);
      continue;
    }
    // Without a detach, the split served the sweep alone, so ends that no longer meet make the way
    // back fail.
    if (!isDetaching) return false;
    TrackingData* const split =
        TrackingData::CreateBrentaMapData(*interaction_.GetTrackingManager(), QOR::TrackingDataTypeSplit);
    split->AddOldTag(vertex);
    split->AddNewTag(newVertex);
  }
  return together.empty() || kernel_.BodyKnit(body.source, together);
}

// The change of faces may have turned circles round.
bool ProfileSweepManager::RestoreOrientations() {
  for (const auto& [edge, old] : sweep_->roundEdges) {
    if (!kernel_.EntityIsValid(edge) || !kernel_.EdgeGetCurve(edge)) continue;
    const int sense = kernel_.TopolGetGeometrySense(edge) ? 1 : -1;
    GeometryDefinition shape;
    const bool isCircle = kernel_.EntityGetGeometryDefinition(edge, shape) == EntityClass::Circle;
    // Sense and axis are compared one by one: a circle with both reversed runs the same way round,
    // yet is rebuilt too. An edge that is no circle any more passes with its old sense, and fails
    // with another.
    if (sense == old.sense && (!isCircle || AreDirsSameSense(shape.axis, old.axis))) continue;
    if (!isCircle) return false;
    const CurrentPartitionSwitch partition(kernel_.EntityGetPartition(edge));
    // Centre and radius are those of the changed circle, axis and sense those from before the
    // sweep. The switch above has it made in the partition of its edge.
    const int circle = kernel_.CircleCreate(shape.position, old.axis, shape.radius, &shape.refDirection);
    if (!circle || !kernel_.EdgeReplaceCurve(edge, circle, old.sense)) return false;
  }
  return true;
}

}  // namespace VOVERAD019
