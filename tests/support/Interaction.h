#pragma once

#include <optional>

#include "host/Enums.h"
#include "host/Interface.h"
#include "interaction/Interaction.h"
#include "support/Kernel.h"

// An interaction for one test, known to the host and destroyed with the test; in a kernel session of its own unless one
// is given. All inline: the library of test builders knows the platform alone.
class LiveInteraction {
 public:
  LiveInteraction() : session_(std::in_place), interaction_(Make()) {}
  explicit LiveInteraction(const KernelSession&) : interaction_(Make()) {}
  ~LiveInteraction() {
    const int tag = interaction_->GetTag();
    interaction_->Destroy();
    QOR::InterfaceManager::Remove(tag);
  }
  LiveInteraction(const LiveInteraction&) = delete;
  LiveInteraction& operator=(const LiveInteraction&) = delete;

  VOVERAD019::Interaction* get() const { return interaction_; }
  VOVERAD019::Interaction* operator->() const { return interaction_; }
  operator VOVERAD019::Interaction*() const { return interaction_; }

 private:
  static VOVERAD019::Interaction* Make() {
    auto* const interaction = new VOVERAD019::Interaction(QOR::kNewestVersion);
    QOR::InterfaceManager::Add(interaction->GetTag(), QOR::kNewestVersion);
    return interaction;
  }

  std::optional<KernelSession> session_;
  VOVERAD019::Interaction* const interaction_;
};
