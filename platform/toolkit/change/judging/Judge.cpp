#include "toolkit/change/judging/Judge.h"

#include <array>
#include <functional>

#include "kernel/topology/Check.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "kernel/topology/Shells.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/building/OldNames.h"
#include "toolkit/change/judging/Bystanders.h"
#include "toolkit/change/judging/Sheets.h"
#include "toolkit/change/judging/Swept.h"
#include "toolkit/change/passing/LeftStanding.h"
#include "toolkit/change/passing/StillInTheWay.h"
#include "toolkit/change/placing/BeyondEnds.h"
#include "toolkit/change/placing/Survivors.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/reading/SharedSurfaces.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// What tells against a body, by its place in the shape: none when nothing does.
using Culprit = std::optional<int>;

template <class Tells>
Culprit FirstOf(std::size_t count, const Tells& tells) {
  for (std::size_t i = 0; i < count; ++i)
    if (tells(static_cast<int>(i))) return static_cast<int>(i);
  return std::nullopt;
}

// A face that was to go for good.
Culprit FindLeftOver(const Task& task, const Proposal& proposal, const Survivors& now) {
  const auto comesBack = [&](int face) {
    return std::ranges::any_of(proposal.recipes, [&](const std::vector<BlendRecipe>& group) {
      return std::ranges::count(group, task.shape.before.faces[face].tag, &BlendRecipe::tag) > 0;
    });
  };
  for (const int face : task.removed)
    if (!now.IsGone(face) && !comesBack(face)) return face;
  return std::nullopt;
}

// A face that has another surface than was asked for. One that goes on farther is the same, and a plane that has come
// to another one within rounding lies in that.
Culprit FindAstray(const Task& task, const Shape& shape, const Survivors& now) {
  return FirstOf(shape.before.faces.size(), [&](int face) {
    const SurfacePtr& wanted = shape.wished.faces[face].surface;
    if (!shape.IsChanged(face) || now.IsGone(face) || task.blends.Has(face)) return false;
    const SurfacePtr& is = now.after.faces[now.FaceOf(face)].surface;
    if (is == wanted || is->Class() >= BX_CLASS_bsurf || Coincident(*is, *wanted) != Facing::No) return false;
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(now.after, now.FaceOf(face)));
    return !inside || std::abs(wanted->Height(*inside)) > kNear;
  });
}

// A face that was to meet another one in an edge, as the blend between them is removed: it is gone, or does not go on
// where that had ended it, though nothing else has moved.
Culprit FindLostSide(const Task& task, const Shape& shape, const Survivors& now) {
  const SharedSurfaces surfaces(shape.wished);
  const bool movesAny = FirstOf(shape.before.faces.size(), [&](int face) { return shape.IsChanged(face); }).has_value();
  for (const int tag : SidesThatMeetWithout(shape.Tags(task.removed))) {
    const int face = shape.Find(tag);
    if (face < 0) continue;
    std::vector<int> left;
    for (const int piece : surfaces.OnThatOf(face))
      if (!now.IsGone(piece) && shape.IsOneSurface(face, piece)) left.push_back(now.FaceOf(piece));
    if (left.empty()) return face;
    if (movesAny) continue;
    std::ranges::stable_partition(left, [&](int piece) { return piece == now.FaceOf(face); });  // mostly it tells alone
    const auto endsAtItsBlend = [&](const Net::Fin& fin) {
      const int other = shape.Sides()[fin.edge].Other(face);
      return task.removed.contains(other) &&
             SidesThatMeetWithout(std::array{shape.before.faces[other].tag}).contains(tag);
    };
    const auto isLost = [&](const Net::Fin& fin) {
      const Arc arc = ArcOf(shape.before, fin);
      const Vec3 middle = arc.curve->Point(arc.within.Middle());
      return endsAtItsBlend(fin) &&
             std::ranges::none_of(left, [&](int piece) { return bool(now.HoldingOf(piece, middle)); });
    };
    if (std::ranges::any_of(FinsRound(shape.before.faces[face]), isLost)) return face;
  }
  return std::nullopt;
}

