// What is asked of the faces of a body, and by which rules: known before anything is tried.
#pragma once

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/placing/Placement.h"
#include "toolkit/change/reading/Shape.h"
#include "toolkit/kym_records.h"

namespace toolkit {

struct RebuildOptions {
  bool mergesFaces = true;  // across edges that became needless
  int growingFaces = KYM::GrowingFaces::Automatic;
  KYM_clash_cb clash = nullptr;
  void* context = nullptr;
  bool repairsDistantClashes = false;
  bool mayPass = true;  // else everything must find its place as it stands
};

// Where a face leaves a neighbour, a new face comes between them; else the neighbour follows.
enum class Steps { None, OnSmoothEdges, OnAllEdges };
struct StepRule {
  Steps where = Steps::None;
  std::set<int> exceptEdges = {};  // tags
};

struct Task {
  Task(Net net, const RebuildOptions& options) : options(options), given(net), shape(std::move(net)) {}
  Task(const Task&) = delete;  // the blends look at the shape where it stands
  Task& operator=(const Task&) = delete;

  const RebuildOptions options;
  const Net given;  // the shape before anybody has read more
  Shape shape;
  Blends blends{shape.before, shape.wished, shape.motions};
  Guide guide;
  std::map<int, StepRule> steps;  // by face
  std::set<int> removed;          // the neighbours close the gap
  struct Hole {
    int loop;   // tag
    int level;  // the face to which it goes on; its own where it ends there
  };
  std::map<int, std::vector<Hole>> holes;         // by removed face: those in it that stay
  bool mayGrow = true;                            // whether they may, into the gaps that removed faces leave
  std::set<int> apart;                            // tags of faces that do not become one with others
  std::vector<std::vector<BlendRecipe>> recipes;  // of blends that come on when the gaps are closed, group by group
  std::set<int> passed;                           // faces that others have passed, once that is known
  bool isForeseen = false;                        // nothing changes

  // Whether holes in a removed face go on to another one.
  bool GoesOnLevel(int face) const {
    const auto own = holes.find(face);
    return own != holes.end() && std::ranges::any_of(own->second, [&](const Hole& hole) { return hole.level != face; });
  }
  // Whether two faces, by their tags, may become one where they have come to lie on one surface.
  bool MayBeOne(int face, int other) const;
};

}  // namespace toolkit
