/*
 * Sifts the blend chains that the toolkit reports and keeps the blends that pass. ProcessResults
 * walks the chains in order, and IsAccepted tries an existing label first, then the simple checks,
 * then, on request, the check for mutual dependency. What is left of a chain is labelled together
 * with the notch chain that holds its first blend, if there is one, and is then added to the
 * result. The answers rest on the model cache, and accepting notches also writes labels to it, so
 * the order of the chains can matter.
 */
#include "features/blends/IdentifyBlendsResultsProcessor.h"

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "features/BodyInformationCache.h"
#include "features/FeatureDataObject.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataObject.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {
namespace {

// The radius with which a face rolls: of a torus that of its tube.
EntityClass GetShape(BXUtils& kernel, int entity, GeometryDefinition& shape, double& radius) {
  const EntityClass entityClass = kernel.EntityGetGeometryDefinition(entity, shape);
  radius = entityClass == EntityClass::Torus ? shape.minorRadius : shape.radius;
  return entityClass;
}

// Of the circles or lines about which they turn.
double DistanceBetweenAxes(EntityClass entityClass, const GeometryDefinition& a, const GeometryDefinition& b) {
  // Circles are measured like cylinders here, by the lines through their centres along their axes.
  if (entityClass != EntityClass::Torus) return DistanceBetweenLines(a.position, a.axis, b.position, b.axis);
  // Holds for tori about a common axis, which the caller makes sure of first. Their centre circles
  // then lie in parallel planes: radii of 10 and 7 with centres 4 apart give hypot(3, 4) = 5.
  return std::hypot(a.radius - b.radius, DistanceBetweenPoints(a.position, b.position));
}

}  // namespace

// The cache, the options and the label manager are not owned and must outlive this object. The
// notch chains are its own, because labelling changes them.
IdentifyBlendsResultsProcessor::IdentifyBlendsResultsProcessor(ModelDataCache& cache,
                                                               const KYMIdentifyBlendsOptions& options,
                                                               FeatureFinder::NotchChains notches,
                                                               TemporaryNotchBlendLabelManager* labels)
    : cache_(cache),
      interaction_(*BaseOf(cache.GetInteraction())),
      options_(options),
      notches_(std::move(notches)),
      labels_(labels) {}

IdentifiedBlends IdentifyBlendsResultsProcessor::ProcessResults(const BlendChainDataUnit& chains,
                                                                bool checksMutualDependency) {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::IdentifyBlendsProcessResults);
  IdentifiedBlends accepted;
  for (const Chain& chain : chains.GetAllBlendChains()) {
    Chain kept;
    for (const BlendDataUnit& blend : chain) {
      // The faces of earlier chains are already in accepted, so a face that turns up again in a
      // later chain is dropped. A chain can come out shorter than it went in, or empty.
      if (!accepted.Contains(blend.blendFace) && IsAccepted(blend, checksMutualDependency)) kept.push_back(blend);
    }
    if (kept.empty()) continue;
    // The first blend kept stands for the whole chain in this search.
    Chain* const notches = FindNotchChainOfBlend(kept.front().blendFace);
    // When labelling fails, the whole chain is left out although its blends have passed. Labelling
    // can also replace the unders in kept, so it has to come before kept is stored.
    if (notches && !LabelNotches(*notches, kept)) continue;
    // The radii are read before kept is moved away on the next line.
    for (const BlendDataUnit& blend : kept) accepted.blends.push_back({blend.blendFace, blend.GetBlendRadius()});
    accepted.chains.Add(std::move(kept));
  }
  return accepted;
}

bool IdentifyBlendsResultsProcessor::IsAccepted(const BlendDataUnit& blend, bool checksMutualDependency) {
  // A label on any face of this group accepts the blend at once, without the checks below.
  const Tags coincident = cache_.AddCoiControlFaces({blend.blendFace});
  if (std::ranges::any_of(coincident, [this](int face) { return cache_.EntityIsBlendLabelledOnly(face); })) return true;
  return PassesSimpleChecks(blend) && (!checksMutualDependency || PassesMutualDependencyCheck(blend));
}

