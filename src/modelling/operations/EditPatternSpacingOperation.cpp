#include "modelling/operations/EditPatternSpacingOperation.h"

#include <algorithm>
#include "solver/patterns/SolverPatterns.h"

#include "configure/ConfigureOptions.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/Solver.h"
#include "solver/nodes/PatternSpacing.h"

namespace VOVERAD019 {

EditPatternSpacingOperation::EditPatternSpacingOperation(Interaction* interaction, Pattern* pattern, Spacing spacing,
                                                         const double* value)
    : Operation(interaction), pattern_(pattern), spacing_(spacing) {
  if (!value) {
    ReadSpacings();
  } else if (const std::optional<int> direction = GetOnlyDirection()) {
    values_[*direction] = *value;
  }
}

EditPatternSpacingOperation::~EditPatternSpacingOperation() = default;

std::optional<int> EditPatternSpacingOperation::GetOnlyDirection() const {
  if (spacing_ == Spacing::RectangularBoth || spacing_ == Spacing::ClosedCircular) return std::nullopt;
  return spacing_ == Spacing::RectangularY ? 1 : 0;
}

void EditPatternSpacingOperation::ReadSpacings() {
  if (const auto* const grid = dynamic_cast<RectangularPattern*>(pattern_)) {
    values_ = {grid->GetXSpacing(), grid->GetYSpacing()};
  } else if (const auto* const circle = dynamic_cast<CircularPattern*>(pattern_)) {
    values_ = {circle->GetSpacing(), 0};
  }
}

QOR::OperationType EditPatternSpacingOperation::GetType() const {
  switch (spacing_) {
    case Spacing::RectangularX:
      return QOR::OperationTypeDragRectangularFacePatternXSpacing;
    case Spacing::RectangularY:
      return QOR::OperationTypeDragRectangularFacePatternYSpacing;
    case Spacing::Circular:
      return QOR::OperationTypeDragCircularFacePatternSpacing;
    default:
      return QOR::OperationTypeNone;
  }
}

bool EditPatternSpacingOperation::MayDecideBehaviour() const {
  return decidesBehaviour_ ||
         BaseOf(interaction_)->GetConfigureOptions()->GetPatternBehaviourType() == QOR::PatternBehaviourTypeAutomatic;
}

std::vector<std::pair<StructureObject*, int>> EditPatternSpacingOperation::GetChangingStructures() const {
  std::vector<std::pair<StructureObject*, int>> structures;
  const auto add = [&structures](StructureObject& structure, int level) {
    auto* const pattern = dynamic_cast<Pattern*>(&structure);
    if (!pattern) structures.emplace_back(&structure, level);
    for (Pattern* const one : pattern ? pattern->GetRepetitions() : std::vector<Pattern*>()) {
      structures.emplace_back(one, level);
    }
  };
  const StructureObject* above = pattern_;
  while (above->GetStructureObjectParents().size() == 1) {
    StructureObject* const holder = above->GetStructureObjectParents().front();
    add(*holder, kSpacingOfMembers);
    above = holder;
  }
  if (pattern_->GetMemberObjectType() == StructureObject::MemberObjectType::Structures) {
    add(*pattern_, kOwnSpacing);
  } else if (pattern_->GetStructureObjectParents().size() <= 1) {
    structures.emplace_back(pattern_, kSpacingOfMembers);
  }
  return structures;
}

void EditPatternSpacingOperation::LetSpacingChange() {
  if (!MayDecideBehaviour()) return;
  pattern_->SetSpacingBehaviourInEdit(QOR::FacePatternSpacingBehaviourTypeChange);
  for (const auto& [structure, level] : GetChangingStructures()) {
    structure->SetBehaviourInEdit(QOR::StructureObjectBehaviourTypeChangeSpacing, level);
  }
}

void EditPatternSpacingOperation::AddSolverData(Solver& solver, bool) {
  const bool isCircular = pattern_->GetType() == QOR::ObjectTypeCircularPattern;
  const bool isRectangular = pattern_->GetType() == QOR::ObjectTypeRectangularPattern;
  if (spacing_ == Spacing::Circular || spacing_ == Spacing::ClosedCircular ? !isCircular : !isRectangular) return;
  faceCount_ = CountFaces();
  LetSpacingChange();
  if (isCircular) {
    dimensions_[0] = solver.Patterns().DefineAxisSpacing(pattern_, values_[0], false);
    return;
  }
  if (spacing_ != Spacing::RectangularY) dimensions_[0] = solver.Patterns().DefineXSpacing(pattern_, values_[0], false);
  if (spacing_ != Spacing::RectangularX) dimensions_[1] = solver.Patterns().DefineYSpacing(pattern_, values_[1], false);
}

// What several patterns hold cannot follow them all.
bool EditPatternSpacingOperation::HasValidRigidGroups() const {
  const StructureObject* above = pattern_;
  while (above->GetStructureObjectParents().size() == 1) above = above->GetStructureObjectParents().front();
  const std::vector<StructureObject*>& parents = above->GetStructureObjectParents();
  const auto isPattern = [](const StructureObject* one) { return dynamic_cast<const Pattern*>(one) != nullptr; };
  const auto repeats = [&](const StructureObject* one) {
    return std::ranges::any_of(one->GetStructureObjectParents(), isPattern);
  };
  return above == pattern_ ? std::ranges::none_of(parents, repeats) : std::ranges::none_of(parents, isPattern);
}

void EditPatternSpacingOperation::ResetConfigure() {
  faces_.reset();
  dimensions_ = {};
  ReadSpacings();
  Operation::ResetConfigure();
}

bool EditPatternSpacingOperation::Reset() {
  faces_.reset();
  return Operation::Reset();
}

void EditPatternSpacingOperation::SetupForSolve(Solver&) {
  for (int i = 0; i < 2; ++i) {
    if (dimensions_[i]) dimensions_[i]->SetValue(values_[i]);
  }
}

bool EditPatternSpacingOperation::GetSolveParameters(bool&, DimSysTransformData&, bool&, bool&) {
  return dimensions_[0] || dimensions_[1] || spacing_ == Spacing::ClosedCircular;
}

int EditPatternSpacingOperation::CountFaces() const {
  std::vector<Reference*> faces;
  pattern_->GetOutermostPattern().GetFilteredFaces(faces);
  return static_cast<int>(std::ranges::count_if(faces, [](const Reference* face) { return !face->GetIsDangling(); }));
}

// Occurrences that run into each other would lose faces, and the pattern could never spread them again.
bool EditPatternSpacingOperation::AreEndsKept() const { return CountFaces() >= faceCount_; }

void EditPatternSpacingOperation::SetNodesForBetweenStatusCheck(Solver& solver) {
  for (PatternSpacing* const dimension : dimensions_) solver.SetBondDriving(dimension);
}

QOR::ResultType EditPatternSpacingOperation::SetNewValue(double value) {
  const std::optional<int> direction = GetOnlyDirection();
  if (!direction) return QOR::ResultTypeFailed;
  values_[*direction] = value;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType EditPatternSpacingOperation::GetNewValue(double& value) const {
  const std::optional<int> direction = GetOnlyDirection();
  if (!direction) return QOR::ResultTypeFailed;
  value = values_[*direction];
  return QOR::ResultTypeSuccess;
}

// The faces of the pattern, and of those that repeat it.

void EditPatternSpacingOperation::GetSeedData(RefDefPairs& seeds) {
  std::vector<Reference*> faces;
  pattern_->GetOutermostPattern().GetFilteredFaces(faces);
  for (const Reference* const face : faces) seeds.push_back(face->GetRefDefPair());
  GetAdaptiveLiftSeedData(seeds);
}

void EditPatternSpacingOperation::GetRDPsWithOperationRigidity(RefDefPairSet& pairs) {
  if (!pattern_->GetRigidOccurrences()) return;
  std::vector<Reference*> faces;
  pattern_->GetFilteredFaces(faces);
  for (const Reference* const face : faces) pairs.insert(face->GetRefDefPair());
}

// The first occurrence that nothing else moves, and what they go by. An axis counts before all that turn about it; a
// direction may go along with the side that shows it.
std::vector<Operation::RefDefPairs> EditPatternSpacingOperation::GetAnchors() const {
  std::vector<RefDefPairs> anchors;
  for (int i = 0; i < pattern_->GetOccurrenceCount(); ++i) {
    std::vector<Reference*> members;
    pattern_->GetFilteredFacesFromOccurrence(i, members);
    if (members.empty()) continue;
    RefDefPairs& occurrence = anchors.emplace_back();
    for (const Reference* const member : members) occurrence.push_back(member->GetRefDefPair());
  }
  std::vector<Reference*> defining;
  pattern_->AppendDefiningReferences(defining);
  const bool turns = pattern_->GetType() == QOR::ObjectTypeCircularPattern;
  for (const Reference* const reference : defining) {
    anchors.insert(turns ? anchors.begin() : anchors.end(), RefDefPairs{reference->GetRefDefPair()});
  }
  return anchors;
}

void EditPatternSpacingOperation::GetBlendData(std::set<int>&, std::set<int>& nonBlends) {
  std::vector<int> faces;
  GetNonBlendFaces(faces);
  nonBlends.insert(faces.begin(), faces.end());
}

void EditPatternSpacingOperation::GetNonBlendFaces(std::vector<int>& faces) {
  if (!faces_) {
    std::vector<Reference*> members;
    pattern_->GetFilteredFaces(members);
    faces_.emplace(members.size());
    std::ranges::transform(members, faces_->begin(), &Reference::GetEntityTag);
  }
  faces.insert(faces.end(), faces_->begin(), faces_->end());
}

}  // namespace VOVERAD019
