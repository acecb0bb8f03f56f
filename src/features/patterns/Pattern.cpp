/*
 * Keeps the occurrences of a pattern as lists of members, references or nested patterns, in which
 * equal indices correspond, and answers what an edit may do to them. Changes to the members go
 * through BeginChange, which also drops the cached places and counts of the patterns above.
 * Rigidity and spacing follow from the behaviour of the parents where a pattern of references has
 * any, else from its own. Members to be ignored are worked out on demand and blanked in filtered
 * lists. Nested queries number the occurrences of all levels in one run and split that number
 * level by level.
 */
#include "features/patterns/Pattern.h"

#include <algorithm>
#include <set>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "features/patterns/EditedBehaviours.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

using Behaviour = StructureObject::Behaviour;

// What a structure says of its own occurrences, or of those of a member.
bool AreRigid(const Behaviour& behaviour, bool ofMember) {
  const auto [type, level] = behaviour;
  if (type == QOR::StructureObjectBehaviourTypeChangeLeafShape) return false;
  // A change of spacing deforms an own occurrence only if the spacing changes inside it, that is
  // at a level other than kOwnSpacing. The occurrences of a member merely move apart, so they stay
  // rigid at either level.
  return type != QOR::StructureObjectBehaviourTypeChangeSpacing || level == kOwnSpacing || ofMember;
}

bool ChangesSpacing(const Behaviour& behaviour, bool ofMember) {
  // The level tells whose spacing moves: kOwnSpacing means that between the structure's own
  // occurrences, kSpacingOfMembers that within its members.
  return behaviour.first == QOR::StructureObjectBehaviourTypeChangeSpacing &&
         behaviour.second == (ofMember ? kSpacingOfMembers : kOwnSpacing);
}

const Reference* AsReference(const Object* object) { return dynamic_cast<const Reference*>(object); }

}  // namespace

Pattern::Pattern(Interaction* interaction, QOR::ObjectType type, int occurrences) : StructureObject(interaction, type) {
  // The occurrences exist from the start as empty lists, which count as missing until SetMembers
  // fills them.
  ChangeOccurrences().resize(occurrences);
}

Pattern::~Pattern() = default;

void Pattern::BeginChange() {
  NotifyModified();
  ForgetPlaces();
}

// A parent knows the places of all that is below it.
void Pattern::ForgetPlaces() {
  places_.clear();
  nestedCount_.reset();
  // The nested count of a parent is built from those of its children, so a stale one must go as
  // well. The walk remembers no visited patterns and relies on no pattern being held by itself.
  for (StructureObject* const parent : GetStructureObjectParents()) {
    if (auto* const pattern = dynamic_cast<Pattern*>(parent)) pattern->ForgetPlaces();
  }
}

void Pattern::Destroy() {
  // The walk to the parents needs their list, so it is done before the base class takes the object
  // down.
  ForgetPlaces();
  StructureObject::Destroy();
}

void Pattern::CopyStateTo(RollableEntity& target) const {
  StructureObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Pattern*>(&target)) {
    // This set goes along although it can be worked out, because SetPatternFaceType may have
    // changed it by hand. The cached places and counts are left behind, and a restore drops them,
    // since they may describe other occurrences.
    copy->ignored_ = ignored_;
    copy->spacingBehaviour_ = spacingBehaviour_;
  }
}

void Pattern::RestoreStateFrom(const RollableEntity& source) {
  StructureObject::RestoreStateFrom(source);
  ForgetPlaces();
  isReversed_ = {};
  if (const auto* const copy = dynamic_cast<const Pattern*>(&source)) {
    ignored_ = copy->ignored_;
    spacingBehaviour_ = copy->spacingBehaviour_;
  }
}

// Members may be missing. Children are patterns of one kind and size.
bool Pattern::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  StructureObject::CheckValidity(invalid, types);
  if (GetMemberObjectType() == MemberObjectType::References) return invalid.empty();
  const Pattern* first = nullptr;
  for (const std::vector<Object*>& occurrence : GetStructureMembers()) {
    for (Object* const member : occurrence) {
      const auto* const child = dynamic_cast<Pattern*>(member);
      if (!member) continue;
      if (!first) first = child;
      // Testing child first also guards first, which is null only while no pattern was met, and
      // then child is null too. Each odd member adds an entry, so this pattern can be listed
      // several times.
      const bool isAlike =
          child && child->GetType() == first->GetType() && child->GetOccurrenceCount() == first->GetOccurrenceCount();
      if (isAlike) continue;
      invalid.push_back(this);
      types.push_back(child ? QOR::InvalidityTypeOwnContent : QOR::InvalidityTypeUsedObject);
    }
  }
  return invalid.empty();
}

