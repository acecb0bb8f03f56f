/*
 * Gives drag tests a body, its top face and short forms of the calls they repeat. Selecting checks
 * for success itself, while staging a drag returns the result for the caller to judge.
 */
#pragma once

#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"

// A host that drags faces of one body. The block is there unless another body is made.
struct HostedEdit : Hosted {
  // Takes a function rather than a finished body: an argument would be evaluated before the base
  // class has started the kernel session.
  explicit HostedEdit(int (*make)() = [] { return MakeBlock(); }) : body(make()) {}

  int Select(int face) {
    const int reference = part.Call(QOR::slot::CreateReference, face, 0);
    part.Call(QOR::slot::AddSelectedReference, reference);
    EXPECT_EQ(QOR::ResultTypeSuccess, part.Result());
    return reference;
  }

  QOR::ResultType StageLinear() {
    // The direction has length 2, so it is not a unit vector.
    const double point[] = {50, 30, 0}, direction[] = {0, 0, 2}, start[] = {57, 31, 20};
    part.Call(QOR::slot::OperationSetDragLinear, point, direction, start);
    return part.Result();
  }

  template <class Slot>
  QOR::Position Ask(const Slot& slot) {
    QOR::Position answer;
    part.Call(slot, answer.Data());
    return answer;
  }

  const int body;
  const int top = TopFace(body);
};
