/*
 * Sorts references by geometry into planar and axial lists, builds classes from them, and turns
 * the classes into relations. Coplanar and concentric classes come from one pass over a list, with
 * NearbyClasses cutting down the comparisons. Coplaxis classes need a reference from the options
 * and two passes over the axial list, first for axes that give a plane and then for those that
 * merely lie in one. Classes with fewer than two members are dropped before they are handed out,
 * and the host can stop the work between steps.
 */
#include "relations/RelationClassFinder.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/ObliquePlace.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/FoundRelationData.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationClass.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {
namespace {

using Candidate = RelationClass::Candidate;
using Classes = RelationClassFinder::Classes;

// Classes by the place of their plane or axis, so that each reference is compared with few of them.
class NearbyClasses {
 public:
  explicit NearbyClasses(QOR::RelationType type) : isPlanar_(type == QOR::RelationTypeCoPlanar) {}

  // The entry holds a bare pointer. The list of the caller owns the class through a unique_ptr, so
  // the list may grow, but no class may be dropped while this object is in use.
  void Add(const Candidate& first, RelationClass* made) { places_.emplace(GetPlace(first), Entry{count_++, made}); }

  // The first that takes it; null when none does.
  RelationClass* Find(const Candidate& candidate) const {
    // The slack grows with the place: at 100 it is 1.01e-4. It only narrows the search, and
    // IsReferenceRelated decides.
    const double place = GetPlace(candidate), slack = kSlack * (1 + std::abs(place));
    Entry found;
    const auto last = places_.upper_bound(place + slack);
    for (auto near = places_.lower_bound(place - slack); near != last; ++near) {
      const Entry& entry = near->second;
      // The map is ordered by place and not by age, so the lowest order number is kept: the answer
      // is the oldest class that takes the candidate. Asking the order first spares the geometry
      // test for younger ones.
      const bool isEarlier = !found.relationClass || entry.order < found.order;
      if (isEarlier && entry.relationClass->IsReferenceRelated(candidate)) found = entry;
    }
    return found.relationClass;
  }

 private:
  static constexpr double kSlack = 1e-6;
  struct Entry {
    int order = 0;
    RelationClass* relationClass = nullptr;
  };

  double GetPlace(const Candidate& candidate) const {
    // The place belongs to the whole plane or line, not to the point that happens to describe it.
    // Different planes can share a place, for example all those through the origin.
    return isPlanar_ ? DistancePointToPlane(Vec(), candidate.position, candidate.direction)
                     : GetObliquePlace(ProjectPointOnLine(Vec(), candidate.position, candidate.direction));
  }

  const bool isPlanar_;
  std::multimap<double, Entry> places_;
  int count_ = 0;
};

bool SharePlane(const RelationClass& a, const RelationClass& b) {
  return ArePlanesCoincident(a.GetPosition(), a.GetDirection(), b.GetPosition(), b.GetDirection());
}

bool AddToClassOfPlane(const Candidate& candidate, const RelationClass& plane, const Classes& classes) {
  for (const auto& relationClass : classes) {
    if (!SharePlane(*relationClass, plane)) continue;
    // This has to come before IsReferenceRelated, which answers false for a pair that is already a
    // member; the caller would then make a second class for the same plane.
    if (relationClass->ContainsReference(candidate.pair)) return true;
    // A class on the same plane can still refuse the candidate, for instance when it belongs to
    // another body, so the search goes on.
    if (!relationClass->IsReferenceRelated(candidate)) continue;
    relationClass->AddReference(candidate);
    return true;
  }
  return false;
}

void DropSmallClasses(Classes& classes) {
  std::erase_if(classes, [](const auto& relationClass) { return relationClass->GetReferenceCount() < 2; });
}

}  // namespace

// An entity that is seen in an instance also takes part by itself.
RelationClassFinder::SortedReferences RelationClassFinder::SortReferencesByGeometry(const Pairs& references) const {
  const GeometricFindOptions& options = *BaseOf(interaction_)->GetGeometricFindOptions();
  std::set<RefDefPair, RefDefPairLessThan> seen;
  SortedReferences sorted;
  for (const RefDefPair& pair : references) {
    if (!seen.insert(pair).second || !options.ShouldFindUseVirtualGeometry(pair.entity, pair.instance)) continue;
    const EntityClass geometry = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(pair.entity);
    if (!options.IsGeometryTypeWanted(geometry)) continue;
    // The capture is worked out once, when the lambda is made, so a torus in an instance puts both
    // itself and its twin into both lists. A twin met before, through another instance or by
    // itself, is not listed again.
    const auto add = [&, isTwinNew = pair.instance && seen.insert({pair.entity, nullptr}).second](Pairs& list) {
      list.push_back(pair);
      if (isTwinNew) list.push_back({pair.entity, nullptr});
    };
    const bool isTorus = geometry == EntityClass::Torus;
    if (geometry == EntityClass::Plane || isTorus) add(sorted.planar);
    if (geometry == EntityClass::Cylinder || geometry == EntityClass::Cone || geometry == EntityClass::Circle ||
        isTorus) {
      add(sorted.axial);
    }
  }
  return sorted;
}