void Pattern::UseNamedObjects() {
  std::vector<Reference*> defining;
  AppendDefiningReferences(defining);
  std::set<const Reference*> known;  // one may give both directions
  for (Reference* const reference : defining) {
    if (known.insert(reference).second) reference->AddUsingObject(this);
  }
}

// An occurrence that has lost its last face is missing.
void Pattern::RemoveReference(ReferenceBase* reference) {
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    std::vector<Object*>& occurrence = ChangeOccurrences()[i];
    const auto member = std::ranges::find(occurrence, static_cast<Object*>(reference));
    if (member == occurrence.end()) continue;
    // The slot is emptied and not erased, because the index of a member is its place in all
    // occurrences and erasing would shift those behind it. Only the first slot found is treated.
    BeginChange();
    reference->RemoveUsingObject(this);
    *member = nullptr;
    if (std::ranges::all_of(occurrence, [](const Object* left) { return !left; })) ClearOccurrence(i);
    return;
  }
}

// The last occurrence comes first.
void Pattern::GetAllDirectMembers(std::vector<Object*>& members, bool) const {
  // Whatever the caller had in the list is dropped, and missing members come along as nulls.
  members.clear();
  const Occurrences& occurrences = GetStructureMembers();
  for (auto occurrence = occurrences.rbegin(); occurrence != occurrences.rend(); ++occurrence) {
    members.insert(members.end(), occurrence->begin(), occurrence->end());
  }
}

// What an edit may change.

bool Pattern::GetRigidOccurrences() const {
  // A pattern of patterns answers for itself. One of references is asked through its parents, and
  // only without any does its own behaviour count.
  if (GetMemberObjectType() == MemberObjectType::Structures) return AreRigid(GetStructureObjectBehaviour(), false);
  const std::vector<StructureObject*>& parents = GetStructureObjectParents();
  if (parents.empty()) {
    return GetStructureObjectBehaviour().first != QOR::StructureObjectBehaviourTypeChangeLeafShape;
  }
  // One parent that keeps the occurrences rigid is enough. GetSpacingBehaviour is the counterpart
  // and wants all parents to allow a change, so in both the stricter parent wins.
  return std::ranges::any_of(
      parents, [](const StructureObject* parent) { return AreRigid(parent->GetStructureObjectBehaviour(), true); });
}

QOR::FacePatternSpacingBehaviourType Pattern::GetSpacingBehaviour(const StructureObject* parent) const {
  const auto behaviourWhen = [](bool changes) {
    return changes ? QOR::FacePatternSpacingBehaviourTypeChange : QOR::FacePatternSpacingBehaviourTypeFixed;
  };
  const std::vector<StructureObject*>& parents = GetStructureObjectParents();
  // An object that is not among the parents is passed over, and the answer is then the general
  // one, as for null.
  if (parent && std::ranges::count(parents, parent)) {
    return behaviourWhen(ChangesSpacing(parent->GetStructureObjectBehaviour(), true));
  }
  if (GetMemberObjectType() == MemberObjectType::Structures) {
    return behaviourWhen(ChangesSpacing(GetStructureObjectBehaviour(), false));
  }
  if (parents.empty()) {
    // A pattern of references that stands alone never gets the plain change: its own wish to
    // change the spacing is reported as fixed if possible.
    return GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeSpacing
               ? QOR::FacePatternSpacingBehaviourTypeFixedIfPossible
               : QOR::FacePatternSpacingBehaviourTypeFixed;
  }
  return behaviourWhen(std::ranges::all_of(
      parents, [](const StructureObject* one) { return ChangesSpacing(one->GetStructureObjectBehaviour(), true); }));
}

void Pattern::SetSpacingBehaviour(QOR::FacePatternSpacingBehaviourType behaviour) {
  // The override of an edit goes before the comparison. If it went after, setting the value that
  // is already stored would return early and leave the override in force.
  if (EditedBehaviour* const edited = FindEditedBehaviour()) edited->spacing.reset();
  if (behaviour == spacingBehaviour_) return;
  BeginChange();
  spacingBehaviour_ = behaviour;
}

// The value is kept under the id in the edit's own table, so the pattern is not marked as modified
// and its stored behaviour stays. An entry is made if there is none.
void Pattern::SetSpacingBehaviourInEdit(QOR::FacePatternSpacingBehaviourType behaviour) {
  (*GetEditedBehaviours(*GetInteraction()))[GetId()].spacing = behaviour;
}

