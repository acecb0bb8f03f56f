/*
 * Works out which patterns an edit ties together, and whether they stay rigid, change their
 * spacing or change the shape of their occurrences. The patterns at a seed start a group, which
 * grows through equivalence classes, symmetric relations, wires and sibling patterns, while flags
 * record what is selected and which seeds are met. Flags and operations then yield one behaviour,
 * set on patterns without parents and on the parents of the others. ResetForConfigure has to come
 * first in each configure, as it fetches the selection and forgets the groups already handled.
 */
#include "configure/algorithm2/PatternGroupBehaviour.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

std::vector<Reference*> GetFaces(const Pattern& pattern) {
  std::vector<Reference*> faces;
  pattern.GetFilteredFaces(faces);
  return faces;
}

bool HoldsPatterns(const Pattern& pattern) {
  return pattern.GetMemberObjectType() == StructureObject::MemberObjectType::Structures;
}

}  // namespace

PatternGroupBehaviour::PatternGroupBehaviour(ConfigureManagerBase& owner, OperationsManager& operations)
    : owner_(owner), operations_(operations), interaction_(*owner.GetInteraction()) {}

PatternGroupBehaviour::~PatternGroupBehaviour() = default;

// The set keeps a pattern from entering twice. The list keeps the order of arrival, so that
// CollectPatternGroup can walk it while it grows.
void PatternGroupBehaviour::Group::Add(Pattern* pattern) {
  if (known.insert(pattern).second) patterns.push_back(pattern);
}

void PatternGroupBehaviour::ResetForConfigure() {
  processed_.clear();
  // A copy, so the whole configure is judged by one selection.
  selected_ = owner_.GetSelectedEntityTags();
}

void PatternGroupBehaviour::DeterminePatternGroupAndBehaviour(const RefDefPair& seed) {
  Group group;
  for (Pattern* const pattern : CollectPatternsOfEntity(seed)) group.Add(pattern);
  // Groups enter processed_ whole, so the first known pattern speaks for those it was grouped
  // with.
  if (group.patterns.empty() || processed_.contains(*group.known.begin())) return;
  CollectPatternGroup(group);
  // Marked before the checks that follow, so a group that is not tied to the edit, or gets no
  // behaviour, is not gathered again either.
  processed_.insert(group.known.begin(), group.known.end());
  if (!group.isTied) return;
  if (const auto behaviour = DecideGroupBehaviour(group)) ApplyGroupBehaviour(group, *behaviour);
}

// Grids of faces, and all patterns of edges.
std::vector<Pattern*> PatternGroupBehaviour::CollectPatternsOfEntity(const RefDefPair& seed) const {
  std::vector<Pattern*> patterns;
  const auto append = [&](int entity) {
    const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(entity, seed.instance);
    if (!reference) return;
    const std::vector<Pattern*> found = reference->GetFilteredFacePatterns();
    patterns.insert(patterns.end(), found.begin(), found.end());
  };
  append(seed.entity);
  // A seed vertex also brings the patterns of the edges that meet in it. The same pattern can turn
  // up several times here; Group::Add drops the repeats.
  if (BaseOf(interaction_).EntityIsProfileOrSketchVertex(seed.entity)) {
    for (const int edge : BXUtils().VertexGetOrientedEdges(seed.entity)) append(edge);
  }
  // This filter applies to the start of a group. Patterns that join later through
  // AddUnlessProcessed are not tested for their type.
  std::erase_if(patterns, [](const Pattern* pattern) {
    return HoldsPatterns(*pattern) ||
           (pattern->GetType() != QOR::ObjectTypeRectangularPattern && !pattern->IsWireBodyEdgePattern());
  });
  return patterns;
}

