/*
 * Decides whether two relations are equal and, where they are not, gives a nonzero difference.
 * Relation::Compare goes through the base class and the plain fields first, then CompareContents
 * pairs up the sorted references and CompareReference looks at each pair with the data that its
 * relation keeps for it. In the CompareTypeOnly mode, rigid relations that stand for a geometric
 * mirror have their first two references set apart and compared as lines.
 */
#include <algorithm>
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Comparison.h"
#include "diagnostics/ObjectComparison.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

// Comparison of two relations, reference by reference.

namespace VOVERAD019 {
namespace {

using CompareMode = TaggedEntity::CompareMode;

// The cast comes before the subtraction, because sizes are unsigned: 2 less 3 has to give -1 and
// not a huge number.
int SizeDifference(const auto& a, const auto& b) { return static_cast<int>(a.size()) - static_cast<int>(b.size()); }

template <class Objects>
int CompareObjects(const Objects& a, const Objects& b, CompareMode mode) {
  std::vector<TaggedEntity*> mine(a.begin(), a.end()), theirs(b.begin(), b.end());
  return CompareObjectArrays(mine, theirs, mode);
}

int CompareEnds(const Relation::EndData* a, const Relation::EndData* b, CompareMode mode) {
  if (!a && !b) return 0;
  if (!a || !b) return -1;
  if (const int difference = CompareObjects(a->bindingObjects, b->bindingObjects, mode)) return difference;

  std::vector<int> behaviours[2];
  std::vector<ReferenceBase*> references[2];
  for (int i = 0; i < 2; ++i) {
    for (const auto& [reference, behaviour] : (i ? b : a)->supports) {
      behaviours[i].push_back(behaviour);
      references[i].push_back(reference);
    }
  }
  // The supporting references themselves count in CompareTypeAndId alone; in other modes two ends
  // with matching behaviours are equal whatever supports them.
  const bool hasOrder = mode == TaggedEntity::CompareTypeAndId;
  if (const int difference = CompareIntArray(behaviours[0], behaviours[1], hasOrder)) return difference;
  return hasOrder ? CompareObjects(references[0], references[1], mode) : 0;
}

int CompareHelp(const HelpData* a, const HelpData* b) {
  // Missing help data stands for a default one, so null and a HelpData that was never filled
  // compare as equal.
  const HelpData none;
  const HelpData& mine = a ? *a : none;
  const HelpData& theirs = b ? *b : none;
  if (mine.type != theirs.type) return 1;
  if (const int difference = SizeDifference(mine.values, theirs.values)) return difference;
  for (std::size_t i = 0; i < mine.values.size(); ++i) {
    // Values within the linear tolerance are passed over, so the first clear difference gives the
    // sign. The sizes were matched above, which keeps the index valid for both.
    if (!IsEqualLinear(mine.values[i], theirs.values[i])) return mine.values[i] < theirs.values[i] ? -1 : 1;
  }
  return 0;
}

// Of the lines that a mirror is made of: what matters is where they run.
int CompareLines(const Relation& a, const ReferenceBase& mine, const Relation& b, const ReferenceBase& theirs) {
  BXUtils bx;
  GeometryDefinition lines[2];
  const EntityClass first = bx.EntityGetGeometryDefinition(mine.GetEntityTag(), lines[0]);
  const EntityClass second = bx.EntityGetGeometryDefinition(theirs.GetEntityTag(), lines[1]);
  if (first != second) return first < second ? -1 : 1;
  // This comes before any comparison of numbers, because one line can be written in several ways:
  // along z, the points (0, 0, 0) and (0, 0, 5) describe the same one.
  if (AreLinesCoincident(lines[0].position, lines[0].axis, lines[1].position, lines[1].axis)) return 0;
  if (a.GetInteraction() == b.GetInteraction()) return CompareNumbers(a.GetId(), b.GetId());
  const auto numbers = [](const GeometryDefinition& line) {
    const Vec direction = line.axis;
    return std::array{line.position.x, line.position.y, line.position.z, direction.x, direction.y, direction.z};
  };
  // The six numbers are compared from left to right: positions (0, 0, 5) and (0, 1, 0) differ
  // first in y, so the first line comes before the second.
  return numbers(lines[0]) < numbers(lines[1]) ? -1 : 1;
}

}  // namespace

int Relation::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = RelationBindableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Relation*>(other);
  // Reached with a null other or one that is no Relation, if the base class saw no difference.
  if (!that) return 1;
  const Fields& mine = fields_;
  const Fields& theirs = that->fields_;
  if (mode == CompareTypeAndId) {
    if (const int difference = CompareApplicationStrings(*this, *that)) return difference;
  }
  if (mine.type != theirs.type) return CompareNumbers(mine.type, theirs.type);
  if (const int difference = CompareLinear(mine.value, theirs.value)) return difference;
  if (const int difference = SizeDifference(mine.details->endData, theirs.details->endData)) return difference;
  if (mine.alignment != theirs.alignment) return CompareNumbers(mine.alignment, theirs.alignment);
  if (const int difference = SizeDifference(mine.details->boundaryReferences, theirs.details->boundaryReferences))
    return difference;

