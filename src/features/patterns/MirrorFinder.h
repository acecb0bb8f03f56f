#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;
class StructureObject;
struct RefDefPair;

// Makes mirrors of the symmetries that a geometric find sees about the declared planes. With several planes the mirrors
// nest: each side of the first plane holds a mirror in the second one, and so on.
class MirrorFinder {
 public:
  explicit MirrorFinder(Interaction& interaction);

  // The host asks for such mirrors of a model without drawings, about planes at right angles to each other. What
  // changes later does not count.
  bool ObjectBasedMirrorFindingIsSupported() const { return isSupported_; }

  struct Found {
    std::vector<StructureObject*> existing;  // from an earlier find, perhaps longer now
    std::vector<StructureObject*> created;

    bool IsEmpty() const { return existing.empty() && created.empty(); }
  };
  // Of all that symmetries tie to the seed, which is done once for each find.
  Found FindObjectBasedGeometricMirrors(const RefDefPair& seed) const;

 private:
  Interaction& interaction_;
  const bool isSupported_;
};

}  // namespace VOVERAD019
