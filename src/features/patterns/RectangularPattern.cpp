/*
 * Keeps a grid of occurrences as one list, row after row, beside a count, a spacing and a
 * direction reference for each axis: 0 steps through the columns, 1 through the rows. List and
 * counts must always agree, so reshaping goes through UpdateOccurrences, also when a direction is
 * lost. The transform between two occurrences comes from their grid places, the spacings and the
 * directions, which are turned round where the occurrences run against the reference. Setters call
 * BeginChange before they write to the fields, which are copied and restored together with the
 * state of the base class.
 */
#include "features/patterns/RectangularPattern.h"

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "features/patterns/EditedBehaviours.h"
#include "features/patterns/PatternEdits.h"
#include "geometry/ValueOrderings.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019 {

RectangularPattern::RectangularPattern(Interaction* interaction, const Fields& fields)
    : Pattern(interaction, QOR::ObjectTypeRectangularPattern, 0), fields_(fields) {
  // A count below 1 becomes a single row or column without spacing. This must come before the
  // resize, which reads the counts: {0, 3} gives 3 occurrences.
  for (int axis = 0; axis < 2; ++axis) {
    if (fields_.counts[axis] >= 1) continue;
    fields_.counts[axis] = 1;
    fields_.spacings[axis] = 0;
  }
  ChangeOccurrences().resize(static_cast<std::size_t>(GetXCount()) * GetYCount());
}

RectangularPattern::~RectangularPattern() = default;

RectangularPattern* RectangularPattern::Create(Interaction* interaction, const std::vector<Object*>& seed, int xCount,
                                               int yCount, double xSpacing, double ySpacing, Reference* xDirection,
                                               Reference* yDirection) {
  auto* const made = new RectangularPattern(
      interaction,
      {.counts = {xCount, yCount}, .spacings = {xSpacing, ySpacing}, .directions = {xDirection, yDirection}});
  made->NotifyCreated();
  made->RegisterWithInteraction();
  // The seed becomes occurrence 0; the other places stay empty until they are set.
  made->SetOccurrence(seed, 0, 0);
  return made;
}

RollableReference RectangularPattern::Clone() const { return FillCopy(new RectangularPattern(nullptr, {})); }

void RectangularPattern::CopyStateTo(RollableEntity& target) const {
  Pattern::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<RectangularPattern*>(&target)) copy->fields_ = fields_;
}

void RectangularPattern::RestoreStateFrom(const RollableEntity& source) {
  Pattern::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const RectangularPattern*>(&source)) fields_ = copy->fields_;
}

void RectangularPattern::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, fields_.directions[0], fields_.directions[1]);
  Pattern::ForgetObjects(isForgotten);
}

// The first difference decides, and its sign gives the order: 3 columns against 5 give -2. Members
// are compared last, once the layout agrees.
int RectangularPattern::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = Pattern::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const RectangularPattern*>(other);
  if (!that) return 1;
  for (int axis = 0; axis < 2; ++axis) {
    if (const int difference = fields_.counts[axis] - that->fields_.counts[axis]) return difference;
  }
  for (int axis = 0; axis < 2; ++axis) {
    if (const int difference = CompareLinear(fields_.spacings[axis], that->fields_.spacings[axis])) return difference;
  }
  for (int axis = 0; axis < 2; ++axis) {
    const int difference = CompareObjectPointers(fields_.directions[axis], that->fields_.directions[axis], mode);
    if (difference) return difference;
  }
  if (const int difference = GetStoredSpacingBehaviour() - that->GetStoredSpacingBehaviour()) return difference;
  return CompareOccurrences(*this, *that, mode);
}

// Without a direction the first column or row is left.
void RectangularPattern::RemoveReference(ReferenceBase* reference) {
  Pattern::RemoveReference(reference);
  for (int axis = 0; axis < 2; ++axis) {
    // Null must not match, since it would equal an axis that has no direction. The loop goes on
    // after a match because one reference may serve both axes.
    if (!reference || reference != fields_.directions[axis]) continue;
    BeginChange();
    reference->RemoveUsingObject(this);
    fields_.directions[axis] = nullptr;
    fields_.spacings[axis] = 0;
    KeepFirst(axis);
  }
}