// The list grows while it is walked.
void PatternGroupBehaviour::CollectPatternGroup(Group& group) {
  // An index is used because IsFaceTiedToSeed appends to the list, which can move its storage and
  // break an iterator. The reference to the pattern stays good, as the list holds pointers.
  for (std::size_t i = 0; i < group.patterns.size(); ++i) {
    Pattern& pattern = *group.patterns[i];
    const std::vector<Reference*> faces = GetFaces(pattern);
    std::vector<RefDefPair> pairs;
    for (const Reference* const face : faces) pairs.push_back(face->GetRefDefPair());
    // Has to run before the faces are examined, since IsFaceTiedToSeed relies on the classes,
    // relations and patterns found by then.
    FindEquivalenceClassesAndRelations(pairs);
    if (pattern.GetStructureObjectParents().empty()) {
      ClassifySelection(pattern, group);
    } else {
      ClassifyChildPatternSelection(pattern, group);
    }
    std::size_t memberCount = 0;
    // The first occurrence with members gives the count, and empty ones before it are passed over:
    // sizes 0, 0, 4 give 4.
    for (int j = 0; memberCount == 0 && j < pattern.GetOccurrenceCount(); ++j) {
      memberCount = pattern.GetOccurrence(j, false).size();
    }
    // An occurrence with a single member, or one that is a rigid feature, has no shape of its own
    // to change.
    const bool hasShape = memberCount != 1 && !IsOneFeature(faces, pattern);
    for (const Reference* const face : faces) {
      if (const int seed = FindSeedOfEntity(face->GetEntityTag())) {
        group.seeds.insert(seed);
        group.isTied = true;
        group.changesLeafShape = group.changesLeafShape || hasShape;
      }
      // Asked even for a face that is a seed itself, because the call also adds patterns and seeds
      // to the group. seedTied is what DecideGroupBehaviour consults last.
      if (IsFaceTiedToSeed(*face, group)) {
        group.isTied = true;
        group.seedTied.insert(&pattern);
      }
    }
  }
}

// Whether each occurrence is a rigid feature, as far as the first face tells.
bool PatternGroupBehaviour::IsOneFeature(const std::vector<Reference*>& faces, const Pattern& pattern) const {
  // Compares the occurrence of the first face with the topology of that face's rigid feature and
  // its siblings. Without faces, or without such a feature, the answer is false.
  const int first = faces.empty() ? 0 : faces.front()->GetEntityTag();
  const int feature = first ? BaseOf(interaction_).Model()->TopolGetRigidFeature(first) : 0;
  if (!feature) return false;
  auto& parameters = *BaseOf(interaction_).GetFeatureMultipleBodyParameters(feature);
  std::vector<int> features, ofFeatures;
  parameters.FindRPFSiblingFeatures(feature, features);
  features.push_back(feature);
  for (const int sibling : features) {
    std::vector<int> topols;
    KYMUtils::AskFeatureTopolList(sibling, parameters, topols);
    ofFeatures.insert(ofFeatures.end(), topols.begin(), topols.end());
  }
  std::vector<Reference*> ofOccurrence;
  pattern.GetFilteredFacesFromOccurrence(pattern.FindOccurrenceFromTag(first, nullptr, false), ofOccurrence);
  // One face outside these features is enough for false: if they own two of an occurrence's three
  // faces, it is not one feature.
  return std::ranges::all_of(ofOccurrence, [&ofFeatures](const Reference* face) {
    return std::ranges::count(ofFeatures, face->GetEntityTag()) > 0;
  });
}

// What the host has selected of them.

PatternGroupBehaviour::Selected PatternGroupBehaviour::ClassifyOccurrenceSelection(const Pattern& pattern,
                                                                                   int occurrence) const {
  // Callers rule out missing occurrences first. One without faces has 0 of 0 selected and would
  // come out as Fully whenever anything is selected.
  if (selected_.empty()) return Selected::None;
  std::vector<Reference*> faces;
  pattern.GetFilteredFacesFromOccurrence(occurrence, faces);
  const auto isSelected = [this](int entity) { return selected_.contains(entity); };
  // Of four faces, four selected give Fully, and one to three give Partly.
  const auto count = std::ranges::count_if(faces, isSelected, &Reference::GetEntityTag);
  if (count == std::ssize(faces)) return Selected::Fully;
  if (count > 0) return Selected::Partly;
  // Edges can also be touched at their ends, so a selected vertex makes the occurrence Partly even
  // if no edge is selected.
  if (!pattern.IsWireBodyEdgePattern()) return Selected::None;
  std::vector<int> edges;
  for (const Reference* const face : faces) {
    if (BaseOf(interaction_).EntityIsProfileOrSketchEdge(face->GetEntityTag())) edges.push_back(face->GetEntityTag());
  }
  return std::ranges::any_of(BXUtils().EdgesGetVertexSet(edges), isSelected) ? Selected::Partly : Selected::None;
}

