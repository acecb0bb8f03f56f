#pragma once

#include <array>
#include <optional>

#include "geometry/Dir.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class ReferenceBase;
class Relation;

// A directed distance holds two points, and what moves with each is the face that lies most across its direction. Such
// a face is chosen among those that meet at the point, or that the point is held on.
class MostNormal {
 public:
  struct End {
    RefDefPair point;
    RefDefPair face;
  };
  // Of both ends; none when one of them has no such face, and for other relations.
  static std::optional<std::array<End, 2>> GetMostNormalFaces(const Relation& relation);
  // A face that supports the end counts before all others. None when two lie equally well.
  static std::optional<RefDefPair> GetMostNormalFace(const Relation& relation, const ReferenceBase& end,
                                                     const ReferenceBase& direction);

 private:
  friend class MostNormalTester;

  static std::optional<Dir> GetDefiningDirection(const ReferenceBase& direction);  // none once its entity is gone
};

}  // namespace VOVERAD019
