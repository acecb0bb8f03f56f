#include "toolkit/change/Rebuild.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/Touching.h"
#include "toolkit/change/judging/Judge.h"
#include "toolkit/change/judging/Sheets.h"
#include "toolkit/change/placing/LostEdges.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/ways/Ways.h"
#include "toolkit/change/wishes/ItemFates.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

// What becomes of the faces that stood in the way, or had been in the way before. The first proposal that gives the
// right body counts; what comes earlier lets fewer of them go.
constexpr Way kWays[] = {
    CrossAnew,  // knows what others would have to guess
    EndApart,
    CutHolesAnew,
    Reverse,
    UseUp,
    // That fillets have lost their place, as those round a floor that has left its pocket, shows at once without them.
    // With them it takes a long search, at whose end they may run out to nothing on what they have come to touch.
    ReturnWithoutOwnFillets,
    CloseUndersides,
    CloseRounds,
    MoveSteps,
    StandAnew,
    TakeOut,
    GoOnward,
    ReturnSharp,
    ReturnOnLevels,
    CutClashes,
    EndAtNothing,
    CloseOverEdges,
    EndBeyond,
    RiseOnward,
    ReturnWithoutAnyFillets,
};
constexpr Way kWaysToRemove[] = {CrossAnew, CloseRemoved, CloseWithoutBlends, CloseBetweenRemoved};

// What a reflection moves as a whole runs the other way round.
void TurnMirrored(Shape& shape) {
  const auto isMirrored = [&](int face) { return face >= 0 && shape.motions[face] && shape.motions[face]->Reflects(); };
  if (std::ranges::none_of(shape.motions, [](const auto& motion) { return motion && motion->Reflects(); })) return;
  const Around around(shape.wished);
  std::vector<Net::Loop*> loops;
  std::map<int, int> turns;  // by edge
  for (Net::Face& face : shape.wished.faces)
    for (Net::Loop& loop : face.loops) {
      const bool isWhole = std::all_of(loop.fins.begin(), loop.fins.end(), [&](const Net::Fin& fin) {
        return isMirrored(around.sides[fin.edge].left) || isMirrored(around.sides[fin.edge].right);
      });
      if (!isWhole || loop.fins.empty()) continue;
      loops.push_back(&loop);
      for (const Net::Fin& fin : loop.fins) ++turns[fin.edge];
    }
  for (const auto& [edge, count] : turns) {
    const auto [left, right] = around.sides[edge];
    if (count != (left >= 0) + (right >= 0)) return;
  }
  for (Net::Loop* loop : loops) {
    std::reverse(loop->fins.begin(), loop->fins.end());
    for (Net::Fin& fin : loop->fins) fin.forward = !fin.forward;
  }
}

// The body in which faces that came to lie on one surface are one, unless something tells them apart. None where there
// are no such.
std::optional<Net> MergeFaces(const Shape& shape) {
  const Net& net = shape.wished;
  const std::vector<Around::Sides> sides = SidesOf(net);
  std::vector<int> edges, ends;
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const auto [left, right] = sides[i];
    if (left < 0 || right < 0 || left == right || net.edges[i].fixed) continue;
    const auto isChanged = [&](int face) { return shape.IsChanged(face); };
    if (!isChanged(left) && !isChanged(right)) continue;
    if (!net.faces[left].whole && !net.faces[right].whole) continue;
    if (!shape.IsOneSurface(left, right) || !StandAlike(net.faces[left].tag, net.faces[right].tag)) continue;
    if (Coincident(*shape.before.faces[left].surface, *shape.before.faces[right].surface) != Facing::No) continue;
    edges.push_back(static_cast<int>(i));
    for (const int vertex : {net.edges[i].start, net.edges[i].end})
      if (vertex >= 0) ends.push_back(vertex);
  }
  if (edges.empty()) return std::nullopt;
  Net merged = net;
  for (const int edge : edges) JoinFaces(merged, edge);
  JoinEdges(merged, ends);
  return merged;
}

