// Any call on a model with one of everything: a refused one and a question change nothing, what another has done can be
// undone, done again, saved and read.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "AnyInput.h"
#include "LinearDrag.h"
#include "ModelText.h"
#include "OneOfEach.h"
#include "Processes.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/Journal.h"
#include "host/slots/Body.h"
#include "host/slots/Callback.h"
#include "host/slots/CutPaste.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Selection.h"
#include "modelling/FeatureHosts.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// Entries that only read or check say so in their names.
bool IsQuestion(std::string_view name) {
  if (name.starts_with("Create") || name.find("Set") != name.npos || name.find("OrCreate") != name.npos) return false;
  for (const std::string_view word : {"Query", "Get", "Is", "Has", "Ask", "Evaluate", "Compare", "List"}) {
    const std::size_t at = name.find(word), end = at + word.size();
    if (at != name.npos && (end == name.size() || std::isupper(name[end]))) return true;
  }
  return false;
}

// These keep what they got, or a file doesn't.
bool IsExempt(std::string_view name) {
  constexpr std::string_view exempt[] = {
      "TrackingSetTrackChanges",                 // how calls are recorded is no part of the model
      "TrackingSetMergeCallbackData",            //
      "TrackingSetReportUpdateData",             //
      "CreateMakeFeatureOptions",                // those for plain features are read as those for rigid ones
      "DeleteProfileEdgesOptionsSetHealAction",  // takes any number, and a file only names
      "SetTagsOfEntitiesToExcludeFromFind",      // takes what is no entity of a model
  };
  return std::ranges::find(exempt, name) != std::end(exempt);
}

using SomeEntries = std::vector<const AnyEntry*>;

struct AnyCalls : testing::Test, OneOfEach {
  AnyCalls() {
    Array<int> objects;
    part.Call(slot::GetAllTaggedEntities, &objects);
    tags.assign(objects.begin(), objects.end());
    for (const int body : bodies) {
      tags.push_back(body);
      const VOVERAD019::QORBody shape = VOVERAD019::QORBody::FromTag(body);
      for (const auto& entities :
           {shape.GetFaces(kNewestVersion), shape.GetEdges(kNewestVersion), shape.GetVertices(kNewestVersion)}) {
        for (std::size_t i = 0; i < entities.size(); i += 5) tags.push_back(entities[i]);
      }
      Know(body);
    }
    tags.insert(tags.end(), {bent.level_, bent.upright_, bent.joint_});
    onlyKnownEnumerators = true;
    start = part.Call(slot::CreateMark);
    whole = Look();
  }

  // As the interaction does with each body that it is asked about.
  void Know(int body) { part.Call(slot::BodyIsPasteTool, body, 0); }

  static SomeEntries EntriesThat(const std::function<bool(std::string_view name)>& are) {
    SomeEntries entries;
    for (const AnyEntry& entry : AnyEntries()) {
      if (are(entry.name) && !EndsTheInteraction(entry)) entries.push_back(&entry);
    }
    return entries;
  }

  std::string Look() { return DescribeModel(part, bodies); }

  ResultType Call(const AnyEntry& entry) {
    return entry.Call(host.Record().words.data(), *InterfaceManager::FindInterface(part.Tag()));
  }
  // Whether the call has changed something.
  bool Try(const AnyEntry& entry) {
    const std::string name(entry.name);
    const ResultType result = Call(entry);
    part.Call(slot::OperationClear);
    const std::string after = Look();
    if (after == whole) return false;
    const bool keepsMore = name == "MakeBodyBare";  // what it did before the body that it refused
    if (result && !keepsMore) ExpectSameText(whole, after, name + " refused with " + std::to_string(result));
    const std::string file = TestFilePath("AnyCallTest.xml");
    part.Call(slot::DebugSaveToFile, file.c_str());
    const int end = part.Call(slot::CreateMark);
    part.Call(slot::RollToMark, start);
    ExpectSameText(whole, Look(), name + " undone");
    part.Call(slot::RollToMark, end);
    const InteractionHandle read = host.Adopt(part.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str()));
    std::filesystem::remove(file);
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, read.Tag(), InteractionCompareType{0}, &differences))
        << name << " done again and saved before, read " << read.Tag() << " " << differences;
    part.Call(slot::RollToMark, start);
    return true;
  }

  std::string whole;
  int start = 0;
};

// Keeps a pocket as a feature of its own. What an edit asks it makes it ask in turn.
struct AskingHost {
  static inline std::function<void()> ask;
  static inline int asked = 0;

  static void Ask() {
    ++asked;
    if (ask) ask();
  }
  static bool Accept(int, int, RelationType, int, int, int, int, int, int) {
    if (asked == 0) Ask();
    return true;
  }
  static FeatureProcedureCallbackStatus Remove(int a, int feature, int body, int b, int c, int d) {
    Ask();
    const auto status = PocketHost::Remove(a, feature, body, b, c, d);
    Ask();
    return status;
  }
  static FeatureProcedureCallbackStatus Recreate(int, int, int, int, int) {
    Ask();
    return {};
  }
};

// Moves the boss over the pocket, and asks after each step.
std::string Drag(AnyCalls& calls, int body, const std::vector<int>& boss) {
  InteractionHandle& part = calls.part;
  AskingHost::asked = 0;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);  // which wires need
  part.Call(slot::SetComplexProceduralFeatureCallbacks, AskingHost::Remove, AskingHost::Recreate, nullptr, nullptr);
  part.Call(slot::SetFindAcceptRelationCallback, AskingHost::Accept);
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
  part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane, 1);
  for (const int face : boss) part.Call(slot::AddSelectedReference, face);
  EXPECT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
  for (const double way : {30, 25}) {
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {way, 0, 0})) << part.Result();
    AskingHost::Ask();
  }
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  EXPECT_LT(4, AskingHost::asked);
  return calls.Look() + Dump(body, DumpWith::Labels);
}

}  // namespace

TEST_F(AnyCalls, LeaveTheModelWhole) {
  const SomeEntries entries = EntriesThat([](std::string_view name) { return !IsQuestion(name) && !IsExempt(name); });
  InProcesses<const AnyEntry*>(entries, [&](const SomeEntries& share) {
    for (const AnyEntry* const entry : share) {
      dice.seed(1);
      for (int i = 0; i < 2 && !Try(*entry); ++i) {
      }
    }
  });
}

TEST_F(AnyCalls, ThatAskChangeNothing) {
  const int body = MakePlate({.pockets = {{70, 30, 20, 20, 10}}, .bosses = {{30, 30, 20, 20, 10}}});
  MakeFeature(body, KYM::FeatureType::Complex, {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}},
              {{5, 5, 20}});
  std::vector<int> boss;
  for (const Vec3& place : {Vec3{30, 30, 30}, {20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}}) {
    tags.push_back(FaceAt(body, place));
    boss.push_back(Refer(tags.back()));
  }
  Know(body);
  start = part.Call(slot::CreateMark);
  whole = Look();
  const std::string dragged = Drag(*this, body, boss);
  part.Call(slot::RollToMark, start);
  ExpectSameText(whole, Look(), "the drag undone");
  InProcesses<const AnyEntry*>(EntriesThat(IsQuestion), [&](const SomeEntries& share) {
    AskingHost::ask = [&] {
      for (const AnyEntry* const entry : share) {
        for (int i = 0; i < 3; ++i) Call(*entry);
      }
    };
    dice.seed(1);
    AskingHost::ask();
    ExpectSameText(whole, Look(), "asked");
    ExpectSameText(dragged, Drag(*this, body, boss), "asked in a drag");
  });
}
