#pragma once

#include "host/slots/All.h"

// Every entry of the unit, declared by its slot: a definition that differs from that does not compile.

namespace VOVERAD019::Implementation {

using namespace QOR;

#define ENTRY(Name) decltype(slot::Name)::Entry Name;
#include "api/Entries.inc"

}  // namespace VOVERAD019::Implementation
