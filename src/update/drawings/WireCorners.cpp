/*
 * Finds new places for the corners of profile edges after a solve, and settles which edges beside
 * the change may give way to keep them joined. Place first has Collect gather sides, corners and
 * places into maps that the later steps share. Then it makes a copy of the object for a way, lets
 * it solve and judge, and keeps the cheapest answer. GetSide is the gate while collecting: it
 * gives null for an edge that is tied to more than its corners, and that usually ends the
 * placement without an outcome. The remaining methods read relations, rules and connections to
 * decide what holds an edge.
 */
#include "update/drawings/WireCorners.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "configure/CurvePointConnections.h"
#include "configure/ReblendChainArray.h"
#include "features/patterns/Pattern.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "update/StepOutcome.h"
#include "update/drawings/DrawnCurves.h"

namespace VOVERAD019 {

WireCorners::WireCorners(UpdateManager& update, RunningEdit& edit, const OperationsManager& operations,
                         SolvedChanges& changes)
    : UpdatePart(update, edit), kernel_(interaction_->GetBXUtils()), operations_(operations), changes_(changes) {
  std::vector<RefDefPair> seeds;
  operations_.GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) dragged_.insert(seed.entity);
}

// Begins an attempt with the sides, corners and places that Collect has found, so that nothing is
// collected again for it. Only the way is new.
WireCorners::WireCorners(const WireCorners& start, const Way& way)
    : UpdatePart(start.update_, start.edit_),
      kernel_(start.kernel_),
      operations_(start.operations_),
      changes_(start.changes_),
      dragged_(start.dragged_),
      sides_(start.sides_),
      corners_(start.corners_),
      places_(start.places_),
      points_(start.points_),
      way_(way) {}

// Compares with what the solver gave, not with after, which GoAlong can still set. A radius that
// goes from 5 to 7 counts if a radius relation stands on it; without one the answer is false.
bool WireCorners::Side::IsResized() const {
  return hasToldRadius && !IsZeroLinear(solved.GetRadius() - before.GetRadius());
}

// Each way proposes, one place solves, and the judge asks the same of all answers: the best one counts. When nothing
// but corners and smooth arcs has to give way, no further one is tried.
std::optional<StepOutcome> WireCorners::Place() {
  if (!Collect()) return std::nullopt;
  // One transform fits all sides in this case, so the change of the first serves for every corner
  // and no way has to be tried.
  if (IsDraggedAsOne()) {
    for (auto& [vertex, place] : places_) place = Move(sides_.begin()->second->change, place);
    AddChanges();
    return StepOutcome();
  }
  std::optional<Answer> best;
  std::set<Told> asked;
  for (const Way& way : kWays) {
    const bool isSettled = best && !best->cost.lost && !best->cost.gone;
    // Leaves the loop instead of passing over this way, so the order of kWays decides what is
    // still tried once an answer has nothing lost or gone.
    if (isSettled && way.freedom == Freedom::Rigid) break;
    WireCorners attempt(*this, way);
    if (!attempt.Solve(asked)) continue;
    Answer answer{attempt.sides_, attempt.places_};
    attempt.Judge(answer);
    if (!best || answer.cost < best->cost) best = std::move(answer);
    if (best->cost < Cost{.bent = 1}) break;
  }
  if (!best) {
    if (operations_.GetStepFaceType() != QOR::StepFaceOff) return std::nullopt;  // an edge may come between
    const std::set<int>& changed = changes_.changedEdges;
    return Refusal{"drawing", "its edges would not meet any more", {changed.begin(), changed.end()}};
  }
  // So far the answer is only in best: sides_ and places_ take it over below, and a refusal leaves
  // them as Collect made them.
  if (best->cost.lost || best->cost.gone) return best->fault;
  sides_ = std::move(best->sides);
  places_ = std::move(best->places);
  AddChanges();
  return StepOutcome();
}

// What lies beside the change.