// Where not everything finds its place. A blend that got another size, or lost its place, did not fit. Where a vertex
// has none, it is chance whether the edges that end there have turned.
Objection ObjectionTo(const Faults& faults, const Task& task) {
  const Shape& shape = task.shape;
  const std::set<int> missed(faults.missedVertices.begin(), faults.missedVertices.end());
  const auto isAtBlend = [&](int edge) {
    return task.blends.Has(shape.Sides()[edge].left) || task.blends.Has(shape.Sides()[edge].right);
  };
  const auto isTurnedAtBlend = [&](int edge) {
    return isAtBlend(edge) && !missed.contains(shape.before.edges[edge].start) &&
           !missed.contains(shape.before.edges[edge].end);
  };
  if (const std::set<int> bends = FindBendsWithoutRelief(shape, faults); !bends.empty())
    return {"there is no relief beside the bend", shape.Tags(bends), KYM::Error::Clash};
  std::vector<int> amiss;  // tags
  for (const int edge : faults.EdgesAmiss()) amiss.push_back(shape.before.edges[edge].tag);
  if (task.blends.AreResized() || std::ranges::any_of(faults.lostEdges, isAtBlend) ||
      std::ranges::any_of(faults.turnedEdges, isTurnedAtBlend)) {
    const std::set<int> blends(task.blends.Faces().begin(), task.blends.Faces().end());
    return {"a blend does not fit any more", amiss.empty() ? shape.Tags(blends) : amiss, KYM::Error::BlendDoesNotFit};
  }
  if (!faults.lostEdges.empty())
    return {"faces that met along an edge do not meet there any more", amiss, KYM::Error::CannotRebuild};
  for (const int vertex : faults.missedVertices) amiss.push_back(shape.before.vertices[vertex].tag);
  return {"edges and corners find no place between the changed faces", amiss, KYM::Error::Clash};
}

}  // namespace

bool Task::MayBeOne(int face, int other) const {
  return options.mergesFaces && !apart.contains(face) && !apart.contains(other) && StandAlike(face, other);
}

void Rebuild::Vanish(int face) {
  task_.removed.insert(face);
  const Patch patch = PatchOf(task_.shape.wished, face);
  const auto winds = [&](const std::vector<Arc>& loop) { return !loop.empty() && SweepOf(patch, loop).Winds(); };
  task_.mayGrow = task_.mayGrow && std::ranges::none_of(patch.loops, winds);
}

std::optional<Refusal> Rebuild::Run(std::vector<Event>& events) {
  if (!Change()) {
    const Objection& why = clashes_.Why();
    if (!task_.isForeseen) ReportRefusal(why.reason ? why.reason : "nothing closes the body", why.entities);
    return Refusal{why.code == KYM::Error::Ok ? KYM::Error::Clash : why.code, clashes_.IsForbidden()};
  }
  std::ranges::move(events_, std::back_inserter(events));
  return std::nullopt;
}

std::optional<Made> Rebuild::Foresee() {
  task_.isForeseen = true;
  std::vector<Event> events;
  return Run(events) ? std::nullopt : std::optional(std::move(foreseen_));
}

// Most drags end with the first try, where all keep their neighbours. The others cost a search.
bool Rebuild::Change() {
  Shape& shape = task_.shape;
  const bool isRemoval = !task_.removed.empty();
  if (task_.blends.NeedNewCorners()) {
    clashes_.Know({"blends that meet at a corner cannot just follow", {}, KYM::Error::BlendDoesNotFit});
    if (!task_.options.mayPass) return false;
    try {
      task_.blends.Roll(true);  // chamfers stay on
    } catch (const Refusal&) {
      return false;
    }
    return Go(RollAnew);
  }
  if (task_.options.repairsDistantClashes) task_.blends.TakeAlong();
  try {
    task_.blends.Roll();
  } catch (const Refusal& refusal) {
    if (!isRemoval && Go(ExtendSurfaces)) return true;
    const std::vector<int> misfits = task_.blends.Misfits();
    clashes_.Know({"a blend does not fit between the faces on which it rests",
                   shape.Tags({misfits.begin(), misfits.end()}), refusal.code});
    return false;
  }
  TurnMirrored(shape);
  if (!task_.steps.empty() && Go(AddSteps)) return true;

  if (!isRemoval && task_.options.mergesFaces)
    if (std::optional<Net> merged = MergeFaces(shape))
      if (Builder(task_, shape, search_).Place(std::move(*merged), {})) return true;
  Made placed;
  const bool isPlaced = PlaceAll(placed.body);
  const std::vector<int> feet = EdgesPastTheirFoot(shape);
  const auto addStepsAtFeet = [&] {
    return !feet.empty() && Go([&](Case& change) { return AddStepsAt(change, feet); });
  };
  if (isPlaced && addStepsAtFeet()) return true;
  if (!isPlaced) clashes_.Know(ObjectionTo(faults_, task_));
  if (!isRemoval && ((isPlaced && Accept(shape, {}, placed)) || Go(ExtendSurfaces))) return true;
  if (!task_.options.mayPass) return false;
  if (!isRemoval && task_.blends.TurnBendOver()) {  // where it does not fit, the sheet would do without it
    clashes_.Know({"a bend does not fit on the other side of its sheet", {}, KYM::Error::BlendDoesNotFit});
    return Go(RollAnew);
  }

  FindWhatWasPassed(placed.body, feet);
  const std::span<const Way> ways = isRemoval ? std::span<const Way>(kWaysToRemove) : kWays;
  if (GoThrough(ways, placed.body) || addStepsAtFeet() || GoOverBevels(ways, placed.body)) return true;
  // What lies far from where it was, as the corner of fillets that got very small ones, is not found from there.
  if (!isRemoval && task_.blends.StandAlone() && Go(RollAnew)) return true;
  if (isRemoval)
    clashes_.Know({"the faces round those that are to go do not close the gap", shape.Tags(task_.removed)});
  clashes_.Tell(passings_);
  return false;
}

