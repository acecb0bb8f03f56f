/*
 * Carries out a call that gives faces new surfaces, motions, distances or blends. The wishes are
 * read into a map from face to change, and ChangeFaces tries up to three ways for them: as they
 * stand, with the pieces of a face joined first, and with faces allowed to pass others. These ways
 * lead to ChangeBodies, which sorts the faces by body, moves a body as a whole if it can, and
 * otherwise has BodyChange drive a Rebuild. The map holds pointers, so whoever makes a wish must
 * keep it alive until the change is done.
 */
#include "toolkit/change/FaceChange.h"

#include <algorithm>
#include <array>
#include <deque>
#include <set>

#include "kernel/convert.h"
#include "kernel/operations/TransformBody.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Nearby.h"
#include "toolkit/change/InTurn.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/wishes/Companions.h"
#include "toolkit/change/wishes/Ledges.h"
#include "toolkit/change/wishes/Parting.h"
#include "toolkit/change/wishes/PatchPairs.h"
#include "toolkit/change/wishes/Wholes.h"
#include "toolkit/edit/Tool.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"
#include "toolkit/relations.h"

namespace toolkit {
namespace {

using namespace kernel;

// Beside a curve at a distance, on the side on which a place lies; null when there is none.
CurvePtr Beside(const CurvePtr& curve, double distance, const Vec3& place) {
  const Vec3 foot = curve->Point(curve->Nearest(place));
  // From a place on the curve itself no side can be told.
  if (SamePoint(place, foot)) return nullptr;
  if (const auto* line = As<Line>(curve))
    return MakeLine(line->position + distance * Unit(place - foot), line->direction);
  const auto* circle = As<Circle>(curve);
  if (!circle) return nullptr;
  // The place gives the side and nothing else. With radius 5 and distance 2, a place 7 from the
  // centre leads to radius 7, one at 3 from it to radius 3.
  const bool isOutside = Distance(place, circle->frame.origin) > circle->radius;
  return MakeCircle(circle->frame, circle->radius + (isOutside ? distance : -distance));
}

// Where the middle of an edge comes to lie on what becomes of its face.
Vec3 NewPlaceOf(int edge, const std::map<int, Target>& targets) {
  const Model& model = TheModel();
  const Arc arc = ArcOf(model, edge);
  Require(arc.curve != nullptr, KYM::Error::CannotRebuild, "an edge without a curve cannot be led", {edge});
  const Vec3 p = arc.curve->Point(arc.within.Middle());
  // The first fin decides which face counts. Without a fin, or where that face has no new surface,
  // the middle of the edge stays as it is.
  const int fin = model.Get<Edge>(edge).firstFin;
  const auto target = targets.find(fin ? FaceOf(model, model.Get<Fin>(fin)) : 0);
  const SurfacePtr surface = target == targets.end() ? nullptr : target->second.surface;
  return surface ? surface->Point(surface->Nearest(p)) : p;
}

// What an edge is told to take: a curve, an edge's curve, or its meeting with a face.
Guide::EdgeWish WishOf(const KYM_FACE_change_o_s& options, int i, int edge, const std::map<int, Target>& targets) {
  const Model& model = TheModel();
  Guide::EdgeWish wish;
  const int use = options.uses ? options.uses[i] : KYM::EdgeUse::Try;
  wish.isMust = use == KYM::EdgeUse::Must;
  const int entity = options.entities ? options.entities[i] : 0;
  // The wish stays without curve and boundary, and is no must.
  if (use == KYM::EdgeUse::KeepExisting) return wish;
  const double offset = options.offsets ? options.offsets[i] : 0;
  if (model.Find<Face>(entity)) {
    const auto target = targets.find(entity);
    const Target face = target == targets.end() ? AsItIs(entity) : target->second;
    const bool isTurned = options.reversals && options.reversals[i];
    // The face is to vanish, so there is nothing to meet.
    if (!face.surface) return wish;
    // The distance counts along the outward side of the face, not of its surface. For a face that
    // runs against its surface a distance of 2 becomes -2, and a reversal turns it round once
    // more.
    wish.boundary = MakeOffset(face.surface, face.forward == isTurned ? -offset : offset);
    Require(wish.boundary != nullptr, KYM::Error::CannotRebuild, "a face has no surface at that distance", {entity});
    return wish;
  }
  // No entity means the edge itself, which makes sense with a transform or a distance: it is led
  // beside or away from its own old curve.
  const Edge* other = model.Find<Edge>(entity ? entity : edge);
  if (other) {
    wish.curve = CurveOf(model, *other);
  } else {
    const CurvePtr* curve = std::get_if<CurvePtr>(&model.Get<Geometry>(entity).value);
    Require(curve != nullptr, KYM::Error::WrongEntity);
    wish.curve = *curve;
  }
  Require(wish.curve != nullptr, KYM::Error::CannotRebuild, "an edge is to follow one without a curve", {edge});
  if (const int transform = options.transforms ? options.transforms[i] : 0)
    wish.curve = wish.curve->Transformed(*model.Get<TransformItem>(transform).value);
  // The distance comes after the transform, since the side is judged by where the edge lies when
  // its face has changed. Before it, the old curve would be compared with a new place.
  if (offset != 0) wish.curve = Beside(wish.curve, offset, NewPlaceOf(edge, targets));
  // Without a must, a missing curve is no fault: the wish then asks for nothing.
  Require(wish.curve || !wish.isMust, KYM::Error::CannotRebuild, "an edge has no place at that distance", {edge});
  return wish;
}

// On a face of its own, wherever that goes.
bool IsHeldAnyway(const KYM_FACE_change_o_s& options, int i, int edge) {
  const Model& model = TheModel();
  const int face = options.entities ? options.entities[i] : 0, fin = model.Get<Edge>(edge).firstFin;
  // The edge lies on that face already and goes where it goes. With a distance the wish does say
  // something, and is kept.
  return face && fin && FaceOf(model, model.Get<Fin>(fin)) == face && !(options.offsets && options.offsets[i] != 0);
}

Guide GuideOf(const KYM_FACE_change_o_s& options, const std::map<int, Target>& targets) {
  Guide guide;
  for (int i = 0; i < options.edgeChangeCount; ++i)
    for (int k = 0; k < options.edges[i].count; ++k) {
      const int edge = options.edges[i].array[k];
      // If an edge is named twice the first wish counts, as emplace does not overwrite. For
      // corners and helps below it is the last.
      if (!IsHeldAnyway(options, i, edge)) guide.edges.emplace(edge, WishOf(options, i, edge, targets));
    }
  for (int i = 0; i < options.vertexCount; ++i) guide.vertices[options.vertices[i]] = FromBX(options.positions[i]);
  for (int i = 0; i < options.edgeHelpCount; ++i)
    guide.edgeHelps[options.helpedEdges[i]] = FromBX(options.edgeHelps[i]);
  for (int i = 0; i < options.vertexHelpCount; ++i)
    guide.vertexHelps[options.helpedVertices[i]] = FromBX(options.vertexHelps[i]);
  return guide;
}

// On which edges of the face, but for some.
StepRule StepsOf(const KYM_FACE_change_s& wish) {
  if (wish.token == KYM::Change::Offset) {
    const auto options = OptionsOf<KYM_FACE_change_offset_o_s>(wish);
    return {options.step == KYM::OffsetStep::OnSmoothEdges ? Steps::OnSmoothEdges : Steps::None, {}};
  }
  if (wish.token != KYM::Change::Transform) return {Steps::None, {}};
  const auto options = OptionsOf<KYM_FACE_change_transform_o_s>(wish);
  switch (options.step) {
    case KYM::TransformStep::OnAllEdges:
    case KYM::TransformStep::WhereTheEdgeLeaves:
      return {Steps::OnAllEdges, {}};
    case KYM::TransformStep::OnSmoothEdges:
      return {Steps::OnSmoothEdges, {}};
    case KYM::TransformStep::OnSmoothUnnamedEdges:
      // The named edges become the exceptions of the rule, which leaves steps at the smooth edges
      // that were not named.
      return {Steps::OnSmoothEdges, std::set<int>(options.edges, options.edges + options.edgeCount)};
    default:
      return {Steps::None, {}};
  }
}

// Whether a face gives way to several: those of a sheet, none of which is meant for it alone.
bool IsPatchOfMany(int face, const KYM_FACE_change_s& wish) {
  if (wish.token != KYM::Change::Patch) return false;
  const auto options = OptionsOf<KYM_FACE_change_patch_o_s>(wish);
  int* const end = options.modelFaces + options.pairCount;
  // A face that is paired with one of the sheet has a surface meant for it, and is changed like
  // others. The rest of such faces go to PatchFaces together.
  if (options.pairing == KYM::PatchPairing::Given && std::find(options.modelFaces, end, face) != end) return false;
  return FacesOfSheet(wish.sheet).size() > 1;
}

// Faces at a distance from blends are blends about the same centres, and are made anew with them. Those at a distance
// from chamfers keep it.
class FollowingBlends {
 public:
  explicit FollowingBlends(Wishes& wishes) {
    // A face may keep its distance from one that itself follows a blend. The map goes by tag, so
    // the follower can come first and needs another pass. This comes to an end because a wish that
    // has become a blend is not turned again.
    for (bool isDone = false; !isDone;) {
      isDone = true;
      for (auto& [face, wish] : wishes) isDone &= !Follow(wishes, face, wish);
    }
    // This looks for blends among the wishes, so it has to wait until the offsets have become
    // such.
    AddPatches(wishes);
  }

