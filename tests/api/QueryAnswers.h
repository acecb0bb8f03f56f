#pragma once

#include "host/Result.h"

// What a query answers about the input of an edit.
constexpr auto kFine = QOR::ResultTypeSuccess;
constexpr auto kWrong = QOR::ResultTypeNotFound;
