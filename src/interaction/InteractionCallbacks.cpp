/*
 * Stores the functions that the host registers and hands them out to the rest of the program.
 * Nearly all live in state_->callbacks and are written through Change, so undo restores an earlier
 * registration; the remake callback is a plain member outside that state. Callbacks that belong
 * together are replaced by one joint setter. Only the post-apply callback is also called from
 * here, with its transform converted to a plain array.
 */
#include "geometry/Xform.h"
#include "host/Result.h"
#include "interaction/InteractionState.h"

namespace VOVERAD019 {

#define QOR_CALLBACK_GETTER(Type, Name, member) \
  QOR::Type InteractionBase::Get##Name() const { return state_->callbacks->member; }
// Adds a setter to the getter. Passing null unregisters the callback, and that too can be undone.
#define QOR_CALLBACK(Type, Name, member)  \
  QOR_CALLBACK_GETTER(Type, Name, member) \
  void Interaction::Set##Name(QOR::Type callback) { Change(state_->callbacks).member = callback; }

// The first four get their own setter; the other seven get a getter only, because the functions
// below set them in groups or with a flag.
QOR_CALLBACK(FeatureProcedureCallback, FeatureProcedureCallback, featureProcedure)
QOR_CALLBACK(FeatureTransformCallback, FeatureTransformCallback, featureTransform)
QOR_CALLBACK(ReplaceToolBodyCallback, ReplaceToolBodyCallback, replaceToolBody)
QOR_CALLBACK(FeaturePostApplyCallback, FeaturePostApplyCallback, featurePostApply)
QOR_CALLBACK_GETTER(ComplexFeatureRemoveCallback, ComplexFeatureProcedureRemoveCallback, complexFeatureRemove)
QOR_CALLBACK_GETTER(ComplexFeatureRecreateCallback, ComplexFeatureProcedureRecreateCallback, complexFeatureRecreate)
QOR_CALLBACK_GETTER(ComplexFeaturePriorityCallback, ComplexFeaturePriorityCallback, complexFeaturePriority)
QOR_CALLBACK_GETTER(ComplexFeatureConstructionCallback, ComplexFeatureConstructionCallback, complexFeatureConstruction)
QOR_CALLBACK_GETTER(RigidFeatureRemoveCallback, RigidFeatureProcedureRemoveCallback, rigidFeatureRemove)
QOR_CALLBACK_GETTER(RigidFeatureRecreateCallback, RigidFeatureProcedureRecreateCallback, rigidFeatureRecreate)
QOR_CALLBACK_GETTER(SurfaceExtensionCallback, SurfaceExtensionCallback, surfaceExtension)

// Undo leaves this one alone.
QOR::FeatureRemakeCallback InteractionBase::GetFeatureRemakeCallback() const { return featureRemake_; }
void Interaction::SetFeatureRemakeCallback(QOR::FeatureRemakeCallback callback) { featureRemake_ = callback; }

void Interaction::SetComplexProceduralFeatureCallbacks(QOR::ComplexFeatureRemoveCallback remove,
                                                       QOR::ComplexFeatureRecreateCallback recreate,
                                                       QOR::ComplexFeaturePriorityCallback priority,
                                                       QOR::ComplexFeatureConstructionCallback construction) {
  // One report covers all four, so undo brings them back together. Each is overwritten, and a null
  // argument clears the one it stands for.
  InteractionCallbacks& callbacks = Change(state_->callbacks);
  callbacks.complexFeatureRemove = remove;
  callbacks.complexFeatureRecreate = recreate;
  callbacks.complexFeaturePriority = priority;
  callbacks.complexFeatureConstruction = construction;
}

void Interaction::SetRigidProceduralFeatureRemoveRecreateCallbacks(QOR::RigidFeatureRemoveCallback remove,
                                                                   QOR::RigidFeatureRecreateCallback recreate) {
  InteractionCallbacks& callbacks = Change(state_->callbacks);
  callbacks.rigidFeatureRemove = remove;
  callbacks.rigidFeatureRecreate = recreate;
  // One of the two is enough: a null remove with a recreate still gives true. Whoever relies on
  // RPFRemoveRecreateCallbacksAreSet must therefore test the pointer it is about to call.
  callbacks.areRigidFeatureCallbacksRegistered = remove || recreate;
}

bool Interaction::RPFRemoveRecreateCallbacksAreSet() const {
  return state_->callbacks->areRigidFeatureCallbacksRegistered;
}

void Interaction::SetSurfaceExtensionCallback(QOR::SurfaceExtensionCallback callback) {
  const InteractionCallbacks& known = *state_->callbacks;
  // Setting the same callback again reports no change to undo. The flag is compared as well, so
  // that it cannot stay out of step with the pointer.
  if (known.surfaceExtension == callback && known.isSurfaceExtensionRegistered == (callback != nullptr)) return;
  InteractionCallbacks& callbacks = Change(state_->callbacks);
  callbacks.surfaceExtension = callback;
  callbacks.isSurfaceExtensionRegistered = callback;
}

bool Interaction::SurfaceExtensionCallbackIsSet() const { return state_->callbacks->isSurfaceExtensionRegistered; }

QOR::ClashCallback InteractionBase::GetClashCallback(void** userData, const char** name) const {
  const InteractionCallbacks& callbacks = *state_->callbacks;
  if (userData) *userData = callbacks.clashUserData;
  if (name) *name = callbacks.clashName;
  return callbacks.clash;
}

// What userData points to is not copied, so it has to outlive the registration, including one that
// undo brings back.
void Interaction::SetClashCallback(QOR::ClashCallback callback, void* userData, const char* name) {
  InteractionCallbacks& callbacks = Change(state_->callbacks);
  callbacks.clash = callback;
  callbacks.clashUserData = userData;
  callbacks.clashName = name;
}

void Interaction::CallFeaturePostApplyCallback(int feature, int body, const Xform& transform, bool hasTransform) {
  const QOR::FeaturePostApplyCallback callback = state_->callbacks->featurePostApply;
  if (!callback) return;
  // Without a transform the host still gets a valid matrix, the identity, and hasTransform tells
  // it which case applies.
  const KernelMatrix matrix = (hasTransform ? transform : Xform::Identity()).ToKernelTransform();
  double rows[4][4];
  // Fills row by row: element 6 goes to rows[1][2].
  for (int i = 0; i < 16; ++i) rows[i / 4][i % 4] = matrix[i];
  // Nothing reads this after the call, so a failure in the callback does not reach the caller.
  QOR::ResultType ignored = QOR::ResultTypeSuccess;
  callback(GetTag(), feature, body, rows, hasTransform, ignored);
}

}  // namespace VOVERAD019