  // Those in another body than their chamfer can only follow afterwards.
  const Wishes& BesideChamfers() const { return besideChamfers_; }
  std::optional<Clearance> ClearanceOf(int face, std::span<const int> faces) const {
    const auto wish = besideChamfers_.find(face);
    if (wish == besideChamfers_.end()) return {};
    const auto offset = OptionsOf<KYM_FACE_change_offset_o_s>(*wish->second);
    // The answer names the chamfer by its place in the list, as the rebuild knows faces by that.
    // If the chamfer is not in the list there is no clearance, and the face is treated by its
    // wish.
    const auto chamfer = std::ranges::find(faces, offset.reference);
    if (chamfer == faces.end()) return {};
    return Clearance{static_cast<int>(chamfer - faces.begin()), wish->second->distance,
                     offset.alignment == KYM::Alignment::Opposed};
  }

  // Nothing is left of its radius, or of a face that it rests on.
  bool IsClosed(int face, const std::map<int, Target>& targets) {
    const auto isGone = [&](int under) {
      const auto target = targets.find(under);
      return target != targets.end() && !target->second.surface;
    };
    // Closed are radii that came out below the tolerance, while a face beneath counts as gone when
    // its target has no surface.
    return closed_.contains(face) || std::ranges::any_of(UndersOf(face), isGone);
  }

