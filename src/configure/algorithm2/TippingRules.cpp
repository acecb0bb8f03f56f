// Which seeds may tip, and what becomes of their pivots.

#include "configure/algorithm2/TippingRules.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/behaviour/TippingCondition.h"
#include "configure/purity/PurityManager.h"
#include "features/patterns/UserDefinedPattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Lugs.h"
#include "relations/Relation.h"
#include "relations/ResizedBlends.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/Slotdog.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Works out which seeds may tip about a pivot, and adds rules that keep directions where turning
// is not wanted. A seed first gets its direction rules, then has to pass
// ShouldGenerateTippingRuleFromSeed before its conditions are collected and processed. Its whole
// class then goes into processed_, which turns later members of that class away, so the order of
// the seeds decides which of them speaks for it. After the configure,
// UpdateTippingVerticesAfterConfigure walks records_ and clears away virtual vertices whose rule
// did not hold.
void TippingRules::GenerateTippingRules(const Pairs& seeds) {
  for (const RefDefPair& seed : seeds) {
    if (LeadsAlongChangedDistance(seed.entity)) KeepDrivenDirection(seed);
    KeepDirectionsBesideCorner(seed.entity);
    if (ShouldGenerateTippingRuleFromSeed(seed)) {
      Conditions conditions = CollectTippingConditions(seed);
      KeepCarriedSizes(seed, conditions);
      if (!conditions.empty()) ProcessTippingConditions(seed, conditions);
    }
    // Done for seeds that were turned down as well, since the verdict covers the whole class and
    // need not be reached again from another member.
    AddProcessedClass(seed);
  }
}

// What is level in its drawing stays so when it gets another length, and what is upright does where nothing level is
// beside it. Those that keep their lengths turn for that, as in a triangle.
void TippingRules::KeepDrivenDirection(const RefDefPair& line) {
  Profile* profile = nullptr;
  if (!BaseOf(interaction_).IsProfileEntity(line.entity, &profile)) return;
  Vec position;
  Dir normal, level;
  // The third value is the direction in the plane against which level and upright are measured
  // below.
  profile->GetPlaneDefinition(position, normal, level);
  const auto directionOf = [](int edge) { return GeometryData({edge, nullptr}).GetDirection(); };
  const auto isLevel = [&](int edge) {
    return kernel_.EntityGetGeometryClass(edge) == EntityClass::Line && AreDirsParallel(directionOf(edge), level);
  };
  // In a right triangle with a level base the upright side touches the base, so it is not locked
  // and may turn. An upright line between two slanted ones is locked.
  const bool isUpright = AreDirsPerpendicular(directionOf(line.entity), level) &&
                         std::ranges::none_of(kernel_.EdgeGetAdjacentEdges(line.entity), isLevel);
  if (!isLevel(line.entity) && !isUpright) return;
  ConfigureRule rule(QOR::RuleTypeDoNotRotate, {line});
  rule.isExternallyVisible = false;
  manager_.AddNewRule(rule);  // another lock may have made it, but comes later
  // Unlike AddHiddenRules, this defines the cluster even when the rule was there before.
  manager_.DefineRuleCluster({ConfigureRuleCluster::MidPointBehaviour, {rule}});
}

// A corner takes lines along rather than turn them when others share their direction. Those that run smoothly into an
// arc go along with its joint, when that is dragged, or with its radius, when a wall gets another thickness there.
void TippingRules::KeepDirectionsBesideCorner(int corner) {
  const auto isArc = [this](int edge) { return kernel_.EntityGetGeometryClass(edge) == EntityClass::Circle; };
  if (!BaseOf(interaction_).IsProfileEntity(corner)) return;
  const bool isVertex = kernel_.EntityIsVertex(corner), isDragged = isVertex && manager_.IsInitialSeedEntity(corner);
  std::vector<int> joints;
  // A vertex is its own joint, while an arc is looked at from both of its ends.
  if (isVertex) joints = {corner};
  if (isArc(corner)) joints = kernel_.EdgeGetVertices(corner);
  std::set<int> lines;
  const std::optional<SmoothArc> round = FindRoundCorner(corner);
  // A rounding is carried when it is selected as a rigid part and has no opposite arc. With an
  // opposite one it can still bring its lines in by giving way to a wall.
  const bool isCarried = round && !round->opposite && manager_.IsEntityRigidlySelected({corner, nullptr});
  if (isCarried || (round && GivesWayToWall(manager_, corner))) lines = FindLinesIntoArc(corner);
  // Lines that lean between lugs are let go only when the rounding is carried. Where it just gives
  // way to a wall they keep their direction.
  if (isCarried) std::erase_if(lines, [this](int line) { return LeansBetweenLugs(interaction_, line); });
  for (const int joint : joints) {
    for (const int edge : joint ? kernel_.VertexGetOrientedEdges(joint) : std::vector<int>()) {
      // Lines with a shared direction are kept at a joint whether or not it is dragged. Lines
      // beyond an arc come in only for a dragged vertex. The set sees to it that a line reached
      // from both joints gets one rule.
      if (IsDirectionShared(edge)) lines.insert(edge);
      if (isDragged && isArc(edge)) lines.merge(FindLinesIntoArc(edge));
    }
  }
  for (const int line : lines) {
    if (manager_.IsEntityRigidlySelected({line, nullptr})) continue;  // it goes as all that is selected
    ConfigureRule rule(QOR::RuleTypeDoNotRotate, {{line, nullptr}});
    rule.isExternallyVisible = false;
    manager_.AddNewRuleWithCluster(rule, ConfigureRuleCluster::Ortholocking);
  }
}

