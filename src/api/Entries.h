#pragma once

#include "host/slots/All.h"

// Every entry of the unit, declared by its slot: a definition that differs from that does not compile.

namespace VOVERAD019::Implementation {

using namespace QOR;

#define ENTRY(Name) decltype(slot::Name)::Entry Name;
#define EDIT(Name) ENTRY(Name)
#include "api/Entries.inc"
#undef EDIT
#undef ENTRY

}  // namespace VOVERAD019::Implementation
