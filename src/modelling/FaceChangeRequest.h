#pragma once

#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitResults.h"

namespace VOVERAD019 {

class CutAndPaster;
class MappingData;
struct FeatureBodyId;
struct KernelReport;

// What Model::FaceChange is to do: each face with the index of its change.
struct FaceChangeRequest {
  std::vector<int> faces;
  std::vector<int> changeOf;
  std::vector<KYM_FACE_change_s> changes;
  std::set<QORBody> bodies;  // of the faces
  const KYM_FACE_change_o_s* options = nullptr;

  // What else the caller wants done or told; each may be left out.
  std::vector<MappingData*> mappings;              // they follow their entities
  std::vector<FeatureBodyId>* features = nullptr;  // procedural features; those that are in the way are added
  bool* isTopologyChanged = nullptr;               // becomes true when faces came or went
  KernelReport* report = nullptr;
  CutAndPaster* cutAndPaster = nullptr;  // takes rigid lumps out of the change
};

}  // namespace VOVERAD019
