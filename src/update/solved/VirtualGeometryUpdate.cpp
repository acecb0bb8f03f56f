/*
 * Carries the solved changes over to geometries that are held apart from the faces and edges of
 * the model. VirtualGeometryPropagateTransforms spreads the changes along connections and
 * equivalence classes, and Apply then hands the free geometries and those of bodies to a
 * FreeGeometryChanger, one map at a time. The changer transforms a geometry in place where its
 * class allows that, and otherwise builds a new one and redirects what refers to the old. What is
 * spread goes into the bodyGeometries map that Apply reads, so it has to be done first.
 */
#include "update/solved/VirtualGeometryUpdate.h"

#include <numbers>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/ConfigureConnectionMirrorSymmetryPair.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/Model.h"
#include "relations/EquivalenceClass.h"
#include "update/drawings/OffsetCurveChangeStores.h"
#include "update/tracking/TrackingData.h"

namespace VOVERAD019 {
namespace {

using Change = GeometryChangeForUpdate;
using Changes = std::map<int, Change>;

// Changes geometries one by one, and knows which points it has moved.
class FreeGeometryChanger {
 public:
  // In the preview mode Always, results are worked out but the present geometry is neither moved
  // nor replaced. Changes are recorded in every preview mode but Off, and in Off only when
  // solution data is on.
  FreeGeometryChanger(UpdateManager& update, const Changes& changes, SolutionChangeData& solution)
      : update_(update),
        pending_(changes),
        interaction_(*update.GetInteraction()),
        kernel_(interaction_.GetBXUtils()),
        solution_(solution),
        isPreviewOnly_(interaction_.GetPreviewMode() == QOR::PreviewModeAlways),
        isRecorded_(interaction_.GetPreviewMode() != QOR::PreviewModeOff ||
                    interaction_.GetSolutionDataMode() == QOR::SolutionDataModeOn) {}

  bool Apply(int geometry, Change& change);  // false when the kernel fails
  void TrackMovedPoints() const;

 private:
  bool MoveInPlace(int geometry, Change& change);
  bool GetCombinedTransform(int geometry, Change& change, int& transform);  // 0 for a change that moves nothing
  int MakeReplacement(int geometry, Change& change);
  int CopyReplacement(int geometry, int replacement);
  int MakeCone(int cone, Change& change);
  int MakeEllipse(int ellipse, Change& change);
  int Moved(int geometry, Change& change);
  int FindAlternate(int geometry) const;
  void Replace(int geometry, int replacement);

