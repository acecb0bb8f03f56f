// After features were taken out of the model: what is left of a change that was set up before.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {
namespace {

using Lists = std::vector<const std::vector<int>*>;

// What an operation is told of besides its own face.
struct NamedEntities {
  // Drops the operations that removed faces have made meaningless and rebuilds the bookkeeping for
  // the rest. An operation falls with its own face or with any entity that its change refers to.
  // The visitor gathers those entities as single tags and as lists, and IsValidWithFacesRemoved
  // checks both against the removed set.
  std::vector<int> single;
  // These point into the operation's own change, so they hold only while that operation lives and
  // is not altered.
  Lists lists;
};

// Each kind of change needs its overload here, or the visit does not compile.
struct ListNamedEntities {
  NamedEntities operator()(const std::monostate&) const { return {}; }
  NamedEntities operator()(const FaceOffset& offset) const { return {{offset.options.reference}, {}}; }
  NamedEntities operator()(const FaceTaper& taper) const {
    return {{}, {&taper.references, &taper.taperEdges, &taper.normalEdges, &taper.partingEdges}};
  }
  NamedEntities operator()(const FaceTransform& motion) const { return {{}, {&motion.edges}}; }
  NamedEntities operator()(const FaceReplacement& replacement) const { return {{replacement.surface}, {}}; }
  NamedEntities operator()(const FaceBlend& blend) const { return {{}, {&blend.unders}}; }
  NamedEntities operator()(const FacePatch& patch) const {
    return {{patch.sheet}, {&patch.sheetFaces, &patch.modelFaces, &patch.further}};
  }
  NamedEntities operator()(const FaceRadiation&) const { return {}; }
};

}  // namespace

bool FaceChanger::IsValidWithFacesRemoved(const KYMFaceChangeOperationData& operation,
                                          const std::set<int>& removedFaces) {
  const auto isRemoved = [&removedFaces](int entity) { return removedFaces.contains(entity); };
  const auto [single, lists] = std::visit(ListNamedEntities(), operation.change);
  return std::ranges::none_of(single, isRemoved) &&
         std::ranges::none_of(lists, [&](const auto* list) { return std::ranges::any_of(*list, isRemoved); });
}

bool FaceChanger::RemoveFacesFromOperations(const std::set<int>& removedFaces, std::set<int>& keptFaces) {
  // The output is cleared before the early return, so with nothing removed it comes back empty.
  keptFaces.clear();
  if (removedFaces.empty()) return false;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const std::size_t dropped = std::erase_if(working_.operations, [&](const FaceOperation& entry) {
    // A face also goes if the kernel no longer knows it, even when the removed set does not name
    // it.
    return removedFaces.contains(entry.face) || !kernel.EntityIsValid(entry.face) ||
           !IsValidWithFacesRemoved(*entry.operation, removedFaces);
  });
  // The processed faces are built anew from the remaining operations, since the old record may
  // still name dropped ones.
  working_.processed.Clear();
  for (const auto& [face, operation] : working_.operations) {
    working_.processed.AddFaceOperation(face, operation->GetToken(), operation->GetOffsetAlignment());
    keptFaces.insert(face);
  }
  return dropped > 0;
}

}  // namespace VOVERAD019
