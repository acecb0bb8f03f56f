#include <cstdlib>

#include "Bench.h"
#include "host/Host.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

namespace {

// A host gets ready to drag one hole of a plate, and may want to know what lies in one plane or on one axis with it.
enum class Find { Nothing, Partners };
double TimeConfiguring(int holes, Find find) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  const int hole = faces[6];  // the first behind the plate's own sides
  BX_MEMORY_free(faces);
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, hole, 0));
  if (find == Find::Partners) {
    for (const auto type : {QOR::FindRelationTypeCoPlanar, QOR::FindRelationTypeConcentric}) {
      const auto kind =
          type == QOR::FindRelationTypeCoPlanar ? QOR::FindGeometryTypePlane : QOR::FindGeometryTypeCylinderFull;
      part.Call(QOR::slot::SetRelationGeometryOption, type, kind, kind, 1);
    }
  }
  const double point[] = {0, 0, 0}, direction[] = {1, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, point, direction, point);
  const auto configure = [&] {
    for (int i = 0; i < 20; ++i) {
      if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
    }
  };
  configure();
  return bench::Seconds(configure);
}

void Configure() {
  const double among10000 = TimeConfiguring(10'000, Find::Nothing);
  bench::Report("configure a drag of a hole: 10,000 holes / 10", among10000 / TimeConfiguring(10, Find::Nothing));
  bench::Report("find partners of a hole: 10,000 holes / 1,000",
                TimeConfiguring(10'000, Find::Partners) / TimeConfiguring(1'000, Find::Partners));
}

const bench::Subject subject("configures", Configure);

}  // namespace
