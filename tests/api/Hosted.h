#pragma once

#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Reference.h"
#include "support/Kernel.h"
#include "support/TestedAlgorithm.h"

// A host with one interaction in a kernel session of its own. The interaction configures with the algorithm that the
// test program runs for.
struct Hosted {
  Hosted() {
    if (IsSecondAlgorithmTested()) part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  }

  KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
};
