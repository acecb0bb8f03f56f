/*
 * Works out where the corners of profile edges go once a solve has changed some of the edges, and
 * adds the result to the solved changes. Place leads through it: Collect gathers the edges and
 * corners that take part, then Solve puts them into a small constraint system, once for each way
 * that is tried. Some edges are told where they are, some are free in the system, and the rest
 * follow the corners afterwards. These steps share sides_, corners_ and places_, so Collect has to
 * finish first, and sides_ and places_ are set back before each way.
 */
#include "update/WireCorners.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "configure/ReblendChainArray.h"
#include "features/patterns/Pattern.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Interface.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverDimSysExtension.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/EqualParameterConstraint.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"
#include "update/DrawnCurves.h"
#include "update/StepOutcome.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// A pure translation, with no rotation in the matrix.
Transition Shift(const Vec& way) {
  Transition shift;
  shift.kind = Transition::Moved;
  shift.matrix = Xform(Rot(), way).ToKernelTransform();
  return shift;
}

// The radius changes are taken over only if their flag is set and are 0 otherwise, so a leftover
// value without its flag has no effect in the system.
Transition ToTransition(const GeometryChangeForUpdate& change) {
  const int kind = change.GetChange();
  return {.kind = kind,
          .matrix = change.GetTransform(),
          .radiusChange = kind & GeometryChangeForUpdate::RadiusChanged ? change.GetRadius() : 0,
          .minorRadiusChange = kind & GeometryChangeForUpdate::MinorRadiusChanged ? change.GetRadiusMinor() : 0};
}

GeometryChangeForUpdate ToChange(const Transition& transition) {
  GeometryChangeForUpdate change;
  change.SetChange(transition.kind);
  change.SetTransform(transition.matrix);
  change.SetRadius(transition.radiusChange);
  change.SetRadiusMinor(transition.minorRadiusChange);
  return change;
}

// A change is relative to the curve as it was before the solve. The callers therefore pass the old
// curve, not the one from an earlier answer, or the move would be applied twice.
GeometryData Apply(const GeometryChangeForUpdate& change, const GeometryData& curve) {
  return curve.ApplyGeometryChange(change.GetChange(), change.GetTransform(), change.GetRadius(),
                                   change.GetRadiusMinor());
}

}  // namespace

// Answers for the solver, which does not know these nodes.
class WireCorners::Extension : public SolverDimSysExtension {
 public:
  using SolverDimSysExtension::SolverDimSysExtension;
  bool GeometryAdded(GeometryBase*) override { return false; }
  bool ShouldContinue(DimSysAbortCode) override { return true; }  // it takes no time
};

// The running edit has to hold a solver, because the extension is built on it. The seeds of the
// operations are noted here once, and IsDragged looks them up from then on.
WireCorners::WireCorners(UpdateManager& update, RunningEdit& edit, const OperationsManager& operations,
                         SolvedChanges& changes)
    : UpdatePart(update, edit),
      kernel_(interaction_->GetBXUtils()),
      operations_(operations),
      changes_(changes),
      extension_(std::make_unique<Extension>(*solver_)) {
  std::vector<RefDefPair> seeds;
  operations_.GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) dragged_.insert(seed.entity);
}

WireCorners::~WireCorners() = default;

// Each way proposes, one place solves, and the judge asks the same of all answers: the best one counts. When nothing
// but corners and smooth arcs has to give way, no further one is tried.
std::optional<StepOutcome> WireCorners::Place() {
  // An empty result means that nothing has been decided here and the changes are untouched,
  // because an edge or corner cannot take part.
  if (!Collect()) return std::nullopt;
  if (IsDraggedAsOne()) {
    // The sides share one transform in this case, so the change of the first one serves for the
    // corners too and no system is needed.
    for (auto& [vertex, place] : places_) place = Move(sides_.begin()->second->change, place);
    AddChanges();
    return StepOutcome();
  }
  // Solving overwrites both maps, so a way that began with the answer of the last one would add to
  // it. This copy is what they are set back to.
  const Answer start{sides_, places_};
  std::optional<Answer> best;
  for (const Way& way : kWays) {
    way_ = way;
    sides_ = start.sides;
    places_ = start.places;
    if (!Solve()) continue;
    Answer answer{sides_, places_};
    Judge(answer);
    // At equal cost the earlier way stays, which makes the order of kWays count.
    if (!best || answer.cost < best->cost) best = std::move(answer);
    if (best->cost < Cost{.bent = 1}) break;
  }
  if (!best) {
    if (operations_.GetStepFaceType() != QOR::StepFaceOff) return std::nullopt;  // an edge may come between
    const std::set<int>& changed = changes_.changedEdges;
    return Refusal{"drawing", "its edges would not meet any more", {changed.begin(), changed.end()}};
  }
  // Even the cheapest answer loses something here, so its fault is returned and the changes stay
  // as they were.
  if (best->cost.lost) return best->fault;
  sides_ = std::move(best->sides);
  places_ = std::move(best->places);
  AddChanges();
  return StepOutcome();
}

// What lies beside the change.

