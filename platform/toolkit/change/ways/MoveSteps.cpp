// The wall of a step moves on between the two levels that it parts, also across what is cut into them: a slot or a
// keyway stays whole. What lies on the way of the wall goes over from one level to the other, up to where that stands
// now.
#include <array>
#include <utility>

#include "kernel/topology/Net.h"
#include "toolkit/change/building/Imprint.h"
#include "toolkit/change/judging/Sheets.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/ways/Foreseen.h"
#include "toolkit/change/ways/Returning.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

struct Step {
  std::set<int> walls;            // all that has changed, in one plane
  bool isOut = false;             // they fill what lies on their way
  std::set<int> passed, reached;  // the faces of the level that they go over, and those of the other one
  std::set<int> All() const {
    std::set<int> all = walls;
    all.insert(passed.begin(), passed.end()), all.insert(reached.begin(), reached.end());
    return all;
  }
};

// What a wall meets: where a fillet lies between them, that which it rests on besides.
struct Meeting {
  int face = -1;
  bool isConvex = false;
};
Meeting MeetingAt(const Shape& shape, int wall, int edge, std::span<const BlendRecipe> fillets) {
  const int beside = shape.Sides()[edge].Other(wall);
  const auto isBeside = [&](const BlendRecipe& own) {
    return beside >= 0 && own.tag == shape.before.faces[beside].tag && own.unders.size() == 2;
  };
  const auto fillet = std::ranges::find_if(fillets, isBeside);
  if (fillet == fillets.end()) return {beside, beside >= 0 && IsConvex(shape.before, shape.Neighbours(), edge)};
  const bool isFirst = fillet->unders[0] == shape.before.faces[wall].tag;
  return {shape.Find(fillet->unders[isFirst]), !fillet->isFilled};
}

std::optional<Step> FindStep(const Shape& shape, const Blends& blends) {
  const Net& net = shape.before;
  std::vector<BlendRecipe> recipes = blends.Recipes();
  std::ranges::move(blends.ChamferRecipes(), std::back_inserter(recipes));
  Step step;
  for (int face = 0; face < std::ssize(net.faces); ++face)
    if (shape.IsChanged(face) && !blends.Has(face)) step.walls.insert(face);
  if (step.walls.empty()) return std::nullopt;
  const int first = *step.walls.begin();
  step.isOut = HeightOver(shape.wished.faces[first], ArcOf(net, net.faces[first].loops[0].fins[0]).Start()) < 0;
  for (const int wall : step.walls) {
    if (!As<Plane>(net.faces[wall].surface) || FacingOf(net.faces[first], net.faces[wall]) != Facing::Same ||
        !shape.IsOneSurface(first, wall))
      return std::nullopt;
    std::set<int> below, above;
    for (const Net::Loop& loop : net.faces[wall].loops)
      for (const Net::Fin& fin : loop.fins) {
        const auto [other, isConvex] = MeetingAt(shape, wall, fin.edge, recipes);
        if (other < 0 || step.walls.contains(other)) return std::nullopt;
        (isConvex != step.isOut ? below : above).insert(other);
      }
    const std::size_t known = step.passed.size() + step.reached.size();
    for (const int from : below)
      for (const int to : above)
        if (AreLevels(net.faces[from], net, to)) step.passed.insert(from), step.reached.insert(to);
    if (step.passed.size() + step.reached.size() == known && step.walls.size() == 1) return std::nullopt;
  }
  const auto isOne = [&](const std::set<int>& faces) {
    return !faces.empty() &&
           std::ranges::all_of(faces, [&](int face) { return shape.IsOneSurface(*faces.begin(), face); });
  };
  return isOne(step.passed) && isOne(step.reached) ? std::optional(step) : std::nullopt;
}

