// What is asked of a body that fits together before it takes the place of the old one.
#include <array>
#include <numeric>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Shells.h"
#include "toolkit/change/Bystanders.h"
#include "toolkit/change/Collapse.h"
#include "toolkit/change/ItemFates.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Parting.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/Sheets.h"
#include "toolkit/change/Swept.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

// A hole that led from one removed face to another cuts through what has closed there: it has not lost its boundary,
// and ends in that. False when it would not end all round in one face.
bool OpenHolesAgain(const Shape& shape, const std::set<int>& removed, Net& closed) {
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const int hole = static_cast<int>(i);
    const Net::Face& old = shape.before.faces[i];
    if (removed.contains(hole) || !IsGone(closed.faces[i]) || As<Plane>(old.surface)) continue;
    const std::vector<int> beside = shape.FacesBeside(hole, nullptr);
    if (!std::ranges::all_of(beside, [&](int face) { return removed.contains(face); })) continue;
    const Box box = BoxOf(PatchOf(shape.before, hole)), room = box.Grown(box.Diagonal());
    std::vector<std::pair<int, MeetingPiece>> rims;  // with the face in which each lies
    for (std::size_t k = 0; k < closed.faces.size(); ++k) {
      if (IsGone(closed.faces[k])) continue;
      const Patch patch = PatchOf(closed, static_cast<int>(k));
      for (const MeetingPiece& piece : IntersectSurfaces(old.surface, closed.faces[k].surface, room).pieces) {
        if (!piece.curve) continue;
        const auto& [low, high] = piece.interval;
        const auto inside = std::ranges::count_if(std::array{0.0, 0.25, 0.5, 0.75}, [&](double share) {
          return HoldingOf(patch, piece.curve->Point(piece.interval.At(share))).place == Holding::In;
        });
        if (inside == 0) continue;
        if (inside < 4 || !SamePoint(piece.curve->Point(low), piece.curve->Point(high))) return false;
        rims.push_back({static_cast<int>(k), piece});
      }
    }
    if (rims.empty()) continue;
    if (rims.size() != old.loops.size()) return false;
    closed.faces[i] = shape.wished.faces[i];
    closed.faces[i].loops.clear();
    for (const Net::Loop& loop : old.loops) {
      const int edge = loop.fins.front().edge;  // the rim next to it goes on in its place
      const Vec3 p = shape.before.edges[edge].curve->Point(shape.before.edges[edge].t0);
      const auto rim = std::ranges::min_element(rims, {}, [&](const auto& known) {
        return Distance(p, known.second.curve->Point(known.second.curve->Nearest(p)));
      });
      const auto [face, piece] = *rim;
      rims.erase(rim);
      closed.edges[edge] = {.tag = shape.before.edges[edge].tag, .curve = piece.curve};
      closed.edges[edge].t0 = piece.interval.low, closed.edges[edge].t1 = piece.interval.high;
      std::vector<Net::Loop>& loops = closed.faces[face].loops;
      loops.push_back({.fins = {{edge, true}}});
      const Patch patch = PatchOf(closed, face);
      const bool isHole = SweepOf(patch, patch.loops.back()).IsHole();
      loops.back().fins[0].forward = isHole;
      closed.faces[i].loops.push_back({.fins = {{edge, !isHole}}});
    }
  }
  return true;
}

