/*
 * Keeps a pattern whose occurrences each have a transform of their own, held in a vector that runs
 * beside the occurrence list of the base class. Adding and clearing change both lists together, so
 * that one index means the same occurrence in each. Transforms are measured from the seed at index
 * 0, whose own is the identity when the pattern is created and again after an earlier seed is
 * cleared.
 */
#include "features/patterns/UserDefinedPattern.h"

#include "features/patterns/PatternEdits.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Also which side of it is up.
bool KeepsXYPlane(const Xform& transform) {
  // A turn about Z with a shift within the plane passes. Half a turn about X maps the plane onto
  // itself too, but its normal comes out as -1 in z and is refused.
  const Dir normal = transform * GetZAxisDir();
  return IsZeroLinear(transform.translation.z) && IsZeroAngular(normal.x()) && IsZeroAngular(normal.y()) &&
         normal.z() > 0;
}

}  // namespace

UserDefinedPattern::UserDefinedPattern(Interaction* interaction)
    : Pattern(interaction, QOR::ObjectTypeUserDefinedPattern, 0) {}

UserDefinedPattern::~UserDefinedPattern() = default;

UserDefinedPattern* UserDefinedPattern::Create(Interaction* interaction, const std::vector<Object*>& seed) {
  auto* const made = new UserDefinedPattern(interaction);
  made->NotifyCreated();
  made->RegisterWithInteraction();
  // The result needs no check: the first occurrence has no member count to match, and the identity
  // keeps the plane.
  made->AddOccurrence(seed, Xform());
  return made;
}

RollableReference UserDefinedPattern::Clone() const { return FillCopy(new UserDefinedPattern(nullptr)); }

void UserDefinedPattern::CopyStateTo(RollableEntity& target) const {
  Pattern::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<UserDefinedPattern*>(&target)) copy->transforms_ = transforms_;
}

void UserDefinedPattern::RestoreStateFrom(const RollableEntity& source) {
  Pattern::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const UserDefinedPattern*>(&source)) transforms_ = copy->transforms_;
}

int UserDefinedPattern::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = Pattern::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const UserDefinedPattern*>(other);
  if (!that) return 1;
  if (const int difference = GetOccurrenceCount() - that->GetOccurrenceCount()) return difference;
  if (const int difference = CompareOccurrences(*this, *that, mode)) return difference;
  // The counts were found equal above, which keeps the index within both vectors.
  for (std::size_t i = 0; i < transforms_.size(); ++i) {
    const Xform &mine = transforms_[i], &theirs = that->transforms_[i];
    // Equality within tolerance is asked first, so that rounding alone does not order two
    // patterns.
    if (!mine.IsEqualTo(theirs)) return mine.ToKernelTransform() < theirs.ToKernelTransform() ? -1 : 1;
  }
  return 0;
}

// It ends, and those after it move up. The first one left is the seed.
bool UserDefinedPattern::ClearOccurrence(int occurrence) {
  if (!Pattern::ClearOccurrence(occurrence)) return false;
  ChangeOccurrences().erase(GetStructureMembers().begin() + occurrence);
  transforms_.erase(transforms_.begin() + occurrence);
  if (occurrence > 0 || transforms_.empty()) return true;
  // The rest were measured from the seed just erased. Shifts of 0, 10 and 25 leave 10 and 25,
  // which become 0 and 15. The inverse has to be taken before the front is overwritten.
  const Xform toSeed = transforms_.front().Inverse();
  transforms_.front() = Xform();
  for (std::size_t i = 1; i < transforms_.size(); ++i) transforms_[i] = Xform(transforms_[i], toSeed);
  return true;
}

bool UserDefinedPattern::AddOccurrence(const std::vector<Object*>& members, const Xform& transform) {
  const bool isFlat = BaseOf(GetInteraction())->GetProfileSolverType() == QOR::ProfileSolverType2D;
  if (isFlat && !KeepsXYPlane(transform)) return false;
  if (GetOccurrenceCount() > 0 && members.size() != GetStructureMembers().front().size()) return false;
  // Every refusal comes before this, so a false result leaves the pattern as it was.
  BeginChange();
  ChangeOccurrences().emplace_back();
  transforms_.push_back(transform);
  // The list has already grown, so the count less one is the new occurrence.
  SetMembers(GetOccurrenceCount() - 1, members);
  ChangeOccurrences().back().resize(members.size());  // also when all of them are missing
  return true;
}

const Xform* UserDefinedPattern::GetOccurrenceXform(int occurrence) const {
  // The pointer leads into the vector and goes stale once an occurrence is added or cleared.
  return HasOccurrence(occurrence) ? &transforms_[occurrence] : nullptr;
}

void UserDefinedPattern::SetOccurrenceXform(int occurrence, const Xform& transform) {
  if (!GetOccurrenceXform(occurrence)) return;
  BeginChange();
  transforms_[occurrence] = transform;
}

bool UserDefinedPattern::GetTransformBetweenOccurrences(int from, int to, Xform& transform) const {
  const Xform *const start = GetOccurrenceXform(from), *const end = GetOccurrenceXform(to);
  if (!start || !end) return false;
  // Back from the one to the seed, then out to the other: shifts of 10 and 25 give 15, and -15 the
  // other way round.
  transform = Xform(*end, start->Inverse());
  return true;
}

}  // namespace VOVERAD019