bool IdentifyBlendsResultsProcessor::PassesSimpleChecks(const BlendDataUnit& blend) {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::IdentifyBlendsSimpleChecks);
  BXUtils& kernel = interaction_.GetBXUtils();
  const int face = blend.blendFace;
  BlendDataObject* const known = cache_.GetBlendDataObject(face);
  if (!known) return false;  // neither face nor edge
  // A remembered "no" is final, provided that the cache may be used for these options and has been
  // filled. A remembered "yes" still has to pass the checks that follow.
  if (cache_.CanUseBlendDataCache(options_) && known->HasBlendDataPopulated() && !known->IsBlend(options_)) {
    return false;
  }
  if (options_.cacheCompatibility != 0 && cache_.IsOperationsNonBlendFace(face)) return false;
  if (IsArcBetweenSmallerArcs(blend)) return false;
  if (kernel.FaceIsCylindrical(face) && cache_.FaceIsLayerFace(face)) return false;  // a round plate
  if (cache_.EntityGetRPFFaceState(face) == RPFFaceState::Interior) return false;
  // An under of 0 stands for one that is not there, so the cache is not asked about it.
  const auto isHeldByFeature = [this](int topol) {
    return topol && cache_.TopolHasNonVariationalComplexFeature(topol);
  };
  if (isHeldByFeature(face) || std::ranges::any_of(blend.GetFlattenedUnders(), isHeldByFeature)) return false;
  std::vector<Slotdog> slots;
  if (interaction_.GetUseSlotdogs() && cache_.FaceFindSlotdogs(face, slots) > 0) return false;
  return BlendDoesNotEncloseUnder(blend);
}

// Concerns blends whose geometry is a circle, with exactly two unders. One under that is a smaller
// arc is enough: an arc of radius 5 beside a line and an arc of radius 3 is refused, beside a line
// and another arc of 5 it is not.
bool IdentifyBlendsResultsProcessor::IsArcBetweenSmallerArcs(const BlendDataUnit& blend) {
  BXUtils& kernel = interaction_.GetBXUtils();
  const Tags unders = blend.GetFlattenedUnders();
  return unders.size() == 2 && kernel.EntityGetGeometryClass(blend.blendFace) == EntityClass::Circle &&
         std::ranges::any_of(unders, [&](int under) {
           return under && kernel.EntityGetGeometryClass(under) == EntityClass::Circle &&
                  IsLessLinear(kernel.EntityGetRadius(under), blend.GetBlendRadius());
         });
}

// A smaller under of the same kind that lies inside its round is no under.
bool IdentifyBlendsResultsProcessor::BlendDoesNotEncloseUnder(const BlendDataUnit& blend) {
  BXUtils& kernel = interaction_.GetBXUtils();
  const Tags unders = blend.GetFlattenedUnders();
  if (unders.size() != 2) return true;
  GeometryDefinition own;
  double ownRadius = 0;
  const EntityClass ownClass = GetShape(kernel, blend.blendFace, own, ownRadius);
  // Other kinds are not compared by axis and radius, so they pass.
  if (ownClass != EntityClass::Cylinder && ownClass != EntityClass::Torus && ownClass != EntityClass::Circle) {
    return true;
  }
  return std::ranges::none_of(unders, [&](int under) {
    GeometryDefinition other;
    double radius = 0;
    if (!under || GetShape(kernel, under, other, radius) != ownClass) return false;
    const double room = blend.GetBlendRadius() - radius;
    // Negative room means that the under is the larger of the two and cannot lie inside.
    if (IsLessLinear(room, 0) || !AreDirsParallel(own.axis, other.axis)) return false;
    // The distance between tori is worked out for a shared axis, so others are not taken as
    // enclosed.
    if (ownClass == EntityClass::Torus && !AreLinesCoincident(own.position, own.axis, other.position, other.axis)) {
      return false;
    }
    // One round lies inside the other when their axes are no farther apart than the radii differ.
    // An own radius of 10 and an under of 4 leave room for 6: axes 5 apart mean enclosed, 7 apart
    // do not.
    return !IsLessLinear(room, DistanceBetweenAxes(ownClass, own, other));
  });
}

bool IdentifyBlendsResultsProcessor::PassesMutualDependencyCheck(const BlendDataUnit& blend) {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::IdentifyBlendsMutDepCheck);
  const int face = blend.blendFace;
  const Tags unders = blend.GetFlattenedUnders();
  if (Contains(unders, 0)) return true;  // what it rests on is gone
  // This applies even when the options include mutually dependent blends, since it comes before
  // that question.
  if (!FaceRadiusIsSmallerThanUnder(face, unders)) return false;
  if (options_.includeMutuallyDependentBlends || !cache_.EntityIsMutuallyDependentBlend(face, true, true, &unders)) {
    return true;
  }
  // A mutually dependent blend can still pass by one of these two exceptions.
  return (options_.exemptRigidFeatureBlends && cache_.IsBoundarySheetMetalRPFBlend(face)) ||
         cache_.FaceIsRibbonBlend(face, &options_);
}

