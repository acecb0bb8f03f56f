/*
 * Makes relations, keeps what is said of their references, and measures their value anew when such
 * a statement changes it. Create is the checked way in: it tests the references, constructs,
 * measures, and registers only what has got a tag. Statements about single references lie in maps
 * keyed by reference, inside details that are copied on writing: reading goes through the arrow,
 * writing through Edit. A missing entry means the default, so getters answer for references of
 * which nothing was ever said. Setters announce the change before they write, or write inside
 * Change, and measure last.
 */
#include "relations/Relation.h"

#include <algorithm>

#include "common/Lists.h"
#include "host/EnumNames.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/FoundDataManager.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019 {
// Making.

Relation::Relation(Interaction* interaction, QOR::RelationType type, const References& references)
    : RelationBindableObject(interaction, QOR::ObjectTypeRelation),
      fields_{.type = type, .alignment = QOR::AlignmentTypeCurrent, .references = references} {
  NotifyCreated();
}

// The delegated constructor has already called NotifyCreated when the value is stored. Nothing is
// checked, measured or registered on this way.
Relation::Relation(Interaction* interaction, QOR::RelationType type, double value)
    : Relation(interaction, type, References()) {
  fields_.value = value;
}

Relation::~Relation() = default;

Relation* Relation::Create(Interaction* interaction, QOR::RelationType type, const References& references,
                           QOR::ResultType* result) {
  if (!IsReferenceCombinationValid(interaction, references, type, result)) return nullptr;
  auto* const relation = new Relation(interaction, type, references);
  relation->Measure();
  if (!relation->GetTag()) {  // the kernel gave none, and nobody could name it
    relation->Destroy();
    if (result) *result = QOR::ResultTypeFailed;
    return nullptr;
  }
  // Registration comes last, so that a relation refused above is never registered here. From then
  // on the caller gets a relation that has both a tag and a measured value.
  relation->RegisterWithInteraction();
  return relation;
}

// No result code is passed on, so null is the only sign of failure.
Relation* Relation::CreateUnary(Interaction* interaction, QOR::RelationType type, ReferenceBase* reference) {
  return Create(interaction, type, {reference}, nullptr);
}

Relation* Relation::CreateBinary(Interaction* interaction, QOR::RelationType type, ReferenceBase* first,
                                 ReferenceBase* second) {
  return Create(interaction, type, {first, second}, nullptr);
}

// What cannot be measured has the value 0. That is asked twice, so that one failure of the kernel does not pass for it.
void Relation::Measure() {
  bool isValid = false;
  // The value is written straight into the fields without an announcement, so a setter has to
  // announce its change before it calls this. A first valid answer ends the loop; after two
  // invalid ones the last outcome stays.
  for (int attempt = 0; attempt < 2 && !isValid; ++attempt) MeasureRelationValueAndValidate(fields_.value, isValid);
}

// The relation as a whole.

bool Relation::IsValueType(QOR::RelationType type) { return TraitsOf(type).value != RelationTraits::Value::None; }

bool Relation::IsLengthType(QOR::RelationType type) {
  return type == QOR::RelationTypeLength || type == QOR::RelationTypeEqualLength;
}

// Takes the value as it is given, without asking the geometry. A later Measure writes over it, so
// set the value after any change that remeasures.
void Relation::SetValue(double value) {
  NotifyModified();
  fields_.value = value;
}

void Relation::SetIsValueConstrained(bool isConstrained) {
  NotifyModified();
  fields_.isValueConstrained = isConstrained;
}

void Relation::SetAlignment(QOR::AlignmentType alignment) {
  NotifyModified();
  fields_.alignment = alignment;
}

void Relation::SetMadeByConfigure(bool isMade) {
  NotifyModified();
  isMadeByConfigure_ = isMade;
}

// This state is not kept in the relation: the manager of the interaction is asked each time.
bool Relation::IsRelaxed() const { return BaseOf(GetInteraction())->GetFoundDataManager().IsRelaxed(this); }

std::string Relation::GetInfoString() const {
  return QOR::EnumToName(fields_.type) + std::string(" tag=") + std::to_string(GetTag()) +
         " id=" + std::to_string(GetId());
}

// References.

ReferenceBase* Relation::GetReference(int index) const {
  // With two references, 0 and 1 give one, while -1 and 2 give null.
  return index >= 0 && index < GetNumReferences() ? fields_.references[index] : nullptr;
}

void Relation::GetDefiningReferenceArray(References& references) const { references = fields_.references; }

bool Relation::HasReference(const ReferenceBase* reference) const {
  return std::ranges::find(fields_.references, reference) != fields_.references.end();
}

// Puts the replacement in the very place of the old reference, since order matters: B swapped for
// D turns A, B, C into A, D, C. A replacement that is already there is refused, which also covers
// swapping a reference for itself.
bool Relation::SwapReference(ReferenceBase* old, ReferenceBase* replacement) {
  if (!HasReference(old) || HasReference(replacement)) return false;
  References references = fields_.references;
  std::ranges::replace(references, old, replacement);
  // The check runs on a copy, so a refused swap leaves the relation as it was.
  if (!IsReferenceCombinationValid(GetInteraction(), references, fields_.type, nullptr)) return false;

  RemoveReference(old);
  // The whole prepared list is assigned, so the order does not depend on how the old reference was
  // removed.
  Change([&] { fields_.references = references; });
  return true;
}

bool Relation::GetIsDangling() const { return std::ranges::any_of(fields_.references, &ReferenceBase::GetIsDangling); }

