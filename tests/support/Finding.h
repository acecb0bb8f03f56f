#pragma once

#include "host/Host.h"

// Between all faces, at any level.
void LookForAllRelations(QOR::InteractionHandle& part);

// What the guide for hosts has looked for on solids.
void LookAsTheGuideSays(QOR::InteractionHandle& part);
