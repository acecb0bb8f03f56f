/*
 * Builds the table of what takes the place of each replaced entity, and judges from it which
 * relations and equivalence classes can still hold. BuildReplacementData comes first: it pairs the
 * topologies of rigid features with those of their tool bodies by label, then adds the single
 * faces that the operations name. Faces whose surface is still to be made wait in pendingFaces_
 * until GetReplacement asks for them, so a question can change the table. The checks put the
 * replacements in at the ends of a relation and have the new combination judged. Tag 0 means that
 * there is no replacement.
 */
#include "update/bodies/ReplacementLookup.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/MeasuredEnds.h"
#include "relations/ReferenceAnalyser.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

EntityClass GetShape(int entity) { return BXUtils().EntityGetGeometryClass(entity); }

// Asked twice for a relation, once with its records as they stand and once with the replacements
// put in.
bool IsFit(const Relation& relation, const std::vector<ReferenceRecord>& records) {
  return ReferenceAnalyser(relation.GetInteraction(), records)
      .WouldReferenceCombinationBeValid(relation.GetRelationType(), false, nullptr);
}

// With one end that stays, and an end of another shape now.
bool SuitsChangedShape(QOR::RelationType type, int changedEnds, EntityClass otherShape) {
  // A distance passes here however many ends change. Coincident and tangent need a partner that
  // stays: a point may stay coincident with a plane that becomes a cylinder, but two coincident
  // planes may not when one of them does.
  if (type == QOR::RelationTypeDistance) return true;
  return changedEnds == 1 && ((type == QOR::RelationTypeCoincident && otherShape == EntityClass::Point) ||
                              (type == QOR::RelationTypeTangent && otherShape == EntityClass::Plane));
}

}  // namespace

bool ReplacementLookup::BuildReplacementData(Interaction& interaction, const std::map<int, int>& toolBodies) {
  std::vector<int> features, faces;
  std::vector<Replacement> replacements;
  // Faces and replacements are read by the same index, so lists of unequal length fail before
  // anything is added.
  bool isBuilt = operations_.GetReplacementData(features, faces, replacements) && replacements.size() == faces.size();
  for (std::size_t i = 0; isBuilt && i < features.size(); ++i) {
    isBuilt = AddFeature(interaction, features[i], toolBodies);
  }
  // Faces come after the features, so AddFace can notice a face that a feature has already
  // provided for. The first failure ends either loop, and what was added until then stays in the
  // table.
  for (std::size_t i = 0; isBuilt && i < faces.size(); ++i) isBuilt = AddFace(faces[i], replacements[i]);
  return isBuilt;
}

// Its topologies are those of the tool that bear the same labels.
bool ReplacementLookup::AddFeature(Interaction& interaction, int feature, const std::map<int, int>& toolBodies) {
  // Entered before any test, so IsReplacingRPF says yes for features that are not rigid as well,
  // though those add no topologies.
  replacedFeatures_.insert(feature);
  const QOR::Version version = BaseOf(interaction).GetInterfaceVersion();
  if (KYMUtils::AskFeatureType(version, feature) != KYM::FeatureType::Rigid) return true;
  const bool isThicknessEdited = operations_.HasOperationOfType(QOR::OperationTypeChangeSheetMetalThickness);
  const auto tool = toolBodies.find(feature);
  // A rigid feature cannot be paired without a tool body. In an edit of the sheet thickness its
  // flag has to be set as well.
  if (tool == toolBodies.end() ||
      (isThicknessEdited &&
       !FeatureProperties(BaseOf(interaction).GetFeaturePropertiesAttDefTag(), version, feature).GetFlag())) {
    return false;
  }
  const QORBody toolBody = QORBody::FromTag(tool->second);
  std::vector<int> toolFeatures, topologies, labels;
  toolBody.FindFeatures(KYMUtils::AskFeatureIdentifier(feature),
                        *BaseOf(interaction).GetFeatureMultipleBodyParameters(toolBody), toolFeatures);
  if (toolFeatures.size() != 1 ||
      !KYMUtils::AskFeatureTopols(toolFeatures.front(), *BaseOf(interaction).GetFeatureMultipleBodyParameters(toolBody),
                                  topologies, labels)) {
    return false;
  }
  std::map<int, int> toolTopologies;
  for (std::size_t i = 0; i < topologies.size(); ++i) {
    // A label that the tool bears twice would leave the partner open, so labels {1, 2, 2} fail at
    // the third.
    if (!toolTopologies.emplace(labels[i], topologies[i]).second) return false;
  }
  // From here the two lists are those of the feature in the model. The tool's own live on in
  // toolTopologies.
  if (!KYMUtils::AskFeatureTopols(feature, *BaseOf(interaction).GetFeatureMultipleBodyParameters(feature), topologies,
                                  labels)) {
    return false;
  }
  for (std::size_t i = 0; i < topologies.size(); ++i) {
    const auto partner = toolTopologies.find(labels[i]);
    // A topology without a partner gets 0 but is still being replaced. If the feature has labels
    // 1, 2 and 3 on faces 11, 12 and 13, and the tool only 1 and 3, then IsBeingReplaced(12) is
    // true and GetReplacement(12) is 0.
    replacements_[topologies[i]] = {partner == toolTopologies.end() ? 0 : partner->second, toolBody};
    replacedEntities_.insert(topologies[i]);
  }
  return true;
}

