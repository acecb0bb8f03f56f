/*
 * Prints the given name, then ends the process with status 70.
 */
#include "os/NotBuiltYet.h"

#include <cstdio>
#include <cstdlib>

void NotBuiltYet(const char* name) {
  std::fprintf(stderr, "not built yet: %s\n", name);
  std::fflush(stderr);
  std::_Exit(70);
}
