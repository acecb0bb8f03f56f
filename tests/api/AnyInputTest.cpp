#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <random>
#include <span>

#include "Hosted.h"
#include "adaptors/BentPlate.h"
#include "host/ApiDebugInformation.h"
#include "host/Callbacks.h"
#include "host/Features.h"
#include "host/Journal.h"
#include "host/Operations.h"
#include "host/slots/All.h"

// Whatever a host hands in, an entry refuses it or does its work: entries are called with tags of every kind where they
// expect another, with empty and missing arrays, odd numbers and unknown enumerators.

using namespace QOR;

namespace {

std::mt19937 dice;
int Below(int limit) { return static_cast<int>(dice() % limit); }
std::vector<int> tags;

template <class T>
T Any();

template <class T>
struct Maker {
  static T Make() {
    if constexpr (std::is_enum_v<T>) {
      return T(Below(8) ? Below(6) : Below(200) - 50);
    } else {
      return T();
    }
  }
};
template <>
struct Maker<bool> {
  static bool Make() { return Below(2); }
};
template <>
struct Maker<double> {
  static double Make() {
    constexpr double values[] = {0, 1, -1, 0.5, 1e-9, 10, 20, 1e6, 3.14159, -40};
    return values[Below(std::size(values))];
  }
};
template <>
struct Maker<int> {  // mostly a tag
  static int Make() { return Below(3) ? tags[Below(int(tags.size()))] : Below(8) ? Below(8) - 1 : int(dice()); }
};
template <class T>
struct Maker<Array<T>> {
  static Array<T> Make() {
    Array<T> array;
    for (int count = Below(4); count > 0; --count) array.Add(Any<T>());
    return array;
  }
};
template <class T>
struct Maker<std::optional<T>> {
  static std::optional<T> Make() { return Below(2) ? std::optional(Any<T>()) : std::nullopt; }
};

// Records that are plain lists of fields.
#define RECORD(Type, ...)                                                                                        \
  template <>                                                                                                    \
  struct Maker<Type> {                                                                                           \
    static Type Make() {                                                                                         \
      Type record;                                                                                               \
      const auto fill = [](auto&... fields) { ((fields = Any<std::remove_cvref_t<decltype(fields)>>()), ...); }; \
      [&](Type& r) { fill(__VA_ARGS__); }(record);                                                               \
      return record;                                                                                             \
    }                                                                                                            \
  };
RECORD(Position, r.x, r.y, r.z)
RECORD(Direction, r.x, r.y, r.z)
RECORD(TagIndexPair, r.tag, r.index)
RECORD(PointData, r.position)
RECORD(LineData, r.position, r.direction)
RECORD(PlaneData, r.position, r.normal)
RECORD(CircleData, r.centre, r.axis, r.xAxis, r.radius)
RECORD(EllipseData, r.centre, r.axis, r.xAxis, r.majorRadius, r.minorRadius)
RECORD(ConicData, r.start, r.control, r.end, r.rho)
RECORD(ControlPointData, r.position, r.firstDerivativeDirection)
RECORD(InterpolationPointData, r.position, r.firstDerivativeMagnitude)
RECORD(SplineCurveData, r.degree, r.isPeriodic, r.controlPointData, r.interpolationPointData, r.knotVector, r.weights)
RECORD(BlendData, r.blendFace, r.blendUnders)
RECORD(BlendCapData, r.blendTag, r.cappingEntityTag)
RECORD(ChamferData, r.chamferFace, r.unders)
RECORD(LaminarEdgeControlData, r.edge, r.entities)
#undef RECORD

template <class T>
T Any() {
  return Maker<T>::Make();
}

// Keeps an argument while the entry reads it, or writes it.
struct Kept {
  virtual ~Kept() = default;
};
using KeptArguments = std::vector<std::unique_ptr<Kept>>;

template <class Parameter>
struct Argument : Kept {
  std::remove_cvref_t<Parameter> value = Any<std::remove_cvref_t<Parameter>>();
  Parameter Get() { return static_cast<Parameter>(value); }
};
template <class T>
requires(std::is_object_v<T> && !std::is_same_v<std::remove_const_t<T>, char>) struct Argument<T*> : Kept {
  // Positions and matrices are rows of doubles, everything else is one object. The host may leave out all but rows that
  // an entry reads.
  static constexpr bool isRow = std::is_same_v<std::remove_const_t<std::remove_extent_t<T>>, double>;
  static constexpr bool isNeeded = isRow && std::is_const_v<std::remove_extent_t<T>>;
  std::remove_const_t<T> values[isRow ? 16 : 1] = {};
  T* Get() {
    if constexpr (!std::is_array_v<T>) {
      for (auto& value : values) value = Any<std::remove_const_t<T>>();
    }
    return isNeeded || Below(4) ? values : nullptr;
  }
};
template <>
struct Argument<const char*> : Kept {
  const char* Get() {
    constexpr const char* texts[] = {"text", "", nullptr};
    return texts[Below(std::size(texts))];
  }
};
template <>
struct Argument<char*> : Kept {
  char buffer[64] = {};
  char* Get() { return buffer; }
};
template <>
struct Argument<ResultType&> : Kept {
  ResultType result = ResultTypeSuccess;
  ResultType& Get() { return result; }
};

template <class Parameter>
Parameter Make(Interface& part, KeptArguments& arguments) {
  if constexpr (std::is_same_v<Parameter, EntryHandle&> || std::is_same_v<Parameter, Interface&>) {
    return part;
  } else {
    auto* const argument = new Argument<Parameter>;
    arguments.emplace_back(argument);
    return argument->Get();
  }
}

// One function for each signature, and small: there are hundreds.
template <class Answer, class... Parameters>
void CallWithAnything(void* entry, Interface& part, KeptArguments& arguments) {
  static_cast<void>(reinterpret_cast<Answer (*)(Parameters...)>(entry)(Make<Parameters>(part, arguments)...));
}

// Faces, plates, their joint and the bend as a feature.
struct SheetMetalTags : BentPlate {
  SheetMetalTags() {
    FeatureMultipleBodyParameters parameters({VOVERAD019::QORBody::FromTag(body_)}, kVersion, 0, false, true);
    tags.insert(tags.end(), {body_, levelInner_, levelOuter_, uprightInner_, innerBend_, outerBend_, end_, level_,
                             upright_, joint_, MakeBendFeature(parameters)});
  }
};

struct Entry {
  template <SlotTable table, class Answer, class... Parameters>
  constexpr Entry(const char* name, const Slot<table, Answer(Parameters...)>& slot)
      : name(name), table(table), index(slot.index), call(&CallWithAnything<Answer, Parameters...>) {}

