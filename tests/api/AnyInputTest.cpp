#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "AnyInput.h"
#include "Hosted.h"
#include "Processes.h"
#include "adaptors/BentPlate.h"
#include "host/slots/Body.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "support/Files.h"

// Whatever a host hands in, an entry refuses it or does its work: entries are called with tags of every kind where they
// expect another, with empty and missing arrays, odd numbers and unknown enumerators.

using namespace QOR;

namespace {

// Faces, plates, their joint and the bend as a feature.
struct SheetMetalTags : BentPlate {
  SheetMetalTags() {
    FeatureMultipleBodyParameters parameters({VOVERAD019::QORBody::FromTag(body_)}, kVersion, 0, false, true);
    tags.insert(tags.end(), {body_, levelInner_, levelOuter_, uprightInner_, innerBend_, outerBend_, end_, level_,
                             upright_, joint_, MakeBendFeature(parameters)});
  }
};

// In a process of its own. Answers how that ended: 0 when all calls came back.
template <class Calls>
int RunApart(const TestFolder& folder, const std::string& log, const Calls& calls) {
  std::fflush(nullptr);
  const pid_t child = fork();
  if (child == 0) {
    std::filesystem::current_path(folder.GetPath());
    static_cast<void>(!std::freopen(log.c_str(), "w", stderr));
    static_cast<void>(!std::freopen("/dev/null", "w", stdout));
    LimitProcessorTime(60);
    calls();
    _exit(0);
  }
  int status = 0;
  waitpid(child, &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

std::string ReadText(const std::string& path) {
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

TEST(Entries, TakeWhateverTheHostHandsIn) {
  Hosted hosted;
  const SheetMetalTags sheet;
  const int placed = MakeBlock();
  for (const int body : {MakeBlock(), placed}) {
    tags.push_back(body);
    for (const Vec3& place : {Vec3{50, 30, 20}, Vec3{0, 30, 10}}) tags.push_back(FaceAt(body, place));
    tags.push_back(EdgeAt(body, {50, 0, 0}));
    tags.push_back(VertexAt(body, {0, 0, 0}));
  }
  const int instance = hosted.part.Call(slot::CreateInstance, placed, Double4x4());
  for (const int entity : std::vector(tags)) tags.push_back(hosted.part.Call(slot::CreateReference, entity, 0));
  tags.insert(tags.end(), {hosted.part.Tag(), instance, hosted.part.Call(slot::CreateCoordinateSystem, placed),
                           hosted.part.Call(slot::CreateCutOptions), hosted.part.Call(slot::CreateMark)});

  void** const words = hosted.host.Record().words.data();
  Interface& part = *InterfaceManager::FindInterface(hosted.part.Tag());
  const TestFolder folder("any_input");
  const std::string log = folder.File("log.txt");
  // What the calls come to is seen from outside.
  auto* const called = static_cast<const AnyEntry**>(
      mmap(nullptr, sizeof(AnyEntry*), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  const auto call = [&](const AnyEntry& entry) {
    *called = &entry;
    entry.Call(words, part);
  };

  const auto run = [&](const char* calls, const auto& makeCalls) {
    EXPECT_EQ(RunApart(folder, log, makeCalls), 0) << calls << ": " << (*called)->name << "\n" << ReadText(log);
  };
  run("each in turn", [&] {
    for (const AnyEntry& entry : AnyEntries()) {
      for (int i = 0; i < 100 && !EndsTheInteraction(entry); ++i) call(entry);
    }
  });

  // All mixed, on what the earlier ones have left.
  std::vector<const AnyEntry*> lasting;
  for (const AnyEntry& entry : AnyEntries()) {
    if (!EndsTheInteraction(entry)) lasting.push_back(&entry);
  }
  for (int seed = 1; seed <= 10; ++seed) {
    run("mixed", [&] {
      dice.seed(seed);
      for (int i = 0; i < 2000; ++i) call(*lasting[Below(int(lasting.size()))]);
    });
  }
  munmap(called, sizeof(AnyEntry*));
}

TEST(Entries, RefuseWhenAPlaceIsMissing) {
  Hosted hosted;
  tags = {0, hosted.part.Call(slot::CreateReference, MakeBlock(), 0)};
  int asked = 0;
  for (const AnyEntry& entry : AnyEntries()) {
    if (entry.name.find("Rule") != entry.name.npos) continue;  // most need no direction
    for (int place = 0; place < entry.places; ++place, ++asked) {
      onlyMissingPlace = place;
      const ResultType result =
          entry.Call(hosted.host.Record().words.data(), *InterfaceManager::FindInterface(hosted.part.Tag()));
      EXPECT_NE(ResultTypeSuccess, result) << entry.name << ", place " << place;
    }
  }
  onlyMissingPlace.reset();
  EXPECT_LT(20, asked);
}
