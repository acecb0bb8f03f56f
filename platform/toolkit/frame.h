// The frame of every KYM_ function, as model/Call.h is that of the kernel's: refusals become codes of KYM::Error, and a
// change that fails leaves no trace in any body.
#pragma once

#include <string>

#include "kernel/model/Call.h"
#include "toolkit/kym_tokens.h"

namespace toolkit {

using kernel::Require;

[[noreturn]] inline void Refuse(int code) { throw kernel::Refusal{code}; }

// What a refusal of the kernel's own functions is to our callers.
int CodeOf(int kernelCode);

// The debug report, a line for each call while it is on.
bool IsReporting();
void ReportCall(const char* function, const std::string& arguments, int code);
template <class T>
std::string TextOf(const T& argument) {
  if constexpr (std::is_arithmetic_v<T>) {
    return std::to_string(argument);
  } else {
    return argument;
  }
}

template <class Frame, class... Arguments>
int Call(const char* function, const Frame& frame, const Arguments&... arguments) {
  const int code = CodeOf(frame());
  if (IsReporting()) ReportCall(function, ((TextOf(arguments) + " ") + ... + ""), code);
  return code;
}

void ForgetRefusal();  // why the last change failed

// For functions that read, and for those that write. Arguments after the body stand in the debug report.
template <class Body, class... Arguments>
int AskCall(const char* function, const Body& body, const Arguments&... arguments) {
  return Call(
      function, [&] { return kernel::Ask(function, body); }, arguments...);
}
template <class Body, class... Arguments>
int ChangeCall(const char* function, const Body& body, const Arguments&... arguments) {
  const auto change = [&] {
    if (kernel::ChangeScope::IsOpen()) return kernel::Change(function, body);
    ForgetRefusal();
    const int code = kernel::Change(function, body);
    if (!code) ForgetRefusal();  // of a way that was tried before
    return code;
  };
  return Call(function, change, arguments...);
}

}  // namespace toolkit