bool WireCorners::Collect() {
  for (const int edge : changes_.changedEdges) {  // also those without corners
    // GetSide turns down an edge without length, so one that is not dragged has to be passed over
    // before it is asked. A dragged one does end the placement.
    const bool isPoint = kernel_.EdgeGetZeroLengthPoint(edge) && !IsDragged(edge);
    if (!isPoint && interaction_->EntityIsProfileEdge(edge) && !GetSide(edge)) return false;
  }
  std::set<int> changed;
  for (const QORBody& body : changes_.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes_.entities.GetBodyChanges(body)) {
      if (!change.GetChange() || !interaction_->IsProfileEntity(entity)) continue;
      if (kernel_.EntityIsVertex(entity)) changed.insert(entity);
      if (!kernel_.EntityIsEdge(entity)) continue;
      const Edges ends = kernel_.EdgeGetVertices(entity);
      changed.insert(ends.begin(), ends.end());
    }
  }
  changed.erase(0);
  if (!std::ranges::all_of(changed, [this](int vertex) { return AddCorner(vertex); })) return false;
  for (auto& [vertex, corner] : corners_) {
    const auto isSolved = [this](int edge) {
      // GetSide cannot give null here, as AddCorner has just failed for any corner with an edge
      // that gets no side.
      const Side& side = *GetSide(edge);
      return side.isChanged && !(side.canGiveWay && side.IsSmooth());
    };
    corner.isBeside =
        IsDragged(vertex) || IsPlacedByRelations(vertex, corner.edges) || std::ranges::any_of(corner.edges, isSolved);
    for (const int edge : corner.edges) {
      Side& side = *GetSide(edge);
      side.isBeside = side.isBeside || corner.isBeside || side.IsSmooth();
    }
  }
  // Has to come before the loop below. That loop gives every end without a place a still corner,
  // and AddCorner would then take the vertex for done.
  if (!ReachSmoothArcs()) return false;
  for (auto& [edge, side] : sides_) {
    GoAlong(edge, *side);
    for (const int end : side->IsFreeCurve() ? Edges() : kernel_.EdgeGetVertices(edge)) {
      if (end && places_.emplace(end, kernel_.VertexGetPosition(end)).second) {
        // Say sides 4 and 6 meet at vertex 9, which has no place yet: 4 makes the still corner,
        // and 6 is added to its edges when its turn comes. Corners from AddCorner have their edges
        // already and are passed over.
        corners_[end] = {.joined = {end}, .isStill = true};
      }
      const auto corner = corners_.find(end);
      if (corner == corners_.end() || !corner->second.isStill) continue;
      corner->second.edges.push_back(edge);
      // A line that turns about it takes a free curve along.
      const int next = FindSmoothNeighbour(edge, end);
      const EntityClass shape = next ? kernel_.EntityGetGeometryClass(next) : EntityClass::Line;
      // This can add to sides_ during the loop, which leaves the iterators of a std::map valid.
      // Null is no failure here: the curve is just left out.
      if (shape == EntityClass::Bcurve || shape == EntityClass::Conic) GetSide(next);
    }
  }
  return true;
}

// All that takes part. Of a circle alone the solver knows where it begins.
bool WireCorners::IsDraggedAsOne() const {
  return sides_.size() > 1 && std::ranges::all_of(sides_, [this](const auto& each) {
           const GeometryChangeForUpdate &own = each.second->change, &first = sides_.begin()->second->change;
           return IsDragged(each.first) && own.GetChange() == GeometryChangeForUpdate::Moved &&
                  own.GetTransform() == first.GetTransform();
         });
}

// False when more hangs on one of its edges.
bool WireCorners::AddCorner(int vertex) {
  // Joined vertices have places as well, so a corner is not built a second time when it is reached
  // from another of them.
  if (places_.contains(vertex)) return true;
  Corner& corner = corners_[vertex];
  GetCornerEdges(vertex, corner);
  for (const int each : corner.joined) places_[each] = kernel_.VertexGetPosition(each);
  return std::ranges::all_of(corner.edges, [this](int edge) { return GetSide(edge) != nullptr; });
}

// Edges without length join vertices to one corner.
void WireCorners::GetCornerEdges(int vertex, Corner& found) {
  // The insert ends the recursion. With vertices 3 and 4 at the ends of edge 8, which has no
  // length, the call for 3 goes on to 4, and from there the call for 3 returns at once. The corner
  // gets the edges of both, and points_ gets 8.
  if (!vertex || !found.joined.insert(vertex).second) return;
  for (const int edge : kernel_.VertexGetOrientedEdges(vertex)) {
    if (!kernel_.EdgeGetZeroLengthPoint(edge)) {
      found.edges.push_back(edge);
      continue;
    }
    points_.insert(edge);
    for (const int end : kernel_.EdgeGetVertices(edge)) GetCornerEdges(end, found);
  }
}