// By a relation, a class of directions, in one line, or as the sides of a tab. What keeps its length could only slip
// along its neighbours.
bool TippingRules::IsDirectionShared(int line) const {
  if (kernel_.EntityGetGeometryClass(line) != EntityClass::Line) return false;
  // The classes asked below list the line itself too, so a class counts only if another edge is in
  // it.
  const auto isOther = [&](const RefDefPair& pair) { return pair.entity != line && kernel_.EntityIsEdge(pair.entity); };
  const EquivalenceClass* const inLine = manager_.Relations().RefDefPairGetUsingIdenticalClass({line, nullptr});
  if (inLine && std::ranges::any_of(inLine->GetAllReferences(true), isOther)) return true;
  // A relaxed class no longer holds its members to one direction and must not lock this line.
  const auto isOfDirection = [&](const EquivalenceClass* shared) {
    return shared->GetClassType() == QOR::EquivalenceClassTypeSameDirection &&
           !interaction_.GetFoundDataManager().IsRelaxed(shared) &&
           std::ranges::any_of(shared->GetAllReferences(true), isOther);
  };
  if (inLine && std::ranges::any_of(inLine->GetAllUsingClasses(), isOfDirection)) return true;
  if (std::ranges::any_of(kernel_.EdgeGetAdjacentEdges(line), [&](int arc) { return IsSideOfRoundEnd(line, arc); })) {
    return true;
  }
  const Reference* const reference = FindReference({line, nullptr});
  return reference && std::ranges::any_of(reference->GetRelations(), [&](const Relation* relation) {
           if (manager_.IsRelationRelaxed(relation)) return false;
           const QOR::RelationType type = relation->GetRelationType();
           // A length relation is decided here and does not reach the list of types below. It
           // counts as long as the line is not a seed of the edit itself.
           if (Relation::IsLengthType(type)) return !manager_.IsInitialSeedEntity(line);
           const bool isOfDirections = type == QOR::RelationTypeDistance || type == QOR::RelationTypeParallel ||
                                       type == QOR::RelationTypePerpendicular || type == QOR::RelationTypeAngle;
           // A distance between two lines needs them parallel, but one from a line to a point says
           // nothing of where the line is heading. So the ends must all be lines.
           return isOfDirections && std::ranges::all_of(relation->GetReferences(), [this](const ReferenceBase* end) {
                    return kernel_.EntityGetGeometryClass(end->GetEntityTag()) == EntityClass::Line;
                  });
         });
}

// The set holds distinct lines, so a size of 2 means that both sides run smoothly into the arc and
// neither has a free end. A tab with one loose side is not counted.
bool TippingRules::IsSideOfRoundEnd(int line, int arc) const {
  const std::optional<SmoothArc> end = FindRoundEnd(arc);
  return end && end->areParallel && end->HasSide(line) && FindLinesIntoArc(arc).size() == 2;
}

// One with a free end may turn.
std::set<int> TippingRules::FindLinesIntoArc(int arc) const {
  // The line itself is among the edges of its vertex, hence more than one. A line whose vertices
  // have 2 and 1 edges has a free end and is left out.
  const auto hasNeighbour = [this](int vertex) { return kernel_.VertexGetOrientedEdges(vertex).size() > 1; };
  std::set<int> lines;
  for (const int joint : kernel_.EdgeGetVertices(arc)) {
    const int line = FindSmoothNeighbour(arc, joint);
    if (line && kernel_.EntityGetGeometryClass(line) == EntityClass::Line &&
        std::ranges::all_of(kernel_.EdgeGetVertices(line), hasNeighbour)) {
      lines.insert(line);
    }
  }
  return lines;
}

