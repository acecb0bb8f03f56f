#include "update/WireCorners.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "configure/ReblendChainArray.h"
#include "features/ModelDataCache.h"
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

Transition Shift(const Vec& way) {
  Transition shift;
  shift.kind = Transition::Moved;
  shift.matrix = Xform(Rot(), way).ToKernelTransform();
  return shift;
}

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

// Whether a relation only wants another direction of an edge, or of those beside it. That takes no length.
bool TurnsBeside(Relation& relation, int edge) {
  const QOR::RelationType type = relation.GetRelationType();
  const bool isOfDirections =
      type == QOR::RelationTypeParallel || type == QOR::RelationTypePerpendicular || type == QOR::RelationTypeAngle;
  const std::vector<int> beside = BXUtils().EdgeGetAdjacentEdges(edge);
  const auto isThere = [&](const ReferenceBase* end) {
    return end->GetEntityTag() == edge || std::ranges::count(beside, end->GetEntityTag()) > 0;
  };
  bool isSatisfied = true;
  return isOfDirections && std::ranges::any_of(relation.GetReferences(), isThere) &&
         relation.IsSatisfied(isSatisfied) && !isSatisfied;
}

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

std::optional<StepOutcome> WireCorners::Place() {
  using enum Freedom;
  if (!Collect()) return std::nullopt;
  if (IsDraggedAsOne()) {
    for (auto& [vertex, place] : places_) place = Move(sides_.begin()->second->change, place);
    AddChanges({});
    return StepOutcome();
  }
  const auto findPlaces = [this](Freedom freedom) { return FindPlaces(freedom); };
  if (!corners_.empty() && std::ranges::none_of(std::array{Beside, SmoothArcs, FreeArcs, All}, findPlaces)) {
    if (operations_.GetStepFaceType() != QOR::StepFaceOff) return std::nullopt;  // an edge may come between
    const std::set<int>& changed = changes_.changedEdges;
    return Refusal{"drawing", "its edges would not meet any more", {changed.begin(), changed.end()}};
  }
  for (auto& [edge, side] : sides_) {
    if (side->role != Role::Free) continue;
    side->change = ToChange(system_->GetTransition(side->node));
    side->after = Apply(side->change, side->before);
  }
  const auto kinked = std::ranges::find_if(sides_, [this](const auto& side) { return HasKink(side.first); });
  if (kinked != sides_.end())
    return Refusal{"drawing", "a round corner has no room between its sides", {kinked->first}};
  std::set<int> following;
  for (auto& [edge, side] : sides_) {
    const bool isLeft = IsLeft(edge, *side);
    if (isLeft && (!side->canGiveWay || !Follow(edge))) return std::nullopt;
    if (!isLeft && side->role == Role::Follower) side->change = {};
    const bool takesNewWay = side->role == Role::Free || side->role == Role::Follower || isLeft || side->takesOwnWay;
    if (takesNewWay && (side->isChanged || side->change.GetChange())) following.insert(edge);
  }
  const auto turned = std::ranges::find_if(sides_, [this](const auto& side) { return IsTurnedRound(side.first); });
  if (turned != sides_.end()) return Refusal{"drawing", "an edge would pass its corner, or lose it", {turned->first}};
  AddChanges(following);
  return StepOutcome();
}

// What lies beside the change.