// The broken edges of the levels that end at the walls, or lie on their way, as the mouths of holes. Blends that follow
// the walls are none of them.
std::vector<BlendRecipe> FindBrokenEdges(const Shape& shape, const Blends& blends, const Step& step) {
  const Net& net = shape.before;
  const int first = *step.walls.begin();
  const auto isOnWay = [&](const Net::Fin& fin) {
    const Arc arc = ArcOf(net, fin);
    return std::ranges::any_of(std::array{0.0, 0.25, 0.5, 0.75}, [&](double share) {
      const Vec3 p = arc.curve->Point(arc.within.At(share));
      return SideOf(net.faces[first], p) * SideOf(shape.wished.faces[first], p) < 0;
    });
  };
  const auto isMet = [&](int face) {
    return std::ranges::any_of(FinsRound(net.faces[face]), [&](const Net::Fin& fin) {
      const int other = shape.Sides()[fin.edge].Other(face);
      return step.walls.contains(other) || blends.Has(other) || isOnWay(fin);
    });
  };
  const std::set<int> all = step.All();
  std::set<int> levels, fillets, chamfers;
  std::ranges::set_difference(all, step.walls, std::inserter(levels, levels.end()));
  for (const int level : levels) {
    for (const Net::Fin& fin : FinsRound(net.faces[level])) {
      const int beside = shape.Sides()[fin.edge].Other(level);
      if (beside < 0 || all.contains(beside) || blends.Has(beside) || !isMet(beside)) continue;
      if (IsSmooth(net, shape.Neighbours(), fin.edge))
        fillets.insert(beside);
      else if (IsChamferOn(net, shape.Neighbours(), level, beside))
        chamfers.insert(beside);
    }
  }
  std::vector<BlendRecipe> broken = RecipesOf(net, std::vector(fillets.begin(), fillets.end()));
  std::ranges::move(ChamferRecipesOf(net, std::vector(chamfers.begin(), chamfers.end())), std::back_inserter(broken));
  // Where the walls come to lie in what stands on a level, nothing is left of the edge between the two.
  const auto isReached = [&](int under) { return shape.IsOneSurface(first, shape.Find(under)); };
  std::erase_if(broken, [&](const BlendRecipe& recipe) { return std::ranges::any_of(recipe.unders, isReached); });
  return broken;
}

std::vector<int> EdgesBetween(const Net& net, const std::set<int>& faces, const std::set<int>& others) {
  const std::vector<Around::Sides> sides = SidesOf(net);
  std::vector<int> edges;
  for (int edge = 0; edge < std::ssize(sides); ++edge) {
    const auto [left, right] = sides[edge];
    if ((faces.contains(left) && others.contains(right)) || (faces.contains(right) && others.contains(left)))
      edges.push_back(edge);
  }
  return edges;
}

class StepMove {
 public:
  StepMove(const Shape& shape, const Step& step)
      : shape_(shape), step_(step), wall_(shape.wished.faces[*step.walls.begin()]), before_(shape.before) {}

  // The body with the walls in their new places. None where they do not fit in there.
  std::optional<Net> Run(const Guide& guide) {
    if (!PartLevel()) return std::nullopt;
    for (const std::set<int>& level : {strips_, step_.reached})
      for (const int edge : EdgesBetween(before_, step_.walls, level)) rims_.insert(edge);
    after_ = before_;
    std::set<int> left = step_.walls;  // without a new place yet
    for (const int line : lines_)
      if (!AddWall(line, left)) return std::nullopt;
    if (!JoinLevels(left)) return std::nullopt;
    Motions motions = shape_.motions;
    motions.resize(after_.faces.size());
    return Placement(before_, after_, motions, guide).Run() ? std::optional(after_) : std::nullopt;
  }

 private:
  // The level comes apart along the lines on which the walls are to stand. Between there and their old places lie
  // strips of it.
  bool PartLevel() {
    for (const int face : step_.passed) {
      std::set<int> pieces{face};
      for (int next = static_cast<int>(before_.faces.size()); const int line : Imprint(before_, face, wall_.surface)) {
        for (; next < std::ssize(before_.faces); ++next) pieces.insert(next);
        lines_.push_back(line);
      }
      const auto isStrip = [&](int piece) { return !EdgesBetween(before_, {piece}, step_.walls).empty(); };
      const auto beyond = std::ranges::find_if_not(pieces, isStrip);
      if (beyond == pieces.end()) return false;
      std::swap(before_.faces[face].loops, before_.faces[*beyond].loops);  // the name stays there
      for (const int piece : pieces)
        if (isStrip(piece)) strips_.insert(piece), before_.faces[piece].from.clear();
    }
    const auto isEnd = [&](int line) {
      const auto [left, right] = SidesOf(before_)[line];
      return strips_.contains(left) != strips_.contains(right);
    };
    return std::ranges::all_of(lines_, isEnd) &&
           std::ranges::all_of(strips_, [&](int face) { return MayGoOver(face); });
  }

