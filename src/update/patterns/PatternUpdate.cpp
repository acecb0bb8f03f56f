/*
 * Brings the result of a solve back into the patterns and notes for the host how their occurrences
 * have moved. GetTransforms comes first: it lets a PatternFollower fill the SolvedChanges from
 * patterns that still have their old spacing. UpdatePatternsFromSolver then applies the edit's
 * actions, writes solved spacings and places into the patterns, and refuses those that a pattern
 * does not allow. After that it scales spacings and derives a transform for each occurrence from
 * the entity changes gathered before.
 */
#include "update/patterns/PatternUpdate.h"

#include <algorithm>
#include <cmath>

#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "solver/Solver.h"
#include "solver/nodes/RTNode.h"
#include "solver/patterns/SolverPatterns.h"
#include "update/patterns/PatternFollower.h"

namespace VOVERAD019 {
namespace {

using Behaviour = StructureObject::Behaviour;

// A grid takes an action for each of its two directions, a circle only the first. Any other kind
// of pattern gives false, and the edit is then refused.
bool ApplyActions(Pattern& pattern, const PatternActions& actions) {
  if (auto* const grid = dynamic_cast<RectangularPattern*>(&pattern)) {
    return grid->UpdateOccurrences(actions[0], actions[1]);
  }
  auto* const circle = dynamic_cast<CircularPattern*>(&pattern);
  return circle && circle->UpdateOccurrences(actions[0]);
}

// Its siblings in a pattern of patterns change alike.
bool ApplyActionsToAll(Pattern& edited, const PatternActions& actions) {
  return std::ranges::all_of(edited.GetRepetitions(), [&](Pattern* one) { return ApplyActions(*one, actions); });
}

// Its own, or that of the one that leads what repeats with it.
const EntityPatternStarBase* FindLeadingStar(const Solver& solver, Pattern& pattern) {
  // Only one of a group of repetitions needs to have been solved. The first star found speaks for
  // the group; null means that none has one.
  for (const Pattern* const one : pattern.GetRepetitions()) {
    if (const EntityPatternStarBase* const star = solver.Patterns().GetEntityPatternStar(one)) return star;
  }
  return nullptr;
}

// Occurrences that may only change their shape cannot make room for others, or close a gap.
bool CanFollowActions(const Pattern& pattern, const EntityPatternStarBase* star, const PatternActions& actions) {
  // Rigid patterns, and those without a star, pass unchecked. Otherwise each occurrence that
  // remains must keep its steps. Removing the last of three leaves the others at 0 and 1 and
  // passes; an insertion that pushes one from step 1 to step 2 does not.
  for (int i = 0; star && !pattern.GetRigidOccurrences() && i < pattern.GetOccurrenceCount(); ++i) {
    const auto before = star->CalculatePatternMultipliersForOccurrence(i, {});
    const auto after = star->CalculatePatternMultipliersForOccurrence(i, actions);
    if (!after.isRemoved && (after.x != before.x || after.y != before.y)) return false;
  }
  return true;
}

// One that is repeated keeps its spacing unless what repeats it lets all change theirs.
bool MayChangeSpacing(const Pattern& pattern) {
  const Pattern* const holder = pattern.GetHoldingPattern();
  return pattern.GetRigidOccurrences() && (!holder || holder->LetsMembersChangeSpacing());
}

// Whether a solved spacing is what the pattern allows. The pattern then has it.
bool UpdateRectangularSpacing(RectangularPattern& pattern, const EntityPatternStarBase& star) {
  const bool isFree = MayChangeSpacing(pattern);
  bool isAllowed = true;
  double spacing = 0;
  // The lambda holds the spacing by reference and so compares with what the star has just written.
  // It must be called after the star's getter, as the same variable serves X and then Y.
  const auto mayBecome = [&](double known) { return isFree || IsEqualLinear(known, spacing); };
  if (pattern.GetXDirection() && star.GetXSpacing(spacing)) {
    isAllowed = mayBecome(pattern.GetXSpacing());
    if (isAllowed) pattern.SetXSpacing(spacing);
  }
  if (pattern.GetYDirection() && star.GetYSpacing(spacing)) {
    if (!mayBecome(pattern.GetYSpacing())) return false;
    pattern.SetYSpacing(spacing);
  }
  return isAllowed;
}

// Occurrences that close a circle stay where they are, unless they are what is edited.
bool UpdateSpacing(Pattern& pattern, const EntityPatternStarBase& star, bool isOwnStar, const Pattern* edited) {
  if (auto* const grid = dynamic_cast<RectangularPattern*>(&pattern)) return UpdateRectangularSpacing(*grid, star);
  auto* const circle = dynamic_cast<CircularPattern*>(&pattern);
  double spacing = 0;
  // Without an axis or a solved spacing there is nothing to compare, which counts as allowed.
  if (!circle || !circle->GetAxisReference() || !star.GetAxisSpacing(spacing)) return true;
  // The rule for a closed circle applies only to one solved by its own star; for a repetition that
  // follows another, only MayChangeSpacing decides.
  const bool mustStay = !MayChangeSpacing(*circle) || (circle->IsClosed() && isOwnStar && &pattern != edited);
  if (mustStay && !IsEqualLinear(circle->GetSpacing(), spacing)) return false;
  circle->SetSpacing(spacing);
  return true;
}

// False when an occurrence has moved that may only change its shape. The solver knows how each stands to its centre,
// the pattern how it stands to the first one.
bool UpdateTransforms(UserDefinedPattern& pattern, const EntityPatternStarBase& star) {
  // Places are first gathered for all occurrences and written in a second loop. A refusal in the
  // first one therefore leaves the pattern as it was.
  std::vector<Xform> places(pattern.GetOccurrenceCount());
  bool isMoved = false;
  for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
    if (!pattern.GetTransformBetweenOccurrences(star.GetCentreOccurrenceNum(), i, places[i])) return true;
    const StarElement* const element = star.GetStarElement(i);
    // Where the solver has no node for an occurrence, it keeps the place it has.
    if (!element || !element->GetRTNode()) continue;
    const Transition change = element->GetRTNode()->GetTotalTransitions();  // with the step before a snap
    if (change.kind == Transition::NoChange) continue;
    if (!pattern.GetRigidOccurrences()) return false;
    // The solver's change is applied after the old placement, since it moves the occurrence from
    // where it already stands.
    places[i] = Xform(Xform(change.matrix), places[i]);
    isMoved = true;
  }
  for (int i = 0; isMoved && i < pattern.GetOccurrenceCount(); ++i) {
    // Turns places counted from the centre into places counted from the first occurrence. With
    // three at 0, 10 and 20 and the second as centre, the places are -10, 0 and 10. If the third
    // moves by 3 it is at 13, and 13 - (-10) gives 23. The unmoved ones are written as well,
    // because a move of the first changes how they stand to it.
    pattern.SetOccurrenceXform(i, Xform(places[i], places.front().Inverse()));
  }
  return true;
}

// Those that repeat with the solved pattern take its spacing.
bool UpdateSpacingOfRepetitions(const Solver& solver, Pattern& solved, const EntityPatternStarBase& star,
                                const Pattern* edited) {
  const Pattern* const holder = solved.GetHoldingPattern();
  if (!holder || !holder->LetsMembersChangeSpacing()) return true;
  return std::ranges::all_of(solved.GetRepetitions(), [&](Pattern* one) {
    // A repetition with a star of its own is passed over, as the loop over the patterns handles it
    // by that star.
    return solver.Patterns().GetEntityPatternStar(one) || UpdateSpacing(*one, star, false, edited);
  });
}

// One reference that is not scaled rules the whole pattern out. Members that are no references are
// ignored, and a pattern without any reference does not count as scaled.
bool IsScaledAsAWhole(const Pattern& pattern, const UpdateManager::RefDefPairSet& scaled) {
  bool hasAny = false;
  for (int i = 0; i < pattern.GetNestedOccurrenceCount(); ++i) {
    for (const Object* const member : pattern.GetNestedOccurrence(i, true)) {
      const auto* const reference = dynamic_cast<const Reference*>(member);
      if (reference && !scaled.contains({reference->GetEntityTag(), nullptr})) return false;
      hasAny |= reference != nullptr;
    }
  }
  return hasAny;
}

// Angles stay.
void ScaleSpacing(Pattern& pattern, double scale, const Vec& centre) {
  // A circular pattern matches neither of the two casts and so stays untouched, its spacing being
  // an angle.
  if (auto* const grid = dynamic_cast<RectangularPattern*>(&pattern)) {
    grid->SetXSpacing(scale * grid->GetXSpacing());
    grid->SetYSpacing(scale * grid->GetYSpacing());
    if (grid->GetYStaggerDimensionValue() != 0)
      grid->SetYStaggerDimensionValue(scale * grid->GetYStaggerDimensionValue());
  }
  auto* const placed = dynamic_cast<UserDefinedPattern*>(&pattern);
  for (int i = 0; placed && i < placed->GetOccurrenceCount(); ++i) {
    const Xform way = *placed->GetOccurrenceXform(i);
    // Only the distance from the centre of scaling grows, while the rotation stays. With scale 2,
    // centre 5 and a shift of 10, the centre goes to 15 at first and to 5 + 2 * 10 = 25 after
    // scaling, so the new shift is 20.
    const Vec moved = centre + scale * (way * centre - centre);  // where the centre goes
    placed->SetOccurrenceXform(i, Xform(way.rotation, moved - way.rotation * centre));
  }
}

// How the occurrences of a pattern have moved, as far as the host is told.
enum class Told { Nothing, StandStill, MoveAsOne, MoveApart };

// Answers for the children of a pattern of patterns, by the behaviour of that pattern. If the
// spacing of the members changes, the occurrences within a child move apart; if its own spacing
// changes, each child moves as one.
Told GetMoveOfMembers(const Behaviour& behaviour) {
  switch (behaviour.first) {
    case QOR::StructureObjectBehaviourTypeChangeLeafShape:
      return Told::StandStill;
    case QOR::StructureObjectBehaviourTypeAllRigid:
      return Told::MoveAsOne;
    default:
      return behaviour.second == kSpacingOfMembers ? Told::MoveApart
             : behaviour.second == kOwnSpacing     ? Told::MoveAsOne
                                                   : Told::Nothing;
  }
}

// An edit of its spacing or of its counts moves each by itself, whatever others may do.
Told GetOwnMove(const Pattern& pattern, const Pattern* edited) {
  const Behaviour behaviour = pattern.GetStructureObjectBehaviour();
  const bool isOfReferences = pattern.GetMemberObjectType() == StructureObject::MemberObjectType::References;
  // This comes before the test for the edited pattern, so occurrences that may only change their
  // shape stand still even while their pattern is edited.
  if (isOfReferences && !pattern.GetRigidOccurrences()) return Told::StandStill;
  if (&pattern == edited) return Told::MoveApart;
  if (isOfReferences) {
    const bool isFixed = pattern.GetSpacingBehaviour(nullptr) == QOR::FacePatternSpacingBehaviourTypeFixed;
    return isFixed ? Told::MoveAsOne : Told::MoveApart;
  }
  // When the spacing inside the children changes, the children themselves stay in place. This and
  // the next case must be settled before GetMoveOfMembers is asked, which answers for the
  // occurrences within a child and would give the opposite.
  if (behaviour == Behaviour(QOR::StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers)) {
    return Told::StandStill;
  }
  return behaviour == Behaviour(QOR::StructureObjectBehaviourTypeChangeSpacing, kOwnSpacing)
             ? Told::MoveApart
             : GetMoveOfMembers(behaviour);
}

// By the first face that has moved; none when they all stand still.
std::optional<Xform> FindMove(Interaction& interaction, const EntityChangesForUpdate& changes, const Pattern& pattern,
                              int occurrence) {
  // One moved face is enough, as the occurrences asked about here move rigidly. The others are not
  // compared with it.
  std::vector<Reference*> faces;
  pattern.GetFilteredFacesFromOccurrence(occurrence, faces);
  for (const Reference* const face : faces) {
    GeometryChangeForUpdate change;
    const int entity = face->GetEntityTag();
    if (changes.EntityHasAChange(BaseOf(interaction).EntityGetParentBody(entity), entity, &change)) {
      return Xform(change.GetTransform());
    }
  }
  return std::nullopt;
}

}  // namespace

