/*
 * Keeps the one objection that explains a refusal, and asks the host whether clashing faces may go
 * or be cut. Note remembers the edge of a clash, MayCut looks along it for faces in the way, and
 * Tell reports what was found. All questions pass through Ask, where a stop from the host becomes
 * an objection that no later one replaces.
 */
#include "toolkit/change/judging/Clashes.h"

#include <algorithm>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "toolkit/report.h"

namespace toolkit {

using namespace kernel;

void Clashes::Object(const Objection& objection) {
  // One without an error code gives way to the first that has one: Ok, then Clash, then BadResult
  // leaves Clash standing.
  if (!why_.reason || (why_.code == KYM::Error::Ok && objection.code != KYM::Error::Ok)) why_ = objection;
}

void Clashes::Know(Objection objection) {
  if (isForbidden_) return;
  if (objection.code == KYM::Error::Ok) objection.code = why_.code;
  why_ = std::move(objection);
}

void Clashes::Note(const NetResult& result, const Net& body) {
  const bool isClash = result.fault == NetFault::Crossing || result.fault == NetFault::Piercing;
  // Once an error code stands, faults are ignored, so a clash has to be noted before it is
  // objected to.
  if (!isClash || why_.code != KYM::Error::Ok) return;
  edge_ = body.edges[result.at], met_ = result.met;
  const auto [left, right] = Around(body).sides[result.at];
  for (const int face : {left, right})
    if (face >= 0) beside_.insert(body.faces[face].tag);
}

bool Clashes::MayTakeOut(const std::vector<int>& faces) {
  // A refusal sticks: after one stop the host is not asked again.
  mayTakeOut_ = mayTakeOut_ && (faces.empty() || Ask(KYM::ClashType::Neighbours, faces, faces));
  return mayTakeOut_;
}

bool Clashes::MayCut() {
  if (inTheWay_) return false;
  // Set even when nothing is found, as this marks the question as spent: a second call gets false.
  inTheWay_.emplace();
  if (!edge_) return true;
  Shape shape = shape_;
  const Curve& curve = *edge_->curve;
  const Interval within{edge_->t0, edge_->t1};
  const auto isRunInto = [&](int tag) {
    const int face = shape.Read(tag);
    return face >= 0 &&
           std::ranges::any_of(IntersectCurve(curve, within, *shape.before.faces[face].surface),
                               [&](const CurveHit& hit) { return Contains(shape.before, face, hit.point); });
  };
  // Faces beside the edge touch it anyway and would count as hits.
  for (const int tag : FacesNear(shape.before.body, curve.Bounds(within).Grown(kLinear)))
    if (!beside_.contains(tag) && isRunInto(tag)) inTheWay_->push_back(tag);
  const bool isKnown = std::ranges::count(*inTheWay_, met_) > 0;
  if (!isKnown && TheModel().IsLive(met_) && shape.Read(met_) >= 0) inTheWay_->push_back(met_);
  return Ask(KYM::ClashType::DistantFaces, *inTheWay_, {});
}

void Clashes::Tell(const Passings& passings) {
  if (why_.code != KYM::Error::Ok && why_.code != KYM::Error::Clash) return;
  std::set<int> passed = passings.All();
  if (!passed.empty()) {
    for (const auto& [face, passing] : passings.by) passed.insert(face);
    Know({"a face has passed others, and without those nothing closes the body", shape_.Tags(passed)});
    return ReportClash(KYM::ClashType::Neighbours, shape_.Tags(passed));
  }
  // The answer is not needed, only the list that this fills unless an earlier call did.
  MayCut();
  for (const int face : *inTheWay_)
    if (std::ranges::count(why_.entities, face) == 0) why_.entities.push_back(face);
  std::vector<int> met = *inTheWay_;
  met.insert(met.end(), beside_.begin(), beside_.end());
  ReportClash(KYM::ClashType::DistantFaces, met);
}

bool Clashes::Ask(int clashType, std::vector<int> hit, std::vector<int> vanishing) {
  if (!ask_) return true;
  std::vector<int> moved;
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (shape_.IsChanged(i)) moved.push_back(shape_.before.faces[i].tag);
  // A host that leaves this untouched lets the change go on.
  int behaviour = KYM::ClashBehaviour::Repair;
  ask_(clashType, static_cast<int>(moved.size()), moved.data(), static_cast<int>(hit.size()), hit.data(),
       static_cast<int>(vanishing.size()), vanishing.data(), context_, &behaviour);
  if (behaviour == KYM::ClashBehaviour::Stop)
    Forbid({"the host has stopped it where faces clash", std::move(hit), KYM::Error::Clash});
  return behaviour != KYM::ClashBehaviour::Stop;
}

}  // namespace toolkit
