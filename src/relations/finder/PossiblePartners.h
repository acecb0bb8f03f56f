#pragma once

#include <map>
#include <optional>
#include <vector>

#include "interaction/base/RefDefPairHash.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/NearbyPairs.h"
#include "relations/finder/ParallelStacks.h"

namespace VOVERAD019 {

// Of many entities, those that can stand in some relationships with another one. What lies elsewhere shares no plane,
// axis or centre with it, is no image of it and touches it nowhere; so thousands need not be compared with thousands.
// An entity comes with all that can be identical to it, for they make one class.
class PossiblePartners {
 public:
  using Type = QOR::GeometricFindRelationshipType;
  using Pairs = std::vector<RefDefPair>;

  // The pairs must outlive it.
  PossiblePartners(GeometricFinder& finder, const Pairs& pairs) : finder_(finder), pairs_(pairs) {}

  // In the order of the list, with the entity itself. All, when one of the types can hold at any distance.
  Pairs Get(const RefDefPair& pair, const FindRelationshipTypes& types);
  // None instead of all. What lies in the entity's own plane is left out where something else tells it.
  std::optional<Pairs> FindNear(const RefDefPair& pair, const FindRelationshipTypes& types, const LeftOut& leftOut = {},
                                bool isPlaneTold = false);

 private:
  using Positions = std::vector<int>;  // in the list, in order
  struct Found {
    LeftOut leftOut;
    bool isPlaneTold = false;
    Positions positions;
  };

  // False when the type can hold between the entity and any other.
  bool AddPartners(const RefDefPair& pair, Type type, Found& found);
  void AddNear(const GeometryData& geometry, Type type, Found& found);
  void AddPerpendicular(const GeometryData& geometry, Found& found);
  bool AddAtOffset(const GeometryData& geometry, Found& found);
  void AddPossibleClass(const RefDefPair& pair, Found& found);
  void AddWhatLiesOn(ParallelStacks::Of kind, const GeometryData& geometry, Found& found);
  bool AddTouchingSurfaces(const GeometryData& geometry, Found& found);
  void AddTangentAtEdge(const RefDefPair& pair, Found& found);
  void AddTangentEdges(const RefDefPair& pair, Found& found);
  const Positions& GetFreeCurves();  // neither lines nor circles
  Pairs GetPossibleClass(const RefDefPair& pair);
  bool IsFaceOfOnlyBody(const RefDefPair& pair);
  bool IsEdgeOfOnlyBody(const RefDefPair& pair);
  const GeometryData& GeometryOf(const RefDefPair& pair) const;

  GeometricFinder& finder_;
  const Pairs& pairs_;
  std::map<Type, NearbyPairs> sorted_;
  std::map<ParallelStacks::Of, ParallelStacks> stacks_;
  std::vector<std::pair<Dir, QOR::GeometricFindGeometryType>> directions_;  // of all
  std::optional<Positions> freeCurves_;
  std::optional<Positions> surfaces_;
  std::optional<Positions> roundSurfaces_;
  LookUpByPair<int> positionOf_;
  std::optional<QORBody> onlyBody_;         // whose faces all surfaces are; null when there is none
  std::optional<QORBody> onlyBodyOfEdges_;  // whose edges all curves are
};

}  // namespace VOVERAD019
