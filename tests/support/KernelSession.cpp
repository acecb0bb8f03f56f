#include "kernel/model/Call.h"
#include "support/Kernel.h"

using namespace kernel;

KernelSession::KernelSession(bool) { RestartModel(); }
KernelSession::~KernelSession() { RestartModel(); }

int LiveArrays() { return LiveAllocations(); }