bool Pattern::IsAllRigid() const {
  const std::vector<StructureObject*>& parents = GetStructureObjectParents();
  if (!parents.empty() || GetMemberObjectType() == MemberObjectType::Structures) {
    // The first parent speaks for all of them here, unlike in the two queries above, which ask
    // every parent.
    const StructureObject* const decisive = parents.empty() ? this : parents.front();
    return decisive->GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeAllRigid;
  }
  // This is a pattern of references without parents. With a change of spacing at level 1 its
  // occurrences are rigid, but the spacing is fixed if possible and not fixed, so the answer is
  // false. At level 0 rigid occurrences suffice.
  return GetRigidOccurrences() && (GetStructureObjectBehaviour().second == 0 ||
                                   GetSpacingBehaviour(nullptr) == QOR::FacePatternSpacingBehaviourTypeFixed);
}

// Occurrences.

void Pattern::ReleaseMembers(const std::vector<Object*>& members) {
  for (Object* const member : members) {
    if (member) member->RemoveUsingObject(this);
  }
}

void Pattern::SetMembers(int occurrence, const std::vector<Object*>& members) {
  // The occurrence must be one that exists already, since nothing is resized here.
  BeginChange();
  isReversed_ = {};
  // The old set was found from the old members, so it goes, and with it what SetPatternFaceType
  // put there.
  ignored_.reset();
  std::vector<Object*>& own = ChangeOccurrences()[occurrence];
  // A member that is in both lists is released here and registered again below.
  ReleaseMembers(std::exchange(own, members));
  bool hasMember = false;
  for (std::size_t i = 0; i < members.size(); ++i) {
    if (auto* const reference = dynamic_cast<Reference*>(members[i])) {
      // The kind belongs to the whole pattern and follows the member accepted last, so members of
      // all occurrences have to be of one kind.
      SetMemberObjectType(MemberObjectType::References);
      reference->AddUsingObject(this);
      hasMember = true;
    } else if (members[i] && IsCircularOrRectangularPattern(*members[i])) {
      SetMemberObjectType(MemberObjectType::Structures);
      members[i]->AddUsingObject(this);
      hasMember = true;
    } else {
      own[i] = nullptr;  // it would not tell when it goes
    }
  }
  // A row of nulls is stored as an empty list, the same state as that of an occurrence that was
  // never set.
  if (!hasMember) own.clear();
}

// A blend or chamfer of which some unders belong to the occurrence and others do not. What an edit makes of its blends
// does not count.
bool Pattern::IdentifyIgnoredMember(const std::vector<Object*>& members, int member) const {
  const Reference* const reference = AsReference(members[member]);
  const int entity = reference ? reference->GetEntityTag() : 0;
  ModelDataCache model(GetInteraction());
  if (!entity || model.TopolHasRigidFeature(entity)) return false;
  std::vector<int> unders;
  // Chamfers are asked for only when the entity is not a blend.
  if (!model.EntityGetBlendUnders(entity, unders)) model.EntityGetChamferUnders(entity, &unders);
  const auto isInside = [&members](int under) {
    return std::ranges::any_of(members, [under](const Object* other) {
      const Reference* const reference = AsReference(other);
      return reference && reference->GetEntityTag() == under;
    });
  };
  const auto inside = std::ranges::count_if(unders, isInside);
  // Of three unders, two inside make the member a boundary one. With all three inside it belongs
  // wholly to the occurrence, and with none inside, or no unders at all, it is not ignored either.
  return inside > 0 && inside < std::ssize(unders);
}

// All occurrences are alike: of those that have the member the fullest one tells. What is a chamfer the host may say
// later than what is a pattern.
const std::set<int>& Pattern::GetIgnoredMembers() const {
  static const std::set<int> kNone;
  if (GetMemberObjectType() != MemberObjectType::References) return kNone;
  const EntityIdentifyChamfersOptions options = BaseOf(GetInteraction())->GetDefaultEntityIdentifyChamfersOptions();
  // The set is tied to the options it was found under. Once they differ it is worked out anew, and
  // changes made by SetPatternFaceType are lost with the old one.
  if (ignored_ && ignored_->options == options) return ignored_->members;
  std::map<int, std::pair<std::ptrdiff_t, const std::vector<Object*>*>> fullest;  // by member
  for (const std::vector<Object*>& members : GetStructureMembers()) {
    const std::ptrdiff_t count = std::ssize(members) - std::ranges::count(members, nullptr);
    for (int i = 0; i < std::ssize(members); ++i) {
      // A new entry starts at zero and null, and only a strictly fuller occurrence replaces it, so
      // the first of equals stays. With 5, 6 and 6 members, the second lacking place 2, that place
      // is judged by the third occurrence.
      auto& [most, occurrence] = fullest[i];
      if (members[i] && count > most) most = count, occurrence = &members;
    }
  }
  ignored_ = {options, {}};
  for (const auto& [member, best] : fullest) {
    // The occurrence is still null for a place that is empty everywhere, and such a place is never
    // ignored.
    if (best.second && IdentifyIgnoredMember(*best.second, member)) ignored_->members.insert(member);
  }
  return ignored_->members;
}

