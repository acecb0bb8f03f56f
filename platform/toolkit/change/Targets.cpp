/*
 * Works out which surface each changed face is to get, which way it then looks and, where known,
 * the motion that takes it there. An offset may refer to another face, so targets are made on
 * demand: asking for one first makes that to which it refers. Finished ones are kept and shared.
 * Blends get no entry.
 */
#include "toolkit/change/Targets.h"

#include <set>

#include "kernel/topology/Walk.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

class Maker {
 public:
  Maker(std::span<const int> faces, std::span<const int> changeOf, std::span<const KYM_FACE_change_s> changes) {
    // A face listed twice keeps its last change. The pointers lead into the caller's span.
    for (std::size_t i = 0; i < faces.size(); ++i) changes_[faces[i]] = &changes[changeOf[i]];
  }

  std::map<int, Target> Make() {
    for (const auto& [face, change] : changes_)
      if (change->token != KYM::Change::Blend) TargetOf(face);
    // Leaves the maker spent: open_ still holds the faces.
    return std::move(targets_);
  }

 private:
  // Of any face; one without a change stays.
  Target TargetOf(int face) {
    const auto known = targets_.find(face);
    if (known != targets_.end()) return known->second;
    const Face& record = model_.Get<Face>(face);
    const Target old{SurfaceOf(model_, record), record.forward, {}};
    const auto change = changes_.find(face);
    if (change == changes_.end() || change->second->token == KYM::Change::Blend) return old;
    // Finished faces returned above, so one met again here is still being made further up.
    Require(open_.insert(face).second, KYM::Error::CannotRebuild);  // faces that wait for each other
    // The right side runs first, so no half-made entry is found meanwhile.
    return targets_[face] = Changed(old, *change->second);
  }

  Target Changed(const Target& old, const KYM_FACE_change_s& change) {
    switch (change.token) {
      case KYM::Change::None:
        return old;
      case KYM::Change::Offset:
        return Offset(old, change);
      case KYM::Change::Transform: {
        const Transform& motion = *model_.Get<TransformItem>(change.transform).value;
        return {old.surface->Transformed(motion), old.forward, motion};
      }
      default:
        Refuse(KYM::Error::CannotRebuild);
    }
  }

  Target Offset(const Target& old, const KYM_FACE_change_s& change) {
    const auto options = Chosen(static_cast<const KYM_FACE_change_offset_o_s*>(change.options));
    if (options.reference == 0) return Moved(old, change.distance);
    const Target reference = TargetOf(options.reference);
    if (!reference.surface) return {};
    Target target = Moved(reference, change.distance);
    // That motion starts from the reference's surface, not from this face's own.
    target.motion.reset();
    // Turned only now, so the distance counts along the reference's outward normal.
    if (options.alignment == KYM::Alignment::Opposed) target.forward = !target.forward;
    return target;
  }

  // Along the outward normal.
  static Target Moved(const Target& target, double distance) {
    // With forward false, a distance of 2 becomes -2 along the surface's normal.
    const double way = target.forward ? distance : -distance;
    Target moved{MakeOffset(target.surface, way), target.forward, {}};
    if (const auto* plane = As<Plane>(target.surface)) moved.motion = Transform::Translation(way * plane->frame.z);
    return moved;
  }

  const Model& model_ = TheModel();
  std::map<int, const KYM_FACE_change_s*> changes_;
  std::map<int, Target> targets_;
  std::set<int> open_;
};

}  // namespace

std::map<int, Target> MakeTargets(std::span<const int> faces, std::span<const int> changeOf,
                                  std::span<const KYM_FACE_change_s> changes) {
  return Maker(faces, changeOf, changes).Make();
}

}  // namespace toolkit
