/*
 * Keeps a relation consistent while objects around it vanish, are rolled back or are copied.
 * Nearly all state sits in one set of fields, so copying and restoring hand over that set after
 * the base class has done its part. Forgetting an object goes through every place in the fields
 * that can point to it. Putting back the state from before a find does more: it rebuilds the ties
 * to bound relations and keeps newer help positions.
 */
#include <algorithm>

#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "relations/Relation.h"
#include "solver/SolutionChangeData.h"

// What a relation is tied to, and how the ties come and go: changes, undo, the end.

namespace VOVERAD019 {
// What is said of a reference, or by one, goes with it.
void Relation::ForgetObjects(const IsForgotten& isForgotten) {
  bool hasForgotten = false;
  // Wraps the caller's test to note whether anything was really forgotten. The same object can be
  // asked about in several places, so the test must answer alike each time.
  const IsForgotten isGone = [&](Object* object) {
    const bool isIt = isForgotten(object);
    hasForgotten = hasForgotten || isIt;
    return isIt;
  };
  ForgetIn(isGone, fields_.references);
  // Leaves before Edit() when there is nothing to look through.
  if (fields_.details->IsEmpty()) return;
  Details& details = fields_.details.Edit();
  ForgetIn(isGone, details.subtypes, details.senses, details.halfSpaces, details.helpData, details.endData,
           details.boundaryReferences, details.implicitSymmetricVertices);
  // Help data is removed when the point it names goes, even if the reference it belongs to stays.
  std::erase_if(details.helpData, [&](const auto& entry) {
    ReferenceBase* const point = entry.second.helpPoint;
    return point && isGone(point);
  });
  // The entry of a surviving reference stays, even if its lists end up empty.
  for (auto& [reference, end] : details.endData) {
    ForgetIn(isGone, end.bindingObjects);
    std::erase_if(end.supports, [&](const auto& support) { return isGone(support.first); });
  }
  for (auto& [reference, boundary] : details.boundaryReferences) ForgetIn(isGone, boundary);
  for (std::vector<Reference*>& edges : details.offsetLoopEdges) ForgetIn(isGone, edges);
  std::erase_if(details.implicitSymmetricVertices, [&](const auto& entry) {  // those of a reference belong together
    return std::ranges::any_of(entry.second,
                               [&](const RefDefPair& vertex) { return vertex.instance && isGone(vertex.instance); });
  });
  // Lists that were empty before are left alone unless something was forgotten in this call.
  if (!hasForgotten) return;
  std::erase_if(details.boundaryReferences, [](const auto& entry) { return entry.second.empty(); });
  std::erase_if(details.offsetLoopEdges, [](const std::vector<Reference*>& edges) { return edges.empty(); });
}

// The first two references of a mirror name lines that were made for it.
std::vector<int> Relation::GetOwnGeometry() const {
  // Without this test, the first two references of other relations would be reported as their own
  // geometry.
  if (!IsRigidRelationForGeometricMirror()) return {};
  return {GetReference(0)->GetEntityTag(), GetReference(1)->GetEntityTag()};
}

void Relation::Destroy() {
  if (Interaction* const interaction = GetInteraction();
      interaction && interaction->GetCachedSolutionChangeData().IsObjectTransformed(this)) {
    // The cached data is changed in a copy and set again. This comes before the base class
    // destroys the relation, so that the cache does not go on naming it.
    SolutionChangeData changes = interaction->GetCachedSolutionChangeData();
    changes.RemoveObject(this);
    interaction->SetCachedSolutionChangeData(changes);
  }
  RelationBindableObject::Destroy();
}

bool Relation::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  RelationBindableObject::CheckValidity(invalid, types);
  const auto report = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  if (GetType() != QOR::ObjectTypeRelation) report(QOR::InvalidityTypeOwnContent);
  // Judges the whole list, so entries the caller passed in also make the answer false. Both lists
  // grow together, one type for each object.
  return invalid.empty();
}

RollableReference Relation::Clone() const { return FillCopy(new Relation(nullptr, fields_.type, fields_.value)); }

void Relation::CopyStateTo(RollableEntity& target) const {
  RelationBindableObject::CopyStateTo(target);
  // A target of another kind receives the base state alone.
  if (auto* const copy = dynamic_cast<Relation*>(&target)) copy->fields_ = fields_;
}

void Relation::RestoreStateFrom(const RollableEntity& source) {
  RelationBindableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Relation*>(&source)) fields_ = copy->fields_;
}

// Puts back the state from before a find. Help positions that were found or dragged since are kept.
void Relation::ReassignFrom(const RollableEntity& copy) {
  // Both copies are taken before the base class puts the old state back, since the loop below
  // needs the newer help data. The holders must be a copy because the ties are undone while the
  // list is being emptied.
  const ByReference<HelpData> help = fields_.details->helpData;
  const std::vector<Relation*> holders = GetBoundRelations();  // they put themselves back
  RelationBindableObject::ReassignFrom(copy);
  while (!GetBoundRelations().empty()) RemoveUsingObject(GetBoundRelations().back());
  for (Relation* const holder : holders) AddUsingObject(holder);
  if (fields_.details->helpData.empty()) return;
  for (auto& [reference, data] : fields_.details.Edit().helpData) {
    // Fixed parameters and points go back to the old state. A position dragged from (0, 0, 0) to
    // (5, 0, 0) stays at (5, 0, 0), while a fixed parameter changed from 0.25 to 0.4 returns to
    // 0.25. If the type has changed since, the old data wins as well.
    const bool isFree =
        data.type == QOR::ReferenceHelpDataTypePosition || data.type == QOR::ReferenceHelpDataTypeParameter;
    const auto later = help.find(reference);
    if (isFree && later != help.end() && later->second.type == data.type) data = later->second;
  }
}

}  // namespace VOVERAD019
