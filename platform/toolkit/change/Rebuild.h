// Brings the boundaries of a net in line with new surfaces of its faces, and writes it.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "toolkit/change/Blends.h"
#include "toolkit/change/Gaps.h"

namespace toolkit {

class Placement;

class Rebuild {
 public:
  explicit Rebuild(const Net& net) : before_(net), net_(net), motions_(net.faces.size()) {}

  void SetSurface(int face, const SurfacePtr& surface, bool forward);
  // Took the old surface to the new one: edges between faces that move alike just move.
  void SetMotion(int face, const Transform& motion) { motions_[face] = motion; }
  // The face is a blend and follows those beneath.
  void SetBlend(int face, const KYM_FACE_change_blend_o_s& wish) { blends_.Add(face, wish); }
  // The neighbours close the gap.
  void Remove(int face) { removed_.insert(face); }

  // A code of KYM::Error. The body is changed when it succeeds, and what became of its entities told.
  int Run(std::vector<kernel::Event>& events);

 private:
  bool Commit(const Net& net);
  bool Try(Net net);
  bool Reverse(const Net& placed);
  bool TakeOutAndClose(const Net& placed, const Placement& faults);

  bool IsPassed(int face, int by, const Net& placed) const;
  void FindPassed(const Net& placed);
  std::vector<int> FacesBeside(int face, const kernel::Box* within) const;
  void Extend(int face);

  Net before_, net_;  // as read, and with new surfaces; all else is worked out on copies
  std::vector<std::optional<Transform>> motions_;
  Blends blends_{before_, net_, motions_};
  std::set<int> removed_;
  std::set<int> passed_;
  std::map<int, std::set<int>> passedBy_;  // by the face that moved
  int code_ = 0;                           // of the first fault
  std::vector<kernel::Event> events_;
};

}  // namespace toolkit
