/*
 * Takes one body through a configure, from the selected faces to what was found for them. Select
 * puts the faces and a linear drag into the interaction, and Configure then runs a new manager
 * that fills the connections here. Found, HasPassed and manager() read from that manager, so
 * MakeManager or Configure has to come before them.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <set>
#include <vector>

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "support/Interaction.h"
#include "update/UpdateManager.h"

// A body of which some faces are dragged, and what the first algorithm has found for that.
class Configured {
 public:
  using Tags = std::vector<int>;
  using Type = VOVERAD019::ConfigureFoundDataType;

  explicit Configured(int (*make)()) : body(make()) {}

  void Select(const Tags& faces, VOVERAD019::Instance* instance = nullptr) {
    for (const int face : faces)
      interaction->TestAddSelectedReference(VOVERAD019::Reference::Create(interaction, face, instance));
    interaction->GetOperationsManager()->CreateDragLinearOperation({50, 30, 0}, {0, 0, 1}, {50, 30, 20});
  }

  // The manager, with what it has found, stays until the next one.
  bool Configure() {
    MakeManager();
    return manager_->Configure();
  }
  void MakeManager() {
    // The old manager goes first, as it was given the address of the connections that are emptied
    // next.
    manager_.reset();
    connections = {};
    interaction->EnsureUpdateManager();
    VOVERAD019::UpdateManager* const update = interaction->GetUpdateManager();
    update->CreateSolver();
    manager_ = std::make_unique<VOVERAD019::ConfigureManager>(interaction, update, interaction->GetOperationsManager(),
                                                              &connections);
  }

  VOVERAD019::ConfigureManager& manager() { return *manager_; }

  std::vector<VOVERAD019::ConfigureFoundData> Found(Type type) {
    std::vector<VOVERAD019::ConfigureFoundData> found;
    std::ranges::copy_if(manager_->GetFoundData().GetRecords(), std::back_inserter(found),
                         [type](const VOVERAD019::ConfigureFoundData& data) { return data.type == type; });
    return found;
  }
  bool HasPassed(int entity) {
    std::set<int> entities;
    manager_->CollectConfiguredEntities(entities);
    return entities.contains(entity);
  }

  // Members are made in this order, so the interaction is there when make builds the body. The
  // manager, declared last, is destroyed before the connections it points to.
  const LiveInteraction interaction;
  const int body;
  VOVERAD019::ConfigureConnectionArray connections;

 private:
  std::unique_ptr<VOVERAD019::ConfigureManager> manager_;
};
