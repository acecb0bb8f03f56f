/*
 * Keeps a list of wire bodies and the part that uses them, and carries both through copying,
 * restoring and destruction. The part is set and cleared by the calls about using objects and is
 * not written by DoIOBodies, which stores the bodies alone. Changes to an existing drawing
 * announce themselves with NotifyModified before they touch a field. Destroy also removes what
 * hangs on the bodies, but not the bodies.
 */
#include "sheetmetal/WireDrawing.h"

#include "adaptors/kernel/AlternateEntities.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/PlacedDrawings.h"

namespace VOVERAD019 {

WireDrawing::~WireDrawing() = default;

// A target of another type receives the base state alone. The part is copied as a plain pointer,
// so the copy refers to the same part.
void WireDrawing::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<WireDrawing*>(&target)) {
    copy->wireBodies_ = wireBodies_;
    copy->part_ = part_;
  }
}

void WireDrawing::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const WireDrawing*>(&source)) {
    wireBodies_ = copy->wireBodies_;
    part_ = copy->part_;
  }
}

void WireDrawing::Destroy() {
  Interaction* const interaction = GetInteraction();
  if (part_) part_->Forget(this);
  // The instances are collected while the drawing still exists, and placed anew only after the
  // base class has destroyed it.
  const std::vector<Instance*> instances = FindInstancesOf(*this);
  for (const QORBody& body : wireBodies_) {
    std::vector<Reference*> references = Reference::FindInteractionReferencesForBody(interaction, body);
    BaseOf(interaction)->DestroyObjects(references);
    if (CoordinateSystem* const system = BaseOf(interaction)->FindCoordinateSystem(body.tag())) system->Destroy();
  }
  SerializableObject::Destroy();
  PlaceAnew(instances);
}

// The swap is worked out on a copy, so that a drawing without alternates is not marked as
// modified. A body that has no alternate stays in its position.
void WireDrawing::SwapToAlternate() {
  std::vector<QORBody> swapped = wireBodies_;
  for (QORBody& body : swapped) {
    if (const QORBody alternate = GetAlternateBody(body); alternate.IsNotNull()) body = alternate;
  }
  if (swapped == wireBodies_) return;
  NotifyModified();
  wireBodies_ = std::move(swapped);
}

void WireDrawing::AddUsingObject(Object* object) {
  auto* const part = dynamic_cast<Part*>(object);
  if (!part) return;
  NotifyModified();
  part_ = part;
}

// Objects other than the current part are ignored, so letting go of a former part does not clear
// its successor.
void WireDrawing::RemoveUsingObject(Object* object) {
  if (object != part_) return;
  NotifyModified();
  part_ = nullptr;
}

int WireDrawing::CompareBodies(const WireDrawing& other, CompareMode mode) const {
  return CompareBodyArrays(GetInteraction(), wireBodies_, other.GetInteraction(), other.wireBodies_, true, mode);
}

// A body that the snapshot does not hold is left out.
bool WireDrawing::DoIOBodies(SnapshotXMLIO& io) {
  std::vector<QORBody> bodies = wireBodies_;
  // When reading, one empty body for each WireBody element gives the loop its count. The loop runs
  // over this separate list, so adding to wireBodies_ below does not disturb it.
  if (io.IsReading()) bodies.assign(io.GetChildElementCount("WireBody"), {});
  for (QORBody& body : bodies) {
    int bodyId = 0, bodyIndex = 0;
    // Skipped before the element is opened, so that no empty WireBody is written.
    if (!io.IsReading() && !io.GetBodyIdFromBody(body, bodyId, bodyIndex)) continue;
    const SnapshotXMLElementScope element(io, "WireBody");
    if (!element || !io.DoIOIDReference("partRef", bodyId) || !io.DoIO("bodyIndex", bodyIndex)) return false;
    if (!io.IsReading()) continue;
    io.GetBodyFromBodyId(body, bodyId, bodyIndex);
    // One body that cannot be found, or that is a construction body, makes the whole reading fail.
    if (!body.IsBody() || body.IsConstructionBody(GetVersion())) {
      io.SetError(GetId(), SnapshotXMLErrorCode::MissingBody);
      return false;
    }
    wireBodies_.push_back(body);
    BaseOf(GetInteraction())->BodyAdded(body);
  }
  return true;
}

}  // namespace VOVERAD019