PatternFaceType Pattern::GetPatternFaceType(int member) const {
  return GetIgnoredMembers().contains(member) ? PatternFaceType::BoundaryBlend : PatternFaceType::Plain;
}

bool Pattern::SetPatternFaceType(PatternFaceType type, int member) {
  const Occurrences& occurrences = GetStructureMembers();
  const bool isThere = member >= 0 && !occurrences.empty() && member < static_cast<int>(occurrences.front().size());
  if (!isThere) return false;
  BeginChange();
  // This fills the set first, so that the change is laid over what was found. For a pattern of
  // patterns nothing is worked out, and with nothing stored the call ends in success without
  // effect.
  GetIgnoredMembers();
  if (!ignored_) return true;
  if (type == PatternFaceType::BoundaryBlend) {
    ignored_->members.insert(member);
  } else {
    ignored_->members.erase(member);
  }
  return true;
}

std::vector<Object*> Pattern::GetOccurrence(int occurrence, bool filtered) const {
  if (!HasOccurrence(occurrence)) return {};
  std::vector<Object*> members = GetStructureMembers()[occurrence];
  if (!filtered) return members;
  // The list is a copy, so the pattern keeps its members. Ignored ones become null instead of
  // being removed, which leaves the other indices valid.
  for (const int ignored : GetIgnoredMembers()) {
    if (ignored < std::ssize(members)) members[ignored] = nullptr;
  }
  return members;
}

bool Pattern::IsOccurrenceMissing(int occurrence) const {
  // An occurrence left with nothing but ignored blends is missing, though IsOccurrenceEmpty denies
  // that it is empty. An index that does not exist gives an empty list and so counts as both.
  return std::ranges::all_of(GetOccurrence(occurrence, true), [](const Object* member) { return !member; });
}

bool Pattern::IsOccurrenceComplete(int occurrence) const {
  const std::vector<Object*> members = GetOccurrence(occurrence, false);
  // Ignored members count here too, and the test for an empty list keeps an unset occurrence from
  // passing as complete.
  return !members.empty() && !std::ranges::count(members, nullptr);
}

bool Pattern::IsOccurrenceEmpty(int occurrence) const {
  return std::ranges::all_of(GetOccurrence(occurrence, false), [](const Object* member) { return !member; });
}

bool Pattern::ClearOccurrence(int occurrence) {
  if (!HasOccurrence(occurrence)) return false;
  BeginChange();
  // The list is emptied but its slot stays, so the occurrences behind it keep their numbers.
  ReleaseMembers(std::exchange(ChangeOccurrences()[occurrence], {}));
  return true;
}

Pattern* Pattern::GetChildPattern(int occurrence) const {
  const std::vector<Object*> members = GetOccurrence(occurrence, true);
  // A child pattern is the sole member of its occurrence; a list with more places gives null, even
  // if the others are empty.
  return members.size() == 1 ? dynamic_cast<Pattern*>(members.front()) : nullptr;
}

Pattern* Pattern::GetFirstNonMissingChildPattern(int* occurrence) const {
  const bool holdsPatterns = GetMemberObjectType() == MemberObjectType::Structures;
  for (int i = 0; holdsPatterns && i < GetOccurrenceCount(); ++i) {
    Pattern* const child = GetChildPattern(i);
    if (!child) continue;
    // The index is written only on success, so the caller's value stands when null is returned.
    if (occurrence) *occurrence = i;
    return child;
  }
  return nullptr;
}

bool Pattern::HoldsPattern(const Pattern& other) const {
  // A pattern counts as holding itself, which is also what ends the descent with a match.
  if (this == &other) return true;
  return std::ranges::any_of(GetStructureMembers(), [&other](const std::vector<Object*>& occurrence) {
    return std::ranges::any_of(occurrence, [&other](const Object* member) {
      const auto* const child = dynamic_cast<const Pattern*>(member);
      return child && child->HoldsPattern(other);
    });
  });
}