bool WireCorners::Collect() {
  for (const int edge : changes_.changedEdges) {  // also those without corners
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
      const Side& side = *GetSide(edge);
      return side.isChanged && !(side.canGiveWay && side.isSmooth);
    };
    corner.isBeside =
        IsDragged(vertex) || IsPlacedByRelations(vertex, corner.edges) || std::ranges::any_of(corner.edges, isSolved);
    for (const int edge : corner.edges) {
      Side& side = *GetSide(edge);
      side.isBeside = side.isBeside || corner.isBeside || side.isSmooth;
    }
  }
  if (!ReachSmoothArcs()) return false;
  for (auto& [edge, side] : sides_) {
    GoAlong(edge, *side);
    for (const int end : side->isFreeForm ? Edges() : kernel_.EdgeGetVertices(edge)) {
      if (end && places_.emplace(end, kernel_.VertexGetPosition(end)).second) {
        corners_[end] = {.joined = {end}, .isStill = true};
      }
      const auto corner = corners_.find(end);
      if (corner != corners_.end() && corner->second.isStill) corner->second.edges.push_back(edge);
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
  if (places_.contains(vertex)) return true;
  Corner& corner = corners_[vertex];
  GetCornerEdges(vertex, corner);
  for (const int each : corner.joined) places_[each] = kernel_.VertexGetPosition(each);
  return std::ranges::all_of(corner.edges, [this](int edge) { return GetSide(edge) != nullptr; });
}

// Edges without length join vertices to one corner.
void WireCorners::GetCornerEdges(int vertex, Corner& found) {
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
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const int edge = reached[i];
    const Side side = *GetSide(edge);
    if (side.isFreeForm || !side.canGiveWay || !side.isBeside) continue;
    for (const int end : kernel_.EdgeGetVertices(edge)) {
      const int next = end && !places_.contains(end) ? FindSmoothNeighbour(edge, end) : 0;
      if (!next) continue;
      const bool isCornerNext = FindRoundCorner(next).has_value();
      if (!side.isSmooth && !isCornerNext && !FindRoundEnd(next)) continue;
      if (!AddCorner(end)) return false;
      if (side.isSmooth || !isCornerNext) continue;
      GetSide(next)->isBeside = true;
      reached.push_back(next);
    }
  }
  return true;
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
    if (!line.isChanged || line.isFreeForm || !IsLine(line.before) ||
        !AreDirsParallel(line.before.GetDirection(), line.after.GetDirection())) {
      return;
    }
    const Vec joint = kernel_.VertexGetPosition(vertex);
    const auto ends = GetCorners(others[0]);
    const int other = ends[ends[0] == vertex ? 1 : 0];
    const Vec end = other ? kernel_.VertexGetPosition(other) : joint;
    behind.push_back(AskSolver(other).value_or(Move(line.change, end)) - end);
    across.push_back(Project(line.after, joint) - joint);
    if (IsDragged(vertex)) dragged = AskSolver(vertex).value_or(joint) - joint;
    last = others[0];
  }
  if (across.size() != 2) return;
  const bool areAlike = ArePositionsCoincident(across[0], across[1]);
  if (!areAlike && (dragged || !ArePositionsCoincident(behind[0], behind[1]))) return;
  const Vec way = areAlike ? dragged.value_or(across[0]) : behind[0];
  if (IsZeroLengthVec(way)) return;
  side.isChanged = side.takesOwnWay = true;
  side.change = ToChange(Shift(way));
  side.after = Apply(side.change, side.before);
}

WireCorners::Side* WireCorners::GetSide(int edge) {
  const auto [known, isNew] = sides_.try_emplace(edge);
  if (!isNew) return &*known->second;
  Side side;
  side.before = side.after = GeometryData({edge, nullptr});
  const EntityClass shape = kernel_.EntityGetGeometryClass(edge);
  side.isFreeForm = shape == EntityClass::Bcurve || shape == EntityClass::Conic;
  side.isChanged = changes_.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &side.change) &&
                   side.change.GetChange();
  if (side.change.GetChange() & GeometryChangeForUpdate::ArcFlipped) TurnOver(edge, side);
  const bool isRound = IsCircle(side.before) || IsEllipse(side.before);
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
  side.roundsCorner = FindRoundCorner(edge).has_value();
  side.isSmooth = side.roundsCorner || FindRoundEnd(edge);
  side.isRib = std::ranges::any_of(GetCorners(edge), [edge](int vertex) { return IsRib(edge, vertex); });
  FindWhatHolds(edge, side);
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
  side.change.SetTransform(Xform(Xform(side.change.GetTransform()), Xform(half, centre - half * centre)));
  side.change.SetChange(side.change.GetChange() & ~GeometryChangeForUpdate::ArcFlipped);
  side.takesOwnWay = true;
}

