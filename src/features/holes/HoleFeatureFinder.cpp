/*
 * Turns what the kernel recognises as holes on bodies into hole data, filters it by the seeds and
 * settles from which end a through hole is seen. FindHoles goes body by body; FindHolesOnBody has
 * the kernel identify and classify details, and ReadHole converts one detail with the help of
 * BuildSignatureComponents. Groups and unneeded profiles are collected in Leftovers and deleted
 * when a body is done. The end is chosen by the seeds while a body is read, and afterwards by
 * majority over the holes of all bodies together.
 */
#include "features/holes/HoleFeatureFinder.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "diagnostics/StageTimer.h"
#include "features/holes/ToolkitHoles.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Converts by offset, so the kernel's kinds from Straight to StepOutward must stand in the same
// order as the QOR types, without gaps. Whatever lies outside that range becomes straight.
QOR::HoleSignatureComponentType TypeFromKernel(int type) {
  if (type == BX::HoleSegment::ClosedEnd) return QOR::HoleSignatureComponentTypeEnd;
  if (type < BX::HoleSegment::Straight || type > BX::HoleSegment::StepOutward) {
    return QOR::HoleSignatureComponentTypeStraight;  // open ends too
  }
  return QOR::HoleSignatureComponentType(type - BX::HoleSegment::Straight);
}

bool IsTapered(const HoleSegment& segment) {
  return segment.type == QOR::HoleSignatureComponentTypeTapered ||
         segment.type == QOR::HoleSignatureComponentTypeTaperedFlip;
}

// How wide a tapered hole is where its axis meets the face that it opens in.
bool MeasureMouth(const HoleSegment& wall, const Vec& place, HoleSegment& mouth) {
  BXUtils kernel;
  // The wall still holds its group here, because ReadHole replaces groups by their faces only for
  // the first and the last segment.
  const std::vector<int> members =
      wall.entities.empty() ? std::vector<int>() : kernel.GroupGetEntities(wall.entities[0]);
  return !members.empty() && kernel.ConeGetRadiusAtPosition(members.back(), place, mouth.value);
}

// What the kernel makes to describe holes, and nobody keeps.
class Leftovers {
 public:
  ~Leftovers() {
    AnswerScope::TidyUp([this] {
      BXUtils kernel;
      // Some entities may be gone by now, since SetSurfaceAndFaces is declared to delete the
      // groups that it reads. Only live ones may go to the deletion.
      std::erase_if(entities_, [&](int entity) { return !kernel.EntityIsValid(entity); });
      kernel.EntitiesDelete({entities_.begin(), entities_.end()});
    });
  }
  void Add(int entity) {
    if (entity) entities_.insert(entity);
  }

 private:
  std::set<int> entities_;  // thousands of holes may share one
};

// None for a hole that cannot be described.
std::optional<HoleFeatureDataUnit> ReadHole(const HoleDetail& detail) {
  // An origin, at least one wall and a far end. This also makes segments[1] and the last but one
  // walls rather than ends.
  if (detail.segments.size() < 3) return std::nullopt;
  std::vector<HoleSegment> segments;
  for (const HoleDetail::Segment& segment : detail.segments) {
    segments.push_back({TypeFromKernel(segment.type), segment.depth, segment.value, {}});
    if (segment.group) segments.back().entities = {segment.group};
  }
  // These references stay valid because nothing is added to the segments after this.
  HoleSegment& first = segments.front();
  HoleSegment& last = segments.back();
  BXUtils kernel;
  if (first.entities.empty()) return std::nullopt;
  first.entities = kernel.GroupGetEntities(first.entities[0]);
  if (first.entities.empty()) return std::nullopt;

  HoleFeatureDataUnit hole;
  hole.origin = detail.origin;
  hole.zAxis = detail.axis;
  hole.xAxis = detail.refDirection;
  hole.unders = {first.entities.front()};
  // The value of a tapered wall is its angle, so the radius at the mouth has to be measured. It
  // goes into the value of the end segment, where BuildSignatureComponents looks for it.
  if (IsTapered(segments[1]) && !MeasureMouth(segments[1], hole.origin, first)) return std::nullopt;
  // TypeFromKernel turns open ends into straight ones, so a straight last segment stands for a
  // through hole.
  if (last.type == QOR::HoleSignatureComponentTypeStraight) {
    last.depth = detail.depth;
    if (!last.entities.empty()) last.entities = kernel.GroupGetEntities(last.entities[0]);
    // Has to come before the far mouth is measured, which happens at this origin.
    hole.CalculateOpenEndOrigin(detail.depth);
    const HoleSegment& wall = segments[segments.size() - 2];
    if (IsTapered(wall) && !MeasureMouth(wall, hole.openEndOrigin, last)) return std::nullopt;
  }
  // Comes after the measuring, which still needs the groups of the walls.
  if (!BuildSignatureComponents(segments, hole)) return std::nullopt;

  for (const HoleSignatureComponentUnit& component : hole.signature.components) {
    hole.faces.insert(hole.faces.end(), component.faces.begin(), component.faces.end());
  }
  // An outline with the roundings of the ends is not that of the hole.
  if (hole.originBlendRadius == 0 && hole.openEndBlendRadius == 0) hole.profile = detail.profile;
  return hole;
}

}  // namespace