// Empty actions leave the other axis as it is. With 4 columns and 3 rows, axis 0 keeps occurrences
// 0, 4 and 8 as a grid of 1 by 3.
void RectangularPattern::KeepFirst(int axis) {
  PatternActionList actions(fields_.counts[axis], QOR::EditFacePatternActionTypeRemove);
  actions.front() = QOR::EditFacePatternActionTypeKeep;
  UpdateOccurrences(axis == 0 ? actions : Actions(), axis == 0 ? Actions() : actions);
}

// Occurrences.

int RectangularPattern::GetOccurrenceNum(int x, int y) const {
  // With 4 columns, (2, 1) is occurrence 6. Places outside the grid give -1.
  return x < 0 || y < 0 || x >= GetXCount() || y >= GetYCount() ? -1 : x + GetXCount() * y;
}

// The inverse of GetOccurrenceNum: with 4 columns, 6 gives (2, 1). On false x and y are left
// untouched.
bool RectangularPattern::GetXYFromOccurrenceNum(int occurrence, int& x, int& y) const {
  if (!HasOccurrence(occurrence)) return false;
  x = occurrence % GetXCount();
  y = occurrence / GetXCount();
  return true;
}

bool RectangularPattern::SetOccurrence(const std::vector<Object*>& objects, int x, int y) {
  const int occurrence = GetOccurrenceNum(x, y);
  if (occurrence < 0) return false;
  SetMembers(occurrence, objects);
  return true;
}

bool RectangularPattern::UpdateOccurrences(const Actions& xActions, const Actions& yActions) {
  if (xActions.empty() && yActions.empty()) return true;
  // Actions must account for each column or row that exists now; otherwise nothing is changed.
  if ((!xActions.empty() && CountExisting(xActions) != GetXCount()) ||
      (!yActions.empty() && CountExisting(yActions) != GetYCount())) {
    return false;
  }
  BeginChange();
  // For each new place the old one that it comes from, or a negative number for one that is added.
  const std::vector<int> columns = FindPlacesAfter(xActions, GetXCount()),
                         rows = FindPlacesAfter(yActions, GetYCount());
  Occurrences& occurrences = ChangeOccurrences();
  Occurrences old = std::exchange(occurrences, {});
  for (const int row : rows) {
    for (const int column : columns) {
      // GetOccurrenceNum still has to see the old counts here, so they are replaced only after the
      // loop. Taking the members out leaves an empty list behind, and what remains in old belongs
      // to removed places.
      occurrences.push_back(row < 0 || column < 0 ? std::vector<Object*>()
                                                  : std::exchange(old[GetOccurrenceNum(column, row)], {}));
    }
  }
  for (const std::vector<Object*>& left : old) ReleaseMembers(left);
  fields_.counts[0] = static_cast<int>(columns.size());
  fields_.counts[1] = static_cast<int>(rows.size());
  // No column or no row is left. The result is true even so, and the caller must not go on using
  // the pattern.
  if (occurrences.empty()) Destroy();
  return true;
}

int RectangularPattern::GetCornerOccurrences(std::vector<int>& occurrences) const {
  const int x = GetXCount(), y = GetYCount();
  // For 4 columns and 3 rows these are 0, 8, 3 and 11. A single row or column has just its two
  // ends. They are appended, and the result counts only what was added.
  std::vector<int> corners = {0, x * (y - 1), x - 1, x * y - 1};
  if (x == 1 || y == 1) corners = {0, x * y - 1};
  occurrences.insert(occurrences.end(), corners.begin(), corners.end());
  return static_cast<int>(corners.size());
}

std::vector<int> RectangularPattern::GetOccurrenceIndices() const {
  const QOR::FindRectangularPatternOccurrencesType wanted =
      BaseOf(GetInteraction())->GetGeometricFindOptions()->GetFindRectangularPatternOccurrencesType();
  if (wanted == QOR::FindRectangularPatternOccurrencesTypeAll) return Pattern::GetOccurrenceIndices();
  std::vector<int> indices;
  if (wanted == QOR::FindRectangularPatternOccurrencesTypeNone) return indices;
  GetCornerOccurrences(indices);
  // Only odd counts both ways have an occurrence in the middle: 5 columns and 3 rows give (2, 1),
  // which is 7.
  const bool hasCentre = GetXCount() % 2 == 1 && GetYCount() % 2 == 1;
  if (wanted == QOR::FindRectangularPatternOccurrencesTypeCornersAndCentre && hasCentre) {
    indices.push_back(GetOccurrenceNum(GetXCount() / 2, GetYCount() / 2));
  }
  return indices;
}

// Directions and spacings.