// An arc goes with the edge that it runs smoothly into, and touches the one behind it, which stays.
bool WireCorners::ReachSmoothArcs() {
  Edges reached;
  for (const auto& [edge, side] : sides_) reached.push_back(edge);
  // Goes by index because reached grows inside the loop.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const int edge = reached[i];
    const Side side = *GetSide(edge);
    if (side.IsFreeCurve() || !side.canGiveWay || !side.isBeside) continue;
    const bool hasToTurn = IsLine(side.before) && RunsIntoTurned(edge);       // so its other end slides
    const bool isRigidEnd = side.kind == Kind::RoundEnd && side.keepsRadius;  // its sides go along with each other
    for (const int end : kernel_.EdgeGetVertices(edge)) {
      if ((hasToTurn || isRigidEnd) && !AddCorner(end)) return false;
      const int along = isRigidEnd ? FindSmoothNeighbour(edge, end) : 0;
      // For a rigid end, AddCorner has just succeeded at this vertex, so the neighbour has a side
      // and GetSide does not give null.
      if (along && !GetSide(along)->isBeside) {
        if (!std::ranges::all_of(kernel_.EdgeGetVertices(along), [this](int corner) { return AddCorner(corner); }))
          return false;
        GetSide(along)->isBeside = GetSide(along)->goesAlong = true;
        reached.push_back(along);
      }
      const int next = end && !places_.contains(end) ? FindSmoothNeighbour(edge, end) : 0;
      if (!next) continue;
      const bool isCornerNext = FindRoundCorner(next).has_value();
      if (!side.IsSmooth() && !isCornerNext && !FindRoundEnd(next)) continue;
      if (!AddCorner(end)) return false;
      if (side.IsSmooth() || !isCornerNext) continue;
      GetSide(next)->isBeside = true;
      reached.push_back(next);
    }
  }
  return true;
}

// Whether a free curve has turned that it runs into smoothly.
bool WireCorners::RunsIntoTurned(int edge) const {
  return std::ranges::any_of(kernel_.EdgeGetVertices(edge), [&](int vertex) {
    const auto next = sides_.find(FindSmoothNeighbour(edge, vertex));
    if (next == sides_.end() || !next->second->IsFreeCurve() || !next->second->isChanged) return false;
    const Vec way = GetWay(next->first, vertex);
    return !way.IsZero() && !AreDirsParallel(Dir(way), Dir(GetWayBefore(next->first, vertex)));
  });
}

// An arc between two lines that shift alike goes with them, or with the end that is dragged. Its corners would slip
// along it, and not come back. Lines that taper have moved apart, unless their other ends went one way.
void WireCorners::GoAlong(int edge, Side& side) {
  if (side.IsFreeCurve() || (side.IsSmooth() && side.isChanged) || !side.canGiveWay || IsLine(side.before)) return;
  std::vector<Vec> across, behind;
  std::optional<Vec> dragged;
  int last = 0;  // one chord would cut the arc elsewhere
  for (const int vertex : kernel_.EdgeGetVertices(edge)) {
    const Edges others = vertex ? kernel_.VertexGetOtherEdges(edge, vertex) : Edges();
    // Each end needs exactly one neighbour, a different one at each, and both must be lines that
    // have changed but kept their direction. Otherwise the arc stays as it was.
    const auto beside = others.size() == 1 && others[0] != last ? sides_.find(others[0]) : sides_.end();
    if (beside == sides_.end()) return;
    const Side& line = *beside->second;
    if (!line.isChanged || line.IsFreeCurve() || !IsLine(line.before) ||
        !AreDirsParallel(line.before.GetDirection(), line.after.GetDirection())) {
      return;
    }
    const Vec joint = kernel_.VertexGetPosition(vertex);
    const auto ends = GetCorners(others[0]);
    // Picks the far end of the line. Where that went is asked of the solver, and taken from the
    // line's own change if the solver has no answer. Without a far end, the joint stands in for
    // it.
    const int other = ends[ends[0] == vertex ? 1 : 0];
    const Vec end = other ? kernel_.VertexGetPosition(other) : joint;
    behind.push_back(AskSolver(other).value_or(Move(line.change, end)) - end);
    // How far the line has shifted at the joint: one along y = 0 that now lies at y = 2 gives (0,
    // 2) for a joint at (5, 0).
    across.push_back(Project(line.after, joint) - joint);
    if (IsDragged(vertex)) dragged = AskSolver(vertex).value_or(joint) - joint;
    last = others[0];
  }
  if (across.size() != 2) return;
  const bool areAlike = ArePositionsCoincident(across[0], across[1]);
  if (!areAlike && (dragged || !ArePositionsCoincident(behind[0], behind[1]))) return;
  // Two shifts of (0, 2) take the arc by (0, 2), or by (1, 2) if its dragged end went that way. If
  // the shifts differ, the common way of the far ends is used.
  const Vec way = areAlike ? dragged.value_or(across[0]) : behind[0];
  if (IsZeroLengthVec(way)) return;
  side.isChanged = true;
  side.change = ShiftBy(way);
  // The side's solved geometry is left alone, so it still tells what the solver gave.
  side.after = Apply(side.change, side.before);
}

