// The small system of the constraint library that one way to give way is asked of.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "geometry/GeometryUtils.h"
#include "host/Interface.h"
#include "interaction/Interaction.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverDimSysExtension.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/EqualParameterConstraint.h"
#include "solver/dimsys/Transitions.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"
#include "update/UpdateManager.h"
#include "update/drawings/DrawnCurves.h"
#include "update/drawings/WireCorners.h"

namespace VOVERAD019 {
namespace {

// Turns the edges and corners around an edit into a temporary constraint system, lets it move what
// is free, and writes the result back as changes of edges and places of corners. Solve is the way
// in: it gives the sides their roles, adds edges as nodes before the corners that are bonded to
// them, runs the system and takes its answer. Edges without a node are fitted to the new corners
// afterwards. The steps share sides_, corners_, places_ and way_, and a record of what the system
// was told lets Solve turn down a repeated question before solving it.
const GeometryChangeForUpdate kStays;
constexpr double kBeside = 1e-3;  // so far from where edges touch a joint may be left

// The radii are only read when their flag is set and are 0 otherwise, so a plain move hands over
// no radius.
Transition ToTransition(const GeometryChangeForUpdate& change) {
  const int kind = change.GetChange();
  return {.kind = kind,
          .matrix = change.GetTransform(),
          .radiusChange = kind & GeometryChangeForUpdate::RadiusChanged ? change.GetRadius() : 0,
          .minorRadiusChange = kind & GeometryChangeForUpdate::MinorRadiusChanged ? change.GetRadiusMinor() : 0};
}

// The way back from ToTransition. Both radii are copied whatever the kind is, as the kind still
// tells which of them changed.
GeometryChangeForUpdate ToChange(const Transition& transition) {
  GeometryChangeForUpdate change;
  change.SetChange(transition.kind);
  change.SetTransform(transition.matrix);
  change.SetRadius(transition.radiusChange);
  change.SetRadiusMinor(transition.minorRadiusChange);
  return change;
}

// Answers for the solver, which does not know these nodes.
class Extension : public SolverDimSysExtension {
 public:
  using SolverDimSysExtension::SolverDimSysExtension;
  bool GeometryAdded(GeometryBase*) override { return false; }
  bool ShouldContinue(DimSysAbortCode) override { return true; }  // it takes no time
};

}  // namespace

// What the library is asked. It lives as long as the way that asks.
struct WireCorners::Question {
  Question(Solver& solver, QOR::Version version)
      : extension(solver),
        system(DimSys::CreateDimSys3D(GetQS3XVersion(version, QOR::InterfaceManager::GetCurrentVersion()), nullptr)) {
    // The system keeps a pointer to the extension, so a Question must stay where it was built.
    system->SetUserExtension(&extension);
  }

  // In the plane of its drawing. Null when the kernel cannot tell of it.
  GeometryBase* Add(Interaction& interaction, int entity);
  GeometryBase* Find(int entity) const {  // null for what takes no part
    const auto found = nodes.find(entity);
    return found == nodes.end() ? nullptr : found->second;
  }
  void Give(GeometryBase* node, const GeometryChangeForUpdate& change, bool stays);

