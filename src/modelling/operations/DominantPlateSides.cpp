// When plates change their thickness, one layer of each stays: the dominant one.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "geometry/Dir.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OffsetFacesOperation.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

// The decisions are stored as plain ints in dominantPlateSides_. Undecided has to stay zero, so
// that a plate seen for the first time starts without a side.
enum Side : int { kUndecided, kFirst, kSecond };

struct Layers {
  Layers(QOR::Version version, int plate) { KYMUtils::AskPlateLayerFacesBySide(version, plate, &first, &second); }
  std::vector<int> first, second;
};

Dir GetAxis(int entity) {
  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(entity, shape);
  return shape.axis;
}

// The plate on the other end of a distance, at the first face there that looks along the direction.
bool EndsOnSecondLayerOfOther(Interaction& interaction, int plate, int vertex, const Dir& direction) {
  // The first parallel face that belongs to a plate settles the answer, even if a later face at
  // the vertex would give another one.
  for (const int face : BaseOf(interaction).GetBXUtils().VertexGetFaces(vertex)) {
    const int other = AreDirsParallel(GetAxis(face), direction) ? BaseOf(interaction).Model()->FaceGetPlate(face) : 0;
    if (!other) continue;
    return other != plate && Contains(Layers(BaseOf(interaction).GetInterfaceVersion(), other).second, face);
  }
  return false;
}

// A corner of the layer has a distance, along the layer's own fixed direction, to the second layer of another plate.
bool IsLayerHeldByOtherPlate(Interaction& interaction, int plate, const std::vector<int>& layer) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  // The first face stands for the direction of the whole layer. An empty layer has no faces to
  // visit, so the result is false.
  const Dir axis = layer.empty() ? Dir() : GetAxis(layer.front());
  const auto isHeldBy = [&](const Reference& corner, const Relation& distance) {
    // The direction is the third reference, and a distance with only two has none. It must be
    // fixed itself, or the distance does not hold the layer in place.
    const ReferenceBase* const direction = distance.GetNumReferences() > 2 ? distance.GetReference(2) : nullptr;
    if (!direction || direction->CollectRelationsOfType(QOR::RelationTypeFixed).empty()) return false;
    const Dir along = GetAxis(direction->GetEntityTag());
    // The corner may be either of the first two references, so the other end is whichever of them
    // is not the corner.
    const int other = distance.GetReference(distance.GetReference(0) == &corner ? 1 : 0)->GetEntityTag();
    return AreDirsParallel(along, axis) && kernel.EntityIsVertex(other) &&
           EndsOnSecondLayerOfOther(interaction, plate, other, along);
  };
  for (const int face : layer) {
    for (const int vertex : kernel.FaceGetVertices(face)) {
      for (const Reference* const corner : Reference::FindInteractionReferences(&interaction, vertex)) {
        if (corner->GetInstance()) continue;
        const std::vector<Relation*> distances = corner->CollectRelationsOfType(QOR::RelationTypeDirectedDistance);
        if (std::ranges::any_of(distances, [&](const Relation* distance) { return isHeldBy(*corner, *distance); })) {
          return true;
        }
      }
    }
  }
  return false;
}

// Plates that are symmetric to this one change towards the same side. Undecided when they do not agree.
Side AskSymmetricPlates(ConfigureManagerBase& manager, int plate, const Layers& own) {
  // Each symmetric plate votes for one side. A vote for both gives undecided, and without
  // symmetric plates the first side wins.
  std::map<int, std::vector<int>> facesByPlate;
  manager.FindSymmetricLayerFacesOfPlate(plate, facesByPlate);
  bool hasFirst = false, hasSecond = false;
  for (const auto& [other, faces] : facesByPlate) {
    const Layers across(manager.GetVersion(), other);
    double toFirst = 0, toSecond = 0;
    bool isSecond = !Contains(across.first, faces.front());
    if (!isSecond) {
      BXUtils().TopolsGetMinimumDistance(own.second, across.first, toFirst);
      BXUtils().TopolsGetMinimumDistance(own.first, across.second, toSecond);
      // Compares the distances between opposite layers. With own layers at 0 and 2 and the others
      // at 10 and 12, toFirst is 8 and toSecond is 12, so the vote is for the second side. With
      // the other layers at 12 and 10, both distances are 10, and a tie counts as first.
      isSecond = toSecond > toFirst;
    }
    (isSecond ? hasSecond : hasFirst) = true;
  }
  if (!hasSecond) return kFirst;
  return hasFirst ? kUndecided : kSecond;
}

Side CalculateDominantPlateSide(ConfigureManagerBase& manager, int plate) {
  const QOR::Version version = manager.GetVersion();
  const Layers layers(version, plate);
  Side side = kUndecided;
  if (!KYMUtils::CalculateDominantPlateSide(version, plate)) {
    // This answer is final: symmetric plates, held layers and the rule for round plates are not
    // looked at.
    if (manager.IsFirstEntityListOnlyPure(plate, layers.first, layers.second)) return kSecond;
    side = AskSymmetricPlates(manager, plate, layers);
    Interaction& interaction = *manager.GetInteraction();
    // A held layer overrules the symmetric plates. A first side gives way to a held second layer,
    // while a second side whose first layer is held becomes undecided. Only one branch runs, so a
    // side that has just become second is not tested again.
    if (side == kFirst && IsLayerHeldByOtherPlate(interaction, plate, layers.second)) {
      side = kSecond;
    } else if (side == kSecond && IsLayerHeldByOtherPlate(interaction, plate, layers.first)) {
      side = kUndecided;
    }
  }
  // A cylindrical plate does not stay undecided here but falls back to the first side.
  const bool isRound = KYMUtils::AskPlateLayerGeometryClass(version, plate) == EntityClass::Cylinder;
  return side == kUndecided && isRound ? kFirst : side;
}

}  // namespace

// The dominant layer is the first side of its offset. The sides change places only when the decision does.
void OffsetFacesOperation::CalculateDominantPlateSides(ConfigureManagerBase& manager) {
  const std::map<int, bool> flangeSides = BaseOf(interaction_)->GetContourFlanges().empty()
                                              ? std::map<int, bool>()
                                              : CalculateContourFlangePlateSides(manager);
  for (const int body : entities_) {
    for (const int plate : QORBody::FromTag(body).FindPlatesById(manager.GetVersion(), 0)) {
      const Layers layers(manager.GetVersion(), plate);
      // The offsets are looked up by the front face of the second layer, so a plate without one
      // has to be passed over.
      if (layers.second.empty()) continue;
      const auto flangeSide = flangeSides.find(plate);
      for (OffsetData* const offset : offsets_.GetOffsetDataPointers(layers.second.front())) {
        int& side = dominantPlateSides_[plate];
        // Only a change to or from the second side swaps. Undecided and first both leave the sides
        // as they are, so going from one to the other does nothing, and a repeated call with the
        // same result does not swap back.
        const bool wasSecond = side == kSecond;
        // A side given by the contour flanges goes before the calculation, and it is never
        // undecided.
        side = flangeSide == flangeSides.end() ? CalculateDominantPlateSide(manager, plate)
               : flangeSide->second            ? kFirst
                                               : kSecond;
        if (wasSecond != (side == kSecond)) offset->SwapSides();
        if (side == kUndecided) offset->ClearFixDominantSide();
      }
    }
  }
}

}  // namespace VOVERAD019
