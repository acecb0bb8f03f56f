// The registration record: every entry with its slot.

#include <type_traits>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostCall.h"
#include "host/Result.h"
#include "update/TrackingManager.h"

namespace VOVERAD019::Implementation {
namespace {

void Write(ResultType code, ResultType& result) { result = code; }
void Write(ResultType, const auto&) {}

// What the host calls from a callback belongs to the call at work, and to its edit.
bool IsEditStagedByHost(const EntryHandle& handle) {
  const Interaction* const interaction = TagManager::FindInteractionFromTag(handle.interactionTag);
  return interaction && BaseOf(interaction)->IsOperationSet() &&
         !BaseOf(interaction)->GetTrackingManager()->IsCallAtWork();
}

// What the host calls. No exception leaves an entry: it becomes a failure, and the neutral answer.
template <auto* entry, bool isEdit>
struct Guarded;
template <class Answer, class... Parameters, Answer (*entry)(Parameters...), bool isEdit>
struct Guarded<entry, isEdit> {
  static Answer Call(Parameters... parameters) {
    try {
      if constexpr (isEdit) {
        if (IsRefused(parameters...)) return Answer();
      }
      HostCall call;
      if constexpr (std::is_void_v<Answer>) {
        entry(static_cast<Parameters&&>(parameters)...);
        call.End();
      } else {
        const Answer answer = entry(static_cast<Parameters&&>(parameters)...);
        call.End();
        return answer;
      }
    } catch (...) {
      (Write(ResultTypeFailed, parameters), ...);
      return Answer();
    }
  }

 private:
  static bool IsRefused(const EntryHandle& handle, auto&... others) {
    if (!IsEditStagedByHost(handle)) return false;
    const EntryScope frame(handle);
    (Write(ResultTypeOperationStaged, others), ...);
    return true;
  }
};

void RegisterEntries(void** words) {
#define ENTRY(Name) slot::Name.Put(words, &Guarded<Name, false>::Call);
#define EDIT(Name) slot::Name.Put(words, &Guarded<Name, true>::Call);
#include "api/Entries.inc"
#undef EDIT
#undef ENTRY
}

}  // namespace
}  // namespace VOVERAD019::Implementation

// Writes addresses and does nothing else, so that a host may call it again.
extern "C" void RegisterImplementation(void** words) {
  if (words) VOVERAD019::Implementation::RegisterEntries(words);
}
