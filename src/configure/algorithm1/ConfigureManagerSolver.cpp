// What goes to the solver, and what cannot move when something else is fixed.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/HandleRules.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {

bool ConfigureManager::AddFoundDataToSolver(bool deferRelationships) {
  return solver_->AddFoundData(*foundData_, deferRelationships, &configureResult_);
}

// What a rule has fixed is then fixed for the walk, too.
bool ConfigureManager::AddFoundRulesToSolver() {
  // When the solver does not take the rules, nothing is fixed from them; the second loop still
  // runs and notes how each thickness face fared.
  const bool areTaken = solver_->Rules().AddArrayOfRulesAndAttemptAutoDefineC1(rules_);
  for (const ConfigureRule& rule : rules_.GetRules()) {
    if (!areTaken || rule.type != QOR::RuleTypeDoNotMove || !rule.WasSolved(solver_)) continue;
    const auto& [pair, subtype] = rule.refDefPairs.front();
    // A rule narrowed to part of the geometry, such as the axis, does not hold the whole entity,
    // so it must not become a fixed reference.
    if (subtype != GeometrySubtype::Whole) continue;
    if (KYMUtils::IsPlate(GetVersion(), pair.entity)) {
      FixPlateLayerFaces(pair.entity);
    } else {
      AddFixedReference(pair);
    }
  }
  for (const ConfigureRule& rule : rules_.GetRules()) {
    if (rule.type != QOR::RuleTypeKeepRigid || !interaction_->Model()->FaceIsThicknessFace(rule.GetBXEntity()))
      continue;
    // False is stored as well, so an earlier true does not outlive a failed attempt.
    interaction_->GetUnitAccessData().rigidIfPossibleThicknessFaces[rule.GetBXEntity()] = rule.WasSolved(solver_);
  }
  return areTaken;
}

void ConfigureManager::AddOperationFixedReferences() {
  Pairs pairs;
  operationsManager_->GetFixedRDPs(pairs);
  for (const RefDefPair& pair : pairs) AddFixedReference(pair);
}

bool ConfigureManager::AddOperationAnchors() {
  const std::vector<Pairs> anchors = operationsManager_->GetAnchors();
  for (const Pairs& anchor : anchors) {
    const ConfigureRule rule = ConfigureRule::CreateDoNotMoveSetRule(anchor);
    // Anchors are demanded from the solver at once and also listed; the handle rules below are
    // just listed, and go to the solver when AddFoundRulesToSolver passes rules_ on.
    solver_->Rules().Demand(rule);
    rules_.AddRule(rule);
  }
  bool isAnyAdded = !anchors.empty();
  for (const CoincidentPoint* const handle : BaseOf(interaction_)->GetCoincidentPoints()) {
    for (const ConfigureRule& rule : MakeHandleRules(*handle)) {
      rules_.AddRule(rule);
      isAnyAdded = true;
    }
  }
  return isAnyAdded;
}

// Fixed together.

namespace {

// The classes of one pair, with what they tie to it. One that was met before has told all already.
class ClassWalk {
 public:
  using Pairs = std::vector<RefDefPair>;
  using Classes = std::set<EquivalenceClass*, TaggedEntityPtrLessThan>;

  // met_ picks one of two sets by isModelling_, so it has to be declared after that member. A
  // class met from an unmodelled part thus does not block the same class for a modelled one, which
  // alone reports ancestor heads. The walk keeps references to next, group and met and must not
  // outlive them.
  ClassWalk(ConfigureManager& manager, const RefDefPair& start, QOR::RelationSubtype subtype, Pairs& next,
            ConfigureManager::FixedGroup& group, std::map<bool, Classes>& met)
      : manager_(manager),
        interaction_(*manager.GetInteraction()),
        start_(start),
        isAxis_(subtype == QOR::RelationSubtypeAxis),
        isModelling_(manager.IsEntityInModellingPart(start.entity)),
        next_(next),
        group_(group),
        met_(met[isModelling_]) {}

  void Visit(EquivalenceClass* members);

