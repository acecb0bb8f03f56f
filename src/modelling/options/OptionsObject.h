#pragma once

#include "interaction/base/OptionsObject.h"