// Whether a face has come to lie within another one of its surface: there the two can only be one.
bool HasComeInto(const Shape& shape, int face, int other) {
  const auto wayOf = [&](int one) {
    const std::optional<Motion>& motion = shape.motions[one];
    return !motion ? std::optional(Vec3()) : IsShift(*motion) ? std::optional(motion->Point({})) : std::nullopt;
  };
  const std::optional<Vec3> own = wayOf(face), its = wayOf(other);
  const Patch patch = PatchOf(shape.before, face), room = PatchOf(shape.before, other);
  const std::optional<Vec3> inside = own && its ? InteriorPoint(patch) : std::nullopt;
  const auto isIn = [&](const Vec3& p) { return bool(HoldingOf(room, p + *own - *its)); };
  const auto isRimIn = [&](const Arc& arc) {
    return std::ranges::all_of(std::array{0.1, 0.4, 0.7},
                               [&](double share) { return isIn(arc.curve->Point(arc.within.At(share))); });
  };
  return inside && isIn(*inside) &&
         std::ranges::all_of(patch.loops, [&](const auto& loop) { return std::ranges::all_of(loop, isRimIn); });
}

// A face that went, was not to go, and cannot have become one with what lies on its surface now. Who closes gaps parts
// such faces where they can part, and else has no other body.
Culprit FindLostName(const Task& task, const Shape& shape, const Made& made) {
  const std::set<int> gone = made.isCut ? shape.GoneFrom(made.body) : std::set<int>();
  const SharedSurfaces surfaces(shape.wished);
  const auto isLostIn = [&](int face, int other) {
    return !gone.contains(other) && shape.IsOneSurface(face, other) &&
           !task.MayBeOne(shape.before.faces[face].tag, shape.before.faces[other].tag) &&
           !HasComeInto(shape, face, other);
  };
  for (const int face : gone)
    if (!task.removed.contains(face) &&
        std::ranges::any_of(surfaces.OnThatOf(face), [&](int other) { return isLostIn(face, other); }))
      return face;
  return std::nullopt;
}

// Where only faces go that have moved, nothing is left of them. Blends follow others.
std::set<int> FindSpent(const Task& task, const Shape& shape, const Proposal& proposal) {
  const std::set<int>& taken = proposal.taken.faces;
  const auto isSpent = [&](int face) {
    return shape.IsChanged(face) && !task.blends.Has(face) && !task.removed.contains(face) &&
           !shape.before.faces[face].loops.empty();
  };
  return std::ranges::all_of(taken, isSpent) ? taken : std::set<int>();
}

// A round face beside what has turned its outside in that still reaches back to where it came from, as the tip of a
// drill that has only half left a hole across.
Culprit FindReachingBack(const Shape& shape, const Survivors& now, const std::set<int>& turned) {
  const auto staysOnSide = [&](int face, int base) {
    return std::ranges::any_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
      const int edge = now.EdgeOf(fin.edge), there = now.FaceOf(face);
      if (edge < 0 || there < 0 || (now.sides[edge].left != there && now.sides[edge].right != there)) return false;
      const Net::Edge &was = shape.before.edges[fin.edge], &is = now.after.edges[edge];
      const double before = HeightOver(shape.before.faces[base], was.curve->Point(IntervalOf(was).Middle())),
                   after = HeightOver(shape.wished.faces[base], is.curve->Point(IntervalOf(is).Middle()));
      return std::min(std::abs(before), std::abs(after)) > kLinear && (before > 0) == (after > 0);
    });
  };
  for (const std::set<int>& part : shape.PartsOf(turned)) {
    const std::set<int> round = shape.FacesRound(part);
    for (const int face : round)
      for (const int base : round)
        if (shape.IsChanged(face) && !shape.IsChanged(base) && !As<Plane>(shape.before.faces[face].surface) &&
            !As<Plane>(shape.before.faces[base].surface) && staysOnSide(face, base))
          return face;
  }
  return std::nullopt;
}