// By more than its corners, or the round corner that it makes.
bool WireCorners::IsTiedToOthers(int edge) const {
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  const auto keepsDistance = [this](const Reference* head) {
    const int entity = head ? head->GetEntityTag() : 0;
    return !edit_.connections.GetDependentObjectsOfType(entity, ConfigureConnectionTypeOffsetRelation).empty();
  };
  const auto hasOthers = [&](const EquivalenceClass* alike) {
    return alike->GetAllReferences().size() > 1 || keepsDistance(alike->GetHeadReference());
  };
  if (!kernel_.EntityGetOffsetEntities(edge).empty() ||
      (reference && std::ranges::any_of(reference->GetEquivalenceClasses(), hasOthers))) {
    return true;
  }
  const ReblendChain* const own = edit_.connections.GetReblendChainArray().ContainsTagAsBlend(edge);
  const bool keepsRadius = own ? IsEqualLinear(own->GetRadius(), GeometryData({edge, nullptr}).GetRadius())
                               : FindRoundCorner(edge).has_value();
  return std::ranges::any_of(edit_.connections.GetDependentObjects(edge), [&](const ConfigureConnection* connection) {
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
  side.keepsRadius = IsEllipse(side.before) ? options.GetLockEllipseRadius() || options.GetLockEllipseMinorRadius()
                                            : options.GetLockCircleRadius();
  if (!reference) return;
  for (const Object* const user : reference->GetUsingObjects()) {
    const auto* const relation = dynamic_cast<const Relation*>(user);
    const auto* const rule = dynamic_cast<const Rule*>(user);
    const auto* const rounded = dynamic_cast<const VirtualVertex*>(user);
    const auto* const pattern = dynamic_cast<const Pattern*>(user);
    const bool isRadius = relation && (relation->GetRelationType() == QOR::RelationTypeRadius ||
                                       relation->GetRelationType() == QOR::RelationTypeMinorRadius);
    if (isRadius) side.keepsRadius = true;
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
             return std::ranges::count(relation.GetReferences(), other, &ReferenceBase::GetEntityTag) > 0 &&
                    kernel_.EdgeGetTangentAtVertex(edge, corner, own) &&
                    kernel_.EdgeGetTangentAtVertex(other, corner, beside) && AreDirsParallel(own, beside);
           });
  });
}

// Whether a relation asks for the corner itself, or for how long one of its edges is.
bool WireCorners::IsPlacedByRelations(int corner, const Edges& edges) const {
  const auto findRelations = [this](int entity) {
    const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
    return reference ? reference->GetRelations() : std::vector<Relation*>();
  };
  return !findRelations(corner).empty() || std::ranges::any_of(edges, [&](int edge) {
    return std::ranges::any_of(findRelations(edge), [](const Relation* relation) {
      const QOR::RelationType type = relation->GetRelationType();
      return Relation::IsLengthType(type) || type == QOR::RelationTypeMidPoint;
    });
  });
}

// The system.

// Corners slide along the edges beside the change. Where they cannot, one of several edges turns there, or the corner
// goes along with what has moved and all turn. At last that comes first: kinks cost less than going far.
bool WireCorners::FindPlaces(Freedom freedom) {
  freedom_ = freedom;
  std::set<int> beside;
  for (const auto& [vertex, corner] : corners_) {
    if (corner.isBeside) beside.insert(vertex);
  }
  const auto solve = [this](const std::set<int>& carried) {
    carried_ = carried;
    const bool isSolved = Solve();
    carried_.clear();
    return isSolved;
  };
  if (freedom == Freedom::All) return solve(beside) || solve({});
  if (solve({})) return true;
  for (const int vertex : beside) {
    const int turning = FindEdgeToTurn(vertex);
    if (turning) return Solve(turning);
  }
  return (beside.size() > 1 && std::ranges::any_of(beside, [&](int vertex) { return solve({vertex}); })) ||
         (!beside.empty() && solve(beside));
}

