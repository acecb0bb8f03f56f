#include "AnyInput.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "host/ApiDebugInformation.h"
#include "host/Callbacks.h"
#include "host/EnumNames.h"
#include "host/Features.h"
#include "host/Journal.h"
#include "host/Operations.h"
#include "host/slots/All.h"

using namespace QOR;

namespace {

template <class T>
T Any();

template <class T>
struct Maker {
  static T Make() {
    if constexpr (requires { NamesOf<T>::enumerators; }) {
      const auto& known = TableOf<T>().Rows();
      if (onlyKnownEnumerators) return T(known[Below(int(known.size()))].value);
    }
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
    constexpr double values[] = {
        0, 1, -1, 0.5, 1e-9, 10, 20, 1e6, 3.14159, -40, std::numeric_limits<double>::quiet_NaN(), HUGE_VAL};
    return onlyNumber.value_or(values[Below(std::size(values))]);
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
[[gnu::noinline]] T Any() {
  return Maker<T>::Make();
}

template <class T>
[[gnu::noinline]] T& Keep(KeptArguments& arguments) {
  struct KeptValue : Kept {
    T value = Any<T>();
  };
  auto* const kept = new KeptValue;
  arguments.values.emplace_back(kept);
  return kept->value;
}

// Positions and matrices are rows of doubles, everything else is one object. The host may leave out any.
template <class T>
constexpr bool isRow = std::is_same_v<std::remove_const_t<std::remove_extent_t<T>>, double>;
template <class T>
constexpr bool isPlace = isRow<T>&& std::is_const_v<std::remove_extent_t<T>>;

template <class T>
T* MakePointer(KeptArguments& arguments) {
  if constexpr (isRow<T>) {
    auto& row = Keep<std::array<double, 16>>(arguments);
    if (!std::is_array_v<T>) std::ranges::generate(row, Any<double>);
    const bool isMissing = isPlace<T> && onlyMissingPlace ? arguments.places++ == onlyMissingPlace : !Below(4);
    return isMissing ? nullptr : reinterpret_cast<T*>(row.data());
  } else {
    return Below(4) ? &Keep<std::remove_const_t<T>>(arguments) : nullptr;
  }
}

template <class Parameter>
Parameter Make(Interface& part, KeptArguments& arguments) {
  using Value = std::remove_cvref_t<Parameter>;
  using Pointed = std::remove_pointer_t<Parameter>;
  if constexpr (std::is_same_v<Value, EntryHandle> || std::is_same_v<Value, Interface>) {
    return part;
  } else if constexpr (std::is_same_v<Parameter, ResultType&>) {
    arguments.result = &Keep<ResultType>(arguments);
    return *arguments.result = ResultTypeSuccess;
  } else if constexpr (std::is_same_v<Parameter, const char*>) {
    constexpr const char* texts[] = {"text", "", nullptr};
    return texts[Below(std::size(texts))];
  } else if constexpr (std::is_same_v<Parameter, char*>) {
    return Keep<std::array<char, 64>>(arguments).data();
  } else if constexpr (std::is_pointer_v<Parameter> && std::is_object_v<Pointed>) {
    return MakePointer<Pointed>(arguments);
  } else if constexpr (std::is_reference_v<Parameter>) {
    return Keep<Value>(arguments);
  } else {
    return Any<Value>();
  }
}

// One function for each signature, and small: there are hundreds.
template <class Answer, class... Parameters>
void CallWithAnything(void* entry, Interface& part, KeptArguments& arguments) {
  static_cast<void>(reinterpret_cast<Answer (*)(Parameters...)>(entry)(Make<Parameters>(part, arguments)...));
}

template <SlotTable table, class Answer, class... Parameters>
constexpr AnyEntry MakeEntry(const char* name, const Slot<table, Answer(Parameters...)>& slot) {
  return {name, table, slot.index, &CallWithAnything<Answer, Parameters...>,
          (0 + ... + (std::is_pointer_v<Parameters> && isPlace<std::remove_pointer_t<Parameters>>))};
}

constexpr AnyEntry kEntries[] = {
#define ENTRY(Name) MakeEntry(#Name, slot::Name),
#include "api/Entries.inc"
};

}  // namespace

ResultType AnyEntry::Call(void** words, Interface& part) const {
  KeptArguments arguments;
  const APISupport::Call level;
  call(WordAt(table, index, words), part, arguments);
  return arguments.result ? *arguments.result : ResultTypeSuccess;
}

std::span<const AnyEntry> AnyEntries() { return kEntries; }