void TippingRules::AddProcessedClass(const RefDefPair& member) {
  // The classes are looked up before GetMembers reads them, so that the members found now are
  // marked too.
  manager_.Find().FindEquivalenceClassesAndRelations({member});
  for (const RefDefPair& pair : GetMembers(member)) processed_.insert(pair);
}

// The members of its identical class, and the other pieces of a round face: they tip as one.
TippingRules::Pairs TippingRules::GetMembers(const RefDefPair& seed) const {
  Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers(seed);
  std::vector<int> pieces{seed.entity};
  KYMUtils::AddPieces(manager_.GetVersion(), pieces);
  // The seed is the first piece and was covered by its identical class, so the walk starts at 1.
  // Pieces take over the instance of the seed, and those already in the list are not repeated.
  for (std::size_t i = 1; i < pieces.size(); ++i) {
    const RefDefPair pair{pieces[i], seed.instance};
    if (!std::ranges::count(members, pair)) members.push_back(pair);
  }
  return members;
}

// Pairs with an instance and those whose class had its turn are refused first. After that the
// members of the identical class stand or fall together: one that cannot tip holds back the rest.
bool TippingRules::ShouldGenerateTippingRuleFromSeed(const RefDefPair& seed) {
  if (seed.instance || processed_.contains(seed)) return false;
  const Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers(seed);
  const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass(seed);
  const Reference* const headReference = identical ? identical->GetHeadReference() : nullptr;
  // Without a class or a head this stays an empty pair, which no real member equals, so they are
  // all tested as ordinary members.
  const RefDefPair head = headReference ? headReference->GetRefDefPair() : RefDefPair{};
  if (seed == head && EquivalenceClass::IsBcurveEntityClass(kernel_.EntityGetGeometryClass(seed.entity))) return false;
  return std::ranges::all_of(members, [&](const RefDefPair& member) { return CanMemberTip(member, member == head); });
}

// Wire entities go through their own test. Of the others, a face or the head of the class passes
// on, and anything else must be a point that a directed distance locates. The tests on the
// operation and on slots or offset curves then apply to whatever is left.
bool TippingRules::CanMemberTip(const RefDefPair& member, bool isHead) {
  const int entity = member.entity;
  const bool isFace = kernel_.EntityIsFace(entity);
  if (interaction_.IsProfileOrSketchEntity(entity)) {
    if (!CanWireEntityTip(member, isHead)) return false;
  } else if (!isFace && !isHead && !EntityIsLocatedByDirectedDistance(member)) {
    return false;
  }
  const OperationsManager& operations = *manager_.GetOperationsManager();
  // A face that the edit offsets, or whose shell thickness it sets, is placed by the operation, so
  // it is not given a pivot.
  if (operations.IsOffsetFacesSeed(entity) || operations.IsShellThicknessSeed(entity)) return false;
  std::vector<Slotdog> slots;
  if (isFace) return !interaction_.FaceFindSlotdogs(entity, slots);
  // A vertex is judged by the edges that meet in it, and one labelled offset curve among them is
  // enough to refuse. An edge is judged alone.
  const std::vector<int> edges =
      kernel_.EntityIsVertex(entity) ? kernel_.VertexGetOrientedEdges(entity) : std::vector<int>{entity};
  return std::ranges::none_of(edges, [this](int edge) { return kernel_.EntityIsLabelledOffsetCurve(edge); });
}

bool TippingRules::EntityIsLocatedByDirectedDistance(const RefDefPair& pair) const {
  const Reference* const reference = FindReference(pair);
  return reference && interaction_.GetGenerateTippingRulesOnDirectedDistanceEnds() &&
         kernel_.EntityGetGeometryClass(pair.entity) == EntityClass::Point &&
         !reference->GetRelationsOfType(QOR::RelationTypeDirectedDistance, false).empty();
}

