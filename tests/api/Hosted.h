#pragma once

#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Reference.h"
#include "support/Kernel.h"

// A host with one interaction in a kernel session of its own.
struct Hosted {
  KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
};