  // Declared before the system, so that it is built first and destroyed last: the system holds its
  // address until its own end.
  Extension extension;
  std::unique_ptr<DimSys> system;
  std::map<int, GeometryBase*> nodes;  // by edge or vertex
  ByObject<Profile, GeometryBase*> planes;
  Told told;            // all in which it differs from others about this drawing
  // Once false it stays false, and Solve then gives up without recording the question as asked.
  bool isWhole = true;  // all has found its drawing
};

// The system is three-dimensional, so a bond to the plane of its profile is what keeps a node in
// its drawing. An entity that belongs to no profile gets no node and spoils the whole question.
GeometryBase* WireCorners::Question::Add(Interaction& interaction, int entity) {
  Profile* profile = nullptr;
  GeometryBase* const node = interaction.IsProfileEntity(entity, &profile)
                                 ? Geometry::Create(*system, {entity, nullptr}, nullptr, false)
                                 : nullptr;
  isWhole = isWhole && node;
  if (!node) return nullptr;
  // One plane for each profile, made when its first entity comes and fixed, so that edges and
  // corners move within it and never take it along.
  GeometryBase*& plane = planes[profile];
  if (!plane) {
    Vec origin;
    Dir normal, right;
    profile->GetPlaneDefinition(origin, normal, right);
    plane = GPlane::Create(*system, origin, normal);
    plane->AddToQuaSen();
    plane->Fix(true);
  }
  node->AddToQuaSen();
  TypedBond::Add(DimSysDTypeCoincident, {plane, node});
  return nodes[entity] = node;
}

// With stays set the node is held where the change puts it; without it the change is only where
// the node starts from. Both the flag and the matrix go into the record that Solve compares. A
// change of kind 0 leaves only its flag there.
void WireCorners::Question::Give(GeometryBase* node, const GeometryChangeForUpdate& change, bool stays) {
  system->Give(node, ToTransition(change), stays);
  told.push_back(stays);
  const KernelMatrix& matrix = change.GetTransform();
  if (change.GetChange()) told.insert(told.end(), std::begin(matrix), std::end(matrix));
}

// False means that this way gives no answer: an entity has no drawing, the same question was asked
// before, the system found nothing, or an edge cannot follow its corners. The caller's set
// collects the records across calls, so two ways that come to the same roles and changes are
// solved once.
bool WireCorners::Solve(std::set<Told>& asked) {
  Question question(*solver_, interaction_->GetInterfaceVersion());
  // Three passes, as each needs the one before it complete: corners look up the nodes of their
  // edges, and starts and tangents depend on the roles of neighbours.
  for (auto& [edge, side] : sides_) side->role = ChooseRole(edge, *side);
  for (auto& [edge, side] : sides_) AddNode(question, edge, *side);
  for (auto& [vertex, corner] : corners_) AddNode(question, vertex, corner);
  if (!question.isWhole || !asked.insert(question.told).second) return false;
  if (!corners_.empty() && !question.system->Follow()) return false;
  TakeAnswer(question);
  // Free curves run on into the others.
  for (const bool isFreeForm : {false, true}) {
    // The first round takes lines and arcs, the second free curves. A free curve is checked for
    // kinks against its neighbours, so these must have their final shape by then.
    for (auto& [edge, side] : sides_) {
      if (side->IsFreeCurve() == isFreeForm && !FollowCorners(edge, *side)) return false;
    }
  }
  return true;
}

// An edge that its corners have left must be able to give way and be fitted by Follow, or the
// whole answer fails. A free curve that follows is also refitted when its ends still match but a
// joint has a kink.
bool WireCorners::FollowCorners(int edge, Side& side) {
  const bool isFollower = side.role == Role::Follower;
  const auto isKinked = [&](int vertex) { return vertex && HasKink(edge, vertex); };
  const bool isLeft =
      IsLeft(edge, side) || (isFollower && side.IsFreeCurve() && std::ranges::any_of(GetCorners(edge), isKinked));
  if (isLeft && (!side.canGiveWay || !Follow(edge))) return false;
  // A follower whose corners still fit needs no change, so one left from before is dropped, and
  // its shape below becomes the old one again.
  if (!isLeft && isFollower) side.change = {};
  if (!side.IsFreeCurve()) side.after = Apply(side.change, side.before);
  return true;
}

// Told edges are held at their change, or where they are; free ones are moved by the system;
// followers get no node and are fitted later. The order of the tests matters: what cannot give way
// is told, whatever its kind.
WireCorners::Role WireCorners::ChooseRole(int edge, const Side& side) const {
  if (!side.canGiveWay) return Role::Told;
  if (side.kind == Kind::Rib) return Role::Follower;
  if (side.IsFreeCurve()) return side.isChanged ? Role::Told : Role::Follower;
  const bool isLine = IsLine(side.before);
  // The least freedom at which the edge may move. An unchanged line without a smooth joint needs
  // Lines, for instance, and once it has been changed it needs All; a changed smooth edge is
  // already free at Solved.
  const Freedom least = side.goesAlong              ? Freedom::Arcs
                        : side.IsSmooth()           ? side.isChanged ? Freedom::Solved : Freedom::Arcs
                        : isLine && !side.isChanged ? Freedom::Lines
                                                    : Freedom::All;
  if (way_.freedom < least || !(side.isChanged || side.isBeside)) return Role::Told;
  const auto runsOn = [&](int vertex) { return FindSmoothNeighbour(edge, vertex) != 0; };
  // An arc without a smooth joint has nothing in the system that would guide it, so it follows its
  // corners, unless the way is rigid and it keeps its radius.
  const bool hasJoint = isLine || (IsCircle(side.before) && std::ranges::any_of(GetCorners(edge), runsOn));
  const bool isRigid = way_.freedom == Freedom::Rigid && side.keepsRadius && IsCircle(side.before);
  return hasJoint || isRigid ? Role::Free : Role::Follower;
}

void WireCorners::AddNode(Question& question, int edge, const Side& side) const {
  // The role is recorded even for edges that get no node, as otherwise two ways that differ only
  // in their followers would look the same.
  question.told.push_back(double(side.role));
  if (side.role == Role::Follower || side.IsFreeCurve()) return;
  GeometryBase* const node = question.Add(*interaction_, edge);
  if (!node) return;
  // A told edge that has not changed is pinned where it is, so that the system cannot shift it to
  // please a neighbour.
  if (side.role == Role::Told) return question.Give(node, side.isChanged ? side.change : kStays, true);
  if (IsLine(side.before)) return;
  // What the solve has given another radius may need that.
  const bool isSized = side.change.GetChange() & kNewRadii;
  if (side.keepsRadius || (side.kind == Kind::RoundCorner && !isSized)) {
    TypedBond::Add(DimSysDTypeRadius, {node}, side.solved.GetRadius());
  }
  const std::optional<Vec> way = side.kind == Kind::RoundCorner ? FindWayBeside(edge) : std::nullopt;
  // Only a hint: the arc starts near its expected place and may still slide from there.
  if (way) question.Give(node, ShiftBy(*way), false);
}

// The node of the corner is made before the loop, as AddTangent looks it up. Edges without a node
// set no bond here, so a corner between followers is bound by its plane alone.
void WireCorners::AddNode(Question& question, int vertex, const Corner& corner) const {
  const Vec old = kernel_.VertexGetPosition(vertex);
  GeometryBase* const node = question.Add(*interaction_, vertex);
  if (!node) return;
  for (const int edge : corner.edges) {
    const Side& side = *sides_.at(edge);
    if (side.IsFreeCurve()) AddTangent(question, edge, vertex);
    GeometryBase* const curve = question.Find(edge);
    TypedBond* const end = curve ? TypedBond::Add(DimSysDTypeCoincident, {node, curve}) : nullptr;
    // All other smooth joints the library finds itself.
    const int next = end && IsEllipse(side.before) && corner.edges.size() == 2 ? FindSmoothNeighbour(edge, vertex) : 0;
    const Side* const beside = next ? &*sides_.at(next) : nullptr;
    // Where both have been told to go they may touch already.
    const bool isToSolve = beside && IsCircle(beside->before) &&
                           (beside->role == Role::Free || !FindTouch(side.after, beside->after, old));
    GeometryBase* const circle = isToSolve ? question.Find(next) : nullptr;
    if (!circle) continue;
    // The old place of the corner tells which of several possible touching places is meant.
    auto* const joint = TypedBond::Create(*question.system, DimSysDTypeTangent, {curve, circle}, 0, &old);
    // Ties the corner's place on the ellipse to that of the touch. Without it the corner could lie
    // on both curves while they touch elsewhere.
    if (joint->AddToQuaSen()) EqualParameterConstraint::Create(*question.system, curve, end, joint)->AddToQuaSen();
  }
  if (corner.isStill) return question.Give(node, kStays, true);
  const std::optional<Vec> held = FindHeldPlace(vertex, corner);
  // A held place is final, while a start may be left. With the corner at (0,0) and (3,0) found,
  // the shift is (3,0) in both cases, but only a held corner is sure to end there.
  const Vec start = held ? *held : KeepSide(corner, old, FindStart(vertex, corner));
  question.Give(node, ShiftBy(start - old), held.has_value());
}

// What has been told may cross a circle where the corner was, and once more. Or it touches that in one place, which no
// search finds from afar.
Vec WireCorners::KeepSide(const Corner& corner, const Vec& old, const Vec& start) const {
  // Only a corner between two told edges needs this, since neither of them will move to meet it. A
  // touching place wins over a crossing; a start that lies on both already is kept.
  const auto isTold = [&](int edge) {
    const Side& side = *sides_.at(edge);
    return side.role == Role::Told && !side.IsFreeCurve();
  };
  if (corner.edges.size() != 2 || !std::ranges::all_of(corner.edges, isTold)) return start;
  const Side *circle = &*sides_.at(corner.edges[0]), *other = &*sides_.at(corner.edges[1]);
  if (const std::optional<Vec> touch = FindTouch(circle->after, other->after, start)) return *touch;
  if (!IsCircle(circle->before)) std::swap(circle, other);
  const bool isThere = LiesOn(circle->after, start) && LiesOn(other->after, start);
  if (isThere || !IsCircle(circle->before) || IsEllipse(other->before)) return start;
  return KeepCrossing(circle->before, other->before, old, circle->after, other->after, start);
}

// A free curve is no node. What follows others beside it runs on into its tangent: smooth arcs, and lines where it has
// been told to go.
void WireCorners::AddTangent(Question& question, int curve, int vertex) const {
  const Side& side = *sides_.at(curve);
  const auto next = sides_.find(FindSmoothNeighbour(curve, vertex));
  const bool hasFollower =
      next != sides_.end() && next->second->role == Role::Free && (next->second->IsSmooth() || side.isChanged);
  Dir way;
  // The tangent is read last, so it is only set once the other tests have passed. A curve that
  // takes a new shape has no use for its old tangent, and a dragged corner is not to be bound to
  // it.
  if (!hasFollower || (side.change.GetChange() & kNewCurve) || way_.freedom >= Freedom::All || IsDragged(vertex) ||
      !kernel_.EdgeGetTangentAtVertex(curve, vertex, way)) {
    return;
  }
  GeometryBase* const tangent = GLine::Create(*question.system, kernel_.VertexGetPosition(vertex), way);
  tangent->AddToQuaSen();
  // The tangent moves just as its curve has been told to and is held there. It is not entered in
  // nodes, so TakeAnswer never reads it.
  question.Give(tangent, side.isChanged ? side.change : kStays, true);
  TypedBond::Add(DimSysDTypeCoincident, {question.Find(vertex), tangent});
  // A line must lie on the tangent as a whole, not just end on it, to run on without a kink.
  if (IsLine(next->second->before)) TypedBond::Add(DimSysDTypeCoincident, {question.Find(next->first), tangent});
  // The tangent has no entity of its own, so the curve's number marks in the record that it was
  // added.
  question.told.push_back(double(curve));
}

// A change already recorded for the update goes before what the solver holds. Both are applied to
// the place in the kernel, which is still the old one. Nothing comes back for vertex 0 or for one
// that neither knows.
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
  // A place found here is held; nothing found means that the corner may slide from FindStart.
  const auto areAll = [&](auto&& is) {
    return std::ranges::all_of(corner.edges, [&](int edge) { return is(*sides_.at(edge)); });
  };
  const Vec old = kernel_.VertexGetPosition(vertex);
  for (const int edge : IsDragged(vertex) ? Edges() : corner.edges) {
    const Side& side = *sides_.at(edge);
    const bool keepsShape = side.IsFreeCurve() && !side.canGiveWay && !(side.change.GetChange() & kNewCurve);
    if (keepsShape) return Move(side.change, old);
  }
  const std::optional<Vec> known = AskSolver(vertex);
  // Reads the solver's place without a test, so it may only be called once that is known, as the
  // conditions below see to.
  const auto endsThere = [&](const Side& side) { return side.IsFreeCurve() || LiesOn(side.after, *known); };
  const auto canEndThere = [&](const Side& side) { return !side.isChanged || side.canGiveWay || endsThere(side); };
  if (known && areAll(canEndThere)) {
    const auto staysThere = [&](const Side& side) {
      return side.IsFreeCurve() || (side.role == Role::Told && endsThere(side));
    };
    const auto isSmooth = [](const Side& side) { return side.canGiveWay && side.IsSmooth(); };
    // When all edges here have been changed the solver has dealt with the corner already, so its
    // place stands, unless all of them are smooth ones that can give way: those may still find a
    // better joint.
    const bool isSolved =
        way_.freedom >= Freedom::Solved && areAll([](const Side& side) { return side.isChanged; }) && !areAll(isSmooth);
    if (isSolved || areAll(staysThere) || IsDragged(vertex) || IsPlacedByRelations(vertex, corner.edges)) return known;
  }
  for (const int edge : corner.edges) {
    const Side& side = *sides_.at(edge);
    if (!side.isChanged || side.role != Role::Told) continue;
    if (side.IsFreeCurve()) return known && areAll(canEndThere) ? *known : Move(side.change, old);
    const bool isAlone = std::ranges::count(corner.edges, edge) == std::ssize(corner.edges);  // a circle comes twice
    // An edge that has the corner to itself takes it along. Between different edges that holds
    // only for a corner beside the edit when the way leads with Stay; else the corner is left to
    // slide.
    if (isAlone || (corner.isBeside && way_.lead == Lead::Stay)) return Project(side.after, Move(side.change, old));
  }
  return std::nullopt;
}

