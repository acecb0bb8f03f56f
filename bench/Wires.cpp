#include <array>
#include <cstdlib>
#include <span>
#include <vector>

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Profile.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

namespace {

// The first edge of a closed wire that goes up and down all the way.
double TimeConfiguringWire(int edges) {
  const KernelSession session;
  QOR::Host host;
  std::vector<Vec3> corners = {{0, -50, 0}, {0, 0, 0}};
  for (int i = 1; i < edges - 2; ++i) corners.push_back({10.0 * i, i % 2 ? 10.0 : 0.0, 0});
  corners.push_back({10.0 * (edges - 2), -50, 0});
  const int wire = MakeWire(corners, true);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  part.Call(QOR::slot::CreateProfile, QOR::Array<int>{wire}, origin, normal, x);
  bench::SelectFace(part, EdgeAt(wire, {0, -25, 0}));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

// All edges of rectangles with round corners, each with its dimension. What runs on smoothly stays so.
double TimeDimensionedDrawing(int rectangles) {
  using namespace QOR;
  const KernelSession session;
  Host host;
  constexpr double kRadius = 2;
  const Vec3 up{0, 0, 1};
  NetBuilder builder(BX::BodyType::Wire);
  for (int i = 0; i < rectangles; ++i) {
    const double x = 20.0 * i;
    const std::array<Vec3, 4> centres = {{{x, 0, 0}, {x + 10, 0, 0}, {x + 10, 5, 0}, {x, 5, 0}}};
    Vec3 out{-kRadius, 0, 0};
    for (int corner = 0; corner < 4; ++corner) {
      const Vec3 next = Cross(up, out);
      builder.Along(kernel::MakeCircle(kernel::Frame(centres[corner], up, out), kRadius), {0, kernel::kPi / 2});
      builder.Straight(centres[corner] + next, centres[(corner + 1) % 4] + next);
      out = next;
    }
  }
  const int wire = builder.Commit();
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  part.Call(slot::SetLockCircleRadius, true);
  for (const auto kind : {GeometricFindGeometryTypeLine, GeometricFindGeometryTypeCircle}) {
    bench::LookFor(part, kind, {GeometricFindRelationshipTypeTangentAtEdge});
  }
  const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  part.Call(slot::CreateProfile, Array<int>{wire}, origin, normal, x);
  int count = 0, *edges = nullptr;
  BX_BODY_ask_edges(wire, &count, &edges);
  for (const int edge : std::span(edges, count)) {
    int curve = 0, type = 0;
    BX_EDGE_ask_curve(edge, &curve);
    BX_ENTITY_ask_class(curve, &type);
    const int reference = part.Call(slot::CreateReference, edge, 0);
    part.Call(slot::CreateRelation, type == BX_CLASS_line ? RelationTypeLength : RelationTypeRadius,
              Array<int>{reference});
    if (part.Result() != ResultTypeSuccess) std::abort();
    part.Call(slot::AddSelectedReference, reference);
  }
  BX_MEMORY_free(edges);
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

const bench::Subject subject("wires", [] {
  bench::ReportTime("configure a drag of all of 1,248 dimensioned edges / 312", TimeDimensionedDrawing, 156, 39, 500);
  bench::ReportGrowth("configure a drag of an edge of a wire: 1,000 edges / 100", TimeConfiguringWire, 1'000, 100, 4);
});

}  // namespace