// For patterns without parents. The first fully selected occurrence settles it, and partly
// selected ones say nothing.
void PatternGroupBehaviour::ClassifySelection(const Pattern& pattern, Group& group) const {
  for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
    if (pattern.IsOccurrenceMissing(i) || ClassifyOccurrenceSelection(pattern, i) != Selected::Fully) continue;
    // A full selection speaks for new spacing if the pattern lets its spacing change, and
    // otherwise for moving as a whole.
    const bool canChange = pattern.GetSpacingBehaviour(nullptr) == QOR::FacePatternSpacingBehaviourTypeChange;
    (canChange ? group.changesSpacing : group.isRigid) = true;
    return;
  }
}

// The first rule that fits decides, also over what other children have said.
void PatternGroupBehaviour::ClassifyChildPatternSelection(const Pattern& child, Group& group) const {
  // These count the occurrences of this child, while the counters in the group run over the
  // children met so far. The outcome therefore depends on the order in which children are reached.
  int full = 0, part = 0;
  bool isFullFirst = false;
  for (int i = 0; i < child.GetOccurrenceCount(); ++i) {
    const Selected selected = child.IsOccurrenceMissing(i) ? Selected::None : ClassifyOccurrenceSelection(child, i);
    // Set when a fully selected occurrence comes before any partly selected one: None, Fully,
    // Partly sets it, and Partly, Fully does not.
    if (selected == Selected::Fully && part == 0) isFullFirst = true;
    full += selected == Selected::Fully;
    part += selected == Selected::Partly;
  }
  if (full + part == 0) return;
  // Counts the child as partly selected for now. The rule for a child selected in full takes this
  // back.
  const int count = ++group.partlySelectedChildren;
  if (group.fullySelectedChildren > 0) {
    group.isRigid = true;
    group.changesSpacing = group.changesLeafShape = false;
  } else if (full == child.GetOccurrenceCount()) {
    ++group.fullySelectedChildren;
    --group.partlySelectedChildren;
    // Spacing and rigid are both set here, and DecideGroupBehaviour asks for the spacing first.
    group.changesSpacing = group.isRigid = group.changesOwnSpacing = true;
    group.changesLeafShape = false;
  } else if (isFullFirst) {
    // Means the spacing of the members, for which ApplyGroupBehaviour picks kSpacingOfMembers.
    group.changesSpacing = true;
    group.isRigid = group.changesOwnSpacing = false;
  } else if (full > 0) {
    // A partly selected occurrence came first, as in Partly, None, Fully, so the spacing of the
    // parent itself changes.
    group.changesSpacing = group.changesOwnSpacing = true;
    group.isRigid = false;
  } else if (count >= 2) {
    // No occurrence of this child is selected in full. The count includes the child, so one
    // touched before it is enough to get here.
    group.isRigid = true;
    group.changesSpacing = group.changesLeafShape = false;
  } else if (part == 1) {
    group.isRigid = group.changesSpacing = false;
    group.changesLeafShape = true;
  } else {
    // Several partly selected occurrences in the first child touched, say two of five, speak for
    // the parent's own spacing.
    group.changesSpacing = group.changesOwnSpacing = true;
    group.isRigid = group.changesLeafShape = false;
  }
}

// What ties them to the edit.