// Whether faces that moved out of the body have left all of it behind them, and those that moved into it, as the cut
// corner of a cavity, before them. Else they would still cut it. What closes the gap of one does not ask the others.
bool LieBehind(const Shape& shape, const Net& closed, const std::set<int>& spent) {
  if (spent.empty()) return true;
  const Around around(closed);
  const Around& aroundBefore = shape.Neighbours();
  std::set<int> sunk;
  for (const int face : spent) {
    const auto isBefore = [&](const Vec3& p) { return HeightOver(shape.wished.faces[face], p) > kLinear; };
    const std::vector<Net::Fin>& fins = shape.before.faces[face].loops[0].fins;
    // A plane that turned about an edge or a corner has not moved into it there. The rims of a fillet tell nothing.
    const bool isSunk =
        As<Plane>(shape.before.faces[face].surface)
            ? std::ranges::all_of(fins, [&](const Net::Fin& fin) { return isBefore(ArcOf(shape.before, fin).Start()); })
            : isBefore(InteriorPoint(PatchOf(shape.before, face)).value_or(ArcOf(shape.before, fins[0]).Start()));
    // A fillet that sinks parts from what it rested on at once, and cuts a groove there: nothing lets it shrink.
    const auto isSmooth = [&](const Net::Fin& fin) { return IsSmooth(shape.before, aroundBefore, fin.edge); };
    if (isSunk && !As<Plane>(shape.before.faces[face].surface) && std::ranges::any_of(fins, isSmooth)) return false;
    if (isSunk) sunk.insert(face);
  }
  const auto isClear = [&](int face, const Vec3& p) {
    return (sunk.contains(face) ? -1 : 1) * HeightOver(shape.wished.faces[face], p) < kLinear;
  };
  // The edges that led to it end where the others meet now.
  const auto areEndsClear = [&](int face, int vertex) {
    return std::ranges::all_of(aroundBefore.edges[vertex], [&](int index) {
      const Net::Edge& edge = closed.edges[index];
      const int end = shape.before.edges[index].start == vertex ? edge.start : edge.end;
      return end < 0 || around.edges[end].empty() || isClear(face, closed.vertices[end].point);
    });
  };
  std::map<int, std::set<int>> neighbours;
  for (const int face : spent)
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        neighbours[face].insert(aroundBefore.sides[fin.edge].Other(face));
        const int vertex = shape.before.edges[fin.edge].start;
        if (vertex >= 0 && !areEndsClear(face, vertex)) return false;
      }
  for (std::size_t i = shape.before.edges.size(); i < closed.edges.size(); ++i) {
    const Net::Edge& edge = closed.edges[i];
    const auto [left, right] = around.sides[i];
    if (left < 0 && right < 0) continue;
    const auto closes = [&, left = left, right = right](int face) {
      return neighbours[face].contains(left) && neighbours[face].contains(right);
    };
    const bool isOfOne = std::ranges::any_of(spent, closes);
    for (const int face : spent)
      for (const double share : {0.0, 0.5, 1.0})
        if ((!isOfOne || closes(face)) && !isClear(face, edge.curve->Point(IntervalOf(edge).At(share)))) return false;
  }
  return true;
}

// Whether a round face beside what has turned its outside in still reaches back to where it came from, as the tip of a
// drill that has only half left a hole across.
bool ReachesBack(const Shape& shape, const Net& closed, const std::set<int>& turned) {
  const std::vector<Around::Sides> sides = SidesOf(closed);
  const auto staysOnSide = [&](int face, int base) {
    return std::ranges::any_of(shape.before.faces[face].loops, [&](const Net::Loop& loop) {
      return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) {
        if (sides[fin.edge].left != face && sides[fin.edge].right != face) return false;
        const Net::Edge &was = shape.before.edges[fin.edge], &is = closed.edges[fin.edge];
        const double before = HeightOver(shape.before.faces[base], was.curve->Point(IntervalOf(was).Middle())),
                     now = HeightOver(shape.wished.faces[base], is.curve->Point(IntervalOf(is).Middle()));
        return std::min(std::abs(before), std::abs(now)) > kLinear && (before > 0) == (now > 0);
      });
    });
  };
  for (const std::set<int>& part : shape.PartsOf(turned)) {
    const std::set<int> round = shape.FacesRound(part);
    for (const int face : round)
      for (const int base : round)
        if (shape.IsChanged(face) && !shape.IsChanged(base) && !As<Plane>(shape.before.faces[face].surface) &&
            !As<Plane>(shape.before.faces[base].surface) && staysOnSide(face, base))
          return true;
  }
  return false;
}