 private:
  bool IsLeftOut(EquivalenceClass* members) const;
  void VisitMembers(EquivalenceClass* members);
  void Add(const RefDefPair& pair) {
    if (pair != start_) next_.push_back(pair);
  }

  ConfigureManager& manager_;
  Interaction& interaction_;
  const RefDefPair start_;
  const bool isAxis_;
  const bool isModelling_;
  Pairs& next_;
  ConfigureManager::FixedGroup& group_;
  Classes& met_;
};

// Under class-based finding a class that was not found ties nothing; under other algorithms only
// its use in an operation leaves it out.
bool ClassWalk::IsLeftOut(EquivalenceClass* members) const {
  const bool isFindByClasses = manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  return interaction_.IsEquivalenceClassUsedInOperation(members) ||
         (isFindByClasses && !manager_.IsEquivalenceClassFound(members));
}

void ClassWalk::Visit(EquivalenceClass* members) {
  // Null has to be accepted, since VisitMembers passes on the result of a cast that may fail. The
  // insert comes before IsLeftOut, so a class left out is not asked about again.
  if (!members || !met_.insert(members).second || IsLeftOut(members)) return;
  const bool isSameAxis = members->GetClassType() == QOR::EquivalenceClassTypeSameAxis;
  // Only a class whose members go together is walked further: an identical one, or a same-axis one
  // when the axis is asked about. Other classes just list their references in the group, and the
  // walk does not go on from those.
  if (members->IsIdenticalClass() || (isSameAxis && isAxis_)) {
    VisitMembers(members);
  } else {
    const Pairs references = members->GetAllReferences();
    group_.classReferences.insert(group_.classReferences.end(), references.begin(), references.end());
  }
  if (!isModelling_) return;
  for (const EquivalenceClass* const parent : EquivalenceClassMemberAnalyser::GetAllParents(members)) {
    if (const Reference* const head = parent->GetHeadReference()) group_.ancestorHeads.push_back(head->GetRefDefPair());
  }
}

// Visit and this method call each other, down through nested classes and up to a same-axis parent;
// met_ ends that, as it lets each class in once.
void ClassWalk::VisitMembers(EquivalenceClass* members) {
  const FoundDataManager& found = interaction_.GetFoundDataManager();
  for (Object* const member : members->GetMembers()) {
    if (found.IsMembershipRelaxed(member, members)) continue;
    if (const auto* const reference = ObjectCast<Reference>(member)) {
      Add(reference->GetRefDefPair());
    } else if (const auto* const placed = ObjectCast<EquivalenceClassReference>(member)) {
      for (const RefDefPair& pair : placed->GetEquivalenceClass()->GetAllReferences()) {
        // The references of a placed class take the instance of the placement, not their own.
        next_.push_back({pair.entity, placed->GetInstance()});
      }
    } else {
      Visit(ObjectCast<EquivalenceClass>(member));
    }
  }
  if (const Reference* const head = members->GetHeadReference()) Add(head->GetRefDefPair());
  // Identical geometry shares its axis too, so for the axis question an identical class also leads
  // up to its first same-axis parent.
  if (!isAxis_ || !members->IsIdenticalClass()) return;
  const auto parents = EquivalenceClassMemberAnalyser::GetParents(members);
  const auto sameAxis = std::ranges::find_if(parents, [](const EquivalenceClass* parent) {
    return parent->GetClassType() == QOR::EquivalenceClassTypeSameAxis;
  });
  if (sameAxis != parents.end()) Visit(*sameAxis);
}

}  // namespace

