// Folded sheets and sections cost what an edit reaches, not what lies beside it.

#include <array>
#include <memory>
#include <vector>

#include "Bench.h"
#include "adaptors/BentPlate.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Geometry.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Section.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Kernel.h"

namespace {

// The using declaration makes the member of the base public, so that a temporary Bent can hand it
// out without a fixture of its own around it.
struct Bent : BentPlate {
  using BentPlate::uprightOuter_;
};

// The interaction knows all of them.
double TimeDraggingPlate(int bodies) {
  // Declared first and therefore destroyed last: the host and its interactions are gone before the
  // session ends. The other functions here keep the same order.
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  int reference = 0;
  // Each round builds another body and overwrites the reference, so only the last body is
  // selected. The others are merely known to the interaction. At least one body is needed, or the
  // reference stays 0.
  for (int i = 0; i < bodies; ++i) reference = part.Call(QOR::slot::CreateReference, Bent().uprightOuter_, 0);
  part.Call(QOR::slot::AddSelectedReference, reference);
  double place[] = {0, 0, 0};
  const double way[] = {1, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
  part.Call(QOR::slot::OperationStart);
  return bench::Seconds([&] {
    // Positions count from the start of the drag, not from the last step, so the place has to
    // grow: 0.1, then 0.2, and so on. A place that stood still would give the update nothing to
    // do, and the check of its status would end the program.
    place[0] += 0.1;
    part.Call(QOR::slot::OperationStepDragLinear, place);
    if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
  });
}

double TimeCuttingSide(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  const int instance = part.Call(QOR::slot::CreateInstance, plate, QOR::Double4x4());
  const int options = part.Call(QOR::slot::CreateSectionGenerateGeometryOptions);
  // Limits the section to the one face that holds this point, so that the holes elsewhere in the
  // plate are no part of what is asked for.
  part.Call(QOR::slot::SectionGenerateGeometryOptionsSetFaces, options, QOR::Array<int>{FaceAt(plate, {1000, 500, 5})});
  double y = 500;
  return bench::Seconds([&] {
    // The plane moves on before each cut, to y = 500.1, then 500.2, so no run repeats the cut
    // before it. Creating plane, reference and section is part of the time taken.
    const int plane = part.Call(QOR::slot::CreatePlane, QOR::PlaneData{{0, y += 0.1, 0}, {0, 1, 0}});
    const int section = part.Call(QOR::slot::CreateSection, part.Call(QOR::slot::CreateReference, plane, 0));
    int made = 0;
    if (!part.Call(QOR::slot::SectionGenerateGeometryWithOptions, section, options, instance, made, nullptr, nullptr)) {
      std::abort();
    }
  });
}

// All that the plane leaves lies as far along x.
double TimeCuttingTeeth(int teeth) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  std::vector<std::array<double, 2>> outline{{0, 0}};
  // Tooth i reaches out to x = 10 from y = i to i + 0.6, and the gap after it falls back to x = 5
  // up to i + 1, where the next tooth begins.
  for (int i = 0; i < teeth; ++i)
    for (const std::array<double, 2>& corner : {std::array{10.0, 0.0}, {10, 0.6}, {5, 0.6}, {5, 1.0}})
      outline.push_back({corner[0], i + corner[1]});
  outline.push_back({0, 1.0 * teeth});
  const int instance = part.Call(QOR::slot::CreateInstance, MakeProfile(outline), QOR::Double4x4());
  // At x = 7 the plane lies between the gaps at 5 and the tips at 10, so it goes through each
  // tooth separately and misses the body between them. This section is made once, and only
  // generating its geometry is timed.
  const int plane = part.Call(QOR::slot::CreatePlane, QOR::PlaneData{{7, 0, 0}, {1, 0, 0}});
  const int section = part.Call(QOR::slot::CreateSection, part.Call(QOR::slot::CreateReference, plane, 0));
  return bench::Seconds([&] {
    int made = 0;
    if (!part.Call(QOR::slot::SectionGenerateGeometry, section, instance, made, nullptr, nullptr)) std::abort();
  });
}

// The two sizes in each label repeat the two numbers behind the function, so change them together.
const bench::Subject subject("sheets", [] {
  bench::ReportGrowth("drag a plate: among 1,000 bent bodies / 10", TimeDraggingPlate, 1'000, 10, 2);
  bench::ReportGrowth("cut a side face of a plate: 10,000 holes / 10", TimeCuttingSide, 10'000, 10, 3);
  bench::ReportTime("cut all teeth of a rack: 1,000 / 100", TimeCuttingTeeth, 1'000, 100, 140);
});

}  // namespace
