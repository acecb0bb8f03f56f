/*
 * Times a million calls of one entry through an interaction handle against as many calls of the
 * bare function address taken from the host's record, and reports the two against each other.
 */
#include "host/Host.h"

#include "Bench.h"
#include "host/slots/Debug.h"

namespace {

// What it costs that a host reaches every entry through its record.
double TimeCalls(bool areThroughTheRecord) {
  constexpr int calls = 1'000'000;
  constexpr auto entry = QOR::slot::DebugGetInformationString;
  QOR::Host host;
  QOR::InteractionHandle unit(host.Record());
  char name[16];

  int sum = 0;
  const auto direct = entry.Get(host.Record().words.data());
  const double seconds = bench::Seconds([&] {
    for (int i = 0; i < calls; ++i) sum += areThroughTheRecord ? unit.Call(entry, 0, 1, name) : direct(0, 1, name);
  });
  // Using the sum keeps the results of the calls needed.
  if (sum == 0) std::abort();
  return seconds;
}

const bench::Subject subject("host", [] {
  bench::ReportGrowth("call through the handle / call of the bare address", TimeCalls, true, false, 2);
});

}  // namespace
