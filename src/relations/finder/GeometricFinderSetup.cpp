/*
 * Reads the find options into bit sets that tell, for each geometry type, which relationship types
 * are supported and which are found, and gathers the desired types beside them. The set of desired
 * geometry types then picks a scope, which holds the tested and ignored entities. The order is
 * fixed: SetupLevels fills the key of the scope, and the exclusions write into the scope picked
 * with it.
 */
#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderBodies.h"

// From the levels of the find options to what one find looks for, and what it leaves out.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using GeometryType = QOR::GeometricFindGeometryType;

constexpr GeometryType kCurveTypes[] = {
    QOR::GeometricFindGeometryTypeLine,   QOR::GeometricFindGeometryTypeCircle,
    QOR::GeometricFindGeometryTypeBCurve, QOR::GeometricFindGeometryTypeEllipse,
    QOR::GeometricFindGeometryTypeConic,  QOR::GeometricFindGeometryTypeOffsetCurve};

// Those that are made of other classes than identical ones.
constexpr Type kTypesThatJoinClasses[] = {
    QOR::GeometricFindRelationshipTypeSameDirection, QOR::GeometricFindRelationshipTypeSameProjection,
    QOR::GeometricFindRelationshipTypePerpendicular, QOR::GeometricFindRelationshipTypeLiesOnPlane,
    QOR::GeometricFindRelationshipTypeLiesOnAxis,    QOR::GeometricFindRelationshipTypeCoplaxis,
    QOR::GeometricFindRelationshipTypeLiesOnEdge,    QOR::GeometricFindRelationshipTypeLiesOnCurve,
};

}  // namespace

void GeometricFinder::SetupFindOptions(LevelOne levelOne) {
  // With an unchanged level nothing is read again. Without options the level is not stored either,
  // so a later call with options still does the work.
  if (levelOne == levelOne_ || !options_) return;
  levelOne_ = levelOne;
  selfSymmetricBehaviour_ = options_->GetSelfSymmetricBehaviour();
  joinsClasses_ = std::ranges::any_of(kTypesThatJoinClasses,
                                      [this](Type type) { return options_->IsRelationshipTypeDesired(type); });
  SetupLevels();
  // Levels that want the same geometry types share one scope, and with it the exclusions already
  // made.
  scope_ = &scopes_[desiredGeometryTypes_];
  // The flag is set on first use, so the pattern faces are asked for once per scope. Without an
  // interaction it stays unset and a later call can still add them.
  if (interaction_ && !std::exchange(scope_->areExclusionsKnown, true)) {
    for (const Reference* const face : interaction_->GetRectangularPatternsMissingFaces()) {
      ExcludeWithBorder(face->GetEntityTag());
    }
    if (excludesEditedPatterns_) {
      for (const int entity : interaction_->GetFacesOfPatternsBeingEdited()) ExcludeWithBorder(entity);
    }
  }
  std::set<int> excluded;
  options_->GetExcludedEntityTags(excluded);
  for (const int entity : excluded) Exclude(entity);
}

// An edge of the face would tie it as well.
void GeometricFinder::ExcludeWithBorder(int entity) {
  Exclude(entity);
  BXUtils kernel;
  if (!kernel.EntityIsFace(entity)) return;
  for (const int edge : kernel.FaceGetEdges(entity)) Exclude(edge);
  for (const int vertex : kernel.FaceGetVertices(entity)) Exclude(vertex);
}

void GeometricFinder::Exclude(int entity) {
  if (scope_->testedEntities.insert(entity)) scope_->ignoredEntities.insert(entity);
}

void GeometricFinder::SetupLevels() {
  desiredTypes_.reset();
  desiredGeometryTypes_.clear();
  // Sets all four records together, so that the desired sets cannot lag behind the levels.
  const auto find = [this](Type type, GeometryType geometry) {
    levels_[geometry].supported.set(type);
    levels_[geometry].found.set(type);
    desiredTypes_.set(type);
    desiredGeometryTypes_.insert(geometry);
  };
  for (int t = 0; t < QOR::GeometricFindRelationshipTypeMax; ++t) {
    const Type type{t};
    // With Tangencies, a tangency at an edge that stands at level one is found, while another type
    // at level one is merely supported.
    const bool findsLevelOne = levelOne_ == LevelOne::On || (levelOne_ == LevelOne::Tangencies &&
                                                             type == QOR::GeometricFindRelationshipTypeTangentAtEdge);
    for (int g = 0; g < QOR::GeometricFindGeometryTypeMax; ++g) {
      const GeometryType geometry{g};
      const QOR::GeometricFindLevel level = options_->GetFindLevel(type, geometry);
      levels_[g].supported[t] = level != QOR::GeometricFindLevelNotSupported;
      // The levels outlive a call, unlike the two sets cleared above, so a bit of the previous
      // level has to go first.
      levels_[g].found.reset(t);
      if (level == QOR::GeometricFindLevelAll || (level == QOR::GeometricFindLevelOne && findsLevelOne)) {
        find(type, geometry);
      }
    }
    if (!desiredTypes_[t]) continue;

    // Projections are those of centres, and what lies on curves needs them.
    if (type == QOR::GeometricFindRelationshipTypeSameProjection) find(type, QOR::GeometricFindGeometryTypePoint);
    // This has to follow the loop over the geometries, whose resets would clear these bits again.
    // Every geometry gets the type, but only curves become desired through it.
    if (type == QOR::GeometricFindRelationshipTypeLiesOnEdge || type == QOR::GeometricFindRelationshipTypeLiesOnCurve) {
      for (Levels& levels : levels_) {
        levels.supported.set(t);
        levels.found.set(t);
      }
      desiredGeometryTypes_.insert(std::begin(kCurveTypes), std::end(kCurveTypes));
    }
  }
}

}  // namespace VOVERAD019
