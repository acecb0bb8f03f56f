/*
 * Turns found relationships into knowledge about which entities are tied together already.
 * UpdateRedundantData takes the unprocessed relationships from the finder's data, searches
 * conditions for the members of identical ones, then groups the members of each relationship and
 * may derive a further condition from it. Conditions are owned in one list, while a record for
 * each pair holds plain pointers to its conditions and marks the types that need no further
 * search. The interaction and the geometric finder have to be set before an update, which
 * otherwise does nothing.
 */
#include "relations/redundancy/RedundantDataManager.h"

#include <algorithm>
#include <functional>
#include <span>

#include "configure/ConfigureManagerBase.h"
#include "diagnostics/StageTimer.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/BetweenGroupCondition.h"
#include "relations/redundancy/RedundantConditionFinder.h"
#include "relations/redundancy/RedundantMembers.h"

namespace VOVERAD019 {
namespace {

using Type = RedundantConditionType;

// Only entities of one part, or of one instance, can be tied by these. Layer faces come with the border faces.
constexpr Type kTypesWithinInstance[] = {Type::OffsetFaces,          Type::Pattern,
                                         Type::PlateBorderFaces,     Type::CoincidentControlFaces,
                                         Type::CoplanarProfileLines, Type::CoplanarProfileCircles,
                                         Type::ContourFlange,        Type::OffsetRelationship,
                                         Type::LoopOffsetRelation,   Type::Slotdog,
                                         Type::ScalableProfile,      Type::SymmetricProfilePoint};
// These are searched even if the members of a relationship lie in different instances. A type that
// is in neither list is never searched by an update; its conditions have to come from elsewhere.
constexpr Type kTypesAnywhere[] = {Type::Fixed,
                                   Type::FixedAxis,
                                   Type::RigidFeature,
                                   Type::RigidSelection,
                                   Type::RigidInstance,
                                   Type::RigidRelation,
                                   Type::OffsetFacesSeeds,
                                   Type::CoordinateSystemBody,
                                   Type::DragScaleValueSeeds,
                                   Type::ShellThicknessSeeds,
                                   Type::MirrorImpliedRigidGroup,
                                   Type::StructureObject,
                                   Type::SymmetricRelationship,
                                   Type::RelationToChange,
                                   Type::RadiateFacesGroup};

// What they tell can change while an edit is configured.
bool IsSearchedEveryTime(Type type) {
  // For these types the searched mark is still set but has no effect: the search runs again, and
  // the question whether a pair is processed gets the answer false.
  switch (type) {
    case Type::BetweenGroups:
    case Type::Fixed:
    case Type::FixedAxis:
    case Type::ShellThicknessSeeds:
    case Type::StructureObject:
    case Type::SymmetricRelationship:
    case Type::RelationToChange:
    case Type::LoopOffsetRelation:
    case Type::SymmetricProfilePoint:
      return true;
    default:
      return false;
  }
}

// Conditions are sorted by type, the last one first.
auto OfType(const RedundantDataManager::Conditions& conditions, Type type) {
  // Gives the run of conditions of one type by binary search, so the list must stay in descending
  // order. For types 7, 7, 2 and a search for 7 it is the first two; for 5 it is empty and sits
  // before the 2, which is where a 5 has to be inserted.
  return std::ranges::equal_range(conditions, type, std::greater(), &RedundantCondition::GetType);
}

}  // namespace

RedundantDataManager::RedundantDataManager() = default;
RedundantDataManager::~RedundantDataManager() = default;

void RedundantDataManager::SetInteraction(Interaction* interaction) {
  interaction_ = interaction;
  // The condition finder holds a reference to the interaction, so it must not outlive the change.
  // The next search builds a new one.
  conditionFinder_.reset();
}

void RedundantDataManager::Initialise(GeometricFinder* finder, bool clear) {
  // The condition finder refers to the geometric finder too, so another one makes it useless even
  // if the conditions are kept.
  if (finder != geometricFinder_) conditionFinder_.reset();
  geometricFinder_ = finder;
  if (clear) Clear();
}

// These go together: records point to conditions without owning them, and the condition finder
// remembers conditions and what it has reported. Keeping either while the conditions go would
// leave dangling pointers or suppress conditions that have to be made again.
void RedundantDataManager::Clear() {
  conditionFinder_.reset();
  records_.clear();
  conditions_.clear();
  groups_.clear();
}

void RedundantDataManager::TakeOverRigidGroups(const RedundantDataManager& other) {
  for (const auto& condition : other.conditions_) {
    const Type type = condition->GetType();
    if (type != Type::RigidSelection && type != Type::MirrorImpliedRigidGroup && type != Type::StructureObject)
      continue;
    // A copy, as each manager owns its conditions. Adding it also marks its pairs as searched, so
    // for rigid selections and mirror groups they are not searched again here, whereas structures
    // are searched every time.
    auto copy = std::make_unique<RedundantCondition>(*condition);
    copy->SetExternalRefDefPairs({});
    AddRedundantCondition(std::move(copy));
  }
}

// Looking for conditions can find more relationships.
void RedundantDataManager::UpdateRedundantData() {
  if (!interaction_ || !geometricFinder_) return;
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::UpdateRedundantData);
  GeometricFinderCache& found = geometricFinder_->GetFoundData();
  // Each round takes what the previous one has added, and the loop ends once a round leaves no
  // unprocessed relationship behind.
  for (auto relationships = found.TakeUnprocessedFoundRelationships(); !relationships.empty();
       relationships = found.TakeUnprocessedFoundRelationships()) {
    Update(relationships);
  }
}