// A plane that has turned by a right angle or more, has left all that it bounded, and now bounds something else.
Culprit FindOutOfPlace(const Shape& shape, const Survivors& now) {
  return FirstOf(shape.before.faces.size(), [&](int face) {
    const Net::Face &was = shape.before.faces[face], &is = shape.wished.faces[face];
    if (!shape.IsChanged(face) || !As<Plane>(was.surface) || !As<Plane>(is.surface) || now.IsGone(face)) return false;
    return Dot(OutwardAt(was, {}), OutwardAt(is, {})) <= kSmooth &&
           std::ranges::all_of(shape.FacesBeside(face, nullptr), [&](int beside) { return now.IsGone(beside); });
  });
}

// A section of a shaft that has outgrown the next one, where it would take the place of that: it ends where that had.
// So does a cone that gets steeper: it could run on to its tip.
Culprit FindOutgrown(const Shape& shape, const Survivors& now) {
  const auto besideOf = [](const Net& net, const std::vector<Around::Sides>& sides, int face) {
    std::set<int> beside;
    for (const Net::Fin& fin : FinsRound(net.faces[face])) beside.insert(sides[fin.edge].Other(face));
    return beside;
  };
  // A chamfer keeps its lean, and may use up what it breaks.
  const auto axisOf = [&](int face) -> const Frame* {
    const SurfacePtr& surface = shape.before.faces[face].surface;
    if (const auto* cylinder = As<Cylinder>(surface)) return &cylinder->frame;
    const auto *cone = As<Cone>(surface), *now = As<Cone>(shape.wished.faces[face].surface);
    return cone && !(now && std::abs(now->cos - cone->cos) < kSmooth) ? &cone->frame : nullptr;
  };
  const auto takesPlace = [&](int face, int next) {
    const Frame* own = axisOf(face);
    const auto* its = As<Cylinder>(shape.before.faces[next].surface);
    if (!own || !its || !now.IsGone(next) || shape.IsOneSurface(face, next) || shape.IsChanged(next) ||
        !shape.before.faces[next].forward)
      return false;
    if (!Parallel(own->z, its->frame.z) || Length(Cross(its->frame.origin - own->origin, own->z)) > kLinear)
      return false;
    const std::set<int> was = besideOf(shape.before, shape.Sides(), face),
                        is = besideOf(now.after, now.sides, now.FaceOf(face));
    const bool hasNoOtherEnd = std::ranges::all_of(is, [&](int end) {
      return std::ranges::any_of(was, [&](int old) { return old >= 0 && now.FaceOf(old) == end; });
    });
    return std::ranges::any_of(besideOf(shape.before, shape.Sides(), next), [&](int end) {
      return end >= 0 && !was.contains(end) && (now.IsGone(end) ? hasNoOtherEnd : is.contains(now.FaceOf(end)));
    });
  };
  return FirstOf(shape.before.faces.size(), [&](int face) {
    if (!shape.IsChanged(face) || now.IsGone(face) || !shape.before.faces[face].forward) return false;
    return FirstOf(shape.before.faces.size(), [&](int next) { return takesPlace(face, next); }).has_value();
  });
}

