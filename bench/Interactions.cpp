#include "Bench.h"
#include "host/Host.h"
