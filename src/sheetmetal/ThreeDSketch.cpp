/*
 * Makes, compares and stores drawings whose wire bodies consist of straight edges. Create checks
 * the bodies before it allocates anything, then fills and registers the sketch and has its
 * instances placed anew. Reading from a snapshot takes another path, through DoIO, and does not
 * run that check. The bodies are kept by WireDrawing, whose helpers compare and store them.
 */
#include "sheetmetal/ThreeDSketch.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/PlacedDrawings.h"

namespace VOVERAD019 {
namespace {

// Bodies are checked in order and the first that fails decides the result. The wire type is tested
// before the edges, so a body that is both no wire and curved gives BodyNotInPlane.
QOR::ResultType Check(Interaction* interaction, const std::vector<QORBody>& bodies) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  if (bodies.empty()) return QOR::ResultTypeFailed;
  for (const QORBody& body : bodies) {
    if (!body.HasWireType()) return QOR::ResultTypeBodyNotInPlane;
    const bool isStraight = std::ranges::all_of(body.GetEdges(BaseOf(interaction)->GetInterfaceVersion()),
                                                [&kernel](int edge) { return kernel.EntityIsLinear(edge); });
    if (!isStraight) return QOR::ResultTypeGeometryNotSolvable;
  }
  return QOR::ResultTypeSuccess;
}

}  // namespace

ThreeDSketch::ThreeDSketch(Interaction* interaction) : WireDrawing(interaction, QOR::ObjectTypeThreeDSketch) {}

ThreeDSketch::~ThreeDSketch() = default;

ThreeDSketch* ThreeDSketch::Create(Interaction* interaction, const std::vector<QORBody>& bodies,
                                   QOR::ResultType* result) {
  const QOR::ResultType check = Check(interaction, bodies);
  // The caller may pass null for the result; otherwise it is written on failure as well as on
  // success.
  if (result) *result = check;
  if (check) return nullptr;
  auto* const sketch = new ThreeDSketch(interaction);
  sketch->NotifyCreated();
  sketch->wireBodies_ = bodies;
  sketch->RegisterWithInteraction();
  // Instances are looked up after the bodies are set and the sketch is registered, so that placing
  // them meets a complete sketch.
  PlaceAnew(FindInstancesOf(*sketch));
  return sketch;
}

RollableReference ThreeDSketch::Clone() const { return FillCopy(new ThreeDSketch(nullptr)); }

// Bodies are compared only when the base class finds no difference; an object that is no
// ThreeDSketch counts as different, with 1.
int ThreeDSketch::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = WireDrawing::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const ThreeDSketch*>(other);
  return that ? CompareBodies(*that, mode) : 1;
}

// The base state comes before the bodies, in reading as in writing, and the first step that fails
// ends the rest.
bool ThreeDSketch::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "ThreeDSketch");
  return element && WireDrawing::DoIO(io) && DoIOBodies(io);
}

ThreeDSketch* ThreeDSketch::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new ThreeDSketch(interaction), io) : nullptr;
}

}  // namespace VOVERAD019
