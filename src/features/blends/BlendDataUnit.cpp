/*
 * Holds the description of single blends and of the chains they form, and converts both to and
 * from the host's arrays and the snapshot format. A notch keeps its virtual under as the first
 * side and its live unders behind it, and the notch methods rely on that layout. The chain
 * container keeps a set of blend faces beside its chains, which has to change whenever blends are
 * added or removed.
 */
#include "features/blends/BlendDataUnit.h"

#include <algorithm>
#include <utility>

#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Features.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {

// No notch mark is taken from the host data, so isNotch stays false and the notch setters have no
// effect until it is set.
BlendDataUnit::BlendDataUnit(const QOR::BlendData& data)
    : blendFace(data.GetBlendFace()),
      unders(FromHost(data.GetBlendUnders())),
      orientationTypes(FromHost(data.GetBlendOrientationTypes())),
      crossSectionType(data.GetBlendCrossSectionType()),
      parameterType(data.GetBlendPararmeterType()),
      parameters(FromHost(data.GetBlendParameters())),
      convexityType(data.GetBlendConvexityType()) {}

void BlendDataUnit::PopulateBlendData(QOR::BlendData& data) const {
  QOR::TagGroups sides;
  ToHost(unders, &sides);
  data.SetBlendFace(blendFace);
  data.SetBlendUnders(sides);
  data.SetBlendOrientationTypes(ToHost(orientationTypes));
  data.SetBlendCrossSectionType(crossSectionType);
  data.SetBlendParameterType(parameterType);
  data.SetBlendParameters(ToHost(parameters));
  data.SetBlendConvexityType(convexityType);
}

std::vector<int> BlendDataUnit::GetFlattenedUnders() const { return KYMUtils::FlattenLists(unders); }

bool BlendDataUnit::DoIO(SnapshotXMLIO& io) {
  // All fields go through a copy, so a read that breaks off halfway leaves this blend as it was.
  BlendDataUnit blend = *this;
  // When writing, a face that the snapshot can't name is stored as 0; only the copy loses it.
  if (!io.IsReading() && !io.CanNameEntity(blendFace)) blend.blendFace = 0;
  if (!io.DoIOEntityTag(blend.blendFace, "blendFace") ||
      !io.DoIOEntityTagArrayArray("undersFaceSets", "unders", blend.unders, true) ||
      !io.DoIOEnumArray("orientations", blend.orientationTypes) ||
      !io.DoIOEnum("crossSectionType", blend.crossSectionType) || !io.DoIOEnum("blendType", blend.parameterType) ||
      !io.DoIODoubleArray("blendParameters", blend.parameters) || !io.DoIOEnum("convexityType", blend.convexityType)) {
    return false;
  }
  if (io.IsReading()) *this = blend;
  return true;
}

int BlendDataUnit::GetNotchBlendVirtualUnder() const { return HasVirtualUnder() ? unders.front().front() : 0; }

void BlendDataUnit::SetNotchBlendVirtualUnder(int face) {
  // The test also ensures that there is a first side with exactly one entry to overwrite.
  if (HasVirtualUnder()) unders.front().front() = face;
}

BlendDataUnit::Unders BlendDataUnit::GetNotchBlendLiveUnders() const {
  // Leaves out the first side, the virtual one: {{0}, {7}, {9}} gives {{7}, {9}}.
  return isNotch && !unders.empty() ? Unders(unders.begin() + 1, unders.end()) : Unders();
}

std::vector<int> BlendDataUnit::GetNotchBlendLiveUnderFaces() const {
  return KYMUtils::FlattenLists(GetNotchBlendLiveUnders());
}

void BlendDataUnit::SetNotchBlendLiveUnders(const Unders& liveUnders) {
  if (!isNotch) return;
  // Puts the unknown virtual under back in front, so live sides {{7}, {9}} become {{0}, {7}, {9}}.
  Unders sides = {{0}};
  sides.insert(sides.end(), liveUnders.begin(), liveUnders.end());
  // Sorts the faces within each side; the sides themselves keep their order.
  for (std::vector<int>& side : sides) std::ranges::stable_sort(side, EntityLessThanById());
  unders = std::move(sides);
}

void BlendChainDataUnit::Add(BlendChainDataUnit other) {
  for (Chain& chain : other.chains_) Add(std::move(chain));
}

void BlendChainDataUnit::Add(Chain chain) {
  chains_.push_back(std::move(chain));
  // Reads the chain from its new place, because the argument has been moved from.
  for (const BlendDataUnit& blend : chains_.back()) faces_.insert(blend.blendFace);
}

void BlendChainDataUnit::RemoveBlends(const std::set<int>& faces) {
  for (Chain& chain : chains_) {
    std::erase_if(chain, [&](const BlendDataUnit& blend) { return faces.contains(blend.blendFace); });
  }
  // Chains without blends go too, and the faces are then dropped from faces_ to keep it in step
  // with the chains.
  std::erase_if(chains_, [](const Chain& chain) { return chain.empty(); });
  std::erase_if(faces_, [&](int face) { return faces.contains(face); });
}

// Writing 0 instead of erasing keeps the side and its length: for under 5, {{4, 5}, {6}} becomes
// {{4, 0}, {6}}. The search goes on through later chains until one entry is found, and without a
// match nothing changes.
void BlendChainDataUnit::SetUnderMissing(int blendFace, int under) {
  for (Chain& chain : chains_) {
    for (BlendDataUnit& blend : chain) {
      if (blend.blendFace != blendFace) continue;
      for (std::vector<int>& side : blend.unders) {
        const auto place = std::ranges::find(side, under);
        if (place == side.end()) continue;
        *place = 0;
        return;
      }
    }
  }
}

void BlendChainDataUnit::PopulateBlendData(QOR::Array<QOR::Array<QOR::BlendData>>& chains) const {
  // Whatever the caller's array held is replaced, not added to.
  chains.RemoveAll();
  for (const Chain& chain : chains_) {
    QOR::Array<QOR::BlendData> blends;
    for (const BlendDataUnit& blend : chain) {
      QOR::BlendData data;
      blend.PopulateBlendData(data);
      blends.Add(data);
    }
    chains.Add(blends);
  }
}

}  // namespace VOVERAD019
