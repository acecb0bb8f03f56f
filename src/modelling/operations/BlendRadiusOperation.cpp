/*
 * Carries one new radius for a set of blends through solving and face regeneration. The
 * constructor widens the given blends by repeats of equal radius and settles the starting radius;
 * seeds, operation faces, solver data and face changes are then all built from blends_.
 * AddBlendToSolver passes radiusBond_ to the solver, and SetNewValue writes later radii into that
 * bond once there is one. CollectFreeUnders has to run before anything asks ShouldFixUnder, or
 * unders that follow their blend would count as fixed. ResetConfigure forgets the bond and the
 * processed blends, so that they can be handed over afresh.
 */
#include "modelling/operations/BlendRadiusOperation.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataUnit.h"
#include "features/patterns/RepeatedFaces.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/SelectionChecks.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// With those that repeat them, unless they have a radius of their own.
std::vector<int> WithRepeatedBlends(Interaction& interaction, std::vector<int> blends) {
  // Gives 0 for a face that is no resizable blend, which the loop below takes as a reason to skip
  // it.
  const auto radiusOf = [&interaction](int blend) {
    const std::vector<BlendDataUnit> found = FindResizableBlends(interaction, {blend});
    return found.empty() ? 0 : found.front().GetBlendRadius();
  };
  std::set<int> known;  // by one that they repeat
  // Runs over a copy, because push_back on the list itself could invalidate the loop's iterators.
  // Blends added here are therefore not expanded in turn.
  for (const int blend : std::vector<int>(blends)) {
    // If 5 and 7 repeat each other with one radius, 5 puts 7 into known, and 7 then counts as 0
    // and is not expanded. The list may hold 7 twice by now; the constructor drops such
    // duplicates.
    const double radius = known.contains(blend) ? 0 : radiusOf(blend);
    if (radius == 0) continue;
    for (const int other : GetRepeatedFaces(interaction, blend)) {
      // The radius is compared first, so that a repeat with a radius of its own does not get into
      // known and is still expanded if it was given itself.
      if (IsEqualLinear(radiusOf(other), radius) && known.insert(other).second) blends.push_back(other);
    }
  }
  return blends;
}

}  // namespace

BlendRadiusOperation::BlendRadiusOperation(Interaction* interaction, const std::vector<int>& blends,
                                           const double* radius)
    : Operation(interaction) {
  isBlendRadiusFlagged_ = true;
  const std::vector<int> all = WithRepeatedBlends(*interaction, blends);
  for (const BlendDataUnit& blend : FindResizableBlends(*interaction, all, true)) {
    // Asks the list that is just being filled, so a face enters once, at the place where it was
    // first found.
    if (!IsEntityBeingEditedAsBlend(blend.blendFace)) blends_.push_back(blend.blendFace);
  }
  // Only the pointer is tested, so a given radius of 0 is taken as it is.
  if (radius) {
    radius_ = *radius;
  } else {
    ReadRadius();
  }
}

QOR::OperationType BlendRadiusOperation::GetType() const { return QOR::OperationTypeDragBlendRadius; }

// A radius that cannot be read stays as it was.
void BlendRadiusOperation::ReadRadius() {
  if (blends_.empty()) return;
  // The first blend speaks for all, even if the others have different radii.
  const std::vector<BlendDataUnit> found = FindResizableBlends(*interaction_, {blends_.front()});
  if (!found.empty()) radius_ = found.front().GetBlendRadius();
}

// A radius set by SetNewValue is replaced by the one read from the model, if that can be read.
// With processedBlends_ empty, AddBlendToSolver accepts each blend again.
void BlendRadiusOperation::ResetConfigure() {
  ReadRadius();
  radiusBond_ = nullptr;
  processedBlends_.clear();
  Operation::ResetConfigure();
}

// One blend that can no longer be resized is enough to refuse, and the base class is then not
// asked.
bool BlendRadiusOperation::Reset() {
  const bool areBlends =
      std::ranges::all_of(blends_, [this](int blend) { return !FindResizableBlends(*interaction_, {blend}).empty(); });
  if (!areBlends) {
    isReset_ = true;
    return false;
  }
  return Operation::Reset();
}

void BlendRadiusOperation::SetNodesForBetweenStatusCheck(Solver& solver) { solver.SetBondDriving(radiusBond_); }