// A round wall that has run through the bevel or the dome at which it ended, as that of a hole whose floor has come up
// into the bevel of its mouth: it would stand up in there. Where no face may grow, a pin leaves a hole about its dome.
Culprit FindPastItsBevel(const Task& task, const Shape& shape, const Survivors& now) {
  const bool mayStandAboutDome = task.options.growingFaces == KYM::GrowingFaces::None;
  const auto heightOver = [](const Net& net, int rim, int end, const Vec3& axis) {
    const auto middleOf = [&](int edge) { return net.edges[edge].curve->Point(IntervalOf(net.edges[edge]).Middle()); };
    return Dot(middleOf(end) - middleOf(rim), axis);
  };
  return FirstOf(shape.before.faces.size(), [&](int wall) {
    const Net::Face& face = shape.before.faces[wall];
    const auto* round = As<Cylinder>(face.surface);
    if (!round || now.IsGone(wall)) return false;
    const auto isPast = [&](int rim, int end) {
      if (now.EdgeOf(rim) < 0 || now.EdgeOf(end) < 0) return false;
      const double was = heightOver(shape.before, rim, end, round->frame.z),
                   is = heightOver(now.after, now.EdgeOf(rim), now.EdgeOf(end), round->frame.z);
      return std::min(std::abs(was), std::abs(is)) > kLinear && (was > 0) != (is > 0);
    };
    // That of a hole through the wall is another one's. A domed end that moved may have gone through itself.
    const auto isBevel = [&](const SurfacePtr& surface, bool isStill) {
      const auto* cone = As<Cone>(surface);
      const auto* dome = isStill && !mayStandAboutDome ? As<Sphere>(surface) : nullptr;
      return (cone && Parallel(cone->frame.z, round->frame.z)) ||
             (dome && Length(Cross(dome->frame.origin - round->frame.origin, round->frame.z)) < kLinear);
    };
    const auto isBevelled = [&](int rim) {
      const int across = shape.Sides()[rim].Other(wall), tag = shape.before.edges[rim].tag;
      if (across >= 0 || tag == 0)
        return across >= 0 && isBevel(shape.before.faces[across].surface, !shape.IsChanged(across));
      return std::ranges::any_of(FacesAcross(face.tag), [&](const FaceAcross& unread) {
        return unread.edge == tag && isBevel(AsItIs(unread.face).surface, true);
      });
    };
    return std::ranges::any_of(FinsRound(face), [&](const Net::Fin& rim) {
      return std::ranges::any_of(FinsRound(face), [&](const Net::Fin& end) { return isPast(rim.edge, end.edge); }) &&
             isBevelled(rim.edge);
    });
  });
}

// Half of a wall that has moved alone, where it is gone, or the other one: each would close all round without it.
Culprit FindLostHalf(const Shape& shape, const Survivors& now) {
  return FirstOf(shape.before.faces.size(), [&](int face) {
    const SurfacePtr& surface = shape.before.faces[face].surface;
    if (!shape.IsChanged(face) || As<Plane>(surface)) return false;
    return std::ranges::any_of(shape.FacesBeside(face, nullptr), [&](int other) {
      return (now.IsGone(face) || now.IsGone(other)) && !shape.IsChanged(other) &&
             Coincident(*shape.before.faces[other].surface, *surface) != Facing::No;
    });
  });
}

// A filled corner that has outlived the face that it followed, where nothing else joins it: what is left of it holds
// nothing.
Culprit FindToe(const Shape& shape, const Blends& blends, const Net& body) {
  std::set<int> gone;  // tags
  for (const int face : shape.GoneFrom(body))
    if (shape.IsChanged(face)) gone.insert(shape.before.faces[face].tag);
  if (gone.empty()) return std::nullopt;
  const std::vector<BlendRecipe> recipes = blends.Recipes();
  const auto toe = std::ranges::find_if(recipes, [&](const BlendRecipe& recipe) {
    const auto left = std::ranges::find(body.faces, recipe.tag, &Net::Face::tag);
    const auto isGone = [&](int under) { return gone.contains(under); };
    return recipe.isFilled && left != body.faces.end() && std::ranges::any_of(recipe.unders, isGone) &&
           RecipesOf(body, std::array{static_cast<int>(left - body.faces.begin())}).empty();
  });
  return toe == recipes.end() ? std::nullopt : Culprit(shape.Find(toe->tag));
}