WireCorners::Kind WireCorners::FindKind(int edge) const {
  // The first match counts: an arc that makes a round corner is one, even if it would pass for a
  // round end or a rib as well.
  const EntityClass shape = kernel_.EntityGetGeometryClass(edge);
  if (shape == EntityClass::Bcurve || shape == EntityClass::Conic) return Kind::FreeCurve;
  if (FindRoundCorner(edge)) return Kind::RoundCorner;
  if (FindRoundEnd(edge)) return Kind::RoundEnd;
  if (std::ranges::any_of(GetCorners(edge), [edge](int vertex) { return IsRib(edge, vertex); })) return Kind::Rib;
  return shape == EntityClass::Line ? Kind::Line : Kind::Arc;
}

WireCorners::Side* WireCorners::GetSide(int edge) {
  // The entry is made first and erased again if the edge is refused, so a later call tests that
  // edge anew. Pointers to other sides stay valid meanwhile, as the nodes of a map do not move.
  const auto [known, isNew] = sides_.try_emplace(edge);
  if (!isNew) return &*known->second;
  Side side;
  side.before = side.after = GeometryData({edge, nullptr});
  side.kind = FindKind(edge);
  side.isChanged = changes_.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &side.change) &&
                   side.change.GetChange();
  // Has to precede the test below, which would refuse an arc that still has this flag.
  if (side.change.GetChange() & GeometryChangeForUpdate::ArcFlipped) TurnOver(edge, side);
  const bool isRound = IsCircle(side.before) || IsEllipse(side.before);
  // The one kind of change besides a move that the shape of the edge allows. Any other makes
  // GetSide refuse the edge.
  const int ownKind = side.IsFreeCurve()       ? kNewCurve
                      : IsEllipse(side.before) ? kNewRadii
                                               : GeometryChangeForUpdate::RadiusChanged;
  if (!(side.IsFreeCurve() || IsLine(side.before) || isRound) ||
      (side.change.GetChange() & ~(GeometryChangeForUpdate::Moved | ownKind)) || kernel_.EdgeGetZeroLengthPoint(edge) ||
      IsTiedToOthers(edge)) {
    sides_.erase(known);
    return nullptr;
  }
  if (side.isChanged && !side.IsFreeCurve()) side.after = Apply(side.change, side.before);
  side.solved = side.after;
  // Has to run before the reset below: it finds canGiveWay, and it reads isChanged as the solve
  // has left it.
  FindWhatHolds(edge, side);
  // Of some free curves the solver only knows the ends.
  const bool isShaped = side.change.GetBcurveChangedData().curve.IsValid();
  if (side.canGiveWay && (side.change.GetChange() & GeometryChangeForUpdate::BcurveChanged) && !isShaped) {
    side.change = {};
    side.isChanged = false;
  }
  known->second = side;
  return &*known->second;
}

// By half a turn about a line through its centre, along that between its ends.
void WireCorners::TurnOver(int edge, Side& side) const {
  const auto corners = GetCorners(edge);
  const Vec along = kernel_.VertexGetPosition(corners[1]) - kernel_.VertexGetPosition(corners[0]);
  const Vec centre = side.before.GetPosition();
  Rot half;
  half.SetFromAxisSinCos(Dir(along), 0, -1);
  // The shift keeps the centre in place. For half a turn about the x direction and a centre at (3,
  // 1), half * centre is (3, -1) and the shift (0, 2), which brings the centre back to (3, 1).
  side.change.SetTransform(Xform(Xform(side.change.GetTransform()), Xform(half, centre - half * centre)));
  side.change.SetChange(side.change.GetChange() & ~GeometryChangeForUpdate::ArcFlipped);
}

