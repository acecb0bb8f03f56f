// Contour flanges and corners, as the configure has cached them.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {
namespace {

// Gives a pointer into the map, not a copy, so it is good only while the entry stays there. Null
// means that the entity has no entry, and callers take that as not belonging to a flange.
const std::vector<FlangePosition>* Find(const SheetMetalRecords::FlangePositions& positions, int entity) {
  const auto found = positions.find(entity);
  return found == positions.end() ? nullptr : &found->second;
}

}  // namespace

const std::vector<FlangePosition>* ConfigureManagerBase::GetContourFlangeStructure(int thicknessFace) const {
  return Find(sheetMetal_.flangeThicknessFacePositions, thicknessFace);
}

const std::vector<FlangePosition>* ConfigureManagerBase::GetContourFlangePlatePositionsOfPlate(int plate) const {
  return Find(sheetMetal_.flangePlatePositions, plate);
}

const std::vector<FlangePosition>* ConfigureManagerBase::GetContourFlangeBendPositions(int bend) const {
  return Find(sheetMetal_.flangeBendPositions, bend);
}

// A flange without an entry gets the zero value of the type, so it matches when a caller asks for
// just that value.
QOR::ContourFlangeEditType ConfigureManagerBase::GetContourFlangeEditType(ContourFlange* flange) const {
  const auto found = sheetMetal_.flangeEditTypes.find(flange);
  return found == sheetMetal_.flangeEditTypes.end() ? QOR::ContourFlangeEditType{} : found->second;
}

// A layer face goes with its plate, a thickness face with the flange on whose top it lies.
bool ConfigureManagerBase::IsContourFlangeFaceUndergoingEditOfType(int face, QOR::ContourFlangeEditType type) const {
  if (interaction_->GetContourFlanges().empty() || !BXUtils().EntityIsFace(face)) return false;
  const int plate = interaction_->Model()->FaceGetPlate(face);
  // A plate of 0 means that the face is on none, and then there are no positions to look at.
  const std::vector<FlangePosition>* const positions = plate ? GetContourFlangePlatePositionsOfPlate(plate) : nullptr;
  if (!positions) return false;

  const bool isLayerFace = interaction_->Model()->FaceIsLayerFace(face);
  const std::vector<FlangePosition>* const own = GetContourFlangeStructure(face);
  const auto isOnTopOf = [own](const ContourFlange* flange) {
    return own && std::ranges::find(*own, flange, &FlangePosition::flange) != own->end();
  };
  return std::ranges::any_of(*positions, [&](const FlangePosition& position) {
    // The plate may be shared by several flanges. If it is in A and B and only A has the wanted
    // edit, a layer face answers yes, but a thickness face does so only if it is listed for A.
    return GetContourFlangeEditType(position.flange) == type && (isLayerFace || isOnTopOf(position.flange));
  });
}

std::pair<ConfigureManagerBase::FlangeColumn, ConfigureManagerBase::FlangeColumn>
ConfigureManagerBase::GetIntersectingContourFlanges(const ContourFlange& flange) const {
  // Looks at the plate in row 0 of an end column and returns the other flange that shares it, with
  // its column there. Only the first two positions of the plate are compared; a plate with a
  // single position belongs to this flange alone and gives an empty result.
  const auto findOther = [&](int column) -> FlangeColumn {
    const std::vector<FlangePosition>* const positions =
        GetContourFlangePlatePositionsOfPlate(flange.GetPlate(column, 0));
    if (!positions || positions->size() < 2) return {};
    const FlangePosition &first = positions->front(), &second = (*positions)[1];
    if (first.flange == &flange) return {second.flange, second.column};
    if (second.flange == &flange) return {first.flange, first.column};
    return {};
  };
  // The first of the pair belongs to column 0, the second to the last column. With a single column
  // both are the same.
  return {findOther(0), findOther(flange.GetColumnCount() - 1)};
}

bool ConfigureManagerBase::DoesContourFlangeRowBendHaveExceptionalUnder(int feature) const {
  if (interaction_->GetCorners().empty()) return false;
  std::vector<int> unders;
  KYMUtils::CollectFeatureUnders(GetVersion(), feature, *interaction_->GetFeatureMultipleBodyParameters(feature),
                                 unders);
  // An exceptional under is a plane thickness face that has neither a corner label nor a place in
  // a flange. One such face is enough.
  return std::ranges::any_of(unders, [this](int under) {
    return interaction_->Model()->FaceIsThicknessFace(under) &&
           BXUtils().TopolGetGeometryClass(under) == EntityClass::Plane &&
           !sheetMetal_.faceCornerLabels.contains(under) && !GetContourFlangeStructure(under);
  });
}

void ConfigureManagerBase::AddWrapCutBendPartners(const std::map<int, std::vector<int>>& partners) {
  for (const auto& [face, others] : partners) {
    std::vector<int>& known = sheetMetal_.wrapCutBendPartners[face];
    // Added to what is already known for the face. Repeats are kept, so adding the same partners
    // twice lists them twice.
    known.insert(known.end(), others.begin(), others.end());
  }
}

bool ConfigureManagerBase::DoesCPFConnectorHaveWrapCut(int feature) const {
  const int connector = interaction_->Model()->DetermineConnectorForCPF(feature);
  std::vector<WrapCut*> wrapCuts;
  // A connector of 0 means none and ends the question. The wrap cuts themselves are not used, only
  // whether there are some.
  return connector && interaction_->ConnectorIsInWrapCut(connector, wrapCuts);
}

}  // namespace VOVERAD019