int PatternGroupBehaviour::FindSeedOfEntity(int entity) const {
  // Tries three ways in turn. The result is the seed, which need not be the entity asked for,
  // because DecideGroupBehaviour compares group.seeds with the seeds of the operations.
  if (owner_.IsInitialSeedEntity(entity)) return entity;
  std::vector<TaggedEntity*> edited;
  operations_.GetOperationObjects(edited);
  int seed = 0;
  for (const TaggedEntity* const object : edited) {
    const auto* const relation = dynamic_cast<const Relation*>(object);
    if (!relation || !IsRelationWithinOneOccurrence(*relation)) continue;
    for (const ReferenceBase* const reference : relation->GetReferences()) {
      const Relation::EndData* const end = relation->GetEndData(reference);
      // The entity counts if it is a moving support at one end of an edited relation, and the seed
      // is then the entity at that end. Of several matches the last one stays.
      const bool isEnd = end && std::ranges::any_of(end->supports, [entity](const auto& support) {
                           return support.first && support.first->GetEntityTag() == entity &&
                                  support.second == QOR::RelationEndBehaviourTypeMoving;
                         });
      if (isEnd) seed = reference->GetEntityTag();
    }
  }
  if (seed || !BaseOf(interaction_).EntityIsProfileOrSketchEdge(entity)) return seed;
  // The last way is for edges, which count through their first vertex that is an initial seed.
  const std::vector<int> vertices = BXUtils().EdgeGetVertices(entity);
  const auto first = std::ranges::find_if(vertices, [this](int vertex) { return owner_.IsInitialSeedEntity(vertex); });
  return first == vertices.end() ? 0 : *first;
}

bool PatternGroupBehaviour::IsRelationWithinOneOccurrence(const Relation& relation) const {
  const std::vector<ReferenceBase*>& references = relation.GetReferences();
  if (references.size() != 2) return false;
  const std::vector<Pattern*> first = references[0]->GetFilteredFacePatterns();
  // Both ends must have one and the same pattern and no other, so that there is a single pattern
  // in which to compare occurrences.
  if (first.size() != 1 || first != references[1]->GetFilteredFacePatterns()) return false;
  const int occurrence = first.front()->FindOccurrenceFromTag(references[0]->GetEntityTag(), nullptr, false);
  // Without the test for a negative index, two ends that were both not found would compare as
  // equal.
  return occurrence >= 0 &&
         occurrence == first.front()->FindOccurrenceFromTag(references[1]->GetEntityTag(), nullptr, false);
}

void PatternGroupBehaviour::AddUnlessProcessed(Pattern* pattern, Group& group) const {
  // Takes null, so callers can pass on the result of a cast. Patterns of an earlier group stay
  // out, since that group was already handled.
  if (pattern && !processed_.contains(pattern)) group.Add(pattern);
}

bool PatternGroupBehaviour::IsFaceTiedToSeed(const Reference& face, Group& group) const {
  for (Pattern* const pattern : GetFoundPatterns(face.GetRefDefPair())) AddUnlessProcessed(pattern, group);
  bool isTied = false;
  // Runs to the end even after a seed was found, because the patterns and seeds of the remaining
  // references have to join too.
  for (const Reference* const tied : GetTiedReferences(face, group)) {
    for (Pattern* const pattern : tied->GetFilteredFacePatterns()) AddUnlessProcessed(pattern, group);
    const int seed = FindSeedOfEntity(tied->GetEntityTag());
    if (seed) group.seeds.insert(seed);
    isTied = isTied || seed;
  }
  return isTied;
}

// The same surface in other places, and mirror images. Patterns that use the face join the group.
std::vector<const Reference*> PatternGroupBehaviour::GetTiedReferences(const Reference& face, Group& group) const {
  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  std::vector<const Reference*> tied;
  const auto addMembers = [&](const EquivalenceClass& members) {
    for (const RefDefPair& pair : members.GetAllReferences()) {
      const Reference* const member = BaseOf(interaction_).FindInReferenceMap(pair.entity, pair.instance);
      // A member whose membership is relaxed is no longer held to the others, so it does not pass
      // the tie on.
      if (member && !found.IsMembershipRelaxed(member, &members)) tied.push_back(member);
    }
  };
  const auto addImages = [&](const Relation& relation, const ReferenceBase* own) {
    if (relation.GetRelationType() != QOR::RelationTypeSymmetric || relation.IsRelaxed()) return;
    for (const ReferenceBase* const other : relation.GetReferences()) {
      EquivalenceClass* members = nullptr;
      if (other == own) continue;
      // The other side may stand for a whole class, and then all its unrelaxed members are images,
      // not just the head.
      if (other->IsEquivalenceClassHeadReference(&members) && members) {
        addMembers(*members);
      } else if (const auto* const reference = dynamic_cast<const Reference*>(other)) {
        tied.push_back(reference);
      }
    }
  };
  for (Object* const user : face.GetUsingObjects()) {
    if (const auto* const members = dynamic_cast<EquivalenceClass*>(user)) {
      if (!members->IsIdenticalClass() || found.IsMembershipRelaxed(&face, members)) continue;
      addMembers(*members);
      const Reference* const head = members->GetHeadReference();
      // A symmetric relation can hang on the head of the class instead of on this face, so the
      // head's relations are followed as well.
      for (const Relation* const relation : head ? head->GetRelations() : std::vector<Relation*>()) {
        addImages(*relation, head);
      }
    } else if (const auto* const relation = dynamic_cast<Relation*>(user)) {
      addImages(*relation, &face);
    } else if (auto* const pattern = dynamic_cast<Pattern*>(user)) {
      // Patterns are not returned with the tied references but join the group at once, so a call
      // changes the group even if its result is empty.
      AddPatternsOfFace(*pattern, face, group);
    }
  }
  return tied;
}