RelationClassFinder::Pairs RelationClassFinder::GetCoplaxisReferences() const {
  Pairs pairs;
  const auto addNew = [&pairs](const RefDefPair& pair) {
    if (std::ranges::find(pairs, pair) == pairs.end()) pairs.push_back(pair);
  };
  for (const Reference* const reference : BaseOf(interaction_)->GetGeometricFindOptions()->GetCoplaxisReferences()) {
    const int entity = reference->GetEntityTag();
    addNew({entity, reference->GetInstance()});
    // The twin without an instance gives classes inside the body, while the reference in its
    // instance gives classes of free members.
    if (reference->GetInstance() && QORBody::QORBodyOfEntity(entity).IsNotNull()) addNew({entity, nullptr});
  }
  return pairs;
}

bool RelationClassFinder::SortIntoClasses(QOR::RelationType type, int level, const Pairs& references,
                                          Classes& classes) const {
  const int position =
      type == QOR::RelationTypeCoPlanar ? QOR::CodePositionCoplanarClasses : QOR::CodePositionConcentricClasses;
  NearbyClasses near(type);
  for (const RefDefPair& pair : references) {
    if (QOR::StaticData::IsStoppedAt(position)) return false;
    const Candidate candidate(interaction_, pair);
    // What only places its part is related to nothing in it.
    if (candidate.body.IsNotNull() && candidate.behaviour == QOR::ReferenceBehaviourPositioning) continue;
    RelationClass* relationClass = near.Find(candidate);
    if (!relationClass) {
      relationClass = classes.emplace_back(RelationClass::Create(interaction_, type, level)).get();
      near.Add(candidate, relationClass);
    }
    // When this refuses the first candidate of a new class, the class stays empty and is dropped
    // later unless another candidate fills it.
    relationClass->AddReference(candidate);
  }
  return true;
}

void RelationClassFinder::FindCoplaxisRelationClasses(int level, const Pairs& references, Classes& classes) const {
  std::vector<Candidate> candidates;
  const Pairs coplaxisReferences = GetCoplaxisReferences();
  if (coplaxisReferences.empty()) return;
  for (const RefDefPair& pair : references) candidates.emplace_back(interaction_, pair);

  for (const RefDefPair& reference : coplaxisReferences) {
    const Dir along = Candidate(interaction_, reference).direction;
    for (const Candidate& candidate : candidates) {
      if (AreDirsParallel(candidate.direction, along)) continue;
      auto made = RelationClass::Create(interaction_, QOR::RelationTypeCoPlaxis, level, reference);
      if (!made->IsReferenceCompatible(candidate)) continue;
      made->AddReference(candidate);
      // When a class already has this plane and takes the candidate, the new one is thrown away.
      // That includes classes of earlier references, so two parallel references do not double
      // their planes.
      if (!AddToClassOfPlane(candidate, *made, classes)) classes.push_back(std::move(made));
    }
    // An axis along the reference gives no plane, but can lie in several.
    for (const Candidate& candidate : candidates) {
      // With the reference along z, a z axis through the origin lies in both the plane x = 0 and
      // the plane y = 0, and joins both classes. This pass comes second because the planes must
      // exist first.
      if (!AreDirsParallel(candidate.direction, along)) continue;
      for (const auto& relationClass : classes) {
        if (relationClass->IsReferenceRelated(candidate)) relationClass->AddReference(candidate);
      }
    }
    DropSmallClasses(classes);
  }
}

QOR::ResultType RelationClassFinder::FindRelationClassesWithin(int level, const Pairs& references, Classes& classes) {
  const SortedReferences sorted = SortReferencesByGeometry(references);
  Classes coplanar, concentric, coplaxis;
  // A stop in the coplanar pass skips the concentric one too, and either stop skips coplaxis; what
  // was sorted by then is still handed out below.
  const bool isComplete = SortIntoClasses(QOR::RelationTypeCoPlanar, level, sorted.planar, coplanar) &&
                          SortIntoClasses(QOR::RelationTypeConcentric, level, sorted.axial, concentric);
  if (isComplete) FindCoplaxisRelationClasses(level, sorted.axial, coplaxis);
  for (Classes* const found : {&coplanar, &concentric, &coplaxis}) {
    DropSmallClasses(*found);
    std::ranges::move(*found, std::back_inserter(classes));
  }
  return isComplete ? QOR::ResultTypeSuccess : QOR::ResultTypeAborted;
}

QOR::ResultType RelationClassFinder::FindEquivalentRelationsWithin(int level, const Pairs& references,
                                                                   RelationFinderInfo& info,
                                                                   FoundRelationDataArray& found) {
  Classes classes;
  // Any result but success returns here, which relies on success being zero.
  if (const QOR::ResultType result = FindRelationClassesWithin(level, references, classes)) return result;
  for (const auto& relationClass : classes) {
    const int made = relationClass->GenerateMinimalRelationSet(info, found);
    // The first class appends even when it made nothing, so that relations which found held on
    // entry are passed on too. Appending class by class lets Join find the relations of earlier
    // classes as known.
    if (made > 0 || relationClass == classes.front()) info.GetFoundRelations().Append(found);
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionRelationClassesMerge)) return QOR::ResultTypeAborted;
  }
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
