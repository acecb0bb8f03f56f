#pragma once

#include <map>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class FaceChanger;
class Interaction;

// What the host has said of the tool body that gives a rigid feature its shape.
struct RPFReintegrateData {
  std::map<int, int> targetLabelToolShell;  // which shell of the tool a label of the feature goes to
  std::map<int, int> targetToToolLabel;
  int mappingData = 0;  // tag of the pairs of faces, the feature's and the tool's; 0 for none
};

// Faces of the model and what they are patched with: a sheet for all, or a shell of one body for each.
struct PatchFacesData {
  Interaction* interaction = nullptr;
  std::vector<int> faces;
  bool stageDependentFinishes = false;  // blends and chamfers that hang on the faces are made anew
  bool groupFaces = false;              // the faces stay together
  int mappingData = 0;                  // follows the faces of the sheet to its copies
  int sheetBody = 0;
  std::vector<int> sourceShells;
};

// Changes the model now. Answers 36 when the toolkit cannot.
QOR::ResultType PatchFaces(const PatchFacesData& data);
// Prepares a change that runs later. The map, which may be null, names the sheet's face for faces of the model and
// afterwards that of the copy which is used.
QOR::ResultType SetupPatchFacesForReintegration(const PatchFacesData& data, FaceChanger& changer,
                                                std::map<int, int>* sheetFaces);

// Leads each of the faces by the first map, then through the middle one, to what the second says, and enters that in
// `composed`. With an empty middle map nothing is entered, unless the faces may go without it.
void ComposeFaceMaps(const std::vector<int>& faces, const std::map<int, int>& first, const std::map<int, int>& second,
                     const std::map<int, int>& middle, std::map<int, int>& composed, bool useWithoutMiddleMap);

}  // namespace VOVERAD019