// Edges of a profile go with all edges of its wire, and children with their siblings.
void PatternGroupBehaviour::AddPatternsOfFace(Pattern& pattern, const Reference& face, Group& group) const {
  std::vector<Pattern*> patterns = {&pattern};
  if (BaseOf(interaction_).EntityIsProfileOrSketchEdge(face.GetEntityTag())) {
    // For such an edge the given pattern is replaced by the patterns found on the edges of the
    // wire.
    patterns.clear();
    for (const int edge : BXUtils().EdgeGetShellWireframeEdges(face.GetEntityTag())) {
      const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(edge, nullptr);
      if (!reference) continue;
      const std::vector<Pattern*> found = reference->GetUnfilteredFacePatterns();
      patterns.insert(patterns.end(), found.begin(), found.end());
    }
  }
  for (Pattern* const reached : patterns) {
    AddUnlessProcessed(reached, group);
    for (const StructureObject* const parent : reached->GetStructureObjectParents()) {
      for (const std::vector<Object*>& occurrence : parent->GetStructureMembers()) {
        // Members that are not patterns become null in the cast, and AddUnlessProcessed drops
        // them.
        for (Object* const child : occurrence) AddUnlessProcessed(dynamic_cast<Pattern*>(child), group);
      }
    }
  }
}

// The decision.

// Of one entity alone, whatever else stays: a radius, a thickness, a length within one occurrence.
bool PatternGroupBehaviour::ChangesValue(Operation& operation) const {
  switch (operation.GetType()) {
    case QOR::OperationTypeDragBlendRadius:
    case QOR::OperationTypeDragOffsetFaces:
    case QOR::OperationTypeDragShellThickness:
    case QOR::OperationTypeChangeSheetMetalThickness:
      return true;
    default:
      break;
  }
  // One fitting relation is enough. A distance between two faces of one occurrence counts, but the
  // same distance between two occurrences does not.
  const auto* const edit = As<RelationOperation>(&operation);
  return edit && std::ranges::any_of(edit->GetRelations(), [this](const Relation* relation) {
           constexpr QOR::RelationType kOfOne[] = {QOR::RelationTypeHalfAngle, QOR::RelationTypeRadius,
                                                   QOR::RelationTypeMinorRadius, QOR::RelationTypeOffset};
           return std::ranges::count(kOfOne, relation->GetRelationType()) > 0 ||
                  IsRelationWithinOneOccurrence(*relation);
         });
}