  // Whether a strip can go over to the other level. It must not go on beside the walls, as the top of a plate does
  // beside a boss, nor may anything stand on it that would hang in the air then, or a bend be cut.
  bool MayGoOver(int strip) const {
    const int first = *step_.walls.begin();
    const Net::Face& old = shape_.before.faces[first];
    const Around around(before_);
    const std::vector<int> feet = EdgesBetween(before_, {strip}, step_.walls);
    const auto isAtWall = [&](int face) { return !EdgesBetween(before_, {face}, step_.walls).empty(); };
    const auto mayBound = [&](const Net::Fin& fin) {
      if (std::ranges::count(feet, fin.edge) || std::ranges::count(lines_, fin.edge)) return true;
      const Arc arc = ArcOf(before_, fin);
      const Vec3 p = arc.curve->Point(arc.within.Middle());
      const int beside = around.sides[fin.edge].Other(strip);
      const bool standsOnIt = !IsConvex(before_, around, fin.edge) && !isAtWall(beside);
      const bool isOnWay = SideOf(wall_, p) == 0 || SideOf(old, p) * SideOf(wall_, p) < 0;
      return isOnWay && !IsBend(before_, beside) && (!standsOnIt || step_.isOut);
    };
    return std::ranges::all_of(FinsRound(before_.faces[strip]), mayBound);
  }

  // Stands on a line, up to the strip: that has left the level there.
  bool AddWall(int line, std::set<int>& left) {
    const Around::Sides sides = SidesOf(before_)[line];
    const bool isStripLeft = strips_.contains(sides.left);
    const int strip = isStripLeft ? sides.left : sides.right, upper = static_cast<int>(after_.edges.size());
    after_.edges.push_back(before_.edges[line]);
    const Net::Fin below{line, isStripLeft}, above{upper, !isStripLeft};
    std::vector<Net::Loop> loops{{.fins = {below}}, {.fins = {above}}};
    if (before_.edges[line].start >= 0) {
      const int first = LiftCorner(strip, below, true), last = LiftCorner(strip, below, false);
      if (first < 0 || last < 0) return false;
      Net::Edge& edge = after_.edges[upper];
      std::tie(edge.start, edge.end) = std::pair(after_.edges[first].end, after_.edges[last].end);
      if (!isStripLeft) std::swap(edge.start, edge.end);
      loops = {{.fins = {below, {last, true}, above, {first, false}}}};
    }
    for (Net::Loop& loop : after_.faces[strip].loops)
      for (Net::Fin& fin : loop.fins)
        if (fin.edge == line) fin.edge = upper;
    NameWall(std::move(loops), line, left);
    return true;
  }

