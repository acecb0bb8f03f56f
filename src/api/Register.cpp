// The registration record: every entry with its slot.

#include <type_traits>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostCall.h"
#include "diagnostics/InfoCollector.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/base/OptionsObject.h"
#include "relations/FindQuestion.h"
#include "update/UpdateManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019::Implementation {
namespace {

void Write(ResultType code, ResultType& result) { result = code; }
void Write(ResultType, const auto&) {}
bool IsRefusal(const ResultType& result) { return result != ResultTypeSuccess; }
bool IsRefusal(const auto&) { return false; }

// What a call changes, which decides when an edit refuses it: see Entries.inc.
enum class Changes { Any, New, Bodies, Objects, FirstObject, NotesOnIt };

int FirstOf(int object, const auto&...) { return object; }
int FirstOf(const auto&...) { return 0; }

// What the host calls from a callback belongs to the call at work, and to its edit. Only a find has no use for changes.
ResultType GetRefusal(Changes changes, const EntryHandle& handle, int object) {
  Interaction* const interaction = HostCall::FindInteraction(handle.interactionTag);
  if (!interaction) return ResultTypeSuccess;
  TaggedEntity* const changed = interaction->GetTagManager()->FindTaggedEntityFromTag(object);
  const auto* const options = dynamic_cast<OptionsObjectBase*>(changed);
  if (options && EntryScope::IsGiven(*options)) return ResultTypeNotAllowed;
  if (const FindQuestion* const question = FindQuestion::GetOpen(*interaction)) {  // but the host may do what it needs
    const bool isOwn = options || changes == Changes::NotesOnIt || (changed && question->IsMadeMeanwhile(*changed));
    return isOwn ? ResultTypeSuccess : ResultTypeNotAllowed;
  }
  if (!interaction->IsOperationSet() || interaction->GetTrackingManager()->IsCallAtWork()) return ResultTypeSuccess;
  if (changes == Changes::Bodies) return ResultTypeOperationStaged;
  if (!interaction->OperationStarted()) return ResultTypeSuccess;
  if (changes == Changes::Objects) return ResultTypeOperationStaged;
  const bool isOld = changed && !interaction->GetUpdateManager()->IsMadeSinceStart(changed);
  return isOld ? ResultTypeOperationStaged : ResultTypeSuccess;
}

// Places, directions and placements come as rows of numbers.
bool IsMissing(const double* place) { return !place; }
bool IsMissing(const double (*placement)[4]) { return !placement; }
bool IsMissing(const auto&) { return false; }

// Most rules need no direction.
template <class... Parameters>
constexpr bool needsPlaces = !(std::is_same_v<Parameters, RuleType> || ...);

// What the host calls. No exception leaves an entry: it becomes a failure, and the neutral answer.
template <auto* entry, Changes changes>
struct Guarded;
template <class Answer, class... Parameters, Answer (*entry)(Parameters...), Changes changes>
struct Guarded<entry, changes> {
  static constexpr bool isQuestion = changes == Changes::Any, changesOld = !isQuestion && changes != Changes::New;
  static constexpr bool namesObject = changes == Changes::FirstObject || changes == Changes::NotesOnIt;

  static Answer Call(Parameters... parameters) {
    try {
      if (IsRefused(parameters...)) return Answer();
      HostCall call(changes == Changes::Bodies, changesOld);
      if constexpr (std::is_void_v<Answer>) {
        entry(static_cast<Parameters&&>(parameters)...);
        call.End(!isQuestion && (IsRefusal(parameters) || ...));
      } else {
        const Answer answer = entry(static_cast<Parameters&&>(parameters)...);
        call.End(!isQuestion && (IsRefusal(parameters) || ...));
        return answer;
      }
    } catch (...) {
      (Write(ResultTypeFailed, parameters), ...);
      return Answer();
    }
  }

 private:
  static bool IsRefused(EntryHandle& handle, auto&... others) {
    ResultType refusal =
        changesOld ? GetRefusal(changes, handle, namesObject ? FirstOf(others...) : 0) : ResultTypeSuccess;
    const bool isIncomplete = needsPlaces<Parameters...> && (IsMissing(others) || ...);
    if (!refusal && isIncomplete) refusal = ResultTypeNotFound;
    if (!refusal) return false;
    const EntryScope frame(handle);
    if (frame && !isQuestion) frame->GetInfoCollector().SetRefusal({});
    (Write(refusal, others), ...);
    return true;
  }
  static bool IsRefused(Interface& handle, auto&... others) requires(!isQuestion) {
    return IsRefused(static_cast<EntryHandle&>(handle), others...);
  }
  static bool IsRefused(auto&...) { return false; }  // questions say themselves what is missing
};

void RegisterEntries(void** words) {
#define ENTRY(Name) slot::Name.Put(words, &Guarded<Name, Changes::Any>::Call);
#define MAKE(Name) slot::Name.Put(words, &Guarded<Name, Changes::New>::Call);
#define EDIT(Name) slot::Name.Put(words, &Guarded<Name, Changes::Bodies>::Call);
#define OBJECT(Name) slot::Name.Put(words, &Guarded<Name, Changes::Objects>::Call);
#define CHANGE(Name) slot::Name.Put(words, &Guarded<Name, Changes::FirstObject>::Call);
#define NOTE(Name) slot::Name.Put(words, &Guarded<Name, Changes::NotesOnIt>::Call);
#include "api/Entries.inc"
}

}  // namespace
}  // namespace VOVERAD019::Implementation

// Writes addresses and does nothing else, so that a host may call it again.
extern "C" void RegisterImplementation(void** words) {
  if (words) VOVERAD019::Implementation::RegisterEntries(words);
}
