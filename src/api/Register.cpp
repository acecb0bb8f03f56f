// The registration record: every entry with its slot.

#include <type_traits>

#include "api/Entries.h"
#include "api/HostCall.h"
#include "host/Result.h"

namespace VOVERAD019::Implementation {
namespace {

void Fail(ResultType& result) { result = ResultTypeFailed; }
void Fail(const auto&) {}

// What the host calls. No exception leaves an entry: it becomes a failure, and the neutral answer.
template <auto* entry>
struct Guarded;
template <class Answer, class... Parameters, Answer (*entry)(Parameters...)>
struct Guarded<entry> {
  static Answer Call(Parameters... parameters) {
    try {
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
      (Fail(parameters), ...);
      return Answer();
    }
  }
};

void RegisterEntries(void** words) {
#define ENTRY(Name) slot::Name.Put(words, &Guarded<Name>::Call);
#include "api/Entries.inc"
#undef ENTRY
}

}  // namespace
}  // namespace VOVERAD019::Implementation

// Writes addresses and does nothing else, so that a host may call it again.
extern "C" void RegisterImplementation(void** words) {
  if (words) VOVERAD019::Implementation::RegisterEntries(words);
}