 private:
  std::vector<int> UndersOf(int blend) {
    std::vector<int> unders;
    const auto add = [&](const std::vector<std::vector<int>>& sides) {
      for (const std::vector<int>& side : sides) unders.insert(unders.end(), side.begin(), side.end());
    };
    for (const int relation : {KYM::Relation::Blend, KYM::Relation::Chamfer})
      if (const std::optional<BlendLabel> label = LabelOf(blend, relation)) add(label->unders);
    // A face may be known as a blend by its label, by its shape or by both. The same face can be
    // listed twice, which does not matter to a search.
    if (const BlendShape* const shape = finder_.Find(blend)) add(shape->unders);
    return unders;
  }

  // Whether the wish is another one now.
  bool Follow(const Wishes& wishes, int face, const KYM_FACE_change_s*& wish) {
    if (wish->token != KYM::Change::Offset) return false;
    const int reference = OptionsOf<KYM_FACE_change_offset_o_s>(*wish).reference;
    const auto base = reference ? wishes.find(reference) : wishes.end();
    if (base == wishes.end() || base->second->token != KYM::Change::Blend) return false;
    const auto rolled = OptionsOf<KYM_FACE_change_blend_o_s>(*base->second);
    if (rolled.form == KYM::CrossSection::Chamfer) {
      // The offset wish is noted before it is replaced, because ClearanceOf and KeepDistances need
      // its distance later. In another body the wish stays an offset.
      besideChamfers_.emplace(face, wish);
      if (TheModel().Get<Face>(face).body != TheModel().Get<Face>(reference).body) return false;
      wish = &cutAsItIs_;
      return true;
    }
    const BlendShape* const own = finder_.Find(face);
    const BlendShape* const other = finder_.Find(reference);
    if (!own || !other || rolled.form != KYM::CrossSection::Round) return false;

    KYM_FACE_change_blend_o_s& options = options_.emplace_back();
    // The difference of the radii stays. If the reference goes from 5 to 8, a face of radius 3
    // gets 3 + 8 - 5 = 6. If it goes to 1 the result is -1, and the face is closed. Where the
    // reference keeps its radius the option stays unset, and so does that of this face.
    if (rolled.radius > 0) options.radius = own->radius + rolled.radius - other->radius;
    if (options.radius < kLinear && rolled.radius > 0) closed_.insert(face);
    KYM_FACE_change_s& change = changes_.emplace_back();
    change.token = KYM::Change::Blend;
    change.options = &options;
    wish = &change;
    return true;
  }

  // Where blends meet at a corner, all of them and the corner are made anew; when one gets another radius, also those
  // that they meet at their other ends.
  void AddPatches(Wishes& wishes) {
    std::vector<int> rolled;
    bool isResized = false;
    for (const auto& [face, wish] : wishes) {
      if (wish->token != KYM::Change::Blend) continue;
      rolled.push_back(face);
      isResized |= OptionsOf<KYM_FACE_change_blend_o_s>(*wish).radius > 0;
    }
    // What a small corner runs into goes round it once the corner is the larger one.
    const std::size_t given = rolled.size();
    // New faces are added to the list while it is read, so it is read by index, and here just as
    // far as the faces that were wished for at first.
    for (std::size_t i = 0; i < given && isResized; ++i) {
      const double radius = OptionsOf<KYM_FACE_change_blend_o_s>(*wishes.at(rolled[i])).radius;
      const std::vector<int> larger = radius > 0 ? finder_.EndsOver(rolled[i]) : std::vector<int>();
      // It goes on where the new radius is no smaller than that of the blends at the end: a corner
      // that grows from 2 to 5 takes along a chain of radius 3, but not one of radius 8.
      if (larger.size() < 2 || finder_.Find(larger[0])->radius > radius) continue;
      for (const int other : finder_.ChainOf(larger[0], false))
        if (wishes.emplace(other, &asItIs_).second) rolled.push_back(other);
    }
    // When a radius changes, what is added is looked at in turn, so that this spreads from blend
    // to blend. Otherwise it stops at the direct neighbours.
    for (std::size_t i = 0; i < rolled.size(); ++i)
      for (const int other : finder_.HangingOn(rolled[i]))
        if (wishes.emplace(other, &asItIs_).second && isResized) rolled.push_back(other);
  }