// Edges without length stand for points, and leave their vertices nothing to tip about.
bool TippingRules::CanWireEntityTip(const RefDefPair& pair, bool isHead) {
  const int entity = pair.entity;
  // The head is spared the look at its neighbours, but not the tests on its middle or on patterns.
  if (HasChangedMidPointDistance(entity) || (!isHead && !CanEntityTip(pair))) return false;
  if (!interaction_.GetPatterns().empty() && !CanEntityTipInPatterns(pair)) return false;
  if (kernel_.EntityIsEdge(entity)) return !kernel_.EdgeGetZeroLengthPoint(entity);
  if (kernel_.EntityIsVertex(entity)) {
    std::vector<int> others;
    // Collects the edges that do have length. A vertex where nothing but zero-length edges meet
    // leaves this empty and cannot tip.
    kernel_.VertexGetEdgesSplitZeroLength(entity, nullptr, &others);
    return !others.empty();
  }
  std::vector<VirtualVertex*> vertices;
  // What is not the point of a virtual vertex may tip. One that is gets refused only if the
  // vertices found are all defined by zero-length edges alone; a single defining edge with length
  // lets it through.
  if (!VirtualVertex::FindVirtualVertexPointReferences(&interaction_, entity, &vertices)) return true;
  return !std::ranges::all_of(vertices, [this](const VirtualVertex* vertex) {
    return std::ranges::all_of(vertex->GetDefiningReferenceArray(), [this](const Reference* defining) {
      return kernel_.EdgeGetZeroLengthPoint(defining->GetEntityTag());
    });
  });
}

// Tells whether the middle of the edge is a seed and also an end of a distance that the edit
// changes. CanWireEntityTip refuses such an edge, which is placed by its middle.
bool TippingRules::HasChangedMidPointDistance(int edge) const {
  if (interaction_.GetCoincidentPoints().empty() || !interaction_.EntityIsProfileEdge(edge)) return false;
  const Reference* middle = nullptr;
  for (const CoincidentPoint* const point : interaction_.GetCoincidentPoints()) {
    const Reference* const owner = point->GetOwnerEntityReference();
    const bool isMiddle =
        owner && owner->GetEntityTag() == edge && point->GetCoincidentPointType() == QOR::CoincidentPointTypeMidPoint;
    if (isMiddle && manager_.IsInitialSeedEntity(point->GetGeometryTag())) middle = point->GetGeometryReference();
  }
  return middle && std::ranges::any_of(
                       manager_.GetOperationsManager()->GetRelationsToChange(), [middle](const Relation* relation) {
                         const QOR::RelationType type = relation->GetRelationType();
                         return (type == QOR::RelationTypeDistance || type == QOR::RelationTypeDirectedDistance) &&
                                std::ranges::count(relation->GetReferences(), middle) > 0;
                       });
}

// A wire tips where its neighbours do not move as one.
bool TippingRules::CanEntityTip(const RefDefPair& pair) {
  std::vector<int> edges;
  if (kernel_.EntityIsEdge(pair.entity)) {
    // One identical member in the rigid selection is enough, since the edge has to go where that
    // member goes.
    const Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers(pair);
    if (std::ranges::any_of(members, [this](const auto& each) { return manager_.IsEntityRigidlySelected(each); })) {
      return false;
    }
    for (const int vertex : kernel_.EdgeGetVertices(pair.entity)) {
      const std::vector<int> others = vertex ? kernel_.VertexGetOtherEdges(pair.entity, vertex) : std::vector<int>();
      // A free end settles it: nothing there ties the edge, so the other end is not looked at. A
      // missing vertex counts as free too.
      if (others.empty()) return true;
      edges.insert(edges.end(), others.begin(), others.end());
    }
  } else if (kernel_.EntityIsVertex(pair.entity)) {
    edges = interaction_.GetProfileModelUtils().ProfileVertexGetAllEdges(pair.entity);
  }
  // Reached with nothing collected when, for instance, a vertex has no edges or the entity is
  // neither edge nor vertex. With no neighbours to move as one, it may tip.
  if (edges.empty()) return true;

  Pairs pairs;
  for (const int edge : edges) pairs.push_back({edge, nullptr});
  // Neighbours that move rigidly together, or can be scaled together, take the entity along
  // without any turning.
  if (manager_.AreReferencesRigid(pairs, true) || manager_.GetExpansion().AreReferencesScalable(pairs)) return false;
  if (!interaction_.EntityIsProfileOrSketchVertex(pair.entity)) return true;
  // For a vertex the edges are joined by their own ends, and the whole star must lie in one rigid
  // collection to rule tipping out. An edge has returned before this.
  std::vector<int> star = edges;
  for (const int edge : edges) {
    for (const int vertex : kernel_.EdgeGetVertices(edge)) star.push_back(vertex);
  }
  return !manager_.GetExpansion().GetRigidCollections().AreEntitiesInSameEntityCollection(star, nullptr);
}

