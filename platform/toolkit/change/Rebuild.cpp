#include "toolkit/change/Rebuild.h"

#include "toolkit/change/Placement.h"
#include "toolkit/kym_tokens.h"

namespace toolkit {

using namespace kernel;

// A surface that comes to lie where it was stays, so that nothing counts as changed.
void Rebuild::SetSurface(int face, const SurfacePtr& surface, bool forward) {
  Net::Face& target = net_.faces[face];
  const Facing facing = Coincident(*surface, *target.surface);
  const bool isSame = facing != Facing::No && (facing == Facing::Same) == (forward == target.forward);
  if (!isSame) target.surface = surface, target.forward = forward;
}

int Rebuild::Run() {
  blends_.Roll();
  Placement placement(before_, net_, motions_);
  if (placement.Run()) return KYM::Error::Ok;
  return placement.lostEdges.empty() ? KYM::Error::Clash : KYM::Error::CannotRebuild;
}

}  // namespace toolkit
