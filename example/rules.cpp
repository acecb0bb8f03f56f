// Drags faces that others could follow, turn about or give way to, and asks which rules have decided it.

#include <cstdio>
#include <string>

#include "Bodies.h"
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

using namespace QOR;

namespace {

// The second way to configure tries rules one after the other, and can say which of them held.
struct Edit {
  Edit() { part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2); }

  int At(int body, const Point& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }

  // Kept apart from Drag, so that an edit can be aborted and dragged again with the same selection
  // and direction.
  void Stage(int face, const Point& along) {
    part.Call(slot::AddSelectedReference, face);
    const double start[] = {0, 0, 0}, direction[] = {along.x, along.y, along.z};
    part.Call(slot::OperationSetDragLinear, start, direction, start);
  }

  // Starts from the origin, so way is also the place where the step ends. The operation is left
  // open after the update: the callers can still look at it, and abort it.
  void Drag(const Point& way) {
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

  // Declared before part, which is created from it; members are made in this order and destroyed
  // in the reverse one.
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

// 80 x 20 x 20, with round ends.
int MakeBelt(Edit& edit) {
  // The box goes from x = 0 to 60. The rods stand on the middles of its short sides with radius
  // 10, half its width, so the long sides run into them tangentially.
  const int belt = MakeBox({30, 0, 10}, 60, 20, 20);
  for (const double x : {0, 60}) Paste(edit.part, belt, MakeRod({x, 0, 0}, 10, 20), PasteTypeAdd);
  return belt;
}

void PullABelt() {
  Edit edit;
  edit.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  GeometricFindData found;
  edit.part.Call(slot::GetGeometricFindData, found);
  // level refers into found, so this changes the data that is set again below. Levels that are not
  // supported stay as they are.
  for (GeometricFindLevel& level : found.levels[GeometricFindRelationshipTypeTangentAtEdge]) {
    if (level != GeometricFindLevelNotSupported) level = GeometricFindLevelAll;
  }
  edit.part.Call(slot::SetGeometricFindData, found);
  const int belt = MakeBelt(edit);
  const int end = edit.At(belt, {70, 0, 10}), farEnd = edit.At(belt, {-10, 0, 10});
  const auto pull = [&](const char* what) {
    edit.Drag({0, 10, 0});
    std::printf("%s\n  the ends stand at y = %g and %g, rules of the far one: %s\n", what,
                GetCylinder(edit, end).basis.location.coord[1], GetCylinder(edit, farEnd).basis.location.coord[1],
                edit.GetRulesOf(farEnd).c_str());
  };
  edit.Stage(end, {0, 1, 0});
  pull("one end of a belt by 10: its sides turn about the other");

  Array<int> rules;
  // The rules are collected before the abort, while the first pull is still there. The abort puts
  // the belt back but leaves the staging, so pull can run again without another Stage.
  edit.part.Call(slot::ReferenceGetRules, farEnd, rules);
  edit.part.Call(slot::OperationAbort);
  for (const int rule : rules) edit.part.Call(slot::RuleSetState, rule, RuleStateRelax);
  pull("the same without that rule: the other end follows");
}

// The side at y = 30 is tangent to the boss at y = 40 with radius 10. Moved to 35, it leaves two
// plain ways out: the boss goes to y = 45, or stays and shrinks to radius 5. The rules are created
// in the order given, and that decides between them; a locked radius leaves the first way.
void PushABoss(bool isRadiusLocked, const std::vector<RuleType>& rules) {
  Edit edit;
  const int plate = MakeBlock();
  Paste(edit.part, plate, MakeRod({70, 40, 19}, 10, 11), PasteTypeAdd);
  Paste(edit.part, plate, MakeBox({20, 20, 25}, 20, 20, 10), PasteTypeAdd);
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
  // The same two rules in both orders: the first one given should win, so the boss moves here and
  // shrinks in the next call.
  PushABoss(false, {RuleTypeKeepRadius, RuleTypeMinimiseTranslation});
  PushABoss(false, {RuleTypeMinimiseTranslation, RuleTypeKeepRadius});
}