// The one of several that takes the corner least far when it turns alone; 0 for none.
int WireCorners::FindEdgeToTurn(int vertex) {
  const Edges edges = corners_[vertex].edges;
  const auto canTurn = [this](int edge) {
    const Side& side = *sides_[edge];
    return !side.isChanged && side.canGiveWay && !side.isFreeForm && IsLine(side.before);
  };
  if (std::ranges::count_if(edges, canTurn) < 2) return 0;
  int best = 0;
  double least = 0;
  for (const int edge : edges) {
    if (!canTurn(edge) || !Solve(edge)) continue;
    const double way = (places_[vertex] - kernel_.VertexGetPosition(vertex)).Length();
    if (!best || way < least) best = edge, least = way;
  }
  return best;
}

// Also takes the answer over. One more line may turn.
bool WireCorners::Solve(int turning) {
  ChooseRoles(turning);
  const auto sets = [](const auto& side) { return side.second->role == Role::Free && side.second->isSmooth; };
  goesAlong_ = false;
  if (Ask()) return true;
  goesAlong_ = std::ranges::any_of(sides_, sets);
  return goesAlong_ && Ask();
}

bool WireCorners::Ask() {
  system_ = DimSys::CreateDimSys3D(
      GetQS3XVersion(interaction_->GetInterfaceVersion(), QOR::InterfaceManager::GetCurrentVersion()), nullptr);
  system_->SetUserExtension(extension_.get());
  planes_.clear();
  const bool isPlain = freedom_ != Freedom::All;
  told_ = {double(isPlain), double(goesAlong_)};
  for (auto& [edge, side] : sides_) AddNode(edge, *side);
  for (auto& [vertex, corner] : corners_) AddNode(vertex, corner);
  // More freedom often comes to the same.
  if (failed_.contains(told_)) return false;
  if (!system_->Follow(isPlain)) {
    failed_.insert(std::move(told_));
    return false;
  }
  TakeAnswer();
  return std::ranges::none_of(sides_, [this](const auto& side) { return LooksBack(side.first); });
}

// Whether a line that is dragged has turned by more than a right angle, but its corners would have it turn less, or
// leave nothing of it.
bool WireCorners::LooksBack(int edge) const {
  const Side& side = *sides_.at(edge);
  if (side.isFreeForm || !side.isChanged || !IsLine(side.before)) return false;
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  const Vec way = Move(side.change, from[1]) - Move(side.change, from[0]);
  return DotProduct(way, from[1] - from[0]) < 0 && DotProduct(way, to[1] - to[0]) < LinearTolerance * way.Length() &&
         IsDragged(edge);
}

// Whether a line runs smoothly into arcs at both ends, which do not follow it. It touches both wherever they go.
bool WireCorners::IsBetweenArcs(int edge) const {
  return std::ranges::all_of(GetCorners(edge), [&](int vertex) {
    const auto arc = sides_.find(FindSmoothNeighbour(edge, vertex));
    return arc != sides_.end() && IsCircle(arc->second->before) &&
           (arc->second->isChanged || !arc->second->roundsCorner);
  });
}

