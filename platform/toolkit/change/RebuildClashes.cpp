// Faces that have run into others: the caller is asked about them, and they are cut if that is wanted.
#include <algorithm>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Contents.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/Targets.h"
#include "toolkit/change/Untangling.h"
#include "toolkit/frame.h"
#include "toolkit/report.h"

namespace toolkit {

using namespace kernel;

// Asks the caller whether faces may go.
bool Rebuild::MayGoOn(int clashType, const std::set<int>& hit, const std::set<int>& vanishing) {
  if (!options_.clash) return true;
  const auto tagsOf = [&](const std::set<int>& faces) {
    std::vector<int> tags;
    for (const int face : faces) tags.push_back(before_.faces[face].tag);
    return tags;
  };
  std::set<int> moved;
  for (std::size_t i = 0; i < before_.faces.size(); ++i)
    if (before_.faces[i].surface != net_.faces[i].surface) moved.insert(static_cast<int>(i));
  std::vector<int> changed = tagsOf(moved), met = tagsOf(hit), going = tagsOf(vanishing);
  int behaviour = KYM::ClashBehaviour::Repair;
  options_.clash(clashType, static_cast<int>(changed.size()), changed.data(), static_cast<int>(met.size()), met.data(),
                 static_cast<int>(going.size()), going.data(), options_.context, &behaviour);
  if (behaviour == KYM::ClashBehaviour::Stop) code_ = KYM::Error::Clash;
  return behaviour != KYM::ClashBehaviour::Stop;
}

// Asks about the faces that the first edge in the way of others has run into. Once is enough.
bool Rebuild::MayCut() {
  if (inTheWay_) return false;
  inTheWay_.emplace();
  if (!clashing_) return true;
  const Curve& curve = *clashing_->curve;
  const Interval within{clashing_->t0, clashing_->t1};
  for (const int tag : FacesNear(before_.body, curve.Bounds(within).Grown(kLinear)))
    if (!besideClash_.contains(tag) && !IntersectCurve(curve, within, *AsItIs(tag).surface).empty())
      inTheWay_->insert(Read(tag));
  if (TheModel().IsLive(metByClash_)) inTheWay_->insert(Read(metByClash_));
  return MayGoOn(KYM::ClashType::DistantFaces, *inTheWay_, {});
}

// The faces in the way stand in the report of the change. Those that no neighbour led to are asked about too, though
// nothing can be done.
void Rebuild::TellClash() {
  if (code_ != KYM::Error::Clash) return;
  std::set<int> hit;
  for (const auto& [by, passing] : passings_) hit.insert(passing.all.begin(), passing.all.end());
  const bool isDistant = hit.empty();
  if (isDistant) {
    MayCut();
    hit = *inTheWay_;
  }
  std::vector<int> tags;
  for (const int face : hit) tags.push_back(before_.faces[face].tag);
  ReportClash(isDistant ? KYM::ClashType::DistantFaces : KYM::ClashType::Neighbours, tags);
}

// Faces that have run into others are cut where they meet, if that is wanted. All of the solid takes part. A boss that
// has left its plate becomes a piece of its own.
bool Rebuild::CutClashes() {
  if (!options_.repairsDistantClashes || !removed_.empty()) return false;
  const Body& body = TheModel().Get<Body>(before_.body);
  const std::vector<int> faces = TagsOf(TheModel(), kFaces, body);
  if (body.type != BX::BodyType::Solid || faces.size() > kMostTangled) return false;
  ExtendShape(before_, faces);
  ExtendShape(net_, faces);
  motions_.resize(net_.faces.size());
  Net placed = net_;
  if (!Placement(before_, placed, motions_, guide_).Run()) return false;
  Box way;
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    if (before_.faces[i].surface == placed.faces[i].surface) continue;
    const int face = static_cast<int>(i);
    way.Add(BoxOf(PatchOf(before_, face))).Add(BoxOf(PatchOf(placed, face)));
  }
  return Untangle(placed, way) && MayCut() && Write(placed);
}

}  // namespace toolkit
