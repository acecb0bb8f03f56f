// Patterns: as one rigid group, or as a star whose occurrences follow each other.

#include "solver/patterns/SolverPatterns.h"

#include "common/Lists.h"
#include "configure/ConfigureFoundData.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/PatternPosition.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/PatternSpacing.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/EntityPatternStar.h"
#include "solver/patterns/SolverMirrorRigidGroup.h"
#include "solver/patterns/SolverMirrorRigidSymmetryPair.h"
#include "solver/patterns/SolverMirrorSymmetryPair.h"
#include "solver/patterns/SolverScaledEntity.h"
#include "solver/patterns/SparseEntityPatternStar.h"

namespace VOVERAD019 {
namespace {

// Lets a missing spacing through as null, so the callers need not check whether the pattern
// repeats in that direction.
PatternSpacing* SetSpacing(PatternSpacing* spacing, double value, bool isRigid) {
  if (!spacing) return nullptr;
  spacing->SetValue(value);
  spacing->SetRigid(isRigid);
  return spacing;
}

// Of a plane the normal: what moves as one holds nothing but lines, also where a face gives the direction, and so gives
// way as easily.
GeometryBase* CopyDirection(Solver& solver, GeometryBase& given) {
  Vec position;
  Dir normal;
  // Geometry that lacks a normal or a location is copied as it is; only what has both becomes a
  // line along its normal.
  if (!given.GetNormal(normal, false) || !given.GetLocation(position, false)) {
    return solver.ConstructGeometryCopy(&given, nullptr);
  }
  GLine* const line = GLine::Create(solver.GetDimSys(), position, normal, given.GetXform());
  line->AddToQuaSen();
  return line;
}

}  // namespace

SolverPatterns::SolverPatterns(Solver& solver) : solver_(solver) {}

SolverPatterns::~SolverPatterns() = default;

// A child is solved through its parent.
bool SolverPatterns::AddPattern(Pattern* pattern, const ConfigureFoundData& data) {
  // Vertices go to the star of this very pattern, before any parent is looked at. A sparse star
  // fails the cast and takes none, yet the result is still true.
  if (!data.entities.empty()) {
    auto* const star = dynamic_cast<EntityPatternStar*>(GetOrAddEntityPatternStar(pattern));
    if (star) star->AddPatternedVertices(data.entities);
    return true;
  }
  const std::vector<StructureObject*>& parents = pattern->GetStructureObjectParents();
  for (StructureObject* const parent : parents) {
    if (auto* const holder = dynamic_cast<Pattern*>(parent)) AddPattern(holder, data);
  }
  // Any parent ends the work here, also one that is not a pattern. The holders have been given the
  // same data by the recursion above.
  if (!parents.empty()) return true;
  const bool isAllRigid = pattern->GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeAllRigid;
  const bool isSpacingEdited =
      solver_.GetInteraction()->GetOperationsManager()->IsFacePatternSpacingBeingEdited(pattern);
  // A structure that is rigid as a whole overrules the spacing behaviour of the pattern.
  const bool canChangeSpacing =
      !isAllRigid && pattern->GetSpacingBehaviour(nullptr) != QOR::FacePatternSpacingBehaviourTypeFixed;
  // One rigid group will do only when neither the occurrences nor their spacing can change. An
  // edit of the spacing is enough to require a star, even for rigid occurrences.
  if (pattern->GetRigidOccurrences() && !isSpacingEdited && !canChangeSpacing) {
    AddPatternAsRigidGroup(pattern);
  } else if (pattern->LetsMembersChangeSpacing()) {
    SetUpSpacingPatternStars(pattern);
  } else {
    AddPatternAsStar(pattern, data.patternIndex, data.patternReferences);
  }
  return true;
}

void SolverPatterns::AddPatternAsStar(Pattern* pattern, int member, const std::vector<Reference*>& references) {
  // The star is made even when there is nothing to add to it. Rigid occurrences need no single
  // members, as their faces already belong to the set of their element.
  auto* const star = dynamic_cast<EntityPatternStar*>(GetOrAddEntityPatternStar(pattern));
  if (!star || pattern->GetRigidOccurrences() || member < 0 || references.empty()) return;
  // The expansion adds to the list that it is given, so it works on a copy.
  std::vector<Reference*> all = references;
  pattern->ExpandPatternedFacesFromChildren(member, all, true);
  star->AddPatternedEntities(member, all);
}

// Axes move with the faces. Directions have copies that turn with them.
void SolverPatterns::AddPatternAsRigidGroup(Pattern* pattern) {
  // A group that could not be made is stored as null, so the attempt is not repeated either.
  if (rigidPatternGroups_.contains(pattern)) return;
  std::vector<Reference*> members;
  pattern->GetFilteredFaces(members);
  const auto appendAxis = [&members](Pattern& circle) {
    if (circle.GetType() == QOR::ObjectTypeCircularPattern) circle.AppendDefiningReferences(members);
  };
  // Axes have to be among the members before the group is made, while copies of directions need
  // the set that comes from it. That is why the children are visited twice. Only direct children
  // are visited.
  appendAxis(*pattern);
  for (int i = 0; i < pattern->GetOccurrenceCount(); ++i) {
    if (Pattern* const child = pattern->GetChildPattern(i)) appendAxis(*child);
  }
  EntityGroup* const group = solver_.MakeRigidEntityGroup(members, nullptr);
  rigidPatternGroups_[pattern] = group;
  Set* const set = group ? group->GetSetOutsideInstances() : nullptr;
  if (!set) return;
  const auto addDirections = [&](Pattern& grid) {
    if (grid.GetType() == QOR::ObjectTypeRectangularPattern) AddPatternDirectionCopies(grid, *set);
  };
  addDirections(*pattern);
  for (int i = 0; i < pattern->GetOccurrenceCount(); ++i) {
    if (Pattern* const child = pattern->GetChildPattern(i)) addDirections(*child);
  }
}

// Each copy becomes part of the set and stays parallel to its original. The set thus keeps its
// orientation to the direction but may shift against it. Also used for single occurrences by
// EntityPatternStarBase::MakeOccurrenceRigidSet.
void SolverPatterns::AddPatternDirectionCopies(Pattern& pattern, Set& set) {
  std::vector<Reference*> directions;
  pattern.AppendDefiningReferences(directions);
  for (Reference* const direction : directions) {
    GeometryBase* const geometry = Added(solver_.GetOrMakeGeometry(direction));
    GeometryBase* const copy = geometry ? CopyDirection(solver_, *geometry) : nullptr;
    if (!copy) continue;
    solver_.UnionGeometryWithSet(&set, copy);
    TypedBond::Add(DimSysDTypeParallel, {geometry, copy});
  }
}

// While the second algorithm configures, only the occurrences that it reaches take part.
bool SolverPatterns::IsSolvedSparsely(Pattern* pattern) const {
  return solver_.GetInteraction() && solver_.GetInteraction()->IsC2ConfigureOrPropagateInProgress() &&
         solver_.GetInteraction()->IsStructureSupportedForSparseSolving(pattern);
}

// Overwrites a star that is there already, along with its elements. Callers therefore check for
// one first.
void SolverPatterns::AddEntityPatternStar(Pattern* pattern, const PatternActions* actions) {
  std::unique_ptr<EntityPatternStarBase>& star = entityPatternStars_[pattern];
  if (IsSolvedSparsely(pattern)) {
    star = std::make_unique<SparseEntityPatternStar>(solver_, *pattern, actions);
  } else {
    star = std::make_unique<EntityPatternStar>(solver_, *pattern, actions, nullptr);
  }
}

// Of children that change their spacing alike, only the one in the centre places its own occurrences.
Pattern* SolverPatterns::GetLeadingRepetition(Pattern* pattern) {
  Pattern* const holder = pattern->GetHoldingPattern();
  // Looks up one level only. Outside sparse solving every pattern leads itself.
  if (!holder || !holder->LetsMembersChangeSpacing() || !IsSolvedSparsely(holder)) return pattern;
  // Asking for the centre may create the star of the holder as a side effect. If the centre has no
  // child pattern, the given pattern is used.
  Pattern* const leader = holder->GetChildPattern(GetOrAddEntityPatternStar(holder)->GetCentreOccurrenceNum());
  return leader ? leader : pattern;
}

EntityPatternStarBase* SolverPatterns::AddEditFacePatternConstruction(Pattern* pattern, const PatternActions& actions) {
  pattern = GetLeadingRepetition(pattern);
  // Actions can be passed only while a star is constructed, so null tells the caller that they
  // were not applied. An edit has to be added before anything that makes a star without actions,
  // such as DefineXSpacing on the same pattern.
  if (GetEntityPatternStar(pattern)) return nullptr;
  AddEntityPatternStar(pattern, &actions);
  return GetEntityPatternStar(pattern);
}

// Searches the pattern itself first, then its children at any depth.
bool SolverPatterns::HasStarWithin(const Pattern& pattern) const {
  if (GetEntityPatternStar(&pattern)) return true;
  for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
    const Pattern* const child = pattern.GetChildPattern(i);
    if (child && HasStarWithin(*child)) return true;
  }
  return false;
}