// From where it slides.
Vec WireCorners::FindStart(int vertex, const Corner& corner) const {
  const Vec old = kernel_.VertexGetPosition(vertex);
  for (const int edge : corner.edges) {
    const Side& side = *sides_.at(edge);
    const std::optional<Vec> way = side.role == Role::Free && side.IsSmooth() ? FindWayBeside(edge) : std::nullopt;
    if (way) return old + *way;
  }
  const std::optional<Vec> known = AskSolver(vertex);
  const auto isLeft = [&](int edge) {
    const Side& side = *sides_.at(edge);
    return side.isChanged && !side.IsFreeCurve() && !LiesOn(side.after, *known);
  };
  // The solver's place is no good start when a changed edge does not pass through it any more.
  if (known && std::ranges::none_of(corner.edges, isLeft)) return *known;
  const auto isTold = [this](int edge) { return sides_.at(edge)->isChanged && sides_.at(edge)->role == Role::Told; };
  const auto leading = std::ranges::find_if(corner.edges, isTold);
  if (leading == corner.edges.end()) return old;
  // A line has no place along itself: one that shifts takes its corner only across.
  const Side& side = *sides_.at(*leading);
  const bool shifts = IsLine(side.before) && AreDirsEqual(side.before.GetDirection(), side.after.GetDirection());
  // A line along x that moves by (4,3) takes a corner at (5,0) to (5,3), not to (9,3). Once it
  // turns, or for an arc, the corner goes along with the full change.
  return shifts ? Project(side.after, old) : Move(side.change, old);
}

