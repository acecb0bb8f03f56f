#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/FoundData.h"
#include "relations/Relation.h"
#include "solver/SolutionChangeData.h"

// What a relation is tied to, and how the ties come and go: changes, undo, the end.

namespace VOVERAD019 {
namespace {

// The one place that knows where the fields of a relation name references. Asks of each, and takes out those that have
// gone.
template <class Fields, class HasGone>
void EraseReferences(Fields& fields, const HasGone& hasGone) {
  const auto eraseFrom = [&hasGone](auto& list) { std::erase_if(list, hasGone); };
  const auto eraseKeys = [&hasGone](auto&... maps) {
    (std::erase_if(maps, [&hasGone](const auto& entry) { return hasGone(entry.first); }), ...);
  };
  eraseFrom(fields.references);
  eraseKeys(fields.subtypes, fields.senses, fields.halfSpaces, fields.helpData, fields.endData,
            fields.boundaryReferences, fields.implicitSymmetricVertices);
  std::erase_if(fields.helpData,
                [&](const auto& entry) { return entry.second.helpPoint && hasGone(entry.second.helpPoint); });
  for (auto& [end, data] : fields.endData) eraseKeys(data.supports);
  for (auto& [bounded, boundary] : fields.boundaryReferences) eraseFrom(boundary);
  std::erase_if(fields.boundaryReferences, [](const auto& entry) { return entry.second.empty(); });
  for (std::vector<Reference*>& edges : fields.offsetLoopEdges) eraseFrom(edges);
  std::erase_if(fields.offsetLoopEdges, [](const std::vector<Reference*>& edges) { return edges.empty(); });
}

}  // namespace

// A reference that is put back by itself may know the relation already.
void Relation::Join(ReferenceBase* reference) {
  const std::list<Object*>& users = reference->GetUsingObjects();
  if (std::ranges::find(users, this) == users.end()) reference->AddUsingObject(this);
}

Relation::Links Relation::GetLinks() const {
  Links links;
  Fields fields = fields_;
  EraseReferences(fields, [&links](const ReferenceBase* reference) {
    links.references.insert(const_cast<ReferenceBase*>(reference));
    return false;
  });
  links.references.erase(nullptr);
  std::erase_if(links.references, [this](const ReferenceBase* reference) { return HasReference(reference); });
  for (const auto& [reference, end] : fields_.endData) {
    links.boundObjects.insert(end.bindingObjects.begin(), end.bindingObjects.end());
  }
  return links;
}

void Relation::ReplaceLinks(const Links& old) {
  const Links links = GetLinks();
  for (ReferenceBase* const reference : old.references) {
    if (!links.references.contains(reference)) reference->RemoveUsingObject(this);
  }
  for (ReferenceBase* const reference : links.references) {
    if (!old.references.contains(reference)) Join(reference);
  }
  for (RelationBindableObject* const object : old.boundObjects) {
    if (!links.boundObjects.contains(object)) object->UnbindFromRelation(this);
  }
  for (RelationBindableObject* const object : links.boundObjects) object->BindToRelation(this);
}

void Relation::Change(const std::function<void()>& edit) {
  NotifyModified();
  const Links old = GetLinks();
  edit();
  ReplaceLinks(old);
}

void Relation::RemoveReference(ReferenceBase* reference) {
  if (HasReference(reference)) reference->RemoveUsingObject(this);
  Change([&] { EraseReferences(fields_, [reference](const ReferenceBase* named) { return named == reference; }); });
}

bool Relation::RemoveBindingObject(RelationBindableObject* object) {
  const auto holds = [object](const auto& entry) {
    return std::ranges::find(entry.second.bindingObjects, object) != entry.second.bindingObjects.end();
  };
  if (std::ranges::none_of(fields_.endData, holds)) return false;
  Change([&] {
    for (auto& [end, data] : fields_.endData) std::erase(data.bindingObjects, object);
  });
  return true;
}

void Relation::Destroy() {
  const bool isMirror = IsRigidRelationForGeometricMirror();
  for (ReferenceBase* const reference : fields_.references) {
    if (reference) reference->RemoveUsingObject(this);
  }
  const Links links = GetLinks();
  for (ReferenceBase* const reference : links.references) reference->RemoveUsingObject(this);
  for (RelationBindableObject* const object : links.boundObjects) object->UnbindFromRelation(this);

  if (isMirror) {
    // Its first two references name lines that were made for it.
    const int lines[] = {GetReference(0)->GetEntityTag(), GetReference(1)->GetEntityTag()};
    for (const int line : lines) Reference::DestroyInteractionReferences(GetInteraction(), line);
  }
  if (fields_.foundData) fields_.foundData->ClearQORObject();
  if (Interaction* const interaction = GetInteraction();
      interaction && interaction->GetCachedSolutionChangeData().IsObjectTransformed(this)) {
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
  for (ReferenceBase* const reference : fields_.references) {
    // Looked up before it is touched: it may be anything.
    auto* const object = reinterpret_cast<TaggedEntity*>(reference);
    const bool isAlive = GetInteraction() && GetInteraction()->CheckIsValidObject(object);
    if (!isAlive || !dynamic_cast<ReferenceBase*>(object)) report(QOR::InvalidityTypeUsedObject);
  }
  return invalid.empty();
}

RollableReference Relation::Clone() const { return FillCopy(new Relation(nullptr, fields_.type, fields_.value)); }

void Relation::CopyStateTo(RollableEntity& target) const {
  RelationBindableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Relation*>(&target)) copy->fields_ = fields_;
}

void Relation::RestoreStateFrom(const RollableEntity& source) {
  RelationBindableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Relation*>(&source)) fields_ = copy->fields_;
}

// Puts back the state from before a find. Help positions that were found or dragged since are kept.
void Relation::ReassignFrom(const RollableEntity& copy) {
  const References references = fields_.references;
  const Links links = GetLinks();
  const ByReference<HelpData> help = fields_.helpData;
  AssignFrom(copy);

  for (ReferenceBase* const reference : references) {
    if (!HasReference(reference)) reference->RemoveUsingObject(this);
  }
  for (ReferenceBase* const reference : fields_.references) Join(reference);
  ReplaceLinks(links);
  for (auto& [reference, data] : fields_.helpData) {
    const bool isFree =
        data.type == QOR::ReferenceHelpDataTypePosition || data.type == QOR::ReferenceHelpDataTypeParameter;
    const auto later = help.find(reference);
    if (isFree && later != help.end() && later->second.type == data.type) data = later->second;
  }
}

}  // namespace VOVERAD019