void RedundantDataManager::Update(const std::vector<FoundRelationship*>& relationships) {
  // Selected once for the whole batch, because which types are possible does not depend on the
  // pair.
  const PossibleTypes types{SelectPossibleTypes(kTypesWithinInstance), SelectPossibleTypes(kTypesAnywhere)};
  for (FoundRelationship* const relationship : relationships) {
    if (relationship->IsProcessedForRedundantData()) continue;
    // Every other relationship is made of identical ones, so that its entities have been searched.
    const bool isIdentical = relationship->GetType() == QOR::GeometricFindRelationshipTypeIdentical;
    if (isIdentical) FindRedundantConditions(*relationship, types);
    // A single member has no other to be redundant with. The groups are set first, so the
    // relationship has them already when the condition between groups is made from it.
    if (relationship->GetMemberCount() > 1) {
      CreateRedundantGroups(*relationship);
      CreateBetweenGroupCondition(*relationship);
    }
    relationship->SetProcessedForRedundantData();
  }
}

void RedundantDataManager::FindRedundantConditions(const FoundRelationship& relationship, const PossibleTypes& types) {
  const std::vector<RefDefPair> pairs = relationship.GetMemberRefDefPairs();
  // One member elsewhere rules out the narrower types for all: with instances 5, 5 and 8, none of
  // the three pairs is searched for them. Without members the test is true, but the loop has
  // nothing to do.
  const bool isInOneInstance =
      std::ranges::all_of(pairs, [&](const RefDefPair& pair) { return pair.instance == pairs.front().instance; });
  for (const RefDefPair& pair : pairs) {
    if (isInOneInstance) SearchRedundantConditions(pair, types.withinInstance);
    SearchRedundantConditions(pair, types.anywhere);
  }
}

std::vector<Type> RedundantDataManager::SelectPossibleTypes(std::span<const Type> types) {
  // The empty answer protects callers, as a search with no types returns before it needs the
  // condition finder.
  if (!interaction_ || !geometricFinder_) return {};
  ConfigureManagerBase* const manager = geometricFinder_->GetRelationshipFinder()->GetConfigureManager();
  std::vector<Type> possible;
  possible.reserve(types.size());
  std::ranges::copy_if(types, std::back_inserter(possible), [&](Type type) {
    // Without a configure no type is ignored. With one, its manager can switch off types that
    // would be possible otherwise.
    return GetConditionFinder().CanBeAny(type) && !(manager && manager->IsRedundantConditionTypeIgnored(type));
  });
  return possible;
}

// Both pointers must be set, as they are dereferenced here. Building it late lets a reset
// elsewhere be enough to get a fresh one.
RedundantConditionFinder& RedundantDataManager::GetConditionFinder() {
  if (!conditionFinder_) {
    conditionFinder_ = std::make_unique<RedundantConditionFinder>(*this, *interaction_, *geometricFinder_);
  }
  return *conditionFinder_;
}

void RedundantDataManager::SearchRedundantConditionsOfType(const RefDefPair& pair, Type type) {
  // The single type passes the same filter as a batch, so an impossible or ignored one is silently
  // not searched.
  SearchRedundantConditions(pair, SelectPossibleTypes({&type, 1}));
}

void RedundantDataManager::SearchRedundantConditions(const RefDefPair& pair, std::span<const Type> possibleTypes) {
  if (possibleTypes.empty()) return;
  RedundantConditionFinder& finder = GetConditionFinder();
  // The reference is used throughout the loop, while registering conditions adds records for other
  // pairs. The container must therefore keep references valid when it grows.
  Record& record = records_[pair];
  for (const Type type : possibleTypes) {
    if (record.searched[static_cast<std::size_t>(type)] && !IsSearchedEveryTime(type)) continue;
    RedundantConditionFinder::Found found = finder.Find(pair, type);
    // Read after the search, since a search that was cut short may have found nothing merely
    // because it did not finish.
    const bool isWhole = geometricFinder_->GetResult() == QOR::ResultTypeSuccess;
    // An empty result is remembered only if it is final and complete. When something was found,
    // registering marks the pairs in it instead, so a pair that is not among them stays open and
    // is searched again next time.
    if (found.made.empty() && found.changed.empty() && found.isFinal && isWhole) {
      record.searched.set(static_cast<std::size_t>(type));
    }
    for (auto& condition : found.made) AddRedundantCondition(std::move(condition));
    // A changed condition is owned already, so it is only registered for the pairs that it has
    // gained.
    for (RedundantCondition* const condition : found.changed) RegisterRedundantCondition(*condition);
  }
}

