// Brings the boundaries of a net in line with new surfaces of its faces.
#pragma once

#include <optional>
#include <vector>

#include "toolkit/change/Blends.h"

namespace toolkit {

class Rebuild {
 public:
  explicit Rebuild(kernel::Net& net) : net_(net), before_(net), motions_(net.faces.size()) {}

  void SetSurface(int face, const kernel::SurfacePtr& surface, bool forward);
  // Took the old surface to the new one: edges between faces that move alike just move.
  void SetMotion(int face, const kernel::Transform& motion) { motions_[face] = motion; }

  // The face is a blend and follows those beneath.
  void SetBlend(int face, const KYM_FACE_change_blend_o_s& wish) { blends_.Add(face, wish); }

  // A code of KYM::Error; the net is good for nothing when it fails.
  int Run();

 private:
  kernel::Net& net_;
  const kernel::Net before_;
  std::vector<std::optional<kernel::Transform>> motions_;
  Blends blends_{before_, net_, motions_};
};

}  // namespace toolkit
