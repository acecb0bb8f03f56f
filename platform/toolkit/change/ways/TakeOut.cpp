// What was passed goes, with all that did not find its place.
#include <array>

#include "kernel/topology/Net.h"
#include "toolkit/change/ways/TakeOut.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether a face that moved, with what it has passed, fills a hole of another one: it cannot take the place of that.
bool StandsIn(const Shape& shape, int by, const std::set<int>& passed, int face) {
  const Net::Face& own = shape.before.faces[face];
  if (As<Plane>(own.surface) && own.loops.size() == 1) return false;  // it has no hole
  const auto belongs = [&](int, int at) { return at != face && (at == by || passed.contains(at)); };
  return shape.FillHole(ConnectedFaces(shape.before, shape.Sides(), {by}, belongs), face);
}

// Whether what goes on beyond a face that was passed lies between all that bounds the one that moved, as a shaft does
// beyond its ring groove. Then that takes its place with all that stands in it.
bool HasRoomFor(const Shape& shape, int by, const std::set<int>& passed, int face) {
  const std::optional<Vec3> own = InteriorPoint(PatchOf(shape.before, by));
  if (!own) return false;
  const auto isWithin = [&](const Vec3& p) {
    return std::ranges::all_of(shape.FacesBeside(by, nullptr), [&](int bound) {
      const bool isBefore = SideOf(shape.before.faces[bound], *own) > 0;
      return (isBefore ? -1 : 1) * HeightOver(shape.wished.faces[bound], p) < kLinear;
    });
  };
  return std::ranges::all_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
    const int beyond = shape.Sides()[fin.edge].Other(face);
    const Arc arc = ArcOf(shape.before, fin);
    return beyond == by || passed.contains(beyond) ||
           (isWithin(arc.Start()) && isWithin(arc.curve->Point(arc.within.Middle())));
  });
}

// Whether two faces have the same neighbours, as the walls of a slot have: where they meet nothing is left of either.
bool AreBetweenSame(const Shape& shape, int face, int other) {
  const auto allStandIn = [&](const std::vector<int>& faces, const std::vector<int>& others) {
    return std::all_of(faces.begin(), faces.end(), [&](int a) {
      return std::any_of(others.begin(), others.end(), [&](int b) { return shape.IsOneSurface(a, b); });
    });
  };
  const std::vector<int> own = shape.FacesBeside(face, nullptr), others = shape.FacesBeside(other, nullptr);
  return allStandIn(own, others) && allStandIn(others, own);
}

// What was passed goes too where all that stands round it goes, as the bottom of a groove between its sides.
void AddEnclosed(const Shape& shape, const Passings& passings, std::set<int>& taken) {
  std::set<int> left;
  for (const auto& [by, passing] : passings.by)
    std::set_difference(passing.all.begin(), passing.all.end(), taken.begin(), taken.end(),
                        std::inserter(left, left.end()));
  for (const std::set<int>& connected : shape.PartsOf(left))
    if (std::ranges::includes(taken, shape.FacesRound(connected))) taken.insert(connected.begin(), connected.end());
}

// What lies along a round face between its ends, and was passed, is within it now and bounds nothing any more.
void AddEnclosedByRounds(const Shape& shape, const Passings& passings, std::set<int>& taken) {
  for (const auto& [by, passing] : passings.by) {
    const auto* round = As<Cylinder>(shape.wished.faces[by].surface);
    if (!round) continue;
    const auto rangeOf = [&](int face) {
      Interval range{kEndless, -kEndless};
      for (const Net::Fin& fin : FinsRound(shape.before.faces[face])) {
        const double at = Dot(ArcOf(shape.before, fin).Start() - round->frame.origin, round->frame.z);
        range = {std::min(range.low, at), std::max(range.high, at)};
      }
      return range;
    };
    const Interval own = rangeOf(by);
    for (const int face : passing.all)
      if (const auto [low, high] = rangeOf(face); low > own.low - kLinear && high < own.high + kLinear)
        taken.insert(face);
  }
}

