#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class FoundRelationship;
class Object;

// Symmetries found about one plane after the other, each taking up where the last one ends.
class SymmetryChain {
 public:
  explicit SymmetryChain(const std::vector<FoundRelationship*>& relationships);

  const std::vector<FoundRelationship*>& GetMemberSymmetricRelationships() const { return relationships_; }
  const std::vector<RefDefPair>& GetSymmetryPlanes() const { return planes_; }  // each once

  // What was made from it, which the interaction owns.
  const std::vector<Object*>& GetFrameworkObjects() const { return frameworkObjects_; }
  void SetFrameworkObjects(const std::vector<Object*>& objects) { frameworkObjects_ = objects; }
  void ClearFrameworkObjects() { frameworkObjects_.clear(); }
  bool IsFrameworkVisited() const { return isFrameworkVisited_; }  // while objects are made
  void SetFrameworkVisited(bool isVisited) { isFrameworkVisited_ = isVisited; }

 private:
  std::vector<FoundRelationship*> relationships_;
  std::vector<RefDefPair> planes_;
  std::vector<Object*> frameworkObjects_;
  bool isFrameworkVisited_ = false;
};

}  // namespace VOVERAD019