// Whether a plane that has turned by a right angle or more, and has left all that it bounded, now bounds something
// else.
bool LeavesItsPlace(const Shape& shape, const Net& closed) {
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const Net::Face &was = shape.before.faces[i], &is = shape.wished.faces[i];
    if (!shape.IsChanged(i) || !As<Plane>(was.surface) || !As<Plane>(is.surface) || IsGone(closed.faces[i])) continue;
    if (Dot(OutwardAt(was, {}), OutwardAt(is, {})) > kSmooth) continue;
    const std::vector<int> beside = shape.FacesBeside(static_cast<int>(i), nullptr);
    if (std::ranges::all_of(beside, [&](int face) { return IsGone(closed.faces[face]); })) return true;
  }
  return false;
}

// Whether half of a wall that has moved alone is gone, or the other one: each would close all round without it.
bool LosesAHalf(const Shape& shape, const Net& closed) {
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const SurfacePtr& surface = shape.before.faces[i].surface;
    if (!shape.IsChanged(i) || As<Plane>(surface)) continue;
    for (const int other : shape.FacesBeside(static_cast<int>(i), nullptr)) {
      const bool isLost = IsGone(closed.faces[i]) || IsGone(closed.faces[other]);
      if (isLost && !shape.IsChanged(other) && Coincident(*shape.before.faces[other].surface, *surface) != Facing::No)
        return true;
    }
  }
  return false;
}

// Whether a face that has sunk runs on past a sharp end that it still has, and cuts what lies beside it, as one bend
// would the next. One that has risen would fill the corner between them. Where it runs on into its own bend, that has
// gone along, and nothing is cut.
bool CutsBeyondItsEnd(const Shape& shape, const Net& closed) {
  const Around& around = shape.Neighbours();
  const std::vector<Around::Sides> sides = SidesOf(closed);
  const auto hasCorner = [](const Net& net, int face, const auto& test) {
    return std::ranges::any_of(net.faces[face].loops, [&](const Net::Loop& loop) {
      return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) { return test(ArcOf(net, fin).Start()); });
    });
  };
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    if (!shape.IsChanged(i) || IsGone(closed.faces[i])) continue;
    const int face = static_cast<int>(i);
    const auto isAtOwnBend = [&](const Vec3& p) {
      return std::ranges::any_of(closed.faces[face].loops, [&](const Net::Loop& loop) {
        return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) {
          const Arc arc = ArcOf(closed, fin);
          if (fin.edge >= std::ssize(shape.before.edges) || (!SamePoint(arc.Start(), p) && !SamePoint(arc.End(), p)))
            return false;
          const int other = around.sides[fin.edge].Other(face);
          return other >= 0 && shape.IsChanged(other) && IsSmooth(shape.before, around, fin.edge);
        });
      });
    };
    // Where an end leans, the face comes to places beyond it without running on. What it has become one with keeps its
    // corners.
    const auto isOwn = [&](const Vec3& p) {
      const Patch patch = PatchOf(shape.before, face);
      if (HoldingOf(patch, patch.surface->Point(patch.surface->Nearest(p)))) return true;
      for (int other = 0; other < std::ssize(shape.before.faces); ++other) {
        const bool isOne = other != face && shape.IsOneSurface(face, other);
        if (isOne && hasCorner(shape.before, other, [&](const Vec3& old) { return SamePoint(old, p); })) return true;
      }
      return false;
    };
    for (const Net::Loop& loop : shape.before.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int end = around.sides[fin.edge].Other(face);
        const bool isEnd = end >= 0 && !shape.IsChanged(end) && As<Plane>(shape.before.faces[end].surface) &&
                           sides[fin.edge].Other(face) == end && !IsSmooth(shape.before, around, fin.edge);
        if (!isEnd) continue;
        const auto isBeyond = [&](const Vec3& p) { return HeightOver(shape.before.faces[end], p) > kLinear; };
        const auto isCut = [&](const Vec3& p) {
          const double height = HeightOver(shape.before.faces[i], p);
          return isBeyond(p) &&
                 (height < -kLinear || (height > kLinear && !As<Plane>(shape.before.faces[i].surface))) &&
                 !isAtOwnBend(p) && !isOwn(p);
        };
        if (!hasCorner(shape.before, face, isBeyond) && hasCorner(closed, face, isCut)) return true;
      }
  }
  return false;
}

