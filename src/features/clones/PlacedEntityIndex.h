#pragma once

#include <array>
#include <map>
#include <optional>

#include "features/clones/BodyInstanceManager.h"

namespace VOVERAD019 {

// Where an entity is sure to be found again, however large it is: an edge at one of its ends, a round edge or face at
// its centre or its tip, a line at the point that is the nearest to the model's origin.
struct EntityMark {
  enum class Kind { End, Centre, Line };
  Kind kind = Kind::End;
  Vec place;
  Dir direction;  // of a line

  Vec Find(const Xform& transform) const;  // where it is after a move
};

// A circle, an ellipse, a cone, a sphere or a torus: each has one point that its surroundings can't change.
struct Centre {
  EntityClass entityClass = EntityClass::None;
  Vec place;                      // of a cone its tip
  std::array<double, 2> sizes{};  // of a cone its half angle

  bool IsLike(const Centre& other) const;  // wherever it is
};

// All edges and faces of placed bodies, by their marks.
class PlacedEntityIndex {
 public:
  PlacedEntityIndex(const BodyInstanceManager& bodies, QOR::Version version);

  static std::vector<EntityMark> GetMarks(const BodyInstanceManager& bodies, const PlacedEntity& entity);
  static std::optional<Centre> GetCentre(const BodyInstanceManager& bodies, const PlacedEntity& entity);

  std::vector<PlacedEntity> FindAt(const Vec& place) const;                        // and close by
  std::vector<Centre> FindCentresAround(const Vec& place, double distance) const;  // no farther, and some others

 private:
  using Cell = std::array<long long, 3>;
  static Cell CellOf(const Vec& place);
  void Add(const BodyInstanceManager& bodies, const PlacedEntity& entity);

  std::map<Cell, std::vector<PlacedEntity>> entities_;
  std::multimap<double, Centre> centres_;  // by their oblique places
};

}  // namespace VOVERAD019