bool IdentifyBlendsResultsProcessor::FaceRadiusIsSmallerThanUnder(int face, const Tags& unders) {
  // Without a radius there is nothing to compare, so the face passes.
  if (!cache_.HasRadius(face)) return true;
  InfoCollector& collector = interaction_.GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::FaceRadiusIsSmallerThanUnder);
  const Tags group = cache_.AddCoiControlFaces({face});
  {
    const StageTimer radiusTimer(collector, InfoCollectorType::FaceRadiusIsSmallerThanUnderRadiusChecks);
    // The chain check below is reached only when a blend among the unders rests on this group in
    // turn.
    if (RestsOnNoLargerBlends(face, group, unders)) return true;
  }
  const StageTimer chainTimer(collector, InfoCollectorType::FaceRadiusIsSmallerThanUnderChainChecks);
  return cache_.CoiEntitiesAreInBlendIncChainWithoutMutuallyDependent(group);
}

// Whether no under of its kind, as large or smaller, is a blend that rests on the group in turn.
bool IdentifyBlendsResultsProcessor::RestsOnNoLargerBlends(int face, const Tags& group, const Tags& unders) {
  // Without an under of the same kind that is as large or smaller, no further identification is
  // run.
  const Tags smaller = FindSameShapeUndersNotLarger(face, cache_.GetRadiusUndersOfCoiFaces(group, face, &unders));
  if (smaller.empty()) return true;
  const BlendChainDataUnit blends = cache_.IdentifyBlendsWithoutChecks(smaller, QOR::BlendIdentifyTypeBlends);
  // If a face of radius 2 rests on another of radius 2, and that one as a blend rests on the
  // first, the two hold each other up and the answer is no.
  return std::ranges::none_of(blends.GetAllBlendChains(), [&](const Chain& chain) {
    return std::ranges::any_of(chain, [&](const BlendDataUnit& blend) {
      return std::ranges::any_of(blend.GetFlattenedUnders(), [&](int under) { return Contains(group, under); });
    });
  });
}

IdentifyBlendsResultsProcessor::Tags IdentifyBlendsResultsProcessor::FindSameShapeUndersNotLarger(
    int face, const Tags& candidates) {
  BXUtils& kernel = interaction_.GetBXUtils();
  GeometryDefinition shape;
  double ownRadius = 0;
  // The record in shape is overwritten for each candidate below; the class and the radius are what
  // is kept of the face.
  const EntityClass ownClass = GetShape(kernel, face, shape, ownRadius);
  Tags unders;
  if (ownClass == EntityClass::Bcurve) return unders;
  for (const int candidate : candidates) {
    double radius = 0;
    // Equal radii count: for an own radius of 3, candidates of 2 and 3 are taken and one of 4 is
    // not.
    if (GetShape(kernel, candidate, shape, radius) == ownClass && !IsLessLinear(ownRadius, radius)) {
      unders.push_back(candidate);
    }
  }
  return unders;
}

// The result points into notches_, so that labelling changes the stored chain itself. It is null
// when the face is in no notch chain.
IdentifyBlendsResultsProcessor::Chain* IdentifyBlendsResultsProcessor::FindNotchChainOfBlend(int face) {
  const auto found = std::ranges::find_if(notches_, [face](const Chain& chain) {
    return std::ranges::find(chain, face, &BlendDataUnit::blendFace) != chain.end();
  });
  return found == notches_.end() ? nullptr : &*found;
}

bool IdentifyBlendsResultsProcessor::LabelNotches(Chain& notches, Chain& accepted) {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::BuildBlendUndersAndLabelNotches);
  // This labels the whole notch chain, including members that were not accepted. On failure the
  // cache is left as it was by this method.
  if (!labels_->LabelNotchBlends(notches)) return false;
  // Needs at least one accepted blend; ProcessResults skips empty chains before it comes here.
  cache_.GetBodyInformation().SetEntityBodyIsLabelledBlendBody(accepted.front().blendFace, true);
  for (BlendDataUnit& blend : accepted) {
    cache_.SetEntityIsLabelledBlend(blend.blendFace);
    // Labelling has given the notch its unders.
    const auto notch = std::ranges::find(notches, blend.blendFace, &BlendDataUnit::blendFace);
    // A blend that is not in the notch chain keeps the unders it came with.
    if (notch != notches.end()) blend.unders = notch->unders;
  }
  return true;
}

}  // namespace VOVERAD019
