// For the toolkit: what it tells of its last change, read by callers with BX_REPORT_ask.
#pragma once

#include "kernel/bx_records.h"

namespace kernel {

int MakeReport(const char* name);  // answers its tag
void AddToReport(int report, const BX_REPORT_record_s& record);

}  // namespace kernel
