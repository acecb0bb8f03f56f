/*
 * Creates the interaction on the heap, opening a kernel session first unless one is given.
 */
#include "support/Interaction.h"

#include "host/Enums.h"

LiveInteraction::LiveInteraction() {
  session_.emplace();
  interaction_ = new VOVERAD019::Interaction(QOR::kNewestVersion);
}

LiveInteraction::LiveInteraction(const KernelSession&)
    : interaction_(new VOVERAD019::Interaction(QOR::kNewestVersion)) {}
