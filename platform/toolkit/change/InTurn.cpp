#include "toolkit/change/InTurn.h"

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

#include "kernel/topology/Walk.h"
#include "toolkit/change/FaceChange.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Clusters.h"
#include "toolkit/change/reading/Motion.h"
#include "toolkit/change/reading/Objection.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

// The face from whose new place another one is offset; 0 for none.
int ReferenceOf(const KYM_FACE_change_s& wish) {
  return wish.token == KYM::Change::Offset ? OptionsOf<KYM_FACE_change_offset_o_s>(wish).reference : 0;
}
// One that says where its face goes.
bool TellsPlace(const KYM_FACE_change_s& wish) {
  return wish.token == KYM::Change::Offset || wish.token == KYM::Change::Transform;
}
bool OnlyFollows(const KYM_FACE_change_s& wish) {
  return wish.token == KYM::Change::Blend && OptionsOf<KYM_FACE_change_blend_o_s>(wish).radius == 0;
}

// Of a face from where it is to where it goes.
class Course {
 public:
  Course(int face, const Target& goal) : face(face), goal_(goal), start_(AsItIs(face)) {
    const Model& model = TheModel();
    for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
      for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
        const Arc arc = ArcOf(model, model.Get<Fin>(fin).edge);
        if (!arc.curve) continue;
        for (const double share : {0.0, 0.25, 0.5, 0.75}) Add(arc.curve->Point(arc.within.At(share)));
      }
  }

  const int face;
  const std::optional<Transform>& Way() const { return goal_.motion; }
  // Whether the other one is or will be between this one's two places.
  bool Meets(const Course& other) const {
    return box_.Meets(other.box_) && std::ranges::any_of(other.places_, [&](const Vec3& p) {
             return box_.Contains(p) && HeightOver(start_, p) * HeightOver(goal_, p) < -kLinear * kLinear;
           });
  }

 private:
  static double HeightOver(const Target& face, const Vec3& p) {
    const double height = face.surface->Height(p);
    return std::abs(height) < kLinear ? 0 : face.forward ? height : -height;
  }
  void Add(const Vec3& p) {
    const Vec3 there = goal_.motion ? goal_.motion->Point(p) : goal_.surface->Point(goal_.surface->Nearest(p));
    for (const Vec3& place : {p, there}) places_.push_back(place), box_.Add(place);
  }

  const Target &goal_, start_;
  std::vector<Vec3> places_;
  Box box_;
};

// What may be changed in turn. Faces that touch and move alike are one part, as those of a boss, and so are the two
// sides of a wall that keeps its thickness, and two faces of which one comes to where the other one was or will be: no
// step between them may be seen. Blends, which follow the others, stand in each part.
std::vector<Wishes> PartsOf(const Wishes& wishes) {
  const auto isKnown = [](const auto& wish) { return TellsPlace(*wish.second) || OnlyFollows(*wish.second); };
  if (!std::ranges::all_of(wishes, isKnown)) return {wishes};
  const std::map<int, Target> targets = MakeTargets(wishes);
  std::vector<Course> courses;
  for (const auto& [face, wish] : wishes) {
    if (!TellsPlace(*wish)) continue;
    const Target& goal = targets.at(face);
    if (!goal.surface) return {wishes};
    courses.emplace_back(face, goal);
  }

  Clusters parts;
  const auto movesWith = [&](const Course& own, int other) {
    const auto goal = targets.find(other);
    return goal != targets.end() && own.Way() && goal->second.motion && SameMotion(*own.Way(), *goal->second.motion);
  };
  for (const Course& own : courses) {
    if (const int reference = ReferenceOf(*wishes.at(own.face))) {
      if (!movesWith(own, reference)) return {wishes};
      parts.Join(own.face, reference);
    }
    for (const auto& [beside, edge] : FacesAcross(own.face)) {
      if (movesWith(own, beside)) parts.Join(own.face, beside);
      const auto wish = wishes.find(beside);
      if (wish == wishes.end() || !OnlyFollows(*wish->second)) continue;
      for (const auto& [behind, itsEdge] : FacesAcross(beside))
        if (movesWith(own, behind)) parts.Join(own.face, behind);
    }
  }
  for (std::size_t i = 0; i < courses.size(); ++i)
    for (std::size_t k = i + 1; k < courses.size(); ++k)
      if (courses[i].Meets(courses[k]) || courses[k].Meets(courses[i])) parts.Join(courses[i].face, courses[k].face);

  std::map<int, Wishes> byPart;
  for (const Course& own : courses) byPart[parts.Of(own.face)].insert(*wishes.find(own.face));
  std::vector<Wishes> all;
  for (auto& [face, part] : byPart) {
    for (const auto& wish : wishes)
      if (OnlyFollows(*wish.second)) part.insert(wish);
    all.push_back(std::move(part));
  }
  return all;
}

