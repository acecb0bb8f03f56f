// Relations cost only the edits that they reach.

#include "Bench.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Host.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Kernel.h"

namespace {

using QOR::Array;

constexpr int kPerRow = 32;  // holes

// One side of a plate takes the opposite one along, while holes that stay have relations of their own.
double TimeDragging(int others) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(kPerRow * kPerRow);
  const auto relate = [&](QOR::RelationType type, const Array<int>& faces) {
    Array<int> references;
    for (const int face : faces) references.Add(part.Call(QOR::slot::CreateReference, face, 0));
    part.Call(QOR::slot::CreateRelation, type, references);
    return references[0];
  };
  for (int i = 0; i < others; ++i) {
    const Vec3 centre{1000 * (i % kPerRow + 0.5) / kPerRow, 1000 * (i / kPerRow + 0.5) / kPerRow, 5};
    relate(QOR::RelationTypeRadius, {FaceAt(plate, centre + Vec3{2, 0, 0})});
  }
  const int side = FaceAt(plate, {1000, 500, 5}), opposite = FaceAt(plate, {0, 500, 5});
  part.Call(QOR::slot::AddSelectedReference, relate(QOR::RelationTypeDistance, {side, opposite}));
  double place[] = {0, 0, 0};
  const double way[] = {1, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  part.Call(QOR::slot::OperationConfigure);
  part.Call(QOR::slot::OperationStart);
  return bench::Seconds([&] {
    place[0] += 0.01;
    part.Call(QOR::slot::OperationStepDragLinear, place);
    if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
  });
}

void Run() { bench::Report("a step of a drag beside relations: 1,000 / 10", TimeDragging(1000) / TimeDragging(10)); }

const bench::Subject subject("relations", Run);

}  // namespace