  const KYM_FACE_change_s asItIs_{.token = KYM::Change::Blend};
  KYM_FACE_change_blend_o_s cut_{.form = KYM::CrossSection::Chamfer};
  const KYM_FACE_change_s cutAsItIs_{.token = KYM::Change::Blend, .options = &cut_};
  Wishes besideChamfers_;
  BlendFinder finder_{kLinear};
  // Wishes point into these two. A deque does not move its elements when it grows, a vector would.
  std::deque<KYM_FACE_change_blend_o_s> options_;
  std::deque<KYM_FACE_change_s> changes_;
  std::set<int> closed_;
};

Box BoxOfFaces(int body, const std::vector<int>& faces) {
  Box box;
  for (const int face : faces) box.Add(Nearby::Of(body).BoxOf(face));
  return box;
}

// Whether two motions take every place of a body to the same one. How far that reaches is asked only where they turn
// it otherwise.
template <class Reach>
bool AreSame(const Transform& a, const Transform& b, const Reach& reachOf) {
  double turned = 0, shifted = 0;
  // The last column holds the shift, the others the turn. A difference in the turn counts for more
  // the farther a place is from the origin: 1e-9 at a distance of 100 shifts it by about 1e-7.
  for (int i = 0; i < 4; ++i) {
    for (int k = 0; k < 3; ++k) turned = std::max(turned, std::abs(a.m[i][k] - b.m[i][k]));
    shifted = std::max(shifted, std::abs(a.m[i][3] - b.m[i][3]));
  }
  return shifted < kLinear / 10 && (turned == 0 || turned * reachOf() < kLinear / 10);
}

// Whether an edge is only told where the motion takes it anyway.
bool LeadsTo(const Guide::EdgeWish& wish, const Arc& arc, const Transform& motion) {
  // The edge is tested at its start, at 0.3 of its length in parameter and at its end. A wish that
  // has no curve, such as a boundary, fails the test, and the body is then rebuilt instead of
  // moved.
  return wish.curve && arc.curve && std::ranges::all_of(std::array{0.0, 0.3, 1.0}, [&](double share) {
           const Vec3 goal = motion.Point(arc.curve->Point(arc.within.At(share)));
           return SamePoint(goal, wish.curve->Point(wish.curve->Nearest(goal)));
         });
}

// The motion of a body of which every face moves alike. Blends that stay as they are follow the rest.
std::optional<Transform> MotionOfAll(int body, const std::vector<int>& faces, const Wishes& wishes,
                                     const std::map<int, Target>& targets, const Guide& guide) {
  const Body& record = TheModel().Get<Body>(body);
  if (record.type == BX::BodyType::General || record.geometry.first || !guide.vertices.empty()) return std::nullopt;
  // The faces of the body are gone through, not those wished for: a single one without a wish
  // means that something stays behind.
  for (const int face : Items(TheModel(), kFaces, record)) {
    const auto wish = wishes.find(face);
    if (wish == wishes.end()) return std::nullopt;
    if (wish->second->token != KYM::Change::Transform && wish->second->token != KYM::Change::Blend) return std::nullopt;
  }
  const auto isBlend = [&](int face) { return wishes.at(face)->token == KYM::Change::Blend; };
  const auto leader = std::ranges::find_if_not(faces, isBlend);
  // With nothing but blends there is no motion to follow.
  if (leader == faces.end()) return std::nullopt;
  const Transform motion = *targets.at(*leader).motion;
  // Neither rest nor a change of size is handled by MoveBody.
  if (motion.IsIdentity() || std::abs(motion.Scale() - 1) > kAngular) return std::nullopt;

  std::optional<double> reach;
  const auto reachOf = [&] {
    if (reach) return *reach;
    const Box room = BoxOfFaces(body, faces);
    // The farther of two opposite corners of the box stands for the reach, measured from the
    // origin as AreSame needs it. It is kept, since the question may come up for many faces.
    return *(reach = std::max(Length(room.low), Length(room.high)));
  };
  const bool areAlike = std::ranges::all_of(faces, [&](int face) {
    if (!isBlend(face)) return AreSame(*targets.at(face).motion, motion, reachOf);
    const auto options = OptionsOf<KYM_FACE_change_blend_o_s>(*wishes.at(face));
    // A radius of zero means that it stays. A blend that is given a radius, parameters or faces to
    // rest on needs a rebuild.
    return options.radius == 0 && options.parameterCount == 0 && options.underCount == 0;
  });
  const bool areLed = std::ranges::all_of(
      guide.edges, [&](const auto& wish) { return LeadsTo(wish.second, ArcOf(TheModel(), wish.first), motion); });
  return areAlike && areLed ? std::optional(motion) : std::nullopt;
}

// Nothing in a body that moves as a whole can clash, or lose its place.
void MoveBody(int body, const Transform& motion, Tracker& tracker) {
  const Model& model = TheModel();
  std::vector<Event> events;
  const auto add = [&](const auto& chain, int cls, const auto& moves) {
    std::vector<int> tags = TagsOf(model, chain, model.Get<Body>(body));
    std::ranges::sort(tags);
    events.reserve(events.size() + tags.size());
    for (const int tag : tags)
      if (moves(tag)) events.push_back({EventKind::Modified, {tag}, {tag}, cls});
  };
  // What lies on the axis of a turn stays.
  const auto isMoved = [&](const Vec3& p) { return !SamePoint(p, motion.Point(p)); };
  add(kFaces, BX_CLASS_face, [](int) { return true; });
  add(kEdges, BX_CLASS_edge, [&](int edge) {
    // Three places are compared, as one is not enough: an edge that starts on the axis of a turn
    // may still leave it. A full circle about that axis counts as moved, since its start goes
    // round.
    const Arc arc = ArcOf(model, edge);
    return !arc.curve || isMoved(arc.Start()) || isMoved(arc.curve->Point(arc.within.Middle())) || isMoved(arc.End());
  });
  add(kVertices, BX_CLASS_vertex, [&](int vertex) { return isMoved(PointOf(model, vertex)); });
  // The events come first, because they compare each place with where the motion takes it. After
  // this the places would be the new ones.
  TransformBody(body, motion);
  tracker.Add(std::move(events));
}

using Halts = std::map<int, Halt>;

// All edges of a face but those at which it steps out.
std::set<int> EdgesExceptTo(const std::set<int>& over, int face) {
  const Model& model = TheModel();
  std::set<int> edges;
  for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
      // An edge is left out if a face on either side of it is among those given. Tell uses the
      // result as exceptions: with four edges and a step towards one neighbour three are returned,
      // and the step arises at the fourth.
      const int edge = model.Get<Fin>(fin).edge;
      bool isOut = false;
      for (const int side : FinsOn(model, model.Get<Edge>(edge)))
        isOut |= over.contains(FaceOf(model, model.Get<Fin>(side)));
      if (!isOut) edges.insert(edge);
    }
  return edges;
}

// Changes faces of one body that does not move as a whole.
class BodyChange {
 public:
  using Targets = std::map<int, Target>;

