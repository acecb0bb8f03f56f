#pragma once

#include <map>
#include <vector>

#include "configure/SheetMetalRecords.h"

namespace VOVERAD019 {

class Interaction;

// Faces that close the plates of flanges and corners where bends have been taken out of the model.
struct HealFaces {
  // Of each plate, with the bend's position in a flange.
  std::map<int, std::vector<std::pair<int, FlangePosition>>> ofFlangePlates;
  // Of each corner, with their plates first.
  SheetMetalRecords::ByObject<std::vector<std::pair<int, int>>> ofCorners;
};

// The map has the faces that each bend has left.
HealFaces FindHealFaces(Interaction& interaction, const std::map<int, std::vector<int>>& facesOfBends,
                        const SheetMetalRecords& records);

}  // namespace VOVERAD019