void PatternUpdate::GetTransforms(SolvedChanges& changes) {
  PatternFollower follower(update_, changes);
  for (Pattern* const pattern : BaseOf(interaction_)->GetPatterns()) {
    // The follower dereferences the star without asking, so this test must come before either
    // call.
    if (!solver_->Patterns().GetEntityPatternStar(pattern)) continue;
    // Patterns of wire edges are followed even if sparse solving does not support their structure.
    if (!interaction_->IsStructureSupportedForSparseSolving(pattern) && !pattern->IsWireBodyEdgePattern()) continue;
    if (pattern->GetMemberObjectType() == StructureObject::MemberObjectType::References) {
      follower.FacePatternGetTransforms(*pattern);
    } else {
      follower.PatternOfPatternsGetTransforms(*pattern);
    }
  }
}

// Kept unless a spacing or a place has come about that a pattern does not allow.
StepOutcome PatternUpdate::UpdatePatternsFromSolver(const SolvedChanges& changes) {
  OperationsManager& operations = *BaseOf(interaction_)->GetOperationsManager();
  Pattern* const edited = operations.GetEditedPattern();
  const auto* const edit = As<EditPatternOperation>(operations.GetFirstOperation());
  // The check must come before the actions are applied, because it goes through the occurrences as
  // they were before the edit. A pattern that cannot take the actions is refused in the same way.
  if (edit && !(CanFollowActions(*edited, FindLeadingStar(*solver_, *edited), edit->GetActions()) &&
                ApplyActionsToAll(*edited, edit->GetActions()))) {
    return Refusal{"pattern", "its occurrences may not come, go or make room as asked"};
  }
  const SharedList<Pattern*> patterns = BaseOf(interaction_)->GetPatterns();
  for (Pattern* const pattern : patterns) {
    const EntityPatternStarBase* const star = solver_->Patterns().GetEntityPatternStar(pattern);
    if (!star) continue;
    auto* const userDefined = dynamic_cast<UserDefinedPattern*>(pattern);
    bool isAllowed = userDefined ? UpdateTransforms(*userDefined, *star) : UpdateSpacing(*pattern, *star, true, edited);
    // For a pattern of patterns the answer about its own spacing is not held against it. What
    // repeats with it is still checked below.
    if (pattern->GetMemberObjectType() == StructureObject::MemberObjectType::Structures) isAllowed = true;
    if (!isAllowed || !UpdateSpacingOfRepetitions(*solver_, *pattern, *star, edited)) {
      return Refusal{"pattern", "its occurrences would move where only their shape may change"};
    }
  }
  // Scaling multiplies the spacing a pattern has at that moment, so the solved spacings must be in
  // place by now.
  ScaleSpacings();
  PatternSetOccurrenceTransforms(changes);
  return {};
}