  // Between relations of one interaction a difference that is already recorded is taken as it
  // stands, and a new one is recorded below. Two relations without an interaction do not count as
  // neighbours, though their null pointers are equal.
  const bool isNeighbour = GetInteraction() && GetInteraction() == that->GetInteraction();
  int difference = 0;
  if (isNeighbour && CompareGetObjectDifference(that, difference)) return difference;
  difference = CompareContents(*that, mode);
  if (isNeighbour) CompareSetObjectDifference(that, difference);
  return difference;
}

int Relation::CompareContents(const Relation& other, CompareMode mode) const {
  const bool isMirror = mode == CompareTypeOnly && IsRigidRelationForGeometricMirror();
  const bool isOtherMirror = mode == CompareTypeOnly && other.IsRigidRelationForGeometricMirror();
  if (isMirror != isOtherMirror) return isMirror ? 1 : -1;

  // Two mirrors are compared by their lines at the end, and here by what they mirror.
  const auto inOrder = [mode, lineCount = isMirror ? 2 : 0](const References& references) {
    // A copy is sorted, so the stored order stays as it is and does not affect the result: A, B
    // against B, A compares as A with A and B with B. A mirror must have at least two references,
    // or the start would lie past the end.
    References sorted(references.begin() + lineCount, references.end());
    std::ranges::stable_sort(sorted, [mode](ReferenceBase* a, ReferenceBase* b) { return a->Compare(b, mode) < 0; });
    return sorted;
  };
  const References mine = inOrder(fields_.references);
  const References theirs = inOrder(other.fields_.references);
  if (const int difference = SizeDifference(mine, theirs)) return difference;
  for (std::size_t i = 0; i < mine.size(); ++i) {
    if (const int difference = CompareReference(mine[i], other, theirs[i], mode)) return difference;
  }
  // Both are mirrors by now, as a mismatch returned at the top. The lines are not sorted: first is
  // compared with first and second with second.
  for (int i = 0; isMirror && i < 2; ++i) {
    if (const int difference = CompareLines(*this, *GetReference(i), other, *other.GetReference(i))) return difference;
  }
  return 0;
}

// Sense, half space, boundary, ends and help data are kept by the relation and looked up by
// reference, so mine must be asked of this relation and theirs of the other.
int Relation::CompareReference(ReferenceBase* mine, const Relation& other, ReferenceBase* theirs,
                               CompareMode mode) const {
  if (const int difference = mine->Compare(theirs, mode)) return difference;
  if (const int difference = CompareNumbers(GetRelationSubtype(mine), other.GetRelationSubtype(theirs)))
    return difference;
  if (GetReferenceSense(mine) != other.GetReferenceSense(theirs)) return 1;
  if (GetReferenceHalfSpace(mine) != other.GetReferenceHalfSpace(theirs)) return 1;
  const int boundary =
      CompareObjects(GetReferenceBoundaryReferences(mine), other.GetReferenceBoundaryReferences(theirs), mode);
  if (boundary) return boundary;
  if (const int difference = CompareEnds(GetEndData(mine), other.GetEndData(theirs), mode)) return difference;
  return CompareHelp(GetReferenceHelpData(mine), other.GetReferenceHelpData(theirs));
}

}  // namespace VOVERAD019