// What is said of one reference.

QOR::RelationSubtype Relation::GetRelationSubtype(const ReferenceBase* reference) const {
  return FindOr(fields_.details->subtypes, reference, QOR::RelationSubtypeBoundary);
}

// The first reference outside instances that names the entity decides. When there is none the
// answer is the boundary too, so it does not tell whether the entity was found.
QOR::RelationSubtype Relation::GetRelationSubtype(int entity) const {
  const auto found = std::ranges::find_if(fields_.references, [entity](const ReferenceBase* reference) {
    return !reference->GetInstance() && reference->GetEntityTag() == entity;
  });
  return found == fields_.references.end() ? QOR::RelationSubtypeBoundary : GetRelationSubtype(*found);
}

// Unlike the setters of sense and half space, this one announces and stores even an unchanged
// subtype, and it always returns true.
bool Relation::SetRelationSubtype(ReferenceBase* reference, QOR::RelationSubtype subtype, bool remeasure) {
  NotifyModified();
  fields_.details.Edit().subtypes[reference] = subtype;
  if (remeasure) Measure();
  return true;
}

bool Relation::GetReferenceSense(const ReferenceBase* reference) const {
  return FindOr(fields_.details->senses, reference, true);
}

void Relation::SetReferenceSense(ReferenceBase* reference, bool sense, bool remeasure) {
  // The comparison is with the effective sense: setting true where no entry exists changes nothing
  // and adds no entry. Going back from false to true, however, keeps an entry that says true.
  if (sense == GetReferenceSense(reference)) return;
  NotifyModified();
  fields_.details.Edit().senses[reference] = sense;
  if (remeasure) Measure();
}

QOR::ReferenceHalfSpaceType Relation::GetReferenceHalfSpace(const ReferenceBase* reference) const {
  return FindOr(fields_.details->halfSpaces, reference, QOR::ReferenceHalfSpaceTypeNotSpecified);
}

void Relation::SetReferenceHalfSpace(ReferenceBase* reference, QOR::ReferenceHalfSpaceType halfSpace, bool remeasure) {
  if (halfSpace == GetReferenceHalfSpace(reference)) return;
  NotifyModified();
  fields_.details.Edit().halfSpaces[reference] = halfSpace;
  if (remeasure) Measure();
}

// The pointer leads into the map of details, so don't hold on to it across a change of the
// relation.
const HelpData* Relation::GetReferenceHelpData(const ReferenceBase* reference) const {
  const auto found = fields_.details->helpData.find(reference);
  return found == fields_.details->helpData.end() ? nullptr : &found->second;
}

void Relation::SetReferenceHelpData(ReferenceBase* reference, const HelpData& help) {
  Change([&] { fields_.details.Edit().helpData[reference] = help; });
  // Help data can't be set without measuring; there is no flag to put it off as with the other
  // setters.
  Measure();
}

std::vector<Reference*> Relation::GetReferenceBoundaryReferences(const ReferenceBase* reference) const {
  return FindOr(fields_.details->boundaryReferences, reference, std::vector<Reference*>());
}

void Relation::SetReferenceBoundaryReferences(ReferenceBase* reference, const std::vector<Reference*>& boundary) {
  Change([&] { fields_.details.Edit().boundaryReferences[reference] = boundary; });
}

void Relation::AddReferenceBoundaryReferences(ReferenceBase* reference, const std::vector<Reference*>& boundary) {
  Change([&] {
    // The lookup makes an entry even when the given list is empty, and such an entry counts in
    // BoundaryReferencesAreConsistent. Repeated references are kept.
    std::vector<Reference*>& known = fields_.details.Edit().boundaryReferences[reference];
    known.insert(known.end(), boundary.begin(), boundary.end());
  });
}

void Relation::RemoveAllBoundaryReferences() {
  Change([&] { fields_.details.Edit().boundaryReferences.clear(); });
}

// Only symmetry has boundaries, and the same number on either side.
bool Relation::BoundaryReferencesAreConsistent() const {
  if (fields_.details->boundaryReferences.empty()) return true;
  if (fields_.type != QOR::RelationTypeSymmetric || fields_.details->boundaryReferences.size() != 2) return false;
  // Either entry can give the count, as both sides are compared with it: 3 and 3 pass, 3 and 2
  // don't. If an entry belongs to neither of the first two references, one of the lookups finds an
  // empty list and a count above zero fails.
  const std::size_t count = fields_.details->boundaryReferences.begin()->second.size();
  return GetReferenceBoundaryReferences(GetReference(0)).size() == count &&
         GetReferenceBoundaryReferences(GetReference(1)).size() == count;
}

Relation::RefDefPairs Relation::GetImplicitSymmetricVertics(const ReferenceBase* reference) const {
  return FindOr(fields_.details->implicitSymmetricVertices, reference, RefDefPairs());
}

void Relation::SetImplicitSymmetricVertices(ReferenceBase* reference, const RefDefPairs& vertices) {
  NotifyModified();
  fields_.details.Edit().implicitSymmetricVertices[reference] = vertices;
  // An empty list takes its entry away again, so that Details can still be empty as a whole.
  if (vertices.empty()) fields_.details.Edit().implicitSymmetricVertices.erase(reference);
}

// Replaces the whole mapping; unlike the other details it is not kept by reference.
void Relation::SetOffsetLoopEdgeMapping(const std::vector<std::vector<Reference*>>& edges) {
  Change([&] { fields_.details.Edit().offsetLoopEdges = edges; });
}

}  // namespace VOVERAD019
