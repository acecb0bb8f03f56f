#pragma once

#include <map>
#include <set>
#include <vector>

namespace VOVERAD019 {

class Interaction;

// Thickness faces of plates that a configure has met and not decided yet, each with the level at which it was found.
class NonRigidThicknessFaceRecord {
 public:
  explicit NonRigidThicknessFaceRecord(Interaction& interaction) : interaction_(interaction) {}

  void Add(int face, int level) { levels_.try_emplace(face, level); }  // the first level stays
  void Remove(int face) { levels_.erase(face); }
  bool Contains(int face) const { return levels_.contains(face); }
  bool IsEmpty() const { return levels_.empty(); }
  int GetValue(int face) const;  // its level; 0 when it is not there
  std::vector<int> GetFaces() const;

  // Those that rest on the face, and the one under which it stays variational.
  bool AreDependentComplexFeaturesIn(int face, const std::set<int>& features) const;

 private:
  Interaction& interaction_;
  std::map<int, int> levels_;  // by face
};

}  // namespace VOVERAD019
