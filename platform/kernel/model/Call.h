// The frame of every function of the kernel and the toolkit: refusals become codes, a failed change leaves no trace.
#pragma once

#include <cstddef>
#include <new>
#include <span>
#include <type_traits>
#include <vector>

#include "kernel/bx_records.h"
#include "kernel/model/Memory.h"
#include "kernel/model/Model.h"

namespace kernel {

// For tests and debug reports, who want to know of calls. Costs a count and a branch while nobody does.
struct CallWatch {
  struct Failure {
    const char* function;  // null: any
    int callsLeft;
    int code;
  };
  int watchers = 0;
  int calls = 0;
  std::vector<Failure> planted;
  void (*tell)(const char* function, int code) = nullptr;  // when a call has ended

  int Enter(const char* function);  // the code with which this call is to fail, 0: none
};
extern CallWatch callWatch;
extern int unansweredCalls;  // so far: they have failed for reasons of their own, not for what they were asked

// A callback of an attribute definition. Runs once the outermost change is complete, and may only read.
struct LabelEvent {
  BX_ATTRIB_callback_t callback = nullptr;
  int owner = 0, attribute = 0, definition = 0, other = 0;
};
void TellLater(const LabelEvent& event);

// One change of the model. Undone when it goes out of scope before it is kept. Changes nest: the inner one may fail
// and be undone alone; the outermost one hands everything to the marks.
class ChangeScope {
 public:
  ChangeScope();
  ~ChangeScope();
  ChangeScope(const ChangeScope&) = delete;
  ChangeScope& operator=(const ChangeScope&) = delete;
  void Keep();
  static bool IsOpen() { return depth_ > 0; }

 private:
  std::size_t savepoint_;
  std::size_t events_;
  bool isKept_ = false;
  static int depth_;
};

template <class Body>
int Ask(const char* function, Body&& body) {
  ++callWatch.calls;
  int code = callWatch.watchers ? callWatch.Enter(function) : BX::Error::Ok;
  bool isAnswered = code == BX::Error::Ok;
  if (isAnswered) {
    try {
      body();
    } catch (const Refusal& refusal) {
      code = refusal.code;
    } catch (const std::bad_alloc&) {
      code = BX::Error::NoMemory;
      isAnswered = false;
    }
  }
  if (!isAnswered) ++unansweredCalls;
  if (callWatch.watchers && callWatch.tell) callWatch.tell(function, code);
  return code;
}

template <class Body>
int Change(const char* function, Body&& body) {
  return Ask(function, [&] {
    ChangeScope change;
    body();
    change.Keep();
  });
}

// Marks, rolls and partitions: refused while a change is open.
template <class Body>
int Roll(const char* function, Body&& body) {
  return Ask(function, [&] {
    if (ChangeScope::IsOpen()) throw Refusal{BX::Error::CannotDo};
    body();
  });
}

inline void Require(bool holds, int code = BX::Error::BadArgument) {
  if (!holds) Refuse(code);
}

// A null record stands for the defaults.
template <class Options>
Options Chosen(const Options* options) {
  return options ? *options : Options();
}

template <class T>
void Put(T* output, const T& value) {
  if (output) *output = value;
}

// Hands out a list: its count, and the array when it is wanted. Make all of a call first, then give them: making can
// fail, giving cannot.
template <class T>
class OutList {
 public:
  OutList(std::type_identity_t<std::span<const T>> items, int* count, T** array)
      : size_(static_cast<int>(items.size())), count_(count) {
    if (!array) return;
    array_ = array;
    memory_ = CopyOut(items);
  }
  ~OutList() { Free(memory_); }
  OutList(const OutList&) = delete;
  OutList& operator=(const OutList&) = delete;

  void Give() {
    Put(count_, size_);
    if (array_) *array_ = memory_;
    memory_ = nullptr;
  }

 private:
  int size_;
  int* count_;
  T** array_ = nullptr;
  T* memory_ = nullptr;
};

template <class T>
void HandOut(std::type_identity_t<std::span<const T>> items, int* count, T** array) {
  OutList(items, count, array).Give();
}

}  // namespace kernel
