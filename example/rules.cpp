// Drags faces that others could follow, turn about or give way to, and asks which rules have decided it.

#include <cstdio>
#include <string>

#include "adaptors/RoundedProfile.h"
#include "host/Array.h"
#include "host/EnumNames.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace QOR;

namespace {

// The second way to configure tries rules one after the other, and can say which of them held.
struct Edit {
  Edit() { part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2); }

  int At(int body, const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }

  void Stage(int face, const Vec3& along) {
    part.Call(slot::AddSelectedReference, face);
    const double start[] = {0, 0, 0}, direction[] = {along.x, along.y, along.z};
    part.Call(slot::OperationSetDragLinear, start, direction, start);
  }

  void Drag(const Vec3& way) {
    const double along[] = {way.x, way.y, way.z};
    part.Call(slot::OperationConfigure);
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, along);
    part.Call(slot::OperationUpdate);
  }

  std::string GetRulesOf(int reference) {
    Array<int> rules;
    part.Call(slot::ReferenceGetRules, reference, rules);
    std::string text;
    for (const int rule : rules) {
      const bool isApplied = part.Call(slot::RuleIsAppliedInLastConfigure, rule);
      text += std::string(text.empty() ? "" : ", ") + RuleTypeToString(part.Call(slot::RuleGetType, rule)) +
              (isApplied ? "" : " (not kept)");
    }
    return text;
  }

  Host host;
  InteractionHandle part = host.CreateInteraction();
};

// Where a round face has its axis, and how wide it is.
BX_CYL_sf_s GetCylinder(Edit& edit, int reference) {
  int surface = 0;
  BX_CYL_sf_s cylinder;
  BX_FACE_ask_surf(edit.part.Call(slot::ReferenceGetEntity, reference), &surface);
  BX_CYL_ask(surface, &cylinder);
  return cylinder;
}

void PullABelt() {
  Edit edit;
  edit.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  GeometricFindData found;
  edit.part.Call(slot::GetGeometricFindData, found);
  for (GeometricFindLevel& level : found.levels[GeometricFindRelationshipTypeTangentAtEdge]) {
    if (level != GeometricFindLevelNotSupported) level = GeometricFindLevelAll;
  }
  edit.part.Call(slot::SetGeometricFindData, found);
  const int belt = MakeRoundedProfile({{0, -10}, {60, -10, 1, 60, 0}, {60, 10}, {0, 10, 1, 0, 0}}, 20);
  const int end = edit.At(belt, {70, 10, 0}), farEnd = edit.At(belt, {-10, 10, 0});
  const auto pull = [&](const char* what) {
    edit.Drag({0, 0, 10});
    std::printf("%s\n  the ends stand at z = %g and %g, rules of the far one: %s\n", what,
                GetCylinder(edit, end).basis.location.coord[2], GetCylinder(edit, farEnd).basis.location.coord[2],
                edit.GetRulesOf(farEnd).c_str());
  };
  edit.Stage(end, {0, 0, 1});
  pull("one end of a belt by 10: its sides turn about the other");

  Array<int> rules;
  edit.part.Call(slot::ReferenceGetRules, farEnd, rules);
  edit.part.Call(slot::OperationAbort);
  for (const int rule : rules) edit.part.Call(slot::RuleSetState, rule, RuleStateRelax);
  pull("the same without that rule: the other end follows");
}

void PushABoss(bool isRadiusLocked, const std::vector<RuleType>& rules) {
  Edit edit;
  const int plate = MakePlate({.roundBosses = {{70, 40, 10, 10}}, .bosses = {{20, 20, 20, 20, 10}}});
  const int side = edit.At(plate, {20, 30, 25}), wall = edit.At(plate, {80, 40, 25});
  edit.part.Call(slot::CreateRelation, RelationTypeTangent, Array<int>{side, wall});
  edit.part.Call(slot::SetLockCylinderRadius, isRadiusLocked);
  for (const RuleType rule : rules) edit.part.Call(slot::CreateRule, rule, wall, nullptr);
  edit.Stage(side, {0, 1, 0});
  edit.Drag({0, 5, 0});
  const BX_CYL_sf_s boss = GetCylinder(edit, wall);
  std::printf("  it stands at y = %g with radius %g: %s\n", boss.basis.location.coord[1], boss.radius,
              edit.GetRulesOf(wall).c_str());
}

}  // namespace

int main() {
  PullABelt();
  std::printf("a side that touches a round boss, at y = 40 with radius 10, by 5:\n");
  PushABoss(true, {});
  PushABoss(false, {RuleTypeKeepRadius, RuleTypeMinimiseTranslation});
  PushABoss(false, {RuleTypeMinimiseTranslation, RuleTypeKeepRadius});
}
