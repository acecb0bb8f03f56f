/*
 * Keeps the set of parent bodies that the interaction has met and answers how its objects use a
 * body. AddSeenBody, BodyAdded and EntitySeen replace a body by its parent before it enters
 * state_->seenBodies, so a lookup of a child body has to map it first. The set is altered through
 * Change, which lets undo bring it back. Later functions walk it to compare two interactions or to
 * delete groups and features, and skip dead bodies, which stay in the set until removed.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/ObjectComparison.h"
#include "interaction/Instance.h"
#include "interaction/InteractionState.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ThreeDSketch.h"
#include "update/tracking/RollbackManager.h"

namespace VOVERAD019 {
namespace {

// Writes through system only on success, so the caller's pointer keeps its old value when nothing
// fits; null asks for a plain yes or no.
template <class IsWanted>
bool FindFirst(const SharedList<CoordinateSystem*>& systems, CoordinateSystem** system, IsWanted isWanted) {
  const auto found = std::ranges::find_if(systems, isWanted);
  if (found == systems.end()) return false;
  if (system) *system = *found;
  return true;
}

// A body that is compared, with the object through which the interaction knows it; none for the body by itself.
using KnownBody = std::pair<TaggedEntity*, QORBody>;

// Brings the bodies of two interactions into the same order.
class KnownBodyLessThan {
 public:
  explicit KnownBodyLessThan(TaggedEntity::CompareMode mode) : mode_(mode) {}
  bool operator()(const KnownBody& a, const KnownBody& b) const {
    // Bodies without an object sort before those with one, and among themselves by body: if only a
    // lacks an object the result is true, if only b does it is false.
    if (!a.first || !b.first) return a.first == b.first ? a.second < b.second : !a.first;
    // Objects of different interactions are ranked by Compare in the given mode; within one
    // interaction the id decides and the body breaks ties.
    if (a.first->GetInteraction() != b.first->GetInteraction()) return a.first->Compare(b.first, mode_) < 0;
    return std::pair(a.first->GetId(), a.second) < std::pair(b.first->GetId(), b.second);
  }

 private:
  TaggedEntity::CompareMode mode_;
};

}  // namespace

void InteractionBase::AddSeenBody(const QORBody& body) {
  if (!body.IsBody()) return;
  const QORBody parent = GetParentBody(body);
  // Tested first, because Change reports a modification to undo even when nothing would be added.
  if (!IsSeenBody(parent)) Change(state_->seenBodies).Add(parent);
}

void InteractionBase::AddSeenBodies(const std::vector<QORBody>& bodies, bool areParentBodies) {
  if (bodies.empty()) return;
  auto& seen = Change(state_->seenBodies);
  for (const QORBody& body : bodies) seen.AddOnce(areParentBodies ? body : GetParentBody(body));
}

// Takes the body as it stands: a child body is not mapped to its parent, so it is not found and
// nothing changes.
void Interaction::RemoveSeenBody(const QORBody& body) {
  if (IsSeenBody(body)) Change(state_->seenBodies).Remove(body);
}

bool InteractionBase::IsSeenBody(const QORBody& body) const { return state_->seenBodies.contains(body); }

std::vector<QORBody> Interaction::GetSeenBodies(bool includeDead, bool includeConstruction, bool includeParts) const {
  std::vector<QORBody> bodies;
  for (const QORBody& body : state_->seenBodies) {
    if (!includeConstruction && body.IsConstructionBody(GetInterfaceVersion())) continue;
    if (!includeDead && !body.IsBody()) continue;
    if (!includeParts && QORPart(GetInteraction(), body, false).GetPart()) continue;
    bodies.push_back(body);
  }
  return bodies;
}

void InteractionBase::BodyAdded(const QORBody& body) {
  PartitionSetRolling(body.GetPartition());
  AddSeenBody(body);
}

void InteractionBase::EntitySeen(int entity) {
  PartitionSetRolling(kernel_->EntityGetPartition(entity));
  AddSeenBody(QORBody::QORBodyOfEntity(entity));
}

void InteractionBase::EntitiesSeen(const std::vector<int>& entities) {
  for (const int entity : entities) EntitySeen(entity);
}

QORBody InteractionBase::GetParentBody(const QORBody& body, QOR::ResultType* result) {
  return body.GetMainBody(GetInterfaceVersion(), &bodyToParentBody_, result);
}

QORBody InteractionBase::EntityGetParentBody(int entity, QOR::ResultType* result) {
  return QORBody::GetMainBodyOfEntity(GetInterfaceVersion(), entity, &bodyToParentBody_, result);
}

// Each is asked for again when it is needed.
void InteractionBase::UpdateBodyToParentBodyCache() { bodyToParentBody_.clear(); }

Part* InteractionBase::GetPart(const QORBody& body, bool isParentBody) {
  if (GetParts().empty()) return nullptr;
  const QORBody parent = isParentBody ? body : GetParentBody(body);
  const auto found = std::ranges::find_if(GetParts(), [&](const Part* part) {
    return std::ranges::find(part->GetParentBodies(), parent) != part->GetParentBodies().end();
  });
  return found == GetParts().end() ? nullptr : *found;
}

int InteractionBase::GetQORPartition(bool create) {
  if (!partition_ && create) partition_ = kernel_->PartitionCreateEmpty();
  return partition_;
}

// The own partition comes last and is made here if need be, so the list has an entry even while
// rollback is off.
std::vector<int> InteractionBase::GetPartitions() {
  std::vector<int> partitions = rollbackManager_ ? rollbackManager_->GetPartitions() : std::vector<int>();
  partitions.push_back(GetQORPartition(true));
  return partitions;
}

bool Interaction::IsBodyInstanced(const QORBody& body) {
  const QORBody parent = GetParentBody(body);
  return std::ranges::any_of(GetInstances(), [&](const Instance* instance) {
    const std::vector<QORBody>& bodies = instance->GetQORPart().GetParentBodies();
    return std::ranges::find(bodies, parent) != bodies.end();
  });
}

std::set<QORBody> Interaction::GetAllBodies() const {
  std::set<QORBody> bodies;
  for (const Instance* const instance : GetInstances()) {
    const std::vector<QORBody>& placed = instance->GetQORPart().GetParentBodies();
    bodies.insert(placed.begin(), placed.end());
  }
  return bodies;
}

bool Interaction::IsBodyReferenced(const QORBody& body) {
  const std::vector<Reference*> references = Reference::FindInteractionReferencesForBody(this, body);
  return !references.empty();
}

bool Interaction::IsParentBodyWithConstructionBodyEntitiesReferenced(const QORBody& body,
                                                                     std::vector<Reference*>& references) {
  references = Reference::FindInteractionReferencesForConstructionBodiesOnly(this, body);
  return !references.empty();
}

bool Interaction::IsBareBody(const QORBody& body) {
  return !IsBodyInstanced(body) && !IsBodyReferenced(body) && !GetPart(body, false);
}

// Destroys in turn the coordinate systems, references and instances, and last the profile, sketch
// or part. Each step filters a local list, as DestroyObjects empties the container it is given.
// Coordinate systems and references are matched against the body as passed, without a parent
// lookup.
void Interaction::MakeBodyBare(const QORBody& body) {
  std::vector<CoordinateSystem*> systems = GetCoordinateSystems();
  std::erase_if(systems, [&body](const CoordinateSystem* system) { return system->GetBody() != body; });
  DestroyObjects(systems);

  std::vector<Reference*> references;
  for (const auto& [pair, reference] : state_->references) {
    if (QORBody::QORBodyOfEntity(pair.entity) == body) references.push_back(reference);
  }
  DestroyObjects(references);

  const QORPart part(this, body, false);
  std::vector<Instance*> instances = GetInstances();
  std::erase_if(instances, [&part](const Instance* instance) { return !(instance->GetQORPart() == part); });
  DestroyObjects(instances);

  std::vector<TaggedEntity*> owners = {part.GetProfile(), part.GetSketch(), part.GetPart()};
  std::erase(owners, nullptr);
  DestroyObjects(owners);
}

void Interaction::CleanBody(const QORBody& body) {
  if (!body.IsBody()) return;
  for (const int attribute : body.GetAllAttribs(GetInterfaceVersion(), GetReferenceAttDefTag())) {
    kernel_->EntityDelete(kernel_->AttribGetOwner(attribute));
  }

  // Only the attributes go this time, whereas the loop above deletes the entities that own them.
  kernel_->EntitiesDelete(body.GetOwnAttribs(GetProfileEntityAttDefTag()));
}

// The set has to hold parent bodies, since the parent of the entity is what is looked for.
bool Interaction::EntityIsInBodyList(int entity, const std::set<QORBody>& bodies) {
  return bodies.contains(EntityGetParentBody(entity));
}

bool Interaction::IsEntityInBodyWithBodyCoordinateSystem(int entity, CoordinateSystem** system) {
  if (GetCoordinateSystems().empty()) return false;
  const QORBody body = EntityGetParentBody(entity);
  // A system counts only when its type can be read and is Body; one on another kind of entity is
  // passed over even if it names the same body.
  return FindFirst(GetCoordinateSystems(), system, [&body](const CoordinateSystem* candidate) {
    CoordinateSystem::EntityType type{};
    return candidate->GetCSysEntityType(type) && type == CoordinateSystem::EntityType::Body &&
           candidate->GetBody() == body;
  });
}

bool Interaction::IsEntityInAuxiliaryBodyOfCoordinateSystem(int entity, CoordinateSystem** system) {
  if (GetCoordinateSystems().empty()) return false;
  const QORBody body = EntityGetParentBody(entity);
  return FindFirst(GetCoordinateSystems(), system, [&body](const CoordinateSystem* candidate) {
    // Without the null test, an entity that has no parent body would match the first system that
    // has no auxiliary body.
    return body.IsNotNull() && candidate->GetAuxiliaryBody() == body;
  });
}

std::vector<QORBody> Interaction::GetBodiesWithoutAuxiliaryBodies(const QORPart& part) {
  std::vector<QORBody> bodies;
  bodies = part.GetParentBodies();
  for (const CoordinateSystem* const system : GetCoordinateSystems()) {
    const QORBody auxiliary = system->GetAuxiliaryBody();
    if (auxiliary.IsNotNull()) std::erase(bodies, auxiliary);
  }
  return bodies;
}

void Interaction::DeleteReferenceGroupsOfSeenBodies() {
  for (const QORBody& body : state_->seenBodies) DeleteReferenceGroupsOfBody(body);
}

void Interaction::DeleteReferenceGroupsOfBody(const QORBody& body) {
  if (!body.IsBody()) return;
  const std::vector<int> groups = Reference::FindInteractionReferencesGroupsForParentBodyOnly(this, body);
  kernel_->EntitiesDelete(groups);
}

void Interaction::DeleteOwnCornerFeatures() {
  if (!attributeDefinitions_.corner) return;  // no corner has ever been asked for
  for (const QORBody& body : state_->seenBodies) {
    if (!body.IsBody()) continue;
    for (const int attribute : body.GetOwnAttribs(attributeDefinitions_.corner)) {
      // A body can carry corners of several interactions; the tag stored in the attribute spares
      // those of the others.
      if (Corner::GetInteractionTagFromAttribute(attribute) == GetTag()) {
        KYMUtils::DeleteFeatureOnly(kernel_->AttribGetOwner(attribute));
      }
    }
  }
}

// Pairs bodies of this interaction with those of the other, first through matching objects and
// then by position in the lists. Returns false when the counts differ or, for whole bodies, when
// none is live. May reorder the caller's mine and theirs.
bool Interaction::MapSeenBodiesForCompare(Interaction& other, std::vector<KnownBody>& mine,
                                          std::vector<KnownBody>& theirs, std::map<QORBody, QORBody>& pairs, bool sort,
                                          bool wholeBodies, bool leaveOutParts) {
  std::vector<QORBody> bodies = GetSeenBodies(false, false, !leaveOutParts);
  std::vector<QORBody> otherBodies = other.GetSeenBodies(false, false, !leaveOutParts);
  if (wholeBodies) {
    const std::vector<QORBody> live = GetSeenBodies(false, false, true);
    if (live.empty()) {
      ReportObjectDifference(nullptr, nullptr, "No bodies to compare");
      return false;
    }
  }
  if (bodies.size() != otherBodies.size()) {
    ReportObjectDifference(nullptr, nullptr, "Different number of bodies in interactions.");
    return false;
  }

  // Objects that match tell which bodies do; the rest go by their tags.
  if (mine.size() == theirs.size() && !(wholeBodies && bodies.size() == 1)) {
    // Sorting brings matching objects to the same index. It is skipped when the object counts
    // differ, and for a single whole body, where position alone gives the pair.
    const KnownBodyLessThan isLess{TaggedEntity::CompareMode(sort)};
    std::ranges::stable_sort(mine, isLess);
    std::ranges::stable_sort(theirs, isLess);
    std::set<QORBody> taken;
    for (std::size_t i = 0; i < mine.size(); ++i) {
      const QORBody& body = mine[i].second;
      const QORBody& otherBody = theirs[i].second;
      // Keeps the pairs one to one when a body is known through several objects. With a, b, a
      // against x, x, y, index 0 pairs a with x, index 1 is skipped because x is taken and index 2
      // because a is paired; b and y are left for the loop below.
      if (pairs.contains(body) || taken.contains(otherBody)) continue;
      pairs.emplace(body, otherBody);
      taken.insert(otherBody);
      std::erase(bodies, body);
      std::erase(otherBodies, otherBody);
    }
  }
  // The leftovers can differ in number: an object's body may be absent from one list, for instance
  // as the body of a part that was left out, and then erasing shortens only the other.
  for (std::size_t i = 0; i < std::min(bodies.size(), otherBodies.size()); ++i)
    pairs.emplace(bodies[i], otherBodies[i]);
  return true;
}

// Each output is optional and is added to, not reset, so calls accumulate. Entities and codes stay
// in step as long as the caller passes both every time.
void Interaction::AddInvalidEntity(int* count, std::vector<int>* entities, std::vector<int>* codes, int entity,
                                   int code) {
  if (count) ++*count;
  if (entities) entities->push_back(entity);
  if (codes) codes->push_back(code);
}

}  // namespace VOVERAD019