// Faces that have lost the edge between them still hang together. Else one has closed beside the body, as a ball that
// has left the plate it stood on.
Culprit FindFallenOff(const Shape& shape, const std::set<int>& lostEdges) {
  for (const int edge : lostEdges) {
    const auto [left, right] = shape.Sides()[edge];
    if (left < 0 || right < 0) continue;
    const std::array faces{shape.before.faces[left].tag, shape.before.faces[right].tag};
    if (std::ranges::all_of(faces, [](int face) { return TheModel().IsLive(face); }) && !HangTogether(faces))
      return left;
  }
  return std::nullopt;
}

// What moves as a whole may turn inside out, as a boss that sinks into its plate, and what stands between a face that
// moved and others. One that moves alone does not, nor what stood on a face that has moved past it. Those that go on
// into others would be folded back on them. Cutting turns faces without asking.
Culprit FindTurnedAlone(const Shape& shape, const Blends& blends, const std::set<int>& turned) {
  const Around& around = shape.Neighbours();
  const auto isFolded = [&](int face, const Net::Fin& fin) {
    const int other = around.sides[fin.edge].Other(face);
    return other >= 0 && !turned.contains(other) && IsSmooth(shape.before, around, fin.edge);
  };
  const auto movesAlone = [&](int face) {
    return std::ranges::none_of(shape.FacesBeside(face, nullptr), [&](int other) {
      return shape.motions[other] && !blends.Has(other) && SameMotion(*shape.motions[face], *shape.motions[other]);
    });
  };
  const auto stoodOn = [&](int face, int base) {
    return shape.IsChanged(base) && !blends.Has(base) && shape.FillHole({face}, base);
  };
  for (const int face : turned) {
    if (face < 0) return face;
    if (std::ranges::any_of(FinsRound(shape.before.faces[face]),
                            [&](const Net::Fin& fin) { return isFolded(face, fin); }))
      return face;
    if (shape.motions[face] ? movesAlone(face) : FirstOf(shape.before.faces.size(), [&](int base) {
                                                   return stoodOn(face, base);
                                                 }).has_value())
      return face;
  }
  return std::nullopt;
}

// One part of a round wall that has turned inside out while another one has not: what a hole has left across of it
// would stand up in that as a boss.
Culprit FindTurnedInPart(const Shape& shape, const Survivors& now, const std::set<int>& turned) {
  for (const int face : turned)
    for (int other = 0; other < std::ssize(shape.before.faces); ++other)
      if (!turned.contains(other) && !now.IsGone(other) && shape.AreHalves(face, other)) return face;
  return std::nullopt;
}

// A bore that has got a piece of a round wall for its bottom, as where another one has left it. What goes on smoothly
// into anything is a blend.
bool HasBentBottom(const Net& body) {
  const Around around(body);
  std::set<int> bottoms;
  for (int face = 0; face < std::ssize(body.faces); ++face) {
    const Net::Face& f = body.faces[face];
    if (f.tag == 0 && f.from.empty() && !As<Plane>(f.surface)) bottoms.insert(face);
  }
  const auto isEndOf = [&](int edge, int face) {
    const int other = around.sides[edge].Other(face);
    return other >= 0 && As<Cylinder>(body.faces[other].surface) && !body.faces[other].forward &&
           !IsConvex(body, around, edge);
  };
  return std::ranges::any_of(bottoms, [&](int face) {
    bool isEnd = false;
    for (const Net::Fin& fin : FinsRound(body.faces[face])) {
      if (IsSmooth(body, around, fin.edge)) return false;
      isEnd = isEnd || isEndOf(fin.edge, face);
    }
    return isEnd;
  });
}