// Copies go where the first occurrence goes.
bool TippingRules::CanEntityTipInPatterns(const RefDefPair& pair) const {
  const Reference* const reference = FindReference(pair);
  if (!reference) return true;
  const UserDefinedPattern* placed = nullptr;
  int placedCount = 0;
  for (Object* const user : reference->GetUsingObjects()) {
    const auto* const pattern = dynamic_cast<const Pattern*>(user);
    // One pattern with rigid occurrences is enough to refuse, whatever other users the reference
    // has.
    if (pattern && pattern->GetRigidOccurrences()) return false;
    if (const auto* const own = dynamic_cast<const UserDefinedPattern*>(user)) {
      placed = own;
      ++placedCount;
    }
  }
  int occurrence = 0;
  // Refuses a copy that has a counterpart to follow. With one user-defined pattern, occurrence 2
  // is refused if occurrence 0 has a matching face, while occurrence 0 itself passes, as does an
  // entity in two such patterns.
  return placedCount != 1 || !placed->GetOccurrenceIndex(pair.entity, occurrence) || occurrence <= 0 ||
         !placed->GetPatternFace(pair.entity, 0);
}

// A conic edge is free when no rigid collection and no unrelaxed rigid relation holds it. Where
// the model has patterns, it must also belong to the first occurrence of one of them.
bool TippingRules::IsOfFreeConic(const RefDefPair& seed) const {
  if (!kernel_.EntityIsEdge(seed.entity) || kernel_.EntityGetGeometryClass(seed.entity) != EntityClass::Conic) {
    return false;
  }
  if (manager_.GetExpansion().GetRigidCollections().IsRefDefPairInEntityCollection(seed) ||
      manager_.HasUnrelaxedRelationOfType(seed.entity, QOR::RelationTypeRigid)) {
    return false;
  }
  if (interaction_.GetPatterns().empty()) return true;
  const Reference* const reference = FindReference(seed);
  return reference && std::ranges::any_of(reference->GetFilteredFacePatterns(), [&](const Pattern* pattern) {
           // Starts below zero so that an index that was never written cannot pass for the first
           // occurrence.
           int occurrence = -1;
           return pattern->GetOccurrenceIndex(seed.entity, occurrence) && occurrence == 0;
         });
}

// Some rules wait until the solver has geometry for their pair, and are then refreshed there.
// Entries are not taken out, so a rule is refreshed again whenever its pair comes by.
void TippingRules::GenerateLatentRules(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) {
    // Walking by index, with a copy of the entry, stays valid even if the list grows during a
    // refresh.
    for (std::size_t i = 0; i < latentRules_.size(); ++i) {
      const auto [waiting, rule] = latentRules_[i];
      if (waiting == pair && manager_.GetSolver()->FindGeometry(pair, false)) manager_.RefreshRuleInSolver(rule);
    }
  }
}

// Pivots whose rule was not needed go, with the virtual vertex that was made for them.
void TippingRules::UpdateTippingVerticesAfterConfigure() {
  const std::vector<ConfigureRule> rules = manager_.GetRules().GetRules();
  for (const auto& [vertex, tipping] : records_) {
    // The first entry speaks for the whole record, so a record must not be empty.
    const TippingData& first = tipping.front();
    // A position below zero means there is no rule to look up, and it has to be tested before the
    // list is indexed. A pivot counts as held only if its rule was both imposed and solved.
    const bool isHeld = first.rulePosition >= 0 && manager_.IsRuleImposed(rules[first.rulePosition]) &&
                        manager_.WasRuleSolved(rules[first.rulePosition], true);
    if (!isHeld) AttemptToDeleteCreatedVirtualVertex(first);
  }
}

void TippingRules::AttemptToDeleteCreatedVirtualVertex(const TippingData& tipping) {
  VirtualVertex* const vertex = tipping.virtualVertex;
  // The solver may have the point though it let the rule go.
  if (!vertex || manager_.GetSolver()->FindGeometry({vertex->GetVirtualPointEntityTag(), nullptr}, false)) return;
  // A virtual vertex goes only if the manager counts it as created, it is not listed in pivots_
  // and its point is pure. Failing one of these, it stays.
  if (!manager_.IsVirtualVertexCreated(vertex) || pivots_.contains(vertex) ||
      !manager_.Purity().IsVirtualVertexPointPure(*vertex)) {
    return;
  }
  // The processed marks and the found data are cleared before the vertex is destroyed, or they
  // would be left pointing at an object that is gone. The entry in the found data stays, with its
  // object set to null.
  manager_.ForgetProcessed(*vertex);
  if (ConfigureFoundData* const data = manager_.GetFoundData().ContainsQORObject(vertex->GetTag())) {
    data->object = nullptr;
  }
  vertex->Destroy();
}

}  // namespace VOVERAD019