// The solver leaves to the faces what is scaled. Patterns that are scaled as a whole stay what they are.
void PatternUpdate::ScaleSpacings() {
  OperationsManager& operations = *BaseOf(interaction_)->GetOperationsManager();
  double scale = 1;
  Vec centre;
  // A nonzero result from either call means that no scale or no centre is to be had. The spacings
  // then stay as they are.
  if (operations.GetDragScaleValue(scale) || operations.GetOperationPosition(centre)) return;
  UpdateManager::RefDefPairSet scaled;
  operations.GetDragScaleValueSeedData(scaled);
  for (Pattern* const pattern : BaseOf(interaction_)->GetPatterns()) {
    // If just some of the members are scaled, the distances between occurrences must not change.
    if (IsScaledAsAWhole(*pattern, scaled)) ScaleSpacing(*pattern, scale, centre);
  }
}

void PatternUpdate::PatternSetOccurrenceTransforms(const SolvedChanges& changes) {
  const auto tell = [&](Pattern& pattern, Told told) {
    // Nothing and StandStill differ: the first leaves no entry at all, the second writes an
    // identity for each occurrence that is there.
    if (told == Told::Nothing) return;
    std::optional<Xform> common;
    // One occurrence with a moved face supplies the transform for the whole pattern. The search
    // goes on past those without a change, for instance when the first has no faces left.
    for (int i = 0; told == Told::MoveAsOne && !common && i < pattern.GetOccurrenceCount(); ++i) {
      common = FindMove(*interaction_, changes.entities, pattern, i);
    }
    for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
      if (pattern.IsOccurrenceMissing(i)) continue;
      const std::optional<Xform> move =
          told == Told::MoveApart ? FindMove(*interaction_, changes.entities, pattern, i) : common;
      // Where no face has moved, the entry is an identity, so the occurrence is still listed as
      // present.
      edit_.update.occurrenceTransforms[{&pattern, i}] = move.value_or(Xform());
    }
  };
  const Pattern* const edited = BaseOf(interaction_)->GetOperationsManager()->GetEditedPattern();
  for (Pattern* const pattern : BaseOf(interaction_)->GetPatterns()) {
    const bool isNested = pattern->GetMemberObjectType() == StructureObject::MemberObjectType::Structures;
    // A pattern of faces inside another moves by its parent's behaviour. Its own answer would
    // overwrite what the parent's turn has written under the same key.
    if (!isNested && !pattern->GetStructureObjectParents().empty()) continue;  // told with its parent
    for (int i = 0; isNested && i < pattern->GetOccurrenceCount(); ++i) {
      Pattern* const child = pattern->GetChildPattern(i);
      if (child) tell(*child, GetMoveOfMembers(pattern->GetStructureObjectBehaviour()));
    }
    // After the children, the pattern answers for its own occurrences, by rules that differ from
    // those for its children.
    tell(*pattern, GetOwnMove(*pattern, edited));
  }
}

}  // namespace VOVERAD019
