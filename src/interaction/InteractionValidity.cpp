/*
 * Checks an interaction in two ways: as a whole, for dead objects, unmatched reference attributes
 * and failing members, and by items that the host names. For the second, the host's tags are
 * sorted into entities and objects by kind, faces and topology then bring in what is related to
 * them, and a separate call checks the collected items. One collector is shared by the sorting and
 * the search, so an item reached by several ways is checked once. Findings go into two lists that
 * run in parallel, what is invalid and why.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionState.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/WrapCut.h"
#include "update/tracking/RollbackManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {

// What the host's tags stand for, by kind.
struct ItemsToCheck {
  explicit ItemsToCheck(const std::vector<QOR::CheckItemType>& kinds) : wanted(kinds.begin(), kinds.end()) {}

  bool IsWanted(QOR::CheckItemType kind) const { return wanted.contains(kind); }
  // Tag 0 stands for no entity and is passed over. The kind is tested before the insert, so an
  // unwanted item is not counted in taken. If the host names plate 12 and two of its faces, 12 is
  // tried three times and kept once.
  void Add(QOR::CheckItemType kind, int entity) {
    if (entity && IsWanted(kind) && taken.insert(entity).second) entities[kind].push_back(entity);
  }
  void Add(QOR::CheckItemType kind, Object* object) {
    if (IsWanted(kind) && taken.insert(object->GetTag()).second) objects[kind].push_back(object);
  }

  const std::set<QOR::CheckItemType> wanted;
  std::set<int> taken;  // each item is there once
  std::map<QOR::CheckItemType, std::vector<int>> entities;
  std::map<QOR::CheckItemType, std::vector<Object*>> objects;
  std::vector<int> faces;
  std::vector<int> topology;  // of whole bodies, the faces among them
  // Lets wrap cuts without any cut faces be chosen, which faces alone cannot do.
  bool hasWholeBodies = false;
};

namespace {

bool HasAny(const std::set<int>& faces, const std::vector<int>& some) {
  return std::ranges::any_of(some, [&faces](int face) { return faces.contains(face); });
}

// Objects of these kinds are checked by themselves.
bool FindCheckItemType(QOR::ObjectType type, QOR::CheckItemType& kind) {
  // For any other type kind is left untouched, so callers must test the answer before they use it.
  switch (type) {
    case QOR::ObjectTypeWrapCut:
      kind = QOR::CheckItemTypeWrapCut;
      return true;
    case QOR::ObjectTypeCorner:
      kind = QOR::CheckItemTypeCorner;
      return true;
    case QOR::ObjectTypeRelation:
      kind = QOR::CheckItemTypeRelation;
      return true;
    case QOR::ObjectTypeEquivalenceClass:
      kind = QOR::CheckItemTypeEquivalenceClass;
      return true;
    case QOR::ObjectTypeLoop:
      kind = QOR::CheckItemTypeLoop;
      return true;
    default:
      return false;
  }
}

}  // namespace

// An object counts as valid if it is the interaction itself, is held by the tag manager, is the
// state of a mark, or is tracking data. The last two managers may be absent and are tested first.
bool InteractionBase::CheckIsValidObject(const Entity* object) const {
  return object && (object == this || tagManager_->ContainsTaggedEntity(object) ||
                    (rollbackManager_ && rollbackManager_->IsMarkState(object)) ||
                    (trackingManager_ && trackingManager_->IsTrackingData(object)));
}

bool Interaction::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  TaggedEntity::CheckValidity(invalid, types);
  const auto report = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  // Takes the expected class from the list's element type, so each list is checked for objects of
  // its own kind.
  const auto checkAll = [&]<class Objects>(const Objects& objects) {
    using T = std::remove_pointer_t<typename Objects::value_type>;
    for (TaggedEntity* const object : objects) {
      // Validity is asked before the cast, since a dynamic_cast on a pointer to a destroyed object
      // is undefined. A bad entry is reported under the interaction, because the object itself may
      // be gone.
      if (CheckIsValidObject(object) && dynamic_cast<T*>(object)) {
        object->CheckValidity(invalid, types);
      } else {
        report(QOR::InvalidityTypeUsedObject);
      }
    }
  };
  const std::set<Reference*, TaggedEntityPtrLessThan> references = GetAllReferences();
  checkAll(GetInstances());
  checkAll(references);
  checkAll(GetRelations());
  // One entry for each unmatched attribute, so a count of 3 adds three.
  for (int i = CountUnmatchedReferenceAttributes(); i > 0; --i) report(QOR::InvalidityTypeReferenceAttribute);
  checkAll(GetPatterns());
  checkAll(GetSections());
  checkAll(GetCoordinateSystems());
  checkAll(GetParts());
  checkAll(GetBendConstructions());
  checkAll(GetPlateConstructions());
  checkAll(GetContourFlanges());
  checkAll(GetCorners());
  // Objects of all kinds point at live ones, also those that are not checked further.
  for (const auto& [tag, entity] : tagManager_->GetTaggedEntities()) {
    const auto* const object = dynamic_cast<Object*>(entity);
    // What the checks above have already reported is skipped, so this pass does not add it a
    // second time.
    if (!object || object->NamesLiveObjects() || std::ranges::count(invalid, entity)) continue;
    invalid.push_back(entity);
    types.push_back(QOR::InvalidityTypeUsedObject);
  }
  return invalid.empty();
}

// On the seen bodies. What a body has from the one it was copied from, or from a file, anchors none.
int Interaction::CountUnmatchedReferenceAttributes() {
  std::map<int, int> uses;
  // Counts how many references claim each attribute, to be compared below with the attributes
  // found on the bodies.
  for (const auto& [pair, reference] : state_->references) ++uses[reference->GetAttTag()];
  int count = 0;
  for (const QORBody& body : state_->seenBodies) {
    if (!body.IsBody() || body.IsConstructionBody(GetInterfaceVersion())) continue;
    for (const int attribute : body.GetAllAttribs(GetInterfaceVersion(), GetReferenceAttDefTag())) {
      const Reference* const anchored = Reference::GetReferenceFromAttribute(this, attribute);
      // Only an attribute whose reference belongs to this interaction is judged, and it must be
      // claimed exactly once. A count of 0 means that no listed reference holds it, 2 that two
      // share it; either adds one to the result.
      if (anchored && anchored->GetInteraction() == this && uses[attribute] != 1) ++count;
    }
  }
  return count;
}

int Interaction::CheckForBXBodyAndPlateAndBendInvalidities(const QORBody& body, std::vector<int>* entities,
                                                           std::vector<QOR::InvalidityType>* types) {
  // Sums up the body, its plates and its bends. Both lists are optional, and the count is right
  // without them.
  int count = 0;
  if (!body.Check()) {
    ++count;
    if (entities) entities->push_back(body.tag());
    if (types) types->push_back(QOR::InvalidityTypeBody);
  }
  count += CheckBodyPlateInvalidities(body, entities, types);

  FeatureMultipleBodyParameters& parameters = *GetFeatureMultipleBodyParameters(body);
  std::vector<int> features;
  body.FindFeaturesOfType(GetInterfaceVersion(), 0, KYM::FeatureType::Complex, parameters, features);
  for (const int feature : features) {
    // Adds to the count through the pointer, where the plate check above returns its number.
    BendConstruction::CheckBendFeatureInvalidities(this, feature, parameters, &count, entities, types);
  }
  return count;
}

std::uint64_t Interaction::FindItemsToCheck(const std::vector<int>& tags, const std::vector<QOR::CheckItemType>& wanted,
                                            std::map<QOR::CheckItemType, std::vector<int>>& entityItems,
                                            std::map<QOR::CheckItemType, std::vector<Object*>>& objectItems,
                                            QOR::ResultType& result) {
  // Nothing wanted means nothing to find: result and both maps stay as they were. Otherwise result
  // is written only on a refusal, so the caller has to set it to success beforehand.
  if (wanted.empty()) return 0;
  ItemsToCheck items(wanted);
  if (const QOR::ResultType refusal = SortItemsToCheck(tags, items)) {
    result = refusal;
    // On a refusal the maps are not filled, and the number tells how many items had been taken up
    // to the unknown tag.
    return items.taken.size();
  }
  FindItemsRelatedToFaces(items);
  entityItems = std::move(items.entities);
  objectItems = std::move(items.objects);
  // Still right after the moves above, because taken is a member of its own and was not moved.
  return items.taken.size();
}

QOR::ResultType Interaction::SortItemsToCheck(const std::vector<int>& tags, ItemsToCheck& items) {
  for (const int tag : tags) {
    // Kernel entities are tried first, and only a tag that is no body, face, plate or complex
    // feature is looked up among the interaction's own objects.
    if (kernel_->EntityIsBody(tag)) {
      const QORBody body = QORBody::FromTag(tag);
      const std::vector<int> faces = body.GetFaces(GetInterfaceVersion());
      const std::vector<int> edges = body.GetEdges(GetInterfaceVersion());
      const std::vector<int> vertices = body.GetVertices(GetInterfaceVersion());
      const std::vector<int> curves = body.GetCurves(GetInterfaceVersion());
      items.faces.insert(items.faces.end(), faces.begin(), faces.end());
      // Edges, vertices and curves are kept as well as faces, because references on them also lead
      // to relations, equivalence classes and loops.
      for (const std::vector<int>* const some : {&faces, &edges, &vertices, &curves}) {
        items.topology.insert(items.topology.end(), some->begin(), some->end());
      }
      items.hasWholeBodies = true;
    } else if (kernel_->EntityIsFace(tag)) {
      // A single face goes into both lists, but does not bring its edges or vertices with it.
      items.faces.push_back(tag);
      items.topology.push_back(tag);
    } else if (KYMUtils::IsPlate(GetInterfaceVersion(), tag)) {
      items.Add(QOR::CheckItemTypePlate, tag);
    } else if (KYMUtils::IsFeature(GetInterfaceVersion(), tag) &&
               KYMUtils::IsFeatureOfType(GetInterfaceVersion(), tag, KYM::FeatureType::Complex)) {
      items.Add(QOR::CheckItemTypeComplexFeature, tag);
    } else {
      auto* const object = dynamic_cast<Object*>(tagManager_->FindTaggedEntityFromTag(tag));
      QOR::CheckItemType kind{};
      // One tag that is unknown, or names an object of a kind that is not checked by itself, ends
      // the whole sorting. A known kind that is not wanted is no error: Add passes over it.
      if (!object || !FindCheckItemType(object->GetType(), kind)) return QOR::ResultTypeNotFound;
      items.Add(kind, object);
    }
  }
  return QOR::ResultTypeSuccess;
}

void Interaction::FindItemsRelatedToFaces(ItemsToCheck& items) {
  for (const int face : items.faces) {
    // Add would refuse an unwanted kind anyway; testing it here saves asking the model for each
    // face.
    if (items.IsWanted(QOR::CheckItemTypePlate)) items.Add(QOR::CheckItemTypePlate, Model()->FaceGetPlate(face));
    if (items.IsWanted(QOR::CheckItemTypeComplexFeature)) {
      items.Add(QOR::CheckItemTypeComplexFeature, Model()->TopolGetComplexFeature(face));
    }
  }

  const std::set<int> faces(items.faces.begin(), items.faces.end());
  for (WrapCut* const wrapCut : GetWrapCuts()) {
    std::vector<int> cut;
    wrapCut->GetCutFaces(cut);
    // A wrap cut with faces is taken if one of them was asked for: cut faces 5 and 9 match a
    // request for face 5. One without faces is taken as soon as any whole body was given,
    // whichever body that is.
    if (cut.empty() ? items.hasWholeBodies : HasAny(faces, cut)) items.Add(QOR::CheckItemTypeWrapCut, wrapCut);
  }
  for (Corner* const corner : GetCorners()) {
    TagGroups sides[2];
    corner->GetThicknessFaces(sides[0], sides[1]);
    // Each side holds groups of faces, and a single face in any group of either side is enough.
    const bool isTouched = std::ranges::any_of(sides, [&faces](const TagGroups& levels) {
      return std::ranges::any_of(levels, [&faces](const std::vector<int>& level) { return HasAny(faces, level); });
    });
    if (isTouched) items.Add(QOR::CheckItemTypeCorner, corner);
  }

  for (const int entity : items.topology) {
    // Goes from the topology over its references to the objects that use them. An object reached
    // through several references is still added once.
    const std::vector<Reference*> references = Reference::FindInteractionReferences(this, entity);
    for (const Reference* const reference : references) {
      for (Object* const user : reference->GetUsingObjects()) {
        QOR::CheckItemType kind{};
        if (!user || !FindCheckItemType(user->GetType(), kind)) continue;
        // Those two go by their faces, as above.
        if (kind != QOR::CheckItemTypeCorner && kind != QOR::CheckItemTypeWrapCut) items.Add(kind, user);
      }
    }
  }
}

std::uint64_t Interaction::CheckItems(const std::map<QOR::CheckItemType, std::vector<int>>& entityItems,
                                      const std::map<QOR::CheckItemType, std::vector<Object*>>& objectItems,
                                      std::vector<int>& tags, std::vector<QOR::InvalidityType>& types) {
  // Old findings are dropped, so the number returned is that of this call alone.
  tags.clear();
  types.clear();
  for (const auto& [kind, entities] : entityItems) {
    for (const int entity : entities) {
      // Entities of any other kind are passed over without a finding.
      if (kind == QOR::CheckItemTypePlate) {
        CheckPlateForInvalidities(this, entity, nullptr, &tags, &types);
      } else if (kind == QOR::CheckItemTypeComplexFeature) {
        BendConstruction::CheckBendFeatureInvalidities(this, entity, *GetFeatureMultipleBodyParameters(entity), nullptr,
                                                       &tags, &types);
      }
    }
  }
  for (const auto& [kind, objects] : objectItems) {
    for (Object* const object : objects) {
      // The class of the object picks the check, not the kind it is filed under.
      if (auto* const corner = dynamic_cast<Corner*>(object)) {
        // The call needs a place for its result code, but only what it adds to the lists is used.
        QOR::ResultType ignored{};
        corner->IsSatisfied(ignored, nullptr, &tags, &types);
      } else if (const auto* const wrapCut = dynamic_cast<WrapCut*>(object)) {
        wrapCut->IsSatisfied(this, nullptr, &tags, &types);
      } else if (auto* const relation = dynamic_cast<Relation*>(object)) {
        relation->IsValidAndSatisfied(&tags, &types);
      } else if (auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(object)) {
        equivalenceClass->IsValidAndSatisfied(tags, types);
      } else if (auto* const loop = dynamic_cast<Loop*>(object)) {
        loop->CheckWithSolver(tags, types);
      }
    }
  }
  // Counts findings and not items, so an item without one adds nothing.
  return types.size();
}

bool Interaction::IsSelectionEmpty() const { return selectionManager_->IsSelectionEmpty(); }

void Interaction::TestAddSelectedReference(Reference* reference) { selectionManager_->AddSelectedReference(reference); }

}  // namespace VOVERAD019
