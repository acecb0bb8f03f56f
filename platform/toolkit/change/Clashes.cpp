/*
 * Remembers why a change was refused and turns it into what the caller's callback and the clash
 * report are told. Note keeps the first fault and, for a crossing or piercing, the edge that ran
 * into something. MayCut later looks along that edge for the faces in the way and asks about them.
 * Tell reports these, or the faces that others have passed. A stop from the caller becomes the
 * code of a clash.
 */
#include "toolkit/change/Clashes.h"

#include "kernel/geometry/Intersect.h"
#include "toolkit/change/Targets.h"
#include "toolkit/frame.h"
#include "toolkit/report.h"

namespace toolkit {

using namespace kernel;

namespace {

int CodeOfFault(NetFault fault) {
  switch (fault) {
    case NetFault::None:
      return KYM::Error::Ok;
    case NetFault::Crossing:
    case NetFault::Piercing:
    case NetFault::InsideOut:
      return KYM::Error::Clash;
    default:
      return KYM::Error::BadResult;
  }
}

}  // namespace

void Clashes::Note(const NetResult& result, const Net& net) {
  if (code_ != KYM::Error::Ok) return;
  code_ = CodeOfFault(result.fault);
  if (result.fault != NetFault::Crossing && result.fault != NetFault::Piercing) return;
  edge_ = net.edges[result.at], met_ = result.met;
  const auto [left, right] = Around(net).sides[result.at];
  for (const int face : {left, right})
    if (face >= 0) beside_.insert(net.faces[face].tag);
}

bool Clashes::MayTakeOut(const std::set<int>& faces) {
  const std::vector<int> tags = TagsOf(faces);
  // After a stop the callback is not asked here again, and an empty set is granted without a
  // question.
  mayTakeOut_ = mayTakeOut_ && (tags.empty() || Ask(KYM::ClashType::Neighbours, tags, tags));
  return mayTakeOut_;
}

bool Clashes::MayCut() {
  if (inTheWay_) return false;
  // Being set, even to an empty list, marks the question as asked: a second call answers no,
  // whatever the caller said to the first.
  inTheWay_.emplace();
  if (!edge_) return true;
  const auto add = [this](int tag) {
    if (shape_.Read(tag) >= 0 && std::ranges::count(*inTheWay_, tag) == 0) inTheWay_->push_back(tag);
  };
  const Curve& curve = *edge_->curve;
  const Interval within{edge_->t0, edge_->t1};
  for (const int tag : FacesNear(shape_.before.body, curve.Bounds(within).Grown(kLinear)))
    if (!beside_.contains(tag) && !IntersectCurve(curve, within, *AsItIs(tag).surface).empty()) add(tag);
  if (TheModel().IsLive(met_)) add(met_);
  return Ask(KYM::ClashType::DistantFaces, *inTheWay_, {});
}

void Clashes::Tell(const Passings& passings) {
  if (code_ != KYM::Error::Ok && code_ != KYM::Error::Clash) return;
  std::set<int> passed = passings.All();
  if (!passed.empty()) {
    for (const auto& [face, passing] : passings.by) passed.insert(face);
    return ReportClash(KYM::ClashType::Neighbours, TagsOf(passed));
  }
  // The answer does not matter here. After the call the list is set, whether it was filled now or
  // before.
  MayCut();
  std::vector<int> met = *inTheWay_;
  met.insert(met.end(), beside_.begin(), beside_.end());
  ReportClash(KYM::ClashType::DistantFaces, met);
}

std::vector<int> Clashes::TagsOf(const std::set<int>& faces) const {
  std::vector<int> tags;
  for (const int face : faces) tags.push_back(shape_.before.faces[face].tag);
  return tags;
}

bool Clashes::Ask(int clashType, std::vector<int> hit, std::vector<int> vanishing) {
  if (!ask_) return true;
  std::vector<int> moved;
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (shape_.IsChanged(i)) moved.push_back(shape_.before.faces[i].tag);
  // A callback that writes nothing here lets the change go on.
  int behaviour = KYM::ClashBehaviour::Repair;
  ask_(clashType, static_cast<int>(moved.size()), moved.data(), static_cast<int>(hit.size()), hit.data(),
       static_cast<int>(vanishing.size()), vanishing.data(), context_, &behaviour);
  if (behaviour == KYM::ClashBehaviour::Stop) code_ = KYM::Error::Clash;
  return behaviour != KYM::ClashBehaviour::Stop;
}

}  // namespace toolkit
