#include <cstdio>
#include <cstdlib>

// Called by the functions that the build puts in place of unwritten ones. Leaves at once: no exception that
// a caller could catch, no destructors of a half-done call.
[[noreturn]] void NotBuiltYet(const char* name) {
  std::fprintf(stderr, "not built yet: %s\n", name);
  std::fflush(stderr);
  std::_Exit(70);
}