// About the child in which there is a star already, or the first.
void SolverPatterns::SetUpSpacingPatternStars(Pattern* pattern) {
  if (GetEntityPatternStar(pattern)) return;
  int centre = -1;
  for (int i = 0; i < pattern->GetOccurrenceCount(); ++i) {
    const Pattern* const child = pattern->GetChildPattern(i);
    if (!child) continue;
    const bool hasStar = HasStarWithin(*child);
    // The first child is a fallback until one with a star turns up. With a star only in child 2,
    // centre goes from 0 to 2 and the loop ends there.
    if (centre < 0 || hasStar) centre = i;
    if (hasStar) break;
  }
  // A pattern without child patterns gets no star here.
  if (centre < 0) return;
  Pattern* const child = pattern->GetChildPattern(centre);
  // From the inside out, because the constructor below builds upon the star of the centre child.
  // If that child also lets its members change their spacing, the recursion makes its star, and
  // the next line then finds it.
  if (child->LetsMembersChangeSpacing()) SetUpSpacingPatternStars(child);
  GetOrAddEntityPatternStar(child);
  entityPatternStars_[pattern] = std::make_unique<EntityPatternStar>(solver_, *pattern, centre);
}

// Makes a sparse star without asking IsSolvedSparsely. If the pattern already has a star of the
// other kind, the position is dropped.
void SolverPatterns::AddPatternPosition(const PatternPosition& position) {
  std::unique_ptr<EntityPatternStarBase>& star = entityPatternStars_[position.pattern];
  if (!star) star = std::make_unique<SparseEntityPatternStar>(solver_, *position.pattern, nullptr);
  if (auto* const sparse = dynamic_cast<SparseEntityPatternStar*>(star.get())) sparse->AddPatternPosition(position);
}

