#pragma once

#include <vector>

#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/holes/HoleFeatureDataUnit.h"

namespace VOVERAD019 {

class Interaction;

// A segment as the kernel and the toolkit describe it. The first and the last of a hole have no faces of their own:
// they say what the hole is like where it begins and ends.
struct HoleSegment {
  QOR::HoleSignatureComponentType type = QOR::HoleSignatureComponentTypeStraight;
  double depth = 0;
  double value = 0;           // a radius or an angle
  std::vector<int> entities;  // its faces, or a group of them; at an open end, the face in which it opens
};

// Makes the signature of a hole, and what else its segments tell. False, and no change, when they make no hole.
bool BuildSignatureComponents(const std::vector<HoleSegment>& segments, HoleFeatureDataUnit& hole);

// Reads a hole of the toolkit. Its faces stand in its segments alone. False when there is no such hole.
bool GetHoleFeatureDataFromToolkit(Interaction* interaction, int feature, HoleFeatureDataUnit& hole);

// A hole as the toolkit takes it.
struct ToolkitHole {
  explicit ToolkitHole(const HoleFeatureDataUnit& hole);  // which has segments

  KYMHoleRecord record;
  std::vector<int> faces;
  std::vector<int> segmentOfFace;
};

}  // namespace VOVERAD019