bool ReplacementLookup::AddFace(int face, const Replacement& replacement) {
  replacedEntities_.insert(face);
  // A face that already has an entry, such as one from a rigid feature, is refused, since two
  // replacements would contradict each other.
  if (replacements_.contains(face)) return false;
  const auto& [entity, sheet] = replacement;
  if (!entity && !sheet.IsNotNull()) {
    pendingFaces_.insert(face);
    return true;
  }
  BXUtils kernel;
  const bool isKnown = kernel.EntityIsFace(entity) || kernel.EntityIsSurface(entity);
  // A tag that is neither face nor surface is stored as 0, and a body that is no sheet as null.
  // Such a face has an entry and does not become pending.
  replacements_[face] = {isKnown ? entity : 0, sheet.IsSheetBody() ? sheet : QORBody()};
  return true;
}

int ReplacementLookup::GetReplacement(int entity) {
  // Erasing answers 1 only the first time, so the surface is made once and then read from the
  // table, even when the operation gave 0. It has to come before the search below.
  if (pendingFaces_.erase(entity)) {
    replacements_[entity] = {operations_.GenerateReplacementSurfaceForFace(entity), QORBody()};
  }
  const auto found = replacements_.find(entity);
  return found == replacements_.end() ? 0 : found->second.first;
}

int ReplacementLookup::IsDependentOffsetOfEntityBeingReplaced(int entity) const {
  const auto found = dependentOffsets_.find(entity);
  return found == dependentOffsets_.end() ? 0 : found->second;
}

bool ReplacementLookup::IsSupportedRelation(const Relation& relation) {
  std::vector<Replacement> replacements;
  bool isTouched = false;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    const int entity = reference->GetEntityTag();
    replacements.emplace_back(GetReplacement(entity), QORBody());
    if (!IsBeingReplaced(entity)) continue;
    // An end that is replaced by nothing known cannot carry the relation on.
    if (!replacements.back().first) return false;
    isTouched = true;
  }
  // A relation with no replaced end passes without further tests.
  return !isTouched || IsSupportedRelation(relation, replacements);
}

bool ReplacementLookup::IsSupportedRelation(const Relation& relation, const std::vector<Replacement>& replacements) {
  const auto& references = relation.GetReferences();
  std::vector<ReferenceRecord> records;
  for (const ReferenceBase* const reference : references) records.emplace_back(*reference);
  // A relation that dangles or does not fit even before the change is not worth carrying over. The
  // list must hold one replacement for each reference, since both are read by one index below.
  if (replacements.size() != references.size() || relation.GetIsDangling() || !IsFit(relation, records)) return false;

  BXUtils kernel;
  int changedEnds = 0;
  EntityClass otherShape = EntityClass::None;
  std::vector<int> shapes;  // of each end, what has the one to come
  for (std::size_t i = 0; i < references.size(); ++i) {
    shapes.push_back(replacements[i].first ? replacements[i].first : references[i]->GetEntityTag());
  }
  for (std::size_t i = 0; i < references.size(); ++i) {
    const auto& [entity, sheet] = replacements[i];
    const EntityClass shape = GetShape(references[i]->GetEntityTag());
    if (!entity && !sheet.IsNotNull()) {
      // Remembers the shape of the first end that stays. It remains None when all ends are
      // replaced.
      if (otherShape == EntityClass::None) otherShape = shape;
      continue;
    }
    // An end with a sheet but no entity ends here too.
    if (!kernel.EntityIsFace(entity) && !kernel.EntityIsSurface(entity)) return false;
    if (GetShape(entity) != shape) {
      ++changedEnds;
      // Another class of shape is accepted only at an end that counts by its boundary. A plane
      // that gives way must also not make the relation count to the wrong side, for which the
      // shapes of all ends are handed over.
      if (relation.GetRelationSubtype(references[i]) != QOR::RelationSubtypeBoundary) return false;
      if (shape == EntityClass::Plane && CountsToWrongSide(relation, static_cast<int>(i), shapes)) return false;
    }
    // Instance and behaviour are carried over, so the new record differs from the old one in its
    // entity.
    records[i] = ReferenceRecord(entity, references[i]->GetRefDefPair().instance, references[i]->GetBehaviour());
  }
  // Of the relations with a single reference only a fixed one passes, even when the class of shape
  // stays the same.
  if (references.size() == 1 && relation.GetRelationType() != QOR::RelationTypeFixed) return false;
  // A distance between two planes of which one becomes a cylinder goes on to the last test. With
  // three references any change of class fails here.
  if (references.size() > 1 && changedEnds > 0 &&
      (references.size() > 2 || !SuitsChangedShape(relation.GetRelationType(), changedEnds, otherShape))) {
    return false;
  }
  return IsFit(relation, records);
}

bool ReplacementLookup::IsSupportedEquivalenceClass(const EquivalenceClass& equivalenceClass) {
  GeometryDefinition definition;
  const EntityClass shape = equivalenceClass.GetGeometryDefinition(definition);
  return std::ranges::all_of(equivalenceClass.GetAllReferences(), [&](const RefDefPair& pair) {
    const int replacement = GetReplacement(pair.entity);
    // Only the class of shape is compared, so a class of cylinders bears a new cylinder of another
    // radius but not a plane. The search stops at the first misfit, and surfaces still pending
    // behind it are not made.
    return !replacement || GetShape(replacement) == shape;
  });
}

}  // namespace VOVERAD019