void WireCorners::ChooseRoles(int turning) {
  for (auto& [edge, side] : sides_) {
    const bool isArc = !side->isFreeForm && !IsLine(side->before), canFollow = side->canGiveWay && side->isBeside;
    const Freedom least = side->isSmooth ? Freedom::SmoothArcs : Freedom::All;
    if (side->isRib && side->canGiveWay) {
      side->role = Role::Follower;
    } else if (side->isChanged) {
      const bool staysSolved = !side->canGiveWay || !isArc || freedom_ < least;
      side->role = staysSolved ? Role::Told : side->isSmooth ? Role::Free : Role::Follower;
    } else if (side->isFreeForm) {
      side->role = side->canGiveWay ? Role::Follower : Role::Still;
    } else if (side->isSmooth) {
      side->role = canFollow ? Role::Free : Role::Still;
    } else if (isArc) {
      side->role = canFollow && freedom_ >= Freedom::FreeArcs ? Role::Follower : Role::Still;
    } else {
      side->role = canFollow && IsBetweenArcs(edge) ? Role::Free : Role::Still;
    }
  }
  // Lines turn where a corner must go.
  const auto turn = [this](int edge) {
    Side& side = *sides_[edge];
    const bool canTurn = (!side.isChanged || freedom_ == Freedom::All) && side.canGiveWay && side.isBeside &&
                         !side.isFreeForm && IsLine(side.before);
    if (canTurn) side.role = Role::Free;
  };
  if (turning) turn(turning);
  std::vector<int> left;
  for (const auto& [vertex, corner] : corners_) {
    const std::optional<Vec> place = corner.isStill ? std::nullopt : FindHeldPlace(vertex, corner);
    for (const int edge : place ? corner.edges : Edges()) {
      if (!sides_[edge]->isFreeForm && !LiesOn(sides_[edge]->before, *place)) left.push_back(edge);
    }
  }
  std::ranges::for_each(left, turn);
}

// In the plane of its drawing.
GeometryBase* WireCorners::MakeNode(int entity, bool isStill) {
  Profile* profile = nullptr;
  interaction_->IsProfileEntity(entity, &profile);
  GeometryBase*& plane = planes_[profile];
  if (!plane) {
    Vec origin;
    Dir normal, right;
    profile->GetPlaneDefinition(origin, normal, right);
    plane = GPlane::Create(*system_, origin, normal);
    plane->AddToQuaSen();
    plane->Fix(true);
  }
  GeometryBase* const node = Geometry::Create(*system_, {entity, nullptr}, nullptr, false);
  node->AddToQuaSen();
  TypedBond::Add(DimSysDTypeCoincident, {plane, node});
  if (isStill) system_->Give(node, Transition(), true);
  return node;
}

void WireCorners::AddNode(int edge, Side& side) {
  told_.push_back(double(side.role));
  side.node = nullptr;
  if (side.role == Role::Follower || side.isFreeForm) return;
  side.node = MakeNode(edge, side.role == Role::Still);
  if (side.role == Role::Told) system_->Give(side.node, ToTransition(side.change), true);
  if (side.role != Role::Free || IsLine(side.before)) return;
  if ((side.keepsRadius || side.roundsCorner) && !(side.change.GetChange() & kNewRadii)) {
    TypedBond::Add(DimSysDTypeRadius, {side.node}, side.before.GetRadius());
  }
  const std::optional<Vec> way = side.roundsCorner ? FindWayBeside(edge) : std::nullopt;
  if (way) system_->Give(side.node, Shift(*way), false);
}

void WireCorners::AddNode(int vertex, Corner& corner) {
  const Vec old = kernel_.VertexGetPosition(vertex);
  corner.node = MakeNode(vertex, corner.isStill);
  for (const int edge : corner.edges) {
    const Side& side = *sides_[edge];
    if (side.isFreeForm) AddTangent(edge, vertex, corner);
    TypedBond* const end = side.node ? TypedBond::Add(DimSysDTypeCoincident, {corner.node, side.node}) : nullptr;
    // All other smooth joints the library finds itself.
    const int next = end && IsEllipse(side.before) && corner.edges.size() == 2 ? FindSmoothNeighbour(edge, vertex) : 0;
    if (!next || !sides_[next]->node || !IsCircle(sides_[next]->before)) continue;
    auto* const joint = TypedBond::Create(*system_, DimSysDTypeTangent, {side.node, sides_[next]->node}, 0, &old);
    if (joint->AddToQuaSen()) EqualParameterConstraint::Create(*system_, side.node, end, joint)->AddToQuaSen();
  }
  if (corner.isStill) return;
  const std::optional<Vec> held = FindHeldPlace(vertex, corner);
  const Vec way = held.value_or(FindStart(vertex, corner)) - old;
  system_->Give(corner.node, Shift(way), held.has_value());
  told_.insert(told_.end(), {double(held.has_value()), way.x, way.y, way.z});
}