  UpdateManager& update_;
  QSNChangeStoreForVirtualOffsetCurves pending_;  // what has not had its turn yet
  Interaction& interaction_;
  BXUtils& kernel_;
  SolutionChangeData& solution_;
  const bool isPreviewOnly_;
  const bool isRecorded_;
  std::vector<int> moved_;
};

// What the host has in the place of the geometry changes with it.
int FreeGeometryChanger::FindAlternate(int geometry) const {
  // When the answer is the geometry itself it counts as none; otherwise the same geometry would be
  // moved twice, or replaced again after its deletion.
  const int alternate = GetOnlyAlternate(geometry);
  return alternate != geometry ? alternate : 0;
}

// A change without a new shape to show for it leaves the geometry as it is.
bool FreeGeometryChanger::Apply(int geometry, Change& change) {
  // Ticked off before any work is done, as the store stands for what is still to come and is
  // handed on when an offset curve is made anew.
  pending_.AddProcessedEntity(geometry);
  if (change.CanUseCombinedTransform(kernel_.EntityGetClass(geometry))) return MoveInPlace(geometry, change);
  const int replacement = MakeReplacement(geometry, change);
  if (!replacement || isPreviewOnly_) return true;
  // Looked up before the replacement, which deletes the geometry that the question is about.
  const int alternate = FindAlternate(geometry);
  Replace(geometry, replacement);
  if (alternate) Replace(alternate, replacement);
  return true;
}

bool FreeGeometryChanger::MoveInPlace(int geometry, Change& change) {
  if (isRecorded_) {
    if (change.GetChange() & Change::Moved) solution_.AddEntityTransform(geometry, change.GetTransform());
    if (change.GetChange() & Change::RadiusChanged) solution_.AddEntityMajorRadiusChange(geometry, change.GetRadius());
  }
  int transform = 0;
  if (!GetCombinedTransform(geometry, change, transform)) return false;
  // No transform means that there is nothing to move, which is a success and not a failure.
  if (!transform) return true;
  if (!isPreviewOnly_) {
    const int alternate = FindAlternate(geometry);
    // Any result other than zero counts as a failure.
    if (Model::GeomTransform(&interaction_, {geometry}, transform, false)) return false;
    if (alternate && Model::GeomTransform(&interaction_, {alternate}, transform, false)) return false;
  }
  moved_.push_back(geometry);
  return true;
}

// A changed radius is a scaling about the geometry's centre or axis, which comes before the move.
bool FreeGeometryChanger::GetCombinedTransform(int geometry, Change& change, int& transform) {
  const int move = change.GetChange() & Change::Moved ? change.GetBXTransformTag(&update_) : 0;
  transform = move;
  if (!(change.GetChange() & Change::RadiusChanged)) return true;
  const int scale = kernel_.TransfCreateEqualScale(geometry, change.GetRadius());
  if (!scale) return false;
  // The order matters. With a scale of 1.5 about the origin and a move of 20 along x, the point at
  // x = 10 goes to 15 and then to 35; the other way round it would land at 45.
  const int both = move ? kernel_.TransfCompose(scale, move) : scale;
  KernelMatrix matrix{};
  // The update manager's own transform goes with the edit.
  transform = both && kernel_.TransfGetMatrix(both, matrix) ? update_.GetOrCreateBXTransform(matrix) : 0;
  // Without a move both names stand for the same transform, which must not be deleted twice.
  if (both != scale) kernel_.EntityDelete(both);
  kernel_.EntityDelete(scale);
  return transform != 0;
}

// New geometry.

int FreeGeometryChanger::MakeReplacement(int geometry, Change& change) {
  // A change that names a replacement is settled by copying, whatever the class of the geometry.
  // Below, the class decides, and zero means that the change has no new shape for it.
  if (change.UseReplacementForTransform()) return CopyReplacement(geometry, change.GetReplacement()->surface);
  const QORBody body = interaction_.EntityGetParentBody(geometry);
  switch (kernel_.EntityGetClass(geometry)) {
    case EntityClass::Torus:
      return Change::ApplyToTorus(&update_, interaction_, solution_, change, geometry);
    case EntityClass::Cone:
      return change.GetChange() & Change::HalfAngleChanged ? MakeCone(geometry, change) : 0;
    case EntityClass::Ellipse:
      return MakeEllipse(geometry, change);
    case EntityClass::Bcurve: {
      const BcurveDef& curve = change.GetBcurveChangedData().curve;
      // The flag alone is not enough: the curve that comes with it must be valid too.
      const bool isSolved = change.GetChange() & Change::BcurveChanged && curve.IsValid();
      return isSolved ? Moved(kernel_.BcurveCreate(curve, &body), change) : 0;
    }
    case EntityClass::Conic:
      return change.GetChange() & Change::ConicChanged
                 ? Moved(kernel_.ConicCreate(change.GetConicChangedData(), &body), change)
                 : 0;
    case EntityClass::OffsetCurve:
      return change.GetChange() & Change::OffsetCurveChanged
                 ? UpdateManager::RegenerateOffsetCurve(geometry, change, pending_)
                 : 0;
    default:
      return 0;
  }
}

// The common geometry of a class follows the member that stands for it.
int FreeGeometryChanger::CopyReplacement(int geometry, int replacement) {
  EquivalenceClass* headed = nullptr;
  RefDefPair member;
  const auto isTopology = [this](int entity) {
    return kernel_.EntityIsValid(entity) && kernel_.EntityIsFaceEdgeOrVertex(entity);
  };
  // The class is asked only if the named entity is not a valid face, edge or vertex. Its
  // representative member has to pass the same test, or nothing is copied and zero is returned.
  if (!isTopology(replacement) && interaction_.IsEntityReferenceEquivalenceClassHead(geometry, &headed) &&
      headed->GetRepresentativeMember(member)) {
    replacement = member.entity;
  }
  const QORBody body = interaction_.EntityGetParentBody(geometry);
  return isTopology(replacement) ? kernel_.GeometryCopy(kernel_.EntityGetGeometry(replacement), &body) : 0;
}

int FreeGeometryChanger::MakeCone(int cone, Change& change) {
  GeometryDefinition shape;
  kernel_.EntityGetGeometryDefinition(cone, shape);
  // For a cone the radius field of the change holds the difference in half angle, in radians. A
  // cone of 0.5 with a change of 0.2 becomes 0.7.
  const double halfAngle = shape.halfAngle + change.GetRadius();
  if (isRecorded_) {
    if (change.GetChange() & Change::Moved) solution_.AddEntityTransform(cone, change.GetTransform());
    solution_.AddEntityHalfAngleChange(cone, change.GetRadius());
  }
  // A cone exists only strictly between zero and a right angle. A change of -0.5 to a half angle
  // of 0.5 gives 0, so no cone is made and the old one stays.
  if (halfAngle <= 0 || halfAngle >= std::numbers::pi / 2) return 0;
  const QORBody body = interaction_.EntityGetParentBody(cone);
  const int transform = change.GetChange() & Change::Moved ? change.GetBXTransformTag(&update_) : 0;
  bool sense = false;
  return kernel_.ConeCreateFromCone(cone, halfAngle, transform, sense, &body);
}

int FreeGeometryChanger::MakeEllipse(int ellipse, Change& change) {
  const int changes = change.GetChange();
  if (!(changes & (Change::Moved | Change::RadiusChanged | Change::MinorRadiusChanged))) return 0;
  if (isRecorded_) {
    if (changes & Change::Moved) solution_.AddEntityTransform(ellipse, change.GetTransform());
    if (changes & Change::RadiusChanged) solution_.AddEntityMajorRadiusChange(ellipse, change.GetRadius());
    if (changes & Change::MinorRadiusChanged) solution_.AddEntityMinorRadiusChange(ellipse, change.GetRadiusMinor());
  }
  GeometryDefinition shape;
  kernel_.EntityGetGeometryDefinition(ellipse, shape);
  // Both radii come as differences: an ellipse of 8 by 3 with changes of 2 and -1 becomes 10 by 2.
  if (changes & Change::RadiusChanged) shape.radius += change.GetRadius();
  if (changes & Change::MinorRadiusChanged) shape.minorRadius += change.GetRadiusMinor();
  const QORBody body = interaction_.EntityGetParentBody(ellipse);
  // Built at the old position and moved afterwards, so the transform applies to the new ellipse
  // while the old one is untouched.
  return Moved(kernel_.EllipseCreate(shape.position, Dir(shape.axis), Dir(shape.refDirection), shape.radius,
                                     shape.minorRadius, &body),
               change);
}

int FreeGeometryChanger::Moved(int geometry, Change& change) {
  const int transform = change.GetChange() & Change::Moved ? change.GetBXTransformTag(&update_) : 0;
  // A zero from a failed creation is passed through, which lets callers wrap the creation in this
  // call without a test of their own.
  if (geometry && transform) kernel_.GeometryTransform(geometry, transform);
  return geometry;
}

// Whatever names the old geometry names the new one from now on.
void FreeGeometryChanger::Replace(int geometry, int replacement) {
  for (Reference* const reference : Reference::FindInteractionReferences(&interaction_, geometry)) {
    reference->ReplaceEntityTag(replacement);
  }
  interaction_.ReplaceCreatedGeometry(geometry, replacement);
  kernel_.OffsetCurveGroupsReplaceEntity(geometry, replacement);
  // Comes last, when references, the list of created geometry and the offset groups have been
  // turned to the new one.
  kernel_.EntityDelete(geometry);
}

// Points of drawings; one that this update has made is no news.
void FreeGeometryChanger::TrackMovedPoints() const {
  const bool hasDrawings = !interaction_.GetProfiles().empty() || !interaction_.GetThreeDSketches().empty();
  if (!interaction_.TrackingGetTrackChanges() || !hasDrawings || moved_.empty()) return;
  std::vector<int> deleted, modified, created;
  // Asks what has come and gone since the undo mark of the solve; only the created entities are
  // used, to leave them out below.
  interaction_.GetPMarkEntities(update_.GetSolveUndoMark(), deleted, modified, created);
  const std::set<int> isNew(created.begin(), created.end());
  for (const int point : moved_) {
    if (isNew.contains(point) || kernel_.EntityGetGeometryClass(point) != EntityClass::Point) continue;
    TrackingData::CreateBrentaMapData(*interaction_.GetTrackingManager(), QOR::TrackingDataTypeChanged)
        ->AddModifiedTag(point);
  }
}

}  // namespace

// A preview of a failure shows free geometry where it would be.
StepOutcome VirtualGeometryUpdate::Apply(SolvedChanges& changes, StepOutcome soFar) {
  // An outcome that tests true holds a failure. It ends the work here except in the failure
  // preview, and it is returned unchanged, so a later failure of free geometry does not hide the
  // first.
  if (soFar && interaction_->GetPreviewMode() != QOR::PreviewModeFailureOnly) return soFar;
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::TransformVirtualGeom);
  // What also follows another is to move once.
  for (const auto& [geometry, change] : changes.bodyGeometries) changes.freeGeometries.erase(geometry);
  const bool isFreeMoved =
      changes.freeGeometries.empty() || TransformVirtualGeom(changes.freeGeometries, changes.solution);
  // Worked out separately from the free geometries, so geometry of bodies is still moved when
  // those have failed.
  const bool isMoved = changes.bodyGeometries.empty() || TransformVirtualGeom(changes.bodyGeometries, changes.solution);
  if (interaction_->GetPreviewMode() != QOR::PreviewModeAlways) {
    // Waits until both maps are done, as the common curves are to fit the geometry in its final
    // place.
    for (EquivalenceClass* const shared : interaction_->GetEquivalenceClasses()) shared->UpdateCommonCurve();
  }
  if (!soFar && !(isMoved && isFreeMoved)) soFar = Refusal{"kernel", "free geometry cannot follow"};
  return soFar;
}

