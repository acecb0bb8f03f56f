// Slots: two round ends and two sides, which keep to each other.

#include <algorithm>
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "sheetmetal/Slotdog.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// One whose faces move as one needs nothing more.
void ConnectedSheetMetal::AddConnectedSlotdogData(const RefDefPair& pair) {
  std::vector<Slotdog> slots;
  // Anything but a face ends here, as does a face for which the search reports no slot. The face
  // test comes first, so the search is asked about faces only.
  if (!kernel_.EntityIsFace(pair.entity) || !interaction_.FaceFindSlotdogs(pair.entity, slots)) return;
  const EntityCollections& rigid = manager_.GetExpansion().GetRigidCollections();
  for (const Slotdog& slot : slots) {
    // Several faces lead to the same slot, so the index recorded by ProcessSlotdog keeps the next
    // face from handing it over again.
    if (processedSlots_.contains(slot.GetIndex())) continue;
    std::vector<int> faces;
    slot.GetAllFaces(faces);
    // The faces may share a collection without an instance or, if the pair has one, under that
    // instance; either is enough. A rigid slot is not recorded as processed, so it is tested again
    // when another of its faces comes by.
    const bool areRigid = rigid.AreEntitiesInSameEntityCollection(faces, nullptr) ||
                          (pair.instance && rigid.AreEntitiesInSameEntityCollection(faces, pair.instance));
    if (!areRigid) ProcessSlotdog(slot);
  }
}

// The index is recorded only once the solver has taken the slot. A slot that it refuses gets no
// graph entry and no rules, and another face may try it again.
void ConnectedSheetMetal::ProcessSlotdog(const Slotdog& slot) {
  if (!manager_.AddFoundDataToSolver(
          {.type = ConfigureFoundDataType::Slotdog, .slotdog = std::make_shared<const Slotdog>(slot)}))
    return;
  processedSlots_.insert(slot.GetIndex());
  manager_.GetBehaviourGraph().AddSlotdog(slot);
  GenerateSlotdogRules(slot);
}

// First the ends keep their shape, the smaller one before the other, then their places.
void ConnectedSheetMetal::GenerateSlotdogRules(const Slotdog& slot) {
  if (slot.AreSidesParallel()) GenerateSlotdogParallelRule(slot);
  std::vector<int> ends = slot.GetAxialEndFaces();
  // Identifiers give the ends a fixed order, whatever order the slot lists them in. The rules for
  // places and the pairs of the distance rule follow it.
  std::ranges::sort(ends, {}, [this](int end) { return kernel_.EntityGetIdentifier(end); });

  std::vector<ConfigureRule> shapes;
  // The first end decides for all of them, so there must be at least one.
  if (kernel_.EntityGetGeometryClass(ends.front()) == EntityClass::Cylinder) {
    const auto radiusOf = [this](int end) {
      GeometryDefinition shape;
      kernel_.EntityGetGeometryDefinition(end, shape);
      return shape.radius;
    };
    std::vector<int> bySize = ends;
    // The sort is stable, so ends of equal size stay in identifier order. Radii 5 and 3 put the
    // end with 3 first; 4 and 4 leave the lower identifier in front.
    std::ranges::stable_sort(bySize, {}, radiusOf);
    for (const int end : bySize) shapes.push_back({QOR::RuleTypeKeepRadius, {{end, nullptr}}});
  } else {
    // The type is the outer loop: two ends give both half angles first, then both rules against
    // sliding.
    for (const QOR::RuleType type : {QOR::RuleTypeKeepHalfAngle, QOR::RuleTypeDoNotSlide}) {
      for (const int end : ends) shapes.push_back({type, {{end, nullptr}}});
    }
  }
  std::vector<ConfigureRule> places;
  Pairs both;
  for (const int end : ends) {
    both.push_back({end, nullptr});
    places.push_back({QOR::RuleTypeDoNotMove, {{end, nullptr}}});
    places.back().isExternallyVisible = false;
  }
  places.push_back({QOR::RuleTypeKeepDistance, both});
  // The places are those of the axes, not of the faces, so each pair is switched to its axis
  // before the rules are added.
  for (ConfigureRule& rule : places) {
    for (auto& [pair, subtype] : rule.refDefPairs) subtype = GeometrySubtype::Axis;
  }

  const auto define = [this](ConfigureRuleCluster::ClusterBehaviourClass behaviour, std::vector<ConfigureRule>& rules) {
    // The test itself adds each rule to the manager, and those it already had are dropped. The
    // cluster thus holds new rules only, and none is defined when nothing new is left.
    std::erase_if(rules, [this](const ConfigureRule& rule) { return !manager_.AddNewRule(rule).isNew; });
    if (!rules.empty()) manager_.DefineRuleCluster({behaviour, rules});
  };
  define(ConfigureRuleCluster::SlotdogRadius, shapes);
  define(ConfigureRuleCluster::SlotdogGeneral, places);
}

void ConnectedSheetMetal::GenerateSlotdogParallelRule(const Slotdog& slot) {
  ConfigureRule rule(QOR::RuleTypeDoNotRotate, {{}});
  // The rule names no face and finds its slot through the solver's record, so ProcessSlotdog must
  // have given the slot to the solver before this is asked.
  rule.slotdog = manager_.GetSolver()->GetSolverSlotdog(slot);
  rule.internalRuleType = RuleData::SlotdogKeepConnectorsParallel;
  rule.isExternallyVisible = false;
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::KeepSlotdogParallel, {rule}, {.tag = slot.GetIndex()}});
}

}  // namespace VOVERAD019