QOR::ResultType BlendRadiusOperation::SetNewValue(double radius) {
  radius_ = radius;
  // Before there is a bond the value just waits in radius_, and AddBlendToSolver passes it on
  // through GetRadius.
  if (radiusBond_) radiusBond_->SetValue(radius);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType BlendRadiusOperation::GetNewValue(double& radius) const {
  // Without a known radius the caller gets 0 together with the failure.
  radius = GetRadius();
  return radius_ ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

void BlendRadiusOperation::GetSeedData(RefDefPairs& seeds) {
  for (const int blend : blends_) seeds.push_back({blend, nullptr});
  GetAdaptiveLiftSeedData(seeds);
}

bool BlendRadiusOperation::GetOperationFaces(std::vector<int>& faces) {
  faces.insert(faces.end(), blends_.begin(), blends_.end());
  return true;
}

void BlendRadiusOperation::GetFixedRDPs(RefDefPairs& pairs) {
  for (const int blend : blends_) {
    for (const int under : GetUnders(blend)) {
      if (ShouldFixUnder(under)) pairs.push_back({under, nullptr});
    }
  }
}

void BlendRadiusOperation::GetBlendData(std::set<int>& blends, std::set<int>&) {
  blends.insert(blends_.begin(), blends_.end());
}

bool BlendRadiusOperation::IsEntityBeingEditedAsBlend(int entity) const {
  return std::ranges::find(blends_, entity) != blends_.end();
}

// A configure asks for each relation that it finds.
void BlendRadiusOperation::GetBlendsForRadiusChangeBehaviourControl(std::vector<int>& blends) {
  // Worked out at the first request and kept across configures. The optional tells "not asked yet"
  // from an empty list, which is a valid answer when no blend is a cylinder.
  if (!roundBlends_) {
    roundBlends_ = blends_;
    std::erase_if(*roundBlends_, [this](int blend) {
      return BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(blend) != EntityClass::Cylinder;
    });
  }
  // An empty request gets all the cylinders. Otherwise those not yet named are appended: {4} with
  // cylinders 4 and 9 becomes {4, 9}.
  if (blends.empty()) return void(blends = *roundBlends_);
  const std::set<int> known(blends.begin(), blends.end());
  std::ranges::copy_if(*roundBlends_, std::back_inserter(blends), [&](int blend) { return !known.contains(blend); });
}

std::optional<GeometryChangeForUpdate> BlendRadiusOperation::GetProfileChange(int) const { return std::nullopt; }

// Blends of other radii that meet them are made again, too.
bool BlendRadiusOperation::AddFaceChanges(FaceChanger& changer) {
  const ConfigureConnectionArray& connections = changer.GetConfigureConnections();
  std::vector<int> faces = blends_;
  // Goes through blends_ and not faces, since faces grows inside the loop.
  for (const int blend : blends_) {
    if (const ReblendChain* const chain = connections.ContainsTagAsBlend(blend)) {
      Append(faces, chain->GetAdditionalReblendFaces());
    }
  }
  for (const int face : faces) {
    KYMFaceChangeOperationData* const change = changer.AddOwnOperation(face);
    if (!change) continue;
    const ReblendChain* const chain = connections.ContainsTagAsBlend(face);
    // A face outside the chains passes 0 as its first radius; the second is the operation's for
    // every face.
    change->GenerateBlendDataOperation(nullptr, chain ? chain->GetRadius() : 0, GetRadius(), changer.IsSweptFace(face),
                                       false);
  }
  return true;
}

// An under is left free if it is edited here itself, was collected by CollectFreeUnders, or is a
// blend. GetFixedRDPs and AddBlendToSolver both ask here, so they agree as long as freeUnders_
// does not change in between.
bool BlendRadiusOperation::ShouldFixUnder(int face) const {
  return !IsEntityBeingEditedAsBlend(face) && !freeUnders_.contains(face) &&
         !BaseOf(interaction_)->Model()->EntityIsBlend(face);
}

std::vector<int> BlendRadiusOperation::GetUnders(int blend) const {
  const std::vector<BlendDataUnit> found = FindResizableBlends(*interaction_, {blend});
  return found.empty() ? std::vector<int>() : found.front().GetFlattenedUnders();
}

void BlendRadiusOperation::CollectFreeUnders(ConfigureManagerBase& manager) {
  for (const int blend : blends_) {
    QOR::BlendRadiusChangeBehaviourType behaviour{};
    // A behaviour of zero frees nothing, just like a blend that is not part of the control.
    if (!manager.IsPartOfBlendRadiusChangeControl(blend, &behaviour) || !behaviour) continue;
    const std::vector<int> unders = GetUnders(blend);
    freeUnders_.insert(unders.begin(), unders.end());
  }
}

BlendRadiusOperation::Unders BlendRadiusOperation::AddBlendToSolver(Solver& solver, int blend) {
  Unders unders;
  // This early return also skips ProcessListsForAddBonds, whereas a blend that is not edited here
  // still gets that far, with empty lists.
  if (processedBlends_.contains(blend)) return unders;
  if (IsEntityBeingEditedAsBlend(blend)) {
    unders.all = GetUnders(blend);
    // Only analytic surfaces hand radius data to the solver. The unders are returned for other
    // surfaces too.
    if (BaseOf(interaction_)->GetBXUtils().EntityIsAnalyticSurface(blend)) {
      solver.AddBlendRadiusOpData(*this, blend, unders.all, GetRadius(), radiusBond_);
    }
    std::ranges::copy_if(unders.all, std::back_inserter(unders.fixed),
                         [this](int under) { return ShouldFixUnder(under); });
    processedBlends_.insert(blend);
  }
  solver.ProcessListsForAddBonds();
  return unders;
}

}  // namespace VOVERAD019
