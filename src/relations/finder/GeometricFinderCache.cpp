/*
 * Keeps what searches have found or rejected, and which searches are complete, in one record per
 * entity and instance. A relationship that is added goes into the owning list, the list of all
 * found and the list of those not yet processed, and then into the record of each member pair, so
 * that later questions about a pair need one look-up. Questions about a pair without a record
 * answer null, empty or false and create none, while adding and completing do create it. Records
 * and answers hold plain pointers to what is owned here, so they are good until Clear.
 */
#include "relations/finder/GeometricFinderCache.h"

#include "features/patterns/SymmetryChain.h"
#include "interaction/InteractionBase.h"
#include "relations/offsets/OffsetEntityGroup.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

// Whether something holds for an entity in an instance depends for these on more than the entity.
bool DependsOnPlacement(QOR::GeometricFindRelationshipType type) {
  // For these types a search completed in one instance says nothing about the bare entity, so
  // SetRefDefPairCompletedForRelationshipType does not pass the mark on.
  return type == QOR::GeometricFindRelationshipTypeCoplaxis || type == QOR::GeometricFindRelationshipTypeSymmetric ||
         type == QOR::GeometricFindRelationshipTypeOffset;
}

}  // namespace

GeometricFinderCache::GeometricFinderCache(Interaction* interaction) : interaction_(interaction) {}

// Clear sets the order of destruction, which a vector that destroys its own elements does not
// promise.
GeometricFinderCache::~GeometricFinderCache() { Clear(); }

// What uses a relationship was found after it, and goes first.
void GeometricFinderCache::Clear() {
  // The rejected ones go before any found one. The loop then pops from the back, so that the
  // newest relationship is destroyed first.
  rejectedRelationships_.clear();
  while (!ownedRelationships_.empty()) ownedRelationships_.pop_back();
  // These two lists hold plain pointers to what was just destroyed, and are emptied without
  // looking at them.
  foundRelationships_.clear();
  unprocessedRelationships_.clear();
  // Points into records_, and would otherwise let the next look-up compare with an entry that is
  // gone.
  lastRecord_ = nullptr;
  records_.clear();
  memberSymmetries_.clear();
  offsetEntityGroups_.clear();
  symmetryChains_.clear();
  // Makes GetProfileDirections ask the profiles again, which matters when SetInteraction has set
  // another interaction.
  profileDirections_.reset();
}

bool GeometricFinderCache::IsCleared() const {
  // Rejected relationships, offset groups and chains leave records for their pairs, so records_
  // speaks for them too. Member symmetries can be stored without any record and need their own
  // test.
  return records_.empty() && memberSymmetries_.empty() && foundRelationships_.empty();
}

void GeometricFinderCache::ClearFoundObjects() {
  // Generic, because relationships and chains offer the same two methods. Rejected relationships
  // are left as they are.
  const auto clear = [](auto& finding) {
    finding.ClearFrameworkObjects();
    finding.SetFrameworkVisited(false);
  };
  for (FoundRelationship* const relationship : foundRelationships_) clear(*relationship);
  for (const auto& chain : symmetryChains_) clear(*chain);
}

// Records.

const FoundRelationshipData* GeometricFinderCache::GetFoundRelationshipData(const RefDefPair& pair) const {
  // Answers repeated questions about one pair without a search in the map. This look-up reads
  // lastRecord_ but does not move it; GetOrCreateFoundRelationshipData does.
  if (lastRecord_ && lastRecord_->first == pair) return &lastRecord_->second;
  const auto record = records_.find(pair);
  return record == records_.end() ? nullptr : &record->second;
}

FoundRelationshipData* GeometricFinderCache::GetFoundRelationshipData(const RefDefPair& pair) {
  // as_const picks the const overload; without it the method would call itself forever. Casting
  // const away is allowed since the record belongs to this object, which is not const here.
  return const_cast<FoundRelationshipData*>(std::as_const(*this).GetFoundRelationshipData(pair));
}

