/*
 * Times how making wires, configuring drags and moving whole drawings grow with the number of
 * edges. The makers lay a zigzag, a row of rounded rectangles or a lattice into the plane z = 0 as
 * one wire, and Draw turns it into a profile of an interaction. A timing function then selects one
 * edge or all of them, with dimensions where it wants them, and starts the drag. Each one opens
 * its own kernel session and host, and where it calls Seconds itself, the drawing is finished
 * before the clock runs.
 */
#include <array>
#include <cmath>
#include <cstdlib>
#include <span>
#include <vector>

#include "Bench.h"
#include "Configuring.h"
#include "api/LinearDrag.h"
#include "host/Array.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Profile.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

namespace {

// Sets the algorithm as well as the profile, so whatever is configured after it uses
// ConfigureAlgorithm2. The profile lies at the origin with its normal along z, which fits the
// makers below, as they keep z at 0.
void Draw(QOR::InteractionHandle& part, int wire) {
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  part.Call(QOR::slot::CreateProfile, QOR::Array<int>{wire}, origin, normal, x);
}

// Closed, up and down all the way.
int MakeZigzag(int edges) {
  // Two corners here, edges - 3 in the loop and one after it make as many corners as edges, since
  // the wire is closed. For 6 edges the loop adds (10, 10), (20, 0) and (30, 10), and the last
  // corner is (40, -50).
  std::vector<Vec3> corners = {{0, -50, 0}, {0, 0, 0}};
  for (int i = 1; i < edges - 2; ++i) corners.push_back({10.0 * i, i % 2 ? 10.0 : 0.0, 0});
  corners.push_back({10.0 * (edges - 2), -50, 0});
  return MakeWire(corners, true);
}

// Its first edge.
double TimeConfiguringWire(int edges) {
  const KernelSession session;
  QOR::Host host;
  const int wire = MakeZigzag(edges);
  QOR::InteractionHandle part = host.CreateInteraction();
  Draw(part, wire);
  // The point is the middle of the edge from (0, -50) to (0, 0), away from both ends, so that no
  // neighbour holds it too.
  bench::SelectFace(part, EdgeAt(wire, {0, -25, 0}));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

// Steps of a tenth of a millimetre, in metres.
double TimeMakingWire(int edges) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  constexpr double kStep = 1e-4;
  QOR::Array<int> curves, wires, made;
  QOR::Array<QOR::DoubleDoublePair> pieces;
  for (int i = 0; i < edges; ++i) {
    // The integer divisions make a staircase: in steps, the lines begin at (0, 0), (1, 0), (1, 1)
    // and (2, 1), going along x and y by turns. Each starts where the one before it ends.
    const QOR::Position corner{kStep * ((i + 1) / 2), kStep * (i / 2), 0};
    curves.Add(part.Call(QOR::slot::CreateLine, QOR::LineData{corner, {i % 2 ? 0.0 : 1.0, i % 2 ? 1.0 : 0.0, 0}}));
    pieces.Add({0, kStep});
  }
  return bench::Seconds(
      [&] {
        // All curves have to join into a single wire. More than one would mean that neighbours
        // were not connected at this small size.
        part.Call(QOR::slot::CreateWireBodies, curves, pieces, 0, wires, made);
        if (wires.GetSize() != 1) std::abort();
      },
      1);
}

// With round corners, eight edges each.
int MakeRectangles(int rectangles) {
  constexpr double kRadius = 2;
  const Vec3 up{0, 0, 1};
  NetBuilder builder(BX::BodyType::Wire);
  for (int i = 0; i < rectangles; ++i) {
    const double x = 20.0 * i;
    const std::array<Vec3, 4> centres = {{{x, 0, 0}, {x + 10, 0, 0}, {x + 10, 5, 0}, {x, 5, 0}}};
    // Points from the centre of a corner to where its arc begins. Turning it by 90 degrees gives
    // the arc's end, which is also where the straight edge starts. For the first corner the arc
    // runs from (-2, 0) to (0, -2), and the edge goes on to (10, -2).
    Vec3 out{-kRadius, 0, 0};
    for (int corner = 0; corner < 4; ++corner) {
      const Vec3 next = Cross(up, out);
      builder.Along(kernel::MakeCircle(kernel::Frame(centres[corner], up, out), kRadius), {0, kernel::kPi / 2});
      builder.Straight(centres[corner] + next, centres[(corner + 1) % 4] + next);
      out = next;
    }
  }
  return builder.Commit();
}

// Squares, four of which meet in each corner within.
int MakeLattice(int edges) {
  NetBuilder builder(BX::BodyType::Wire);
  // The count is only approximate: the lattice gets 2 * side * (side + 1) edges. For 1,400 the
  // side is 26, which makes 1,404 edges; for 350 it is 13, which makes 364.
  const int side = static_cast<int>(std::sqrt(edges / 2));
  for (int i = 0; i <= side; ++i)
    for (int j = 0; j < side; ++j) {
      builder.Straight({10.0 * j, 10.0 * i, 0}, {10.0 * j + 10, 10.0 * i, 0});
      builder.Straight({10.0 * i, 10.0 * j, 0}, {10.0 * i, 10.0 * j + 10, 0});
    }
  return builder.Commit();
}

// Gives each edge its dimension, and answers references to all.
std::vector<int> Dimension(QOR::InteractionHandle& part, int wire) {
  using namespace QOR;
  std::vector<int> references;
  int count = 0, *edges = nullptr;
  BX_BODY_ask_edges(wire, &count, &edges);
  for (const int edge : std::span(edges, count)) {
    int curve = 0, type = 0;
    BX_EDGE_ask_curve(edge, &curve);
    BX_ENTITY_ask_class(curve, &type);
    references.push_back(part.Call(slot::CreateReference, edge, 0));
    // Whatever is not a line gets a radius, so a wire may hold only lines and circles here.
    part.Call(slot::CreateRelation, type == BX_CLASS_line ? RelationTypeLength : RelationTypeRadius,
              Array<int>{references.back()});
    if (part.Result() != ResultTypeSuccess) std::abort();
  }
  // The kernel allocated the array and the caller has to free it, but not before the loop over it
  // is done.
  BX_MEMORY_free(edges);
  return references;
}

// All edges of rectangles, each with its dimension. What runs on smoothly stays so.
double TimeDimensionedDrawing(int rectangles) {
  using namespace QOR;
  const KernelSession session;
  Host host;
  const int wire = MakeRectangles(rectangles);
  InteractionHandle part = host.CreateInteraction();
  // The radius lock and the search for tangents are set before the drawing is made and its edges
  // are selected.
  part.Call(slot::SetLockCircleRadius, true);
  for (const auto kind : {GeometricFindGeometryTypeLine, GeometricFindGeometryTypeCircle}) {
    bench::LookFor(part, kind, {GeometricFindRelationshipTypeTangentAtEdge});
  }
  Draw(part, wire);
  for (const int reference : Dimension(part, wire)) part.Call(slot::AddSelectedReference, reference);
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

// Begins to drag one edge and makes a step. So much is held and found that the whole drawing takes part.
enum class Drawing { Rectangles, Zigzag, Lattice };
// With the drawing as a template argument each instance takes just the number of edges, and can be
// passed on like the other timing functions.
template <Drawing drawing>
double TimeMovingAll(int edges) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  bench::LookForAllRelationships(part);
  int wire = 0;
  Vec3 dragged;
  // Each point lies in the middle of an edge: the left side of the first rectangle, which runs
  // from y = 0 to 5 at x = -2, the first edge of the zigzag, and the lowest left edge of the
  // lattice.
  switch (drawing) {
    case Drawing::Rectangles:
      wire = MakeRectangles(edges / 8);
      dragged = {-2, 2.5, 0};
      break;
    case Drawing::Zigzag:
      wire = MakeZigzag(edges);
      dragged = {0, -25, 0};
      break;
    case Drawing::Lattice:
      wire = MakeLattice(edges);
      dragged = {5, 0, 0};
  }
  Draw(part, wire);
  // Only the relations are wanted here. The references returned are dropped, because a single edge
  // is dragged.
  if (drawing == Drawing::Zigzag) Dimension(part, wire);
  bench::SelectFace(part, EdgeAt(wire, dragged));
  return bench::Seconds(
      [&part] {
        // Starting the drag is timed along with its first step, unlike the drag in Sheets.cpp,
        // which starts before the clock does.
        StartLinearDrag(part, {1, 0, 0});
        if (StepLinearDrag(part, {0.5, 0, 0}) != QOR::UpdateStatusModelChanged) std::abort();
      },
      1);
}

const bench::Subject subject("wires", [] {
  // This function counts rectangles, not edges: 156 and 39 of them, at eight edges each, make the
  // 1,248 and 312 of the label.
  bench::ReportTime("configure a drag of all of 1,248 dimensioned edges / 312", TimeDimensionedDrawing, 156, 39, 500);
  bench::ReportTime("move a whole drawing by an edge: 1,400 dimensioned edges / 350", TimeMovingAll<Drawing::Zigzag>,
                    1'400, 350, 4500);
  // Dividing by eight rounds down: 1,400 edges are 175 rectangles, but 350 become 43 rectangles
  // with 344 edges.
  bench::ReportTime("the same with round corners that are alike", TimeMovingAll<Drawing::Rectangles>, 1'400, 350, 3000);
  bench::ReportTime("the same of a lattice", TimeMovingAll<Drawing::Lattice>, 1'400, 350, 1500);
  bench::ReportGrowth("make a wire of small curves: 40,000 / 4,000", TimeMakingWire, 40'000, 4'000, 25);
  bench::ReportGrowth("configure a drag of an edge of a wire: 1,000 edges / 100", TimeConfiguringWire, 1'000, 100, 4);
});

}  // namespace