// A bore that goes on beyond another one in which it had ended: a new piece of it would open what was solid, though
// only what runs through it has changed.
Culprit FindBoredOn(const Shape& shape, const Net& body) {
  const auto isBore = [&](int face) {
    return As<Cylinder>(shape.before.faces[face].surface) && !shape.before.faces[face].forward;
  };
  const auto hasNewEnd = [&](int face) {
    return std::ranges::any_of(shape.FacesBeside(face, nullptr),
                               [&](int end) { return shape.IsChanged(end) && !isBore(end); });
  };
  for (int face = 0; face < std::ssize(body.faces); ++face) {
    const Net::Face& f = body.faces[face];
    const int bore = f.tag || f.from.empty() ? -1 : shape.Find(f.from.front());
    if (bore < 0 || !isBore(bore) || shape.IsChanged(bore) || hasNewEnd(bore)) continue;
    const Patch patch = PatchOf(body, face);
    if (std::ranges::none_of(SweepsOf(patch), &Sweep::Winds)) continue;  // a fillet
    const std::optional<Vec3> inside = InteriorPoint(patch);
    const auto wasSolid = [&](double height) {
      return IsInMaterial(TheModel(), shape.before.body, *inside + height * OutwardAt(f, *inside));
    };
    if (inside && wasSolid(kBeside) && wasSolid(-kBeside)) return bore;
  }
  return std::nullopt;
}

// A bar that goes on within a hole that stays: a new piece of its wall would close a part of that. What bars have in
// common is material twice, and a hole there takes it away once.
Culprit FindClosedWithin(const Shape& shape, const Survivors& now) {
  const Net& body = now.after;
  const auto isOpenedBy = [&](const Net::Fin& fin, int face, const Vec3& p) {
    const int hole = now.sides[fin.edge].Other(face), old = hole < 0 ? -1 : shape.Find(body.faces[hole].tag);
    return old >= 0 && !shape.IsChanged(old) && !body.faces[hole].forward && As<Cylinder>(body.faces[hole].surface) &&
           body.faces[hole].surface->Height(p) < -kBeside;
  };
  for (int face = 0; face < std::ssize(body.faces); ++face) {
    const Net::Face& f = body.faces[face];
    const int bar = f.tag || f.from.empty() ? -1 : shape.Find(f.from.front());
    if (bar < 0 || !f.forward || !As<Cylinder>(f.surface) || shape.IsChanged(bar)) continue;
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(body, face));
    const auto isIn = [&](const Net::Fin& fin) { return isOpenedBy(fin, face, *inside); };
    const auto wasSolid = [&](double height) {
      return IsInMaterial(TheModel(), shape.before.body, *inside + height * OutwardAt(f, *inside));
    };
    if (inside && std::ranges::any_of(FinsRound(f), isIn) && !wasSolid(kBeside) && !wasSolid(-kBeside)) return bar;
  }
  return std::nullopt;
}

// A face that others have passed, though something stands out over it: they have gone by above or below that, and those
// that close a gap must not grow there.
Culprit FindTakenFromBelow(const Task& task, const Shape& shape, const Proposal& proposal, const Made& made) {
  const std::set<int>& taken = proposal.taken.faces;
  const auto isPassed = [&](int face) { return task.passed.contains(face); };
  const auto isUnderside = [&](int face) {
    const auto isTop = [&](const Net::Face& top) { return FacingOf(shape.before.faces[face], top) == Facing::Opposed; };
    return !shape.IsChanged(face) && std::ranges::any_of(shape.before.faces, isTop);
  };
  // What had been open closes again, and fillets go alone.
  if (made.isCut || !proposal.opened.empty() || std::ranges::all_of(taken, isUnderside) ||
      proposal.TakesBlendsAlone(task.blends, shape))
    return std::nullopt;
  if (std::ranges::none_of(taken, isPassed) && FindSpent(task, shape, proposal).empty()) return std::nullopt;
  const auto endsUnderOverhang = [&](int face) {
    const std::vector<int> beside = shape.FacesBeside(face, nullptr);
    return std::ranges::any_of(beside, [&](int under) {
      const Net::Face& f = shape.before.faces[under];
      return As<Plane>(f.surface) && f.surface == shape.wished.faces[under].surface &&
             std::ranges::any_of(beside,
                                 [&](int top) { return FacingOf(f, shape.before.faces[top]) == Facing::Opposed; });
    });
  };
  for (const int face : task.passed)
    if (!shape.IsChanged(face) && !proposal.turned.contains(face) && endsUnderOverhang(face)) return face;
  return std::nullopt;
}