FoundRelationshipData& GeometricFinderCache::GetOrCreateFoundRelationshipData(const RefDefPair& pair) {
  // try_emplace builds a record from the pair if there is none, and otherwise gives the existing
  // one. The kept pointer relies on entries staying in place when others are inserted.
  if (!lastRecord_ || lastRecord_->first != pair) lastRecord_ = &*records_.try_emplace(pair, pair).first;
  return lastRecord_->second;
}

// Relationships.

GeometricFinderCache::Relationships GeometricFinderCache::AddFoundRelationships(
    std::vector<std::unique_ptr<FoundRelationship>> relationships) {
  Relationships added;
  for (std::unique_ptr<FoundRelationship>& found : relationships)
    added.push_back(AddFoundRelationship(std::move(found)));
  return added;
}

FoundRelationship* GeometricFinderCache::AddFoundRelationship(std::unique_ptr<FoundRelationship> found) {
  FoundRelationship* const relationship = found.get();
  // The count before the insertion is the index the relationship is about to get: the first gets
  // 0, the third 2. This must therefore stand before the push_back to foundRelationships_.
  relationship->SetIdentifier(static_cast<int>(foundRelationships_.size()));
  ownedRelationships_.push_back(std::move(found));
  foundRelationships_.push_back(relationship);
  unprocessedRelationships_.push_back(relationship);
  for (const RefDefPair& pair : relationship->GetMemberRefDefPairs())
    GetOrCreateFoundRelationshipData(pair).AddFoundRelationship(relationship);
  // A symmetry of two different members also answers the question about that couple, with its
  // first auxiliary pair as the plane. A self symmetry has no second member to store it under.
  if (relationship->GetType() == QOR::GeometricFindRelationshipTypeSymmetric && !relationship->IsSelfSymmetry()) {
    const FoundRelationship::Members& members = relationship->GetMembers();
    AddFoundRelationshipMemberSymmetryInfo(members.at(0), members.at(1),
                                           {{relationship->GetAuxiliarRefDefPair(0), nullptr}});
  }
  return relationship;
}

// The records are linked first, as the move at the end leaves the parameter empty. A rejected
// relationship gets no identifier and is not among the found ones.
void GeometricFinderCache::AddRejectedRelationship(std::unique_ptr<FoundRelationship> relationship) {
  for (const RefDefPair& pair : relationship->GetMemberRefDefPairs())
    GetOrCreateFoundRelationshipData(pair).AddRejectedRelationship(relationship.get());
  rejectedRelationships_.push_back(std::move(relationship));
}

GeometricFinderCache::Relationships GeometricFinderCache::GetFoundRelationships(const RefDefPair& pair) const {
  const FoundRelationshipData* const record = GetFoundRelationshipData(pair);
  return record ? record->GetFoundRelationships() : Relationships();
}

GeometricFinderCache::Relationships GeometricFinderCache::GetFoundRelationships(const RefDefPair& pair,
                                                                                Type type) const {
  const FoundRelationshipData* const record = GetFoundRelationshipData(pair);
  return record ? record->GetFoundRelationships(type) : Relationships();
}

// Filters a copy, so the full list keeps its indices and the answer keeps the order of finding.
GeometricFinderCache::Relationships GeometricFinderCache::GetFoundRelationshipsNotRedundant() const {
  Relationships found = foundRelationships_;
  std::erase_if(found, [](const FoundRelationship* relationship) { return relationship->IsRedundant(); });
  return found;
}

GeometricFinderCache::Relationships GeometricFinderCache::TakeUnprocessedFoundRelationships() {
  // Leaves an empty list behind. What is found while the caller works through the answer waits for
  // the next call.
  return std::exchange(unprocessedRelationships_, {});
}

