#pragma once

#include <memory>
#include <vector>

#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class FoundRelationDataArray;
class Interaction;
class RelationClass;
class RelationFinderInfo;

// Sorts references into classes that share a plane or an axis, so that each is tied together by few relations instead
// of one for each pair.
class RelationClassFinder {
 public:
  using Classes = std::vector<std::unique_ptr<RelationClass>>;
  using Pairs = std::vector<RefDefPair>;

  explicit RelationClassFinder(Interaction* interaction) : interaction_(interaction) {}

  // Adds the classes of two members or more: coplanar, concentric and coplaxis ones. A stop of the host leaves those
  // that stand by then.
  QOR::ResultType FindRelationClassesWithin(int level, const Pairs& references, Classes& classes);
  // Their relations, which the run takes over.
  QOR::ResultType FindEquivalentRelationsWithin(int level, const Pairs& references, RelationFinderInfo& info,
                                                FoundRelationDataArray& found);

 private:
  struct SortedReferences {
    Pairs planar;
    Pairs axial;
  };
  SortedReferences SortReferencesByGeometry(const Pairs& references) const;
  Pairs GetCoplaxisReferences() const;
  // False when the host stops it.
  bool SortIntoClasses(QOR::RelationType type, int level, const Pairs& references, Classes& classes) const;
  void FindCoplaxisRelationClasses(int level, const Pairs& references, Classes& classes) const;

  Interaction* interaction_;
};

}  // namespace VOVERAD019