  BodyChange(const Wishes& wishes, FollowingBlends& following, const Guide& guide, const RebuildOptions& options)
      : wishes_(wishes), following_(following), guide_(guide), options_(options) {}

  // What goes beyond a ledge leaves a step there only when it clashes otherwise.
  void Run(std::span<const int> faces, const Targets& targets, Tracker& tracker) const {
    Halts halts, farther;
    for (const int face : faces) {
      if (StepsOf(*wishes_.at(face)).where == Steps::None) continue;
      // A step that has to be made is preferred to the end of a ledge, which is looked for just
      // where there is none.
      if (const auto step = FindStep(face, targets)) {
        halts.emplace(face, *step);
      } else if (const auto end = FindEndOfLedge(face, targets)) {
        farther.emplace(face, *end);
      }
    }
    if (farther.empty()) return MoveBy(halts, faces, targets, tracker);
    // The second set has the needed steps as well as those at the ends of ledges.
    farther.insert(halts.begin(), halts.end());
    const auto moveBy = [&](const Halts& chosen) {
      return TryChange(tracker, [&](Tracker& told) { MoveBy(chosen, faces, targets, told); });
    };
    const std::optional<Refusal> refusal = moveBy(halts);
    // The second try is made only after a clash that is not final. If it fails too, the first
    // refusal is thrown, as that tells about the change as it was asked for.
    if (refusal && (refusal->isForGood || refusal->code != KYM::Error::Clash || moveBy(farther))) throw *refusal;
  }

 private:
  // Steps come last, when all else has its place.
  void MoveBy(const Halts& halts, std::span<const int> faces, const Targets& targets, Tracker& tracker) const {
    std::vector<int> now, later;
    Targets first = targets, rest = targets;
    for (const int face : faces) {
      const auto halt = halts.find(face);
      // A face that halts where it is now has no first part of the way, and waits for the second.
      if (halt == halts.end() || !halt->second.way.IsIdentity()) now.push_back(face);
      if (halt == halts.end()) continue;
      later.push_back(face);
      const Target own = AsItIs(face);
      const Transform& way = halt->second.way;
      first[face] = {own.surface->Transformed(way), own.forward, way};
      // The rest of the way is what the origin still lacks. A face that is to go up by 10 and
      // halts at 4 gets 6 here, while its final surface stays in the target.
      rest[face].motion = Transform::Translation(targets.at(face).motion->Point({}) - way.Point({}));
    }
    Move(now, {first, halts, !later.empty()}, tracker);
    std::erase_if(later, [](int face) { return !TheModel().IsLive(face); });  // nothing was left of it to go on
    if (later.empty()) return;
    // Blends were rolled to the halts in the first part. They are rolled again, since the faces
    // they rest on may now go farther.
    for (const int face : faces)
      if (wishes_.at(face)->token == KYM::Change::Blend && TheModel().IsLive(face)) later.push_back(face);
    Move(later, {rest, halts, false}, tracker);
  }

  // A part of the way. What halts at its end does not become one with what it comes to lie beside.
  struct Leg {
    const Targets& targets;
    const Halts& halts;
    bool endsAtHalts;
  };
  void Move(std::span<const int> faces, const Leg& leg, Tracker& tracker) const {
    if (faces.empty()) return;
    // The faces of the net that were given come first and in the given order, which is why a place
    // in the list serves as a number in the rebuild.
    Net shape = ReadShape(faces);
    Motions motions(shape.faces.size());
    for (std::size_t i = 0; i < faces.size(); ++i)
      if (const auto target = leg.targets.find(faces[i]); target != leg.targets.end() && target->second.motion)
        motions[i] = *target->second.motion;
    // This works on the net and its motions together, so it comes before the net is handed over.
    PartFromRims(shape, motions);
    RebuildOptions options = options_;
    options.mergesFaces = options.mergesFaces && !leg.endsAtHalts;
    Rebuild rebuild(std::move(shape), options);
    rebuild.SetGuide(guide_);
    for (std::size_t i = 0; i < faces.size(); ++i) Tell(rebuild, static_cast<int>(i), faces, leg);
    std::vector<Event> events;
    // Events reach the tracker after success alone; a refused rebuild leaves no trace in it.
    if (const std::optional<Refusal> refusal = rebuild.Run(events)) throw *refusal;
    tracker.Add(std::move(events));
  }

