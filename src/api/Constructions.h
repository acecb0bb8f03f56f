#pragma once

namespace VOVERAD019 {

class ConfigureManagerBase;
class Interaction;

// The configure that asks the host to construct features, and is waiting for it. Null outside of that, and for hosts
// that do not know of it.
ConfigureManagerBase* GetConstructingConfigure(const Interaction& interaction);
// The columns of a flange take over the bends of its first one.
bool CanCreateBendConstruction(Interaction& interaction, int connector);

}  // namespace VOVERAD019
