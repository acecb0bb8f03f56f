// Why a change is refused: for the developer of a host, who reads it beside the code.
#pragma once

#include <utility>
#include <vector>

#include "toolkit/frame.h"
#include "toolkit/report.h"

namespace toolkit {

struct Objection {
  const char* reason = nullptr;
  std::vector<int> entities = {};  // tags of what tells it
  int code = KYM::Error::Ok;       // of KYM::Error; Ok: what else is known may tell
};

// Refuses unless something holds.
inline void Require(bool holds, int code, const char* reason, std::vector<int> entities = {}) {
  if (holds) return;
  ReportRefusal(reason, std::move(entities));
  Refuse(code);
}

}  // namespace toolkit
