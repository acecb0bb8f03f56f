// Edits cost what they change, not what the body has.

#include "Bench.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Host.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Kernel.h"

namespace {

using QOR::Array;

double TimeLaying(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  const Array<Array<int>> side = {{FaceAt(plate, {1000, 500, 5})}}, opposite = {{FaceAt(plate, {0, 500, 5})}};
  const int options = part.Call(QOR::slot::CreateCreateOffsetOptions);
  double length = 1000;
  return bench::Seconds([&] {
    length += 1;
    part.Call(QOR::slot::CreateOffset, side, opposite, Array<double>{-length}, options);
  });
}

void Run() { bench::Report("laying a side at a distance: 10,000 holes / 10", TimeLaying(10'000) / TimeLaying(10)); }

const bench::Subject subject("edits", Run);

}  // namespace