// Of two faces that passed each other either stays: the one that moved when it grows over the other, or none, or the
// other one, which the host may want to grow.
enum class Stays { Moved, None, Other };
class Rivals {
 public:
  Rivals(const Shape& shape, const Blends& blends, const Passings& passings, bool otherGrows)
      : shape_(shape), passings_(passings) {
    for (const auto& [by, passing] : passings.by) {
      const std::set<int> opposed = OpposedTo(shape, by, passing.mutual);
      // Where it has passed the far sides of what it met, too, it has come out again.
      std::set<int> met = passing.mutual;
      std::erase_if(met, [&, by = by](int face) { return !AreBetweenSame(shape, by, face); });
      const auto isOpposed = [&](int face) { return opposed.contains(face); };
      if (2 * std::ranges::count_if(met, isOpposed) > std::ssize(met)) usedUp_[by] = met;
      const auto standsIn = [&, by = by, &all = passing.all](int face) { return StandsIn(shape, by, all, face); };
      const auto hasRoom = [&, by = by, &all = passing.all](int face) { return HasRoomFor(shape, by, all, face); };
      mayGrow_ = mayGrow_ && (blends.Has(by) || std::ranges::none_of(passing.mutual, standsIn) ||
                              std::ranges::all_of(passing.all, hasRoom));
      mayGo_ = mayGo_ && (passing.mutual.empty() || !opposed.empty() || otherGrows);
      areAny_ = areAny_ || !passing.mutual.empty();
    }
  }

  bool Allow(Stays stays) const {
    if (stays != Stays::None && !usedUp_.empty()) return false;
    return stays == Stays::Moved ? mayGrow_ : areAny_ && mayGo_;
  }

  // What was passed, or of that the neighbours alone, but for what stays.
  std::set<int> GoingWhere(Stays stays, std::set<int> Passing::*passed = &Passing::all) const {
    std::set<int> going;
    for (const auto& [by, passing] : passings_.by) {
      const auto met = usedUp_.find(by);
      const std::set<int>& own = met == usedUp_.end() ? passing.*passed : met->second;
      going.insert(own.begin(), own.end());
      if (stays != Stays::Moved && !passing.mutual.empty()) going.insert(by);
    }
    if (stays == Stays::Other)
      for (const auto& [by, passing] : passings_.by)
        for (const int face : passing.mutual) going.erase(face);
    if (stays == Stays::None) AddEnclosed(shape_, passings_, going);
    return going;
  }

 private:
  const Shape& shape_;
  const Passings& passings_;
  std::map<int, std::set<int>> usedUp_;  // by what moved: what goes with it, and nothing that lies beyond that
  bool mayGrow_ = true;  // one that stood in what it has passed goes on only where all beyond has room in it
  bool mayGo_ = true;    // the one that moved goes only where it has met others head-on
  bool areAny_ = false;
};

// Of faces that were passed, those that lie behind all that moved: a boss has come down on them. Others it only went
// by.
std::set<int> FindCovered(const Shape& shape, const Blends& blends, const std::set<int>& passed) {
  std::set<int> covered;
  for (const int face : passed) {
    bool isCovered = true;
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Vec3 p = ArcOf(shape.before, fin).Start();
        for (std::size_t i = 0; i < shape.wished.faces.size() && isCovered; ++i) {
          const Net::Face& moved = shape.wished.faces[i];
          if (moved.surface == shape.before.faces[i].surface || blends.Has(static_cast<int>(i))) continue;
          isCovered = HeightOver(moved, p) < kLinear;
        }
      }
    if (isCovered) covered.insert(face);
  }
  return covered;
}