// All edges and corners find their places between the new surfaces, or as many as can.
bool Rebuild::PlaceAll(Net& placed) {
  const auto place = [&] {
    placed = task_.shape.wished;
    Placement placement(task_.shape.before, placed, task_.shape.motions, task_.guide, &search_.meetings);
    const bool isPlaced = placement.Run();
    faults_ = placement;
    return isPlaced;
  };
  const std::size_t readCount = task_.shape.wished.read.size();
  if (!place() || PassesRound(task_.shape, placed) || HasLostCutCorner(task_.shape)) return false;
  return task_.shape.wished.read.size() == readCount || place();  // what was read for that question takes part
}

// Some edges have found a place which is none.
void Rebuild::FindWhatWasPassed(const Net& placed, const std::vector<int>& feet) {
  std::ranges::copy_if(feet, std::back_inserter(faults_.lostEdges),
                       [&](int edge) { return std::ranges::count(faults_.lostEdges, edge) == 0; });
  const std::vector<int> pastBends = EdgesPastTheirBend(task_.shape, faults_);
  Lose(task_.shape, pastBends, faults_);
  Lose(task_.shape, EdgesPastTheirEnd(task_.shape, task_.blends, faults_, placed), faults_);
  if (!task_.removed.empty()) return;
  passings_ = FindPassed(task_.shape, task_.blends, task_.options.repairsDistantClashes, placed);
  task_.passed = passings_.All();
  for (const int edge : pastBends)
    for (const int face : {task_.shape.Sides()[edge].left, task_.shape.Sides()[edge].right}) passings_.left.erase(face);
}

bool Rebuild::GoThrough(std::span<const Way> ways, const Net& placed) {
  if (UseUpAPlate(task_.shape, passings_)) {
    clashes_.Forbid({"one side of a plate has passed the other one", task_.shape.Tags(passings_.All())});
    return false;
  }
  return std::ranges::any_of(ways, [&](Way way) { return (hasPassedBevel_ && GoOverBevels(ways, placed)) || Go(way); });
}

// Every edge that breaks at a plane looks like a bevel there. It counts as one where a body would be right but for a
// bevel that runs on, or nothing else leads on.
bool Rebuild::GoOverBevels(std::span<const Way> ways, Net placed) {
  if (std::exchange(goesOverBevels_, true)) return false;
  const std::tuple before(faults_, passings_, task_.passed);
  if (LeaveBevels(task_.shape, task_.blends, placed, faults_)) {
    FindWhatWasPassed(placed, {});
    if (task_.passed.empty() && GoThrough(ways, placed)) return true;  // what has only left a bevel went by nothing
  }
  std::tie(faults_, passings_, task_.passed) = before;
  return false;
}

bool Rebuild::Go(const std::function<bool(Case&)>& way) {
  Case change(task_, faults_, passings_, clashes_, search_);
  return way(change);
}

bool Rebuild::Accept(const Shape& shape, const Proposal& proposal, const Made& made) {
  const std::set<int> items = ItemsOf(made.body.read);
  ChangeScope scope;
  Judgement judgement = Judge(task_, shape, proposal, made);
  hasPassedBevel_ = hasPassedBevel_ || judgement.passesBevel;
  if (judgement.written.fault == NetFault::Crossing) {
    Made joined = made;
    for (int at = judgement.written.at; at >= 0 && JoinTouches(joined.body, at);) {
      Judgement touching = Judge(task_, shape, proposal, joined);
      at = touching.written.fault == NetFault::Crossing ? touching.written.at : -1;
      if (!touching.objection) judgement = std::move(touching);
    }
  }
  if (judgement.objection) {
    clashes_.Note(judgement.written, judgement.body);
    clashes_.Object(*judgement.objection);
    return false;
  }
  foreseen_ = {std::move(judgement.body), made.isCut};
  if (task_.isForeseen) return true;  // and all is as it was
  scope.Keep();
  DropSpent(items);
  events_ = std::move(judgement.written.events);
  return true;
}

}  // namespace toolkit
