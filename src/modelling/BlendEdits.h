#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class BlendDataUnit;
class ChamferDataUnit;
class EditChamfersOptions;
class Interaction;
class LaminarEdgeControlDataUnitArray;

// Edits of blends, chamfers and sheet edges that the host asks for without staging an operation.

// Makes the faces on which blends should rest and that are missing, and gives them to the blends.
QOR::ResultType MakeBlendUnders(Interaction* interaction, std::vector<BlendDataUnit>& blends);
// Makes blend faces anew, as the records say. What depends on them follows.
QOR::ResultType ChangeBlends(Interaction* interaction, const std::vector<BlendDataUnit>& blends);
// Makes chamfers anew, as the records say.
QOR::ResultType EditChamferChains(Interaction* interaction, const std::vector<std::vector<ChamferDataUnit>>& chains,
                                  const EditChamfersOptions& options);
// Brings laminar edges to the distance at which they are to follow.
QOR::ResultType ApplyLaminarEdgeControls(Interaction* interaction, const LaminarEdgeControlDataUnitArray& controls);

}  // namespace VOVERAD019