  // Where a line begins or ends on the rim of a strip. Answers the edge that comes between the two levels, upwards; -1
  // where there is no such.
  int LiftCorner(int strip, const Net::Fin& line, bool isStart) {
    for (const Net::Loop& loop : after_.faces[strip].loops) {
      const auto own = std::ranges::find(loop.fins, line.edge, &Net::Fin::edge);
      if (own == loop.fins.end()) continue;
      const std::size_t count = loop.fins.size(), at = own - loop.fins.begin();
      const Net::Fin rim = loop.fins[(at + (isStart ? count - 1 : 1)) % count];
      if (std::ranges::count(lines_, rim.edge)) return -1;
      const int corner = isStart ? StartOf(after_, line) : EndOf(after_, line);
      const int lifted = static_cast<int>(after_.vertices.size()), edge = static_cast<int>(after_.edges.size());
      after_.vertices.push_back({.point = after_.vertices[corner].point});
      after_.edges.push_back({.start = corner, .end = lifted});
      (rim.forward == isStart ? after_.edges[rim.edge].end : after_.edges[rim.edge].start) = lifted;
      Place beside = PlaceOf({rim.edge, !rim.forward});
      if (!beside.fins) return -1;
      // An edge that had ended in that corner ends at the strip once this has sunk, and the new one goes on from there.
      if (const Net::Fin upright = beside.Next(isStart); !step_.isOut && !IsOnLevel(upright.edge, strip)) {
        Net::Edge& shortened = after_.edges[upright.edge];
        (shortened.start == corner ? shortened.start : shortened.end) = lifted;
        beside = PlaceOf({upright.edge, !upright.forward});
        if (!beside.fins) return -1;
      }
      beside.fins->insert(beside.fins->begin() + static_cast<std::ptrdiff_t>(beside.at + !isStart), {edge, isStart});
      return edge;
    }
    return -1;
  }
  struct Place {
    std::vector<Net::Fin>* fins = nullptr;
    std::size_t at = 0;
    const Net::Fin& Next(bool isBefore) const {
      return (*fins)[(at + (isBefore ? fins->size() - 1 : 1)) % fins->size()];
    }
  };
  Place PlaceOf(const Net::Fin& wanted) {
    for (Net::Face& face : after_.faces)
      for (Net::Loop& loop : face.loops)
        for (std::size_t i = 0; i < loop.fins.size(); ++i)
          if (loop.fins[i].edge == wanted.edge && loop.fins[i].forward == wanted.forward) return {&loop.fins, i};
    return {};
  }
  bool IsOnLevel(int edge, int strip) const {
    if (edge >= std::ssize(before_.edges)) return false;
    const auto [left, right] = SidesOf(before_)[edge];
    return std::ranges::any_of(std::array{left, right}, [&](int face) {
      return face >= 0 && FacingOf(before_.faces[face], before_.faces[strip]) == Facing::Same;
    });
  }

