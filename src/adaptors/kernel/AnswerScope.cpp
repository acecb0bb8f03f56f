/*
 * Compares the kernel's count of unanswered questions with the one from when the outermost scope
 * opened. Inner scopes just raise depth and keep that first count. A count that fails at either
 * end means not all answered.
 */
#include "adaptors/kernel/AnswerScope.h"

#include "kernel/bx.h"
#include "kernel/bx_answers.h"

namespace VOVERAD019 {
namespace {

constexpr int kUnknown = -1;

int depth = 0;
int unansweredBefore = 0;

int CountUnanswered() {
  int count = 0;
  return BX_SESSION_ask_unanswered(&count) == BX::Error::Ok ? count : kUnknown;
}

}  // namespace

bool AnswerScope::hasMissed_ = false;

AnswerScope::AnswerScope() {
  if (depth++ > 0) return;
  unansweredBefore = CountUnanswered();
  hasMissed_ = false;
}

AnswerScope::~AnswerScope() { --depth; }

bool AnswerScope::AreAllAnswered() const {
  const int unanswered = CountUnanswered();
  return !hasMissed_ && unanswered != kUnknown && unanswered == unansweredBefore;
}

}  // namespace VOVERAD019
