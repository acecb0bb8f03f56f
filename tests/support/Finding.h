#pragma once

#include "host/Host.h"

// Between all faces, at any level.
void LookForAllRelations(QOR::InteractionHandle& part);