// By more than its corners, or the round corner that it makes.
bool WireCorners::IsTiedToOthers(int edge) const {
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  const auto keepsDistance = [this](const Reference* head) {
    const int entity = head ? head->GetEntityTag() : 0;
    return !edit_.connections.GetDependentObjectsOfType(entity, ConfigureConnectionTypeOffsetRelation).empty();
  };
  // A class with a single member still ties the edge if an offset relation depends on its head.
  const auto hasOthers = [&](const EquivalenceClass* alike) {
    return alike->GetAllReferences().size() > 1 || keepsDistance(alike->GetHeadReference());
  };
  if (!kernel_.EntityGetOffsetEntities(edge).empty() ||
      (reference && std::ranges::any_of(reference->GetEquivalenceClasses(), hasOthers))) {
    return true;
  }
  const ReblendChain* const own = edit_.connections.GetReblendChainArray().ContainsTagAsBlend(edge);
  // An edge of a reblend chain keeps its radius if that still equals the chain's; any other edge
  // does so if it makes a round corner. Only then is a blend chain connection no tie.
  const bool keepsRadius = own ? IsEqualLinear(own->GetRadius(), GeometryData({edge, nullptr}).GetRadius())
                               : FindRoundCorner(edge).has_value();
  const bool isConic = kernel_.EntityGetGeometryClass(edge) == EntityClass::Conic;
  return std::ranges::any_of(edit_.connections.GetDependentObjects(edge), [&](const ConfigureConnection* connection) {
    const auto* const ofPoint = dynamic_cast<const CurvePointConnection*>(connection);
    // Points on a conic do not tie it here. On another edge, a point does so if it is related or
    // dragged.
    if (ofPoint) return !isConic && IsPointInUse(ofPoint->GetPoint());
    const ConfigureConnectionType type = connection->GetConfigureConnectionType();
    return type != ConfigureConnectionTypeDependentBlend && type != ConfigureConnectionTypeIdenticalEC &&
           type != ConfigureConnectionTypeScaledEdge && type != ConfigureConnectionTypeFacePatternMasterDependency &&
           !(keepsRadius && type == ConfigureConnectionTypeBlendChain);
  });
}

// In the drawing itself or where an instance shows it.
bool WireCorners::IsDragged(int entity) const { return dragged_.contains(entity); }

// All copies of it change alike then, unless a corner of one of them is dragged.
bool WireCorners::IsCopiedWithNeighbours(const Pattern& pattern, int edge) const {
  const int copy = pattern.GetOwnOccurrence(edge);
  const auto isInCopy = [&](int other) { return pattern.GetOwnOccurrence(other) == copy; };
  // A negative number means that the edge is in no copy. The neighbours have to be in the same
  // one, as an edge outside would not change along with it.
  if (copy < 0 || !std::ranges::all_of(kernel_.EdgeGetAdjacentEdges(edge), isInCopy)) return false;
  // Dragged vertices are not matched with a copy: one anywhere is enough for false.
  return std::ranges::none_of(dragged_, [this](int entity) { return kernel_.EntityIsVertex(entity); });
}