// What a fault of a net means to a body, and the entity at which it shows.
Objection ObjectionTo(const NetResult& result, const Net& body) {
  const auto tagsOf = [&](const auto& items) {
    const bool isThere = result.at >= 0 && result.at < std::ssize(items) && items[result.at].tag;
    return isThere ? std::vector{items[result.at].tag} : std::vector<int>();
  };
  switch (result.fault) {
    case NetFault::Crossing:
      return {"an edge would cross another one of its face", tagsOf(body.edges), KYM::Error::Clash};
    case NetFault::Piercing: {
      Objection piercing{"faces would run into each other", tagsOf(body.edges), KYM::Error::Clash};
      if (result.met) piercing.entities.push_back(result.met);
      return piercing;
    }
    case NetFault::InsideOut:
      return {"a face would lie outside of its boundary", tagsOf(body.faces), KYM::Error::Clash};
    case NetFault::OpenLoop:
    case NetFault::NoArea:
      return {"nothing would be left of a face, or it would be open", tagsOf(body.faces), KYM::Error::BadResult};
    default:
      return {"an edge would not lie on its faces", tagsOf(body.edges), KYM::Error::BadResult};
  }
}

}  // namespace

// What single faces tell is asked first, then where material has come and gone: that asks the body itself, and at last
// the new one once it is written.
Judgement Judge(const Task& task, const Shape& shape, const Proposal& proposal, const Made& made) {
  struct Question {
    const char* reason;
    std::function<Culprit()> ask;
  };
  const auto findObjection = [&](std::span<const Question> questions) -> std::optional<Objection> {
    for (const Question& question : questions)
      if (const Culprit face = question.ask())
        return Objection{question.reason, *face < 0 ? std::vector<int>() : std::vector{shape.before.faces[*face].tag},
                         KYM::Error::Clash};
    return std::nullopt;
  };
  const auto onlyIf = [](bool isSo) { return isSo ? std::nullopt : Culprit(-1); };

  const Survivors now(shape, made.body);
  // The end of a plate that turns may cut its bend aslant.
  const bool isShifted =
      std::ranges::all_of(shape.motions, [](const auto& motion) { return !motion || IsShift(*motion); });
  Judgement judgement{.body = Packed(made.body)};
  Net& body = judgement.body;
  const std::set<int> turned = made.isCut ? FindTurned(shape, body) : std::set<int>();
  std::optional<Swept> swept;
  const Question beforehand[] = {
      {"nothing would be left of the body", [&] { return onlyIf(!body.faces.empty()); }},  // edges would stay as wires
      {"a face that was to go would stay", [&] { return FindLeftOver(task, proposal, now); }},
      {"a face would go though only its fillet was to", [&] { return FindLostSide(task, shape, now); }},
      {"a face would not lie where it was asked to", [&] { return FindAstray(task, shape, now); }},
      {"a face would be lost in another one from which something tells it apart",
       [&] { return FindLostName(task, shape, made); }},
      {"a face that nothing is left of would still cut the body",
       [&] { return FindStillInTheWay(shape, made.body, FindSpent(task, shape, proposal)); }},
      {"a round face would reach back to where it came from",
       [&] { return FindReachingBack(shape, now, proposal.turned); }},
      {"a face would cut what lies beyond its end", [&] { return FindCuttingBeyondItsEnd(shape, task.blends, now); }},
      {"a round corner would run on past its end", [&] { return FindCornerPastItsEnd(shape, task.blends, now); }},
      {"a bevel would run on past its end",
       [&] {
         const Culprit bevel = FindBevelPastItsEnd(shape, task.blends, now);
         judgement.passesBevel = bevel.has_value();
         return bevel;
       }},
      {"a face would bound something else than before", [&] { return FindOutOfPlace(shape, now); }},
      {"what stood on a face would take the place of all that it bounded",
       [&] { return FindLeftStanding(shape, now); }},
      {"a section of a shaft would take the place of the next one", [&] { return FindOutgrown(shape, now); }},
      {"a round wall would stand up within the bevel at its end", [&] { return FindPastItsBevel(task, shape, now); }},
      {"half of a round face would be lost", [&] { return FindLostHalf(shape, now); }},
      {"a blend would lie on the other side of a face on which it rests",
       [&] { return task.blends.FindOffItsSide(now, proposal.turned); }},
      {"a side of a sheet would run past its bend",
       [&] { return onlyIf(!isShifted || !RunPastABend(shape, made.body)); }},
      {"a fillet would be left without what it had filled", [&] { return FindToe(shape, task.blends, body); }},
      {"a face would look the other way, though what it belongs to has not gone along",
       [&] { return FindTurnedAlone(shape, task.blends, turned); }},
      {"one part of a round face would turn its outside in, and another one not",
       [&] { return FindTurnedInPart(shape, now, turned); }},
      {"a bore would end in a piece of a round wall", [&] { return onlyIf(!made.isCut || !HasBentBottom(body)); }},
      {"a bore would go on beyond another one in which it had ended", [&] { return FindBoredOn(shape, body); }},
      {"a bar would close a part of a hole that runs through it", [&] { return FindClosedWithin(shape, now); }},
      {"faces would run into others, and clashes are not to be repaired",
       [&] { return onlyIf(!made.hasClashed || task.options.repairsDistantClashes); }},
      {"a face would go above which something stands out",
       [&] { return FindTakenFromBelow(task, shape, proposal, made); }},
      {"material would come or go where no changed face has passed",
       [&] {
         swept.emplace(task, shape, proposal, now, made.isCut);
         return onlyIf(swept->HoldsNewEdges());
       }},
  };
  if ((judgement.objection = findObjection(beforehand))) return judgement;

  // Where those that stay are to grow they cover what a face that gives way to them went over.
  const bool othersGrow = task.options.growingFaces == KYM::GrowingFaces::Fixed;
  const Bystanders bystanders(task, shape, body, othersGrow ? proposal.taken.faces : std::set<int>());
  // Who wants clashes repaired gets the pieces, too. Of several sheets each may come apart.
  const int shells = CountShells(shape.before.body);
  const bool mayPart = task.options.repairsDistantClashes || !task.removed.empty() || (shells > 2 && !shape.IsSolid());
  if (!task.isForeseen) TakeOldNames(shape.before, body);
  Net foreseen = task.isForeseen ? body : Net();
  judgement.written = CommitNet(body);
  if (task.isForeseen) body = std::move(foreseen);  // who goes on with it knows no new tags
  if (!judgement.written) {
    judgement.objection = ObjectionTo(judgement.written, body);
    return judgement;
  }
  const Question afterwards[] = {
      {"material would come or go beside the change", [&] { return onlyIf(bystanders.AreSafe()); }},
      {"an edge would go that no changed face has passed", [&] { return onlyIf(swept->HoldsOldEdges()); }},
      {"a part would come off the body", [&] { return FindFallenOff(shape, proposal.taken.edges); }},
      {"the body would fall apart, or close round a room",
       [&] { return onlyIf(mayPart || CountShells(shape.before.body) <= std::max(shells, 2)); }},
  };
  judgement.objection = findObjection(afterwards);
  return judgement;
}

}  // namespace toolkit