// A free curve is no node. Where it stays and a smooth arc follows others, that arc runs on into its tangent.
void WireCorners::AddTangent(int curve, int vertex, const Corner& corner) {
  const auto arc = sides_.find(FindSmoothNeighbour(curve, vertex));
  const bool isFollowed = arc != sides_.end() && arc->second->isSmooth && arc->second->canGiveWay &&
                          (arc->second->role == Role::Free || arc->second->role == Role::Told);
  Dir way;
  if (sides_[curve]->isChanged || freedom_ > Freedom::SmoothArcs || !isFollowed ||
      !kernel_.EdgeGetTangentAtVertex(curve, vertex, way)) {
    return;
  }
  GeometryBase* const tangent = GLine::Create(*system_, kernel_.VertexGetPosition(vertex), way);
  tangent->AddToQuaSen();
  tangent->Fix(true);
  TypedBond::Add(DimSysDTypeCoincident, {corner.node, tangent});
  told_.push_back(double(curve));
}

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
  for (const int edge : IsDragged(vertex) ? Edges() : corner.edges) {
    const Side& side = *sides_.at(edge);
    const bool keepsShape = side.isFreeForm && !side.canGiveWay && !(side.change.GetChange() & kNewCurve);
    if (keepsShape) return Move(side.change, old);
  }
  const std::optional<Vec> known = AskSolver(vertex);
  const auto endsThere = [&](const Side& side) { return side.isFreeForm || LiesOn(side.after, *known); };
  const auto canEndThere = [&](const Side& side) { return !side.isChanged || side.canGiveWay || endsThere(side); };
  if (known && areAll(canEndThere)) {
    const auto staysThere = [&](const Side& side) {
      return side.isFreeForm || ((side.role == Role::Told || side.role == Role::Still) && endsThere(side));
    };
    const auto isSmooth = [](const Side& side) { return side.canGiveWay && side.isSmooth; };
    const bool isSolved =
        freedom_ > Freedom::Beside && areAll([](const Side& side) { return side.isChanged; }) && !areAll(isSmooth);
    if (isSolved || areAll(staysThere) || IsDragged(vertex) || IsPlacedByRelations(vertex, corner.edges)) return known;
  }
  for (const int edge : corner.edges) {
    const Side& side = *sides_.at(edge);
    if (!side.isChanged || side.role != Role::Told) continue;
    if (side.isFreeForm) return known && areAll(canEndThere) ? *known : Move(side.change, old);
    const bool isAlone = std::ranges::count(corner.edges, edge) == std::ssize(corner.edges);  // a circle comes twice
    if (isAlone || carried_.contains(vertex)) return Project(side.after, Move(side.change, old));
  }
  return std::nullopt;
}

// From where it slides.
Vec WireCorners::FindStart(int vertex, const Corner& corner) const {
  const Vec old = kernel_.VertexGetPosition(vertex);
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
  if (known && std::ranges::none_of(corner.edges, isLeft)) return *known;
  const auto isTold = [this](int edge) { return sides_.at(edge)->role == Role::Told; };
  const auto leading = std::ranges::find_if(corner.edges, isTold);
  if (leading == corner.edges.end()) return old;
  // A line has no place along itself: one that shifts takes its corner only across.
  const Side& side = *sides_.at(*leading);
  const bool shifts = IsLine(side.before) && AreDirsEqual(side.before.GetDirection(), side.after.GetDirection());
  return shifts ? Project(side.after, old) : Move(side.change, old);
}