// What is dragged goes just where it is taken. Rules that only the configure has made give way, and what is found about
// a conic, which the solver does not know. A loop only holds what the solver knows, or what has an offset.
void WireCorners::FindWhatHolds(int edge, Side& side) const {
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  const bool isConic = kernel_.EntityGetGeometryClass(edge) == EntityClass::Conic;
  // From here on canGiveWay can only be lost, and one user that is not free is enough. With a
  // radius and a distance relation on an arc, the first fixes the radius but lets the arc move,
  // and the second holds it.
  side.canGiveWay = !IsDragged(edge);
  const ConfigureOptions& options = *interaction_->GetConfigureOptions();
  side.keepsRadius = IsEllipse(side.before) ? options.GetLockEllipseRadius() || options.GetLockEllipseMinorRadius()
                                            : options.GetLockCircleRadius();
  if (!reference) return;
  const bool isHeldByLoop = (!isConic && solver_->FindGeometry({edge, nullptr}, false)) ||
                            !interaction_->GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(edge).empty();
  for (const Object* const user : reference->GetUsingObjects()) {
    const auto* const relation = dynamic_cast<const Relation*>(user);
    if (relation && relation->IsRelaxed()) continue;
    const auto* const rule = dynamic_cast<const Rule*>(user);
    const auto* const rounded = dynamic_cast<const VirtualVertex*>(user);
    const auto* const pattern = dynamic_cast<const Pattern*>(user);
    const auto* const point = dynamic_cast<const OwnedGeometry*>(user);
    const bool isRadius = relation && (relation->GetRelationType() == QOR::RelationTypeRadius ||
                                       relation->GetRelationType() == QOR::RelationTypeMinorRadius);
    if (isRadius) side.keepsRadius = side.hasToldRadius = true;
    const bool isFree =
        isRadius || (isConic && interaction_->GetNonPersistentObjectManager().IsFound(user)) ||
        (relation && side.IsFreeCurve() && !isConic && IsAboutSmoothCorner(*relation, edge)) ||
        (rule && !rule->IsApplicationDefined()) ||
        (pattern && !side.isChanged && IsCopiedWithNeighbours(*pattern, edge)) ||
        (rounded && rounded->GetPointReference() && rounded->GetPointReference()->GetRelations().empty()) ||
        (point && !(isConic ? IsPointRelated(*point) : IsPointInUse(*point))) ||
        (user->GetType() == QOR::ObjectTypeLoop && !isHeldByLoop);
    if (!isFree) side.canGiveWay = false;
  }
}

bool WireCorners::IsPointRelated(const OwnedGeometry& point) const {
  // Without a reference there are no relations to look at, and the point then counts as related,
  // so it holds its edge.
  const Reference* const reference = point.GetGeometryReference();
  return !reference || !reference->GetRelations().empty();
}

// Whether a point of an edge is more than taken along with it.
bool WireCorners::IsPointInUse(const OwnedGeometry& point) const {
  return IsPointRelated(point) ||
         std::ranges::any_of(point.GetOwnGeometry(), [this](int entity) { return IsDragged(entity); });
}

// Whether a relation only has an edge run on smoothly into one beside it: a free curve can bend and do so.
bool WireCorners::IsAboutSmoothCorner(const Relation& relation, int edge) const {
  const QOR::RelationType type = relation.GetRelationType();
  if (type != QOR::RelationTypeTangent && type != QOR::RelationTypeEqualDirection) return false;
  return std::ranges::any_of(kernel_.EdgeGetVertices(edge), [&](int corner) {
    // The neighbour must be named by the relation and already run parallel to the edge at this
    // corner. A tangency to an edge elsewhere still holds the curve.
    return corner && std::ranges::any_of(kernel_.VertexGetOtherEdges(edge, corner), [&](int other) {
             Dir own, beside;
             return std::ranges::count(relation.GetReferences(), other, &ReferenceBase::GetEntityTag) > 0 &&
                    kernel_.EdgeGetTangentAtVertex(edge, corner, own) &&
                    kernel_.EdgeGetTangentAtVertex(other, corner, beside) && AreDirsParallel(own, beside);
           });
  });
}

std::vector<Relation*> WireCorners::FindRelations(int entity) const {
  const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
  std::vector<Relation*> relations = reference ? reference->GetRelations() : std::vector<Relation*>();
  std::erase_if(relations, [](const Relation* relation) { return relation->IsRelaxed(); });
  return relations;
}

// Whether a relation asks for the corner itself, or for the length or the middle of one of its edges.
bool WireCorners::IsPlacedByRelations(int corner, const Edges& edges) const {
  return !FindRelations(corner).empty() || std::ranges::any_of(edges, [&](int edge) {
    const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
    // Such relations can ask for new ends even if the line or curve of the edge stays, so Collect
    // takes the corner as beside the change.
    const auto isOfEnds = [](const Relation* relation) {
      const QOR::RelationType type = relation->GetRelationType();
      return Relation::IsLengthType(type) || type == QOR::RelationTypeMidPoint;
    };
    return std::ranges::any_of(FindRelations(edge), isOfEnds) || (reference && IsMiddleRelated(*reference));
  });
}

}  // namespace VOVERAD019
