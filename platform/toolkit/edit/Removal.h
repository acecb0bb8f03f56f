// Takes faces off a body.
#pragma once

#include <map>
#include <set>
#include <span>
#include <vector>

#include "toolkit/kym_records.h"
#include "toolkit/tracking.h"

namespace toolkit {

struct RemovalRules {
  int heal = KYM::Heal::CloseOrCap;
  bool withDependentBlends = true;
  struct CappingSurface {
    int surface;
    std::set<int> faces;  // in whose place it is meant to be
  };
  std::vector<CappingSurface> cappingSurfaces;  // tried before a plane
  bool mayCap = true;                           // else only what had begun in a bend gets an end there
};

// The faces of a list, each once and live, with their bodies. They stand in an order of the body's own: what comes out
// does not depend on which was picked first.
std::map<int, std::vector<int>> ByBody(int count, const int* faces);

// All of one body. Deletes the body when nothing is left of it.
void RemoveFaces(std::span<const int> faces, const RemovalRules& rules, Tracker& tracker);

}  // namespace toolkit