bool WireCorners::Collect() {
  for (const int edge : changes_.changedEdges) {  // also those without corners
    // An edge without length that is not dragged has no side of its own. It comes in later as a
    // join between vertices.
    const bool isPoint = kernel_.EdgeGetZeroLengthPoint(edge) && !IsDragged(edge);
    if (!isPoint && interaction_->EntityIsProfileEdge(edge) && !GetSide(edge)) return false;
  }
  std::set<int> changed;
  for (const QORBody& body : changes_.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes_.entities.GetBodyChanges(body)) {
      if (!change.GetChange() || !interaction_->IsProfileEntity(entity)) continue;
      if (kernel_.EntityIsVertex(entity)) changed.insert(entity);
      if (!kernel_.EntityIsEdge(entity)) continue;
      // The ends of a changed edge count as changed even if the solver has no change for the
      // vertices themselves, since the edge may have left them.
      const Edges ends = kernel_.EdgeGetVertices(entity);
      changed.insert(ends.begin(), ends.end());
    }
  }
  // Tag 0 stands for an end that does not exist and must not become a corner.
  changed.erase(0);
  if (!std::ranges::all_of(changed, [this](int vertex) { return AddCorner(vertex); })) return false;
  for (auto& [vertex, corner] : corners_) {
    // A smooth arc that can give way does not make its corner one beside the change, though the
    // solver has changed it: it can still adapt to its neighbours.
    const auto isSolved = [this](int edge) {
      const Side& side = *GetSide(edge);
      return side.isChanged && !(side.canGiveWay && side.isSmooth);
    };
    corner.isBeside =
        IsDragged(vertex) || IsPlacedByRelations(vertex, corner.edges) || std::ranges::any_of(corner.edges, isSolved);
    for (const int edge : corner.edges) {
      Side& side = *GetSide(edge);
      // One corner beside the change is enough for an edge, and a second corner that is not does
      // not take the mark away.
      side.isBeside = side.isBeside || corner.isBeside || side.isSmooth;
    }
  }
  // Has to come after the loop above, as it goes only through edges that are marked as beside the
  // change.
  if (!ReachSmoothArcs()) return false;
  for (auto& [edge, side] : sides_) {
    GoAlong(edge, *side);
    for (const int end : side->isFreeForm ? Edges() : kernel_.EdgeGetVertices(edge)) {
      if (end && places_.emplace(end, kernel_.VertexGetPosition(end)).second) {
        // The far end of an edge that takes part becomes a still corner at its present place. It
        // is fixed in the system, so that a free edge turns or slides about it instead of
        // floating.
        corners_[end] = {.joined = {end}, .isStill = true};
      }
      const auto corner = corners_.find(end);
      if (corner == corners_.end() || !corner->second.isStill) continue;
      corner->second.edges.push_back(edge);
      // A line that turns about it takes a free curve along.
      const int next = FindSmoothNeighbour(edge, end);
      const EntityClass shape = next ? kernel_.EntityGetGeometryClass(next) : EntityClass::Line;
      if (shape == EntityClass::Bcurve || shape == EntityClass::Conic) GetSide(next);
    }
  }
  return true;
}

// All that takes part. Of a circle alone the solver knows where it begins.
bool WireCorners::IsDraggedAsOne() const {
  // Plain moves with the same transform are accepted, and a change of radius or shape rules this
  // out.
  return sides_.size() > 1 && std::ranges::all_of(sides_, [this](const auto& each) {
           const GeometryChangeForUpdate &own = each.second->change, &first = sides_.begin()->second->change;
           return IsDragged(each.first) && own.GetChange() == GeometryChangeForUpdate::Moved &&
                  own.GetTransform() == first.GetTransform();
         });
}

// False when more hangs on one of its edges.
bool WireCorners::AddCorner(int vertex) {
  if (places_.contains(vertex)) return true;
  Corner& corner = corners_[vertex];
  GetCornerEdges(vertex, corner);
  // The places of all joined vertices are entered, so a later call for one of them finds it known
  // and does not make a second corner.
  for (const int each : corner.joined) places_[each] = kernel_.VertexGetPosition(each);
  return std::ranges::all_of(corner.edges, [this](int edge) { return GetSide(edge) != nullptr; });
}

// Edges without length join vertices to one corner.
void WireCorners::GetCornerEdges(int vertex, Corner& found) {
  // A vertex that is already in the set ends the recursion, which could otherwise run back and
  // forth along an edge without length.
  if (!vertex || !found.joined.insert(vertex).second) return;
  for (const int edge : kernel_.VertexGetOrientedEdges(vertex)) {
    if (!kernel_.EdgeGetZeroLengthPoint(edge)) {
      found.edges.push_back(edge);
      continue;
    }
    // With a long edge at A, an edge without length from A to B, and another long edge at B, the
    // corner joins A and B and has the two long edges.
    points_.insert(edge);
    for (const int end : kernel_.EdgeGetVertices(edge)) GetCornerEdges(end, found);
  }
}

