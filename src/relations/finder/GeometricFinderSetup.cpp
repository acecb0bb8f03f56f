#include <algorithm>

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

int GetSwitch(QOR::GeometricFindLevel level, bool findsLevelOne) {
  if (level == QOR::GeometricFindLevelNotSupported) return -1;
  return level == QOR::GeometricFindLevelAll || (level == QOR::GeometricFindLevelOne && findsLevelOne);
}

}  // namespace

void GeometricFinder::SetupFindOptions(bool findsLevelOne) {
  if (findsLevelOne == findsLevelOne_ || !options_) return;
  findsLevelOne_ = findsLevelOne;
  selfSymmetricBehaviour_ = options_->GetSelfSymmetricBehaviour();
  joinsClasses_ = std::ranges::any_of(kTypesThatJoinClasses,
                                      [this](Type type) { return options_->IsRelationshipTypeDesired(type); });
  if (SetupLevels(findsLevelOne) || arePatternExclusionsStale_) {
    ignoredEntities_.clear();
    for (auto& [body, entities] : bodyEntities_) entities.candidates.reset();
    reachable_.clear();
    const std::vector<Reference*> faces =
        interaction_ ? interaction_->GetRectangularPatternsMissingFaces() : std::vector<Reference*>();
    for (const Reference* const face : faces) ignoredEntities_.emplace(face->GetEntityTag(), true);
    arePatternExclusionsStale_ = false;
    areEditedPatternExclusionsStale_ = true;  // theirs went with the others
  }
  if (excludesEditedPatterns_ && areEditedPatternExclusionsStale_ && interaction_) {
    for (const int entity : interaction_->GetFacesOfPatternsBeingEdited()) ignoredEntities_.emplace(entity, true);
    areEditedPatternExclusionsStale_ = false;
  }
  if (localVirtualGeometries_.empty() && globalVirtualGeometries_.empty()) SetupVirtualGeometries();
  std::set<int> excluded;
  options_->GetExcludedEntityTags(excluded);
  for (const int entity : excluded) ignoredEntities_.emplace(entity, true);
}

// False when nothing changed.
bool GeometricFinder::SetupLevels(bool findsLevelOne) {
  Levels levels{};
  FindRelationshipTypes types;
  std::set<GeometryType> geometryTypes;
  for (int t = 0; t < QOR::GeometricFindRelationshipTypeMax; ++t) {
    const Type type{t};
    for (int g = 0; g < QOR::GeometricFindGeometryTypeMax; ++g) {
      levels[t][g] = GetSwitch(options_->GetFindLevel(type, GeometryType{g}), findsLevelOne);
      if (levels[t][g] == 1) geometryTypes.insert(GeometryType{g});
    }
    types[t] = std::ranges::count(levels[t], 1) > 0;
    if (!types[t]) continue;

    // Projections are those of centres, and what lies on curves needs them.
    if (type == QOR::GeometricFindRelationshipTypeSameProjection) {
      levels[t][QOR::GeometricFindGeometryTypePoint] = 1;
      geometryTypes.insert(QOR::GeometricFindGeometryTypePoint);
    }
    if (type == QOR::GeometricFindRelationshipTypeLiesOnEdge || type == QOR::GeometricFindRelationshipTypeLiesOnCurve) {
      levels[t].fill(1);
      geometryTypes.insert(std::begin(kCurveTypes), std::end(kCurveTypes));
    }
  }
  if (levels == levels_ && types == desiredTypes_ && geometryTypes == desiredGeometryTypes_) return false;
  levels_ = levels;
  desiredTypes_ = types;
  desiredGeometryTypes_ = std::move(geometryTypes);
  return true;
}

void GeometricFinder::SetupVirtualGeometries() {
  std::vector<Reference*> local = options_->GetLocalVirtualGeoms();
  std::vector<Reference*> global = options_->GetGlobalVirtualGeoms();
  if (options_->GetUseAllVirtualGeoms()) {
    local.clear();
    global.clear();
    if (interaction_) interaction_->GetVirtualGeometryReferences(local, global);
  }
  for (const Reference* const reference : local) localVirtualGeometries_.insert(reference->GetRefDefPair());
  for (const Reference* const reference : global) globalVirtualGeometries_.insert(reference->GetRefDefPair());
}

}  // namespace VOVERAD019
