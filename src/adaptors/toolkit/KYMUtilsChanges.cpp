#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitResults.h"

// Heavy changes of the model, which the host can stop.
namespace VOVERAD019 {

namespace {

// Held during a heavy call. The host is told when it ends, and again while nobody can begin to abort.
class HeavyweightLock {
 public:
  HeavyweightLock() : isHeld_(QOR::StaticData::TryLockHeavyweightMutex()) {}
  ~HeavyweightLock() {
    if (!isHeld_) return;
    QOR::StaticData::UnlockHeavyweightMutex();
    QOR::StaticData::SetCodePositionReached(QOR::CodePositionHeavyCallUnlocked);
    QOR::StaticData::LockAbortMutex();
    QOR::StaticData::SetCodePositionReached(QOR::CodePositionAbortLocked);
    QOR::StaticData::UnlockAbortMutex();
  }
  HeavyweightLock(const HeavyweightLock&) = delete;
  HeavyweightLock& operator=(const HeavyweightLock&) = delete;

  bool IsHeld() const { return isHeld_; }

 private:
  bool isHeld_;
};

// An abort after the call does not undo it: the caller rolls back.
template <class Function, class... Arguments>
int RunAbortable(const char* name, Function* function, const Arguments&... arguments) {
  const JournalledCall journal(name, false);
  QOR::StaticData::SetCodePositionReached(QOR::CodePositionHeavyCallWanted);
  const HeavyweightLock lock;
  if (!lock.IsHeld()) return KYMUtils::kAborted;

  bool abort = false;
  QOR::StaticData::SetAbortableCodePositionReached(QOR::CodePositionHeavyCallBegins, abort);
  if (abort) return KYMUtils::kAborted;
  const int error = function(arguments...);
  const bool wasAborted = error == KYMUtils::kAborted;
  QOR::StaticData::SetAbortableCodePositionReached(
      wasAborted ? QOR::CodePositionHeavyCallAborted : QOR::CodePositionHeavyCallDone, abort);
  return abort ? KYMUtils::kAborted : error;
}

}  // namespace

int KYMUtils::FaceChange(QOR::Version version, const KernelTags& faces, const std::vector<int>& changeOf,
                         const std::vector<KYM_FACE_change_s>& changes, double tolerance,
                         const KYM_FACE_change_o_s& options, KYM_ENTITY_track_r_s* tracking) {
  return RunAbortable(KYM_NAMED(KYM_FACE_change), Count(faces), faces.data(), changeOf.data(), Count(changes),
                      changes.data(), tolerance, OptionsFor(version, options), tracking);
}

int KYMUtils::FaceCopy(QOR::Version version, const KernelTags& faces, const KYM_FACE_copy_o_s& options, KernelTag& body,
                       KYM_ENTITY_track_r_s* tracking) {
  return RunAbortable(KYM_NAMED(KYM_FACE_copy), Count(faces), faces.data(), OptionsFor(version, options), &body,
                      tracking);
}

int KYMUtils::FaceCut(QOR::Version version, const KernelTags& faces, const KYM_FACE_cut_o_s& options, KernelTag& body,
                      KYM_ENTITY_track_r_s* tracking) {
  return RunAbortable(KYM_NAMED(KYM_FACE_cut), Count(faces), faces.data(), OptionsFor(version, options), &body,
                      tracking);
}

int KYMUtils::FaceDelete(QOR::Version version, const KernelTags& faces, const KYM_FACE_delete_o_s& options,
                         KYM_ENTITY_track_r_s* tracking) {
  return RunAbortable(KYM_NAMED(KYM_FACE_delete), Count(faces), faces.data(), OptionsFor(version, options), tracking);
}

int KYMUtils::FaceReorderBlends(QOR::Version version, const KernelTags& blends, const KernelTags& others,
                                const KYM_FACE_reorder_blends_o_s& options, KYM_ENTITY_track_r_s* tracking) {
  return RunAbortable(KYM_NAMED(KYM_FACE_reorder_blends), Count(blends), blends.data(), Count(others), others.data(),
                      OptionsFor(version, options), tracking);
}

int KYMUtils::BodyPaste(QOR::Version version, KernelTag target, KernelTag tool, KernelTag transf,
                        const KYM_BODY_paste_o_s& options, KYM_ENTITY_track_r_s* tracking) {
  return RunAbortable(KYM_NAMED(KYM_BODY_paste), target, tool, transf, OptionsFor(version, options), tracking);
}

int KYMUtils::BodyHollow(QOR::Version version, KernelTag body, double outwards, double inwards, double tolerance,
                         const KYM_BODY_hollow_o_s& options, KYM_ENTITY_track_r_s* tracking) {
  return RunAbortable(KYM_NAMED(KYM_BODY_hollow), body, outwards, inwards, tolerance, OptionsFor(version, options),
                      tracking);
}

}  // namespace VOVERAD019