// Half of the parts as if these were all, then the others.
class Turns {
 public:
  Turns(const Wishes& wishes, double tolerance, const KYM_FACE_change_o_s& options)
      : tolerance_(tolerance), options_(options) {
    for (const auto& [face, wish] : wishes) before_[face] = AsItIs(face).surface;
  }

  void Run(std::span<const Wishes> parts, Tracker& tracker) const {
    const std::size_t half = parts.size() / 2;
    for (const std::span<const Wishes> own : {parts.first(half), parts.subspan(half)}) {
      const Wishes wishes = WishesOf(own, tracker);
      const std::optional<Refusal> refusal =
          TryChange(tracker, [&](Tracker& told) { ChangeFaces(wishes, tolerance_, options_, told); });
      if (!refusal) continue;
      if (own.size() == 1 || refusal->isForGood) throw *refusal;
      Run(own, tracker);
    }
  }

 private:
  // What the parts before them have left to change: all of it as it was, but maybe in pieces.
  Wishes WishesOf(std::span<const Wishes> parts, const Tracker& tracker) const {
    Wishes wishes;
    for (const Wishes& part : parts) wishes.insert(part.begin(), part.end());
    std::erase_if(wishes, [](const auto& wish) { return OnlyFollows(*wish.second) && !TheModel().IsLive(wish.first); });
    for (const auto& [face, wish] : wishes)
      Require(OnlyFollows(*wish) || IsAsItWas(face), KYM::Error::Clash,
              "a face that was to change has given way to another one", {face});
    for (const Event& event : tracker.Events()) {
      if (event.kind != EventKind::Split) continue;
      if (const auto wish = wishes.find(event.before.front()); wish != wishes.end())
        for (const int piece : event.after) wishes.emplace(piece, wish->second);
    }
    return wishes;
  }
  bool IsAsItWas(int face) const {
    return TheModel().IsLive(face) && Coincident(*before_.at(face), *AsItIs(face).surface) != Facing::No;
  }

  const double tolerance_;
  const KYM_FACE_change_o_s& options_;
  std::map<int, SurfacePtr> before_;  // by face
};

}  // namespace

void ChangeAtOnceOrInTurn(const Wishes& wishes, double tolerance, const KYM_FACE_change_o_s& options,
                          Tracker& tracker) {
  const std::optional<Refusal> refusal =
      TryChange(tracker, [&](Tracker& told) { ChangeFaces(wishes, tolerance, options, told); });
  if (!refusal) return;
  // Edges and corners that are told where to lie are there when all has changed.
  const bool mayGoInTurn = !refusal->isForGood && options.edgeChangeCount == 0 && options.vertexCount == 0;
  const std::vector<Wishes> parts = mayGoInTurn ? PartsOf(wishes) : std::vector<Wishes>();
  if (parts.size() <= 1) throw *refusal;
  Turns(wishes, tolerance, options).Run(parts, tracker);
}

}  // namespace toolkit