// Whether a filled corner has outlived the face that it followed, and nothing else joins it there: what is left of it
// holds nothing.
bool LeavesToe(const Shape& shape, const Blends& blends, const Net& body) {
  std::set<int> gone;  // tags
  for (const int face : shape.GoneFrom(body))
    if (shape.IsChanged(face)) gone.insert(shape.before.faces[face].tag);
  if (gone.empty()) return false;
  return std::ranges::any_of(blends.Recipes(), [&](const BlendRecipe& recipe) {
    const auto left = std::ranges::find(body.faces, recipe.tag, &Net::Face::tag);
    const auto isGone = [&](int under) { return gone.contains(under); };
    return recipe.isFilled && left != body.faces.end() && std::ranges::any_of(recipe.unders, isGone) &&
           RecipesOf(body, std::array{static_cast<int>(left - body.faces.begin())}).empty();
  });
}

// Whether faces that have lost the edge between them still hang together. Else one has closed beside the body, as a
// ball that has left the plate it stood on.
bool StillHangTogether(const Shape& shape, const std::set<int>& lostEdges) {
  return std::ranges::all_of(lostEdges, [&](int edge) {
    const auto [left, right] = shape.Sides()[edge];
    if (left < 0 || right < 0) return true;
    const std::array faces{shape.before.faces[left].tag, shape.before.faces[right].tag};
    return !std::ranges::all_of(faces, [](int face) { return TheModel().IsLive(face); }) || HangTogether(faces);
  });
}

}  // namespace

// Whether each face that went, but for those that were to go, could become one with those on its surface.
bool Rebuild::KeepsNames(const Net& body) const {
  const std::set<int> gone = shape_.GoneFrom(body);
  const auto mayBeOne = [&](int face, int other) {
    return options_.mergesFaces && !apart_.contains(face) && !apart_.contains(other) &&
           StandAlike(shape_.before.faces[face].tag, shape_.before.faces[other].tag);
  };
  return std::ranges::all_of(gone, [&](int face) {
    if (removed_.contains(face)) return true;
    for (int other = 0; other < static_cast<int>(shape_.before.faces.size()); ++other)
      if (!gone.contains(other) && shape_.IsOneSurface(face, other) && !mayBeOne(face, other)) return false;
    return true;
  });
}

// Edges and corners find their places between the faces of a closed net.
bool Rebuild::Try(Net net, const Attempt& attempt) {
  ++tries_;
  Placement placement(shape_.before, net, shape_.motions, guide_, &meetings_);
  const bool isPlaced = placement.Try();
  // Edges between faces that turn over run the other way in space.
  std::erase_if(placement.turnedEdges, [&](int edge) { return shape_.IsBetween(attempt.turned, edge); });
  // So do those that had led back to a fillet, as where its floor is cut within its reach.
  if (attempt.isSharp) {
    const auto endsAtTaken = [&](int edge) {
      const auto isAtTaken = [&](int vertex) {
        return vertex >= 0 && std::ranges::any_of(shape_.Neighbours().faces[vertex],
                                                  [&](int face) { return attempt.taken.faces.contains(face); });
      };
      const auto& edges = shape_.before.edges;
      return edge < std::ssize(edges) && (isAtTaken(edges[edge].start) || isAtTaken(edges[edge].end));
    };
    std::erase_if(placement.turnedEdges, endsAtTaken);
  }
  // More than three faces may go on meeting in one place, while another one leaves it. What led up to a face that was
  // removed, or to an edge that found no place, may go with it.
  const auto maySpend = [&](int edge) {
    if (edge >= static_cast<int>(shape_.before.edges.size())) return true;
    const Around& around = shape_.Neighbours();
    return std::ranges::any_of(
        std::array{shape_.before.edges[edge].start, shape_.before.edges[edge].end}, [&](int vertex) {
          return std::ranges::any_of(around.faces[vertex], [&](int face) { return removed_.contains(face); }) ||
                 std::ranges::any_of(around.edges[vertex], [&](int at) { return attempt.taken.edges.contains(at); });
        });
  };
  const bool isFound = isPlaced || placement.IsSound() ||
                       (std::ranges::all_of(placement.shrunkEdges, maySpend) && Collapse(placement, net));
  if (!isFound || (!removed_.empty() && !OpenHolesAgain(shape_, removed_, net))) return false;
  return attempt.opened.empty() ? Accept(std::move(net), attempt) : TryWithRounds(std::move(net), attempt);
}

