#pragma once

#include <optional>

#include "interaction/Interaction.h"
#include "support/Kernel.h"

// An interaction for one test, destroyed with it; in a kernel session of its own unless one is given.
class LiveInteraction {
 public:
  LiveInteraction();
  explicit LiveInteraction(const KernelSession&);
  ~LiveInteraction() { interaction_->Destroy(); }
  LiveInteraction(const LiveInteraction&) = delete;
  LiveInteraction& operator=(const LiveInteraction&) = delete;

  VOVERAD019::Interaction* get() const { return interaction_; }
  VOVERAD019::Interaction* operator->() const { return interaction_; }
  operator VOVERAD019::Interaction*() const { return interaction_; }

 private:
  std::optional<KernelSession> session_;
  VOVERAD019::Interaction* interaction_;
};
