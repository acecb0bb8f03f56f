// Patterns: as one rigid group, or as a star whose occurrences follow each other.

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/EntityPatternStar.h"
#include "features/patterns/PatternPosition.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/SparseEntityPatternStar.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

// A child is solved through its parent.
bool Solver::AddPattern(Pattern* pattern, const ConfigureFoundData& data) {
  // Vertices go to the star alone, and nothing below runs for them. A sparse star does not take
  // them.
  if (!data.entities.empty()) {
    auto* const star = dynamic_cast<EntityPatternStar*>(GetOrAddEntityPatternStar(pattern));
    if (star) star->AddPatternedVertices(data.entities);
    return true;
  }
  const std::vector<StructureObject*>& parents = pattern->GetStructureObjectParents();
  for (StructureObject* const parent : parents) {
    if (auto* const holder = dynamic_cast<Pattern*>(parent)) AddPattern(holder, data);
  }
  // One parent of whatever kind ends it here, so the rest runs just for a pattern at the top. The
  // loop has already passed the same data up to the parents that are patterns.
  if (!parents.empty()) return true;
  const auto [behaviour, level] = pattern->GetStructureObjectBehaviour();
  const bool isSpacingEdited = interaction_->GetOperationsManager()->IsFacePatternSpacingBeingEdited(pattern);
  const bool canChangeSpacing = behaviour != QOR::StructureObjectBehaviourTypeAllRigid &&
                                pattern->GetSpacingBehaviour(nullptr) != QOR::FacePatternSpacingBehaviourTypeFixed;
  const bool isNested = pattern->GetMemberObjectType() == StructureObject::MemberObjectType::Structures;
  // All three must agree before the group is chosen. A pattern with rigid occurrences and
  // behaviour AllRigid becomes a group, but gets a star while its spacing is being edited, since a
  // rigid group would leave the spacing no room to change.
  if (pattern->GetRigidOccurrences() && !isSpacingEdited && !canChangeSpacing) {
    AddPatternAsRigidGroup(pattern);
  } else if (isNested && behaviour == QOR::StructureObjectBehaviourTypeChangeSpacing && level == 1) {
    SetUpSpacingPatternStars(pattern);
  } else {
    AddPatternAsStar(pattern, data.patternIndex, data.patternReferences);
  }
  return true;
}

void Solver::AddPatternAsStar(Pattern* pattern, int member, const std::vector<Reference*>& references) {
  auto* const star = dynamic_cast<EntityPatternStar*>(GetOrAddEntityPatternStar(pattern));
  // The star is asked for in any case. Entities join it if the occurrences are not rigid, the
  // index is not negative and there is something to add.
  if (star && !pattern->GetRigidOccurrences() && member >= 0 && !references.empty()) {
    star->AddPatternedEntities(member, references);
  }
}

// Axes move with the faces. Directions have copies that turn with them.
void Solver::AddPatternAsRigidGroup(Pattern* pattern) {
  // A group that could not be made is remembered as null, so it is not tried again.
  if (rigidPatternGroups_.contains(pattern)) return;
  std::vector<Reference*> members;
  pattern->GetFilteredFaces(members);
  const auto appendAxis = [&members](Pattern& circle) {
    if (circle.GetType() == QOR::ObjectTypeCircularPattern) circle.AppendDefiningReferences(members);
  };
  // The axes must be in the list before MakeRigidEntityGroup gets it, or they would not belong to
  // the group. Children are looked at one level down.
  appendAxis(*pattern);
  for (int i = 0; i < pattern->GetOccurrenceCount(); ++i) {
    if (Pattern* const child = pattern->GetChildPattern(i)) appendAxis(*child);
  }
  EntityGroup* const group = MakeRigidEntityGroup(members, nullptr);
  rigidPatternGroups_[pattern] = group;
  Set* const set = group ? group->GetBodyLevelSet(nullptr) : nullptr;
  if (!set) return;
  const auto addDirections = [&](Pattern& grid) {
    if (grid.GetType() == QOR::ObjectTypeRectangularPattern) AddPatternDirectionCopies(grid, *set);
  };
  addDirections(*pattern);
  for (int i = 0; i < pattern->GetOccurrenceCount(); ++i) {
    if (Pattern* const child = pattern->GetChildPattern(i)) addDirections(*child);
  }
}

