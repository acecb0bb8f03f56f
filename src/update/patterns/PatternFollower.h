#pragma once

#include <map>
#include <utility>
#include <vector>

#include "solver/patterns/EntityPatternStarBase.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

class Interaction;
class Object;
class Pattern;
class Reference;
class Solver;
class UpdateManager;
struct SolvedChanges;

// Moves the occurrences of a pattern after the one that was solved.
class PatternFollower {
 public:
  PatternFollower(UpdateManager& update, SolvedChanges& changes);

  void FacePatternGetTransforms(Pattern& pattern);        // of a pattern of faces
  void PatternOfPatternsGetTransforms(Pattern& pattern);  // of a pattern of patterns

 private:
  // What the solver did to each member of the centre, and to both ends of an edge of a wire.
  enum End { kWhole, kStart, kEnd };
  using MasterChanges = std::map<std::pair<int, End>, GeometryChangeForUpdate>;
  using Moves = std::map<int, Xform>;  // by occurrence

  MasterChanges GetMasterChanges(const Pattern& pattern, const EntityPatternStarBase& star);
  void AddDraggedEnds(const Pattern& pattern, const EntityPatternStarBase& star, MasterChanges& masters) const;
  std::vector<std::pair<int, End>> GetEntitiesWithEnds(const Reference& member) const;
  void FollowShapes(Pattern& pattern, const EntityPatternStarBase& star);
  void ReshapeOccurrence(const std::vector<Object*>& members, const MasterChanges& masters, const Xform& place);

  bool FindMoves(Pattern& pattern, const EntityPatternStarBase& star, Moves& moves);
  void MoveOccurrences(Pattern& pattern, const Moves& moves);
  void FollowSpacingOfChild(const Pattern& holder, Pattern& solved);
  void MoveDefiningGeometry(const Pattern& centreChild, const Pattern& child, const Xform& place);
  void SetDefiningChange(const Reference& defining, const GeometryChangeForUpdate& change);
  void MoveMembers(const Pattern& pattern, int occurrence, const Xform& move, bool withVertices);
  void SetChange(int entity, const GeometryChangeForUpdate& change);
  GeometryChangeForUpdate AskChange(const Reference& reference) const;

  UpdateManager& update_;
  Interaction& interaction_;
  Solver& solver_;
  SolvedChanges& changes_;
};

}  // namespace VOVERAD019