  // What becomes of one of the faces, which the rebuild knows by its place among them.
  void Tell(Rebuild& rebuild, int place, std::span<const int> faces, const Leg& leg) const {
    const int face = faces[place];
    const KYM_FACE_change_s& wish = *wishes_.at(face);
    const bool isBlend = wish.token == KYM::Change::Blend;
    // The order of these questions matters. A face beside a chamfer has been given the wish of a
    // blend, so its clearance must be asked for before that, or it would be cut as a chamfer of
    // its own.
    if (isBlend && following_.IsClosed(face, leg.targets)) return rebuild.Remove(place);
    if (const auto clearance = following_.ClearanceOf(face, faces)) return rebuild.SetBeside(place, *clearance);
    if (isBlend) return rebuild.SetBlend(place, OptionsOf<KYM_FACE_change_blend_o_s>(wish));

    const auto& [surface, forward, motion] = leg.targets.at(face);
    if (!surface) return rebuild.Vanish(place);
    rebuild.SetSurface(place, surface, forward);
    if (motion) rebuild.SetMotion(place, *motion);
    const auto halt = leg.halts.find(face);
    // On the first part of the way no steps are set: the face must find itself again as a single
    // one for the second.
    if (halt != leg.halts.end() && leg.endsAtHalts) return rebuild.KeepApart(place);
    if (halt != leg.halts.end() && !halt->second.over.empty()) {
      return rebuild.SetSteps(place, {Steps::OnAllEdges, EdgesExceptTo(halt->second.over, face)});
    }
    rebuild.SetSteps(place, StepsOf(wish));
  }

  const Wishes& wishes_;
  FollowingBlends& following_;
  const Guide& guide_;
  const RebuildOptions& options_;
};

// One for each face. It may be patched besides: the sheet lies where the other change would take the face.
Wishes ReadWishes(std::span<const int> faces, const int* changeOf, std::span<const KYM_FACE_change_s> changes) {
  Wishes patches, others;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    Require(changeOf[i] >= 0 && changeOf[i] < static_cast<int>(changes.size()), KYM::Error::WrongEntity);
    const KYM_FACE_change_s& change = changes[changeOf[i]];
    Wishes& wishes = change.token == KYM::Change::Patch ? patches : others;
    Require(wishes.emplace(faces[i], &change).second, KYM::Error::GivenTwice, "a face is to change in two ways",
            {faces[i]});
  }
  // Merging leaves a face alone that is there already, so for one that has both the patch is what
  // counts.
  patches.merge(others);
  return patches;
}

// Whether no piece of a body has come to lie in another one, where their faces need not meet.
bool IsClearOfOthers(int body, std::vector<int> changed, const Box& before) {
  std::erase_if(changed, [](int face) { return !TheModel().IsLive(face); });
  return !TheModel().IsLive(body) || FindOverlap(body, changed, before) == 0;
}

// Of faces beside chamfers that are cut at another angle now.
void KeepDistances(Wishes wishes, double tolerance, KYM_FACE_change_o_s options, Tracker& tracker) {
  // The changes before may have used up the face or the chamfer, and without both there is no
  // distance to keep.
  std::erase_if(wishes, [](const auto& wish) {
    const auto offset = OptionsOf<KYM_FACE_change_offset_o_s>(*wish.second);
    return !TheModel().IsLive(wish.first) || !TheModel().IsLive(offset.reference);
  });
  const std::map<int, Target> targets = MakeTargets(wishes);
  // Most of the work may be done: a face that already lies at its distance, as after a rebuild
  // with a clearance, is not touched again.
  std::erase_if(wishes, [&targets](const auto& wish) {
    const SurfacePtr& wanted = targets.at(wish.first).surface;
    return !wanted || Coincident(*AsItIs(wish.first).surface, *wanted) != Facing::No;
  });
  if (wishes.empty()) return;
  // Edges and corners have been led in the main change. Asking for it once more could pull at what
  // has its place, or name what is gone.
  options.edgeChangeCount = options.vertexCount = options.edgeHelpCount = options.vertexHelpCount = 0;
  ChangeFaces(wishes, tolerance, options, tracker);
}

// Whether two pieces of a face are to become the same.
bool AreWishedAlike(const Wishes& wishes, const std::map<int, Target>& targets, int a, int b) {
  const auto one = wishes.find(a), other = wishes.find(b);
  if (one == wishes.end() && other == wishes.end()) return true;
  // Of a fillet's strips only that beside a face that moves need be named.
  if (one == wishes.end()) return other->second->token == KYM::Change::Blend;
  if (other == wishes.end()) return one->second->token == KYM::Change::Blend;
  const KYM_FACE_change_s &first = *one->second, &second = *other->second;
  if (first.token != second.token) return false;
  // They lie on one surface. Free shapes that are worked out for each of them need not come out the same.
  const auto referenceOf = [](const KYM_FACE_change_s& wish) {
    return OptionsOf<KYM_FACE_change_offset_o_s>(wish).reference;
  };
  // The same distance from the same reference is enough, and the surfaces need not be compared.
  if (first.token == KYM::Change::Offset && first.distance == second.distance &&
      referenceOf(first) == referenceOf(second))
    return true;
  if (first.token != KYM::Change::Blend) {
    const SurfacePtr &goal = targets.at(a).surface, &beside = targets.at(b).surface;
    // If both are to vanish the two null surfaces are equal, and the pieces may be joined. If one
    // of them stays they may not.
    return goal && beside ? Coincident(*goal, *beside) != Facing::No : goal == beside;
  }
  const auto radiusOf = [](const KYM_FACE_change_s& wish) { return OptionsOf<KYM_FACE_change_blend_o_s>(wish).radius; };
  return radiusOf(first) == radiusOf(second);
}

