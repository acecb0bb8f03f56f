#pragma once

#include <set>
#include <utility>
#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class FoundRelationship;
class Interaction;
class Reference;
class Relation;

// Looks for faces that are symmetric to others about planes that stand still in the present solve. It goes through each
// symmetry once.
class MirroredFaces {
 public:
  explicit MirroredFaces(Interaction& interaction) : interaction_(interaction) {}

  // Each with the plane.
  std::vector<std::pair<int, int>> Find(const std::set<int>& faces);

 private:
  using Pairs = std::vector<std::pair<RefDefPair, RefDefPair>>;

  void GetSymmetricFacesFromRelations(int face, const std::set<int>& faces);
  void AddPartners(const Relation& relation, const std::set<int>& faces);
  void GetSymmetricFacesFromFoundRelationships(int face, const std::set<int>& faces);
  bool StandsStill(const RefDefPair& plane) const;

  Interaction& interaction_;
  std::set<int> relations_;
  std::set<int> relationships_;
  std::set<int> visited_;  // of the face at hand
  std::vector<std::pair<int, int>> found_;
};

}  // namespace VOVERAD019