// Includes children that were given a star of their own, but not patterns that were added as a
// rigid group.
std::vector<Pattern*> SolverPatterns::GetSolverAddedPatterns() const {
  std::vector<Pattern*> patterns;
  for (const auto& [pattern, star] : entityPatternStars_) patterns.push_back(pattern);
  return patterns;
}

// The cast only serves the lookup, as the keys are not const. Null for a pattern that is solved as
// a rigid group.
EntityPatternStarBase* SolverPatterns::GetEntityPatternStar(const Pattern* pattern) const {
  return FindOrNull(entityPatternStars_, const_cast<Pattern*>(pattern));
}

// A new star is made without actions, sparse or full as the state of the interaction demands at
// that moment.
EntityPatternStarBase* SolverPatterns::GetOrAddEntityPatternStar(Pattern* pattern) {
  if (!GetEntityPatternStar(pattern)) AddEntityPatternStar(pattern);
  return GetEntityPatternStar(pattern);
}

// The value goes to the leading repetition, as the others take their spacing from it. Null when
// the pattern has no axis, though its star has been made by then.
PatternSpacing* SolverPatterns::DefineAxisSpacing(Pattern* pattern, double value, bool isRigid) {
  return SetSpacing(GetOrAddEntityPatternStar(GetLeadingRepetition(pattern))->GetOrMakeAxisSpacingDim(), value,
                    isRigid);
}

// The value spans all the steps that one spacing covers. If that is 2 steps, a value of 20 means
// 10 between neighbours.
PatternSpacing* SolverPatterns::DefineXSpacing(Pattern* pattern, double value, bool isRigid) {
  return SetSpacing(GetOrAddEntityPatternStar(GetLeadingRepetition(pattern))->GetOrMakeXSpacingDim(), value, isRigid);
}

PatternSpacing* SolverPatterns::DefineYSpacing(Pattern* pattern, double value, bool isRigid) {
  return SetSpacing(GetOrAddEntityPatternStar(GetLeadingRepetition(pattern))->GetOrMakeYSpacingDim(), value, isRigid);
}

}  // namespace VOVERAD019