// Walks in waves from the start through coincident faces, offsets and, on request, equivalence
// classes, until a wave brings nothing unvisited. The result holds the pairs visited, the
// references of classes that were not walked, and the heads of ancestor classes, in that order,
// each spread over all places.
ConfigureManager::FixedGroup ConfigureManager::GetRefDefPairsFixedWith(const RefDefPair& start,
                                                                       QOR::RelationSubtype subtype,
                                                                       bool followClasses) {
  FixedGroup group;
  PairSet visited;
  std::set<int> asked;                            // in one of its places
  std::set<int> coincident;                       // whose whole group is met already
  std::map<bool, ClassWalk::Classes> classesMet;  // by whether the part is modelled
  for (Pairs wave = GetOtherInstanceRefDefPairs(start); !wave.empty();) {
    Pairs next;
    for (const RefDefPair& pair : wave) {
      if (!visited.insert(pair).second) continue;
      const bool isNew = asked.insert(pair.entity).second;
      // Take faces 1, 2 and 3 on one surface: an unplaced 1 queues 2 and 3 and puts them in
      // coincident, so neither asks again when its unplaced pair comes up. A placed pair is not
      // held back by that set.
      if (isNew && (pair.instance || !coincident.contains(pair.entity))) AddCoincidentFaces(pair, next, coincident);
      AddOffsetFaces(pair, next);
      // Without followClasses, or for a placed pair, this stays null and the class step is
      // skipped.
      const Reference* const reference =
          followClasses && !pair.instance ? interaction_->FindInReferenceMap(pair.entity, nullptr) : nullptr;
      if (!reference) continue;
      ClassWalk classes(*this, pair, subtype, next, group, classesMet);
      for (EquivalenceClass* const members : reference->GetEquivalenceClasses()) classes.Visit(members);
    }
    wave = std::move(next);
  }
  const auto expand = [&](const auto& pairs) {
    Pairs expanded;
    PairSet known;
    for (const RefDefPair& pair : pairs) {
      if (known.contains(pair)) continue;  // with all places of its entity
      for (const RefDefPair& other : GetOtherInstanceRefDefPairs(pair)) {
        if (known.insert(other).second) expanded.push_back(other);
      }
    }
    return expanded;
  };
  return {expand(visited), expand(group.classReferences), expand(group.ancestorHeads)};
}

// Faces that stay on one surface.
void ConfigureManager::AddCoincidentFaces(const RefDefPair& pair, Pairs& next, std::set<int>& met) {
  if (!interaction_->GetBXUtils().EntityIsFace(pair.entity)) return;
  std::vector<int> faces;
  // What the connections hold goes before the model, which is asked only when they have no control
  // for the face.
  if (const CoincidentControlData* const control = connections_->ContainsCoincidentControlFace(pair.entity)) {
    faces = control->GetCoincidentFaces();
  } else {
    interaction_->Model()->FaceGetCoiControlFaces(pair.entity, faces);
  }
  if (!pair.instance) met.insert(faces.begin(), faces.end());
  // Partners are queued without an instance; GetRefDefPairsFixedWith adds their places at the end.
  for (const int face : faces) {
    if (face != pair.entity) next.push_back({face, nullptr});
  }
}

// Faces at a fixed distance, unless the solver keeps that itself.
void ConfigureManager::AddOffsetFaces(const RefDefPair& pair, Pairs& next) {
  // solver_ may be null here; no face then counts as handled by it.
  if (pair.instance || (solver_ && solver_->IsOffsetHandledFace(pair.entity))) return;
  if (!interaction_->GetBXUtils().EntityIsFace(pair.entity)) return;
  std::vector<int> faces = connections_->GetOffsetsFaces(pair.entity);
  std::vector<QOROffsetData> offsets;
  // The model is asked only when the connections know no offset partner, and its relaxed offsets
  // are skipped.
  if (faces.empty()) interaction_->Model()->FaceGetOffsetData(pair.entity, offsets);
  for (const QOROffsetData& offset : offsets) {
    if (IsFoundDataRelaxed({.type = ConfigureFoundDataType::Offset, .offset = offset})) continue;
    faces.insert(faces.end(), offset.side1Faces.begin(), offset.side1Faces.end());
    faces.insert(faces.end(), offset.side2Faces.begin(), offset.side2Faces.end());
  }
  for (const int face : faces) {
    if (face != pair.entity) next.push_back({face, nullptr});
  }
}

}  // namespace VOVERAD019