void GeometricFinderCache::MarkAndClearUnprocessedFoundRelationshipsForRedundantData() {
  for (FoundRelationship* const relationship : TakeUnprocessedFoundRelationships())
    relationship->SetProcessedForRedundantData();
}

// Complete searches.

void GeometricFinderCache::SetRefDefPairCompletedForRelationshipType(const RefDefPair& pair, Type type,
                                                                     GeometrySubtype subtype) {
  // With a type that does not depend on placement, completing {entity, instance} also completes
  // {entity, nullptr}, for the same subtype. The reverse does not happen: completing the bare
  // entity marks no instance.
  GetOrCreateFoundRelationshipData(pair).SetRelationshipTypeCompleted(type, subtype);
  if (pair.instance && !DependsOnPlacement(type))
    GetOrCreateFoundRelationshipData({pair.entity, nullptr}).SetRelationshipTypeCompleted(type, subtype);
}

void GeometricFinderCache::SetRefDefPairsCompletedForRelationshipType(const Pairs& pairs, Type type,
                                                                      GeometrySubtype subtype) {
  for (const RefDefPair& pair : pairs) SetRefDefPairCompletedForRelationshipType(pair, type, subtype);
}

void GeometricFinderCache::SetRefDefPairsCompletedForSameProjectionDir(const Pairs& pairs, const Dir& direction) {
  // Stays 0 until GetProfileDirections has run, as the directions are not fetched here. With two
  // directions, the type becomes complete once the record counts both.
  const std::size_t all = profileDirections_ ? profileDirections_->size() : 0;
  for (const RefDefPair& pair : pairs) {
    FoundRelationshipData& record = GetOrCreateFoundRelationshipData(pair);
    record.AddCompletedSameProjectionDirection(direction);
    if (record.GetCompletedSameProjectionDirectionCount() == all)
      record.SetRelationshipTypeCompleted(QOR::GeometricFindRelationshipTypeSameProjection);
  }
}

void GeometricFinderCache::SetRefDefPairsCompletedForSymmetryWith(const Pairs& pairs, const RefDefPair& partner) {
  // Marks one side: the partner's own record is not touched.
  for (const RefDefPair& pair : pairs) GetOrCreateFoundRelationshipData(pair).AddCompletedSymmetryPartner(partner);
}

void GeometricFinderCache::AddCompletedCoplaxisDirs(const Pairs& pairs, const GeometryData& plane,
                                                    const Pairs& targets) {
  // The targets are stored in the records of the pairs, not the other way round, so
  // IsRefDefPairCompletedForCoplaxisDir must be asked with the searched pair first.
  for (const RefDefPair& pair : pairs) GetOrCreateFoundRelationshipData(pair).AddCoplaxisPlanes(plane, targets);
}

bool GeometricFinderCache::IsRefDefPairCompleted(const RefDefPair& pair) const {
  const FoundRelationshipData* const record = GetFoundRelationshipData(pair);
  // True when every type is marked, so a single open type keeps the pair incomplete.
  return record && record->GetCompletedRelationshipTypes().all();
}

bool GeometricFinderCache::IsRefDefPairCompletedForRelationshipType(const RefDefPair& pair, Type type) const {
  const FoundRelationshipData* const record = GetFoundRelationshipData(pair);
  return record && record->IsRelationshipTypeCompleted(type);
}

bool GeometricFinderCache::IsRefDefPairGeometrySubtypeCompletedForRelationshipType(const RefDefPair& pair,
                                                                                   GeometrySubtype subtype,
                                                                                   Type type) const {
  const FoundRelationshipData* const record = GetFoundRelationshipData(pair);
  return record && record->IsRelationshipTypeCompleted(type, subtype);
}

bool GeometricFinderCache::IsRefDefPairCompletedForSameProjectionDir(const RefDefPair& pair,
                                                                     const Dir& direction) const {
  const FoundRelationshipData* const record = GetFoundRelationshipData(pair);
  return record && record->IsSameProjectionDirectionCompleted(direction);
}

