/*
 * Holds the state of a question put to the host: the proposed groupings, the numbers their
 * relationships will get, and whether the host regrouped them. SetQuestion() starts it afresh, and
 * the setters then record the host's changes for the finder to read back. What can be copied and
 * restored sits in fields_; the finder pointer and the callback flag belong to the live object
 * alone.
 */
#include "relations/FoundRelationshipInformation.h"

#include <algorithm>

#include "host/Operations.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/FoundRelationship.h"

namespace VOVERAD019 {
namespace {

int CountMembers(const FoundRelationshipInformation::Groupings& groupings) {
  int count = 0;
  for (const auto& group : groupings) count += static_cast<int>(group.size());
  return count;
}

}  // namespace

RelationshipMemberDataUnit::RelationshipMemberDataUnit(const FoundRelationshipMember& member)
    : instance(member.GetMemberInstance() ? member.GetMemberInstance()->GetTag() : 0) {
  // A nested relationship is named by its identifier, anything else by its entity. In the second
  // case the type keeps its initial value, and the member data must not be null.
  if (const FoundRelationship* const nested = member.GetMemberRelationship()) {
    index = nested->GetIdentifier();
    type = QOR::RelationshipMemberTypeFoundRelationship;
  } else {
    index = member.GetMemberData()->entity;
  }
}

RelationshipMemberDataUnit::RelationshipMemberDataUnit(const QOR::RelationshipMemberData& data)
    : index(data.index), instance(data.instance), type(data.type) {}

FoundRelationshipInformation::FoundRelationshipInformation(Interaction* interaction)
    : Object(interaction, QOR::ObjectTypeFoundRelationshipInformation) {}

FoundRelationshipInformation::~FoundRelationshipInformation() = default;

FoundRelationshipInformation* FoundRelationshipInformation::Create(Interaction* interaction) {
  if (!interaction) return nullptr;
  auto* const made = new FoundRelationshipInformation(interaction);
  made->NotifyCreated();
  return made;
}

bool FoundRelationshipInformation::IsInCallback(const Interaction& interaction) {
  const FoundRelationshipInformation* const information = BaseOf(interaction).GetFoundRelationshipInformation();
  return information && information->isInCallback_;
}

RollableReference FoundRelationshipInformation::Clone() const {
  return FillCopy(new FoundRelationshipInformation(nullptr));
}

void FoundRelationshipInformation::CopyStateTo(RollableEntity& target) const {
  Object::CopyStateTo(target);
  // The finder and the callback flag are left out, so restoring a state cannot bring back an old
  // finder pointer.
  if (auto* const copy = dynamic_cast<FoundRelationshipInformation*>(&target)) copy->fields_ = fields_;
}

void FoundRelationshipInformation::RestoreStateFrom(const RollableEntity& source) {
  Object::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const FoundRelationshipInformation*>(&source)) fields_ = copy->fields_;
}

void FoundRelationshipInformation::SetQuestion(GeometricFinder& finder, const Question& question) {
  NotifyModified();
  finder_ = &finder;
  // The member count has to be in place before HandOutIndices(), which reads it when there is no
  // grouping. The modified flag starts again at false.
  fields_ = {question, {}, CountMembers(question.groupings), false};
  HandOutIndices();
}

void FoundRelationshipInformation::ForgetGeometricFinder(const GeometricFinder* finder) {
  // Just the finder that is registered can clear the pointer; a newer one is kept.
  if (finder_ == finder) finder_ = nullptr;
}

void FoundRelationshipInformation::HandOutIndices() {
  const auto canBeRelated = [this](std::size_t memberCount) {
    return FoundRelationship::ValidateMemberCount(GetFoundRelationshipType(), static_cast<int>(memberCount), false);
  };
  int next = fields_.question.firstIndex;
  fields_.indices.clear();
  for (const auto& group : fields_.question.groupings) {
    // Numbers stay consecutive, as a group of unsuitable size uses none up. With firstIndex 7 and
    // sizes 2, 1, 3, where 1 is not accepted, the indices are 7 and 8.
    if (canBeRelated(group.size())) fields_.indices.push_back(next++);
  }
  // Without any grouping every member stands for itself.
  if (CountMembers(fields_.question.groupings) > 0 || !canBeRelated(1)) return;
  for (int i = 0; i < fields_.memberCount; ++i) fields_.indices.push_back(next++);
}

void FoundRelationshipInformation::SetMemberGroupings(const Groupings& groupings) {
  NotifyModified();
  fields_.question.groupings = groupings;
  // Must come before the count is updated. If the host empties the groupings of 4 members, the old
  // count still yields 4 numbers, provided single members are accepted.
  HandOutIndices();
  fields_.memberCount = CountMembers(groupings);
  fields_.isModified = true;
}

void FoundRelationshipInformation::SetSymmetryInfoData(const Symmetries& symmetries) {
  NotifyModified();
  // The modified flag is not set here; it tells of regrouping alone.
  fields_.question.symmetries = symmetries;
}

QOR::ResultType FoundRelationshipInformation::AreMemberDataIdenticalWith(const MemberDataSet& members) const {
  MemberDataSet own;
  // The set drops the grouping and merges members with equal index and instance.
  for (const auto& group : GetMemberGroupings()) own.insert(group.begin(), group.end());
  if (own.size() != members.size()) return QOR::ResultTypeFailed;
  // Both sets share one order, so comparing them in step is enough. Own members 5 and 8 against 5
  // alone give Failed, against 5 and 9 MemberRepeated. This comparison includes the type, which
  // the order of the sets ignores.
  return std::ranges::equal(own, members) ? QOR::ResultTypeSuccess : QOR::ResultTypeMemberRepeated;
}

}  // namespace VOVERAD019