// What is wished when pieces have been joined: of the faces that are left, and about the rims that are.
class JoinedWishes {
 public:
  JoinedWishes(const std::vector<Event>& joined, Wishes wishes) : wishes_(std::move(wishes)) {
    // What is left takes over the wish of a piece that went into it, unless it has one of its own.
    // The events are read in order, so that a wish passes on through several joins, and the dead
    // faces are dropped after that.
    for (const Event& event : joined)
      for (const int face : event.before)
        if (const auto wish = wishes_.find(face); wish != wishes_.end() && !event.after.empty())
          wishes_.emplace(event.after.front(), wish->second);
    std::erase_if(wishes_, [](const auto& wish) { return !TheModel().IsLive(wish.first); });
    for (auto& [face, wish] : wishes_) {
      if (wish->token == KYM::Change::Taper) wish = &AboutWhatIsLeft(joined, *wish);
      if (wish->token == KYM::Change::Offset) wish = &BesideWhatIsLeft(joined, *wish);
    }
  }

  const Wishes& All() const { return wishes_; }

 private:
  static int LeftOf(const std::vector<Event>& joined, int entity) {
    // One pass follows a chain: if 5 went into 3 and then 3 into 2, asking for 5 gives 2.
    for (const Event& event : joined)
      if (!event.after.empty() && std::ranges::count(event.before, entity) > 0) entity = event.after.front();
    return entity;
  }
  const KYM_FACE_change_s& AboutWhatIsLeft(const std::vector<Event>& joined, const KYM_FACE_change_s& wish) {
    const KYM_taper_s& taper = wish.taper;
    std::vector<int>& references = references_.emplace_back(taper.references, taper.references + taper.referenceCount);
    for (int& reference : references) reference = LeftOf(joined, reference);
    KYM_FACE_change_s& change = changes_.emplace_back(wish);
    // The copy still pointed to the caller's references. It now points to the list kept here, with
    // the faces that are left.
    change.taper.references = references.data();
    return change;
  }
  const KYM_FACE_change_s& BesideWhatIsLeft(const std::vector<Event>& joined, const KYM_FACE_change_s& wish) {
    KYM_FACE_change_offset_o_s& way = ways_.emplace_back(OptionsOf<KYM_FACE_change_offset_o_s>(wish));
    way.reference = LeftOf(joined, way.reference);
    KYM_FACE_change_s& change = changes_.emplace_back(wish);
    change.options = &way;
    return change;
  }

  Wishes wishes_;
  // The wishes above point into these, which must not move when another is added.
  std::deque<KYM_FACE_change_s> changes_;
  std::deque<std::vector<int>> references_;
  std::deque<KYM_FACE_change_offset_o_s> ways_;
};

void ChangeBodies(const Wishes& given, double tolerance, const KYM_FACE_change_o_s& options, Tracker& tracker,
                  bool mayPass) {
  Wishes wishes = given;
  const PatchPairs pairs(wishes);
  FollowingBlends following(wishes);
  std::map<int, std::vector<int>> bodies;
  std::map<std::pair<int, int>, std::vector<int>> patches;  // by body and sheet
  for (const auto& [face, wish] : wishes) {
    const int body = TheModel().Get<Face>(face).body;
    (IsPatchOfMany(face, *wish) ? patches[{body, wish->sheet}] : bodies[body]).push_back(face);
  }
  // The targets are worked out after the blends have added their neighbours, so that these are
  // included. The motions of pairs are put in before the guide is made, which reads the targets.
  std::map<int, Target> targets = MakeTargets(wishes);
  pairs.SetMotions(targets);
  const Guide guide = GuideOf(options, targets);
  const bool repairs = options.distantClashes == KYM::DistantClashes::Repair;
  const RebuildOptions rules{
      options.mergeFaces != 0, options.growingFaces, options.clash, options.context, repairs, mayPass};
  for (const auto& [body, own] : bodies) {
    // The box is taken before anything moves. A body in one piece has no other piece to run into,
    // and does without.
    const Box before = IsInOnePiece(body) ? Box() : BoxOfFaces(body, own);
    if (const std::optional<Transform> motion = MotionOfAll(body, own, wishes, targets, guide))
      MoveBody(body, *motion, tracker);
    else
      BodyChange(wishes, following, guide, rules).Run(own, targets, tracker);
    Require(IsClearOfOthers(body, own, before), KYM::Error::Clash, "a piece of the body would lie in another one", own);
  }
  // Sheets that replace several faces are put in once the bodies have changed, and the distances
  // from chamfers are kept last, when those have been cut in whichever body they are.
  for (const auto& [place, own] : patches) PatchFaces(own, place.second, tolerance, tracker);
  KeepDistances(following.BesideChamfers(), tolerance, options, tracker);
}

