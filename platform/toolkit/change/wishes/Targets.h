// What the records of a face change ask of each face.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "kernel/geometry/Surface.h"
#include "kernel/model/Call.h"
#include "kernel/net.h"
#include "toolkit/kym_records.h"

namespace toolkit {

struct Target {
  kernel::SurfacePtr surface;               // null: the face has shrunk to nothing
  bool forward = true;                      // the face's normal is the surface's
  std::optional<kernel::Transform> motion;  // that took the old surface there
};

// The planes of new faces get to run as these look: so one can become one face with another, and angles to both go on.
void AlignNewPlanes(kernel::Net& net);

// What is asked of each face.
using Wishes = std::map<int, const KYM_FACE_change_s*>;

// What a wish says besides, in the record that goes with its token.
template <class Options>
Options OptionsOf(const KYM_FACE_change_s& wish) {
  return kernel::Chosen(static_cast<const Options*>(wish.options));
}

// Of any live face, whether it changes or not. Refuses one without a surface.
Target AsItIs(int face);

// Those that a patch names: of a body, or of one of its shells.
std::vector<int> FacesOfSheet(int sheet);

// By face. Faces that only take part stand there as they are; blends follow their unders and have no target yet.
std::map<int, Target> MakeTargets(const Wishes& wishes);

}  // namespace toolkit