// None when the operations ask for different things, or nothing.
std::optional<QOR::StructureObjectBehaviourType> PatternGroupBehaviour::DecideGroupBehaviour(Group& group) const {
  // An edit of a pattern's spacing goes before everything else, and of several the last one
  // counts. This can change changesOwnSpacing, so it has to run before ApplyGroupBehaviour reads
  // it.
  std::optional<QOR::StructureObjectBehaviourType> ofPattern;
  bool changesValue = false, movesOthers = false;
  for (const auto& operation : operations_.GetOperations()) {
    std::vector<RefDefPair> seeds;
    operation->GetSeedData(seeds);
    const bool counts =
        std::ranges::any_of(seeds, [&](const RefDefPair& seed) { return group.seeds.contains(seed.entity); });
    // Operations whose seeds were not met while the group was gathered have no say.
    if (!counts) continue;
    const auto* const edit = dynamic_cast<const EditPatternSpacingOperation*>(operation.get());  // of places, too
    if (!edit) {
      (ChangesValue(*operation) ? changesValue : movesOthers) = true;
      continue;
    }
    const Pattern& pattern = *edit->GetPattern();
    const bool isNested = HoldsPatterns(pattern) || !pattern.GetStructureObjectParents().empty();
    // The edited pattern itself tells whose spacing is meant, which replaces what the selection
    // suggested.
    if (isNested) group.changesOwnSpacing = HoldsPatterns(pattern);
    const bool isFixed = pattern.GetSpacingBehaviour(nullptr) == QOR::FacePatternSpacingBehaviourTypeFixed;
    // A pattern that is not nested changes shape if it has no rigid occurrences, and stays rigid
    // if its spacing is fixed. The remaining cases, nested ones included, change spacing.
    ofPattern = !isNested && !pattern.GetRigidOccurrences() ? QOR::StructureObjectBehaviourTypeChangeLeafShape
                : !isNested && isFixed                      ? QOR::StructureObjectBehaviourTypeAllRigid
                                                            : QOR::StructureObjectBehaviourTypeChangeSpacing;
  }
  if (ofPattern) return ofPattern;
  if (changesValue && movesOthers) return std::nullopt;
  // Asked before isRigid, because a child selected in full sets both. Neither flag needs an
  // operation that counts, so the selection alone can decide.
  if (group.changesSpacing) return QOR::StructureObjectBehaviourTypeChangeSpacing;
  if (group.isRigid) return QOR::StructureObjectBehaviourTypeAllRigid;
  if (changesValue || (movesOthers && group.changesLeafShape)) return QOR::StructureObjectBehaviourTypeChangeLeafShape;
  if (!movesOthers) return std::nullopt;
  // What remains are operations that move something while the flags are silent. If no pattern was
  // tied through other objects, seedTied is empty and the result is rigid.
  const bool canChange = std::ranges::any_of(group.seedTied, [](const Pattern* pattern) {
    return pattern->GetSpacingBehaviour(nullptr) == QOR::FacePatternSpacingBehaviourTypeChange;
  });
  return canChange ? QOR::StructureObjectBehaviourTypeChangeSpacing : QOR::StructureObjectBehaviourTypeAllRigid;
}

// Children behave as their parents say. Where some patterns have parents and others none, only a shape can change.
void PatternGroupBehaviour::ApplyGroupBehaviour(const Group& group, QOR::StructureObjectBehaviourType behaviour) const {
  // Patterns without parents take the behaviour themselves. Children are not set directly; their
  // parents are collected in their place.
  Patterns parents, others;
  for (Pattern* const pattern : group.patterns) {
    if (pattern->GetStructureObjectParents().empty()) others.insert(pattern);
    for (StructureObject* const parent : pattern->GetStructureObjectParents()) {
      if (auto* const holder = dynamic_cast<Pattern*>(parent)) parents.insert(holder);
    }
  }
  const bool isMixed = !parents.empty() && !others.empty();
  if (isMixed && behaviour != QOR::StructureObjectBehaviourTypeChangeLeafShape) return;
  const bool changesSpacing = behaviour == QOR::StructureObjectBehaviourTypeChangeSpacing;
  // Tells whose spacing changes: that of the pattern which is set, or that of its members. The
  // other behaviours use kNoSpacing.
  const int level = !changesSpacing ? kNoSpacing : group.changesOwnSpacing ? kOwnSpacing : kSpacingOfMembers;
  // From here on parents and patterns without parents are treated alike.
  others.insert(parents.begin(), parents.end());
  for (Pattern* const pattern : others) {
    pattern->SetSpacingBehaviourInEdit(changesSpacing ? QOR::FacePatternSpacingBehaviourTypeChange
                                                      : QOR::FacePatternSpacingBehaviourTypeFixed);
    pattern->SetBehaviourInEdit(behaviour, level);
  }
}

}  // namespace VOVERAD019