void RedundantDataManager::CreateRedundantGroups(FoundRelationship& relationship) {
  RedundantMembers members(*this, relationship);
  const RedundantMembers::Groups groups = members.Group();
  if (groups.empty()) return;
  // Here the members are tied by nothing but a distance that is about to change. The groups are
  // then dropped, and only the offset value is marked as not constrained.
  if (members.AreTiedByChangingDistanceOnly()) {
    relationship.SetOffsetValueConstrained(false);
    return;
  }
  relationship.SetRedundantGroups(groups);
  // Read back from the relationship, so that the list here matches what the relationship stores.
  groups_.insert(groups_.end(), relationship.GetRedundantGroups().begin(), relationship.GetRedundantGroups().end());
}

void RedundantDataManager::CreateBetweenGroupCondition(const FoundRelationship& relationship) {
  // Make may return null, when the relationship gives no such condition.
  std::unique_ptr<RedundantCondition> condition = BetweenGroupCondition(*this, *interaction_, relationship).Make();
  if (condition) AddRedundantCondition(std::move(condition));
}

// Conditions by pair and type.

void RedundantDataManager::AddRedundantCondition(std::unique_ptr<RedundantCondition> condition) {
  // The list owns conditions through pointers, so they stay in place when it grows and the plain
  // pointers in the records remain valid.
  conditions_.push_back(std::move(condition));
  RegisterRedundantCondition(*conditions_.back());
}

void RedundantDataManager::RegisterRedundantCondition(RedundantCondition& condition) {
  for (const auto& subset : condition.GetRefDefPairSubsets()) {
    for (const RefDefPair& pair : subset) AddRedundantConditionForRefDefPair(pair, condition);
  }
}

void RedundantDataManager::AddRedundantConditionForRefDefPair(const RefDefPair& pair, RedundantCondition& condition) {
  Record& record = records_[pair];
  // Set before the check for duplicates, so the pair counts as searched for this type even if it
  // had the condition before.
  record.searched.set(static_cast<std::size_t>(condition.GetType()));
  if (std::ranges::find(record.conditions, &condition) != record.conditions.end()) return;
  // Goes behind those of its type, which keeps the order that OfType relies on and leaves the
  // earliest first. Into types 7, 2 a second 2 goes last, and a 5 goes between them.
  record.conditions.insert(OfType(record.conditions, condition.GetType()).end(), &condition);
}

void RedundantDataManager::SetRefDefPairProcessedForRedundantConditionsOfType(const RefDefPair& pair, Type type) {
  records_[pair].searched.set(static_cast<std::size_t>(type));
}

bool RedundantDataManager::IsRefDefPairProcessedForRedundantConditionsOfType(const RefDefPair& pair, Type type) const {
  // Never true for types that are searched every time, even if the mark is set.
  if (IsSearchedEveryTime(type)) return false;
  const auto known = records_.find(pair);
  return known != records_.end() && known->second.searched[static_cast<std::size_t>(type)];
}

RedundantDataManager::Conditions RedundantDataManager::GetRedundantConditionsOfTypeForRefDefPair(const RefDefPair& pair,
                                                                                                 Type type) const {
  const auto known = records_.find(pair);
  if (known == records_.end() || known->second.conditions.empty()) return {};
  const auto ofType = OfType(known->second.conditions, type);
  // A copy, so the caller can add conditions while going through it.
  return {ofType.begin(), ofType.end()};
}

const RedundantDataManager::Conditions& RedundantDataManager::GetAllRedundantConditionsForRefDefPair(
    const RefDefPair& pair) const {
  // Lets a pair without a record get a reference as well. For others it refers to the live list,
  // which changes when conditions are added for the pair.
  static const Conditions kNone;
  const auto known = records_.find(pair);
  return known == records_.end() ? kNone : known->second.conditions;
}

RedundantCondition* RedundantDataManager::GetFirstRedundantConditionOfTypeForRefDefPair(const RefDefPair& pair,
                                                                                        Type type) const {
  const Conditions conditions = GetRedundantConditionsOfTypeForRefDefPair(pair, type);
  // The first is the one registered earliest for this pair among those of the type.
  return conditions.empty() ? nullptr : conditions.front();
}

}  // namespace VOVERAD019
