// What updates of the whole process share: their times, and hooks for tests.

#include "update/UpdateManager.h"

namespace VOVERAD019 {

UpdateManager::Times UpdateManager::times_;
UpdateManager::Hooks UpdateManager::hooks_;

double UpdateManager::GetBuildTime() { return times_.build; }
double UpdateManager::GetSolveTime() { return times_.solve; }
double UpdateManager::GetApplyTime() { return times_.apply; }
double UpdateManager::GetFaceChangeTime() { return times_.faceChange; }
void UpdateManager::SetFaceChangeTime(double seconds) { times_.faceChange = seconds; }
double UpdateManager::GetQ3Time() { return times_.library; }
// Adds to the total and returns the new one.
double UpdateManager::IncrementQ3Time(double seconds) { return times_.library += seconds; }
// The build and library times are left as they are, so the library time goes on adding up over
// resets.
void UpdateManager::ResetUpdateTimes() { times_.solve = times_.apply = times_.faceChange = -1; }

// A null callback takes the hook out again, since CallStatusHook tests it before the call.
void UpdateManager::SetStatusCallback(void (*callback)()) { hooks_.status = callback; }
void UpdateManager::SetDebugPostUpdateCallback(void (*callback)(void*)) { hooks_.postUpdate = callback; }
void UpdateManager::SetDebugFaceChangerCallback(void (*callback)(FaceChanger*)) { hooks_.faceChanger = callback; }

// The hook gets the changer in use, not a copy, so what it alters there takes effect in the
// caller.
void UpdateManager::CallFaceChangerHook(FaceChanger& changer) {
  if (hooks_.faceChanger) hooks_.faceChanger(&changer);
}

void UpdateManager::CallStatusHook() {
  if (hooks_.status) hooks_.status();
}

}  // namespace VOVERAD019