// How far a smooth arc goes between lines. Beside another arc that has moved it need not go far, but where the joint is
// taken past its centre it only gets there from the other side.
std::optional<Vec> WireCorners::FindWayBeside(int arc) const {
  // An arc that touches a line has its centre one radius from it. So each line beside it is
  // shifted by the radius to the centre's side, and the new centre lies where the shifted lines
  // meet.
  const GeometryData& own = sides_.at(arc)->before;
  const Vec centre = own.GetPosition(), axis(own.GetDirection());
  std::vector<std::pair<Vec, Dir>> lines;  // as far from its sides as the centre is
  for (const int vertex : kernel_.EdgeGetVertices(arc)) {
    const Vec joint = kernel_.VertexGetPosition(vertex);
    if (way_.lead != Lead::Slide && IsDragged(vertex)) return AskSolver(vertex).value_or(joint) - joint;
    for (const int edge : kernel_.VertexGetOtherEdges(arc, vertex)) {
      const auto known = sides_.find(edge);
      if (known == sides_.end() || known->second->IsFreeCurve()) continue;
      const Side& side = *known->second;
      const bool isTold = side.isChanged && side.role == Role::Told;
      if (isTold && !IsLine(side.before) && way_.lead != Lead::Slide) {
        return Project(side.after, Move(side.change, joint)) - joint;
      }
      if (!IsLine(side.before)) continue;
      const Dir way = side.after.GetDirection();
      // The side is judged by the old line and the old centre, then applied to the new direction,
      // so the arc stays on its side when the line turns.
      const bool isLeft = DotProduct(CrossProduct(axis, Vec(side.before.GetDirection())), centre - joint) > 0;
      const Vec aside = (isLeft ? 1 : -1) * own.GetRadius() * CrossProduct(axis, Vec(way));
      lines.emplace_back(side.after.GetPosition() + aside, way);
    }
  }
  Vec meeting, unused;
  if (lines.empty()) return std::nullopt;
  const bool haveMet = lines.size() == 2 && GetClosestPointsOfLines(lines[0].first, lines[0].second, lines[1].first,
                                                                    lines[1].second, &meeting, &unused);
  // Take radius 2, centre (8,2), and lines y=0 and x=10. If the first moves to y=1, the shifted
  // lines are y=3 and x=8, which meet at (8,3), so the way is (0,1). Without such a meeting the
  // centre drops onto the first shifted line.
  return (haveMet ? meeting : ProjectPointOnLine(centre, lines[0].first, lines[0].second)) - centre;
}

