#pragma once

#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "geometry/Vec.h"
#include "interaction/base/Orderings.h"
#include "solver/patterns/PatternActions.h"

namespace VOVERAD019 {

class ConfigureFoundData;
class EntityGroup;
class EntityPatternStarBase;
class GeometryBase;
class LinearEquation;
class Mirror;
class Pattern;
class PatternPosition;
class PatternSpacing;
class Reference;
class Set;
class Solver;
class SolverMirrorRigidGroup;
class SolverMirrorRigidSymmetryPair;
class SolverMirrorSymmetryPair;
class SolverScaledEntity;
class VNode;
struct MirrorFoundData;

// Patterns, mirrors and what scales in the solver: one shape in several places or sizes.
class SolverPatterns {
 public:
  explicit SolverPatterns(Solver& solver);
  ~SolverPatterns();

  // A pattern is one rigid group, or a star whose occurrences follow each other.
  bool AddPattern(Pattern* pattern, const ConfigureFoundData& data);
  void AddPatternPosition(const PatternPosition& position);
  EntityPatternStarBase* GetEntityPatternStar(const Pattern* pattern) const;  // or null
  EntityPatternStarBase* GetOrAddEntityPatternStar(Pattern* pattern);
  EntityPatternStarBase* AddEditFacePatternConstruction(Pattern* pattern, const PatternActions& actions);
  std::vector<Pattern*> GetSolverAddedPatterns() const;  // that have a star
  const ByObject<Pattern, EntityGroup*>& GetRigidPatternGroups() const { return rigidPatternGroups_; }
  // Each makes the dimension when it is missing. Null for a pattern without such a spacing.
  PatternSpacing* DefineAxisSpacing(Pattern* pattern, double value, bool isRigid);
  PatternSpacing* DefineXSpacing(Pattern* pattern, double value, bool isRigid);
  PatternSpacing* DefineYSpacing(Pattern* pattern, double value, bool isRigid);
  // They turn with the set, and stay parallel to the directions of the pattern.
  void AddPatternDirectionCopies(Pattern& pattern, Set& set);

  // Mirrors: each record makes one construction. [SolverPatternsMirrors.cpp]
  void AddMirrorConstructions(const MirrorFoundData& found);
  const SolverMirrorSymmetryPair* FindMirrorSymmetryPair(const Mirror* mirror,
                                                         const std::pair<Reference*, Reference*>& references) const;

  // Edges and vertices of profiles that follow one scale, which starts at 1. [SolverScaledEntity.cpp]
  SolverScaledEntity* GetOrMakeSolverScaledEdgeOrVertex(int entity);
  GeometryBase* FindOrMakeOperationScaleCentre();
  VNode* GetOrMakeSolverScaleValueVariable();
  void SetScalingValue(double value);  // nothing when nothing scales
  void SetScaledEntitiesDriving();
  const auto& TestGetScaledEntitiesConstructionMap() const { return scaledEntities_; }
  LinearEquation* TestGetScalingValueVariableEquation() const { return scalingValueVariableEquation_; }

 private:
  friend class SolverTester;

  void AddPatternAsStar(Pattern* pattern, int member, const std::vector<Reference*>& references);
  void AddPatternAsRigidGroup(Pattern* pattern);
  bool HasStarWithin(const Pattern& pattern) const;  // its own or that of one that it holds
  void SetUpSpacingPatternStars(Pattern* pattern);
  bool IsSolvedSparsely(Pattern* pattern) const;
  void AddEntityPatternStar(Pattern* pattern, const PatternActions* actions = nullptr);
  Pattern* GetLeadingRepetition(Pattern* pattern);

  Solver& solver_;
  ByObject<Pattern, std::unique_ptr<EntityPatternStarBase>> entityPatternStars_;
  ByObject<Pattern, EntityGroup*> rigidPatternGroups_;

  std::vector<std::unique_ptr<SolverMirrorSymmetryPair>> mirrorSymmetryPairs_;
  std::vector<std::unique_ptr<SolverMirrorRigidSymmetryPair>> mirrorRigidSymmetryPairs_;
  std::vector<std::unique_ptr<SolverMirrorRigidGroup>> mirrorRigidGroups_;

  std::map<int, std::unique_ptr<SolverScaledEntity>> scaledEntities_;
  struct {
    GeometryBase* point = nullptr;
    Vec position;
    bool isPositionKnown = false;
  } operationScaleCentre_;
  VNode* scaleValueVariable_ = nullptr;
  LinearEquation* scalingValueVariableEquation_ = nullptr;
};

}  // namespace VOVERAD019