// Faces that moved until nothing is left of them: no edge has its place, though they still meet their neighbours. Where
// a vertex was missed it is chance whether its edges have turned.
std::set<int> FindShrunk(const Shape& shape, const Blends& blends, const Faults& faults) {
  const std::set<int> turned(faults.turnedEdges.begin(), faults.turnedEdges.end()),
      missed(faults.missedVertices.begin(), faults.missedVertices.end()),
      lost(faults.lostEdges.begin(), faults.lostEdges.end());
  std::set<int> shrunk;
  for (std::size_t i = 0; i < shape.before.faces.size() && !(turned.empty() && missed.empty()); ++i) {
    const Net::Face& face = shape.before.faces[i];
    if (blends.Has(static_cast<int>(i)) || face.loops.size() != 1) continue;
    const std::vector<Net::Fin>& fins = face.loops[0].fins;
    const auto hasEnds = [&](const Net::Fin& fin) {
      const Net::Edge& edge = shape.before.edges[fin.edge];
      return !missed.contains(edge.start) && !missed.contains(edge.end);
    };
    const auto isTurned = [&](const Net::Fin& fin) { return turned.contains(fin.edge) && hasEnds(fin); };
    const auto hasPlace = [&](const Net::Fin& fin) { return hasEnds(fin) && !turned.contains(fin.edge); };
    const auto isLost = [&](const Net::Fin& fin) { return lost.contains(fin.edge); };
    const bool meets = std::ranges::none_of(fins, isLost) || std::ranges::any_of(fins, isTurned);
    if (meets && std::ranges::none_of(fins, hasPlace)) shrunk.insert(static_cast<int>(i));
  }
  return shrunk;
}

// Whether a face that moved has gone past some of another one.
bool HasPassedSomeOf(const Shape& shape, int by, int face) {
  return std::ranges::any_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
    const Arc arc = ArcOf(shape.before, fin);
    return std::ranges::any_of(std::array{0.0, 0.25, 0.5, 0.75}, [&](double share) {
      const Vec3 p = arc.curve->Point(arc.within.At(share));
      return SideOf(shape.before.faces[by], p) * SideOf(shape.wished.faces[by], p) < 0;
    });
  });
}

// What a face looks at across a hollow, as one side of a groove does at the other.
std::set<int> FindFarSides(const Shape& shape, int face) {
  const auto leadsOn = [&](int edge, int) {
    return edge < 0 || IsSmooth(shape.before, shape.Neighbours(), edge) ||
           !IsConvex(shape.before, shape.Neighbours(), edge);
  };
  return OpposedTo(shape, face, ConnectedFaces(shape.before, shape.Sides(), {face}, leadsOn));
}

// A boss that moves takes no hollow away, nor a hollow a boss; one that grows does. Nor does a groove take away a hole
// that its other side has passed, too: that lies beyond it. Of what was passed, what may go.
Passings WithoutOpposites(const Shape& shape, Passings passings) {
  std::set<int> changed;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face)) changed.insert(face);
  const auto isChanged = [&](int, int face) { return changed.contains(face); };
  const auto standOut = [&](const std::set<int>& faces, int base) {
    return std::ranges::any_of(faces, [&](int face) {
      const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, face));
      return inside && HeightOver(shape.before.faces[base], *inside) > kLinear;
    });
  };
  const auto standsInHole = [&](int face) {
    return std::ranges::any_of(shape.FacesBeside(face, nullptr),
                               [&](int base) { return shape.CommonLoopsOf({face}, base).haveHole; });
  };
  for (auto& [by, passing] : passings.by) {
    const bool isWhole = !shape.FacesMovedWith(by).empty();
    const std::set<int> own = ConnectedFaces(shape.before, shape.Sides(), {by}, isChanged);
    const std::set<int> bases = shape.FacesRound(own), farSides = FindFarSides(shape, by);
    for (const std::set<int>& part : shape.PartsOf(passing.all)) {
      const auto isOpposite = [&](int base) {
        return bases.contains(base) && As<Plane>(shape.before.faces[base].surface) && shape.FillHole(own, base) &&
               shape.FillHole(part, base) && standOut(own, base) != standOut(part, base);
      };
      const auto liesBeyond = [&](int face) {
        return standsInHole(face) &&
               std::ranges::any_of(farSides, [&](int side) { return HasPassedSomeOf(shape, side, face); });
      };
      if (!(isWhole && std::ranges::any_of(shape.FacesRound(part), isOpposite)) &&
          std::ranges::none_of(part, liesBeyond))
        continue;
      for (const int face : part) passing.all.erase(face), passing.next.erase(face), passing.mutual.erase(face);
    }
  }
  std::erase_if(passings.by, [](const auto& own) { return own.second.all.empty(); });
  return passings;
}

