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
  mayTakeOut_ = mayTakeOut_ && (faces.empty() || Ask(KYM::ClashType::Neighbours, faces, faces));
  return mayTakeOut_;
}

bool Clashes::MayCut() {
  if (inTheWay_) return false;
  inTheWay_.emplace();
  if (!edge_) return true;
  const Curve& curve = *edge_->curve;
  const Interval within{edge_->t0, edge_->t1};
  for (const int tag : FacesNear(shape_.before.body, curve.Bounds(within).Grown(kLinear)))
    if (!beside_.contains(tag) && !IntersectCurve(curve, within, *AsItIs(tag).surface).empty())
      inTheWay_->insert(shape_.Read(tag));
  if (TheModel().IsLive(met_)) inTheWay_->insert(shape_.Read(met_));
  inTheWay_->erase(-1);
  return Ask(KYM::ClashType::DistantFaces, *inTheWay_, {});
}

void Clashes::Tell(const std::set<int>& passed) {
  if (code_ != KYM::Error::Ok && code_ != KYM::Error::Clash) return;
  std::set<int> hit = passed;
  const bool isDistant = hit.empty();
  if (isDistant) {
    MayCut();
    hit = *inTheWay_;
  }
  std::vector<int> tags;
  for (const int face : hit) tags.push_back(shape_.before.faces[face].tag);
  ReportClash(isDistant ? KYM::ClashType::DistantFaces : KYM::ClashType::Neighbours, tags);
}

bool Clashes::Ask(int clashType, const std::set<int>& hit, const std::set<int>& vanishing) {
  if (!ask_) return true;
  const auto tagsOf = [&](const std::set<int>& faces) {
    std::vector<int> tags;
    for (const int face : faces) tags.push_back(shape_.before.faces[face].tag);
    return tags;
  };
  std::set<int> moved;
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (shape_.IsChanged(i)) moved.insert(static_cast<int>(i));
  std::vector<int> changed = tagsOf(moved), met = tagsOf(hit), going = tagsOf(vanishing);
  int behaviour = KYM::ClashBehaviour::Repair;
  ask_(clashType, static_cast<int>(changed.size()), changed.data(), static_cast<int>(met.size()), met.data(),
       static_cast<int>(going.size()), going.data(), context_, &behaviour);
  if (behaviour == KYM::ClashBehaviour::Stop) code_ = KYM::Error::Clash;
  return behaviour != KYM::ClashBehaviour::Stop;
}

}  // namespace toolkit
