/*
 * Keeps a pattern whose occurrences each have a transform of their own. transforms_ runs parallel
 * to the occurrences of Pattern, with the seed first under the identity, and an occurrence number
 * is an index into both. Copying and restoring state therefore carry the transforms along with the
 * base state.
 */
#include "features/UserDefinedPattern.h"

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// A shift by (3, 4, 0) or a turn about z passes. A shift by 1 along z fails, and so does a tilt of
// the z axis.
bool KeepsXYPlane(const Xform& transform) {
  const Dir normal = transform * GetZAxisDir();
  return IsZeroLinear(transform.translation.z) && IsZeroAngular(normal.x()) && IsZeroAngular(normal.y());
}

}  // namespace

UserDefinedPattern::UserDefinedPattern(Interaction* interaction)
    : Pattern(interaction, QOR::ObjectTypeUserDefinedPattern, 0) {}

UserDefinedPattern::~UserDefinedPattern() = default;

UserDefinedPattern* UserDefinedPattern::Create(Interaction* interaction, const std::vector<Object*>& seed) {
  auto* const made = new UserDefinedPattern(interaction);
  made->NotifyCreated();
  made->RegisterWithInteraction();
  // The seed comes first, so its size sets the number of members that later occurrences must have.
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

bool UserDefinedPattern::AddOccurrence(const std::vector<Object*>& members, const Xform& transform) {
  // Both tests come before BeginChange, so a refused occurrence leaves the pattern as it was.
  const bool isFlat = BaseOf(GetInteraction())->GetProfileSolverType() == QOR::ProfileSolverType2D;
  if (isFlat && !KeepsXYPlane(transform)) return false;
  if (GetOccurrenceCount() > 0 && members.size() != GetStructureMembers().front().size()) return false;
  BeginChange();
  // The occurrence and its transform are added together to keep the indices in step; SetMembers
  // then fills the last one.
  ChangeOccurrences().emplace_back();
  transforms_.push_back(transform);
  SetMembers(GetOccurrenceCount() - 1, members);
  return true;
}

const Xform* UserDefinedPattern::GetOccurrenceXform(int occurrence) const {
  // Null for a number out of range, which the methods below use as their range check.
  return occurrence < 0 || occurrence >= GetOccurrenceCount() ? nullptr : &transforms_[occurrence];
}

void UserDefinedPattern::SetOccurrenceXform(int occurrence, const Xform& transform) {
  if (!GetOccurrenceXform(occurrence)) return;
  BeginChange();
  transforms_[occurrence] = transform;
}

bool UserDefinedPattern::GetTransformBetweenOccurrences(int from, int to, Xform& transform) const {
  const Xform *const start = GetOccurrenceXform(from), *const end = GetOccurrenceXform(to);
  if (!start || !end) return false;
  // Goes back from the start to the seed and on to the end: with shifts of 10 and 30 along x the
  // result is a shift of 20.
  transform = Xform(*end, start->Inverse());
  return true;
}

}  // namespace VOVERAD019