Pattern* Pattern::GetHoldingPattern() const {
  for (StructureObject* const parent : GetStructureObjectParents()) {
    if (auto* const holder = dynamic_cast<Pattern*>(parent)) return holder;
  }
  return nullptr;
}

Pattern& Pattern::GetOutermostPattern() {
  Pattern* const holder = GetHoldingPattern();
  return holder ? holder->GetOutermostPattern() : *this;
}

int Pattern::CountLevels() const {
  // One child tells for all, as CheckValidity wants children of one kind and size. A pattern of
  // faces has one level, a pattern of such patterns two.
  const Pattern* const child = GetFirstNonMissingChildPattern();
  return child ? 1 + child->CountLevels() : 1;
}

std::vector<Pattern*> Pattern::GetRepetitions() {
  Pattern* const holder = GetHoldingPattern();
  if (!holder) return {this};
  std::vector<Pattern*> all;
  // The way goes up to the outermost pattern and fans out again on return. If that has three
  // occurrences, and each child there has two that hold a pattern like this one, the result has
  // six, this one included.
  for (const Pattern* const above : holder->GetRepetitions()) {
    for (int i = 0; i < above->GetOccurrenceCount(); ++i) {
      if (Pattern* const child = above->GetChildPattern(i)) all.push_back(child);
    }
  }
  return all;
}

bool Pattern::LetsMembersChangeSpacing() const {
  return GetMemberObjectType() == MemberObjectType::Structures && ChangesSpacing(GetStructureObjectBehaviour(), true);
}

// One child may have lost its axis, and with it the occurrences that the others still have.
int Pattern::GetNestedOccurrenceCount() const {
  if (GetMemberObjectType() != MemberObjectType::Structures) return GetOccurrenceCount();
  if (nestedCount_) return *nestedCount_;
  int inChild = 0;
  for (int i = 0; i < GetOccurrenceCount(); ++i) {
    if (const Pattern* const child = GetChildPattern(i)) inChild = std::max(inChild, child->GetNestedOccurrenceCount());
  }
  // The largest child sets the stride for all, so numbers do not shift where a child is smaller or
  // missing. Four occurrences with children of 3, 2, 3 and none give 12. The value holds until
  // ForgetPlaces.
  nestedCount_ = GetOccurrenceCount() * inChild;
  return *nestedCount_;
}

std::vector<Object*> Pattern::GetNestedOccurrence(int nested, bool filtered) const {
  if (GetMemberObjectType() != MemberObjectType::Structures) return GetOccurrence(nested, filtered);
  const int count = GetNestedOccurrenceCount();
  if (nested < 0 || nested >= count) return {};
  // The range check above also rules out a division by zero, as it lets nothing through when the
  // count is 0. With 12 in 4 occurrences the stride is 3, and number 7 is occurrence 1 of child 2.
  const int inChild = count / GetOccurrenceCount();
  const Pattern* const child = GetChildPattern(nested / inChild);
  return child ? child->GetNestedOccurrence(nested % inChild, filtered) : std::vector<Object*>();
}

bool Pattern::GetTransformBetweenNestedOccurrences(int from, int to, Xform& transform, bool isStaggered) const {
  const auto getOwn = [&](int ownFrom, int ownTo, Xform& own) {
    if (!GetTransformBetweenOccurrences(ownFrom, ownTo, own)) return false;
    // The stagger counts as the difference between the two occurrences, so equal staggers cancel
    // out.
    if (isStaggered) own.translation += GetStagger(ownTo) - GetStagger(ownFrom);
    return true;
  };
  if (GetMemberObjectType() != MemberObjectType::Structures) return getOwn(from, to, transform);
  const int count = GetNestedOccurrenceCount();
  if (std::min(from, to) < 0 || std::max(from, to) >= count) return false;
  const int inChild = count / GetOccurrenceCount();
  // The inner step is asked of the child at the target. From 1 to 11 with a stride of 3 the outer
  // step goes from 0 to 3 and the inner one from 1 to 2 in child 3; if either fails, transform is
  // left alone.
  const Pattern* const child = GetChildPattern(to / inChild);
  Xform outer, inner;
  if (!child || !getOwn(from / inChild, to / inChild, outer) ||
      !child->GetTransformBetweenNestedOccurrences(from % inChild, to % inChild, inner, isStaggered)) {
    return false;
  }
  transform = Xform(inner, outer);
  return true;
}