// An arc goes with the edge that it runs smoothly into, and touches the one behind it, which stays.
bool WireCorners::ReachSmoothArcs() {
  Edges reached;
  for (const auto& [edge, side] : sides_) reached.push_back(edge);
  // The list grows inside the loop. Counting by index holds when it does, where an iterator could
  // become invalid.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const int edge = reached[i];
    // A copy, so that sides added further down cannot disturb what is read here.
    const Side side = *GetSide(edge);
    if (side.isFreeForm || !side.canGiveWay || !side.isBeside) continue;
    const bool hasToTurn = IsLine(side.before) && RunsIntoTurned(edge);  // so its other end slides
    for (const int end : kernel_.EdgeGetVertices(edge)) {
      if (hasToTurn && !AddCorner(end)) return false;
      const int next = end && !places_.contains(end) ? FindSmoothNeighbour(edge, end) : 0;
      if (!next) continue;
      const bool isCornerNext = FindRoundCorner(next).has_value();
      // Starting from an edge that is not smooth itself, a neighbour is of interest only if it
      // rounds a corner or an end.
      if (!side.isSmooth && !isCornerNext && !FindRoundEnd(next)) continue;
      if (!AddCorner(end)) return false;
      // From a smooth arc the search goes no further than the corner at its other end. For line,
      // round corner, line: the first line adds the near corner and queues the arc, the arc adds
      // the far corner, and the second line is not queued.
      if (side.isSmooth || !isCornerNext) continue;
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
    if (next == sides_.end() || !next->second->isFreeForm || !next->second->isChanged) return false;
    // The direction of the curve at the vertex is compared before and after. A zero direction
    // tells nothing and counts as not turned.
    const Vec way = GetWay(next->first, vertex);
    return !way.IsZero() && !AreDirsParallel(Dir(way), Dir(GetWayBefore(next->first, vertex)));
  });
}

// An arc between two lines that shift alike goes with them, or with the end that is dragged. Its corners would slip
// along it, and not come back. Lines that taper have moved apart, unless their other ends went one way.
void WireCorners::GoAlong(int edge, Side& side) {
  if (side.isFreeForm || (side.isSmooth && side.isChanged) || !side.canGiveWay || IsLine(side.before)) return;
  std::vector<Vec> across, behind;
  std::optional<Vec> dragged;
  int last = 0;  // one chord would cut the arc elsewhere
  for (const int vertex : kernel_.EdgeGetVertices(edge)) {
    const Edges others = vertex ? kernel_.VertexGetOtherEdges(edge, vertex) : Edges();
    const auto beside = others.size() == 1 && others[0] != last ? sides_.find(others[0]) : sides_.end();
    if (beside == sides_.end()) return;
    const Side& line = *beside->second;
    // Both neighbours have to be changed lines that have kept their direction, otherwise no single
    // shift would suit the arc.
    if (!line.isChanged || line.isFreeForm || !IsLine(line.before) ||
        !AreDirsParallel(line.before.GetDirection(), line.after.GetDirection())) {
      return;
    }
    const Vec joint = kernel_.VertexGetPosition(vertex);
    const auto ends = GetCorners(others[0]);
    const int other = ends[ends[0] == vertex ? 1 : 0];
    const Vec end = other ? kernel_.VertexGetPosition(other) : joint;
    // How far the other end of the line has gone: where the solver has it, or else by the move of
    // the line.
    behind.push_back(AskSolver(other).value_or(Move(line.change, end)) - end);
    // The part of the shift that is square to the line. Two lines at y = 0 and y = 10 that both
    // move up by 3 give (0, 3) twice, and the arc between them takes that. If a joint is dragged
    // by (5, 3), the arc goes by (5, 3) instead.
    across.push_back(Project(line.after, joint) - joint);
    if (IsDragged(vertex)) dragged = AskSolver(vertex).value_or(joint) - joint;
    last = others[0];
  }
  if (across.size() != 2) return;
  const bool areAlike = ArePositionsCoincident(across[0], across[1]);
  // Lines that have shifted differently still take the arc along if nothing is dragged there and
  // their other ends have gone the same way.
  if (!areAlike && (dragged || !ArePositionsCoincident(behind[0], behind[1]))) return;
  const Vec way = areAlike ? dragged.value_or(across[0]) : behind[0];
  // Without a shift the arc stays marked as it was, which leaves ChooseRole free to treat it as
  // unchanged.
  if (IsZeroLengthVec(way)) return;
  side.isChanged = true;
  side.change = ToChange(Shift(way));
  side.after = Apply(side.change, side.before);
}