bool Rebuild::KeepsFaces(const Net& closed, const Attempt& attempt) const {
  // The end of a plate that turns may cut its bend aslant.
  const bool isShifted =
      std::ranges::all_of(shape_.motions, [](const auto& motion) { return !motion || IsShift(*motion); });
  return LieBehind(shape_, closed, attempt.spent) && !ReachesBack(shape_, closed, attempt.turned) &&
         !CutsBeyondItsEnd(shape_, closed) && !LeavesItsPlace(shape_, closed) && !LosesAHalf(shape_, closed) &&
         blends_.KeepTheirSides(closed, attempt.turned) && (!isShifted || !RunPastABend(shape_, closed));
}

// A sound body may still be the wrong one. What single faces tell is asked first, then where material has come and
// gone: that asks the body itself, and at last the new one once it is written. A trial is written, too, and taken back;
// but what its faces stood in is not the body of the model, which bystanders are asked of.
bool Rebuild::Accept(Net net, const Attempt& attempt) {
  const auto asks = [&](Veto veto) { return (attempt.waived & veto) == 0; };
  if (asks(Names) && !KeepsNames(net)) return false;
  if (asks(Faces) && !KeepsFaces(net, attempt)) return false;

  for (const std::vector<BlendRecipe>& group : attempt.recipes)
    if (!PutOn(net, group)) return false;
  for (const int face : attempt.turned) {
    net.faces[face].forward = !net.faces[face].forward;
    if (!removed_.empty()) PartLoops(net, face);  // what stood on one face stands alone
  }
  Net packed = Packed(std::move(net));
  const auto isClash = [&] {
    if (clashes_.Code() == KYM::Error::Ok) clashes_.SetCode(KYM::Error::Clash);
    return false;
  };
  if (packed.faces.empty()) return isClash();  // edges alone would stay as wires
  if (LeavesToe(shape_, blends_, packed)) return isClash();

  std::optional<Swept> swept;
  if (asks(Material)) swept.emplace(shape_.before, shape_.wished, packed, removed_, attempt.overrun);
  if (swept && !swept->HoldsNewEdges()) return isClash();
  if (isTrial_) outcome_ = packed;
  std::optional<Bystanders> bystanders;
  const bool isYielding = options_.growingFaces == KYM::GrowingFaces::Fixed;
  if (asks(Remains) && !isTrial_) {
    bystanders.emplace(shape_, blends_, packed, isYielding ? attempt.taken.faces : std::set<int>());
  }
  const std::set<int> items = ItemsOf(packed.read);
  ChangeScope scope;
  NetResult result = CommitNet(packed);
  if (result && bystanders && !bystanders->AreSafe()) result.fault = NetFault::InsideOut;
  if (!result) return clashes_.Note(result, packed), false;
  if (swept && !swept->HoldsOldEdges()) return isClash();
  if (!StillHangTogether(shape_, attempt.taken.edges)) return isClash();
  if (isTrial_) return true;  // and all is as it was
  scope.Keep();
  DropSpent(items);
  events_ = std::move(result.events);
  return true;
}

}  // namespace toolkit
