#pragma once

#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "common/TagSet.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/QORPart.h"
#include "relations/finder/PossiblePartners.h"

namespace VOVERAD019 {

// The entities of one body, each list asked for once.
struct GeometricFinder::BodyEntities {
  using Tags = std::vector<int>;

  std::optional<Tags> faces;
  std::optional<Tags> edges;
  std::optional<Tags> vertices;
  std::optional<Tags> virtualGeometries;
};

// What the seeds of one part can be compared with, or all that is placed.
struct GeometricFinder::Reachable {
  Reachable(GeometricFinder& finder, Pairs reached) : pairs(std::move(reached)), partners(finder, pairs) {}
  Reachable(const Reachable&) = delete;
  Reachable& operator=(const Reachable&) = delete;

  const Pairs pairs;
  PossiblePartners partners;

  // Positions in the list: where the instances of a part show something, and all others.
  struct OfPart {
    std::vector<const Instance*> shownBy;  // for each position; null for the others
    std::vector<std::size_t> elsewhere;
    std::map<const Instance*, std::vector<std::size_t>> inInstance;
  };
  OfPart& GetOfPart(const QORPart& part);
  Pairs GetWithoutImages(const Instance& instance);  // without what other instances of its part show

 private:
  std::map<QORPart, OfPart, QORPartLessThan> byPart_;
};

// What one setup looks at.
struct GeometricFinder::Scope {
  TagSet testedEntities, ignoredEntities;
  bool areExclusionsKnown = false;  // whether those of patterns are among them
  // Whether a plane is only that of rims of flat faces, of which none is ignored.
  std::unordered_map<const FoundRelationship*, bool> planesOfRims;
  std::map<QORBody, std::vector<int>> candidates;  // without those that are ignored
  // The bodies of a part share one. What is placed stands under none.
  std::map<QORBody, std::shared_ptr<Reachable>> reachable;
};

}  // namespace VOVERAD019
