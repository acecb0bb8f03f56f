#pragma once

#include <map>
#include <optional>
#include <vector>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Dir;
class Interaction;
class ReferenceBase;
class Relation;
struct Vec;

// Tells which faces carry the ends of a directed distance. An end can be a mere point; the face there that is most
// square to the direction moves with it. Where two are alike there is no answer.
class MostNormal {
 public:
  struct End {
    RefDefPair end;
    RefDefPair face;
  };
  // Both ends, or none.
  static std::optional<std::pair<End, End>> GetMostNormalFaces(const Relation* relation);
  static std::optional<RefDefPair> GetMostNormalFace(const Relation* relation, const ReferenceBase* end,
                                                     const ReferenceBase* direction);

 private:
  using Directions = std::map<RefDefPair, Dir, RefDefPairLessThan>;
  // What defines an end: faces by their normals there, and geometries by their axes.
  struct Candidates {
    Directions faces;
    Directions axes;
  };

  static std::optional<RefDefPair> GetOnlySupport(const Relation& relation, const ReferenceBase& end);
  // None when one of those that define the end cannot be judged.
  static std::optional<Candidates> GetDefiningFaces(const ReferenceBase& end);
  static std::optional<Candidates> VirtualVertexGetDefiningFaces(const ReferenceBase& end);
  static std::optional<Candidates> VertexGetDefiningFaces(const ReferenceBase& end);
  static std::optional<Candidates> ConstructionPointGetDefiningFaces(const ReferenceBase& end,
                                                                     const std::vector<Relation*>& coincident);
  static std::optional<std::vector<int>> GetLayerFacesAtBend(const ReferenceBase& end,
                                                             const std::vector<Relation*>& coincident);
  static std::optional<RefDefPair> ChooseMostNormal(const Dir& direction, const Candidates& candidates);
};

}  // namespace VOVERAD019
