#pragma once

#include "adaptors/CallJournal.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "toolkit/kym.h"

// The frame of a toolkit call, for the sources of KYMUtils: options with the version set, the journal, the result.
namespace VOVERAD019 {

// The options of one call, as the caller's interface version wants them. Passes as the address of the record.
template <class Options = KYM_options_s>
class OptionsFor {
 public:
  explicit OptionsFor(QOR::Version version, const Options& options = {}) : options_(options) {
    options_.toolkitVersion = KYMUtils::GetKYMVersion(version);
  }
  operator const Options*() const { return &options_; }

 private:
  Options options_;
};

// A call that stands in the host's journal, under its name; a frequent one only when the journal is to be verbose.
#define KYM_NAMED(function) #function, function
template <class Function, class... Arguments>
int Journalled(const char* name, Function* function, const Arguments&... arguments) {
  const JournalledCall journal(name, false);
  return function(arguments...);
}
template <class Function, class... Arguments>
int JournalledWhenVerbose(const char* name, Function* function, const Arguments&... arguments) {
  if (!QOR::StaticData::IsVerbodyKYMJournalling()) return function(arguments...);
  return Journalled(name, function, arguments...);
}

inline void SetResult(QOR::ResultType* result, QOR::ResultType value) {
  if (result) *result = value;
}

// A failure is written into the result; a success leaves what the caller has there.
inline bool Succeeded(int error, QOR::ResultType* result) {
  if (error) SetResult(result, QOR::ResultTypeFailed);
  return error == 0;
}

// Always writes the result. Without what the call needs, it is not made.
template <class Call>
bool Try(bool isGiven, QOR::ResultType* result, const Call& call) {
  QOR::ResultType outcome = QOR::ResultTypeNotFound;
  if (isGiven) outcome = call() ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess;
  SetResult(result, outcome);
  return outcome == QOR::ResultTypeSuccess;
}

// One value of an item or a face, neutral when it cannot be had.
template <class Value>
Value AskValue(int (*question)(int, const KYM_options_s*, Value*), QOR::Version version, KernelTag item,
               QOR::ResultType* result, Value neutral = {}) {
  Value value = neutral;
  const bool isKnown = Try(item != 0, result, [&] { return question(item, OptionsFor(version), &value); });
  return isKnown ? value : neutral;
}

}  // namespace VOVERAD019