bool GeometricFinderCache::IsRefDefPairCompletedForCoplaxisDir(const RefDefPair& pair, const RefDefPair& other) const {
  const FoundRelationshipData* const record = GetFoundRelationshipData(pair);
  return record && record->IsCoplaxisCompletedWith(other);
}

// Symmetries, offsets and directions.

void GeometricFinderCache::AddFoundRelationshipMemberSymmetryInfo(const FoundRelationshipMember& a,
                                                                  const FoundRelationshipMember& b,
                                                                  const std::vector<SymmetryPlaneDefPair>& planes) {
  // The lesser member is the outer key and the greater the inner one, so (a, b) and (b, a) meet in
  // one entry. emplace leaves an entry that is already there unchanged.
  memberSymmetries_[std::min(a, b)].partners.emplace(std::max(a, b), planes);
}

std::optional<std::vector<SymmetryPlaneDefPair>> GeometricFinderCache::GetFoundRelationshipMemberSymmetryInfo(
    const FoundRelationshipMember& a, const FoundRelationshipMember& b) const {
  const auto lesser = memberSymmetries_.find(std::min(a, b));
  // This is an optional without a value, meaning that nobody has answered yet. An empty list
  // inside the optional means that it is known that there is no plane.
  if (lesser == memberSymmetries_.end()) return {};
  const auto partner = lesser->second.partners.find(std::max(a, b));
  // The lesser member can have an entry without this partner, from another couple or from
  // SetMemberSymmetryValue.
  if (partner == lesser->second.partners.end()) return {};
  return partner->second;
}

void GeometricFinderCache::SetMemberSymmetryValue(const FoundRelationshipMember& member,
                                                  const SymmetryPlaneDefPair& plane, int sense) {
  // Unlike the partners, a later sense replaces the earlier one for the same plane.
  memberSymmetries_[member].senses[plane] = sense;
}

void GeometricFinderCache::AddOffsetEntityGroup(std::unique_ptr<OffsetEntityGroup> group) {
  for (const RefDefPair& pair : group->GetAllMemberEntities()) {
    FoundRelationshipData& record = GetOrCreateFoundRelationshipData(pair);
    record.SetOffsetEntityGroup(group.get());
    // A group without offset pairs leaves nothing to search, so its members count as complete for
    // offsets.
    if (!group->GetOffsetPairCount()) record.SetRelationshipTypeCompleted(QOR::GeometricFindRelationshipTypeOffset);
  }
  // Moving the pointer does not move the group, so the addresses just put into the records stay
  // good.
  offsetEntityGroups_.push_back(std::move(group));
}

void GeometricFinderCache::AddSymmetryChain(std::unique_ptr<SymmetryChain> chain) {
  // A pair that belongs to several symmetries of the chain is just given the same chain again.
  for (const FoundRelationship* const relationship : chain->GetMemberSymmetricRelationships())
    for (const RefDefPair& pair : relationship->GetMemberRefDefPairs())
      GetOrCreateFoundRelationshipData(pair).SetSymmetryChain(chain.get());
  symmetryChains_.push_back(std::move(chain));
}

const std::vector<Dir>& GeometricFinderCache::GetProfileDirections() {
  if (!profileDirections_) {
    // Filled before the profiles are looked at, so that having none is remembered as an empty list
    // and not asked again until Clear.
    profileDirections_.emplace();
    const std::vector<Profile*>& profiles = BaseOf(interaction_)->GetProfiles();
    if (!profiles.empty()) {
      Vec position;
      Dir normal, horizontal;
      profiles.front()->GetPlaneDefinition(position, normal, horizontal);
      // The second direction is derived from the plane's normal and its horizontal. The position
      // is needed for the call alone.
      profileDirections_->assign({horizontal, GetNormalDir(normal, horizontal)});
    }
  }
  return *profileDirections_;
}

}  // namespace VOVERAD019
