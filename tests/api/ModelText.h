/*
 * Turns a model into text so that a test can tell whether something changed it: describe it before
 * and after, with the same bodies in the same order, then compare the two texts.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "host/Host.h"
#include "host/Journal.h"
#include "host/slots/Interaction.h"
#include "support/Kernel.h"

inline std::string DumpAll(const std::vector<int>& bodies) {
  std::string text;
  for (const int body : bodies) {
    text += "body " + std::to_string(body) + "\n";
    // A body that is gone keeps its heading but loses its dump, so its absence shows up as a
    // difference.
    if (VOVERAD019::BXUtils().EntityIsValid(body)) text += Dump(body, DumpWith::Labels) + "\n";
  }
  return text;
}

// The interaction's objects and options, and the bodies, as a text that is equal when nothing has changed.
inline std::string DescribeModel(QOR::InteractionHandle& part, const std::vector<int>& bodies) {
  QOR::SnapshotRepresentation snapshot;
  EXPECT_TRUE(part.Call(QOR::slot::GetSnapshot, snapshot));
  std::string text = snapshot.GetCharRep();
  // Bodies get other numbers each time.
  const auto cut = [&text](std::string_view from, std::string_view to) {
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos;) {
      at += from.size();
      // The opening marker stays in the text and the search goes on behind it, so the loop comes
      // to an end.
      text.erase(at, text.find(to, at) - at);
    }
  };
  cut("<Part ", "</Part>");
  for (const char* const number : {"partRef=\"", "bodyId=\"", "bodyID=\"", "lastEntityId=\"", "markCount=\""})
    cut(number, "\"");
  return text + DumpAll(bodies);
}

inline void ExpectSameText(const std::string& before, const std::string& after, const std::string& what) {
  const auto [a, b] = std::ranges::mismatch(before, after);
  if (a == before.end() && b == after.end()) return;
  // On the first line rfind finds nothing, and npos + 1 wraps round to 0.
  const std::size_t at = before.rfind('\n', a - before.begin()) + 1;
  ADD_FAILURE() << what << "\n" << before.substr(at, 300) << "\n-- is now --\n" << after.substr(at, 300);
}