bool VirtualGeometryUpdate::TransformVirtualGeom(Changes& geometries, SolutionChangeData& solution) {
  FreeGeometryChanger changer(update_, geometries, solution);
  for (auto& [geometry, change] : geometries) {
    const bool isLive = interaction_->GetBXUtils().EntityIsValid(geometry);  // its class may have ended with its faces
    // The first failure ends the loop, and the points moved until then are not tracked.
    if (isLive && !changer.Apply(geometry, change)) return false;
  }
  changer.TrackMovedPoints();
  return true;
}

// What the face change would carry on from a face has to be carried on from a geometry here; and a class follows its
// common geometry.
void VirtualGeometryUpdate::VirtualGeometryPropagateTransforms(SolvedChanges& changes) {
  if (changes.bodyGeometries.empty()) return;
  std::set<const ConfigureConnection*> followed;
  // Walks a copy, since entries are added to the map inside. Geometry reached in this way is not
  // itself a source in this loop, so a change goes one connection far.
  for (const auto& [source, change] : Changes(changes.bodyGeometries)) {
    for (const ConfigureConnection* const connection : edit_.connections.GetDependentObjects(source)) {
      const ConfigureConnectionType type = connection->GetConfigureConnectionType();
      const auto* const mirrored = dynamic_cast<const ConfigureConnectionMirrorSymmetryPair*>(connection);
      const bool isFollowed =
          mirrored || type == ConfigureConnectionTypeOffsetRelation || type == ConfigureConnectionTypeIdenticalEC;
      // Each connection is followed once, from the first source that reaches it, so it does not
      // carry the change back from the other side.
      if (!isFollowed || !connection->IsPure() || !followed.insert(connection).second) continue;
      Change carried = change;
      if (mirrored) {
        Vec position;
        Dir normal;
        KernelMatrix image{};
        mirrored->GetMirrorPlane(position, normal);
        // The partner needs the mirror image of the move: across the plane z = 0, a lift of 3 on
        // one side is a drop of 3 on the other. Where no image can be made, the connection carries
        // nothing.
        if (!interaction_->GetBXUtils().MatrixMirrorInPlane(change.GetTransform(), position, normal, image)) continue;
        carried.SetTransform(image);
      }
      for (const int entity : connection->ConfigureConnectionGetAllFaces()) {
        if (entity != source && interaction_->GetBXUtils().EntityIsGeometry(entity)) {
          // Replaces a change that the geometry may already have had; only the source keeps its
          // own.
          changes.bodyGeometries.insert_or_assign(entity, carried);
        }
      }
    }
  }

  // Uses the enlarged map, so a common geometry that was reached through a connection above passes
  // its change on to its class as well.
  for (const auto& [head, change] : changes.bodyGeometries) {
    if (!interaction_->IsEntityReferenceEquivalenceClassHead(head)) continue;
    const QORBody body = interaction_->EntityGetParentBody(head);
    for (const ConfigureConnection* const connection :
         edit_.connections.GetDependentObjectsOfType(head, ConfigureConnectionTypeIdenticalEC)) {
      const auto* const identical = dynamic_cast<const ConfigureConnectionIdenticalEC*>(connection);
      if (!identical || !identical->IsPure()) continue;
      for (const Object* const member : identical->GetEquivalentClass()->GetMembers()) {
        const auto* const reference = dynamic_cast<const Reference*>(member);
        const int entity = reference ? reference->GetEntityTag() : 0;
        // Members that an earlier step has met keep what was decided for them. Those that are not
        // references give zero and are skipped.
        const bool isChanged = entity && changes.seen.insert(entity).second;
        BXUtils& kernel = interaction_->GetBXUtils();
        if (!isChanged || (!kernel.EntityIsFace(entity) && !kernel.EntityIsEdge(entity))) continue;
        if (interaction_->EntityIsProfileEdge(entity)) changes.changedEdges.insert(entity);
        changes.entities.AddOrUpdateEntityChange(body, entity, change);
      }
    }
  }
}

}  // namespace VOVERAD019