bool RectangularPattern::GetDirection(int axis, Dir& direction) const {
  if (!GetGivenDirection(axis, direction)) return false;
  // IsReversed takes the sign of the spacing into account, so direction times spacing points the
  // way that the occurrences really follow.
  if (IsReversed(axis)) direction = -direction;
  return true;
}

// The direction as the reference has it. FindIsReversed needs this one, since GetDirection itself
// asks IsReversed.
bool RectangularPattern::GetGivenDirection(int axis, Dir& direction) const {
  const Reference* const reference = fields_.directions[axis];
  GeometryDefinition line;
  if (!reference) return false;
  BXUtils().EntityGetGeometryDefinition(reference->GetEntityTag(), line);
  direction = line.axis;
  return true;
}

bool RectangularPattern::SetSpacing(int axis, double spacing) {
  // A spacing means nothing without a direction to measure it along.
  if (!fields_.directions[axis]) return false;
  BeginChange();
  fields_.spacings[axis] = spacing;
  return true;
}

void RectangularPattern::SetYStaggerType(QOR::StaggerType type) {
  BeginChange();
  fields_.staggerType = type;
}

// Every other column stands off along the rows.
Vec RectangularPattern::GetStagger(int occurrence) const {
  Dir direction;
  // With 4 columns, occurrence 5 stands in column 1 and is shifted along Y; at a half offset and a
  // Y spacing of 10 that is 5.
  const bool isShifted = occurrence % GetXCount() % 2 == 1 && fields_.staggerType != QOR::StaggerTypeNone;
  if (!isShifted || !GetYDir(direction)) return {};
  return direction * (fields_.staggerType == QOR::StaggerTypeHalfOffset ? GetYSpacing() / 2 : fields_.staggerValue);
}

void RectangularPattern::SetYStaggerDimensionValue(double value) {
  BeginChange();
  fields_.staggerValue = value;
}

// What the host has said, or the running edit, counts for a pattern that stands alone.
QOR::FacePatternSpacingBehaviourType RectangularPattern::GetSpacingBehaviour(const StructureObject* parent) const {
  const bool standsAlone = GetMemberObjectType() == MemberObjectType::References && GetStructureObjectParents().empty();
  if (!standsAlone) return Pattern::GetSpacingBehaviour(parent);
  // A spacing set by the running edit goes before the stored one.
  const EditedBehaviour* const edited = FindEditedBehaviour();
  return edited && edited->spacing ? *edited->spacing : GetStoredSpacingBehaviour();
}

void RectangularPattern::AppendDefiningReferences(std::vector<Reference*>& references) const {
  for (Reference* const direction : fields_.directions) {
    if (direction) references.push_back(direction);
  }
}

bool RectangularPattern::GetTransformBetweenOccurrences(int from, int to, Xform& transform) const {
  int start[2], end[2];
  if (!GetXYFromOccurrenceNum(from, start[0], start[1]) || !GetXYFromOccurrenceNum(to, end[0], end[1])) return false;
  transform = Xform();
  for (int axis = 0; axis < 2; ++axis) {
    Dir direction;
    if (!GetDirection(axis, direction)) continue;
    // A pure translation. With 4 columns, going from 1 to 6 takes one step along each axis; going
    // back takes negative steps. An axis without a direction adds nothing. The stagger is not
    // included, and IsInPlace allows for it separately.
    transform.translation += direction * ((end[axis] - start[axis]) * fields_.spacings[axis]);
  }
  return true;
}

// An edit of the pattern itself needs a seed in every row.
bool RectangularPattern::IsCompleteEnoughForSparseSolving(bool needsFirstOccurrence, bool) const {
  if (fields_.staggerType != QOR::StaggerTypeNone || !IsSparselySolvable()) return false;
  const bool isRigid = GetRigidOccurrences();
  const int count = GetOccurrenceCount();
  if (needsFirstOccurrence && !isRigid) return count > 0 && IsOccurrenceComplete(0);
  const int step = needsFirstOccurrence ? GetXCount() : 1;  // the first of each row
  for (int i = 0; i < count; i += step) {
    // Rigid occurrences need just one member or more, others have to be complete. With 4 columns
    // and 3 rows a rigid pattern that needs its seeds is checked at 0, 4 and 8.
    if (isRigid ? IsOccurrenceEmpty(i) : !IsOccurrenceComplete(i)) return false;
  }
  return true;
}

}  // namespace VOVERAD019