bool Pattern::IsWireBodyEdgePattern() const {
  // The first leaf speaks for all, and a pattern without leaves is not one of edges.
  const Reference* const first = GetFirstLeafReference();
  return first && BaseOf(GetInteraction())->EntityIsProfileOrSketchEdge(first->GetEntityTag());
}

bool Pattern::IsDefiningReference(const Reference* reference) const {
  std::vector<Reference*> defining;
  AppendDefiningReferences(defining);
  return std::ranges::count(defining, reference) > 0;
}

// The loops and shared axes of profiles need the whole pattern.
bool Pattern::IsSparselySolvable() const {
  if (IsAllRigid()) return false;
  if (!IsWireBodyEdgePattern()) return true;
  std::vector<Reference*> references;
  for (const std::vector<Object*>& occurrence : GetStructureMembers()) {
    for (const Object* const member : occurrence) {
      // Only the axes of the children are collected, not those of this pattern. One that serves
      // several patterns ties them together, and then no part can be left out.
      if (const auto* const child = dynamic_cast<const Pattern*>(member)) child->AppendDefiningReferences(references);
    }
  }
  if (std::ranges::any_of(references, [](const Reference* axis) { return axis->GetPatternCount() > 1; })) return false;
  GetAllLeafReferences(references, false);
  return std::ranges::none_of(references, [](const Reference* edge) { return edge->GetOwningLoop(); });
}

bool Pattern::ReferencesEntity(int entity) const {
  std::vector<Reference*> defining;
  AppendDefiningReferences(defining);
  return std::ranges::any_of(
      defining, [entity](const Reference* reference) { return reference && reference->GetEntityTag() == entity; });
}

bool Pattern::ReferencesEntityInStructure(int entity) const {
  if (ReferencesEntity(entity)) return true;
  std::vector<Reference*> defining;
  // This asks the direct children for their defining references, after those of the pattern itself
  // were tried.
  AppendChildDefiningReferences(defining);
  return std::ranges::any_of(
      defining, [entity](const Reference* reference) { return reference && reference->GetEntityTag() == entity; });
}

void Pattern::AppendChildDefiningReferences(std::vector<Reference*>& references) const {
  for (int i = 0; i < GetOccurrenceCount(); ++i) AppendOccurrenceChildDefiningReferences(i, references);
}

void Pattern::AppendOccurrenceChildDefiningReferences(int occurrence, std::vector<Reference*>& references) const {
  const Pattern* const child = HasOccurrence(occurrence) ? GetChildPattern(occurrence) : nullptr;
  if (child) child->AppendDefiningReferences(references);
}

std::vector<std::vector<Reference*>> Pattern::GetOccurrenceFilteredFaces() const {
  // The result has a list for every occurrence, so its index is the occurrence number; those not
  // visited below stay empty.
  std::vector<std::vector<Reference*>> faces(GetOccurrenceCount());
  for (const int occurrence : GetOccurrenceIndices()) GetFilteredFacesFromOccurrence(occurrence, faces[occurrence]);
  return faces;
}

bool Pattern::IsWireBodyLVertexPattern() const {
  std::vector<Reference*> leaves;
  AppendLeafReferences(leaves, false);
  std::set<int> edges;
  for (const Reference* const leaf : leaves) edges.insert(leaf->GetEntityTag());
  InteractionBase& interaction = *BaseOf(GetInteraction());
  BXUtils& kernel = interaction.GetBXUtils();
  const auto isJoined = [&](int vertex) {
    const std::vector<int> joined = kernel.VertexGetOrientedEdges(vertex);
    // Exactly two edges must meet, both from the pattern. A free end, a branch of three or a
    // neighbour from outside fails.
    return joined.size() == 2 && edges.contains(joined[0]) && edges.contains(joined[1]);
  };
  // The test for emptiness is needed because all_of holds for nothing at all.
  return !edges.empty() && std::ranges::all_of(edges, [&](int edge) {
    if (!interaction.EntityIsProfileOrSketchEdge(edge)) return false;
    const std::vector<int> ends = kernel.EdgeGetVertices(edge);
    // An edge without vertices, or one that ends where it starts, has no corner to check. The four
    // edges of a rectangle pass, while an open chain of three fails at its free ends.
    return ends.empty() || (ends.size() == 2 && (ends[0] == ends[1] || std::ranges::all_of(ends, isJoined)));
  });
}

}  // namespace VOVERAD019
