#pragma once

#include <optional>

#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "support/Kernel.h"

// An interaction for one test, destroyed with it; in a kernel session of its own unless one is given. All inline: the
// library of test builders knows the platform alone.
class LiveInteraction {
 public:
  LiveInteraction() : session_(std::in_place), interaction_(new VOVERAD019::Interaction(QOR::kNewestVersion)) {}
  explicit LiveInteraction(const KernelSession&) : interaction_(new VOVERAD019::Interaction(QOR::kNewestVersion)) {}
  ~LiveInteraction() { interaction_->Destroy(); }
  LiveInteraction(const LiveInteraction&) = delete;
  LiveInteraction& operator=(const LiveInteraction&) = delete;

  VOVERAD019::Interaction* get() const { return interaction_; }
  VOVERAD019::Interaction* operator->() const { return interaction_; }
  operator VOVERAD019::Interaction*() const { return interaction_; }

 private:
  std::optional<KernelSession> session_;
  VOVERAD019::Interaction* const interaction_;
};