// A face that fills up a step comes level with one beyond its neighbours, and becomes a part of it. These go as if the
// step were deleted, and a fillet or bevel that had ended there runs on: it was passed, too, where the step is deeper
// than it.
bool FillUp(Case& change, int by, const Passing& passing, Proposal proposal) {
  Shape& shape = change.shape;
  if (passing.next.size() == passing.all.size()) return false;
  const std::set<int> beyond = shape.FacesRound(passing.next);
  const auto level =
      std::ranges::find_if(beyond, [&](int other) { return other != by && shape.IsOneSurface(by, other); });
  if (level == beyond.end()) return false;
  const auto hadEnded = [&](const Net::Fin& fin) {
    const int beside = shape.Sides()[fin.edge].Other(*level);
    return passing.all.contains(beside) && !passing.next.contains(beside);
  };
  if (std::ranges::none_of(FinsRound(shape.before.faces[*level]), hadEnded)) return false;
  proposal.taken.faces = passing.next;
  proposal.taken.faces.insert(by);
  shape.wished.faces[*level].from.push_back(shape.before.faces[by].tag);
  if (change.builder.Close(proposal)) return true;
  shape.wished.faces[*level].from.pop_back();
  return false;
}

}  // namespace

bool TakeOut(Case& change) { return TakeOut(change, change.passings, {}); }

bool TakeOut(Case& change, const Passings& all, const std::set<int>& turned) {
  Shape& shape = change.shape;
  const Faults& faults = change.faults;
  const Proposal start{.turned = turned};
  const int growing = change.task.options.growingFaces;
  if (growing == KYM::GrowingFaces::None && !all.by.empty() && TurnOver(change, all, start)) return true;
  if (growing == KYM::GrowingFaces::None || growing == KYM::GrowingFaces::Fail) {
    if (!all.by.empty())
      change.clashes.Forbid({"faces would have to grow over others, which the options forbid", shape.Tags(all.All())});
    return false;
  }
  if (!change.clashes.MayTakeOut(shape.Tags(all.All()))) return false;
  const Passings passings = WithoutOpposites(shape, all);
  const std::set<int> passed = passings.All();
  shape.ReadAround(faults.EdgesAmiss());
  const auto closeWithout = [&](const std::set<int>& faces) {
    Proposal proposal = start;
    proposal.taken.faces = faces;
    return change.builder.Close(proposal);
  };

  for (const auto& [by, passing] : passings.by)
    if (FillUp(change, by, passing, start)) return true;

  const bool otherGrows = growing == KYM::GrowingFaces::Fixed;
  const Rivals rivals(shape, change.task.blends, passings, otherGrows);
  std::array order{Stays::Moved, Stays::None, Stays::Other};
  if (otherGrows) std::ranges::reverse(order);
  for (const Stays stays : order) {
    if (!rivals.Allow(stays)) continue;
    Proposal proposal = start;
    // What lies beyond a neighbour that goes may hold what stays, though it was passed, too.
    proposal.taken.faces = rivals.GoingWhere(stays, &Passing::next);
    if (stays == Stays::Moved) AddEnclosedByRounds(shape, passings, proposal.taken.faces);
    const std::set<int> going = rivals.GoingWhere(stays);
    if (stays != Stays::None && proposal.taken.faces.size() < going.size() && change.builder.Close(proposal))
      return true;
    proposal.taken.faces = going;
    proposal.TakePlaceless(shape, faults);
    if (change.builder.Close(proposal)) return true;
  }

  const std::set<int> covered = FindCovered(shape, change.task.blends, passed);
  if (!covered.empty() && covered.size() < passed.size() && closeWithout(covered)) return true;
  const std::set<int> spent = passings.left.empty() ? FindShrunk(shape, change.task.blends, faults) : passings.left;
  if (spent.empty() || !change.clashes.MayTakeOut(shape.Tags(spent))) return false;
  if (closeWithout(spent)) return true;
  // One that is gone may have taken the ends of another, which stays.
  return spent.size() > 1 &&
         std::ranges::any_of(spent, [&](int face) { return change.search.MayGoOn() && closeWithout({face}); });
}

}  // namespace toolkit
