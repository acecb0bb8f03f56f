#pragma once

#include <deque>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "common/TagSet.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class BendConstruction;
class ContourFlange;
class CoordinateSystem;
class EquivalenceClass;
class Interaction;
class Mirror;
class MirrorManager;
class Object;
class Pattern;
class PlateConstruction;
class Reference;
class ReferenceBase;
class Relation;
struct SheetMetalRecords;

// Which faces move with what is selected, so that a configure must not hold them to its directions: the seeds, and all
// that the model's structure binds to them. Without seeds there are none.
class OrtholockFaceExcluder {
 public:
  explicit OrtholockFaceExcluder(Interaction& interaction) : interaction_(interaction) {}

  void SetInitialSeeds(const std::vector<RefDefPair>& seeds) { seeds_ = seeds; }
  void SetGeneralCornerData(const SheetMetalRecords& records) { corners_ = &records; }  // they outlive it
  void SetMirrorManager(MirrorManager* mirrors) { mirrors_ = mirrors; }
  // What was made for a bend while it was configured: being perpendicular to it binds nothing.
  void AddExcludedFaces(const QOR::Array<int>& constructions);
  void RequestRebuildAndClearExcludedList();

  bool IsExcluded(const RefDefPair& pair);
  int GetExcludedCount() const { return static_cast<int>(excluded_.size()); }

 private:
  friend class ConfigureManagerBaseTester;

  using Pairs = std::vector<RefDefPair>;

  void BuildExcludedList();
  void ReachFrom(const RefDefPair& pair);
  void Reach(const RefDefPair& pair);
  void Reach(const ReferenceBase* reference);  // nothing without one
  template <class Values>
  void ReachAll(const Values& values) {
    for (const auto& value : values) Reach(value);
  }

  // What the model itself binds to a face. It is looked up once.
  const Pairs& GetBoundByModel(const RefDefPair& face);
  Pairs FindBoundByFeatures(const RefDefPair& face);
  Pairs FindBoundByPlate(const RefDefPair& face);
  Pairs FindBoundByCoordinateSystem(const CoordinateSystem& system);
  void ReachPlatesOfCorners(int face);

  // What objects bind to it. [OrtholockExclusionObjects.cpp]
  std::vector<Object*> GetUsers(const Reference& reference) const;
  void ReachThrough(Object* object, const RefDefPair& pair, Reference& reference);
  bool IsBinding(const Relation& relation, const RefDefPair& pair);
  void ReachThroughRelation(const Relation& relation, const RefDefPair& pair);
  void ReachThroughPattern(Pattern& pattern, const RefDefPair& pair);
  void ReachOccurrences(Pattern& pattern, const RefDefPair& pair);
  void ReachThroughClass(EquivalenceClass* equivalenceClass);
  void ReachThroughBend(const BendConstruction& bend);
  void ReachThroughPlate(const PlateConstruction& plate, const RefDefPair& pair);
  void ReachThroughFlange(ContourFlange& flange, const RefDefPair& pair);
  void ReachThroughMirror(const Mirror& mirror, const RefDefPair& pair, Reference& reference);

  Interaction& interaction_;
  const SheetMetalRecords* corners_ = nullptr;
  MirrorManager* mirrors_ = nullptr;
  Pairs seeds_;
  std::set<int> constructions_;
  std::map<RefDefPair, Pairs, RefDefPairLessThan> boundByModel_;
  std::map<int, std::set<std::pair<int, int>>> bendPartners_;  // by feature

  // Since the last request to build again.
  std::set<RefDefPair, RefDefPairLessThan> excluded_;
  std::deque<RefDefPair> reached_;                                          // still to go on from
  std::set<TaggedEntity*, TaggedEntityPtrLessThan> passed_;                 // objects that bind the same to each face
  TagSet passedClasses_;                                                    // with all that they lead to
  std::map<Pattern*, std::set<int>, TaggedEntityPtrLessThan> passedFaces_;  // of patterns whose occurrences may change
  bool isBuilt_ = false;
};

}  // namespace VOVERAD019
