#pragma once

// Called by the functions that the build puts in place of unwritten ones. Leaves at once: no exception that
// a caller could catch, no destructors of a half-done call.
[[noreturn]] void NotBuiltYet(const char* name);
