/*
 * Finds the references of an interaction from kernel entities, groups, attributes or bodies, and
 * answers questions about a single reference. The kernel lookups share one path: an entity or body
 * leads to groups, a group to attributes with the interaction's reference definition, and
 * AnchorContent turns an attribute into a live reference or none. Geometry and whole bodies that
 * stand in no group are looked up in the interaction's reference map instead. Body lookups yield
 * either the interaction's own references or the groups that no other live interaction claims.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "host/Interface.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/Section.h"

namespace VOVERAD019 {
namespace {

// What the attribute of a reference holds. The pointers are addresses of this process, or of another, so nothing is
// read through them before it is known that they live. The kernel copies the attribute with a body: only the
// reference's own one counts.
struct AnchorContent {
  // Expects two pointers, the reference first and the interface second. With any other count both
  // members stay null, so neither IsOf nor IsOfOtherLiveInteraction holds.
  explicit AnchorContent(int attribute) {
    const std::vector<void*> pointers = BXUtils().AttribGetNamedPointers(attribute, Reference::kPointerField);
    if (pointers.size() != 2) return;
    reference = Reference::FindByAddress(pointers[0]);
    // A copied attribute carries the pointer of its original, but the reference knows the tag of
    // one attribute only. If it records 50 and this is its copy 80, the reference is dropped here.
    if (reference && reference->GetAttTag() != attribute) reference = nullptr;
    hostInterface = pointers[1];
  }

  // The reference itself tells: what the attribute says of the interface rolls back with the model.
  bool IsOf(const Interaction* interaction) const { return reference && reference->GetInteraction() == interaction; }
  // A live reference decides by its interaction. Without one the interface pointer counts only if
  // it differs from this interaction's own and the manager still knows it, so a stale address
  // gives false.
  bool IsOfOtherLiveInteraction(const Interaction* interaction) const {
    if (reference) return !IsOf(interaction);
    return hostInterface && hostInterface != QOR::InterfaceManager::FindInterface(interaction->GetTag()) &&
           QOR::InterfaceManager::IsInterfacePointer(hostInterface);
  }

  Reference* reference = nullptr;
  void* hostInterface = nullptr;
};

// Copies, stale attributes and those of other interactions drop out silently, so the result may be
// shorter than the input. It keeps the order of the attributes.
std::vector<Reference*> ReferencesOf(Interaction* interaction, const std::vector<int>& attributes) {
  std::vector<Reference*> references;
  for (const int attribute : attributes) {
    const AnchorContent anchor(attribute);
    if (anchor.IsOf(interaction)) references.push_back(anchor.reference);
  }
  return references;
}

// Also the groups of interactions that are gone.
std::vector<int> GroupsOf(Interaction* interaction, const std::vector<int>& attributes) {
  // A group appears once for each attribute that passes, so it can be listed twice. A copied
  // attribute whose interface pointer is this interaction's passes as well, although ReferencesOf
  // skips it.
  std::vector<int> groups;
  for (const int attribute : attributes) {
    if (!AnchorContent(attribute).IsOfOtherLiveInteraction(interaction))
      groups.push_back(BXUtils().AttribGetOwner(attribute));
  }
  return groups;
}

// They lie on groups, of which a body has few: the kernel would look for them at each of its entities.
std::vector<int> AttributesOfGroups(Interaction* interaction, const QORBody& body) {
  std::vector<int> attributes;
  for (const int group : body.GetGroups()) {
    const std::vector<int> found =
        interaction->GetBXUtils().EntityGetAttribs(group, interaction->GetReferenceAttDefTag());
    attributes.insert(attributes.end(), found.begin(), found.end());
  }
  return attributes;
}

std::vector<int> AttributesOnBody(Interaction* interaction, const QORBody& body) {
  std::vector<int> attributes = AttributesOfGroups(interaction, body);
  // Construction bodies have groups of their own, so they are searched separately; the attributes
  // of the body itself come first.
  for (const QORBody& construction : body.GetConstructionBodies(interaction->GetInterfaceVersion())) {
    const std::vector<int> found = AttributesOfGroups(interaction, construction);
    attributes.insert(attributes.end(), found.begin(), found.end());
  }
  return attributes;
}

}  // namespace

std::vector<Reference*> Reference::FindInteractionReferences(Interaction* interaction, int entity, bool onlyFirst) {
  std::vector<Reference*> references;
  BXUtils& kernel = interaction->GetBXUtils();
  const std::vector<int> groups = kernel.EntityGetOwningGroups(entity);
  // Geometry and whole bodies stand in none.
  if (groups.empty() && !kernel.EntityIsFaceEdgeOrVertex(entity)) {
    // Null asks for references without an instance, while the call for bodies names no instance at
    // all. onlyFirst has no effect on either.
    if (kernel.EntityIsGeometry(entity)) return interaction->FindAllInReferenceMap(entity, nullptr);
    if (kernel.EntityIsBody(entity)) return interaction->FindAllInReferenceMap(entity);
  }
  for (const int group : groups) {
    // Just the first attribute of each group is looked at, whereas the body lookups take them all.
    // If it is a copy or belongs to another interaction, nothing is found and the search goes on
    // with the next group.
    const int attribute = kernel.EntityGetFirstAttrib(group, interaction->GetReferenceAttDefTag());
    if (!attribute) continue;
    const std::vector<Reference*> found = ReferencesOf(interaction, {attribute});
    references.insert(references.end(), found.begin(), found.end());
    if (onlyFirst && !found.empty()) break;
  }
  return references;
}

// Looks at attributes on the entity itself, so for an anchor pass the group, not a face in it. It
// does not tell whether the attribute still leads to a live reference.
bool Reference::HasReferenceAttribute(Interaction* interaction, int entity) {
  return interaction->GetBXUtils().EntityGetFirstAttrib(entity, interaction->GetReferenceAttDefTag()) != 0;
}

std::vector<Reference*> Reference::FindInteractionReferencesForBody(Interaction* interaction, const QORBody& body) {
  return ReferencesOf(interaction, AttributesOnBody(interaction, body));
}

std::vector<Reference*> Reference::FindInteractionReferencesForConstructionBodiesOnly(Interaction* interaction,
                                                                                      const QORBody& body) {
  std::vector<Reference*> references;
  for (const QORBody& construction : body.GetConstructionBodies(interaction->GetInterfaceVersion())) {
    // AttributesOnBody also descends into the construction bodies that this construction body
    // reports.
    const std::vector<Reference*> found = ReferencesOf(interaction, AttributesOnBody(interaction, construction));
    references.insert(references.end(), found.begin(), found.end());
  }
  return references;
}

std::vector<int> Reference::FindInteractionReferencesGroupsForBody(Interaction* interaction, const QORBody& body) {
  return GroupsOf(interaction, AttributesOnBody(interaction, body));
}

std::vector<int> Reference::FindInteractionReferencesGroupsForParentBodyOnly(Interaction* interaction,
                                                                             const QORBody& body) {
  // Stops at the body's own groups; FindInteractionReferencesGroupsForBody adds those of the
  // construction bodies.
  return GroupsOf(interaction, AttributesOfGroups(interaction, body));
}

Reference* Reference::GetReferenceFromAttribute(Interaction* interaction, int attribute) {
  // The definition is compared first, because AnchorContent reads a field by its number and that
  // number has meaning only for this definition. The reference's own interaction is not compared;
  // a caller that depends on it has to check.
  const bool isOurs = interaction->GetBXUtils().AttribGetAttdef(attribute) == interaction->GetReferenceAttDefTag();
  return isOurs ? AnchorContent(attribute).reference : nullptr;
}

Reference* Reference::GetReferenceFromGroup(Interaction* interaction, int group) {
  const std::vector<int> attributes =
      interaction->GetBXUtils().EntityGetAttribs(group, interaction->GetReferenceAttDefTag());
  return attributes.empty() ? nullptr : GetReferenceFromAttribute(interaction, attributes.front());
}

Loop* Reference::GetOwningLoop() const {
  for (Object* const user : GetUsersBesideRelations()) {
    if (user->GetType() == QOR::ObjectTypeLoop) return static_cast<Loop*>(user);
  }
  return nullptr;
}

std::vector<Relation*> Reference::GetEndDataRelations() const {
  // Works on a copy, so the erasing below leaves the reference's own relations alone.
  std::vector<Relation*> relations = GetRelations();
  std::erase_if(relations, [](const Relation* relation) { return !relation->HasEndData(); });
  return relations;
}

bool Reference::HasEndData() const {
  const std::vector<Relation*> relations = GetEndDataRelations();
  return !relations.empty();
}

Section* Reference::DoesReferToSections() const {
  Section* section = nullptr;
  GetInteraction()->FindSectionReferringToRefDefPair(GetRefDefPair(), section);
  return section;
}

bool Reference::IsSectionPlaneReference() const {
  // Both calls have to give the same container, since iterators of different ones cannot be
  // compared.
  return std::ranges::find(GetInteraction()->GetSections(), this, &Section::GetSectionPlane) !=
         GetInteraction()->GetSections().end();
}

bool Reference::IsOwnedGeometryProxy() const {
  return std::ranges::any_of(OwnedPointsOf(*this),
                             [this](const OwnedGeometry* point) { return point->GetProxyReference() == this; });
}

bool Reference::IsOwnedPointEntity(Interaction* interaction, int entity) {
  // The cheap tests come first: without coincident points, or for an entity that is not a point,
  // no group is searched.
  if (interaction->GetCoincidentPoints().empty() ||
      !interaction->GetBXUtils().EntityIsClass(entity, EntityClass::Point)) {
    return false;
  }
  const std::vector<Reference*> references = FindInteractionReferences(interaction, entity);
  return std::ranges::any_of(references, &Reference::IsOwnedGeometryProxy);
}

// All of an entity behave alike. The interaction knows them at once; the model, where one has come to a face.
bool Reference::FindBehaviourForEntity(Interaction* interaction, int entity, QOR::ReferenceBehaviour& behaviour) {
  const Reference* reference = nullptr;
  const ReferenceMap references = interaction->GetReferenceMap();
  // The map is asked first; the groups are searched only if it has no entry for the entity.
  if (const auto first = references.Find(entity); first != references.end()) reference = first->second;
  if (!reference) {
    const std::vector<Reference*> found = FindInteractionReferences(interaction, entity, true);
    reference = found.empty() ? nullptr : found.front();
  }
  // The output is set in either case: without a reference it becomes the modelling behaviour and
  // the result is false, so callers can tell a default from a found value.
  behaviour = reference ? reference->GetBehaviour() : QOR::ReferenceBehaviourModelling;
  return reference != nullptr;
}

void Reference::SetBehaviour(QOR::ReferenceBehaviour behaviour) {
  // The new behaviour goes to every reference found for the entity, which keeps the rule that
  // FindBehaviourForEntity relies on when it takes the first one.
  std::vector<Reference*> references = FindInteractionReferences(GetInteraction(), entity_);
  // Entities that are gone do not tell their references.
  if (std::ranges::find(references, this) == references.end()) references.push_back(this);
  for (Reference* const reference : references) {
    // Mostly a new one behaves as the others do.
    if (reference != this && reference->behaviour_ == behaviour) continue;
    reference->NotifyModified();
    reference->behaviour_ = behaviour;
  }
}

// Entries must not be null. The result has one pair for each reference at the same position,
// unlike GetRefDefBehaviourPairs, which skips nulls and may come out shorter.
std::vector<RefDefPair> Reference::GetRefDefPairs(const std::vector<Reference*>& references) {
  std::vector<RefDefPair> pairs;
  for (const Reference* const reference : references) pairs.push_back(reference->GetRefDefPair());
  return pairs;
}

std::vector<RefDefBehaviourPair> Reference::GetRefDefBehaviourPairs(const std::vector<Reference*>& references) {
  std::vector<RefDefBehaviourPair> pairs;
  for (const Reference* const reference : references) {
    if (reference) pairs.push_back(reference->GetRefDefBehaviourPair());
  }
  return pairs;
}

std::vector<Reference*> Reference::FindSameEntityReferences(bool alsoWithoutInstance) const {
  std::vector<Reference*> references = GetInteraction()->FindAllInReferenceMap(entity_, GetInstance());
  // Without an instance the first search has already covered the plain references, and a second
  // one would list them twice.
  if (alsoWithoutInstance && GetInstance()) {
    const std::vector<Reference*> plain = GetInteraction()->FindAllInReferenceMap(entity_, nullptr);
    references.insert(references.end(), plain.begin(), plain.end());
  }
  return references;
}

}  // namespace VOVERAD019
