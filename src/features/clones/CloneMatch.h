#pragma once

#include "features/clones/CloneMaps.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

// One way in which a part of the model is a copy of the sample.
struct CloneMatch {
  FaceMap faces;
  EdgeMap edges;
  Xform transform;  // onto the sample
};

}  // namespace VOVERAD019
