// What a host reads of the edits that a model does not take.

#include <gtest/gtest.h>

#include "api/HostedEdit.h"
#include "diagnostics/DomDocument.h"
#include "host/ApiDebugInformation.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Debug.h"
#include "host/slots/Operation.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

struct Told {
  std::string by, reason, entities;
};

// Of the last call that was measured; nothing when the model has taken it.
Told AskRefusal(InteractionHandle& part) {
  ApiDebugInformation information;
  part.Call(slot::DebugFillApiDebugInformation, information);
  const auto root = VOVERAD019::DomParseString(information.GetDiagnosticsXML().c_str(), "QORDiagnostics");
  for (int i = 0; i < root.ChildCount(); ++i) {
    const VOVERAD019::DomElement& child = root.GetChild(i);
    if (child.IsNamed("Refusal")) {
      return {*child.GetAttribute("by"), *child.GetAttribute("reason"), *child.GetAttribute("entities")};
    }
  }
  return {};
}

// The top of a block that has another size told.
TEST(RefusedEdits, SayWhoRefusesThemAndWhy) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int bottom = FaceAt(edit.body, {50, 30, 0}), front = FaceAt(edit.body, {50, 0, 10});
  edit.Select(edit.top);
  edit.StageLinear();
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  const auto drag = [&part](double height) {
    const double end[] = {50, 30, height};
    part.Call(slot::OperationStepDragLinear, end);
    return part.Call(slot::OperationUpdate);
  };
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, drag(-5));
  EXPECT_EQ("face change", AskRefusal(part).by);
  EXPECT_NE(std::string::npos, AskRefusal(part).entities.find(std::to_string(bottom)));
  EXPECT_EQ(UpdateStatusModelChanged, drag(25));
  EXPECT_EQ("", AskRefusal(part).reason);
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);

  // Between the top and the bottom, which does not move. The second algorithm refuses that at once.
  const Array<int> ends{part.Call(slot::CreateReference, edit.top, 0), part.Call(slot::CreateReference, bottom, 0)};
  part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{ends[1]});
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.StageLinear();
    if (part.Call(slot::OperationConfigure)) {
      part.Call(slot::OperationStart);
      EXPECT_EQ(UpdateStatusNotSolved, drag(30));
    }
    const Told told = AskRefusal(part);
    part.Call(slot::OperationAbort);
    part.Call(slot::OperationClear);
    EXPECT_EQ("solver", told.by);
    for (const char* relation : {"RelationTypeDistance", "RelationTypeFixed"})
      EXPECT_NE(std::string::npos, told.reason.find(relation)) << algorithm << ": " << told.reason;
    EXPECT_EQ(std::string::npos, told.entities.find(std::to_string(front)));
  }
}

}  // namespace