// The settings are kept by reference and must outlive the finder, while the seeds are copied into
// sets for quick lookup.
HoleFeatureFinder::HoleFeatureFinder(Interaction& interaction, const FindGeometricHoleFeaturesSettings& settings)
    : interaction_(interaction),
      settings_(settings),
      seedFaces_(settings.seedFaces.begin(), settings.seedFaces.end()),
      seedUnders_(settings.seedUnders.begin(), settings.seedUnders.end()) {}

std::vector<HoleFeatureDataUnit> HoleFeatureFinder::FindHoles(const std::vector<QORBody>& bodies,
                                                              QOR::ResultType& result) const {
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  std::vector<HoleFeatureDataUnit> holes;
  for (const QORBody& body : bodies) {
    const StageTimer stage(collector, InfoCollectorType::FindHolesOnBody);
    if (!FindHolesOnBody(body, holes)) result = QOR::ResultTypeFailed;
  }
  const StageTimer stage(collector, InfoCollectorType::MakeUndersConsistent);
  MakeUndersConsistent(holes);
  return holes;
}

bool HoleFeatureFinder::FindHolesOnBody(const QORBody& body, std::vector<HoleFeatureDataUnit>& holes) const {
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  BXUtils kernel;
  std::vector<std::vector<int>> details;
  std::vector<int> types;
  {
    const StageTimer stage(collector, InfoCollectorType::IdentifyDetails);
    if (!kernel.BodyIdentifyDetails(body.tag(), {BX::DetailType::BlindHole}, settings_.tolerance,
                                    settings_.angularTolerance, details, types)) {
      return false;
    }
  }
  if (details.empty()) return true;
  std::vector<std::unique_ptr<HoleDetail>> found;
  if (!kernel.FaceClassifyDetails(details, types, settings_.createProfile, found)) return false;

  const StageTimer stage(collector, InfoCollectorType::ClassifyDetails);
  Leftovers leftovers;
  bool areAllRead = true;
  for (const std::unique_ptr<HoleDetail>& detail : found) {
    if (!detail) continue;
    for (const HoleDetail::Segment& segment : detail->segments) leftovers.Add(segment.group);
    std::optional<HoleFeatureDataUnit> hole = ReadHole(*detail);
    areAllRead &= hole.has_value();
    const bool isWanted = hole && HoleMatchesSeeds(*hole);
    // A profile survives only with a wanted hole that carries it; ReadHole leaves it out when an
    // end is rounded.
    if (!isWanted || !hole->profile) leftovers.Add(detail->profile);
    if (!isWanted) continue;
    if (hole->ShouldThroughHoleBeFlipped(seedUnders_)) hole->Flip();
    holes.push_back(std::move(*hole));
  }
  return areAllRead;
}

bool HoleFeatureFinder::HoleMatchesSeeds(const HoleFeatureDataUnit& hole) const {
  // An empty list of seeds restricts nothing, and with both lists given a hole has to satisfy
  // both. A through hole may meet the seed unders with either end, as it can still be flipped.
  const auto isSeedFace = [&](int face) { return seedFaces_.contains(face); };
  if (!seedFaces_.empty() && std::ranges::none_of(hole.faces, isSeedFace)) return false;
  return seedUnders_.empty() || seedUnders_.contains(hole.GetUnder()) ||
         (hole.holeType == QOR::HoleFeatureTypeThrough && seedUnders_.contains(hole.openEndUnder));
}

// Holes whose ends are equally good follow the majority of the others between the same faces, or the first one.
void HoleFeatureFinder::MakeUndersConsistent(std::vector<HoleFeatureDataUnit>& holes) const {
  // The key has the smaller tag first, so holes from 7 to 12 and from 12 to 7 share a group. The
  // groups point into the vector, which must not grow or shrink meanwhile.
  std::map<std::pair<int, int>, std::vector<HoleFeatureDataUnit*>> groups;
  for (HoleFeatureDataUnit& hole : holes) {
    if (hole.holeType == QOR::HoleFeatureTypeBlind) continue;
    groups[std::minmax({hole.GetUnder(), hole.openEndUnder})].push_back(&hole);
  }
  for (const auto& [unders, group] : groups) {
    const int first = group.front()->GetUnder();
    std::vector<HoleFeatureDataUnit*> free;
    int fixed = 0, fixedAtFirst = 0;
    for (HoleFeatureDataUnit* const hole : group) {
      if (hole->MayThroughHoleBeFlipped(seedUnders_)) {
        free.push_back(hole);
      } else {
        ++fixed;
        fixedAtFirst += hole->GetUnder() == first;
      }
    }
    // With 2 of 5 fixed holes at the first under, 4 < 5 and the other end wins. A tie, such as 2
    // of 4, or no fixed hole at all keeps the first under.
    const int start = 2 * fixedAtFirst < fixed ? group.front()->openEndUnder : first;
    for (HoleFeatureDataUnit* const hole : free) {
      if (hole->GetUnder() != start) hole->Flip();
    }
  }
}

}  // namespace VOVERAD019