// Corners that are told where to lie must do so, if they are left.
bool AreWhereTold(const KYM_FACE_change_o_s& options, double tolerance) {
  for (int i = 0; i < options.vertexCount; ++i) {
    // A corner that has gone cannot be in the wrong place.
    if (!TheModel().IsLive(options.vertices[i])) continue;
    const double room = std::max({kLinear, tolerance, options.vertexTolerances ? options.vertexTolerances[i] : 0});
    if (Distance(PointOf(TheModel(), options.vertices[i]), FromBX(options.positions[i])) > room) return false;
  }
  return true;
}

}  // namespace

void ChangeFaces(const Wishes& given, double tolerance, const KYM_FACE_change_o_s& options, Tracker& tracker) {
  Wishes wishes = given;
  const std::deque<ShiftWish> shifts = AddCompanions(wishes);
  std::optional<std::map<int, Target>> known;
  // The targets are worked out at the first question and then kept, as many pairs may be asked
  // about.
  const auto targets = [&]() -> const std::map<int, Target>& {
    return known ? *known : known.emplace(MakeTargets(wishes));
  };
  const auto changeAsWhole = [&](Joins joins, Tracker& outcome) {
    Wishes all = wishes;
    const FollowingBlends following(all);  // adds those that change with the blends
    std::vector<int> faces;
    // For its own seams it takes the faces that were wished for, including companions. All around,
    // it also takes those that change with the blends, which were added to the copy.
    for (const auto& [face, wish] : joins == Joins::OwnSeams ? wishes : all) faces.push_back(face);
    const WholeChange change{.joins = joins,
                             .mayJoin = [&](int a, int b) { return AreWishedAlike(wishes, targets(), a, b); },
                             .motionOf =
                                 [&](int face) {
                                   const auto target = targets().find(face);
                                   return target == targets().end() ? std::nullopt : target->second.motion;
                                 },
                             .run =
                                 [&](const std::vector<Event>& joined, Tracker& told) {
                                   // The joined wishes own what their map points to. As a
                                   // temporary they last until the call has returned, which is
                                   // long enough.
                                   ChangeBodies(JoinedWishes(joined, wishes).All(), tolerance, options, told,
                                                joins == Joins::AllAround);
                                 }};
    return ChangeAsWhole(faces, change, outcome);
  };
  // What passes others must not take the pieces of one face for several, nor a fillet roll strip by strip. A face that
  // meets itself on a seam would keep to itself there, unless it takes that along.
  std::vector<int> faces;
  // Faces that are merely moved are not asked for seams.
  for (const auto& [face, wish] : wishes)
    if (wish->token != KYM::Change::Transform) faces.push_back(face);
  const bool isRolledInPieces = std::ranges::any_of(
      wishes, [](const auto& wish) { return wish.second->token == KYM::Change::Blend && IsPiece(wish.first); });
  const auto changeWithoutPassing = [&](Tracker& told) {
    // With seams there is no plain way to fall back on: if the faces do not change as a whole,
    // this try counts as refused.
    if (HaveSeams(faces))
      Require(changeAsWhole(Joins::OwnSeams, told), KYM::Error::CannotRebuild);
    else
      ChangeBodies(wishes, tolerance, options, told, false);
  };
  // TryChange answers with a refusal, so nothing means success. A fillet that lies in pieces skips
  // the first try and goes straight to the joined one.
  if ((!isRolledInPieces && !TryChange(tracker, changeWithoutPassing)) || changeAsWhole(Joins::AllAround, tracker))
    return;
  const std::optional<Refusal> refusal =
      TryChange(tracker, [&](Tracker& told) { ChangeBodies(wishes, tolerance, options, told, true); });
  // The refusal of the last try is the one the caller gets to know, not that of the first.
  if (refusal) throw *refusal;
}

}  // namespace toolkit

using namespace toolkit;

int KYM_FACE_change(int count, const int* faces, const int* changeOf, int changeCount, const KYM_FACE_change_s* changes,
                    double tolerance, const KYM_FACE_change_o_s* options, KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_FACE_change",
      [&] {
        // With a count of zero the lists may be null. A negative count is refused before it is
        // made into a size.
        Require(count == 0 || (count > 0 && faces && changeOf && changes), KYM::Error::WrongEntity);
        const Wishes wishes = ReadWishes({faces, static_cast<std::size_t>(count)}, changeOf,
                                         {changes, static_cast<std::size_t>(changeCount)});
        Tracker tracker;
        const KYM_FACE_change_o_s chosen = kernel::Chosen(options);
        ChangeAtOnceOrInTurn(wishes, tolerance, chosen, tracker);
        Require(AreWhereTold(chosen, tolerance), KYM::Error::CannotRebuild,
                "a corner does not come to where it was told");
        for (const auto& [face, wish] : wishes) {
          // A face may have vanished or gone into another one, and has no relations left to repair
          // then.
          if (!kernel::TheModel().IsLive(face)) continue;
          RepairRelationsOf(face);
          for (const int chamfer : LabelledOn(face, KYM::Relation::Chamfer))
            if (!wishes.contains(chamfer)) RepairChamfer(chamfer);
          if (wish->token == KYM::Change::Blend) SetChamferSizes(face, OptionsOf<KYM_FACE_change_blend_o_s>(*wish));
        }
        tracker.Give(tracking);
      },
      count, tolerance);
}