// Edges come first, as FindJoint compares their new shapes. Told edges keep the change they had,
// and followers wait for FollowCorners.
void WireCorners::TakeAnswer(const Question& question) {
  for (auto& [edge, side] : sides_) {
    if (side->role != Role::Free) continue;
    side->change = ToChange(question.system->GetTransition(question.Find(edge)));
    side->after = Apply(side->change, side->before);
  }
  for (const auto& [vertex, corner] : corners_) {
    const Transition change = question.system->GetTransition(question.Find(vertex));
    // All vertices joined here start from the place of the one that had the node, so they end up
    // on exactly the same point.
    for (const int each : corner.joined) {
      places_[each] = kernel_.VertexGetPosition(vertex);
      if (change.kind) TransformPositionByKernelMatrix(change.matrix, places_[each]);
    }
    // Must come after the loop, as FindJoint reads the place that was stored there.
    if (const std::optional<Vec> touch = FindJoint(vertex, corner)) places_[vertex] = *touch;
  }
}

// Where the edges of a smooth joint touch. Places beside that lie on both, too, but there they have a kink.
std::optional<Vec> WireCorners::FindJoint(int vertex, const Corner& corner) const {
  if (corner.edges.size() != 2 || corner.joined.size() != 1 || IsDragged(vertex) ||
      IsPlacedByRelations(vertex, corner.edges)) {
    return std::nullopt;
  }
  const Side &one = *sides_.at(corner.edges[0]), &other = *sides_.at(corner.edges[1]);
  const std::optional<Vec> touch =
      one.IsFreeCurve() || other.IsFreeCurve() ? std::nullopt : FindTouch(one.after, other.after, places_.at(vertex));
  // On a circle of radius 10, a place 0.001 beside the touch is only 0.00000005 off the tangent
  // line, so it seems to lie on both. A touch farther off than kBeside is taken for another joint
  // and left alone.
  return touch && (*touch - places_.at(vertex)).Length() < kBeside ? touch : std::nullopt;
}

}  // namespace VOVERAD019
