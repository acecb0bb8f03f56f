#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "geometry/Vec.h"

namespace VOVERAD019 {

class Interaction;

// Where a face lies on its surface, or an edge on its curve, and about what it turns by itself: it hangs neither on
// where the geometry has its origin nor on how edges are parted, and goes where the entity goes, as the middle of a box
// does not. Of anything else it is where the geometry lies. With an interaction, which knows blends and chamfers, a
// face reaches to its sharp corners: what they take of it changes as it turns.
Vec FindMiddleOfEntity(int entity, Interaction* interaction = nullptr);

// For as long as the model stays as it is: no middle is looked for twice. That takes long where a face has many edges,
// or where a part stands in many places. One within another shares what is known.
class KnownMiddles {
 public:
  KnownMiddles() {
    if (!current_) current_ = this;
  }
  ~KnownMiddles() {
    if (current_ == this) current_ = nullptr;
  }
  KnownMiddles(const KnownMiddles&) = delete;
  KnownMiddles& operator=(const KnownMiddles&) = delete;

  using Supports = std::optional<std::set<int>>;  // of a blend or chamfer

  // What a neighbour of the face that is asked about rests on. Thousands of holes have the same two.
  static const Supports& FindSupports(int neighbour, Interaction* interaction);

 private:
  friend Vec FindMiddleOfEntity(int entity, Interaction* interaction);

  static KnownMiddles* current_;
  std::map<std::pair<int, Interaction*>, Vec> middles_;
  std::map<std::pair<int, Interaction*>, Supports> supports_;
};

// That of all their points. None without a length.
std::optional<Vec> FindMiddleOfEdges(const std::vector<int>& edges);

}  // namespace VOVERAD019