  // Each old wall goes to the nearest of the new places, with its edges. Where there are more, it is parted.
  void NameWall(std::vector<Net::Loop> loops, int line, std::set<int>& left) {
    const Net::Edge& edge = before_.edges[line];
    const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle());
    const auto distanceTo = [&](int wall) {
      double least = kEndless;
      for (const std::vector<Arc>& loop : PatchOf(shape_.before, wall).loops)
        for (const Arc& arc : loop)
          least = std::min(least, Distance(p, arc.curve->Point(arc.curve->Nearest(p, arc.within))));
      return least;
    };
    const auto nearest = std::ranges::min_element(left, {}, distanceTo);
    if (nearest == left.end()) {
      standing_.push_back(static_cast<int>(after_.faces.size()));
      after_.faces.push_back({.surface = wall_.surface,
                              .forward = wall_.forward,
                              .loops = std::move(loops),
                              .from = {shape_.before.faces[*step_.walls.begin()].tag}});
      return;
    }
    standing_.push_back(*nearest);
    NameEdges(*nearest, loops);
    walls_[*nearest] = std::move(loops);
    left.erase(nearest);
  }
  // First those beside the same surfaces as before.
  void NameEdges(int wall, const std::vector<Net::Loop>& loops) {
    const std::vector<Around::Sides> sides = SidesOf(after_);
    const auto isBesideSame = [&](int old, int now) {
      const int other = sides[now].Other(-1), beside = strips_.contains(other) ? *step_.reached.begin() : other;
      return FacingOf(after_.faces[shape_.Sides()[old].Other(wall)], after_.faces[beside]) == Facing::Same;
    };
    std::vector<int> olds;
    for (const Net::Loop& loop : shape_.before.faces[wall].loops)
      for (const Net::Fin& fin : loop.fins)
        if (LeadsAlongLevels(loop)) olds.push_back(fin.edge);
    for (const bool isSame : {true, false})
      for (const Net::Loop& loop : loops)
        for (const Net::Fin& fin : loop.fins) {
          const auto old =
              std::ranges::find_if(olds, [&](int edge) { return !isSame || isBesideSame(edge, fin.edge); });
          if (after_.edges[fin.edge].tag || old == olds.end()) continue;
          after_.edges[fin.edge].tag = std::exchange(after_.edges[*old].tag, 0);
          olds.erase(old);
        }
  }

  // Other loops of an old wall are those of what is cut into it, or stands on it.
  bool LeadsAlongLevels(const Net::Loop& loop) const {
    return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) { return rims_.contains(fin.edge); });
  }
  // These go along, each to the nearest of the new places.
  void TakeAlong() {
    for (const int wall : step_.walls) {
      std::vector<Net::Loop>& loops = after_.faces[wall].loops;
      const auto others =
          std::ranges::stable_partition(loops, [&](const auto& loop) { return LeadsAlongLevels(loop); });
      for (Net::Loop& loop : others) {
        const Vec3 p = ArcOf(before_, loop.fins[0]).Start();
        const auto distanceTo = [&](int line) {
          const Net::Edge& edge = before_.edges[line];
          return Distance(p, edge.curve->Point(edge.curve->Nearest(p, IntervalOf(edge))));
        };
        const int there = standing_[std::ranges::min_element(lines_, {}, distanceTo) - lines_.begin()];
        (walls_.contains(there) ? walls_[there] : after_.faces[there].loops).push_back(std::move(loop));
      }
      loops.erase(others.begin(), others.end());
    }
  }

  // The strips and the other level become one, without the walls that stood between them.
  bool JoinLevels(const std::set<int>& left) {
    TakeAlong();
    std::set<int> between = strips_;
    for (const int wall : step_.walls) {
      between.insert(static_cast<int>(after_.faces.size()));
      after_.faces.push_back({.surface = wall_.surface, .loops = std::move(after_.faces[wall].loops)});
      after_.faces[wall].surface = wall_.surface, after_.faces[wall].loops = std::move(walls_[wall]);
      if (!left.contains(wall)) continue;
      const auto stays = std::ranges::find_if(step_.walls, [&](int other) { return !left.contains(other); });
      after_.faces[*stays].from.push_back(after_.faces[wall].tag);
      TakeOut(after_, wall);
    }
    std::set<int> old = between;
    std::erase_if(old, [&](int face) { return strips_.contains(face); });
    const std::vector<int> feet = EdgesBetween(after_, old, strips_), heads = EdgesBetween(after_, old, step_.reached);
    const std::optional<std::vector<int>> corners = DropUprights(old, feet, heads);
    if (!corners) return false;
    for (const std::vector<int>& edges : {feet, heads})
      for (const int edge : edges) JoinFaces(after_, edge);
    for (const int face : between) {
      if (IsGone(after_.faces[face])) continue;
      const auto level = std::ranges::find_if(step_.reached, [&](int other) {
        return IsGone(after_.faces[other]) && std::ranges::count(after_.faces[face].from, before_.faces[other].tag) > 0;
      });
      if (level == step_.reached.end()) return false;
      Net::Face& named = after_.faces[*level];
      std::swap(named.loops, after_.faces[face].loops), std::swap(named.from, after_.faces[face].from);
      named.surface = before_.faces[*level].surface;
      std::erase(named.from, named.tag);
      TakeOut(after_, face);
    }
    for (const int corner : *corners) FoldRim(corner);
    JoinEdges(after_, *corners);
    return true;
  }

  // Along the side of a pocket the rim of a strip has come to run back on that of the other level: only what goes on
  // beyond the strip is left of them.
  void FoldRim(int corner) {
    const std::vector<Around::Sides> sides = SidesOf(after_), old = SidesOf(before_);
    std::vector<int> feet, rims;
    for (int edge = 0; edge < std::ssize(before_.edges); ++edge) {
      const Net::Edge& e = after_.edges[edge];
      if ((sides[edge].left < 0 && sides[edge].right < 0) || (e.start != corner && e.end != corner)) continue;
      (strips_.contains(old[edge].left) || strips_.contains(old[edge].right) ? feet : rims).push_back(edge);
    }
    if (feet.size() != 1 || rims.size() != 1) return;
    const auto wayOf = [&](int edge) {
      const Arc arc = ArcOf(before_, {edge, after_.edges[edge].start == corner});
      return arc.Tangent(arc.forward ? arc.within.low : arc.within.high);
    };
    if (Dot(wayOf(feet[0]), wayOf(rims[0])) < 0) return;
    const Net::Edge& foot = after_.edges[feet[0]];
    Net::Edge& rim = after_.edges[rims[0]];
    (rim.start == corner ? rim.start : rim.end) = foot.start == corner ? foot.end : foot.start;
    for (Net::Face& face : after_.faces)
      for (Net::Loop& loop : face.loops)
        std::erase_if(loop.fins, [&](const Net::Fin& fin) { return fin.edge == feet[0]; });
  }

  // Nothing is left of the edges that led from one level to the other beside the old walls. Answers the corners in
  // which both have come together.
  std::optional<std::vector<int>> DropUprights(const std::set<int>& old, const std::vector<int>& feet,
                                               const std::vector<int>& heads) {
    const auto isEndOf = [&](int vertex, const std::vector<int>& edges) {
      return std::ranges::any_of(
          edges, [&](int edge) { return after_.edges[edge].start == vertex || after_.edges[edge].end == vertex; });
    };
    std::set<int> uprights;
    for (const int wall : old)
      for (const Net::Loop& loop : after_.faces[wall].loops)
        for (const Net::Fin& fin : loop.fins)
          if (std::ranges::count(feet, fin.edge) == 0 && std::ranges::count(heads, fin.edge) == 0)
            uprights.insert(fin.edge);
    std::vector<int> corners;
    for (const int upright : uprights) {
      auto [foot, head] = std::pair(after_.edges[upright].start, after_.edges[upright].end);
      if (!isEndOf(foot, feet)) std::swap(foot, head);
      if (!isEndOf(foot, feet) || !isEndOf(head, heads)) return std::nullopt;
      for (Net::Edge& edge : after_.edges) {
        if (edge.start == foot) edge.start = head;
        if (edge.end == foot) edge.end = head;
      }
      corners.push_back(head);
    }
    for (Net::Face& face : after_.faces)
      for (Net::Loop& loop : face.loops)
        std::erase_if(loop.fins, [&](const Net::Fin& fin) { return uprights.contains(fin.edge); });
    return corners;
  }

  const Shape& shape_;
  const Step& step_;
  const Net::Face& wall_;  // as it is to be
  Net before_;             // with the strips
  Net after_;              // the same items stand in the same places
  std::set<int> strips_;
  std::set<int> rims_;                           // the edges in which the old walls meet the levels
  std::vector<int> lines_;                       // where the walls are to stand
  std::vector<int> standing_;                    // which one stands on each
  std::map<int, std::vector<Net::Loop>> walls_;  // there
};

}  // namespace

bool MoveSteps(Case& change) {
  Shape& shape = change.shape;
  if (!change.task.options.mergesFaces || !shape.IsSolid()) return false;
  const std::optional<Step> step = FindStep(shape, change.task.blends);
  if (!step) return false;
  if (!change.task.blends.IsEmpty()) {
    const std::set<int> fillets(change.task.blends.Faces().begin(), change.task.blends.Faces().end());
    shape.Read(shape.Tags(shape.FacesRound(fillets)));
    shape.Read(shape.Tags(shape.FacesRound(step->All())));
    const auto isBend = [&](int fillet) { return IsBend(shape.before, fillet); };
    return std::ranges::none_of(fillets, isBend) &&
           ReturnWithBroken(change, FindBrokenEdges(shape, change.task.blends, *step));
  }
  shape.Read(shape.Tags(step->All()));
  shape.Read(shape.Tags(shape.FacesRound(step->All())));
  const std::vector<BlendRecipe> broken = FindBrokenEdges(shape, change.task.blends, *step);
  if (!broken.empty()) return ReturnWithBroken(change, broken);
  std::optional<Net> moved = StepMove(shape, *step).Run(change.task.guide);
  return moved && change.builder.Finish({std::move(*moved)}, {});
}

}  // namespace toolkit
