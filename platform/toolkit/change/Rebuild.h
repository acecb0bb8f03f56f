// A change of faces of one body: brings its boundaries in line with their new surfaces, and writes it.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "toolkit/change/building/Build.h"
#include "toolkit/change/building/Task.h"
#include "toolkit/change/judging/Clashes.h"
#include "toolkit/change/passing/Passing.h"

namespace toolkit {

struct Case;

class Rebuild {
 public:
  explicit Rebuild(Net net, const RebuildOptions& options = {}) : task_(std::move(net), options) {}

  void SetSurface(int face, const SurfacePtr& surface, bool forward) { task_.shape.SetSurface(face, surface, forward); }
  // Took the old surface to the new one: edges between faces that move alike just move.
  void SetMotion(int face, const Transform& motion) { task_.shape.motions[face] = motion; }
  void SetSteps(int face, const StepRule& rule) {
    if (rule.where != Steps::None) task_.steps[face] = rule;
  }
  // The face is a blend and follows those beneath.
  void SetBlend(int face, const KYM_FACE_change_blend_o_s& wish) { task_.blends.Add(face, wish); }
  void SetBeside(int face, const Clearance& clearance) { task_.blends.AddBeside(face, clearance); }
  void SetGuide(const Guide& guide) { task_.guide = guide; }
  // The face does not become one with another that it meets in one plane.
  void KeepApart(int face) { task_.apart.insert(task_.shape.before.faces[face].tag); }
  // The neighbours close the gap.
  void Remove(int face) { task_.removed.insert(face); }
  // A hole in such a face goes on to another one, or ends where it does.
  void LeaveHole(int face, int loop, int level) {
    const Net::Face& there = task_.shape.before.faces[level];
    SetSurface(face, there.surface, there.forward);  // which the blends round them follow
    task_.holes[face].push_back({loop, level});
  }
  // Its surface has shrunk to nothing. What it went round is gone with it, and no neighbour grows there.
  void Vanish(int face);

  // Blends that come on when the gaps are closed, one group after the other.
  void PutOnAfterwards(const std::vector<BlendRecipe>& recipes) { task_.recipes.push_back(recipes); }

  // The body is changed, and what became of its entities told, or it answers that it is refused.
  std::optional<kernel::Refusal> Run(std::vector<kernel::Event>& events);
  // The body as that would leave it; none where it would fail. Nothing changes.
  std::optional<Made> Foresee();

 private:
  bool Change();
  bool PlaceAll(Net& placed);
  void FindWhatWasPassed(const Net& placed, const std::vector<int>& feet);
  bool GoThrough(std::span<bool (*const)(Case&)> ways, const Net& placed);
  bool GoOverBevels(std::span<bool (*const)(Case&)> ways, Net placed);
  bool Go(const std::function<bool(Case&)>& way);
  bool Accept(const Shape& shape, const Proposal& proposal, const Made& made);

  Task task_;
  Clashes clashes_{task_.shape, task_.options.clash, task_.options.context};
  Search search_{
      [this](const Shape& shape, const Proposal& proposal, const Made& made) { return Accept(shape, proposal, made); }};
  Faults faults_;                // of the first try
  Passings passings_;            // and what had been passed then
  bool hasPassedBevel_ = false;  // a body that was refused
  bool goesOverBevels_ = false;  // once
  std::vector<kernel::Event> events_;
  Made foreseen_;
};

}  // namespace toolkit
