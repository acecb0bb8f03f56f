#pragma once

#include <array>
#include <memory>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

#include "host/Interface.h"
#include "host/Registration.h"

namespace VOVERAD019 {
class Library;
}

namespace QOR {

// Calls the unit's entries for one interaction and keeps the result of the last. The interaction ends with it.
class InteractionHandle {
 public:
  // Without an interaction, for entries that need none.
  explicit InteractionHandle(RegistrationRecord& record) : record_(&record) {}
  ~InteractionHandle();
  // Leaves the other one without an interaction.
  InteractionHandle(InteractionHandle&& other) noexcept : record_(other.record_) { *this = std::move(other); }
  InteractionHandle& operator=(InteractionHandle&& other) noexcept;

  // The arguments are those of the slot without the first, which names the interaction, and without the result.
  template <SlotTable table, class Answer, class... Parameters, class... Arguments>
  Answer Call(Slot<table, Answer(Parameters...)> slot, Arguments&&... arguments);

  // 0 when there is no interaction.
  int Tag() const { return interface_ ? interface_->GetTag() : 0; }
  ResultType Result() const { return result_; }

  // What the next calls change is put on record.
  void TrackNextCalls(bool track) { Handle().trackCall = track; }
  // Needed while that record is read: other calls clear it.
  void KeepTrackingData(bool keep) { Handle().keepTrackingData = keep; }

 private:
  friend class Host;
  Interface& Handle() { return interface_ ? *interface_ : NoInterface(); }
  static Interface& NoInterface();

  RegistrationRecord* record_ = nullptr;
  Interface* interface_ = nullptr;  // the manager's
  ResultType result_ = ResultTypeSuccess;
};

// Plays the application: loads the unit, registers it and calls its entries. A second one in the process finds the
// same unit. It outlives its interactions.
class Host {
 public:
  // Throws the loader's reason when the unit cannot be loaded.
  explicit Host(const std::string& unitPath = UnitPath());
  ~Host();
  Host(const Host&) = delete;
  Host& operator=(const Host&) = delete;

  RegistrationRecord& Record() { return record_; }
  // How many entries the unit has registered: in the main table, A, B and C.
  std::array<int, 4> EntryCounts() const;

  // When refused, the handle has no interaction and its result says why.
  InteractionHandle CreateInteraction(Version version = kNewestVersion);
  // For an interaction that was read from a file or snapshot. The same when there is none, and NotAllowed when it has a
  // handle already.
  InteractionHandle Adopt(int tag, Version version = kNewestVersion);

 private:
  // Beside this library or the program, else where the system looks for libraries.
  static std::string UnitPath();

  std::unique_ptr<VOVERAD019::Library> unit_;
  RegistrationRecord record_;
};

template <SlotTable table, class Answer, class... Parameters, class... Arguments>
Answer InteractionHandle::Call(Slot<table, Answer(Parameters...)> slot, Arguments&&... arguments) {
  const auto entry = slot.Get(record_->words.data());
  if (!entry) throw std::logic_error("slot " + std::to_string(slot.index) + " is not registered");

  constexpr bool takesResult = (std::is_same_v<Parameters, ResultType&> || ...);
  constexpr bool takesHandle =
      (std::is_same_v<Parameters, EntryHandle&> || ...) || (std::is_same_v<Parameters, Interface&> || ...);
  static_assert(sizeof...(Arguments) + takesHandle + takesResult == sizeof...(Parameters),
                "give the arguments of the slot, without its first and the result");
  const APISupport::Call level;
  struct OwnResult {  // callbacks may call by the same handle meanwhile
    ~OwnResult() { kept = result; }
    ResultType& kept;
    ResultType result = ResultTypeSuccess;
  } own{result_};
  const auto callWithResult = [&](auto&&... all) -> Answer {
    if constexpr (takesResult) {
      return entry(std::forward<decltype(all)>(all)..., own.result);
    } else {
      return entry(std::forward<decltype(all)>(all)...);
    }
  };
  if constexpr (takesHandle) {
    return callWithResult(Handle(), std::forward<Arguments>(arguments)...);
  } else {
    return callWithResult(std::forward<Arguments>(arguments)...);
  }
}

}  // namespace QOR