// How far the edge has gone that a smooth arc follows. Beside another arc it need not go far, but where the joint is
// taken past its centre it only gets there from the other side.
std::optional<Vec> WireCorners::FindWayBeside(int arc) const {
  for (const int vertex : kernel_.EdgeGetVertices(arc)) {
    const Vec joint = kernel_.VertexGetPosition(vertex);
    if (goesAlong_ && IsDragged(vertex)) return AskSolver(vertex).value_or(joint) - joint;
    for (const int edge : kernel_.VertexGetOtherEdges(arc, vertex)) {
      const auto known = sides_.find(edge);
      if (known == sides_.end() || known->second->role != Role::Told || known->second->isFreeForm) continue;
      const Side& side = *known->second;
      if (IsLine(side.before)) return Project(side.after, joint) - joint;
      if (goesAlong_) return Project(side.after, Move(side.change, joint)) - joint;
    }
  }
  return std::nullopt;
}

void WireCorners::TakeAnswer() {
  for (const auto& [vertex, corner] : corners_) {
    const Transition change = system_->GetTransition(corner.node);
    for (const int each : corner.joined) {
      places_[each] = kernel_.VertexGetPosition(vertex);
      if (change.kind) TransformPositionByKernelMatrix(change.matrix, places_[each]);
    }
  }
}

// Whether a round corner that follows its sides has left one of them.
bool WireCorners::HasKink(int edge) const {
  const Side& side = *sides_.at(edge);
  if (side.role != Role::Free || !side.roundsCorner) return false;
  return std::ranges::any_of(GetCorners(edge), [&](int vertex) {
    const auto next = sides_.find(FindSmoothNeighbour(edge, vertex));
    if (next == sides_.end() || next->second->isFreeForm || next->second->role == Role::Follower) return false;
    const Vec joint = places_.at(vertex);
    const Dir own(GetTangent(side.after, joint)), other(GetTangent(next->second->after, joint));
    const double sine = CrossProduct(Vec(own), Vec(other)).Length();
    return sine > SmoothTolerance && !IsZeroLinear(sine * side.after.GetRadius());  // a small arc is less exact
  });
}

// A line whose ends have passed each other runs back on the arc that it ran smoothly into, and of an arc whose ends
// have met nothing is left. Nor may a relation take an open end past the other one; who drags it there by hand, or lays
// it on something, means it.
bool WireCorners::IsTurnedRound(int edge) const {
  const Side& side = *sides_.at(edge);
  if (side.isFreeForm) return false;
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  const bool haveMet = ArePositionsCoincident(to[0], to[1]);
  if (!IsLine(side.before)) {
    return haveMet && !ArePositionsCoincident(from[0], from[1]) && std::ranges::count(GetCorners(edge), 0) == 0;
  }
  const Vec way = Move(side.change, from[1]) - Move(side.change, from[0]);
  const auto turnsBeside = [edge](Relation* relation) { return TurnsBeside(*relation, edge); };
  if (haveMet && std::ranges::any_of(operations_.GetRelationsMeant(), turnsBeside)) return true;
  // Only what is not dragged itself may lose its length between round corners.
  if (haveMet ? !IsDragged(edge) : DotProduct(to[1] - to[0], way) >= 0) return false;
  const bool isRelationDriven = !operations_.GetRelationsToChange().empty();
  return std::ranges::any_of(kernel_.EdgeGetVertices(edge), [&](int vertex) {
    if (vertex && FindSmoothNeighbour(edge, vertex)) return true;
    return places_.contains(vertex) && !ArePositionsCoincident(places_.at(vertex), kernel_.VertexGetPosition(vertex)) &&
           kernel_.VertexGetSingleOpenEdge(vertex) && IsPlacedByRelations(vertex, {edge}) &&
           (isRelationDriven || !IsDragged(vertex));
  });
}

}  // namespace VOVERAD019
