#pragma once

#include <gtest/gtest.h>

#include "kernel/bx.h"
#include "support/Kernel.h"

// A kernel session for each test. At its end no kernel array may be left, and every body must be sound.
class KernelTest : public testing::Test {
 protected:
  void TearDown() override {
    EXPECT_EQ(arraysBefore, LiveArrays());
    int count = 0, *parts = nullptr;
    ASSERT_EQ(0, BX_SESSION_ask_parts(&count, &parts));
    for (int i = 0; i < count; ++i) {
      EXPECT_TRUE(LinksAgree(parts[i]) || !checksBodies);
      int faults = 0;
      EXPECT_EQ(0, BX_BODY_check(parts[i], nullptr, &faults, nullptr));
      if (faults != 0 && checksBodies) ADD_FAILURE() << "not sound:\n" << Dump(parts[i]);
    }
    BX_MEMORY_free(parts);
  }

  KernelSession session;
  int arraysBefore = LiveArrays();
  bool checksBodies = true;
};