// Looks the side up or makes it on the first call. Null means that the edge cannot take part; its
// entry is taken out again, so sides_ holds no half-made side and a later call repeats the test.
WireCorners::Side* WireCorners::GetSide(int edge) {
  const auto [known, isNew] = sides_.try_emplace(edge);
  if (!isNew) return &*known->second;
  Side side;
  side.before = side.after = GeometryData({edge, nullptr});
  const EntityClass shape = kernel_.EntityGetGeometryClass(edge);
  side.isFreeForm = shape == EntityClass::Bcurve || shape == EntityClass::Conic;
  side.isChanged = changes_.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &side.change) &&
                   side.change.GetChange();
  // Has to be done before the kinds are checked below, where a change that still has the flipped
  // flag would be refused.
  if (side.change.GetChange() & GeometryChangeForUpdate::ArcFlipped) TurnOver(edge, side);
  const bool isRound = IsCircle(side.before) || IsEllipse(side.before);
  // Beside a plain move, this is the one kind of change that the shape may have: a new curve for
  // free forms, new radii for ellipses, another radius for the rest.
  const int ownKind = side.isFreeForm          ? kNewCurve
                      : IsEllipse(side.before) ? kNewRadii
                                               : GeometryChangeForUpdate::RadiusChanged;
  if (!(side.isFreeForm || IsLine(side.before) || isRound) ||
      (side.change.GetChange() & ~(GeometryChangeForUpdate::Moved | ownKind)) || kernel_.EdgeGetZeroLengthPoint(edge) ||
      IsTiedToOthers(edge)) {
    sides_.erase(known);
    return nullptr;
  }
  if (side.isChanged && !side.isFreeForm) side.after = Apply(side.change, side.before);
  // Kept apart, because the answers overwrite the current curve while the radius is still held at
  // what the solver gave.
  side.solved = side.after;
  side.roundsCorner = FindRoundCorner(edge).has_value();
  side.isSmooth = side.roundsCorner || FindRoundEnd(edge);
  side.isRib = std::ranges::any_of(GetCorners(edge), [edge](int vertex) { return IsRib(edge, vertex); });
  // Reads whether the side is changed and of free form, so it has to come after those are set, and
  // it decides whether the side can give way.
  FindWhatHolds(edge, side);
  // Of some free curves the solver only knows the ends.
  const bool isShaped = side.change.GetBcurveChangedData().curve.IsValid();
  if (side.canGiveWay && (side.change.GetChange() & GeometryChangeForUpdate::BcurveChanged) && !isShaped) {
    // From here on the curve counts as unchanged. ChooseRole then makes it a follower, which is
    // fitted to its corners after the solve.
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
  // Sine 0 and cosine -1 are half a turn.
  half.SetFromAxisSinCos(Dir(along), 0, -1);
  // The added shift keeps the centre in place: half * centre + (centre - half * centre) gives the
  // centre again. Without it the turn would be about the origin.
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
  const auto hasOthers = [&](const EquivalenceClass* alike) {
    // A class with a second member ties the edge, and so does an offset relation on the head of
    // the class.
    return alike->GetAllReferences().size() > 1 || keepsDistance(alike->GetHeadReference());
  };
  if (!kernel_.EntityGetOffsetEntities(edge).empty() ||
      (reference && std::ranges::any_of(reference->GetEquivalenceClasses(), hasOthers))) {
    return true;
  }
  const ReblendChain* const own = edit_.connections.GetReblendChainArray().ContainsTagAsBlend(edge);
  // For an arc that is itself a blend of a chain, its present radius has to match that of the
  // chain. Another edge passes if it rounds a corner.
  const bool keepsRadius = own ? IsEqualLinear(own->GetRadius(), GeometryData({edge, nullptr}).GetRadius())
                               : FindRoundCorner(edge).has_value();
  return std::ranges::any_of(edit_.connections.GetDependentObjects(edge), [&](const ConfigureConnection* connection) {
    // Four kinds of connection do not tie the edge, and a blend chain does not if the radius is
    // kept. One connection of another kind is enough to rule the edge out.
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
  // A negative number means that the edge is in no copy of this pattern. Its neighbours have to be
  // in the same copy, as a change would otherwise have to differ between copies.
  const int copy = pattern.GetOwnOccurrence(edge);
  const auto isInCopy = [&](int other) { return pattern.GetOwnOccurrence(other) == copy; };
  if (copy < 0 || !std::ranges::all_of(kernel_.EdgeGetAdjacentEdges(edge), isInCopy)) return false;
  return std::ranges::none_of(dragged_, [this](int entity) { return kernel_.EntityIsVertex(entity); });
}

// What is dragged goes just where it is taken. Rules that only the configure has made give way, and what is found about
// a conic, which the solver does not know.
void WireCorners::FindWhatHolds(int edge, Side& side) const {
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  const bool isConic = kernel_.EntityGetGeometryClass(edge) == EntityClass::Conic;
  side.canGiveWay = !IsDragged(edge);
  const ConfigureOptions& options = *interaction_->GetConfigureOptions();
  // Locking one radius of an ellipse holds the side as a whole, as there is a single flag for
  // both.
  side.keepsRadius = IsEllipse(side.before) ? options.GetLockEllipseRadius() || options.GetLockEllipseMinorRadius()
                                            : options.GetLockCircleRadius();
  if (!reference) return;
  for (const Object* const user : reference->GetUsingObjects()) {
    const auto* const relation = dynamic_cast<const Relation*>(user);
    if (relation && relation->IsRelaxed()) continue;
    const auto* const rule = dynamic_cast<const Rule*>(user);
    const auto* const rounded = dynamic_cast<const VirtualVertex*>(user);
    const auto* const pattern = dynamic_cast<const Pattern*>(user);
    const bool isRadius = relation && (relation->GetRelationType() == QOR::RelationTypeRadius ||
                                       relation->GetRelationType() == QOR::RelationTypeMinorRadius);
    if (isRadius) side.keepsRadius = true;
    // The users of the edge are asked one by one, and a single one that is not free holds it. A
    // radius relation is free in this sense: it fixes the size through keepsRadius but lets the
    // edge move.
    const bool isFree =
        isRadius || (isConic && interaction_->GetNonPersistentObjectManager().IsFound(user)) ||
        (relation && side.isFreeForm && !isConic && IsAboutSmoothCorner(*relation, edge)) ||
        (rule && !rule->IsApplicationDefined()) ||
        (pattern && !side.isChanged && IsCopiedWithNeighbours(*pattern, edge)) ||
        (rounded && rounded->GetPointReference() && rounded->GetPointReference()->GetRelations().empty());
    if (!isFree) side.canGiveWay = false;
  }
}

// Whether a relation only has an edge run on smoothly into one beside it: a free curve can bend and do so.
bool WireCorners::IsAboutSmoothCorner(const Relation& relation, int edge) const {
  const QOR::RelationType type = relation.GetRelationType();
  if (type != QOR::RelationTypeTangent && type != QOR::RelationTypeEqualDirection) return false;
  return std::ranges::any_of(kernel_.EdgeGetVertices(edge), [&](int corner) {
    return corner && std::ranges::any_of(kernel_.VertexGetOtherEdges(edge, corner), [&](int other) {
             Dir own, beside;
             // The relation has to name the neighbour, and the two have to run on into each other
             // at this corner as the model is now. A tangent relation to an edge elsewhere does
             // not count.
             return std::ranges::count(relation.GetReferences(), other, &ReferenceBase::GetEntityTag) > 0 &&
                    kernel_.EdgeGetTangentAtVertex(edge, corner, own) &&
                    kernel_.EdgeGetTangentAtVertex(other, corner, beside) && AreDirsParallel(own, beside);
           });
  });
}

// Relaxed relations are left out, so for the callers they do not place a corner.
std::vector<Relation*> WireCorners::FindRelations(int entity) const {
  const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
  std::vector<Relation*> relations = reference ? reference->GetRelations() : std::vector<Relation*>();
  std::erase_if(relations, [](const Relation* relation) { return relation->IsRelaxed(); });
  return relations;
}

// Whether a relation asks for the corner itself, or for how long one of its edges is.
bool WireCorners::IsPlacedByRelations(int corner, const Edges& edges) const {
  return !FindRelations(corner).empty() || std::ranges::any_of(edges, [&](int edge) {
    return std::ranges::any_of(FindRelations(edge), [](const Relation* relation) {
      const QOR::RelationType type = relation->GetRelationType();
      // A length or a middle point depends on both ends of the edge, so the corner cannot slide
      // along it freely.
      return Relation::IsLengthType(type) || type == QOR::RelationTypeMidPoint;
    });
  });
}

// The system.

// False where there is no answer this way, or it is known.
bool WireCorners::Solve() {
  // A new system replaces the one of the last way. Nodes from that way must not be used again,
  // which is why they are set anew below.
  question_ = {
      .system = DimSys::CreateDimSys3D(
          GetQS3XVersion(interaction_->GetInterfaceVersion(), QOR::InterfaceManager::GetCurrentVersion()), nullptr)};
  question_.system->SetUserExtension(extension_.get());
  // The roles are chosen for all sides before a node is made, because edges and corners look at
  // the roles of their neighbours when they are added.
  for (auto& [edge, side] : sides_) side->role = ChooseRole(edge, *side);
  // Edges come before corners, as a corner is bound to the nodes of its edges.
  for (auto& [edge, side] : sides_) AddNode(edge, *side);
  for (auto& [vertex, corner] : corners_) AddNode(vertex, corner);
  // What has been told identifies the question. If another way has led to the same one, its answer
  // has been judged already and this way ends. The insertion comes before the solve, so a question
  // that failed is not asked again either.
  if (!question_.isWhole || !asked_.insert(question_.told).second || (!corners_.empty() && !question_.system->Follow()))
    return false;
  TakeAnswer();
  // Free curves run on into the others.
  for (const bool isFreeForm : {false, true}) {
    for (auto& [edge, side] : sides_) {
      if (side->isFreeForm == isFreeForm && !FollowCorners(edge, *side)) return false;
    }
  }
  return true;
}

bool WireCorners::FollowCorners(int edge, Side& side) {
  const bool isFollower = side.role == Role::Follower;
  const auto isKinked = [&](int vertex) { return vertex && HasKink(edge, vertex); };
  // A free curve that follows has to be fitted also when its ends still lie on it but it would
  // meet a neighbour at an angle.
  const bool isLeft =
      IsLeft(edge, side) || (isFollower && side.isFreeForm && std::ranges::any_of(GetCorners(edge), isKinked));
  // An edge that its corners have left must be able to give way and be fitted to them. Otherwise
  // the whole way is given up.
  if (isLeft && (!side.canGiveWay || !Follow(edge))) return false;
  // A follower that its corners have not left goes back to having no change.
  if (!isLeft && isFollower) side.change = {};
  if (!side.isFreeForm) side.after = Apply(side.change, side.before);
  return true;
}

WireCorners::Role WireCorners::ChooseRole(int edge, const Side& side) const {
  if (!side.canGiveWay) return Role::Told;
  if (side.isRib) return Role::Follower;
  if (side.isFreeForm) return side.isChanged ? Role::Told : Role::Follower;
  const bool isLine = IsLine(side.before);
  // The least freedom that a way must grant before this edge may move. A smooth arc that the
  // solver has changed needs Solved and one that it has not needs Arcs; an unchanged line needs
  // Lines, and what remains needs All.
  const Freedom least = side.isSmooth               ? side.isChanged ? Freedom::Solved : Freedom::Arcs
                        : isLine && !side.isChanged ? Freedom::Lines
                                                    : Freedom::All;
  // An edge that has neither changed nor lies beside the change stays told, whatever the way
  // allows.
  if (way_.freedom < least || !(side.isChanged || side.isBeside)) return Role::Told;
  const auto runsOn = [&](int vertex) { return FindSmoothNeighbour(edge, vertex) != 0; };
  const bool hasJoint = isLine || (IsCircle(side.before) && std::ranges::any_of(GetCorners(edge), runsOn));
  // A line is free in the system, and a circle only if it runs smoothly into a neighbour. The
  // others, such as ellipses, would have nothing there to lead them and are fitted to their
  // corners afterwards.
  return hasJoint ? Role::Free : Role::Follower;
}

// In the plane of its drawing. Null when the kernel cannot tell of it.
GeometryBase* WireCorners::MakeNode(int entity) {
  Profile* profile = nullptr;
  GeometryBase* const node = interaction_->IsProfileEntity(entity, &profile)
                                 ? Geometry::Create(*question_.system, {entity, nullptr}, nullptr, false)
                                 : nullptr;
  // One entity without a node makes the question incomplete for good, and Solve then gives up
  // before the system runs.
  question_.isWhole = question_.isWhole && node;
  if (!node) return nullptr;
  GeometryBase*& plane = question_.planes[profile];
  // A plane is made once for a profile and fixed. The nodes of that profile are bound to it, as
  // the system is spatial and they could otherwise leave the drawing.
  if (!plane) {
    Vec origin;
    Dir normal, right;
    profile->GetPlaneDefinition(origin, normal, right);
    plane = GPlane::Create(*question_.system, origin, normal);
    plane->AddToQuaSen();
    plane->Fix(true);
  }
  node->AddToQuaSen();
  TypedBond::Add(DimSysDTypeCoincident, {plane, node});
  return node;
}

void WireCorners::Give(GeometryBase* node, const Transition& change, bool stays) {
  question_.system->Give(node, change, stays);
  // What is given is noted as numbers as well, so that Solve can recognise a question that it has
  // asked before.
  question_.told.push_back(stays);
  if (change.kind) question_.told.insert(question_.told.end(), std::begin(change.matrix), std::end(change.matrix));
}

void WireCorners::AddNode(int edge, Side& side) {
  // The role is noted even if no node follows, so that ways which differ only in their roles count
  // as different questions.
  question_.told.push_back(double(side.role));
  // The node of the last way belongs to a system that has been replaced. Corners test for null
  // before they bind to an edge.
  side.node = nullptr;
  if (side.role == Role::Follower || side.isFreeForm) return;
  side.node = MakeNode(edge);
  if (!side.node) return;
  // A told edge is fixed where the solve has put it, or where it was if it has not changed.
  if (side.role == Role::Told) return Give(side.node, side.isChanged ? ToTransition(side.change) : Transition(), true);
  if (IsLine(side.before)) return;
  // What the solve has given another radius may need that.
  const bool isSized = side.change.GetChange() & kNewRadii;
  // A locked radius is held at the solved value. A round corner is held too, unless the solve has
  // changed its radius.
  if (side.keepsRadius || (side.roundsCorner && !isSized)) {
    TypedBond::Add(DimSysDTypeRadius, {side.node}, side.solved.GetRadius());
  }
  const std::optional<Vec> way = side.roundsCorner ? FindWayBeside(edge) : std::nullopt;
  // This is a place to start from, not a condition, so the system may still move the arc.
  if (way) Give(side.node, Shift(*way), false);
}

void WireCorners::AddNode(int vertex, Corner& corner) {
  const Vec old = kernel_.VertexGetPosition(vertex);
  corner.node = MakeNode(vertex);
  if (!corner.node) return;
  for (const int edge : corner.edges) {
    const Side& side = *sides_[edge];
    // Free curves have no node that the corner could be bound to. Their tangent stands in for
    // them.
    if (side.isFreeForm) AddTangent(edge, vertex, corner);
    TypedBond* const end = side.node ? TypedBond::Add(DimSysDTypeCoincident, {corner.node, side.node}) : nullptr;
    // All other smooth joints the library finds itself.
    const int next = end && IsEllipse(side.before) && corner.edges.size() == 2 ? FindSmoothNeighbour(edge, vertex) : 0;
    if (!next || !sides_[next]->node || !IsCircle(sides_[next]->before)) continue;
    auto* const joint =
        TypedBond::Create(*question_.system, DimSysDTypeTangent, {side.node, sides_[next]->node}, 0, &old);
    // Ties the end and the point of touch to one parameter on the ellipse, so the two curves touch
    // at the corner and not at another place.
    if (joint->AddToQuaSen()) EqualParameterConstraint::Create(*question_.system, side.node, end, joint)->AddToQuaSen();
  }
  if (corner.isStill) return Give(corner.node, Transition(), true);
  const std::optional<Vec> held = FindHeldPlace(vertex, corner);
  // A held place is fixed, while one that was only found as a start may still move in the solve.
  const Vec start = held ? *held : KeepSide(corner, old, FindStart(vertex, corner));
  // The system is given the way from the old place, not the new place itself.
  Give(corner.node, Shift(start - old), held.has_value());
}

// What has been told may cross a circle where the corner was, and once more.
Vec WireCorners::KeepSide(const Corner& corner, const Vec& old, const Vec& start) const {
  const auto isTold = [&](int edge) {
    const Side& side = *sides_.at(edge);
    return side.role == Role::Told && !side.isFreeForm && !IsEllipse(side.before);
  };
  // The choice between two crossings arises only where two told edges fix the corner between them.
  // Free curves and ellipses are left as they are.
  if (corner.edges.size() != 2 || !std::ranges::all_of(corner.edges, isTold)) return start;
  const Side *circle = &*sides_.at(corner.edges[0]), *other = &*sides_.at(corner.edges[1]);
  if (!IsCircle(circle->before)) std::swap(circle, other);
  const bool isThere = LiesOn(circle->after, start) && LiesOn(other->after, start);
  // The start is kept if it already lies on both curves, or if neither is a circle, as two lines
  // cross just once.
  if (isThere || !IsCircle(circle->before)) return start;
  return KeepCrossing(circle->before, other->before, old, circle->after, other->after, start);
}

// A free curve is no node. What follows others beside it runs on into its tangent: smooth arcs, and lines where it has
// been told to go.
void WireCorners::AddTangent(int curve, int vertex, const Corner& corner) {
  const Side& side = *sides_[curve];
  const auto next = sides_.find(FindSmoothNeighbour(curve, vertex));
  const bool hasFollower =
      next != sides_.end() && next->second->role == Role::Free && (next->second->isSmooth || side.isChanged);
  Dir way;
  // The old tangent says nothing about a curve that has been given a new shape, and a dragged
  // corner must not be bound to a line.
  if (!hasFollower || (side.change.GetChange() & kNewCurve) || way_.freedom == Freedom::All || IsDragged(vertex) ||
      !kernel_.EdgeGetTangentAtVertex(curve, vertex, way)) {
    return;
  }
  GeometryBase* const tangent = GLine::Create(*question_.system, kernel_.VertexGetPosition(vertex), way);
  tangent->AddToQuaSen();
  // The tangent goes with the curve and is fixed there, so the corner can only slide along it.
  Give(tangent, side.isChanged ? ToTransition(side.change) : Transition(), true);
  TypedBond::Add(DimSysDTypeCoincident, {corner.node, tangent});
  // A line has to lie in the tangent as a whole. For an arc it is enough here that the corner
  // does.
  if (IsLine(next->second->before)) TypedBond::Add(DimSysDTypeCoincident, {next->second->node, tangent});
  // The tag is noted because the same numbers could come from the tangent of another curve.
  question_.told.push_back(double(curve));
}

// Gives the new place, not the way to it, so callers that want a shift subtract the old position.
// The recorded changes are asked first, then the solver's own node. A vertex that neither knows
// has no answer.
std::optional<Vec> WireCorners::AskSolver(int vertex) const {
  if (!vertex) return std::nullopt;
  GeometryChangeForUpdate change;
  if (changes_.entities.EntityHasAChange(interaction_->EntityGetParentBody(vertex), vertex, &change)) {
    return Move(change, kernel_.VertexGetPosition(vertex));
  }
  Geometry* const node = solver_->FindGeometry({vertex, nullptr}, false);
  if (!node) return std::nullopt;
  update_.GetGeometryTransformFromSolver(node, &change);
  return Move(change, kernel_.VertexGetPosition(vertex));
}

// Where a free curve that keeps its shape ends. Else where the solver has it, unless an edge that it holds there has
// left it; or where an edge that has moved takes it.
std::optional<Vec> WireCorners::FindHeldPlace(int vertex, const Corner& corner) const {
  const auto areAll = [&](auto&& is) {
    return std::ranges::all_of(corner.edges, [&](int edge) { return is(*sides_.at(edge)); });
  };
  const Vec old = kernel_.VertexGetPosition(vertex);
  // A dragged vertex skips this rule, as the drag decides its place.
  for (const int edge : IsDragged(vertex) ? Edges() : corner.edges) {
    const Side& side = *sides_.at(edge);
    const bool keepsShape = side.isFreeForm && !side.canGiveWay && !(side.change.GetChange() & kNewCurve);
    if (keepsShape) return Move(side.change, old);
  }
  const std::optional<Vec> known = AskSolver(vertex);
  // Reads the known place without a test, so it may be used only once that place has been found to
  // exist, as the conditions below take care of.
  const auto endsThere = [&](const Side& side) { return side.isFreeForm || LiesOn(side.after, *known); };
  // An edge speaks against the solver's place only if it has changed, cannot give way and no
  // longer runs through it.
  const auto canEndThere = [&](const Side& side) { return !side.isChanged || side.canGiveWay || endsThere(side); };
  if (known && areAll(canEndThere)) {
    const auto staysThere = [&](const Side& side) {
      return side.isFreeForm || (side.role == Role::Told && endsThere(side));
    };
    const auto isSmooth = [](const Side& side) { return side.canGiveWay && side.isSmooth; };
    // With enough freedom in this way, the solver's place is also kept where the solver has
    // changed all edges of the corner, unless they are all smooth arcs that can give way.
    const bool isSolved =
        way_.freedom >= Freedom::Solved && areAll([](const Side& side) { return side.isChanged; }) && !areAll(isSmooth);
    if (isSolved || areAll(staysThere) || IsDragged(vertex) || IsPlacedByRelations(vertex, corner.edges)) return known;
  }
  for (const int edge : corner.edges) {
    const Side& side = *sides_.at(edge);
    if (!side.isChanged || side.role != Role::Told) continue;
    if (side.isFreeForm) return known && areAll(canEndThere) ? *known : Move(side.change, old);
    // For a full circle the list is the same edge twice, so the count is 2 of 2 and the edge
    // counts as alone.
    const bool isAlone = std::ranges::count(corner.edges, edge) == std::ssize(corner.edges);  // a circle comes twice
    if (isAlone || (corner.isBeside && way_.lead == Lead::Stay)) return Project(side.after, Move(side.change, old));
  }
  // No place is held, and the corner is free to slide from where FindStart puts it.
  return std::nullopt;
}

// From where it slides.
Vec WireCorners::FindStart(int vertex, const Corner& corner) const {
  const Vec old = kernel_.VertexGetPosition(vertex);
  // A smooth arc that is free in the system takes its corner along, so the two start together.
  for (const int edge : corner.edges) {
    const Side& side = *sides_.at(edge);
    const std::optional<Vec> way = side.role == Role::Free && side.isSmooth ? FindWayBeside(edge) : std::nullopt;
    if (way) return old + *way;
  }
  const std::optional<Vec> known = AskSolver(vertex);
  const auto isLeft = [&](int edge) {
    const Side& side = *sides_.at(edge);
    return side.isChanged && !side.isFreeForm && !LiesOn(side.after, *known);
  };
  // The solver's place is a good start only while no changed edge has left it. Free curves are not
  // asked.
  if (known && std::ranges::none_of(corner.edges, isLeft)) return *known;
  const auto isTold = [this](int edge) { return sides_.at(edge)->isChanged && sides_.at(edge)->role == Role::Told; };
  // The first edge that has changed and is told leads the corner. Without one it starts from its
  // old place.
  const auto leading = std::ranges::find_if(corner.edges, isTold);
  if (leading == corner.edges.end()) return old;
  // A line has no place along itself: one that shifts takes its corner only across.
  const Side& side = *sides_.at(*leading);
  // For a line along y = 0 that is moved by (7, 3), the corner (10, 0) starts at (10, 3), not at
  // (17, 3).
  const bool shifts = IsLine(side.before) && AreDirsEqual(side.before.GetDirection(), side.after.GetDirection());
  return shifts ? Project(side.after, old) : Move(side.change, old);
}

// How far a smooth arc goes between lines. Beside another arc that has moved it need not go far, but where the joint is
// taken past its centre it only gets there from the other side.
std::optional<Vec> WireCorners::FindWayBeside(int arc) const {
  const GeometryData& own = sides_.at(arc)->before;
  const Vec centre = own.GetPosition(), axis(own.GetDirection());
  std::vector<std::pair<Vec, Dir>> lines;  // as far from its sides as the centre is
  for (const int vertex : kernel_.EdgeGetVertices(arc)) {
    const Vec joint = kernel_.VertexGetPosition(vertex);
    // A dragged corner decides for the whole arc, unless this way lets it slide.
    if (way_.lead != Lead::Slide && IsDragged(vertex)) return AskSolver(vertex).value_or(joint) - joint;
    for (const int edge : kernel_.VertexGetOtherEdges(arc, vertex)) {
      const auto known = sides_.find(edge);
      if (known == sides_.end() || known->second->isFreeForm) continue;
      const Side& side = *known->second;
      const bool isTold = side.isChanged && side.role == Role::Told;
      if (isTold && !IsLine(side.before) && way_.lead != Lead::Slide) {
        return Project(side.after, Move(side.change, joint)) - joint;
      }
      if (!IsLine(side.before)) continue;
      const Dir way = side.after.GetDirection();
      // Tells on which side of the line the centre lies, measured before the change, so that the
      // arc stays on that side.
      const bool isLeft = DotProduct(CrossProduct(axis, Vec(side.before.GetDirection())), centre - joint) > 0;
      // Example with radius 2, centre (2, 2) and axis z between the lines y = 0 and x = 0. If y =
      // 0 moves to y = 3, the shifted lines are y = 5 and x = 2. They meet at (2, 5), and the way
      // is (0, 3).
      const Vec aside = (isLeft ? 1 : -1) * own.GetRadius() * CrossProduct(axis, Vec(way));
      lines.emplace_back(side.after.GetPosition() + aside, way);
    }
  }
  Vec meeting, unused;
  if (lines.empty()) return std::nullopt;
  const bool haveMet = lines.size() == 2 && GetClosestPointsOfLines(lines[0].first, lines[0].second, lines[1].first,
                                                                    lines[1].second, &meeting, &unused);
  // With a single line, or two that do not meet, the centre goes square to the first one until its
  // distance is right.
  return (haveMet ? meeting : ProjectPointOnLine(centre, lines[0].first, lines[0].second)) - centre;
}

void WireCorners::TakeAnswer() {
  for (auto& [edge, side] : sides_) {
    // Told sides keep what they were given, and followers are fitted once the corners are known.
    if (side->role != Role::Free) continue;
    side->change = ToChange(question_.system->GetTransition(side->node));
    side->after = Apply(side->change, side->before);
  }
  for (const auto& [vertex, corner] : corners_) {
    const Transition change = question_.system->GetTransition(corner.node);
    for (const int each : corner.joined) {
      // Joined vertices start from the one position of the vertex that has the node, so they end
      // in the same place. A change of kind 0 leaves them there.
      places_[each] = kernel_.VertexGetPosition(vertex);
      if (change.kind) TransformPositionByKernelMatrix(change.matrix, places_[each]);
    }
  }
}

}  // namespace VOVERAD019