void Solver::AddPatternDirectionCopies(Pattern& pattern, Set& set) {
  std::vector<Reference*> directions;
  pattern.AppendDefiningReferences(directions);
  for (Reference* const direction : directions) {
    GeometryBase* const geometry = Added(GetOrMakeGeometry(direction));
    GeometryBase* const copy = geometry ? ConstructGeometryCopy(geometry, nullptr) : nullptr;
    if (!copy) continue;
    // The copy is rigid with the faces, and the bond keeps the original parallel to it. So the
    // direction turns with the pattern, while its original stays free to shift against the faces.
    UnionGeometryWithSet(&set, copy);
    Added(TypedBond::Create(*dimSys_, DimSysDTypeParallel, geometry, copy));
  }
}

// While the second algorithm configures, only the occurrences that it reaches take part.
void Solver::AddEntityPatternStar(Pattern* pattern, const PatternActions* actions) {
  const bool isSparse = interaction_ && interaction_->IsC2ConfigureOrPropagateInProgress() &&
                        interaction_->IsStructureSupportedForSparseSolving(pattern);
  // The assignment below destroys a star that is already in the slot, and pointers to it dangle. A
  // caller that wants to keep it has to ask GetEntityPatternStar first.
  std::unique_ptr<EntityPatternStarBase>& star = entityPatternStars_[pattern];
  if (isSparse) {
    star = std::make_unique<SparseEntityPatternStar>(*this, *pattern, actions);
  } else {
    star = std::make_unique<EntityPatternStar>(*this, *pattern, actions, nullptr);
  }
}

// Null can mean that the pattern already had a star, and then the actions were not applied. The
// call must therefore come before anything else makes one.
EntityPatternStarBase* Solver::AddEditFacePatternConstruction(Pattern* pattern, const PatternActions& actions) {
  if (GetEntityPatternStar(pattern)) return nullptr;
  AddEntityPatternStar(pattern, &actions);
  return GetEntityPatternStar(pattern);
}

// About a child that has a star already, or the first.
void Solver::SetUpSpacingPatternStars(Pattern* pattern) {
  if (GetEntityPatternStar(pattern)) return;
  int centre = -1;
  for (int i = 0; i < pattern->GetOccurrenceCount(); ++i) {
    const Pattern* const child = pattern->GetChildPattern(i);
    if (!child) continue;
    const bool hasStar = GetEntityPatternStar(child) != nullptr;
    // The first child that exists is taken for now, and one with a star replaces it. If child 0 is
    // missing, 1 and 2 have no star and 3 has one, centre goes from 1 to 3; with no star at all it
    // stays 1.
    if (centre < 0 || hasStar) centre = i;
    if (hasStar) break;
  }
  if (centre < 0) return;
  // The child's star has to exist first, since the pattern's own star is built from it.
  EntityPatternStarBase* const ofChild = GetOrAddEntityPatternStar(pattern->GetChildPattern(centre));
  entityPatternStars_[pattern] = std::make_unique<EntityPatternStar>(*this, *pattern, centre, *ofChild);
}

void Solver::AddPatternPosition(const PatternPosition& position) {
  std::unique_ptr<EntityPatternStarBase>& star = entityPatternStars_[position.pattern];
  if (!star) star = std::make_unique<SparseEntityPatternStar>(*this, *position.pattern, nullptr);
  // A star of the other kind that was there before stays, and the position is dropped.
  if (auto* const sparse = dynamic_cast<SparseEntityPatternStar*>(star.get())) sparse->AddPatternPosition(position);
}

// Patterns held just as a rigid group are missing here, while a child that got its star as the
// centre is included.
std::vector<Pattern*> Solver::GetSolverAddedPatterns() const {
  std::vector<Pattern*> patterns;
  for (const auto& [pattern, star] : entityPatternStars_) patterns.push_back(pattern);
  return patterns;
}

}  // namespace VOVERAD019
