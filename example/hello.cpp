// Loads the unit as a host does and shows what it has registered.

#include <cstdio>
#include <string>

#include "host/Host.h"
#include "host/slots/Debug.h"

int main() {
  QOR::Host host;
  QOR::InteractionHandle unit(host.Record());
  constexpr int nameOfUnit = 1;
  std::string name(unit.Call(QOR::slot::DebugGetInformationString, 0, nameOfUnit, nullptr), '\0');
  unit.Call(QOR::slot::DebugGetInformationString, 0, nameOfUnit, name.data());

  const auto [main, a, b, c] = host.EntryCounts();
  std::printf("%s registered %d entries (main %d, A %d, B %d, C %d)\n", name.c_str(), main + a + b + c, main, a, b, c);
}