  void Call(void** words, Interface& part) const {
    KeptArguments arguments;
    const APISupport::Call level;
    call(WordAt(table, index, words), part, arguments);
  }

  std::string_view name;
  SlotTable table;
  int index;
  void (*call)(void* entry, Interface& part, KeptArguments& arguments);
};
constexpr Entry kEntries[] = {
#define ENTRY(Name) {#Name, slot::Name},
#include "api/Entries.inc"
#undef ENTRY
};
bool EndsTheInteraction(const Entry& entry) {
  return entry.name.starts_with("DestroyInteraction") || entry.name.starts_with("ClearInteraction");
}

// In a process of its own. Answers how that ended: 0, or 70 when something is not written yet.
template <class Calls>
int RunApart(const std::string& log, const Calls& calls) {
  std::fflush(nullptr);
  const pid_t child = fork();
  if (child == 0) {
    std::filesystem::current_path(testing::TempDir());
    static_cast<void>(!std::freopen(log.c_str(), "w", stderr));
    static_cast<void>(!std::freopen("/dev/null", "w", stdout));
    alarm(60);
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
  const std::string log = testing::TempDir() + "any_input.txt";
  // What the calls come to is seen from outside.
  auto* const called = static_cast<const Entry**>(
      mmap(nullptr, sizeof(Entry*), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  const auto call = [&](const Entry& entry) {
    *called = &entry;
    entry.Call(words, part);
  };

  // Each in turn, until one is not written yet; then on with the next.
  std::vector<const Entry*> written;
  for (const Entry* next = std::begin(kEntries); next != std::end(kEntries); next = *called + 1) {
    const int end = RunApart(log, [&] {
      for (const Entry& entry : std::span(next, std::end(kEntries))) {
        for (int i = 0; i < 100 && !EndsTheInteraction(entry); ++i) call(entry);
      }
    });
    for (; next != *called; ++next) written.push_back(next);
    ASSERT_TRUE(end == 0 || end == 70) << (*called)->name << "\n" << ReadText(log);
  }
  std::erase_if(written, [](const Entry* entry) { return EndsTheInteraction(*entry); });

  // All mixed, on what the earlier ones have left.
  for (int seed = 1; seed <= 10; ++seed) {
    const int end = RunApart(log, [&] {
      dice.seed(seed);
      for (int i = 0; i < 2000; ++i) call(*written[Below(int(written.size()))]);
    });
    EXPECT_TRUE(end == 0 || end == 70) << "seed " << seed << ": " << (*called)->name << "\n" << ReadText(log);
  }
  munmap(called, sizeof(Entry*));
}
