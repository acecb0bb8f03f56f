#include "host/Host.h"

#include "Bench.h"
#include "host/slots/Debug.h"

namespace {

// What it costs that a host reaches every entry through its record.
void CallThroughTheRecord() {
  constexpr int calls = 1'000'000;
  constexpr auto entry = QOR::slot::DebugGetInformationString;
  QOR::Host host;
  QOR::InteractionHandle unit(host.Record());
  char name[16];

  int sum = 0;
  const auto direct = entry.Get(host.Record().words.data());
  const double plain = bench::Seconds([&] {
    for (int i = 0; i < calls; ++i) sum += direct(0, 1, name);
  });
  const double called = bench::Seconds([&] {
    for (int i = 0; i < calls; ++i) sum += unit.Call(entry, 0, 1, name);
  });
  bench::Report("call through the handle / call of the bare address", sum != 0 ? called / plain : 0);
}

const bench::Subject subject("host", CallThroughTheRecord);

}  // namespace
